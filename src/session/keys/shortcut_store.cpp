/*
 * Loads, saves and changes the keys that the user has chosen, and describes them in texts. Choices
 * for commands are stored by command name and live in `chosen` of keycmd_table; those for
 * characters are stored by number and live in charkey_table. keycmd_table itself calls
 * sess_load_shortcuts on its first use, so that function can't count on the choices being there.
 */
#include "session/keys/shortcut_store.h"

#include "runtime/settings/cfgstore.h"
#include "runtime/text/code_points.h"
#include "runtime/text/utf.h"
#include "session/keys/desktop_keys.h"
#include "session/keys/key_names.h"

#include <algorithm>
#include <charconv>

namespace zalvor {

namespace {

const std::string commands = "KeyboardShortcuts\\keys\\", characters = "KeyboardShortcuts\\chars";

// Four bytes: the key, the shift state, and two that nobody reads.
constexpr std::size_t stored_bytes = 4;

std::string bytes_of(keystroke pressed) { return {char(pressed.code), char(pressed.shift.number()), 0, 0}; }

keystroke key_in(std::string_view stored) {
    if (stored.size() != stored_bytes) return {};
    return {key(stored[0]), shift_state::of(stored[1])};
}

bool is_stored(const keycmd_row& row) { return row.flags & keycmd_row::bindable && !row.name.empty(); }
bool is_listed(const keycmd_row& row) { return is_stored(row) && !(row.flags & keycmd_row::hidden); }

char32_t character_named(std::string_view name) { // 9075 or 0x2373; 0: it is neither
    constexpr int decimal = 10, hexadecimal = 16;
    const bool is_hex = name.starts_with("0x") || name.starts_with("0X");
    if (is_hex) name.remove_prefix(2);
    std::uint32_t code = 0;
    // A number that is too large leaves `code` at 0 although its digits are read to the end, so it
    // is refused just like a text with other characters in it, where `end` stops short.
    const auto end = std::from_chars(name.data(), name.data() + name.size(), code, is_hex ? hexadecimal : decimal).ptr;
    return end == name.data() + name.size() && code <= last_unicode ? code : 0;
}

void sess_load_char_keys() {
    charkey_table.clear();
    for (const std::string& name : cfg_names_in(characters)) {
        const keystroke chosen = key_in(cfg_read_store(settings_store::user, characters + '\\' + name));
        const char32_t character = character_named(name);
        if (character == 0 || chosen.code == key::none) continue;
        charkey_table.push_back({.name = {},
                                 .code = key_code(character),
                                 .description = {},
                                 .flags = keycmd_row::bindable | keycmd_row::character,
                                 .chosen = chosen});
    }
    // Needs the filled table. Ctrl+X decides for all three: if the user has given it to a
    // character, C and V lose the fallback as well.
    ctrl_xcv_fallback = !sess_charkey_for_key({key_of('X'), {.control = true}});
}

} // namespace

void sess_load_shortcuts() {
    for (const keycmd_row& row : keycmd_table()) {
        if (!is_stored(row)) continue;
        const std::string stored = cfg_read_store(settings_store::user, commands + utf8_from_utf32(row.name));
        // A value of another length leaves the row alone; key_in would give an empty keystroke for
        // it.
        if (stored.size() == stored_bytes) sess_choose_key(row.code, key_in(stored));
    }
    sess_load_char_keys();
}

void sess_save_shortcuts() {
    for (const keycmd_row& row : keycmd_table()) {
        if (!is_stored(row)) continue;
        const std::string name = commands + utf8_from_utf32(row.name);
        // A choice that was taken back has to be deleted from the store, or the next load would
        // bring it back.
        if (row.chosen.code != key::none)
            cfg_set_string(name, bytes_of(row.chosen));
        else if (!cfg_read_store(settings_store::user, name).empty())
            cfg_delete_value(name);
    }
}

void sess_choose_key(key_code command, keystroke pressed) {
    pressed.character = 0;
    // Goes through the whole table, because a command may have several rows, and all its bindable
    // ones get the key.
    for (keycmd_row& row : keycmd_table())
        if (row.code == command && row.flags & keycmd_row::bindable) row.chosen = pressed;
}

std::u32string sess_shortcuts_conflicts(key_code command, keystroke pressed) {
    pressed.character = 0;
    std::u32string found = U"<nothing>";
    if (pressed.code == key::none) return found;
    const key_code now = sess_key_in_window(pressed);
    int count = 0;
    for (const keycmd_row& row : keycmd_table()) {
        if (!is_stored(row) || row.code == command || (row.chosen != pressed && row.code != now)) continue;
        // Each hit overwrites the one before: with three, the text names the last and adds that
        // there are others.
        found = std::u32string(row.name) + U":\t" + row.description + U"\t(" + ctl_hotkey_text(pressed) + U')';
        if (++count > 1) found += U" (and others)";
    }
    return found;
}

std::u32string sess_shortcuts_help_text() {
    struct listed_key {
        const keycmd_row& command;
        std::u32string key;
    };
    std::vector<listed_key> listed;
    std::size_t longest = 0;
    for (const keycmd_row& row : keycmd_table()) {
        // A key from the desktop table is shown only where the user has chosen none; if there is
        // none there either, the usual key is taken.
        std::u32string key = row.chosen.code == key::none ? sess_window_key_text(row.code) : std::u32string();
        if (key.empty()) key = sess_key_text_for_name(row.name);
        if (key.empty() || !is_listed(row)) continue;
        longest = std::max(longest, row.description.size());
        listed.push_back({row, std::move(key)});
    }
    std::u32string text;
    constexpr std::u32string_view behind_name = U": ", before_key = U"  ";
    for (const auto& [command, key] : listed) {
        std::u32string line = std::u32string(command.name).append(behind_name) + command.description;
        // With a name of 2 letters and a longest description of 20, the line is filled up to 2 + 2
        // + 20 + 2 = 26, so that keys behind names of equal length stand in one column. Nothing is
        // cut, as no listed description is longer than `longest`.
        line.resize(command.name.size() + behind_name.size() + longest + before_key.size(), U' ');
        text += (text.empty() ? U"" : U"\n") + line + key;
    }
    return text;
}

} // namespace zalvor
