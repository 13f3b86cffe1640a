// Copies of namespaces that are or hold objects, as ⎕OR, ⎕NS, ⎕WC and )COPY make them.
//
// In the form F the button F.B has the TipObj 'F.T'. After 'G'⎕NS F that of G.B is 'G.T'. This takes two steps. While
// the namespaces are copied, gui_copy_object gives each copy a record of its object, and notes F as the origin. When
// they have their names, gui_settle_copy makes the objects, and what was named within F is now named within G.
#include "gui/making/saved/object_rebuild.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/saved_record.h"
#include "gui/properties/bindings.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "spaces/doors/object_doors.h"
#include "spaces/levels.h"
#include "spaces/space.h"
#include "system/names/space_copies.h"

namespace zalvor {

namespace {

void pock_change_items(slot& nested, const std::function<void(slot& item)>& change) {
    pock_unshare(nested);
    for (word i = 0; i < nested->item_count(); ++i) {
        temp_entry item{pock_share(nested->items()[i])};
        change(item);
        std::swap(nested->items()[i], item.value);
    }
}

// Names that led into the original lead into the copy.
struct rebasing {
    const name_changes& changes;
    bool references_too = false;        // they become names
    const slot* unnamed_copy = nullptr; // no name leads there: what lies in it is referred to instead

    // What follows the part of a name that has changed, and what that part is now; null: nothing has.
    const std::u16string* change_in(std::u16string_view name, std::u16string& rest) const {
        for (std::size_t length = name.size(); length != name.npos && length > 0; length = name.rfind(u'.', length - 1))
            if (const auto change = changes.find(name.substr(0, length)); change != changes.end()) {
                rest = name.substr(length);
                return &change->second;
            }
        return nullptr;
    }

    void refer_into_copy(slot& value, std::u16string_view rest) const {
        const space_guard back;
        ns_switch_to_space(unnamed_copy->value);
        if (rest.empty() || std::ranges::all_of(ns_split_path(rest.substr(1)), ns_enter_segment))
            value.share(reg.current_space);
    }

    void rebase_callback(slot& name) const {
        if (!name->is_character()) return;
        std::u16string rest;
        if (!unnamed_copy) return pock_rebase_name(name);
        if (!change_in(pock_to_u16(name.get()), rest) || rest.empty()) return;
        const space_guard back;
        ns_switch_to_space(unnamed_copy->value);
        name.set(pock_from_wstr(rest.substr(1)));
        pock_object_name_arg(name);
    }

    void pock_rebase_name(slot& value) const {
        const bool is_reference = references_too && ns_is_space(value.value);
        if (!is_reference && (!value->is_character() || value->rank() != 1)) return;
        const std::u16string name = is_reference ? ns_full_name(ns_deref_space(value.value)) : pock_to_u16(value.get());
        if (is_reference && !pock_is_object_name(name)) return;
        std::u16string rest;
        const std::u16string* const now = change_in(name, rest);
        if (now && unnamed_copy) return refer_into_copy(value, rest);
        if (now) value.set(pock_from_wstr(*now + rest));
    }

    void pock_rebase_value(slot& value) const {
        const auto rebase = [this](slot& item) { pock_rebase_name(item); };
        value->is_nested() ? pock_change_items(value, rebase) : rebase(value);
    }

    void operator()(object_number object) const {
        for (const prop::code code : naming_objects) {
            temp_entry value{pock_share(gui_stored(object, code))};
            if (value) pock_rebase_value(value);
            gui_store(object, code, value);
        }
        temp_entry bindings{pock_share(gui_bindings(object))};
        gui_change_callback_names(bindings, [this](slot& name) { rebase_callback(name); });
        gui_set_bindings(object, bindings.value);
    }
};

bool lives_under(const symtab_entry* entry, held space) {
    const space_record* const inner = ns_is_space(entry->value) ? ns_deref_space(entry->value) : nullptr;
    return inner && ns_deref_space(inner->parent) == space.get() && ns_own_name(inner) == entry->text();
}

void gather_waiting_copies(const slot& top, held_list& waiting) {
    held_list spaces;
    for (spaces.push_shared(ns_deref_space(top.value)); !spaces.empty();) {
        const temp_entry space{spaces.pop()};
        const object_pocket* const object = pock_object_in(space.value.as<space_record>());
        if (object && object->origin) waiting.push_shared(space.value);
        if (object) gui_gather_unnamed(space.value, spaces);
        held_list names;
        sym_list_defined(space.value.as<space_record>()->table, names);
        for (word i = 0; i < names.size(); ++i)
            if (const auto entry = names[i].as<symtab_entry>(); lives_under(entry, space.value))
                spaces.push_shared(ns_deref_space(entry->value));
    }
}

void copy_unnamed_children(const slot& source, const slot& copy) {
    held_list originals;
    gui_gather_unnamed(source.value, originals);
    if (originals.empty()) return;
    const space_guard back;
    ns_switch_to_space(copy.value);
    temp_entry copies{pock_vector_of(originals.size(), [&](word i) { return ns_clone_space(originals[i]); })};
    pock_store(copy, kept::unnamed_children, copies);
}

bool lies_within(held value, const slot& space) {
    return ns_is_space(value) && ns_is_within(ns_deref_space(value), space.value.as<space_record>());
}

template <class Change> void change_stored(const slot& copy, prop::code code, Change change) {
    temp_entry value{pock_share(pock_stored(copy.value, code))};
    if (!value) return;
    change(value);
    pock_store(copy, code, value);
}
template <class Change> void change_bindings(const slot& copy, Change change) {
    const auto object = [&] { return pock_object_in(copy.value.as<space_record>()); };
    temp_entry bindings{pock_share(object()->bindings)};
    if (!bindings) return;
    change(bindings);
    std::swap(object()->bindings, bindings.value);
}

// What leads into the original becomes a path from the top in its copy, so that gui_settle_copy knows it again.
void name_what_lies_within(const slot& original, const slot& copy) {
    const auto name_one = [&](slot& value) {
        if (lies_within(value.value, original)) value.set(pock_from_wstr(ns_full_name(ns_deref_space(value.value))));
    };
    for (const prop::code code : naming_objects)
        change_stored(copy, code,
                      [&](slot& value) { value->is_nested() ? pock_change_items(value, name_one) : name_one(value); });
}

// No name leads into an object without a name, so callbacks in it are stored with their namespace: see gui_binding. In
// the copy a path takes the place of each, as above.
void name_callbacks_within(const slot& original, const slot& copy) {
    const auto name_one = [&](slot& callback) { // (name space place)
        if (!callback->is_nested() || !lies_within(callback->items()[1], original)) return;
        const std::u16string place = ns_full_name(ns_deref_space(callback->items()[1]));
        callback.set(pock_from_wstr(place + u'.' + pock_to_u16(callback->items()[0].get())));
    };
    change_bindings(copy, [&](slot& bindings) { gui_change_callback_names(bindings, name_one); });
}

// The original would live on for as long as the copy does.
void refer_to_copies(const slot& copy) {
    for (const prop::code code : pock_stored_codes(copy.value)) change_stored(copy, code, ns_refer_to_copies);
    change_bindings(copy, ns_refer_to_copies);
}

} // namespace

void gui_gather_unnamed(held space, held_list& into) {
    const temp_entry list{pock_share(pock_stored(space, kept::unnamed_children))};
    for (word i = 0; list && i < list->item_count(); ++i)
        if (ns_is_space(list->items()[i])) into.push_shared(ns_deref_space(list->items()[i]));
}

void gui_copy_object(const slot& source, const slot& copy, const slot& top_source) {
    if (const object_number object = pock_object_handle_of(source.value))
        gui_refresh_stored_record(object, gui_position_of(object));
    temp_entry made{pock_share(source.value.as<space_record>()->interface_info)};
    if (!made) return;
    pock_copy_object(made, unnamed_children::left_out);
    const auto object = [&] { return made.value.as<object_pocket>(); };
    if (!object()->origin) {
        const held origin = pock_from_wstr(ns_full_name(top_source.value.as<space_record>()));
        object()->origin = origin;
    }
    std::swap(copy.value.as<space_record>()->interface_info, made.value);
    copy_unnamed_children(source, copy);
    name_what_lies_within(top_source, copy);
    if (!pock_is_object_name(ns_full_name(top_source.value.as<space_record>())))
        name_callbacks_within(top_source, copy);
    refer_to_copies(copy);
}

void gui_settle_copy(const slot& copy) {
    held_list waiting;
    gather_waiting_copies(copy, waiting);
    if (waiting.empty()) return;
    const held origin = pock_object_in(waiting[0].as<space_record>())->origin;
    const std::u16string name = ns_full_name(ns_deref_space(copy.value));
    const name_changes change{{pock_to_u16(origin.get()), name}};
    pock_rebuild_objects(waiting, rebasing{change, true, pock_is_object_name(name) ? nullptr : &copy});
}

void gui_settle_renamed_objects(const name_changes& changes) { gui_settle_arrived_objects(rebasing{changes}); }

void gui_rename_in_properties(std::u16string former, std::u16string now) {
    const name_changes change{{std::move(former), std::move(now)}};
    std::ranges::for_each(gui_all_objects(), rebasing{change});
}

} // namespace zalvor
