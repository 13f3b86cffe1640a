/*
 * Works out where a scroll action takes the thumb, and puts the action to the callback first.
 * swin_ask_scroll asks at once or queues an event, whose code and position swin_request_in reads
 * when it comes back as a method.
 */
#include "gui/bars/scrolling.h"

#include "gui/events/signalling.h"
#include "gui/events/sync_callbacks.h"

namespace zalvor {

int swin_scroll_position(scroll_range range, int now, scroll_request request) {
    const auto within = [&](std::int64_t wanted) {
        // The sums are in 64 bits and can't overflow before they are clamped: at 95 of 100, a page
        // of 10 makes 105 and then 100.
        return int(std::max<std::int64_t>(range.least, std::min<std::int64_t>(range.most, wanted)));
    };
    const std::int64_t from = now;
    switch (request.code) {
    case scroll_action::to_start: return range.least;
    case scroll_action::page_back: return within(from - range.page);
    case scroll_action::step_back: return within(from - range.step);
    case scroll_action::thumb_set: return within(request.position);
    case scroll_action::step_on: return within(from + range.step);
    case scroll_action::page_on: return within(from + range.page);
    case scroll_action::to_end: return range.most;
    default: return now;
    }
}

bool swin_ask_scroll(object_number object, gui_event::number event, scroll_request& request) {
    int code = int(request.code);
    const bool is_called = evt_event_action(object, event) == event_action::call;
    const verdict said = is_called ? evt_ask_two_ints(object, event, code, request.position) : verdict::ask_later;
    request.code = scroll_action(code);
    // Without a callback to call, or when it is to be asked later, the event is signalled. If
    // evt_signal_event returns false, nothing will come back, so the scroll goes on now.
    return said == verdict::ask_later ? !evt_signal_event({event, object, {code, request.position}})
                                      : said == verdict::go_on;
}

scroll_request swin_request_in(const method_call& call) {
    constexpr word code_item = 3, position_item = 4;
    return {scroll_action(evt_message_int(call, code_item, 0)), evt_message_int(call, position_item, 0)};
}

} // namespace zalvor
