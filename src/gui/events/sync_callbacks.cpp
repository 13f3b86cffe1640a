#include "gui/events/sync_callbacks.h"

#include "core/doors/callin.h"
#include "core/threads/scheduler.h"
#include "gui/classes/codes/view_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/activation.h"
#include "gui/events/callbacks.h"
#include "gui/events/event_frame.h"
#include "gui/events/event_message.h"
#include "gui/events/signalling.h"
#include "memory/heap/memory1.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "platform/windows/typed_ahead.h"
#include "spaces/space.h"

namespace zalvor {

namespace {

bool waits_for_events(const apl_thread& thread) {
    if (thread.state() == thread_state::in_dq || thread.state() == thread_state::suspended) return true;
    return &thread == &thr_self() && (!exec.running || si_top() == evt_innermost_dq_frame());
}

std::uint32_t call_in_its_space(const raised_event& event, slot& result, const slot* given_left) {
    const space_guard guard;
    temp_entry item{pock_new_event_item(event)}, left, right, function;
    if (evt_is_known_to_lack_callback(item)) return err::value;
    const callback_shape shape = evt_prepare_callback(item, left, right, function);
    if (given_left && shape.takes_left) left.share(given_left->value);
    const call_options how{.kind = caller_kind::gui_callback, .result_expected = shape.gives_result};
    const std::uint32_t error = exec_call_from_outside(how, &left, &right, function, &result);
    if (!shape.gives_result) result.release();
    return error;
}

// The parameter of a message that the callback has given back; empty when there is none.
held parameter_in(const slot& result, word i) {
    const word position = first_parameter_position + i;
    const bool has_it = result && result->is_nested() && result->rank() == 1 && position < result->item_count();
    return has_it ? result->items()[position] : held{};
}

bool has_numbers(const slot& result, word count) {
    for (word i = 0; i < count; ++i)
        if (const held item = parameter_in(result, i); !item || !item->is_numeric()) return false;
    return true;
}

double number_in(const slot& result, word i) { return pock_item_float(parameter_in(result, i).get(), 0, 0); }

bool is_called(object_number object, gui_event::number event) {
    return pock_event_action(object, event) == event_action::call;
}

} // namespace

// All threads share one machine stack, on which nested loops end innermost first: so only one thread can have any.
callback_outcome evt_run_callback_now(const raised_event& event, slot& result, when_busy busy, const slot* left) {
    apl_thread& owner = evt_owning_thread(event.object);
    const bool blocked = &owner != &thr_self() && !thr_can_switch();
    if (blocked || (busy == when_busy::refuse && !waits_for_events(owner))) return callback_outcome::refused;
    const ws_uninterrupted only_the_callback;
    std::uint32_t error = 0;
    {
        const place_id act = os_act; // what the user did: the callback answers that, too, though in another thread
        const thr_borrowed meanwhile(owner);
        const os_answering the_same(act);
        if (const std::uint32_t before = err_guard([&] { error = call_in_its_space(event, result, left); }))
            error = before;
    }
    ide_flush_pending_gui_updates();
    if (error == 0) return callback_outcome::ran;
    const bool by_user = err_is_interrupt(error);
    if (by_user && exec.running) ws_interrupt_pending = true; // the line that the callback has served is to end, too
    return by_user ? callback_outcome::interrupted : callback_outcome::failed;
}

bool evt_default_from_result(const slot& result) {
    return result.empty() || !result->is_array() || result->item_count() != 1 || evt_result_allows(result);
}

bool evt_handle_event_action(const raised_event& event) {
    temp_entry result;
    if (is_called(event.object, event.number)) evt_run_callback_now(event, result);
    return evt_default_from_result(result);
}

callback_outcome evt_tell_now(const raised_event& event) {
    temp_entry result;
    const callback_outcome outcome =
        is_called(event.object, event.number) ? evt_run_callback_now(event, result) : callback_outcome::refused;
    if (outcome == callback_outcome::refused) evt_signal_event(event);
    return outcome;
}

bool evt_get_tip_text(object_number object, int row, int column, std::u32string& text) {
    constexpr word text_parameter = 2;
    const event_action bound = pock_event_action(object, gui_event::get_tip_text);
    if (bound != event_action::call) return bound == event_action::by_default || bound == event_action::ignore;
    temp_entry present{pock_from_u32str(text)}, result;
    evt_run_callback_now({gui_event::get_tip_text, object, {row, column}, 0, &present}, result);
    if (const held given = parameter_in(result, text_parameter); given && given->is_character())
        text = pock_to_u32(given.get());
    return evt_default_from_result(result);
}

verdict evt_ask_two_ints(object_number object, gui_event::number event, int& code, int& position) {
    const event_action bound = pock_event_action(object, event);
    if (bound != event_action::call)
        return bound == event_action::by_default || bound == event_action::ignore ? verdict::go_on : verdict::stop;
    temp_entry result;
    if (evt_run_callback_now({event, object, {code, position}}, result, when_busy::refuse) == callback_outcome::refused)
        return verdict::ask_later;
    if (has_numbers(result, 2)) {
        code = pock_item_int(parameter_in(result, 0).get(), 0, code);
        position = pock_item_int(parameter_in(result, 1).get(), 0, position);
    }
    return gui_is_live(object) && evt_default_from_result(result) ? verdict::go_on : verdict::stop;
}

verdict evt_configure_now(object_number object, rect& wanted) {
    constexpr word sides = 4;
    const raised_event event{gui_event::configure, object, {wanted.top, wanted.left, wanted.height(), wanted.width()}};
    temp_entry result;
    if (!is_called(object, event.number) || evt_run_callback_now(event, result) == callback_outcome::refused)
        return evt_signal_event(event) ? verdict::ask_later : verdict::go_on;
    if (!gui_is_live(object) || !evt_result_allows(result)) return verdict::stop;
    if (has_numbers(result, sides))
        wanted = evt_units_to_pixels(
            object, {number_in(result, 0), number_in(result, 1), number_in(result, 2), number_in(result, 3)});
    return verdict::go_on;
}

} // namespace zalvor
