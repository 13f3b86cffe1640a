/*
 * Decides, as a menu opens, whether an entry can be chosen, whether it is ticked and what it says.
 * swin_update_menu goes from an entry to its action's name, from there to the row in the table of
 * commands, and calls that row's rule on the entry. The rules read the state of the session at
 * that moment and keep none of their own. Tool buttons go the other way: they ask rests whether to
 * be grey, and are painted again when APL starts or stops computing.
 */
#include "ide/frame/commands/menu_rules.h"

#include "codes/ide_notices.h"
#include "core/threads/scheduler.h"
#include "gui/events/session_events.h"
#include "gui/objects/object_tree.h"
#include "gui/properties/session_actions.h"
#include "ide/dialogs/dialog_letters.h"
#include "ide/documents/edit_kinds.h"
#include "ide/editor/editor_frame.h"
#include "ide/editor/gutter.h"
#include "ide/frame/commands/session_commands.h"
#include "ide/help/help.h"
#include "ide/help/help_topics.h"
#include "ide/language_bar/bar_window.h"
#include "ide/panes/link_marks.h"
#include "ide/session/action_marks.h"
#include "ide/session/current_text.h"
#include "ide/session/interrupting.h"
#include "ide/session/pausing.h"
#include "ide/status/status_window.h"
#include "ide/workspace_view/workspace_view.h"
#include "runtime/settings/session_options.h"
#include "runtime/text/utf.h"
#include "session/log/session_log.h"

namespace zalvor {

namespace {

// Can only take away: an entry that is already disabled stays so. That lets rules be combined in
// any order, as needs_suspension does with when_idle.
void allow(menu_item& item, bool now) { item.enabled = item.enabled && now; }

// What follows the tab is the key, and stays.
void set_caption(menu_item& item, std::u32string_view caption) {
    item.text.replace(0, std::min(item.text.find(U'\t'), item.text.size()), caption);
}

// The caption as the menu has it, with the name and the line filled in; without a name the plain one.
void fill_caption(menu_item& item, std::u32string_view plain, const std::u32string& name, int line) {
    constexpr std::size_t longest = 255;
    std::u32string caption = item.text.substr(0, item.text.find(U'\t'));
    const auto fill_in = [&](std::u32string_view sign, const std::u32string& value) {
        if (const std::size_t at = caption.find(sign); at != caption.npos) caption.replace(at, sign.size(), value);
    };
    fill_in(U"%i", utf32_digits(line));
    fill_in(U"%s", dlg_plain_caption(name));
    set_caption(item, name.empty() || caption.size() > longest ? plain : caption);
}

bool can_change_text() {
    const document* const shown = swin_current_document();
    // No current document means the session's log, which counts as changeable.
    return !shown || shown->locked == 0;
}

// In the session these lead through the lines that were typed earlier, which has keys of its own there.
void step_through_changes(menu_item& item, std::u32string_view in_session, std::u32string_view arrow,
                          std::u32string_view elsewhere, bool (text_history::*possible)() const) {
    const document* const shown = swin_current_document();
    set_caption(item, shown ? elsewhere : in_session);
    const std::size_t tab = item.text.find(U'\t');
    // Without a tab the search starts at npos and finds nothing, so tab + 1 is used only where
    // there is a tab. A key text without a Z stays as it is; Ctrl+Z gives way to the arrow.
    const bool is_usual_key = item.text.find(U"Z", tab) != item.text.npos;
    if (!shown && is_usual_key) item.text.replace(tab + 1, item.text.npos, arrow);
    allow(item, !shown || (shown->text.history.*possible)());
}

void column_shows(menu_item& item, gutter_column column) {
    const document* const shown = swin_current_document();
    allow(item, shown && is_one_of(shown->kind, code_kinds));
    item.checked = shown && ed_gutter_column_shown(shown->kind, column);
}

} // namespace

namespace rule {

void when_idle(menu_item& item) { allow(item, !expl_is_busy()); }
void changes_text(menu_item& item) { allow(item, can_change_text()); }
void needs_editor(menu_item& item) { allow(item, swin_current_document() && can_change_text()); }
void needs_selection(menu_item& item) { allow(item, !swin_current_text().selection.empty()); }
void takes_selection_away(menu_item& item) {
    needs_selection(item);
    changes_text(item);
}

void undo(menu_item& item) { step_through_changes(item, U"&Back", U"Ctrl+Up", U"&Undo", &text_history::can_undo); }
void redo(menu_item& item) { step_through_changes(item, U"&Fwd", U"Ctrl+Down", U"&Redo", &text_history::can_redo); }

void undo_typing(menu_item& item) {
    const document* const shown = swin_current_document();
    const session_log* const log = sess_log();
    allow(item, shown ? shown->text.history.can_undo() : log && !log->undoing.undo.empty());
}

void redo_typing(menu_item& item) {
    const document* const shown = swin_current_document();
    const session_log* const log = sess_log();
    allow(item, shown ? shown->text.history.can_redo() : log && !log->undoing.redo.empty());
}

void needs_suspension(menu_item& item) {
    when_idle(item);
    allow(item, thr_any_suspended());
}

void needs_name(menu_item& item) {
    when_idle(item);
    allow(item, !swin_name_at_cursor().empty());
}

void needs_help(menu_item& item) { allow(item, win_help_topic(swin_word_at_cursor())); }

void help_on_name(menu_item& item) {
    const std::u32string word = swin_word_at_cursor();
    allow(item, !word.empty());
    fill_caption(item, U"Help", word, 0);
}

void stop_in_function(menu_item& item) {
    const bool can_stop = swin_function_at_cursor();
    allow(item, can_stop);
    // Outside a function the name is passed as empty, which makes fill_caption fall back to the
    // plain Stop.
    fill_caption(item, U"Stop", can_stop ? swin_name_at_cursor() : U"", swin_line_at_cursor());
}

void needs_link(menu_item& item) { allow(item, !swin_link_text().empty()); }
void needs_windows(menu_item& item) { allow(item, !expl_is_busy() && !ed_windows().empty()); }
void editor_is_open(menu_item& item) { allow(item, edfrm_frame(window_role::edit) != window_id::none); }
void line_numbers_show(menu_item& item) { column_shows(item, gutter_column::line_numbers); }
void function_lines_show(menu_item& item) { column_shows(item, gutter_column::function_line_numbers); }
void status_shows(menu_item& item) { item.checked = ide_status_window() != window_id::none; }
void language_bar_shows(menu_item& item) { item.checked = sess_langbar_is_shown(); }
void no_traps(menu_item& item) { item.checked = cfg_options.trap_flags & trap_flag::no_traps; }
void no_traps_while_suspended(menu_item& item) {
    item.checked = cfg_options.trap_flags & trap_flag::quiet_while_suspended;
}
void session_on_top(menu_item& item) { item.checked = cfg_options.session_on_top != 0; }

} // namespace rule

void swin_update_menu(menu_items& opening) {
    for (menu_item& item : opening.items) {
        const session_action* const action = gui_is_live(item.id) ? gui_object_action(item.id) : nullptr;
        const session_command* const command = action ? swin_find_command(action->name) : nullptr;
        if (!command) continue; // an entry of the user's own, or a tool that is still to come
        command->look(item);
        // A mark kept for the action itself goes before the tick that the rule has set; without
        // one the rule's stands.
        item.checked = swin_action_checked(command->name).value_or(item.checked);
        // This comes last because it overrides the rules: while paused, of all commands only the
        // strong interrupt can be chosen. Entries without a command were skipped above and keep
        // their state.
        if (swin_is_paused()) item.enabled = command->run == swin_strong_interrupt;
    }
}

namespace {

bool tools_show_work = false; // some were painted grey, since APL was computing

bool rests(std::u16string_view name) {
    const session_command* const command = swin_find_command(name);
    // Compares the rule itself, so just the commands whose rule is when_idle go grey here;
    // needs_name also calls when_idle but is another function and does not count.
    const bool is_grey = command && command->look == rule::when_idle && expl_is_busy();
    tools_show_work |= is_grey; // the notice of short work comes when that is over: then these must be painted again
    return is_grey;
}

void show_tools_anew(unsigned) {
    // The flag takes the present state and gives back the former one; if they agree, nothing is
    // painted. After grey buttons it holds true, so the first notice with APL idle finds true
    // against false and repaints once.
    if (std::exchange(tools_show_work, expl_is_busy()) == expl_is_busy()) return;
    for (const object_number object : gui_tree_of(gui_current_form()))
        if (gui_is(object, gui_class::tool_control)) os_invalidate(gui_object_hwnd(object));
}

} // namespace

void swin_watch_tools() {
    // Being static, the listener is registered once, however often this is called.
    static const notice_listener threads(notice::threads, show_tools_anew);
    gui_session_command_rests = rests;
}

} // namespace zalvor
