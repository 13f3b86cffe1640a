/*
 * Opens the session in a window, or returns false so that it stays on the terminal. Hooks are set
 * first, through which the rest of the program reaches the window's code; then the session file is
 * loaded, the frame is made on ⎕SE, and the tools are started. The docked layout comes back after
 * the tools are installed, and the last step shows either the read-me or a window that stands
 * alone. The steps depend on each other, so a new one has to be placed with care.
 */
#include "ide/frame/session_start.h"

#include "classes/script/fix_script.h"
#include "files/workspace/wsload.h"
#include "files/workspace/wspath.h"
#include "gui/events/activation.h"
#include "gui/events/session_events.h"
#include "gui/input/hints.h"
#include "ide/colours/schemes.h"
#include "ide/debugger/debugger.h"
#include "ide/dialogs/rebuild_errors.h"
#include "ide/documents/files/kept_texts.h"
#include "ide/editor/editor_frame.h"
#include "ide/event_viewer/viewer_window.h"
#include "ide/explorer/explorer_frame.h"
#include "ide/find/find_dialog.h"
#include "ide/frame/broken_process.h"
#include "ide/frame/commands/menu_lists.h"
#include "ide/frame/commands/menu_rules.h"
#include "ide/frame/commands/session_commands.h"
#include "ide/frame/default_session.h"
#include "ide/frame/lone_windows.h"
#include "ide/frame/session_class.h"
#include "ide/frame/session_fields.h"
#include "ide/help/read_me.h"
#include "ide/session/action_marks.h"
#include "ide/session/captions.h"
#include "ide/session/file_dialogs.h"
#include "ide/session/interrupting.h"
#include "ide/session/pausing.h"
#include "ide/session/quitting.h"
#include "ide/session/session_window.h"
#include "ide/status/status_window.h"
#include "parts/dialogs/message_boxes.h"
#include "parts/docking/dock_site.h"
#include "platform/folders.h"
#include "platform/process.h"
#include "platform/windows/desktop/shade.h"
#include "platform/windows/drawing/canvas.h"
#include "platform/windows/input.h"
#include "platform/windows/screen.h"
#include "runtime/files/file_names.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/cmdline.h"
#include "runtime/settings/session_options.h"
#include "runtime/start_notes.h"
#include "runtime/text/utf.h"
#include "runtime/version.h"
#include "session/display/disp.h"
#include "session/interrupt.h"
#include "session/io.h"
#include "session/log/line_reader.h"

namespace zalvor {

namespace {

// The box waits for the user to read it. That mustn't be when the system ends the session (exit_requested).
void show_last_words(const std::string& text) {
    if (!io.exit_requested) dlg_error_box(product_title, utf32_from_utf8(text));
}

void show_what_is_read(const std::u32string& what) {
    // An empty text means that the reading is over, and takes the hint away.
    if (what.empty()) return gui_show_hint(0);
    gui_show_session_hint(what);
    os_update(swin_session_frame()); // nothing is painted meanwhile
}

} // namespace

bool ide_open_session() {
    if (os_display() != display::desktop && os_display() != display::offscreen) return false;
    fatal_show_report();
    rt_no_gui = false;
    cfg_load_trace_options(); // some are others in a window
    // These hooks stand before the session file is loaded and the frame is made, so whatever
    // either of them sets off already finds its way here.
    gui_session_command = swin_session_command;
    disp_shown_by_program = evt_session_output_event;
    oo_fix_reported = evt_script_compiler_error;
    swin_follow_session_fields();
    os_display_lost = swin_display_lost;
    // This must come before the frame, because swin_create_session_frame builds the form on the
    // space that ⎕SE holds when it is called.
    wsfile_load_own_session(nf_system_path(swin_session_file()));
    // An error while the frame is made is caught here and becomes false, before any of the tools
    // below has been started.
    if (err_guard([] { swin_create_session_frame(); })) return false;
    sess_create_session_object();
    // If the program opens with another window, the frame exists but isn't shown, no docked layout
    // is restored, and the lone window at the end takes its place.
    const bool has_session = rt_switches.opens == first_window::session;
    if (has_session) swin_first_show_session();
    ide_flush_pending_gui_updates(); // a workspace that is loaded at once would take them along
    ide_status_start();
    swin_serve_menus(swin_session_frame());
    swin_watch_tools();
    swin_start_action_marks();
    swin_watch_pause_key();
    dlg_title_template = [](std::u32string_view title) { return swin_caption("MESSAGEBOX", U"{TITLE}", title); };
    rt_user_stays = swin_user_stays;
    // The hooks up to here let the ending of a session ask the user and keep his changed texts.
    // Noting of texts begins right after them.
    rt_keep_texts = [] { ed_keep_changed_texts(); };
    ed_note_texts_from_now_on();
    os_may_log_out = swin_may_log_out;
    os_logged_out = swin_logged_out;
    edfrm_install();
    dbg_start();
    spy_start();
    win_report_rebuild_errors_here();
    swin_find_start();
    expl_install();
    if (has_session) { // now its tools can be made again
        win_dock_restore_layout(ctl_dock_session_frame);
        // The focus is set after the layout, so that the text has it whatever the docked windows
        // did on their return.
        os_set_focus(swin_session_window());
    }
    rt_start_interrupt_thread();
    os_shade_changed = ide_colours_apply;
    rt_show_box = show_last_words;
    wsfile_reads_hook = show_what_is_read;
    os_outlive_terminal(); // the user works in the window, and may close where that was started
    has_session ? swin_show_read_me() : swin_open_lone_window();
    return true;
}

} // namespace zalvor
