#include "gui/events/going_on.h"

#include "core/threads/scheduler.h"
#include "gui/events/activation.h"
#include "gui/events/lost_control.h"
#include "gui/objects/object_windows.h"
#include "platform/windows/input.h"
#include "platform/windows/typed_ahead.h"
#include "platform/windows/window.h"

#include <algorithm>

namespace zalvor {

namespace {

struct opened_form {
    object_number form;
    place_id act; // where the user was when he did what has opened it: see typed_ahead.h
};
std::vector<opened_form> opened; // the latest last

struct {
    window_id window = window_id::none;
    thread_id thread = 0;
} pending_focus;

bool has_pending_focus() { return os_is_window(pending_focus.window) && pending_focus.thread == thr_current_number(); }

} // namespace

bool evt_can_come_forward(const gui_record& record) {
    return record.kind == record_kind::window && record.class_code != gui_class::session && record.settings.active &&
           record.settings.visible && record.settings.state != gui_state::minimised;
}

void evt_form_opens(object_number form) {
    if (os_act == place_id::none || os_is_visible(gui_object_hwnd(form))) return;
    // Behind a dialog it may be shown anew all day.
    std::erase_if(opened, [=](const opened_form& one) { return one.form == form; });
    opened.push_back({form, os_act});
}

void evt_lead_user_on() {
    const auto record_of = [](const opened_form& one) { return pock_object_record_or_null(one.form); };
    std::erase_if(opened, [&](const opened_form& one) {
        const gui_record* const record = record_of(one);
        return !record || !evt_can_come_forward(*record);
    });
    // Those that the running ⎕DQ leaves out stay in the list, in front: `ready` are the ones behind them.
    const auto ready = std::ranges::stable_partition(
        opened, [&](const opened_form& one) { return record_of(one)->mark == dq_mark::out; });
    const std::vector<opened_form> forms(ready.begin(), ready.end());
    opened.erase(ready.begin(), ready.end());
    if (forms.empty()) return;
    const os_answering its_act(forms.back().act);
    if (!os_user_has_gone_on()) {
        pending_focus = {}; // whichever thread is to lead him back
        for (const opened_form& one : forms) os_raise_window(gui_object_hwnd(one.form));
    }
    if (gui_windows.activate) gui_windows.activate(forms.back().form);
    evt_go_on_where_interrupted(forms.back().form, forms.back().act);
}

// If the dialog has come forward already, the user returns to where he was before that. If another ⎕DQ has just ended
// and not led him back yet, he returns to where that one would lead him.
window_id evt_focus_before(std::span<const object_number> dialog) {
    const window_id focus = os_focus(), top_level = os_top_level(focus);
    const window_id pending = has_pending_focus() ? pending_focus.window : window_id::none;
    pending_focus = {};
    evt_next_read_may_come = false;
    if (pending != window_id::none && os_top_level(pending) != top_level) return pending;
    const bool is_inside = std::ranges::find(dialog, win_window_object(top_level)) != dialog.end();
    const window_id before = is_inside ? os_came_to_from(top_level) : window_id::none;
    return before == window_id::none ? focus : os_last_focus(before);
}

void evt_return_later(window_id focus) { pending_focus = {focus, thr_current_number()}; }

bool ide_restore_pending_focus() {
    if (evt_next_read_may_come || !has_pending_focus()) return false;
    const window_id before = os_top_level(std::exchange(pending_focus, {}).window);
    const window_id his = os_top_level_at(os_here());
    // The user may have clicked on `his` while the dialog disabled it: then it is not active yet.
    const window_id next = os_user_has_gone_on() ? his : before;
    const window_id led_to = os_top_level_at(os_act); // maybe a form that his act opened before the ⎕DQ ended
    const bool has_been_led = os_has_led_on(os_act) && led_to != next && os_takes_input(led_to);
    if (!os_takes_input(next) || (next == his ? next == os_active_window() : has_been_led)) return false;
    // For an act whose place he has left os_activate does nothing.
    const os_answering his_act(next == his ? os_here() : os_act);
    os_activate(next); // which knows who had the focus in it
    return true;
}

void evt_forget_where_user_goes() {
    opened.clear();
    pending_focus = {};
    evt_forget_lost_controls();
}

} // namespace zalvor
