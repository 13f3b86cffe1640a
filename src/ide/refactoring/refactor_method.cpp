/*
 * Makes a method out of selected lines, or inserts a new member named after the word at the
 * cursor. For the first, the lines go into an extracted_function, which a dialog lets the user
 * rename and assign roles in while it shows the resulting text and call. When he agrees, it is the
 * text of the two fields that goes into the document, not the generated one, so edits by hand
 * count. The document is looked up again after the dialog.
 */
#include "ide/refactoring/refactor_method.h"

#include "ide/dialogs/apl_field.h"
#include "ide/dialogs/dialog_table.h"
#include "ide/documents/look/document_outline.h"
#include "ide/refactoring/extracted_function.h"
#include "parts/dialogs/message_boxes.h"
#include "parts/views/view_input.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/controls/view_controls.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"
#include "session/completion/value_tips.h"
#include "syntax/keywords.h"

namespace zalvor {

namespace {

enum item_id : int { name_list = 10, new_name, new_role, preview, call = 100 };

// In the order of name_role: a role serves as index here, and the index chosen in the dialog's
// list is turned back into a role.
constexpr std::u32string_view role_texts[] = {U"Unknown", U"Local",         U"Global",
                                              U"Result",  U"Left Argument", U"Right Argument"};

std::u32string joined(const std::vector<std::u32string>& lines) {
    std::u32string all;
    for (const std::u32string& line : lines) all += (all.empty() ? U"" : U"\n") + line;
    return all;
}

std::vector<std::u32string> split(std::u32string_view text) {
    std::vector<std::u32string> lines;
    // Up to and including the size, so that the result has at least one line, as refac_wrap_method
    // needs: an empty text gives one empty line, and a break at the end gives an empty last one.
    for (std::size_t from = 0; from <= text.size();) {
        const std::size_t end = std::min(text.find(U'\n', from), text.size());
        lines.emplace_back(text.substr(from, end - from));
        from = end + 1;
    }
    return lines;
}

// The dialog while it runs. The function itself is one of the names that can be changed.
struct refac_mapnames {
    extracted_function made;
    std::vector<std::u32string> lines; // as they stood in the preview at the end
    std::u32string call_line;
    // The row chosen in the list. Row 0 is the function, so row 3 belongs to names[2].
    int row = 0;

    static constexpr int function_row = 0; // before the others

    explicit refac_mapnames(std::vector<std::u32string> selected) : made(std::move(selected)) {}

    void show_names(window_id dialog) const {
        std::vector<std::u32string> labels{U"(the function)"};
        // The cells run row by row, new name and then type; the old names are the labels.
        view_cells<std::u32string> details{.columns = 2, .all = {made.function_name, U"Function Name"}};
        for (const mapped_name& one : made.names) {
            labels.push_back(one.name);
            details.all.push_back(one.renamed);
            details.all.emplace_back(role_texts[int(one.role)]);
        }
        auto& list = *os_control<list_view_control>(dlg_item(dialog, name_list));
        list.set_items(std::move(labels));
        list.set_details(std::move(details));
        // The items have been replaced, so the row is selected again.
        list.select({row});
    }
    // Builds both texts anew from the names, which replaces whatever the user has typed into them.
    void show_function(window_id dialog) const {
        dlg_set_text(dialog, preview, joined(made.text()));
        dlg_set_text(dialog, call, made.call_line());
    }
    void choose(window_id dialog, int chosen) {
        // Set before the field is filled: should that report a change of text, rename compares it
        // with the name of the new row, finds them equal and does nothing.
        row = chosen;
        const bool is_function = row == function_row;
        dlg_set_text(dialog, new_name, is_function ? made.function_name : made.names[row - 1].renamed);
        dlg_enable_item(dialog, new_role, !is_function);
        dlg_choose(dialog, new_role, is_function ? -1 : int(made.names[row - 1].role));
    }
    void rename(window_id dialog) {
        const std::u32string to = dlg_text(dialog, new_name);
        std::u32string& name = row == function_row ? made.function_name : made.names[row - 1].renamed;
        // An emptied field keeps the last name, so that the user can clear it and type another.
        // Equal text stops here without touching the preview.
        if (to.empty() || to == name) return;
        name = to;
        show_names(dialog), show_function(dialog);
    }
    void change_role(window_id dialog) {
        const int role = dlg_chosen(dialog, new_role);
        // Neither no choice, -1, nor Unknown, 0, changes anything: a name can be given a role but
        // not lose it again.
        if (row == function_row || role <= int(name_role::unknown)) return;
        made.names[row - 1].role = name_role(role);
        show_names(dialog), show_function(dialog);
    }
};

void prepare(window_id dialog, refac_mapnames& names) {
    auto& list = *os_control<list_view_control>(dlg_item(dialog, name_list));
    list_view_options options;
    options.layout = list_layout::report;
    options.several = options.titles_are_buttons = false;
    options.full_row = true;
    list.set_options(options);
    list.set_columns({{U"Old Name"}, {U"New Name"}, {U"Type"}});
    // Two scroll bar widths are left free, and the three columns share the rest equally.
    const int room = os_client_rect(dlg_item(dialog, name_list)).width() - 2 * os_metric(metric::scroll_bar_width);
    for (int column = 0; column < list.column_count(); ++column)
        list.set_column_width(column, room / list.column_count());
    os_set_font(dlg_item(dialog, preview), ide_dialog_apl_font());
    os_data<view_habits>(dlg_item(dialog, name_list)).tells_selection = true;
    os_push_procedure(dlg_item(dialog, name_list), view_procedure);
    names.show_names(dialog), names.show_function(dialog);
    names.choose(dialog, refac_mapnames::function_row);
}

// What the user has written by hand is his own affair.
bool accepts_names(window_id dialog, const refac_mapnames& names, std::span<const std::u32string> functions) {
    const std::u32string fault = names.made.naming_fault(functions);
    // The preview is compared with what the names would generate now. If it differs, the user has
    // edited it and the names are no longer held against him; an edited call alone does not have
    // this effect.
    if (fault.empty() || names.lines != names.made.text()) return true;
    dlg_message_box(dialog, {.caption = U"Refactor as Method", .text = fault + U'.', .icon = box_icon::warning});
    return false;
}

// True: the user agrees.
bool refac_mapnames_dialog(window_id owner, refac_mapnames& names, std::span<const std::u32string> functions) {
    constexpr int characters = 64, name_lines = 8, text_lines = 12;
    std::vector<std::u32string> roles(std::begin(role_texts), std::end(role_texts));
    const dialog_table table{
        .title = U"Refactor as Method",
        .contents = item::column({item::of(item_kind::list_view, name_list).sized(characters, name_lines).growing(),
                                  item::row({item::pair(U"&New name:", item::of(item_kind::apl_field, new_name)),
                                             item::pair(U"&Type:", item::choice(new_role, std::move(roles)))}),
                                  item::of(item_kind::text_area, preview).sized(characters, text_lines).growing(),
                                  item::pair(U"C&all:", item::of(item_kind::apl_field, call).sized(characters)),
                                  item::buttons({item::ok(), item::cancel()})}),
        .remembered_as = "Refactor",
        .first_focus = new_name};
    bool is_prepared = false;
    const int pressed = dlg_run(owner, table, [&](message& m) {
        // Only the first activation fills the controls. A later one, as after the warning box
        // closes, must not set the dialog back to its start. The message goes on to the handlers
        // below in either case.
        if (m.is<msg::activated>() && !std::exchange(is_prepared, true)) prepare(m.to, names);
        return m.handle(
            [&](view_msg::selection_moved&) {
                const std::vector<int> chosen = os_control<list_view_control>(dlg_item(m.to, name_list))->selected();
                if (!chosen.empty()) names.choose(m.to, chosen.front());
            },
            [&](msg::text_changed& it) {
                // The other fields can report changes too, and those are no new name.
                if (os_window_number(it.from) == new_name) names.rename(m.to);
            },
            [&](msg::selection_changed&) { names.change_role(m.to); },
            [&](msg::clicked& it) {
                // Read while the controls still exist, since the caller uses both texts after the
                // dialog has closed.
                names.lines = split(dlg_text(m.to, preview));
                names.call_line = dlg_text(m.to, call);
                const bool agrees = os_window_number(it.from) == dialog_button::ok;
                // A click on OK that is refused is not passed on, so the dialog stays open; other
                // buttons need no check.
                if (!agrees || accepts_names(m.to, names, functions)) m.pass();
            });
    });
    return pressed == dialog_button::ok;
}

// The line before which the method is inserted, and the blanks that its lines get.
struct method_place {
    int line;
    std::u32string indent;
};

std::u32string indent_of(std::u32string_view line) {
    // A line of nothing but blanks is all indent.
    return std::u32string(std::min(line.find_first_not_of(U' '), line.size()), U' ');
}

// Behind the function that the lines are in; without one, behind the lines.
method_place place_for_method(document& shown, line_range lines) {
    const outline_block* const around = oo_outline_innermost(ed_outline(shown), lines.first, control::definition);
    const auto indent = [&](int line) { return indent_of(shown.text.lines.text(line)); };
    return around ? method_place{around->last_line() + 1, indent(around->first_line())}
                  : method_place{lines.end(), indent(lines.first)};
}

std::vector<std::u32string> refac_wrap_method(std::vector<std::u32string> lines, std::u32string_view indent) {
    lines.front().insert(0, U"∇ ");
    lines.emplace_back(U"∇");
    // After the two ∇ are in place, so that they are indented as well; the empty line that sets
    // the method off from what follows is added later and stays empty.
    for (std::u32string& line : lines) line.insert(0, indent);
    lines.emplace_back();
    return lines;
}

// The selected lines stay, with the call before them: the user deletes what he needs no longer.
void refac_as_method(document& asked) {
    // The dialog lets other messages be served, so the document is remembered by its number and
    // not by the reference.
    const int number = asked.id;
    const line_range lines = ed_selected_lines(asked.text);
    std::vector<std::u32string> selected;
    for (int line = lines.first; line < lines.end(); ++line) selected.push_back(asked.text.lines.text(line));
    refac_mapnames names(std::move(selected));
    std::vector<std::u32string> functions;
    // The names that the method must not repeat are those of the definitions in this script.
    for (const outline_block& block : ed_outline(asked))
        if (block.kind() == control::definition) functions.push_back(block.name);
    if (!refac_mapnames_dialog(os_focus(), names, functions)) return;
    document* const shown = ed_window_by_id(number); // it may have been closed meanwhile
    // The text may also have become shorter, and the selected lines must still lie within it.
    if (!shown || lines.end() > shown->text.lines.count()) return;
    const edit_step whole(shown->text);
    const method_place place = place_for_method(*shown, lines);
    const std::u32string indent = indent_of(shown->text.lines.text(lines.first));
    ed_insert_lines_at(*shown, place.line, refac_wrap_method(names.lines, place.indent));
    ed_insert_lines_at(*shown, lines.first, {indent + names.call_line});
}

} // namespace

std::u32string refac_name_at_cursor(const document& shown) {
    const std::u32string line(shown.text.lines.text(shown.text.cursor.line));
    const auto name = sess_name_at(line, std::size_t(shown.text.cursor.column));
    // Empty if no name stands there, which callers take as nothing to do.
    return name ? line.substr(name->start, name->end - name->start) : std::u32string();
}

bool refac_is_script(const document& shown) {
    return shown.role == window_role::edit && is_one_of(shown.kind, definition_kinds);
}

void refac_item_command(document& shown, new_member kind) {
    if (!refac_is_script(shown) || shown.locked != 0) return;
    // A selection matters only for a method; for the other kinds, the name at the cursor is used
    // even if something is selected.
    if (kind == new_member::method && !shown.text.selection.empty()) return refac_as_method(shown);
    if (const std::u32string name = refac_name_at_cursor(shown); !name.empty())
        ed_insert_new_item(shown, shown.text.cursor.line, name, kind);
}

} // namespace zalvor
