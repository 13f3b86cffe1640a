#include "platform/windows/look.h"

#include "platform/windows/desktop/guest.h"
#include "platform/windows/desktop/shade.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"
#include "platform/windows/window_record.h"

namespace zalvor {

namespace {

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
constexpr std::uint32_t dark_face = 0x2B2D30, dark_paper = 0x1E1F22, dark_writing = 0xDFE1E5, dark_accent = 0x2F7DB5,
                        dark_dull = 0x3C3F43, dark_line = 0x55585E, dark_shadow = 0x1A1B1D;
constexpr std::uint32_t dark_colours[] = {
    /* scroll_bar */ 0x35373B, /* desktop */ 0x1F3A54, /* active_caption */ dark_accent, /* inactive_caption */ dark_dull,
    /* menu */ dark_face, /* window */ dark_paper, /* window_frame */ dark_line, /* menu_text */ dark_writing,
    /* window_text */ dark_writing, /* caption_text */ 0xFFFFFF, /* active_border */ dark_line,
    /* inactive_border */ dark_dull, /* workspace */ dark_shadow, /* highlight */ dark_accent,
    /* highlight_text */ 0xFFFFFF, /* button_face */ dark_face, /* button_shadow */ dark_shadow, /* grey_text */ 0x84878D,
    /* button_text */ dark_writing, /* inactive_caption_text */ 0xA8ABB0, /* button_highlight */ 0x4A4D52,
    /* dark_shadow */ 0x101112, /* light */ 0x404347, /* tip_text */ dark_writing, /* tip */ 0x3C3F43,
    /* unused */ dark_writing, /* link */ 0x6CB2FF, /* active_caption_end */ dark_accent,
    /* inactive_caption_end */ dark_dull, /* menu_highlight */ dark_accent, /* menu_bar */ dark_face,
};
// clang-format on
constexpr auto colour_count = std::size_t(system_colour::count);
static_assert(std::size(system_colours) == colour_count && std::size(dark_colours) == colour_count,
              "a system colour has none");

void colours_changed(const window_record& window) {
    window.peer->set_colours(window.ink, window.background ? std::optional(window.background->ink) : std::nullopt);
    os_invalidate(window.id);
    os_invalidate_frame(window.id);
}

window_id shade_follower = window_id::none;
struct shade_has_changed {};

void take_shade(window_record& window, bool dark) {
    window.dark = dark;
    const colours_of_window its_own(window.id);
    window.peer->take_shade();
    colours_changed(window);
}

void follow_desktop_shade() {
    const bool dark = os_desktop_is_dark();
    std::vector<window_id> left = os_top_level_windows();
    while (!left.empty()) {
        const window_id id = left.back();
        left.pop_back();
        for (const window_id child : os_children(id)) left.push_back(child);
        window_record* const window = find_real_window(id);
        if (!window || !window->plan.follows_shade || window->dark == dark) continue;
        take_shade(*window, dark);
        os_send(id, msg::shade_changed{});
    }
    if (os_shade_changed) os_shade_changed();
}

} // namespace

colour os_system_colour(system_colour which) {
    if (std::size_t(which) >= std::size_t(system_colour::count)) return {};
    return colour::hex((dark_now ? dark_colours : system_colours)[std::size_t(which)]);
}

// Whoever has asked wants to follow.
bool os_desktop_is_dark() {
    if (shade_follower == window_id::none)
        shade_follower = os_create_window(
            {}, [](message& m) { return m.handle([](shade_has_changed&) { follow_desktop_shade(); }); });
    return the_backend() && the_backend()->desktop_is_dark();
}

void follow_shade_later() { os_post(shade_follower, shade_has_changed{}); }

void os_follow_shade(window_id id) {
    window_record* const window = find_real_window(id);
    if (!window) return;
    window->plan.follows_shade = true;
    if (const bool dark = os_desktop_is_dark(); window->dark != dark) take_shade(*window, dark);
}

colours_of_window::colours_of_window(window_id id) : before(dark_now) {
    const window_record* const window = find_window(id);
    if (window) dark_now = window->dark;
}
colours_of_window::~colours_of_window() { dark_now = before; }

int os_metric(metric which) {
    constexpr int usual_dpi = 96;
    const auto on_this_screen = [](int pixels) {
        static const int dpi = os_can_make_windows() ? os_screen_dpi() : usual_dpi;
        return (pixels * dpi + usual_dpi / 2) / usual_dpi;
    };
    switch (which) {
    case metric::border: return 1;
    case metric::edge: return 2;
    case metric::sizing_frame:
    case metric::drag_distance: return 4;
    case metric::caption_height: return os_metric(metric::menu_bar_height);
    case metric::small_caption_height: return os_metric(metric::menu_bar_height) - os_metric(metric::sizing_frame);
    case metric::menu_bar_height: return the_backend() ? the_backend()->menu_bar_height() : 22;
    case metric::scroll_bar_width:
    case metric::check_box_size: return on_this_screen(14);
    case metric::icon_size:
    case metric::cursor_size: return 32;
    case metric::small_icon_size: return 16;
    }
    return 0;
}

void os_set_background(window_id id, std::optional<brush> background) {
    window_record* const window = find_real_window(id);
    if (!window) return;
    window->background = std::move(background);
    colours_changed(*window);
}

brush os_background(window_id id) {
    const colours_of_window its_own(id);
    const window_record* const window = find_window(id);
    return window && window->background ? *window->background : brush{os_system_colour(system_colour::button_face)};
}

void os_set_text_colour(window_id id, std::optional<colour> ink) {
    window_record* const window = find_real_window(id);
    if (!window) return;
    window->ink = ink;
    colours_changed(*window);
}

void os_set_font(window_id id, font face) {
    window_record* const window = find_real_window(id);
    if (!window || window->face == face) return;
    window->peer->set_font(window->face = std::move(face));
    os_invalidate(id);
}

text_style os_text_style(window_id id) {
    const colours_of_window its_own(id);
    const window_record* const window = find_window(id);
    if (!window) return {};
    const colour ink = window->ink.value_or(os_system_colour(system_colour::window_text));
    return {window->face ? window->face : os_usual_font(),
            window->plan.enabled ? ink : os_system_colour(system_colour::grey_text)};
}

void os_set_icon(window_id id, const image& icon) {
    if (const window_record* const window = find_real_window(id)) window->peer->set_icon(icon);
}

bool os_embed_window(window_id host, std::uint64_t guest) {
    const window_record* const window = find_real_window(host);
    return window && window->peer->embed(guest);
}

void os_ask_whether_presses_are_told(window_id host, int about) {
    if (const window_record* const window = find_real_window(host)) window->peer->ask_whether_presses_are_told(about);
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

void os_set_spoken_name(window_id id, std::u32string_view text) {
    if (const window_record* const window = find_real_window(id)) window->peer->set_spoken_name(text);
}

void os_set_spoken_text(window_id plain, std::shared_ptr<const spoken_text> text) {
    if (const window_record* const window = find_real_window(plain)) window->peer->set_spoken_text(std::move(text));
}

bool os_has_reader() {
    backend* const qt = loaded_backend();
    return qt && qt->has_reader();
}

void os_speak_printed(window_id plain, std::u32string_view text) {
    if (const window_record* const window = find_real_window(plain)) window->peer->speak_printed(text);
}

void os_show_tip(point on_screen, std::u32string_view text) {
    if (backend* const qt = loaded_backend()) qt->show_tip(on_screen, text);
}

} // namespace zalvor
