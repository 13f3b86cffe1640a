// CoolBar and CoolBand: bands that the user drags about, each with one control. cool_layout.cpp places them. A band
// that is dragged out of its bar becomes a Form, and a band again when it is dropped on a bar.
#include "gui/bars/edge_bars.h"
#include "gui/classes/codes/bar_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/common/window_class.h"
#include "gui/docking/dock_objects.h"
#include "gui/events/activation.h"
#include "gui/graphics/images/image_list_class.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "gui/places/edges.h"
#include "gui/places/places.h"
#include "gui/properties/style_words.h"
#include "gui/properties/values/colour_values.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/text_values.h"
#include "gui/toolbars/cool_bands.h"
#include "gui/toolbars/docked_bars.h"
#include "gui/toolbars/tool_classes.h"
#include "gui/windows/object_look.h"
#include "gui/windows/placement.h"
#include "memory/values/pockutil.h"
#include "parts/docking/dock_site.h"
#include "platform/windows/look.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

// CoolBar.

void draw_band_borders(object_number bar, canvas& on) {
    // ctl_bar_turned leads from the bar to the flat layout and also back, so the lines are worked
    // out flat and turned just before they are drawn.
    const int length = ctl_bar_turned(bar, gui_get_rect(bar)).width();
    const auto draw = [&](rect flat) {
        const rect line = ctl_bar_turned(bar, flat);
        gfx_draw_etched_line(on, line.corner(), {line.right, line.bottom});
    };
    for (const band_line& line : ctl_coolbar_lines(bar)) {
        // The first band stands for its whole line: its top and bottom bound the separators behind
        // the other bands too.
        const rect first = ctl_coolband_rect(line.front());
        draw({0, first.bottom, length, first.bottom});
        for (const object_number band : line)
            draw({ctl_coolband_rect(band).right, first.top, ctl_coolband_rect(band).right, first.bottom});
    }
}

reply ctl_coolbar_wndproc(object_number bar, message& m) {
    return m.handle(
        [&](msg::sized&) { ctl_coolbar_sized(bar); },
        [&](msg::band_at& there) { there.band = ctl_coolbar_band_at(bar, there.on_screen); },
        [&](dock_msg::inserting& band) { ctl_coolband_drop(win_window_object(band.window), band.at.cursor); },
        [&](msg::paint& paint) {
            // Without a gap there is no room between the bands, and the lines would run over them.
            if (ctl_coolbar_gap(bar) > 0) draw_band_borders(bar, paint.on);
        });
}

// VariableHeight is on unless the caller has said otherwise; a given value stays.
void prepare_bar(gui_desc& desc) {
    if (!desc.given(prop::variable_height)) win_style_set_flag(desc, prop::variable_height, true);
}

void cool_bar_resource_changed(object_number bar, object_number resource) {
    // Another image list may change the size of the bands' pictures, and with it the headers, so a
    // repaint alone would not do.
    const held lists = gui_stored(bar, prop::image_list_obj);
    if (lists && pock_value_refers_to(lists, resource)) ctl_coolbar_lay_out(bar);
}

// CoolBand.

void draw_gripper(canvas& on, rect place, bool upright) {
    constexpr int pitch = 4;
    constexpr extent dot{2, 2};
    // The dots follow the longer side of the gripper: down the header in a flat bar, across it in
    // an upright one.
    const point step = upright ? point{pitch, 0} : point{0, pitch};
    const rect room = place.shrunk(pitch - 1);
    for (rect at = rect::at(room.corner() + point{1, 1}, dot); room.contains(at); at = at.moved(step)) {
        // The light dot goes first, one pixel right and down, and the dark one covers the overlap.
        // With a dark dot at 4,4 the light one starts at 5,5, and a light rim remains below and to
        // the right.
        on.fill(at.moved({1, 1}), os_system_colour(system_colour::button_highlight));
        on.fill(at, os_system_colour(system_colour::button_shadow));
    }
}

// ctl_coolband_leave sets this and ctl_coolband_enter reads it, so a band that comes back keeps
// the NewLine and GripperMode it had.
struct band_history {
    bool has_been_one = false; // before it was floated
};

// It has the bar's colours unless it is given its own. Its Picture is always tiled.
void draw_band(object_number band, canvas& on) {
    const object_number bar = gui_parent_handle(band);
    const gui_settings& own = settings_of(band);
    const band_header header = ctl_coolband_header(band);
    // Painted from back to front: the colour, the tile over it, then gripper, picture and caption.
    // Another order would let the tile hide the header.
    on.fill(gui_get_rect(band), gui_colour_of_spec(own.bcol).value_or(gui_object_bg_colour(bar)));
    if (const image tile = gui_image_of(gui_stored(band, prop::picture)))
        on.fill(gui_get_rect(band), brush{.tile = tile});
    draw_gripper(on, header.gripper, ctl_bar_is_upright(bar));
    on.picture(header.picture.corner(), img_indexed_picture(band));
    const text_style style{os_text_style(gui_object_hwnd(band)).face,
                           gui_colour_of_spec(own.fcol).value_or(gui_object_fg_colour(bar))};
    on.text(header.caption, gui_stored_text(band, prop::caption), style, {.mnemonics = true});
}

// Painting and the question for the wanted size are answered here; the rest, the mouse among it,
// goes to the drag procedure.
reply band_procedure(object_number band, message& m) {
    if (const auto* const paint = m.as<msg::paint>()) {
        draw_band(band, paint->on);
        return 0;
    }
    if (auto* const inside = m.as<msg::inside_wanted>()) {
        inside->is = ctl_coolband_wanted_inside(band);
        return 0;
    }
    return ctl_coolband_drag_procedure(band, m);
}

// A band and its control show and hide together.
void ctl_coolband_show(object_number band, bool visible) {
    // The new state is stored before the window is told, and a window that has it already is left
    // alone. The band comes first, so when the control reports that it was shown,
    // control_procedure finds both settings equal and does not call back here.
    for (const object_number either : {band, ctl_coolband_child(band)})
        if (gui_is_live(either) && std::exchange(settings_of(either).visible, visible) != visible)
            gui_set_visible(either);
    // The layout runs even if nothing was shown or hidden. finish_band relies on that after a
    // change of other properties.
    ctl_coolbar_lay_out(gui_parent_handle(band));
}

reply control_procedure(message& m) {
    // The control handles the message first. Its band is looked up afterwards, as the message may
    // have changed the control or its parent.
    const reply answer = m.pass();
    const object_number control = win_window_object(m.to), band = gui_parent_handle(control);
    // The watch can outlast the control's stay in a band, so one that now lies elsewhere, or is
    // not the band's own control, just gets its answer.
    if (!gui_is(band, gui_class::cool_band) || ctl_coolband_child(band) != control) return answer;
    const bool visible = settings_of(control).visible;
    if (m.is<msg::shown>() && visible != settings_of(band).visible) ctl_coolband_show(band, visible);
    if (m.is<msg::moved>() || m.is<msg::sized>()) ctl_coolband_fit_child(control);
    return answer;
}

void ctl_coolband_set_child(object_number band) {
    // A local type that serves as a mark on the window. This function runs at each change of the
    // band's children, and without the mark the procedure would be pushed again and again.
    struct is_watched {};
    const object_number control = ctl_coolband_child(band);
    if (const window_id window = gui_object_hwnd(control); control && !os_find_data<is_watched>(window)) {
        os_data<is_watched>(window);
        os_push_procedure(window, control_procedure);
        // The length is measured as the control comes in, along the lines: in an upright bar a
        // control 20 wide and 80 high counts as 80.
        ctl_band_of(band).control_length = ctl_bar_turned(gui_parent_handle(band), os_window_rect(window)).width();
        // A control that comes into a hidden band is marked hidden too. Otherwise its next shown
        // message would find the settings different and bring the band out.
        if (!settings_of(band).visible) settings_of(control).visible = false;
    }
    ctl_coolbar_lay_out(gui_parent_handle(band));
}

// Counts from 0 and includes hidden bands; callers add or subtract quad_io() themselves.
int ctl_rebar_find_band(object_number band) {
    const std::vector<object_number> bands = ctl_coolbar_bands(gui_parent_handle(band));
    return int(std::ranges::find(bands, band) - bands.begin());
}

bool ctl_coolband_set_index(object_number band, std::int64_t index) { // false: it is there already
    std::vector<object_number> bands = ctl_coolbar_bands(gui_parent_handle(band));
    // Counts from 0, and too large a number means the last place: 9 becomes 3 among four bands.
    // The band has to be in the bar, as an empty list would leave no valid range.
    index = std::clamp<std::int64_t>(index, 0, std::ssize(bands) - 1);
    if (bands[index] == band) return false;
    // Taken out first, then put in, so the band ends up at exactly that index. Moving A to 2 in A
    // B C D gives B C D and then B C A D.
    std::erase(bands, band);
    bands.insert(bands.begin() + index, band);
    ctl_coolbar_resync(gui_parent_handle(band), bands);
    return true;
}

void prepare_band(gui_desc& desc) {
    desc.auto_conf = 0; // the bar places it, and its control
    if (!desc.given(prop::new_line)) win_style_set_flag(desc, prop::new_line, true);
    if (!desc.given(prop::gripper_mode)) win_style_set_keyword(desc, prop::gripper_mode, u"Always");
}

// A Size that is given counts in pixels, whatever Coord is.
void ctl_coolband_create(const creation& made) {
    const object_number band = made.object;
    const window_id window = gui_create_window(band, {.style = {.edge = border::none}}, band_procedure);
    const rect saved = ctl_bar_turned(gui_parent_handle(band), os_window_rect(window));
    // A band that comes from a save has no description, so its length and thickness are read from
    // its window.
    if (!made.given) return void(ctl_band_of(band) = {saved.width(), saved.height()});
    const auto pixels = [=](float given) {
        // A part of Size that is not given stays empty, which leaves the length to the control.
        // Fractions are cut off before scaling.
        return gui_is_given(given) ? std::optional(gui_dpi_scale_for(band, int(given))) : std::nullopt;
    };
    ctl_band_of(band) = {pixels(made.given->size_x), pixels(made.given->size_y)};
    // An Index below quad_io() names no place, and the band stays where it is.
    if (made.given->index >= quad_io()) ctl_coolband_set_index(band, made.given->index - quad_io());
}

void check_band(const property_change& change) {
    // The layout owns position and size. Size can be given when the band is created, where it
    // becomes the wanted length and thickness, but not changed later.
    if (change.code == prop::posn || change.code == prop::size) err_signal(err::domain);
}

// A hidden band shows when it gets another Index, unless Visible is given with it.
void finish_band(object_number band, const gui_desc& given) {
    const bool has_moved =
        given.given(prop::index) && ctl_coolband_set_index(band, std::int64_t(given.index) - quad_io());
    ctl_coolband_show(band, given.given(prop::visible) ? given.visible : has_moved || settings_of(band).visible);
}

held get_band(const property_request& request) {
    return request.code == prop::index ? pock_from_int(ctl_rebar_find_band(request.object) + quad_io()) : held{};
}

} // namespace

const class_routines cool_bar_routines{
    .base = &docked_bar_routines,
    .prepare = prepare_bar,
    .create = [](const creation& made) { gui_create_window(made.object, {}, ctl_coolbar_wndproc); },
    .finish = [](object_number bar, const gui_desc&) { ctl_coolbar_lay_out(bar); },
    .child_changed = [](object_number bar, gui_class, child_change) { ctl_coolbar_lay_out(bar); },
    .resource_changed = cool_bar_resource_changed};

const class_routines cool_band_routines{
    .base = &docking_routines,
    .prepare = prepare_band,
    .create = ctl_coolband_create,
    .check = check_band,
    .finish = finish_band,
    .child_changed = [](object_number band, gui_class, child_change) { ctl_coolband_set_child(band); },
    .entered = ctl_coolband_enter,
    .left = ctl_coolband_leave,
    .get = get_band};

object_number ctl_coolbar_band_at(object_number bar, point on_screen) {
    return gui_find_child(bar, [=](const gui_record& at) {
        // A hidden band still has a rectangle, which must not catch the pointer. Between bands the
        // answer is 0.
        return at.class_code == gui_class::cool_band && os_is_visible(at.window) &&
               gui_get_screen_rect(at.number).contains(on_screen);
    });
}

void ctl_coolband_enter(object_number object) {
    gui_settings& settings = settings_of(object);
    // Cleared at each entry, because ctl_coolband_leave switched it on for the time as a Form.
    settings.auto_conf = 0;
    if (gui_native<band_history>(object).has_been_one) return;
    win_style_set_flag(settings, prop::new_line, true);
    win_style_set_keyword(settings, prop::gripper_mode, u"Always");
}

void ctl_coolband_drop(object_number band, point on_screen) {
    const object_number other = ctl_coolbar_band_at(gui_parent_handle(band), on_screen);
    // The dropped band takes the index of the one under the pointer. If C comes last in A B C and
    // falls on B, the order becomes A C B. Over no band, or over itself, it keeps its place.
    if (other) ctl_coolband_set_index(band, ctl_rebar_find_band(other));
    // An old dragged length belongs to another line, so the band starts with what its control
    // needs.
    ctl_band_of(band).length.reset();
    // Watches the control if it is new, and lays out the bar even if the order has stayed the
    // same.
    ctl_coolband_set_child(band);
}

// Its control fills its width, and goes on doing so.
void ctl_coolband_leave(object_number frame) {
    constexpr gui_attachment near = gui_attachment::near_edge;
    settings_of(frame).auto_conf = follows_parent | moves_children;
    gui_native<band_history>(frame).has_been_one = true;
    if (const object_number control = ctl_coolband_child(frame)) {
        // Added to what the control has already, so its other flags survive.
        settings_of(control).auto_conf |= follows_parent;
        settings_of(control).attach = {near, near, near, gui_attachment::far_edge};
        // Stretched once to the present width, at its own height: in a frame 300 wide, a control
        // 20 high becomes 300 by 20. From then on the attachment keeps it so.
        gui_move_object(control, rect::of({gui_get_rect(frame).width(), gui_object_pixel_rect(control).height()}));
    }
}

} // namespace zalvor
