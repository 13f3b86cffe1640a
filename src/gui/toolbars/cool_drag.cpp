// The user drags a band by its header: along its line, to another, or beyond the bar to a line of its own. A click
// there gives it all the room of its line, or takes that away again.
#include "gui/bars/edge_bars.h"
#include "gui/classes/codes/bar_codes.h"
#include "gui/objects/object_tree.h"
#include "gui/properties/style_words.h"
#include "gui/toolbars/cool_bands.h"
#include "parts/docking/dock_drag.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"

#include <ranges>

namespace zalvor {

namespace {

// Lies on the band's window from the press of the button until capture is lost or docking takes
// over. That it exists is what tells a drag from a mere move of the mouse.
struct band_drag {
    point began_on_screen;
    int held_at; // along the band
    bool twice;
    bool has_moved = false;
};

// Turns a point as an empty rectangle, so points and rectangles follow the same rule.
point flat(object_number bar, point at) { return ctl_bar_turned(bar, rect::at(at, {})).corner(); }
int header_length(object_number band) { return ctl_coolband_header(band).length; }

bool is_on_header(object_number band, point at) {
    const int along = flat(gui_parent_handle(band), at).x;
    return along >= 0 && along < header_length(band);
}

std::vector<object_number> in_order(const std::vector<band_line>& lines) {
    std::vector<object_number> bands;
    for (const band_line& line : lines) bands.insert(bands.end(), line.begin(), line.end());
    return bands;
}

std::vector<band_line> rearranged(std::vector<band_line> lines, object_number band, point at, int gap) {
    // The first line whose bottom, with the gap, lies below the pointer. With bottoms at 24 and 50
    // and a gap of 2, 25 hits the first line and 51 the second, while 52 is beyond both.
    auto target = std::ranges::find_if(
        lines, [=](const band_line& line) { return at.y < ctl_coolband_rect(line.front()).bottom + gap; });
    // Above the bar the new line goes in front, beyond the last one it goes to the end. Inserting
    // may move the lines in memory, so target is taken anew.
    if (at.y < 0 || target == lines.end()) target = lines.emplace(target);
    // Taken out before the place is sought, or the band could be measured against itself. Lines
    // left empty stay until the end, as removing them now could upset target.
    for (band_line& line : lines) std::erase(line, band);
    const auto lies_behind = [=](object_number other) {
        // The middle of the header decides. For a band at 100 with a header of 20, a pointer up to
        // 110 puts the dragged one before it, and from 111 behind it.
        return at.x <= ctl_coolband_rect(other).left + header_length(other) / 2;
    };
    target->insert(std::ranges::find_if(*target, lies_behind), band);
    std::erase_if(lines, [](const band_line& line) { return line.empty(); });
    return lines;
}

void adopt(object_number bar, const std::vector<band_line>& lines) {
    for (const band_line& line : lines)
        for (const object_number band : line)
            win_style_set_flag(settings_of(band), prop::new_line, band == line.front());
    std::vector<object_number> bands = ctl_coolbar_bands(bar); // the hidden ones keep their turns
    const auto shows = [](object_number band) { return settings_of(band).visible; };
    // Writes over the places of visible bands alone: with H hidden, A H B and a wanted B A become
    // B H A. There must be as many bands in the lines as visible ones in the bar.
    std::ranges::copy(in_order(lines), (bands | std::views::filter(shows)).begin());
    ctl_coolbar_resync(bar, bands);
}

// Empty for a hidden band, as the lines hold those that show.
band_line line_of(object_number band) {
    for (const band_line& line : ctl_coolbar_lines(gui_parent_handle(band)))
        if (std::ranges::count(line, band)) return line;
    return {};
}

// The band before it gives or takes the room, and those behind it stay where they are.
void slide(object_number band, int start) {
    const band_line line = line_of(band);
    const auto own = std::ranges::find(line, band);
    // The first band has none before it to give room. This also ends the call for a hidden band,
    // whose line is empty.
    if (own == line.begin()) return;
    const rect before = ctl_coolband_rect(own[-1]), now = ctl_coolband_rect(band);
    // Neither band gets shorter than its header. With 100 before it (header 20) and 80 of its own
    // (header 30), it may go 80 back or 50 on. The zeros keep the limits in order if a band is
    // already shorter than its header.
    const int by = std::clamp(start - now.left, std::min(0, header_length(own[-1]) - before.width()),
                              std::max(0, now.width() - header_length(band)));
    ctl_band_of(own[-1]).length = before.width() + by;
    // What one gains the other loses: 30 on makes 100 and 80 into 130 and 50, so the next band
    // does not move. The last band keeps its stored length.
    if (band != line.back()) ctl_band_of(band).length = now.width() - by;
    ctl_coolbar_lay_out(gui_parent_handle(band));
}

void drag_to(object_number band, point on_screen, int held_at) {
    const object_number bar = gui_parent_handle(band);
    const point at = flat(bar, os_from_screen(gui_object_hwnd(bar), on_screen));
    const std::vector<band_line> now = ctl_coolbar_lines(bar), wanted = rearranged(now, band, at, ctl_coolbar_gap(bar));
    // Most moves of the mouse change no line, and then nothing is laid out. Under FixedOrder lines
    // may still be split or joined, as long as the bands follow each other as before.
    if (wanted != now && (in_order(wanted) == in_order(now) || !win_style_flag(settings_of(bar), prop::fixed_order))) {
        adopt(bar, wanted);
        ctl_coolbar_lay_out(bar);
    }
    // A Configure callback may have deleted the band.
    if (gui_is(band, gui_class::cool_band)) slide(band, at.x - held_at);
}

void toggle_length(object_number band) {
    const band_line line = line_of(band);
    if (line.size() < 2) return;
    // The band has all the room when the others are down to their headers.
    const bool has_all_room = std::ranges::all_of(line, [=](object_number other) {
        return other == band || ctl_coolband_rect(other).width() <= header_length(other);
    });
    // Either the lengths are cleared, so that the controls' needs count again, or the others ask
    // for 0 and the band for the whole line: three bands of 100 become 0, 0 and 300.
    for (const object_number other : line) ctl_band_of(other).length = has_all_room ? std::nullopt : std::optional(0);
    if (!has_all_room) ctl_band_of(band).length = ctl_coolband_rect(line.back()).right;
    ctl_coolbar_lay_out(gui_parent_handle(band));
}

// Further from its bar than a new line would be, a dockable band comes off. Ctrl keeps it there.
bool comes_off(object_number band, window_id window, point on_screen) {
    // The margin is the band's own thickness on each side; a band 24 thick has to be more than 24
    // pixels outside.
    const rect bar = os_client_rect(os_parent(window)).grown(ctl_coolband_rect(band).height());
    if (os_key_is_down(key::control) || bar.contains(os_from_screen(os_parent(window), on_screen))) return false;
    // If docking refuses, the drag goes on inside the bar.
    if (!ctl_dock_begin_drag(window, os_data<band_drag>(window).began_on_screen, grasped_by::caption)) return false;
    // Docking has the drag from here on; data left behind would make later moves drag the band in
    // its bar too.
    os_drop_data<band_drag>(window);
    return true;
}

void move(object_number band, window_id window, point at) {
    band_drag* const drag = os_find_data<band_drag>(window);
    if (!drag) {
        const bool upright = ctl_bar_is_upright(gui_parent_handle(band));
        const cursor_shape over_gripper = upright ? cursor_shape::size_down : cursor_shape::size_across;
        return os_set_cursor(window,
                             {ctl_coolband_header(band).gripper.contains(at) ? over_gripper : cursor_shape::inherited});
    }
    const point on_screen = os_to_screen(window, at), way = on_screen - drag->began_on_screen;
    // The data behind drag is gone if the band came off, so nothing may use it after that.
    if (comes_off(band, window, on_screen)) return;
    // Once far enough, it stays a drag, even if the pointer returns to where it began.
    drag->has_moved |= std::max(std::abs(way.x), std::abs(way.y)) >= os_metric(metric::drag_distance);
    // A hidden band is in no line; adding it to one would give adopt more bands than it has
    // visible places for.
    if (drag->has_moved && settings_of(band).visible) drag_to(band, on_screen, drag->held_at);
}

void release(object_number band, window_id window) {
    // A copy, because giving up capture makes capture_lost drop the data.
    const band_drag drag = os_data<band_drag>(window);
    os_set_capture(window_id::none);
    const bool takes_two_clicks = win_style_flag(settings_of(gui_parent_handle(band)), prop::dbl_click_toggle);
    // With DblClickToggle the first click does nothing and the second, which has twice set,
    // toggles. Without it a single click is enough.
    if (!drag.has_moved && (drag.twice || !takes_two_clicks)) toggle_length(band);
}

} // namespace

reply ctl_coolband_drag_procedure(object_number band, message& m) {
    if (const auto* const down = m.as<msg::mouse_down>();
        down && down->which == button::left && is_on_header(band, down->at)) {
        os_set_capture(m.to);
        // The start is kept in screen coordinates, since the band's window moves under the
        // pointer. The grip is kept along the band, so that it stays under the pointer.
        os_data<band_drag>(m.to) = {os_to_screen(m.to, down->at), flat(gui_parent_handle(band), down->at).x,
                                    down->twice};
        return true;
    }
    if (const auto* const up = m.as<msg::mouse_up>();
        up && up->which == button::left && os_find_data<band_drag>(m.to)) {
        release(band, m.to);
        return true;
    }
    return m.handle([&](msg::mouse_move& mouse) { move(band, m.to, mouse.at); },
                    [&](msg::mouse_left&) {
                        if (os_capture() != m.to) os_set_cursor(m.to, {}); // or its control would inherit it
                    },
                    [&](msg::capture_lost&) { os_drop_data<band_drag>(m.to); });
}

} // namespace zalvor
