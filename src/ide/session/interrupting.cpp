#include "ide/session/interrupting.h"

#include "core/safepoint.h"
#include "ide/panes/text_pane.h"
#include "ide/session/pausing.h"
#include "ide/session/tray_menu.h"
#include "ide/workspace_view/workspace_view.h"
#include "platform/windows/desktop/interrupt_key.h"
#include "runtime/settings/settings.h"
#include "session/interrupt.h"

#include <cstdlib>

namespace zalvor {

namespace {

std::atomic<bool> ctrl_c_was_heard = false;

void hear_ctrl_c() { // on a thread of its own
    if (pane_holds_selection) return;
    ctrl_c_was_heard = true;
    rt_interrupt();
}

} // namespace

void swin_interrupt_by_ctrl_c() {
    if (!ctrl_c_was_heard.exchange(false)) swin_strong_interrupt();
}

void swin_line_begins() { pane_holds_selection = ctrl_c_was_heard = false; }

void swin_strong_interrupt() {
    swin_end_pause();
    rt_interrupt();
}

void swin_weak_interrupt() {
    if (!expl_is_busy()) return;
    swin_end_pause();
    exec_stop_at_line();
}

void rt_start_interrupt_thread() {
    const std::string wanted = cfg_get_setting("InterruptThread").value_or("");
    const bool is_asked_for = std::atoi(wanted.c_str()) != 0;
    if (is_asked_for) swin_show_tray_icon();
    if (!is_asked_for && !wanted.empty()) return;
    os_watch_interrupt_key(rt_interrupt);
    os_watch_ctrl_c(hear_ctrl_c);
}

} // namespace zalvor
