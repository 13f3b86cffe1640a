/*
 * Shows a picture of character cells in a window and gathers the keys and clicks that a read of
 * the form takes. show compares the new picture with the last one and invalidates what changed;
 * paint later draws from the kept copy. serve turns window messages into key codes, which press
 * queues and next_key hands out, oldest first. Whether a read is going on decides if clicks count
 * and if the caret shows. Pixels and cells are converted by cell_size throughout, so drawing,
 * caret and clicks agree.
 */
#include "gui/screens/cell_window.h"

#include "gui/events/event_queue.h"
#include "gui/events/going_on.h"
#include "gui/screens/cell_colours.h"
#include "platform/windows/drawing/canvas.h"
#include "platform/windows/input.h"
#include "platform/windows/window.h"
#include "session/interrupt.h"
#include "session/keys/key_queue.h"

namespace zalvor {

namespace {

// Made at the first call and then shared, so that measuring a cell and drawing in it use the same
// face.
const font& cell_font() {
    static const font face = os_make_font({.fixed = true});
    return face;
}

// Rounds left and top down, right and bottom up. With cells 8 pixels wide, pixels 10 to 17 give
// columns 1 to 3, the end not included.
rect cells_in(rect pixels, extent cell) { // those that it touches
    const auto up = [](int of, int by) { return (of + by - 1) / by; };
    return {pixels.left / cell.width, pixels.top / cell.height, up(pixels.right, cell.width),
            up(pixels.bottom, cell.height)};
}

key_code code_of_button(button which, bool released) {
    switch (which) {
    case button::left: return released ? keycmd::u1 : keycmd::d1;
    case button::middle: return released ? keycmd::u2 : keycmd::d2;
    case button::right: return released ? keycmd::u3 : keycmd::d3;
    default: return keycmd::unbound;
    }
}

} // namespace

// The width of one letter serves for all, as the face is fixed. The line gap belongs to the cell,
// so rows adjoin without a strip between them.
extent cell_window::cell_size() {
    const font_metrics& metrics = cell_font()->metrics();
    return {cell_font()->width(U"M"), metrics.height + metrics.line_gap};
}

void cell_window::paint(canvas& on, rect area) const {
    const extent cell = cell_size();
    const rect touched = cells_in(area, cell) & rect::of(shown_.size());
    // The area may reach beyond the last cell, where the loop below draws nothing, so it gets the
    // usual ground first.
    on.fill(area, scr_ground_colour(usual_colour));
    for (int y = touched.top; y < touched.bottom; ++y)
        for (int x = touched.left, end; x < touched.right; x = end) { // in runs of the same colours
            const video colours = shown_.at({x, y}).colours;
            std::u32string run;
            // Starts at x itself, whose colours match by definition, so a run has at least one
            // cell and the outer loop moves on.
            for (end = x; end < touched.right && shown_.at({end, y}).colours == colours; ++end)
                run += shown_.at({end, y}).character;
            const rect place{x * cell.width, y * cell.height, end * cell.width, (y + 1) * cell.height};
            on.fill(place, scr_ground_colour(scr_ground_number(colours)));
            on.cells(place.corner(), run, cell.width, {cell_font(), scr_text_colour(scr_text_number(colours))});
        }
}

void cell_window::place_caret() {
    constexpr int line = 2;
    const extent cell = cell_size();
    const rect whole = rect::at({caret_.at.x * cell.width, caret_.at.y * cell.height}, cell);
    // Outside a read the caret gets an empty rectangle, whatever its shape.
    const bool shows = reading_ && caret_.shape != screen_caret::none;
    const rect low{whole.left, whole.bottom - line, whole.right, whole.bottom};
    const rect shape = caret_.shape == screen_caret::block ? whole : low;
    os_set_caret(window(), shows ? shape : rect{});
}

// Cells are compared one by one only if both pictures have the same size; otherwise the whole
// window is invalidated. That is also what happens to a picture with cells after lose_picture,
// which leaves an empty one here.
void cell_window::show(const screen_picture& picture, const screen_caret& caret) {
    const window_id on = window();
    const extent cell = cell_size();
    if (shown_.size() != picture.size())
        os_invalidate(on);
    else
        for (int y = 0; y < picture.size().height; ++y)
            for (int x = 0; x < picture.size().width; ++x)
                if (picture.at({x, y}) != shown_.at({x, y}))
                    os_invalidate(on, rect::at({x * cell.width, y * cell.height}, cell));
    // Must follow the comparison, which needs the old picture, and precede any painting, since
    // paint reads only this copy.
    shown_ = picture;
    caret_ = caret;
    place_caret();
    if (!os_is_visible(on)) os_show_window(on, false);
}

// May be called again during a read: the focus is then left alone and just the caret is placed
// anew.
void cell_window::begin_read() {
    if (!std::exchange(reading_, true)) {
        const window_id own = window(), focus = os_focus();
        // If this window has the focus already, the window noted earlier stays the one that
        // step_aside returns to.
        if (focus != own) before_ = focus;
        os_set_focus(own);
    }
    place_caret();
}

void cell_window::step_aside() { os_set_focus(before_); }

std::optional<screen_key> cell_window::next_key() {
    if (keys_.empty()) return {};
    const screen_key first = keys_.front();
    keys_.pop_front();
    return first;
}

// Keys that no read took go to the prompt in the order they were typed. The queue is emptied
// before the first is passed on.
void cell_window::leave_keys_to_prompt() {
    for (const screen_key& key : std::exchange(keys_, {})) {
        const key_code code = key.code == keycmd::destructive_space ? key_code(U' ') : key.code;
        // The sign tells the two kinds apart: negative codes are commands, the others are
        // characters.
        code < 0 ? evt_push_input_key(code) : evt_push_char_key(char32_t(code));
    }
}

// The key is queued before the waiters wake, so that they find it.
void cell_window::press(screen_key key) {
    if (key.code == keycmd::unbound) return;
    keys_.push_back(key);
    evt_wake_waiters();
}

bool cell_window::press_button(point at, key_code code) {
    const extent cell = cell_size();
    const point place{at.x / cell.width, at.y / cell.height};
    // False lets serve pass the click on. With cells of 8 by 16 pixels, a click at 20, 40 falls in
    // column 2, row 2.
    if (!reading_ || !rect::of(size_).contains(place)) return false;
    os_set_focus(window());
    press({code, place});
    return true;
}

extent cell_window::cells_within(extent pixels) {
    const extent cell = cell_size();
    return {pixels.width / cell.width, pixels.height / cell.height};
}

// The new size is kept even when no read is going on; the key that ends one is queued just during
// a read.
bool cell_window::fit(extent cells) {
    if (std::exchange(size_, cells) == cells) return false;
    if (reading_) press({keycmd::strong_interrupt}); // which ends it whatever its exit keys are
    return true;
}

void cell_window::leave_read() {
    if (reading_) press({keycmd::exit});
}

reply cell_window::serve(message& m) {
    return m.handle([&](msg::paint& wanted) { paint(wanted.on, wanted.area.bounds()); },
                    [&](msg::key_down& key) -> reply {
                        // Keys typed ahead are kept if another read may come; otherwise they are
                        // left to the default handling.
                        if (!reading_ && !evt_next_read_may_come) return m.pass();
                        // Control characters and texts of several characters count as 0 here, so
                        // that the code comes from the key itself.
                        const char32_t typed = key.text.size() == 1 && key.text[0] >= U' ' ? key.text[0] : 0;
                        const key_code code = scr_code_of_key({key.code, key.shift, typed});
                        const bool interrupts = code == keycmd::copy || code == keycmd::strong_interrupt;
                        // An interrupt between reads also drops what was typed ahead, lest the
                        // next read start with it.
                        if (interrupts && !reading_) keys_.clear();
                        if (interrupts)
                            rt_interrupt(); // as on a terminal: there is nothing to copy
                        else if (code != keycmd::unbound)
                            press({code});
                        else
                            for (const char32_t c : key.text)
                                press({key_code(c)}); // that an input method has put together
                        return 0;
                    },
                    [&](msg::mouse_down& press) -> reply {
                        return press_button(press.at, code_of_button(press.which, false)) ? 0 : m.pass();
                    },
                    [&](msg::mouse_up& release) -> reply {
                        return press_button(release.at, code_of_button(release.which, true)) ? 0 : m.pass();
                    },
                    [&](msg::close_asked&) { leave_read(); });
}

} // namespace zalvor
