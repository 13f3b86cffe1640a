// The keys that a form keeps for itself: Tab and the arrows move the focus, Enter and Escape press the Default and
// the Cancel button, and a letter finds the caption that marks it with &.
#pragma once

#include "gui/input/object_focus.h"
#include "parts/dialogs/guided_keys.h"
#include "platform/windows/message.h"

namespace zalvor {

bool swin_dialog_key(object_number object, const msg::key_down& press); // false: the key is the object's
void swin_goes_on_where_he_is(); // and not from a box that he has ticked by its letter

char32_t gui_caption_mnemonic(object_number object);           // in upper case; 0: none
bool swin_mnemonic_key(object_number object, char32_t letter); // false: nothing in its form has it
object_number swin_next_stop(object_number from, focus_direction way, focus_reach reach = focus_reach::form); // 0: none
bool swin_enter_panel(object_number panel);             // at its first field, as Tab does; false: it has none
object_number swin_next_for_text(object_number holder); // where typing goes on once a field has gone; 0: none
bool swin_tab_to_next(object_number from, focus_direction way, focus_reach reach = focus_reach::form);

bool gui_can_be_default(object_number object);
object_number swin_default_button(object_number inside); // a push button that has the focus stands in for it
object_number swin_cancel_button(object_number inside);

// clang-format off
namespace msg {
// By its mnemonic, or as the Default or Cancel button. Unless it answers, the object or its first control gets the focus.
struct invoked {};
// Ctrl+Tab goes to the window with the focus and to those around it, until one has pages or windows to go through.
struct turn_page { focus_direction way; };
// To a control that has rules of its own for such keys: of another system, or a ToolControl. Whether it has taken it.
struct offered_key { const key_down& press; };
struct offered_letter { char32_t letter; }; // to a control with keys of its own, which may mark it in a text
} // namespace msg
// clang-format on

} // namespace zalvor
