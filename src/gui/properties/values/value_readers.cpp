/*
 * Turns a value given to a property into a plain number, boolean or character, or signals an error
 * where its rank, count, type or range does not fit. The integer and boolean readers go through
 * gui_read_double and share its rules. A failed gui_require does not return, so the lines below it
 * may rely on what it tested.
 */
#include "gui/properties/values/value_readers.h"

#include "codes/messages/object_messages.h"
#include "memory/values/chars.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"

namespace zalvor {

void gui_require_rank(held value, unsigned lowest, unsigned highest) {
    gui_require(gui_rank_of(value) >= lowest && gui_rank_of(value) <= highest, err::rank);
}

void gui_require_items(held value, word fewest, word most) {
    gui_require_rank(value, 0, 1);
    gui_require(gui_count_of(value) >= fewest && gui_count_of(value) <= most, err::length);
}

void gui_complain(std::u16string_view complaint, std::u16string_view about) {
    err_signal(err::domain, why::gui_text_in_two_parts, err_arguments({complaint, about}));
}

std::u16string gui_shown_text(held value, std::u16string_view before) {
    constexpr std::size_t most_shown = 255;
    if (!value.is_pocket() || !value->is_character()) return {};
    return std::u16string(before) + pock_to_u16(value.get()).substr(0, most_shown);
}

void gui_bad_value(std::u16string_view complaint, held value) { gui_complain(complaint, gui_shown_text(value)); }

double gui_read_double(const slot& value) {
    // This comes before the count is tested, as an empty value would otherwise be a LENGTH ERROR.
    if (gui_is_empty(value.value)) return 0;
    gui_require(gui_count_of(value.value) == 1, err::length);
    temp_entry item{pock_item_at(value, 0)};
    // An item that is itself an array, such as an enclosed vector, ends here with a DOMAIN ERROR.
    gui_require(item->is_numeric() && item->rank() == 0);
    return pock_first_to_float(item);
}

std::int32_t gui_read_int32(const slot& value, std::int32_t low, std::int32_t high) {
    const std::int32_t number = acc_float_to_int32(gui_read_double(value));
    gui_require(number >= low && number <= high);
    return number;
}

bool gui_read_bool(const slot& value) {
    // Without this an empty value would be read as 0 and so as false.
    gui_require(!gui_is_empty(value.value), err::length);
    return gui_read_int32(value, 0, 1);
}

char16_t gui_read_char_code(const slot& value) {
    gui_require(value->is_character());
    gui_require(value->item_count() <= 1, err::length);
    const char32_t code = rt_char_at(value.get(), 0);
    // A character beyond 65535, such as U+1F600, needs two UTF-16 units and cannot be returned in
    // one.
    gui_require(code <= UINT16_MAX);
    return char16_t(code);
}

} // namespace zalvor
