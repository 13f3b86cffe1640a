/*
 * Raises events and calls methods for APL code. evt_qnq reads a mode from the left argument and
 * queues the event, runs it at once, calls the method behind it, or hands the call to COM or .NET.
 * evt_call_method_syntax builds the same kind of message from a method's argument, so both ways go
 * through checked_item and call_method to evt_execute_method. A message holds the object, the
 * event and then the parameters. An event that runs at once has a frame of its own, which
 * evt_finish_nq takes off, directly or after the callback's APL code has run.
 */
#include "gui/events/qnq.h"

#include "classes/oo_event.h"
#include "codes/messages/object_messages.h"
#include "core/doors/external.h"
#include "core/threads/scheduler.h"
#include "gui/classes/class_tables.h"
#include "gui/classes/codes/foreign_codes.h"
#include "gui/classes/codes/frame_codes.h"
#include "gui/classes/codes/grid_codes.h"
#include "gui/classes/codes/net_codes.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/picker_codes.h"
#include "gui/classes/codes/session_codes.h"
#include "gui/classes/codes/view_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/classes/event_names.h"
#include "gui/events/event_frame.h"
#include "gui/events/event_message.h"
#include "gui/events/event_watching.h"
#include "gui/events/methods.h"
#include "gui/events/qdq.h"
#include "gui/events/signalling.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "platform/windows/typed_ahead.h"
#include "spaces/doors/foreign_doors.h"
#include "spaces/doors/net_doors.h"
#include "spaces/space.h"

namespace zalvor {

namespace {

// The order is what APL code sees: mode_of_left_argument casts its number straight to this type,
// so 0 queues and 2 calls the default. A new mode belongs at the end, and the upper bound there
// must follow it.
enum class nq_mode { queue, process_now, default_only, com_method, fire_outward };

// What must follow the object and the event: n numbers, t text, o an object, ? anything.
std::string_view required_items(gui_event::number event) {
    using namespace gui_event;
    // These are minimums: further items are neither refused nor looked at here. For configure,
    // four numbers must follow object and event, so a message needs six items.
    switch (event) {
    case mouse_down:
    case mouse_up:
    case mouse_move:
    case mouse_dbl_click:
    case configure: return "nnnn";
    case drag_over: return "on";
    case drag_drop: return "onnnn";
    case key_press: return "t";
    case state_change:
    case del_row:
    case del_col:
    case begin_edit_label: return "n";
    // The ? takes an item of any type, but the item must be there.
    case cell_change: return "nn?";
    case cell_move:
    case cell_down:
    case cell_up:
    case set_row_size:
    case set_col_size: return "nn";
    case set_cell_type:
    case set_cell_set: return "nnn";
    case row_change:
    case col_change: return "n?";
    case grid_drop_sel: return "?";
    case end_edit_label: return "nt";
    default: return "";
    }
}

// Only the type is judged. A text passes as 'o' even if no object has that name; finding the
// object is left to evt_value_to_object.
bool is_of_kind(held item, char kind) {
    switch (kind) {
    case 'n': return item->is_numeric();
    case 't': return item->is_character();
    case 'o': return item->is_character() || ns_is_space(item);
    case 'e': return item->is_character() || item->is_numeric(); // an event's name or number
    default: return true;
    }
}

void evt_check_items(const slot& message, word first, std::string_view kinds) {
    // The count is tested first, so that std::equal never reads beyond the message. With first at
    // 2 and kinds "nn", three items fail before any is looked at.
    const bool fits = message->item_count() >= first + kinds.size() &&
                      std::equal(kinds.begin(), kinds.end(), message->items() + first,
                                 [](char kind, held item) { return is_of_kind(item, kind); });
    if (!fits) err_signal(err::domain);
}

// A name is looked up among the events of the object's class, a number is taken as it is. Without
// an object the class is taken to be name_space, the number must be one of its methods, and an
// unknown event is a VALUE ERROR instead of a DOMAIN ERROR.
gui_event::number evt_message_event_number(const slot& message, object_number object) {
    constexpr auto invalid = why::event_names_unknown_object_or_event;
    const gui_class of = object ? pock_object_record(object).class_code : gui_class::name_space;
    temp_entry given{pock_share(message->items()[event_position])};
    std::int64_t number;
    if (given->is_character()) {
        const auto found = evt_find_class_event(pock_to_u16(given.get()), of);
        if (!found) err_signal(object ? err::domain : err::value, invalid);
        number = found->number;
    } else {
        if (given->item_count() != 1) err_signal(err::domain, invalid);
        number = pock_ints(given, invalid).front();
    }
    // The range is tested while the number still has 64 bits: 32768 is refused here and never
    // reaches the cast below.
    if (number < 0 || number > INT16_MAX) err_signal(err::domain, invalid);
    if (object == 0 && !gui_class_methods(of).has(std::int32_t(number))) err_signal(err::value, invalid);
    return gui_event::number(number);
}

held checked_item(const slot& message, object_number object, gui_event::number event) {
    // The check comes before the item is made, so a refused message leaves nothing to release.
    evt_check_items(message, first_parameter_position, required_items(event));
    const held item = pock_new_event_item({event, object});
    item.as<evt_queue_item>()->message = pock_share(message.value);
    // This mark is read later: let_event_go doesn't take such an event for a real tick of a Timer,
    // and place_in_queue sends what its callback raises to the back.
    item.as<evt_queue_item>()->made_by_nq = true;
    return item;
}

// No left argument means 0. Otherwise one number is needed: two items are a LENGTH ERROR, 5 is a
// DOMAIN ERROR.
nq_mode mode_of_left_argument() {
    if (reg.left.empty()) return nq_mode::queue;
    if (!reg.left->is_array()) err_signal(err::domain);
    if (reg.left->item_count() != 1) err_signal(err::length);
    const std::int64_t mode = pock_ints(reg.left).front();
    if (mode < 0 || mode > int(nq_mode::fire_outward)) err_signal(err::domain);
    return nq_mode(mode);
}

action give_if_wanted(held value) {
    // The value is stored even when nobody wants it, because it is owned: releasing the register
    // then frees it.
    reg.result.set(value);
    if (!exec.modes.result_expected) reg.result.release();
    return action::act_none;
}

// What a method answers in an array is shown; its mere success only when that is asked for.
action call_method(const slot& item) {
    method_call call(item, true);
    const std::int32_t outcome = evt_execute_method(call);
    return call.result ? give(call.result.give()) : give_if_wanted(pock_from_int(outcome));
}

action process_now(const slot& item) {
    // The callback would run in this thread, so an object of another thread is refused before the
    // frame is pushed.
    if (gui_object_thread(evt_item_object(item)) != thr_current_number()) err_signal(err::domain);
    evt_push_event_frame(event_mode::nq);
    si_top<event_frame>()->payload = pock_share(item.value);
    PASS_ON(evt_run_next_event().go);
    // With the payload gone, evt_finish_nq gives 0 in place of the event message.
    if (evt_item_object(item) == 0) pock_release(si_top<event_frame>()->payload); // the object has gone meanwhile
    return evt_finish_nq();
}

// A vector of numbers is as many parameters, save for these, whose first one may be such a vector.
bool begins_with_numbers(gui_event::number method) {
    using namespace gui_event;
    constexpr gui_event::number methods[] = {lock_rows,    lock_columns, grid_paste,
                                             color_change, tcp_send,     set_unicode_table};
    return std::ranges::count(methods, method);
}

held message_of_call(gui_event::number method) {
    // A method may be called without an argument, so reg.right is tested before its type. For an
    // ordinary method 1 2 3 becomes three parameters and a message of five items; for tcp_send it
    // stays one parameter, in a message of three.
    const bool is_number_list = reg.right && reg.right->is_numeric() && reg.right->rank() == 1;
    const bool has_items = is_number_list ? !begins_with_numbers(method) : reg.right && reg.right->is_nested();
    // A simple argument counts as one parameter, a missing one as none.
    const word count = has_items ? reg.right->item_count() : !reg.right.empty();
    return pock_vector_of(first_parameter_position + count, [&](word position) {
        // Only fills the place: checked_item is given the object's number separately.
        if (position == object_position) return pock_empty_text();
        if (position == event_position) return pock_from_wstr(gui_event_name(method));
        return has_items ? pock_item_at(reg.right, position - first_parameter_position) : pock_share(reg.right.value);
    });
}

// The user clicks a button and types on, and the button's callback opens a form by ⎕NQ: what he has typed is meant for
// that form. So an event that answers an act of the user comes before his later input. What that event raises in turn
// comes at the back, so that he has his turn, too.
queue_end place_in_queue() {
    // Outside any callback there is no event being answered, and the new one simply goes to the
    // back.
    const event_frame* const frame = evt_innermost_event_frame();
    if (!frame || !frame->payload) return queue_end::back;
    const auto answered = frame->payload.as<evt_queue_item>();
    // Both tests are needed: the event being answered must come from a window, and an act of the
    // user must stand behind it. An event from ⎕NQ fails the first, one that a window raised by
    // itself the second.
    const bool is_his = !answered->made_by_nq && evt_act_behind(answered) != place_id::none;
    return is_his ? queue_end::before_later_input : queue_end::back;
}

bool is_event_of_instance(const slot& message) {
    if (message->item_count() <= event_position) return false;
    const held instance = message->items()[object_position], event = message->items()[event_position];
    return ns_is_space(instance) && event->is_character() && oo_declares_event(instance, pock_to_u16(event.get()));
}

} // namespace

held evt_new_nq_item(const slot& message) {
    if (message->rank() > 1) err_signal(err::domain);
    // Must come first, since the lines below read the object and the event without asking whether
    // they exist.
    evt_check_items(message, object_position, "oe");
    const object_number object = evt_value_to_object(message->items()[object_position]);
    return checked_item(message, object, evt_message_event_number(message, object));
}

action evt_qnq() {
    const nq_mode mode = mode_of_left_argument();
    if (!reg.right->is_nested() || reg.right->rank() > 1) err_signal(err::rank);
    // These two modes leave before evt_check_items and evt_message_event_number, so their names
    // needn't be among the events of the object's class.
    if (mode == nq_mode::com_method || mode == nq_mode::fire_outward) {
        const object_number object = evt_value_to_object(reg.right->items()[object_position]);
        // An instance without a GUI object that declares the event gets an empty result and
        // nothing is fired; for anything else without an object, mode 4 is a VALUE ERROR.
        if (object == 0 && mode == nq_mode::fire_outward && is_event_of_instance(reg.right))
            return give_if_wanted(pock_empty_numeric()); // nobody outside can know it
        if (object == 0) err_signal(err::value);
        if (mode == nq_mode::com_method) return com_invoke_by_name(object);
        PASS_ON(com_fire_event(object));
        if (gui_is(object, gui_class::net_type)) net_raise_event(gui_object_space(object)); // mostly nobody listens
        return give_if_wanted(reg.result ? reg.result.give() : pock_empty_numeric());
    }
    evt_check_items(reg.right, object_position, "oe");
    // When net_notify answers true the call is done, and no event item is made.
    if (net_notify(evt_value_to_object(reg.right->items()[object_position])))
        return give_if_wanted(reg.result ? reg.result.give() : pock_empty_numeric());
    const temp_entry item{evt_new_nq_item(reg.right)};
    const object_number object = evt_item_object(item);
    const gui_event::number event = evt_item(item)->event;
    // Without an object just two things work, both in mode 2: set_event_info and get_all_events.
    // Neither is handed the class, so its space is made current first. Queueing such an event is a
    // VALUE ERROR.
    if (object == 0) {
        const space_guard back; // a class need not be an object
        if (const held target = reg.right->items()[object_position]; ns_is_space(target)) ns_switch_to_space(target);
        if (mode == nq_mode::default_only && event == gui_event::set_event_info) return oo_set_event_info();
        if (mode == nq_mode::default_only && event == gui_event::get_all_events) return oo_get_all_events();
        err_signal(err::value);
    }
    if (mode == nq_mode::process_now) return process_now(item);
    if (mode == nq_mode::queue) {
        if (evt_watcher) evt_show_item(item, event_moment::from_nq);
        pock_queue_event_item(object, item, place_in_queue());
        return give_if_wanted(pock_empty_numeric());
    }
    // Only mode 2 gets this far. Waiting needs an event frame and many steps, so it becomes a ⎕DQ
    // of this object and doesn't go through call_method.
    if (event == gui_event::wait) return evt_dq_on(object, event_mode::dq);
    PASS_ON(call_method(item));
    // Unlike F.GetTextSize'x', 2 ⎕NQ'F' 'GetTextSize' 'x' shows nothing unless its answer is used.
    return give_if_wanted(reg.result.give());
}

action evt_finish_nq() {
    PASS_ON(evt_finish_callback());
    const temp_entry space{evt_space_of_running_event()};
    // Shared before the pop, as the message may still have to be built from it. If a result is
    // wanted, one left by the callback comes first, then the event message, then 0 if the item was
    // released.
    const temp_entry item{pock_share(si_top<event_frame>()->payload)};
    evt_pop_event_frame();
    if (!exec.modes.result_expected)
        reg.result.release();
    else if (reg.result.empty())
        reg.result.set(item ? evt_build_event_message(item) : pock_bool_zero());
    return action::act_check_result;
}

action evt_call_method_syntax(object_number object, gui_event::number method) {
    if (!gui_is_live(object)) err_signal(err::value);
    if (method == gui_event::wait) {
        // Read before evt_dq_on pushes its frame, and stored in that frame afterwards, because
        // evt_dq_finish needs the flags to return to the caller long after this call is over.
        const std::uint32_t header_flags = reg.function.as<external_function>()->header_flags();
        const action go = evt_dq_on(object, event_mode::wait_method);
        // evt_dq_prepare leaves the event frame on top, not its list of objects, so this reaches
        // the right one.
        si_top<event_frame>()->header_flags = header_flags;
        return go;
    }
    // Declared in this order on purpose: the item is made from the message, which must be complete
    // by then. The item holds its own share, so both can go at the end of the block.
    const temp_entry message{message_of_call(method)}, item{checked_item(message, object, method)};
    return call_method(item);
}

} // namespace zalvor
