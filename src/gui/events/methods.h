// Methods, and what events do by default: both come to the `method` routine of the object's class, and what that leaves
// to the routines that all objects share.
//
//     bool spinner_method(method_call& call) {
//         if (call.number != gui_event::spin) return false;
//         step_by(call.object, evt_message_float(call, 3, 0));
//         return true;
//     }
//
// When a callback has refused the event, the class's `refused` routine is called in its place.
#pragma once

#include "gui/events/event_queue.h"
#include "platform/windows/geometry.h"

#include <optional>
#include <string>

namespace zalvor {

struct method_call { // only ever a local variable
    method_call(const slot& of_item, bool allowed);

    const slot& item;
    const object_number object;
    const gui_event::number number;
    const bool do_default;
    const bool made_by_nq; // false: a window raised it, and has held back what it would have done

    temp_entry result;
    std::int32_t outcome = 1; // what APL code gets without a result

    double raised(unsigned i) const { return evt_item(item)->numbers.at[i]; } // as the window gave them
    held extra() const { return evt_item(item)->extra; }                      // not counted
    bool answer(held owned) {
        result.set(owned);
        return true;
    }
};

std::int32_t evt_execute_method(method_call& call); // its outcome; 0: that number does nothing anywhere

// The items of its message, whoever raised it. They count from 1, so that the first parameter is item 3.
word evt_message_length(const method_call& call);
bool evt_message_item(const method_call& call, word k, slot& into); // false, and the slot as it was: there is none
std::int32_t evt_message_int(const method_call& call, word k, std::int32_t otherwise);        // never an error
std::int32_t evt_message_index(const method_call& call, word k, std::int32_t otherwise);      // DOMAIN ERROR for 1.5
std::int32_t evt_message_strict_int(const method_call& call, word k, std::int32_t otherwise); // for 'text' and 1 2, too
double evt_message_float(const method_call& call, word k, double otherwise);
std::optional<std::u32string> evt_message_text(const method_call& call, word k);
std::u32string evt_message_required_text(const method_call& call, word k);
std::optional<std::pair<std::int32_t, std::int32_t>> evt_message_int_pair(const method_call& call, word k);
colour_spec evt_message_colour(const method_call& call, word k); // black without one
object_number evt_message_item_object(const method_call& call, word k);
object_number evt_related_object(const method_call& call); // the other one that the event names; 0: none
[[noreturn]] void evt_refuse_item(word k,
                                  std::uint32_t message); // DOMAIN ERROR, with a message that names its position

// In pixels. Of an event whose parameters begin with them; a rectangle needs a message of just these six items.
point evt_message_point(const method_call& call);
std::optional<rect> evt_message_rect(const method_call& call);

// For one text the function's answer, for a vector of texts a vector of them. Outer blanks are dropped.
held evt_apply_text_items(const slot& texts, held (*function)(std::u16string_view text));

} // namespace zalvor
