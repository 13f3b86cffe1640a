/*
 * Shows the value of the name under a resting mouse in a pop-up pane of its own. Mouse movement
 * arms a timer on the pane; when it fires, the pointer is turned into a place in the text, the
 * pane's source is asked for the value there, and a window with a copy of the lines is put beside
 * that place. One tip exists at a time, and `tip` records it. A message filter and a focus
 * observer, registered with the first tip, dismiss it when the user turns to something else.
 */
#include "ide/panes/value_tip_window.h"

#include "ide/panes/edited_pane.h"
#include "ide/panes/pane_fonts.h"
#include "parts/event_pump.h"
#include "platform/windows/input.h"
#include "platform/windows/pump.h"
#include "runtime/settings/session_options.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"
#include "session/colouring/colour_codes.h"
#include "session/colouring/source_colours.h"

namespace zalvor {

namespace {

// The window grows with its text up to this size; what goes beyond it is reached by scroll bars.
constexpr cell_count most_in_view{20, 80};

// While `window` is none there is no tip. The place of the name is kept so that the mouse can move
// along the name without losing the tip.
struct open_tip {
    window_id window = window_id::none, pane = window_id::none;
    int line = 0; // the name's, with its columns
    column_span name = {};
};
open_tip tip;
// Keeps a tip that was dismissed by a key from coming back under a mouse that hasn't moved.
point last_tried = {}; // where the mouse rested; on the screen

// Nothing when no scheme is set; the tip then has the colours that an edited source has by itself.
std::optional<colour_set> chosen_colours() {
    const std::string scheme = cfg_get_text("ValueTips\\ColorScheme");
    return scheme.empty() ? std::nullopt : ide_scheme_load(utf32_from_utf8(scheme));
}

// The value's text, which can be scrolled and nothing else.
class tip_source final : public edited_source, public text_watcher {
    edited_text shown;
    // Refers to the lines of `shown`, so it must be declared after it. It is mutable because
    // colour_line, which is const, asks it for codes.
    mutable source_colours code{shown.lines, source_kind::function};
    const std::optional<colour_set> own_colours = chosen_colours();
    const colour_code value_colour;
    const bool is_code;

  public:
    window_id pane = window_id::none;

    // The tip becomes a watcher last, so putting in the lines doesn't call its own handlers before
    // there is a pane.
    explicit tip_source(const value_tip& of)
        : edited_source(shown), value_colour(of.colour),
          is_code(of.is == name_class::function || of.is == name_class::op) {
        line_list lines;
        for (const std::u32string& line : of.lines) lines.push_back(std::make_unique<text_line>(line));
        ed_install_lines(shown, std::move(lines));
        shown.watchers = {this};
    }

    const colour_set& colours() const override { return own_colours ? *own_colours : edited_source::colours(); }
    caret_shape shape() const override { return caret_shape::none; }
    void key(key_code) override {}
    void paste(std::u32string_view) override {}
    void scrolled() override { win_invalidate_from_row(pane, 0); }

    // A function or operator is coloured as source, character by character from the first column
    // in view. Another value has one colour for the whole row, or no colours of its own where its
    // code is none.
    void colour_line(int line, text_range columns, coloured_line& row) const override {
        row.rest = plain();
        if (is_code)
            row.colours = sess_colour_map_line(code.codes(line), std::size_t(columns.from), row.text.size(), row.rest);
        else if (value_colour != colour_code::none)
            row.colours.assign(row.text.size(), sess_colour_class(value_colour));
    }
};

// The end of the name is exclusive: for columns 4 to 7 the mouse counts as over it at 4, 5 and 6.
// A negative column becomes a huge number in the cast and so fails the test against the end.
bool is_over_the_name(point on_screen) {
    const pane_source* const source = pane_source_of(tip.pane);
    if (!source || os_window_at(on_screen) != tip.pane) return false;
    const text_place at = pane_cell_at(tip.pane, os_from_screen(tip.pane, on_screen));
    return at.line == tip.line && std::size_t(at.column) >= tip.name.start && std::size_t(at.column) < tip.name.end;
}

// Sees all that the user does anywhere, and lets it pass.
bool follow_the_user(queued_message& taken) {
    // A key dismisses the tip wherever it goes, a press or the wheel only outside the tip's
    // window, so that its scrolling still works. A move is judged by where the pointer is now, not
    // by what the message says.
    if (tip.window == window_id::none) return false;
    const bool is_elsewhere = taken.to != tip.window;
    const bool moved = taken.as<msg::mouse_move>() || taken.as<msg::mouse_left>();
    const point pointer = os_pointer();
    if (taken.as<msg::key_down>() || (is_elsewhere && (taken.as<msg::mouse_down>() || taken.as<msg::mouse_wheel>())) ||
        (moved && os_window_at(pointer) != tip.window && !is_over_the_name(pointer)))
        sess_vtip_dismiss();
    return false;
}

void watch_the_user() {
    // The static is initialised once, so later tips don't register the filter and the observer
    // again. Both stay for good, and so must cope with there being no tip.
    static const bool watches = (evt_add_message_filter(follow_the_user),
                                 os_observe_focus([](window_id, window_id) { sess_vtip_dismiss(); }), true);
    (void)watches;
}

// The window serves the mouse only by its wheel and its scroll bars.
reply tip_procedure(message& m) {
    return m.is<msg::mouse_down>() || m.is<msg::mouse_up>() || m.is<msg::mouse_move>() ? 0 : m.pass();
}

void sess_vtip_show(window_id pane, text_place at, const value_tip& found) {
    const auto source = std::make_shared<tip_source>(found);
    // Starting at one column gives a value of empty lines a window with some width.
    cell_count size{int(found.lines.size()), 1};
    for (const std::u32string& line : found.lines) size.columns = std::max(size.columns, int(line.size()));
    // 30 lines, the longest of 100 characters, give a view of 20 by 80 and both bars; 5 such lines
    // give 5 by 80 and the horizontal bar alone.
    const cell_count view{std::min(size.rows, most_in_view.rows), std::min(size.columns, most_in_view.columns)};
    const window_id shown = pane_create({.parent = os_top_level(pane),
                                         .style = {.edge = border::line,
                                                   .horizontal_bar = size.columns > view.columns,
                                                   .vertical_bar = size.rows > view.rows,
                                                   .pop_up = true},
                                         .top_level = true},
                                        source);
    if (shown == window_id::none) return;
    source->pane = shown;
    // The tip is recorded before it is placed and shown, so that the filter and the observer
    // already know it when messages about it arrive.
    tip = {shown, pane, at.line, found.name};
    watch_the_user();
    os_push_procedure(shown, tip_procedure);
    os_place_window(shown, pane_place_beside(pane, at, pane_size_for(shown, view)));
    os_show_window(shown, false);
}

// False during a drag or while a key combination is being pressed.
bool user_rests() {
    return os_buttons_held() == 0 && !os_key_is_down(key::shift) && !os_key_is_down(key::control) &&
           !os_key_is_down(key::alt);
}

} // namespace

// The record is emptied before the window is destroyed. A focus change that this brings about
// calls here again, and then finds no window instead of the same one.
void sess_vtip_dismiss() { os_destroy_window(std::exchange(tip, {}).window); }

// No timer is set for a pane whose top-level window doesn't have the focus. The delay is set in
// milliseconds and the timer takes seconds: 500 becomes 0.5.
void sess_vtip_arm(window_id pane) {
    constexpr double milliseconds = 0.001;
    if (cfg_options.value_tips && os_top_level(pane) == os_top_level(os_focus()))
        os_set_timer(pane, value_tip_timer, cfg_options.value_tip_delay * milliseconds);
}

void sess_vtip_timer(window_id pane) {
    // Stopped at once, so that each arming leads to one try.
    os_kill_timer(pane, value_tip_timer);
    const point pointer = os_pointer();
    // The exchange must stay last: the place counts as tried only when the other tests have let it
    // through. A mouse that rested there with a button held can still get its tip later.
    if (tip.window != window_id::none || !user_rests() || os_window_at(pointer) != pane ||
        std::exchange(last_tried, pointer) == pointer)
        return;
    const text_place at = pane_cell_at(pane, os_from_screen(pane, pointer));
    pane_source& source = *pane_source_of(pane);
    // Above or below the text, or left of it in the margin, there is no name to ask about.
    if (at.line < 0 || at.line >= source.lines() || at.column < 0) return;
    if (const std::optional<value_tip> found = source.value_at(at)) sess_vtip_show(pane, at, *found);
}

} // namespace zalvor
