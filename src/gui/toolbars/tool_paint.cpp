// How the tools of a ToolControl look.
#include "gui/bars/edge_bars.h"
#include "gui/classes/codes/bar_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/graphics/images/image_classes.h"
#include "gui/graphics/images/image_list_class.h"
#include "gui/objects/object_tree.h"
#include "gui/places/edges.h"
#include "gui/places/places.h"
#include "gui/properties/style_words.h"
#include "gui/properties/values/text_values.h"
#include "gui/toolbars/shown_tools.h"
#include "parts/strips/tool_painting.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"

namespace zalvor {

namespace {

// The style is one keyword tested by its parts: one that starts with Flat and ends with List turns
// on both the flat look and the captions beside the pictures.
std::u16string_view style_of(object_number control) {
    return win_style_keyword(settings_of(control), prop::control_style);
}

// Takes a bitmap child of the button. One that is being destroyed is passed over, so its picture
// is not drawn again on the way out.
image own_picture(object_number button) {
    return img_grown_picture(gui_find_child(
        button, [](const gui_record& child) { return child.class_code == gui_class::bitmap && !child.dying; }));
}

// The order decides when several hold: disabled beats pressed, and pressed beats hot.
tool_look look_of(look_state state) {
    if (state.disabled) return tool_look::inactive;
    if (state.pressed) return tool_look::pressed;
    return state.hot ? tool_look::hot : tool_look::normal;
}

painted_tool ctl_painted_tool(object_number control, const tool& one) {
    const shown_tools& strip = ctl_tools_of(control);
    const bool is_current = strip.current == one.object && os_focus() == gui_object_hwnd(control);
    const bool is_open = strip.open == one.object, is_under_mouse = strip.hot == one.object;
    const look_state state{.disabled = !ctl_tool_is_active(one),
                           .pressed = (is_open && one.arrow.empty()) || (strip.pressed == one.object && is_under_mouse),
                           .checked = settings_of(one.object).state != 0,
                           .hot = is_open || is_under_mouse || (is_current && strip.open == 0),
                           .focused = is_current};
    // Rests on the order of tool_kind: the kinds up to drop_down are the buttons, and a later kind
    // gets no picture.
    const bool is_button = one.kind <= tool_kind::drop_down;
    const image picture = is_button ? ctl_toolbutton_picture(one.object, look_of(state)) : nullptr;
    return {{one}, one.kind, ctl_tool_caption(control, one), picture, state, is_open};
}

} // namespace

// The button's own bitmap wins over an indexed picture and serves for every look. Without one, the
// picture listed for this look is taken, then the usual one. Greying is the last resort for an
// inactive button, so a listed inactive picture is shown as it is.
image ctl_toolbutton_picture(object_number button, tool_look look) {
    const image own = own_picture(button);
    if (const image listed = own ? nullptr : img_indexed_picture(button, unsigned(look))) return listed;
    const image usual = own ? own : img_indexed_picture(button);
    return look == tool_look::inactive ? tool_greyed(usual) : usual;
}

// Menu titles show their captions whatever the setting says; for other tools show_captions
// decides, and an empty string stands for none.
std::u32string ctl_tool_caption(object_number control, const tool& one) {
    const bool shows = one.kind == tool_kind::menu_title || settings_of(control).show_captions;
    return shows ? gui_stored_text(one.object, prop::caption) : U"";
}

bool ctl_captions_stand_beside(object_number control) { return style_of(control).ends_with(u"List"); }

void ctl_toolcontrol_paint(object_number control, canvas& on, const region& area) {
    const rect inside = gui_get_rect(control);
    // The divider starts at the top left corner and runs along the top, or down the left side if
    // the bar is upright.
    if (win_style_flag(settings_of(control), prop::divider))
        gfx_draw_etched_line(on, {}, ctl_bar_is_upright(control) ? point{0, inside.bottom} : point{inside.right, 0});
    const tool_painting how{.picture_size = ctl_tools_of(control).picture_size,
                            .captions = os_text_style(gui_object_hwnd(control)),
                            .flat = style_of(control).starts_with(u"Flat"),
                            .upright = ctl_bar_is_upright(control),
                            .captions_beside = ctl_captions_stand_beside(control)};
    for (const tool& one : ctl_tools_of(control).tools)
        if (!one.place.empty() && area.touches(one.place) && gui_is_live(one.object))
            tool_paint(on, ctl_painted_tool(control, one), how);
}

} // namespace zalvor
