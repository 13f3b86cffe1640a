/*
 * Steps a number, kept in spin_thumb, with two arrow buttons. The window procedure offers each
 * message to the buttons first; when they report an arrow, spin_steps_after turns the time held
 * into a number of steps, and spin_delta works out the new value and raises Spin. The value is
 * stored at once only if spin_delta returns it; the Spin method can also store one. Both ways pass
 * through set_value, which holds it within the limits.
 */
#include "gui/bars/up_down_class.h"

#include "gui/classes/codes/scroll_codes.h"
#include "gui/common/window_class.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/input/input_messages.h"
#include "gui/properties/values/gui_desc.h"
#include "parts/strips/arrow_buttons.h"

#include <array>
#include <charconv>
#include <cmath>

namespace zalvor {

namespace {

enum { up, down };

// The upper limit is applied last, so it wins should the limits be crossed. With 0 to 10, a value
// of 12 is stored as 10.
void set_value(object_number object, double value) {
    gui_settings& settings = pock_object_record(object).settings;
    settings.spin_thumb = std::min(settings.spin_max, std::max(settings.spin_min, value));
}

void step(object_number object, double steps) {
    if (const std::optional<double> value = spin_delta(object, steps)) set_value(object, *value);
}

std::array<arrow_buttons::arrow, 2> arrows_of(object_number object) {
    const rect all = os_client_rect(gui_object_hwnd(object));
    const point middle = all.centre();
    // The right arrow stands first, in the place of up, so it raises the value and the left one
    // lowers it.
    if (pock_object_record(object).settings.hscroll != scrolling::none)
        return {{{{middle.x, 0, all.right, all.bottom}, look_part::arrow_right},
                 {{0, 0, middle.x, all.bottom}, look_part::arrow_left}}};
    return arrow_buttons::up_and_down(all);
}

reply up_down_procedure(object_number object, message& m) {
    arrow_buttons& buttons = os_data<arrow_buttons>(m.to);
    if (const std::optional<int> which = buttons.serve(m, arrows_of(object))) {
        // The count is taken anew at each report, so an arrow that stays down moves the value
        // faster and faster.
        const double steps = spin_steps_after(pock_object_record(object).settings, buttons.seconds_held());
        swin_tell_page_of_change(object);
        step(object, *which == up ? steps : -steps);
        return true;
    }
    return m.handle([&](msg::paint& paint) { buttons.draw(paint.on, arrows_of(object), !os_is_enabled(m.to)); },
                    [&](msg::enabled&) { os_invalidate(m.to); });
}

// Without this, tenths would not add up to a limit, and Wrap would pass it by.
double without_rounding_error(double value) {
    // A double keeps 15 significant decimal digits faithfully, and the error of a sum lies beyond
    // them: 0.1 + 0.2 gives 0.30000000000000004, is written as 0.3 and read back as 0.3. The
    // buffer of 30 has room for sign, point and exponent too.
    constexpr int digits = 15;
    std::array<char, 2 * digits> text;
    const char* const end = std::to_chars(text.begin(), text.end(), value, std::chars_format::general, digits).ptr;
    // Whole numbers are not read back, so large ones with more than 15 digits keep them.
    if (value != std::trunc(value)) std::from_chars(text.data(), end, value);
    return value;
}

void keep_within_limits(object_number object) { set_value(object, pock_object_record(object).settings.spin_thumb); }

void create_up_down(const creation& made) {
    // The starting value may lie outside the limits, so it is pulled in before there is a window.
    keep_within_limits(made.object);
    gui_create_window(made.object, {}, up_down_procedure);
}

// Sets the value that the message carries, under the same limits as a click, and reports that
// other events are not handled here.
bool up_down_method(method_call& call) {
    constexpr word value_item = 3;
    if (call.number == gui_event::spin) set_value(call.object, evt_message_float(call, value_item, 0));
    return call.number == gui_event::spin;
}

} // namespace

const class_routines up_down_routines{.base = &window_routines,
                                      .create = create_up_down,
                                      .finish = [](object_number n, const gui_desc&) { keep_within_limits(n); },
                                      .method = up_down_method};

std::optional<double> spin_delta(object_number object, double steps) {
    const gui_settings& of = pock_object_record(object).settings;
    const double change = steps * of.spin_step;
    // An infinite or undefined change raises no event and sets nothing.
    if (!std::isfinite(change)) return {};
    // Rounding comes before the comparisons, so that a sum meant to equal a limit is not taken to
    // be past it.
    double value = without_rounding_error(of.spin_thumb + change);
    // One step leads from the last value to the first: with 0 to 10, three steps from 9 end at 1.
    if (of.wrap && value > of.spin_max)
        value = of.spin_min + (without_rounding_error(value - of.spin_step) - of.spin_max);
    else if (of.wrap && value < of.spin_min)
        value = of.spin_max + (without_rounding_error(value + of.spin_step) - of.spin_min);
    // Without Wrap this stops at the limit. With Wrap it catches a jump longer than the whole
    // range: with 0 to 10, 20 steps of 1 from 9 make 29, wrap to 18 and end at 10.
    value = std::min(of.spin_max, std::max(of.spin_min, value));
    // The event carries the change that was asked for, not what is left of it after the limits.
    const event_action action =
        evt_signal_event_front({gui_event::spin, object, {value, change}}); // before the next key
    return action == event_action::by_default || action == event_action::execute ? std::optional(value) : std::nullopt;
}

// They double each second, until one is a quarter of the whole way.
double spin_steps_after(const gui_settings& of, double seconds_held) {
    // With 0 to 100 and a step of 1, the quarter is 25: after 3.5 seconds there are 8 steps, and
    // from the fifth second on 32, the first power of two that reaches 25.
    const double quarter = (of.spin_max - of.spin_min) / 4;
    double steps = 1;
    for (; seconds_held >= 1 && steps * std::abs(of.spin_step) < quarter; --seconds_held) steps *= 2;
    return steps;
}

} // namespace zalvor
