// A window whose children are laid out by a split_tree: it keeps them and the bars between them in place. Any plain
// window can be such a container; Splitter objects and dock sites both build on this.
//
// Whatever lays out sends messages, after which any window may have gone. For a window that is no container, no bar or
// no pane these do nothing.
#pragma once

#include "parts/splits/split_tree.h"
#include "platform/windows/input.h"

namespace zalvor {

enum class split_move { ended, dragging, pushed };

// clang-format off
namespace split_msg { // to the container
struct free_area { rect is; };                                       // comes with the client area: take off tool bars
struct placing_pane { window_id pane; rect to; bool done = false; }; // else the window is simply put there
struct bar_pressed { int id; };                                      // a non-zero answer prevents the drag
struct bar_moved { int id; rect to; split_move how; };
struct bar_cursor { int id; cursor is; };

struct pane_changed {}; // to a pane: it has another bar beside it, or that has met or left a limit
} // namespace split_msg
// clang-format on

void split_install(window_id container);
bool split_has_layout(window_id container); // there is a bar
void split_layout(window_id container);     // again, since its free area has changed
rect split_layout_rect(window_id container);
const split_tree& split_tree_of(window_id container); // until the next change
void split_replace_tree(window_id container, split_tree by);

struct split_description {
    static constexpr window_id what_is_there{UINT32_MAX}; // as first or second: the pane that is divided

    split_bar bar;
    int position; // where the bar begins
    point in;     // the pane that is divided; outside all, the nearest
    window_id first = window_id::none, second = window_id::none;
};
window_id split_insert(window_id container, const split_description& wanted); // the bar

// Bars.
window_id split_find_bar(window_id container, int id);
split_bar split_bar_of(window_id bar);
void split_change_bar(window_id bar, const split_bar& to);              // it keeps its direction and anchor
void split_set_panes(window_id bar, window_id first, window_id second); // a side that is divided further stays
void split_set_position(window_id bar, int position);                   // pushes others; tells nobody
void split_move_bar(window_id bar, int position, split_move how);       // as the user does
void split_remove_bar(window_id bar);

// Panes.
bool split_holds(window_id pane);
// Its neighbour gets the room. The pane may have gone to another parent before.
void split_remove_pane(window_id container, window_id pane);
void split_limit_pane(window_id pane, int least, int most = split_pane::unlimited);
void split_hide_pane(window_id pane, bool hidden); // in the layout only; it keeps its place there
void split_size_pane(window_id pane, extent to);   // as far as the bar beside it can give that
window_id split_next_pane(window_id pane, bool backwards);

struct split_pane_state {
    window_state state = window_state::normal; // minimised, maximised: the bar beside it is at that limit
    split_edge side = split_edge::none;        // of the area that it shares with its neighbour
};
split_pane_state split_state_of(window_id pane);
void split_pin_bar(window_id pane, window_state to); // moves that bar to the limit; normal: back to where it was

struct split_hit {
    split_edge edge = split_edge::none;
    bool is_target = false; // a window may be docked at this edge
    rect pane = {};         // on the screen
};
split_hit split_dock_hit_test(window_id container, window_id dragged, point on_screen); // as if that one had left

} // namespace zalvor
