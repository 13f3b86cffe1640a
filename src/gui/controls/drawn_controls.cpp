// Label, Static and Group: windows that only show something, and that we draw ourselves.
#include "gui/classes/codes/window_codes.h"
#include "gui/common/window_class.h"
#include "gui/controls/basic_controls.h"
#include "gui/fields/field_values.h"
#include "gui/objects/object_inherit.h"
#include "gui/objects/object_tree.h"
#include "gui/places/edges.h"
#include "gui/windows/object_look.h"
#include "platform/windows/desktop/early_windows.h"
#include "platform/windows/look.h"

namespace zalvor {

namespace {

// Label.

void paint_label(object_number object, window_id window, canvas& on) {
    // This inset applies to a label whose parent is a grid and which has no border of its own. Any
    // other label gets the whole client area.
    constexpr margins in_a_cell{.left = 3, .right = 3};
    const gui_settings& of = settings_of(object);
    const std::u32string caption = os_text(window);
    // A line feed in the caption switches the layout: such text starts at the top and may wrap,
    // while a caption without one is centred vertically and never wraps.
    const bool has_lines = caption.find(U'\n') != caption.npos;
    const bool is_cell = gui_parent_is(object, gui_class::grid) && of.border == gui_border::none;
    const text_layout layout{.across = gui_alignment_of(of.justify),
                             .down = has_lines ? alignment::start : alignment::centre,
                             .wrap = has_lines,
                             .mnemonics = true};
    on.text(os_client_rect(window).shrunk(is_cell ? in_a_cell : margins{}), caption, os_text_style(window), layout);
}

// Paint and sketch share one routine, so a sketch on another canvas looks like the window on the
// screen. A change of the enabled state needs no more than an invalidation, because paint_label
// asks for the text style anew each time and keeps nothing between calls.
reply label_procedure(object_number object, message& m) {
    return m.handle([&](msg::paint& paint) { paint_label(object, m.to, paint.on); },
                    [&](msg::sketch& sketch) { paint_label(object, m.to, sketch.on); },
                    [&](msg::enabled&) { os_invalidate(m.to); });
}

void create_label(const creation& made) { gui_create_window(made.object, {}, label_procedure); }

bool apply_to_label(const property_change& change) {
    // paint_label reads the alignment from the settings at each paint, so a repaint is enough to
    // show the new one. The result is false for this code as for all others.
    if (change.code == prop::justify) os_invalidate(gui_object_hwnd(change.object));
    return false;
}

// Static.

colour outline_of_static(object_number object) {
    const gui_settings& of = settings_of(object);
    // A foreground colour that has been set wins over the frame style: a static with white_frame
    // and such a colour gets the colour, not the system's window colour.
    if (of.fcol.mode != colour_spec::not_set) return gui_object_fg_colour(object);
    switch (of.style_code) {
    case gui_style::black_frame: return os_system_colour(system_colour::window_text);
    case gui_style::gray_frame:
    case gui_style::grey_frame: return os_system_colour(system_colour::button_shadow);
    case gui_style::white_frame: return os_system_colour(system_colour::window);
    default: return gui_object_fg_colour(object);
    }
}

// The outline belongs to the frame, so it is drawn along `outer` when the frame is painted, and
// only for a window whose edge is a line. Everything else, including a frame with another edge, is
// passed on.
reply static_procedure(object_number object, message& m) {
    const auto* const paint = m.as<msg::paint_frame>();
    if (!paint || os_style(m.to).edge != border::line) return m.pass();
    paint->on.outline(paint->outer, outline_of_static(object));
    return 0;
}

void create_static(const creation& made) { gui_create_window(made.object, {}, static_procedure); }

// Both codes decide the outline's colour in outline_of_static, and the window is dressed again
// before it is redrawn, so that the paint finds the new look. The frame has to be invalidated as
// well as the inside, since the outline is drawn in answer to paint_frame.
bool apply_to_static(const property_change& change) {
    if (change.code != prop::style && change.code != prop::f_col) return false;
    gui_dress_window(change.object);
    os_invalidate(gui_object_hwnd(change.object));
    os_invalidate_frame(gui_object_hwnd(change.object));
    return false;
}

// Group.

void paint_group_frame(object_number object, canvas& on, rect frame) {
    // The first match wins: a groove is drawn as the etched part, another edge that has a width as
    // a 3D border, and the border setting counts only when there is neither. With no edge and no
    // border nothing is drawn.
    const gui_edge_style edge = gui_get_edge_style(object);
    if (edge == gui_edge_style::groove)
        on.draw_part(look_part::etched_frame, frame);
    else if (gui_edge_width(edge) > 0)
        gfx_draw_3d_border(on, frame, edge);
    else if (settings_of(object).border != gui_border::none)
        on.draw_part(look_part::line_frame, frame);
}

// The caption interrupts the frame's upper edge.
void ctl_paint_group_box(object_number object, window_id window, canvas& on) {
    constexpr int indent = 9;
    constexpr margins gap{.left = 2, .right = 2};
    constexpr text_layout layout{.one_line = true, .mnemonics = true};
    const std::u32string caption = os_text(window);
    const text_style style = os_text_style(window);
    const rect whole = os_client_rect(window);
    // The style may come without a font, but measuring the caption needs one.
    const font face = style.face ? style.face : os_usual_font();
    // Without a caption the title is an empty rectangle of height 0, so the frame then starts at
    // the very top of the client area.
    const rect title = caption.empty() ? rect{} : rect::at({indent, accent_overhang}, face->measure(caption, layout));
    // The frame may be drawn anywhere but in the title, widened by 2 on the left and right, so its
    // upper line stops just short of the text on both sides.
    region around = whole;
    around.remove(title.grown(gap));
    on.save();
    on.clip(around);
    // The frame's top moves down by half the title's height: for a title 16 high it starts 8 below
    // the upper edge of the client area.
    paint_group_frame(object, on, whole.shrunk(margins{.top = title.height() / 2}));
    // The clip has to go before the caption is drawn, because the caption lies in the very area
    // that was cut out.
    on.restore();
    on.text(title, caption, style, layout);
}

reply group_procedure(object_number object, message& m) {
    return m.handle([&](msg::paint& paint) { ctl_paint_group_box(object, m.to, paint.on); },
                    [&](msg::sketch& sketch) { ctl_paint_group_box(object, m.to, sketch.on); },
                    [&](msg::enabled&) { os_invalidate(m.to); });
}

void create_group(const creation& made) {
    // The window gets no edge of its own, since paint_group_frame draws the frame inside the
    // client area, where the caption can interrupt it.
    gui_create_window(made.object, {.style = {.edge = border::none}}, group_procedure);
}

} // namespace

const class_routines label_routines{.base = &field_routines, .create = create_label, .apply = apply_to_label};
const class_routines static_routines{.base = &window_routines, .create = create_static, .apply = apply_to_static};
const class_routines group_routines{.base = &window_routines, .create = create_group};

} // namespace zalvor
