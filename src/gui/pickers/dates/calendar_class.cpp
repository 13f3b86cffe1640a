// Calendar: a month_view as an object. The view has the selection.
#include "gui/pickers/dates/calendar_class.h"

#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/picker_codes.h"
#include "gui/classes/codes/session_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/common/window_class.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/fonts/object_fonts.h"
#include "gui/input/input_messages.h"
#include "gui/pickers/picker_classes.h"
#include "gui/places/coords.h"
#include "gui/properties/style_words.h"
#include "gui/properties/values/colour_values.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/value_makers.h"
#include "gui/properties/values/value_readers.h"
#include "parts/pickers/drop_down_pane.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"

namespace zalvor {

namespace {

// Other classes that share these routines always select a single day, whatever their style.
bool takes_a_range(const gui_settings& of) {
    return of.class_code == gui_class::calendar && of.style_code == gui_style::multi;
}

// A Calendar is itself the month window; for another class it is the drop-down of its window,
// which may not exist at the moment. Callers that cannot count on it must test for none before
// using view_of.
window_id ctl_month_calendar_window(object_number object) {
    return gui_is(object, gui_class::calendar) ? gui_object_hwnd(object) : ctl_drop_down_of(gui_object_hwnd(object));
}
month_view& view_of(object_number object) { return month_view::of(ctl_month_calendar_window(object)); }

// The items are taken in the order of the calls below, which a braced list guarantees to run from
// left to right. An item that yields no colour falls back to the system colour for its place.
month_colours colours_of(object_number object) {
    const temp_entry given{pock_share(gui_stored(object, prop::calendar_cols))};
    word next = 0;
    const auto take = [&](system_colour usual) {
        return gui_colour_of_spec(gui_parse_colour_item(given, next++)).value_or(os_system_colour(usual));
    };
    using enum system_colour;
    return {take(active_caption), take(window),       take(window_text),
            take(active_caption), take(caption_text), take(button_shadow)};
}

// Replaces the bold days with those in the call; an empty list clears them. The argument is
// checked before the window is looked for, so a bad one is refused even when no month is showing.
void ctl_calendar_set_day_states(const method_call& call) {
    constexpr word days_item = 5;
    temp_entry days;
    gui_require(evt_message_item(call, days_item, days) && days->is_array() && days->rank() <= 1);
    const std::vector<std::int64_t> given = gui_is_empty(days.value) ? std::vector<std::int64_t>{} : pock_ints(days);
    const window_id window = ctl_month_calendar_window(call.object);
    if (window == window_id::none) return;
    month_view& view = month_view::of(window);
    const day_range visible = view.visible_days();
    view.bold_days.clear();
    // nearest returns a day unchanged only if it is in range. With days 100 to 141 visible, 150
    // comes back as 141 and is dropped. What remains also fits an int.
    for (const std::int64_t day : given)
        if (visible.nearest(day) == day) view.bold_days.insert(int(day));
    os_invalidate(window);
}

// Each limit comes from the change if given there, otherwise from the settings before it. With
// limits 100 and 200 standing, a MinDate of 250 alone fails, but 250 together with a MaxDate of
// 300 passes.
void check_range(const property_change& change) {
    const auto limit = [&](prop::code code) -> const gui_settings& {
        return change.given.given(code) ? change.given : change.before;
    };
    gui_require(limit(prop::min_date).min_date <= limit(prop::max_date).max_date);
}

bool shared_method(method_call& call) {
    if (call.number == gui_event::get_day_states) ctl_calendar_set_day_states(call);
    return call.number == gui_event::get_day_states;
}

// The window.

struct day_states {
    bool are_asked_for = false; // else a callback that is bound later is asked then
};

// Signals the visible range together with the present bold days. A callback's reply reaches the
// view through ctl_calendar_set_day_states. The result is kept so that finish_calendar knows
// whether the question must be put again.
void ctl_calendar_get_day_states(object_number object) {
    const day_range visible = view_of(object).visible_days();
    const std::vector<std::int32_t> bold(view_of(object).bold_days.begin(), view_of(object).bold_days.end());
    const temp_entry days{pock_from_vector(element_type::int32, bold.data(), bold.size())};
    const bool is_asked =
        evt_signal_event({gui_event::get_day_states, object, {visible.first, visible.last}, 0, &days});
    gui_native<day_states>(object).are_asked_for = is_asked;
}

void ctl_calendar_selection_changed(object_number object) {
    const day_range days = view_of(object).selection();
    swin_tell_page_of_change(object);
    evt_signal_event({gui_event::sel_date_change, object, {days.first, days.last}});
}

// The event reports what lies under the pointer as the view sees it: the value found and the area
// it belongs to, with the buttons and shift state between them.
void cal_mouse_event(object_number object, gui_event::number event, point at, int buttons, shift_state shift) {
    const month_hit found = view_of(object).hit(at);
    evt_signal_event({event, object, {found.value, buttons, shift.number(), int(found.area)}});
}

// Events are signalled before the view serves the message, so a callback for a press still sees
// the old selection. The view reports its own changes by days_selected and months_turned, which
// become SelDateChange and GetDayStates here.
reply calendar_procedure(object_number object, message& m) {
    using namespace gui_event;
    if (const auto* const press = m.as<msg::mouse_down>()) {
        if (press->which == button::left) os_set_focus(m.to);
        // Moving the focus can run callbacks that destroy the object. The message then ends here,
        // as there is no view left to serve it.
        if (!gui_is_live(object)) return true;
        cal_mouse_event(object, press->twice ? calendar_dbl_click : calendar_down, press->at, int(press->which),
                        press->shift);
    }
    if (const auto* const release = m.as<msg::mouse_up>())
        cal_mouse_event(object, calendar_up, release->at, int(release->which), release->shift);
    if (const auto* const move = m.as<msg::mouse_move>())
        cal_mouse_event(object, calendar_move, move->at, move->held, move->shift);
    if (m.is<msg::days_selected>()) ctl_calendar_selection_changed(object);
    if (m.is<msg::months_turned>()) ctl_calendar_get_day_states(object);
    return month_view::of(m.to).serve(m);
}

// The routines.

void ctl_calendar_check_seldate(const gui_settings& given, const gui_settings& of) {
    const bool is_a_range = given.sel_date_end != number_not_given && given.sel_date_end != given.sel_date;
    if (is_a_range && !takes_a_range(of)) gui_complain(u"There was an error processing the property ", u"SelDate");
}

// Without a SelDate the selection is today, and without an end it is the first day alone.
void ctl_calendar_apply_seldate(object_number object) {
    const gui_settings& of = settings_of(object);
    const int first = of.sel_date == number_not_given ? view_of(object).today() : of.sel_date;
    view_of(object).select({first, of.sel_date_end == number_not_given ? first : of.sel_date_end});
}

// A change of font may arrive while there is no window, and view_of needs one.
void follow_options(object_number object) {
    if (gui_object_hwnd(object) != window_id::none) view_of(object).set_options(ctl_calendar_options(object));
}

// The options go first: they carry the allowed days and the longest selection that the selection
// has to fit.
void ctl_calendar_setup(const creation& made) {
    follow_options(made.object);
    ctl_calendar_apply_seldate(made.object);
}

void check_calendar(const property_change& change) {
    if (change.code == prop::sel_date) ctl_calendar_check_seldate(change.given, change.before);
}

// SelDate is applied only when it was given, because the settings may lag behind what the user has
// since selected and would undo it. Day states are asked for again until a callback has taken the
// question.
void finish_calendar(object_number object, const gui_desc& given) {
    follow_options(object);
    if (given.given(prop::sel_date)) ctl_calendar_apply_seldate(object);
    if (!gui_native<day_states>(object).are_asked_for) ctl_calendar_get_day_states(object);
}

// The user's selection lives in the view, so it is copied into the settings before they are
// stored.
void ctl_calendar_read_seldate(object_number object) {
    settings_of(object).sel_date = view_of(object).selection().first;
    settings_of(object).sel_date_end = view_of(object).selection().last;
}

// A Multi calendar answers with a pair even for one day, both ends then being the same; otherwise
// the first day stands alone.
held get_of_calendar(const property_request& request) {
    const month_view& view = view_of(request.object);
    if (request.code == prop::today) return pock_from_int(view.today());
    if (request.code != prop::sel_date) return {};
    const day_range days = view.selection();
    return takes_a_range(settings_of(request.object)) ? gui_int_pair(days.first, days.last) : pock_from_int(days.first);
}

bool calendar_method(method_call& call) {
    if (call.number == gui_event::get_visible_range) {
        const day_range visible = view_of(call.object).visible_days();
        return call.answer(gui_int_pair(visible.first, visible.last));
    }
    if (call.number != gui_event::get_min_size) return false;
    // The least size of the month is widened by the window's actual frame before conversion to the
    // object's units. The answer puts height before width, and abs drops the sign that a size
    // takes on in a scale running backwards.
    const rect least =
        rect::of(month_layout::least_size(win_font_or_usual(call.object), ctl_calendar_options(call.object).parts));
    const gui_place size =
        gui_pixels_to_user(gui_units_of(call.object), least.grown(os_frame_widths(gui_object_hwnd(call.object))));
    return call.answer(gui_double_pair(std::abs(size.height), std::abs(size.width)));
}

// The border is worked out from the setting rather than measured on the window, unlike in
// GetMinSize, so no window is needed.
std::optional<extent> size_of_one_month(const object_number& calendar) {
    const rect inside =
        rect::of(month_layout::least_size(win_font_or_usual(calendar), ctl_calendar_options(calendar).parts));
    return inside.grown(settings_of(calendar).border == gui_border::plain ? os_metric(metric::border) : 0).size();
}

} // namespace

const class_routines any_calendar_routines{.base = &window_routines, .check = check_range, .method = shared_method};

// At prepare the description is passed as both arguments, since it holds the new SelDate as well
// as the style to judge it by. The selection is set once the window is realised and read back by
// store.
const class_routines calendar_routines{
    .base = &any_calendar_routines,
    .prepare = [](gui_desc& desc) { ctl_calendar_check_seldate(desc, desc); },
    .create = [](const creation& made) { gui_create_window(made.object, {}, calendar_procedure); },
    .realised = ctl_calendar_setup,
    .check = check_calendar,
    .finish = finish_calendar,
    .store = ctl_calendar_read_seldate,
    .font_changed = follow_options,
    .get = get_of_calendar,
    .method = calendar_method,
    .usual_size = size_of_one_month};

// Both limits are held to latest_day, so a later one is drawn back to it.
day_range ctl_calendar_allowed_days(const gui_settings& of) {
    return {std::min(of.min_date, latest_day), std::min(of.max_date, latest_day)};
}

// Gathers all that the view needs from the settings, for a Calendar and for a picker's drop-down
// alike. The former has its switches as style words, the latter as fields of the settings, and
// flag chooses between them by class.
month_options ctl_calendar_options(object_number object) {
    const gui_settings& of = settings_of(object);
    const auto flag = [&](prop::code as_a_style, bool of_a_picker) {
        return of.class_code == gui_class::calendar ? win_style_flag(of, as_a_style) : of_a_picker;
    };
    // Where no range is allowed, MaxSelCount is ignored and 1 used. A negative MonthDelta becomes
    // 0, and a Today that was not given is passed on as absent.
    return {.parts = {flag(prop::week_numbers, of.week_numbers), flag(prop::has_today, of.has_today)},
            .colours = colours_of(object),
            .allowed = ctl_calendar_allowed_days(of),
            .longest_selection = takes_a_range(of) ? of.max_sel_count : 1,
            .first_weekday = of.first_day,
            .months_in_a_turn = std::max(0, of.month_delta),
            .today = of.today == number_not_given ? std::nullopt : std::optional(of.today),
            .circles_today = flag(prop::circle_today, of.circle_today)};
}

} // namespace zalvor
