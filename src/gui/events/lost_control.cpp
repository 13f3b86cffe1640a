#include "gui/events/lost_control.h"

#include "core/threads/scheduler.h"
#include "gui/classes/class_tables.h"
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/activation.h"
#include "gui/events/event_frame.h"
#include "gui/events/signalling.h"
#include "gui/objects/grid_links.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/input.h"
#include "platform/windows/typed_ahead.h"
#include "platform/windows/window.h"
#include "runtime/clocks.h"

#include <algorithm>
#include <map>
#include <optional>
#include <string>

namespace zalvor {

namespace {

double latest_form_left_ms = 0; // it had the keyboard, which the desktop then gave to any other program

struct shown_field {
    std::u32string text;
    bool read_only;
    bool operator==(const shown_field&) const = default;
};
using fields_in_reach = std::map<window_id, shown_field>;

struct button_press {
    window_id button;
    char32_t letter; // 0: none
    fields_in_reach fields;
};

// Where the user was last in each form. One that has been erased is found by its name when it is made anew; but another
// form of the same name begins at its first control.
struct latest_control {
    window_id form;
    std::u16string name;
    gui_class of;
    window_id window, within;
    // Foreseen: the user knows that it goes before he can see it, since his own act has taken it.
    bool is_lost = false, is_foreseen = false;
    object_number changed = 0; // the field whose Change has taken it
    double lost_at_ms = 0;
    bool is_lost_by_button = false;           // the callback of a push button has taken it
    window_id typed_before = window_id::none; // the field where he was before he came to it
    std::optional<button_press> pressed{};    // it is a push button, or one made anew in its place
};
std::vector<latest_control> latest;

bool is_box(object_number button) {
    const gui_style style = pock_object_record(button).settings.style_code;
    return style == gui_style::check || style == gui_style::radio;
}

bool takes_text(gui_class of) {
    return of == gui_class::grid || of == gui_class::date_time_picker || gui_class_has(of, prop::text);
}

double seconds_left(const latest_control& one) { // negative: he need not wait for it
    constexpr double moment = 2;
    return one.is_lost && takes_text(one.of) ? moment - (rt_elapsed_ms() - one.lost_at_ms) / 1000 : -1;
}

// His own act has taken it, or the Change of the field that he comes from. What a letter that he types, a thread or a
// Timer takes away he has to see first.
void note_cause(latest_control& lost, object_number leaving) {
    const evt_queue_item* const event = evt_running_event();
    const bool is_letter = event && evt_is_key(event) && event->numbers.at[0] >= U' ';
    lost.changed = event && event->event == gui_event::change ? evt_held_object(event->object) : 0;
    lost.is_foreseen = evt_owning_thread(leaving).record() == thr_running() &&
                       (lost.changed || (os_act != place_id::none && !is_letter));
    lost.lost_at_ms = rt_elapsed_ms();
    const object_number selected = event && event->event == gui_event::select ? evt_held_object(event->object) : 0;
    lost.is_lost_by_button = gui_is(selected, gui_class::button) && !is_box(selected);
}

// A Grid shows its inputs by itself, so they are no places of their own.
object_number place_of_his(object_number object) {
    const object_number grid = grid_of_object(object);
    return grid ? grid : object;
}

// But if a callback of a key has the whole form made anew, he goes on in the control of this name.
struct {
    std::u16string control;
    place_id act = place_id::none;
} interrupted;

window_id form_around(object_number object) {
    return gui_object_hwnd(gui_find_ancestor(object, gui_is_desktop_window));
}

// Forms that lie below his own in the tree are others.
fields_in_reach fields_around(object_number object) {
    const object_number form = gui_find_ancestor(object, gui_is_desktop_window);
    fields_in_reach fields;
    for (const object_number one : gui_tree_of(form)) {
        const gui_record& record = pock_object_record(one);
        if (takes_text(record.class_code) && os_takes_input(record.window) &&
            gui_find_ancestor(one, gui_is_desktop_window) == form)
            fields[record.window] = {os_text(record.window), record.settings.read_only};
    }
    return fields;
}

latest_control control_of(object_number object) {
    const window_id window = gui_object_hwnd(object);
    return {form_around(object), pock_object_space_name(object), pock_object_record(object).class_code, window,
            os_parent(window)};
}

// The panel that it lay in, if a button has made that anew: he begins there, unless he was on a button.
object_number panel_made_anew(const latest_control& lost) {
    if (!lost.is_lost_by_button || os_is_window(lost.within) || lost.of == gui_class::button) return 0;
    return pock_lookup_object_name(lost.name.substr(0, lost.name.rfind(u'.')));
}

const latest_control* lost_around(object_number object) { // in its form
    const auto found = std::ranges::find(latest, form_around(object), &latest_control::form);
    return found != latest.end() && found->is_lost ? &*found : nullptr;
}

// He goes on behind what stands there.
void go_on_in_new(window_id control) {
    if (auto* const edit = os_control<edit_control>(control)) edit->select({INT32_MAX, INT32_MAX});
}

} // namespace

void evt_go_on_where_interrupted(object_number anew, place_id act) {
    if (act != interrupted.act) return;
    const window_id control = gui_object_hwnd(pock_lookup_object_name(std::exchange(interrupted, {}).control));
    if (!os_contains(gui_object_hwnd(anew), control)) return;
    go_on_in_new(control);
    os_set_last_focus(control);
}

void evt_note_loss(object_number leaving) {
    const window_id window = gui_object_hwnd(leaving), focus = os_last_focus(os_top_level(window));
    const auto his = std::ranges::find(latest, window, &latest_control::form);
    if (window != window_id::none && window == os_active_window()) latest_form_left_ms = rt_elapsed_ms();
    if (his != latest.end() && os_top_level_at(os_act) == window && evt_key_is_being_handled())
        interrupted = {his->name, os_act};
    const window_id control = gui_object_hwnd(place_of_his(gui_object_of_window(focus)));
    for (latest_control& one : latest) {
        const bool was_back = one.is_lost && os_contains(window, one.window) && os_takes_input(one.window);
        const bool is_taken = !one.is_lost && os_contains(window, focus) && one.window == control;
        const bool stays = !pock_object_record(leaving).dying;
        if (is_taken && stays && one.of == gui_class::grid)
            one = control_of(gui_object_of_window(focus)); // a Grid's input, as he has left it
        one.is_lost |= is_taken;
        // What was back and goes once more is waited for anew, unless keys wait already: they wait but once.
        if (is_taken || (was_back && !evt_keys_wait_before(leaving))) note_cause(one, leaving);
    }
}

bool evt_user_has_left() {
    constexpr double until_he_types_there_ms = 2000;
    const os_answering his_place(os_here()); // else he would seem to have gone on to his own form, when it shows again
    // He has gone to another program himself; or the desktop may have led him there when his form went, and by now he
    // has had time to type there.
    return os_user_has_gone_on() ||
           (os_here() != place_id::none && rt_elapsed_ms() - latest_form_left_ms > until_he_types_there_ms);
}

// What a lost control lay in has the focus in its place.
void evt_note_focus(object_number gained) {
    gained = place_of_his(gained);
    std::erase_if(latest, [](const latest_control& one) { return !os_is_window(one.form); });
    latest_control now = control_of(gained);
    if (now.name.empty()) return; // it is being erased
    const auto found = std::ranges::find(latest, now.form, &latest_control::form);
    if (found != latest.end()) now.typed_before = takes_text(found->of) ? found->window : found->typed_before;
    if (found != latest.end() && found->name == now.name) now.pressed = found->pressed;
    if (found == latest.end())
        latest.push_back(now);
    else if (found->window == now.window) // from a box, perhaps
        found->is_lost = false;
    else if (!found->is_lost || !found->name.starts_with(now.name + u'.'))
        *found = now;
}

void evt_note_press(object_number button) {
    const auto his = std::ranges::find(latest, gui_object_hwnd(button), &latest_control::window);
    if (his == latest.end()) return;
    const evt_queue_item* const event = evt_running_event();
    const bool is_letter = event && evt_is_key(event) && !shift_state::of(int(event->numbers.at[2])).alt;
    his->pressed = {his->window, is_letter ? char32_t(event->numbers.at[0]) : 0, fields_around(button)};
}

void evt_give_back_focus() {
    for (latest_control& one : latest) {
        if (!one.is_lost) continue;
        if (const object_number panel = panel_made_anew(one)) {
            one.is_lost = false;
            if (gui_windows.enter_panel(panel)) return; // which may change the list
            one.is_lost = true;
        }
        const object_number object = pock_lookup_object_name(one.name);
        const window_id control = gui_object_hwnd(object);
        if (!os_contains(one.form, control) || !os_takes_input(control)) continue;
        if (takes_text(one.of) && !takes_text(pock_object_record(object).class_code)) continue;
        one.is_lost = false;
        if (one.window != control) go_on_in_new(control);
        return os_set_last_focus(control); // which may change the list
    }
}

bool evt_has_lost_control() { return std::ranges::any_of(latest, &latest_control::is_lost); }

bool evt_has_lost_field(object_number form) {
    const latest_control* const lost = lost_around(form);
    return lost && takes_text(lost->of);
}

std::optional<lost_push_button> evt_lost_push_button(object_number holder) {
    const auto his = std::ranges::find(latest, form_around(holder), &latest_control::form);
    if (his == latest.end() || !his->pressed || os_takes_input(his->pressed->button)) return {};
    if (evt_is_bound(holder, gui_event::key_press)) return {}; // the program takes the keys itself
    const fields_in_reach &before = his->pressed->fields, now = fields_around(holder);
    object_number next = 0, next_to_fill = 0, typed_before = 0;
    bool has_only_filled = true;
    std::vector<object_number> order = gui_tree_of(gui_find_ancestor(holder, gui_is_desktop_window));
    std::ranges::rotate(order, std::ranges::find(order, pock_lookup_object_name(his->name)));
    for (const object_number object : order) {
        const auto field = now.find(gui_object_hwnd(object)), old = before.find(gui_object_hwnd(object));
        if (field == now.end() || field->second.read_only) continue;
        const bool is_new = old == before.end() || old->second.read_only, is_empty = field->second.text.empty();
        const bool is_changed = is_new || old->second != field->second;
        if (is_changed && !next) next = object;
        if ((is_changed || is_empty) && !next_to_fill) next_to_fill = object;
        if (is_new || (is_changed && is_empty)) has_only_filled = false;
        if (field->first == his->typed_before) typed_before = object;
    }
    if (next && has_only_filled) next = next_to_fill;
    return lost_push_button{next, typed_before, before != now, his->pressed->letter};
}

object_number evt_lost_control(object_number form) {
    const latest_control* const lost = lost_around(form);
    return lost ? pock_lookup_object_name(lost->name) : 0;
}

object_number evt_lost_by_change_of(object_number form) {
    const latest_control* const lost = lost_around(form);
    return lost ? lost->changed : 0;
}

bool evt_awaits_lost_field(object_number holder) {
    const latest_control* const lost = lost_around(holder);
    return lost && seconds_left(*lost) > 0 && evt_innermost_dq_frame() && !evt_is_bound(holder, gui_event::key_press) &&
           !(lost->is_foreseen && gui_windows.next_for_text(holder));
}

bool evt_is_typed_blindly(object_number holder) {
    constexpr double to_see_it_ms = 500;
    const latest_control* const lost = lost_around(holder);
    const evt_queue_item* const key = evt_running_event();
    // Text waits for a field that may soon be back, unless he has done something else since, such as a click. Then it
    // comes here, and goes nowhere, however late he typed it: it was meant for that field.
    const bool still_awaited = lost && seconds_left(*lost) > 0;
    return lost && !lost->is_foreseen && key &&
           (still_awaited || key->numbers.at[event_numbers::typed_at] < lost->lost_at_ms + to_see_it_ms);
}

double evt_seconds_for_lost_field() {
    double longest = -1;
    for (const latest_control& one : latest) longest = std::max(longest, seconds_left(one));
    return longest;
}

void evt_forget_lost_controls() {
    latest.clear();
    interrupted = {};
}

} // namespace zalvor
