// Cut, copy, paste, delete and drop of a Grid's blocks of cells. The commands at the end only raise an event, such as
// GridCut. What that does by default stands in grid_methods.cpp, and calls the functions here that change cells.
#include "data/exchange/clipboard_values.h"
#include "data/exchange/text_tables.h"
#include "gui/classes/codes/grid_codes.h"
#include "gui/events/signalling.h"
#include "gui/grid/control/grid_control.h"
#include "gui/properties/values/text_values.h"
#include "gui/properties/values/value_makers.h"
#include "gui/properties/values/value_readers.h"
#include "memory/heap/memory1.h"
#include "memory/values/items.h"
#include "memory/values/unshare.h"

namespace zalvor {

namespace {

enum pair_item : word { cell_values, cell_flags, pair_length };
// Apart from 0, which means no fault, so that an empty pair also ends as an error.
constexpr int no_data = -1;

held make_pair(const slot& cells, const slot& flags) {
    return pock_strand([&] { return pock_share(cells.value); }, [&] { return pock_share(flags.value); });
}

// The cells get the items that the function gives; an empty answer leaves one alone.
void replace_items(slot& cells, const std::function<held(word position)>& item) {
    // The array is made nested and unshared before the loop, since items are swapped in place and
    // other holders of it must not see that. The function may read the slot's own item at its
    // position, because it is called before the swap. The old item leaves with the temporary
    // entry.
    if (gui_is_empty(cells.value)) return;
    pock_require_nested(cells);
    pock_to_nested(cells);
    pock_unshare(cells);
    for (word i = 0, count = cells->item_count(); i < count; ++i) {
        ws_meet_interrupt();
        temp_entry made{item(i)};
        if (made) std::swap(made.value, cells->items()[i]);
    }
    pock_simplify(cells);
}

// True for a matrix of characters and for a vector whose items are all character vectors or
// scalars. These are the values that stand for a text of several lines.
bool has_lines(held cell) {
    const auto is_line = [](held item) { return item->is_character() && item->rank() <= 1; };
    if (!cell->is_nested()) return cell->is_character() && cell->rank() == 2;
    return cell->rank() == 1 && std::ranges::all_of(pock_span<held>(cell.get()), is_line);
}

void grid_nest_chars(slot& cells) { // else a block of letters would be one text
    if (!cells->is_character()) return;
    // Copied out first, because the replacing turns the array itself into a nested one while the
    // letters are still needed.
    const std::u32string letters = pock_to_u32(cells.get());
    replace_items(cells, [&](word i) { return pock_from_u32str(std::u32string(1, letters[i])); });
}

// Puts a value that the user has typed but not yet committed into the copy, at the place where the
// current cell landed. It does nothing when the input is unchanged.
void grid_put_edit_value(const grid_state& g, slot& cells, std::span<const grid_block> blocks, grid_axis along) {
    temp_entry typed;
    if (grid_current_value(g, typed) == input_value::none) return;
    typed.set(grid_enclosed(typed.give()));
    int before = 0;
    for (const grid_block block : blocks) {
        grid_cell at{g.current.row - block.first.row, g.current.column - block.first.column};
        // Blocks lie one after another in the copy, so the earlier ones are added to the position.
        // With columns 0 to 1 and 4 to 5 copied and column 5 current, the second block gives 5 - 4
        // + 2 = 3.
        at[along] += std::exchange(before, before + block.count(along));
        if (block.contains(g.current)) grid_store_block(cells, {at, at}, typed);
    }
}

// Cells whose flag is 0 become empty, numeric or text after what they held, so the clipboard shows
// them as blanks.
held grid_blank_unset(const slot& pair) {
    temp_entry cells{pock_item_at(pair, cell_values)};
    const std::vector<int> flags = grid_ints_of(pair->items()[cell_flags]);
    if (std::ranges::count(flags, 0) == 0) return cells.give();
    replace_items(cells, [&](word i) {
        // A single flag speaks for all cells, hence the bound on the index. The flags can't be
        // empty here, because a 0 has been found among them.
        if (flags[std::min(i, flags.size() - 1)]) return held{};
        return cells->items()[i]->is_numeric() ? pock_empty_numeric() : pock_empty_text();
    });
    return cells.give();
}

// Numeric formats get a zero and others an empty text, while a cell whose input refuses emptiness
// keeps its value. The flag 0 then marks the block as unset.
void grid_clear_rect(grid_state& g, grid_block block) {
    style_cache styles{g};
    const word width = block.size().column;
    temp_entry cells{grid_gather_rect(g, prop::values, block)};
    replace_items(cells, [&](word i) {
        // Items run row by row: in a block that starts at row 2, column 3 and is 4 wide, item 5 is
        // at row 3, column 4.
        const cell_style& style = styles.of({block.first.row + int(i / width), block.first.column + int(i % width)});
        if (style.input && !pock_object_record(style.input).settings.valid_if_empty) return held{};
        return style.format.holds_number() ? pock_bool_zero() : pock_empty_text();
    });
    grid_paste_rect(g, block, temp_entry{make_pair(cells, temp_entry{pock_bool_zero()})});
}

// The checks run from the outside in, since each relies on the ones before it: a nested vector of
// two items, values of rank 2 at most, flags of 0 and 1 only. Flags must be a single one or have
// the shape of the values.
int pair_fault(held pair) {
    if (pair.empty()) return no_data;
    if (!pair->is_nested()) return err::domain;
    if (pair->rank() != 1) return err::rank;
    if (pair->item_count() != pair_length) return err::length;
    if (gui_rank_of(pair->items()[cell_values]) > 2) return err::rank;
    const held flags = pair->items()[cell_flags];
    // Masking off the lowest bit leaves 0 for 0 and 1 alone: 2 leaves 2, and -1 leaves -2.
    if (!flags->is_numeric() || std::ranges::any_of(grid_ints_of(flags), [](int flag) { return flag & ~1; }))
        return err::domain;
    const bool agree = flags->item_count() == 1 || grid_shape_of(flags) == grid_shape_of(pair->items()[cell_values]);
    return agree ? 0 : int(err::length);
}

// Data of 1 by 3 is turned for a target of 3 by 1. Equal shapes are not, nor is a block that is
// more than one line both ways.
bool is_turned(grid_block target, grid_cell data) { // a row goes into a column, or the other way round
    const grid_cell size = target.size();
    return data != size && data == grid_cell{size.column, size.row} && (data.row == 1 || data.column == 1);
}

// A single value fills a target of any size inside the grid. Other data must match its shape,
// straight or turned.
bool grid_paste_fits(const grid_state& g, grid_block target, grid_cell data) {
    return g.has(target.first) && g.has(target.last) && data.row > 0 && data.column > 0 &&
           (data == grid_cell{1, 1} || data == target.size() || is_turned(target, data));
}

// As its field would read it, unless its numbers are written as in APL.
held value_from_text(std::u32string_view text, const field_format& format, const num_syntax& numbers) {
    // A typed field that holds no number keeps the text as it stands, so digits in it don't become
    // a number.
    if (format.type != gui_field_type::none && !format.holds_number()) return pock_from_u32str(text);
    const num_record own = io_scan_number(numbers, text, num_mode::float64);
    // All four must hold: the clipboard's numbers use the high minus, the format is an amount, and
    // the text scans without error and to its very end. The field's own reading is then passed
    // over.
    const bool is_own = numbers.is_minus(U'¯') && format.is_amount() && own.error == 0 && own.consumed == text.size();
    field_format typed = format.plain();
    typed.is_typed = true;
    num_record number;
    if (!is_own && format.holds_number() && ctl_validate_field(text, typed, number) == field_text::valid)
        return pock_from_number_desc(number);
    return sv_value_from_cell(text, numbers);
}

held cells_from_text(const grid_state& g, grid_block target, std::u32string_view text) {
    style_cache styles{g};
    const auto [rows, columns] = sv_table_shape(text);
    const num_syntax& numbers = sv_clipboard_numbers();
    const bool turned = is_turned(target, {int(rows), int(columns)});
    const temp_entry cells{sv_table_from_text(text, [&](word row, word column, std::u32string_view cell) {
        // Only the lookup of the format is turned; the result keeps the shape of the text. For a
        // text of 1 by 3 going into a column, the item at 0, 2 is read by the format of the cell
        // two rows below the first.
        const grid_cell from_first = turned ? grid_cell{int(column), int(row)} : grid_cell{int(row), int(column)};
        const grid_cell to{target.first.row + from_first.row, target.first.column + from_first.column};
        // The text may be larger than the room below and right of the target. What falls outside
        // has no format to go by and stays text.
        return g.has(to) ? value_from_text(cell, styles.of(to).format, numbers) : pock_from_u32str(cell);
    })};
    return cells->item_count() == 1 ? grid_enclosed(pock_item_at(cells, 0)) : pock_share(cells.value);
}

// The corners, and then the two items of the pair.
held grid_clip_event_value(const slot& corners, const slot& pair) {
    // Handlers get four items in any case: without a proper pair, two empty matrices fill the last
    // two places.
    const bool is_pair = pair && pair->is_nested() && pair->item_count() == pair_length;
    return pock_vector_of(2 * pair_length, [&](word i) {
        if (i < pair_length) return pock_item_at(corners, i);
        return is_pair ? pock_item_at(pair, i - pair_length) : gui_empty_matrix();
    });
}

void raise_with(grid_state& g, gui_event::number event, const slot& pair, event_numbers numbers = {}) {
    const temp_entry corners{grid_selection_value(g, 0)}, told{grid_clip_event_value(corners, pair)};
    grid_raise(g, event, numbers, &told);
}

void raise_paste_error(grid_state& g, grid_block target, const slot& pair, int error) {
    const temp_entry corners{pock_strand([&] { return gui_int_pair(target.first.row, target.first.column); },
                                         [&] { return gui_int_pair(target.last.row, target.last.column); })};
    const temp_entry told{grid_clip_event_value(corners, pair)};
    grid_raise(g, gui_event::grid_paste_error, {error}, &told);
}

// A formatted value doesn't count, even when part of its text is marked.
bool has_text_selected(const grid_state& g) {
    const edit_control* const field = grid_input_field(g);
    return field && !g.input_is_formatted && field->selection().from != field->selection().to;
}

void select_current_unless_more(grid_state& g) {
    if (!grid_has_selection(g)) grid_select_start(g, g.current);
    grid_sort_selection(g);
}

} // namespace

held grid_copy_data(grid_state& g, std::span<const grid_block> blocks) {
    const std::optional<grid_axis> along = grid_selection_layout(blocks);
    if (!along || blocks.empty() || !g.has(blocks[0].last)) return {};
    by_axis<std::vector<line_run>> runs;
    // Along the axis on which the blocks follow each other, each gives a run; on the other axis
    // the first speaks for all. Rows 0 to 2 of columns 1 to 2 and of column 5 give one run of 3
    // rows and runs of 2 and 1 columns, so a copy of 3 by 3.
    for (const grid_axis axis : grid_axes)
        for (const grid_block block : axis == *along ? blocks : blocks.first(1))
            runs[axis].push_back({block.first[axis], block.count(axis)});
    const auto gather = [&](prop::code code) {
        return grid_gather_block(temp_entry{pock_share(g.stored(code))}, runs.row, runs.column);
    };
    temp_entry cells{gather(prop::values)}, flags{gather(prop::cell_set)};
    grid_put_edit_value(g, cells, blocks, *along);
    // Comes after the typed value has been put in, so that a letter typed there is treated like
    // the others.
    grid_nest_chars(cells);
    return make_pair(cells, flags);
}

void grid_clipboard_put(const slot& pair) {
    temp_entry cells{grid_blank_unset(pair)};
    const bool is_one_cell = gui_count_of(cells.value) == 1;
    // The formats are made before the texts of several lines are joined, so only the plain text is
    // rendered again from the joined cells.
    clipboard_contents contents = sv_render_formats(cells);
    if (cells->is_nested()) { // texts of several lines are one cell for other programs too
        replace_items(cells, [&](word i) {
            const held cell = cells->items()[i];
            return has_lines(cell) ? pock_from_u32str(text_array_to_wide(cell)) : held{};
        });
        contents.text = sv_render_text(cells);
    }
    // The line end that closes a table row would otherwise be pasted along with a lone value.
    if (is_one_cell && contents.text && contents.text->ends_with(U'\n')) contents.text->pop_back();
    os_set_clipboard(contents);
}

held grid_clipboard_pair(const grid_state& g, grid_block target) {
    temp_entry cells, flags;
    // Text that is present decides the matter: if reading it fails, the cells stay empty and the
    // caller gets no pair, without a try at the other formats.
    if (const std::optional<std::u32string> text = sv_clipboard_bare_text(); text && !text->empty())
        err_guard([&] { cells.set(cells_from_text(g, target, *text)); });
    else
        sv_clipboard_read_guarded(cells);
    if (cells.empty() || gui_rank_of(cells.value) > 2) return {};
    // A character array or a scalar is the value of one cell, not a block of cells.
    if (cells->is_character() || !cells->is_array()) cells.set(grid_enclosed(cells.give()));
    pock_new_like(flags, element_type::boolean, cells);
    // Empty items come back as unset, which matches the blanks that copying writes for unset
    // cells.
    for (word i = 0, count = cells->item_count(); i < count; ++i)
        set_bit_at(flags->data(), i, !cells->is_nested() || !gui_is_empty(cells->items()[i]));
    return make_pair(cells, flags);
}

// Checks nothing and notes nothing for undo. Callers must have tested the pair and the block, and
// pushed the cells first if the change is to be undone.
void grid_paste_rect(grid_state& g, grid_block block, const slot& pair) {
    grid_assign_items(g, prop::values, block, pock_item_at(pair, cell_values));
    grid_assign_items(g, prop::cell_set, block, pock_item_at(pair, cell_flags));
    grid_cells_changed(g, block);
}

void grid_cut_selection(grid_state& g, std::span<const grid_block> blocks) {
    if (blocks.empty() || !g.has(blocks[0].last)) return;
    // One note covers all the blocks, taken before the first is cleared, so a single undo step
    // brings them back together.
    grid_undo_push_cells(g, gui_event::grid_cut, blocks);
    for (const grid_block block : blocks) grid_clear_rect(g, block);
    grid_notify_parent(g);
}

int grid_paste_value(grid_state& g, grid_block target, const slot& pair, bool undoable,
                     std::optional<grid_block> moved_from) {
    int error = pair_fault(pair.value);
    if (error == 0) {
        const grid_cell data = grid_shape_of(pair->items()[cell_values]);
        // A lone cell is only the corner: data of 2 by 3 dropped on row 4, column 2 takes rows 4
        // to 5 and columns 2 to 4. The fit is tested after this, so data that would run over the
        // edge is refused.
        if (target.is_one_cell()) target = grid_block::at(target.first, data);
        if (!grid_paste_fits(g, target, data)) error = err::length;
    }
    if (error == 0)
        error = err_guard([&] {
            const grid_block changed[] = {target, moved_from.value_or(target)};
            if (undoable) grid_undo_push_cells(g, gui_event::grid_paste, std::span(changed, moved_from ? 2 : 1));
            // The source is cleared before the data goes in. Where a block is moved onto part of
            // itself, the other order would wipe cells just pasted.
            if (moved_from) grid_clear_rect(g, *moved_from);
            grid_paste_rect(g, target, pair);
            grid_set_selection(g, target);
            grid_notify_parent(g);
        });
    if (error != 0) raise_paste_error(g, target, pair, error);
    return error;
}

bool grid_copy_command(grid_state& g, gui_event::number copy_or_cut) {
    // Text marked inside the input goes first, as long as no cells are selected, and the key is
    // left to the input.
    if (!grid_has_selection(g) && has_text_selected(g)) return false;
    select_current_unless_more(g);
    const temp_entry pair{grid_copy_data(g, grid_selection_list(g))};
    // An empty pair means that the selected blocks don't make one block, which is told as an error
    // event.
    raise_with(g, pair ? copy_or_cut : gui_event::grid_copy_error, pair);
    return true;
}

void grid_delete_command(grid_state& g) { raise_with(g, gui_event::grid_delete, {}); }

bool grid_paste_command(grid_state& g) {
    if (grid_input_mode(g) == gui_input_mode::in_cell && g.input) return false;
    // Asked before the current cell gets selected, so a paste that finds no data leaves the
    // selection alone.
    const bool has_target = grid_has_selection(g);
    const temp_entry pair{
        grid_clipboard_pair(g, has_target ? grid_selection_list(g)[0] : grid_block{g.current, g.current})};
    if (pair.empty()) return false;
    select_current_unless_more(g);
    // Nothing can be pasted into several blocks. GridPaste tells no error, so it ignores the number.
    raise_with(g, g.selection.size() > 1 ? gui_event::grid_paste_error : gui_event::grid_paste, pair, {err::length});
    return true;
}

// Moves nothing itself: the event carries the source's corner and size, the cell dropped on, the
// shift state and a copy of the data.
void grid_drop_block(grid_state& g, grid_block from, grid_cell to, shift_state shift) {
    const temp_entry pair{grid_copy_data(g, {&from, 1})};
    grid_raise(
        g, gui_event::grid_drop_sel,
        {from.first.row, from.first.column, from.size().row, from.size().column, to.row, to.column, shift.number()},
        &pair);
}

} // namespace zalvor
