/*
 * Two hooks, set once by ctl_dock_watch_focus, do the work here. The one for the focus repaints
 * the frames of docked windows that gain or lose it, then chooses which menu bar their top-level
 * window shows. The one for keys offers each press to a running drag first, then looks for Alt+=
 * and Ctrl+Tab inside a docked window.
 */
#include "parts/docking/dock_focus.h"

#include "parts/docking/dock_drag.h"
#include "parts/docking/dock_menus.h"
#include "parts/docking/dock_site.h"
#include "parts/event_pump.h"
#include "parts/splits/split_layout.h"
#include "platform/windows/drawing/canvas.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"

#include <utility>

namespace zalvor {

namespace {

window_id next_above(window_id docked) { return ctl_docked_ancestor(os_parent(docked)); }

// Walks outwards from the focus, so the innermost docked window with a bar wins.
dock_record lender_around(window_id focus) {
    for (window_id at = ctl_docked_ancestor(focus); at != window_id::none; at = next_above(at))
        if (ctl_dock_record_of(at)->bar) return ctl_dock_record_of(at);
    return nullptr;
}

void repaint_captions_around(window_id inner, window_id unless_around) {
    // A docked window around both the old and the new focus looks the same as before and is
    // skipped.
    for (window_id at = ctl_docked_ancestor(inner); at != window_id::none; at = next_above(at))
        if (!os_contains(at, unless_around)) os_invalidate_frame(at);
}

struct frame_menus {
    menu own, lent; // the bars that the window has when no docked one lends its own, and that is lent now
};

// A move that another overtakes is not told, so we keep our own note of where the focus was.
void ctl_dock_notify_focus_change(window_id, window_id gaining) {
    static window_id last = window_id::none;
    const window_id losing = std::exchange(last, gaining);
    repaint_captions_around(losing, gaining);
    repaint_captions_around(gaining, losing);
    if (gaining == window_id::none) return;
    const window_id frame = os_top_level(gaining);
    const menu shown = os_menu_bar(frame);
    frame_menus& menus = os_data<frame_menus>(frame);
    // A bar that we did not lend must be the window's own, so it is noted. Say A is shown and the
    // focus enters a window with bar B: A becomes `own`, B is lent and shown. When the focus
    // leaves again, B equals `lent`, so `own` is still A and A comes back.
    if (shown != menus.lent) menus.own = shown;
    if (const ctl_dock_site* const site = ctl_dock_site_of(frame); site && site->bar) menus.own = site->bar;
    const dock_record lender = lender_around(gaining);
    menus.lent = lender ? lender->bar : nullptr;
    const menu bar = lender ? menus.lent : menus.own;
    if (bar && bar != shown) os_set_menu_bar(frame, bar);
}

window_id next_that_wants_focus(window_id docked, bool backwards) {
    // Ends when the round is back at its start, so it stops even if all the others refuse.
    for (window_id next = split_next_pane(docked, backwards); next != window_id::none && next != docked;
         next = split_next_pane(next, backwards)) {
        dock_msg::reached asked;
        os_send(next, asked);
        if (!asked.refused) return next;
    }
    return window_id::none;
}

bool cycle(window_id docked, bool backwards) {
    dock_msg::cycling asked{backwards};
    os_send(docked, asked);
    // The window may have moved the focus itself, or refuse; after a mere refusal the key goes on
    // its way.
    if (asked.done || asked.refused) return asked.done;
    const window_id next = next_that_wants_focus(docked, backwards);
    if (next != window_id::none) os_set_focus(next);
    return next != window_id::none;
}

bool ctl_dock_key_hook(queued_message& taken) {
    const auto* const press = taken.as<msg::key_down>();
    if (!press) return false;
    if (ctl_dock_drag_takes_key(*press)) return true;
    const window_id docked = ctl_docked_ancestor(taken.to);
    if (docked == window_id::none) return false;
    if (press->code == key::equals && press->shift == shift_state{.alt = true})
        return ctl_dock_show_menu(docked, os_to_screen(docked, {}));
    // Shift turns the direction round. Repeats are left alone, so a held key moves the focus once.
    return press->code == key::tab && press->shift.control && !press->repeated && cycle(docked, press->shift.shift);
}

} // namespace

void ctl_dock_watch_focus() {
    if (static bool watches = false; std::exchange(watches, true)) return;
    os_observe_focus(ctl_dock_notify_focus_change);
    evt_add_message_filter(ctl_dock_key_hook);
}

window_id ctl_dock_menu_lender(window_id top_level) {
    const dock_record lender = lender_around(os_last_focus(top_level));
    // The focus alone is not enough: menu messages may go to the lender only while its bar is the
    // one on show.
    return lender && lender->bar == os_menu_bar(top_level) ? lender->window : window_id::none;
}

} // namespace zalvor
