/*
 * Gives colour schemes a hotkey, kept in the user's settings under the scheme's name, and shows a
 * scheme while its key is held down. ide_hotkey_preview starts the preview; from then on a message
 * filter and a focus observer decide when it ends. Two variables carry the state, because the
 * colours can go back before the key is let go.
 */
#include "ide/colours/scheme_keys.h"

#include "ide/dialogs/key_field.h"
#include "parts/dialogs/message_boxes.h"
#include "parts/event_pump.h"
#include "platform/windows/input.h"
#include "platform/windows/pump.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/text/utf.h"

#include <cstring>

namespace zalvor {

namespace {

std::string place_of(const std::u32string& scheme) {
    return "Colours\\Schemes\\" + utf8_from_utf32(scheme) + "\\HotKey";
}

// An unset keystroke belongs to no scheme; without the first test it would match a scheme that has
// no hotkey.
std::u32string scheme_with(keystroke wanted, const std::u32string& except) {
    if (wanted == keystroke{}) return {};
    for (const std::u32string& name : ide_scheme_names())
        if (name != except && ide_hotkey_of(name) == wanted) return name;
    return {};
}

key held_key = key::none; // that shows a scheme
bool shows = false;

// The flag is cleared before the call, so the colours are put back once however many events end
// the preview.
void end_preview() {
    if (std::exchange(shows, false)) ide_preview_scheme({});
}

bool is_modifier(key code) { return code == key::shift || code == key::control || code == key::alt; }

// Pressing or releasing a modifier ends the preview but leaves held_key set, so the repeats of the
// key are still held back until it is released. Releases themselves are let through.
bool watch_keys(queued_message& taken) {
    if (held_key == key::none) return false;
    const auto* const release = taken.as<msg::key_up>();
    const auto* const press = taken.as<msg::key_down>();
    if ((release && (release->code == held_key || is_modifier(release->code))) || (press && is_modifier(press->code)))
        end_preview();
    if (release && release->code == held_key) held_key = key::none;
    return press && held_key != key::none; // it goes on repeating, and other keys do nothing meanwhile
}

void watch_once() {
    if (static bool watched = false; std::exchange(watched, true)) return;
    evt_add_message_filter(watch_keys);
    os_observe_focus([](window_id, window_id to) {
        // Key releases go to the window with the focus. Once it is gone the release may never
        // arrive here, and a held_key left set would go on swallowing key presses.
        if (to == window_id::none) end_preview(), held_key = key::none;
    });
}

} // namespace

keystroke ide_hotkey_of(const std::u32string& scheme) {
    std::int32_t number = 0;
    const std::string stored = cfg_read_store(settings_store::user, place_of(scheme));
    // A missing value, or one that is not four bytes long, leaves the number at 0.
    if (stored.size() == sizeof number) std::memcpy(&number, stored.data(), sizeof number);
    return dlg_key_of(number);
}

// An unset key is stored as no value at all, and a key that is already stored is not written
// again.
void ide_hotkey_store(const std::u32string& scheme, keystroke value) {
    const std::int32_t number = dlg_key_number(value);
    if (ide_hotkey_of(scheme) == value) return;
    if (value == keystroke{})
        cfg_delete_value(place_of(scheme));
    else
        cfg_set_string(place_of(scheme), {reinterpret_cast<const char*>(&number), sizeof number});
}

// True means that the key is free for this scheme, if need be because the user agreed to take it
// from the other one. Only the other scheme's key is removed here; storing the new one is left to
// the caller.
bool ide_hotkey_check_conflict(window_id owner, const std::u32string& scheme, keystroke wanted) {
    const std::u32string other = scheme_with(wanted, scheme);
    if (other.empty()) return true;
    const box_question question{.caption = schemes_caption,
                                .text = U"The selected hotkey is already in use for the colour scheme " + other +
                                        U". Do you want to use this hotkey for the colour scheme " + scheme +
                                        U" instead?",
                                .buttons = box_buttons::yes_no,
                                .icon = box_icon::question};
    if (dlg_message_box(owner, question) != box_result::yes) return false;
    ide_hotkey_store(other, {});
    return true;
}

// The result tells whether the press was used. While a key is held, further presses count as used
// and change nothing. A repeated press looks up no hotkey, so a key that was already down doesn't
// start a preview by its scheme.
bool ide_hotkey_preview(const msg::key_down& press) {
    if (held_key != key::none) return true;
    const std::u32string scheme = press.repeated ? U"" : scheme_with({press.code, press.shift}, U"");
    const auto colours = ide_scheme_load(scheme);
    if (!colours) return false;
    watch_once();
    held_key = press.code;
    shows = true;
    ide_preview_scheme(colours);
    return true;
}

} // namespace zalvor
