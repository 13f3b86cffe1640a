/*
 * Runs the program around one edited file or the explorer, while the session's frame takes no
 * docked windows and its log is not saved. Opening the file is queued and raises a flag; with the
 * flag up, the first event after a line that finds no editor window left posts the command to
 * leave.
 */
#include "ide/frame/lone_windows.h"

#include "codes/err.h"
#include "core/errors/error_words.h"
#include "ide/documents/commands/command_queue.h"
#include "ide/documents/opening.h"
#include "ide/explorer/explorer_frame.h"
#include "ide/session/posted_commands.h"
#include "parts/dialogs/message_boxes.h"
#include "parts/docking/dock_windows.h"
#include "runtime/exits.h"
#include "runtime/files/file_names.h"
#include "runtime/settings/cmdline.h"
#include "runtime/text/utf.h"
#include "runtime/version.h"
#include "session/log/kept_session.h"

namespace zalvor {

namespace {

bool file_was_opened = false; // or it was tried

void open_named_file() {
    file_was_opened = true;
    const std::u32string file = nf_apl_name(rt_switches.first_workspace);
    const auto error = dmx_guard([&] { ed_open_file(file, {.editing = name_editing::refused}); });
    if (!error) return;
    const std::u32string failure = utf32_from_utf16(dmx_words_of(*error));
    dlg_error_box(std::u32string(product_name) + U" Editor",
                  U"There was an error (\"" + failure + U"\") with the file \"" + file + U"\"");
    rt_exit(1);
}

} // namespace

void swin_open_lone_window() {
    ctl_dock_session_frame = window_id::none; // nothing can lie in a hidden window
    sess_saves_log = false;
    rt_switches.opens == first_window::editor ? ed_queue_work(open_named_file) : expl_show();
}

void swin_lone_window_event(ws_event event) {
    // The explorer never raises the flag, so nothing happens here for it. Until the queued opening
    // has run, an empty list of windows does not count as closed.
    if (event != ws_event::after_line || !file_was_opened || !ed_windows().empty()) return;
    // Lowered so that later lines do not post the command again.
    file_was_opened = false;
    swin_post_command({posted::off});
}

} // namespace zalvor
