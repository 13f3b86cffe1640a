#include "ide/tracer/stopped_program.h"

#include "codes/ide_notices.h"
#include "core/threads/scheduler.h"
#include "gui/events/activation.h"
#include "gui/objects/object_windows.h"
#include "ide/session/session_window.h"
#include "platform/windows/input.h"
#include "platform/windows/typed_ahead.h"
#include "platform/windows/window.h"
#include "runtime/waitwork.h"

#include <algorithm>
#include <utility>

namespace zalvor {

namespace {

window_id left = window_id::none; // the program's window that had the keyboard, and gets it back

bool is_programs(window_id window) {
    const object_number object = win_window_object(window);
    return object && !ide_object_in_session(object) && os_is_showing(window);
}

// In a ⎕DQ. Callbacks may have threads of their own, whose errors are mended while the ⎕DQ waits on.
bool program_waits_for_its_user() {
    const auto is_in_dq = [](const apl_thread* thread) { return thread->state() == thread_state::in_dq; };
    return !thr_any_suspended() && std::ranges::any_of(thr_all(), is_in_dq);
}

void give_keyboard_back() {
    if (left == window_id::none || !program_waits_for_its_user()) return;
    const window_id window = std::exchange(left, window_id::none);
    if (os_active_window() == swin_session_frame() && os_takes_input(window)) os_activate(window);
}

} // namespace

void dbg_program_has_stopped() {
    if (rt_put_off) rt_put_off(true); // a form that it was making shows now, and not in front of the error
    const window_id active = os_active_window();
    if (!win_window_object(active)) return; // the user works in another program
    if (!is_programs(active)) {
        if (std::ranges::any_of(os_top_level_windows(), is_programs)) os_raise_window(active);
        return;
    }
    static const notice_listener threads(notice::threads, [](unsigned) { give_keyboard_back(); });
    left = active;
    const os_answering nobody(place_id::none); // what he types for the program is not for the prompt
    os_activate(swin_session_frame());
}

} // namespace zalvor
