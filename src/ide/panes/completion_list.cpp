#include "ide/panes/completion_list.h"

#include "ide/panes/pane_fonts.h"
#include "platform/windows/look.h"
#include "platform/windows/pump.h"
#include "platform/windows/screen.h"
#include "runtime/settings/session_options.h"
#include "runtime/text/utf.h"
#include "session/completion/auto_complete.h"

namespace zalvor {

namespace {

struct open_list {
    window_id window = window_id::none, pane = window_id::none;
    completion_offer offer;
    int chosen = 0, first = 0;

    int count() const { return int(offer.found.candidates.size()); }
    int rows() const { return std::clamp(cfg_options.complete_rows, 1, count()); }
};
open_list list;

constexpr int margin = 4;

void choose(int index) {
    list.chosen = std::clamp(index, 0, list.count() - 1);
    list.first = std::clamp(list.first, list.chosen - list.rows() + 1, list.chosen);
    os_invalidate(list.window);
}

void sess_acpop_accept() {
    pane_source* const source = pane_source_of(list.pane);
    const std::u32string typed = sess_ac_insert(list.offer, std::size_t(list.chosen));
    sess_acpop_close();
    if (!source) return;
    for (const char32_t c : typed) source->key(key_code(c));
}

void paint(canvas& on) {
    const int height = swin_fonts().cell.height;
    const extent size = os_client_rect(list.window).size();
    for (int row = 0; row < list.rows(); ++row) {
        const int index = list.first + row;
        const bool is_chosen = index == list.chosen;
        const rect place{0, row * height, size.width, (row + 1) * height};
        on.fill(place, os_system_colour(is_chosen ? system_colour::highlight : system_colour::tip));
        on.cells({margin, place.top}, utf32_from_utf16(list.offer.found.candidates[std::size_t(index)].text),
                 swin_fonts().cell.width,
                 {swin_fonts().regular,
                  os_system_colour(is_chosen ? system_colour::highlight_text : system_colour::tip_text)});
    }
}

reply sess_acpop_wndproc(message& m) {
    return m.handle([](msg::paint& it) { paint(it.on); },
                    [](msg::mouse_down& press) {
                        choose(list.first + press.at.y / swin_fonts().cell.height);
                        sess_acpop_accept();
                    },
                    [](msg::mouse_wheel& wheel) { choose(list.chosen - wheel.turned / msg::mouse_wheel::notch); });
}

// Below the cursor's line, or above it where the screen ends.
rect place_for(window_id pane, text_place cursor) {
    int longest = 6; // characters at least
    for (const completion_candidate& one : list.offer.found.candidates)
        longest = std::max(longest, int(one.text.size()));
    const extent cell = swin_fonts().cell;
    const extent size{std::min(longest, cfg_options.complete_cols) * cell.width + 2 * margin,
                      list.rows() * cell.height};
    const rect at = pane_cell_rect(pane, cursor);
    const point below = os_to_screen(pane, {at.left, at.bottom});
    const rect screen = os_screen_nearest(below).work_area;
    const int y = below.y + size.height > screen.bottom ? below.y - at.height() - size.height : below.y;
    return rect::at({std::clamp(below.x, screen.left, std::max(screen.left, screen.right - size.width)), y}, size);
}

} // namespace

void sess_acpop_close() { os_destroy_window(std::exchange(list, {}).window); }

void sess_acpop_refresh(window_id pane) {
    constexpr double pause = 0.15;
    sess_acpop_close();
    if (cfg_options.complete) os_set_timer(pane, completion_timer, pause);
}

void sess_acpop_update(window_id pane) {
    os_kill_timer(pane, completion_timer);
    sess_acpop_close();
    pane_source* const source = pane_source_of(pane);
    if (!source) return;
    completion_offer offer = source->complete();
    if (offer.found.candidates.empty()) return;
    list = {.pane = pane, .offer = std::move(offer)};
    list.window = os_create_window({.kind = window_kind::plain,
                                    .parent = os_top_level(pane),
                                    .place = place_for(pane, source->cursor()),
                                    .style = {.edge = border::line, .pop_up = true},
                                    .top_level = true},
                                   sess_acpop_wndproc);
    choose(int(list.offer.preselected));
    os_show_window(list.window, false);
}

bool sess_acpop_takes_key(window_id pane, const msg::key_down& press) {
    const shift_state none{};
    if (press.code == key::space && press.shift == shift_state{.control = true}) return sess_acpop_update(pane), true;
    if (list.pane != pane || list.window == window_id::none || !(press.shift == none)) return false;
    switch (press.code) {
    case key::up: choose(list.chosen - 1); return true;
    case key::down: choose(list.chosen + 1); return true;
    case key::page_up: choose(list.chosen - list.rows()); return true;
    case key::page_down: choose(list.chosen + list.rows()); return true;
    case key::tab: sess_acpop_accept(); return true;
    case key::escape: sess_acpop_close(); return true;
    default: sess_acpop_close(); return false;
    }
}

} // namespace zalvor
