/*
 * Gives objects their numbers and finds the space that belongs to a number. The table does not
 * count its spaces: when one goes, its number becomes an orphan, which stays in use and waits in a
 * queue until pock_run_deferred_calls has it destroyed. Entries can also be awaited, which keeps a
 * number for a space that is still to come. object_table_aside puts the whole table away for a
 * while and brings it back.
 */
#include "memory/object_table.h"

#include "memory/heap/release.h"
#include "runtime/attention.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace zalvor {

// Must be set before pock_run_deferred_calls meets an orphan, as it is called without a test.
void (*pock_destroy_orphan)(object_number) = nullptr;

namespace {

constexpr object_number growth = 10;

struct table_entry {
    held space; // not counted
    // In use without a space means awaited if that flag is set, and orphaned if not.
    bool in_use = false, awaited = false;
};

struct object_table {
    std::vector<table_entry> entries;   // by number; the first is never used
    std::vector<object_number> orphans; // has room for all: it is filled where nothing may fail
    object_number hint = root_object;   // the number to try next
    object_number used = 0;

    object_number last() const { return object_number(entries.size()) - 1; }
};
object_table table, set_aside;

bool in_use(object_number number) { return number > 0 && number <= table.last() && table.entries[number].in_use; }

// The next one after the last that was given, so that a number that has just been freed rests for a while.
object_number free_number() {
    if (table.used >= table.last()) {
        const std::size_t size = std::max<std::size_t>(table.entries.size(), 1) + growth;
        // The queue gets its room before the entries grow, so a failure here leaves no entry
        // without a place in it. The first growth makes 11 entries, numbers 1 to 10, and room for
        // 22 orphans.
        if (size > table.orphans.capacity()) table.orphans.reserve(2 * size);
        table.entries.resize(size);
    }
    object_number number = table.hint <= table.last() ? table.hint : 1;
    while (in_use(number)) number = number % table.last() + 1;
    return number;
}

// The number stays in use, so it can't be given to another object before the orphan is destroyed.
void orphan(object_number number) {
    table.entries[number].space = {};
    if (table.orphans.size() < table.orphans.capacity()) table.orphans.push_back(number);
    rt_attention.deferred = true;
}

} // namespace

// Awaited entries outlive the change of tables and are counted again; all others are emptied.
void pock_new_object_table() {
    table.orphans.clear();
    table.hint = root_object;
    table.used = 0;
    for (table_entry& entry : table.entries) {
        if (!entry.awaited) entry = {};
        table.used += entry.in_use;
    }
}

object_number pock_assign_handle(space_record* space) {
    const object_number number = free_number();
    table.hint = number + 1;
    table.entries[number] = {space, true};
    ++table.used;
    pock_object_in(space)->number = word(number);
    return number;
}

void pock_release_object_entry(object_number number) {
    if (!in_use(number)) return;
    table.entries[number] = {};
    --table.used;
}

space_record* pock_object_space(object_number number) {
    return in_use(number) ? table.entries[number].space.as<space_record>() : nullptr;
}

object_number pock_object_handle_of(held value) {
    if (!ns_is_space(value)) return 0;
    if (value->whole_type() == space_ref::type_word) value = value.as<space_ref>()->record;
    const auto space = value.as<space_record>();
    const object_pocket* const object = space ? pock_object_in(space) : nullptr;
    // The number counts only if its entry leads back to the same space; a number left over from
    // elsewhere gives 0.
    return object && pock_object_space(object_number(object->number)) == space ? object_number(object->number) : 0;
}

// Goes outwards from a reference to its record and from there to the parent, until a space has a
// number.
object_number pock_space_object_handle(held space) {
    while (ns_is_space(space)) {
        if (const object_number number = pock_object_handle_of(space)) return number;
        const bool is_reference = space->whole_type() == space_ref::type_word;
        space = is_reference ? space.as<space_ref>()->record : space.as<space_record>()->parent;
    }
    return root_object;
}

void pock_run_deferred_calls() {
    std::ranges::reverse(table.orphans); // a parent first: else it would lay out what is left after each child
    while (!table.orphans.empty()) {
        const object_number number = table.orphans.back();
        table.orphans.pop_back();
        // The number may have been released or given anew since it was queued, so its state is
        // tested again.
        if (in_use(number) && !pock_object_space(number)) pock_destroy_orphan(number);
    }
}

void pock_forget_object_space(const space_record* space) {
    if (!space->interface_info) return;
    const auto number = object_number(space->interface_info.as<object_pocket>()->number);
    if (pock_object_space(number) == space) orphan(number);
}

void pock_walk_object_table(slot_visitor visit) {
    for (object_number number = root_object; number <= table.last(); ++number) {
        held& space = table.entries[number].space;
        if (!space) continue;
        visit(space);
        // The visitor gets the entry itself: it may write a new address, or clear it when the
        // space is gone.
        if (!space) orphan(number);
    }
}

void pock_await_object_space(object_number number) {
    if (in_use(number)) table.entries[number] = {{}, true, true};
}

bool pock_object_space_came(space_record* space) {
    const auto number = object_number(pock_object_in(space)->number);
    if (!in_use(number) || !table.entries[number].awaited) return false;
    table.entries[number] = {space, true};
    return true;
}

// What has not come by now never will, so these numbers become orphans.
void pock_forget_awaited_objects() {
    for (object_number number = root_object; number <= table.last(); ++number)
        if (std::exchange(table.entries[number].awaited, false)) orphan(number);
}

// There is room for one table only, so two of these must not live at the same time: the second
// would bring the first table back into use.
object_table_aside::object_table_aside() { std::swap(table, set_aside); }
object_table_aside::~object_table_aside() { table = std::exchange(set_aside, {}); }

} // namespace zalvor
