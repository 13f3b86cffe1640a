/*
 * Builds the editors' menus from constant tables of rows and carries out what is chosen in them. A
 * row's place in its table gives the item its number, and that number later leads back to the row.
 * Creating the menus fills in only captions and numbers; what can be chosen, what is ticked and
 * which key is shown are worked out anew for the document at hand when a menu is updated. A chosen
 * row either runs its own function or passes its command on as if it came from the keyboard. Open
 * documents are listed in the last menu, with numbers behind those of the rows.
 */
#include "ide/editor/editor_menus.h"

#include "ide/documents/closing.h"
#include "ide/documents/code/code_commands.h"
#include "ide/documents/commands/command_queue.h"
#include "ide/documents/files/file_questions.h"
#include "ide/documents/files/linked_files.h"
#include "ide/documents/fixing.h"
#include "ide/documents/look/document_captions.h"
#include "ide/documents/look/document_marks.h"
#include "ide/documents/look/document_outline.h"
#include "ide/documents/opening.h"
#include "ide/editor/gutter.h"
#include "ide/editor/mark_margin.h"
#include "ide/printing/text_printing.h"
#include "ide/properties/property_sheet.h"
#include "ide/refactoring/move_to_class.h"
#include "ide/refactoring/refactor_method.h"
#include "ide/session/session_window.h"
#include "ide/workspace_view/workspace_view.h"
#include "platform/windows/screen.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/session_options.h"
#include "session/keys/desktop_keys.h"
#include "session/keys/key_names.h"
#include "session/text/text_search.h"
#include "spaces/space_paths.h"
#include "system/names/linemarks.h"

#include <algorithm>
#include <span>

namespace zalvor {

namespace {

// ---- when an item can be chosen

using test = bool (*)(const document&);
bool always(const document&) { return true; }
bool is_code(const document& d) { return is_one_of(d.kind, code_kinds); }
bool is_script(const document& d) { return is_one_of(d.kind, definition_kinds); }
bool is_edited(const document& d) { return d.role == window_role::edit; }
// The base of the tests that guard changes: a text opened for editing that nothing has locked. A
// trace never passes, whatever its lock says.
bool may_change(const document& d) { return is_edited(d) && d.locked == 0; }
bool may_fix_script(const document& d) { return may_change(d) && is_one_of(d.kind, script_kinds); }
bool may_change_code(const document& d) { return may_change(d) && is_code(d); }
// JSON is let through by its colouring, because such a text need not be of a code kind.
bool may_format(const document& d) { return may_change(d) && (is_code(d) || d.colours == code_class::json); }
bool is_changing_script(const document& d) { return may_change(d) && refac_is_script(d); }
bool has_selection(const document& d) { return !d.text.selection.empty(); }
bool may_cut(const document& d) { return may_change(d) && has_selection(d); }
bool can_undo(const document& d) { return may_change(d) && d.text.history.can_undo(); }
bool has_changed(const document& d) { return may_change(d) && d.is_changed(); }
bool can_redo(const document& d) { return may_change(d) && d.text.history.can_redo(); }
bool is_linked(const document& d) { return d.is_linked(); }
bool is_coloured(const document& d) { return d.colours != code_class::plain; }
// The opposite of may_change in both role and lock, so no document passes both. This lets the Edit
// and Run menus share commands.
bool is_traced(const document& d) { return d.role == window_role::trace && d.locked != 0; }

// ---- what is ticked

template <gutter_column column> bool shows(const document& d) { return ed_gutter_column_shown(d.kind, column); }
// These marks are shown or hidden without regard to the document, whereas the gutter columns above
// are kept by kind of document.
template <std::uint8_t mark> bool shows_marks(const document&) { return swin_tsm_column_shown(mark); }
template <code_class as> bool is_coloured_as(const document& d) { return d.colours == as; }
// Choice 0 stands for "nothing kept" and is compared as an empty optional, not as the number 0.
// The whole value has to match, so a file kept as fixes and writes together ticks only the row for
// both.
template <int choice> bool saves_so(const document& d) {
    return src_kept_save_choice(src_file_of(d)) == (choice == 0 ? std::nullopt : std::optional(choice));
}

// ---- what an item does, if it is no command of the keyboard

using action_on = void (*)(document&);
// A row holds plain function pointers, which can carry no data. The column, mark, kind or colour
// is therefore a template argument, and toggle<gutter_column::errors> is a function of its own
// that fits the row.
template <gutter_column column> void toggle(document& d) { ed_toggle_gutter_column(d.kind, column); }
template <std::uint8_t mark> void toggle_marks(document&) { swin_tsm_toggle_column(mark); }
template <new_member kind> void add_member(document& d) { refac_item_command(d, kind); }
template <bool closes> void fold_all(document& d) { ed_fold_all(d, closes); }
template <code_class as> void colour(document& d) { ed_colour_as(d, as); }
// The counterpart of saves_so: 0 is turned into an empty optional, which takes back the choice
// kept for this file.
template <int choice> void save_so(document& d) {
    src_keep_save_choice(src_file_of(d), choice == 0 ? std::nullopt : std::optional(choice));
}
// The monitor bit is added to the marks a line already has, so stops and traces set there stay.
void monitor_all(document& d) {
    for (int line = 0; line < d.text.lines.count(); ++line)
        ed_set_line_markers(d, line, d.text.lines[line].marks | line_mark::monitor);
}

// The function that the cursor is in.
void about_function(document& d, const std::function<void(symtab_entry*)>& what) {
    // Stays null when the cursor is in none of the script's functions.
    symtab_entry* here = nullptr;
    // The walk isn't cut short at a hit; should several ranges hold the cursor's line, the last
    // one reported wins.
    const auto choose = [&](symtab_entry* entry, line_range lines) {
        if (lines.contains(d.text.cursor.line)) here = entry;
    };
    // The search and the use of the entry both happen inside this call, so that the entry is used
    // in the same workspace and scope in which it was found.
    expl_in_workspace(name_scope::local, [&] {
        ed_for_each_script_function(d, choose);
        if (here) what(here);
    });
    // The beep is the only sign of failure; callers learn of it by their function not having been
    // called.
    if (!here) os_beep();
}
// Only the name is taken out of the workspace call, and the sheet opens after that call has ended.
// An empty name means that no function was found and the beep has already sounded.
void show_monitor_results(document& d) {
    std::u16string name;
    about_function(d, [&](symtab_entry* entry) { name = ns_qualified_name_of(entry); });
    if (!name.empty()) props_show(swin_session_frame(), name, name_scope::local, property_page::monitor);
}
void reset_counts(document& d) { about_function(d, sysfn_reset_counts); }

// The option is changed in memory and stored under its name in one go, so that the running session
// and the settings agree.
void toggle_highlighting(document&) {
    cfg_options.highlight_matches = !cfg_options.highlight_matches;
    cfg_set_int("HighlightSearchMatches", cfg_options.highlight_matches);
    ed_set_search_flags(0, 0); // all editors show anew what is sought
}
// A text without colours shows no tick even while the option is on, in keeping with the row being
// disabled for it.
bool highlights_matches(const document& d) { return is_coloured(d) && cfg_options.highlight_matches; }

// One item of a menu. If act is set it is run and command is not passed on; if it is null, command
// goes to the editor. The enabled test must not be null, which is why it defaults to always, while
// a null ticked means that the item never has a tick.
struct menu_row {
    std::u32string_view text; // empty: a separator
    key_code command = 0;
    test enabled = always;
    action_on act = nullptr;
    test ticked = nullptr;
};
// Its empty text is what makes an item a separator. It still takes up a place, and with it a
// number, in its table.
constexpr menu_row line{};

constexpr menu_row file_rows[] = {
    {U"&Fix", keycmd::fix, may_change},
    {U"Fix &Script", keycmd::fix_and_stay, may_fix_script},
    {U"&Edit the Name at the Cursor", keycmd::edit},
    line,
    {U"&Open File...", keycmd::open_file},
    {U"&Save File", keycmd::save_file, is_linked},
    {U"Save File &As...", keycmd::save_file_as, is_edited},
    line,
    {U"&Print...", 0, always, [](document&) { sprn_print_window(); }},
    line,
    {U"Exit and &Discard Changes", keycmd::quit, may_change},
    {U"E&xit (and Fix)", keycmd::exit},
    {U"Exit (and Fix Sc&ript)", keycmd::fix_and_exit, may_fix_script},
};
// For a script these say what they do.
struct fix_caption {
    // Looked up by first match, so a command should stand here once.
    key_code command;
    std::u32string_view whole_script, only_functions;
};
// The underlined letters are chosen to go with the other File rows, which use E, O, S, A, P and D:
// the first captions take F, W, X and R, the second F, U, X and N.
constexpr fix_caption fix_captions[] = {
    {keycmd::fix, U"&Fix Whole Script", U"&Fix Only Functions"},
    {keycmd::fix_and_stay, U"Fix &Whole Script", U"Fix Only F&unctions"},
    {keycmd::exit, U"E&xit and Fix Whole Script", U"E&xit and Fix Only Functions"},
    {keycmd::fix_and_exit, U"Exit and Fix Whole Sc&ript", U"Exit and Fix O&nly Functions"},
};
constexpr menu_row saving_rows[] = {
    {U"&Ask Each Time", 0, is_linked, save_so<0>, saves_so<0>},
    {U"&Fix as Code", 0, is_linked, save_so<save_choice::fixes>, saves_so<save_choice::fixes>},
    {U"Only Save the F&ile", 0, is_linked, save_so<save_choice::writes>, saves_so<save_choice::writes>},
    {U"Fix &and Save", 0, is_linked, save_so<(save_choice::fixes | save_choice::writes)>,
     saves_so<(save_choice::fixes | save_choice::writes)>},
};
constexpr menu_row edit_rows[] = {
    {U"&Undo", keycmd::backward, can_undo},
    {U"&Redo", keycmd::forward, can_redo},
    {U"Un&do All Changes", keycmd::undo_all_changes, has_changed},
    line,
    {U"Cu&t", keycmd::cut, may_cut},
    {U"&Copy", keycmd::copy, has_selection},
    {U"&Paste", keycmd::paste, may_change},
    {U"Select &All", keycmd::select_all},
    line,
    {U"&Find...", keycmd::search},
    {U"R&eplace...", keycmd::replace, may_change},
    {U"&Go to Line...", keycmd::go_to_line},
    {U"&Highlight All Matches", 0, is_coloured, toggle_highlighting, highlights_matches},
    line,
    {U"Refor&mat", keycmd::reformat, may_format},
    {U"C&omment Out", keycmd::comment_out, may_change_code},
    {U"U&ncomment", keycmd::uncomment, may_change_code},
    {U"A&lign Comments", keycmd::align_comments, may_change_code},
    {U"Make the Name Local or Glo&bal", keycmd::toggle_localisation, may_change_code},
    {U"Reformat Scri&pts at Each Fix", 0, always, [](document&) { ed_toggle_script_format(); },
     [](const document&) { return ed_formats_scripts(); }},
    line,
    {U"Change the &Kind or Name...", keycmd::change_editor_hint, may_change},
};
constexpr menu_row view_rows[] = {
    {U"&Line Numbers", 0, always, toggle<gutter_column::line_numbers>, shows<gutter_column::line_numbers>},
    {U"&Function Line Numbers", 0, is_script, toggle<gutter_column::function_line_numbers>,
     shows<gutter_column::function_line_numbers>},
    {U"&Errors", 0, is_code, toggle<gutter_column::errors>, shows<gutter_column::errors>},
    {U"&Tree View", 0, is_code, toggle<gutter_column::tree>, shows<gutter_column::tree>},
    line,
    {U"Fold or Unfold the &Block", keycmd::toggle_outline, is_code},
    {U"&Go to the Matching Keyword", keycmd::matching_outline, is_code},
    {U"&Outlining", 0, is_code, toggle<gutter_column::outline>, shows<gutter_column::outline>},
    {U"Fold &All Functions", 0, is_code, fold_all<true>},
    {U"&Unfold All", 0, is_code, fold_all<false>},
    line,
    {U"&Stops", 0, is_code, toggle_marks<line_mark::stop>, shows_marks<line_mark::stop>},
    {U"T&races", 0, is_code, toggle_marks<line_mark::trace>, shows_marks<line_mark::trace>},
    {U"&Monitors", 0, is_code, toggle_marks<line_mark::monitor>, shows_marks<line_mark::monitor>},
    {U"Monitor Eac&h Line", 0, is_code, monitor_all},
    {U"Mon&itor Results", 0, is_code, show_monitor_results},
    {U"Reset Mo&nitor Results", 0, is_code, reset_counts},
    {U"&Clear All of Them", keycmd::clear_breakpoints, is_code},
};
// Backward, forward and exit also stand in the Edit or File menu under other captions. The command
// is the same, and what it means depends on the document it is given to.
constexpr menu_row run_rows[] = {
    {U"&Run the Line", keycmd::enter, is_traced},
    {U"Run, and Stop &in What It Calls", keycmd::trace, is_traced},
    {U"Run to the &End of the Function", keycmd::run_to_exit, is_traced},
    {U"&Continue", keycmd::resume, is_traced},
    {U"Continue &All Threads", keycmd::resume_all, is_traced},
    line,
    {U"Go &Back One Line", keycmd::backward, is_traced},
    {U"&Skip the Line", keycmd::forward, is_traced},
    {U"&Leave the Function", keycmd::exit, is_traced},
};
constexpr menu_row refactoring_rows[] = {
    {U"The Name as a &Field", 0, is_changing_script, add_member<new_member::field>},
    {U"The Name as a &Property", 0, is_changing_script, add_member<new_member::property>},
    {U"The Name or the Selected Lines as a &Method...", 0, is_changing_script, add_member<new_member::method>},
    line,
    {U"Take the Function into a &Class...", 0, refac_can_move_to_class, refac_move_to_class},
};
constexpr menu_row syntax_rows[] = {
    {U"&None", 0, always, colour<code_class::plain>, is_coloured_as<code_class::plain>},
    {U"&APL", 0, always, colour<code_class::code>, is_coloured_as<code_class::code>},
    {U"&JSON", 0, always, colour<code_class::json>, is_coloured_as<code_class::json>},
    {U"&XML", 0, always, colour<code_class::xml>, is_coloured_as<code_class::xml>},
};
// Only the fixed rows; the open documents are added behind them each time the menu is updated.
constexpr menu_row window_rows[] = {
    {U"&Next", keycmd::next_window},
    {U"&Previous", keycmd::previous_window},
    {U"&Session", keycmd::jump},
    {U"C&lose All", 0, always, [](document&) { ed_close_all_command(); }},
};

struct menu_table {
    std::u32string_view title;
    std::span<const menu_row> rows;
};
// The order counts twice: a table's index is part of its items' numbers, and view_table and
// window_table below point into this list. A table put in before View shifts view_table, and
// Window has to stay last.
constexpr menu_table tables[] = {{U"&File", file_rows},
                                 {U"&Edit", edit_rows},
                                 {U"&View", view_rows},
                                 {U"&Run", run_rows},
                                 {U"Refa&ctor", refactoring_rows},
                                 {U"S&yntax", syntax_rows},
                                 {U"S&aving", saving_rows},
                                 {U"&Window", window_rows}};
constexpr int view_table = 2, window_table = std::size(tables) - 1;

// An item's number says where its row is; those of open documents come behind all.
constexpr int rows_per_table = 100, first_document = ed_first_menu_item + 10'000;
// Counts from one, so View, with index 2, is menu 3. This numbers the menu as a whole and is apart
// from the numbers of its items.
int menu_number(int table) { return table + 1; }
// Row 1 of View, with index 2, lies 201 behind the first item. A table must stay within 100 rows,
// or its numbers would run into those of the next.
int number_of(int table, int row) { return ed_first_menu_item + table * rows_per_table + row; }

// Undoes number_of: 201 behind the first item gives table 201 / 100 = 2 and row 201 % 100 = 1.
// Numbers before the first item give null; any other must come from number_of, so callers sort out
// the documents' numbers beforehand.
const menu_row* row_numbered(int number) {
    const int place = number - ed_first_menu_item;
    return place < 0 ? nullptr : &tables[place / rows_per_table].rows[std::size_t(place % rows_per_table)];
}

// Rows without a fix command, and documents that may not be fixed as scripts, keep the caption
// from the table. Otherwise the caption depends on what this command would do to this very
// document.
std::u32string_view caption_of(const menu_row& row, const document& shown) {
    const auto fixes = std::ranges::find(fix_captions, row.command, &fix_caption::command);
    if (fixes == std::end(fix_captions) || !may_fix_script(shown)) return row.text;
    return ed_fixes_whole_script(shown, row.command) ? fixes->whole_script : fixes->only_functions;
}

void list_documents(menu_items& windows, const document& shown) {
    // Takes away the list of the previous opening, which would otherwise grow each time. The fixed
    // rows have lower numbers and stay.
    std::erase_if(windows.items, [](const menu_item& item) { return item.id >= first_document; });
    for (const auto& one : ed_windows())
        windows.items.push_back(
            {.id = first_document + one->id, .text = ed_caption(*one), .checked = one.get() == &shown});
}

} // namespace

// The closing is queued rather than done here, since this is run from a menu item that is still
// working on one of those documents. The option is read when the queued work runs, not when the
// item is chosen.
void ed_close_all_command() {
    ed_queue_work([] {
        ed_close_all_windows(cfg_options.confirm_closeall ? close_asks::when_changed : close_asks::never_but_saves);
    });
}

// Each call builds a new tree, with captions as they stand in the tables. Ticks, keys and the list
// of documents are missing until ed_update_menu has seen the menu.
menu ed_create_menus() {
    const menu all = std::make_shared<menu_items>();
    for (int table = 0; table < std::ssize(tables); ++table) {
        const menu below = std::make_shared<menu_items>();
        // By this number ed_update_menu recognises the Window menu.
        below->id = menu_number(table);
        const std::span<const menu_row> rows = tables[table].rows;
        for (int row = 0; row < std::ssize(rows); ++row) {
            const std::u32string_view text = rows[std::size_t(row)].text;
            // Separators are numbered too, so that an item's number always matches its row's index
            // in the table.
            below->items.push_back(
                {.id = number_of(table, row), .text = std::u32string(text), .separator = text.empty()});
        }
        all->items.push_back({.text = std::u32string(tables[table].title), .submenu = below});
    }
    return all;
}

// The View menu out of a tree of its own; the shared pointer keeps it when the rest of that tree
// goes. Its items have the usual numbers, so updating and choosing work as in the menu bar.
menu ed_create_margin_menu() { return ed_create_menus()->items[view_table].submenu; }

// To be called with the document the menu is for before the menu is shown, as the answers hold
// only for that document and moment.
void ed_update_menu(menu_items& opening, document& shown) {
    if (opening.id == menu_number(window_table)) list_documents(opening, shown);
    for (menu_item& item : opening.items) {
        // Items of open documents have no row and keep the caption and tick that list_documents
        // gave them.
        const menu_row* const row = item.id < first_document ? row_numbered(item.id) : nullptr;
        if (!row || item.separator || item.submenu) continue;
        item.enabled = row->enabled(shown);
        item.checked = row->ticked && row->ticked(shown);
        // The caption is set afresh from the table before the key is added; adding to the old text
        // would repeat the key at each opening.
        item.text = caption_of(*row, shown);
        if (const std::u32string key = sess_menu_key_text(row->command); !key.empty()) item.text += U'\t' + key;
    }
}

// Takes the number of the chosen item and the document that the menu was opened for. Documents'
// numbers are dealt with first, because row_numbered can't take them.
void ed_use_menu(int chosen, document& shown) {
    if (chosen >= first_document) {
        // The number holds the document's id and not its address: id 7 is listed as first_document
        // + 7 and found again by subtraction. If no window has that id any more, nothing happens.
        if (document* const wanted = ed_window_by_id(chosen - first_document))
            ed_tell_faces(*wanted, [](document_face& face) { face.brought_forward(); });
        return;
    }
    const menu_row* const row = row_numbered(chosen);
    if (!row) return;
    if (row->act)
        row->act(shown);
    else
        ed_give_command(shown, row->command);
}

} // namespace zalvor
