/*
 * Holds the caller in a message pump of its own until the flag for the pause falls. The key,
 * swin_end_pause and the pause object share that flag, while a timer blinks the mark in the status
 * fields.
 */
#include "ide/session/pausing.h"

#include "gui/bars/status_styles.h"
#include "ide/panes/text_pane.h"
#include "parts/event_pump.h"
#include "platform/windows/input.h"
#include "platform/windows/pump.h"

#include <utility>

namespace zalvor {

namespace {

bool paused = false, mark_shows = false;

window_id blinker() { // its timer does
    static const window_id window = os_create_window({}, [](message& m) {
        if (!m.is<msg::timer>()) return m.pass();
        mark_shows = !mark_shows;
        evt_refresh_status_fields();
        return reply(0);
    });
    return window;
}

struct pause {
    pause() {
        constexpr double blinks_every = 0.4;
        paused = mark_shows = true;
        os_set_caret(os_focus(), {});
        os_set_timer(blinker(), 1, blinks_every);
        evt_refresh_status_fields();
    }
    // Runs also when an exception leaves the pump, so the caret and the timer are restored.
    ~pause() {
        paused = mark_shows = false;
        os_kill_timer(blinker(), 1);
        evt_refresh_status_fields();
        win_update_caret(os_focus());
    }
};

// True swallows the message. A pause begins only from a text pane, but the key ends it from any
// window. That second press arrives here through the inner pump, while the first call still waits.
bool serve_pause_key(queued_message& taken) {
    const auto* const press = taken.as<msg::key_down>();
    if (!press) return paused && taken.as<msg::key_up>();
    const bool is_pause_key = press->code == key::pause && press->shift == shift_state{};
    if (is_pause_key && (paused || pane_source_of(taken.to))) {
        swin_toggle_pause();
        return true;
    }
    return paused;
}

} // namespace

bool swin_is_paused() { return paused; }
bool swin_pause_mark_shows() { return mark_shows; }
void swin_end_pause() { paused = false; }

void swin_toggle_pause() {
    if (std::exchange(paused, false)) return; // whoever waits for that goes on
    const pause held;
    evt_pump_until([] { return !paused; });
}

void swin_watch_pause_key() { evt_add_message_filter(serve_pause_key); }

} // namespace zalvor
