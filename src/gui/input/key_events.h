// Keys, for any window. A key is offered to the accelerators and raised as KeyPress. When its turn comes it is offered
// to a Grid around the object and to the form's own keys (dialog_keys.h); what is left goes to the class's procedure.
#pragma once

#include "gui/objects/class_routines.h"
#include "platform/windows/message.h"
#include "session/keys/key_commands.h"

namespace zalvor {

extern const class_routines keyboard_routines;                   // with those of the focus
reply swin_keyboard_procedure(object_number object, message& m); // with focus and hints; lies above the class's own

constexpr reply key_refused = -1; // a class's answer to key_down: KeyError follows

bool evt_is_modifier(key code); // or a lock
key_code evt_key_input_code(const msg::key_down& press);
msg::key_down evt_message_key(const method_call& call);                       // of KeyPress and its kin
bool swin_key_accelerator(object_number object, key code, shift_state shift); // false: nobody in its form has that key
void swin_perform_keypress(object_number object, const msg::key_down& press); // offers the key at its turn, see above
// For the queue of events; `key` is the item of a KeyPress.
bool swin_accelerates(const slot& key);   // at its turn; true: it was an accelerator, and has done its work
void swin_type_into_box(const slot& key); // into the box or menu that has opened while the key was waiting
// Another object gets the key, by a KeyPress that comes before all later input.
void swin_hand_key_on(object_number object, const msg::key_down& press);

// The accelerator or mnemonic of an object without a window was pressed. The window of its parent may know what that
// does, as that of a ToolControl does for its ToolButtons. If not, the object gets a Select.
void swin_invoke_part(object_number object);
void evt_select(object_number object); // raises Select; if nothing is bound, its default is done at once

} // namespace zalvor
