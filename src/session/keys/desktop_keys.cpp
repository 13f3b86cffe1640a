/*
 * Finds the command for a keystroke in a window, and the keys to show for a command. One fixed
 * table serves both directions: sess_key_in_window searches it by keystroke, after
 * sess_command_for_key has had its say, and the text functions search it by command. Answers can
 * change from call to call, since the user's shortcuts and ⎕PFKEY take part.
 */
#include "session/keys/desktop_keys.h"

#include "session/keys/function_keys.h"
#include "session/keys/key_names.h"

#include <algorithm>

namespace zalvor {

namespace {

using namespace held_with;

struct window_key {
    key code;
    shift_state with;
    key_code command;
};
// Menus show the first key of a command.
constexpr window_key keys[] = {
    {key_of('C'), ctrl, keycmd::copy},
    {key_of('X'), ctrl, keycmd::cut},
    {key_of('V'), ctrl, keycmd::paste},
    {key_of('Z'), ctrl, keycmd::backward},
    {key_of('Z'), ctrl_shift, keycmd::forward},
    {key_of('Y'), ctrl, keycmd::forward},
    {key_of('A'), ctrl, keycmd::select_all},
    {key_of('F'), ctrl, keycmd::search},
    {key_of('H'), ctrl, keycmd::replace},
    {key_of('G'), ctrl, keycmd::go_to_line},
    {key_of('S'), ctrl, keycmd::fix},
    {key::slash, ctrl, keycmd::comment_out},
    {key::slash, ctrl_shift, keycmd::uncomment},
    {key::enter, alt, keycmd::properties},
    {key::escape, none, keycmd::exit},
    {key::escape, shift, keycmd::quit},
    {key::up, ctrl, keycmd::backward},
    {key::down, ctrl, keycmd::forward},
    {key::f3, none, keycmd::next},
    {key::f3, shift, keycmd::previous},
    {key::f5, none, keycmd::resume},
    {key::f9, none, keycmd::toggle_breakpoint},
    {key::f10, none, keycmd::enter},
    {key::f11, none, keycmd::trace},
    {key::f12, none, keycmd::edit},
};

} // namespace

// The table is asked when the key is unbound, or when it is a function key to which ⎕PFKEY has
// given nothing. If F3 arrives as -259, it lies between -512 and -256: without a definition of 3
// it becomes `next`, with one it stays -259.
key_code sess_key_in_window(keystroke pressed) {
    const key_code command = sess_command_for_key(pressed);
    const bool is_function_key = command <= keycmd::function_key_0 && command > keycmd::mode_key_0;
    if (command != keycmd::unbound && !(is_function_key && !ed_pfkey_is_defined(command))) return command;
    const auto found = std::ranges::find_if(
        keys, [&](const window_key& row) { return row.code == pressed.code && row.with == pressed.shift; });
    // A function key without a row, such as F1, keeps its own code here instead of turning into
    // `unbound`.
    return found == std::end(keys) ? command : found->command;
}

std::u32string sess_window_key_text(key_code code) {
    const auto found = std::ranges::find(keys, code, &window_key::command);
    return found == std::end(keys) ? std::u32string() : ctl_hotkey_text({found->code, found->with});
}

std::u32string sess_menu_key_text(key_code code) {
    constexpr std::u32string_view in_full = U"Control+", in_menus = U"Ctrl+";
    std::u32string text = sess_window_key_text(code);
    if (text.empty()) text = sess_key_text_for_name(trans_key_text(code));
    if (const std::size_t at = text.find(in_full); at != text.npos) text.replace(at, in_full.size(), in_menus);
    return text;
}

std::u32string sess_all_key_texts(key_code code) {
    std::u32string texts = sess_key_text_for_name(trans_key_text(code));
    // A row counts only if its key still leads to this command: once ⎕PFKEY defines 10, F10 gives
    // -266 and is left out of the keys for `enter`.
    for (const window_key& row : keys)
        if (row.command == code && sess_key_in_window({row.code, row.with}) == code)
            texts += (texts.empty() ? U"" : U", ") + ctl_hotkey_text({row.code, row.with});
    return texts;
}

} // namespace zalvor
