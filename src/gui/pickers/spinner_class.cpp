// Spinner: a field with two arrows. Its value is its Thumb, and its text that number, or the one of its Items that has
// that number, or what a callback of SetSpinnerText has made of it.
#include "arrays/search/match.h"
#include "gui/bars/up_down_class.h"
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/scroll_codes.h"
#include "gui/controls/edit_class.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/fields/control_texts.h"
#include "gui/fields/field_values.h"
#include "gui/input/focus_events.h"
#include "gui/pickers/field_frame.h"
#include "gui/pickers/picker_classes.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/text_values.h"
#include "gui/properties/values/value_readers.h"
#include "memory/heap/memory1.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "parts/strips/arrow_buttons.h"
#include "platform/windows/input.h"
#include "platform/windows/screen.h"

namespace zalvor {

namespace {

// Comparing it with the text in the field tells whether the user has typed. Until it is set it
// equals no text, not even an empty one.
struct own_text { // that stands for the value; any other has been typed or set
    std::optional<std::u32string> is;
};

bool shows_own_text(object_number object) { return gui_native<own_text>(object).is == ctl_get_text(object); }
bool is_one_number(const slot& value) { return value && value->is_numeric() && value->item_count() == 1; }

// Items.

word item_count(object_number object) {
    const held items = gui_stored(object, prop::spinner_items);
    if (items.empty() || gui_is_empty(items)) return 0;
    return items->is_character() ? text_row_count(items) : items->item_count();
}

held item_at(object_number object, word index) {
    const temp_entry items{pock_share(gui_stored(object, prop::spinner_items))};
    if (!items->is_character()) return pock_item_at(items, index);
    return pock_from_u32str(text_item_chars(items.value, index).value_or(U""));
}

held item_for(object_number object, double value) { // empty: there is none
    return value >= 1 && value < item_count(object) + 1 ? item_at(object, word(value) - 1) : held{};
}

// The number, from 1, of the first item that matches. Text is compared with text, anything else as
// a whole value.
std::optional<double> spin_lookup_item(object_number object, const slot& value) {
    const auto as_text = [](const slot& of) {
        return of->is_character() ? text_value_or_number_to_wide(of.value) : std::nullopt;
    };
    const std::optional<std::u32string> wanted = as_text(value);
    for (word index = 0, count = item_count(object); index < count; ++index) {
        ws_meet_interrupt();
        const temp_entry item{item_at(object, index)};
        if (wanted ? wanted == as_text(item) : prim_match_values(item.value, value.value)) return index + 1;
    }
    return {};
}

void text_set_spinner_items(object_number object) {
    const word count = item_count(object);
    temp_entry none;
    if (count == 0) return gui_store(object, prop::spinner_items, none);
    // With items, the limits are always 1 and their count, so the value is the number of an item.
    settings_of(object).spin_min = 1;
    settings_of(object).spin_max = count;
}

// The value and its text.

std::u32string text_for(object_number object, const slot& shown) {
    if (shown.empty()) return {};
    const gui_settings& of = settings_of(object);
    const field_format format{of.field_type, of.decimals, of.valid_if_empty,
                              gui_stored_text(object, prop::format_string)};
    const bool has_format = is_one_number(shown) && format.holds_number();
    return (has_format ? ctl_field_format_value(ctl_field_number(shown), format)
                       : text_value_or_number_to_wide(shown.value))
        .value_or(U"");
}

std::u32string spin_format_value(object_number object, double value) {
    return text_for(object, temp_entry{item_count(object) ? item_for(object, value) : pock_from_float(value)});
}

void spin_set_text(object_number object, std::u32string text) {
    // This is noted before the text is put, so whoever reacts to the new text already finds it to
    // be the spinner's own.
    gui_native<own_text>(object).is = text;
    if (ctl_get_text(object) != text) text_put(object, text); // or what is selected there would be so no longer
}

// If the program has an action for it, that may make the text. The usual text goes with the event
// as a proposal, and is set here only if the event comes to nothing.
void spin_update_text(object_number object) {
    const double value = settings_of(object).spin_thumb;
    const std::u32string text = spin_format_value(object, value);
    if (!evt_is_queued_for(evt_event_action(object, gui_event::set_spinner_text))) return spin_set_text(object, text);
    // Until the callback has run, the old text is still there beside the new value. Marked as its
    // own, it won't be read back as something that the user typed.
    gui_native<own_text>(object).is = ctl_get_text(object); // what it says is out of date
    const temp_entry proposed{pock_from_u32str(text)};
    if (!evt_signal_event({gui_event::set_spinner_text, object, {value}, 0, &proposed})) spin_set_text(object, text);
}

// It changes the value but not the text. With limits 1 and 10, a 12 becomes 10.
void keep_value(object_number object, double value) {
    gui_settings& of = settings_of(object);
    of.spin_thumb = std::min(of.spin_max, std::max(of.spin_min, value));
    gui_store_field_value(object, num_record{.re = of.spin_thumb});
}

void set_value(object_number object, double value) {
    keep_value(object, value);
    spin_update_text(object);
}

// False: it is no value within the limits.
bool take_value_from_text(object_number object) {
    if (shows_own_text(object)) return true;
    if (item_count(object) > 0) {
        const temp_entry text{pock_from_u32str(ctl_get_text(object))};
        // Text that is no item leaves the value as it was, and still counts as valid.
        keep_value(object, spin_lookup_item(object, text).value_or(settings_of(object).spin_thumb));
        return true;
    }
    if (!gui_validate_field(object)) return false;
    const temp_entry value{gui_field_format(object).holds_number() ? gui_read_field_value(object) : held{}};
    // A field that doesn't hold numbers, or is empty, keeps the old value.
    keep_value(object, is_one_number(value) ? pock_item_float(value.get(), 0, 0) : settings_of(object).spin_thumb);
    return true;
}

bool spin_validate_text(object_number object, object_number next) {
    if (take_value_from_text(object)) return true;
    // The beep is only for when the event comes to nothing.
    if (!evt_signal_event({gui_event::bad_value, object, {}, next})) os_beep();
    return false;
}

void spin_to(object_number object, double value) {
    set_value(object, value);
    // Setting the text may run the program's code, which can delete the object; its window is
    // needed below.
    if (!gui_is_live(object)) return;
    swin_note_change(object);
    os_send(gui_object_hwnd(object), msg::value_chosen{});
}

// The window.

void step(object_number object, double steps) {
    // A step starts from the value, so typed text must be taken first. If it is bad, the arrow is
    // released, or it would go on repeating.
    if (!spin_validate_text(object, object))
        return os_data<arrow_buttons>(gui_object_hwnd(object)).release(gui_object_hwnd(object));
    if (const std::optional<double> value = spin_delta(object, steps)) spin_to(object, *value);
}

bool leave(object_number object, object_number next) {
    if (!spin_validate_text(object, next)) return false;
    const bool is_a_number = gui_field_format(object).holds_number() && !ctl_get_text(object).empty();
    // A typed number is brought into the field's format on leaving, so 5 becomes 5.00 with two
    // decimals. An empty field stays empty.
    if (is_a_number && !shows_own_text(object)) spin_update_text(object);
    return true;
}

reply spin_window_proc(object_number object, message& m) {
    constexpr int up_arrow = 0;
    const field_frame frame(object, ctl_field_arrow_width(), settings_of(object).align == gui_align::left);
    const auto arrows = arrow_buttons::up_and_down(frame.buttons());
    arrow_buttons& buttons = os_data<arrow_buttons>(m.to);
    frame.serve(m, [&](canvas& on) { buttons.draw(on, arrows, !os_is_enabled(m.to)); });
    if (frame.is_press_on_buttons(m)) os_set_focus(m.to);
    // The focus may have moved just now, and the program's code with it; the object needn't exist
    // any more.
    if (!gui_is_live(object)) return true;
    if (const std::optional<int> which = buttons.serve(m, arrows)) {
        // The longer the arrow is held, the larger the steps may become. The keys below go by 1.
        const double steps = spin_steps_after(settings_of(object), buttons.seconds_held());
        step(object, *which == up_arrow ? steps : -steps);
        return true;
    }
    if (const auto* const press = m.as<msg::key_down>();
        press && (press->code == key::up || press->code == key::down)) {
        step(object, press->code == key::up ? 1 : -1);
        return true;
    }
    // The answer is the reverse of leave(): true if the text was refused.
    if (const auto* const asked = m.as<msg::validate>()) return !leave(object, asked->next);
    return gui_edit_procedure(object, m);
}

// The routines.

void prepare_spinner(gui_desc& desc) {
    constexpr double usual_limit = 100;
    const held items = desc.value(prop::spinner_items);
    // With items he can only choose, unless the program has said otherwise about ReadOnly.
    if (items && !gui_is_empty(items) && !desc.given(prop::read_only)) desc.read_only = true;
    // An upper limit that is still the default becomes 100, or the lower limit if that is higher:
    // from 250 on it is 250, so the two never cross here.
    if (desc.spin_max == gui_settings().spin_max) desc.spin_max = std::max(usual_limit, desc.spin_min);
}

void create_spinner(const creation& made) {
    gui_create_edit(made.object, spin_window_proc, field_frame::style);
    ctl_field_frame_changed(made.object);
    if (made.given) text_set_spinner_items(made.object);
}

// Among items 10, 20 and 30, the value 20 chooses the second. A 2 matches none and is taken as the
// number of an item. What is neither leaves the choice alone.
void choose_item(object_number object, const slot& value) { // or that which has this number
    const double otherwise = is_one_number(value) ? pock_item_float(value.get(), 0, 0) : settings_of(object).spin_thumb;
    set_value(object, (value ? spin_lookup_item(object, value) : std::nullopt).value_or(otherwise));
}

bool is_being_typed(object_number object) {
    return !shows_own_text(object) && os_contains(gui_object_hwnd(object), os_focus());
}

// Value chooses among items even beside a Thumb. Without items, Value or Text is read from the
// field, but a Thumb that is given outweighs them. Otherwise the text is made anew only if it is
// out of date.
void follow_properties(object_number object, const gui_desc& given, bool is_out_of_date) {
    if (given.given(prop::value) && item_count(object) > 0)
        choose_item(object, temp_entry{pock_share(given.value(prop::value))});
    else if (!given.given(prop::thumb) && (given.given(prop::value) || given.given(prop::text)))
        take_value_from_text(object);
    else if (is_out_of_date)
        set_value(object, settings_of(object).spin_thumb);
}

void spinner_realised(const creation& made) {
    gui_settings& of = settings_of(made.object);
    of.spin_thumb = std::min(of.spin_max, std::max(of.spin_min, of.spin_thumb));
    // A Text that is given together with a Thumb stays, and stands for it. So does one from a file or a copy.
    const bool has_text = made.given && made.given->given(prop::text) && item_count(made.object) == 0;
    // Marking the text as its own keeps it from being read as typed, which could change the Thumb.
    if (!made.given || (has_text && made.given->given(prop::thumb)))
        gui_native<own_text>(made.object).is = ctl_get_text(made.object);
    else
        follow_properties(made.object, *made.given, true);
}

void finish_spinner(object_number object, const gui_desc& given) {
    constexpr prop::code in_its_look[] = {prop::limits, prop::decimals, prop::format_string};
    // The items come first, since they set the limits and decide below how a Value is understood.
    if (given.given(prop::spinner_items)) text_set_spinner_items(object);
    const bool has_other_look = std::ranges::any_of(in_its_look, [&](prop::code code) { return given.given(code); });
    const bool has_other_value = given.given(prop::thumb) || given.given(prop::spinner_items);
    // A new format or limit doesn't overwrite what he is typing, but a new Thumb or other items
    // do.
    follow_properties(object, given, has_other_value || (has_other_look && !is_being_typed(object)));
    ctl_field_frame_changed(object);
}

held get_of_spinner(const property_request& request) {
    const object_number object = request.object;
    // The typed text is taken into the settings first, so that Thumb is current when it is read.
    if (request.code == prop::thumb) take_value_from_text(object);
    if (request.code != prop::value || item_count(object) == 0 ||
        !field_format{settings_of(object).field_type}.holds_number())
        return {};
    take_value_from_text(object);
    temp_entry item{item_for(object, settings_of(object).spin_thumb)};
    // An item that is one number is itself the value; for others it is their number in the list.
    return is_one_number(item) ? item.give() : pock_from_float(settings_of(object).spin_thumb);
}

// A Spin without a number sets the present value again, which also makes its text anew.
// SetSpinnerText changes the text alone, and that then stands for the value.
bool spinner_method(method_call& call) {
    enum item : word { value = 3, text };
    if (call.number == gui_event::spin)
        spin_to(call.object, evt_message_float(call, value, settings_of(call.object).spin_thumb));
    if (call.number == gui_event::set_spinner_text)
        spin_set_text(call.object, evt_message_text(call, text).value_or(U""));
    return call.number == gui_event::spin || call.number == gui_event::set_spinner_text;
}

} // namespace

// Storing only needs the typed text taken, since the value itself lies in the settings.
const class_routines spinner_routines{.base = &any_edit_routines,
                                      .prepare = prepare_spinner,
                                      .create = create_spinner,
                                      .realised = spinner_realised,
                                      .finish = finish_spinner,
                                      .store = [](object_number object) { take_value_from_text(object); },
                                      .get = get_of_spinner,
                                      .method = spinner_method};

void spin_set_from_value(object_number spinner, const slot& value) {
    const gui_settings& of = settings_of(spinner);
    const bool has_items = item_count(spinner) > 0;
    std::optional<double> number;
    if (value && has_items) number = spin_lookup_item(spinner, value);
    if (!has_items && is_one_number(value)) number = pock_item_float(value.get(), 0, 0);
    if (number && *number >= of.spin_min && *number <= of.spin_max) keep_value(spinner, *number);
    // With items, a value that isn't among them is shown as empty. Either way the text becomes the
    // spinner's own, so spin_read_value() can tell later whether he has typed.
    spin_set_text(spinner, has_items && !number ? U"" : text_for(spinner, value));
}

// It is false for an empty field too, and if no item has the present number; the slot is then no
// result.
bool spin_read_value(object_number spinner, slot& value) {
    if (!shows_own_text(spinner) || ctl_get_text(spinner).empty()) return false;
    const double thumb = settings_of(spinner).spin_thumb;
    value.set(item_count(spinner) ? item_for(spinner, thumb) : pock_from_float(thumb));
    return !value.empty();
}

} // namespace zalvor
