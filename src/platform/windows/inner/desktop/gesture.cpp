/*
 * Turns a stream of touches into gestures. A change in the number of fingers ends the gesture
 * under way, or completes a tap, and makes the new touch the starting point. While the number
 * stays the same, movement away from that point picks one kind, which holds until the number
 * changes again.
 */
#include "platform/windows/desktop/gesture.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace zalvor {

namespace {

constexpr int least_way = 16;                    // pixels: fingers tremble
constexpr int together = 150, longest_tap = 500; // milliseconds

double length(point way) { return std::hypot(way.x, way.y); }
// Needs at least one finger. A single finger has a span of zero, so it can pan but neither zoom
// nor rotate.
point span_of(const touch& of) { return of.fingers.back() - of.fingers.front(); }
point centre_of(const touch& of) { return of.fingers.front() + point{span_of(of).x / 2, span_of(of).y / 2}; }
// y grows downwards, so it is negated to make anticlockwise turns positive.
double angle_of(const touch& of) { return std::atan2(-span_of(of).y, span_of(of).x); }

double turn_between(const touch& from, const touch& to) {
    // Takes the short way round: from 179 to -179 degrees is a turn of 2, not -358.
    return std::remainder(angle_of(to) - angle_of(from), 2 * std::numbers::pi);
}

msg::gesture gesture_at(gesture_kind kind, const touch& now) {
    return {.kind = kind, .at = centre_of(now), .distance = int(std::lround(length(span_of(now))))};
}

} // namespace

std::optional<gesture_kind> gesture_reader::movement_in(const touch& now) const {
    const double apart = length(span_of(first));
    if (std::abs(length(span_of(now)) - apart) >= least_way) return gesture_kind::zoom;
    // Angle times distance is the way along the arc, so it compares with pixels: fingers 100 apart
    // must turn by 0.16 radians.
    if (std::abs(turn_between(first, now)) * apart >= least_way) return gesture_kind::rotate;
    if (length(centre_of(now) - centre_of(first)) >= least_way) return gesture_kind::pan;
    return {};
}

std::optional<msg::gesture> gesture_reader::tap_ended_by(const touch& now) const {
    if (!may_be_tap || first.fingers.size() != 2 || now.fingers.size() > 1 ||
        now.milliseconds - first.milliseconds > longest_tap)
        return {};
    msg::gesture tap = gesture_at(gesture_kind::two_finger_tap, first);
    // Fingers down at 0 and 100 ms make a two-finger tap. If the second comes at 400, the first
    // was pressing, and the tap is told relative to it.
    if (first.milliseconds - first_down > together)
        tap = {.kind = gesture_kind::press_and_tap, .at = first.fingers.front(), .to_tap = span_of(first)};
    tap.begins = tap.ends = true;
    return tap;
}

std::vector<msg::gesture> gesture_reader::read(const touch& now) {
    std::vector<msg::gesture> made;
    if (now.fingers.size() != last.fingers.size()) {
        if (under_way) under_way->ends = true;
        if (const auto ended = under_way ? std::exchange(under_way, {}) : tap_ended_by(now)) made.push_back(*ended);
        if (last.fingers.empty()) first_down = now.milliseconds;
        // A tap stays possible while fingers are only added. After a press-and-tap the pressing
        // finger may stay down for another, and first_down is kept for it.
        may_be_tap = last.fingers.empty() || (may_be_tap && now.fingers.size() > last.fingers.size()) ||
                     (now.fingers.size() == 1 && !made.empty() && made.back().kind == gesture_kind::press_and_tap);
        first = last = now;
        return made;
    }
    if (now.fingers.empty() || now.fingers.size() > 2 || now.fingers == last.fingers) return made;
    if (!under_way) {
        const std::optional<gesture_kind> kind = movement_in(now);
        if (!kind) return made;
        may_be_tap = false;
        // Starts from `first`, so the movement that was needed to recognise the gesture is not
        // lost: this call reports both the beginning and the step to `now`.
        under_way = gesture_at(*kind, first);
        made.push_back(*under_way);
        made.back().begins = true;
        // Only the beginning carries the absolute angle; later steps carry the turn since then.
        made.back().angle = angle_of(first);
    }
    // Small turns are summed, so the total can pass half a circle: three steps of 120 degrees give
    // 360.
    const double turned = under_way->angle + turn_between(std::exchange(last, now), now);
    under_way = gesture_at(under_way->kind, now);
    under_way->angle = turned;
    made.push_back(*under_way);
    return made;
}

} // namespace zalvor
