/*
 * Lays out, paints and serves the palette as one palette_pane, which pal_popup makes and puts into
 * the procedure of a drop-down pane. Mouse moves and arrow keys only shift the mark, through
 * pal_select; a left press on a cell, Space or Enter then choose what is marked. A choice destroys
 * the window first and calls `chosen` afterwards. The button for other colours leads to a dialog,
 * which either gives the choice or brings up a new palette.
 */
#include "parts/pickers/colour_palette.h"

#include "parts/event_pump.h"
#include "parts/pickers/drop_down_pane.h"
#include "parts/scaling.h"
#include "platform/windows/look.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

constexpr std::u32string_view other_caption = U"&Other...";
constexpr text_layout caption_layout{.across = alignment::centre, .down = alignment::centre, .mnemonics = true};

class palette_pane {
  public:
    // If the first colour isn't among the cells, `current` becomes count(): no cell is marked, and
    // current_colour falls back to `first`. Of equal cells the first is marked.
    palette_pane(window_id control, const colour_palette& palette, colour first, std::function<void(colour)> chosen)
        : control(control), palette(palette), first(first), chosen(std::move(chosen)),
          current(int(std::ranges::find(palette.cells, first) - palette.cells.begin())) {}

    extent size() const { return (rect::of(cells_size()) | other_button().grown({0, 0, gap, gap})).size(); }

    reply serve(message& m) {
        window = m.to;
        return m.handle(
            [&](msg::paint& paint) { pal_paint(paint.on); }, [&](msg::mouse_move& move) { pal_hit_select(move.at); },
            [&](msg::mouse_down& press) { press_mouse(press); }, [&](msg::key_down& press) { press_key(press); });
    }

  private:
    const int cell = win_dpi_scale_always(16), gap = win_dpi_scale_always(3);
    const window_id control;
    const colour_palette palette;
    const colour first;
    const std::function<void(colour)> chosen;
    window_id window = window_id::none;
    int current; // beyond the cells: none
    bool other_is_hot = false;

    int count() const { return int(palette.cells.size()); }

    // The rows are rounded up, so 17 cells in 4 columns take 5 rows. With a cell of 16 and a gap
    // of 3, 16 cells in 4 columns take 19 * 4 + 3 = 79 each way. The number of columns must not be
    // zero.
    extent cells_size() const {
        const int rows = (count() + palette.columns - 1) / palette.columns;
        return {(cell + gap) * palette.columns + gap, (cell + gap) * rows + gap};
    }

    // Cells are counted along the rows: with 4 columns, index 5 is in column 1 of row 1, at 22, 22
    // if a cell is 16 and a gap 3.
    rect pal_cell_rect(int index) const {
        return rect::at(
            {(cell + gap) * (index % palette.columns) + gap, (cell + gap) * (index / palette.columns) + gap},
            {cell, cell});
    }

    rect other_button() const {
        // Without the button this is an empty place outside the pane, so that no hit test finds
        // it.
        if (!palette.offers_other) return rect::at({-gap, -gap}, {});
        const extent caption = os_text_style(control).face->measure(other_caption, caption_layout);
        const int padding = 2 * gap;
        return rect::at(
            {gap, cells_size().height + padding},
            {std::max(cells_size().width - padding, caption.width + 2 * padding), caption.height + padding});
    }

    void pal_paint(canvas& on) const {
        const colour frame = os_system_colour(system_colour::button_shadow),
                     mark = os_system_colour(system_colour::highlight);
        for (int index = 0; index < count(); ++index) {
            // The mark is drawn first and reaches one pixel less than the gap around the cell, so
            // it stays clear of the neighbours. The cell then covers its middle.
            if (index == current) on.rectangle(pal_cell_rect(index).grown(gap - 1), {mark}, {mark});
            on.rectangle(pal_cell_rect(index), {index == current ? colours::white : frame}, {palette.cells[index]});
        }
        if (!palette.offers_other) return;
        const int rule = cells_size().height + gap - 1;
        on.line({gap, rule}, {size().width - gap, rule}, {frame});
        on.draw_part(look_part::push_button, other_button(), {.hot = other_is_hot});
        on.text(other_button(), other_caption, os_text_style(window), caption_layout);
    }

    // An index outside the cells changes nothing. That is what stops the arrow keys at the ends:
    // Up from cell 2 of 4 columns asks for -2, and the mark stays.
    bool pal_select(int index) {
        if (index < 0 || index >= count()) return false;
        if (std::exchange(current, index) != index) os_invalidate(window);
        return true;
    }

    bool pal_hit_select(point at) {
        if (std::exchange(other_is_hot, other_button().contains(at)) != other_is_hot) os_invalidate(window);
        // The gap right of the last column counts as that column. With cells of 16 and gaps of 3,
        // x = 78 gives 78 / 19 = 4, which without the minimum would be the first cell of the next
        // row. The gap below the last row gives an index beyond the cells, which pal_select
        // refuses.
        const int column = std::min(at.x / (cell + gap), palette.columns - 1);
        return rect::of(cells_size()).contains(at) && pal_select(at.y / (cell + gap) * palette.columns + column);
    }

    colour current_colour() const { return current < count() ? palette.cells[current] : first; }

    // The pane is closed before the call, so `chosen` may open another one or destroy the control.
    void choose_current() {
        os_destroy_window(window);
        chosen(current_colour());
    }

    // The palette would lie over the dialog; it comes back if that is cancelled.
    void pal_choose_other() {
        // The key O gets here even if the palette shows no such button, hence the first test.
        if (!palette.offers_other || os_display() != display::desktop) return;
        os_destroy_window(window);
        const dialog<colour> box = os_colour_box(os_top_level(control), current_colour(), palette.custom);
        // Events go on being handled while the dialog is open, so the control can vanish; then
        // nobody is told of a choice.
        evt_pump_until([&] { return box->ended || !os_is_window(control); });
        if (!os_is_window(control)) return;
        // After a cancel the new palette starts from `first` again, not from the cell that was
        // marked last.
        box->choice ? chosen(*box->choice) : pal_popup(control, palette, first, chosen);
    }

    void press_mouse(const msg::mouse_down& press) {
        if (press.which != button::left) return;
        // The hit test also brings other_is_hot up to date, so the next line holds even if no
        // mouse move came before the press.
        if (pal_hit_select(press.at)) return choose_current();
        if (other_is_hot) pal_choose_other();
    }

    // When no cell is marked, an arrow key in either direction marks the first one.
    void move_by(int cells) { pal_select(current < count() ? current + cells : 0); }

    void press_key(const msg::key_down& press) {
        // Shift turns the arrow keys round.
        const int way = press.shift.shift ? -1 : 1;
        if (press.code == key_of('O')) return pal_choose_other();
        switch (press.code) {
        case key::left: return move_by(-way);
        case key::right: return move_by(way);
        case key::up: return press.shift.alt ? choose_current() : move_by(-way * palette.columns);
        case key::down: return move_by(way * palette.columns);
        case key::space:
        case key::enter: return choose_current();
        default: return;
        }
    }
};

} // namespace

std::vector<colour> colour_palette::usual_colours() {
    std::vector<colour> all;
    for (const std::uint32_t rrggbb : {0x000000, 0xFFFFFF, 0xFF0000, 0x00FF00, 0x0000FF, 0xFFFF00, 0x00FFFF, 0xFF00FF,
                                       0xC0C0C0, 0xC00000, 0x00C000, 0x0000C0, 0xC0C000, 0x00C0C0, 0xC000C0, 0x808080})
        all.push_back(colour::hex(rrggbb));
    return all;
}

// Each call makes a new list, so palettes made separately have their own, while copies of one
// palette share it.
shared_colours colour_palette::unset_custom_colours() {
    constexpr std::size_t count = 16;
    return std::make_shared<std::vector<colour>>(count, colours::black);
}

void pal_popup(window_id control, const colour_palette& palette, colour current, std::function<void(colour)> chosen) {
    const auto pane = std::make_shared<palette_pane>(control, palette, current, std::move(chosen));
    // The procedure's copy of the pointer keeps the object alive during a message that destroys
    // the window. choose_current and pal_choose_other still use its members after that.
    ctl_open_drop_down(control, pane->size(), alignment::start,
                       [pane](message& m) { return std::shared_ptr(pane)->serve(m); });
}

} // namespace zalvor
