#include "gui/events/activation.h"

#include "core/threads/scheduler.h"
#include "gui/events/event_frame.h"
#include "gui/objects/class_routines.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "gui/objects/tab_links.h"
#include "parts/greeting.h"
#include "platform/windows/desktop/early_windows.h"
#include "platform/windows/desktop/stacking.h"
#include "platform/windows/input.h"
#include "platform/windows/typed_ahead.h"
#include "platform/windows/window.h"
#include "runtime/clocks.h"
#include "runtime/waitwork.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <set>

namespace zalvor {

namespace {

std::vector<object_number> pending_visibility;
std::map<object_number, int> opened_by_user; // those that a click or a key has opened, with os_switches_by_user then
double latest_put_off_ms = 0;
struct {
    window_id window = window_id::none;
    thread_id thread = 0;
} pending_focus;
std::set<thread_id> left_dq; // threads whose objects are still marked for a ⎕DQ that has gone

bool is_one_of(object_number object, std::initializer_list<gui_class> classes) {
    return std::ranges::any_of(classes, [=](gui_class of) { return gui_is(object, of); });
}

bool is_modal(object_number object) {
    using enum gui_class;
    return is_one_of(object, {msg_box, file_box, printer, locator});
}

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
    const bool must_be_named = is_modal(object) || is_one_of(object, {gui_class::menu, gui_class::browse_box});
    return above != 0 && !(above == root_object && must_be_named) ? dq_mark::in : dq_mark::out;
}

void call_routine(object_number object, void (*class_routines::*routine)(object_number, bool), bool on) {
    if (const gui_record* const record = pock_object_record_or_null(object))
        gui_run_base_first(gui_routines_of(record->class_code), routine, object, on);
}

void apply_enabling(object_number object) {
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
    if (!waiting.empty()) behind = focused == waiting.end() ? waiting.back() : *focused;
    for (const window_id window : waiting) os_keep_before(window, window_id::none);
    for (const window_id window : awaited) os_keep_before(window, behind);
}

enum class timers : bool { as_awaited, all };

// Gives the objects that it has marked.
std::vector<object_number> gui_dq_mark(std::span<const object_number> listed, bool in_dq, timers running) {
    for (const object_number object : gui_all_objects())
        if (gui_record& record = pock_object_record(object); record.thread == thr_current_number())
            record.mark = dq_mark::in;
    const std::set<object_number> awaited(listed.begin(), listed.end());
    std::vector<object_number> marked = top_objects_of_thread();
    std::ranges::copy_if(listed, std::back_inserter(marked),
                         [](object_number object) { return gui_parent_handle(object) != root_object; });
    for (const object_number object : marked)
        if (in_dq && !(running == timers::all && gui_is(object, gui_class::timer) && !awaited.contains(object)))
            pock_object_record(object).mark = gui_dq_evaluate_object(object, awaited);
    evt_hold_back_events(gui_takes_part);
    left_dq.erase(thr_current_number());
    std::ranges::for_each(marked, apply_enabling);
    order_on_desktop(marked);
    return marked;
}

bool can_come_forward(const gui_record& record) {
    return record.kind == record_kind::window && record.class_code != gui_class::session && record.settings.active &&
           record.settings.visible && record.settings.state != gui_state::minimised;
}

void bring_forward(object_number object) {
    if (object == root_object) object = gui_find_child(root_object, can_come_forward);
    if (object != 0 && gui_windows.activate) gui_windows.activate(object);
}

// The latest first, and forms at the end: each appears with all that is on it. But the desktop keeps one that belongs
// to another in front of that only if it knows the other.
object_number take_next_to_show() {
    const auto is_form = [](object_number object) {
        const gui_record* const record = pock_object_record_or_null(object);
        return record && gui_is_desktop_window(*record);
    };
    auto next = std::find_if_not(pending_visibility.rbegin(), pending_visibility.rend(), is_form);
    if (next == pending_visibility.rend())
        next = std::find_if(pending_visibility.rbegin(), pending_visibility.rend(), [](object_number form) {
            const object_number above = gui_find_ancestor(gui_parent_handle(form), [](const gui_record& at) {
                return std::ranges::find(pending_visibility, at.number) != pending_visibility.end();
            });
            return above == 0;
        });
    const object_number taken = *next;
    pending_visibility.erase(std::prev(next.base()));
    return taken;
}

// The user goes on in the form that a click or a key has opened; of several that is the latest. What he had begun to
// type elsewhere stays there; only a button has no use for it.
void go_on_in(std::vector<object_number> opened) { // the latest first
    std::erase_if(opened, [](object_number form) {
        const gui_record* const record = pock_object_record_or_null(form);
        return !record || record->mark == dq_mark::out || !can_come_forward(*record);
    });
    if (opened.empty()) return;
    ide_restore_pending_focus(); // where he was before a message box
    if (!gui_is(gui_current_focus_object(), gui_class::button)) evt_address_waiting_keys();
    for (const object_number form : opened | std::views::reverse) os_raise_window(gui_object_hwnd(form));
    if (gui_windows.activate) gui_windows.activate(opened.front());
}

// True: the user has opened it, and hasn't gone elsewhere meanwhile.
bool gui_apply_visibility(object_number object) {
    gui_record* const record = pock_object_record_or_null(object);
    const auto opened = opened_by_user.extract(object);
    const bool is_users = opened && opened.mapped() == os_switches_by_user();
    if (!record) return false;
    const bool is_form = gui_is_desktop_window(*record);
    if (is_form && record->thread == thr_current_number())
        if (const event_frame* const frame = evt_innermost_dq_frame()) { // made by a callback, it may have to wait
            const std::vector<object_number> listed = evt_awaited_objects(frame);
            record->mark = gui_dq_evaluate_object(object, {listed.begin(), listed.end()});
        }
    const bool was_hidden = !os_is_visible(record->window);
    call_routine(object, &class_routines::show, record->settings.visible);
    if (is_form) apply_enabling(object);
    return is_users && was_hidden;
}

void show_what_waits() {
    std::vector<object_number> opened;
    while (!pending_visibility.empty())
        if (const object_number next = take_next_to_show(); gui_apply_visibility(next)) opened.push_back(next);
    go_on_in(std::move(opened));
}

// A program that computes may still be making a form: it appears with all that is on it. The keyboard stays where it is
// until somebody waits.
bool catch_up(bool sleeps) {
    constexpr double quiet_ms = 100;
    if (sleeps) {
        ide_flush_pending_gui_updates();
        return true;
    }
    if (pending_visibility.empty() || rt_elapsed_ms() - latest_put_off_ms < quiet_ms) return false;
    show_what_waits();
    return true;
}

void put_off() {
    latest_put_off_ms = rt_elapsed_ms();
    rt_put_off = catch_up;
}

// There he may go from text to text while a ⎕DQ waits.
bool user_has_moved_in_session(window_id from) {
    const window_id frame = os_top_level(from);
    return frame == os_top_level(os_focus()) && ide_object_in_session(gui_object_of_window(frame));
}

} // namespace

unit_rect evt_pixels_to_units(object_number object, rect pixels, measured in) {
    if (gui_windows.to_units) return gui_windows.to_units(object, pixels, in);
    return {double(pixels.top), double(pixels.left), double(pixels.height()), double(pixels.width())};
}

rect evt_units_to_pixels(object_number object, unit_rect units, measured in) {
    if (gui_windows.to_pixels) return gui_windows.to_pixels(object, units, in);
    const auto whole = [](double x) { return int(std::clamp<double>(x, INT16_MIN, INT16_MAX)); };
    return rect::at({whole(units.x), whole(units.y)}, {whole(units.width), whole(units.height)});
}

bool ide_object_in_session(object_number object) { return gui_ancestor_of_class(object, gui_class::session) != 0; }

bool gui_takes_part(object_number object) {
    const object_number deciding = gui_find_ancestor(object, [](const gui_record& at) {
        return at.mark != dq_mark::in || !at.settings.active || at.parent == root_object ||
               is_one_of(at.number, {gui_class::form, gui_class::property_sheet, gui_class::active_x_control});
    });
    return deciding == 0 || pock_object_record(deciding).mark != dq_mark::out;
}

void gui_dq_begins() {
    win_end_greeting();
    si_top<event_frame>()->focus = os_focus();
    pending_focus = {};
    const std::vector<object_number> listed = evt_awaited_objects(si_top<event_frame>());
    const std::vector<object_number> marked = gui_dq_mark(listed, true, timers::as_awaited);
    evt_take_back_waiting_keys(); // typed ahead, for what it waits for
    opened_by_user.clear();       // that comes forward
    ide_flush_pending_gui_updates();
    if (!listed.empty()) bring_forward(listed.front());
    for (const object_number object : marked)
        if (const gui_record* const record = pock_object_record_or_null(object);
            record && record->mark == dq_mark::awaited && gui_first_answer(object, &class_routines::run_modal, object))
            break;
}

void gui_dq_ended(window_id focus_before) {
    left_dq.insert(thr_current_number());
    pending_focus = {focus_before, thr_current_number()};
    put_off();
}

bool ide_restore_pending_focus() {
    if (pending_focus.window == window_id::none || pending_focus.thread != thr_current_number()) return false;
    const window_id window = std::exchange(pending_focus, {}).window;
    if (!os_takes_input(window) || os_focus() == window || ctl_covering_tab(gui_object_of_window(window))) return false;
    if (user_has_moved_in_session(window)) return false;
    os_set_focus(window);
    return true;
}

void gui_dq_activate() {
    const event_frame* const frame = evt_innermost_dq_frame();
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

void gui_queue_visibility(object_number object) {
    const gui_record* const record = pock_object_record_or_null(object);
    for (const class_routines* of = record ? gui_routines_of(record->class_code) : nullptr; of; of = of->base)
        if (of->show) {
            pending_visibility.push_back(object);
            if (gui_is_desktop_window(*record) && evt_answers_user()) opened_by_user[object] = os_switches_by_user();
            if (record->settings.visible) os_appear_early(gui_object_hwnd(object));
            return put_off();
        }
}

void ide_flush_pending_gui_updates() {
    if (!left_dq.empty() && left_dq.contains(thr_current_number())) gui_dq_activate();
    show_what_waits();
    ide_restore_pending_focus();
    if (gui_windows.flush) gui_windows.flush();
    rt_put_off = nullptr;
}

void gui_forget_pending_updates() {
    pending_visibility.clear();
    opened_by_user.clear();
    left_dq = {0}; // its stack may hold a ⎕DQ
}

} // namespace zalvor
