// What the keys do in a dialog whose controls are no objects. Tab goes round them, Enter presses the usual button and
// Escape the one that cancels, and a letter finds the caption that marks it with &.
//
//     keys_guide(dialog, {.usual = ok, .cancel = cancel});
//
// Controls have their turns as they were made, those of an inner window in its place. A plain window has one only by
// keys_make_stop; one whose text marks a letter is a label, and leads to the control that was made next.
#pragma once

#include "platform/windows/message.h"

namespace zalvor {

struct guided_buttons {
    window_id usual = window_id::none, cancel = window_id::none;
    bool letters_need_alt = false; // else they do so only in fields
};
void keys_guide(window_id dialog, guided_buttons buttons); // said again, it changes the buttons

enum class kept_keys { none, enter, all }; // that the window wants for itself, besides arrows and what types
void keys_make_stop(window_id control, kept_keys its_own = kept_keys::none);

void keys_focus_first(window_id within);
void keys_select_text(window_id field);          // as in one that Tab has led to; others get msg::select_text
int keys_turn_pages(const msg::key_down& press); // by so many: Ctrl+Tab, Ctrl+Page up and down. 0: another key

// clang-format off
namespace msg {
struct select_text {};                          // to a window that marks its text itself
struct unguided_key { const key_down& press; }; // to the dialog: no rule above takes it. Non-zero: it goes no further
} // namespace msg
// clang-format on

} // namespace zalvor
