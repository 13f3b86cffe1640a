// Text and SelText of whatever has a field to type in, between its window and APL.
#pragma once

#include "gui/objects/class_routines.h"
#include "platform/windows/controls/controls.h"

namespace zalvor {

std::u32string ctl_get_text(object_number object);
void text_put(object_number object, std::u32string_view text); // of a Label its Caption too
void text_set_text_value(object_number object,
                         std::u32string_view text); // of a Label its Caption too; and it no longer counts as changed
held text_get_text_value(object_number object);     // in the style Multi its lines

// While one lives, `text_changed` is none of the user's.
class text_from_program {
  public:
    text_from_program();
    ~text_from_program();
    text_from_program(const text_from_program&) = delete;

  private:
    const bool before;
};
bool text_is_being_put();

// SelText counts from 1 and ends behind the selection. In the style Multi each end is a line and a column.
held text_get_seltext(const edit_control& field);
void text_set_seltext(object_number object, edit_control& field); // from the record

bar_policy text_bar_for(std::int32_t scrolling); // VScroll or HScroll

// With Ctrl, Enter and Tab are typed whatever the form would make of them.
inline bool text_is_break_key(const msg::key_down& press) { return press.code == key::enter || press.code == key::tab; }
reply text_type_break(object_number object, message& m, const msg::key_down& press);

void text_check_field(const property_change& change);
void text_keep(object_number object, prop::code code); // what the window knows goes into the record, for a save

} // namespace zalvor
