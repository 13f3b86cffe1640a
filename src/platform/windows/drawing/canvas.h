// Drawing, on windows and images. A window that we draw keeps its pixels, so it may be drawn on at any time; `paint`
// comes only for what was made invalid. Right and bottom edges, and the last point of a line, are left out.
#pragma once

#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/drawing/font.h"
#include "platform/windows/message.h"

#include <functional>
#include <optional>

namespace zalvor {

enum class line_style { solid, dash, dot, dash_dot, dash_dot_dot, none, inside_frame }; // as APL code numbers them

struct pen {
    colour ink = colours::black;
    int width = 1;
    line_style style = line_style::solid;
    std::optional<colour> ground = {}; // between the dashes
    static pen none() { return {.style = line_style::none}; }
};

enum class fill_style { none = -1, solid, horizontal, vertical, falling, rising, cross, diagonal_cross, half_tone };

struct brush {
    colour ink = colours::white;
    fill_style style = fill_style::solid;
    std::optional<colour> ground = {}; // between the lines of a pattern
    image tile = {};                   // in place of all that
    static brush none() { return {.style = fill_style::none}; }
};

struct text_style {
    font face = {};
    colour ink = colours::black;
    std::optional<colour> ground = {};
};

// How what is drawn (the ink) meets what is there (the ground), in the order in which APL code numbers them.
// clang-format off
enum class raster_op {
    black = 1, nor, ground_without_ink, not_ink, ink_without_ground, invert, exclusive_or, nand,
    both, equal, keep, ground_or_not_ink, copy, ink_or_not_ground, either, white,
};
// clang-format on

enum class arc_ends { open, chord, pie };

// What the desktop's style can draw.
// clang-format off
enum class look_part {
    push_button, tool_button, check_box, radio_button, combo_button, edit_frame, group_frame, header, tab, tab_pane,
    arrow_up, arrow_down, arrow_left, arrow_right, close_mark, minimise_mark, maximise_mark, restore_mark,
    size_grip, gripper, focus_frame, selection, line_frame, sunken_frame, raised_frame, etched_frame,
    information_icon, warning_icon, error_icon, question_icon,
};
// clang-format on
struct look_state {
    bool disabled = false, pressed = false, checked = false, hot = false, focused = false, is_default = false;
};

class canvas {
  public:
    virtual ~canvas() = default;

    // Origin, clip and raster operation. A clip only ever shrinks: save before, and restore.
    virtual void save() = 0;
    virtual void restore() = 0;
    virtual void translate(point by) = 0;
    virtual void clip(const region& to) = 0;
    virtual void mix(raster_op how) = 0;

    virtual void fill(rect area, const brush& with) = 0;
    virtual void polyline(std::span<const point> points, const pen& with) = 0;
    virtual void polygon(std::span<const point> points, const pen& edge, const brush& inside) = 0;
    virtual void rectangle(rect area, const pen& edge, const brush& inside, extent corner_radii = {}) = 0;
    virtual void ellipse(rect area, const pen& edge, const brush& inside) = 0;
    // In degrees, anticlockwise from three o'clock.
    virtual void arc(rect area, double from, double sweep, arc_ends ends, const pen& edge, const brush& inside) = 0;

    virtual void text(point corner, std::u32string_view line, const text_style& style) = 0; // turned, if its font is
    virtual void text(rect area, std::u32string_view text, const text_style& style, text_layout layout) = 0; // clipped
    virtual void cells(point corner, std::u32string_view line, int cell_width, const text_style& style) = 0;

    virtual void picture(rect to, const image& from, rect part) = 0; // stretched if need be
    virtual void draw_part(look_part which, rect area, look_state state = {}) = 0;

    // What is drawn in many steps asks this between them, and ends early.
    std::function<bool()> gives_up;
    bool is_abandoned() const { return gives_up && gives_up(); }

    void fill(rect area, colour with) { fill(area, brush{with}); }
    void line(point from, point to, const pen& with) { polyline(std::initializer_list<point>{from, to}, with); }
    void outline(rect area, colour with) { rectangle(area, {with}, brush::none()); }
    void picture(point corner, const image& from) {
        if (from) picture(rect::at(corner, from->size()), from, rect::of(from->size()));
    }
    void invert(rect area) {
        save();
        mix(raster_op::invert);
        fill(area, colours::black);
        restore();
    }
};

// A canvas on a window's client area. When it ends, what was drawn shows, even while nobody takes messages.
// It is false for a dead window, a stock control and an empty one.
class window_canvas {
  public:
    window_canvas(window_id window, std::unique_ptr<canvas> on) : window(window), on(std::move(on)) {}
    window_canvas(window_canvas&&) = default;
    ~window_canvas();
    explicit operator bool() const { return bool(on); }
    canvas* operator->() const { return on.get(); }
    canvas& operator*() const { return *on; }

  private:
    window_id window;
    std::unique_ptr<canvas> on;
};
window_canvas os_draw(window_id window);
std::unique_ptr<canvas> os_draw(const image& on); // null without Qt

void os_invalidate(window_id window);
void os_invalidate(window_id window, rect area);
void os_invalidate_frame(window_id window);
void os_freeze(window_id window, bool frozen); // the screen shows no change in it or its children meanwhile
void os_update(window_id window);              // paints now what is invalid in it and in its children, and shows it

image os_snapshot(window_id window); // as the user would see it, with frame and children, shown or not

} // namespace zalvor
