/*
 * Implements ⎕RL and the draws that depend on it. settle_state() first brings the variable's slot
 * into a form of three items, on which the reads, assignments and draws here build. Assignments
 * check the seed in reg.right and end in store_state(), which replaces all three items together. A
 * random_draws object copies what it needs of the state when it is made, draws from its copy and
 * writes back only in keep(). Until then the slot must stay as it is, because further words may be
 * fetched from it on demand.
 */
#include "spaces/sysvars/random.h"

#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "memory/values/chars.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "platform/process.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <bit>

namespace zalvor {

using enum element_type;
using enum random_generator;

// The first 312 numbers after ⎕RL←42 1 come from these words as they are. Only then follow those that are published for
// the seed.
void mersenne_twister::seed(word value) {
    words[0] = value;
    for (unsigned i = 1; i < size; ++i) words[i] = 6364136223846793005 * (words[i - 1] ^ words[i - 1] >> 62) + i;
    // With size here, next() would renew first, and a seed would give another sequence.
    index = 0;
}

bool mersenne_twister::is_stuck() const { // the low half of the first word is never used to make others
    // The index is tested first because unseeded words may never have been set. Shifting by 31
    // leaves the upper 33 bits, the same that twist takes from a word.
    return index != unseeded && words[0] >> 31 == 0 &&
           std::all_of(words.begin() + 1, words.end(), [](word w) { return w == 0; });
}

void mersenne_twister::renew() {
    // Stuck words would only give zeros again, so they too are replaced before the renewal.
    if (index == unseeded || is_stuck()) seed(5489);
    const auto twist = [this](unsigned i, unsigned next, unsigned middle) {
        const word x = (words[i] & 0xFFFFFFFF80000000) | (words[next] & 0x7FFFFFFF);
        // 0 - (x & 1) is all ones for an odd x and 0 for an even one, so the constant is applied
        // without a branch.
        words[i] = words[middle] ^ x >> 1 ^ ((0 - (x & 1)) & 0xB5026F5AA96619E9);
    };
    constexpr unsigned half = size / 2;
    // Words change in place, so the order counts: word 156 is made with the new word 0, word 311
    // with the new words 0 and 155.
    for (unsigned i = 0; i < half; ++i) twist(i, i + 1, i + half);
    for (unsigned i = half; i < size - 1; ++i) twist(i, i + 1, i - half);
    twist(size - 1, 0, half - 1);
    index = 0;
}

// The variable holds three items: the generator, its state, and "Y" where the state came from the system and isn't
// shown. A single number there is the state of the first generator; 0, or nothing, is no state yet.
namespace {

enum item : unsigned { generator_item, state_item, seedless_item, item_count };
// 625: the index, then two halves of 32 bits for each of the 312 words.
constexpr word twister_items = 1 + 2 * mersenne_twister::size;

// Needs settle_state() before it, as the slot may hold a bare number or nothing. The pointer is
// stale after store_state(), which releases the old value.
held* state_items() { return (*sysfn_sysvar_slot(sysvar::rl))->items(); }

// The three items are complete before the slot is touched, so an error while they are made leaves
// ⎕RL as it was.
void store_state(random_generator generator, temp_entry& state, bool seedless) {
    temp_entry all{pock_new(nested, 1, item_count)};
    const auto put = [&](item i, pocket* made) {
        made->type |= type_flag::keep_type;
        all->items()[i] = made;
    };
    put(generator_item, pock_new(int32, 0, 1));
    *all->items()[generator_item]->data<std::int32_t>() = std::int32_t(generator);
    put(seedless_item, pock_new(wchar8, 0, 1));
    *all->items()[seedless_item]->data() = seedless ? 'Y' : 'N';
    all->items()[state_item] = state.give();
    ns_private_sysvars();
    held old = std::exchange(*sysfn_sysvar_slot(sysvar::rl), all.give());
    pock_release(old);
}

held integer_state(std::int32_t value) {
    pocket* const p = pock_new(int32, 0, 1);
    *p->data<std::int32_t>() = value;
    p->type |= type_flag::keep_type;
    return p;
}

// The twister's words as pairs of numbers: the higher half first where a user may have typed them.
void write_twister(const mersenne_twister& from, pocket* state, bool seedless) {
    auto* const out = state->data<std::int32_t>();
    out[0] = from.index;
    for (unsigned i = 0; i < mersenne_twister::size; ++i) {
        // seedless counts as 0 or 1 and swaps the halves: word 0 has its high half in item 1 if
        // false, in item 2 if true. Reading needs the same flag as writing.
        out[1 + 2 * i + seedless] = std::int32_t(from.words[i] >> 32);
        out[2 + 2 * i - seedless] = std::int32_t(from.words[i]);
    }
}
// Leaves the index to the caller. The halves pass through uint32_t, since a low half of −1 would
// otherwise be sign-extended over the high one.
void read_words(mersenne_twister& to, const std::int32_t* in, bool seedless, unsigned first = 0,
                unsigned end = mersenne_twister::size) {
    for (unsigned i = first; i < end; ++i)
        to.words[i] = word(std::uint32_t(in[1 + 2 * i + seedless])) << 32 | std::uint32_t(in[2 + 2 * i - seedless]);
}

void store_twister(const mersenne_twister& from, bool seedless) {
    temp_entry state{pock_new(int32, 1, twister_items)};
    state->type |= type_flag::keep_type;
    write_twister(from, state.get(), seedless);
    store_state(twister, state, seedless);
}

[[noreturn]] void refuse_seed(std::uint32_t error = err::domain) { err_signal(error, why::invalid_seed_value); }

template <class T> void from_system(T& value) {
    if (!os_random_bytes(&value, sizeof value)) err_signal(err::limit, why::no_random_initial_seed);
}

// Whatever isn't the twister is stored as lehmer here, so callers must handle the system generator
// themselves.
void seed_from_system(random_generator generator, bool seedless) {
    if (generator == twister) {
        mersenne_twister made;
        from_system(made.words);
        // Left at unseeded, the index would make renew() replace these words by those for 5489.
        made.index = 0;
        return store_twister(made, seedless);
    }
    word value;
    from_system(value);
    // Gives 1 to 2147483645. A state of 0 must not occur, as lehmer_step() would stay at 0.
    temp_entry state{integer_state(std::int32_t(value % 2147483645 + 1))};
    store_state(lehmer, state, seedless);
}

// Does nothing if the three items are there already. Otherwise even a mere read of ⎕RL writes to
// the slot.
void settle_state() {
    const held now = *sysfn_sysvar_slot(sysvar::rl);
    if (now.is_pocket() && now->is_nested()) return;
    temp_entry number{pock_share(now)};
    const std::int64_t seed = number.empty() ? 0 : pock_int(number);
    if (seed == 0) return seed_from_system(twister, true);
    temp_entry state{integer_state(std::int32_t(seed))};
    store_state(lehmer, state, false);
}

random_generator current_generator() { return random_generator(*state_items()[generator_item]->data<std::int32_t>()); }
bool is_seedless() { return *state_items()[seedless_item]->data() == 'Y'; }

void assign_twister(slot& seed) {
    const word count = seed->item_count();
    if (count == 1) {
        const std::int64_t value = pock_int(seed, why::invalid_seed_value);
        if (value < 0) refuse_seed();
        // Unlike an empty seed, 0 gives a state that ⎕RL shows, though it comes from the system.
        if (value == 0) return seed_from_system(twister, false);
        mersenne_twister made;
        made.seed(word(value));
        return store_twister(made, false);
    }
    if (count != twister_items) refuse_seed(err::length);
    std::array<std::int32_t, twister_items> state;
    const std::vector<std::int64_t> given = pock_ints(seed);
    for (word i = 0; i < count; ++i) {
        if (given[i] != std::int32_t(given[i])) err_signal(err::domain);
        state[i] = std::int32_t(given[i]);
    }
    // A negative index would make next() read outside the words. 312 means that all are used up,
    // 313 that renew() has to seed.
    if (state[0] < 0 || state[0] > std::int32_t(mersenne_twister::unseeded)) refuse_seed();
    mersenne_twister made;
    made.index = state[0];
    read_words(made, state.data(), false);
    if (made.is_stuck()) refuse_seed();
    store_twister(made, false);
}

void assign_lehmer(slot& seed) {
    if (seed->item_count() != 1) refuse_seed(err::length);
    const std::int64_t value = pock_int(seed, why::invalid_seed_value);
    // 2147483647 is the modulus of lehmer_step(), which would turn it into 0.
    if (value < 0 || value > 2147483646) refuse_seed();
    if (value == 0) return seed_from_system(lehmer, false);
    temp_entry state{integer_state(std::int32_t(value))};
    store_state(lehmer, state, false);
}

// The second item of two chooses the generator.
random_generator chosen_generator(slot& value) {
    temp_entry choice{pock_item_at(value, 1)};
    // A choice that isn't numeric keeps −1 and fails the range test with the others.
    std::int64_t number = -1;
    if (choice->is_numeric()) number = pock_int(choice, why::invalid_random_number_generator_selected);
    if (number < 0 || number > 2) err_signal(err::domain, why::invalid_random_number_generator_selected);
    return random_generator(number);
}

} // namespace

void rnd_assign_link() {
    // A seed given alone keeps the generator in force, which can only be read once the state is
    // settled.
    settle_state();
    pock_require_array(reg.right, why::invalid_seed_value);
    random_generator generator = current_generator();
    temp_entry seed;
    if (reg.right->rank() == 1 && reg.right->item_count() == 2) {
        generator = chosen_generator(reg.right);
        seed.set(pock_item_at(reg.right, 0));
        pock_require_array(seed, why::invalid_seed_value);
        // In a simple pair the seed must fit 32 bits: 5000000000 1 is refused here, while a nested
        // pair skips this test.
        if (!reg.right->is_nested()) {
            const std::int64_t value = pock_int(seed, why::invalid_seed_value);
            if (value != std::int32_t(value)) refuse_seed();
        }
    } else {
        seed.share(reg.right.value);
    }
    if (seed->rank() > 1) refuse_seed(err::rank);
    if (seed->item_count() != 0) {
        if (generator == random_generator::system) refuse_seed();
        return generator == twister ? assign_twister(seed) : assign_lehmer(seed);
    }
    // Only an empty numeric seed gets this far. The system generator has no state, so it stores
    // the empty vector itself.
    if (!seed->is_numeric()) refuse_seed();
    if (generator != random_generator::system) return seed_from_system(generator, true);
    seed.set(pock_empty_numeric());
    store_state(generator, seed, true);
}

void rnd_kept_to_link() {
    if (!reg.right->is_nested()) {
        if (pock_int(reg.right) == 0) reg.right.release();
        return;
    }
    if (reg.right->item_count() != item_count || reg.right->items()[seedless_item].empty()) refuse_seed();
    temp_entry link{pock_new(nested, 1, 2)};
    const held* const kept = reg.right->items();
    const bool seedless = rt_char_at(kept[seedless_item].get(), 0) == U'Y';
    // A seedless state isn't carried over: the empty seed makes rnd_assign_link() draw a new one.
    link->items()[0] = seedless ? pock_empty_numeric() : pock_share(kept[state_item]);
    link->items()[1] = pock_share(kept[generator_item]);
    reg.right.take(link);
}

held rnd_link_value() {
    settle_state();
    temp_entry value{pock_new(nested, 1, 2)};
    // A state that is shown has its high halves first, the order in which assign_twister() reads
    // it, so the value can be assigned again.
    value->items()[0] = is_seedless() ? pock_empty_numeric() : pock_share(state_items()[state_item]);
    value->items()[1] = pock_share(state_items()[generator_item]);
    pock_simplify(value);
    return value.give();
}

random_draws::random_draws() : origin_(word(quad_io())) {
    settle_state();
    generator_ = current_generator();
    seedless_ = is_seedless();
    const held state = state_items()[state_item];
    if (generator_ == lehmer) lehmer_ = *state->data<std::int32_t>();
    if (generator_ != twister) return;
    constexpr std::int32_t a_few = 16;
    twister_.index = *state->data<std::int32_t>();
    // Index 10 copies words 10 to 25, index 300 only 300 to 311. From 312 on nothing is copied,
    // and the first draw fetches all.
    copied_until_ = std::min(twister_.index + a_few, std::int32_t(mersenne_twister::size));
    read_words(twister_, state->data<std::int32_t>(), seedless_, twister_.index, copied_until_);
}

void random_draws::copy_all_words() {
    // The exchange lets this happen once, as a second copy would undo a renewal. renew() needs all
    // the words, so twister_word() calls this before the index passes those copied.
    if (std::exchange(copied_until_, all_copied) != all_copied)
        read_words(twister_, state_items()[state_item]->data<std::int32_t>(), seedless_);
}

void random_draws::keep() {
    if (generator_ == lehmer) {
        temp_entry state{integer_state(lehmer_)};
        return store_state(lehmer, state, seedless_);
    }
    if (generator_ != twister) return;
    ns_private_sysvars();
    const held all = *sysfn_sysvar_slot(sysvar::rl), state = all->items()[state_item];
    // Another holder of either pocket must not see the change, so a shared state is replaced by a
    // new one, for which all words are needed.
    if (all->count != 1 || state->count != 1) {
        copy_all_words();
        store_twister(twister_, seedless_);
    } else if (copied_until_ == all_copied) {
        // Once all words are copied they may have been renewed too. Otherwise only the index has
        // moved.
        write_twister(twister_, state.get(), seedless_);
    } else {
        *state->data<std::int32_t>() = twister_.index;
    }
}

std::uint32_t random_draws::system_number() {
    if (system_left_ == 0) {
        if (!os_random_bytes(system_numbers_.data(), sizeof system_numbers_))
            err_signal(err::domain, why::invalid_random_number_generator_selected);
        system_left_ = unsigned(system_numbers_.size());
    }
    return system_numbers_[--system_left_];
}

word random_draws::sequence_below(word n) {
    // The state is 1 to 2147483646, so the quotient stays below n: for n = 6 the largest state
    // gives 5, and 1 gives 0.
    if (generator_ == lehmer) return word(lehmer_step()) * n / 2147483647;
    // For n = 6 the mask is 7, and 6 and 7 are drawn again, which keeps the results even. n must
    // be at least 1: for 0 no x would ever pass.
    const word mask = mask_for(n);
    for (;;) {
        word x = generator_ == twister ? twister_word() : system_number();
        // System numbers have 32 bits, so a second one is joined on only for a wider mask.
        if (generator_ != twister && mask >> 32 != 0) x = x << 32 | system_number();
        x &= mask;
        if (x < n) return x;
    }
}

word random_draws::rnd_draw_bits64() {
    // bits() would take system numbers for lehmer, so that is refused first.
    if (generator_ == random_generator::lehmer) err_signal(err::domain, why::random_number_generator_range_too_small);
    return bits();
}

decimal_value random_draws::decimal_fraction() {
    if (generator_ == lehmer) return dec_from_double(fraction());
    // Two draws of 17 digits make 34: high 1 and low 5 give (10^17 + 5) × 10^−34. Two zeros are
    // drawn again, as 0 is excluded.
    constexpr word half = 100000000000000000;
    word high, low;
    do {
        high = below(half);
        low = below(half);
    } while (high == 0 && low == 0);
    return dec_scale(dec_scale(dec_from_u64(high), 17) + dec_from_u64(low), -34);
}

word random_draws::roll(std::int64_t n) {
    if (n < 1) err_signal(err::domain, why::roll_needs_non_negative_integers);
    // Can fail only for lehmer, since the other limit is the largest n that fits. Both tests come
    // before the draw.
    if (word(n) > highest()) err_signal(err::domain, why::random_number_generator_range_too_small);
    return below(word(n)) + origin_;
}

} // namespace zalvor
