#include "gui/events/served_objects.h"

#include "core/threads/scheduler.h"
#include "core/threads/view.h"
#include "gui/events/event_frame.h"
#include "gui/objects/object_tree.h"

namespace zalvor {

namespace {

bool belongs_to(object_number object, const space_record* space) {
    const space_record* const own = pock_object_space(object);
    return own && ns_is_within(own, space);
}

bool serves_within(const apl_thread& thread, const event_frame& dq, const space_record* space) {
    for (const object_number object : evt_awaited_objects(&dq)) {
        const auto is_served = [&](const gui_record& form) { // by whoever waits for all
            return form.thread == thread.number && belongs_to(form.number, space);
        };
        if (object == root_object ? gui_find_child(root_object, is_served) != 0 : belongs_to(object, space))
            return true;
    }
    return false;
}

} // namespace

bool evt_serves_within(const space_record* space) {
    for (const apl_thread* const thread : thr_all())
        for (si_frame* frame = thr_top(*thread); !si_ends_thread(frame); frame = frame->below())
            if (frame->is(entry::dq) && serves_within(*thread, *static_cast<event_frame*>(frame), space)) return true;
    return false;
}

} // namespace zalvor
