/*
 * Makes objects from lists of properties. gui_sysfn_wc finds where the name leads, builds a
 * description, removes the object that had the name, and only then has gui_wc_make_object enter
 * the record and run the class's routines. An error in the description thus leaves the old object
 * in place. A class or a namespace as right argument takes another path: an instance or a copy is
 * put under the name.
 */
#include "gui/making/object_create.h"

#include "classes/oo_ctors.h"
#include "codes/err.h"
#include "codes/messages/object_messages.h"
#include "core/errors/qem.h"
#include "core/exec.h"
#include "core/quadsym.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/activation.h"
#include "gui/events/signalling.h"
#include "gui/making/action_checks.h"
#include "gui/making/object_life.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_services.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/saved_record.h"
#include "gui/properties/prop_list.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "platform/windows/companions.h"
#include "runtime/text/utf.h"
#include "spaces/doors/object_doors.h"
#include "spaces/levels.h"
#include "system/names/space_copies.h"

namespace zalvor {

namespace {

object_number gui_build_object(slot& space, const gui_desc& desc, naming name) {
    const ws_uninterrupted whole;
    pock_new_object(space);
    gui_record& record = gui_enter_object(space.value.as<space_record>(), desc.class_code);
    record.settings = desc;
    record.name = name;
    // The new object becomes the last child, of the Root if its parent is gone. A given TabIndex
    // then moves it; a negative one counts as 0.
    gui_link_last_child(gui_is_live(desc.parent) ? desc.parent : root_object, record.number);
    if (desc.given(prop::tab_index)) gui_insert_child_at(record.number, unsigned(std::max(0, desc.tab_index)));
    gui_claim_object_for_thread(record.number);
    gui_set_bindings(record.number, desc.bindings.value);
    gui_store_record(record.number);
    return record.number;
}

// Objects that were made in a namespace before it became one itself.
void gui_adopt_child_objects(object_number object) {
    // These objects are still siblings of the new one, since their plain namespace was no object
    // and couldn't be their parent. Those whose namespace lies directly in the new object's now
    // move below it.
    for (const object_number other : gui_children(gui_parent_handle(object))) {
        const space_record* const space = pock_object_space(other);
        if (!space || other == object || pock_space_object_handle(space->parent) != object) continue;
        gui_link_last_child(object, other);
        gui_run_base_first(gui_routines_of(pock_object_record(other).class_code), &class_routines::adopted, other);
    }
}

// Where ⎕WC's left argument leads.
struct wc_target {
    temp_entry holder;   // the namespace in which the object's lies
    std::u16string name; // there; empty without a left argument, and for one that ends in a dot
    temp_entry space;    // what has that name now, if anything
    naming named = naming::own;

    wc_target() {
        if (reg.left) {
            follow(gui_check_object_name(reg.left.value));
        } else {
            space.share(reg.current_space);
            holder.share(ns_current_space()->parent);
        }
    }

    object_number parent() const {
        const bool stays = space && !pock_object_handle_of(space.value); // a plain namespace becomes the object
        return pock_space_object_handle(stays ? space.value.as<space_record>()->parent : holder.value);
    }

    // What was an object is replaced, and lives on for whoever refers to it. Without a left argument its namespace
    // stays.
    void remove_existing() {
        const object_number existing = pock_object_handle_of(space.value);
        if (!existing) return;
        if (existing == root_object || existing == gui_current_form()) err_signal(err::value);
        if (name.empty()) return gui_destroy_object_tree(existing);
        erase_name();
        // Calls that the erasure has put off are made now, before the new object takes the name.
        pock_run_deferred_calls();
    }

    void erase_name() {
        // This reference goes first, or it would keep the namespace alive after its name is gone.
        space.release();
        if (name.empty()) return;
        const space_guard back;
        ns_switch_to_space(holder.value);
        if (symtab_entry* const entry = sym_lookup(name, insert::no)) sysfn_expunge_symbol(entry);
    }

    void make_space() {
        const space_guard back;
        ns_switch_to_space(holder.value);
        space.set(ns_create_space(name.empty() ? nullptr : sym_lookup(name, insert::yes)));
    }

  private:
    void follow(const std::u16string& text) {
        std::vector<std::u16string> path = ns_split_path(text);
        if (path.empty() || path.front().empty()) err_signal(err::domain);
        const space_guard back;
        // The path is entered up to its last segment. 'F.B' enters F and leaves B as the name.
        // 'F.' has an empty last segment: the new object gets no name, and F must itself be an
        // object. Another kind of last segment is entered as well, and the space reached is the
        // target.
        for (const std::u16string& segment : std::span(path).first(path.size() - 1))
            if (!ns_enter_segment(segment)) gui_refuse_name(segment);
        holder.share(reg.current_space);
        switch (ns_segment_kind(path.back())) {
        case path_segment::name: return find_name(path.back());
        case path_segment::invalid:
            if (!path.back().empty()) err_signal(err::value);
            if (!pock_object_handle_of(holder.value)) err_signal(err::domain);
            named = naming::none;
            return;
        default:
            if (!ns_enter_segment(path.back())) err_signal(err::value);
            space.share(reg.current_space);
            holder.share(ns_current_space()->parent);
        }
    }

    void find_name(const std::u16string& last) {
        name = last;
        const symtab_entry* const entry = sym_lookup(name, insert::no);
        // A free name leaves the space empty, by which gui_sysfn_wc knows that it must make one. A
        // name that holds something other than a space, or a class or interface, is refused.
        if (!entry || entry->classified() == name_class::undefined) return;
        space.share(oo_class_of_entry(entry));
        if (!space || ns_has_flag(space.value, space_flag::class_or_interface)) gui_refuse_name(name);
    }
};

action answer_with_name(held space) {
    return exec.modes.result_expected ? give(pock_from_wstr(ns_full_name(ns_deref_space(space)))) : action::act_none;
}

action copy_under_name(wc_target& target) {
    if (target.name.empty() || ns_has_flag(reg.right.value, space_record::root | space_record::top_level))
        err_signal(err::domain);
    const space_guard back;
    ns_switch_to_space(target.holder.value);
    // The copy is made before the target is removed, as the source may be that very object or lie
    // inside it.
    const temp_entry copy{ns_clone_space(reg.right.value)};
    target.remove_existing();
    symtab_entry* const entry = sym_lookup(target.name, insert::yes);
    ns_bind_name(copy.value.as<space_record>(), entry, true);
    gui_settle_copy(copy);
    return answer_with_name(copy.value);
}

action instance_under_name(wc_target& target) {
    if (target.name.empty()) err_signal(err::domain);
    target.remove_existing();
    reg.left.release();
    temp_entry entry;
    {
        // The name is looked up in its own namespace, but the guard ends before the instance is
        // made, so that this happens in the caller's space.
        const space_guard back;
        ns_switch_to_space(target.holder.value);
        entry.share(sym_lookup(target.name, insert::yes));
    }
    return oo_new_under_name(entry);
}

// The class may be the whole argument or the first item of a list.
bool gui_wc_class_arg() {
    const held first = reg.right->is_nested() && reg.right->item_count() > 0 ? reg.right->items()[0] : reg.right.value;
    return ns_has_flag(first, space_flag::is_class);
}

} // namespace

void gui_describe_object(gui_desc& desc, slot& list) {
    if (!list->is_array()) err_signal(err::domain);
    if (list->rank() > 1) err_signal(err::rank);
    // A simple array counts as one item: 'Form' becomes a list that holds this text, not a list of
    // four characters.
    if (!list->is_nested()) list.set(pock_strand([&] { return pock_share(list.value); }));
    gui_apply_prop_list(desc, list);
    if (!desc.given(prop::type)) err_signal(err::domain);
    gui_finish_description(desc);
}

void gui_finish_description(gui_desc& desc) {
    gui_complete_desc(desc);
    const class_routines* const routines = gui_routines_of(desc.class_code);
    if (!routines) err_signal(err::nonce);
    // The base's routine looks at the completed description before the class's own does. Each can
    // refuse it by an error, while no record has been entered yet.
    gui_run_base_first(routines, &class_routines::prepare, desc);
}

void gui_store_arrays(object_number object, const gui_desc& desc) {
    for (const prop::code code : desc.kept_codes()) {
        temp_entry value{pock_share(desc.value(code))};
        gui_store(object, code, value);
    }
}

void gui_refresh_resource_users(object_number resource) {
    using enum gui_class;
    const gui_class of = pock_object_record(resource).class_code;
    if (of != font && of != bitmap && of != icon && of != cursor && of != metafile && of != image_list) return;
    if (of == font) gui_services.font_changed(resource);
    // A routine could destroy objects while the list is gone through, so each one is looked up
    // again and passed over if it is gone or dying.
    for (const object_number object : gui_all_objects())
        if (const gui_record* const user = pock_object_record_or_null(object); user && !user->dying)
            gui_run_base_first(gui_routines_of(user->class_code), &class_routines::resource_changed, object, resource);
}

void gui_create_object(const creation& made) {
    const gui_record& record = pock_object_record(made.object);
    const class_routines* const routines = gui_routines_of(record.class_code);
    // Routines and callbacks may destroy the object while it is being made. The check stands after
    // such steps, because the next one would use a record that is gone.
    const auto require_alive = [&] {
        if (!gui_is_live(made.object)) gui_creation_failed("");
    };
    gui_run_base_first(routines, &class_routines::create, made);
    gui_services.give_font(made.object);
    require_alive();
    evt_signal_create(made.object, made.given);
    gui_run_base_first(routines, &class_routines::realised, made);
    require_alive();
    gui_run_base_first(gui_routines_of(gui_parent_record(record)->class_code), &class_routines::child_changed,
                       record.parent, record.class_code, child_change::added);
    require_alive();
    gui_refresh_resource_users(made.object);
    gui_queue_visibility(made.object);
    sess_sync_action_check(made.object);
}

object_number gui_wc_make_object(slot& space, const gui_desc& desc, naming name) {
    const object_number object = gui_build_object(space, desc, name);
    // An object that fails halfway is destroyed with its children, so that no half-made one stays
    // in the tree; the error goes on to the caller.
    try {
        gui_store_arrays(object, desc);
        gui_create_object({object, &desc});
    } catch (...) {
        gui_destroy_object_tree(object);
        throw;
    }
    return object;
}

held gui_make_unnamed_object(std::u16string_view class_name, object_number parent) {
    const space_guard back;
    // The new namespace is made inside the parent's. The description is a bare class name, which
    // gui_describe_object turns into a list of one.
    ns_switch_to_space(gui_object_space(parent));
    temp_entry space{ns_create_space(nullptr)}, type{pock_from_wstr(class_name)};
    gui_desc desc(gui_class::root, parent);
    gui_describe_object(desc, type);
    gui_wc_make_object(space, desc);
    return space.give();
}

void gui_name_object(slot& space) {
    wc_target target;
    if (target.name.empty()) err_signal(err::domain);
    target.remove_existing();
    const space_guard back;
    ns_switch_to_space(target.holder.value);
    ns_bind_name(ns_deref_space(space.value), sym_lookup(target.name, insert::yes), true);
}

action gui_sysfn_wc() {
    pock_run_deferred_calls();
    wc_target target;
    if (gui_wc_class_arg()) return instance_under_name(target);
    if (ns_is_space(reg.right.value)) return copy_under_name(target);

    const object_number parent = target.parent();
    gui_desc desc(gui_class::root, parent);
    gui_describe_object(desc, reg.right);
    // Unless the list says otherwise, KeepOnClose is on without a left argument and off with one.
    if (!desc.given(prop::keep_on_close)) desc.keep_on_close = reg.left.empty();
    target.remove_existing();
    if (target.parent() != parent) err_signal(err::value); // a callback has destroyed it meanwhile

    // Noted now because make_space fills target.space. On failure only a name made here is erased,
    // and only a namespace that was there before can hold objects to adopt.
    const bool is_new_space = target.space.empty();
    if (is_new_space) target.make_space();
    object_number object;
    try {
        object = gui_wc_make_object(target.space, desc, target.named);
    } catch (...) {
        if (is_new_space) target.erase_name();
        throw;
    }
    if (!is_new_space) gui_adopt_child_objects(object);
    if (target.named == naming::own) return answer_with_name(target.space.value);

    // Without a name of its own a graphic is destroyed again at once, while any other object is
    // left to its parent.
    if (gui_is_graphic(desc.class_code)) // it has been drawn
        gui_destroy_object_tree(object);
    else
        gui_keep_with_parent(object);
    // The object has no name to answer with, so that of the namespace it was made in is returned.
    return answer_with_name(target.holder.value);
}

} // namespace zalvor
