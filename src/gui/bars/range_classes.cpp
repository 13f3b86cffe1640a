/*
 * Keeps the thumb of scroll bars and track bars and the position of progress bars in the settings,
 * and shows it in the control. gui_set_thumb and set_progress bring a wanted position within the
 * limits, store it and hand it on through show_thumb. What the user does arrives in
 * slider_procedure and is put to swin_ask_scroll; the thumb moves at once only if that returns
 * true, while a queued event moves it later, through slider_method.
 */
#include "gui/bars/range_classes.h"

#include "gui/bars/scrolling.h"
#include "gui/classes/codes/scroll_codes.h"
#include "gui/common/window_class.h"
#include "gui/events/signalling.h"
#include "gui/events/sync_callbacks.h"
#include "gui/input/input_messages.h"
#include "gui/properties/style_words.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/value_readers.h"
#include "memory/values/pockutil.h"

namespace zalvor {

namespace {

// The page here is the large step, by which page_back and page_on move the thumb. gui_set_thumb
// puts the page size in its place, but only in the range that goes to the control.
scroll_range range_of(const gui_settings& of) { return {of.limit_min, of.range, of.large_step, of.small_step}; }

void make_control(object_number object, window_kind kind, bool upright, object_procedure procedure = nullptr) {
    const window_id window = gui_create_window(object, {.kind = kind}, procedure);
    if (auto* const control = os_control<range_control>(window))
        control->set_direction(upright ? direction::vertical : direction::horizontal);
}

void show_thumb(object_number object, scroll_range range) {
    auto* const control = os_control<range_control>(gui_object_hwnd(object));
    if (!control) return;
    if (control->range() != range) control->set_range(range);
    control->set_position(settings_of(object).thumb);
}

// Scroll and TrackBar.

void gui_set_thumb(object_number object, int position) {
    gui_settings& settings = settings_of(object);
    // If the range lies below the lower limit, the lower limit wins; std::clamp would be undefined
    // there.
    settings.thumb = std::max(settings.limit_min, std::min(settings.range, position));
    scroll_range range = range_of(settings);
    if (settings.page_size > 0) range.page = settings.page_size; // the length of the thumb
    show_thumb(object, range);
}

void swin_set_scroll(object_number object, scroll_request request) {
    const gui_settings& settings = settings_of(object);
    gui_set_thumb(object, swin_scroll_position(range_of(settings), settings.thumb, request));
}

void swin_thumb_drag(object_number object, int position) {
    // A Scroll tells of the drag at once. A TrackBar queues the event unless evt_is_pending finds
    // one waiting, so that a long drag doesn't fill the queue. Neither way stores the new position
    // here.
    if (gui_is(object, gui_class::scroll)) return void(evt_tell_now({gui_event::thumb_drag, object, {position}}));
    if (!evt_is_pending({gui_event::thumb_drag, object, {position}}))
        evt_signal_event({gui_event::thumb_drag, object, {position}});
}

void swin_scroll_message(object_number object, const msg::scrolled& scrolled) {
    if (scrolled.action == scroll_action::dragging) return swin_thumb_drag(object, scrolled.proposed);
    const gui_settings& settings = settings_of(object);
    scroll_request request{scrolled.action, scrolled.proposed};
    // The event reports where the thumb would go: from 10, step_on with a small step of 1 gives
    // 11. The settings still hold 10 until swin_set_scroll.
    request.position = swin_scroll_position(range_of(settings), settings.thumb, request);
    swin_tell_page_of_change(object);
    if (!swin_ask_scroll(object, gui_event::scroll, request)) return;
    // This makes a track bar take the position that the callback has left. If step_on from 10
    // reports 11 and the callback makes it 15, a TrackBar goes to 15, while a Scroll still carries
    // out the step and goes to 11.
    if (gui_is(object, gui_class::track_bar)) request.code = scroll_action::thumb_set;
    swin_set_scroll(object, request);
}

reply slider_procedure(object_number object, message& m) {
    return m.handle([&](msg::scrolled& scrolled) { swin_scroll_message(object, scrolled); });
}

void check_slider(const property_change& change) {
    const gui_desc& given = change.given;
    // When the limits are given along with Thumb or PageSize, the new range counts: Range 50 and
    // Thumb 40 pass together even if the range was 20 before.
    const std::int32_t most = given.given(prop::range) || given.given(prop::limits) ? given.range : change.before.range;
    if (change.code == prop::range) gui_require(given.range >= given.limit_min);
    if (change.code == prop::thumb) gui_require(given.thumb <= most);
    if (change.code == prop::page_size) gui_require(given.page_size <= most);
}

void finish_slider(object_number object, const gui_desc& given) {
    gui_settings& settings = settings_of(object);
    // Range sets the lower limit back to 1: with Limits 5 20, Range 30 leads to Limits 1 30.
    if (given.given(prop::range)) settings.limit_min = given.limit_min;
    // Brings the thumb within limits that may have narrowed: a thumb at 40 goes to 30 under a new
    // Range of 30.
    gui_set_thumb(object, settings.thumb);
}

bool slider_method(method_call& call) {
    // A queued Scroll event comes back here. Its step counts from the thumb as it is by then, so
    // two steps of 1 queued at 10 lead to 11 and then 12.
    if (call.number == gui_event::scroll) swin_set_scroll(call.object, swin_request_in(call));
    return call.number == gui_event::scroll;
}

const class_routines slider_routines{
    .base = &window_routines,
    .realised = [](const creation& made) { gui_set_thumb(made.object, settings_of(made.object).thumb); },
    .check = check_slider,
    .finish = finish_slider,
    .method = slider_method};

template <window_kind Kind> void create_slider(const creation& made) {
    make_control(made.object, Kind, settings_of(made.object).hscroll == scrolling::none, slider_procedure);
}

void show_track_options(object_number object) {
    auto* const control = os_control<track_control>(gui_object_hwnd(object));
    if (!control) return;
    const gui_settings& settings = settings_of(object);
    const bool ticks = settings.has_ticks && settings.tick_spacing > 0;
    // Top and left put the ticks before the track, both puts them on either side, and any other
    // alignment puts them after it. A spacing of 0 or less gives no ticks.
    const bool before = settings.align == gui_align::top || settings.align == gui_align::left;
    track_options options{.ticks_before = ticks && (before || settings.align == gui_align::both),
                          .ticks_after = ticks && !before,
                          .tick_spacing = settings.tick_spacing,
                          .thumb = settings.show_thumb};
    if (settings.style_code == gui_style::selection) options.marked = text_range{settings.sel_start, settings.sel_end};
    control->set_options(options);
}

held gui_get_track_rect(const property_request& request) {
    const auto* const control = os_control<track_control>(gui_object_hwnd(request.object));
    if (!control || (request.code != prop::track_rect && request.code != prop::thumb_rect)) return {};
    const rect part = request.code == prop::thumb_rect ? control->thumb_rect() : control->track_rect();
    const std::int32_t numbers[] = {part.top, part.left, part.height(), part.width()};
    return pock_from_vector(element_type::int32, numbers, std::size(numbers));
}

// ProgressBar.

void set_progress(object_number object, std::int64_t position) {
    gui_settings& settings = settings_of(object);
    const std::int64_t least = settings.limit_min, most = settings.range;
    // Wrapping counts both limits as positions: limits 0 and 100 make 101 of them, so 105 becomes
    // 0 + 105 % 101 = 4. Without wrapping it stops at 100.
    if (position > most) position = settings.wrap ? least + (position - least) % (most - least + 1) : most;
    settings.thumb = std::int32_t(std::max(position, least));
    const bool is_marquee = win_style_keyword(settings, prop::progress_style) == u"Marquee";
    const bool is_busy = is_marquee && settings.marquee_interval >= 0;
    const int top = most == 0 ? 1 : settings.range; // the control takes two zeros for a marquee
    show_thumb(object, is_busy ? scroll_range{} : scroll_range{settings.limit_min, top});
}

void create_progress_bar(const creation& made) {
    make_control(made.object, window_kind::progress_bar, settings_of(made.object).style_code == gui_style::vert);
    set_progress(made.object, settings_of(made.object).thumb);
}

void finish_progress(object_number object, const gui_desc& given) {
    const gui_settings& settings = settings_of(object);
    // A thumb that was given may wrap, but one left outside by a smaller range must not: 80 under
    // a new range of 50 stops at 50, where wrapping from 0 would make it 29.
    set_progress(object, given.given(prop::thumb) ? settings.thumb : std::min(settings.thumb, settings.range));
}

bool progress_method(method_call& call) {
    if (call.number != gui_event::progress_step) return false;
    const gui_settings& settings = settings_of(call.object);
    // Added in 64 bits, so that a step near the largest 32-bit limit can't overflow before
    // set_progress wraps or clamps it.
    set_progress(call.object, std::int64_t(settings.thumb) + settings.small_step);
    return true;
}

} // namespace

const class_routines scroll_routines{.base = &slider_routines, .create = create_slider<window_kind::scroll_bar>};

const class_routines track_bar_routines{
    .base = &slider_routines,
    .create = create_slider<window_kind::track_bar>,
    .realised = [](const creation& made) { show_track_options(made.object); },
    .finish = [](object_number object, const gui_desc&) { show_track_options(object); },
    .get = gui_get_track_rect};

const class_routines progress_bar_routines{
    .base = &window_routines, .create = create_progress_bar, .finish = finish_progress, .method = progress_method};

} // namespace zalvor
