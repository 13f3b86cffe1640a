/*
 * Builds the table of keyboard commands once and searches it by code, by name or by keystroke. A
 * keystroke is looked for among the user's choices first, then among the usual keys, and last in
 * the fallback for Ctrl+X, C and V. The first call of keycmd_table also loads the user's choices,
 * so that later lookups see them.
 */
#include "session/keys/key_commands.h"

#include "runtime/text/utf.h"
#include "session/keys/shortcut_store.h"

#include <algorithm>
#include <utility>

namespace zalvor {

namespace {

using enum keycmd_row::flag;

using namespace held_with;

keycmd_row row(std::u32string_view name, key_code code, std::u32string description, unsigned flags = fixed,
               key usual = key::none, shift_state with = {}) {
    return {name, code, std::move(description), flags, {usual, with}};
}

// Each shift state has twelve of its own. Those of Alt alone are the desktop's.
void add_function_keys(std::vector<keycmd_row>& rows) {
    constexpr int in_a_row = 12, shift_states = 8;
    const auto add = [&](int n, unsigned flags, key usual, shift_state with) {
        rows.push_back(
            row({}, keycmd::function_key_0 - n, utf32_from_utf8("F" + std::to_string(n)), flags, usual, with));
    };
    add(0, fixed, key::none, {});
    // Numbers count on through the skipped twelve of Alt alone, so they depend on nothing but
    // state and key: in state 1, F3 has i = 2 and gets number 12 + 2 + 1 = 15, code -271.
    for (int state = 0; state < shift_states; ++state)
        for (int i = 0; i < in_a_row && shift_state::of(state) != shift_state{.alt = true}; ++i)
            add(state * in_a_row + i + 1, state ? bindable | hidden : fixed, key(int(key::f1) + i),
                shift_state::of(state));
}

std::vector<keycmd_row> all_rows() {
    std::vector<keycmd_row> rows{
        row({}, keycmd::no_key, {}),
#define COMMAND(identifier, name, number, description, ...)                                                            \
    row(U##name, number, U##description __VA_OPT__(, ) __VA_ARGS__),
#include "session/keys/key_commands.inc"
#undef COMMAND
    };
    // A copy, because push_back may move the rows. The command then has two rows; a search by code
    // gives the first, with the usual key as it was.
    keycmd_row backspace = *std::ranges::find(rows, keycmd::destructive_backspace, &keycmd_row::code);
    backspace.usual.shift = shift;
    rows.push_back(backspace);
    add_function_keys(rows);
    return rows;
}

template <class Value, class Field>
const keycmd_row* find_row(std::span<const keycmd_row> rows, const Value& value, Field field) {
    const auto found = std::ranges::find(rows, value, field);
    return found == rows.end() ? nullptr : &*found;
}

const keycmd_row* row_for_key(std::span<const keycmd_row> rows, keystroke pressed, keystroke keycmd_row::* which) {
    // Rows without a key hold key::none, so an empty keystroke would match the first of them.
    return pressed.code == key::none ? nullptr : find_row(rows, pressed, which);
}

} // namespace

std::span<keycmd_row> keycmd_table() {
    static std::vector<keycmd_row> rows = all_rows();
    static bool knows_choices = false;
    // The flag is set before the call, since loading calls keycmd_table again and would otherwise
    // never end. Rows are neither added nor removed afterwards, which keeps pointers to them
    // valid.
    if (!std::exchange(knows_choices, true)) sess_load_shortcuts(); // which looks at this table
    return rows;
}

const keycmd_row* sess_keycmd_row_by_code(key_code code) { return find_row(keycmd_table(), code, &keycmd_row::code); }

const keycmd_row* sess_keycmd_row_by_name(std::u32string_view name) {
    // Several rows have no name, and an empty one would find the first of them, that of no_key.
    return name.empty() ? nullptr : find_row(keycmd_table(), name, &keycmd_row::name);
}

const keycmd_row* sess_keycmd_default_row_for_key(keystroke pressed) {
    if (const keycmd_row* const found = row_for_key(keycmd_table(), pressed, &keycmd_row::usual)) return found;
    if (!ctrl_xcv_fallback || pressed.shift != ctrl) return nullptr;
    if (pressed.code == key_of('X')) return sess_keycmd_row_by_code(keycmd::cut);
    if (pressed.code == key_of('C')) return sess_keycmd_row_by_code(keycmd::copy);
    return pressed.code == key_of('V') ? sess_keycmd_row_by_code(keycmd::paste) : nullptr;
}

// A key chosen for one command is thereby taken from the command that usually has it. The usual
// key of a command goes on working beside the chosen one, unless another command has taken it.
const keycmd_row* sess_shortcut_entry(keystroke pressed) {
    const keycmd_row* const chosen = row_for_key(keycmd_table(), pressed, &keycmd_row::chosen);
    return chosen ? chosen : sess_keycmd_default_row_for_key(pressed);
}

const keycmd_row* sess_charkey_for_key(keystroke pressed) {
    return row_for_key(charkey_table, pressed, &keycmd_row::chosen);
}

key_code sess_command_for_key(keystroke pressed) {
    const keycmd_row* const found = sess_shortcut_entry(pressed);
    return found ? found->code : keycmd::unbound;
}

bool sess_only_looks(key_code code) {
    switch (code) {
    case keycmd::select_all:
    case keycmd::search:
    case keycmd::replace:
    case keycmd::next:
    case keycmd::previous: return true;
    default: break;
    }
    const keycmd_row* const row = code < 0 ? sess_keycmd_row_by_code(code) : nullptr;
    return row && row->flags & navigation;
}

// Shift is looked for in the usual key, not in the chosen one: a new choice by the user doesn't
// change the answer, but another usual key in key_commands.inc may.
bool sess_selects(key_code code) {
    const keycmd_row* const row = code < 0 ? sess_keycmd_row_by_code(code) : nullptr;
    return code == keycmd::select_all || (row && row->flags & navigation && row->usual.shift.shift);
}

} // namespace zalvor
