// The forms of a Printer's properties, and the range of pages that it shares with the methods that print rich text.
#pragma once

#include "gui/objects/object.h"
#include "gui/properties/values/array_forms.h"
#include "gui/properties/values/keyword_lists.h"
#include "platform/windows/desktop/printer.h"

namespace zalvor {

enum class print_quality { draft, low, medium, high };
extern const keyword_list orientation_words, duplex_words, resolution_words; // as landscape, sides, print_quality

// 'All', 'Selection', 'Pages', or ('Pages' first last highest), whose last items may be left out.
struct print_range {
    print_span span = print_span::all;
    std::optional<int> first = {}, last = {}, highest = {};
    object_number counted_by = 0; // a Printer or a RichEdit, in place of the highest page
};
print_range evt_parse_print_range(const slot& value);
held evt_print_range_value(const print_range& range);

namespace form {
extern const array_form orientation, duplex, resolution, page_range;
}

} // namespace zalvor
