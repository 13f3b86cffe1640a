/*
 * Carries out the menu's log commands by asking the user where that is needed and handing the work
 * to the session's log. A file dialog that gives no name ends the command there.
 */
#include "ide/frame/commands/log_commands.h"

#include "gui/input/hints.h"
#include "ide/session/captions.h"
#include "ide/session/file_dialogs.h"
#include "runtime/text/utf.h"
#include "session/log/line_reader.h"
#include "session/log/log_file.h"

namespace zalvor {

namespace {

constexpr std::u32string_view saving = U"Saving log file";

std::string ask_for_file(file_command purpose) { // empty: none
    return utf8_from_utf32(swin_workspace_file_dialog(purpose, utf32_from_utf8(sess_chosen_log_file())).name);
}

} // namespace

void swin_new_log() {
    if (swin_confirm_yes_no(U"Do you want to discard your current Log?")) sess_new_log();
}

void swin_open_log() {
    if (const std::string path = ask_for_file(file_command::load_log); !path.empty()) sess_open_log_file(path);
}

void swin_save_log() {
    gui_show_session_hint(saving);
    sess_save_log_file();
}

void swin_save_log_as() {
    const std::string path = ask_for_file(file_command::save_log);
    if (path.empty()) return;
    // Shown only once a file is chosen, so a cancelled dialog leaves no hint behind.
    gui_show_session_hint(saving);
    sess_save_log_file_as(path);
}

} // namespace zalvor
