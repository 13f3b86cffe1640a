/*
 * Finds the screen rectangle of an object's window and puts frames round such rectangles, either
 * flashing for a while or following the mouse. Flashing runs on the timer of a window made for it,
 * which destroys itself at the end. Pointing starts with a press on the finder and lasts as long
 * as the search holds a value: that value owns the mouse grab, the frame and the callback, so
 * resetting it ends all three.
 */
#include "ide/event_viewer/object_finder.h"

#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "parts/mouse/mouse_grab.h"
#include "parts/scaling.h"
#include "platform/windows/desktop/overlay.h"
#include "platform/windows/look.h"
#include "platform/windows/pump.h"

#include <memory>

namespace zalvor {

namespace {

constexpr int frame_thickness = 3;

// It comes and goes round the objects until it has been there often enough.
struct flashing {
    std::vector<rect> places;
    std::vector<std::unique_ptr<overlay>> frames;
    int passes = 0;
};

// One step for each tick of the timer. Odd passes show the frames and even ones leave them away,
// so they appear at passes 1, 3, 5, 7 and 9, and the window goes at pass 10, after about a second.
reply flash_object(message& m) {
    constexpr int last_pass = 10;
    if (!m.as<msg::timer>()) return m.pass();
    flashing& state = os_data<flashing>(m.to);
    state.frames.clear();
    if (++state.passes == last_pass) {
        // The state belongs to the window, so it must not be touched after this.
        os_destroy_window(m.to);
        return 0;
    }
    if (state.passes % 2 == 0) return 0;
    for (const rect& place : state.places) {
        state.frames.push_back(std::make_unique<overlay>());
        state.frames.back()->show_frame(place, frame_thickness);
    }
    return 0;
}

rect client_on_screen(window_id window) {
    // This gives the screen's corner as the window sees it: for a client area at 300, 200 it is
    // -300, -200, and turning the signs round gives the place.
    const point corner = os_from_screen(window, {0, 0});
    return os_client_rect(window).moved({-corner.x, -corner.y});
}

struct finding {
    std::function<void(object_number)> hovered;
    std::optional<mouse_grab> grab;
    overlay frame;
    object_number latest = 0;
};
std::optional<finding> search;

void look_at(window_id from, point at) {
    const rect own = client_on_screen(from);
    const object_number object = gui_object_of_window(os_window_at({own.left + at.x, own.top + at.y}));
    // The callback hears of changes only. As the latest starts at 0, a drag that begins over no
    // object says nothing until it meets one.
    if (std::exchange(search->latest, object) == object) return;
    if (const auto place = spy_object_rect(object))
        search->frame.show_frame(*place, frame_thickness);
    else
        search->frame.hide();
    // Also called with 0, when the pointer leaves an object for a place without one.
    search->hovered(object);
}

reply find_object(message& m) {
    if (const auto* const move = m.as<msg::mouse_move>())
        look_at(m.to, move->at);
    else if (m.as<msg::mouse_up>() || m.as<msg::capture_lost>())
        search.reset();
    else
        return m.pass();
    return 0;
}

void spy_run_finder(window_id from, std::function<void(object_number)> hovered) {
    // A new search replaces one that is still there. The grab comes last, because look_at needs
    // the callback as soon as mouse messages arrive.
    search.emplace();
    search->hovered = std::move(hovered);
    search->grab.emplace(from, find_object, cursor{cursor_shape::cross});
}

reply finder_procedure(message& m) {
    return m.handle(
        [&](msg::paint& it) {
            const rect area = os_client_rect(m.to);
            const int middle_x = area.width() / 2, middle_y = area.height() / 2, radius = area.height() / 4;
            const pen line{.ink = os_system_colour(system_colour::window_text), .width = win_dpi_scale_always(1)};
            it.on.line({0, middle_y}, {area.right, middle_y}, line);
            it.on.line({middle_x, 0}, {middle_x, area.bottom}, line);
            it.on.ellipse({middle_x - radius, middle_y - radius, middle_x + radius, middle_y + radius}, line, {});
        },
        [&](msg::mouse_down&) { spy_run_finder(m.to, os_data<std::function<void(object_number)>>(m.to)); });
}

} // namespace

std::optional<rect> spy_object_rect(object_number object) {
    // The root is sorted out first, as it has no place of its own to frame. Windows that aren't
    // showing give no place either.
    const window_id window = object == root_object ? window_id::none : gui_object_hwnd(gui_window_object_of(object));
    if (window == window_id::none || !os_is_showing(window)) return {};
    return client_on_screen(window);
}

void spy_flash_objects(const std::vector<object_number>& objects) {
    constexpr double interval = 0.1;
    // A window just for the timer and the state. The places are worked out once, so the frames
    // don't follow an object that moves meanwhile.
    const window_id window = os_create_window({}, flash_object);
    for (const object_number object : objects)
        if (const auto place = spy_object_rect(object)) os_data<flashing>(window).places.push_back(*place);
    os_set_timer(window, 1, interval);
}

window_id spy_create_finder(window_id parent, int id, std::function<void(object_number)> hovered) {
    constexpr int size = 24;
    const int side = win_dpi_scale_always(size);
    const window_id finder = os_create_window({.kind = window_kind::plain,
                                               .parent = parent,
                                               .place = {0, 0, side, side},
                                               .id = id,
                                               .style = {.edge = border::sunken},
                                               .visible = true},
                                              finder_procedure);
    os_data<std::function<void(object_number)>>(finder) = std::move(hovered);
    os_set_tip(finder, U"Drag this to an object");
    return finder;
}

} // namespace zalvor
