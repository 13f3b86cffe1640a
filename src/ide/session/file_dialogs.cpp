/*
 * Shows the file box for a command on a workspace, session, log or source, and can pass the chosen
 * file on to the prompt. One table row per command gives the title, the kind of file, the purpose
 * and the command to post. swin_workspace_file_dialog turns the row into a plan for the box and
 * returns the file, the command as the check box left it and the state of that box.
 * swin_ask_and_post builds on it: it confirms a deletion, clears marks before a save where asked,
 * and then posts.
 */
#include "ide/session/file_dialogs.h"

#include "files/workspace/image/image_file.h"
#include "gui/events/box_waiting.h"
#include "ide/session/captions.h"
#include "ide/session/posted_commands.h"
#include "ide/session/session_window.h"
#include "runtime/files/file_names.h"
#include "runtime/files/user_files.h"
#include "runtime/settings/evext.h"
#include "runtime/settings/settings.h"
#include "spaces/sysvars/quadvar.h"
#include "system/names/linemarks.h"

namespace zalvor {

namespace {

enum class contents { workspace, session, log, source };

struct file_dialog {
    std::u32string_view title;
    contents of;
    file_purpose purpose = file_purpose::open;
    // Left empty in the rows for logs, sources and selecting a session. swin_ask_and_post reads it
    // without a test, so those commands must go through swin_workspace_file_dialog alone.
    std::optional<posted> then = {}; // what the prompt does with the file; swin_ask_and_post needs it
    std::u32string_view button = {}; // where "Open" would be a lie
};

// In the order of file_command.
constexpr file_dialog dialogs[] = {
    {U"Load Workspace", contents::workspace, file_purpose::open, posted::load},
    {U"XLoad Workspace", contents::workspace, file_purpose::open, posted::xload},
    {U"Save Workspace", contents::workspace, file_purpose::save, posted::save},
    {U"Copy Workspace", contents::workspace, file_purpose::open, posted::copy},
    {U"PCopy Workspace", contents::workspace, file_purpose::open, posted::pcopy},
    {U"Drop Workspace", contents::workspace, file_purpose::open, posted::drop, U"&Delete"},
    {U"Load Session", contents::session, file_purpose::open, posted::load_session},
    {U"Save Session", contents::session, file_purpose::save, posted::save_session},
    {U"Select Session", contents::session},
    {U"Load Log", contents::log},
    {U"Save Log", contents::log, file_purpose::save},
    {U"Select Log", contents::log},
    {U"Open source file", contents::source},
    {U"Save source file", contents::source, file_purpose::save},
};

// Some dialogs have a box that says which of two commands is meant.
struct command_box {
    std::u32string_view caption = {};
    file_command checked = {}, unchecked = {};
};
// Both commands of a pair share one box, so either dialog can end as the other command. For `save`
// both sides are the same: the command stays, and only the state of the box tells the caller
// something.
const command_box& box_of(file_command command) {
    using enum file_command;
    static constexpr command_box loading{U"&Run its ⎕LX", load, xload},
        copying{U"&Keep what has the same name here", pcopy, copy},
        saving{U"&Take away all stops, traces and monitors", save, save}, none;
    if (command == load || command == xload) return loading;
    if (command == copy || command == pcopy) return copying;
    return command == save ? saving : none;
}

// Extensions .a and .b give "*.a;*.b". The last semicolon is taken off only if there is one, as
// pop_back must not be called on an empty string.
std::u32string workspace_patterns() {
    std::u32string patterns;
    for (const std::u32string& extension : sysfn_ws_extensions())
        if (!extension.empty()) patterns += U"*" + extension + U";"; // else the box would list all files
    if (!patterns.empty()) patterns.pop_back();
    return patterns;
}

std::vector<file_filter> filters_for(contents what) {
    std::vector<file_filter> filters;
    switch (what) {
    case contents::workspace: filters = {{U"Workspaces", workspace_patterns()}}; break;
    case contents::session: filters = {{U"Session (*.zse)", U"*.zse"}}; break;
    case contents::log: filters = {{U"Session log (*.zlf)", U"*.zlf"}}; break;
    case contents::source:
        filters = {{U"Zalvor function (*.aplf)", U"*.aplf"},     {U"Zalvor namespace (*.apln)", U"*.apln"},
                   {U"Zalvor operator (*.aplo)", U"*.aplo"},     {U"Zalvor class (*.aplc)", U"*.aplc"},
                   {U"Zalvor script (*.apls)", U"*.apls"},       {U"Zalvor interface (*.apli)", U"*.apli"},
                   {U"Zalvor configuration (*.zcfg)", U"*.zcfg"}};
        break;
    }
    // Comes last for each kind, behind the filters that fit it.
    filters.push_back({U"All Files (*.*)", U"*"});
    return filters;
}

std::u32string first_name_for(contents what) {
    switch (what) {
    // CLEAR WS stands for a workspace that has no name yet, so it is not proposed as a file name.
    case contents::workspace: return sysfn_wsid_text() == U"CLEAR WS" ? U"" : sysfn_wsid_text();
    case contents::session: return swin_session_file();
    default: return {};
    }
}

// Tries the extensions in their order and takes the first file that really is a workspace. If none
// is, the name comes back as it was, so the question still has something to show.
std::u32string file_to_drop(const std::u32string& name) { // as )DROP finds it: the extension may be missing
    for (const std::u32string& file : sysfn_try_extensions(sysfn_ws_extensions(), name))
        if (wsfile_kind_of(nf_system_path(file)) == file_kind_byte::workspace) return file;
    return name;
}

} // namespace

std::u32string swin_session_file() {
    const std::string chosen = cfg_get_text("SESSION_FILE");
    return nf_apl_name(chosen.empty() ? rt_user_files_folder() + "/def.zse" : chosen);
}

chosen_file swin_workspace_file_dialog(file_command command, const std::u32string& proposed) {
    // The command's number is the index, so a new file_command needs its row at the same place in
    // the table.
    const file_dialog& row = dialogs[int(command)];
    const std::u32string name = proposed.empty() ? first_name_for(row.of) : proposed;
    // The name is split behind its last slash: /data/work/sales gives the folder /data/work/ and
    // the name sales. Without a slash the folder stays empty.
    const std::size_t slash = name.rfind(U'/');
    // The check box starts out matching the command asked for: ticked for load and pcopy, not for
    // xload and copy. `save` is excluded because it equals its own `checked` and would start
    // ticked, which would take the marks away unasked.
    const file_box_plan plan{.purpose = row.purpose,
                             .title = swin_caption("FILEOPEN", U"{TITLE}", row.title),
                             .folder = slash == name.npos ? U"" : name.substr(0, slash + 1),
                             .name = slash == name.npos ? name : name.substr(slash + 1),
                             .filters = filters_for(row.of),
                             .must_exist = row.purpose == file_purpose::open,
                             .ask_before_replacing = row.purpose == file_purpose::save,
                             .button = std::u32string(row.button),
                             .check_box = std::u32string(box_of(command).caption),
                             .checked = command == box_of(command).checked && command != file_command::save};
    const auto chosen = gui_ask_user(root_object, [&](window_id) { return os_file_box(swin_session_frame(), plan); });
    // No answer and an answer without a path are treated alike: an empty name, with the command
    // unchanged.
    if (!chosen || chosen->paths.empty()) return {{}, command};
    const command_box& box = box_of(command);
    // Dialogs without a caption for the box keep their command; the empty record's defaults would
    // otherwise turn it into load.
    if (!box.caption.empty()) command = chosen->checked ? box.checked : box.unchecked;
    return {chosen->paths.front(), command, chosen->checked};
}

void swin_ask_and_post(file_command command) {
    const chosen_file file = swin_workspace_file_dialog(command);
    if (file.name.empty()) return;
    // The question names the file found on disk, with its extension, and No is the preset button.
    // What is posted below is still the name as chosen.
    if (command == file_command::drop &&
        !swin_confirm_yes_no(U"Delete " + file_to_drop(file.name) + U" for good?", false))
        return;
    // Has to come before the post, so that the marks are gone when the save runs at the prompt.
    if (command == file_command::save && file.checked) sysfn_clear_stop_trace_monitor();
    // Looks up the row by `file.command`, not by `command`: if load was asked for and the box was
    // unticked, xload must be posted.
    swin_post_command({*dialogs[int(file.command)].then, file.name});
}

} // namespace zalvor
