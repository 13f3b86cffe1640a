// Windows in which others may be docked. Most lay them out as panes of a split layout.
#pragma once

#include "parts/docking/dock_windows.h"

namespace zalvor {

struct ctl_dock_site {
    dock_id id = session_docks;               // its key in the dock store
    dock_id accepted = UINT32_MAX;            // a window may come if its id has no other bits
    window_id client_child = window_id::none; // it gets what the docked windows leave
    menu bar = {};                            // shown while no docked window lends its own
    bool places_them_itself = false;
};

// clang-format off
namespace dock_msg { // to the site, which may change the answer that the first two bring
struct accepting { window_id window; bool accepted; };
struct drop_position { window_id window; ctl_dock_placement& drop; bool is_target; };
struct inserting { window_id window; const ctl_dock_placement& at; }; // to one that places them itself
} // namespace dock_msg
// clang-format on

// A site that is no GUI object gets back the layout that it had last, with the windows that can be made again.
void ctl_dock_make_site(window_id window, ctl_dock_site as);
ctl_dock_site* ctl_dock_site_of(window_id window); // null: it is none
void win_dock_save_layout(window_id site);         // into the dock store; that happens too when it is destroyed
void win_dock_restore_layout(window_id site);      // also with windows that have been registered since

// For a window that is being dragged. The second finds out where it would go if it were dropped at drop.cursor, and
// fills in drop's edge, pane and place; false: it can't be dropped there.
bool ctl_dock_site_accepts(window_id site, window_id window);
bool ctl_dock_drop_position(window_id site, window_id window, ctl_dock_placement& drop);

rect ctl_dock_strip(rect pane, split_edge edge, int thickness); // the part of the pane along that edge
// For a window that brings no size: along that edge of the pane, which is given on the screen. Without a pane: as for a
// newcomer, see below, or along the edge of the whole site if it has no client child.
ctl_dock_placement ctl_dock_usual_place(window_id site, split_edge edge, std::optional<rect> pane = {});
// For a window that comes by itself. It takes its room from that pane, or from the client child; but this one keeps a
// third of the site, so if little is left there, the greatest other pane has to give.
ctl_dock_placement ctl_dock_newcomers_place(window_id site, split_edge edge, int wanted,
                                            window_id beside = window_id::none);
int ctl_dock_spare(window_id site, split_edge edge, window_id pane);          // what a newcomer may take of it
void ctl_dock_insert_in_site(window_id window, const ctl_dock_placement& at); // in its parent's layout

} // namespace zalvor
