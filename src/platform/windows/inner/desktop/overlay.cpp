/*
 * Shows a picture above a window, or above the whole screen when there is none. show draws into a
 * clear image, and show_pixels puts that into a window which is made on first use, kept for later
 * pictures and destroyed with the overlay. Outlines drawn on the screen during a drag are also
 * noted in a shared set, so that they can be hidden together.
 */
#include "platform/windows/desktop/overlay.h"

#include "platform/windows/input.h"
#include "platform/windows/window_record.h"

#include <set>
#include <utility>

namespace zalvor {

namespace {

struct overlay_picture {
    image pixels;
};
// Never deleted, so an overlay destroyed while the process ends can still take itself out.
std::set<window_id>& dragged = *new std::set<window_id>; // outlines on the screen that were drawn with the button down

reply paint_picture(message& m) {
    return m.handle([&](msg::paint& paint) { paint.on.picture(point{}, os_data<overlay_picture>(m.to).pixels); });
}

// Without a window this is the least rectangle around all screens, which may include places that
// no screen shows.
rect room_over(window_id window) {
    if (window != window_id::none) return os_client_rect(window);
    rect all;
    for (const screen_facts& screen : os_screens()) all = all | screen.area;
    return all;
}

bool is_blank(pixel_grid& pixels) {
    for (int y = 0; y < pixels.size().height; ++y)
        if (std::ranges::any_of(pixels.row(y), &colour::opacity)) return false;
    return true;
}

} // namespace

void hide_outlines_of_drag() {
    // The set is emptied before anything is hidden. The windows live on, and their overlays can
    // show them again.
    for (const window_id outline : std::exchange(dragged, {})) os_hide_window(outline);
}

overlay::~overlay() {
    // Leaves the set first, so it never holds the id of a destroyed window.
    dragged.erase(window);
    os_destroy_window(window);
}

// What lies out of sight is drawn too, within reason: move_by may bring it in.
void overlay::show(rect area, const std::function<void(canvas&)>& draw) {
    constexpr int margin = 1024;
    // A client area of 800 by 600 allows -1024..1824 across.
    area = area & room_over(over).grown(margin);
    const image pixels = os_make_image(area.size(), colours::clear);
    if (const std::unique_ptr<canvas> on = os_draw(pixels)) {
        // draw uses the coordinates of the area, while the image starts at zero: with a corner of
        // (300, 200), that point lands on the first pixel.
        on->translate(-area.corner());
        draw(*on);
    }
    // An area cut down to nothing gives no image, which hides the overlay just as a blank picture
    // does.
    pixels && !is_blank(*pixels) ? show_pixels(pixels, area.corner()) : hide();
}

void overlay::show_frame(rect outer, int thickness) {
    region frame = outer;
    // Up to four sides remain. If the frame is too thick for a hole, shrunk is empty, nothing is
    // removed and the whole area is filled.
    frame.remove(outer.shrunk(thickness));
    show(outer, [&](canvas& on) {
        for (const rect& side : frame.rects()) on.fill(side, {colours::black, fill_style::half_tone, colours::white});
    });
}

void overlay::hide() { os_hide_window(window); }
// Moves the window without drawing again.
void overlay::move_by(point by) { os_place_window(window, os_window_rect(window).moved(by)); }

// A desktop need not blend windows: there it is opaque, and cut to the shape of its picture.
void overlay::show_pixels(const image& pixels, point corner) {
    const bool on_screen = over == window_id::none;
    const window_style style{.see_through = !on_screen, .ignores_mouse = true, .pop_up = on_screen};
    if (window == window_id::none)
        window = os_create_window({.kind = window_kind::plain, .parent = over, .style = style}, paint_picture);
    const window_record* const record = find_real_window(window);
    if (!record) return;
    // Picture, shape and place are set and painted before the window is shown, so it does not
    // appear with its old content.
    os_data<overlay_picture>(window).pixels = pixels;
    if (on_screen) record->peer->set_shape(pixels);
    if (on_screen && os_buttons_held() & int(button::left)) dragged.insert(window);
    os_place_window(window, rect::at(corner, pixels->size()));
    os_invalidate(window);
    paint_window(window);
    os_raise_window(window);
    os_show_window(window, false);
}

} // namespace zalvor
