// What may be typed or pasted into a field with a FieldType. Little is refused: hardly more than letters in a number.
// If a key did nothing, the others would make a value that the user didn't mean. So what doesn't fit stays in the text,
// where he sees it, and makes the value a bad one.
#pragma once

#include "gui/fields/field_types.h"

namespace zalvor {

// Whether `more` may come in. The text is what remains without the selection; `at` is where that was.
bool ctl_field_filter_insert(std::u32string_view text, std::size_t at, std::u32string_view more,
                             const field_format& format);

} // namespace zalvor
