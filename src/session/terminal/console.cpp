#include "session/terminal/console.h"

#include "memory/heap/memory1.h"
#include "platform/process.h"
#include "platform/terminal.h"
#include "runtime/clocks.h"
#include "runtime/settings/settings.h"
#include "session/interrupt.h"
#include "session/streams/standard_output.h"
#include "session/terminal/edit_line.h"
#include "session/terminal/line_view.h"

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <vector>

namespace zalvor {

namespace {

key_reader keys;
edit_line line;
line_view view;

void write(std::u32string_view text) {
    if (!text.empty()) io_write_terminal(text);
}

void show_line() { write(view.show(line.text(), line.cursor())); }

bool paused = false; // the line is on the screen, and threads run until the next key

struct unfinished_line {
    std::u32string typed;
    std::size_t cursor;
};
std::optional<unfinished_line> set_aside;

// The terminal is ours only while a line is typed.
struct raw_terminal {
    raw_terminal() {
        if (!paused) os_terminal_raw();
    }
    ~raw_terminal() {
        if (!paused) os_terminal_restore();
    }
};

// Lines typed earlier. What the user changes in one, or has begun below them, stays while he looks at the others.
class earlier_lines {
    std::vector<std::u32string> lines_;
    std::map<std::size_t, std::u32string> changed_;
    std::size_t place_ = 0;

  public:
    void add(std::u32string_view typed) {
        if (typed.find_first_not_of(U' ') != typed.npos && (lines_.empty() || lines_.back() != typed))
            lines_.emplace_back(typed);
    }
    void start() {
        changed_.clear();
        place_ = lines_.size();
    }
    void recall(int step) {
        const std::size_t to = place_ + std::size_t(step);
        if (to > lines_.size()) return; // also above the first, where the number wraps
        changed_[place_] = line.typed();
        place_ = to;
        const auto changed = changed_.find(to);
        line.type_again(changed == changed_.end() ? lines_[to] : changed->second);
    }
} earlier;

void start_line(const line_request& asked) {
    static unsigned interrupts = 0; // one that stopped a running line also stops the lines typed after it
    if (interrupts != rt_interrupts) keys.forget();
    interrupts = rt_interrupts;

    const terminal_size size = os_terminal_size();
    if (const auto before = asked.may_pause ? std::exchange(set_aside, {}) : std::nullopt)
        line.start(asked.prompt, before->typed, before->cursor);
    else
        line.start(asked.prompt, asked.offered, asked.cursor);
    earlier.start();
    write(view.start(asked.prompt, size.rows, size.columns));
    if (os_wait_readable(std::array{0}, 0) == 0) { // typed before the prompt came, and shown beside it
        write(view.start_again());
        keys.fetch_echoed();
    }
}

// A signal woke the reader. True when it was an interrupt; otherwise the window may look different now.
bool interrupted() {
    if (ws_interrupt_pending) return true;
    const terminal_size size = os_terminal_size();
    if (os_terminal_is_raw()) {
        write(view.resize(size.rows, size.columns));
    } else { // the process was stopped, and others have written
        os_terminal_raw();
        view.start({}, size.rows, size.columns);
    }
    return false;
}

line_status finish(line_status status) {
    write(view.leave(line.text()));
    return status;
}

line_status give_up() {
    keys.forget();
    return finish(line_status::again);
}

line_status edit(const line_request& asked) {
    const double seconds = asked.may_pause ? 0 : asked.seconds;
    const double end = rt_elapsed_ms() + seconds * 1000;
    for (;;) {
        if (!keys.more_waits()) show_line();
        const key_press pressed = keys.next(seconds < 0 ? seconds : std::max(0.0, end - rt_elapsed_ms()) / 1000);
        switch (pressed.what) {
        case terminal_key::enter: keys.fetch_typed_ahead(); return finish(line_status::line);
        case terminal_key::up: earlier.recall(-1); break;
        case terminal_key::down: earlier.recall(1); break;
        case terminal_key::clear_screen: write(U"\x1b[H" + view.start_again()); break;
        case terminal_key::late: return asked.may_pause ? line_status::paused : finish(line_status::late);
        case terminal_key::closed: return finish(line_status::none);
        case terminal_key::disturbed:
            if (!interrupted()) break;
            return give_up();
        case terminal_key::remove_or_end:
            if (line.typed().empty()) return finish(line_status::none);
            [[fallthrough]];
        default: line.press(pressed);
        }
    }
}

} // namespace

bool io_console_is_there() {
    static const bool there = [] {
        const auto terminal = cfg_get_setting("TERM", cfg_usual_sources | cfg::despite_script);
        return terminal && !terminal->empty() && *terminal != "dumb" && os_is_terminal(standard_input) &&
               os_is_terminal(standard_output);
    }();
    return there;
}

line_read io_console_read_line(const line_request& asked) {
    const line_status status = [&] {
        const raw_terminal raw;
        if (!std::exchange(paused, false))
            start_line(asked);
        else if (interrupted())
            return give_up();
        const line_status reached = edit(asked);
        paused = reached == line_status::paused;
        return reached;
    }();
    if (status == line_status::line) {
        if (!view.at_fresh_row()) write(U"\n");
        if (asked.remember) earlier.add(line.typed());
    }
    return {status, line.text()};
}

bool io_console_step_aside() {
    if (!std::exchange(paused, false)) return false;
    const std::u32string typed(line.typed());
    set_aside = {typed, line.cursor() - (line.text().size() - typed.size())};
    write(view.show({}, 0));
    os_terminal_restore();
    return true;
}

stream_answer io_console_read_byte(std::uint8_t& byte, double seconds) { return keys.next_byte(byte, seconds); }

} // namespace zalvor
