/*
 * Keeps the look of each window and answers questions about the system's colours and sizes. The
 * setters for background, text colour and font write to the window's record first and then tell
 * its peer, so that the getters can answer from the record alone. Icon, opacity, hole colour,
 * shown part and tip go straight to the peer, and no copy of them is kept here. An id for which no
 * window is found makes a setter do nothing and a getter give a default.
 */
#include "platform/windows/look.h"

#include "platform/windows/inner/window_record.h"

namespace zalvor {

namespace {

// Programs choose colours of their own to go with these, so they are light whatever the desktop's are.
constexpr std::uint32_t face = 0xEFEFEF, paper = 0xFFFFFF, writing = 0x000000, accent = 0x308CC6, dull = 0xD4D4D4,
                        line = 0xABABAB, shadow = 0x9F9F9F;
// clang-format off
constexpr std::uint32_t system_colours[] = {
    /* scroll_bar */ 0xE4E4E4, /* desktop */ 0x3A6EA5, /* active_caption */ accent, /* inactive_caption */ dull,
    /* menu */ paper, /* window */ paper, /* window_frame */ line, /* menu_text */ writing, /* window_text */ writing,
    /* caption_text */ paper, /* active_border */ line, /* inactive_border */ dull, /* workspace */ shadow,
    /* highlight */ accent, /* highlight_text */ paper, /* button_face */ face, /* button_shadow */ shadow,
    /* grey_text */ 0x8C8C8C, /* button_text */ writing, /* inactive_caption_text */ 0x505050,
    /* button_highlight */ paper, /* dark_shadow */ 0x767676, /* light */ 0xE3E3E3, /* tip_text */ writing,
    /* tip */ 0xFFFFDC, /* unused */ writing, /* link */ 0x0066CC, /* active_caption_end */ accent,
    /* inactive_caption_end */ dull, /* menu_highlight */ accent, /* menu_bar */ face,
};
// clang-format on
static_assert(std::size(system_colours) == std::size_t(system_colour::count));

// Call it after the record has changed, since it reads both colours from there. The peer gets only
// the ink of the background brush, or nothing where none is set.
void colours_changed(const window_record& window) {
    window.peer->set_colours(window.ink, window.background ? std::optional(window.background->ink) : std::nullopt);
    os_invalidate(window.id);
}

} // namespace

// The cast to an unsigned type lets one comparison catch both ends: -1 becomes a huge number, and
// `count`, which is 31, lies just past the last entry.
colour os_system_colour(system_colour which) {
    return std::size_t(which) < std::size(system_colours) ? colour::hex(system_colours[std::size_t(which)]) : colour{};
}

int os_metric(metric which) {
    switch (which) {
    case metric::border: return 1;
    case metric::edge: return 2;
    case metric::sizing_frame:
    case metric::drag_distance: return 4;
    // Both caption heights follow the menu bar's, so they change with the backend. Without one
    // they are 22 and 22 - 4 = 18.
    case metric::caption_height: return os_metric(metric::menu_bar_height);
    case metric::small_caption_height: return os_metric(metric::menu_bar_height) - os_metric(metric::sizing_frame);
    case metric::menu_bar_height: return the_backend() ? the_backend()->menu_bar_height() : 22;
    case metric::scroll_bar_width:
    case metric::check_box_size: return 14;
    case metric::icon_size:
    case metric::cursor_size: return 32;
    case metric::small_icon_size: return 16;
    }
    // Reached only by a number that is no enumerator, as after a cast.
    return 0;
}

void os_set_background(window_id id, std::optional<brush> background) {
    window_record* const window = find_real_window(id);
    if (!window) return;
    window->background = std::move(background);
    colours_changed(*window);
}

// With no brush of its own, or no such window, the answer is a brush of the button face, 0xEFEFEF.
brush os_background(window_id id) {
    const window_record* const window = find_window(id);
    return window && window->background ? *window->background : brush{os_system_colour(system_colour::button_face)};
}

void os_set_text_colour(window_id id, std::optional<colour> ink) {
    window_record* const window = find_real_window(id);
    if (!window) return;
    window->ink = ink;
    colours_changed(*window);
}

// Setting the font that the window already has ends early, and so causes no repaint.
void os_set_font(window_id id, font face) {
    window_record* const window = find_real_window(id);
    if (!window || window->face == face) return;
    // The peer is given the record's font, because the parameter has been moved from by then.
    window->peer->set_font(window->face = std::move(face));
    os_invalidate(id);
}

text_style os_text_style(window_id id) {
    const window_record* const window = find_window(id);
    if (!window) return {};
    // A window without an ink of its own writes in the system's window text colour, not in button
    // text.
    const colour ink = window->ink.value_or(os_system_colour(system_colour::window_text));
    // Being disabled outweighs the window's own ink: a window with red ink gets 0x8C8C8C while it
    // is disabled, and red again afterwards, as the record is not touched.
    return {window->face ? window->face : os_usual_font(),
            window->plan.enabled ? ink : os_system_colour(system_colour::grey_text)};
}

void os_set_icon(window_id id, const image& icon) {
    if (const window_record* const window = find_real_window(id)) window->peer->set_icon(icon);
}

void os_set_opacity(window_id id, double part) {
    if (const window_record* const window = find_real_window(id)) window->peer->set_opacity(part);
}

void os_set_hole_colour(window_id id, std::optional<colour> hole) {
    if (const window_record* const window = find_real_window(id)) window->peer->set_hole_colour(hole);
}

void os_show_part(window_id id, std::optional<rect> part, point shift) {
    if (const window_record* const window = find_real_window(id)) window->peer->show_part(part, shift);
}

void os_set_tip(window_id id, std::u32string_view text) {
    if (const window_record* const window = find_real_window(id)) window->peer->set_tip(text);
}

// Belongs to no window, so it needs only a backend; while none is loaded, nothing happens.
void os_show_tip(point on_screen, std::u32string_view text) {
    if (backend* const qt = loaded_backend()) qt->show_tip(on_screen, text);
}

} // namespace zalvor
