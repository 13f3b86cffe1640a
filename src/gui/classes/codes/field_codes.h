// What buttons, fields, lists and formatted texts have, do and report.
#pragma once

#include "gui/classes/gui_codes.h"

namespace zalvor {

namespace prop {
// The numbers needn't follow the order of the names or be close together, but changing one moves
// the property to another slot of every class's access table.
constexpr code items{15};
constexpr code text{17};
constexpr code rows{62};
constexpr code is_default{66};
constexpr code cancel{67};
constexpr code indents{90};
constexpr code case_sensitive{114};
constexpr code edit_image{115};
constexpr code edit_image_indent{116};
constexpr code path_word_break{117};
constexpr code sel_items{140};
constexpr code sel_text{141};
constexpr code sel_range{142};
constexpr code field_type{220};
constexpr code max_length{221};
constexpr code decimals{222};
constexpr code password{223};
constexpr code valid_if_empty{224};
constexpr code read_only{225};
constexpr code format_string{226};
constexpr code changed{227};
constexpr code rtf_text{228};
constexpr code value{238};
constexpr code char_format{300};
constexpr code word_format{301};
constexpr code para_format{302};
constexpr code page_width{303};
constexpr code wants_return{312};
constexpr code multi_column{313};
constexpr code column_width{314};
constexpr code hot_key{391};
constexpr code rules{392};
constexpr code default_modifier{393};
constexpr code sort_items{421};
constexpr code elevated{439};
constexpr code note{440};
constexpr code cue{441};
constexpr code show_cue_when_focused{442};
// To be found by name, this code needs gui_property_count to be at least 446, because index_of
// stops before the count. The access table needs as many slots, or reading its bits would run past
// the end.
constexpr code has_clear_button{445};
} // namespace prop

namespace gui_event {
// A number converts to an event_row part by itself, so a class row can list these names directly.
constexpr number drag_list_move{15};
constexpr number drag_list_copy{16};
constexpr number key_error{23};
constexpr number bad_value{180};
constexpr number rtf_print_setup{460};
constexpr number rtf_print{461};
constexpr number protected_text{470};
} // namespace gui_event

} // namespace zalvor
