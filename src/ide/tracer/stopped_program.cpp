#include "ide/tracer/stopped_program.h"

#include "core/threads/scheduler.h"
#include "gui/events/activation.h"
#include "gui/objects/object_windows.h"
#include "ide/session/session_window.h"
#include "platform/windows/input.h"
#include "platform/windows/window.h"

#include <utility>

namespace zalvor {

namespace {

struct {
    window_id window = window_id::none;
    thread_id thread = {};
} left;

} // namespace

void dbg_program_has_stopped() {
    const window_id active = os_active_window();
    const object_number object = win_window_object(active);
    if (!object || ide_object_in_session(object)) return; // also when the user works in another program
    left = {active, thr_current_number()};
    os_activate(swin_session_frame());
}

void dbg_program_waits() {
    if (left.window == window_id::none || left.thread != thr_current_number() || !evt_dq_frame_active()) return;
    const window_id window = std::exchange(left, {}).window;
    if (os_active_window() == swin_session_frame() && os_takes_input(window)) os_activate(window);
}

} // namespace zalvor
