// Locked lines keep their place in the window; the others fill the remaining places in their own order. No table of
// places is kept: a question costs as much as there are locks.
#include "gui/grid/model/grid_model.h"
#include "gui/properties/values/value_readers.h"
#include "memory/heap/memory1.h"
#include "spaces/sysvars/quadvar.h"

#include <ranges>

namespace zalvor {

namespace {

// Counts the free numbers below the given one, for lines or places as the field says: with 1 and 4
// locked, 5 has three before it, 0, 2 and 3.
int free_before(const std::vector<grid_lock>& locks, int grid_lock::* field, int number) {
    return number - std::ranges::count_if(locks, [&](grid_lock lock) { return lock.*field < number; });
}

// The number that is the rank-th of those that no lock has in this field.
int nth_free(const std::vector<grid_lock>& locks, int grid_lock::* field, int rank) {
    // True while no more than rank free numbers lie in 0 to number, so the answer comes later. The
    // count does not fall as number grows, which the binary search needs.
    const auto is_before_it = [&](int number) { return free_before(locks, field, number + 1) <= rank; };
    // Each lock pushes the answer up by one at most. With 1 and 4 locked and rank 2, the
    // candidates are 2 and 3; 2 is still before it, so the answer is 3.
    const auto candidates = std::views::iota(rank, rank + int(locks.size()));
    return rank + int(std::ranges::partition_point(candidates, is_before_it) - candidates.begin());
}

// Afterwards each has a place of its own, in their order.
void settle(std::vector<grid_lock>& locks, int line_count) {
    // The locks must be in order of place and no more than the lines. least is the first place not
    // yet taken, most the last that leaves room for the locks to come: places 3, 4 and 7 among 5
    // lines become 2, 3 and 4.
    int least = 0, most = line_count - int(locks.size());
    for (grid_lock& lock : locks) {
        lock.place = std::max(least, std::min(lock.place, most++));
        least = lock.place + 1;
    }
}

} // namespace

bool grid_is_locked(const grid_state& g, grid_axis axis, int line) {
    return std::ranges::count(g.locks[axis], line, &grid_lock::line);
}

int grid_free_rank(const grid_state& g, grid_axis axis, int line) {
    return free_before(g.locks[axis], &grid_lock::line, line);
}

int grid_free_places(const grid_state& g, grid_axis axis, int place) {
    return free_before(g.locks[axis], &grid_lock::place, place);
}

int grid_free_line(const grid_state& g, grid_axis axis, int rank) {
    return nth_free(g.locks[axis], &grid_lock::line, rank);
}

int grid_position_of_line(const grid_state& g, grid_axis axis, int line) {
    const auto& locks = g.locks[axis];
    const auto lock = std::ranges::find(locks, line, &grid_lock::line);
    return lock != locks.end() ? lock->place : nth_free(locks, &grid_lock::place, grid_free_rank(g, axis, line));
}

// The reverse of grid_position_of_line: a free place is turned into its rank, and that into a free
// line.
int grid_line_at_position(const grid_state& g, grid_axis axis, int place) {
    const auto& locks = g.locks[axis];
    const auto lock = std::ranges::find(locks, place, &grid_lock::place);
    return lock != locks.end() ? lock->line : grid_free_line(g, axis, grid_free_places(g, axis, place));
}

void grid_lock_line(grid_state& g, grid_axis axis, int line, int place) {
    auto& locks = g.locks[axis];
    // A negative place means where the line is now, so it is asked before an old lock of the line
    // is removed.
    if (place < 0) place = grid_position_of_line(g, axis, line);
    // A line has one lock and a place one line, so the new lock drives out both the line's old one
    // and whichever held the place.
    std::erase_if(locks, [=](grid_lock lock) { return lock.line == line || lock.place == place; });
    // Inserted in order of place, which settle relies on.
    locks.insert(std::ranges::lower_bound(locks, place, {}, &grid_lock::place), {line, place});
    settle(locks, g.count(axis));
}

void grid_unlock_line(grid_state& g, grid_axis axis, int line) {
    std::erase_if(g.locks[axis], [=](grid_lock lock) { return lock.line == line; });
}

held grid_lock_result(const grid_state& g, grid_axis axis) {
    const auto& locks = g.locks[axis];
    const int origin = quad_io();
    pocket* const result = pock_new_matrix(element_type::int32, 2, locks.size());
    std::int32_t* next = result->data<std::int32_t>();
    for (const auto field : {&grid_lock::line, &grid_lock::place})
        for (const grid_lock lock : locks) *next++ = lock.*field + origin;
    return result;
}

void grid_shift_locks_on_scroll(grid_state& g, grid_axis axis, int by) {
    // All move alike, so their order holds; settle brings back those that leave the range.
    for (grid_lock& lock : g.locks[axis]) lock.place += by;
    settle(g.locks[axis], g.count(axis));
}

// Expects the count of lines after the change. Inserting renumbers the locked lines from the new
// one on but leaves their places; deleting a locked line also takes its place away.
void grid_shift_locked_lines(grid_state& g, grid_axis axis, int line, bool inserted) {
    auto& locks = g.locks[axis];
    if (const auto gone = std::ranges::find(locks, line, &grid_lock::line); !inserted && gone != locks.end())
        for (auto later = locks.erase(gone); later != locks.end(); ++later) --later->place;
    for (grid_lock& lock : locks)
        if (lock.line >= line) lock.line += inserted ? 1 : -1;
    settle(locks, g.count(axis));
}

void grid_clip_locks(grid_state& g) {
    for (const grid_axis axis : grid_axes) {
        // Locks of lines that no longer exist go first, so that settle has a place for each that
        // remains.
        std::erase_if(g.locks[axis], [&](grid_lock lock) { return lock.line < 0 || lock.line >= g.count(axis); });
        settle(g.locks[axis], g.count(axis));
    }
}

} // namespace zalvor
