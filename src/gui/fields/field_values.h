// The Value of an object that has a FieldType, kept in step with the text of its window. The text decides; the last
// good value is kept for when the text is bad, or says less than the value: a year of two digits, a FormatString.
#pragma once

#include "gui/fields/field_types.h"
#include "gui/objects/class_routines.h"
#include "platform/windows/controls/controls.h"

namespace zalvor {

extern const class_routines field_routines; // Value, Decimals and FormatString, above those of any window

field_format gui_field_format(object_number object);
held gui_read_field_value(object_number object);
void gui_set_field_value(object_number object, const slot& value); // an empty slot clears the field
void gui_store_field_value(object_number object, const std::optional<num_record>& number); // the text stays
bool gui_validate_field(object_number object); // keeps a good value; false: the text is bad

void gui_begin_field_editing(object_number object);                 // a long date, say, becomes one that can be typed
bool swin_validate_field(object_number object, object_number next); // formats the text, or raises BadValue
bool gui_field_accepts(object_number object, text_range replaced, std::u32string_view typed); // the caller types it
void gui_field_text_put(object_number object);   // the text was set, not typed
void gui_field_text_typed(object_number object); // the user has changed it

} // namespace zalvor
