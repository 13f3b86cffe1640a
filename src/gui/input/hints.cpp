/*
 * Follows the mouse from object to object, raising MouseEnter and MouseLeave and showing the Hint
 * and the Tip that belong to where it is. Entering an object writes its Hint at once into a target
 * object and starts a timer for its Tip, which the timer message then shows. One hint and one tip
 * are remembered for all windows, so each new one first takes the former away.
 */
#include "gui/input/hints.h"

#include "codes/err.h"
#include "gui/classes/class_tables.h"
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/signalling.h"
#include "gui/making/object_set.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "gui/properties/values/text_values.h"
#include "memory/values/pockutil.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

constexpr int tip_timer = 1001;
constexpr double tip_delay = 0.4;

struct shows_hint {}; // marks the object that shows the hint: when that has gone, another may get its number
object_number last_target = 0;
window_id tip_owner = window_id::none, tip = window_id::none; // where the pointer rests, and what shows then

object_number named_from(object_number object, prop::code code) {
    const auto names_one = [=](const gui_record& at) {
        // An empty array counts as naming nothing, and the search goes on to the objects above.
        const held value = gui_stored(at.number, code);
        return value && (!value->is_array() || value->item_count() != 0);
    };
    const object_number naming = gui_find_ancestor(object, names_one);
    return naming ? pock_object_of_value(gui_stored(naming, code)) : 0;
}

// Without a hint it writes an empty text, which is how a hint is taken away.
void put_hint(object_number target, held hint) {
    const gui_class of = pock_object_record(target).class_code;
    temp_entry text{hint ? pock_share(hint) : pock_empty_text()};
    err_guard([&] { gui_set_one_property(target, gui_class_has(of, prop::text) ? prop::text : prop::caption, text); });
}

// Serves both stages: it stops a tip that is still waiting for its timer and hides one that shows.
void hide_tip() {
    os_kill_timer(tip_owner, tip_timer);
    os_hide_window(std::exchange(tip, window_id::none));
}

object_number tip_find_tipfield(object_number object) {
    const object_number named = named_from(object, prop::tip_obj);
    return gui_is(named, gui_class::tip_field) ? named : 0;
}

void mouse_comes(object_number object, object_number from) {
    if (from == object) return;
    tip_owner = gui_object_hwnd(object);
    if (gui_stored(object, prop::tip)) os_set_timer(tip_owner, tip_timer, tip_delay);
    // Called for an object without a Hint too, since that clears the hint of the object before.
    gui_show_hint(object);
    evt_signal_event({gui_event::mouse_enter, object, {}, from});
}

void mouse_goes(object_number object, object_number to) {
    if (to == object) return;
    hide_tip();
    // When another object is entered, its own arrival replaces the hint. Only a pointer that
    // leaves for no object needs this.
    if (to == 0) gui_show_hint(0);
    evt_signal_event({gui_event::mouse_leave, object, {}, to});
}

} // namespace

void swin_control_tip(object_number object, message& m) {
    if (const auto* const entered = m.as<msg::mouse_entered>())
        mouse_comes(object, gui_object_of_window(entered->from));
    if (const auto* const left = m.as<msg::mouse_left>()) mouse_goes(object, gui_object_of_window(left->to));
    const bool owner_goes = m.to == tip_owner && (m.is<msg::destroying>() || m.is<msg::shown>());
    if (m.is<msg::mouse_down>() || m.is<msg::key_down>() || owner_goes) hide_tip();
    if (const auto* const tick = m.as<msg::timer>(); tick && tick->id == tip_timer) {
        // Stops the timer, so a rest of the pointer shows the tip once. Nothing is shown while a
        // window has captured the mouse, as in a drag.
        hide_tip();
        if (os_capture() == window_id::none) gui_show_tip(os_pointer(), object);
    }
}

object_number gui_hint_target(object_number object) { return named_from(object, prop::hint_obj); }

void gui_show_hint(object_number object) {
    const object_number target = gui_stored(object, prop::hint) ? gui_hint_target(object) : 0;
    const object_number before = std::exchange(last_target, target);
    // Taking the mark off proves that this is still the object that was written to. If the new
    // target is the same one, it isn't blanked first, because its text is about to be replaced.
    if (gui_is_live(before) && std::exchange(gui_native_place(before, typeid(shows_hint)), nullptr) && before != target)
        put_hint(before, {});
    if (!gui_is_live(target)) return;
    // Asking for the mark is what creates it.
    gui_native<shows_hint>(target);
    put_hint(target, gui_stored(object, prop::hint));
}

void gui_show_session_hint(std::u32string_view text) {
    const object_number target = gui_hint_target(gui_current_form());
    if (!gui_is_live(target)) return;
    // Clears the former hint and resets last_target, before the session's text is recorded there
    // like any other hint. The next call of gui_show_hint therefore removes it.
    gui_show_hint(0);
    const temp_entry hint{pock_from_u32str(text)};
    gui_native<shows_hint>(last_target = target);
    put_hint(target, hint.value);
}

void gui_offer_tip(window_id window, object_number part) {
    struct offered {
        object_number part = 0;
    };
    // Remembered for each window, so repeated calls for one part leave its tip alone.
    if (std::exchange(os_data<offered>(window).part, part) == part) return;
    os_show_tip({}, {});
    os_set_tip(window, gui_stored_text(part, prop::tip));
}

void gui_show_tip(point on_screen, object_number object) {
    const std::u32string text = gui_stored_text(object, prop::tip);
    const object_number field = text.empty() ? 0 : tip_find_tipfield(object);
    if (field == 0) return;
    // Recorded in `tip`, where hide_tip finds it. The message carries only a view of `text`, which
    // lives until the send returns.
    os_hide_window(std::exchange(tip, gui_object_hwnd(field)));
    os_send(tip, msg::show_tip{on_screen, text});
}

} // namespace zalvor
