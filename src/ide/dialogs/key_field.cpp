/*
 * Lays a procedure over a hot-key control and gives it two states, told apart by `waits`. Normally
 * a plain Enter starts the waiting; the next key that is no modifier, or the loss of the focus,
 * ends it.
 */
#include "ide/dialogs/key_field.h"

#include "parts/dialogs/guided_keys.h"
#include "platform/windows/drawing/canvas.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

constexpr int modifiers = 256;

struct key_field {
    bool waits = false;
};

// Switches the state together with the keys that are kept from the dialog. Setting the value to
// itself at the end brings its text back in place of the prompt.
void wait_for_key(window_id field, bool now) {
    os_data<key_field>(field).waits = now;
    keys_make_stop(field, now ? kept_keys::all : kept_keys::enter);
    if (now)
        os_set_text(field, U"Press a key");
    else
        ctl_hotkey_set(field, ctl_hotkey_get(field));
    os_invalidate(field);
}

bool is_modifier(key code) { return code == key::shift || code == key::control || code == key::alt; }

reply key_field_procedure(message& m) {
    key_field& field = os_data<key_field>(m.to);
    return m.handle(
        [&](msg::key_down& press) -> reply {
            if (is_modifier(press.code)) return 0; // with the letter that follows, Alt may lead to another control
            if (!field.waits && press.code == key::enter && press.shift == shift_state{}) {
                wait_for_key(m.to, true);
                return 0;
            }
            // Passed on first: wait_for_key reads the value back, which must be the new one by
            // then. While waiting, Enter comes here as well and is taken like any other key.
            const reply given = m.pass();
            if (field.waits) wait_for_key(m.to, false);
            return given;
        },
        [&](msg::focus_lost&) {
            if (field.waits) wait_for_key(m.to, false);
            m.pass();
        });
}

} // namespace

window_id dlg_make_key_field(window_id parent, int id) {
    const window_id made = ctl_hotkey_create(parent, {}, id);
    os_push_procedure(made, key_field_procedure);
    keys_make_stop(made, kept_keys::enter);
    os_set_tip(made, U"Press a key, or Enter and then any key");
    return made;
}

// Key 65 with shift number 2 gives 65 + 512 = 577; back, 577 % 256 is 65 and 577 / 256 is 2. Key
// codes must therefore stay below 256.
int dlg_key_number(keystroke value) { return int(value.code) + modifiers * value.shift.number(); }
keystroke dlg_key_of(int number) { return {key(number % modifiers), shift_state::of(number / modifiers)}; }

} // namespace zalvor
