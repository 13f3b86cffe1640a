/*
 * Shows one picture in a window of its own, whose id is kept here until the greeting ends.
 */
#include "parts/greeting.h"

#include "platform/windows/drawing/canvas.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"

namespace zalvor {

static window_id greeting = window_id::none;

void win_show_greeting(const image& picture) {
    if (os_is_window(greeting)) return;
    // On a screen of 1920 by 1080, a picture of 400 by 300 starts at 960 - 200, 540 - 150, which
    // is 760, 390.
    const point corner = os_screens().front().area.centre() - rect::of(picture->size()).centre();
    greeting = os_create_window(
        {.kind = window_kind::plain, .place = rect::at(corner, picture->size()), .style = {.pop_up = true}},
        [picture](message& m) { return m.handle([&](msg::paint& paint) { paint.on.picture(point{}, picture); }); });
    os_show_window(greeting, false);
    // Paints at once, without waiting for the message loop.
    os_update(greeting);
}

// The id is cleared as it is taken, so a new greeting can be shown afterwards.
void win_end_greeting() { os_destroy_window(std::exchange(greeting, window_id::none)); }

} // namespace zalvor
