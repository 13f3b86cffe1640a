#include "ide/frame/session_start.h"

#include "files/workspace/wsload.h"
#include "gui/events/session_events.h"
#include "gui/properties/session_actions.h"
#include "ide/editor/editor_frame.h"
#include "ide/find/find_dialog.h"
#include "ide/frame/default_session.h"
#include "ide/frame/interrupting.h"
#include "ide/frame/recent_menu.h"
#include "ide/frame/session_class.h"
#include "ide/frame/session_commands.h"
#include "ide/status/status_window.h"
#include "platform/folders.h"
#include "platform/windows/screen.h"
#include "runtime/file_names.h"
#include "runtime/settings/cfgstore.h"
#include "session/display/disp.h"
#include "session/log/line_reader.h"

namespace zalvor {

bool ide_open_session() {
    if (os_display() != display::desktop && os_display() != display::offscreen) return false;
    rt_no_gui = false;
    gui_session_command = swin_session_command;
    sess_action_state = swin_action_state;
    disp_shown_by_program = evt_session_output_event;
    if (const std::string saved = nf_system_path(swin_session_file()); os_status(saved))
        err_guard([&] { wsfile_load_session(saved); });
    if (err_guard([] { swin_create_session_frame(); })) return false;
    sess_create_session_object();
    swin_first_show_session();
    ide_status_start();
    swin_offer_recent_workspaces(swin_session_frame());
    edfrm_install();
    swin_find_start();
    rt_start_interrupt_thread();
    return true;
}

} // namespace zalvor
