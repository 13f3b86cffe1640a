// The Grid as a class: its window's procedure, its properties, and what it saves.
#include "gui/grid/grid_class.h"

#include "codes/messages/file_messages.h"
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/grid_codes.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/common/window_class.h"
#include "gui/grid/control/grid_control.h"
#include "gui/grid/view/grid_graphics.h"
#include "gui/input/input_messages.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_windows.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/value_makers.h"
#include "gui/properties/values/value_readers.h"
#include "platform/windows/input.h"
#include "platform/windows/pump.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

// The window.

reply grid_procedure(object_number object, message& m) {
    // The handle stays in a local for the whole message, since g refers to what it gives access
    // to.
    const auto state = grid_state_of(object);
    grid_state& g = *state;
    return m.handle(
        [&](msg::paint& paint) { grid_paint(g, paint.on, paint.area); },
        [&](msg::child_key& key) { return grid_key_down(g, key.press); },
        [&](msg::mouse_down& down) { grid_mouse_down(g, down); },
        [&](msg::mouse_up& up) {
            // The release is passed on after the Grid has dealt with it, unlike the press.
            grid_mouse_up(g, up);
            return m.pass();
        },
        [&](msg::mouse_move& move) { grid_mouse_move(g, move); },
        [&](msg::mouse_wheel& wheel) { grid_mouse_wheel(g, wheel); },
        [&](msg::mouse_left& left) {
            // Moving onto a window inside the Grid, such as its input, does not count as leaving,
            // so the hover stays.
            if (!os_contains(m.to, left.to)) grid_hover(g, {});
        },
        [&](msg::capture_lost&) { grid_end_drag(g); }, [&](msg::scrolled& bar) { grid_follow_scroll_bar(g, bar); },
        [&](msg::timer& tick) { tick.id == grid_timer::drag ? grid_autoscroll_step(g) : grid_comment_hover_show(g); },
        [&](msg::focus_gained&) {
            // The order matters: the input has to exist before the focus can be handed on to it.
            os_invalidate(m.to);
            if (g.input == 0) grid_show_input(g); // it may have served another Grid
            grid_focus_current_input(g);
        },
        [&](msg::focus_lost&) { os_invalidate(m.to); }, [&](msg::enabled&) { os_invalidate(m.to); });
}

// Pushed over grid_procedure in create_grid, so it sees each message first and passes it down
// before it adapts the view to the new size. A window that belongs to no object is left alone.
reply follow_size(message& m) { // after the children have been laid out as those of any window are
    const reply answer = m.pass();
    if (const object_number object = m.is<msg::sized>() ? win_window_object(m.to) : 0)
        grid_follow_view(*grid_state_of(object));
    return answer;
}

// What lies outside the workspace is saved as a nested vector of these.
enum extra : word { row_locks, column_locks, sort_states, comments };

// Locks are flattened into pairs: {5, 0} and {7, 1} become 5 0 7 1, which restore_locks reads two
// at a time.
held locks_value(const std::vector<grid_lock>& locks) {
    std::vector<int> numbers;
    for (const grid_lock lock : locks) numbers.insert(numbers.end(), {lock.line, lock.place});
    return grid_int_vector(numbers);
}

// Brings what lives only in grid_state back into settings and kept values, from which create_grid
// can build the Grid again. Whatever is added here needs its counterpart in grid_init_state or
// restore.
void store_grid(object_number object) {
    const grid_state& g = *grid_state_of(object);
    gui_settings& of = g.settings();
    of.cur_row = g.current.row, of.cur_col = g.current.column;
    of.index_row = g.origin.row, of.index_col = g.origin.column;
    // The selection is not saved: without a stored value select_given_items starts again at the
    // current cell.
    g.keep(prop::sel_items, {});
    g.keep(prop::row_hidden_depth, grid_int_vector(g.hidden_depths));
    // The items must come in the order of the enum extra, by which restore picks them out.
    g.keep(kept::grid_extras,
           pock_strand([&] { return locks_value(g.locks.row); }, [&] { return locks_value(g.locks.column); },
                       [&] { return grid_int_vector(g.sort_states); },
                       [&] { return grid_comments_value(g, [](grid_cell) { return true; }); }));
}

// Replays the locks in their saved order. A pair is skipped if either of its numbers is not a line
// of the Grid, and an odd number at the end is ignored.
void restore_locks(grid_state& g, grid_axis axis, const std::vector<int>& numbers) {
    const auto is_there = [&](int line) { return line >= 0 && line < g.count(axis); };
    for (std::size_t i = 0; i + 1 < numbers.size(); i += 2)
        if (is_there(numbers[i]) && is_there(numbers[i + 1])) grid_lock_line(g, axis, numbers[i], numbers[i + 1]);
}

// Needs the counts and tree depths that grid_init_state has set up. Without saved extras the Grid
// stays as it was created. What is read is brought into range rather than refused, so a Grid with
// odd saved numbers still comes up.
void restore(grid_state& g) {
    const temp_entry extras{pock_share(g.stored(kept::grid_extras))};
    if (extras.empty()) return;
    restore_locks(g, grid_axis::rows, grid_ints_of(grid_part_of(extras.value, row_locks)));
    restore_locks(g, grid_axis::columns, grid_ints_of(grid_part_of(extras.value, column_locks)));
    g.sort_states = grid_ints_of(grid_part_of(extras.value, sort_states));
    // The same three states that grid_set_col_sort accepts.
    for (int& state : g.sort_states) state = std::clamp(state, -1, 1);
    g.hidden_depths = grid_ints_of(g.stored(prop::row_hidden_depth));
    // One depth for each tree depth: missing ones become 0 and surplus ones are dropped.
    g.hidden_depths.resize(g.tree_depths.size());
    for (int& depth : g.hidden_depths) depth = std::clamp<int>(depth, 0, INT16_MAX);
    g.edges = {};
    grid_restore_comments(g, grid_part_of(extras.value, comments));
}

// The properties.

std::optional<grid_axis> axis_of_sizes(prop::code code) { // along which they measure
    // A band of titles is measured across its own lines, so the band listed under rows answers
    // columns, and the one under columns answers rows.
    for (const grid_axis axis : grid_axes)
        if (code == grid_properties[axis].sizes || code == grid_properties[grid_other(axis)].band) return axis;
    return {};
}

// The names must be a nested vector with one item for each input; an empty vector is accepted
// whatever the inputs are. An item is either one name or a vector of names, so three inputs may go
// with a name, a list of names and another name.
void grid_check_input_properties(held names, held inputs) {
    gui_require(gui_rank_of(names) == 1, err::rank);
    if (gui_is_empty(names)) return;
    gui_require(names->is_nested());
    // No input counts as 0, a simple value as 1, and a nested one as its number of items.
    word input_count = inputs.empty() ? 0 : 1;
    if (input_count != 0 && inputs->is_nested()) input_count = inputs->item_count();
    gui_require(names->item_count() == input_count, err::length);
    const auto check_name = [](held name) {
        gui_require(gui_rank_of(name) == 1, err::rank);
        // An empty name may be of any type, as an empty vector need not be of characters.
        gui_require(name->is_character() || gui_is_empty(name));
    };
    for (const held item : pock_span<held>(names.get())) {
        if (!item->is_nested() || item->rank() != 1)
            check_name(item);
        else
            std::ranges::for_each(pock_span<held>(item.get()), check_name);
    }
}

// Tests one property before anything is changed; a property without a value passes. The argument
// inputs is what input_properties is measured against when the same description gives no new
// input.
void check_given(const gui_desc& desc, prop::code code, held inputs) {
    const held value = desc.value(code);
    if (value.empty()) return;
    if (code == prop::input_properties)
        grid_check_input_properties(value, desc.given(prop::input) ? desc.value(prop::input) : inputs);
    // Rows and columns are counted in int throughout the Grid, so neither length may exceed its
    // range.
    if (code == prop::values && std::max(value->shape()[0], value->shape()[1]) > INT32_MAX)
        err_signal(err::limit, why::length_is_invalid);
    // Just the outer form is tested here. What the two items contain is tested in
    // grid_selection_from_arrays, when the selection is installed.
    if (code == prop::sel_items) gui_require(gui_is_empty(value) || (value->is_nested() && value->item_count() == 2));
}

void prepare_grid(gui_desc& desc) {
    // A new Grid has no stored input to compare with, hence the empty one.
    for (const prop::code code : desc.kept_codes()) check_given(desc, code, {});
}

void check_grid(const property_change& change) {
    check_given(change.given, change.code, gui_stored(change.object, prop::input));
}

// Reads the stored pair of first and last corners in the form that grid_selection_value gives. No
// value, or an empty one, puts the selection back to the current cell, so g.current must be valid
// by then.
void select_given_items(grid_state& g) {
    const temp_entry corners{pock_share(g.stored(prop::sel_items))};
    if (corners.empty() || gui_is_empty(corners.value)) return grid_select_start(g, g.current);
    temp_entry firsts{pock_item_at(corners, 0)}, lasts{pock_item_at(corners, 1)};
    grid_install_selection(g, grid_selection_from_arrays(g, firsts, lasts));
}

// The places in the settings may lie outside the values, so they are clamped before anything uses
// them.
void grid_init_state(grid_state& g) {
    const gui_settings& of = g.settings();
    g.current = g.clamped({of.cur_row, of.cur_col});
    g.origin = g.clamped({of.index_row, of.index_col});
    grid_complete_cellset(g);
    grid_fit_vectors(g, spare_sizes::wait);
    for (const grid_axis axis : grid_axes) grid_read_title_depths(g, axis);
    grid_set_row_tree_depth(g);
}

// The steps build on each other: the window, then sizes in pixels, the state, the saved extras,
// the selection, and last the drawing and the input for the current cell.
void create_grid(const creation& made) {
    const auto state = grid_state_of(made.object);
    grid_state& g = *state;
    // The window is made with grid_procedure; follow_size goes on top of it.
    os_push_procedure(gui_create_window(made.object, {}, grid_procedure), follow_size);
    grid_default_row_height(g);
    // Sizes are kept in pixels and get_of_grid turns them back into coordinates. They are
    // converted only when made.given holds, as a second conversion would scale pixels again.
    for (const prop::code code : gui_stored_codes(made.object))
        if (const auto axis = axis_of_sizes(code); axis && made.given) grid_sizes_to_pixels(g, code, *axis);
    grid_init_state(g);
    restore(g);
    select_given_items(g);
    grid_refresh(g);
    grid_show_input(g);
}

// Answers the properties whose present value lives in grid_state or needs another form. An empty
// answer means that there is nothing special to tell.
held get_of_grid(const property_request& request) {
    const grid_state& g = *grid_state_of(request.object);
    // Counted from the index origin: with origin 1 the cell (0, 2) is told as 1 3.
    const auto told = [](grid_cell cell) { return gui_int_pair(cell.row + quad_io(), cell.column + quad_io()); };
    if (const auto axis = axis_of_sizes(request.code)) return grid_sizes_to_coords(g, request.code, *axis);
    switch (request.code) {
    case prop::cur_cell: return told(g.current);
    case prop::index: return told(g.origin);
    case prop::sel_items: return grid_selection_value(g, quad_io());
    case prop::row_hidden_depth: return grid_int_vector(g.hidden_depths);
    // If none are stored the answer is an empty nested vector; if there are some, nothing special
    // is told.
    case prop::input_properties:
        return g.stored(request.code) ? held{} : pock_vector_of(0, [](word) { return held{}; });
    default: return {};
    }
}

// The new value is already stored when this runs; here the state catches up with it. The answer is
// true for the codes of the switch and false for all others, also for sizes, which have been
// turned into pixels just before.
bool apply_to_grid(const property_change& change) {
    const auto state = grid_state_of(change.object);
    grid_state& g = *state;
    if (const auto axis = axis_of_sizes(change.code)) grid_sizes_to_pixels(g, change.code, *axis);
    switch (change.code) {
    case prop::values: grid_set_values(g); return true;
    case prop::sel_items: select_given_items(g); return true;
    // Blocks made under the former setting may no longer be allowed, so the selection starts
    // again.
    case prop::cell_select: grid_select_start(g, g.current); return true;
    case prop::row_tree_depth: grid_set_row_tree_depth(g); return true;
    case prop::row_title_depth: grid_read_title_depths(g, grid_axis::rows); return true;
    case prop::col_title_depth: grid_read_title_depths(g, grid_axis::columns); return true;
    // The default height of a row depends on the fonts.
    case prop::cell_fonts: grid_default_row_height(g); return true;
    case prop::cell_set: grid_complete_cellset(g); return true;
    default: return false;
    }
}

// Walks through all codes and stops at the first one given that is not in the list. A property
// missing from the list costs a full refresh but leaves nothing out of date, so an addition needs
// proof that it changes neither sizes nor looks.
bool may_change_layout(const gui_desc& given) { // then all rows are looked at again
    constexpr prop::code harmless[] = {prop::index, prop::cur_cell, prop::sel_items, prop::data,
                                       prop::event, prop::posn,     prop::size};
    for (unsigned code = 0; code < prop::code_limit; ++code)
        if (given.given(prop::code(code)) && !std::ranges::count(harmless, code)) return true;
    return false;
}

// Places are set last, when the lines have their new sizes.
void finish_grid(object_number object, const gui_desc& given) {
    // What decides which object edits a cell and how it looks there; a change of one of them calls
    // for a new input.
    constexpr prop::code of_inputs[] = {prop::cell_types, prop::input, prop::cell_set, prop::format_string,
                                        prop::cell_fonts};
    const auto state = grid_state_of(object);
    grid_state& g = *state;
    // The vectors must fit the new number of lines before the refresh works with them.
    if (may_change_layout(given)) grid_fit_vectors(g, spare_sizes::wait), g.alignments.clear(), grid_refresh(g);
    if (std::ranges::any_of(of_inputs, [&](prop::code code) { return given.given(code); })) grid_renew_input(g);
    // A selection given together with the current cell was installed by apply_to_grid; moving the
    // cell must not replace it.
    const with_selection selection = given.given(prop::sel_items) ? with_selection::keep : with_selection::restart;
    if (given.given(prop::cur_cell))
        grid_move_current_cell(g, {.to = {given.cur_row, given.cur_col}, .selection = selection});
    // Comes after the move of the current cell, so the given origin has the last word on what is
    // in view.
    if (given.given(prop::index)) grid_scroll_to(g, {given.index_row, given.index_col});
}

// A child just added may be the very object that serves the current cell. The input is shown anew
// only if the one in use is not the one the cell now asks for.
void grid_child_changed(object_number object, gui_class, child_change how) {
    const auto g = grid_state_of(object);
    if (how == child_change::added && g->input != grid_cell_input_object(*g, g->current)) grid_show_input(*g);
    os_invalidate(g->window());
}

void font_changed(object_number object) {
    const auto g = grid_state_of(object);
    grid_default_row_height(*g);
    g->alignments.clear();
    grid_refresh(*g);
}

// One hit is enough: font_changed refreshes everything, so the search ends there. Images go the
// same way, as they too can alter the layout.
void grid_resource_changed(object_number object, object_number resource) {
    for (const prop::code code : {prop::cell_fonts, prop::row_tree_images, prop::col_sort_images})
        if (const held names = gui_stored(object, code); names && pock_value_refers_to(names, resource))
            return font_changed(object);
}

} // namespace

// The style is one for all Grids, not one for each, and starts at 1. A number outside 0 to 2
// changes nothing, so passing -1 just asks for the present style.
action grid_set_header_style() {
    constexpr int last_style = 2;
    static int style = 1;
    const int wanted = gui_read_int32(reg.right), former = style;
    if (wanted >= 0 && wanted <= last_style) style = wanted;
    return give(pock_from_int(former));
}

// Designated initialisers have to follow the order in which class_routines declares its members,
// so a new routine goes in at its declared place.
const class_routines grid_routines{
    .base = &window_routines,
    .prepare = prepare_grid,
    .create = create_grid,
    .check = check_grid,
    .finish = finish_grid,
    .store = store_grid,
    .child_changed = grid_child_changed,
    .resource_changed = grid_resource_changed,
    .font_changed = font_changed,
    .dying = [](object_number object) { grid_release_input(*grid_state_of(object)); },
    .get = get_of_grid,
    .apply = apply_to_grid,
    .method = grid_method,
    .refused = grid_refused,
    .surface = [](const object_number& grid) { return std::optional(grid_client_rect(grid)); },
    .cell_place = grid_cell_place};

} // namespace zalvor
