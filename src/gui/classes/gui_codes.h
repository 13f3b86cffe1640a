// GUI classes, and the types of their properties, events and methods. Programs and files know all these numbers.
#pragma once

#include <cstdint>

namespace zalvor {

// clang-format off
enum class gui_class : std::uint8_t {
    root, form, button, static_box, edit, label, menu_bar, menu, menu_item, separator, list, group, scroll, combo, sm,
    msg_box, font, file_box, poly, ellipse, circle, text, rect, marker, printer, bitmap, icon, cursor, image, clipboard,
    locator, timer, metafile, clip, class_object, mdi_client, tool_bar, status_bar, status_field, tip_field, tab_btn,
    tab_bar, session, grid, sub_form, name_space, track_bar, rich_edit, drag_list, progress_bar, tree_view, list_view,
    up_down, mm_control, image_list, property_sheet, property_page, spinner, ocx_class, ocx_control, vbx_control,
    ole_server, ole_client, interface, tcp_socket, splitter, cool_bar, tool_control, tool_button, sys_tray_item,
    tab_control, tab_button, color_picker, color_button, active_x_container, active_x_control, cool_band, calendar,
    date_time_picker, combo_ex, browse_box, hot_key_control, animation, net_client, net_type, session_status,
    session_editor, session_script_compiler, net_control, button_edit, html_renderer,
    after_last,
};
// clang-format on
constexpr unsigned gui_class_count = unsigned(gui_class::after_last);

// What objects of several classes have in common. A class of none of these families has its own number here, such as 7
// for Menu. That is never the number of a family: the classes 0, 1 and 3 (Root, Form, Static) are windows.
// Only the record of the Root object says `root`.
enum class record_kind : std::uint8_t { root = 0, window = 1, graphic = 3 };
constexpr record_kind own_kind(gui_class of) { return record_kind(of); }

// What classes have, do and report stands in codes/, by subject: so a new one compiles only what is about that subject.
namespace prop {
enum code : std::uint16_t {};
constexpr unsigned code_limit = 511;        // all are below it
constexpr unsigned first_com_member = 4096; // from here on codes are members of a COM object, and index no table
// These belong to no property: objects keep arrays of their own under them, and files hold those.
constexpr bool is_private(unsigned code) { return (code >= 457 && code < 470) || code >= 509; }
} // namespace prop

namespace gui_event { // and methods, which share the numbers; programs may bind and queue some that have no name
enum number : std::int32_t {};
}

} // namespace zalvor
