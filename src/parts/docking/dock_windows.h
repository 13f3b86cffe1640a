// Windows that live either in a dock site or on the desktop, and that the user drags from one to the other. The layer
// knows nothing of what they show. A window stays the same one when it moves; only its parent changes.
//
//     ctl_dock_make_site(frame, {.client_child = text});
//     ctl_dock_register({.id = session_docks | 4, .flags = dock_flag::usual, .create = make_status_window});
//     ctl_dock_move(frame, session_docks | 4);
//
// The desktop does not tell of a drag by its title bar until that is over. So a floating window has none of the
// desktop's: its frame and caption are ours, as when it is docked.
#pragma once

#include "parts/docking/dock_memory.h"
#include "parts/splits/split_tree.h"
#include "platform/windows/menu.h"

#include <list>

namespace zalvor {

// clang-format off
namespace dock_flag { // the dock store has these numbers
enum : std::uint32_t {
    vertical = 0x1,                // the caption runs along a side; the site decides that
    dockable = 0x8,                // the user may drag it
    minimise_button = 0x10, maximise_button = 0x20, close_button = 0x40,
    far_caption = 0x80,            // at the bottom or the right
    caption_hidden = 0x200,        // while it is docked; it is dragged by its client area
    above_session = 0x400,         // when it floats, the session's frame owns it
    no_separator = 0x1000, no_above_session_item = 0x4000, no_menu = 0x10000, no_hide_item = 0x100000,
    goes_with_window = 0x8000,     // the record does
    docked = 0x20000,              // in a site
    no_caption = 0x40000,          // we draw nothing: the frame is all its own
    not_activated = 0x400000,
    unlisted = 0x800000,           // in the window menu

    buttons = minimise_button | maximise_button | close_button,
    usual = dockable | buttons,
    users_choice = dockable | caption_hidden | above_session,
};
} // namespace dock_flag
// clang-format on

struct ctl_dock_record {
    dock_id id = 0;
    std::uint32_t flags = 0;
    split_edge edge = split_edge::bottom;                 // where it is docked unless a place is given
    std::function<window_id(window_id site)> create = {}; // when it is to be placed and has no window; none: floating
    std::u32string title = {};
    window_id window = window_id::none;
    window_id client_child = window_id::none; // it is made to fill the client area
    menu bar = {};                            // its top-level window shows this while it has the focus
    bool comes_back = true;                   // with its site, when that gets the layout that it had last
    bool keeps_share = false;                 // of a site that is resized; else its size
    bool is_minimised = false;                // in its site, and not just dragged to its least size

    bool has(std::uint32_t flag) const { return flags & flag; }
    void set(std::uint32_t flag, bool on) { flags = on ? flags | flag : flags & ~flag; }
};
using dock_record = std::shared_ptr<ctl_dock_record>;

struct ctl_dock_placement { // on the screen
    split_edge edge = split_edge::unknown;
    rect place = {}; // of the whole window
    point cursor = {};
    rect pane = {}; // of the site, at whose edge it lies
    window_state state = window_state::normal;
};

// clang-format off
namespace dock_msg { // to the dockable window
struct drag_starting { bool refused = false; };
struct drag_cancelled {};
struct floating_size { std::optional<extent> is; }; // the one that it had last, if there is one; may be changed
// It is to get another parent. The receiver may change the placement, or do the deed itself.
struct changing_site { window_id site; ctl_dock_placement& to; bool refused = false, done = false; };
struct placed {};                                        // it has been docked or floated, or dragged to another place
struct size_limits { extent least, most; };              // of its client area in a site; 0: none
struct state_asked { window_state to; bool done = false; }; // outside a site
struct flags_chosen {};                                  // by the user, in its menu
struct bar_dragged {};                                   // by the user, in its site: it may have another size
// Ctrl+Tab would take the focus to the next docked window. The receiver may have a use of its own for the key, or has
// gone to the next of its texts.
struct cycling { bool backwards = false, refused = false, done = false; };
struct reached { bool refused = false; };                // Ctrl+Tab would give it the focus; else the one after it
} // namespace dock_msg
// clang-format on

inline window_id ctl_dock_session_frame = window_id::none;
inline void (*ctl_dock_windows_changed)() = nullptr; // one has come or gone

const std::list<dock_record>& ctl_dock_records(); // the newest first
dock_record ctl_dock_find(dock_id id);            // these three may give null
dock_record ctl_dock_find_by_title(std::u32string_view title);
dock_record ctl_dock_record_of(window_id window);
window_id ctl_docked_ancestor(window_id window); // the nearest with a record, or itself

// The record outlives its windows. If there is one of that id already, that one stays, and is the answer.
dock_record ctl_dock_register(ctl_dock_record record);
// Makes a window dockable that is there already. Its record goes with it.
dock_record ctl_dock_enable(window_id window, dock_id id, std::uint32_t flags);
void ctl_dock_detach(window_id window);  // it is an ordinary one again
void ctl_dock_remove_record(dock_id id); // and its window is an ordinary one again

void ctl_dock_set_flags(window_id window, std::uint32_t flags); // its frame and the site's layout follow
void ctl_dock_save_flags(window_id window);                     // in the dock store; not for objects

// These float it when no site is given. They answer its window; none: it was refused, or has gone.
enum class dock_insertion : bool { into_layout, left_to_caller }; // who gives it a place in the site
window_id ctl_dock_place(const dock_record& record, window_id site, ctl_dock_placement to,
                         dock_insertion how = dock_insertion::into_layout);
window_id ctl_dock_move(window_id site, dock_id id, std::optional<rect> on_screen = {}); // or to its usual place
window_id ctl_dock_restore(window_id site, dock_id id); // into the site only if it was docked last
// At an edge of the window with the other title, or else of the session's frame.
window_id ctl_dock_beside(std::u32string_view title, std::u32string_view other, split_edge edge, int size,
                          window_state state);

window_state ctl_dock_query_state(window_id window); // in its site, or else its own
void ctl_dock_min_max(window_id window, window_state to);
void ctl_dock_bring_forward(window_id window); // restored, with the focus

} // namespace zalvor
