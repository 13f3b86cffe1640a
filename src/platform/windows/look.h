// How windows look: the system's colours and sizes, and the colours, font, icon and tip of each window.
// Parts of controls are drawn by canvas::draw_part.
#pragma once

#include "platform/windows/drawing/canvas.h"

namespace zalvor {

// In the order in which APL code numbers them.
// clang-format off
enum class system_colour {
    scroll_bar, desktop, active_caption, inactive_caption, menu, window, window_frame, menu_text, window_text,
    caption_text, active_border, inactive_border, workspace, highlight, highlight_text, button_face, button_shadow,
    grey_text, button_text, inactive_caption_text, button_highlight, dark_shadow, light, tip_text, tip,
    unused, link, active_caption_end, inactive_caption_end, menu_highlight, menu_bar, count,
};
// clang-format on
colour os_system_colour(system_colour which); // needs no Qt; black for a number that is none

// Programs choose colours of their own to go with these, so they are light whatever the desktop's are. A window that
// follows the desktop's shade has others where that is dark, with all that is made in it or owned by it from then on.
// While it is served, os_system_colour gives them by itself; whoever asks at another time says for which window.
bool os_desktop_is_dark(); // so far as it says
void os_follow_shade(window_id top_level);
class colours_of_window {
  public:
    explicit colours_of_window(window_id window);
    ~colours_of_window();
    colours_of_window(const colours_of_window&) = delete;

  private:
    const bool before;
};

// In pixels.
enum class metric {
    border,
    edge,         // a sunken or raised border
    sizing_frame, // this and the captions are for frames that we draw
    caption_height,
    small_caption_height,
    menu_bar_height,
    scroll_bar_width,
    check_box_size,
    icon_size,
    small_icon_size,
    cursor_size,
    drag_distance,
};
int os_metric(metric which);

// A plain window's background is laid before it paints. A stock control takes the brush's ink. Nothing: the usual one.
void os_set_background(window_id window, std::optional<brush> background);
brush os_background(window_id window);
void os_set_text_colour(window_id window, std::optional<colour> ink);
void os_set_font(window_id window, font face);
text_style os_text_style(window_id window); // those two, for a plain window to draw with; grey while it is disabled

void os_set_icon(window_id top_level, const image& icon);
void os_set_opacity(window_id top_level, double part);
void os_set_hole_colour(window_id top_level, std::optional<colour> hole); // wherever it shows that, it is not there
// For effects: only this part of a window shows, and a child is shifted. Its place stays as it is. Nothing: all of it.
void os_show_part(window_id window, std::optional<rect> part, point shift = {});

void os_set_tip(window_id window, std::u32string_view text);         // comes when the pointer rests there
void os_set_spoken_name(window_id window, std::u32string_view text); // of a field, by a screen reader
void os_show_tip(point on_screen, std::u32string_view text);         // an empty text hides it

} // namespace zalvor
