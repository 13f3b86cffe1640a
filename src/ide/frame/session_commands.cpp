/*
 * Ties the bracketed names of session commands to functions by means of one table, which is
 * searched both to run a command and to tell a menu how to show it. What concerns the workspace or
 * the session file is posted, after a question where a file name or a consent is needed. Editing
 * commands become key codes for the text pane that was used last, and others open dialogs over the
 * session's frame. A new command needs a function without arguments and a row in the table.
 */
#include "ide/frame/session_commands.h"

#include "codes/err.h"
#include "gui/properties/session_actions.h"
#include "ide/binding/bind_dialog.h"
#include "ide/colours/colour_dialog.h"
#include "ide/find/find_dialog.h"
#include "ide/frame/captions.h"
#include "ide/frame/default_session.h"
#include "ide/frame/file_dialogs.h"
#include "ide/frame/interrupting.h"
#include "ide/frame/log_commands.h"
#include "ide/frame/posted_commands.h"
#include "ide/frame/quitting.h"
#include "ide/frame/session_class.h"
#include "ide/language_bar/bar_window.h"
#include "ide/options/option_sheet.h"
#include "ide/panes/link_marks.h"
#include "ide/panes/text_pane.h"
#include "ide/status/about_box.h"
#include "ide/status/status_window.h"
#include "parts/dialogs/message_boxes.h"
#include "platform/windows/desktop/clipboard.h"
#include "platform/windows/input.h"
#include "runtime/settings/session_options.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"
#include "session/log/log_file.h"
#include "session/log/log_names.h"
#include "system/names/linemarks.h"

namespace zalvor {

namespace {

void clear_workspace() {
    if (swin_confirm_yes_no(U"Clear current workspace ?", false)) swin_post_command({posted::clear});
}

// Commands that need a file name from the user go through swin_ask_and_post; those that know their
// target are posted directly. So save_session takes the present session file without a question,
// while save_session_as asks.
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
void off() { swin_post_command({posted::off}); }
void reset() { swin_post_command({posted::reset}); }

void find() { swin_find_open(find_form::find); }
void replace() { swin_find_open(find_form::replace); }

void about() { about_dialog(swin_session_frame()); }
void configure() { cfg_sheet_show(sheet_mode::configuration, swin_session_frame()); }
void print_setup() { cfg_sheet_show(sheet_mode::print_setup, swin_session_frame()); }
void make_program() { bind_create_command(swin_session_frame()); }
void make_program_again() { bind_reexport_command(swin_session_frame()); }
void choose_colours() { ide_colours_dialog(swin_session_frame()); }

// What was marked on lines of functions goes, and the user hears how much that was.
void clear_marks() {
    // The counts come from the clearing itself, so they tell what really went. If their sum is 0,
    // one sentence says so. Otherwise all three kinds are listed, even those with none: 3, 0 and 1
    // give a line for Trace with 3, for Stop with 0 and for Monitor with 1.
    const cleared_marks gone = sysfn_clear_stop_trace_monitor();
    const auto line = [](unsigned count, std::u32string_view what) {
        return U"\n" + utf32_from_utf8(std::to_string(count)) + std::u32string(what);
    };
    const std::u32string text = gone.trace + gone.stop + gone.monitor == 0
                                    ? U"There are no flags to clear."
                                    : U"The following items were deleted:\n" + line(gone.trace, U"\tTrace\tbits") +
                                          line(gone.stop, U"\tStop\tbits") + line(gone.monitor, U"\tMonitor\tbits");
    dlg_message_box(swin_session_frame(), {.caption = std::u32string(product_title), .text = text});
}

// The table holds pointers to functions without arguments, so the key code has to be part of the
// function: each code used there gets an instance of its own.
template <key_code code> void key() { swin_editor_command(code); }

// ---- what menus show of a command

pane_source* pane_in_use() {
    // The last focus counts, not the present one. If no source belongs to that pane, the session's
    // own text stands in, so that editing commands still have somewhere to go. The result can be
    // null, and both callers test for it.
    pane_source* const current = pane_source_of(pane_with_last_focus());
    return current ? current : pane_source_of(swin_session_window());
}

// With no source at all, or with nothing selected, the answer is false, and Cut and Copy can't be
// chosen.
action_state needs_selection() {
    const pane_source* const source = pane_in_use();
    return {source && !source->selection().empty()};
}
action_state needs_link() { return {!swin_link_text().empty()}; }
// The first value says that the command can be chosen, the second whether it has a tick. Both are
// worked out at each question, so there is no stored tick to keep in step with the language bar or
// the option.
action_state ticks_language_bar() { return {true, sess_langbar_is_shown()}; }
action_state ticks_auto_status() { return {true, cfg_options.show_status_on_error != 0}; }

void open_link() { swin_open_link(); }
void copy_link() { os_set_clipboard({.text = swin_link_text()}); }

struct session_command {
    std::u16string_view name;
    void (*run)();
    action_state (*state)() = nullptr; // null: it can always be chosen
};
// The first row that fits is taken, so a second row with the same name would never be reached. Two
// names may share a function, as both spellings of the colours command do. The third entry is for
// commands that can't always be chosen or that carry a tick.
constexpr session_command commands[] = {
    {u"[WSClear]", clear_workspace},
    {u"[WSLoad]", load},
    {u"[WSXLoad]", xload},
    {u"[WSSave]", save},
    {u"[WSSaveAs]", save_as},
    {u"[WSCopy]", copy_workspace},
    {u"[WSDrop]", drop_workspace},
    {u"[Continue]", continue_later},
    {u"[Off]", off},
    {u"[Reset]", reset},
    {u"[SELoad]", load_session},
    {u"[SESave]", save_session},
    {u"[SESaveAs]", save_session_as},
    {u"[NewLog]", swin_new_log},
    {u"[OpenLog]", swin_open_log},
    {u"[SaveLog]", sess_save_log_file},
    {u"[SaveLogAs]", swin_save_log_as},
    {u"[ObjDelete]", sess_delete_object},
    {u"[Interrupt]", swin_strong_interrupt},
    {u"[Edit]", key<keycmd::edit>},
    {u"[Abort]", key<keycmd::quit>},
    {u"[Undo]", key<keycmd::backward>},
    {u"[Redo]", key<keycmd::forward>},
    {u"[Cut]", key<keycmd::cut>, needs_selection},
    {u"[Copy]", key<keycmd::copy>, needs_selection},
    {u"[Paste]", key<keycmd::paste>},
    {u"[PasteUnicode]", key<keycmd::paste_unicode>},
    {u"[PasteAnsi]", key<keycmd::paste_ansi>},
    {u"[Move]", key<keycmd::move_block>},
    {u"[Delete]", key<keycmd::delete_block>},
    {u"[Open]", key<keycmd::open>},
    {u"[Trace]", key<keycmd::trace>},
    {u"[Execute]", key<keycmd::enter>},
    {u"[Reformat]", key<keycmd::reformat>},
    {u"[SelectAll]", key<keycmd::select_all>},
    {u"[AlignComments]", key<keycmd::align_comments>},
    {u"[EditTextFile]", key<keycmd::open_file>},
    {u"[NextOutline]", key<keycmd::matching_outline>},
    {u"[ChangeEditorType]", key<keycmd::change_editor_hint>},
    {u"[LineNumbers]", key<keycmd::line_numbers>},
    {u"[Find]", find},
    {u"[Replace]", replace},
    {u"[About]", about},
    {u"[Configure]", configure},
    {u"[PrintSetup]", print_setup},
    {u"[ChooseColours]", choose_colours},
    {u"[ChooseColors]", choose_colours},
    {u"[MakeExe]", make_program},
    {u"[ReExport]", make_program_again},
    {u"[Status]", ide_status_show},
    {u"[LanguageBar]", sess_langbar_toggle, ticks_language_bar},
    {u"[AutoStatus]", ide_status_toggle_show_on_error, ticks_auto_status},
    {u"[OpenLink]", open_link, needs_link},
    {u"[CopyLink]", copy_link, needs_link},
    {u"[ClearTSM]", clear_marks},
};

// Case doesn't matter: [wsload] finds the same row as [WSLoad], but the brackets are part of the
// name. The pointer leads into the constant table and so stays valid; null means that there is no
// such command.
const session_command* find_command(std::u16string_view name) {
    const auto command =
        std::ranges::find_if(commands, [&](const session_command& row) { return rt_wcsicmp(row.name, name) == 0; });
    return command == std::end(commands) ? nullptr : command;
}

} // namespace

void swin_session_command(std::u16string_view name) {
    const session_command* const command = find_command(name);
    // The call below relies on err_signal not returning, as command would be null there.
    if (!command) err_signal(err::nonce);
    command->run();
}

// An unknown name is no error here, unlike in swin_session_command. It gets the default state,
// just as a row without a state function does, so a menu with an unbuilt command can still be
// shown.
action_state swin_action_state(std::u16string_view name) {
    const session_command* const command = find_command(name);
    return command && command->state ? command->state() : action_state{};
}

void swin_editor_command(key_code code) {
    if (pane_source* const source = pane_in_use()) source->key(code);
}

} // namespace zalvor
