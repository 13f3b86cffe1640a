/*
 * Shows at most one tip at a time, in a pop-up window whose handle is the state shared by these
 * functions. Showing one removes the old one, measures the text, finds a place on the screen near
 * the item, and creates a window that paints from its own copies.
 */
#include "ide/language_bar/bar_tip.h"

#include "ide/panes/pane_fonts.h"
#include "parts/scaling.h"
#include "platform/windows/look.h"
#include "platform/windows/screen.h"

namespace zalvor {

namespace {

window_id tip = window_id::none;

struct tip_layout {
    int margin = win_dpi_scale_always(8), width = win_dpi_scale_always(600);
    text_layout lines;
    font heading = swin_fonts().bold, text = swin_fonts().regular;

    extent size_of(const bar_tip_text& shown) const {
        const extent top = heading->measure(shown.heading, lines, width),
                     rest = text->measure(shown.text, lines, width);
        // Three margins of height: above the heading, between the two texts, and below.
        return {std::max(top.width, rest.width) + 2 * margin, top.height + rest.height + 3 * margin};
    }
    void paint(canvas& on, const bar_tip_text& shown, extent size) const {
        on.fill(rect::of(size), os_system_colour(system_colour::tip));
        const colour ink = os_system_colour(system_colour::tip_text);
        rect room = rect::of(size).shrunk(margin);
        on.text(room, shown.heading, {heading, ink}, lines);
        room.top += heading->measure(shown.heading, lines, width).height + margin;
        on.text(room, shown.text, {text, ink}, lines);
    }
};

} // namespace

// The handle is cleared before the window is destroyed, so whoever asks meanwhile learns that no
// tip shows. Without a tip, none is passed on.
void sess_langbar_hide_tip() { os_destroy_window(std::exchange(tip, window_id::none)); }

bool sess_langbar_tip_shows() { return tip != window_id::none; }

void sess_langbar_show_tip(window_id bar, const rect& item, const bar_tip_text& shown) {
    sess_langbar_hide_tip();
    const tip_layout layout{.lines = {.wrap = shown.wraps}};
    const extent size = layout.size_of(shown);
    const point below = os_to_screen(bar, {item.left, item.bottom + layout.margin});
    const rect screen = os_screen_nearest(below).work_area;
    // For a tip wider than the screen the upper bound would fall below the lower one, which clamp
    // doesn't allow; the inner max prevents that, and the tip then starts at the left edge.
    const int left = std::clamp(below.x, screen.left, std::max(screen.left, screen.right - size.width));
    const int above = os_to_screen(bar, item.corner()).y - layout.margin - size.height;
    // If it doesn't fit below the item it goes above, but not higher than the top of the work
    // area.
    const int top = below.y + size.height > screen.bottom ? std::max(screen.top, above) : below.y;
    // The procedure captures by value, because it paints long after this function and its
    // arguments are gone.
    tip = os_create_window(
        {.kind = window_kind::plain,
         .parent = os_top_level(bar),
         .place = rect::at({left, top}, size),
         .style = {.edge = border::line, .pop_up = true},
         .top_level = true},
        [=](message& m) { return m.handle([&](msg::paint& it) { layout.paint(it.on, shown, size); }); });
    os_show_window(tip, false);
}

} // namespace zalvor
