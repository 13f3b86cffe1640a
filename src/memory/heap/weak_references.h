// Weak references: small numbers that stand for namespaces without keeping them alive. 2450⌶ makes one, and a remote
// editor knows the namespaces in its tree by theirs. The table lies outside the heap, whose movers and collectors keep
// it true; it ends with the workspace, and is not saved.
#pragma once

#include "codes/event.h"
#include "memory/heap/release.h"
#include "memory/layouts.h"

#include <span>
#include <unordered_map>

namespace zalvor {

struct weak_slot {
    held target; // not counted; empty when the space has gone
    word flags = 0;
    enum flag : word { in_use = 1, shared = 2 };
};

using weak_handle = std::int64_t; // counted from 1
constexpr weak_handle weak_root_handle = -1;

weak_handle weak_ref_new(space_record* space);
weak_handle weak_ref_shared(space_record* space); // the same handle at every request
held weak_ref_target(weak_handle handle);         // not counted; empty: there is none
held weak_ref_release(weak_handle handle);        // what it stood for, not counted; empty: nothing
void weak_ref_drop_shared();                      // once the remote editor has gone
void weak_ref_clear_all();
std::span<const weak_slot> weak_ref_slots();

// What a search has found to keep a nameless space alive: a pocket that leads there, and to which others refer than
// what the space holds. The pocket may have gone since, and tells by its note. All are forgotten when pockets move.
struct weak_use {
    const pocket* of;
    word references_from_within, note;
    std::int64_t pockets_met; // by this space's searches so far
};
inline std::unordered_map<const space_record*, weak_use> weak_uses;

// For the heap. The first two see to the table of GUI objects too.
void weak_ref_forget(const space_record* space);
void weak_ref_walk(slot_visitor visit); // the targets: to move them, or to empty those that go
void weak_ref_ws_event(ws_event event);

} // namespace zalvor
