/*
 * Decides whether to show a dialog to a user whose keyboard fails the check for APL symbols, and
 * settles whether the right Alt key types them. The setting starts on, as the tick does, changes
 * with it through follow_tick, and is handed to the session when dlg_run returns.
 */
#include "ide/language_bar/keyboard_offer.h"

#include "ide/dialogs/dialog_table.h"
#include "parts/dialogs/message_boxes.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/input.h"
#include "platform/windows/window.h"
#include "runtime/settings/remote_start.h"
#include "runtime/version.h"
#include "session/keys/keyboard_layout.h"

namespace zalvor {

namespace {

constexpr int right_alt_box = 10;

std::u32string key_of_symbol(char32_t c) { return sess_key_for_char(c) + U" types " + c; }

// The keys work as the box says while it is still open.
reply follow_tick(message& m) {
    // The click goes through first, so that the tick is read after the dialog has handled it. That
    // click may also have closed the dialog, hence the test of the window.
    const reply given = m.pass();
    if (m.is<msg::clicked>() && os_is_window(m.to)) os_right_alt_types_symbols = dlg_checked(m.to, right_alt_box);
    return given;
}

} // namespace

void sess_offer_symbol_keys(window_id owner) {
    if (vimo_serves_editors) return; // a remote editor's lines would wait for the box, which it can't see
    if (win_popups_suppressed() || !gui_user_is_there() || !sess_keyboard_check_warning()) return;
    os_right_alt_types_symbols = true;
    bool wanted = true;
    dlg_run(
        owner,
        {std::u32string(product_name) + U" Keyboard",
         item::column({item::label(U"The currently selected keyboard does not seem to support the entry of APL "
                                   U"symbols."),
                       item::of(item_kind::check_box, right_alt_box, U"Type them with the right Alt key").bound(wanted),
                       item::label(key_of_symbol(U'←') + U", " + key_of_symbol(U'⍳') +
                                   U".\nPoint at a symbol in the bar above to see its key."),
                       item::buttons({item::ok()})})},
        follow_tick);
    // What counts is the value follow_tick stored last; `wanted` is not read again.
    sess_type_symbols_with_right_alt(os_right_alt_types_symbols);
}

} // namespace zalvor
