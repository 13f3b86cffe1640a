// Before the session ends or another workspace comes, the user is asked about each text that he has changed. Yes fixes
// the text. If it would then be lost with the workspace or with ⎕SE, that is saved, too.
#include "codes/handlers.h"
#include "core/errors/error_words.h"
#include "files/workspace/wssave.h"
#include "ide/documents/closing.h"
#include "ide/documents/files/linked_files.h"
#include "ide/documents/fixing.h"
#include "ide/session/file_dialogs.h"
#include "parts/dialogs/message_boxes.h"
#include "runtime/files/file_names.h"
#include "runtime/text/utf.h"
#include "session/commands/command.h"
#include "spaces/sysvars/quadvar.h"
#include "system/names/linemarks.h"

#include <algorithm>

namespace zalvor {

namespace {

bool belongs_to_session(const document& shown) {
    return ns_is_within(ns_deref_space(shown.record()->home), ns_deref_space(*sysfn_sysvar_slot(sysvar::se)));
}

enum class kept_by { fixing, workspace, session }; // what is to be saved after the fix; fixing: nothing

kept_by what_keeps(const document& shown, way_out out) {
    if (src_is_text_of_file(shown)) return kept_by::fixing;
    // A linked text goes into its file as it is fixed. That will do, unless the workspace's file has an older version.
    if (shown.is_linked() && cmd_workspace_file().empty() && out != way_out::continued) return kept_by::fixing;
    if (belongs_to_session(shown)) return out == way_out::other_workspace ? kept_by::fixing : kept_by::session;
    return kept_by::workspace;
}

// Tells, behind the question, what else a Yes saves.
std::u32string told_of(const document& shown, kept_by what, way_out out) {
    if (what == kept_by::fixing) return {};
    if (what == kept_by::session) return U"\n\nThe session is then saved in " + swin_session_file() + U".";
    const std::u32string file = out == way_out::continued ? cmd_continue_file() : cmd_workspace_file();
    return U"\n\nThe workspace is then saved" +
           (file.empty() ? U", and you are asked for the name of its file." : U" in " + file + U".") +
           (ed_fix_drops_values(shown)
                ? U"\nThe variables of " + utf32_from_utf16(shown.name) + U" begin anew, as in its script."
                : U"");
}

// The file to save the workspace in; empty: the one that it has. Nothing: the user was asked for one, and gives none.
std::optional<std::u32string> ask_for_file() {
    if (!cmd_workspace_file().empty() || !gui_user_is_there()) return U"";
    const chosen_file file = swin_workspace_file_dialog(file_command::save);
    if (file.name.empty()) return {};
    if (file.checked) sysfn_clear_stop_trace_monitor();
    return file.name;
}

bool save_session() {
    const auto error = dmx_guard([] { wsfile_save_session(swin_session_file()); });
    if (error)
        ed_message(nullptr, U"Could not save the session in " + swin_session_file() + U", so it stays open.\n" +
                                utf32_from_utf16(dmx_words_of(*error)));
    return !error;
}

} // namespace

bool ed_may_leave_workspace(way_out out) {
    struct wanted_text {
        int id;
        kept_by what;
    };
    std::vector<wanted_text> wanted;
    for (const auto& one : ed_windows()) { // all questions come first: a Cancel takes back every answer
        if (!one->is_changed() || one->faces.empty()) continue;
        const kept_by what = what_keeps(*one, out);
        const key_code answer = ed_ask_close(*one, keycmd::quit, told_of(*one, what, out));
        if (answer == 0) return false;
        if (answer == keycmd::exit) wanted.push_back({one->id, what});
    }
    const auto any = [&](kept_by what) { return std::ranges::find(wanted, what, &wanted_text::what) != wanted.end(); };
    const bool saves_workspace = any(kept_by::workspace) && out != way_out::continued;
    const std::optional<std::u32string> file = saves_workspace ? ask_for_file() : U"";
    if (!file) return false;
    for (const wanted_text& text : wanted) { // a fix may close others
        document* const shown = ed_window_by_id(text.id);
        if (shown && !ed_fix_object(*shown, keycmd::fix)) return false;
    }
    const bool is_new = !file->empty(); // the dialog has asked whether it replaces another
    const bool is_safe =
        (!saves_workspace || cmd_save_workspace(*file, is_new)) && (!any(kept_by::session) || save_session());
    // What was fixed, but not saved, counts as changed: the next time the user is asked again.
    for (const wanted_text& text : wanted)
        if (document* const shown = ed_window_by_id(text.id); shown && !is_safe && text.what != kept_by::fixing)
            shown->unchanged = document::never;
    return is_safe;
}

} // namespace zalvor
