// How the tools of a ToolControl look.
#include "gui/graphics/images/dib.h"
#include "gui/graphics/images/image_classes.h"
#include "gui/graphics/images/image_list_class.h"
#include "gui/objects/object_tree.h"
#include "gui/properties/style_words.h"
#include "gui/toolbars/edge_bars.h"
#include "gui/toolbars/tool_strip.h"
#include "gui/windows/edges.h"
#include "gui/windows/object_look.h"
#include "gui/windows/placement.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"

namespace zalvor {

namespace {

std::u16string_view style_of(object_number control) {
    return win_style_keyword(settings_of(control), prop::control_style);
}

image greyed(const image& picture) {
    const auto pale = [](colour pixel, std::size_t) {
        const std::uint8_t grey = (pixel.red + pixel.green + pixel.blue) / 3;
        return colour{grey, grey, grey, std::uint8_t(pixel.opacity * 2 / 5)};
    };
    return picture ? dib_changed(dib{picture}, pale).pixels : nullptr;
}

image own_picture(object_number button) {
    return img_shown_picture(gui_find_child(
        button, [](const gui_record& child) { return child.class_code == gui_class::bitmap && !child.dying; }));
}

class tool_painter {
  public:
    tool_painter(object_number control, canvas& on) : control(control), on(on) {}

    void draw(const tool& one) const {
        if (one.kind == tool_kind::control) return;
        if (one.kind == tool_kind::separator) return draw_separator(one.place);
        const look_state state = state_of(one);
        const rect face = one.place.shrunk({.right = one.arrow.width()});
        const bool is_title = one.kind == tool_kind::menu_title;
        const look_part part = is_flat || is_title ? look_part::tool_button : look_part::push_button;
        if (!one.arrow.empty()) {
            look_state of_arrow = state;
            of_arrow.pressed |= strip.open == one.object;
            on.draw_part(part, one.arrow.grown({.left = 1}), of_arrow);
            on.draw_part(look_part::arrow_down, one.arrow.shrunk(arrow_margin), state);
        }
        on.draw_part(part, face, state);
        if (is_title)
            draw_caption(one, face, alignment::centre, state);
        else
            draw_contents(one, face.shrunk(tool_padding), state);
        if (state.focused && !is_title) on.draw_part(look_part::focus_frame, face.shrunk(focus_margin));
    }

  private:
    static constexpr int arrow_margin = 3, focus_margin = 2, separator_margin = 3;
    const object_number control;
    canvas& on;
    const window_id window = gui_object_hwnd(control);
    const tool_strip& strip = ctl_tools_of(control);
    const bool is_flat = style_of(control).starts_with(u"Flat");

    look_state state_of(const tool& one) const {
        const bool is_current = strip.current == one.object && os_focus() == window;
        const bool is_open = strip.open == one.object, is_under_mouse = strip.hot == one.object;
        return {.disabled = !ctl_tool_is_active(one),
                .pressed = (is_open && one.arrow.empty()) || (strip.pressed == one.object && is_under_mouse),
                .checked = settings_of(one.object).state != 0,
                .hot = is_open || is_under_mouse || (is_current && strip.open == 0),
                .focused = is_current};
    }

    void draw_separator(rect place) const { // among raised buttons it is only a gap
        if (!is_flat) return;
        const rect inner = place.shrunk(separator_margin);
        if (ctl_bar_is_upright(control))
            gfx_draw_etched_line(on, inner.corner(), {inner.right, inner.top});
        else
            gfx_draw_etched_line(on, inner.corner(), {inner.left, inner.bottom});
    }

    void draw_caption(const tool& one, rect area, alignment across, look_state state) const {
        text_style style = os_text_style(window);
        style.ink = os_system_colour(state.disabled ? system_colour::grey_text : system_colour::button_text);
        on.text(area, ctl_tool_caption(control, one), style,
                {.across = across, .down = alignment::centre, .mnemonics = true});
    }

    void draw_contents(const tool& one, rect area, look_state state) const {
        const extent room = strip.picture_size;
        const bool has_caption = !ctl_tool_caption(control, one).empty();
        const bool beside = ctl_captions_stand_beside(control);
        const int gap = room.width > 0 ? tool_caption_gap : 0;
        const rect for_caption =
            area.shrunk(beside ? margins{.left = room.width + gap} : margins{.top = room.height + gap});
        const rect for_picture = !has_caption ? area
                                              : rect::at(area.corner(), beside ? extent{room.width, area.height()}
                                                                               : extent{area.width(), room.height});
        const tool_look look = state.disabled  ? tool_look::inactive
                               : state.pressed ? tool_look::pressed
                               : state.hot     ? tool_look::hot
                                               : tool_look::normal;
        if (const image picture = ctl_toolbutton_picture(one.object, look))
            on.picture(for_picture.centre() - rect::of(picture->size()).centre(), picture);
        draw_caption(one, for_caption.grown({.right = beside ? tool_padding : 0}),
                     beside ? alignment::start : alignment::centre, state);
    }
};

} // namespace

image ctl_toolbutton_picture(object_number button, tool_look look) {
    const image own = own_picture(button);
    if (const image listed = own ? nullptr : img_indexed_picture(button, unsigned(look))) return listed;
    const image usual = own ? own : img_indexed_picture(button);
    return look == tool_look::inactive ? greyed(usual) : usual;
}

std::u32string ctl_tool_caption(object_number control, const tool& one) {
    const bool shows = one.kind == tool_kind::menu_title || settings_of(control).show_captions;
    return shows ? gui_stored_text(one.object, prop::caption) : U"";
}

bool ctl_captions_stand_beside(object_number control) { return style_of(control).ends_with(u"List"); }

void ctl_toolcontrol_paint(object_number control, canvas& on, const region& area) {
    const rect inside = gui_get_rect(control);
    if (win_style_flag(settings_of(control), prop::divider))
        gfx_draw_etched_line(on, {}, ctl_bar_is_upright(control) ? point{0, inside.bottom} : point{inside.right, 0});
    const tool_painter painter(control, on);
    for (const tool& one : ctl_tools_of(control).tools)
        if (!one.place.empty() && area.touches(one.place) && gui_is_live(one.object)) painter.draw(one);
}

} // namespace zalvor
