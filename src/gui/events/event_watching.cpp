/*
 * Turns events into lines for the viewer behind evt_watcher. A raised event is wrapped in an item
 * made for it and then goes the same way as one that waits in the queue: the watcher is asked, the
 * item gets a number, and the watcher receives it. evt_describe_item makes the texts of a line
 * from such an item, and evt_is_queued tells by the number whether it still waits. evt_watcher is
 * used here without a test, so it must be set before an event is shown.
 */
#include "gui/events/event_watching.h"

#include "core/doors/callin.h"
#include "core/threads/scheduler.h"
#include "gui/classes/class_tables.h"
#include "gui/classes/event_names.h"
#include "gui/events/event_message.h"
#include "gui/objects/object_names.h"
#include "gui/properties/bindings.h"
#include "memory/heap/memory1.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "platform/process.h"
#include "runtime/text/utf.h"
#include "session/display/disp.h"
#include "session/text/line_values.h"
#include "spaces/levels.h"

#include <cstdio>

namespace zalvor {

namespace {

// For a callback Foo, call gives Foo, execute gives ⍎Foo and spawn gives Foo &. Of a nested
// callback only the first item is shown, and an action without a case here appears as its number.
std::u32string action_text(const gui_binding& binding) {
    const auto callback_text = [&] {
        const held bound = binding.callback;
        if (bound.empty()) return std::u32string();
        return pock_to_u32(bound->is_nested() ? bound->items()[0].get() : bound.get());
    };
    switch (binding.action) {
    case event_action::call:
    case event_action::system_operation: return callback_text();
    case event_action::execute: return U"⍎" + callback_text();
    case event_action::spawn: return callback_text() + U" &";
    default: return utf32_digits(int(binding.action));
    }
}

std::u32string time_text() { // as ⎕TS shows it
    const local_time now = os_local_time(os_system_time());
    char text[64];
    std::snprintf(text, sizeof text, "%4i %2i %2i %2i %2i %2i %3i", now.year, now.month, now.day, now.hour, now.minute,
                  now.second, now.millisecond);
    return utf32_from_utf8(text);
}

// What follows the object and the event in its message.
std::vector<std::u32string> parameter_texts(const slot& item) {
    const temp_entry message{evt_build_event_message(item)};
    if (message->item_count() <= first_parameter_position) return {U""};
    // disp_format_array takes its argument from reg.right and leaves its text in reg.result, so
    // this has to run inside without_a_trace.
    reg.right.set(pock_vector_of(message->item_count() - first_parameter_position, [&](word position) {
        return pock_item_at(message, position + first_parameter_position);
    }));
    disp_format_array(disp_mode::matrix);
    return ed_texts_from_value(reg.result);
}

// evt_build_event_message keeps the message in the item. So it gets this copy, and the item that passes is not touched.
held likeness_of(const slot& item) {
    const held made = oo_new_record<evt_queue_item>();
    const auto copy = made.as<evt_queue_item>();
    const evt_queue_item* const from = evt_item(item);
    copy->object = pock_share(from->object);
    copy->related = pock_share(from->related);
    copy->extra = pock_share(from->extra);
    copy->message = pock_share(from->message);
    copy->numbers = from->numbers;
    copy->event = from->event;
    copy->made_by_nq = from->made_by_nq;
    copy->id = from->id;
    return made;
}

// 0 means not numbered yet. An item keeps its first number however often it is shown. After 65535
// the count skips 0 and goes on at 1, so numbers come round again.
void number(const slot& item) {
    static std::uint16_t latest = 0;
    if (evt_item(item)->id != 0) return;
    if (++latest == 0) ++latest;
    evt_item(item)->id = latest;
}

// Both locals live inside the guard: an error in `work` destroys them before err_guard ends. What
// `work` had assigned by then stays.
template <class Work> void without_a_trace(Work work) {
    err_guard([&] {
        const exec_context aside;
        const ws_uninterrupted whole;
        work();
    });
}

} // namespace

void evt_show_item(const slot& item, event_moment when) {
    const object_number object = evt_item_object(item);
    if (object == 0 || !evt_watcher->ide_viewer_watches(object, evt_item(item)->event, when)) return;
    number(item);
    evt_watcher->evt_viewer_add_line(item);
}

void evt_show_event(const raised_event& event) {
    // Asked before anything is built, so an event that nobody follows costs no item.
    if (!evt_watcher->ide_viewer_watches(event.object, event.number, event_moment::raised)) return;
    without_a_trace([&] { evt_show_item(temp_entry{pock_new_event_item(event)}, event_moment::raised); });
}

void evt_list_queue_to_viewer() {
    evt_each_queued_event([](apl_thread&, const slot& item) { evt_show_item(item, event_moment::in_queue); });
}

event_line evt_describe_item(const slot& item) {
    const object_number object = evt_item_object(item);
    event_line line{.object = object,
                    .event = evt_item(item)->event,
                    .id = evt_item(item)->id,
                    .thread = gui_object_thread(object),
                    .made_by_nq = evt_item(item)->made_by_nq,
                    .object_name = utf32_from_utf16(pock_object_space_name(object)),
                    .object_type = utf32_from_utf16(gui_class_name(pock_object_record(object).class_code)),
                    .event_name = utf32_from_utf16(gui_event_name(evt_item(item)->event)),
                    .action = {},
                    .time = time_text(),
                    .parameters = {U"N/A"}};
    // The line already holds its fallbacks. If the action fails, the parameters aren't tried; if
    // only the parameters fail, the action is kept beside N/A.
    without_a_trace([&] {
        line.action = action_text(pock_find_binding(gui_bindings(object), line.event));
        const temp_entry copy{likeness_of(item)};
        line.parameters = parameter_texts(copy);
    });
    return line;
}

// Don't ask for 0: it would match an item that has no number yet.
bool evt_is_queued(std::uint16_t id) {
    bool found = false;
    evt_each_queued_event([&](apl_thread&, const slot& item) { found |= evt_item(item)->id == id; });
    return found;
}

} // namespace zalvor
