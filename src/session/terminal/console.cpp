#include "session/terminal/console.h"

#include "codes/err.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "platform/process.h"
#include "platform/terminal.h"
#include "runtime/clocks.h"
#include "runtime/settings/settings.h"
#include "session/commands/command.h"
#include "session/interrupt.h"
#include "session/io.h"
#include "session/keys/function_keys.h"
#include "session/streams/standard_output.h"
#include "session/terminal/edit_line.h"
#include "session/terminal/keys.h"
#include "session/terminal/line_completion.h"
#include "session/terminal/line_view.h"
#include "session/text/input_history.h"

#include <algorithm>
#include <array>
#include <optional>
#include <vector>

namespace zalvor {

namespace {

key_reader& keys = io_terminal_keys();
edit_line line;
line_view view;

void write(std::u32string_view text) {
    if (!text.empty()) io_write_terminal(text);
}

void show_line() { write(view.show(line.text(), line.cursor())); }

prompt_kind asks_for = prompt_kind::nothing;
bool paused = false; // the line is on the screen, and threads run until the next key
// What the latest Ctrl+D did. Held down to delete, it never ends the session; nor does a single one.
enum class delete_or_end_did { nothing, deleted, warned };
delete_or_end_did latest = delete_or_end_did::nothing;
constexpr std::u32string_view end_warning = U"Ctrl+D once more ends the session. What is not saved goes with it.\n";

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

// What shells have taught hands, before the keys that all texts know. A cut takes away what the movement passes.
struct terminal_key {
    keystroke pressed;
    key_code code;
    bool cuts = false;
};
constexpr shift_state control{.control = true};
constexpr key_code delete_or_end = keycmd::unbound - 1; // Ctrl+D ends the input on an empty line, once it is repeated
constexpr key_code complete_name = delete_or_end - 1;
constexpr key_code save_workspace = complete_name - 1;
constexpr terminal_key terminal_keys[] = {
    {{key::up}, keycmd::backward},
    {{key::down}, keycmd::forward},
    {{key_of('A'), control}, keycmd::left_limit},
    {{key_of('B'), control}, keycmd::left_character},
    {{key_of('D'), control}, delete_or_end},
    {{key_of('E'), control}, keycmd::right_limit},
    {{key_of('F'), control}, keycmd::right_character},
    {{key_of('K'), control}, keycmd::right_limit, true},
    {{key_of('L'), control}, keycmd::screen_redraw},
    {{key_of('N'), control}, keycmd::forward},
    {{key_of('P'), control}, keycmd::backward},
    {{key_of('S'), control}, save_workspace},
    {{key_of('U'), control}, keycmd::left_limit, true},
    {{key_of('W'), control}, keycmd::left_word, true},
    {{key_of('Y'), control}, keycmd::paste},
    {{key::space, control}, complete_name},
};

terminal_key meaning_of(keystroke pressed) {
    const auto own = std::ranges::find(terminal_keys, pressed, &terminal_key::pressed);
    if (own != std::end(terminal_keys)) return *own;
    const key_code command = sess_command_for_key(pressed);
    return {pressed, command == keycmd::unbound && pressed.character != 0 ? key_code(pressed.character) : command};
}

void recall(int steps) {
    if (const auto found = sess_history().sess_history_recall(steps, line.typed())) line.type_again(*found);
}

void start_line(const line_request& asked) {
    static unsigned interrupts = 0; // one that stopped a running line also stops the lines typed after it
    if (interrupts != rt_interrupts) keys.forget();
    interrupts = rt_interrupts;

    asks_for = asked.kind;
    const terminal_size size = os_terminal_size();
    const auto before = asked.may_pause ? std::exchange(set_aside, {}) : std::nullopt;
    if (before) {
        sess_history().go_on();
        line.start(asked.prompt, before->typed, before->cursor);
    } else {
        sess_history().start(set_aside.has_value());
        line.start(asked.prompt, asked.offered, asked.cursor);
    }
    // What ⍞← has written there is typed over. For the next line, start() sets `inserts` again.
    if (asked.kind == prompt_kind::character_input && !asked.offered.empty()) ed_habits.inserts = false;
    latest = delete_or_end_did::nothing;
    write(view.start(asked.prompt, size.rows, size.columns));
    if (os_terminal_had_input()) { // typed before the prompt came, and shown beside it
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
    } else { // the process was stopped, and others have written. Without a shell it just went on.
        os_terminal_raw();
        view.start({}, size.rows, size.columns);
        write(view.start_again());
    }
    return false;
}

line_status finish(line_status status) {
    write(view.leave(line.text()));
    return status;
}

line_status give_up() {
    keys.forget();
    ed_pfkey_stop();
    return finish(line_status::again);
}

void show_above_line(std::u32string_view text) {
    std::u32string out = view.leave(line.text()); // before it starts again: the two must not change places
    out.append(U"\n").append(text);
    write(out + view.start_again());
}

void complete() {
    const completion_offer offer =
        sess_ac_query(line.text(), line.cursor(), completing::names | completing::in_session);
    const std::u32string more = completion_in_common(offer);
    for (const char32_t c : more) line.press(key_code(c));
    if (!more.empty() || offer.found.candidates.size() < 2) return;
    const terminal_size size = os_terminal_size();
    show_above_line(completion_listing(offer, std::size_t(size.rows), std::size_t(size.columns)));
}

// The line that is being typed stays. Elsewhere than at the session's own prompt a statement waits, with its values.
void save() {
    temp_entry said;
    if (asks_for != prompt_kind::line || err_guard([&] { said.set(cmd_capture_output(U")SAVE")); })) return;
    show_above_line(pock_to_u32(said.get()));
}

// Nothing while the line goes on.
std::optional<line_status> press(const terminal_key& key) {
    const delete_or_end_did before = std::exchange(latest, delete_or_end_did::nothing);
    if (key.cuts) {
        line.cut_over(key.code);
        return {};
    }
    switch (key.code) {
    case keycmd::enter: keys.fetch_typed_ahead(); return finish(line_status::line);
    case keycmd::backward: recall(-1); break;
    case keycmd::forward: recall(1); break;
    case complete_name: complete(); break;
    case save_workspace: save(); break;
    case keycmd::screen_redraw: write(U"\x1b[H" + view.start_again()); break;
    case delete_or_end:
        if (line.typed().empty() && (io.script || before == delete_or_end_did::warned))
            return finish(line_status::none);
        if (line.typed().empty() && before == delete_or_end_did::nothing) {
            show_above_line(end_warning);
            latest = delete_or_end_did::warned;
        } else {
            line.press(keycmd::delete_item);
            latest = delete_or_end_did::deleted;
        }
        break;
    default:
        if (!ed_pfkey_play(key.code)) line.press(key.code);
    }
    return {};
}

line_status edit(const line_request& asked) {
    const double seconds = asked.may_pause ? 0 : asked.seconds;
    const double end = rt_elapsed_ms() + seconds * 1000;
    for (;;) {
        if (const auto played = ed_pfkey_next()) {
            if (const auto ended = press({{}, *played})) return *ended;
            continue;
        }
        if (!keys.more_waits()) show_line();
        const auto [status, pressed] = keys.next(seconds < 0 ? seconds : std::max(0.0, end - rt_elapsed_ms()) / 1000);
        switch (status) {
        case stream_status::data:
            if (const auto ended = press(meaning_of(pressed))) return *ended;
            break;
        case stream_status::interrupted:
            if (interrupted()) return give_up();
            break;
        case stream_status::late: return asked.may_pause ? line_status::paused : finish(line_status::late);
        case stream_status::end:
        case stream_status::failed: return finish(line_status::none);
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
        if (asked.remember) sess_history().sess_history_add(line.typed());
    }
    return {status, line.text(), keys.more_waits()};
}

bool io_console_step_aside() {
    if (!std::exchange(paused, false)) return false;
    const std::u32string typed(line.typed());
    set_aside = {typed, line.cursor() - (line.text().size() - typed.size())};
    write(view.show({}, 0));
    os_terminal_restore();
    return true;
}

void io_console_drop_pasted() { keys.forget_pasted(); }

stream_answer io_console_read_byte(std::uint8_t& byte, double seconds) { return keys.next_byte(byte, seconds); }

} // namespace zalvor
