#include "gui/properties/session_actions.h"

#include "gui/classes/codes/bar_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/making/object_set.h"
#include "gui/objects/object_tree.h"
#include "gui/properties/bindings.h"
#include "gui/properties/style_words.h"
#include "memory/values/pockutil.h"
#include "runtime/text/text.h"
#include "session/keys/desktop_keys.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr session_action actions[] = {
#define SESSION_COMMAND(number, name, key, routine, look, caption) {number, u##name, keycmd::key},
#include "gui/properties/session_commands.inc"
#undef SESSION_COMMAND
};

bool has_mark(const gui_record& record) {
    switch (record.class_code) {
    case gui_class::menu_item: return true;
    case gui_class::button: return record.settings.style_code != gui_style::push;
    case gui_class::tool_button: return win_style_keyword(record.settings, prop::control_style) == u"Check";
    default: return false;
    }
}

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

void sess_sync_action_check(object_number object) {
    if (!sess_action_checked || !has_mark(pock_object_record(object))) return;
    const gui_settings& settings = pock_object_record(object).settings;
    const bool is_entry = gui_is(object, gui_class::menu_item);
    const bool shows = is_entry ? settings.checked : settings.state != 0;
    const session_action* const bound = gui_object_action(object);
    if (!bound || sess_action_checked(bound->name).value_or(shows) == shows) return;
    temp_entry value{pock_from_int(!shows)};
    gui_set_one_property(object, is_entry ? prop::checked : prop::state, value);
}

} // namespace zalvor
