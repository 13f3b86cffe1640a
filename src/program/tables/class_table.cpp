// Which routines serve which class.
#include "gui/objects/class_routines.h"

#include "com/client/browsing.h"
#include "com/client/ole_client_class.h"
#include "com/controls/container_class.h"
#include "com/controls/control_class.h"
#include "com/controls/hosted_control.h"
#include "com/server/ole_server_class.h"
#include "dotnet/controls/net_control_class.h"
#include "dotnet/objects/net_objects.h"
#include "dotnet/types/net_type_class.h"
#include "gui/bars/range_classes.h"
#include "gui/bars/status_classes.h"
#include "gui/bars/up_down_class.h"
#include "gui/boxes/box_classes.h"
#include "gui/boxes/locator_class.h"
#include "gui/boxes/tip_field.h"
#include "gui/clipboard/clipboard_class.h"
#include "gui/controls/animation_class.h"
#include "gui/controls/basic_controls.h"
#include "gui/controls/edit_class.h"
#include "gui/controls/timer_class.h"
#include "gui/dragging/object_dragging.h"
#include "gui/fonts/font_class.h"
#include "gui/forms/form_class.h"
#include "gui/forms/mdi_client_class.h"
#include "gui/forms/sub_form_class.h"
#include "gui/graphics/images/image_classes.h"
#include "gui/graphics/images/image_list_class.h"
#include "gui/graphics/metafiles/metafile_class.h"
#include "gui/grid/grid_class.h"
#include "gui/menus/menu_classes.h"
#include "gui/menus/tray_class.h"
#include "gui/pickers/picker_classes.h"
#include "gui/rich/rich_edit_class.h"
#include "gui/rich/rich_printing.h"
#include "gui/screens/sm_class.h"
#include "gui/splitters/splitter_class.h"
#include "gui/tabs/tab_classes.h"
#include "gui/toolbars/tool_classes.h"
#include "gui/views/view_classes.h"
#include "gui/web/html_renderer_class.h"
#include "ide/frame/session_class.h"
#include "ide/status/status_object.h"
#include "remote/sockets/tcp_class.h"

#include <array>

namespace zalvor {

namespace {

void refuse(gui_desc&) { gui_creation_failed(""); }
constexpr class_routines never_made{.prepare = refuse};
constexpr class_routines nothing_of_its_own{};

// clang-format off
constexpr struct {
    gui_class of;
    const class_routines* routines;
} routines_of_classes[] = {
    {gui_class::root, &com_root_routines},
    {gui_class::net_client, &net_client_routines},
    {gui_class::ole_client, &ole_client_routines},
    {gui_class::ole_server, &ole_server_routines},
    {gui_class::active_x_control, &active_x_control_routines},
    {gui_class::active_x_container, &active_x_container_routines},
    {gui_class::ocx_class, &ocx_class_routines},
    {gui_class::ocx_control, &ocx_control_routines},
    {gui_class::net_type, &net_type_routines},
    {gui_class::net_control, &net_control_routines},
    {gui_class::session, &session_routines},
    {gui_class::form, &form_routines},
    {gui_class::sub_form, &sub_form_routines},
    {gui_class::mdi_client, &mdi_client_routines},
    {gui_class::splitter, &splitter_routines},
    {gui_class::font, &font_routines},
    {gui_class::button, &button_routines},
    {gui_class::static_box, &static_routines},
    {gui_class::edit, &edit_routines},
    {gui_class::rich_edit, &rich_edit_routines},
    {gui_class::label, &label_routines},
    {gui_class::list, &list_routines},
    {gui_class::tree_view, &tree_view_routines},
    {gui_class::list_view, &list_view_routines},
    {gui_class::group, &group_routines},
    {gui_class::combo, &combo_routines},
    {gui_class::tab_control, &tab_control_routines},
    {gui_class::tab_button, &tab_button_routines},
    {gui_class::tab_bar, &tab_bar_routines},
    {gui_class::tab_btn, &tab_btn_routines},
    {gui_class::property_sheet, &property_sheet_routines},
    {gui_class::property_page, &property_page_routines},
    {gui_class::combo_ex, &combo_ex_routines},
    {gui_class::spinner, &spinner_routines},
    {gui_class::button_edit, &button_edit_routines},
    {gui_class::calendar, &calendar_routines},
    {gui_class::date_time_picker, &date_time_picker_routines},
    {gui_class::color_button, &color_button_routines},
    {gui_class::grid, &grid_routines},
    {gui_class::html_renderer, &html_renderer_routines},
    {gui_class::menu_bar, &menu_bar_routines},
    {gui_class::menu, &menu_routines},
    {gui_class::menu_item, &menu_item_routines},
    {gui_class::separator, &separator_routines},
    {gui_class::scroll, &scroll_routines},
    {gui_class::track_bar, &track_bar_routines},
    {gui_class::progress_bar, &progress_bar_routines},
    {gui_class::up_down, &up_down_routines},
    {gui_class::tool_bar, &tool_bar_routines},
    {gui_class::tool_control, &tool_control_routines},
    {gui_class::tool_button, &tool_button_routines},
    {gui_class::cool_bar, &cool_bar_routines},
    {gui_class::cool_band, &cool_band_routines},
    {gui_class::status_bar, &status_bar_routines},
    {gui_class::status_field, &status_field_routines},
    {gui_class::sm, &sm_routines},
    {gui_class::msg_box, &msg_box_routines},
    {gui_class::file_box, &file_box_routines},
    {gui_class::browse_box, &browse_box_routines},
    {gui_class::locator, &locator_routines},
    {gui_class::tip_field, &tip_field_routines},
    {gui_class::sys_tray_item, &tray_routines},
    {gui_class::poly, &dragged_shapes},
    {gui_class::ellipse, &dragged_shapes},
    {gui_class::circle, &dragged_shapes},
    {gui_class::text, &dragged_shapes},
    {gui_class::rect, &dragged_shapes},
    {gui_class::marker, &dragged_shapes},
    {gui_class::image, &dragged_shapes},
    {gui_class::printer, &rich_printer_routines},
    {gui_class::animation, &animation_routines},
    {gui_class::bitmap, &picture_routines},
    {gui_class::icon, &picture_routines},
    {gui_class::cursor, &picture_routines},
    {gui_class::clipboard, &clipboard_routines},
    {gui_class::metafile, &metafile_routines},
    {gui_class::image_list, &image_list_routines},
    {gui_class::class_object, &never_made},
    {gui_class::name_space, &nothing_of_its_own},
    {gui_class::session_status, &session_status_routines},
    {gui_class::session_editor, &nothing_of_its_own},
    {gui_class::session_script_compiler, &nothing_of_its_own},
    {gui_class::drag_list, &never_made},
    {gui_class::vbx_control, &never_made},
    {gui_class::interface, &never_made},
    {gui_class::color_picker, &never_made},
    {gui_class::timer, &timer_routines},
    {gui_class::tcp_socket, &tcp_routines},
};
// clang-format on

constexpr auto table = [] {
    std::array<const class_routines*, gui_class_count> all{};
    for (const auto& row : routines_of_classes) all[unsigned(row.of)] = row.routines;
    return all;
}();

} // namespace

const class_routines* gui_routines_of(gui_class of) { return table[unsigned(of)]; }

} // namespace zalvor
