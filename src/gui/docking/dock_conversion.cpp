#include "gui/docking/dock_conversion.h"

#include "core/quadsym.h"
#include "gui/classes/codes/frame_codes.h"
#include "gui/docking/dock_objects.h"
#include "gui/fonts/object_fonts.h"
#include "gui/making/object_life.h"
#include "gui/making/object_members.h"
#include "gui/making/saved/object_rebuild.h"
#include "gui/objects/object_inherit.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_tree.h"
#include "gui/places/places.h"
#include "gui/properties/prop_list.h"
#include "gui/windows/object_look.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "platform/windows/window.h"
#include "runtime/text/text.h"
#include "spaces/levels.h"
#include "spaces/space.h"
#include "spaces/space_life.h"

namespace zalvor {

namespace {

bool lists_name(held list, std::u16string_view name) {
    const auto is_it = [=](held text) {
        return text->is_character() && rt_wcsicmp(rt_trim_blanks(pock_to_u16(text.get())), name) == 0;
    };
    if (!list) return false;
    return list->is_nested() ? std::any_of(list->items(), list->items() + list->item_count(), is_it) : is_it(list);
}

symtab_entry* entry_in(object_number host, const std::u16string& name, insert if_missing) {
    const space_guard back;
    ns_switch_to_space(pock_object_space(host));
    return sym_lookup(name, if_missing);
}

// The names that properties and callbacks hold follow.
void move_namespace(object_number object, object_number host) {
    const ws_uninterrupted whole;
    const temp_entry space{pock_share(pock_object_space(object))};
    const auto record = [&] { return space.value.as<space_record>(); };
    const std::u16string former = ns_full_name(record());
    const temp_entry new_name{ns_naming_entry(record()) ? pock_share(entry_in(host, ns_own_name(record()), insert::yes))
                                                        : held{}};
    if (new_name) sysfn_expunge_symbol(ns_naming_entry(record()));
    ns_set_parent(record(), pock_object_space(host));
    if (new_name) ns_bind_name(record(), new_name.value.as<symtab_entry>(), true);
    net_expunge_object_members(space); // they were those of its class
    gui_rename_in_properties(former, ns_full_name(record()));
}

// What was made inside a window has nothing to be moved or closed by.
void give_frame(gui_settings& of) {
    if (of.class_code == gui_class::cool_band || !gui_has_title_bar(of)) of.moveable = of.sizeable = of.sys_menu = true;
}

void change_class(gui_record& record, gui_class to) {
    struct history {
        bool has_floated = false;
    };
    gui_settings& settings = record.settings;
    bool& has_floated = gui_native<history>(record.number).has_floated;
    if (to == gui_class::form && !has_floated) give_frame(settings);
    has_floated |= to == gui_class::form || record.class_code == gui_class::form;
    record.class_code = settings.class_code = to;
    settings.docked = to != gui_class::form;
    gui_store_record(record.number);
}

void tell_parent(object_number parent, gui_class of, child_change change) {
    gui_run_routine(parent, &class_routines::child_changed, of, change);
}

} // namespace

bool gui_may_dock_in(object_number host, object_number object) {
    const space_record* const space = gui_is_live(object) ? pock_object_space(object) : nullptr;
    return space && lists_name(gui_stored(host, prop::dock_children), ns_own_name(space)) &&
           gui_can_move_into(host, object);
}

bool gui_can_move_into(object_number host, object_number object) {
    if (!gui_is_live(host) || !gui_is_live(object) || !pock_object_space(host) || !pock_object_space(object))
        return false;
    if (gui_parent_handle(object) == host) return true;
    if (pock_object_record(object).name == naming::none || pock_object_record(host).dying) return false;
    if (ns_is_within(pock_object_space(host), pock_object_space(object))) return false;
    const symtab_entry* const taken = entry_in(host, ns_own_name(pock_object_space(object)), insert::no);
    return !taken || taken->classified() == name_class::undefined;
}

object_number gui_floating_parent(object_number object) {
    if (pock_object_record(object).settings.undocks_to_root)
        return gui_is_descendant(gui_current_form(), object) ? gui_current_form() : root_object;
    return gui_find_ancestor(gui_parent_handle(object),
                             [](const gui_record& at) { return gui_may_own(at.number, gui_class::form); });
}

void win_convert_object(object_number object, gui_class to, object_number host) {
    gui_record& record = pock_object_record(object);
    const gui_class from = record.class_code;
    const object_number former_parent = record.parent;
    const gui_coord_mode former_coord = gui_get_coord(object);
    const bool was_silenced = std::exchange(record.silenced, true);
    os_hide_window(record.window);
    os_send(record.window, msg::converting{});
    os_set_state(record.window, window_state::normal);
    record.silenced = was_silenced;
    if (!gui_can_move_into(host, object)) // a callback of one of its children has seen to that
        return os_show_window(gui_object_hwnd(object));

    if (host != former_parent) move_namespace(object, host);
    gui_link_last_child(host, object);
    change_class(record, to);
    gui_run_base_first(gui_routines_of(to), &class_routines::entered, object);
    gui_run_base_first(gui_routines_of(to), &class_routines::create, creation{object, nullptr});
    if (!gui_is_live(object)) return;
    if (to != from) gui_run_base_first(gui_routines_of(from), &class_routines::left, object);
    gui_change_coord(object, former_coord);
    win_set_fontobj(object);
    gui_redraw_edges(object);
    tell_parent(former_parent, from, child_change::removed);
    tell_parent(host, to, child_change::added);
}

} // namespace zalvor
