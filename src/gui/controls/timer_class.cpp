#include "gui/controls/timer_class.h"

#include "gui/classes/codes/session_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/signalling.h"
#include "gui/properties/values/gui_desc.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"

#include <cmath>

namespace zalvor {

namespace {

enum fire_once : std::int32_t { again_and_again, not_yet_fired, has_fired };

void gui_timer_tick(object_number object);

window_id mailbox() { // its timers go by the numbers of their objects
    static const window_id window =
        os_create_window({}, [](message& m) { return m.handle([](msg::timer& tick) { gui_timer_tick(tick.id); }); });
    return window;
}

// One that could raise nothing doesn't wake the process either.
void gui_timer_set(object_number object) {
    constexpr double second = 1000;
    const gui_settings& timer = pock_object_record(object).settings;
    if (timer.interval > 0 && timer.active && timer.fire_once != has_fired)
        os_set_timer(mailbox(), object, std::max(1.0, std::trunc(timer.interval)) / second);
    else
        os_kill_timer(mailbox(), object);
}

// Ticks don't pile up while nobody takes events: at the prompt they would fill the workspace.
void gui_timer_tick(object_number object) {
    if (!gui_is(object, gui_class::timer)) return;
    gui_record& record = pock_object_record(object);
    if (!record.tick_waits) evt_signal_event({gui_event::timer, object});
    if (record.settings.fire_once != not_yet_fired) return;
    record.settings.fire_once = has_fired;
    os_kill_timer(mailbox(), object);
}

bool apply_to_timer(const property_change& change) {
    const bool stays_active = change.code == prop::active && change.before.active && change.given.active;
    if (change.code == prop::interval || change.code == prop::fire_once ||
        (change.code == prop::active && !stays_active))
        gui_timer_set(change.object);
    return false;
}

} // namespace

const class_routines timer_routines{
    .create = [](const creation& made) { gui_timer_set(made.object); },
    .tick_lost = [](object_number object) { evt_signal_event({gui_event::timer, object}); },
    .destroy = [](object_number object) { os_kill_timer(mailbox(), object); },
    .apply = apply_to_timer,
};

} // namespace zalvor
