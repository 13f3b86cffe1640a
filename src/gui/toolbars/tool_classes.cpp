/*
 * Ties ToolControl and ToolButton to the routines that run when such an object is made, changed or
 * affected by a child, a resource or a font. Nearly all of them end in a new layout of the
 * ToolControl, which gives it the thickness that its tools need. A button is entered in the layout
 * before its state is set, because setting a radio button looks up its neighbours there. Layout
 * can run callbacks, so a button is checked for being alive before it is used again.
 */
#include "gui/toolbars/tool_classes.h"

#include "gui/classes/align_sides.h"
#include "gui/classes/codes/bar_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/common/window_class.h"
#include "gui/docking/dock_objects.h"
#include "gui/input/mouse_events.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_tree.h"
#include "gui/properties/style_words.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/usual_settings.h"
#include "gui/toolbars/docked_bars.h"
#include "gui/toolbars/shown_tools.h"
#include "gui/toolbars/tool_input.h"
#include "gui/toolbars/tool_menus.h"
#include "gui/windows/object_look.h"

namespace zalvor {

namespace {

// ToolControl.

void prepare_tool(gui_desc& desc) {
    if (!desc.given(prop::control_style)) win_style_set_keyword(desc, prop::control_style, u"FlatButtons");
    if (!desc.given(prop::show_drop_down)) win_style_set_flag(desc, prop::show_drop_down, true);
    // Where nothing was asked for, an upright bar wraps its tools and a flat one keeps them in one
    // line.
    if (!desc.given(prop::multi_line)) win_style_set_flag(desc, prop::multi_line, gui_is_upright(desc.align));
}

void lay_ground(object_number control) {
    // The flag decides the background colour in both directions: switching Transparent off brings
    // back the default of the class.
    gui_settings& settings = pock_object_record(control).settings;
    const bool transparent = win_style_flag(settings, prop::transparent);
    settings.bcol =
        transparent ? colour_spec{colour_spec::no_colour} : gui_default_settings(settings.class_code, 0).bcol;
    gui_dress_window(control);
}

void create_tool(const creation& made) {
    const window_id window = gui_create_window(made.object, {.style = {.see_through = true}}, ctl_toolcontrol_wndproc);
    // Pushed over the ToolControl's own procedure, so the menu titles' part gets messages first.
    os_push_procedure(window, ctl_menubar_wndproc);
    lay_ground(made.object);
}

void finish_tool(object_number control, const gui_desc& given) {
    // The ground is laid anew just when Transparent was among the changes, but the layout in any
    // case.
    if (given.given(prop::transparent)) lay_ground(control);
    ctl_toolcontrol_autosize(control);
}

// The resource may be one of its ImageLists, or the Bitmap in a ToolButton, which is that button's picture.
void tool_resource_changed(object_number control, object_number resource) {
    const held lists = gui_stored(control, prop::image_list_obj);
    // The second test climbs from a Bitmap to its ToolButton and on to the ToolControl.
    if ((lists && pock_value_refers_to(lists, resource)) || gui_parent_handle(gui_parent_handle(resource)) == control)
        ctl_toolcontrol_autosize(control);
}

// ToolButton.

void ctl_toolbutton_create(const creation& made) {
    ctl_toolbutton_add(made.object);
    // A button made with its state down goes through the setter, so that a radio button raises the
    // others of its run.
    if (gui_is_live(made.object) && pock_object_record(made.object).settings.state)
        ctl_toolbutton_set_state(made.object, true);
}

void finish_button(object_number button, const gui_desc& given) {
    // First the new style, then the state: a button turned into a radio button and pressed in one
    // step is then already known as one.
    ctl_toolbutton_rebuild(button);
    if (gui_is_live(button) && given.given(prop::state)) ctl_toolbutton_set_state(button, given.state);
}

} // namespace

const class_routines tool_control_routines{.base = &docked_bar_routines,
                                           .prepare = prepare_tool,
                                           .create = create_tool,
                                           .finish = finish_tool,
                                           .child_changed =
                                               [](object_number control, gui_class of, child_change change) {
                                                   // ctl_toolbutton_add has found room for a new button
                                                   if (of != gui_class::tool_button || change != child_change::added)
                                                       ctl_toolcontrol_autosize(control);
                                               },
                                           .resource_changed = tool_resource_changed,
                                           .font_changed = ctl_toolcontrol_autosize};

const class_routines tool_button_routines{
    .base = &mouse_routines, .create = ctl_toolbutton_create, .finish = finish_button};

} // namespace zalvor
