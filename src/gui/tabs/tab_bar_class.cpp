// TabBar and TabBtn. Each TabBtn has a place of its own in the bar, and is drawn in the colour of its page, with two
// corners cut off. Its Align is the side at which it joins that page. The pages lie on one another, the chosen on top.
#include "gui/bars/scroll_strip.h"
#include "gui/classes/align_sides.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/common/window_class.h"
#include "gui/dragging/object_dragging.h"
#include "gui/events/methods.h"
#include "gui/fonts/object_fonts.h"
#include "gui/input/key_events.h"
#include "gui/objects/object_inherit.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "gui/objects/tab_links.h"
#include "gui/places/places.h"
#include "gui/properties/values/colour_values.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/text_values.h"
#include "gui/tabs/tab_classes.h"
#include "gui/tabs/tab_pages.h"
#include "gui/windows/initial_rect.h"
#include "gui/windows/object_look.h"
#include "gui/windows/placement.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"

#include <cmath>
#include <numbers>

namespace zalvor {

namespace {

using c = gui_class;
using enum system_colour;

constexpr int cut = 2; // off the corners

bool is_shown_tab(object_number object) { return gui_is(object, c::tab_btn) && settings_of(object).visible; }

// Shape.

box_side joining_side(object_number tab) { return gui_side_of(settings_of(tab).align); }

// From one end of the joining side to the other; those ends lie just outside the rectangle.
std::array<point, 6> ctl_tab_outline_points(rect r, box_side side, int inset = 0) {
    const bool upright = side_is_upright(side), at_start = side == box_side::top || side == box_side::left;
    if (upright) r = r.transposed();
    const int first = r.left + inset, last = r.right - 1 - inset, inwards = at_start ? -1 : 1;
    const int join = at_start ? r.top - 1 : r.bottom, end = at_start ? r.bottom - 1 : r.top;
    const int tip = end + inwards * inset, shoulder = end + inwards * cut;
    std::array<point, 6> points{{{first, join},
                                 {first, shoulder},
                                 {r.left + cut, tip},
                                 {r.right - 1 - cut, tip},
                                 {last, shoulder},
                                 {last, join}}};
    if (upright)
        for (point& one : points) std::swap(one.x, one.y);
    return points;
}

bool outline_contains(object_number tab, point at) {
    const rect place = gui_object_pixel_rect(tab);
    if (!is_shown_tab(tab) || !place.contains(at)) return false;
    const auto points = ctl_tab_outline_points(place, joining_side(tab));
    const auto side_of = [&](point from, point to, point p) {
        return std::int64_t(to.x - from.x) * (p.y - from.y) - std::int64_t(to.y - from.y) * (p.x - from.x);
    };
    for (std::size_t i = 1; i < points.size(); ++i)
        if (side_of(points[i - 1], points[i], at) * side_of(points[i - 1], points[i], place.centre()) < 0) return false;
    return true;
}

// Of two neighbours that overlap, the one nearer to the chosen tab lies on top; in other rows the later one.
rect uncovered_part(object_number tab) {
    const bool upright = side_is_upright(joining_side(tab));
    const auto turned = [=](rect area) { return upright ? area.transposed() : area; };
    const auto flat = [=](object_number n) { return turned(gui_object_pixel_rect(n)); };
    const gui_record& record = pock_object_record(tab);
    const object_number chosen = ctl_tab_selection(record.parent);
    rect part = flat(tab);
    const bool is_beyond_chosen = chosen && flat(chosen).top == part.top && flat(chosen).left < part.left;
    for (const object_number above : {is_beyond_chosen ? record.prev_sibling : record.next_sibling, chosen}) {
        if (tab == chosen || !is_shown_tab(above) || (flat(above) & part).height() < part.height() / 2) continue;
        if (flat(above).left > part.left)
            part.right = flat(above).left;
        else
            part.left = std::min(part.right, flat(above).right);
    }
    return turned(part);
}

bool hits_outline(const point_query& query) {
    const object_number tab = query.object, chosen = ctl_tab_selection(gui_parent_handle(tab));
    return outline_contains(tab, query.at) && uncovered_part(tab).contains(query.at) &&
           (chosen == tab || !outline_contains(chosen, query.at));
}

// Painting.

bool has_focus(object_number page) { return page && os_contains(gui_object_hwnd(page), os_focus()); }

colour ground_of(object_number tab, object_number page) {
    if (page) return gui_object_bg_colour(page);
    return gui_colour_of_spec(settings_of(tab).bcol).value_or(os_system_colour(button_face));
}

gui_edge_style edge_of(object_number tab, object_number page) { return gui_get_border_style(page ? page : tab); }

// The light comes from the top left: it falls on the outline up to a point that depends on the side.
void draw_bevel(canvas& on, rect place, box_side side, bool is_raised) {
    std::size_t last_lit = 3;
    if (side == box_side::left) last_lit = 1;
    if (side == box_side::top) last_lit = 2;
    const auto points = ctl_tab_outline_points(place, side, 1);
    on.polyline(std::span(points).first(last_lit + 1),
                {os_system_colour(is_raised ? button_highlight : button_shadow)});
    on.polyline(std::span(points).subspan(last_lit), {os_system_colour(is_raised ? button_shadow : button_highlight)});
}

void gfx_draw_tab_shape(canvas& on, object_number tab, object_number page, bool is_chosen) {
    const rect place = gui_object_pixel_rect(tab);
    const box_side side = joining_side(tab);
    const gui_edge_style edge = edge_of(tab, page);
    const colour ground = ground_of(tab, page);
    const bool stands_back = ground == os_system_colour(button_face) && !is_chosen;
    on.polygon(ctl_tab_outline_points(place, side),
               {os_system_colour(settings_of(tab).border == gui_border::none ? window_frame : dark_shadow)},
               {stands_back ? os_system_colour(light) : ground});
    if (edge == gui_edge_style::plinth || edge == gui_edge_style::recess) {
        draw_bevel(on, place, side, edge == gui_edge_style::plinth);
    } else if (is_chosen) { // each line of it is as long as the corners leave it
        const box_side tip = side_opposite(side);
        for (int depth = 0; depth < cut; ++depth) {
            const int ends = cut - depth;
            on.fill(side_strip(place.shrunk(side_margin(tip, depth)), tip, 1)
                        .shrunk(side_is_upright(side) ? margins{0, ends, 0, ends} : margins{ends, 0, ends, 0}),
                    os_system_colour(highlight));
        }
    }
}

// These answer the box of the text.
rect draw_rotated_caption(canvas& on, point centre, const std::u32string& text, const text_style& style) {
    constexpr double half_turn = 1800;
    const double angle = style.face->plan().rotation / half_turn * std::numbers::pi;
    const double cos = std::cos(angle), sin = std::sin(angle);
    const double width = style.face->width(text), height = style.face->metrics().height;
    const auto half = [](double pixels) { return gui_round_to_pixel(pixels / 2); };
    on.text(centre - point{half(width * cos + height * sin), half(height * cos - width * sin)}, text, style);
    const int across = half(std::abs(width * cos) + std::abs(height * sin));
    const int down = half(std::abs(width * sin) + std::abs(height * cos));
    return rect::at(centre, {}).grown({across, down, across, down});
}

rect draw_stacked_caption(canvas& on, rect area, const std::u32string& text, const text_style& style) {
    const extent cell{style.face->width(U"W"), style.face->metrics().height};
    const int lines = int(std::min<std::size_t>(text.size(), std::max(0, area.height() - cut) / cell.height));
    const rect box =
        rect::at(area.centre() - point{cell.width / 2, lines * cell.height / 2}, {cell.width, lines * cell.height});
    for (int i = 0; i < lines; ++i)
        on.text(rect::at(box.corner() + point{0, i * cell.height}, cell), text.substr(i, 1), style,
                {.across = alignment::centre});
    return box;
}

rect draw_flat_caption(canvas& on, rect area, const std::u32string& text, const text_style& style) {
    text_layout layout{.down = alignment::centre, .one_line = true, .mnemonics = true};
    const extent size = style.face->measure(text, layout);
    area = area.shrunk({cut + 1, 0, cut, 0});
    if (size.width <= area.width()) layout.across = alignment::centre;
    on.text(area, text, style, layout);
    return rect::at(area.centre() - rect::of(size).centre(), size);
}

void ctl_tabbtn_draw_caption(canvas& on, object_number tab, object_number page) {
    std::u32string text = gui_stored_text(tab, prop::caption);
    if (text.empty() && page) text = gui_stored_text(page, prop::caption);
    if (text.empty()) return;
    const font face = win_font_or_usual(page && !gui_stored(tab, prop::font_obj) ? page : tab);
    const auto draw_in = [&](rect area, colour ink) {
        if (face->plan().rotation != 0) return draw_rotated_caption(on, area.centre(), text, {face, ink});
        if (side_is_upright(joining_side(tab))) return draw_stacked_caption(on, area, text, {face, ink});
        return draw_flat_caption(on, area, text, {face, ink});
    };
    const rect area = uncovered_part(tab);
    const bool is_enabled = ctl_tab_enabled(tab),
               is_embossed = !is_enabled && edge_of(tab, page) != gui_edge_style::none;
    if (is_embossed) draw_in(area.moved({1, 1}), os_system_colour(button_highlight));
    const rect box = draw_in(area, is_enabled ? gui_object_fg_colour(tab) : os_system_colour(grey_text));
    if (has_focus(page))
        on.draw_part(look_part::focus_frame, box.grown({cut, 0, cut, 0}) & area.shrunk(cut), {.focused = true});
}

void ctl_tabbtn_paint(object_number tab, canvas& on) {
    const object_number page = ctl_tab_page_of(tab);
    const rect place = gui_object_pixel_rect(tab);
    const bool is_chosen = ctl_tab_selection(gui_parent_handle(tab)) == tab;
    on.save();
    on.clip(uncovered_part(tab));
    gfx_draw_tab_shape(on, tab, page, is_chosen);
    if (!is_chosen && os_frame_widths(gui_object_hwnd(page)) == margins{})
        on.fill(side_strip(place, joining_side(tab), 1), os_system_colour(window_frame));
    ctl_tabbtn_draw_caption(on, tab, page);
    on.restore();
}

void draw(object_number tab, canvas& on) {
    const object_number chosen = ctl_tab_selection(gui_parent_handle(tab));
    if ((gui_object_pixel_rect(tab) & gui_get_rect(gui_parent_handle(tab))).empty()) return;
    ctl_tabbtn_paint(tab, on);
    if (chosen != tab && is_shown_tab(chosen) && !(gui_object_pixel_rect(tab) & gui_object_pixel_rect(chosen)).empty())
        ctl_tabbtn_paint(chosen, on);
}

// The line that the tabs stand on, unless the frame of the page is that.
void paint_base_line(object_number bar, canvas& on) {
    const object_number chosen = ctl_tab_selection(bar);
    if (chosen && os_frame_widths(gui_object_hwnd(ctl_tab_page_of(chosen))) == margins{})
        on.fill(side_strip(gui_get_rect(bar), joining_side(chosen), 1), os_system_colour(window_frame));
}

void ctl_tabbtn_repaint_joins(object_number bar) {
    os_invalidate(gui_object_hwnd(bar));
    os_invalidate_frame(gui_object_hwnd(ctl_tab_page_of(ctl_tab_selection(bar))));
}

void follow_focus(window_id from, window_id to) {
    for (const window_id window : {from, to})
        for (object_number at = gui_object_of_window(window); at && at != root_object; at = gui_parent_handle(at))
            if (const object_number tab = ctl_page_tab_of(at); gui_is(tab, c::tab_btn))
                os_invalidate(gui_parent_window(tab));
}

// Choosing.

// The focus is left alone.
void choose_on_bar(object_number bar, object_number tab) {
    const object_number before = ctl_tab_selection(bar);
    const window_id former_page = gui_object_hwnd(before == tab ? 0 : ctl_tab_page_of(before));
    ctl_note_selection(bar, tab);
    os_lower_window(former_page);
    os_invalidate_frame(former_page);
    if (tab) ctl_tabbar_scroll_into_view(bar, gui_object_pixel_rect(tab));
    ctl_tabbar_refresh(bar);
}

void ctl_tabbar_command_select(object_number tab) {
    if (ctl_tab_enabled(tab)) evt_select(tab);
}

void ctl_tabbar_mouse_down(object_number bar, point at) {
    ctl_tabbar_command_select(gui_drawn_child_at(bar, at, is_shown_tab));
}

reply bar_procedure(object_number bar, message& m) {
    if (const auto* const paint = m.as<msg::paint>())
        paint_base_line(bar, paint->on);
    else if (const auto* const press = m.as<msg::mouse_down>(); press && press->which == button::left)
        ctl_tabbar_mouse_down(bar, press->at);
    else if (m.is<msg::enabled>() || m.is<msg::moved>() || m.is<msg::children_scrolled>())
        ctl_tabbtn_repaint_joins(bar);
    else
        return win_scroll_strip_procedure(bar, m);
    return 0;
}

// The routines.

void create_bar(const creation& made) {
    [[maybe_unused]] static const bool observing = (os_observe_focus(follow_focus), true);
    gui_create_window(made.object, {}, bar_procedure);
}

void tab_bar_child_changed(object_number bar, gui_class of, child_change) {
    if (of != c::tab_btn) return;
    if (ctl_tab_selection(bar) == 0) choose_on_bar(bar, gui_child_of_class(bar, c::tab_btn));
    ctl_tabbar_refresh(bar);
}

void create_tab(const creation& made) {
    gui_move_object(made.object, gui_initial_rect(made.object));
    if (ctl_starts_selected(made)) ctl_note_selection(gui_parent_handle(made.object), made.object);
}

void ctl_tabbtn_moved(object_number tab) {
    win_layout_children(gui_parent_handle(tab));
    ctl_tabbtn_repaint_joins(gui_parent_handle(tab));
}

bool tab_method(method_call& call) {
    constexpr word button_item = 5;
    switch (call.number) {
    case gui_event::select: ctl_tabbar_select(gui_parent_handle(call.object), call.object); return true;
    case gui_event::mouse_down:
        if (evt_message_int(call, button_item, 0) == int(button::left)) ctl_tabbar_command_select(call.object);
        return true;
    default: return false;
    }
}

const class_routines placed_by_outline = [] { // not all of its rectangle is a hit
    class_routines routines = placed_routines;
    routines.hit = hits_outline;
    return routines;
}();
const class_routines dragged_by_outline = [] {
    class_routines routines = dragged_rectangles;
    routines.base = &placed_by_outline;
    return routines;
}();

} // namespace

const class_routines tab_bar_routines{.base = &scrolling_bar_routines,
                                      .create = create_bar,
                                      .store = ctl_store_selection,
                                      .child_changed = tab_bar_child_changed,
                                      .get = ctl_tab_get_tabobj};

const class_routines tab_btn_routines{.base = &dragged_by_outline,
                                      .create = create_tab,
                                      .finish = [](object_number tab, const gui_desc&) { ctl_tabbtn_moved(tab); },
                                      .draw = draw,
                                      .font_changed = gui_invalidate_object_rect,
                                      .get = ctl_tab_get_tabobj,
                                      .method = tab_method};

void ctl_tabbar_select(object_number bar, object_number tab) {
    choose_on_bar(bar, tab);
    const object_number page = ctl_tab_page_of(tab);
    if (page && !has_focus(page) && !ctl_user_stays_beside(page)) os_set_focus(gui_object_hwnd(page));
}

void ctl_page_activated(object_number page) {
    const object_number tab = ctl_page_tab_of(page), bar = gui_parent_handle(tab);
    if (gui_is(tab, c::tab_btn) && ctl_tab_selection(bar) != tab) choose_on_bar(bar, tab);
}

void ctl_tabbar_refresh(object_number bar) {
    os_raise_window(gui_object_hwnd(ctl_tab_page_of(ctl_tab_selection(bar))));
    ctl_tabbtn_repaint_joins(bar);
}

void ctl_tab_paint_join(canvas& frame, object_number page) {
    const object_number tab = ctl_page_tab_of(page);
    if (!is_shown_tab(tab) || ctl_tab_selection(gui_parent_handle(tab)) != tab) return;
    const window_id window = gui_object_hwnd(page);
    const margins widths = os_frame_widths(window);
    const box_side side = joining_side(tab);
    const rect in_bar = gui_object_pixel_rect(tab) & gui_get_rect(gui_parent_handle(tab));
    const rect place =
        in_bar.moved(os_from_screen(window, os_to_screen(gui_parent_window(tab), {})) + point{widths.left, widths.top});
    const int depth = std::min({widths.left, widths.top, widths.right, widths.bottom});
    const rect gap = side_strip(place.grown(side_margin(side, depth)), side, depth);
    frame.fill(gap.shrunk(side_is_upright(side) ? margins{0, 1, 0, 1} : margins{1, 0, 1, 0}),
               gui_object_bg_colour(page));
}

} // namespace zalvor
