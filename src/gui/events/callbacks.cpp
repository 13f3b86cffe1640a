#include "gui/events/callbacks.h"

#include "core/doors/external.h"
#include "core/errors/status_output.h"
#include "core/parse.h"
#include "gui/events/event_message.h"
#include "gui/objects/object.h"
#include "gui/objects/object_names.h"
#include "gui/properties/bindings.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "spaces/levels.h"

#include <map>

namespace zalvor {

namespace {

enum callback_item : word { text_item, space_item, class_item };

struct missing_callbacks { // of an object: the names that the user has been told of
    std::map<std::int32_t, std::u16string> by_event;
};

[[noreturn]] void evt_callback_error(const slot& item, std::u16string_view message, std::u16string_view name = {}) {
    const object_number object = evt_item_object(item);
    ide_status_printf(u"%ls: %ls", pock_object_space_name(object), rt_qprintf(message, name));
    gui_native<missing_callbacks>(object).by_event[evt_item(item)->event] = name;
    err_signal(err::value);
}

gui_binding binding_of(const slot& item) {
    return pock_find_binding(gui_bindings(evt_item_object(item)), evt_item(item)->event);
}

// A name that no path leads to comes with its space.
std::u16string enter_space_of_name(held callback) {
    if (!callback->is_nested()) return pock_to_u16(callback.get());
    const held* const items = callback->items();
    const bool in_class =
        callback->item_count() > class_item && ns_deref_space(items[class_item]) != ns_deref_space(items[space_item]);
    const std::u16string name = pock_to_u16(items[text_item].get());
    ns_switch_with_previous(items[space_item], in_class ? items[class_item] : held{});
    return name;
}

const code_cell* as_bound_function(held function) {
    const bool is_cell = function.is(pocket_class::code_cell);
    const auto cell = function.as<code_cell>();
    return is_cell && cell->code == held::immediate(cell_code::in_space) ? cell : nullptr;
}

} // namespace

bool evt_find_callback(held callback, slot& function, std::u16string* name) {
    const std::u16string text = enter_space_of_name(callback);
    if (name) *name = text;
    symtab_entry* entry = ns_lookup_dotted(text);
    if (entry) entry = ns_resolve_alias(entry);
    if (!entry || (entry->classified() != name_class::function && entry->classified() != name_class::method))
        return false;
    function.share(exec_unwrapped(entry->value));
    if (ns_is_space(entry->owner)) ns_enter_place(entry->owner);
    while (const code_cell* const bound = as_bound_function(function.value)) {
        const temp_entry inner{pock_share(exec_unwrapped(bound->left))};
        ns_enter_place(bound->right);
        function.share(inner.value);
    }
    return true;
}

namespace {

void find_function(const slot& item, held callback, slot& function) {
    if (callback.empty()) evt_callback_error(item, u"No callback function to run");
    std::u16string name;
    if (!evt_find_callback(callback, function, &name))
        evt_callback_error(item, u"Callback '%ls' is not a defined function", name);
    if (exec_external_function(function.value))
        evt_callback_error(item, u"Callback '%ls' is not a suitable function", name);
}

callback_shape evt_callback_shape(held function) {
    if (!is_tfn(function)) return {};
    const std::uint32_t flags = function.as<function_object>()->header_flags();
    return {bool(flags & header::right), bool(flags & header::left), bool(flags & header::result), false};
}

} // namespace

callback_shape evt_prepare_callback(const slot& item, slot& left, slot& right, slot& function) {
    const gui_binding binding = binding_of(item);
    left.share(binding.argument);
    find_function(item, binding.callback, function);
    const callback_shape shape = evt_callback_shape(function.value);
    if (!shape.takes_left) left.release();
    if (shape.takes_right) right.set(evt_build_event_message(item));
    return shape;
}

bool evt_is_known_to_lack_callback(const slot& item) {
    auto& told = gui_native<missing_callbacks>(evt_item_object(item)).by_event;
    const auto known = told.find(evt_item(item)->event);
    if (known == told.end() || evt_item(item)->made_by_nq) return false;
    const space_guard guard;
    const held callback = binding_of(item).callback;
    std::u16string name;
    temp_entry function;
    const bool is_found = callback && evt_find_callback(callback, function, &name);
    if (name == known->second && (!is_found || exec_external_function(function.value))) return true;
    told.erase(known);
    return false;
}

void evt_prepare_expression(const slot& item, slot& text) {
    const held bound = binding_of(item).callback;
    if (bound.empty() || !bound->is_nested()) err_signal(err::value);
    text.share(bound->items()[text_item]);
    const held target = bound->items()[space_item];
    if (ns_is_space(target)) return ns_enter_place(target);
    if (!target->is_character()) err_signal(err::domain);
    const std::u16string path = pock_to_u16(target.get());
    ns_switch_to_space(gui_object_space(evt_item_object(item)));
    for (const std::u16string& segment : ns_split_path(path))
        if (!ns_enter_segment(segment)) err_signal(err::value);
}

bool evt_result_allows(const slot& result) {
    return result.empty() || !result->is_numeric() || pock_item_float(result.get(), 0, 1) != 0;
}

} // namespace zalvor
