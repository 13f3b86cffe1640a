// What may be typed or pasted into a field with a FieldType. A key that is refused leaves the others to be the value,
// so few are: what doesn't fit is there to be seen, and to be a bad value.
#pragma once

#include "gui/fields/field_types.h"

namespace zalvor {

// The text is what remains without the selection; `at` is where that was.
bool ctl_field_filter_insert(std::u32string_view text, std::size_t at, std::u32string_view more,
                             const field_format& format);

} // namespace zalvor
