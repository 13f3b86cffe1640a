/*
 * Matches the words behind a `wrap` against the sequence that an item assignment is stored as, and
 * notes the places the loader needs. run() goes through them once, `at` moving only forward: first
 * whatever computes the index, up to ⊃ or the brackets, then a tail that may hardly vary. The
 * first word that doesn't fit, or the end of the words, throws other_selection, which
 * bc_find_item_store() turns into an empty answer.
 */
#include "core/bytecode/stored/bc_item_store.h"

#include "codes/token_codes.h"

namespace zalvor {

namespace {

struct other_selection {};

class item_store_reader {
    const std::span<const std::uint32_t> words;
    std::uint32_t at;
    bc_item_store found{};

    static void expect(bool is_so) {
        if (!is_so) throw other_selection{};
    }
    bc_word word() const {
        expect(at < words.size());
        return bc_word(words[at]);
    }
    bc_word next(bc_opcode op) { // errors may be shown elsewhere from here on
        while (word().op() == bc_opcode::tokoff) ++at;
        expect(word().op() == op);
        return bc_word(words[at++]);
    }
    // Whole words are compared, so a load that keeps its value where it was doesn't match either.
    void expect_load(unsigned reg, bc_kind kind, std::uint32_t index) {
        expect(next(bc_opcode::load).bits == bc_word(bc_opcode::load, reg, false, kind, index).bits);
    }

    // Looks for the brackets of x[i], or the ⊃ of i⊃x, that select from the wrapped name. `wrap` leaves that name in
    // the left register, where brackets expect their array; ⊃ expects it in the right one.
    void find_selection() {
        bool is_named = false;
        unsigned at_hand = bc_register::left; // the register that holds the wrapped name
        for (;; ++at) {
            const bc_word w = word();
            if (w.op() == bc_opcode::store && w.reg() == bc_register::left && !is_named) {
                found.name = w.index();
                is_named = true;
                if (!w.keep()) at_hand = bc_register::none;
            } else if (w.op() == bc_opcode::load) {
                const bool is_name = is_named && w.kind() == bc_kind::slot && w.index() == found.name;
                // The name may be loaded only for ⊃: into the right register and with its slot
                // still filled, as the words behind the selection load it once more.
                expect(!is_name || (w.reg() == bc_register::right && w.keep()));
                if (is_name || w.reg() == at_hand) at_hand = is_name ? w.reg() : 0;
            } else {
                expect(w.op() != bc_opcode::wrap && w.op() != bc_opcode::unwrap);
                found.picks = w.op() == bc_opcode::eval && at_hand == bc_register::right;
                const bool selects =
                    found.picks ? w.number() == token::disclose : w.op() == bc_opcode::bracketindex && w.flag();
                // An eval that has the name on its right but isn't ⊃, such as the ↑ of (2↑x)←v,
                // ends the search. Brackets that only read, like the inner ones of x[y[j]], are
                // passed over.
                if (!selects) expect(!found.picks);
                if (!selects) continue;
                expect(is_named && at_hand != bc_register::none);
                found.selection = at++;
                return;
            }
        }
    }

    void read_value() {
        found.value = at;
        const bc_word value = next(bc_opcode::load);
        expect(value.reg() == bc_register::right && value.kind() != bc_kind::in_register);
        if (word().op() == bc_opcode::load) found.function = at++;
        const bc_word assign = next(bc_opcode::eval);
        // For x[i]f←v the function is in its register, so the eval has no number. `function` can
        // be 0 for none, since word 0 is the version.
        expect(!assign.flag() && assign.number() == (found.function ? 0 : token::assign));
    }

  public:
    item_store_reader(std::span<const std::uint32_t> all, std::uint32_t wrap) : words(all), at(wrap + 1) {}

    bc_item_store run() {
        using namespace bc_register;
        find_selection();
        while (word().op() == bc_opcode::argument) ++at;
        expect_load(left, bc_kind::in_register, result);
        read_value();
        expect_load(none, bc_kind::in_register, result);
        expect_load(right, bc_kind::slot, found.name);
        next(bc_opcode::unwrap);
        found.variable = word().index();
        expect_load(none, bc_kind::slot, found.variable);
        found.last = at;
        const bc_word back = next(bc_opcode::store);
        expect(back.reg() == result && back.kind() == bc_kind::slot && back.index() == found.variable);
        return found;
    }
};

} // namespace

std::optional<bc_item_store> bc_find_item_store(std::span<const std::uint32_t> words, std::uint32_t wrap) {
    try {
        return item_store_reader(words, wrap).run();
    } catch (other_selection) {
        return {};
    }
}

} // namespace zalvor
