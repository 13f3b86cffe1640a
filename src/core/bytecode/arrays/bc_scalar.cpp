/*
 * Carries out scalar functions on the cells of a window, and folds plain vectors.
 * bc_combine_vectors hands short vectors to a kernel, and gives up the arguments only once there
 * is an answer, so a refusal leaves the cells as they were. bc_apply_scalar sorts by kind of
 * argument: single numbers and pairs of characters are settled here, other pairs go to the general
 * kernel and then to the copying way for short arrays, and the handler gets what is left. bc_fold
 * returns its value and leaves the cells alone.
 */
#include "core/bytecode/arrays/bc_scalar.h"

#include "core/bytecode/arrays/bc_apply.h"
#include "core/bytecode/arrays/bc_short.h"
#include "memory/heap/mapped.h"
#include "operators/reduce/fold_fast.h"
#include "scalar/by_kernel.h"
#include "scalar/rules.h"

namespace zalvor {

namespace {

// The kernel gets the cells themselves, and is told which of them the instruction need not keep. A
// single number goes in as a double, with a flag that is true if it stood on the left, since x-y
// is not y-x. The answer comes back through reg.result.
bool apply_by_kernel(const bc_instruction* in, bc_value* window) {
    const bc_value x = window[in->x.cell], y = window[in->y.cell];
    const auto argument = [&](bc_operand o) {
        return scal_argument{reinterpret_cast<held*>(&window[o.cell]), !o.kept};
    };
    bool applied = false;
    if (x.is_pocket() && y.is_pocket())
        applied = scal_by_kernel(in->function, argument(in->x), argument(in->y));
    else if (x.is_pocket() && y.is_number())
        applied = scal_by_kernel(in->function, argument(in->x), y.real(), false);
    else if (y.is_pocket() && x.is_number())
        applied = scal_by_kernel(in->function, argument(in->y), x.real(), true);
    return applied && bc_take_answer(in, window, bc_value::of(reg.result.give()));
}

// Both functions are symmetric, so it doesn't matter to scal_compare_text on which side the
// character stood.
[[gnu::noinline]] pocket* compare_with_character(unsigned function, const held& left, const held& right) {
    if (function != token::equal && function != token::not_equal) return nullptr;
    const std::int32_t x = bc_character_in(bc_value::of(left)), y = bc_character_in(bc_value::of(right));
    if (x != bc_no_character) return scal_compare_text(function, right, x);
    return y == bc_no_character ? nullptr : scal_compare_text(function, left, y);
}

// Needs a cell that holds a pocket. The cell is emptied first, so it never points to a block that
// has been freed.
inline void done_with_vector(bc_value* window, bc_operand o) {
    if (o.kept) return;
    pocket* const vector = std::exchange(window[o.cell], bc_none).get();
    if (vector->count > 1)
        --vector->count;
    else
        ws_free(vector);
}

} // namespace

bool bc_combine_vectors(const bc_instruction* in, bc_value* window) {
    const bc_value x = window[in->x.cell], y = window[in->y.cell]; // x is nothing if there is none
    const auto words = reinterpret_cast<const held*>(window);
    pocket* made = nullptr;
    if (x.is_pocket() && y.is_pocket()) {
        made = scal_combine_vectors(in->function, words[in->x.cell], words[in->y.cell]);
        if (made) [[likely]] {
            done_with_vector(window, in->x);
            done_with_vector(window, in->y);
            bc_assign(window[in->to], bc_value::of(made));
            map_meet_lost_page();
            return true;
        }
        made = compare_with_character(in->function, words[in->x.cell], words[in->y.cell]);
    } else if (!in->x.present())
        made = y.is_pocket() ? scal_map_vector(in->function, words[in->y.cell]) : nullptr;
    else if (y.is_pocket() && x.is_whole())
        made = scal_combine_with(in->function, words[in->y.cell], std::int32_t(x.integer()), true);
    else if (x.is_pocket() && y.is_whole())
        made = scal_combine_with(in->function, words[in->x.cell], std::int32_t(y.integer()), false);
    // Nothing has been released up to here, so the caller can still try another way with the same
    // cells.
    if (!made) return false;
    bc_done_with(window, in->x);
    bc_done_with(window, in->y);
    bc_assign(window[in->to], bc_value::of(made));
    map_meet_lost_page();
    return true;
}

bool bc_apply_scalar(const bc_instruction* in, bc_value* window) {
    const bc_value x = window[in->x.cell], y = window[in->y.cell];
    const bool dyadic = in->x.present();
    bc_value answer;
    if (y.is_number() && (!dyadic || x.is_number())) {
        if (!bc.decimal) answer = dyadic ? bc_dyadic_scalar(in->function, x, y) : bc_monadic_scalar(in->function, y);
    } else if (const std::int32_t c = bc_character_in(x);
               c != bc_no_character && bc_character_in(y) != bc_no_character) {
        // For 'a'≠'b' both comparisons are false, so they agree and the answer is 1; for 'a'≠'a'
        // they differ, which gives 0.
        if (in->function == token::equal || in->function == token::not_equal)
            answer = bc_value::whole((c == bc_character_in(y)) == (in->function == token::equal));
    } else if (dyadic && apply_by_kernel(in, window)) {
        return true;
    } else if (!bc.decimal && dyadic != x.empty()) {
        // Pockets move when a kernel makes an answer that then doesn't fit its type.
        answer = bc_short_scalar_function(in->function, window[in->x.cell], window[in->y.cell]);
    }
    if (answer.empty()) return bc_apply_handler(in, window);
    return bc_take_answer(in, window, answer);
}

// Up to 4 items are reckoned one by one first, with the kernel as second choice; longer vectors go
// to the kernel first, and up to 16 items get a second chance here. An empty vector is declined.
bc_value bc_fold(unsigned function, bc_value y) {
    constexpr word few = 4, most_in_turn = 16; // a kernel takes as long as some steps
    if (!y.is_pocket() || !y->is_plain() || y->rank() != 1 || y->shape()[0] == 0) return bc_none;
    const word count = y->shape()[0];
    const auto by_kernel = [&] {
        const std::optional<double> answer = count > 1 ? op_fold_vector(function, y.get()) : std::nullopt;
        map_meet_lost_page();
        return answer ? bc_real(*answer) : bc_none;
    };
    if (count > few)
        if (const bc_value answer = by_kernel(); !answer.empty()) return answer;
    if (count <= most_in_turn && y->element() != element_type::float64) {
        word i = count - 1;
        bc_value value = bc_number_at(y.get(), y->data(), i);
        // APL folds from the right: -/1 2 3 starts with 3, then 2-3 is ¯1, and 1-¯1 is 2. The loop
        // ends early once a value is no longer whole.
        while (i-- != 0 && value.is_whole())
            value = bc_dyadic_scalar(function, bc_number_at(y.get(), y->data(), i), value);
        map_meet_lost_page();
        if (value.is_whole()) return value;
    }
    return count > few ? bc_none : by_kernel();
}

} // namespace zalvor
