// A Grid's methods, and what its events do by default: from the items of a message to the operation.
#include "gui/classes/codes/grid_codes.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/view_codes.h"
#include "gui/events/methods.h"
#include "gui/grid/control/grid_control.h"
#include "gui/grid/grid_class.h"
#include "gui/input/key_events.h"
#include "gui/places/coords.h"
#include "gui/properties/values/colour_values.h"
#include "gui/properties/values/text_values.h"
#include "gui/properties/values/value_makers.h"
#include "gui/properties/values/value_readers.h"
#include "platform/windows/screen.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

constexpr word first_item = 3; // after the object and the event
// Also what a comment method assumes for a line left out, so deleting or hiding without a cell
// means all comments.
constexpr int every_line = -2;

// For a move of the current cell that was refused or has failed: the drag ends and the selection
// returns to the cell that is still current.
void stay(grid_state& g) { // a click has begun to select elsewhere
    grid_end_drag(g);
    grid_select_start(g, g.current);
}

// Carries out one method or default action and lives no longer than that. Items are numbered as in
// the message, from first_item on, and optional ones fall back to a default. made_by_nq separates
// a call whose items come from the program from an event that has arisen in the Grid. Success or
// failure goes into call.outcome, a result into call.answer.
class grid_call {
  public:
    grid_call(grid_state& g, method_call& call) : g(g), call(call) {}

    // False means that the number is none of the Grid's; a method that was found but failed still
    // returns true and says so in call.outcome.
    bool run() {
        using namespace gui_event;
        constexpr grid_axis rows = grid_axis::rows, columns = grid_axis::columns;
        // clang-format off
        switch (call.number) {
        case cell_change:           grid_cell_changed_method(); break;
        case gui_event::cell_move:  move_cell(); break;
        case add_row:               insert_line(rows); break;
        case add_col:               insert_line(columns); break;
        case del_row:               call.outcome = grid_delete_line(g, rows, index(3), flag(4)); break;
        case del_col:               call.outcome = grid_delete_line(g, columns, index(3), flag(4)); break;
        case duplicate_row:         duplicate(rows); break;
        case duplicate_column:      duplicate(columns); break;
        case set_cell_type:         grid_set_cell_type(g, cell(3), number(5, 0)); break;
        case set_cell_set:          set_flag(); break;
        case row_change:            change_line(rows); break;
        case col_change:            change_line(columns); break;
        case cell_down:             press_cell(); break;
        case cell_dbl_click:        if (is_left_click()) grid_double_click_default(g, click()); break;
        case undo:                  call.outcome = grid_undo(g, number(3, 1)); break;
        // A missing or negative depth does nothing.
        case row_set_visible_depth: if (number(3, -1) >= 0) grid_set_visible_depth(g, number(3, -1)); break;
        case expanding:
        case retracting:            grid_expand_row(g, index(3), call.number == expanding); break;
        // A missing state arrives as -2, which grid_set_col_sort ignores.
        case col_sorted:            grid_set_col_sort(index(3), number(4, -2)); break;
        case set_row_size:          call.outcome = size_line(rows, index(3), 4, flag(5)); break;
        case set_col_size:          call.outcome = size_line(columns, index(3), 4, flag(5)); break;
        // The comma keeps the order: the cells are emptied after the copy has succeeded, and an
        // error in copy leaves them as they are.
        case grid_cut:              copy(), grid_cut_selection(g, cell_range(3)); break;
        case grid_copy:             copy(); break;
        case grid_delete:           grid_cut_selection(g, cell_range(3)); break;
        case grid_paste:            paste(); break;
        case grid_drop_sel:         drop(); break;
        // When the event comes from the Grid itself the selection is already in place; only a
        // program's call has one to install.
        case grid_select:           if (call.made_by_nq && has_item(3)) grid_install_selection(g, cell_range(3)); break;
        case grid_key_press:        pass_key(); break;
        case cell_error:
        case grid_paste_error:
        case grid_copy_error:       os_beep(); break;
        case cell_from_point:       find_cell(); break;
        case get_cell_rect:         measure_cell(); break;
        case lock_rows:             grid_lock_method(rows); break;
        case lock_columns:          grid_lock_method(columns); break;
        case add_comment:           grid_comment_add_item(); break;
        case del_comment:           delete_comments(); break;
        case get_comment:           call.answer(grid_comment_get(g, comment_cell())); break;
        case show_comment:          grid_comment_show_item(); break;
        case hide_comment:          hide_comments(); break;
        case click_comment:         grid_comment_bring_to_front(g, comment_cell()); break;
        default:                    return false;
        }
        // clang-format on
        return true;
    }

  private:
    grid_state& g;
    method_call& call;

    // The length of the message counts up to its last item, so item k is there when k does not
    // exceed it.
    bool has_item(word k) const { return k <= evt_message_length(call); }
    int number(word k, int otherwise) const { return evt_message_int(call, k, otherwise); }
    // A missing flag counts as set, so changes can be undone unless the call says otherwise.
    bool flag(word k) const { return number(k, true); }
    // Turns an item counted from the index origin into one counted from 0. With origin 1, item 3
    // gives 2, 0 gives -1 and a missing one gives -2. The inner limit keeps a very low number from
    // overflowing in the subtraction.
    int index(word k) const {
        return std::max(evt_message_index(call, k, -1), -1) - quad_io();
    } // negative: none, or the titles
    grid_cell cell(word k) const { return {index(k), index(k + 1)}; }

    // For places the origin is that of the index; for sizes it is 0, as a size is not counted from
    // anywhere. Nothing is returned if the item is missing.
    std::optional<grid_cell> pair(word k, int origin) const {
        const auto given = evt_message_int_pair(call, k);
        const auto line = [=](int n) { return std::max(n, -1) - origin; };
        return given ? std::optional(grid_cell{line(given->first), line(given->second)}) : std::nullopt;
    }

    // First corners without last ones are an error, raised in grid_selection_from_arrays. The
    // result has at least one block when the items are left out.
    std::vector<grid_block> cell_range(word k) const { // without one the selection, or else all
        temp_entry firsts, lasts;
        evt_message_item(call, k + 1, lasts);
        if (evt_message_item(call, k, firsts)) return grid_selection_from_arrays(g, firsts, lasts);
        return grid_has_selection(g) ? grid_selection_list(g) : std::vector{g.all()};
    }

    // The value is required. When the user has emptied a cell, its cell_set flag goes off as well,
    // provided the value was accepted; an empty value set by a program leaves the flag alone.
    void grid_cell_changed_method() {
        enum item : word { value_item = 5, undo_item = 9 };
        temp_entry value;
        gui_require(evt_message_item(call, value_item, value));
        const bool was_emptied = !call.made_by_nq && gui_is_empty(value.value);
        if (grid_set_cell_value(g, cell(first_item), value, flag(undo_item)) && was_emptied)
            grid_set_cellset_item(g, cell(first_item), false);
    }

    // Other buttons do nothing here; a missing button item counts as the left one.
    void press_cell() {
        if (!is_left_click()) return;
        grid_mouse_default(g, click());
        if (!call.made_by_nq) grid_catch_up(g, click().at);
    }

    // Commits a given value, decides what happens to the selection, and moves. The target is
    // clamped, so a place outside the Grid leads to its nearest cell.
    void move_cell() {
        enum item : word { scroll_item = 5, selection_item, click_item, changed_item, value_item };
        const grid_cell to = g.clamped(cell(first_item));
        // He had clicked elsewhere, was refused there, and has come back to what he is typing.
        if (to == g.current && g.input_changed && !call.made_by_nq) return grid_begin_edit(g);
        temp_entry value;
        // The value counts only in a program's call that also sets the changed item. It is
        // committed before the move, while the old cell is still current.
        const bool gives_value =
            call.made_by_nq && number(changed_item, 0) && evt_message_item(call, value_item, value);
        if (gives_value && g.has(g.current)) grid_commit_value(g, to, value, g.object);
        // Clamped before the cast, so that any number sent becomes one of the enumerators.
        auto selection = with_selection(std::clamp(number(selection_item, 0), 0, int(with_selection::keep)));
        const bool by_click = number(click_item, 0) != 0;
        // What the user has begun to select since then stays.
        const std::optional<cell_move> later = call.made_by_nq ? std::nullopt : grid_queued_move(g);
        // While this event was waiting, the user may have dragged from the clicked cell; that
        // block is then kept, and the move does not count as a click. If a later move is queued
        // that restarts the selection itself, this one leaves it alone too.
        const bool has_dragged = by_click && !later && !call.made_by_nq && g.selection.back().is_dragged;
        if (has_dragged || (later && later->selection == with_selection::restart)) selection = with_selection::keep;
        if (!grid_move_current_cell(g, {to, flag(scroll_item), selection, by_click && !has_dragged})) stay(g);
    }

    // The special sizes lie below the real ones: up to fit_cells the line is fitted to its
    // contents, and at fit_with_title exactly the title counts as well. Anything below that
    // changes nothing and still counts as success.
    bool size_line(grid_axis axis, int line, word k, bool undoable) {
        const double size = evt_message_float(call, k, default_size);
        if (size < fit_with_title) return true;
        const int pixels = size <= fit_cells ? grid_auto_fit(g, axis, line, size == fit_with_title)
                                             : grid_size_to_pixels(g, axis, size);
        return grid_set_line_size(g, axis, line, pixels, undoable);
    }

    // Title and colour are tested before the line is added, so a bad item leaves the Grid as it
    // was.
    void insert_line(grid_axis axis) {
        enum item : word { title_item = 4, size_item, undo_item, resize_item, colour_item, line_type_item };
        temp_entry title, ink;
        if (evt_message_item(call, title_item, title)) text_check_text_value(title.value, text_shape::rows);
        if (evt_message_item(call, colour_item, ink)) gui_parse_colour(ink);
        const bool has_size = evt_message_float(call, size_item, default_size) != default_size;
        const int before = std::clamp(index(first_item), 0, g.count(axis));
        grid_add_new_line(g, axis, before,
                          {title, number(resize_item, 0) != 0, ink, std::max(0, number(line_type_item, 0))},
                          flag(undo_item));
        // Sized without a record of its own: undoing the insertion removes the line together with
        // its size.
        if (has_size) size_line(axis, before, size_item, false);
    }

    // Comments and locks are copied as well unless their flags are given as 0. If source or target
    // is missing, nothing happens.
    void duplicate(grid_axis axis) {
        enum item : word { source_item = 3, target_item, comments_item, locks_item, undo_item };
        const int source = index(source_item);
        if (source < 0 || index(target_item) < 0) return;
        const int copy = grid_duplicate_line(g, axis, source, index(target_item) - 1, flag(undo_item));
        // A copy put at or before the source pushes the original one line on: with source 4 and
        // the copy at 2 it is now at 5, with the copy at 6 it is still at 4.
        const int original = source + (copy <= source);
        if (flag(comments_item)) grid_copy_comments(g, axis, original, copy);
        if (flag(locks_item) && grid_is_locked(g, axis, original)) grid_lock_line(g, axis, copy, -1);
        grid_follow_view(g);
    }

    // The flag is set first, and the cell is then reported as changed if it lies in the Grid.
    void set_flag() {
        constexpr word flag_item = 5;
        const grid_cell at = cell(first_item);
        grid_set_cellset_item(g, at, number(flag_item, 0) != 0);
        if (g.has(at)) grid_cells_changed(g, {at, at});
    }

    void change_line(grid_axis axis) {
        temp_entry values;
        gui_require(evt_message_item(call, first_item + 1, values));
        call.outcome = grid_change_line_values(g, axis, index(first_item), values);
    }

    // The column follows the row at item 8, as cell reads two items in a row.
    enum click_item : word { button_item = 5, shift_item, row_item };
    bool is_left_click() const { return number(button_item, int(button::left)) == int(button::left); }
    // A program may name the cell outright; otherwise it is worked out from the point, which is
    // needed in either case.
    cell_click click() const {
        const point at = evt_message_point(call);
        return {at, call.made_by_nq && has_item(row_item) ? cell(row_item) : grid_cell_position(g, at),
                shift_state::of(number(shift_item, 0))};
    }

    // Notes the state for the title and repaints; it sorts nothing. The vector grows on demand:
    // with 2 states stored, column 3 makes it 4 long, with 0 in between. The test of the column
    // comes first because a negative one must not reach the conversion to an unsigned size.
    void grid_set_col_sort(int column, int state) {
        if (column < 0 || column >= g.size().column || state < -1 || state > 1) return;
        g.sort_states.resize(std::max<std::size_t>(g.sort_states.size(), column + 1));
        g.sort_states[column] = state;
        os_invalidate(g.window());
    }

    // Data in the message is taken instead of the cells, and must then be a nested vector of at
    // least two items.
    void copy() {
        constexpr word data_item = 5;
        const std::vector<grid_block> blocks = cell_range(first_item);
        temp_entry data;
        if (evt_message_item(call, data_item, data))
            gui_require(data->is_nested() && data->rank() == 1 && data->item_count() >= 2);
        else
            data.set(grid_copy_data(g, blocks));
        gui_require(data || !g.has({})); // else a cut would lose what it could not copy
        if (data) grid_clipboard_put(data);
    }

    void paste() {
        enum item : word { values_item = 3, flags_item, range_item, undo_item = 7 };
        temp_entry values, flags{pock_bool_one()};
        evt_message_item(call, flags_item, flags);
        // Asked first, because cell_range would otherwise answer with the whole Grid and the paste
        // would start at its first cell instead of the current one.
        const std::vector<grid_block> range =
            has_item(range_item) || grid_has_selection(g) ? cell_range(range_item) : std::vector<grid_block>{};
        // Of several blocks the first one is the target.
        const grid_block target = range.empty() ? grid_block{g.current, g.current} : range[0];
        // Values from the message are paired with their flags in the same form as the clipboard's
        // pair, so one routine pastes both.
        const temp_entry data{
            evt_message_item(call, values_item, values)
                ? pock_strand([&] { return pock_share(values.value); }, [&] { return pock_share(flags.value); })
                : grid_clipboard_pair(g, target)};
        call.outcome = grid_paste_value(g, target, data, flag(undo_item));
    }

    // The source must lie wholly within the Grid, or the outcome is false. Without a target the
    // current cell is taken, and any mode but 0 and 2 does nothing.
    void drop() {
        enum item : word { from_item = 3, size_item, to_item, mode_item, undo_item, data_item };
        enum mode { moves = 0, copies = 2 };
        const auto corner = pair(from_item, quad_io()), size = pair(size_item, 0);
        const grid_block from = corner && size ? grid_block::at(*corner, *size) : grid_block{};
        const grid_cell to = pair(to_item, quad_io()).value_or(g.current);
        call.outcome = from.size().row > 0 && from.size().column > 0 && g.has(from.first) && g.has(from.last);
        const int mode = number(mode_item, moves);
        if (!call.outcome || (mode != moves && mode != copies)) return;
        temp_entry data;
        if (!evt_message_item(call, data_item, data)) data.set(grid_copy_data(g, {&from, 1}));
        // Only a move hands over the source block; for a copy the source is none of the paste's
        // concern.
        call.outcome =
            grid_paste_value(g, {to, to}, data, flag(undo_item), mode == moves ? std::optional(from) : std::nullopt);
    }

    // The key goes to the object named by the program or related to the event, failing that to the
    // present input, and failing that to the Grid itself.
    void pass_key() {
        constexpr word input_item = 7;
        object_number to = call.made_by_nq ? evt_message_item_object(call, input_item) : evt_related_object(call);
        if (to == 0) to = g.input ? g.input : g.object;
        swin_perform_keypress(to, evt_message_key(call));
    }

    void find_cell() {
        const grid_cell found = grid_cell_from_point(g, evt_message_point(call));
        const auto told = [](int line) { return line < 0 ? line : line + quad_io(); };
        call.answer(gui_int_pair(told(found.row), told(found.column)));
    }

    // A cell without a place gives the outcome -1 and no answer. Otherwise the answer is y and x,
    // then height and width, in the inner units of the Grid.
    void measure_cell() {
        const std::optional<rect> pixels = grid_cell_or_title_rect(g, cell(first_item));
        if (!pixels) return void(call.outcome = -1);
        const gui_place place = gui_pixels_to_user(gui_inner_units(g.object), *pixels);
        call.answer(pock_strand([&] { return gui_double_pair(place.y, place.x); },
                                [&] { return gui_double_pair(place.height, place.width); }));
    }

    // The lines are required; the flag after them counts as set when it is missing. The answer is
    // formed after the change.
    void grid_lock_method(grid_axis axis) {
        temp_entry lines;
        gui_require(evt_message_item(call, first_item, lines));
        grid_lock_lines(g, axis, lines, flag(first_item + 1));
        call.answer(grid_lock_result(g, axis));
    }

    // Comments.

    enum comment_item : word { text_item = 5, height_item, width_item, transient_item };
    // The message gives the height before the width, an extent the other way round. A missing
    // measure is -1.
    extent comment_size() const { return {number(width_item, -1), number(height_item, -1)}; }

    // Lines of an event raised by the Grid count from 0 already and are taken as they are. A
    // program's count from the index origin and must exist: with origin 1 and 5 rows, 1 to 5
    // become 0 to 4, and 6 is an error. The titles are accepted throughout, every_line only where
    // the caller allows it, so a missing line is otherwise an error too.
    int evt_comment_cell_index(grid_axis axis, bool may_be_every) const {
        const word k = first_item + (axis == grid_axis::columns);
        if (!call.made_by_nq) return int(call.raised(k - first_item));
        const int given = number(k, every_line);
        if (given == title_line || (given == every_line && may_be_every)) return given;
        gui_require(given >= quad_io() && given - quad_io() < g.count(axis));
        return given - quad_io();
    }

    grid_cell comment_cell(bool may_be_every = false) const {
        return {evt_comment_cell_index(grid_axis::rows, may_be_every),
                evt_comment_cell_index(grid_axis::columns, may_be_every)};
    }

    void grid_comment_add_item() {
        const grid_cell at = comment_cell();
        const extent size = comment_size();
        temp_entry text;
        evt_message_item(call, text_item, text);
        grid_comment_add(g, at, text.value, size);
    }

    // Text that is missing or empty skips the test of its form.
    void grid_comment_show_item() {
        temp_entry given;
        if (evt_message_item(call, text_item, given) && !gui_is_empty(given.value))
            text_check_text_value(given.value, text_shape::rows);
        const std::u32string text = text_array_to_wide(given.value);
        grid_comment_show(g, comment_cell(), text, comment_size(), number(transient_item, 0) != 0);
    }

    // All comments go only if both row and column are every_line; with just one of them so, the
    // cell is passed on as it is.
    void delete_comments() {
        const grid_cell at = comment_cell(true);
        if (at != grid_cell{every_line, every_line}) return grid_comment_delete(g, at);
        grid_delete_comments(g, [](grid_cell) { return true; });
    }

    void hide_comments() {
        const grid_cell at = comment_cell(true);
        // No cell at all stands for every comment here.
        grid_comment_hide(g, at == grid_cell{every_line, every_line} ? std::nullopt : std::optional(at));
    }
};

} // namespace

bool grid_method(method_call& call) { return grid_call(*grid_state_of(call.object), call).run(); }

// Puts the Grid back to where it was before the event. The answer is false in every case, even
// where something was done.
bool grid_refused(method_call& call) {
    const auto g = grid_state_of(call.object);
    // The click may already have started a drag or a selection at the cell that was refused.
    if (call.number == gui_event::cell_move) stay(*g);
    // The cell's old value comes back, unless the user has typed on since.
    if (call.number == gui_event::cell_change && !g->input_changed) grid_show_input(*g);
    return false;
}

} // namespace zalvor
