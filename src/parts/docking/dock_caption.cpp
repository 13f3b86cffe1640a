#include "parts/docking/dock_caption.h"

#include "parts/docking/caption_glyphs.h"
#include "parts/docking/dock_drag.h"
#include "parts/docking/dock_menus.h"
#include "parts/docking/dock_windows.h"
#include "parts/etched_line.h"
#include "parts/mouse/sizing_zone.h"
#include "parts/scaling.h"
#include "parts/sides.h"
#include "parts/splits/split_layout.h"
#include "platform/windows/look.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"

#include <utility>

namespace zalvor {

namespace {

constexpr int button_size = 16, button_gap = 2, end_margin = 10, gripper_thickness = 5;
constexpr int tip_timer = 1400;
constexpr double tip_delay = 0.5;

struct caption_mouse {
    zone over = zone::frame, pressed = zone::frame;
};

struct caption_button {
    zone is;
    window_state leads_to;
    caption_glyph glyph;
    std::u32string_view tip;
    rect place = {};
};

box_side caption_side(bool vertical, bool is_far) {
    if (vertical) return is_far ? box_side::right : box_side::left;
    return is_far ? box_side::bottom : box_side::top;
}

int glyph_turns(split_edge side) { // of a glyph that is drawn for the bottom
    if (side == split_edge::left) return 1;
    if (side == split_edge::top) return 2;
    return side == split_edge::right ? 3 : 0;
}

// Where its parts lie, from the corner of the window.
struct caption_layout {
    explicit caption_layout(const ctl_dock_record& record)
        : window(record.window), floats(os_parent(window) == window_id::none),
          vertical(!floats && record.has(dock_flag::vertical)), outer(rect::of(os_window_rect(window).size())) {
        if (record.has(dock_flag::no_caption) || (!floats && record.has(dock_flag::caption_hidden))) return;
        if (floats) rim = os_metric(os_style(window).sizeable ? metric::sizing_frame : metric::border);
        const int thickness = os_metric(metric::caption_height);
        const box_side side = caption_side(vertical, !floats && record.has(dock_flag::far_caption));
        widths = margins::all(rim) + side_margin(side, thickness);
        band = side_strip(outer.shrunk(rim), side, thickness);
        lay_out_buttons(record);
    }

    // A part of the band, counted from where its text begins: the left, or the bottom.
    rect part(int from, int to, int thickness) const {
        const int side = ((vertical ? band.width() : band.height()) - thickness) / 2;
        if (vertical) return {band.left + side, band.bottom - to, band.left + side + thickness, band.bottom - from};
        return {band.left + from, band.top + side, band.left + to, band.top + side + thickness};
    }

    const caption_button* button(zone is) const {
        const auto found = std::ranges::find(buttons, is, &caption_button::is);
        return found == buttons.end() ? nullptr : &*found;
    }

    zone zone_at(point at) const {
        for (const caption_button& one : buttons)
            if (one.place.contains(at)) return one.is;
        if (band.contains(at)) return zone::caption;
        const bool sizes = os_style(window).sizeable && os_state(window) == window_state::normal;
        return sizes && !outer.shrunk(rim).contains(at) ? gui_sizing_zone(outer, at) : zone::frame;
    }

    const window_id window;
    const bool floats, vertical;
    const rect outer;
    int rim = 0, free_length = 0; // that the buttons leave
    margins widths;
    rect band;
    std::vector<caption_button> buttons;

  private:
    void lay_out_buttons(const ctl_dock_record& record) {
        using enum window_state;
        const int size = win_dpi_scale_always(button_size);
        free_length = (vertical ? band.height() : band.width()) - button_gap;
        const auto add = [&](std::uint32_t flag, caption_button one) {
            if (!record.has(flag) || free_length < size) return;
            if (one.leads_to != normal && one.leads_to == ctl_dock_query_state(window))
                one = {one.is, normal, caption_glyph::restore, U"Restore"};
            one.place = part(free_length - size, free_length, size);
            free_length -= size + button_gap;
            buttons.push_back(one);
        };
        add(dock_flag::close_button, {zone::close_button, normal, caption_glyph::close, U"Close"});
        add(dock_flag::maximise_button, {zone::maximise_button, maximised, caption_glyph::maximise, U"Maximize"});
        add(dock_flag::minimise_button, {zone::minimise_button, minimised, caption_glyph::minimise, U"Minimize"});
    }
};

// Painting.

font caption_font(bool vertical, bool is_active) {
    constexpr int upwards = 900;
    static auto& made = *new std::array<std::array<font, 2>, 2>;
    font& wanted = made[vertical][is_active];
    if (wanted) return wanted;
    font_plan plan = os_usual_font()->plan();
    plan.weight = is_active ? font_plan::bold : font_plan::normal;
    plan.rotation = vertical ? upwards : 0;
    return wanted = os_make_font(plan);
}

std::u32string ctl_dock_fit_text(std::u32string text, const typeface& face, int length) {
    constexpr std::size_t longest = 255;
    text.resize(std::min(text.size(), longest));
    if (face.width(text) <= length) return text;
    for (std::size_t kept = text.size(); kept-- > 1;)
        if (const std::u32string shorter = text.substr(0, kept) + U"..."; face.width(shorter) <= length) return shorter;
    return {};
}

// As those of the desktop's windows.
struct caption_colours {
    bool is_active;

    colour ground() const {
        return os_system_colour(is_active ? system_colour::active_caption : system_colour::inactive_caption);
    }
    colour ink() const {
        return os_system_colour(is_active ? system_colour::caption_text : system_colour::button_text);
    }
    colour dots() const {
        return os_system_colour(is_active ? system_colour::inactive_caption : system_colour::button_shadow);
    }
};

void ctl_dock_draw_gripper(canvas& on, rect bar, colour ink) { // rows of dots, each shifted against the one before
    constexpr int row_distance = 2, dot_distance = 4;
    for (int y = 0; y < bar.height(); y += row_distance)
        for (int x = y % dot_distance; x < bar.width(); x += dot_distance)
            on.fill(rect::at(bar.corner() + point{x, y}, {1, 1}), ink);
}

void draw_text_and_gripper(canvas& on, const caption_layout& layout, const caption_colours& colours) {
    const font face = caption_font(layout.vertical, colours.is_active);
    const int end = layout.free_length - end_margin;
    const std::u32string text = ctl_dock_fit_text(os_text(layout.window), *face, end - end_margin);
    int start = end_margin;
    if (!text.empty()) {
        const rect place = layout.part(start, end, face->metrics().height);
        on.text({place.left, layout.vertical ? place.bottom : place.top}, text, {face, colours.ink()});
        start += face->width(text) + end_margin;
    }
    if (start < end)
        ctl_dock_draw_gripper(on, layout.part(start, end, win_dpi_scale_always(gripper_thickness)), colours.dots());
}

void ctl_dock_draw_button(canvas& on, window_id window, const caption_button& button, colour ink) {
    const caption_mouse mouse = os_data<caption_mouse>(window);
    if (mouse.over == button.is)
        on.draw_part(look_part::tool_button, button.place.grown({0, 0, 1, 1}),
                     {.pressed = mouse.pressed == button.is, .hot = true});
    gfx_draw_caption_glyph(on, button.glyph, glyph_turns(split_state_of(window).side), button.place,
                           mouse.over == button.is ? os_system_colour(system_colour::button_text) : ink);
}

void paint(const ctl_dock_record& record, message& m, msg::paint_frame& frame) {
    const caption_layout layout(record);
    canvas& on = frame.on;
    const rect band = layout.band;
    if (layout.widths != margins{}) {
        const caption_colours colours{os_contains(record.window, os_focus())};
        if (layout.floats) on.fill(layout.outer, os_system_colour(system_colour::button_face));
        on.fill(band, colours.ground());
        if (layout.floats)
            on.outline(layout.outer, os_system_colour(system_colour::button_shadow));
        else if (!record.has(dock_flag::no_separator))
            gfx_draw_etched_line(on, band.corner(),
                                 layout.vertical ? point{band.left, band.bottom} : point{band.right, band.top});
        for (const caption_button& button : layout.buttons)
            ctl_dock_draw_button(on, record.window, button, colours.ink());
        draw_text_and_gripper(on, layout, colours);
    }
    m.pass(msg::paint_frame{on, frame.outer.shrunk(layout.widths)});
}

// The mouse.

void set_hot(const ctl_dock_record& record, zone over) {
    if (!caption_layout(record).button(over)) over = zone::frame;
    if (std::exchange(os_data<caption_mouse>(record.window).over, over) == over) return;
    os_invalidate_frame(record.window);
    os_show_tip({}, {});
    if (over == zone::frame)
        os_kill_timer(record.window, tip_timer);
    else
        os_set_timer(record.window, tip_timer, tip_delay);
}

void show_tip(const ctl_dock_record& record) {
    os_kill_timer(record.window, tip_timer);
    const caption_layout layout(record);
    const std::u32string title = record.title.empty() ? os_text(record.window) : record.title;
    if (const caption_button* const button = layout.button(os_data<caption_mouse>(record.window).over))
        os_show_tip(os_pointer(), std::u32string(button->tip) + U' ' + title);
}

// Each move of the mouse asks this too, which is how the buttons light up.
void test_hit(const ctl_dock_record& record, message& m, msg::hit_test& test) {
    if (test.is == zone::frame) test.is = caption_layout(record).zone_at(test.at);
    set_hot(record, test.is);
    m.pass();
}

reply press(const ctl_dock_record& record, message& m, const msg::frame_mouse_down& down) {
    const window_id window = record.window;
    const caption_layout layout(record);
    const bool is_ours = layout.widths != margins{};
    if (is_ours && down.which == button::right) return true; // the menu comes with the release
    if (down.which != button::left) return m.pass();
    if (layout.button(down.in)) {
        os_data<caption_mouse>(window).pressed = down.in;
        os_invalidate_frame(window);
        return true;
    }
    if (down.in != zone::caption || (down.twice && !is_ours)) return m.pass();
    const bool is_normal = ctl_dock_query_state(window) == window_state::normal;
    if (down.twice) {
        if (!is_normal || record.has(dock_flag::maximise_button))
            ctl_dock_min_max(window, is_normal ? window_state::maximised : window_state::normal);
        return true;
    }
    if (os_state(window) == window_state::maximised) return true;
    if (ctl_dock_begin_drag(window, down.on_screen, grasped_by::caption)) return true;
    return layout.floats || !is_ours ? m.pass() : true;
}

reply release(const ctl_dock_record& record, message& m, const msg::frame_mouse_up& up) {
    const window_id window = record.window;
    const caption_layout layout(record);
    if (layout.widths == margins{}) return m.pass();
    if (up.which == button::right) return ctl_dock_show_menu(window, up.on_screen) ? true : m.pass();
    os_invalidate_frame(window);
    const caption_button* const button = layout.button(up.in);
    if (std::exchange(os_data<caption_mouse>(window).pressed, zone::frame) != up.in || !button) return true;
    set_hot(record, zone::frame);
    if (up.in == zone::close_button)
        os_send(window, msg::close_asked{});
    else
        ctl_dock_min_max(window, button->leads_to);
    return true;
}

reply press_client(const ctl_dock_record& record, message& m, const msg::mouse_down& down) {
    if (down.which == button::left && record.has(dock_flag::caption_hidden))
        ctl_dock_begin_drag(m.to, os_to_screen(m.to, down.at), grasped_by::client);
    return m.pass();
}

reply offer_menu(message& m, const msg::context_menu& asked) {
    const window_id window = m.to;
    if (const reply taken = m.pass()) return taken;
    return ctl_docked_ancestor(asked.over) == window && ctl_dock_show_menu(window, asked.on_screen);
}

} // namespace

reply ctl_dock_caption_proc(message& m) {
    const dock_record held_record = ctl_dock_record_of(m.to);
    if (!held_record) return m.pass();
    const ctl_dock_record& record = *held_record;
    if (m.is<msg::text_set>()) os_invalidate_frame(m.to);
    if (m.is<msg::mouse_left>() || m.is<msg::destroying>()) set_hot(record, zone::frame);
    return m.handle(
        [&](msg::measure_frame& measure) {
            m.pass();
            measure.widths = measure.widths + caption_layout(record).widths;
        },
        [&](msg::paint_frame& frame) { paint(record, m, frame); },
        [&](msg::hit_test& test) { test_hit(record, m, test); },
        [&](msg::timer& tick) { return tick.id == tip_timer ? (show_tip(record), 0) : m.pass(); },
        [&](msg::frame_mouse_down& down) { return press(record, m, down); },
        [&](msg::frame_mouse_up& up) { return release(record, m, up); },
        [&](msg::mouse_down& down) { return press_client(record, m, down); },
        [&](msg::released<msg::mouse_down>& down) { return press_client(record, m, down.input); },
        [&](msg::context_menu& asked) { return offer_menu(m, asked); });
}

} // namespace zalvor
