/*
 * Lets the user place a point or sweep a shape over a parent window, then raises one event with
 * the result. A run builds a rubber_band from the properties and looks for a key or button event
 * already queued that would end it. Failing that, ask_user grabs the mouse and pumps messages,
 * which move the band and redraw its outline until an ending is noted. The band is kept in the
 * parent's pixels throughout; locating converts from and to the screen.
 */
#include "gui/boxes/locator_class.h"

#include "gui/classes/codes/session_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/box_waiting.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/input/key_events.h"
#include "gui/objects/object_windows.h"
#include "gui/places/coords.h"
#include "gui/windows/object_look.h"
#include "parts/mouse/mouse_grab.h"
#include "platform/windows/desktop/overlay.h"
#include "platform/windows/window.h"
#include "session/keys/key_names.h"

namespace zalvor {

namespace {

// Rounds the distance from the anchor to the nearest multiple of step, alike in both directions.
// With anchor 10 and step 8, 23 gives 2 steps and 26, and 1 gives 1 step and 2. The step must be
// above 0, since it divides.
int ctl_locator_snap(int to, int anchor, int step) {
    const int steps = (std::abs(to - anchor) + step / 2) / step;
    return anchor + (to < anchor ? -steps : steps) * step;
}

// In the pixels of the Locator's parent.
struct rubber_band {
    gui_style style;
    line_style dashes;
    point step; // 0: that size stays; both: the whole shape moves
    // The anchor stays put while the shape is sized, end is the opposite corner, and pointer is
    // the place last followed, from which a move is measured.
    point anchor, end, pointer;

    void follow(point to) {
        // The pointer is renewed in both modes; a moving shape adds only the difference, so it
        // keeps its distance from the pointer.
        const point by = to - std::exchange(pointer, to);
        if (step == point{}) anchor = anchor + by, end = end + by;
        // Sizing sets the end from the pointer itself, not from the move, so rounding does not add
        // up over many moves.
        if (step.x) end.x = ctl_locator_snap(to.x, anchor.x, step.x);
        if (step.y) end.y = ctl_locator_snap(to.y, anchor.y, step.y);
    }

    // The end may lie left of or above the anchor, so the corners are put in order for drawing.
    rect box() const { return gui_normalised({anchor.x, anchor.y, end.x, end.y}); }

    void draw(canvas& on, colour ink) const {
        const pen with{.ink = ink, .style = dashes};
        if (style == gui_style::line) on.line(anchor, end, with);
        if (style == gui_style::rect) on.rectangle(box(), with, brush::none());
        if (style == gui_style::ellipse) on.ellipse(box(), with, brush::none());
    }
};

rubber_band starting_band(object_number locator, point pointer) {
    const gui_settings& of = settings_of(locator);
    // The conversion needs four numbers, so missing ones go in as 0; a missing position is
    // replaced by the pointer's below, for each axis by itself.
    const auto or_zero = [](float number) { return gui_is_given(number) ? number : 0; };
    const rect given = gui_user_to_pixel_extent(
        gui_units_of(locator), {or_zero(of.posn_x), or_zero(of.posn_y), or_zero(of.size_x), or_zero(of.size_y)});
    const point anchor{gui_is_given(of.posn_x) ? given.left : pointer.x,
                       gui_is_given(of.posn_y) ? given.top : pointer.y};
    const point size{given.width(), given.height()};
    // If it is not sizeable, both steps are 0 and the whole shape moves. The large step serves
    // across and the small one down, with their signs dropped because they divide later.
    return {.style = of.style_code,
            .dashes = line_style(of.line_style),
            .step = of.sizeable ? point{.x = std::abs(of.large_step), .y = std::abs(of.small_step)} : point{},
            .anchor = anchor,
            .end = of.style_code == gui_style::point ? anchor : anchor + size,
            .pointer = pointer};
}

// What ends it.

struct ending {
    // Left at these defaults, an ending tells that neither a button nor a key brought it about.
    button released = button::none;
    std::optional<key_code> pressed = {};
    shift_state shift = {};
};

// Each comparison counts as 1 or 0, so left gives -1 across, down gives 1 down, and a key that is
// no arrow gives a zero point.
point way_of_arrow(key code) {
    return {(code == key::right) - (code == key::left), (code == key::down) - (code == key::up)};
}

// Arrows steer and modifiers only alter other keys, so these give no ending; any other key does.
std::optional<ending> ctl_locator_key_filter(const msg::key_down& press) {
    if (evt_is_modifier(press.code) || way_of_arrow(press.code) != point{}) return {};
    return ending{.pressed = evt_key_input_code(press), .shift = press.shift};
}

std::optional<ending> ending_by_event(const slot& item) {
    enum message_item : word { button_item = 5, shift_item };
    const method_call event(item, true);
    if (event.number == gui_event::key_press && !event.made_by_nq) // it has no object yet, and so no message
        return ctl_locator_key_filter(
            {key(event.raised(1)), {char32_t(event.raised(0))}, shift_state::of(int(event.raised(2)))});
    if (event.number == gui_event::key_press) return ctl_locator_key_filter(evt_message_key(event));
    if (event.number != gui_event::mouse_up) return {};
    const int which = evt_message_int(event, button_item, 0);
    if (which != int(button::left) && which != int(button::right) && which != int(button::middle)) return {};
    return ending{.released = button(which), .shift = shift_state::of(evt_message_int(event, shift_item, 0))};
}

std::optional<ending> evt_take_pending_input() {
    std::optional<ending> found;
    // The test leaves its result in found, so the ending survives although the event is taken out
    // of the queue.
    evt_discard_first_event([&](const slot& item) { return bool(found = ending_by_event(item)); });
    return found;
}

// The user's turn.

// The window that listens: the parent's, which takes no part in the ⎕DQ and so is disabled; for the screen, one of its
// own.
class listening_window {
  public:
    explicit listening_window(window_id parent) : id(parent), is_own(parent == window_id::none) {
        if (is_own) {
            id = os_create_window(
                {.kind = window_kind::plain, .place = {0, 0, 1, 1}, .style = {.pop_up = true}, .visible = true}, {});
            os_take_all_input(id);
        }
        // A disabled parent keeps its children from input as well, so the whole chain upwards is
        // searched. Only windows found disabled are noted, and the destructor disables just those
        // again.
        for (window_id window = id; window != window_id::none; window = os_parent(window))
            if (!os_is_enabled(window)) disabled.push_back(window);
        for (const window_id window : disabled) os_enable_window(window, true);
    }
    ~listening_window() {
        for (const window_id window : disabled) os_enable_window(window, false);
        if (is_own) os_destroy_window(id);
    }

    window_id id;

  private:
    const bool is_own;
    std::vector<window_id> disabled;
};

struct locating {
    // A reference to the caller's band, so that its last position is there to report when this is
    // gone.
    rubber_band& band;
    const window_id parent;
    overlay outline{};
    std::optional<ending> ended = {};
    bool is_steered = false; // by keys: the desktop tells of their moves later, and perhaps after the next one

    void follow(point on_screen) { // a white twin makes it show on a dark ground
        constexpr point twin{1, 1};
        // The outline is drawn on the screen while the band counts from the parent's corner, so
        // the parent's origin is taken off the pointer and added back for drawing.
        const point origin = os_to_screen(parent, {});
        band.follow(on_screen - origin);
        // Two pixels more on each side leave room for the twin, which is drawn one pixel down and
        // to the right.
        outline.show(band.box().grown(2 * twin.x).moved(origin), [&](canvas& on) {
            on.translate(origin + twin);
            band.draw(on, colours::white);
            on.translate(-twin);
            band.draw(on, colours::black);
        });
    }

    void press_key(const msg::key_down& press) {
        constexpr int usual_stride = 10;
        // For an arrow the filter gives nothing, so the run goes on and the key moves the pointer
        // instead.
        ended = ctl_locator_key_filter(press);
        const point way = way_of_arrow(press.code);
        if (way == point{}) return;
        // Ten pixels at a time, or one with Ctrl held for exact placing.
        const int stride = press.shift.control ? 1 : usual_stride;
        const point to = os_pointer() + point{way.x * stride, way.y * stride};
        is_steered = true;
        os_move_pointer(to);
        // The band follows at once instead of waiting for the desktop's mouse message.
        follow(to);
    }
};

reply ctl_locator_proc(locating& run, message& m) {
    // Once arrows have steered, the place in a mouse message may be out of date, so the pointer is
    // asked for its present one.
    return m.handle(
        [&](msg::mouse_move& move) { run.follow(run.is_steered ? os_pointer() : os_to_screen(m.to, move.at)); },
        [&](msg::key_down& press) { run.press_key(press); },
        [&](msg::mouse_up& up) {
            if (up.which != button::middle) run.ended = {.released = up.which, .shift = up.shift};
        },
        [&](msg::capture_lost&) { run.ended.emplace(); });
}

// The order matters: the listening window enables the parent first, as a disabled window cannot
// take the focus. The grab is declared last and so is released first, before those windows are
// disabled again or destroyed.
ending ask_user(object_number locator, rubber_band& band) {
    locating run{band, gui_parent_window(locator)};
    const listening_window window(run.parent);
    os_set_focus(run.parent);
    cursor shown = gui_object_cursor(locator);
    if (shown.shape == cursor_shape::inherited) shown.shape = cursor_shape::arrow;
    const mouse_grab grab(window.id, [&](message& m) { return ctl_locator_proc(run, m); }, shown);
    // Draws the outline before the mouse has moved at all.
    run.follow(os_pointer());
    // Besides a key or button, it ends when the Locator is deleted or the listening window no
    // longer shows; the result is then a plain ending.
    evt_pump_until([&] { return run.ended || !gui_is_live(locator) || !os_is_showing(window.id); });
    return run.ended.value_or(ending{});
}

void report(object_number locator, const rubber_band& band, const ending& by) {
    // A point reports its end and a size of 0. Other shapes report the anchor and a signed size:
    // from 50 back to 20 gives -30.
    const point corner = band.style == gui_style::point ? band.end : band.anchor, size = band.end - corner;
    const temp_entry name{by.pressed ? io_keycode_to_text(*by.pressed) : held{}};
    evt_run_bound_event(
        {gui_event::locator, locator, {corner.y, corner.x, size.y, size.x, by.released, by.shift.number()}, 0, &name});
}

// A key press or a button's release that waits in the queue already ends the Locator at once. Where nobody is there to
// point, it ends as it begins.
void ctl_locator_run(object_number locator) {
    rubber_band band = starting_band(locator, os_from_screen(gui_parent_window(locator), os_pointer()));
    std::optional<ending> ended = evt_take_pending_input();
    // A queued release ends a sizing that was never drawn, so the end is brought to the pointer
    // once. A shape that only moves stays, since the difference is 0; a queued key leaves the band
    // as it began.
    if (ended && !ended->pressed) band.follow(band.pointer);
    if (!ended) ended = gui_user_is_there() ? ask_user(locator, band) : ending{};
    // The Locator may have been deleted while messages were pumped.
    if (gui_is_live(locator)) report(locator, band, *ended);
}

bool run_locator(const object_number& locator) {
    gui_run_awaited(locator, [=] { ctl_locator_run(locator); });
    return true;
}

} // namespace

const class_routines locator_routines{.run_modal = run_locator};

} // namespace zalvor
