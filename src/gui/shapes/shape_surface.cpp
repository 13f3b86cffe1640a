/*
 * Settles in which window an object's shapes are painted, and gives a canvas the test that ends a
 * drawing early. For a control that can't be drawn on, a see-through child window is made at the
 * first request and kept with the control's window data, so later requests find the same pane.
 */
#include "gui/shapes/shape_surface.h"

#include "core/exec.h"
#include "gui/classes/class_rows.h"
#include "gui/events/session_events.h"
#include "gui/windows/object_look.h"
#include "memory/heap/memory1.h"
#include "platform/process.h"
#include "platform/windows/meanwhile.h"
#include "platform/windows/typed_ahead.h"
#include "platform/windows/window.h"
#include "session/io.h"
#include "session/streams/session_stream.h"

#include <array>
#include <chrono>

namespace zalvor {

namespace {

struct glass {
    window_id pane = window_id::none;
};

window_id lay_glass_over(object_number parent, window_id control) {
    const auto paint_shapes = [=](message& m) {
        return m.handle([=](msg::paint& paint) {
            // Must precede the painting, which it limits. m.to is the pane, so it is the pane that
            // is painted again, not the control.
            gfx_make_way(paint.on, m.to);
            gfx_paint_object(parent, paint.on, paint.area);
        });
    };
    const window_id pane = os_create_window({.kind = window_kind::plain,
                                             .parent = control,
                                             .place = os_client_rect(control),
                                             .style = {.see_through = true, .ignores_mouse = true},
                                             .visible = true},
                                            paint_shapes);
    // The pane doesn't grow with its parent by itself. The message is passed on, since the control
    // has to see its new size too.
    os_push_procedure(control, [=](message& m) {
        if (m.is<msg::sized>()) os_place_window(pane, os_client_rect(control));
        return m.pass();
    });
    return pane;
}

} // namespace

bool gfx_draws_on_glass(object_number parent) {
    constexpr class_set with_one_inside{gui_class::spinner, gui_class::button_edit};
    const window_id window = gui_object_hwnd(parent);
    // Relies on the order of window_kind: whatever comes after `plain` counts as a stock control.
    return window != window_id::none &&
           (os_window_kind(window) > window_kind::plain || with_one_inside.has(pock_object_record(parent).class_code));
}

window_id gfx_surface_of(object_number parent) {
    const window_id window = gui_object_hwnd(parent);
    if (!gfx_draws_on_glass(parent)) return window;
    // A dying parent gets no new pane; unless it had one already, the answer is then none.
    if (!os_find_data<glass>(window) && !pock_object_record(parent).dying)
        os_data<glass>(window) = {lay_glass_over(parent, window)};
    return os_data<glass>(window).pane;
}

namespace {

using clock = std::chrono::steady_clock;
constexpr std::chrono::milliseconds patience{250}; // a picture that is quickly drawn is never left unfinished

// The session has something to say, or the user has.
bool session_waits() {
    if (evt_prompt_is_due) return true;
    // While code runs, or no line is awaited, typing is no reason to stop painting.
    if (exec.running || !io_session_stream().awaits_line()) return false;
    os_show_meanwhile(); // which fetches what he types into windows
    return os_press_waits() || os_wait_readable(std::array{io_input_descriptor}, 0) >= 0;
}

} // namespace

void gfx_heed_interrupts(canvas& on) {
    // The deadline is fixed now, so the time runs from this call and not from the first drawing.
    on.gives_up = [until = clock::now() + patience] { return ws_interrupt_pending && clock::now() > until; };
}

void gfx_make_way(canvas& on, window_id painted) {
    constexpr std::chrono::milliseconds glance{20};
    on.gives_up = [=, next_look = clock::now() + patience, has_left = false]() mutable {
        // Once it has given up it stays so, and the rest of the picture is skipped too. Otherwise
        // it looks again after 20 ms at the earliest, as asking the session costs more than
        // reading the clock.
        if (has_left || clock::now() < next_look) return has_left;
        const bool is_interrupted = ws_interrupt_pending;
        has_left = is_interrupted || session_waits();
        // When nothing runs, an interrupt can only be meant for the picture, and painting it again
        // would just start it over. In the other cases the window still needs its picture.
        if (has_left && (exec.running || !is_interrupted)) os_invalidate(painted);
        next_look = clock::now() + glance;
        return has_left;
    };
}

} // namespace zalvor
