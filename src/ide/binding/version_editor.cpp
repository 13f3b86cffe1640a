/*
 * Lets the user edit a list of names and values, with an undo for each change, on a copy that
 * replaces the caller's rows when OK is pressed. The first activation prepares the list; from then
 * on selecting a row fills the two fields, and typing in them changes that row. Buttons change the
 * rows as a whole and go through go_to, which brings list, fields and buttons back into step. The
 * current row and the stack of earlier rows are shared by all these steps.
 */
#include "ide/binding/version_editor.h"

#include "ide/dialogs/dialog_table.h"
#include "parts/scaling.h"
#include "platform/windows/controls/view_controls.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"

#include <algorithm>
#include <utility>

namespace zalvor {

namespace {

enum : int { rows_list = 100, name_field, value_field, add, remove, undo };

struct version_dialog {
    std::vector<version_row> rows;
    bound_kind kind;                                   // which names there are
    std::vector<std::vector<version_row>> before = {}; // each change; the latest is the last
    int current = no_item;
    bool is_showing = false; // the fields change by themselves
};

list_view_control& list_in(window_id dialog) { return *os_control<list_view_control>(dlg_item(dialog, rows_list)); }

bool same_name(std::u32string_view a, std::u32string_view b) {
    return rt_wcsicmp(utf16_from_utf32(a), utf16_from_utf32(b)) == 0;
}

// Those that no row has yet.
std::vector<std::u32string> names_left(const version_dialog& state) {
    std::vector<std::u32string> names;
    for (const version_row& usual : bind_usual_version(state.kind))
        if (std::ranges::none_of(state.rows, [&](const version_row& row) { return same_name(row.name, usual.name); }))
            names.push_back(usual.name);
    return names;
}

void show_fields(window_id dialog, version_dialog& state) {
    // Without a current row an empty one stands in, so that the fields are cleared as well as
    // disabled.
    const version_row row = state.current == no_item ? version_row{} : state.rows[state.current];
    // Writing to the fields may report changes just as typing does. The flag keeps take_fields
    // from storing a half-filled pair of fields in the row.
    state.is_showing = true;
    os_control<list_control>(dlg_item(dialog, name_field))->set_items(names_left(state));
    dlg_set_text(dialog, name_field, row.name);
    dlg_set_text(dialog, value_field, row.value);
    state.is_showing = false;
    for (const int id : {name_field, value_field, remove}) dlg_enable_item(dialog, id, state.current != no_item);
    dlg_enable_item(dialog, undo, !state.before.empty());
}

void show_rows(window_id dialog, const version_dialog& state) {
    std::vector<std::u32string> names;
    view_cells<std::u32string> values{.columns = 1};
    for (const version_row& row : state.rows) names.push_back(row.name), values.all.push_back(row.value);
    list_in(dialog).set_items(std::move(names));
    list_in(dialog).set_details(std::move(values));
    if (state.current == no_item) return;
    // The list has been filled anew, so the current row is selected and brought into view again.
    list_in(dialog).select({state.current});
    list_in(dialog).reveal(state.current);
}

void go_to(window_id dialog, version_dialog& state, int row) {
    // Deleting the last of three rows asks for row 2, but two rows are left, so row 1 becomes
    // current. With no rows the result is -1, which has to be no_item for the tests elsewhere.
    state.current = std::min(row, int(state.rows.size()) - 1);
    show_rows(dialog, state);
    show_fields(dialog, state);
}

void follow_selection(window_id dialog, version_dialog& state) {
    const std::vector<int> selected = list_in(dialog).selected();
    const int row = selected.empty() ? no_item : selected.front();
    // A key or click that stays on the same row does not write the fields again.
    if (row == state.current) return;
    state.current = row;
    show_fields(dialog, state);
}

// What is typed in one field is one change.
void take_fields(window_id dialog, version_dialog& state) {
    if (state.is_showing || state.current == no_item) return;
    version_row& row = state.rows[state.current];
    const version_row typed{dlg_text(dialog, name_field), dlg_text(dialog, value_field)};
    // A report that brings nothing new must not leave a step for undo.
    if (typed == row) return;
    // The change goes on if the latest earlier state differs from the rows in the current row
    // alone. Typing "12" into a value stores the rows before the "1"; at the "2" the stored rows
    // still differ in this row only, so one undo takes back both. After a row was added the sizes
    // differ, so the first typing starts a new change.
    const bool goes_on = !state.before.empty() && state.before.back().size() == state.rows.size() &&
                         std::ranges::equal(state.before.back(), state.rows, [&](const auto& old, const auto& now) {
                             return old == now || &now == &row;
                         });
    if (!goes_on) state.before.push_back(state.rows);
    row = typed;
    show_rows(dialog, state);
    dlg_enable_item(dialog, undo, true);
}

void click(window_id dialog, version_dialog& state, int id) {
    if (id == undo) {
        // There has to be an earlier state: show_fields disables the button while there is none.
        state.rows = std::move(state.before.back());
        state.before.pop_back();
        return go_to(dialog, state, state.current);
    }
    if (id != add && id != remove) return;
    // The rows are stored before either change, so that undo finds them whole.
    state.before.push_back(state.rows);
    if (id == remove) {
        // Needs a current row; without one the button is disabled.
        state.rows.erase(state.rows.begin() + state.current);
        return go_to(dialog, state, state.current);
    }
    state.rows.emplace_back();
    go_to(dialog, state, int(state.rows.size()) - 1);
    os_set_focus(dlg_item(dialog, name_field));
}

// The values get what the names leave.
void fit_columns(window_id dialog) {
    // The dialog can be sized before prepare has set up the columns.
    if (list_in(dialog).column_count() == 0) return;
    const window_id list = dlg_item(dialog, rows_list);
    // Room for a scroll bar and both edges is kept free. With a client width of 500, a name column
    // of 170, a scroll bar of 17 and edges of 2, the values get 309. If nothing is left, their
    // column keeps its width.
    const int edges = os_metric(metric::scroll_bar_width) + 2 * os_metric(metric::edge);
    const int left = os_client_rect(list).width() - list_in(dialog).column_width(0) - edges;
    if (left > 0) list_in(dialog).set_column_width(1, left);
}

void prepare(window_id dialog, version_dialog& state) {
    constexpr int name_width = 170;
    list_view_options options;
    options.layout = list_layout::report;
    options.several = false;
    options.full_row = true;
    list_in(dialog).set_options(options);
    list_in(dialog).set_columns({{.title = U"Identifier"}, {.title = U"Value"}});
    list_in(dialog).set_column_width(0, win_dpi_scale_always(name_width));
    fit_columns(dialog);
    // The list handles the key or click first, since its selection is new only after that. The
    // top-level window is looked up beforehand, as the list may be gone by then. The state is held
    // by reference and outlives the dialog.
    os_push_procedure(dlg_item(dialog, rows_list), [&state](message& m) {
        const window_id within = os_top_level(m.to);
        const reply given = m.pass();
        const bool may_select = m.is<msg::key_down>() || m.is<msg::mouse_down>() || m.is<msg::mouse_up>();
        if (may_select && os_is_window(within)) follow_selection(within, state);
        return given;
    });
    go_to(dialog, state, 0);
}

dialog_table version_table() {
    return {.title = U"Version Information",
            .contents = item::column(
                {item::of(item_kind::list_view, rows_list).sized(56, 12).growing(),
                 item::grid({item::pair(U"&Identifier", item::of(item_kind::drop_edit, name_field).sized(30)),
                             item::pair(U"&Value", item::of(item_kind::field, value_field).sized(44))}),
                 item::row({item::button(add, U"&Add"), item::button(remove, U"&Delete"), item::button(undo, U"&Undo"),
                            dialog_item{}, item::ok(), item::cancel()})}),
            .remembered_as = "VersionDialog",
            .first_focus = rows_list};
}

} // namespace

void bind_edit_version_info(window_id owner, std::vector<version_row>& version, bound_kind kind) {
    version_dialog state{.rows = version, .kind = kind};
    bool is_new = true;
    const int pressed = dlg_run(owner, version_table(), [&](message& m) {
        // Activation comes more than once, but a second prepare would add another procedure to the
        // list and go back to the first row.
        if (m.is<msg::activated>() && std::exchange(is_new, false)) prepare(m.to, state);
        // The message is passed on first, so that the columns are fitted to the list's new size.
        return m.handle([&](msg::sized&) { m.pass(), fit_columns(m.to); },
                        [&](msg::clicked& it) {
                            const window_id dialog = m.to;
                            const int id = os_window_number(it.from);
                            const reply given = m.pass();
                            if (os_is_window(dialog)) click(dialog, state, id);
                            return given;
                        },
                        [&](msg::text_changed&) { take_fields(m.to, state); },
                        [&](msg::selection_changed&) { take_fields(m.to, state); });
    });
    if (pressed == dialog_button::ok) version = state.rows;
}

} // namespace zalvor
