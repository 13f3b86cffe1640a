/*
 * Keeps one list of completions for all panes and moves it through its life: typing starts a
 * timer, the update asks the pane's source for an offer and shows it, and keys or the mouse choose
 * from it. All state is in `list`, which is reset as a whole when the list closes. An open list
 * has at least one candidate, because an empty offer closes it. Typing only marks the list as
 * late, so actions that choose from it call catch_up first, which may replace the offer or close
 * the list.
 */
#include "ide/panes/completion_list.h"

#include "ide/panes/pane_fonts.h"
#include "platform/windows/look.h"
#include "platform/windows/pump.h"
#include "runtime/settings/session_options.h"
#include "runtime/text/utf.h"
#include "session/completion/auto_complete.h"

namespace zalvor {

namespace {

// The default values mean that no list is open. An open one belongs to a single pane, and `chosen`
// and `first` are indexes into the candidates of its offer.
struct open_list {
    window_id window = window_id::none, pane = window_id::none;
    layer_id watches_frame = layer_id::none;
    completion_offer offer;
    int chosen = 0, first = 0;
    bool is_late = false;   // something has been typed since
    bool is_wanted = false; // the user has asked for it, or looked through it

    int count() const { return int(offer.found.candidates.size()); }
    // Needs at least one candidate, as std::clamp must not get an upper limit below the lower one.
    int rows() const { return std::clamp(cfg_options.complete_rows, 1, count()); }
};
open_list list;

constexpr int margin = 4;

// Keeps `first` between 0 and count less rows, so that the rows shown always have a candidate;
// paint indexes without a check because of this.
void scroll_to(int first) {
    list.first = std::clamp(first, 0, list.count() - list.rows());
    os_scroll_bar(list.window, direction::vertical)->set_position(list.first);
    os_invalidate(list.window);
}

// Scrolls no further than is needed to show the choice. With 5 rows, `first` at 0 and index 7,
// `first` is held within 3 to 7 and becomes 3. Indexes beyond either end stop at that end.
void choose(int index) {
    list.chosen = std::clamp(index, 0, list.count() - 1);
    scroll_to(std::clamp(list.first, list.chosen - list.rows() + 1, list.chosen));
}

// The characters go in as keys, one by one, so the source handles them like typing.
void type(window_id pane, const std::u32string& text) {
    pane_source* const source = pane_source_of(pane);
    if (!source) return;
    for (const char32_t c : text) source->key(key_code(c));
}

bool is_open_for(window_id pane) { return list.pane == pane && list.window != window_id::none; }

// Whoever types fast means the offer for all that was typed. False: there is none.
bool catch_up() {
    // Copied because the update may close the list, which resets list.pane. The comparison below
    // then fails, and the caller leaves the key to others.
    const window_id pane = list.pane;
    if (list.is_late) sess_acpop_update(pane);
    return list.is_wanted = is_open_for(pane);
}

// After a late update the move starts from the new offer's preselected name, not from the old
// choice.
bool move_by(int rows) {
    if (!catch_up()) return false;
    choose(list.chosen + rows);
    return true;
}

// The pane and the text to insert are taken before the list closes, since closing empties the
// offer that both calls would need. The list is gone by the time the text is typed.
bool sess_acpop_accept() {
    if (!catch_up()) return false;
    const window_id pane = list.pane;
    const std::u32string rest = sess_ac_insert(list.offer, std::size_t(list.chosen));
    sess_acpop_close();
    type(pane, rest);
    return true;
}

// Unlike accepting, this keeps the list and asks for a new offer, because what has been typed may
// narrow the names.
bool sess_acpop_complete_common() {
    if (!catch_up()) return false;
    type(list.pane, sess_ac_common_part(list.offer, std::size_t(list.chosen)));
    sess_acpop_refresh(list.pane);
    return true;
}

void paint(canvas& on) {
    const int height = swin_fonts().cell.height, width = os_client_rect(list.window).width();
    for (int row = 0; row < list.rows(); ++row) {
        const int index = list.first + row;
        const bool is_chosen = index == list.chosen;
        const rect place{0, row * height, width, (row + 1) * height};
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
                        // Catching up may change the names under the mouse, so the row is worked
                        // out from the list as it is afterwards. At a cell height of 16, a press
                        // at y 35 is row 2 below `first`.
                        if (!catch_up()) return;
                        choose(list.first + press.at.y / swin_fonts().cell.height);
                        sess_acpop_accept();
                    },
                    [](msg::mouse_wheel& wheel) { move_by(-wheel.turned / msg::mouse_wheel::notch); },
                    [](msg::scrolled& it) { list.is_wanted = true, scroll_to(it.proposed); },
                    [](msg::destroying&) { sess_acpop_close(); }); // also when the desktop has closed it
}

// The list would stay behind, or above other programs.
reply sess_acpop_frame_proc(message& m) {
    // The frame handles the message before the list closes, because closing drops this procedure
    // from the frame.
    const reply answer = m.pass();
    if (m.is<msg::moved>() || m.is<msg::sized>() || m.is<msg::activated>()) sess_acpop_close();
    return answer;
}

window_id make_window(window_id pane) {
    return os_create_window({.kind = window_kind::plain,
                             .parent = os_top_level(pane),
                             .style = {.edge = border::line, .vertical_bar = true, .pop_up = true},
                             .top_level = true},
                            sess_acpop_wndproc);
}

// Needs a pane that has a source, which holds because an offer with candidates came from it.
void sess_acpop_size_list() {
    int longest = 6; // characters at least
    for (const completion_candidate& one : list.offer.found.candidates)
        longest = std::max(longest, int(one.text.size()));
    window_style style = os_style(list.window);
    style.vertical_bar = list.count() > list.rows();
    // The style comes before the frame is measured, so that the widths belong to the style in
    // force.
    os_set_style(list.window, style);
    // Positions are values of `first`: 12 names in 5 rows give 0 to 7, the same limits as in
    // scroll_to.
    os_scroll_bar(list.window, direction::vertical)
        ->set_range({.least = 0, .most = list.count() - list.rows(), .page = list.rows(), .step = 1});
    const extent cell = swin_fonts().cell;
    const margins frame = os_frame_widths(list.window);
    // With a longest name of 20 characters, a limit of 30 and cells 8 wide, this is 160 and 8 for
    // the margins, plus the frame.
    const extent size{std::min(longest, cfg_options.complete_cols) * cell.width + 2 * margin + frame.left + frame.right,
                      list.rows() * cell.height + frame.top + frame.bottom};
    os_place_window(list.window, pane_place_beside(list.pane, pane_source_of(list.pane)->cursor(), size));
}

// As the option pages keep a key.
bool is_set_to(const msg::key_down& press, std::int32_t setting) {
    constexpr int key_bits = 8;
    return setting != 0 && key(setting & 0xFF) == press.code && shift_state::of(setting >> key_bits) == press.shift;
}
// The usual key counts only while both settings are 0; setting either one replaces it.
bool is_one_of(const msg::key_down& press, std::int32_t first, std::int32_t second, key usual) {
    if (first == 0 && second == 0) return press.code == usual && press.shift == shift_state{};
    return is_set_to(press, first) || is_set_to(press, second);
}

} // namespace

void sess_acpop_close() {
    // The state is emptied before the window is destroyed. Destroying it sends a message that
    // calls this function again, and that call must not find the same window still in `list`.
    const open_list closed = std::exchange(list, {});
    os_drop_procedure(os_top_level(closed.pane), closed.watches_frame);
    os_destroy_window(closed.window);
}

// A list that is open here stays and is marked late, so that it doesn't flicker with each
// character; one that belongs to another pane closes.
void sess_acpop_refresh(window_id pane) {
    constexpr double milliseconds = 0.001;
    constexpr int shortest = 10; // enough for the keys to arrive in the text
    const bool is_open = is_open_for(pane);
    if (!is_open) sess_acpop_close();
    list.is_late = is_open;
    // An open list follows after 10 ms. A closed one waits for the user's delay, so 300 gives a
    // timer of 0.3 seconds, and less than 10 is raised to 10.
    const int pause = is_open ? shortest : std::max(shortest, cfg_options.keyboard_delay);
    if (cfg_options.complete) os_set_timer(pane, completion_timer, pause * milliseconds);
}

void sess_acpop_update(window_id pane, std::uint32_t how) {
    // Stopped whoever calls, so that a pending timer doesn't repeat the work after a key has asked
    // for it.
    os_kill_timer(pane, completion_timer);
    pane_source* const source = pane_source_of(pane);
    completion_offer offer = source ? source->complete(how) : completion_offer{};
    if (list.pane != pane || offer.found.candidates.empty()) sess_acpop_close();
    if (offer.found.candidates.empty()) return;
    list.pane = pane;
    list.offer = std::move(offer);
    list.chosen = list.first = 0;
    list.is_late = false;
    // Once wanted, the list stays so through later updates by the timer, until it closes.
    list.is_wanted |= how != 0;
    if (list.window == window_id::none) {
        list.window = make_window(pane);
        list.watches_frame = os_push_procedure(os_top_level(pane), sess_acpop_frame_proc);
    }
    // The scroll bar needs its new range before choose sets a position in it.
    sess_acpop_size_list();
    choose(int(list.offer.preselected));
    os_show_window(list.window, false);
}

// True means that the key is used up. The two keys that ask for names work without an open list;
// the others need one, and if catching up finds no names left they go on to the pane.
bool sess_acpop_takes_key(window_id pane, const msg::key_down& press) {
    const bool evaluates = is_set_to(press, cfg_options.evaluate_key);
    if (evaluates) {
        sess_acpop_update(pane, completing::by_key | completing::evaluation);
        return true;
    }
    if (press.code == key::space && press.shift == shift_state{.control = true}) {
        sess_acpop_update(pane, completing::by_key);
        return true;
    }
    if (!is_open_for(pane)) return false;
    if (is_set_to(press, cfg_options.common_key)) return sess_acpop_complete_common();
    if (is_one_of(press, cfg_options.complete_key1, cfg_options.complete_key2, key::tab)) return sess_acpop_accept();
    if (is_one_of(press, cfg_options.cancel_key1, cfg_options.cancel_key2, key::escape)) {
        // Escape closes a list that came up unasked but still goes on to the pane. Any other
        // cancel key, or Escape on a wanted list, does nothing more than close it.
        const bool closes_it_alone = list.is_wanted || press.code != key::escape;
        sess_acpop_close();
        return closes_it_alone;
    }
    if (!(press.shift == shift_state{})) return false;
    switch (press.code) {
    case key::up: return move_by(-1);
    case key::down: return move_by(1);
    case key::page_up: return move_by(-list.rows());
    case key::page_down: return move_by(list.rows());
    default: return false;
    }
}

} // namespace zalvor
