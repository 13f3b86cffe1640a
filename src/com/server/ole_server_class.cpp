/*
 * Supplies the routines behind the OLEServer class and answers requests for one of its objects by
 * name or ClassID. Values are checked when an object is created and at each property change.
 * Creating or destroying a server, or changing its ClassName or ClassID, builds the list of
 * published names anew. A request goes through ole_find_class_object, which hands out the server
 * itself or a fresh clone as RunMode says. Clones without a name in a namespace don't count as
 * class objects, so they are neither published nor found.
 */
#include "com/server/ole_server_class.h"

#include "codes/err.h"
#include "com/client/last_error.h"
#include "com/client/member_info.h"
#include "com/link/serving.h"
#include "com/server/registering.h"
#include "com/server/served_object.h"
#include "com/server/served_types.h"
#include "com/types/component_files.h"
#include "com/types/export_lists.h"
#include "files/workspace/obstacles.h"
#include "gui/classes/codes/foreign_codes.h"
#include "gui/making/object_life.h"
#include "gui/properties/values/gui_desc.h"
#include "memory/values/pockutil.h"
#include "runtime/settings/cmdline.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"
#include "spaces/doors/object_doors.h"
#include "spaces/levels.h"
#include "spaces/space_life.h"
#include "system/names/space_copies.h"

namespace zalvor {

namespace {

// The values are indexes into run_mode_names, so both must keep the same order.
enum class run_mode { single_use, multi_use, multi_use_separate, running_object };
constexpr std::u16string_view run_mode_names[] = {u"SingleUse", u"MultiUse", u"MultiUseSeparate", u"RunningObject"};

// A RunMode that is unset, not text or not among the names counts as multi_use.
run_mode ole_run_mode(object_number server) {
    const held given = gui_stored(server, prop::run_mode);
    const std::u16string text = given && given->is_character() ? pock_to_u16(given.get()) : u"";
    // The loop variable has to be a reference: its distance from the start of the array is the
    // mode. For "MultiUse" that is 1, multi_use.
    for (const std::u16string_view& name : run_mode_names)
        if (rt_wcsicmp(name, text) == 0) return run_mode(&name - run_mode_names);
    return run_mode::multi_use;
}

// 1 or 0 for all or none, or names.
void check_export_value(held value) {
    // No value means that the property wasn't given, which is allowed.
    if (!value) return;
    if (!value->is_array() || value->is_character()) err_signal(err::domain);
    // In a nested list each name must be a character scalar or vector; a matrix of names is
    // refused.
    if (value->is_nested()) {
        for (const held item : std::span(value->items(), value->item_count()))
            if (!item->is_array() || !item->is_character() || item->rank() > 1) err_signal(err::domain);
        return;
    }
    // The count is tested before the first number is taken: 1 1 gives a LENGTH ERROR, a single 2 a
    // DOMAIN ERROR.
    if (value->item_count() != 1) err_signal(err::length);
    temp_entry number{pock_share(value)};
    const std::int64_t flag = pock_ints(number).front();
    if (flag != 0 && flag != 1) err_signal(err::domain);
}

// is_known reads the value as text, so it may only run after is_character has been found true; the
// && sees to that.
void check_run_mode(held value) {
    const auto is_known = [&](std::u16string_view name) { return rt_wcsicmp(name, pock_to_u16(value.get())) == 0; };
    if (value && !(value->is_character() && std::ranges::any_of(run_mode_names, is_known))) err_signal(err::domain);
}

void check(const property_change& change) {
    const held value = change.given.value(change.code);
    if (change.code == prop::exported_fns || change.code == prop::exported_vars) check_export_value(value);
    if (change.code == prop::run_mode) check_run_mode(value);
}

// The list is built from all servers each time rather than altered by one name. An object that
// isn't a class object changes nothing in it, so copies coming and going end at the first line. An
// object being destroyed is still among gui_all_objects, so it is left out by its number; 0 leaves
// out none.
void publish_all_but(object_number gone, object_number because_of) {
    if (!ole_is_class_object(because_of)) return;
    std::vector<std::string> names;
    for (const object_number server : gui_all_objects()) {
        if (server == gone || !ole_is_class_object(server)) continue;
        // Its program has been started for one client alone.
        if (rt_switches.embedded && ole_run_mode(server) == run_mode::single_use) continue;
        // Both the progid and the ClassID are published because a client may ask by either, as
        // ole_goes_by allows.
        names.push_back(utf8_from_utf16(ole_progid_text(server)));
        names.push_back(ole_class_id(server));
    }
    if (!names.empty()) ws_set_obstacle_test(ws_obstacle::ole_clients, [] { return link_callers_have(ole_is_served); });
    // An empty list is passed on too, as when the last server goes.
    link_publish(names);
}

bool apply(const property_change& change) {
    // ClassName matters here as well as ClassID, since both the progid and a derived ClassID
    // follow from it.
    if (change.code == prop::class_name || change.code == prop::class_id) publish_all_but(0, change.object);
    if (change.code == prop::exported_fns || change.code == prop::exported_vars) ++export_revision;
    return false;
}

held get(const property_request& request) {
    switch (request.code) {
    case prop::exported_fns: return export_list_value(request.object, export_kind::function);
    case prop::exported_vars: return export_list_value(request.object, export_kind::variable);
    // The answer is the mode in force in its standard spelling, not the stored text: "multiuse"
    // reads back as MultiUse, and so does an unset RunMode.
    case prop::run_mode: return pock_from_wstr(run_mode_names[unsigned(ole_run_mode(request.object))]);
    case prop::class_id: return pock_from_utf8(ole_class_id(request.object));
    case prop::type_lib_id: return pock_from_utf8(ole_workspace_libid());
    case prop::type_lib_file: return pock_from_utf8(ole_typelib_file());
    case prop::last_error: return ocx_last_error_property(request.object);
    default: return {};
    }
}

// It goes with the last program that has it.
com_object ole_create_instance(object_number server) {
    // The clone is made beside the server, in its parent namespace, and gets no name there. The
    // reference in copy ends with this function, which leaves the clone to the dispatch object.
    const temp_entry copy{ole_new_instance(server, ns_deref_space(gui_object_space(server))->parent)};
    return ole_dispatch_of_space(copy.value);
}

} // namespace

const class_routines ole_server_routines{
    .prepare =
        [](gui_desc& given) {
            // These are the same checks as for a later change, made on the values given at
            // creation.
            check_export_value(given.value(prop::exported_fns));
            check_export_value(given.value(prop::exported_vars));
            check_run_mode(given.value(prop::run_mode));
        },
    .create = [](const creation& made) { publish_all_but(0, made.object); },
    .check = check,
    .destroy = [](object_number object) { publish_all_but(object, object); },
    .get = get,
    .apply = apply,
    .method =
        [](method_call& call) {
            // Each routine answers false for a method that isn't its own, which lets the next one
            // try; the first that takes the call ends the chain.
            return ole_register_method(call) || ocx_set_member_info(call) || ocx_info_method(call);
        },
};

// A ClassID that is unset, empty or not text is replaced by one derived from the progid, so it
// follows the class name.
std::string ole_class_id(object_number server) {
    const held given = gui_stored(server, prop::class_id);
    const bool has_own = given && given->is_character() && given->item_count() != 0;
    return has_own ? pock_to_utf8(given.get()) : com_id_of_name(ole_progid_text(server));
}

bool ole_goes_by(object_number server, const std::u16string& name_or_id) {
    return rt_wcsicmp(ole_progid_text(server), name_or_id) == 0 ||
           rt_wcsicmp(utf16_from_utf8(ole_class_id(server)), name_or_id) == 0;
}

held ole_new_instance(object_number of, held within, std::u16string_view name_there) {
    const space_guard back;
    // The class name is taken from the original without the prefix and stored in the clone further
    // down, so that the clone goes by the class it was made from.
    const std::u16string class_name = ole_progid_text(of).substr(progid_prefix.size());
    const temp_entry original{pock_share(gui_object_space(of))};
    // The target namespace has to be current before cloning and binding, since the name is looked
    // up in the current one. The guard puts the caller's back.
    ns_switch_to_space(within);
    temp_entry copy{ns_clone_space(original.value)};
    if (!name_there.empty())
        ns_bind_name(ns_deref_space(copy.value), sym_lookup(std::u16string(name_there), insert::yes), true);
    gui_settle_copy(copy);
    temp_entry name{pock_from_wstr(class_name)};
    if (const object_number made = pock_object_handle_of(copy.value)) gui_store(made, prop::class_name, name);
    return copy.give();
}

bool ole_is_class_object(object_number server) {
    const held space = gui_is(server, gui_class::ole_server) ? gui_object_space(server) : held{};
    return space && ns_naming_entry(ns_deref_space(space));
}

// The first server that matches decides, in the order of gui_all_objects.
com_found ole_find_class_object(const std::string& name_or_id, gui_instance_mode mode) {
    const std::u16string wanted = utf16_from_utf8(name_or_id);
    for (const object_number server : gui_all_objects()) {
        if (!ole_is_class_object(server)) continue;
        if (!ole_goes_by(server, wanted)) continue;
        const run_mode runs = ole_run_mode(server);
        com_found found{.known = true, .class_id = ole_class_id(server)};
        // A server that is not a RunningObject is reported as known, with its ClassID but no
        // object, when the client accepts only what already exists.
        if (mode == gui_instance_mode::existing_only && runs != run_mode::running_object) return found;
        // Two requests for a RunningObject server get the same namespace; two for a MultiUse
        // server get a clone each.
        const bool itself = runs == run_mode::single_use || runs == run_mode::running_object;
        found.object = itself ? ole_dispatch_of_space(gui_object_space(server)) : ole_create_instance(server);
        return found;
    }
    return {};
}

} // namespace zalvor
