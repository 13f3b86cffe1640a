// The object table: the numbers by which windows, timers and events know GUI objects. An object belongs to its
// namespace and lasts no longer, so the table keeps nothing alive. It lies outside the heap, whose movers and
// collectors keep it true, and is made anew from the namespaces when a workspace comes from a file.
#pragma once

#include "memory/layouts.h"

namespace zalvor {

using object_number = std::int32_t; // 0: no object. Numbers are used again.
constexpr object_number root_object = 1;

// What the workspace holds of an object, in the `interface_info` of its namespace; the Root's is reg.gui_objects.
// Saved workspaces hold this layout, and behind it the bytes of the object's record as they were last stored.
struct object_pocket : record_head {
    held values;   // 5  its arrays: a record whose slots are a property's code, its value, and so on
    held bindings; // 6  what its events call
    held origin;   // 7  of a copy that is no object yet: the name of the namespace that was copied
    word number;   // 8  counts only while the table agrees

    static constexpr word type_word = 0x5085, held_words = 3;
};

inline object_pocket* pock_object_in(const space_record* space) { // null: it has none
    return (space->flags & space_record::root ? reg.gui_objects : space->interface_info).as<object_pocket>();
}

void pock_new_object_table();                          // empty but for the awaited; its first number is the Root's
object_number pock_assign_handle(space_record* space); // which has its object pocket
void pock_release_object_entry(object_number number);  // the number is free again
space_record* pock_object_space(object_number number); // null: it has gone, or the number is free
object_number pock_object_handle_of(held space);       // 0: that is no namespace, or one without an object
object_number pock_space_object_handle(held space);    // or that of the nearest space around it; at last the Root

// A namespace can go inside any allocation, where no window may be touched. Its object waits for this call, which
// running code makes before its next token. It disturbs no register.
void pock_run_deferred_calls();
extern void (*pock_destroy_orphan)(object_number number);

// ⎕SE outlives its workspace, and its objects keep their numbers meanwhile.
inline bool pock_session_stays = false;             // from the teardown on, until ⎕SE is there again
void pock_await_object_space(object_number number); // its namespace goes, and will come back
bool pock_object_space_came(space_record* space);   // true: it was awaited, and is the object's again
void pock_forget_awaited_objects();                 // those whose namespaces have not come

// For the heap.
void pock_forget_object_space(const space_record* space);
void pock_walk_object_table(void (*visit)(held& space)); // the namespaces: to move them, or to empty those that go

class object_table_aside { // while another heap stands in the place of the workspace's
  public:
    object_table_aside();
    ~object_table_aside();
    object_table_aside(const object_table_aside&) = delete;
};

} // namespace zalvor
