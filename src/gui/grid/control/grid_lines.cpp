// Inserting and deleting rows and columns, with all that the properties say of them.
#include "gui/classes/codes/grid_codes.h"
#include "gui/grid/control/grid_control.h"
#include "gui/properties/values/value_makers.h"
#include "gui/properties/values/value_readers.h"
#include "memory/values/heldlist.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"

namespace zalvor {

namespace {

// The items of a line's record. locate() relies on their order: those up to set_flags come from matrices, the next from
// vectors with an item for each line, and those from `title` on from vectors with an item for each title.
enum part : word { values, types, set_flags, size, resizable, line_type, title, title_depth, title_ink, part_count };
// The numbering goes on from part_count, so both enums index one record. A record may stop at
// part_count, as that of grid_add_new_line does; readers of these later items must allow for their
// absence.
enum more_parts : word {
    node_part = part_count, // of a row in the tree: its depth, and whether it is closed
    first_title_part,       // of a line that was deleted: where its titles were
    comments_part,          // likewise, but not in old workspaces
    record_length
};

// The list has to keep the order of `part`, which is its index. The first three properties are the
// same for both axes; the others come from the axis.
prop::code property_of(word which, grid_axis axis) {
    const axis_properties& of = grid_properties[axis];
    const prop::code codes[] = {prop::values,  prop::cell_types, prop::cell_set,  of.sizes,     of.resizable,
                                of.line_types, of.titles,        of.title_depths, of.title_inks};
    return codes[which];
}

// A record too short to have the part gives the numbers of an empty value, so short and full
// records can be read alike.
std::vector<int> numbers_in(const slot& record, word part) {
    return grid_ints_of(part < record->item_count() ? record->items()[part] : held{});
}

line_run leaf_title(const grid_state& g, grid_axis axis, int line) { return {g.titles[axis].leaf_of(line), 1}; }

// Climbs from the leaf title as long as the title above covers this line alone. The result is one
// run because such a parent stands just before its child: if leaf 5 has parent 4 with one line,
// and 4 has parent 3 with two lines, the run is {4, 2}.
line_run titles_that_go(const grid_state& g, grid_axis axis, int line) { // also those above it that have no other line
    const title_tree& tree = g.titles[axis];
    line_run titles = leaf_title(g, axis, line);
    for (int above;
         (above = tree.at(titles.first).parent) >= 0 && tree.at(above).first_line == tree.at(above).last_line;)
        titles = {above, titles.count + 1};
    return titles;
}

// Where a line lies in one of the properties.
struct line_in_array {
    prop::code code;
    // The direction within the array, not the axis of the Grid: for the vectors it is columns,
    // even if they describe rows.
    grid_axis axis;
    grid_cell shape;
    int index, count;
    bool follows; // else the property is absent, says the same of all lines, or ends before this one

    // A run may reach past the end of a vector that is too short: index 4 and count 2 in a vector
    // of 5 leave 1. At the position just after the end it is 0.
    int count_inside() const { return std::min(count, shape[axis] - index); }
    // The block spans the whole array in the other direction. Its last line is inclusive, hence
    // the -1.
    grid_block block() const {
        grid_block line = grid_block::at({}, shape);
        line.first[axis] = index, line.last[axis] = index + count - 1;
        return line;
    }
};

// `titles` matters only for the parts from `title` on; the caller chooses between the leaf title
// and a longer run. An index equal to the length still follows, because a line can be inserted
// after the last one.
line_in_array locate(const grid_state& g, word which, grid_axis axis, int line, line_run titles) {
    const prop::code code = property_of(which, axis);
    const held array = g.stored(code);
    const grid_cell shape = grid_shape_of(array);
    if (which <= set_flags) return {code, axis, shape, line, 1, array && line <= shape[axis]};
    const auto [index, count] = which >= title ? titles : line_run{line, 1};
    // A scalar holds for all lines, and so does a single item in most of the vectors. Titles are
    // excepted, since one title belongs to one line, and for sizes grid_has_each_size decides.
    const bool is_one_for_all =
        array && (gui_rank_of(array) == 0 || (shape.column <= 1 && which > size && which != title) ||
                  (which == size && !grid_has_each_size(g, axis)));
    return {code, grid_axis::columns, shape, index, count, array && !is_one_for_all && index <= shape.column};
}

// Takes the given runs along the array's axis and everything across it. Runs may repeat or be
// empty, which is how with_line and without_line build their results from one call.
held gather(const grid_state& g, const line_in_array& at, const std::vector<line_run>& runs) {
    const line_run across{0, at.shape[grid_other(at.axis)]};
    by_axis<std::span<const line_run>> wanted{{&across, 1}, {&across, 1}};
    wanted[at.axis] = runs;
    return grid_gather_block(temp_entry{pock_share(g.stored(at.code))}, wanted.row, wanted.column);
}

held grid_line_of(const grid_state& g, const line_in_array& at) { // an empty vector: it has none
    return at.follows && at.index < at.shape[at.axis] ? gather(g, at, {{at.index, at.count_inside()}})
                                                      : pock_empty_numeric();
}

// A copy takes only the leaf title and no comments or title position. A record for undo also takes
// the titles that vanish with the line.
enum class purpose : bool { copy, undo };

// Reads the state as it is now, so it must be called before the line goes. The items match the two
// enums; whatever the line doesn't have becomes an empty vector.
held grid_line_record(const grid_state& g, grid_axis axis, int line, purpose is_for) {
    const std::optional<grid_node> node = axis == grid_axis::rows ? grid_tree_node(g, line) : std::nullopt;
    const line_run titles = (is_for == purpose::undo ? titles_that_go : leaf_title)(g, axis, line);
    return pock_vector_of(record_length, [&](word which) {
        if (which < part_count) return grid_line_of(g, locate(g, which, axis, line, titles));
        if (which == node_part) return node ? gui_int_pair(node->depth, node->is_closed) : pock_empty_numeric();
        // Without a first title, place_for treats the line as a new one and puts its title at the
        // leaf of the line it is inserted before.
        if (is_for == purpose::copy) return pock_empty_numeric();
        return which == first_title_part ? pock_from_int(titles.first)
                                         : grid_comments_value(g, [=](grid_cell at) { return at[axis] == line; });
    });
}

// Reads the pair that grid_line_record wrote: depth first, then the closed flag. No numbers means
// that the record names no node, as for a new line.
std::optional<grid_node> node_in(const slot& record) {
    const std::vector<int> numbers = numbers_in(record, node_part);
    return numbers.empty() ? std::nullopt : std::optional(grid_node{numbers.front(), numbers.back() != 0});
}

// What was deleted comes back where it was, also into a vector that has shrunk to one item.
line_in_array place_for(const grid_state& g, word which, grid_axis axis, int line, const slot& record) {
    const std::vector<int> first_title = numbers_in(record, first_title_part);
    // A new or copied line has no former place, so the usual rules of locate() apply.
    if (first_title.empty()) return locate(g, which, axis, line, leaf_title(g, axis, line));
    // The record tells how many titles went with the line, and as many must come back.
    const int count = int(gui_count_of(record->items()[which]));
    line_in_array at = locate(g, which, axis, line, {first_title[0], count});
    const held array = g.stored(at.code);
    // After the second of two lines is deleted, a vector of line types has one item, which
    // locate() takes as one for all. The record has an item for it, so the vector did have one for
    // each line, and the item goes in at index 1. An empty item in the record leaves the property
    // alone.
    if (which > size) at.follows = count > 0 && array && gui_rank_of(array) == 1 && at.index <= at.shape.column;
    return at;
}

bool holds_titles(prop::code code) {
    return std::ranges::any_of(grid_axes, [=](grid_axis axis) { return grid_properties[axis].titles == code; });
}

// Makes room by repeating the neighbouring line, then stores `items` over the copies. Empty items
// leave the copies, so the new line takes the neighbour's values. `at` is passed by value because
// its shape may be changed here.
held with_line(const grid_state& g, line_in_array at, slot& items) {
    const int count = at.shape[at.axis];
    temp_entry longer;
    if (count > 0) {
        std::vector<line_run> runs(at.count + 2, {std::min(at.index, count - 1), 1});
        runs.front() = {0, at.index}, runs.back() = {at.index, count - at.index};
        longer.set(gather(g, at, runs));
    } else if (g.stored(at.code)->rank() == 2) {
        // There is no neighbour to repeat, so a matrix gets one line of zeros; its extent in the
        // other direction is kept. block() below needs the same shape.
        at.shape[at.axis] = 1;
        longer.set(grid_filled_matrix(at.shape, false));
    } else if (holds_titles(at.code)) {
        longer.set(pock_vector_of(at.count, [](word) { return pock_empty_text(); }));
    } else {
        longer.set(grid_int_vector(std::vector<int>(at.count)));
    }
    if (!gui_is_empty(items.value)) grid_store_block(longer, at.block(), items);
    return longer.give();
}

// Joins what lies before the run to what lies after it: for index 1 and count 2 in an array of 5
// the runs are {0, 1} and {3, 2}. If none of the line lies inside, the old array is shared
// unchanged.
held without_line(const grid_state& g, const line_in_array& at) {
    const int end = at.index + at.count_inside();
    if (end == at.index) return pock_share(g.stored(at.code));
    return gather(g, at, {{0, at.index}, {end, at.shape[at.axis] - end}});
}

// Nothing is stored before all has been made.
void change_arrays(grid_state& g, grid_axis axis, int line, const slot* inserted) {
    // Each place is worked out from the state before the change. Storing one array early would let
    // later parts be located in a half-changed Grid.
    const temp_entry changed{pock_vector_of(part_count, [&](word which) {
        const line_in_array at = inserted ? place_for(g, which, axis, line, *inserted)
                                          : locate(g, which, axis, line, titles_that_go(g, axis, line));
        // A property that doesn't follow the lines is kept as it is; an absent one gets a
        // placeholder that the loop below passes over.
        if (!at.follows) return g.stored(at.code) ? pock_share(g.stored(at.code)) : pock_empty_numeric();
        if (!inserted) return without_line(g, at);
        temp_entry items{pock_item_at(*inserted, which)};
        return with_line(g, at, items);
    })};
    for (word which = 0; which < part_count; ++which)
        if (const prop::code code = property_of(which, axis); g.stored(code))
            g.keep(code, pock_share(changed->items()[which]));
}

// Callers ask this before the change, because inserting or deleting alters the tree. Row 0 has no
// row above it, and columns have no tree.
bool is_below_closed_node(const grid_state& g, grid_axis axis, int line) {
    if (axis != grid_axis::rows || line == 0) return false;
    const std::optional<grid_node> above = grid_tree_node(g, line - 1);
    return above && above->is_closed;
}

// The common path of insertion and deletion; a null `inserted` means deletion. The arrays change
// first, because the title tree, comments, locked lines and nodes are then brought into line with
// them.
void grid_change_lines(grid_state& g, grid_axis axis, int line, const slot* inserted) {
    grid_fit_vectors(g, spare_sizes::go);
    change_arrays(g, axis, line, inserted);
    grid_complete_cellset(g);
    grid_read_title_depths(g, axis);
    grid_shift_comments(g, axis, line, inserted);
    grid_shift_locked_lines(g, axis, line, inserted);
    if (axis == grid_axis::rows)
        inserted ? grid_insert_tree_node(g, line, node_in(*inserted)) : grid_delete_tree_node(g, line);
    g.alignments.clear();
    grid_clamp_selection(g);
    // Must be known before the current cell is clamped. A change at or before the current line
    // puts another line under the same index, so the input has to be shown again.
    const bool current_stays = line > g.current[axis];
    g.current = g.clamped(g.current);
    g.edges = {};
    if (!grid_scroll_to(g, g.origin)) grid_follow_view(g);
    if (!current_stays) grid_show_input(g);
    // Comes after the shift, which has already moved the other comments out of the way of the
    // returning line.
    if (inserted) grid_restore_comments(g, grid_part_of(inserted->value, comments_part));
    grid_notify_parent(g);
}

} // namespace

// `before` may equal the number of lines, which appends; other values outside the range are
// clamped. The undo entry needs no record, since deleting the line again undoes it.
void grid_insert_line(grid_state& g, grid_axis axis, int before, const slot& record, bool undoable) {
    if (!g.stored(prop::values)) {
        grid_cell shape{1, 1};
        // The first row of an absent value is inserted into a matrix of 0 rows and 1 column, which
        // with_line then extends to 1 by 1.
        shape[axis] = 0;
        g.keep(prop::values, grid_filled_matrix(shape, false));
        grid_complete_cellset(g);
    }
    before = std::clamp(before, 0, g.count(axis));
    // A size of its own can only be stored if each line has one; a single common size would
    // otherwise stay as it is.
    if (!gui_is_empty(record->items()[size])) grid_expand_sizes(g, axis);
    const bool below_closed_node = is_below_closed_node(g, axis, before);
    grid_change_lines(g, axis, before, &record);
    if (undoable)
        grid_undo_push_line(g, axis == grid_axis::rows ? gui_event::add_row : gui_event::add_col, before, {},
                            below_closed_node);
}

void grid_add_new_line(grid_state& g, grid_axis axis, int before, const new_line& plan, bool undoable) {
    const bool holds_numbers = !g.stored(prop::values) || g.stored(prop::values)->is_numeric();
    grid_expand_sizes(g, axis);
    // The line now at `before` lends its size, or the last line when appending. In an empty Grid
    // this is -1, and the default size is taken.
    const int neighbour = std::min(before, g.count(axis) - 1);
    const int size_there =
        neighbour < 0 ? default_size : g.stored_int(grid_properties[axis].sizes, neighbour, default_size);
    // An empty item makes with_line keep what it copied from the neighbour, so types and title
    // depth are inherited while the other parts are set here.
    const auto item = [&](word which) {
        switch (which) {
        case values: return holds_numbers ? pock_bool_zero() : grid_enclosed(pock_empty_text());
        case set_flags: return pock_bool_one();
        case size: return pock_from_int(size_there);
        case resizable: return pock_bool(plan.resizable);
        case line_type: return pock_from_int(plan.line_type);
        case title: return grid_enclosed(plan.title ? pock_share(plan.title.value) : pock_empty_text());
        case title_ink: return plan.title_ink ? grid_enclosed(pock_share(plan.title_ink.value)) : pock_bool_zero();
        default: return pock_empty_numeric(); // as its neighbour
        }
    };
    grid_insert_line(g, axis, before, temp_entry{pock_vector_of(part_count, item)}, undoable);
}

bool grid_delete_line(grid_state& g, grid_axis axis, int line, bool undoable) {
    if (g.count(axis) == 0) return false;
    line = std::clamp(line, 0, g.count(axis) - 1);
    // The record is gathered before the change, since afterwards its values, titles and comments
    // are no longer in the Grid.
    if (undoable)
        grid_undo_push_line(g, axis == grid_axis::rows ? gui_event::del_row : gui_event::del_col, line,
                            grid_line_record(g, axis, line, purpose::undo), is_below_closed_node(g, axis, line));
    grid_change_lines(g, axis, line, nullptr);
    return true;
}

// Returns where the copy went, after clamping. Sizes are expanded first so that the record holds
// the source's own size, and the record is complete before the insertion can shift the source.
int grid_duplicate_line(grid_state& g, grid_axis axis, int source, int before, bool undoable) {
    gui_require(source < g.count(axis), err::index);
    before = std::clamp(before, 0, g.count(axis));
    grid_expand_sizes(g, axis);
    grid_insert_line(g, axis, before, temp_entry{grid_line_record(g, axis, source, purpose::copy)}, undoable);
    return before;
}

} // namespace zalvor
