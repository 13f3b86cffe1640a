// Painting a Grid: the cells that the invalid area touches, their lines, the selection, and what is being dragged.
#include "codes/err.h"
#include "gui/classes/codes/grid_codes.h"
#include "gui/classes/codes/shape_codes.h"
#include "gui/classes/codes/view_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/controls/button_faces.h"
#include "gui/grid/view/grid_view.h"
#include "gui/pickers/picker_classes.h"
#include "gui/properties/style_words.h"
#include "gui/properties/values/colour_values.h"
#include "memory/values/items.h"
#include "parts/dates/field_locale.h"
#include "parts/pickers/colour_button.h"
#include "parts/strips/arrow_buttons.h"
#include "platform/windows/window.h"
#include "runtime/settings/settings.h"

namespace zalvor {

namespace {

// Draws a grid from the bottom up: the ground, the cells in layers, the titles, and then the marks
// that go over finished pixels. grid_paint asks once for the visible lines and hands them down, so
// that cells, shapes and lines share one layout. A cell_painter walks the cells twice, first for
// their grounds and later for their contents, with shapes and grid lines between. A selection
// shows either as a tint mixed into the grounds or as inverted cells. Frames and the drag line are
// inverted, so they must come after what they cross.
constexpr int side_margin = 4, top_margin = 1;
constexpr int usual_alpha = 128, usual_idle_alpha = 64, usual_frame_width = 3;
constexpr colour usual_line_colour = colour::hex(0xD0D0D0), usual_selection_colour = colour::hex(0x99C2F0);

// The setting is read at the first call and kept, so a later change has no effect until the
// program starts again.
bool grid_invert_selection() {
    static const bool inverts = cfg_get_int("GridInvertSelection", 0);
    return inverts;
}

// With focus the first item of the property counts, without it the second, and that one only if
// the selection is to show always. 0 means that nothing shows: grid_selected_colour then returns
// the ground unchanged and grid_paint_selection leaves out the frame.
int selection_alpha(const grid_state& g) {
    if (grid_has_focus(g)) return g.stored_int(prop::selection_color_alpha, 0, usual_alpha);
    const bool shows = win_style_flag(g.settings(), prop::always_show_selection);
    return shows ? g.stored_int(prop::selection_color_alpha, 1, usual_idle_alpha) : 0;
}

bool grid_in_selection(const grid_state& g, grid_cell cell) {
    return grid_has_selection(g) &&
           std::ranges::any_of(g.selection, [=](const grid_block& block) { return block.contains(cell); });
}

// Taking the inside out of a region yields the sides as separate rects. Four overlapping strips
// would invert each corner twice and so leave it as it was.
void each_side(rect box, int width, const std::function<void(rect)>& paint) {
    region frame(box);
    frame.remove(box.shrunk(width));
    for (const rect side : frame.rects()) paint(side);
}

// Locked lines may stand apart from the others that are selected.
std::vector<rect> visible_parts(const grid_state& g, grid_block block) {
    by_axis<std::vector<std::pair<int, int>>> runs; // of lines that lie side by side, in pixels
    for (const grid_axis axis : grid_axes)
        for (const shown_line shown : grid_visible_lines(g, axis)) {
            if (!block.covers(axis, shown.line)) continue;
            // A line that doesn't start where the last run ends opens a new run. Selected lines at
            // 0 to 20, 20 to 45 and 60 to 80 give the runs 0 to 45 and 60 to 80.
            if (runs[axis].empty() || runs[axis].back().second != shown.start)
                runs[axis].emplace_back(shown.start, shown.start);
            runs[axis].back().second = shown.end();
        }
    std::vector<rect> parts;
    // Each run of rows crosses each run of columns, so two of both make four parts, each with a
    // frame of its own.
    for (const auto& [top, bottom] : runs.row)
        for (const auto& [left, right] : runs.column) parts.push_back({left, top, right, bottom});
    return parts;
}

class cell_painter {
  public:
    cell_painter(grid_state& g, canvas& on) : g(g), on(on) {}

    // When selections are inverted the ground stays plain here, as paint_contents inverts the
    // whole cell later; doing both would mark it twice.
    void grid_cell_background(grid_cell cell, rect place) {
        const colour ground = styles.of(cell).ground;
        on.fill(place,
                grid_in_selection(g, cell) && !grid_invert_selection() ? grid_selected_colour(g, ground) : ground);
    }

    void paint_contents(grid_cell cell, rect place) {
        if (cell == g.current && gui_is(g.input, gui_class::button)) return; // the cell would show through it
        const cell_style& style = styles.of(cell);
        // Text is left out only if the cell shows its input and paint_control has already said
        // all, as a check box or a track bar does.
        const bool has_text = !style.shows_input || !grid_cellset_item(g, cell) ||
                              paint_control(cell, style, grid_control_rect(g, place));
        if (has_text) grid_paint_cell_text(cell, style, place.shrunk(button_room(style)));
        // This comes last, so that the control and the text are inverted along with the ground.
        if (grid_invert_selection() && grid_in_selection(g, cell)) on.invert(place);
    }

  private:
    grid_state& g;
    canvas& on;
    // Lives as long as the painter, so both walks over the cells draw on the same styles.
    style_cache styles{g};

    // The width is 0 for a cell that doesn't show its input or whose input has no button.
    // button_room then takes nothing from the text, and paint_control gets an empty button.
    static int button_width(const cell_style& style) {
        using enum gui_class;
        const auto is = [&](gui_class of) { return gui_is(style.input, of); };
        const bool has_button = style.shows_input && (is(combo) || is(combo_ex) || is(spinner) || is(date_time_picker));
        return has_button ? os_metric(metric::scroll_bar_width) : 0;
    }

    static margins button_room(const cell_style& style) {
        // The kind is tested first, so the record is only looked up when there is a spinner.
        const bool at_left = gui_is(style.input, gui_class::spinner) &&
                             pock_object_record(style.input).settings.align == gui_align::left;
        return at_left ? margins{.left = button_width(style)} : margins{.right = button_width(style)};
    }

    // The look of its input object. False: that says all.
    bool paint_control(grid_cell cell, const cell_style& style, rect place) {
        const gui_settings& of = pock_object_record(style.input).settings;
        const look_state state{
            .disabled = !of.active, .checked = grid_cell_is_checked(g, cell), .hot = g.hovered == cell};
        const int left = button_room(style).left ? place.left : place.right - button_width(style);
        // With a button 17 wide, a place from 100 to 200 has it at 183 to 200, or at 100 to 117 if
        // it stands at the left. The intersection cuts it off where the cell is narrower than the
        // button.
        const rect button = place & rect{left, place.top, left + button_width(style), place.bottom};
        switch (of.class_code) {
        case gui_class::button: return paint_button(cell, style, place, state);
        case gui_class::track_bar: ctl_draw_cell_trackbar(cell, of, place); return false;
        case gui_class::color_button: paint_colour(cell, of, place, state); return false;
        case gui_class::spinner: ctl_draw_cell_spinner(button, state); return true;
        case gui_class::date_time_picker:
            // A date control without arrows goes on to the default case and gets the button of a
            // combo.
            if (ctl_datetime_has_arrows(style.input)) {
                ctl_draw_cell_spinner(button, state);
                return true;
            }
            [[fallthrough]];
        default:
            // Inputs without a button end up here too; theirs is empty, so just their text is
            // painted.
            if (!button.empty())
                on.draw_part(look_part::combo_button, button, {.disabled = state.disabled, .hot = state.hot});
            return true;
        }
    }

    void ctl_draw_cell_spinner(rect both, look_state state) {
        if (!both.empty()) arrow_buttons().draw(on, arrow_buttons::up_and_down(both), state.disabled);
    }

    bool paint_button(grid_cell cell, const cell_style& style, rect place, look_state state) {
        const bool is_push = pock_object_record(style.input).settings.style_code == gui_style::push;
        // A push button is labelled with the text of the cell. Other buttons keep the caption of
        // the input control, and the cell only tells whether they are checked.
        const std::u32string caption =
            is_push ? grid_cell_text(g, cell, style).text : os_text(gui_object_hwnd(style.input));
        // A push button is never drawn as checked, whatever the cell holds.
        state.checked &= !is_push;
        ctl_draw_cell_button(on, place, style.input, state, caption, {style.face, style.ink});
        return false;
    }

    void ctl_draw_cell_trackbar(grid_cell cell, const gui_settings& of, rect place) {
        constexpr int thumb_width = 10, groove = 2;
        const temp_entry value{grid_cell_value(g, cell)};
        // At least 1, so that equal limits don't lead to a division by zero. The conversion to
        // double comes before the subtraction, which thus can't overflow an int.
        const double span = std::max(1.0, double(of.range) - of.limit_min);
        // A value outside the limits puts the thumb at the nearer end, and a missing one counts as
        // the lower limit.
        const double part = std::clamp((pock_item_float(value.get(), 0, of.limit_min) - of.limit_min) / span, 0.0, 1.0);
        const rect track = place.shrunk(groove);
        // The thumb's own width is taken off its way, so that it ends within the track. With
        // limits 0 and 100, a value of 25 and a track 110 wide, it starts 25 pixels from the left.
        const int middle = track.centre().y, left = track.left + int(part * (track.width() - thumb_width));
        on.draw_part(look_part::sunken_frame, {track.left, middle - groove, track.right, middle + groove});
        on.draw_part(look_part::push_button, {left, track.top, left + thumb_width, track.bottom});
    }

    void paint_colour(grid_cell cell, const gui_settings& of, rect place, look_state state) {
        colour_spec given;
        // A value that can't be read as a colour must not stop the painting; `given` then keeps
        // its initial state.
        err_guard([&] { given = gui_parse_colour(temp_entry{grid_cell_value(g, cell)}); });
        ctl_colour_button_draw(on, place, gui_colour_of_spec(given).value_or(colours::black),
                               {.disabled = state.disabled, .hot = state.hot},
                               win_style_flag(of, prop::show_drop_down));
    }

    // Shifts the room so that the align characters of a column stand below each other. If the
    // widest part before the character takes 30 pixels and this text has 12, a text aligned to the
    // start moves by 18. The shift never exceeds the spare width, so the text isn't pushed out of
    // its cell.
    void line_up(int column, const font& face, std::u32string_view text, alignment across, rect& room) {
        const aligned_widths own = grid_aligned_widths(g, face, text);
        const int width = own.before + own.after, spare = std::max(0, room.width() - width);
        // Centred text has no edge to shift from. Returning here also saves measuring the column.
        if (width == 0 || across == alignment::centre) return;
        const aligned_widths most = grid_column_align_offset(g, column);
        if (across == alignment::start) room.left += std::clamp(most.before - own.before, 0, spare);
        if (across == alignment::end) room.right -= std::clamp(most.after - own.after, 0, spare);
    }

    void grid_paint_cell_text(grid_cell cell, const cell_style& style, rect place) {
        auto [text, is_numeric] = grid_cell_text(g, cell, style);
        // A row hardly higher than its font gives up the top margin, so that the letters aren't
        // cut.
        const bool is_low = place.height() <= style.face->metrics().height + top_margin;
        rect room = place.shrunk({side_margin, is_low ? 0 : top_margin, side_margin, 0});
        if (text.empty() || room.empty()) return;
        const bool one_line = text.find(U'\n') == text.npos;
        text_layout layout{grid_cell_alignment(style, is_numeric), one_line ? alignment::centre : alignment::start};
        const char32_t overflow = g.settings().overflow_char;
        // A number cut short would read as another number, so it is masked if there is an overflow
        // character. Other text gets an ellipsis.
        if (one_line && (!is_numeric || overflow) && style.face->width(text) > room.width()) {
            // The decimal point stays: with # as the overflow character, 123.45 becomes ###.##.
            if (is_numeric) std::ranges::replace_if(text, [](char32_t c) { return c != ctl_locale().point; }, overflow);
            layout.across = alignment::start;
            layout.one_line = layout.ellipsis = !is_numeric;
        } else if (g.settings().align_char && one_line) {
            line_up(cell.column, style.face, text, layout.across, room);
        }
        on.text(room, text, {style.face, style.ink}, layout);
    }
};

// Rows come second, so their lines run through where both cross. Both lists must hold at least one
// line, as front and back are used unchecked; grid_paint sees to that.
void grid_paint_lines(const grid_state& g, canvas& on, const by_axis<shown_lines>& shown) {
    for (const grid_axis axis : {grid_axis::columns, grid_axis::rows}) {
        const shown_lines& crossed = shown[grid_other(axis)];
        for (const shown_line line : shown[axis]) {
            const rect upright{line.end() - grid_line_width(g, axis, line.line), crossed.front().start, line.end(),
                               crossed.back().end()};
            on.fill(axis == grid_axis::columns ? upright : upright.transposed(), grid_line_colour(g, axis, line.line));
        }
    }
}

void grid_paint_cells(grid_state& g, canvas& on, const region& area, const by_axis<shown_lines>& shown) {
    enum layer { below_lines, below_texts, on_top }; // as the shapes' OnTop numbers them
    cell_painter painter(g, on);
    // Cells without extent and those that the invalid area misses are skipped in both walks alike.
    const auto grid_walk_cells = [&](void (cell_painter::*paint)(grid_cell, rect)) {
        for (const shown_line row : shown.row)
            for (const shown_line column : shown.column)
                if (const rect place = grid_rect_of(g, row, column); !place.empty() && area.touches(place))
                    (painter.*paint)({row.line, column.line}, place);
    };
    const rect cells{shown.column.front().start, shown.row.front().start, shown.column.back().end(),
                     shown.row.back().end()};
    // All grounds must be down before the first shape, since a shape may span cells and the ground
    // of a later one would wipe out part of it.
    grid_walk_cells(&cell_painter::grid_cell_background);
    grid_paint_graphics(g, on, cells, below_lines);
    grid_paint_lines(g, on, shown);
    grid_paint_graphics(g, on, cells, below_texts);
    grid_walk_cells(&cell_painter::paint_contents);
    grid_paint_graphics(g, on, cells, on_top);
}

void grid_paint_selection(const grid_state& g, canvas& on) {
    const auto invert = [&](rect side) { on.invert(side); };
    // Only a single block gets a frame; several blocks are told by their tint alone.
    if (g.selection.size() == 1 && grid_has_selection(g) && selection_alpha(g) > 0 && !grid_invert_selection())
        for (const rect part : visible_parts(g, g.selection[0]))
            each_side(part, g.stored_int(prop::selection_border_width, 0, usual_frame_width), invert);
    // While the outline still equals the selected block it isn't drawn, because inverting the same
    // pixels again would take the frame away.
    if (g.drag.of == grid_drag::block && g.drag.outline != g.selection[0])
        each_side(grid_block_rect(g, g.drag.outline), usual_frame_width, invert);
    // There is no place if the current cell is out of view. The outline lies one pixel outside the
    // cell, so at the left and the top it falls on the lines of its neighbours.
    const std::optional<rect> current = grid_visible_rect(g, g.current);
    const bool has_focus = grid_has_focus(g);
    if (current && (has_focus || win_style_flag(g.settings(), prop::always_show_border)))
        on.outline(current->grown(1),
                   os_system_colour(has_focus ? system_colour::window_text : system_colour::button_shadow));
}

// The line stands where the border would be after the drag: a grip at 40 and a size of 60 put it
// at 99 to 100, like the grid line of that column. It runs through the whole client area, titles
// included.
void grid_draw_drag_line(const grid_state& g, canvas& on) {
    const int at = g.drag.grip + g.drag.size;
    const rect upright{at - 1, 0, at, grid_along(grid_other(g.drag.axis), os_client_rect(g.window()).size())};
    on.invert(g.drag.axis == grid_axis::columns ? upright : upright.transposed());
}

} // namespace

// The colour for the line's type goes first, then the first item of the property, then the grid's
// own foreground colour, and last the usual grey.
colour grid_line_colour(const grid_state& g, grid_axis axis, int line) {
    const colour usual = gui_colour_of_spec(g.settings().fcol).value_or(usual_line_colour);
    return grid_colour_item(g, prop::grid_line_f_col, grid_line_type(g, axis, line),
                            grid_colour_item(g, prop::grid_line_f_col, 0, usual));
}

colour grid_selected_colour(const grid_state& g, colour ground) {
    const temp_entry given{pock_share(g.stored(prop::selection_color))};
    const colour tint =
        gui_colour_of_spec(given ? gui_parse_colour(given) : colour_spec{}).value_or(usual_selection_colour);
    const int alpha = selection_alpha(g);
    // A channel of 153 at alpha 128 over 255 gives (153 * 128 + 255 * 127) / 255 = 203. Alpha 0
    // leaves the ground and 255 the pure tint.
    const auto blend = [=](int over, int under) { return (over * alpha + under * (UINT8_MAX - alpha)) / UINT8_MAX; };
    return colour::rgb(blend(tint.red, ground.red), blend(tint.green, ground.green), blend(tint.blue, ground.blue));
}

void grid_paint(grid_state& g, canvas& on, const region& area) {
    const by_axis<shown_lines> shown = grid_visible_cells(g);
    const colour first_ground = grid_colour_item(g, prop::shape_b_col, 0, os_system_colour(system_colour::window));
    // This also colours what lies beyond the last row and column, where no cell paints.
    on.fill(area.bounds(), gui_colour_of_spec(g.settings().bcol).value_or(first_ground));
    if (!shown.row.empty() && !shown.column.empty()) grid_paint_cells(g, on, area, shown);
    grid_paint_titles(g, on, area);
    // After the titles, since the outline of a cell next to them reaches one pixel beyond it.
    grid_paint_selection(g, on);
    grid_paint_comment_marks(g, on);
    if (g.drag.of == grid_drag::border) grid_draw_drag_line(g, on);
}

} // namespace zalvor
