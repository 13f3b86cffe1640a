/*
 * Turns a finger gesture into the event of its kind and says whether the callback refused it. The
 * items are made only when a callback is set to receive them.
 */
#include "gui/input/gesture_events.h"

#include "gui/classes/codes/window_codes.h"
#include "gui/events/activation.h"
#include "gui/events/signalling.h"
#include "gui/events/sync_callbacks.h"
#include "gui/properties/values/value_makers.h"

namespace zalvor {

namespace {

// An angle for a rotation, three numbers for press and tap, and the distance followed by 0 for the
// other kinds.
held values_of(const msg::gesture& made, unit_rect between_fingers) {
    if (made.kind == gesture_kind::rotate) return pock_from_float(made.angle);
    if (made.kind != gesture_kind::press_and_tap) return gui_double_pair(made.distance, 0);
    const double values[] = {0, between_fingers.height, between_fingers.width};
    return pock_from_vector(element_type::float64, values, std::size(values));
}

held ctl_gesture_event_args(object_number object, const msg::gesture& made) {
    // The two are added: a gesture that begins and ends in one message gives 5, one in the middle
    // of its course gives 0.
    enum flag { first = 1, last = 4 };
    // The way to the tapping finger travels as the size of the rectangle, so one conversion puts
    // both it and the place into the object's units.
    const unit_rect place =
        evt_pixels_to_units(object, rect::at(made.at, {made.to_tap.x, made.to_tap.y}), measured::in_object);
    return pock_strand([&] { return pock_from_int(first * made.begins + last * made.ends); },
                       [&] { return gui_double_pair(place.y, place.x); }, [&] { return values_of(made, place); });
}

} // namespace

gui_event::number ctl_gesture_event(gesture_kind kind) {
    using namespace gui_event;
    // Indexed by gesture_kind, so the order here must be the order of that enumeration.
    constexpr number events[] = {gesture_zoom, gesture_pan, gesture_rotate, gesture_two_finger_tap,
                                 gesture_press_and_tap};
    return events[int(kind)];
}

bool ctl_gesture_message(object_number object, const msg::gesture& made) {
    const gui_event::number event = ctl_gesture_event(made.kind);
    if (evt_event_action(object, event) != event_action::call) return false;
    const temp_entry items{ctl_gesture_event_args(object, made)};
    return !evt_handle_event_action({event, object, {}, 0, &items});
}

} // namespace zalvor
