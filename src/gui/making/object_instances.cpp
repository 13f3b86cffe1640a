// Objects as instances: ⎕NEW 'Form', and classes that derive from 'Form'. A type of object is stood for by an empty
// class with an object pocket, which is never an object itself.
#include "gui/classes/class_lists.h"
#include "gui/making/object_create.h"
#include "gui/objects/saved_record.h"
#include "memory/values/pockutil.h"
#include "spaces/doors/member_doors.h"
#include "spaces/doors/object_doors.h"
#include "spaces/levels.h"

namespace zalvor {

namespace {

// Climbs from the current space until a root or top-level space is reached, or one that has no
// parent. The current space itself may be the answer.
held top_space() {
    const space_record* at = ns_current_space();
    while (!(at->flags & (space_record::root | space_record::top_level)) && at->parent) at = ns_deref_space(at->parent);
    return at;
}

// Looks through each class level of the instance for a name that the class defines itself. Names
// that merely stand for GUI members do not count.
bool names_member(const space_record* instance, std::u16string_view name) {
    for (const class_level* level = oo_first_level(instance); level; level = level->next())
        if (const symtab_entry* const entry = sym_defined_in(level->table, name); entry && !gui_is_member(entry))
            return true;
    return false;
}

// A valid pair is a vector of two items, such as 'Caption' 'Hello'. The name must be a property
// that can be given for this class, and no class level may have defined it as something of its
// own.
void check_pair(held pair, const space_record* instance, gui_class of) {
    if (!pair->is_nested()) err_signal(err::domain);
    if (pair->rank() != 1) err_signal(err::rank);
    if (pair->item_count() != 2) err_signal(err::length);
    const held name = pair->items()[0];
    if (!name->is_character()) err_signal(err::domain);
    if (name->rank() > 1) err_signal(err::rank);
    if (!gui_find_property_arg(name, of, access_bit::givable) || names_member(instance, pock_to_u16(name.get())))
        err_signal(err::domain);
}

// Builds the list that gui_describe_object reads: the class name first, then the pairs. Without
// pairs, or with an empty array of any type, it holds the class name alone.
held property_list(const slot& instance, gui_class of, const slot& pairs) {
    if (pairs && !(pairs->is_array() && (pairs->is_nested() || pairs->item_count() == 0))) err_signal(err::domain);
    held_list list;
    list.push(pock_from_wstr(gui_class_name(of)));
    for (word i = 0; pairs && i < pairs->item_count(); ++i) {
        check_pair(pairs->items()[i], instance.value.as<space_record>(), of);
        list.push_shared(pairs->items()[i]);
    }
    return list.finish();
}

} // namespace

// An unknown type gives an empty result and leaves the spaces untouched. Otherwise the class is
// made in the outermost space, and the guard brings back the caller's space, also after an error.
held oo_fix_gui_base_class(std::u16string_view type) {
    const std::optional<gui_class> of = gui_find_class(type);
    if (!of) return {};
    const space_guard back;
    ns_switch_to_space(top_space());
    temp_entry made{ns_create_space(nullptr)};
    oo_give_class_info(made);
    ns_switch_to_space(made.value);
    ns_current_space()->flags |= space_flag::is_class;
    const held own_name = pock_share(sym_lookup(gui_class_name(*of), insert::yes));
    ns_current_space()->own_name = own_name;
    temp_entry{oo_add_class_level(made, made, reg.space_variables)};
    pock_new_object(made);
    // The object pocket must exist by now. The code stored in it is what
    // gui_create_instance_object reads back to learn the class.
    ns_current_space()->interface_info.as<saved_object>()->class_code = word(*of);
    return made.give();
}

void gui_create_instance_object(slot& instance, const slot& gui_base, const slot& pairs) {
    const auto of = gui_class(ns_deref_space(gui_base.value)->interface_info.as<saved_object>()->class_code);
    temp_entry list{property_list(instance, of, pairs)};
    gui_desc desc(gui_class::root, pock_space_object_handle(instance.value.as<space_record>()->parent));
    // The list is checked in full before the instance is touched, so a bad pair leaves it a plain
    // namespace.
    gui_describe_object(desc, list);
    gui_wc_make_object(instance, desc);
}

} // namespace zalvor
