// Inserting and deleting rows and columns, with all that the properties say of them.
#include "gui/grid/control/grid_control.h"
#include "gui/properties/values/value_readers.h"
#include "memory/values/heldlist.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"

namespace zalvor {

namespace {

// The items of a line's record, in their order.
enum part : word { values, types, set_flags, size, resizable, line_type, title, title_depth, title_ink, part_count };

// The codes stand in the order of part, which indexes them, so a change to one needs the same
// change in the other. The first three are matrices that serve both axes; the others are vectors
// of the given axis.
prop::code property_of(word which, grid_axis axis) {
    const axis_properties& of = grid_properties[axis];
    const prop::code codes[] = {prop::values,  prop::cell_types, prop::cell_set,  of.sizes,     of.resizable,
                                of.line_types, of.titles,        of.title_depths, of.title_inks};
    return codes[which];
}

// Where a line lies in one of the properties.
struct line_in_array {
    prop::code code;
    // The direction to cut the property in, which for the vectors is columns even when the line is
    // a row.
    grid_axis axis;
    grid_cell shape;
    // The line itself, but for titles and what goes with them the index of the title right above
    // the line.
    int index;
    bool follows; // else the property is absent, says the same of all lines, or ends before this one

    grid_block block() const {
        grid_block line = grid_block::at({}, shape);
        line.first[axis] = line.last[axis] = index;
        return line;
    }
};

// Finds how a line of the Grid maps to one property, reading the count of lines and the title tree
// as they are now. An index equal to the property's length still follows, since a line can be
// inserted behind the last.
line_in_array locate(const grid_state& g, word which, grid_axis axis, int line) {
    const prop::code code = property_of(which, axis);
    const held array = g.stored(code);
    const grid_cell shape = grid_shape_of(array);
    if (which <= set_flags) return {code, axis, shape, line, array && line <= shape[axis]};
    const int index = which >= title ? g.titles[axis].leaf_of(line) : line;
    // One item speaks for all lines in resizable, line_type, title_depth and title_ink, but a
    // single title belongs to its own line. Sizes count as per line only if there are as many as
    // lines.
    const bool is_one_for_all =
        array && (gui_rank_of(array) == 0 || (shape.column == 1 && which > size && which != title) ||
                  (which == size && shape.column != g.count(axis)));
    return {code, grid_axis::columns, shape, index, array && !is_one_for_all && index <= shape.column};
}

// Takes the given runs along the line's axis and the full extent across it; for a vector, that is
// its one row.
held gather(const grid_state& g, const line_in_array& at, std::initializer_list<line_run> runs) {
    const line_run across{0, at.shape[grid_other(at.axis)]};
    by_axis<std::span<const line_run>> wanted{{&across, 1}, {&across, 1}};
    wanted[at.axis] = runs;
    return grid_gather(temp_entry{pock_share(g.stored(at.code))}, wanted.row, wanted.column);
}

held line_items(const grid_state& g, const line_in_array& at) { // an empty vector: it has none
    // An index equal to the count is good for inserting, but there is no line to read there.
    return at.follows && at.index < at.shape[at.axis] ? gather(g, at, {{at.index, 1}}) : pock_empty_numeric();
}

// The record has its items in the order of part, as with_line takes them back when a line is
// inserted.
held grid_line_record(const grid_state& g, grid_axis axis, int line) {
    return pock_vector_of(part_count, [&](word which) { return line_items(g, locate(g, which, axis, line)); });
}

// Doubles a line to make room and then stores the items over the copy at the index. With empty
// items the copy stays, so the new line is like its neighbour.
held with_line(const grid_state& g, line_in_array at, slot& items) {
    const int count = at.shape[at.axis];
    temp_entry longer;
    if (count > 0) {
        longer.set(gather(g, at, {{0, at.index}, {std::min(at.index, count - 1), 1}, {at.index, count - at.index}}));
    } else if (g.stored(at.code)->rank() == 2) {
        // Without lines there is nothing to double, so one line of zeros is made, as long as the
        // matrix is in the other direction.
        at.shape[at.axis] = 1;
        longer.set(grid_filled_matrix(at.shape, false));
    } else {
        longer.set(grid_int_vector(std::vector{0}));
    }
    if (!gui_is_empty(items.value)) grid_store_block(longer, at.block(), items);
    return longer.give();
}

held without_line(const grid_state& g, const line_in_array& at) {
    const int count = at.shape[at.axis];
    if (at.index == count) return pock_share(g.stored(at.code));
    return gather(g, at, {{0, at.index}, {at.index + 1, count - at.index - 1}});
}

// Nothing is stored before all has been made.
void change_arrays(grid_state& g, grid_axis axis, int line, const slot* inserted) {
    // A failure on the way leaves the properties as they were. Storing early would also mislead
    // locate, which takes the count of lines from Values while the later parts are still being
    // made.
    const temp_entry changed{pock_vector_of(part_count, [&](word which) {
        const line_in_array at = locate(g, which, axis, line);
        if (!at.follows) return g.stored(at.code) ? pock_share(g.stored(at.code)) : pock_empty_numeric();
        if (!inserted) return without_line(g, at);
        temp_entry items{pock_item_at(*inserted, which)};
        return with_line(g, at, items);
    })};
    // An absent property got an empty vector as its item only to fill the place, and stays absent.
    for (word which = 0; which < part_count; ++which)
        if (const prop::code code = property_of(which, axis); g.stored(code))
            g.keep(code, pock_share(changed->items()[which]));
}

void grid_change_lines(grid_state& g, grid_axis axis, int line, const slot* inserted) {
    // Values goes first, because the steps below measure themselves by the new count of lines.
    change_arrays(g, axis, line, inserted);
    grid_complete_cellset(g);
    grid_read_title_depths(g, axis);
    grid_shift_comments(g, axis, line, inserted);
    grid_shift_locked_lines(g, axis, line, inserted);
    if (axis == grid_axis::rows) grid_shift_tree(g, line, inserted);
    grid_clamp_selection(g);
    const bool current_stays = line > g.current[axis];
    g.current = g.clamped(g.current);
    grid_scroll_to(g, g.origin);
    grid_refresh(g);
    if (!current_stays) grid_show_input(g);
}

} // namespace

void grid_insert_line(grid_state& g, grid_axis axis, int before, const slot& record, bool undoable) {
    // Without Values the Grid starts with no lines along the axis but one across it, so that the
    // first row or column gets one cell.
    if (!g.stored(prop::values)) {
        grid_cell shape{1, 1};
        shape[axis] = 0;
        g.keep(prop::values, grid_filled_matrix(shape, false));
        grid_complete_cellset(g);
    }
    before = std::clamp(before, 0, g.count(axis));
    // A size shared by all lines has no place for the new line's own, so it is spread out first.
    grid_expand_sizes(g, axis);
    grid_change_lines(g, axis, before, &record);
    // Pushed with the clamped place, which is where the line really went.
    if (undoable) grid_undo_push_line(g, axis == grid_axis::rows ? gui_event::add_row : gui_event::add_col, before);
}

// Builds a record with one item for the whole line, where grid_line_record has one for each cell.
// Titles and texts are enclosed so that they count as one item, however long.
void grid_add_new_line(grid_state& g, grid_axis axis, int before, const new_line& plan, bool undoable) {
    // The new cells are to suit the others: 0 among numbers or where there are no Values, an empty
    // text otherwise.
    const bool holds_numbers = !g.stored(prop::values) || g.stored(prop::values)->is_numeric();
    const auto item = [&](word which) {
        switch (which) {
        case values: return holds_numbers ? pock_bool_zero() : grid_enclosed(pock_empty_text());
        case set_flags: return pock_bool_one();
        case size: return pock_from_int(default_size);
        case resizable: return pock_bool(plan.resizable);
        case line_type: return pock_from_int(plan.line_type);
        case title: return grid_enclosed(plan.title ? pock_share(plan.title.value) : pock_empty_text());
        case title_ink: return plan.title_ink ? grid_enclosed(pock_share(plan.title_ink.value)) : pock_bool_zero();
        default: return pock_empty_numeric(); // as its neighbour
        }
    };
    grid_insert_line(g, axis, before, temp_entry{pock_vector_of(part_count, item)}, undoable);
}

// Returns false if there is no line to delete; otherwise a line out of range is brought to the
// nearest end.
bool grid_delete_line(grid_state& g, grid_axis axis, int line, bool undoable) {
    if (g.count(axis) == 0) return false;
    line = std::clamp(line, 0, g.count(axis) - 1);
    // The record is read before the change, since afterwards the line's contents are gone from the
    // properties.
    if (undoable)
        grid_undo_push_line(g, axis == grid_axis::rows ? gui_event::del_row : gui_event::del_col, line,
                            grid_line_record(g, axis, line));
    grid_change_lines(g, axis, line, nullptr);
    return true;
}

int grid_duplicate_line(grid_state& g, grid_axis axis, int source, int before, bool undoable) {
    gui_require(source < g.count(axis), err::index);
    before = std::clamp(before, 0, g.count(axis));
    // Expanded before the record is read, so that it has the source's size; the same step in
    // grid_insert_line would come too late for that.
    grid_expand_sizes(g, axis);
    grid_insert_line(g, axis, before, temp_entry{grid_line_record(g, axis, source)}, undoable);
    // The place after clamping, which may differ from the one asked for.
    return before;
}

} // namespace zalvor
