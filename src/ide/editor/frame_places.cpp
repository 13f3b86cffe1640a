/*
 * Works out where frames of edited and traced texts go, and keeps what the user made of them. A
 * docked size is a share of the room in thousandths, read from the settings or taken from the
 * log's needs. A frame that stands alone gets a place from the window it was opened from, the kept
 * place or the options, in that order, and is then fitted to the screen. Each role has one row of
 * settings and options, which the reading and the remembering functions share.
 */
#include "ide/editor/frame_places.h"

#include "ide/panes/pane_fonts.h"
#include "parts/kept_places.h"
#include "parts/monitor_fit.h"
#include "platform/windows/look.h"
#include "platform/windows/screen.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/session_options.h"
#include "runtime/settings/settings.h"

#include <algorithm>
#include <cstdlib>

namespace zalvor {

namespace {

struct places_row {
    const char *docked_share, *alone; // settings
    int usual_share;                  // in thousandths
    std::int32_t session_options::*first_x, session_options::*first_y, session_options::*offset_x,
        session_options::*offset_y; // in characters
};
using o = session_options;
// The order matters: row_of takes the second row for a trace and the first for any other role.
constexpr places_row rows[] = {
    {"Editor\\DockedShare", "EditWindow", 550, &o::edit_first_x, &o::edit_first_y, &o::edit_offset_x,
     &o::edit_offset_y},
    {"Debugger\\DockedShare", "TraceWindow", 400, &o::trace_first_x, &o::trace_first_y, &o::trace_offset_x,
     &o::trace_offset_y},
};
constexpr int whole = 1000, least_share = 100, most_share = 800;

const places_row& row_of(window_role role) { return rows[role == window_role::trace]; }

int docked_share(window_role role) {
    const places_row& row = row_of(role);
    return std::clamp(cfg_get_int(row.docked_share, row.usual_share), least_share, most_share);
}

point in_pixels(std::int32_t columns, std::int32_t lines) {
    const extent cell = swin_fonts().cell;
    return {columns * cell.width, lines * cell.height};
}

} // namespace

int ed_docked_size(window_role role, int room, int log_needs) {
    const int usual = room * docked_share(role) / whole;
    // A stored share, even one equal to the usual, ends the consideration for the log.
    const bool is_users_choice = cfg_get_setting(row_of(role).docked_share).has_value();
    constexpr int most_for_log = 550; // thousandths: on a screen that is 1280 wide it needs a little more than half
    // For an editor in a room of 1000 the usual size is 550. A log that needs 500 leaves it 500;
    // one that needs 600 is over the limit, and the editor gets its 550.
    return is_users_choice || log_needs * whole > most_for_log * room ? usual : std::min(usual, room - log_needs);
}

void ed_remember_docked_size(window_role role, int size, int room, int log_needs) {
    constexpr int by_user = 20; // thousandths: less is what frames and bars take
    // Compared with the size that would be given now, so that a size the user never touched is not
    // stored as a choice. In a room of 1000 a difference of up to 20 is ignored. A room of 0 must
    // not reach the division below.
    if (room <= 0 || std::abs(size - ed_docked_size(role, room, log_needs)) * whole <= by_user * room) return;
    cfg_set_int(row_of(role).docked_share, std::clamp(size * whole / room, least_share, most_share));
}

// A kept place replaces the size too; `size` counts only where the corner comes from the options
// or from the other window.
rect ed_place_alone(window_role role, window_id opened_from, extent size) {
    const places_row& row = row_of(role);
    const session_options& options = cfg_options;
    rect place = rect::at(in_pixels(options.*row.first_x, options.*row.first_y), size);
    if (opened_from != window_id::none && os_state(opened_from) == window_state::normal)
        place = rect::at(os_normal_rect(opened_from).corner() + in_pixels(options.*row.offset_x, options.*row.offset_y),
                         size);
    else if (options.vurevav_save_position) // the option "Remember where windows were"
        place = win_kept_place(row.alone).value_or(place);
    rect area = os_screen_nearest(place.corner()).work_area;
    area.top += os_metric(metric::caption_height); // above the window, so that it can be moved
    const extent fitting{std::min(place.width(), area.width()), std::min(place.height(), area.height())};
    place = win_fit_rect_to_monitor(place.corner(), rect::at(place.corner(), fitting));
    // Moves only downwards: with the limit at 23 and the top at 5 the frame goes down by 18.
    return place.moved({0, std::max(0, area.top - place.top)});
}

void ed_remember_alone(window_role role, window_id frame) {
    if (!cfg_options.vurevav_save_position || os_state(frame) == window_state::minimised) return;
    win_keep_place(os_normal_rect(frame), row_of(role).alone);
}

} // namespace zalvor
