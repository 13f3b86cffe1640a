// Where the bands of a CoolBar lie, and the controls in them.
#include "gui/bars/edge_bars.h"
#include "gui/classes/codes/bar_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/fonts/object_fonts.h"
#include "gui/graphics/images/image_list_class.h"
#include "gui/objects/object_tree.h"
#include "gui/places/edges.h"
#include "gui/places/places.h"
#include "gui/properties/style_words.h"
#include "gui/properties/values/text_values.h"
#include "gui/toolbars/cool_bands.h"
#include "gui/toolbars/shown_tools.h"
#include "gui/windows/placement.h"
#include "platform/windows/window.h"

#include <ranges>

namespace zalvor {

namespace {

// Lengths run along the bar and thicknesses across it. child_edge also pads the parts of a header:
// a picture 16 high asks for 16 + 2 * 2 = 20.
constexpr int gripper_length = 10, header_gap = 4, child_edge = 2;
constexpr int least_thickness = 16, thickness_without_control = 40, thickness_without_bands = 4;

bool flag_of(object_number object, prop::code code) { return win_style_flag(settings_of(object), code); }

// An upright bar is laid out as if it lay flat; its rectangles are turned on the way in and out.
rect flat(object_number band, rect r) { return ctl_bar_turned(gui_parent_handle(band), r); }

// A record that has no window yet, or is dying, takes no part in the layout.
bool is_band(const gui_record& at) {
    return at.class_code == gui_class::cool_band && at.window != window_id::none && !at.dying;
}

// With "Auto" it has one if there is another band that it could change places with.
bool has_gripper(object_number band) {
    const std::u16string_view mode = win_style_keyword(settings_of(band), prop::gripper_mode);
    if (mode != u"Auto") return mode == u"Always";
    // The answer depends on the siblings: when a second band is shown, the first gets a gripper
    // too and its header grows, so one band's change calls for a layout of the whole bar.
    return gui_find_child(gui_parent_handle(band), [=](const gui_record& at) {
        return is_band(at) && at.settings.visible && at.number != band;
    });
}

// Each layout asks for it several times, and measuring is slow.
extent caption_size(object_number band, const std::u32string& caption) {
    struct measured {
        std::u32string caption;
        font face;
        extent size;
    };
    const font face = win_font_or_usual(band);
    // Kept with the band, and good while caption and font stay the same. ctl_coolband_header
    // doesn't ask about an empty caption, so a fresh record, whose caption is empty, can't pass
    // for a measurement.
    measured& last = gui_native<measured>(band);
    if (last.caption != caption || last.face != face)
        last = {caption, face, face->measure(caption, {.mnemonics = true})};
    return last.size;
}

int edge_of(object_number band) { return flag_of(band, prop::child_edge) ? child_edge : 0; }

int control_length(object_number band) {
    const object_number control = ctl_coolband_child(band);
    return gui_is(control, gui_class::tool_control) ? ctl_tools_of(control).length : ctl_band_of(band).control_length;
}

struct measured_band {
    object_number band;
    int least_length, length, thickness;
};

// A length or thickness stored with the band goes before the computed one, except that a control's
// own height beats a stored thickness. With a header of 64, a control of 100 and an edge of 2 the
// length is 166; a stored length of 30 is raised to the header's 64. A control 22 high with an
// edge needs 22 + 2 * 2 = 26.
measured_band measure(object_number band) {
    const band_header header = ctl_coolband_header(band);
    const object_number control = ctl_coolband_child(band);
    const int inside = control ? flat(band, os_window_rect(gui_object_hwnd(control))).height() + 2 * edge_of(band)
                               : ctl_band_of(band).thickness.value_or(thickness_without_control);
    const int length = ctl_band_of(band).length.value_or(header.length + control_length(band) + edge_of(band));
    return {band, header.length, std::max(header.length, length),
            std::max({least_thickness, header.thickness, inside})};
}

int thickness_of(const std::vector<measured_band>& line) {
    // The line must hold at least one band, or this reads past its end; ctl_coolbar_lines puts a
    // band into each line that it starts.
    return std::ranges::max_element(line, {}, &measured_band::thickness)->thickness;
}

// The last takes what is left over, and is the first to give way.
void fill(std::vector<measured_band>& line, int room) {
    // Negative when the bands want more than there is. With 100 and 120 wanted, 40 the least of
    // both and room for 100, spare is -120: the last shrinks to 40, which leaves -40, and the
    // first to 60.
    int spare = room;
    for (const measured_band& one : line) spare -= one.length;
    for (measured_band& one : std::views::reverse(line)) {
        const int length = std::max(one.least_length, one.length + spare);
        // What this band couldn't give or take passes on to the one before it. Spare room ends
        // with the last band, since no length is below its least to begin with.
        spare -= length - std::exchange(one.length, length);
    }
}

void place_control(object_number band) {
    const object_number control = ctl_coolband_child(band);
    if (control == 0) return;
    // The control gets the length between header and edge but keeps its own thickness, and is
    // centred across the band: 22 in a band of 26 starts at 2.
    const rect room = flat(band, gui_get_rect(band)).shrunk({ctl_coolband_header(band).length, 0, edge_of(band), 0});
    const int thickness = flat(band, os_window_rect(gui_object_hwnd(control))).height();
    const rect outer = flat(band, rect::at({room.left, (room.height() - thickness) / 2}, {room.width(), thickness}));
    // The rectangle so far is that of the whole window, borders included, while the stored one
    // that it is compared with is the client area.
    const rect to = gui_window_to_client_rect(control, outer);
    if (to != gui_object_pixel_rect(control)) swin_configure_child(control, to);
}

void place_band(object_number band, rect to) {
    if (!gui_is(band, gui_class::cool_band)) return;
    // Repainted even if the band stays where it is, because its header may have changed, for
    // instance by a gripper that came or went.
    os_invalidate(gui_object_hwnd(band));
    if (to != gui_object_pixel_rect(band)) gui_move_object(band, to);
    // The move may have ended the band. The control is placed even when the band didn't move, as a
    // longer header pushes it along.
    if (gui_is_live(band)) place_control(band);
}

struct bar_history { // of a bar
    int room = 0;
    bool has_had_bands = false; // until then it keeps the size that it was made with
};

int room_in(object_number bar) { return ctl_bar_turned(bar, gui_get_rect(bar)).width(); }

void lay_out_bands(object_number bar) {
    if (ctl_awaits_windows(bar) || std::ranges::any_of(gui_children(bar), ctl_awaits_windows)) return;
    const int gap = ctl_coolbar_gap(bar), room = room_in(bar);
    // Noted before anything moves, so that ctl_coolbar_sized, when called during this layout, can
    // tell a new length from the one in use here.
    gui_native<bar_history>(bar).room = room;
    std::vector<std::vector<measured_band>> lines;
    int thickest = 0;
    for (const band_line& line : ctl_coolbar_lines(bar)) {
        std::ranges::transform(line, std::back_inserter(lines.emplace_back()), measure);
        // Without VariableHeight the thickest line sets the thickness of them all; with it
        // thickest stays 0 and each line has its own.
        if (!flag_of(bar, prop::variable_height)) thickest = std::max(thickest, thickness_of(lines.back()));
    }

    // Places are worked out in full before the first band moves, since moving can end objects and
    // change what was measured.
    std::vector<std::pair<object_number, rect>> places;
    point next;
    for (std::vector<measured_band>& line : lines) {
        const int thickness = std::max(thickest, thickness_of(line));
        fill(line, room - gap * int(line.size() - 1));
        for (const measured_band& one : line) {
            places.emplace_back(one.band, ctl_bar_turned(bar, rect::at(next, {one.length, thickness})));
            next.x += one.length + gap;
        }
        next = {0, next.y + thickness + gap};
    }
    os_invalidate(gui_object_hwnd(bar));
    for (const auto& [band, place] : places) place_band(band, place);
    // A bar whose bands have all gone or been hidden shrinks to a thin strip, but one that has yet
    // to show a band is left alone. The gap after the last line is taken off again: two lines of
    // 26 with a gap of 2 bring next.y to 56, and the thickness to 54.
    if (gui_is_live(bar) && (gui_native<bar_history>(bar).has_had_bands |= !lines.empty()))
        ctl_bar_set_thickness(bar, lines.empty() ? thickness_without_bands : next.y - gap);
}

} // namespace

band_header ctl_coolband_header(object_number band) {
    const std::u32string caption = gui_stored_text(band, prop::caption);
    const image picture = img_indexed_picture(band);
    const int whole = flat(band, gui_get_rect(band)).height();
    band_header header{};
    // Works on flat sizes and hands back a turned place, centred across the band. The length grows
    // with each call, so the order of the calls is the order of the parts.
    const auto next_part = [&](extent size, int gap) {
        const rect part = flat(band, rect::of(size));
        const rect place = rect::at({header.length, (whole - part.height()) / 2}, part.size());
        header.length += part.width() + gap;
        header.thickness = std::max(header.thickness, part.height() + 2 * child_edge);
        return flat(band, place);
    };
    // Sets the length as it goes, and the next line relies on that: a gap is put in front only
    // where no gripper stands. Gripper, picture of 16 and caption of 50 make 10 + 20 + 54 = 84;
    // without the gripper it is 4 + 20 + 54 = 78.
    if (has_gripper(band)) header.gripper = flat(band, rect::of({header.length = gripper_length, whole}));
    if (header.length == 0 && (picture || !caption.empty())) header.length = header_gap;
    if (picture) header.picture = next_part(picture->size(), header_gap);
    if (!caption.empty()) header.caption = next_part(caption_size(band, caption), header_gap);
    return header;
}

// Hidden bands are among them; ctl_coolbar_lines leaves those out.
std::vector<object_number> ctl_coolbar_bands(object_number bar) {
    std::vector<object_number> bands = gui_children(bar);
    std::erase_if(bands, [](object_number child) { return !is_band(pock_object_record(child)); });
    return bands;
}

// A line also ends when there is no room for another header.
std::vector<band_line> ctl_coolbar_lines(object_number bar) {
    const int room = room_in(bar);
    std::vector<band_line> lines;
    int taken = 0;
    for (const object_number band : ctl_coolbar_bands(bar)) {
        if (!settings_of(band).visible) continue;
        const int least = ctl_coolband_header(band).length;
        // Headers are counted with their gaps, as fill needs them: in a room of 200 with a gap of
        // 2, headers of 90 and 80 take 174, and one of 40 starts a new line. A first band with
        // NewLine still makes just one line.
        if (lines.empty() || flag_of(band, prop::new_line) || taken + least > room) lines.emplace_back(), taken = 0;
        lines.back().push_back(band);
        taken += least + ctl_coolbar_gap(bar);
    }
    return lines;
}

object_number ctl_coolband_child(object_number band) { // the latest, if it has several
    // Being a child object isn't enough: the window must lie directly in the band's window.
    for (const gui_record* at = pock_object_record_or_null(gui_last_child(band)); at;
         at = pock_object_record_or_null(at->prev_sibling))
        if (!at->dying && os_parent(at->window) == gui_object_hwnd(band)) return at->number;
    return 0;
}

rect ctl_coolband_rect(object_number band) { return flat(band, gui_object_pixel_rect(band)); }

extent ctl_coolband_wanted_inside(object_number band) {
    constexpr int least_length = 100; // for a caption
    return {std::max(control_length(band), least_length), measure(band).thickness};
}

int ctl_coolbar_gap(object_number bar) { return flag_of(bar, prop::band_borders) ? etched_line_width : 0; }

// The bands go behind the bar's other children. A load makes the children in this order, and so an ImageList before the
// bands that show its pictures.
void ctl_coolbar_resync(object_number bar, const std::vector<object_number>& bands) {
    // Each becomes the last in turn, which leaves them in the order of the list.
    for (const object_number band : bands) gui_link_last_child(bar, band);
}

void ctl_coolbar_lay_out(object_number bar) {
    if (gui_is(bar, gui_class::cool_bar)) ctl_settle(bar, lay_out_bands);
}

void ctl_coolbar_sized(object_number bar) {
    // Setting the bar's thickness sizes it in the middle of a layout. That leaves the room along
    // the bar as it was, and so starts no further layout.
    if (!ctl_is_settling(bar) || gui_native<bar_history>(bar).room != room_in(bar)) ctl_coolbar_lay_out(bar);
}

void ctl_coolband_fit_child(object_number control) {
    // The control may lie anywhere; unless its grandparent is a CoolBar, ctl_coolbar_lay_out does
    // nothing.
    ctl_coolbar_lay_out(gui_parent_handle(gui_parent_handle(control)));
}

} // namespace zalvor
