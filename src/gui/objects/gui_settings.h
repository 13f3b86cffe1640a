// Those properties of an object that are no arrays, for all classes together. A description collects them and an
// object keeps them. The values here are the defaults, which gui_default_settings varies by class.
//
// Indexes count from 0, whatever ⎕IO was. Only `index` is kept as it was given, and counts from ⎕IO.
#pragma once

#include "gui/classes/gui_choices.h"
#include "gui/classes/gui_codes.h"

#include <array>

namespace zalvor {

constexpr float coordinate_not_given = 32765;
constexpr std::int32_t number_not_given = INT32_MIN;
constexpr std::int32_t earliest_day = -109206, latest_day = 11249470; // of calendars

constexpr std::array<gui_attachment, 4> attached_all_round{gui_attachment::near_edge, gui_attachment::near_edge,
                                                           gui_attachment::far_edge, gui_attachment::far_edge};

// Properties that choose among the styles of a control: see style_words.h.
struct gui_style_word {
    std::uint32_t value = 0, mask = 0; // the mask tells which bits were chosen
};
using gui_style_words = std::array<gui_style_word, 3>;

struct gui_settings {
    gui_class class_code = gui_class::root;

    // Place, in the units of `coord`.
    gui_coord_mode coord = gui_coord_mode::inherit;
    float posn_y = coordinate_not_given, posn_x = coordinate_not_given;
    float size_y = coordinate_not_given, size_x = coordinate_not_given;
    double y_start = 0, y_end = 100, x_start = 0, x_end = 100; // YRange and XRange
    double icon_posn_y = coordinate_not_given, icon_posn_x = coordinate_not_given;
    std::array<gui_attachment, 4> attach{}; // top, left, bottom, right
    bool attach_given = false;              // else it follows from `align`
    gui_align align = gui_align::none;
    std::int32_t auto_conf = 3;

    // Looks.
    gui_style style_code = gui_style::push;
    gui_style_words style_words{};
    gui_edge_style edge_style = gui_edge_style::none;
    gui_justify justify = gui_justify::left;
    std::int32_t border = gui_border::plain;
    colour_spec fcol, bcol, mask_col;
    std::int32_t picture_mode = 3, alpha_blend = 256, on_top = 0, redraw = 1, image_index = -1;

    // Behaviour.
    bool active = true, visible = true, keep_on_close = false, accept_files = false;
    gui_translate translate = gui_translate::inherit;
    std::int32_t state = 0, dragable = 0, tab_index = INT32_MAX, index = 1; // a Grid has index_row and index_col
    std::int32_t accelerator_key = 0, accelerator_shift = 0;

    // Frames.
    bool moveable = false, sizeable = false, sys_menu = true, max_button = true, min_button = true;
    bool help_button = false, ok_button = false, sip_resize = false;
    std::int32_t sip_mode = 0;
    gui_dockable dockable = gui_dockable::never;
    bool docked = false, dock_show_caption = true, undocks_to_root = false;
    std::int32_t active_child = 0; // the object number of MDIActive or PageActive, while it is being set

    // Scroll bars and their kin. Where there are two, the plain name is the vertical one.
    std::int32_t vscroll = scrolling::none, hscroll = scrolling::none;
    std::int32_t limit_min = 1, range = 100, thumb = 1, page_size = 0, small_step = 1, large_step = 10;
    std::int32_t range_h = 100, thumb_h = 1, page_size_h = 0, small_step_h = 1, large_step_h = 10;
    std::int32_t sel_start = -1, sel_end = -1, tick_spacing = 1, marquee_interval = 10;
    bool wrap = true, has_ticks = true, show_thumb = true;
    double spin_min = 0, spin_max = INT32_MAX, spin_thumb = 0, spin_step = 1; // UpDown and Spinner

    // Buttons, menus and boxes.
    std::int32_t is_default = 0; // of a MsgBox the number of a button
    bool cancel = false, checked = false, elevated = false;
    gui_button_set buttons = gui_button_set::by_style;
    gui_file_mode file_mode = gui_file_mode::read;
    colour_spec current_color;

    // Fields and lists.
    gui_field_type field_type = gui_field_type::none;
    std::int32_t max_length = 0, decimals = -1, rows = -1, column_width = -1, page_width = 0;
    char16_t password_char = 0;
    bool read_only = false, valid_if_empty = true, changed = false, wants_return = false;
    bool show_cue_when_focused = false, has_clear_button = false, multi_column = false, sort_items = false;
    bool text_is_matrix = false, items_are_matrix = false; // they read back in the form that they were given in
    std::int32_t hot_key = 0, hot_key_shift = 0, rules = 0, default_modifier = 0;

    // Tree and list views.
    gui_view view = gui_view::icon;
    std::int32_t has_lines = 2;
    bool has_buttons = true, edit_labels = false, drag_items = true, auto_arrange = false, header = true;
    bool col_title_3d = true;

    // Tool bars, tabs and property sheets.
    bool show_captions = true, buttons_accept_focus = false, has_apply = true, has_help = true;
    double tab_height = -1, tab_width = -1;

    // Grid.
    std::int32_t cur_row = 0, cur_col = 0, index_row = 0, index_col = 0;
    std::int32_t input_mode_key = 113, input_mode_shift = 0; // F2
    gui_input_mode input_mode = gui_input_mode::scroll;
    std::uint8_t row_tree_style = tree_style::lines | tree_style::images;
    std::uint16_t cell_select = cell_select::any;
    char16_t overflow_char = 0, align_char = 0;
    bool expand_rows = false, expand_cols = false, resize_row_titles = false, resize_col_titles = false;
    bool clip_cells = true, enter_read_only_cells = true, highlight_headers = true;

    // Calendars, in day numbers.
    std::int32_t min_date = earliest_day, max_date = latest_day, today = number_not_given;
    std::int32_t sel_date = number_not_given, sel_date_end = number_not_given;
    std::int32_t first_day = 0, max_sel_count = 7, month_delta = number_not_given;
    bool has_today = true, circle_today = true, week_numbers = false; // of a DateTimePicker
    gui_date_field date_field_type = gui_date_field::none;

    // Font.
    std::int32_t font_height = 0, font_weight = 0, font_charset = 1, font_rotate = 0; // in tenths of a degree
    bool fixed = false, italic = false, underline = false;

    // Pictures and shapes.
    std::int32_t image_height = 1, image_width = 10, real_height = 0, real_width = 0, hot_spot_y = 16, hot_spot_x = 16;
    std::int32_t masked = 1, draw_mode = 0, radius_mode = 0, line_style = 0;
    bool keep_bits = false, map_cols = false, radius_mode_given = false;

    // Root, Session and Timer.
    std::int32_t yield = 200, font_spacing_y = 0, font_spacing_x = 0, fire_once = 0;
    double interval = 1000;

    // Printer.
    std::int32_t copies = 1;
    bool collate = false, color_mode = false;

    // Objects of other worlds.
    gui_instance_mode instance_mode = gui_instance_mode::existing_first;
    std::int32_t locale = 2048, server_major = 1, server_minor = 0;
    bool queue_events = true, late_bind = false, show_session = false, as_child = false, allow_context_menu = true;

    // MMControl.
    std::int32_t mm_cur_pos = number_not_given, zoom = 0, volume = 0;
    std::int32_t active_timer = number_not_given, inactive_timer = number_not_given;
    bool repeat = false;

    bool expose_root = false; // the Root's members are names in #
};

} // namespace zalvor
