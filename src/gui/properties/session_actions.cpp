/*
 * Finds session commands in a constant table and ties objects to them through their event
 * bindings. The name held by an object's binding leads to the command, and the command to the text
 * of its key, which a menu caption shows after a tab.
 */
#include "gui/properties/session_actions.h"

#include "gui/classes/codes/bar_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/objects/object.h"
#include "gui/properties/bindings.h"
#include "memory/values/pockutil.h"
#include "runtime/text/text.h"
#include "session/keys/desktop_keys.h"

#include <algorithm>

namespace zalvor {

namespace {

// Each row keeps the number, name and key of a command and drops the other macro arguments. The
// pointers and names given out below refer to this table, so they stay valid for the whole run.
constexpr session_action actions[] = {
#define SESSION_COMMAND(number, name, key, routine, look, caption) {number, u##name, keycmd::key},
#include "gui/properties/session_commands.inc"
#undef SESSION_COMMAND
};

} // namespace

int sess_action_index_by_name(std::u16string_view name) {
    const auto row =
        std::ranges::find_if(actions, [=](const session_action& a) { return rt_wcsicmp(a.name, name) == 0; });
    return row == std::end(actions) ? -1 : int(row - actions);
}

std::optional<std::u16string_view> sess_action_by_name(std::u16string_view name) {
    const int row = sess_action_index_by_name(name);
    return row < 0 ? std::nullopt : std::optional(actions[row].name);
}

const session_action* gui_object_action(object_number object) {
    const temp_entry bindings{pock_share(gui_bindings(object))};
    for (word i = 0; i < gui_binding_count(bindings.value); ++i) {
        const gui_binding binding = gui_binding_at(bindings.value, i);
        if (binding.action != event_action::system_operation) continue;
        const int row = sess_action_index_by_name(pock_to_u16(binding.callback.get()));
        // The first binding to a system operation decides, even if its name is unknown and the
        // answer is null; later bindings aren't looked at.
        return row < 0 ? nullptr : &actions[row];
    }
    return nullptr;
}

std::u32string sess_action_key_text(object_number object) {
    const session_action* const bound = gui_object_action(object);
    return bound && bound->command != keycmd::unbound ? sess_menu_key_text(bound->command) : U"";
}

void sess_append_action_key_text(object_number object, std::u32string& caption) {
    if (const std::u32string key = sess_action_key_text(object); !key.empty()) caption += U'\t' + key;
}

} // namespace zalvor
