/*
 * Brings the real windows into line with what the interpreter waits for. gui_dq_mark works out a
 * mark for the objects of the running thread from the list that its innermost ⎕DQ awaits;
 * enabling, the order on the desktop and gui_takes_part then go by the marks. Showing runs through
 * the queue `pending_visibility`, which ide_flush_pending_gui_updates empties at a wait, and
 * catch_up when a busy program has been quiet for a while. Marks must be up to date before windows
 * are shown, since showing a form also enables or disables it.
 */
#include "gui/events/activation.h"

#include "core/threads/scheduler.h"
#include "gui/events/event_frame.h"
#include "gui/events/going_on.h"
#include "gui/events/lost_control.h"
#include "gui/objects/class_routines.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "parts/greeting.h"
#include "platform/windows/desktop/early_windows.h"
#include "platform/windows/desktop/stacking.h"
#include "platform/windows/input.h"
#include "platform/windows/typed_ahead.h"
#include "platform/windows/window.h"
#include "runtime/clocks.h"
#include "runtime/waitwork.h"

#include <algorithm>
#include <ranges>
#include <set>

namespace zalvor {

namespace {

// An object can be in here twice, and one that has since gone may still be listed:
// gui_apply_visibility passes over a number without a record.
std::vector<object_number> pending_visibility;
double latest_put_off_ms = 0;
std::set<thread_id> left_dq; // threads whose objects are still marked for a ⎕DQ that has gone

bool is_one_of(object_number object, std::initializer_list<gui_class> classes) {
    return std::ranges::any_of(classes, [=](gui_class of) { return gui_is(object, of); });
}

bool is_modal(object_number object) {
    using enum gui_class;
    return is_one_of(object, {msg_box, file_box, printer, locator});
}

// The objects whose marks decide for what lies below them. A form or property sheet counts at any
// depth, as it may belong to another form; the rest count only directly below the root.
std::vector<object_number> top_objects_of_thread() {
    using enum gui_class;
    std::vector<object_number> objects = gui_all_objects();
    std::erase_if(objects, [](object_number object) {
        const bool on_top = is_one_of(object, {form, property_sheet}) ||
                            (gui_parent_handle(object) == root_object &&
                             is_one_of(object, {menu, msg_box, file_box, clipboard, locator, timer, browse_box}));
        return !on_top || gui_object_thread(object) != thr_current_number();
    });
    return objects;
}

dq_mark gui_dq_evaluate_object(object_number object, const std::set<object_number>& awaited) {
    if (awaited.contains(object)) return dq_mark::awaited;
    const object_number above =
        gui_find_ancestor(object, [&](const gui_record& at) { return awaited.contains(at.number); });
    // For ⎕DQ'.' a form finds the root above it and is in. A MsgBox below the root finds it too,
    // but stays out, because a box or a menu runs only if it is listed itself or lies in something
    // listed.
    const bool must_be_named = is_modal(object) || is_one_of(object, {gui_class::menu, gui_class::browse_box});
    return above != 0 && !(above == root_object && must_be_named) ? dq_mark::in : dq_mark::out;
}

void call_routine(object_number object, void (*class_routines::*routine)(object_number, bool), bool on) {
    if (const gui_record* const record = pock_object_record_or_null(object))
        gui_run_base_first(gui_routines_of(record->class_code), routine, object, on);
}

void apply_enabling(object_number object) {
    // Both must agree: Active set by the program doesn't enable a window that the ⎕DQ leaves out,
    // and being awaited doesn't enable an inactive one.
    if (const gui_record* const record = pock_object_record_or_null(object))
        call_routine(object, &class_routines::enable, record->settings.active && record->mark != dq_mark::out);
}

// Whoever waits is disabled: a click on it must not hide what it waits for.
void order_on_desktop(std::span<const object_number> marked) {
    std::vector<window_id> awaited, waiting;
    for (const object_number object : marked)
        if (const gui_record* const record = pock_object_record_or_null(object);
            record && gui_is_desktop_window(*record) && record->settings.visible)
            (record->mark == dq_mark::out ? waiting : awaited).push_back(record->window);
    const auto focused = std::ranges::find(waiting, os_top_level(os_focus()));
    window_id behind = window_id::none;
    // The awaited windows are kept in front of one waiting window: the one with the focus, or else
    // the last. With none waiting this stays empty, and the loops below only dissolve old ties.
    if (!waiting.empty()) behind = focused == waiting.end() ? waiting.back() : *focused;
    // The old ties of the waiting go first. A form that was awaited earlier may be waiting now,
    // and two windows must not each be kept before the other.
    for (const window_id window : waiting) os_keep_before(window, window_id::none);
    for (const window_id window : awaited) os_keep_before(window, behind);
}

// When ⎕DQ'f' begins, a Timer outside f stops. Once the ⎕DQ of a callback has ended, it runs again.
enum class timers : bool { as_awaited, all };

// Gives the objects that it has marked.
std::vector<object_number> gui_dq_mark(std::span<const object_number> listed, bool in_dq, timers running) {
    // Start afresh: marks left by an earlier ⎕DQ would otherwise survive on objects that the loop
    // below doesn't visit.
    for (const object_number object : gui_all_objects())
        if (gui_record& record = pock_object_record(object); record.thread == thr_current_number())
            record.mark = dq_mark::in;
    const std::set<object_number> awaited(listed.begin(), listed.end());
    std::vector<object_number> marked = top_objects_of_thread();
    // A listed object deeper down, such as a button in a form, needs a mark of its own too. A
    // nested form may come in twice, which only repeats the same result.
    std::ranges::copy_if(listed, std::back_inserter(marked),
                         [](object_number object) { return gui_parent_handle(object) != root_object; });
    for (const object_number object : marked)
        if (in_dq && !(running == timers::all && gui_is(object, gui_class::timer) && !awaited.contains(object)))
            pock_object_record(object).mark = gui_dq_evaluate_object(object, awaited);
    // Only now, because gui_takes_part reads the marks that have just been set.
    evt_hold_back_events(gui_takes_part);
    left_dq.erase(thr_current_number());
    std::ranges::for_each(marked, apply_enabling);
    order_on_desktop(marked);
    return marked;
}

// Unless the user is in another one that the ⎕DQ waits for.
void bring_forward(object_number object) {
    const object_number his = gui_object_of_window(os_active_window());
    if (his != 0 && !ide_object_in_session(his) && gui_takes_part(his)) return;
    // The root has no window to bring forward, so the first child that can come forward stands in
    // for it.
    if (object == root_object) object = gui_find_child(root_object, evt_can_come_forward);
    if (object != 0 && gui_windows.activate) gui_windows.activate(object);
}

// He was nowhere while the form was hidden that he was in, or while none showed that his ⎕DQ waits for.
void lead_to_first_form() {
    if (evt_user_has_left() || os_return_to_shown() || os_active_window() != window_id::none) return;
    if (const window_id his = os_top_level_at(os_here()); os_takes_input(his)) return os_activate(his);
    if (const event_frame* const frame = evt_innermost_dq_frame())
        std::ranges::for_each(evt_awaited_objects(frame), bring_forward);
}

// The latest first, and forms at the end: each appears with all that is on it. But the desktop keeps one that belongs
// to another in front of that only if it knows the other.
object_number take_next_to_show() {
    // The queue must not be empty. If it holds the form f, its button f.b and a form f.g, in this
    // order, they are taken as f.b, f, f.g: first what isn't a form, then the forms, of which f.g
    // has to wait while f is still queued. Since no form lies above itself, one can always be
    // taken.
    const auto is_form = [](object_number object) {
        const gui_record* const record = pock_object_record_or_null(object);
        return record && gui_is_desktop_window(*record);
    };
    auto next = std::find_if_not(pending_visibility.rbegin(), pending_visibility.rend(), is_form);
    if (next == pending_visibility.rend())
        next = std::find_if(pending_visibility.rbegin(), pending_visibility.rend(), [](object_number form) {
            // The search begins at the parent, so a form that is queued twice doesn't wait for
            // itself.
            const object_number above = gui_find_ancestor(gui_parent_handle(form), [](const gui_record& at) {
                return std::ranges::find(pending_visibility, at.number) != pending_visibility.end();
            });
            return above == 0;
        });
    const object_number taken = *next;
    // The base of a reverse iterator lies one past its element, so the step back is needed to
    // erase the right one.
    pending_visibility.erase(std::prev(next.base()));
    return taken;
}

// Made by a callback, it may have to wait. Another thread may be the one that shows it, so this is found out before.
void mark_form(gui_record& form) {
    // A form of another thread keeps the mark it has, since the frame at hand belongs to the
    // running thread.
    const event_frame* const frame = form.thread == thr_current_number() ? evt_innermost_dq_frame() : nullptr;
    if (!frame) return;
    const std::vector<object_number> listed = evt_awaited_objects(frame);
    form.mark = gui_dq_evaluate_object(form.number, {listed.begin(), listed.end()});
}

void gui_apply_visibility(object_number object) {
    gui_record* const record = pock_object_record_or_null(object);
    if (!record) return;
    // Found out before the show routine runs, in case that ends the object; apply_enabling looks
    // the record up anew.
    const bool is_form = gui_is_desktop_window(*record);
    // Visible is read at this moment, so an object that was hidden again after it had been queued
    // doesn't appear.
    call_routine(object, &class_routines::show, record->settings.visible);
    if (is_form) apply_enabling(object);
    evt_wake_waiters();
}

void show_what_waits() {
    while (!pending_visibility.empty()) gui_apply_visibility(take_next_to_show());
}

// A program that computes may still be making a form: it appears with all that is on it. The keyboard stays where it is
// until somebody waits.
bool catch_up(bool sleeps) {
    constexpr double quiet_ms = 100;
    if (sleeps) {
        ide_flush_pending_gui_updates();
        return true;
    }
    // Each object put off starts the time again. If some are queued at 0, 40 and 90 ms, nothing
    // appears at 150, and all of them do from 190 on.
    if (pending_visibility.empty() || rt_elapsed_ms() - latest_put_off_ms < quiet_ms) return false;
    // Less than a full flush: the marks, the pending focus and the hook are left for the next
    // wait.
    show_what_waits();
    evt_lead_user_on();
    return true;
}

void put_off() {
    latest_put_off_ms = rt_elapsed_ms();
    rt_put_off = catch_up;
}

} // namespace

unit_rect evt_pixels_to_units(object_number object, rect pixels, measured in) {
    // Until the window services are filled in, a unit is simply a pixel.
    if (gui_windows.to_units) return gui_windows.to_units(object, pixels, in);
    return {double(pixels.top), double(pixels.left), double(pixels.height()), double(pixels.width())};
}

rect evt_units_to_pixels(object_number object, unit_rect units, measured in) {
    if (gui_windows.to_pixels) return gui_windows.to_pixels(object, units, in);
    // Clamped before the conversion, as a double too large for an int has no defined result: 40000
    // becomes 32767. Fractions are cut off, so 12.9 gives 12.
    const auto whole = [](double x) { return int(std::clamp<double>(x, INT16_MIN, INT16_MAX)); };
    return rect::at({whole(units.x), whole(units.y)}, {whole(units.width), whole(units.height)});
}

bool ide_object_in_session(object_number object) { return gui_ancestor_of_class(object, gui_class::session) != 0; }

bool gui_takes_part(object_number object) {
    // Most marks are merely `in`, so the answer is sought upwards at the nearest object that can
    // decide. While ⎕DQ'g' runs, f.n is in but leads up to f, which is out: it takes no part. The
    // field g.a leads to g, which is awaited, and does.
    const object_number deciding = gui_find_ancestor(object, [](const gui_record& at) {
        return at.mark != dq_mark::in || !at.settings.active || at.parent == root_object ||
               is_one_of(at.number, {gui_class::form, gui_class::property_sheet, gui_class::active_x_control});
    });
    return deciding == 0 || pock_object_record(deciding).mark != dq_mark::out;
}

void gui_dq_begins() {
    win_end_greeting();
    const std::vector<object_number> listed = evt_awaited_objects(si_top<event_frame>());
    evt_refuse_early_presses();
    // Noted before the marking, which may disable the window that has the focus.
    si_top<event_frame>()->focus = evt_focus_before(listed);
    // Before the flush, so that the windows shown there are enabled for this ⎕DQ and not for the
    // one outside it.
    const std::vector<object_number> marked = gui_dq_mark(listed, true, timers::as_awaited);
    ide_flush_pending_gui_updates();
    if (!listed.empty()) bring_forward(listed.front());
    // The first awaited object whose class runs it ends the loop, so at most one box or menu is
    // run from here. The records are looked up again, as the steps above may have ended an object.
    for (const object_number object : marked)
        if (const gui_record* const record = pock_object_record_or_null(object);
            record && record->mark == dq_mark::awaited && gui_first_answer(object, &class_routines::run_modal, object))
            break;
}

void gui_dq_ended(window_id focus_before) {
    left_dq.insert(thr_current_number());
    evt_return_later(focus_before);
    // Nothing need be queued for this: it sets the hook through which the next wait comes to renew
    // the marks.
    put_off();
}

void gui_dq_activate() {
    const event_frame* const frame = evt_innermost_dq_frame();
    // A null frame counts as false for `in_dq`, and every object of the thread is let in again.
    gui_dq_mark(evt_awaited_objects(frame), frame, timers::all);
}

void gui_set_active(object_number object) {
    apply_enabling(object);
    evt_wake_waiters();
}

void gui_set_visible(object_number object) {
    if (gui_is_live(object) && pock_object_record(object).settings.visible) return gui_queue_visibility(object);
    call_routine(object, &class_routines::show, false);
    evt_wake_waiters();
}

// One class in the chain with a show routine is enough, and the object is queued once. If there is
// none, nothing is put off.
void gui_queue_visibility(object_number object) {
    gui_record* const record = pock_object_record_or_null(object);
    for (const class_routines* of = record ? gui_routines_of(record->class_code) : nullptr; of; of = of->base)
        if (of->show) {
            pending_visibility.push_back(object);
            if (gui_is_desktop_window(*record)) {
                // Done at once, while the thread that made the form is likely to be the running
                // one, and its frames can be asked.
                mark_form(*record);
                evt_form_opens(object);
            }
            if (record->settings.visible) os_appear_early(gui_object_hwnd(object));
            return put_off();
        }
}

void ide_flush_pending_gui_updates() {
    // Only the running thread's marks are renewed. Another one that has left a ⎕DQ stays noted
    // until it waits itself.
    if (!left_dq.empty() && left_dq.contains(thr_current_number())) gui_dq_activate();
    // Noted before the queue is emptied, for the test after the focus has been dealt with.
    const bool shows_more = !pending_visibility.empty();
    show_what_waits();
    ide_restore_pending_focus();
    evt_lead_user_on();
    if (shows_more) lead_to_first_form();
    if (gui_windows.flush) gui_windows.flush();
    rt_put_off = nullptr;
}

// To be called before anything of the new workspace is queued, since the whole queue is thrown
// away: its numbers belong to the objects of the old one.
void gui_forget_pending_updates() {
    pending_visibility.clear();
    evt_forget_where_user_goes();
    left_dq = {0}; // its stack may hold a ⎕DQ
}

} // namespace zalvor
