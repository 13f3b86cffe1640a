/*
 * Keeps the scroll bars of a Form or SubForm in step with its Range, Thumb, Step and PageSize.
 * Both directions share the same code: a bar_settings tells which settings and events belong to
 * which. The stored thumb is what counts, and the bar on the screen is set from it, whether the
 * change came from a property, a method or the user. Only the user's scrolling is put to the
 * program first.
 */
#include "gui/forms/frame_scrolling.h"

#include "gui/bars/scrolling.h"
#include "gui/classes/codes/scroll_codes.h"
#include "gui/docking/dock_objects.h"
#include "gui/events/sync_callbacks.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/value_readers.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

// Pointers to members, so that one function can read and write the settings of either direction.
// Code that uses them needs the object's settings as well: `settings.*bar.thumb`.
struct bar_settings {
    direction along;
    gui_event::number event, drag_event;
    std::int32_t gui_settings::*range, gui_settings::*thumb, gui_settings::*page_size;
    std::int32_t gui_settings::*small_step, gui_settings::*large_step;
};
using s = gui_settings;
constexpr bar_settings vertical_bar{direction::vertical, gui_event::v_scroll, gui_event::v_thumb_drag, &s::range,
                                    &s::thumb,           &s::page_size,       &s::small_step,          &s::large_step};
constexpr bar_settings horizontal_bar{direction::horizontal, gui_event::h_scroll, gui_event::h_thumb_drag,
                                      &s::range_h,           &s::thumb_h,         &s::page_size_h,
                                      &s::small_step_h,      &s::large_step_h};
constexpr int first_position = 1;

// The range starts at 1 and never ends below that, so a Range of 0 is treated as 1 to 1 and not as
// a range that runs backwards.
int position_after(const gui_settings& of, const bar_settings& bar, scroll_request request) {
    const scroll_range range{first_position, std::max(first_position, of.*bar.range), of.*bar.large_step,
                             of.*bar.small_step};
    return swin_scroll_position(range, of.*bar.thumb, request);
}

// Stores the new thumb first, since the bar is then set from the settings. It raises no event.
void swin_set_scroll(object_number frame, const bar_settings& bar, scroll_request request) {
    gui_settings& settings = pock_object_record(frame).settings;
    settings.*bar.thumb = position_after(settings, bar, request);
    win_sync_scroll_ranges(frame);
}

void check_scroll_properties(const property_change& change) {
    // If Range is given along with Thumb or PageSize, they are held against the new Range,
    // otherwise against the one before. With a Range of 10 and a new one of 20 in the same call, a
    // Thumb of 15 is allowed; on its own it is refused.
    const gui_settings& limits = change.given.given(prop::range) ? change.given : change.before;
    // Both directions are checked whichever of them was meant to change, so one bad number refuses
    // the property as a whole.
    for (const bar_settings& bar : {vertical_bar, horizontal_bar}) {
        const auto require_within = [&](int least, int number) {
            gui_require(number >= least && number <= limits.*bar.range);
        };
        if (change.code == prop::range) gui_require(change.given.*bar.range >= first_position);
        if (change.code == prop::thumb) require_within(first_position, change.given.*bar.thumb);
        // A page may be 0, unlike a thumb, whose least value is the first position.
        if (change.code == prop::page_size) require_within(0, change.given.*bar.page_size);
    }
}

// One call for all of these properties, after they have been stored, so that the bar doesn't go
// through stages where they don't fit together.
void finish_scroll_properties(object_number frame, const gui_desc& desc) {
    if (desc.given(prop::range) || desc.given(prop::thumb) || desc.given(prop::step) || desc.given(prop::page_size))
        win_sync_scroll_ranges(frame);
}

bool scroll_method(method_call& call) {
    if (call.number != gui_event::v_scroll && call.number != gui_event::h_scroll) return false;
    // The program has asked for this itself, or has let the user's scroll go on, so the thumb
    // moves without another question.
    swin_set_scroll(call.object, call.number == gui_event::v_scroll ? vertical_bar : horizontal_bar,
                    swin_request_in(call));
    return true;
}

} // namespace

const class_routines frame_scrolling_routines{.base = &docking_routines,
                                              .check = check_scroll_properties,
                                              .finish = finish_scroll_properties,
                                              .method = scroll_method};

void win_sync_scroll_ranges(object_number frame) {
    gui_record& record = pock_object_record(frame);
    gui_settings& settings = record.settings;
    const window_style style = os_style(record.window);
    for (const bar_settings& bar : {vertical_bar, horizontal_bar}) {
        // Done before looking for a bar, so that the stored thumb is brought in line with a
        // changed Range even where no bar is shown.
        settings.*bar.thumb = position_after(settings, bar, {scroll_action::thumb_set, settings.*bar.thumb});
        // Goes by the style that the window has now, not by HScroll and VScroll: without a bar
        // there is no control to set.
        if (!(bar.along == direction::vertical ? style.vertical_bar : style.horizontal_bar)) continue;
        range_control* const shown = os_scroll_bar(record.window, bar.along);
        shown->set_range({.least = first_position,
                          .most = std::max(first_position, settings.*bar.range),
                          .page = std::max(1, settings.*bar.page_size),
                          .step = settings.*bar.small_step});
        // After the range, because the position is one within it.
        shown->set_position(settings.*bar.thumb);
    }
}

void swin_scroll_message(object_number frame, const msg::scrolled& asked) {
    const bar_settings& bar = asked.along == direction::vertical ? vertical_bar : horizontal_bar;
    // While the thumb is dragged the program is only told. Nothing is stored and the bar is not
    // set, so the drag can go on undisturbed.
    if (asked.action == scroll_action::dragging) return void(evt_tell_now({bar.drag_event, frame, {asked.proposed}}));
    scroll_request request{asked.action, asked.proposed};
    // The position that the thumb would get is worked out before the question, so that the request
    // holds a place within the range. The stored thumb moves only if the answer is yes.
    request.position = position_after(pock_object_record(frame).settings, bar, request);
    if (swin_ask_scroll(frame, bar.event, request)) swin_set_scroll(frame, bar, request);
}

} // namespace zalvor
