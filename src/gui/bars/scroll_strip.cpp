/*
 * Scrolls the children of a bar by moving them, with strips of arrow buttons that take their room
 * from the bar's frame. For each direction lay_out decides whether the strip shows and how far the
 * children can go; scroll_to clamps an offset to that and moves them. Presses and timer ticks
 * become steps in win_scroll_bar_step. The state of both strips and their buttons is native data
 * of the bar.
 */
#include "gui/bars/scroll_strip.h"

#include "gui/bars/edge_bars.h"
#include "gui/objects/object_tree.h"
#include "gui/places/places.h"
#include "gui/windows/object_look.h"
#include "gui/windows/placement.h"
#include "parts/strips/arrow_buttons.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

constexpr int button_size = 16, buttons_in_strip = 4, strip_length = buttons_in_strip * button_size + 1;
constexpr int steps_in_whole_way = 8;
// This order numbers the buttons: 0 to 3 are horizontal, 4 to 7 vertical. shown_arrows lists them
// so, hidden ones included, and painting and win_scroll_bar_step count on it.
constexpr direction directions[] = {direction::horizontal, direction::vertical};

struct strips {
    struct strip {
        bool shown = false;
        int offset = 0, most = 0; // how far the children have been moved, and can be
    } each[std::size(directions)];
    arrow_buttons buttons;

    strip& operator[](direction along) { return each[int(along)]; }
};

strips& strips_of(object_number bar) { return gui_native<strips>(bar); }
int along_of(direction along, int across, int down) { return along == direction::horizontal ? across : down; }

look_part arrow_sign(direction along, bool back) {
    if (along == direction::horizontal) return back ? look_part::arrow_left : look_part::arrow_right;
    return back ? look_part::arrow_up : look_part::arrow_down;
}

// The horizontal strip lies to the left of the client area, the vertical one below it. One not shown has empty places.
std::vector<arrow_buttons::arrow> shown_arrows(object_number bar) {
    const rect inside = gui_get_rect(bar);
    std::vector<arrow_buttons::arrow> arrows;
    for (const direction along : directions)
        for (int i = 0; i < buttons_in_strip; ++i) {
            const bool flat = along == direction::horizontal, back = i < buttons_in_strip / 2;
            // With a strip of 65, the horizontal buttons start at -65, -49, -33 and -17, which
            // leaves one pixel free beside the client area. In the vertical strip the free pixel
            // comes after the last button.
            const point corner = flat ? point{i * button_size - strip_length, (inside.bottom - button_size) / 2}
                                      : point{(inside.right - button_size) / 2, inside.bottom + i * button_size};
            arrows.push_back(
                {.place = strips_of(bar)[along].shown ? rect::at(corner, {button_size, button_size}) : rect{},
                 .sign = arrow_sign(along, back),
                 .doubled = i == 0 || i == buttons_in_strip - 1});
        }
    return arrows;
}

void win_paint_scroll_strips(object_number bar, canvas& on) {
    const window_id window = gui_object_hwnd(bar);
    const margins frame = os_frame_widths(window);
    const rect inside = gui_get_rect(bar);
    on.save();
    // Moves the origin to the corner of the client area, from which the arrows' places count. The
    // left frame width includes a shown strip, since measure_frame adds it, so -65 still falls
    // within the window.
    on.translate({frame.left, frame.top});
    if (strips_of(bar)[direction::horizontal].shown)
        on.fill({-strip_length, 0, 0, inside.bottom}, gui_object_bg_colour(bar));
    if (strips_of(bar)[direction::vertical].shown)
        on.fill({0, inside.bottom, inside.right, inside.bottom + strip_length}, gui_object_bg_colour(bar));
    int which = 0;
    for (const arrow_buttons::arrow& arrow : shown_arrows(bar)) {
        const look_state state{.disabled = !os_is_enabled(window), .pressed = strips_of(bar).buttons.is_down(which++)};
        if (!arrow.place.empty()) arrow_buttons::draw(on, arrow, state);
    }
    on.restore();
}

void scroll_to(object_number bar, direction along, int wanted) {
    strips::strip& strip = strips_of(bar)[along];
    // The distance is the old offset minus the new one, which is the way the children go: from 0
    // to 30 it is -30, and they move left or up. The offset is stored before they move, so a
    // nested call for the same offset ends at the next line. std::clamp needs a `most` of at least
    // 0, which lay_out sees to.
    const int offset = std::clamp(wanted, 0, strip.most), distance = std::exchange(strip.offset, offset) - offset;
    if (distance == 0) return;
    gui_native<scrolled_children>(bar).by = {strips_of(bar)[direction::horizontal].offset,
                                             strips_of(bar)[direction::vertical].offset};
    const point by = along == direction::horizontal ? point{distance, 0} : point{0, distance};
    for (const object_number child : gui_children(bar))
        if (const rect place = gui_object_pixel_rect(child); !place.empty()) gui_move_object(child, place.moved(by));
    os_send(gui_object_hwnd(bar), msg::children_scrolled{});
}

// The outer buttons go to the ends.
void win_scroll_bar_step(object_number bar, std::optional<int> pressed) {
    if (!pressed) return;
    const direction along = directions[*pressed / buttons_in_strip];
    const strips::strip& strip = strips_of(bar)[along];
    // At least one pixel, so that a short way can still be stepped through. With a `most` of 40,
    // button 5 is vertical (5 / 4 = 1) and the second of its strip (5 % 4 = 1), so it goes back by
    // 5.
    const int line = std::max(1, strip.most / steps_in_whole_way);
    const int steps[buttons_in_strip] = {-strip.most, -line, line, strip.most};
    scroll_to(bar, along, strip.offset + steps[*pressed % buttons_in_strip]);
}

int children_extent(object_number bar, direction along) {
    // Adding the offset gives the extent as if nothing were scrolled: a child that ends at 70
    // under an offset of 30 counts as 100.
    int extent = 0;
    for (const object_number child : gui_children(bar))
        if (const rect place = gui_object_pixel_rect(child); !place.empty())
            extent = std::max(extent, along_of(along, place.right, place.bottom) + strips_of(bar)[along].offset);
    return extent;
}

void lay_out(object_number bar, direction along) {
    const gui_record* const record = pock_object_record_or_null(bar);
    if (!record || record->dying) return;
    const int mode = along_of(along, record->settings.hscroll, record->settings.vscroll);
    if (mode == scrolling::none) return;
    strips::strip& strip = strips_of(bar)[along];
    const rect inside = gui_get_rect(bar);
    const int extent = children_extent(bar, along);
    // The room there would be without a strip, so that showing one doesn't change the answer. An
    // extent of 220 in a room of 200 shows the strip, and `most` becomes 220 + 1 - (200 - 65) =
    // 86. Next time 135 are inside, and the room is 200 again.
    const int room = along_of(along, inside.right, inside.bottom) + (strip.shown ? strip_length : 0);
    const bool was_shown = std::exchange(strip.shown, mode == scrolling::with_bar || extent > room);
    strip.most = strip.shown ? std::max(0, extent + 1 - (room - strip_length)) : 0;
    const bool frame_changes = strip.shown != was_shown;
    // Needed even when the strip stays as it is: if `most` has shrunk, or is 0 because the strip
    // goes, this brings the children back.
    scroll_to(bar, along, strip.offset);
    if (frame_changes) os_frame_changed(gui_object_hwnd(bar));
}

} // namespace

const class_routines scrolling_bar_routines{
    .base = &edge_bar_routines,
    .realised = [](const creation& made) { win_layout_children(made.object); },
    .child_changed = [](object_number bar, gui_class, child_change) { win_layout_children(bar); }};

reply win_scroll_strip_procedure(object_number bar, message& m) {
    arrow_buttons& buttons = strips_of(bar).buttons;
    return m.handle([&](msg::sized&) { win_layout_children(bar); },
                    [&](msg::measure_frame& frame) {
                        if (strips_of(bar)[direction::horizontal].shown) frame.widths.left += strip_length;
                        if (strips_of(bar)[direction::vertical].shown) frame.widths.bottom += strip_length;
                    },
                    [&](msg::paint_frame& paint) { m.pass(), win_paint_scroll_strips(bar, paint.on); },
                    [&](msg::frame_mouse_down& press) {
                        if (press.which == button::left)
                            win_scroll_bar_step(
                                bar, buttons.press(m.to, shown_arrows(bar), os_from_screen(m.to, press.on_screen)));
                    },
                    [&](msg::frame_mouse_up&) { buttons.release(m.to); },
                    [&](msg::timer& timer) {
                        if (arrow_buttons::is_its_timer(timer))
                            win_scroll_bar_step(bar, buttons.tick(m.to, shown_arrows(bar)));
                    });
}

void ctl_tabbar_scroll_into_view(object_number bar, rect child) {
    const rect inside = gui_get_rect(bar);
    for (const direction along : directions) {
        // The child scrolls in by what lies beyond the edge, but not so far that its start is
        // lost: with 200 inside, one from 50 to 300 moves by 50, not 100. One that starts at -20
        // and ends inside scrolls back by 20.
        const int beyond = std::max(0, along_of(along, child.right - inside.right, child.bottom - inside.bottom));
        // Scrolling the first direction moves objects and sends a message, after which the bar may
        // have gone.
        if (gui_is_live(bar))
            scroll_to(bar, along,
                      strips_of(bar)[along].offset + std::min(beyond, along_of(along, child.left, child.top)));
    }
}

void win_layout_children(object_number bar) {
    for (const direction along : directions) lay_out(bar, along);
}

} // namespace zalvor
