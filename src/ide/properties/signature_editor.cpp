/*
 * Edits a signature, a table whose row 0 is the result and whose further rows are parameters, with
 * a list of all rows above fields for the current one. olepop_create builds the controls;
 * olepop_fill must then supply the table, which lives in the editor's window data, before
 * olepop_rows may be called. Changes in the fields go through take_fields, buttons and menu
 * entries through run; both alter the table, show it anew and send signature_msg::changed to the
 * parent. is_showing marks the times when the code itself fills the fields, so that this isn't
 * taken for input.
 */
#include "ide/properties/signature_editor.h"

#include "com/types/type_names.h"
#include "ide/dialogs/dialog_table.h"
#include "parts/scaling.h"
#include "parts/views/view_input.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/controls/view_controls.h"
#include "platform/windows/menu.h"
#include "platform/windows/window.h"

#include <optional>

namespace zalvor {

namespace {

// clang-format off
enum signature_item : int {
    parameters = 100, name_field, type_field, modifier_field, optional_box,
    insert_row = 400, remove_row, all_optional, none_optional, undo, move_down, move_up, remove_all,
};
// clang-format on

struct editor_state {
    signature_types offered = signature_types::of_objects;
    // Empty until olepop_fill has run; the handlers that messages can reach early test for that.
    std::optional<signature_table> table;
    // Index of the row shown in the fields; 0 is the result, so it is valid for any table.
    int current = 0;
    bool is_showing = false; // the fields change by themselves
};
editor_state& editor_of(window_id editor) { return os_data<editor_state>(editor); }
list_view_control& list_in(window_id editor) { return *os_control<list_view_control>(dlg_item(editor, parameters)); }

void show_rows(window_id editor) {
    const editor_state& state = editor_of(editor);
    std::vector<std::u32string> names;
    // Type, modifier and optional; the name is the item's label and isn't counted.
    view_cells<std::u32string> details{.columns = 3};
    for (const signature_row& row : state.table->rows()) {
        names.push_back(row.name);
        for (std::u32string text : {row.type, row.modifier, std::u32string(row.optional ? U"Yes" : U"")})
            details.all.push_back(std::move(text));
    }
    list_in(editor).set_items(std::move(names));
    list_in(editor).set_details(std::move(details));
    // New items come without the old selection, so it is set again. follow_selection ignores the
    // message this may cause, because the row is the current one already.
    list_in(editor).select({state.current});
    list_in(editor).reveal(state.current);
}

void show_fields(window_id editor) {
    editor_state& state = editor_of(editor);
    const signature_row& row = state.table->rows()[std::size_t(state.current)];
    // The result has neither a name to edit nor an optional mark. For an event its type and
    // modifier are fixed as well, and no parameter of an event can be optional.
    const bool is_event = state.table->kind == signature_kind::event, is_result = state.current == 0;
    // Setting a field can report a change at once. take_fields would then read some fields of the
    // new row and some of the old, and write the mixture into the table.
    state.is_showing = true;
    dlg_set_text(editor, name_field, row.name);
    dlg_set_text(editor, type_field, row.type);
    dlg_set_text(editor, modifier_field, row.modifier);
    dlg_check(editor, optional_box, row.optional);
    dlg_enable_item(editor, name_field, !is_result);
    dlg_enable_item(editor, type_field, !(is_event && is_result));
    dlg_enable_item(editor, modifier_field, !(is_event && is_result));
    dlg_enable_item(editor, optional_box, !is_result && !is_event);
    state.is_showing = false;
}

void show(window_id editor) {
    show_rows(editor);
    show_fields(editor);
}

void follow_selection(window_id editor) {
    const std::vector<int> selected = list_in(editor).selected();
    // An empty selection keeps the current row, so the fields always belong to some row.
    if (selected.empty() || selected.front() == editor_of(editor).current) return;
    editor_of(editor).current = selected.front();
    show_fields(editor);
}

void take_fields(window_id editor) {
    editor_state& state = editor_of(editor);
    if (state.is_showing || !state.table) return;
    // A copy, not a reference, since change alters the rows in place. If they are equal
    // afterwards, nothing is redrawn and the parent isn't told.
    const std::vector<signature_row> before = state.table->rows();
    state.table->change(state.current, {dlg_text(editor, name_field), dlg_text(editor, type_field),
                                        dlg_text(editor, modifier_field), dlg_checked(editor, optional_box)});
    if (state.table->rows() == before) return;
    // Redraws the list but not the fields: setting the text of the one being typed in would put
    // its caret back to the start.
    show_rows(editor);
    os_send(os_parent(editor), signature_msg::changed{});
}

void run(window_id editor, int command) {
    editor_state& state = editor_of(editor);
    signature_table& table = *state.table;
    switch (command) {
    // Inserting and moving return the row to go on with, so the selection follows the new or moved
    // row.
    case insert_row: state.current = table.insert_behind(state.current); break;
    case remove_row: table.remove(state.current); break;
    case all_optional:
    case none_optional: table.set_all_optional(command == all_optional); break;
    case undo: table.undo(); break;
    case move_down: state.current = table.move(state.current, 1); break;
    case move_up: state.current = table.move(state.current, -1); break;
    case remove_all: table.remove_parameters(); break;
    // Returns before anything is redrawn or told, so an unknown number doesn't count as a change.
    default: return;
    }
    // Removing or undoing can leave fewer rows than before: with current at 3 and 3 rows left, it
    // becomes 2.
    state.current = std::min(state.current, int(table.rows().size()) - 1);
    show(editor);
    os_send(os_parent(editor), signature_msg::changed{});
}

menu olepop_menu(window_id editor) {
    const editor_state& state = editor_of(editor);
    const int row = state.current, last = int(state.table->rows().size()) - 1;
    // A property takes no parameters that could be edited, which leaves all entries of its menu
    // disabled.
    const bool takes_some = state.table->kind != signature_kind::property,
               is_method = state.table->kind == signature_kind::method;
    const menu offered = std::make_shared<menu_items>();
    // Row 0, the result, can be neither deleted nor moved. Row 1 can't move up, as it would change
    // places with the result: with a result and two parameters, row 1 may only go down and row 2
    // only up.
    offered->items = {{.id = insert_row, .text = U"&Insert", .enabled = takes_some},
                      {.id = remove_row, .text = U"&Delete", .enabled = takes_some && row > 0},
                      {.id = remove_all, .text = U"Delete &All", .enabled = takes_some && row > 0},
                      {.separator = true},
                      {.id = move_up, .text = U"Move &Up", .enabled = takes_some && row > 1},
                      {.id = move_down, .text = U"Move Do&wn", .enabled = takes_some && row > 0 && row < last},
                      {.separator = true},
                      {.id = all_optional, .text = U"All &Optional", .enabled = is_method},
                      {.id = none_optional, .text = U"&None Optional", .enabled = is_method},
                      {.separator = true},
                      {.id = undo, .text = U"Undo (&Z)", .enabled = takes_some && state.table->can_undo()}};
    return offered;
}

reply editor_procedure(message& m) {
    return m.handle(
        [&](msg::context_menu& it) {
            return editor_of(m.to).table && os_pop_up_menu(m.to, olepop_menu(m.to), it.on_screen);
        },
        [&](msg::menu_chosen& it) { run(m.to, it.id); },
        [&](msg::clicked& it) {
            // The click is passed on first, so that the check box has its new state when
            // take_fields reads it.
            m.pass();
            // The check box is a field; the other clickable controls are buttons whose number is
            // the command.
            os_window_number(it.from) == optional_box ? take_fields(m.to) : run(m.to, os_window_number(it.from));
        },
        [&](msg::text_changed&) { take_fields(m.to); }, [&](msg::selection_changed&) { take_fields(m.to); },
        [&](view_msg::selection_moved&) { follow_selection(m.to); });
}

} // namespace

window_id olepop_create(window_id page, int id, signature_types offered) {
    constexpr int widths[] = {110, 120, 80, 60};
    const window_id editor =
        os_create_window({.kind = window_kind::plain, .parent = page, .id = id, .visible = true}, {});
    // Kept for olepop_fill, which chooses the lists of types and modifiers by it.
    editor_of(editor).offered = offered;
    dlg_fill(editor,
             item::column({item::of(item_kind::list_view, parameters).sized(46, 5).growing(),
                           item::row({item::pair(U"&Name:", item::of(item_kind::field, name_field).sized(12)),
                                      item::pair(U"&Type:", item::of(item_kind::drop_edit, type_field).sized(11)),
                                      item::of(item_kind::drop_edit, modifier_field).sized(9),
                                      item::of(item_kind::check_box, optional_box, U"O&ptional")}),
                           item::row({item::button(insert_row, U"&Insert"), item::button(remove_row, U"&Delete"),
                                      item::button(move_up, U"&Up"), item::button(move_down, U"Do&wn")})}),
             false);
    list_view_options options;
    options.layout = list_layout::report;
    options.several = options.titles_are_buttons = false;
    options.full_row = true;
    list_in(editor).set_options(options);
    list_in(editor).set_columns({{U"Param Name"}, {U"Type"}, {U"Modifier"}, {U"Optional"}});
    for (int column = 0; column < int(std::size(widths)); ++column)
        list_in(editor).set_column_width(column, win_dpi_scale_always(widths[column]));
    // Makes the list report when its selection moves, which the editor's procedure answers with
    // follow_selection.
    os_push_procedure(dlg_item(editor, parameters),
                      [](message& m) { return view_serve(m, {.tells_selection = true}); });
    // Pushed last, so that messages sent while the controls are being built don't reach handlers
    // that expect them to be complete.
    os_push_procedure(editor, editor_procedure);
    return editor;
}

void olepop_fill(window_id editor, signature_kind kind, std::vector<signature_row> rows) {
    editor_state& state = editor_of(editor);
    const bool of_net = state.offered == signature_types::of_net;
    // The type name handed to the table along with the rows depends on whether .NET or COM types
    // are offered.
    state.table.emplace(kind, std::move(rows), of_net ? U"System.Array" : U"VT_VARIANT");
    // An index from an earlier table may not exist in this one.
    state.current = 0;
    // Covers the exchange of the lists, which may report changes of the fields. It has to end
    // before show, since show_fields sets and clears the same flag.
    state.is_showing = true;
    const unsigned modifiers =
        vartype_class::array | (kind == signature_kind::event ? unsigned(vartype_class::place) : 0);
    os_control<list_control>(dlg_item(editor, type_field))
        ->set_items(of_net ? std::vector<std::u32string>() : com_type_name_list(vartype_class::usual));
    os_control<list_control>(dlg_item(editor, modifier_field))
        ->set_items(of_net ? std::vector<std::u32string>{U"Out", U"Modify"} : com_type_name_list(modifiers));
    state.is_showing = false;
    show(editor);
}

// Refers into the editor's table: a caller that needs the rows beyond the next change or
// olepop_fill has to copy them.
const std::vector<signature_row>& olepop_rows(window_id editor) { return editor_of(editor).table->rows(); }

} // namespace zalvor
