/*
 * Answers two Session methods, one that closes a docked window and one that places a window beside
 * another, by reading titles, edge, size and state from the items of the call. Any other event is
 * left to the caller by returning false.
 */
#include "ide/frame/docking_methods.h"

#include "gui/classes/codes/session_codes.h"
#include "parts/docking/dock_windows.h"
#include "parts/scaling.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

enum item : word { title_item = 3, neighbour_item, edge_item, size_item, state_item };

std::u32string title_in(const method_call& call, item which) { return evt_message_text(call, which).value_or(U""); }

// The value 4 chooses left or right, and 8 the far side: 0 is top, 4 left, 8 bottom and 12, the
// default, right.
split_edge edge_in(const method_call& call) {
    enum : std::int32_t { upright = 4, far = 8 };
    const std::int32_t bits = evt_message_int(call, edge_item, upright | far);
    if (bits & upright) return bits & far ? split_edge::right : split_edge::left;
    return bits & far ? split_edge::bottom : split_edge::top;
}

window_state state_in(const method_call& call) {
    enum : std::int32_t { minimised = 0x80, maximised = 0x100 };
    // Minimised wins when both bits are set, as in 0x180.
    const std::int32_t bits = evt_message_int(call, state_item, 0);
    if (bits & minimised) return window_state::minimised;
    return bits & maximised ? window_state::maximised : window_state::normal;
}

} // namespace

bool sess_docking_method(method_call& call) {
    constexpr std::int32_t usual_size = 100;
    if (call.number == gui_event::close_session_item) {
        if (const dock_record record = ctl_dock_find_by_title(title_in(call, title_item)))
            os_send(record->window, msg::close_asked{}); // like the user: it asks about changed texts
        // Also when no window has that title: the call was one of ours, there was just nothing to
        // close.
        return true;
    }
    if (call.number != gui_event::dock_session_item) return false;
    const int size = win_dpi_scale_always(evt_message_int(call, size_item, usual_size));
    ctl_dock_beside(title_in(call, title_item), title_in(call, neighbour_item), edge_in(call), size, state_in(call));
    return true;
}

} // namespace zalvor
