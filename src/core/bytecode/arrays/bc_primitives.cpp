#include "core/bytecode/arrays/bc_primitives.h"

#include "arrays/search/grade.h"
#include "arrays/search/search.h"
#include "arrays/vectors.h"
#include "core/bytecode/arrays/bc_apply.h"
#include "core/bytecode/arrays/bc_items.h"
#include "core/bytecode/arrays/bc_lengthen.h"
#include "core/bytecode/arrays/bc_short.h"
#include "core/bytecode/arrays/bc_strand.h"
#include "core/doors/bytecode.h"
#include "memory/heap/mapped.h"
#include "spaces/sysvars/quadvar.h"
#include "syntax/numeric.h"

namespace zalvor {

namespace {

// The functions that move items. Null: this is none of them, or these are no short vectors.
pocket* move_items(const bc_instruction* in, const bc_value* window) {
    const bc_value x = window[in->x.cell], y = window[in->y.cell];
    const auto words = reinterpret_cast<const held*>(window);
    const held &left = words[in->x.cell], &right = words[in->y.cell];
    if (!in->x.present()) return y.is_pocket() ? vec_apply(in->function, right) : nullptr;
    if (x.is_pocket() && y.is_pocket()) return vec_apply(in->function, left, right);
    if (x.is_whole() && y.is_pocket()) return vec_apply(in->function, std::int32_t(x.integer()), right);
    const bool appends = in->function == token::comma && x.is_pocket() && y.is_whole();
    return appends ? vec_append(left, std::int32_t(y.integer())) : nullptr;
}

// Enough for ⊃⍋y and ⊃⍒y.
bc_value first_in_order(unsigned grade, bc_value y) {
    if (!y.is_pocket() || !y->is_array() || y->item_count() > INT32_MAX || quad_ml() > 1) return bc_none;
    const auto direction = grade == token::grade_up ? grade_direction::up : grade_direction::down;
    const std::optional<word> place = grade_first(direction, y.get());
    map_meet_lost_page();
    return place ? bc_value::whole(std::int32_t(*place) + bc.origin) : bc_none;
}

pocket* new_nested_scalar() { // its item is the caller's to write
    pocket* const scalar = bc_new_scalar();
    scalar->type = array_type_word(element_type::nested, 0);
    return scalar;
}

bc_value last_item(const bc_value& vector) { // as a scalar
    const word last = vector->shape()[0] - 1;
    const held item = vector->is_nested() ? vector->items()[last] : held{};
    if (!item || item->is_simple_scalar() || !item->is_array()) return bc_item(vector, last);
    pocket* const scalar = new_nested_scalar();
    scalar->items()[0] = pock_share(vector->items()[last]); // `item` may have moved
    return bc_value::of(scalar);
}

// When only a part of a function's answer is asked for. None: it takes the whole.
bc_value part_of_answer(unsigned function, const bc_value& y) {
    switch (function) {
    case token::grade_up:
    case token::grade_down: return first_in_order(function, y);
    case token::depth: // for 0=≡y
        return y.is_array() ? bc_value::whole(y.is_pocket() && !y->is_simple_scalar()) : bc_none;
    default: return bc_has_last_item(y) && quad_ml() <= 1 ? last_item(y) : bc_none; // ⊃⌽y
    }
}

// ⊂y. False: it is y itself, or a constant.
bool enclose(const bc_instruction* in, bc_value* window) {
    const bc_value y = window[in->y.cell];
    if (!y.is_pocket() || !y->is_array() || y->is_simple_scalar() || y->item_count() == 0) return false;
    pocket* const scalar = new_nested_scalar();
    scalar->items()[0] = bc_take(window, in->y).boxed();
    window[in->to] = bc_value::of(scalar);
    return true;
}

// x⍳⊂y and (⊂x)∊y for a list of arrays. False: it takes the whole search.
bool find_in_list(const bc_instruction* in, bc_value* window) {
    const bool is_member = in->function == token::epsilon;
    const bc_operand one = is_member ? in->x : in->y;
    const bc_value list = window[is_member ? in->y.cell : in->x.cell], sought = window[one.cell];
    if (!list.is_pocket() || !list->is_array() || list->rank() != 1 || list->shape()[0] >= INT32_MAX) return false;
    if (!sought.is_pocket() || !sought->is_array() || sought->rank() != 0) return false;
    const std::optional<word> place = search_list(list.boxed(), sought.boxed());
    if (!place) return false;
    const std::int32_t answer = is_member ? *place != list->shape()[0] : std::int32_t(*place) + bc.origin;
    // Without its item the scalar that ⊂ made can be used again: it joins the bc_spares.
    held item = bc_take_enclosed(window, one);
    pock_release(item);
    return bc_take_answer(in, window, bc_value::whole(answer));
}

// What ⍎ answers for a line of nothing but numbers. None: it is another line, or takes more than a look.
bc_value read_numbers(bc_value line) {
    if (!line.is_pocket() || !line->is_plain() || line->element() != element_type::wchar8 || line->rank() > 1)
        return bc_none;
    const std::u8string_view text(reinterpret_cast<const char8_t*>(line->data()), line->item_count());
    bc_short numbers;
    bc_value latest;
    for (std::size_t at = 0;; ++numbers.count) {
        at = text.find_first_not_of(u8' ', at);
        if (at == text.npos) break;
        const auto* const from = reinterpret_cast<const std::uint8_t*>(text.data()) + at;
        const num_record number = io_scan_number(num_syntax_apl, from, text.size() - at, num_mode::float64);
        at += number.consumed;
        if (number.error != 0 || number.type != element_type::float64 || (at != text.size() && text[at] != u8' ') ||
            numbers.count == bc_short::most)
            return bc_none;
        latest = bc_real(number.re);
        numbers.items[numbers.count] = std::int32_t(latest.integer()); // only read if all are whole
        if (!latest.is_whole() && text.find_first_not_of(u8' ', at) != text.npos) return bc_none;
    }
    if (numbers.count < 2) return latest;
    return latest.is_whole() ? numbers.packed() : bc_none;
}

bool mixes_kinds(bc_value number, bc_value character) {
    return number.is_number() && bc_character_in(character) != bc_no_character;
}

} // namespace

bool bc_apply_primitive(const bc_instruction* in, bc_value* window) {
    if (in->flag)
        if (const bc_value part = part_of_answer(in->function, window[in->y.cell]); !part.empty())
            return bc_take_answer(in, window, part);
    // A long x in x,y or y in n↓y that is needed no more becomes the answer itself.
    if (bc_may_be_long(window[in->function == token::down ? in->y.cell : in->x.cell]))
        if (const bc_value changed = bc_change_argument(in, window); !changed.empty())
            return bc_take_answer(in, window, changed);
    if (vec_has(in->function))
        if (pocket* const made = move_items(in, window)) return bc_take_answer(in, window, bc_value::of(made));
    const bc_value x = window[in->x.cell], y = window[in->y.cell];
    if (in->function == token::enclose && !in->x.present() && enclose(in, window)) return true;
    if (in->function == token::comma && (mixes_kinds(x, y) || mixes_kinds(y, x))) {
        const bc_list_item pair[] = {{in->x, in->constant}, {in->y, in->constant, 0, true, true}};
        window[in->to] = bc_make_strand(pair, window);
        return true;
    }
    const bool searches = in->function == token::iota || in->function == token::epsilon;
    if (searches && in->x.present() && find_in_list(in, window)) return true;
    const bc_value answer = in->x.present() ? bc_short_dyadic(in->function, x, y) : bc_short_monadic(in->function, y);
    return answer.empty() ? bc_apply_handler(in, window) : bc_take_answer(in, window, answer);
}

bool bc_execute_numbers(const bc_instruction* in, bc_value* window) {
    const bc_value numbers = bc.decimal ? bc_none : read_numbers(window[in->y.cell]);
    return !numbers.empty() && bc_take_answer(in, window, numbers);
}

bool bc_try_execute() {
    const bc_value numbers =
        bc_watchers || decimal_arithmetic() ? bc_none : read_numbers(bc_value::of(reg.right.value));
    if (numbers.empty()) return false;
    reg.result.set(bc_box(numbers));
    return true;
}

} // namespace zalvor
