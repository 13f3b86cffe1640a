/*
 * Holds routines behind the session's commands and the table that ties a name to its routine and
 * its menu rule. A command arrives by name in swin_session_command, which looks up the row, runs
 * it and then refreshes the marks. Many that concern the workspace, such as clear, save and reset,
 * are posted and not run on the spot; others open a dialog or window at once. Small templates turn
 * one routine into several commands, since a row's routine is called without arguments.
 */
#include "ide/frame/commands/session_commands.h"

#include "codes/err.h"
#include "dotnet/net_domains.h"
#include "gui/making/object_members.h"
#include "ide/binding/bind_dialog.h"
#include "ide/colours/colour_dialog.h"
#include "ide/debugger/stack_window.h"
#include "ide/debugger/threads_window.h"
#include "ide/debugger/token_window.h"
#include "ide/documents/commands/command_queue.h"
#include "ide/editor/editor_frame.h"
#include "ide/editor/editor_menus.h"
#include "ide/editor/gutter.h"
#include "ide/event_viewer/viewer_options.h"
#include "ide/event_viewer/viewer_window.h"
#include "ide/explorer/explorer_frame.h"
#include "ide/find/find_dialog.h"
#include "ide/find_objects/find_window.h"
#include "ide/frame/commands/log_commands.h"
#include "ide/help/help.h"
#include "ide/help/help_topics.h"
#include "ide/language_bar/bar_window.h"
#include "ide/options/option_sheet.h"
#include "ide/panes/link_marks.h"
#include "ide/panes/text_pane.h"
#include "ide/printing/text_printing.h"
#include "ide/properties/property_sheet.h"
#include "ide/refactoring/move_to_class.h"
#include "ide/refactoring/refactor_method.h"
#include "ide/session/action_marks.h"
#include "ide/session/captions.h"
#include "ide/session/current_text.h"
#include "ide/session/file_dialogs.h"
#include "ide/session/interrupting.h"
#include "ide/session/posted_commands.h"
#include "ide/session/quitting.h"
#include "ide/session/session_window.h"
#include "ide/status/about_box.h"
#include "ide/status/status_window.h"
#include "ide/tracer/trace_windows.h"
#include "ide/workspace_view/workspace_view.h"
#include "parts/dialogs/message_boxes.h"
#include "parts/docking/dock_windows.h"
#include "platform/windows/desktop/clipboard.h"
#include "platform/windows/input.h"
#include "platform/windows/screen.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/session_options.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"
#include "runtime/version.h"
#include "session/log/log_file.h"
#include "session/log/log_names.h"
#include "system/names/linemarks.h"

namespace zalvor {

namespace {

void clear_workspace() {
    if (swin_confirm_yes_no(U"Clear current workspace ?", false)) swin_post_command({posted::clear});
}

void load() { swin_ask_and_post(file_command::load); }
void xload() { swin_ask_and_post(file_command::xload); }
void save() { swin_post_command({posted::save}); }
void save_as() { swin_ask_and_post(file_command::save); }
void copy_workspace() { swin_ask_and_post(file_command::copy); }
void drop_workspace() { swin_ask_and_post(file_command::drop); }
void load_session() { swin_ask_and_post(file_command::load_session); }
void save_session() { swin_post_command({posted::save_session, swin_session_file()}); }
void save_session_as() { swin_ask_and_post(file_command::save_session); }
void continue_later() { swin_post_command({posted::continue_later}); }
void off() { expl_is_busy() ? swin_ask_to_quit() : swin_post_command({posted::off}); } // what never ends is interrupted
void reset() { swin_post_command({posted::reset}); }

void find() { swin_find_open(find_form::find); }
void replace() { swin_find_open(find_form::replace); }

void about() { about_dialog(swin_session_frame()); }
void configure() { cfg_sheet_show(sheet_mode::configuration, swin_session_frame()); }
void print_setup() { cfg_sheet_show(sheet_mode::print_setup, swin_session_frame()); }
void make_program() { bind_create_command(swin_session_frame()); }
void make_program_again() { bind_reexport_command(swin_session_frame()); }
void make_types() { swin_post_command({posted::run_line, U"2100⌶0"}); }    // of all classes
void unload_dotnet() { swin_post_command({posted::run_line, U"2101⌶0"}); } // with all its objects
void choose_colours() { ide_colours_dialog(swin_session_frame()); }

// What was marked on lines of functions goes, and the user hears how much that was.
void clear_marks() {
    // The marks are already gone when the message is made, and the counts are what is left of
    // them: the box informs and does not ask.
    const cleared_marks gone = sysfn_clear_stop_trace_monitor();
    const auto line = [](unsigned count, std::u32string_view what) {
        return U"\n" + utf32_digits(count) + std::u32string(what);
    };
    // With 2 trace, 0 stop and 1 monitor bits the user sees all three lines, the zero too; the
    // short sentence comes only when the sum is 0.
    const std::u32string text = gone.trace + gone.stop + gone.monitor == 0
                                    ? U"There are no flags to clear."
                                    : U"The following items were deleted:\n" + line(gone.trace, U"\tTrace\tbits") +
                                          line(gone.stop, U"\tStop\tbits") + line(gone.monitor, U"\tMonitor\tbits");
    dlg_message_box(swin_session_frame(), {.caption = product_title, .text = text});
}

// The code is a template argument, so that each key becomes a function of its own that fits into
// the table.
template <key_code code> void key() { swin_editor_command(code); }
// The log and an editor have different codes for the same wish; no current document means the log.
void key_of_text(key_code in_editor, key_code in_log) {
    swin_editor_command(swin_current_document() ? in_editor : in_log);
}
void copy_selected_text() { // the key would interrupt when there is none
    if (!swin_current_text().selection.empty()) swin_editor_command(keycmd::copy);
}
void take_back_typing() { key_of_text(keycmd::backward, logcmd::take_back); }
void do_typing_again() { key_of_text(keycmd::forward, logcmd::do_again); }

void move_to_class() {
    if (document* const shown = swin_current_document()) refac_move_to_class(*shown);
}

template <new_member kind> void add_member() {
    if (document* const shown = swin_current_document()) refac_item_command(*shown, kind);
}

template <thread_command what> void about_threads() { dbg_thread_command(what); }
template <std::int32_t flag> void has_thread_option(menu_item& item) {
    item.checked = (cfg_options.thread_flags & flag) != 0;
}

// The stack as it is; nothing is there to show while nothing is suspended.
void show_debugger() {
    const auto show = [] {
        if (!ed_open_trace_windows(whose_calls::all_threads, true)) os_beep();
    };
    // The work waits until there is a prompt, so what is suspended is looked at then and not at
    // the moment of the click.
    ed_queue_work(show, work_needs::prompt);
}

template <window_role role> void go_to_frame() {
    if (const window_id frame = edfrm_frame(role); frame != window_id::none) ctl_dock_bring_forward(frame);
}

template <gutter_column column> void toggle_column() {
    if (const document* const shown = swin_current_document()) ed_toggle_gutter_column(shown->kind, column);
}

void reset_docking() {
    // The ids are gathered before the first move, so the records are not being walked while
    // ctl_dock_move works on the docks. Records outside session_docks, and those whose window is
    // gone, are left out.
    std::vector<dock_id> docked;
    for (const dock_record& record : ctl_dock_records())
        if (record->id & session_docks && os_is_window(record->window)) docked.push_back(record->id);
    const window_id typed_into = os_focus(); // each that moves takes the keyboard
    for (const dock_id id : docked) ctl_dock_move(ctl_dock_session_frame, id);
    // The window that had the keyboard may have gone during the moves, hence the second look.
    if (os_is_window(typed_into)) os_set_focus(typed_into);
}

template <std::int32_t flag> void toggle_traps() {
    // Flips this one bit and leaves the others, then stores the whole set: with a flag of 4, 5
    // becomes 1, and the next call makes it 5 again.
    cfg_options.trap_flags ^= flag;
    cfg_set_int("TrapFlags", cfg_options.trap_flags);
}

void open_link() { swin_open_link(); }
void copy_link() { os_set_clipboard({.text = swin_link_text()}); }

void paste_value() {
    // An empty complaint means that the paste has worked, and the user hears nothing.
    if (const std::u32string complaint = swin_paste_value_at_cursor(); !complaint.empty())
        dlg_error_box(product_title, complaint);
}

template <unsigned flag> void toggle_exposure() {
    expl_in_workspace(name_scope::global, [] { gui_toggle_expose(flag); });
}
template <unsigned flag> void is_exposed(menu_item& item) {
    // The state is read in the same global scope in which toggle_exposure changes it, so the tick
    // and the command speak of the same thing.
    expl_in_workspace(name_scope::global, [&] { item.checked = (gui_expose_state() & flag) != 0; });
}

void toggle_session_on_top() { // edit windows obey it from the next one on
    cfg_options.session_on_top = !cfg_options.session_on_top;
    cfg_set_int("SessionOnTop", cfg_options.session_on_top);
}

void print_functions() { // of the current namespace
    std::vector<std::u16string> names;
    expl_in_workspace(name_scope::global, [&] {
        // Each name gets its namespace in front, so a function Add in #.util goes to the printer
        // as #.util.Add.
        const std::u16string space = expl_current_space() + u'.';
        sym_each_defined(reg.current_table, [&](const symtab_entry* entry) {
            const name_class is = entry->classified();
            if (is == name_class::function || is == name_class::op)
                names.push_back(space + std::u16string(entry->text()));
        });
    });
    // Sorted, so that the printout does not follow the order in which the symbol table is walked.
    std::ranges::sort(names);
    if (names.empty()) return dlg_error_box(product_title, U"There is no function here.");
    sprn_print_objects(names);
}

void copy_value() {
    if (const std::u32string complaint = swin_copy_value_at_cursor(); !complaint.empty())
        dlg_error_box(product_title, complaint);
}

// These are named arrays because they serve as template arguments, which a string literal cannot
// be: each name makes a show_page or open_site of its own.
constexpr char tutorial[] = "tutorial.html", language_page[] = "syntax.html", session_page[] = "session.html",
               gui_page[] = "gui.html", read_me[] = "readme.html", release_notes[] = "release_notes.html",
               licence[] = "licence.html", site[] = "ZalvorWebSite", first_steps[] = "ZalvorGettingStartedURL",
               support[] = "ZalvorEmailAddress";
template <const char* page> void show_page() { win_show_help_page(page); }
template <const char* page> void needs_page(menu_item& item) {
    // An entry that was disabled before stays so, and its page is then not even looked for.
    item.enabled = item.enabled && !win_help_location(page).empty();
}
template <const char* setting> void open_site() { swin_open_web_site(setting); }
template <const char* setting> void needs_site(menu_item& item) {
    item.enabled = item.enabled && swin_has_address(setting);
}

void find_objects() { fobj_open(); }

void leave_unmarked() {} // nothing to do: swin_session_command takes back the mark that a click has made

void not_built() { err_signal(err::nonce); }
void never(menu_item& item) { item.enabled = false; }
void needs_dotnet(menu_item& item) {
    // when_idle comes first and its result is kept, so the domains are asked for only if the entry
    // is still enabled after it.
    rule::when_idle(item);
    item.enabled = item.enabled && !net_all_domains().empty();
}

using namespace rule;
// The macro picks name, routine and look out of each row and drops the number, key and caption.
// Each row needs a look, if only always, since swin_update_menu calls it without a check. A
// routine or rule must be declared above this point to be named in a row.
constexpr session_command commands[] = {
#define SESSION_COMMAND(number, name, key, routine, look, caption) {u##name, routine, look},
#include "gui/properties/session_commands.inc"
#undef SESSION_COMMAND
};

} // namespace

// Goes through the rows without regard to case, and the first match wins. The pointer leads into
// the constant table, so it stays good for the whole run; null means that there is no such
// command.
const session_command* swin_find_command(std::u16string_view name) {
    const auto command =
        std::ranges::find_if(commands, [&](const session_command& row) { return rt_wcsicmp(row.name, name) == 0; });
    return command == std::end(commands) ? nullptr : &*command;
}

void swin_session_command(std::u16string_view name) {
    const session_command* const command = swin_find_command(name);
    // An unknown name ends here: the run below counts on err_signal not returning.
    if (!command) err_signal(err::nonce);
    command->run();
    swin_refresh_action_marks(); // a check box that was clicked has changed its own
}

} // namespace zalvor
