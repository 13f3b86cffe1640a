// Which characters may be typed or pasted into a field with a FieldType, so that its text stays the start of a value.
#pragma once

#include "gui/fields/field_types.h"

namespace zalvor {

// The text is what remains without the selection; `at` is where that was.
bool ctl_field_filter_char(std::u32string_view text, std::size_t at, char32_t typed, const field_format& format);
bool ctl_field_filter_insert(std::u32string text, std::size_t at, std::u32string_view more, const field_format& format);

} // namespace zalvor
