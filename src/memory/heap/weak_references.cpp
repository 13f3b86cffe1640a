/*
 * Keeps the targets in a vector of slots, where a handle is the slot's place plus one. An index
 * from space addresses to slots is built at the first search and kept in step afterwards. Since it
 * goes by address, weak_ref_walk discards it before a visitor may change targets. A flag in each
 * space tells whether a search is worthwhile at all.
 */
#include "memory/heap/weak_references.h"

#include "memory/object_table.h"

#include <algorithm>
#include <unordered_map>
#include <vector>

namespace zalvor {

namespace {

constexpr std::size_t growth = 10;
constexpr word may_have_handle = 0x1000; // a flag of spaces: those without it have no handle to look for when they go

std::vector<weak_slot> slots;
std::size_t first_free = 0; // all slots before this one are in use

// So that the slots of each space are found quickly when many spaces go. Empty until it is needed, and again when
// spaces have moved.
std::unordered_multimap<const pocket*, std::size_t> slots_by_target;

auto slots_of(const pocket* space) {
    if (slots_by_target.empty())
        for (std::size_t i = 0; i < slots.size(); ++i)
            if (slots[i].target) slots_by_target.emplace(slots[i].target.get(), i);
    return slots_by_target.equal_range(space);
}

weak_handle take_slot(space_record* space, word flags) {
    if (held(space) == reg.root_space) return weak_root_handle;
    while (first_free < slots.size() && slots[first_free].flags & weak_slot::in_use) ++first_free;
    if (first_free == slots.size()) slots.resize(slots.size() + growth);
    slots[first_free] = {space, flags};
    // An index that hasn't been built must stay empty: with this one entry it would pass for
    // complete, and slots_of would miss the older slots.
    if (!slots_by_target.empty()) slots_by_target.emplace(space, first_free);
    space->flags |= may_have_handle;
    // Slot 0 gives handle 1, and the next search starts behind it.
    return weak_handle(++first_free);
}

bool has_slot(weak_handle handle) { return handle >= 1 && handle <= std::ssize(slots); }

} // namespace

weak_handle weak_ref_new(space_record* space) { return take_slot(space, weak_slot::in_use); }

weak_handle weak_ref_shared(space_record* space) {
    // The flag stays after a release, so the search may find nothing.
    if (space->flags & may_have_handle)
        for (auto [at, end] = slots_of(space); at != end; ++at)
            if (slots[at->second].flags & weak_slot::shared) return weak_handle(at->second + 1);
    return take_slot(space, weak_slot::in_use | weak_slot::shared);
}

held weak_ref_target(weak_handle handle) {
    if (handle == weak_root_handle) return reg.root_space;
    return has_slot(handle) ? slots[handle - 1].target : held{};
}

held weak_ref_release(weak_handle handle) {
    if (!has_slot(handle)) return {};
    // Keeps the rule that no slot before first_free is free.
    first_free = std::min(first_free, std::size_t(handle - 1));
    const held target = std::exchange(slots[handle - 1], {}).target;
    const auto [first, last] = slots_by_target.equal_range(target.get());
    // Several slots may have the same target, so only the pair with this slot's number goes.
    const auto known =
        std::find_if(first, last, [=](const auto& pair) { return pair.second == std::size_t(handle - 1); });
    if (known != last) slots_by_target.erase(known);
    return target;
}

void weak_ref_drop_shared() {
    for (weak_handle handle = 1; has_slot(handle); ++handle)
        if (slots[handle - 1].flags & weak_slot::shared) weak_ref_release(handle);
}

void weak_ref_clear_all() {
    slots.clear();
    slots_by_target = {};
    first_free = 0;
}

std::span<const weak_slot> weak_ref_slots() { return slots; }

void weak_ref_forget(const space_record* space) {
    pock_forget_object_space(space);
    if (!weak_uses.empty()) weak_uses.erase(space);
    if (!(space->flags & may_have_handle)) return;
    // The slot stays in use without a target: its handle answers empty, and isn't given to another
    // space until it is released.
    for (auto [at, end] = slots_of(space); at != end; ++at) slots[at->second].target = {};
    // Otherwise a later space at the same address would be taken for this one.
    slots_by_target.erase(space);
}

void weak_ref_walk(slot_visitor visit) {
    if (!slots_by_target.empty()) slots_by_target = {};
    if (!weak_uses.empty()) weak_uses = {};
    for (weak_slot& s : slots)
        if (s.target) visit(s.target);
    pock_walk_object_table(visit);
}

void weak_ref_ws_event(ws_event event) {
    if (event == ws_event::teardown || event == ws_event::cleared) weak_ref_clear_all();
}

} // namespace zalvor
