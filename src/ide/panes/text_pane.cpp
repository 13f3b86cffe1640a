/*
 * Runs the windows that show text: each keeps a `pane_state` with its source, its mouse handling
 * and the number of cells that fit. `pane_procedure` receives the messages and passes keys,
 * scrolling and drops to the source, which holds text, cursor and selection; painting asks the
 * source for its rows again. `pane_create` must fill the state before it pushes that procedure,
 * which uses source and mouse untested. Changes of fonts and colours reach the open panes through
 * one shared list. The functions at the end convert between cells and pixels, and those that look
 * up a pane's state accept a window that isn't a pane.
 */
#include "ide/panes/text_pane.h"

#include "gui/events/box_waiting.h"
#include "ide/colours/scheme_keys.h"
#include "ide/panes/completion_list.h"
#include "ide/panes/link_marks.h"
#include "ide/panes/pane_fonts.h"
#include "ide/panes/pane_keys.h"
#include "ide/panes/pane_mouse.h"
#include "ide/panes/text_painter.h"
#include "ide/panes/value_tip_window.h"
#include "parts/dialogs/message_boxes.h"
#include "parts/scaling.h"
#include "platform/windows/desktop/clipboard.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/pump.h"
#include "platform/windows/screen.h"
#include "session/keys/function_keys.h"

namespace zalvor {

namespace {

// Timers of one window are told apart by number, and 1 belongs to `pane_mouse::scroll_timer`.
constexpr int selection_timer = 2;
constexpr int rows_per_notch = 3;

struct pane_state {
    std::shared_ptr<pane_source> source;
    // Empty until the window exists, as it needs the window's number. It refers to `*source`, so
    // the source must not be exchanged while it lives.
    std::optional<pane_mouse> mouse;
    cell_count fit = {};
    int wheel = 0; // turned, but not yet by a whole row
};

// Not cleared when that window closes; `pane_with_last_focus` tests it.
window_id last_with_focus = window_id::none;

// Null for a window without such a state.
pane_state* find_pane(window_id window) { return os_find_data<pane_state>(window); }

rect text_area(window_id pane, const pane_source& source) {
    return os_client_rect(pane).shrunk(margins{.left = source.margin()});
}

text_range columns_in(rect area, int left_edge) {
    const int width = swin_fonts().cell.width;
    // Rounded outwards, so that cells partly in the area are painted whole. With cells of 8 pixels
    // and the text at 20, an area from 30 to 50 gives columns 1 to 4, the end not included. An
    // area within the margin gives none.
    return {std::max(0, area.left - left_edge) / width, (std::max(0, area.right - left_edge) + width - 1) / width};
}

void paint_mark(canvas& on, window_id pane, text_place at) {
    const rect cell = pane_cell_rect(pane, at);
    // A thin bar at the left edge of the cell, the gap where the text would go in.
    on.fill(rect::at(cell.corner(), {win_dpi_scale_always(2), cell.height()}),
            os_system_colour(system_colour::highlight));
}

void paint_link(canvas& on, window_id pane, int line) {
    const text_range link = swin_marked_link(pane, line);
    if (link.from == link.to) return;
    const rect first = pane_cell_rect(pane, {line, link.from}), behind = pane_cell_rect(pane, {line, link.to});
    on.line({first.left, first.bottom - 1}, {behind.left, first.bottom - 1},
            {pane_source_of(pane)->colours()[colour_class::link].ink});
}

void paint_box(canvas& on, rect whole_line, line_box box, colour ink) { // open at the far end
    whole_line.right += 1;
    const line_style style = box == line_box::solid ? line_style::solid : line_style::dot;
    on.rectangle(whole_line, {.ink = ink, .style = style}, brush::none());
}

void swin_paint_lines(canvas& on, rect area, window_id pane, pane_state& state) {
    pane_source& source = *state.source;
    const extent cell = swin_fonts().cell;
    const rect text = text_area(pane, source);
    const text_range columns = columns_in(area, text.left);
    const int left = source.left_column();
    const text_selection selection = source.selection();
    // A strip at the bottom too low for a whole row gets no text, even if the area reaches into
    // it.
    const int last_row = std::min(state.fit.rows, (area.bottom + cell.height - 1) / cell.height);
    for (int row = area.top / cell.height; row < last_row; ++row) {
        // Only the columns to be painted are asked for, so the text of `line` begins at
        // `in_text.from`, not at column 0.
        const text_range in_text{left + columns.from, left + columns.to};
        const coloured_line line = source.row(row, in_text);
        const rect whole{text.left, row * cell.height, text.right, (row + 1) * cell.height};
        const int length = in_text.from + int(line.text.size());
        // Counted in columns of the whole line, then shifted to the painted cells below: with
        // `in_text` from 12, columns 13 to 16 become 1 to 4.
        const text_range selected = swin_selected_columns(selection, source.line_at(row), length);
        swin_paint_row(on, line,
                       {.colours = source.colours(),
                        .corner = {text.left + columns.from * cell.width, row * cell.height},
                        .cells = columns.to - columns.from,
                        .selected = {selected.from - in_text.from, selected.to - in_text.from}});
        // After the row, whose ground would cover the line.
        paint_link(on, pane, source.line_at(row));
        if (area.right >= text.right) source.paint_row_end(on, whole, row);
        if (line.box != line_box::none) paint_box(on, whole, line.box, source.colours()[line.rest].ink);
        if (area.left < text.left) source.paint_margin(on, {0, whole.top, text.left, whole.bottom}, row);
    }
    // Last, so that no row is painted over it.
    if (state.mouse->drop_mark()) paint_mark(on, pane, *state.mouse->drop_mark());
}

void set_scroll_bar(window_id pane, direction along, const pane_source& source, int page) {
    range_control* const bar = os_scroll_bar(pane, along);
    if (!bar) return;
    const text_reach reach = source.reach(along);
    // The last position still fills the page: 100 lines on a page of 30 scroll to 70 at most. Text
    // shorter than the page leaves only 0.
    const scroll_range wanted{.least = 0, .most = std::max(0, reach.all - page), .page = std::max(1, page), .step = 1};
    // Painting comes through here each time, so the bar is touched only when something differs.
    if (!(bar->range() == wanted)) bar->set_range(wanted);
    if (bar->position() != reach.first) bar->set_position(reach.first);
}

void update_scroll_bars(window_id pane, const pane_state& state) {
    const window_style style = os_style(pane);
    if (style.vertical_bar) set_scroll_bar(pane, direction::vertical, *state.source, state.fit.rows);
    if (style.horizontal_bar) set_scroll_bar(pane, direction::horizontal, *state.source, state.fit.columns);
}

void fit_text(window_id pane, pane_state& state) {
    const extent cell = swin_fonts().cell;
    const extent room = text_area(pane, *state.source).size();
    // At least one of each, however small the window becomes.
    const cell_count fit{std::max(1, room.height / cell.height), std::max(1, room.width / cell.width)};
    // The new fit is stored before the source hears of it, so `pane_fit` already gives the new
    // size. Bars and caret follow afterwards, from what the source then reports.
    if (!(std::exchange(state.fit, fit) == fit)) state.source->fitted(fit);
    update_scroll_bars(pane, state);
    win_update_caret(pane);
    os_invalidate(pane);
}

void turn_wheel(pane_state& state, const msg::mouse_wheel& wheel) {
    if (wheel.shift.control) return swin_zoom_font(wheel.turned > 0 ? text_size::larger : text_size::smaller);
    // Small turns add up: a third of a notch makes one row, and what is left waits in
    // `state.wheel` for the next message.
    state.wheel += wheel.turned * rows_per_notch;
    const int rows = state.wheel / msg::mouse_wheel::notch;
    state.wheel %= msg::mouse_wheel::notch;
    const direction along = wheel.shift.shift ? direction::horizontal : wheel.along;
    // A positive turn goes back towards the start, hence the minus.
    if (rows) state.source->scroll(along, scroll_action::thumb_set, state.source->reach(along).first - rows);
}

bool types_nothing(const std::vector<key_code>& codes) { // a function key that the user hasn't defined
    // Both limits are excluded; function keys count down from `function_key_0`, so F1 is one below
    // it.
    const bool is_function_key =
        codes.size() == 1 && codes[0] < keycmd::function_key_0 && codes[0] > keycmd::mode_key_0;
    return is_function_key && !ed_pfkey_is_defined(codes[0]);
}

bool asks_for_help(const std::vector<key_code>& codes) { // unless the user has other plans with F1
    constexpr key_code f1 = keycmd::function_key_0 - 1;
    return !codes.empty() && codes[0] == f1 && !ed_pfkey_is_defined(f1);
}

bool change_text_size(const msg::key_down& press) {
    constexpr std::pair<key, text_size> keys[] = {
        {key::equals, text_size::larger},     {key::pad_plus, text_size::larger}, {key::minus, text_size::smaller},
        {key::pad_minus, text_size::smaller}, {key_of('0'), text_size::usual},    {key::pad_0, text_size::usual}};
    const auto found = std::ranges::find(keys, press.code, &std::pair<key, text_size>::first);
    // Shift doesn't matter, so the plus that shares a key with the equals sign works too.
    if (!press.shift.control || press.shift.alt || found == std::end(keys)) return false;
    swin_zoom_font(found->second);
    return true;
}

void stop_offering(window_id pane) { // he may have gone to another place
    // The timer as well, or the list could still open after the cursor has left.
    os_kill_timer(pane, completion_timer);
    sess_acpop_close();
}

// Tells whether the key is used up; if not, the procedure passes the message on. The order decides
// who gets a key first: a drag, the completion list, text size and help, then the source, and the
// window's hotkeys last, except that an undefined function key is offered to them before the
// source.
bool take_key(window_id pane, pane_state& state, const msg::key_down& press) {
    if (state.mouse->is_busy()) { // it belongs to the drag
        if (press.code == key::escape) state.mouse->cancel();
        return true;
    }
    if (sess_acpop_takes_key(pane, press)) return true;
    const std::shared_ptr<pane_source> source = state.source; // a command may close the pane
    const std::vector<key_code> codes = source->codes_of(press);
    // Only when the key means nothing to the source, so a command bound to Ctrl and minus wins
    // over the zoom.
    if (codes.empty() && change_text_size(press)) return true;
    if (asks_for_help(codes)) {
        source->ask_help();
        return true;
    }
    if (types_nothing(codes) && ide_hotkey_preview(press)) return true;
    // From here on `state` may be gone with the pane; only the window's number and the local
    // copies are used.
    for (const key_code code : codes) source->key(code);
    // Characters have positive codes. Backspace is a command, but it changes the word being typed
    // and so counts as typing.
    const bool has_typed = !codes.empty() && (codes.back() > 0 || codes.back() == keycmd::destructive_backspace);
    if (has_typed)
        sess_acpop_refresh(pane);
    else
        codes.empty() ? sess_acpop_close() : stop_offering(pane);
    return !codes.empty() || ide_hotkey_preview(press);
}

void publish_selection(window_id pane, const pane_source& source) {
    // Makes the timer fire once, and drops one still waiting when the text is published at once.
    os_kill_timer(pane, selection_timer);
    // An empty selection leaves the text published earlier, so it can still be pasted after a
    // click.
    if (!source.selection().empty()) os_set_selected_text(source.selected_text());
}

reply pane_procedure(message& m) {
    pane_state& state = os_data<pane_state>(m.to);
    return m.handle(
        [&](msg::paint& it) {
            // Comes first, so that bars, caret and rows below are all taken from the source after
            // it has been told.
            state.source->painting();
            update_scroll_bars(m.to, state);
            win_update_caret(m.to);
            for (const rect& piece : it.area.rects()) swin_paint_lines(it.on, piece, m.to, state);
        },
        [&](msg::sized&) { fit_text(m.to, state); },
        [&](msg::key_down& it) { return take_key(m.to, state, it) ? 0 : m.pass(); },
        [&](msg::mouse_down& it) { stop_offering(m.to), state.mouse->press(it); },
        [&](msg::mouse_move& it) {
            state.mouse->move(it);
            // Asked after the move, which may itself have ended a drag. While one goes on, neither
            // links nor value tips react.
            if (!state.mouse->is_busy()) swin_track_link(m.to, it.at, it.shift), sess_vtip_arm(m.to);
        },
        [&](msg::mouse_left&) { swin_leave_link(m.to); }, [&](msg::mouse_up& it) { state.mouse->release(it); },
        [&](msg::capture_lost&) { state.mouse->cancel(); },
        [&](msg::mouse_wheel& it) {
            turn_wheel(state, it);
            if (state.mouse->is_busy()) os_post(m.to, msg::mouse_move{it.at}); // the wheel saw the old lines
        },
        [&](msg::scrolled& it) { state.source->scroll(it.along, it.action, it.proposed); },
        [&](msg::timer& it) {
            if (it.id == pane_mouse::scroll_timer) state.mouse->scroll_on();
            if (it.id == selection_timer) publish_selection(m.to, *state.source);
            if (it.id == completion_timer) sess_acpop_update(m.to);
            if (it.id == value_tip_timer) sess_vtip_timer(m.to);
        },
        [&](msg::text_over& it) {
            state.mouse->set_drop_mark(it.gone ? std::nullopt : std::optional(state.mouse->place_at(it.at)));
        },
        [&](msg::text_dropped& it) {
            // The click puts the cursor at the drop before the paste, which is given no place of
            // its own.
            state.mouse->set_drop_mark({});
            os_set_focus(m.to);
            state.source->click(state.mouse->place_at(it.at), 1);
            state.source->paste(it.text);
        },
        [&](msg::context_menu& it) { state.source->ask_menu(it.on_screen); },
        [&](msg::focus_gained&) {
            last_with_focus = m.to;
            win_update_caret(m.to);
            state.source->focus_changed(true);
            return m.pass();
        },
        [&](msg::focus_lost&) {
            stop_offering(m.to);
            // Without the focus, Esc would no longer reach the pane to end a drag.
            state.mouse->cancel();
            state.source->focus_changed(false);
            return m.pass();
        });
}

std::vector<window_id>& all_panes() {
    // Never deleted, so the list can still be used while other static objects are destroyed at
    // exit.
    static std::vector<window_id>& panes = *new std::vector<window_id>;
    return panes;
}

void follow_fonts() {
    // Walks a copy, since fitting calls into the sources and a pane made there would change the
    // list. Windows closed meanwhile have no state and are passed over.
    for (const window_id pane : std::vector(all_panes()))
        if (pane_state* const state = find_pane(pane)) {
            os_set_font(pane, swin_fonts().regular);
            fit_text(pane, *state);
        }
}

void take_colours(window_id pane, const pane_source& source) {
    // The window's own colours are those of plain text, so parts that no row covers match it.
    os_set_background(pane, brush{source.colours()[source.plain()].ground});
    os_set_text_colour(pane, source.colours()[source.plain()].ink);
    os_invalidate(pane);
}

void follow_colours() {
    for (const window_id pane : std::vector(all_panes()))
        if (const pane_source* const source = pane_source_of(pane)) take_colours(pane, *source);
}

void enter_pane(window_id pane) {
    // Initialised once, with the first pane, so that each observer is registered a single time.
    static const bool observes = (swin_observe_fonts(follow_fonts), ide_observe_colours(follow_colours), true);
    (void)observes;
    // Closing a pane doesn't take it off the list; the closed ones go when the next is made.
    std::erase_if(all_panes(), [](window_id known) { return !os_is_window(known); });
    all_panes().push_back(pane);
}

} // namespace

window_id pane_create(window_plan plan, std::shared_ptr<pane_source> source) {
    if (!swin_fonts().regular) return window_id::none;
    plan.kind = window_kind::plain;
    plan.style.keeps_picture = plan.style.accepts_text = true;
    // Created hidden and shown at the end, when source, colours, font and size are in place.
    const bool visible = std::exchange(plan.visible, false);
    const window_id pane = os_create_window(plan, {});
    if (pane == window_id::none) return pane;
    pane_state& state = os_data<pane_state>(pane);
    // Source, then mouse, then procedure: the mouse refers to the source, and the procedure needs
    // both.
    state.source = std::move(source);
    state.mouse.emplace(pane, *state.source);
    os_push_procedure(pane, pane_procedure);
    os_set_font(pane, swin_fonts().regular);
    take_colours(pane, *state.source);
    os_set_cursor(pane, {cursor_shape::text});
    enter_pane(pane);
    // Also tells the source for the first time how many cells fit.
    fit_text(pane, state);
    if (visible) os_show_window(pane);
    return pane;
}

pane_source* pane_source_of(window_id window) {
    const pane_state* const state = find_pane(window);
    return state ? state->source.get() : nullptr;
}

window_id pane_with_last_focus() { return os_is_window(last_with_focus) ? last_with_focus : window_id::none; }

window_id pane_box_owner(window_id pane) {
    const window_id active = os_active_window();
    return active == window_id::none ? pane : active;
}

std::optional<box_choice> pane_ask(window_id pane, const message_box_plan& plan) {
    // The owner is looked up when the box is shown, not when it is asked for.
    const auto show = [&](window_id) { return os_message_box(pane_box_owner(pane), dlg_own_plan(plan)); };
    return gui_ask_user(root_object, show);
}

void win_invalidate_lines(window_id pane, int first_row, int last_row) {
    const int height = swin_fonts().cell.height;
    // Both rows are included: with a height of 16, rows 2 to 3 cover y from 32 to 64. The margin
    // is painted again too, as x starts at 0.
    os_invalidate(pane, {0, first_row * height, os_client_rect(pane).right, (last_row + 1) * height});
}

void win_invalidate_from_row(window_id pane, int row) {
    if (const pane_state* const state = find_pane(pane)) {
        update_scroll_bars(pane, *state);
        // One row past the last whole one: with 20 rows, 0 to 19, row 20 is the strip left at the
        // bottom.
        win_invalidate_lines(pane, row, state->fit.rows);
    }
}

void win_update_caret(window_id pane) {
    const pane_state* const state = find_pane(pane);
    if (!state) return;
    rect cell = pane_cell_rect(pane, state->source->cursor());
    // The cell's upper left corner decides. A cursor scrolled out of the text area gets an empty
    // caret, so none is drawn over the margin.
    const bool in_view = text_area(pane, *state->source).contains(cell.corner());
    const int thickness = win_dpi_scale_always(2);
    switch (in_view ? state->source->shape() : caret_shape::none) {
    case caret_shape::none: cell = {}; break;
    case caret_shape::underline: cell.top = cell.bottom - thickness; break;
    case caret_shape::bar: cell.right = cell.left + thickness; break;
    }
    os_set_caret(pane, cell);
}

void pane_selection_changed(window_id pane, bool is_whole) {
    const pane_source* const source = pane_source_of(pane);
    // Set at once, even when the text itself is published only later.
    if (source) pane_holds_selection = !source->selection().empty();
    if (source && is_whole) return publish_selection(pane, *source);
    constexpr double until_it_rests = 0.2;
    // Each further change starts the time again, so a selection that is still growing isn't
    // fetched and published at every step.
    os_set_timer(pane, selection_timer, until_it_rests);
}

cell_count pane_fit(window_id pane) {
    const pane_state* const state = find_pane(pane);
    return state ? state->fit : cell_count{};
}

extent pane_size_for(window_id pane, cell_count cells) {
    const pane_source* const source = pane_source_of(pane);
    if (!source) return {};
    const extent cell = swin_fonts().cell;
    const margins frame = os_frame_widths(pane);
    // The reverse of fitting: 80 columns of 8 pixels, a margin of 20 and a frame of 1 on both
    // sides make 662.
    return {cells.columns * cell.width + source->margin() + frame.left + frame.right,
            cells.rows * cell.height + frame.top + frame.bottom};
}

rect pane_cell_rect(window_id pane, text_place at) {
    const pane_source* const source = pane_source_of(pane);
    if (!source) return {};
    const extent cell = swin_fonts().cell;
    // A place out of view gives a rectangle outside the text: two columns left of the first one
    // shown, at 8 pixels each, starts 16 pixels before it.
    return rect::at(
        {source->margin() + (at.column - source->left_column()) * cell.width, source->row_of(at.line) * cell.height},
        cell);
}

text_place pane_cell_at(window_id pane, point at) {
    const pane_source* const source = pane_source_of(pane);
    if (!source) return {-1, -1};
    const extent cell = swin_fonts().cell;
    const int in_text = at.x - source->margin();
    // The cell that was hit, not the nearest gap as in `pane_mouse::place_at`: 7 pixels into a
    // cell of 8 is still that cell. The margin gives column -1.
    return {source->line_at(std::max(0, at.y) / cell.height),
            in_text < 0 ? -1 : source->left_column() + in_text / cell.width};
}

rect pane_place_beside(window_id pane, text_place at, extent size) {
    const rect cell = pane_cell_rect(pane, at);
    const point below = os_to_screen(pane, {cell.left, cell.bottom});
    const rect screen = os_screen_nearest(below).work_area;
    // Above the cell if there is no room below: with the screen ending at 1000, the cell at 950
    // and 16 high, a size of 100 starts at 834 and ends at 934, just where the cell begins.
    const int y = below.y + size.height > screen.bottom ? below.y - cell.height() - size.height : below.y;
    // The inner `max` keeps the limits of `clamp` in order when the size is wider than the screen;
    // its left edge is then the one in view.
    return rect::at({std::clamp(below.x, screen.left, std::max(screen.left, screen.right - size.width)), y}, size);
}

} // namespace zalvor
