/*
 * Ends GUI objects: one tree, those of a thread, those that no name leads to, or those of a whole
 * workspace. A tree goes in two passes. Its objects are first marked as dying and their classes
 * told, and then they are destroyed in reverse order, children before parents. Class routines run
 * in between and may end objects themselves, so the code tests again and again whether an object
 * is still live. Unnamed children are held by a vector stored with their parent, whose places are
 * freed and used again.
 */
#include "gui/making/object_life.h"

#include "core/quadsym.h"
#include "gui/events/event_queue.h"
#include "gui/making/object_create.h"
#include "gui/making/object_members.h"
#include "gui/making/root_record.h"
#include "gui/objects/class_routines.h"
#include "gui/objects/object_tree.h"
#include "memory/heap/memory1.h"
#include "memory/values/nested_vector.h"
#include "spaces/doors/object_doors.h"
#include "spaces/levels.h"
#include "spaces/space.h"
#include "spaces/space_contents.h"
#include "spaces/space_life.h"
#include "spaces/thread.h"

#include <ranges>

namespace zalvor {

namespace {

// An object goes whatever its class makes of that.
void tell_class(object_number object, void (*class_routines::*routine)(object_number)) {
    // Goes from the object's own class down to its base classes. Each routine may end the object,
    // so it is tested before every call, and an error in one routine does not keep the next from
    // running.
    for (const class_routines* of = gui_routines_of(pock_object_record(object).class_code); of; of = of->base)
        if (of->*routine && gui_is_live(object)) err_guard([&] { (of->*routine)(object); });
}

// A parent keeps the namespaces of its unnamed children in a vector, whose free places hold 0.
held* place_among_unnamed(object_number parent, held wanted) {
    // The result points into the stored vector, so it is good only until that vector is replaced.
    // Null means that there is no vector or no such item.
    const held list = gui_stored(parent, kept::unnamed_children);
    if (!list) return nullptr;
    held *const end = list->items() + list->item_count(), *const found = std::find(list->items(), end, wanted);
    return found == end ? nullptr : found;
}

void make_room_for_unnamed(object_number parent) {
    const temp_entry old{pock_share(gui_stored(parent, kept::unnamed_children))};
    const word count = old ? old->item_count() : 0;
    // The size grows from n to 2n + 1: from 0 to 1, then 3, then 7. The old items keep their
    // places, and the new places are free.
    temp_entry longer{pock_vector_of(
        2 * count + 1, [&](word i) { return i < count ? pock_share(old->items()[i]) : pock_bool_zero(); })};
    gui_store(parent, kept::unnamed_children, longer);
}

// Whatever is needed from the record is copied first, because the record is gone once the object
// is forgotten, while the parent is told after that.
void gui_destroy_object(object_number object) {
    const gui_record& record = pock_object_record(object);
    const gui_class of = record.class_code;
    const object_number parent = record.parent;
    const bool is_unnamed = record.name == naming::none;
    err_guard([object] { gui_refresh_resource_users(object); });
    if (gui_is_live(object)) tell_class(object, &class_routines::destroy);
    // The destroy routines may have brought the object to its end already, and then nothing is
    // left to do.
    if (!gui_is_live(object)) return;
    const temp_entry space{pock_share(pock_object_space(object))};
    // The namespace lives on as a plain one, so names that stood for members of the object are
    // erased from it.
    if (space) net_expunge_object_members(space);
    for (const object_number child : gui_children(object)) gui_unlink_child(child); // their destruction is under way
    gui_unlink_child(object);
    gui_forget_object(object);
    const gui_record* const owner = pock_object_record_or_null(parent);
    // A parent that is itself on its way out needs neither a tidy vector nor news of its children.
    if (!owner || owner->dying) return;
    // Writing 0 frees the place for a later child. The namespace is still held by the local entry,
    // so it does not vanish in the middle of this.
    if (held* const place = is_unnamed && space ? place_among_unnamed(parent, space.value) : nullptr)
        pock_install(*place, reg.scalar_zero);
    err_guard([&] {
        gui_run_base_first(gui_routines_of(owner->class_code), &class_routines::child_changed, parent, of,
                           child_change::removed);
    });
}

} // namespace

void gui_destroy_object_tree(object_number object) {
    const ws_uninterrupted whole;
    std::vector<object_number> doomed = gui_tree_of(object);
    // Objects already marked belong to a destruction that is under way. Dropping them lets a class
    // routine call this again for the same tree without destroying anything twice.
    std::erase_if(doomed, [](object_number n) { return n == root_object || pock_object_record(n).dying; });
    for (const object_number n : doomed) pock_object_record(n).dying = true;
    if (!doomed.empty()) evt_purge_queue();
    for (const object_number n : doomed)
        if (gui_is_live(n)) tell_class(n, &class_routines::dying);
    // A number is acted on just if its object is live and still marked. An object that the class
    // routines have ended, or an unmarked one under the same number, is passed over.
    for (const object_number n : doomed | std::views::reverse)
        if (gui_is_live(n) && pock_object_record(n).dying) gui_destroy_object(n);
}

void pock_expunge_object(object_number object) {
    // The namespace is taken before the object goes, as the object can no longer lead to it
    // afterwards.
    const temp_entry space{pock_share(pock_object_space(object))};
    gui_destroy_object_tree(object);
    if (space.empty() || object == root_object) return;
    if (symtab_entry* const entry = ns_naming_entry(space.value.as<space_record>())) sysfn_expunge_symbol(entry);
}

void pock_close_object(object_number object) {
    const gui_record* const record = pock_object_record_or_null(object);
    if (record && record->settings.keep_on_close) return gui_destroy_object_tree(object);
    pock_expunge_object(object);
}

void gui_free_lost_objects() {
    // The namespaces are collected first and freed together, so that the list of children is not
    // changed while it is read.
    std::vector<space_record*> nameless;
    for (const object_number object : gui_children(root_object))
        if (space_record* const space = pock_object_space(object); space && !ns_is_led_to_by_names(space))
            nameless.push_back(space);
    ns_free_lost(std::move(nameless));
    pock_run_deferred_calls();
}

// In the session means outside the root of the workspace. An object without a namespace does not
// count as one of the session.
bool gui_is_in_session(object_number object) {
    const space_record* const space = pock_object_space(object);
    return space && !ns_is_within(space, reg.root_space.as<space_record>());
}

void gui_teardown_objects() {
    const auto stays = [](object_number object) { return pock_session_stays && gui_is_in_session(object); };
    for (const object_number object : gui_all_objects())
        if (object != root_object && !stays(object)) gui_destroy_object_tree(object);
    // Those of ⎕SE are left. They wait for their namespaces, which come back in the next workspace, under a new Root.
    for (const object_number object : gui_all_objects()) {
        if (object == root_object) continue;
        // These objects outlive the old Root, so they are taken off its list before it is
        // forgotten below.
        if (gui_parent_handle(object) == root_object) gui_unlink_child(object);
        pock_await_object_space(object);
    }
    gui_forget_object(root_object);
}

void gui_keep_with_parent(object_number child) {
    const object_number parent = gui_parent_handle(child);
    // With no free place the vector is replaced by a longer one. The first child thus gets a
    // vector of 1, and the second one of 3.
    if (!place_among_unnamed(parent, reg.scalar_zero)) make_room_for_unnamed(parent);
    // The search is made again, since a longer vector may have taken the place of the old one.
    held* const place = place_among_unnamed(parent, reg.scalar_zero);
    if (place && pock_object_space(child)) pock_install(*place, pock_object_space(child));
}

// Objects are closed, not simply destroyed, so KeepOnClose decides whether their names stay. Those
// of the session are spared. When thread 0 ends, the Root's record is set up afresh.
void gui_destroy_thread_objects() {
    const word thread = thr_running()->number;
    for (const object_number object : gui_tree_of(root_object)) {
        const bool is_sessions = gui_is_live(object) && gui_is_in_session(object);
        if (object != root_object && !is_sessions && gui_object_thread(object) == thread) pock_close_object(object);
    }
    if (thread == 0) gui_init_root_record();
}

bool gui_hand_over_thread_objects(word from, word to) {
    evt_hand_over_queue(from, to);
    bool any = false;
    for (const object_number object : gui_all_objects()) {
        // This is a reference into the record, so the assignment below moves the object. The
        // comparison for the result must come first, as it would fail after the change.
        word& thread = pock_object_record(object).thread;
        any |= thread == from;
        if (thread == from) thread = to;
    }
    return any;
}

} // namespace zalvor
