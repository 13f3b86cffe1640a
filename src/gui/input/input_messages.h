// What gui/input/ asks of windows whose class has rules of its own. Where nobody answers, it treats the window like all
// others.
#pragma once

#include "gui/objects/object.h"
#include "platform/windows/message.h"

namespace zalvor {

// clang-format off
namespace msg {
// To a window that shows objects without windows of their own, such as the tools of a ToolControl.
struct part_invoked { object_number part; };     // by its accelerator or its mnemonic
struct part_takes_focus { object_number part; }; // whether it can
struct part_gets_focus { object_number part; };
struct part_with_focus {};                       // its number; 0: none
struct menu_letter { char32_t letter; };         // Alt and a letter, which one of its menu titles may mark; 0: F10

struct child_key { object_number child; key_down press; }; // to a Grid. Other than 0: it has taken the key, or refused it
struct sheet_key { object_number with_focus; const key_down& press; }; // to a PropertySheet, before the keys of all forms
struct document_key { const key_down& press; };                        // to a document in an MDIClient: Ctrl and a key
struct changed_within { object_number control; };                      // to a PropertyPage: by the user
} // namespace msg
// clang-format on

void swin_tell_page_of_change(object_number control); // if it lies on one

} // namespace zalvor
