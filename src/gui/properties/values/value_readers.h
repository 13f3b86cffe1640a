// Numbers and characters out of the value that a property was given, which may be anything: a reference counts as a
// scalar.
#pragma once

#include "codes/err.h"
#include "memory/values/acc.h"

namespace zalvor {

inline word gui_count_of(held value) { return value->is_array() ? value->item_count() : 1; }
inline unsigned gui_rank_of(held value) { return value->is_array() ? value->rank() : 0; }
inline bool gui_is_empty(held value) { return gui_count_of(value) == 0; }

inline void gui_require(bool sound, err::number otherwise = err::domain, source_place where = source_place::here()) {
    if (!sound) err_signal(otherwise, 0, where);
}
void gui_require_rank(held value, unsigned lowest, unsigned highest);
void gui_require_items(held value, word fewest, word most); // of a scalar or vector: RANK or LENGTH ERROR

// DOMAIN ERROR with the two texts as its message, or with the complaint and the value if that is text.
[[noreturn]] void gui_complain(std::u16string_view complaint, std::u16string_view about);
[[noreturn]] void gui_bad_value(std::u16string_view complaint, held value);
constexpr std::u16string_view gui_is_read_only = u" is a read only property."; // follows the property's name
std::u16string gui_shown_text(held value, std::u16string_view before = {});    // `before` and the text; else nothing

// LENGTH ERROR for more than one item. An empty value is 0, but no boolean.
double gui_read_double(const slot& value);
std::int32_t gui_read_int32(const slot& value, std::int32_t low = INT32_MIN, std::int32_t high = INT32_MAX);
inline std::int32_t gui_read_int16(const slot& value) { return gui_read_int32(value, INT16_MIN, INT16_MAX); }
bool gui_read_bool(const slot& value);
char16_t gui_read_char_code(const slot& value);

// Calls visit(item) with each in a slot of its own.
template <class Visit> void gui_each_item(const slot& value, Visit visit) {
    for (word i = 0, count = gui_count_of(value.value); i < count; ++i) {
        temp_entry item{pock_item_at(value, i)};
        visit(item);
    }
}

} // namespace zalvor
