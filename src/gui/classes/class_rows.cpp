// The one table of GUI classes: what each has, may own, does and reports. All else is derived from it. The names of
// properties stand here, too: so a new one compiles this module, setter.cpp, and those that name it.

#include "gui/classes/property_list.h"

#include "gui/classes/class_tables.h"
#include "gui/classes/codes/bar_codes.h"
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/foreign_codes.h"
#include "gui/classes/codes/frame_codes.h"
#include "gui/classes/codes/grid_codes.h"
#include "gui/classes/codes/media_codes.h"
#include "gui/classes/codes/net_codes.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/picker_codes.h"
#include "gui/classes/codes/print_codes.h"
#include "gui/classes/codes/scroll_codes.h"
#include "gui/classes/codes/session_codes.h"
#include "gui/classes/codes/shape_codes.h"
#include "gui/classes/codes/view_codes.h"
#include "gui/classes/codes/window_codes.h"

namespace zalvor {
namespace {

// Each property and event has one code, in codes/ and in its table.
#define PROPERTY(number, identifier, name, usual_access)                                                               \
    static_assert(prop::identifier == number && !prop::is_private(number));
#include "gui/classes/properties.inc"
#undef PROPERTY
// Names are indexed by code, so finding one is a single array access. The lambda runs at compile
// time: each PROPERTY line pastes u onto its name to make a UTF-16 literal and stores a view of it
// at its own number, so the order of lines in properties.inc does not matter. A number that no
// property uses keeps an empty view, and by this gui_property_count finds the end. A number at or
// past prop::code_limit would write outside the array, which a constant expression may not do, so
// the build stops.
constexpr auto property_names = [] {
    std::array<std::u16string_view, prop::code_limit> of{};
#define PROPERTY(number, identifier, name, usual_access) of[number] = u##name;
#include "gui/classes/properties.inc"
#undef PROPERTY
    // The views stay valid in the returned copy, because they point at string literals, which last
    // as long as the program.
    return of;
}();

// The rows below name an event by its identifier. If events.inc gave that event another number,
// its line would describe one event and the row would mean another, so a difference stops the
// build. The name and the shown argument play no part in this check.
#define EVENT(value, identifier, name, shown) static_assert(gui_event::identifier == value);
#include "gui/classes/events.inc"
#undef EVENT

// clang-format off
namespace has { // properties, in any order
using namespace prop;
// Eight properties that nearly all the other lists start from, directly or through window and
// drawn. Three classes name their own selection instead: Font has all but event, Session all but
// keep_on_close, and NameSpace only type and the lists of children, events and properties. Adding
// a property here therefore gives it to neither of the three.
constexpr property_list basics{type, event, data, keep_on_close, method_list, child_list, event_list, prop_list};
// For classes that have all three. One that has fewer names them singly: MenuItem has posn alone,
// Menu has posn and coord, CoolBar and TabButton have posn and size. Root names posn and size
// singly for another reason, to give them read-only access.
constexpr property_list placed{posn, size, coord};
// Both colours as a pair. Where only the background applies, the row or list names b_col alone, as
// frame, bar and Scroll do. The drawn objects use shape_f_col and shape_b_col, which are other
// codes, so a change here does not reach them.
constexpr property_list colours{f_col, b_col};
// No row has one of the two without the other, so they are kept as a pair. The class Font itself
// has neither: it is described by p_name, size, weight and the like.
constexpr property_list fonts{font, font_obj};
// Comes with window and shape, so most classes get it without naming it. Text, Locator, Splitter
// and others built on neither list add it themselves; Marker and Image do without. In an OWNS list
// the name cursor means the class, not this property.
constexpr property_list cursors{cursor, cursor_obj};
// Separate from icon_posn, which frame and Session name on their own, so Session has a position
// for its icon without having this pair.
constexpr property_list icons{icon, icon_obj};
// ActiveXControl has picture without bitmap and so names it singly. Here bitmap is the property;
// the class of that name belongs to the namespace owns, and the macro around a list decides which
// is meant.
constexpr property_list pictures{bitmap, picture};
// ButtonEdit has only image_list_obj and names it singly. The codes that pick an image from the
// list, such as image_indexes, are not part of the pair and are added by each row that needs them.
constexpr property_list image_lists{image_list, image_list_obj};
// The list bar leaves this pair out because TabBar lacks it; ToolBar and StatusBar add it
// themselves. Among the drawn objects only Rect and Image have it.
constexpr property_list edges{three_d, edge_style};
// Comes with window. Some classes have a part of it and name that part: Root and Session take
// hint_obj and tip_obj, ToolButton takes all but tip_obj, and SysTrayItem and TabButton take tip
// alone.
constexpr property_list hints{hint, hint_obj, tip, tip_obj};
// Root does not use the pair, because it gives both of its ranges read-only access and a pair in
// braces applies to one code at a time.
constexpr property_list ranges{y_range, x_range};
// List names v_scroll alone. The events have codes of the same names: in the row of SubForm,
// scroll_bars comes in through frame as properties, while the v_scroll and h_scroll under EVENTS
// are events.
constexpr property_list scroll_bars{v_scroll, h_scroll};
// Whole only in frame, and so in Form and SubForm. CoolBar takes dock_children alone, and
// ToolControl and CoolBand take dockable and undocks_to_root. The events of docking are a separate
// list of the same name in the namespace does; a class that can dock needs entries from both.
constexpr property_list docking{dockable, docked, dock_show_caption, dock_children, undocks_to_root};
// For what is typed into: Edit, Spinner and ButtonEdit take it whole. Label shows a value but
// takes no input, so it names only field_type, decimals, format_string and value. HotKeyControl
// names all but field_type and format_string. A property added here must therefore suit the first
// three and be added to the other two by hand.
constexpr property_list field{field_type, max_length, decimals, password, valid_if_empty, read_only, format_string,
                             changed, value};
// The base of control, bar and frame, and of ColorButton and Calendar directly: 25 properties once
// the lists inside it are counted out. It does not make a class a window: that is said by the kind
// of its row, and many rows of kind window, such as Session, CoolBar and PropertyPage, start from
// basics because they lack some of these. TipField, for one, has no position, size or visibility
// to set.
constexpr property_list window{basics, placed, active, visible, sizeable, cursors, auto_conf, handle, hints, accelerator,
                              redraw, tab_index};
// Adds six to the 25 of window, which makes 31. ColorButton lacks accept_files, and Calendar lacks
// translate as well, so both build on window and name the rest. This list is not the counterpart
// of owns::controls: Grid has these properties but is not in that set, and SubForm is in that set
// but takes its properties from frame.
constexpr property_list control{window, dragable, attach, edges, translate, accept_files};
// For ToolBar, StatusBar and TabBar. It builds on window and not on control because it has neither
// dragable nor the edges. What the three do not share stays in their rows: f_col and border for
// the first two, tab_obj for the third. CoolBar and ToolControl have too little in common with it
// and start from basics.
constexpr property_list bar{window, align, scroll_bars, fonts, b_col, pictures, ranges, attach, text_size, translate,
                           accept_files};
// Shared by Form and SubForm, 60 properties in all, so a property added here appears in both. What
// only one of them has stays in its row: mask_col and alpha_blend with Form, attach and tab_obj
// with SubForm. There is no f_col and no dragable.
constexpr property_list frame{window, caption, state, border, thumb, range, step, page_size, scroll_bars, moveable,
                             sys_menu, max_button, min_button, help_button, fonts, b_col, pictures, on_top, icons,
                             ranges, text_size, edges, translate, icon_posn, accept_files, docking};
// The base of what is drawn rather than being a window, 15 properties. The place is given by
// points, so placed is not used; Ellipse, Rect and Marker add size themselves. Bitmap, Icon and
// Cursor are also of kind graphic but are not drawn at points, so they start from basics.
constexpr property_list drawn{basics, points, coord, visible, dragable, on_top, auto_conf, accelerator};
// Adds the line, the fill and the cursor to drawn, which makes 24. Poly needs nothing more;
// Ellipse, Circle and Rect add their measures. Text and Marker have only part of it and build on
// drawn instead, although owns::shapes counts them among the shapes.
constexpr property_list shape{drawn, shape_f_col, shape_b_col, l_style, l_width, f_style, fill_col, cursors, draw_mode};
} // namespace has

namespace owns { // classes, in any order
using enum gui_class;
// Every OWNS below contains this set, directly or through a larger one, so a class added here
// becomes a possible child of all those classes. Programs see only Timer of the two, as
// gui_child_names passes over NameSpace.
constexpr class_set anywhere{timer, name_space};
// Reaches the rows only through drawing. Image is drawn too but is not in this set, because many
// owners of shapes, such as Edit and List, may not own one; those that may name it beside drawing.
constexpr class_set shapes{poly, ellipse, circle, text, rect, marker};
// Nine classes: the two of anywhere, Font and the six shapes. It is not for windows alone:
// Printer, Bitmap and Metafile may be drawn on as well and use the same set.
constexpr class_set drawing{anywhere, font, shapes};
// Not to be confused with the class image, which is a single drawn object and stands in no part of
// this set. Owners that may not have an Icon name bitmap and cursor singly, as Button does.
constexpr class_set images{bitmap, icon, cursor};
// StatusBar may own a FileBox and a BrowseBox but no MsgBox, while Calendar and DateTimePicker may
// own only the MsgBox, so those rows name the classes singly.
constexpr class_set boxes{msg_box, file_box, browse_box};
// Twelve classes that are not placed inside their owner. Besides top_level and frame, the rows of
// ToolBar, ToolControl and CoolBand use it, each next to the set of controls.
constexpr class_set resources{anywhere, font, images, boxes, metafile, image_list, ocx_class};
// What may exist without a window around it: the owners are Root, NameSpace, OLEServer and
// TCPSocket. Three of them add locator, but OLEServer does not, so it is kept out of the set.
// MenuBar is missing too, as it needs a frame, the Session or a ToolControl. A class may stand in
// its own set: a TCPSocket may own another, since a set holds classes and not their children.
constexpr class_set top_level{resources, form, menu, printer, clipboard, tip_field, property_sheet, ole_client,
                              tcp_socket};
// What fits in a panel and also in a ToolBar, a ToolControl or a CoolBand. A class added here is
// allowed in all of these at once. One that suits only some of them goes elsewhere: Grid stands in
// panel and again in the row of CoolBand, Calendar in panel and in the row of ToolBar.
constexpr class_set controls{button, static_box, edit, label, list, group, scroll, combo, sub_form, track_bar,
                             rich_edit, progress_bar, tree_view, list_view, up_down, spinner, ocx_control, combo_ex};
// What Group and PropertyPage may hold, and the inner part of frame: 43 classes. It has bitmap and
// cursor but no icon, so a Group cannot own an Icon, a PropertyPage can because its row adds it,
// and a Form can because frame brings in the whole of images.
constexpr class_set panel{drawing, controls, bitmap, cursor, image, locator, metafile, image_list, tip_field, grid,
                          splitter, color_button, calendar, date_time_picker, animation, net_control, button_edit,
                          html_renderer};
// For Form, SubForm and ActiveXControl. The two sets at its start overlap: of the twelve classes
// in resources seven are already in panel, so it brings five new ones, and the eleven named after
// it make 59. Overlaps do no harm, as only membership counts and the list a program sees follows
// the order of the table.
constexpr class_set frame{panel, resources, form, menu_bar, menu, mdi_client, tool_bar, status_bar, tab_bar,
                          property_sheet, tcp_socket, tool_control, tab_control};
} // namespace owns

namespace does { // methods and events, in the order in which they are listed
using namespace gui_event;
// Stands first in most METHODS, so its names come first in the list a program gets. Root and
// Session cannot be detached and therefore name the other five one by one. A method added here has
// to be added to those two rows as well if they should have it; SessionEditor,
// SessionScriptCompiler and NetClient have none of these.
constexpr event_row common{detach, wscheck, set_debug_flags, dump_ws, dump_windows, core_dump};
// Where this stands in a row is visible to programs: Edit lists it before choose_font, RichEdit
// after. Classes with fewer name them singly: Printer and Bitmap measure text but have no focus,
// PropertySheet has the focus methods only, and Root has all but animate.
constexpr event_row window_methods{get_text_size, animate, get_focus, show_sip, get_focus_obj};
// Eight methods shared by OCXClass, OCXControl and OLEClient. NetType also has get_method_info and
// set_method_info, but among others of its own and in another order, so it does not use the list.
constexpr event_row type_info{get_property_info, get_event_info, get_method_info, get_type_info, set_property_info,
                              set_method_info, show_help, browse};
// Kept apart from type_info, although the same three classes have both, because the order differs:
// OCXClass lists these after type_info, the other two before it.
constexpr event_row event_sinks{ole_add_event_sink, ole_delete_event_sink, ole_list_event_sinks};
// Stands first in EVENTS wherever it is used. Root and the three classes of the Session's parts,
// SessionStatus, SessionEditor and SessionScriptCompiler, report events but not these two;
// NameSpace and NetClient report none at all.
constexpr event_row life{close, create};
// The two outcomes of choose_font. In the table they go together: each row with that method has
// these events, and each row with these events has that method. Having fonts is not enough:
// TrackBar and ToolBar have the properties but neither the method nor the events.
constexpr event_row font_choice{font_ok, font_cancel};
// Four events, used alone by what is no window of its own, such as the shapes, StatusField and
// ToolButton. Some windows have only part of them and name that part: SM has no mouse_move,
// TrackBar and UpDown have no mouse_dbl_click.
constexpr event_row clicks{mouse_down, mouse_up, mouse_move, mouse_dbl_click};
// Seven events with the four of clicks. Entering, leaving and the wheel are added here and not in
// clicks, since the drawn objects and buttons on bars do not report them.
constexpr event_row mouse_events{clicks, mouse_enter, mouse_leave, mouse_wheel};
// Without keys and focus, so that classes which take no input, such as Static, Label and
// StatusBar, can use it with mouse_events beside it. Grid and TrackBar start from it as well,
// because they report keys and focus but not the usual set of mouse events.
constexpr event_row pane_events{drag_drop, configure, context_menu, drop_files, drop_objects, expose, help};
// The full set for a window that takes input: seven of pane_events, three for keys and focus,
// seven of mouse_events and five gestures, 22 in all and in this order. An event placed inside one
// of the smaller lists moves everything after it in the lists that programs read.
constexpr event_row window_events{pane_events, key_press, got_focus, lost_focus, mouse_events, gesture_zoom,
    gesture_pan, gesture_rotate, gesture_two_finger_tap, gesture_press_and_tap};
// Reported by Form, SubForm, CoolBar, ToolControl and CoolBand. In HAS the same word means the
// properties, as that macro opens another namespace.
constexpr event_row docking{dock_start, dock_move, dock_request, dock_accept, dock_end, dock_cancel};
} // namespace does

// A row names properties, classes and events by short names that often coincide: font, bitmap and
// timer each exist in more than one namespace. The lambda gives the using directive a block of its
// own, so each macro sees only its names. A list must not take the name of a code from the same
// namespace, or the name would be ambiguous here. The macro is variadic because the preprocessor
// also splits at the commas inside braces, as in {posn, allows::read_only}, and __VA_ARGS__ puts
// them together again.
#define HAS(...) .properties = [] { using namespace has; return property_list{__VA_ARGS__}; }()
// Designated initialisers must follow the order of the members, so a row has HAS, OWNS, METHODS,
// EVENTS in this order, with any of them left out. A row without OWNS, such as ColorButton, lists
// no children, not even those of anywhere.
#define OWNS(...) .children = [] { using namespace owns; return class_set{__VA_ARGS__}; }()
// Order counts here, unlike in the two macros above: listed_names walks the row from front to
// back, so programs get the methods in the order written.
#define METHODS(...) .methods = [] { using namespace does; return event_row{__VA_ARGS__}; }()
// Opens the same namespace as METHODS and makes the same type, so the choice of macro alone
// decides whether a code is a method or an event of the class. The compiler accepts a code in
// either.
#define EVENTS(...) .events = [] { using namespace does; return event_row{__VA_ARGS__}; }()

} // namespace

// A row's place is its class's number, so a new class goes where its enumerator stands, not where
// it fits by subject. A plain name in HAS gives a property as it is; a pair in braces sets its
// access for this class alone, as with tab_obj in SubForm. Rows without a kind, such as Menu and
// Timer, keep the default of the struct. More rows than gui_class_count do not compile.
constexpr gui_class_row gui_class_rows[gui_class_count] = {
    {.code = gui_class::root, .name = u"Root", .kind = record_kind::window,
     HAS(basics, caption, dev_caps, coord, all_events, fonts, font_list, print_list, icons, cursors, text_size, yield,
         edges, hint_obj, tip_obj, translate, apl_version, ole_controls, ole_servers, radius_mode,
         {posn, allows::read_only}, {size, allows::read_only}, {y_range, allows::read_only},
         {x_range, allows::read_only}, {last_error, allows::read_only}),
     OWNS(top_level, locator, session, ole_server, sys_tray_item, net_client, net_type, html_renderer),
     METHODS(choose_font, flush, name_from_handle, greet_bitmap, set_unicode_table, get_command_line,
             get_command_line_args, get_environment, aplmon, list_type_libs, delete_type_lib, set_service_state,
             get_service_state, get_text_size, get_focus, show_sip, get_focus_obj, idn_to_date, date_to_idn,
             tcp_get_host_id, get_build_id, wscheck, set_debug_flags, dump_ws, dump_windows, core_dump,
             set_input_encoding, set_output_encoding, wait),
     EVENTS(font_choice, dde, idle, exit_windows, exit_app, win_ini_change, sys_color_change, display_change,
            activate_app, service_notification)},

    {.code = gui_class::form, .name = u"Form", .kind = record_kind::window,
     HAS(frame, ok_button, sip_mode, sip_resize, mask_col, alpha_blend),
     OWNS(frame, sm, printer, clipboard, ole_server, ole_client, cool_bar, sys_tray_item, active_x_control),
     METHODS(common, window_methods, choose_font, wait),
     EVENTS(life, window_events, state_change, docking, select, frame_context_menu, zalvor_custom_message1,
            font_choice, v_scroll, h_scroll, v_thumb_drag, h_thumb_drag)},

    {.code = gui_class::button, .name = u"Button", .kind = record_kind::window,
     HAS(control, caption, style, align, state, is_default, cancel, border, justify, fonts, colours, pictures,
         btn_pix, read_only, elevated, note),
     OWNS(drawing, bitmap, cursor),
     METHODS(common, window_methods, choose_font),
     EVENTS(life, window_events, font_choice, select, drop_down)},

    {.code = gui_class::static_box, .name = u"Static", .kind = record_kind::window,
     HAS(control, style, border, fonts, colours, pictures, ranges, text_size),
     OWNS(drawing, cursor, image, locator, metafile),
     METHODS(common, window_methods, choose_font),
     EVENTS(life, pane_events, mouse_events, font_choice, select)},

    {.code = gui_class::edit, .name = u"Edit", .kind = record_kind::window,
     HAS(control, field, text, style, align, border, justify, scroll_bars, sel_text, fonts, colours, text_size,
         wants_return, cue, show_cue_when_focused, has_clear_button),
     OWNS(drawing, cursor),
     METHODS(common, window_methods, choose_font),
     EVENTS(life, font_choice, window_events, select, bad_value, change, key_error)},

    {.code = gui_class::label, .name = u"Label", .kind = record_kind::window,
     HAS(control, caption, border, justify, fonts, colours, field_type, decimals, format_string, value),
     OWNS(drawing, cursor),
     METHODS(common, window_methods, choose_font),
     EVENTS(life, font_choice, pane_events, mouse_events, select)},

    {.code = gui_class::menu_bar, .name = u"MenuBar",
     HAS(basics, visible, fonts, edges, mdi_menu, handle, translate),
     OWNS(menu, menu_item, separator, bitmap, anywhere),
     METHODS(common),
     EVENTS(life)},

    {.code = gui_class::menu, .name = u"Menu",
     HAS(basics, caption, posn, coord, align, active, fonts, colours, btn_pix, edges, handle, translate, accelerator,
         menu_image_list_obj, image_index),
     OWNS(menu, menu_item, separator, bitmap, anywhere),
     METHODS(common, wait),
     EVENTS(life, drop_down, select)},

    {.code = gui_class::menu_item, .name = u"MenuItem",
     HAS(basics, caption, posn, style, align, active, checked, fonts, colours, btn_pix, edges, hints, translate,
         accelerator, image_index),
     OWNS(bitmap, anywhere),
     METHODS(common),
     EVENTS(life, select)},

    {.code = gui_class::separator, .name = u"Separator",
     HAS(basics, posn, style, colours, edges, translate),
     OWNS(anywhere),
     METHODS(common),
     EVENTS(life)},

    {.code = gui_class::list, .name = u"List", .kind = record_kind::window,
     HAS(control, items, style, border, v_scroll, sel_items, fonts, colours, index, multi_column, column_width,
         sort_items),
     OWNS(drawing, cursor),
     METHODS(common, window_methods, choose_font),
     EVENTS(life, font_choice, window_events, select)},

    {.code = gui_class::group, .name = u"Group", .kind = record_kind::window,
     HAS(control, caption, border, fonts, colours, pictures, ranges),
     OWNS(panel, sm),
     METHODS(common, window_methods, choose_font),
     EVENTS(life, font_choice, window_events, select)},

    {.code = gui_class::scroll, .name = u"Scroll", .kind = record_kind::window,
     HAS(control, align, border, thumb, range, step, scroll_bars, limits, b_col, page_size),
     OWNS(drawing, cursor),
     METHODS(common, window_methods),
     EVENTS(life, window_events, select, thumb_drag, scroll)},

    {.code = gui_class::combo, .name = u"Combo", .kind = record_kind::window,
     HAS(control, items, text, style, rows, border, scroll_bars, sel_items, sel_text, fonts, colours, index,
         has_clear_button),
     OWNS(drawing, cursor),
     METHODS(common, window_methods, choose_font),
     EVENTS(life, font_choice, window_events, drop_down, select, change)},

    {.code = gui_class::sm, .name = u"SM", .kind = record_kind::window,
     HAS(basics, placed, border, visible, sizeable, dragable, b_col, pictures, cursors, auto_conf, attach, edges,
         handle, hints, accept_files, redraw, tab_index),
     OWNS(cursor, anywhere),
     METHODS(common, window_methods),
     EVENTS(life, mouse_down, mouse_up, mouse_dbl_click, mouse_enter, mouse_leave, configure, help, drag_drop)},

    {.code = gui_class::msg_box, .name = u"MsgBox",
     HAS(basics, caption, text, style, btns, is_default, edges),
     OWNS(anywhere),
     METHODS(common, wait),
     EVENTS(life, msg_btn1, msg_btn2, msg_btn3)},

    {.code = gui_class::font, .name = u"Font",
     HAS(type, p_name, size, fixed, italic, underline, weight, rotate, char_set, font_coord, data, handle,
         keep_on_close, method_list, child_list, event_list, prop_list),
     OWNS(anywhere),
     METHODS(common, choose_font),
     EVENTS(life, font_choice, select)},

    {.code = gui_class::file_box, .name = u"FileBox",
     HAS(basics, caption, directory, filters, file, file_mode, style, index, edges),
     OWNS(anywhere),
     METHODS(common, wait),
     EVENTS(life, file_box_ok, file_box_cancel, select)},

    {.code = gui_class::poly, .name = u"Poly", .kind = record_kind::graphic,
     HAS(shape),
     OWNS(anywhere),
     METHODS(common),
     EVENTS(life, drag_drop, clicks, help, select)},

    {.code = gui_class::ellipse, .name = u"Ellipse", .kind = record_kind::graphic,
     HAS(shape, size, start, end, arc_mode),
     OWNS(anywhere),
     METHODS(common),
     EVENTS(life, drag_drop, clicks, help, select)},

    {.code = gui_class::circle, .name = u"Circle", .kind = record_kind::graphic,
     HAS(shape, radius, start, end, arc_mode, radius_mode),
     OWNS(anywhere),
     METHODS(common),
     EVENTS(life, drag_drop, clicks, help, select)},

    {.code = gui_class::text, .name = u"Text", .kind = record_kind::graphic,
     HAS(drawn, text, shape_f_col, shape_b_col, v_align, h_align, active, fonts, cursors, translate, draw_mode),
     OWNS(anywhere),
     METHODS(common, choose_font),
     EVENTS(life, font_choice, drag_drop, clicks, help, select)},

    {.code = gui_class::rect, .name = u"Rect", .kind = record_kind::graphic,
     HAS(shape, size, radius, edges),
     OWNS(anywhere),
     METHODS(common),
     EVENTS(life, drag_drop, clicks, help, select)},

    {.code = gui_class::marker, .name = u"Marker", .kind = record_kind::graphic,
     HAS(drawn, marker_style, size, shape_f_col, draw_mode),
     OWNS(anywhere),
     METHODS(common),
     EVENTS(life, drag_drop, clicks, help, select)},

    {.code = gui_class::printer, .name = u"Printer",
     HAS(basics, p_name, dev_caps, coord, fonts, font_list, ranges, text_size, edges, handle, orientation, copies,
         print_range, collate, paper_size, paper_sizes, paper_source, paper_sources, color_mode, resolution,
         resolutions, duplex, translate, accelerator),
     OWNS(drawing, bitmap, icon, image, metafile),
     METHODS(common, print, setup, new_page, abort, rtf_print_setup, get_text_size),
     EVENTS(life, select)},

    {.code = gui_class::bitmap, .name = u"Bitmap", .kind = record_kind::graphic,
     HAS(basics, file, bits, c_map, keep_bits, image_size, coord, fonts, ranges, text_size, translate, accelerator,
         c_bits, mask_col),
     OWNS(drawing, image, metafile),
     METHODS(common, file_read, file_write, make_png, make_gif, get_text_size),
     EVENTS(life, select)},

    {.code = gui_class::icon, .name = u"Icon", .kind = record_kind::graphic,
     HAS(basics, file, bits, c_map, mask, style, keep_bits, image_size, handle, accelerator, c_bits),
     OWNS(anywhere),
     METHODS(common, file_read, file_write),
     EVENTS(life, select)},

    {.code = gui_class::cursor, .name = u"Cursor", .kind = record_kind::graphic,
     HAS(basics, file, bits, c_map, mask, hot_spot, keep_bits, handle, accelerator),
     OWNS(anywhere),
     METHODS(common, file_read, file_write),
     EVENTS(life, select)},

    {.code = gui_class::image, .name = u"Image", .kind = record_kind::graphic,
     HAS(drawn, pictures, edges, drawn_size, accept_files),
     OWNS(anywhere),
     METHODS(common),
     EVENTS(life, drag_drop, clicks, help, select)},

    {.code = gui_class::clipboard, .name = u"Clipboard",
     HAS(basics, formats, clipboard_text, clipboard_bits, clipboard_c_map, clipboard_bitmap, clipboard_c_bits,
         metafile, metafile_obj, clipboard_picture, array, rtf_text, translate, accelerator),
     OWNS(anywhere),
     METHODS(common, wait),
     EVENTS(life, clip_change, select)},

    {.code = gui_class::locator, .name = u"Locator",
     HAS(basics, placed, l_style, style, step, sizeable, cursors, accelerator),
     OWNS(anywhere),
     METHODS(common, wait),
     EVENTS(life, locator, select)},

    {.code = gui_class::timer, .name = u"Timer",
     HAS(basics, interval, active, fire_once),
     OWNS(anywhere),
     METHODS(common, wait),
     EVENTS(life, timer)},

    {.code = gui_class::metafile, .name = u"Metafile",
     HAS(basics, file, image_size, coord, real_size, ranges, handle, translate, accelerator),
     OWNS(drawing, image),
     METHODS(common, file_read, file_write),
     EVENTS(life, select)},

    // Objects of a class with nothing but a name are never made: its row keeps the numbers of the others in place.
    {.code = gui_class::clip, .name = u"Clip"},

    {.code = gui_class::class_object, .name = u"Class"},

    {.code = gui_class::mdi_client, .name = u"MDIClient", .kind = record_kind::window,
     HAS(basics, placed, border, b_col, pictures, icons, cursors, ranges, attach, edges, handle, mdi_active,
         mdi_active_object, hints, translate, accelerator, redraw, tab_index),
     OWNS(drawing, sub_form),
     METHODS(common, mdi_cascade, mdi_tile, mdi_arrange, window_methods),
     EVENTS(life, window_events, select)},

    {.code = gui_class::tool_bar, .name = u"ToolBar", .kind = record_kind::window,
     HAS(bar, border, f_col, on_top, icons, edges),
     OWNS(controls, resources, drawing, menu, sm, image, locator, calendar, date_time_picker),
     METHODS(common, window_methods),
     EVENTS(life, pane_events, mouse_events, select)},

    {.code = gui_class::status_bar, .name = u"StatusBar", .kind = record_kind::window,
     HAS(bar, border, f_col, edges),
     OWNS(drawing, file_box, images, image, status_field, progress_bar, browse_box),
     METHODS(common, window_methods, choose_font),
     EVENTS(life, font_choice, pane_events, mouse_events, select)},

    {.code = gui_class::status_field, .name = u"StatusField",
     HAS(basics, caption, text, placed, style, border, visible, sizeable, dragable, fonts, colours, pictures,
         auto_conf, attach, edges, translate, accelerator),
     OWNS(menu, anywhere),
     METHODS(common),
     EVENTS(life, drop_objects, select, clicks)},

    {.code = gui_class::tip_field, .name = u"TipField", .kind = record_kind::window,
     HAS(basics, fonts, colours, translate),
     OWNS(drawing),
     METHODS(common, choose_font),
     EVENTS(life, font_choice)},

    {.code = gui_class::tab_btn, .name = u"TabBtn",
     HAS(basics, caption, posn, size, align, border, active, visible, fonts, colours, auto_conf, attach, edges,
         tab_obj, translate, accelerator),
     OWNS(anywhere),
     METHODS(common, choose_font),
     EVENTS(life, font_choice, drop_objects, select, clicks)},

    {.code = gui_class::tab_bar, .name = u"TabBar", .kind = record_kind::window,
     HAS(bar, on_top, icons, tab_obj),
     OWNS(drawing, tab_btn),
     METHODS(common, window_methods),
     EVENTS(life, pane_events, mouse_events, select)},

    {.code = gui_class::session, .name = u"Session", .kind = record_kind::window,
     HAS(type, caption, placed, file, state, event, fonts, ranges, data, text_size, handle, hint_obj, tip_obj,
         cur_obj, cur_pos, cur_space, log, session_input, popup, icon_posn, radius_mode, status_window, editor,
         script_compiler, font_spacing, method_list, child_list, event_list, prop_list),
     OWNS(form, menu_bar, menu, boxes, font, printer, images, clipboard, locator, anywhere, metafile, tool_bar,
          status_bar, tip_field, tab_bar, image_list, property_sheet, ole_client, tcp_socket, cool_bar, tool_control,
          html_renderer, session_status, session_editor, session_script_compiler),
     METHODS(wscheck, set_debug_flags, dump_ws, dump_windows, core_dump, choose_font, file_read, file_write,
             dock_session_item, close_session_item),
     EVENTS(life, font_choice, workspace_loaded, session_print, session_trace)},

    {.code = gui_class::grid, .name = u"Grid", .kind = record_kind::window,
     HAS(control, values, shape_f_col, shape_b_col, border, scroll_bars, sel_items, fonts, index, ranges, text_size,
         format_string, row_titles, col_titles, cur_cell, title_width, cell_heights, cell_widths, title_height,
         cell_fonts, input, cell_types, auto_expand, cell_select, resize_rows, resize_cols, resize_row_titles,
         resize_col_titles, clip_cells, input_mode_key, input_mode, grid_f_col, grid_b_col, show_input, cell_set,
         row_title_f_col, col_title_f_col, row_title_depth, col_title_depth, row_title_align, col_title_align,
         overflow_char, align_char, grid_line_f_col, grid_line_width, row_line_types, col_line_types,
         enter_read_only_cells, row_title_b_col, col_title_b_col, row_tree_depth, row_tree_style, row_tree_images,
         col_sort_images, selection_color, selection_color_alpha, selection_border_width, highlight_headers,
         input_properties, always_show_selection, always_show_border, row_hidden_depth, corner_title_b_col),
     OWNS(drawing, button, edit, label, menu, combo, boxes, images, image, track_bar, spinner, ocx_class, ocx_control,
          color_button, date_time_picker, net_control),
     METHODS(common, choose_font, window_methods, del_row, del_col, set_cell_type, row_change, col_change, undo,
             set_cell_set, row_set_visible_depth, col_sorted, duplicate_row, duplicate_column, cell_from_point,
             get_cell_rect, lock_rows, lock_columns, add_comment, del_comment, get_comment),
     EVENTS(life, font_choice, pane_events, key_press, got_focus, lost_focus, mouse_enter, mouse_leave,
            grid_key_press, cell_change, cell_move, add_row, add_col, cell_error, cell_over, cell_down, cell_up,
            cell_dbl_click, cell_changed, grid_select, expanding, retracting, set_row_size, set_col_size, grid_cut,
            grid_copy, grid_paste, grid_delete, grid_paste_error, grid_drop_sel, grid_copy_error, index_changed,
            show_comment, hide_comment, click_comment, select)},

    {.code = gui_class::sub_form, .name = u"SubForm", .kind = record_kind::window,
     HAS(frame, attach, {tab_obj, allows::ordinary}),
     OWNS(frame, sm),
     METHODS(common, choose_font, window_methods),
     EVENTS(life, font_choice, window_events, state_change, mdi_activate, mdi_deactivate, docking, select,
            frame_context_menu, v_scroll, h_scroll, v_thumb_drag, h_thumb_drag)},

    {.code = gui_class::name_space, .name = u"NameSpace",
     HAS(type, child_list, event_list, prop_list),
     OWNS(top_level, locator, mdi_client, ole_server),
     METHODS(common, set_event_info, get_all_events)},

    {.code = gui_class::track_bar, .name = u"TrackBar", .kind = record_kind::window,
     HAS(control, style, border, thumb, step, scroll_bars, limits, sel_range, fonts, b_col, tick_align, tick_spacing,
         has_ticks, show_thumb, track_rect, thumb_rect),
     OWNS(drawing, images),
     METHODS(common, window_methods),
     EVENTS(life, pane_events, key_press, got_focus, lost_focus, mouse_down, mouse_up, mouse_move, select, thumb_drag,
            scroll)},

    {.code = gui_class::rich_edit, .name = u"RichEdit", .kind = record_kind::window,
     HAS(control, text, file, border, scroll_bars, sel_text, fonts, colours, changed, rtf_text, char_format,
         word_format, para_format, page_width, wants_return),
     OWNS(drawing, images),
     METHODS(common, choose_font, window_methods, rtf_print_setup, rtf_print, file_read, file_write),
     EVENTS(life, font_choice, window_events, protected_text, change, select)},

    {.code = gui_class::drag_list, .name = u"DragList"},

    {.code = gui_class::progress_bar, .name = u"ProgressBar", .kind = record_kind::window,
     HAS(control, style, thumb, step, wrap, limits, b_col, progress_style, marquee_interval),
     OWNS(drawing, images),
     METHODS(common, window_methods, progress_step),
     EVENTS(life, window_events, select)},

    {.code = gui_class::tree_view, .name = u"TreeView", .kind = record_kind::window,
     HAS(control, items, border, depth, has_lines, has_buttons, edit_labels, image_lists, image_indexes,
         sel_image_index, sel_items, fonts, colours, index, check_boxes, full_row_select, single_click_expand,
         always_show_selection),
     OWNS(drawing, images, image_list),
     METHODS(common, choose_font, get_item_state, set_item_state, add_items, delete_items, add_children,
             delete_children, get_parent_item, get_item_handle, set_item_image, show_item, window_methods),
     EVENTS(life, font_choice, window_events, begin_edit_label, end_edit_label, expanding, retracting, item_down,
            item_up, item_dbl_click, get_tip_text, select)},

    {.code = gui_class::list_view, .name = u"ListView", .kind = record_kind::window,
     HAS(control, items, style, align, border, drag_items, view, auto_arrange, header, wrap_labels, edit_labels,
         image_lists, report_info, report_col_titles, image_indexes, report_image_index, report_b_col,
         header_image_list, header_image_index, scroll_bars, sel_items, fonts, colours, col_title_align, col_title_3d,
         check_boxes, full_row_select, grid_lines, always_show_selection, item_groups, item_group_metrics),
     OWNS(drawing, images, image_list),
     METHODS(common, choose_font, window_methods, get_item_state, set_item_state, get_item_position),
     EVENTS(life, font_choice, begin_edit_label, end_edit_label, window_events, column_click, set_item_position,
            item_down, item_up, item_dbl_click, get_tip_text, set_col_size, select)},

    {.code = gui_class::up_down, .name = u"UpDown", .kind = record_kind::window,
     HAS(control, border, thumb, step, scroll_bars, wrap, limits, colours),
     OWNS(drawing, images),
     METHODS(common, window_methods),
     EVENTS(life, pane_events, mouse_down, mouse_up, mouse_move, mouse_enter, mouse_leave, select, spin)},

    {.code = gui_class::mm_control, .name = u"MMControl", .kind = record_kind::window,
     HAS(basics, placed, file, style, border, active, visible, sizeable, moveable, dragable, colours, auto_conf,
         attach, edges, handle, hints, translate, accept_files, time_units, length, repeat, start_pos, mm_cur_pos,
         mm_cur_pos_string, auto_size_window, auto_size_movie, mci_error_dlg, have_menu, have_open, play_bar,
         show_mode, show_name, show_pos, mm_cur_mode, zoom, volume, can_config, can_eject, can_play, timers),
     OWNS(drawing, bitmap, cursor),
     METHODS(common, window_methods, mm_open, mm_close, mm_play, mm_stop, mm_reverse, get_mm_error, mm_eject,
             send_string, receive_string),
     EVENTS(life, window_events, mm_error, mm_media_changed, mm_mode_changed, mm_pos_changed, mm_size_changed,
            mm_open_dialog)},

    {.code = gui_class::image_list, .name = u"ImageList",
     HAS(basics, image_size, font_coord, handle, translate, image_count, masked, map_cols),
     OWNS(images, anywhere),
     METHODS(common),
     EVENTS(life)},

    {.code = gui_class::property_sheet, .name = u"PropertySheet", .kind = record_kind::window,
     HAS(basics, caption, placed, style, active, visible, has_apply, has_help, page_active, page_active_object,
         help_button, fonts, on_top, edges, handle, hints, translate),
     OWNS(drawing, boxes, printer, images, clipboard, locator, metafile, tip_field, property_page),
     METHODS(common, choose_font, set_wizard, set_finish_text, cancel_to_close, get_focus, get_focus_obj, wait),
     EVENTS(life, font_choice)},

    {.code = gui_class::property_page, .name = u"PropertyPage", .kind = record_kind::window,
     HAS(basics, caption, placed, active, has_help, fonts, edges, hints, changed, translate, accept_files),
     OWNS(panel, sm, boxes, printer, icon, clipboard, ocx_class, tcp_socket),
     METHODS(common, choose_font, window_methods),
     EVENTS(life, window_events, font_choice, page_apply, page_cancel, page_help, page_back, page_next, page_finish,
            page_changed, page_activate, page_deactivate)},

    {.code = gui_class::spinner, .name = u"Spinner", .kind = record_kind::window,
     HAS(control, field, spinner_items, text, align, border, justify, thumb, step, wrap, limits, fonts, colours),
     OWNS(drawing),
     METHODS(common, choose_font, window_methods),
     EVENTS(life, font_choice, window_events, spin, set_spinner_text, select, bad_value, key_error, change)},

    {.code = gui_class::ocx_class, .name = u"OCXClass",
     HAS(basics, class_name, translate, class_id, type_list, help_file, toolbox_bitmap, queue_events),
     OWNS(font, printer, anywhere),
     METHODS(common, type_info, event_sinks),
     EVENTS(life)},

    {.code = gui_class::ocx_control, .name = u"OCXControl",
     HAS(basics, class_name, placed, sizeable, moveable, auto_conf, attach, translate, class_id, type_list, help_file,
         toolbox_bitmap, queue_events, {last_error, allows::read_only}),
     OWNS(anywhere, ole_client),
     METHODS(common, event_sinks, ole_query_interface, type_info, show_properties),
     EVENTS(life)},

    {.code = gui_class::vbx_control, .name = u"VBXControl"},

    {.code = gui_class::ole_server, .name = u"OLEServer",
     HAS(basics, class_name, handle, exported_fns, exported_vars, class_id, type_lib_id, type_lib_file,
         server_version, last_error, run_mode, show_session, late_bind),
     OWNS(top_level, session, ole_server),
     METHODS(common, ole_register, ole_unregister, set_fn_info, set_var_info, set_event_info),
     EVENTS(life)},

    {.code = gui_class::ole_client, .name = u"OLEClient",
     HAS(basics, class_name, handle, class_id, type_list, help_file, moniker, last_error, locale, auto_browse,
         queue_events, instance_mode, late_bind),
     OWNS(form, anywhere, ole_client, tcp_socket),
     METHODS(common, event_sinks, ole_query_interface, type_info),
     EVENTS(life)},

    {.code = gui_class::interface, .name = u"Interface"},

    {.code = gui_class::tcp_socket, .name = u"TCPSocket",
     HAS(basics, local_addr, local_port, remote_addr, remote_port, socket_style, local_addr_name, local_port_name,
         remote_addr_name, remote_port_name, socket_type, socket_number, current_state, target_state, encoding),
     OWNS(top_level, locator),
     METHODS(common, tcp_send, tcp_get_host_id, tcp_send_picture, wait),
     EVENTS(life, tcp_error, tcp_accept, tcp_connect, tcp_recv, tcp_close, tcp_got_addr, tcp_got_port, tcp_ready)},

    {.code = gui_class::splitter, .name = u"Splitter",
     HAS(basics, split_obj1, split_obj2, placed, style, align, active, visible, b_col, cursors),
     OWNS(anywhere),
     METHODS(common),
     EVENTS(life, start_split, splitting, end_split)},

    {.code = gui_class::cool_bar, .name = u"CoolBar", .kind = record_kind::window,
     HAS(basics, posn, size, align, image_lists, colours, cursors, attach, handle, band_borders, dbl_click_toggle,
         fixed_order, variable_height, dock_children, redraw),
     OWNS(menu, anywhere, image_list, cool_band),
     METHODS(common, window_methods),
     EVENTS(life, pane_events, docking)},

    {.code = gui_class::tool_control, .name = u"ToolControl", .kind = record_kind::window,
     HAS(basics, posn, size, control_style, align, visible, image_lists, fonts, attach, handle, multi_line,
         transparent, divider, show_captions, show_drop_down, dockable, undocks_to_root, redraw, buttons_accept_focus),
     OWNS(controls, resources, menu_bar, menu, sm, image, locator, tool_button),
     METHODS(common, window_methods),
     EVENTS(life, pane_events, mouse_events, docking)},

    {.code = gui_class::tool_button, .name = u"ToolButton",
     HAS(basics, caption, posn, size, control_style, state, active, visible, image_indexes, hint, hint_obj, tip,
         accelerator, popup),
     OWNS(bitmap, anywhere),
     METHODS(common),
     EVENTS(life, help, clicks, select)},

    {.code = gui_class::sys_tray_item, .name = u"SysTrayItem",
     HAS(basics, icons, tip, translate, popup),
     OWNS(menu, icon, anywhere),
     METHODS(common, show_balloon_tip, wait),
     EVENTS(life, clicks, balloon_show, balloon_hide, balloon_timeout, balloon_user_click)},

    {.code = gui_class::tab_control, .name = u"TabControl", .kind = record_kind::window,
     HAS(basics, posn, size, control_style, visible, image_lists, fonts, attach, handle, tab_obj, multi_line,
         tab_size, tabs_justify, tab_justify, tabs_align, multi_select, tab_focus, hot_track, scroll_opposite,
         flat_separators),
     OWNS(anywhere, sub_form, image_list, tab_button),
     METHODS(common, window_methods),
     EVENTS(life)},

    {.code = gui_class::tab_button, .name = u"TabButton",
     HAS(basics, caption, posn, size, state, image_indexes, tip, tab_obj, accelerator),
     OWNS(anywhere),
     METHODS(common),
     EVENTS(life, select)},

    {.code = gui_class::color_picker, .name = u"ColorPicker"},

    {.code = gui_class::color_button, .name = u"ColorButton", .kind = record_kind::window,
     HAS(window, caption, current_color, default_colors, custom_colors, other_button, dragable, attach, edges,
         translate, show_drop_down),
     METHODS(common, window_methods),
     EVENTS(life, window_events, color_change, drop_down)},

    {.code = gui_class::active_x_container, .name = u"ActiveXContainer",
     HAS(basics, fonts, {f_col, allows::read_only}, {b_col, allows::read_only}),
     METHODS(common, ole_query_interface),
     EVENTS(life, ambient_changed)},

    {.code = gui_class::active_x_control, .name = u"ActiveXControl", .kind = record_kind::window,
     HAS(basics, class_name, placed, border, active, visible, dragable, fonts, colours, picture, cursors, auto_conf,
         ranges, text_size, edges, handle, translate, accelerator, accept_files, class_id, container, type_lib_id,
         type_lib_file, last_error, redraw, tab_index, {help_file, allows::ordinary},
         {toolbox_bitmap, allows::ordinary}),
     OWNS(frame, printer, clipboard, ole_server, ole_client, cool_bar, active_x_container),
     METHODS(common, choose_font, window_methods, set_fn_info, set_var_info, set_event_info),
     EVENTS(life, font_choice, window_events, ambient_changed, select, pre_create)},

    {.code = gui_class::cool_band, .name = u"CoolBand", .kind = record_kind::window,
     HAS(basics, caption, posn, size, visible, image_indexes, colours, pictures, index, child_edge, new_line,
         gripper_mode, dockable, undocks_to_root),
     OWNS(controls, resources, menu, printer, clipboard, tool_bar, status_bar, tip_field, grid, ole_client,
          tcp_socket, tool_control, tab_control),
     METHODS(common),
     EVENTS(life, docking)},

    {.code = gui_class::calendar, .name = u"Calendar", .kind = record_kind::window,
     HAS(window, style, border, first_day, max_sel_count, sel_date, min_date, max_date, calendar_cols, today,
         month_delta, dragable, fonts, attach, edges, {has_today, allows::style_choice},
         {circle_today, allows::style_choice}, {week_numbers, allows::style_choice}),
     OWNS(menu, msg_box, font, cursor, anywhere, tcp_socket),
     METHODS(common, choose_font, window_methods, get_visible_range, get_min_size, idn_to_date, date_to_idn),
     EVENTS(life, font_choice, window_events, sel_date_change, get_day_states, calendar_down, calendar_up,
            calendar_dbl_click, calendar_move, select)},

    {.code = gui_class::date_time_picker, .name = u"DateTimePicker", .kind = record_kind::window,
     HAS(control, align, border, date_time, min_date, max_date, calendar_cols, today, has_today, circle_today,
         week_numbers, month_delta, has_check_box, date_field_type, custom_format, fonts,
         {control_style, allows::style_at_creation}),
     OWNS(menu, msg_box, font, cursor, anywhere, tcp_socket),
     METHODS(common, choose_font, window_methods, idn_to_date, date_to_idn),
     EVENTS(life, font_choice, window_events, date_time_change, drop_down, close_up, select)},

    {.code = gui_class::combo_ex, .name = u"ComboEx", .kind = record_kind::window,
     HAS(control, items, text, style, rows, border, indents, image_lists, image_indexes, sel_image_index,
         case_sensitive, edit_image, edit_image_indent, path_word_break, scroll_bars, sel_items, sel_text, fonts,
         colours, index, has_clear_button),
     OWNS(drawing, cursor),
     METHODS(common, choose_font, window_methods),
     EVENTS(life, font_choice, window_events, drop_down, select)},

    {.code = gui_class::browse_box, .name = u"BrowseBox",
     HAS(basics, caption, browse_for, target, start_in, has_edit, translate),
     OWNS(anywhere),
     METHODS(common, wait),
     EVENTS(life, file_box_ok, file_box_cancel)},

    {.code = gui_class::hot_key_control, .name = u"HotKeyControl", .kind = record_kind::window,
     HAS(control, text, style, border, justify, scroll_bars, fonts, colours, text_size, max_length, decimals,
         password, valid_if_empty, read_only, changed, value, wants_return, hot_key, rules, default_modifier),
     OWNS(drawing, cursor),
     METHODS(common, window_methods, choose_font),
     EVENTS(life, font_choice, window_events, select)},

    {.code = gui_class::animation, .name = u"Animation", .kind = record_kind::window,
     HAS(basics, placed, file, border, active, visible, sizeable, dragable, b_col, auto_conf, attach, edges, handle,
         hints, translate, accept_files, auto_play, animation_transparent, animation_align),
     OWNS(drawing, bitmap, cursor),
     METHODS(common, window_methods, anim_open, anim_close, anim_play, anim_stop),
     EVENTS(life, window_events, anim_started, anim_stopped)},

    {.code = gui_class::net_client, .name = u"NetClient",
     HAS(basics, class_name, constructor_args, translate, base),
     OWNS(anywhere, net_client)},

    {.code = gui_class::net_type, .name = u"NetType",
     HAS(basics, base_class, interfaces, translate, base),
     OWNS(bitmap, anywhere, ole_client, tcp_socket, net_client, net_type),
     METHODS(common, base_constructor, set_field_info, get_field_info, set_method_info, get_method_info, set_event_info,
             get_all_events, bind),
     EVENTS(life)},

    {.code = gui_class::session_status, .name = u"SessionStatus",
     HAS(basics, text, translate),
     OWNS(anywhere),
     METHODS(common, wait),
     EVENTS(add_line, add_text, clear)},

    {.code = gui_class::session_editor, .name = u"SessionEditor",
     HAS(basics, translate),
     OWNS(anywhere),
     METHODS(wait),
     EVENTS(fix, after_fix, format)},

    {.code = gui_class::session_script_compiler, .name = u"SessionScriptCompiler",
     HAS(basics, translate),
     OWNS(anywhere),
     METHODS(wait),
     EVENTS(script_compiler_error)},

    {.code = gui_class::net_control, .name = u"NetControl", .kind = record_kind::window,
     HAS(basics, class_name, constructor_args, placed, attach, translate),
     OWNS(anywhere, ole_client, net_client),
     METHODS(common),
     EVENTS(life)},

    {.code = gui_class::button_edit, .name = u"ButtonEdit", .kind = record_kind::window,
     HAS(control, field, text, control_style, align, border, justify, image_list_obj, sel_text, fonts, colours,
         transparent, image_index, cue, show_cue_when_focused, has_clear_button),
     OWNS(drawing, image_list),
     METHODS(common, choose_font, window_methods),
     EVENTS(life, font_choice, window_events, select, bad_value, key_error, change, drop_down)},

    {.code = gui_class::html_renderer, .name = u"HTMLRenderer", .kind = record_kind::window,
     HAS(basics, html, placed, url, border, visible, sizeable, moveable, sys_menu, max_button, min_button, icons,
         attach, translate, as_child, intercepted_urls, cef_version, html_caption, allow_context_menu),
     OWNS(anywhere),
     METHODS(common, set_zoom_level, get_zoom_level, execute_javascript, web_socket_close, print_to_pdf,
             web_socket_send, show_dev_tools, wait),
     EVENTS(life, http_request, web_socket_upgrade, web_socket_receive, web_socket_error, do_popup,
            select_certificate)},
};
// clang-format on

static_assert(
    [] {
        // Other code relies on place and number being the same: the class names are made by code
        // and the columns of the access matrix by row, and they match only so. If Poly and Ellipse
        // changed places, or a row in the middle were left out, the first row out of step would
        // make this false and stop the build.
        for (unsigned i = 0; i < gui_class_count; ++i)
            if (gui_class_rows[i].code != gui_class(i)) return false;
        return true;
    }(),
    "the rows stand in the order of gui_class");

// There is no check of the range, so the code must be below prop::code_limit. A code in that range
// with no property gives an empty view, not an error. The text is a literal, so callers may keep
// the view.
std::u16string_view gui_property_name(prop::code code) { return property_names[code]; }

// One more than the highest code in use, not the number of properties, since unused codes in
// between count too. It is a loop limit for codes and the number of rows in the access matrix.
// Being constinit, it has its value before any code runs, so initialisers in other modules can
// read it. Its value is fixed in this module alone, so those that only read it through the header
// need not be compiled again when a property is added.
constinit const unsigned gui_property_count = [] {
    // Starts at the full size of the array and steps back over empty names. With room for 12 codes
    // and the last name at 9, the count goes from 12 to 11 to 10 and stops, as element 9 has a
    // name; a gap at 4 is not noticed. With no names at all it would read before the array, which
    // cannot compile.
    unsigned count = property_names.size();
    while (property_names[count - 1].empty()) --count;
    return count;
}();

} // namespace zalvor
