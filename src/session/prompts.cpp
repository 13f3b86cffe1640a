// What is typed at a prompt: the session's next line, and what ⎕ and ⍞ ask for.
#include "session/io.h"

#include "codes/err.h"
#include "codes/handlers.h"
#include "codes/messages/general_messages.h"
#include "codes/sysname.h"
#include "codes/token_codes.h"
#include "core/errors/trap_search.h"
#include "core/exec.h"
#include "core/functions/stepping.h"
#include "memory/heap/memory1.h"
#include "memory/layouts.h"
#include "memory/values/pockutil.h"
#include "runtime/text/name_text.h"
#include "runtime/text/utf.h"
#include "session/commands/command.h"
#include "session/editor/lineedit.h"
#include "session/error_output.h"
#include "session/log/session_log.h"
#include "session/streams/session_stream.h"
#include "session/streams/translate_table.h"
#include "session/terminal/console.h"
#include "spaces/levels.h"
#include "spaces/space.h"
#include "spaces/symtab.h"
#include "spaces/sysvars/quadvar.h"
#include "spaces/trap.h"

#include <algorithm>
#include <utility>

namespace zalvor {

std::u32string io_command_line;

namespace {

constexpr std::u32string_view session_prompt = U"      ";
constexpr std::size_t longest_command = 4096;

bool line_is_followed = false; // more lines wait behind the one in reg.right: they were pasted, or typed ahead
// Kept by io_read_next_line when a line won't tokenise. The next io_read_input_line takes it out
// and offers it for editing, so it comes back once.
std::u32string line_to_correct;

// ]box on  ->  ⎕SE.UCMD'box on'
std::u32string rewrite_user_command(std::u32string_view line) {
    const symtab_entry* command = ns_lookup_dotted(u"⎕SE.UCMD");
    if (!command || command->classified() == name_class::undefined)
        err_signal(err::value, why::undefined_name, u"⎕SE.UCMD");
    if (command->classified() != name_class::function) err_signal(err::syntax);
    std::uint32_t flags = header::right | header::left; // a direct function takes both
    if (command->value->kind() == pocket_class::function) flags = command->value.as<function_object>()->header_flags();
    // A UCMD that takes no right argument can't be given the text: the line goes on as it was
    // typed, "]" included.
    if (!(flags & header::right)) return std::u32string(line);
    std::u32string call = flags & header::left ? U"⎕THIS ⎕SE.UCMD'" : U"⎕SE.UCMD'";
    // The "]" is dropped and each quote doubled, so that the text stays one APL string: ]say it's
    // becomes ⎕SE.UCMD'say it''s'.
    for (const char32_t c : line.substr(1)) call.append(c == U'\'' ? 2 : 1, c);
    call += U'\'';
    // Checked again, since the call is longer than what was typed: a line of 4090 characters
    // without quotes passes the first check, but becomes 4099 even without ⎕THIS (4089 + 9 + 1).
    if (call.size() > longest_command) err_signal(err::input_interrupt);
    return call;
}

} // namespace

action sess_queue_input_lines() {
    const std::vector<std::u32string> lines = le_lines_argument();
    session_log* const log = sess_log();
    (log ? log->pending : io_pending_lines).assign(lines.begin(), lines.end());
    // These lines come from a program, not from a paste, so there are no blanks before them to be
    // left out of an answer.
    if (log) log->pasted_at_prompt = false;
    if (exec.modes.result_expected) reg.result.set(pock_empty_numeric());
    return action::act_none;
}

// Reads one line through io_ask and leaves its text in reg.right, or in io_command_line for a ")"
// command. With commands it is a line to run, for the session or ⎕; without, it is the answer to
// ⍞, in which ")" and "]" mean nothing special.
input_code io_read_input_line(bool commands) {
    const std::u32string offered = std::exchange(line_to_correct, {});
    const session_stream::bare_line bare =
        io_reads_script() ? session_stream::bare_line{} : io_stream().take_bare_line();
    line_request asked{bare.before, bare.after, 0};
    if (commands) {
        asked = {io.no_prompt ? std::u32string_view() : session_prompt, offered};
        asked.may_pause = true;
        asked.kind = io_asked_by_program ? prompt_kind::evaluated_input : prompt_kind::line;
    } else {
        asked.remember = false;
        asked.kind = prompt_kind::character_input;
        if (!io_input_redirected() && quad_rtl() > 0) asked.seconds = quad_rtl();
    }
    line_read read = io_ask(asked);
    if (read.status == line_status::late) err_signal(err::timeout);
    if (read.status == line_status::paused) return input_code::paused;
    if (read.status == line_status::none) return input_code::none;
    if (read.status == line_status::again) return input_code::again;
    line_is_followed = read.is_followed;
    std::u32string& text = read.text;
    if (commands) {
        // Leading blanks would hide the ")" or "]" from the test below. The answer to ⍞ keeps its
        // blanks here.
        text.erase(text.begin(), std::ranges::find_if_not(text, tok_is_blank));
        if (!text.empty() && (text[0] == U')' || text[0] == U']')) {
            if (text.size() > longest_command) err_signal(err::input_interrupt);
            if (text[0] == U')') {
                io_command_line = std::move(text);
                return input_code::command;
            }
            text = rewrite_user_command(text);
        }
    }
    const bool empty = text.empty();
    // Filled for an empty line, too: io_read_character_input takes reg.right as the answer whether
    // the code is empty or line.
    reg.right.set(pock_from_u32str(text));
    return empty ? input_code::empty : input_code::line;
}

namespace {

bool holds_value(std::u32string_view name) {
    const symtab_entry* const entry = sym_lookup(utf16_from_utf32(name), insert::no);
    const name_class kind = entry ? ns_class_seen(entry) : name_class::undefined;
    return kind == name_class::variable || kind == name_class::space;
}

// It stands before ←, alone or with others. A function there would be called, so those must have values.
bool is_assigned(std::u32string_view name, std::u32string_view rest) {
    // What stands between the name and the first arrow. In A B←0 it is " B" for A, so A must hold
    // a value, and nothing for B, which then needs none.
    const std::u32string_view others = rest.substr(0, rest.find(U'←'));
    const auto names_or_path = [](char32_t c) {
        return trans_is_name_char(c, name_dots::separate) || c == U' ' || c == U'.' || c == U'#' || c == U')';
    };
    if (others.size() == rest.size()) return false;
    return others.find_first_not_of(U' ') == others.npos ||
           (std::ranges::all_of(others, names_or_path) && holds_value(name));
}

// A short line that erases names or gives them other constants: it gets room even in a full workspace.
bool only_frees_memory(std::u32string_view line) {
    constexpr std::size_t longest = 1000;
    constexpr std::u32string_view harmless = U" \t0123456789¯.⍬,↑⍪⊂()←⋄#¨";
    if (line.size() > longest) return false;
    for (std::size_t at = 0; at < line.size() && line[at] != U'⍝';) {
        const char32_t c = line[at++];
        if (harmless.find(c) != harmless.npos) continue;
        if (c == U'\'') {
            // Goes on behind the closing quote. Where there is none, npos is cut down to the last
            // character and the scan ends. A doubled quote reads as two strings side by side.
            at = std::min(line.find(c, at), line.size() - 1) + 1;
            continue;
        }
        const bool is_system_name = c == U'⎕';
        // c was already the first character of the name, so the scan steps back to it; behind ⎕
        // the name starts at the next one.
        if (!is_system_name) --at;
        const std::size_t start = at;
        while (at < line.size() && trans_is_name_char(line[at], name_dots::separate)) ++at;
        const bool is_eraser = at - start == 2 && (line[start] | 32) == U'e' && (line[start + 1] | 32) == U'x';
        const bool frees =
            is_system_name ? is_eraser : at > start && is_assigned(line.substr(start, at - start), line.substr(at));
        // A character that is neither harmless nor part of a name leaves at == start and ends
        // here, too. So A←B←0 passes, while A←B fails: B has no arrow behind it and might be a
        // function.
        if (!frees) return false;
    }
    return true;
}

// Destructors and triggers that a command has left run before the next prompt.
bool needs_session_loop(after_command next) {
    return next == after_command::session_loop || reg.pending_destructors || reg.pending_triggers;
}

// Where nobody types, an interrupt that comes between two lines ends them, too.
void meet_interrupt() {
    if (ws_interrupt_pending && !io.exit_requested && io.quit_on_input_error && io_input_redirected())
        io_line_failed(err::interrupt);
}

after_command run_command() {
    if (io.script) io_end_pending_line();
    ws_interrupts_armed = true;
    const after_command next = cmd_interpret_line();
    ws_interrupts_armed = false;
    // Must come before the flag is cleared, since it looks at ws_interrupt_pending.
    meet_interrupt();
    ws_interrupt_pending = false; // Ctrl+C was meant for the command
    if (next == after_command::refused && io.script) io_line_failed();
    return next;
}

// The next thing that is typed. Ctrl+C ends a wait, and is seen by the caller.
input_code read_typed_line() {
    // A line that is to be read again is asked for here without a new prompt, unless an interrupt
    // waits: then the code goes to io_read_next_line, which meets the interrupt and clears it.
    for (;;)
        if (const input_code code = io_read_input_line(true); code != input_code::again || ws_interrupt_pending)
            return code;
}

} // namespace

// Goes round until there is something for the caller: a tokenised line, the end of the input, a
// pause, an interrupt of ⎕, or a reason to start again. Empty lines, lines that le_start takes and
// commands that leave nothing to do are dealt with in the loop.
line_asked io_read_next_line(bool evaluated_input) {
    // When the asker changes between the session and ⎕, the standing prompt is taken away, since
    // it was written for the other.
    if (std::exchange(io_asked_by_program, evaluated_input) != evaluated_input) io_stream().take_prompt_away();
    le_forget_block();
    if (!io.script && !sess_log() && io_console_is_there()) trans_set_up_terminal();
    for (;; si_forget_followed_line()) {
        if (io.exit_requested && !io_user_stays()) io_force_end();
        io.exit_requested = false;
        trap_spares_interrupts = false;
        if (const auto next = cmd_run_posted ? cmd_run_posted() : std::nullopt) {
            if (needs_session_loop(*next)) return line_asked::start_again;
            continue;
        }
        if (ed_run_queued_commands(true)) return line_asked::start_again; // the stack may be another one
        if (!io_stream().prompt_stands()) {
            if (!io_reads_script()) io_end_pending_line();
            if (evaluated_input) io_write(U"⎕:\n");
            if (!io.no_prompt) io_write(session_prompt);
        }
        switch (read_typed_line()) {
        case input_code::none:
            le_keep_open_definition(); // the terminal may be gone
            io_end_pending_line();
            return line_asked::none;
        case input_code::paused: return line_asked::paused;
        case input_code::command:
            if (needs_session_loop(run_command())) return line_asked::start_again;
            continue;
        case input_code::again: // Ctrl+C: the session gives a new prompt
            meet_interrupt();
            ws_interrupt_pending = false;
            if (evaluated_input) return line_asked::interrupted;
            continue;
        case input_code::empty: continue;
        case input_code::line: break;
        }
        // le_start is told whether more lines wait behind this one. When it answers true, the line
        // isn't tokenised here and the next one is read.
        if (le_start(line_is_followed)) continue;
        const bool frees_memory = only_frees_memory(pock_to_u32(reg.right.get()));
        const int failure = io_tokenise_input_line();
        if (failure == 0) {
            if (frees_memory) evt_set_trap_room(true);
            return line_asked::ready;
        }
        {
            const error_output report;
            io_write(U"too many names\n");
        }
        io_line_failed();
        line_to_correct = pock_to_u32(reg.right.get());
    }
}

action io_assign_system_name(unsigned code) {
    if (code == sysvar::quad) {
        // Showing the value may use reg.right, so a share of it is held meanwhile and put back
        // afterwards.
        temp_entry value;
        value.share(reg.right.value);
        const action shown = io_display_value();
        reg.right.take(value);
        return shown;
    }
    if (code == sysvar::quote_quad) {
        io_write_bare(reg.right);
        return action::act_none;
    }
    sysfn_sysvar_assign(code);
    return action::act_none;
}

// Elsewhere the end of the input is the session's own. But a program that traps it may still have work to do: it hears
// of it once.
bool io_end_of_input_is_error() {
    static bool was_told = false;
    if (io.script || io.nobody_types) return true;
    // The assignment is the answer: true at the first end of input that a trap awaits, and false
    // from then on, so that io_read_character_input goes to io_force_end the next time.
    return io_input_redirected() && !was_told && (was_told = evt_trap_awaits(err::eof_interrupt));
}

void io_read_character_input() {
    temp_entry waiting; // what stands to the right of ⍞, while the line is read into its register
    std::swap<slot>(waiting, reg.right);
    io_asked_by_program = true; // until io_read_next_line asks
    input_code code;
    do {
        code = io_read_input_line(false);
        if (ws_interrupt_pending) {
            ws_interrupt_pending = false;
            err_signal(err::input_interrupt);
        }
    } while (code == input_code::again);
    if (code == input_code::none) {
        if (io_end_of_input_is_error()) err_signal(err::eof_interrupt);
        io_force_end();
    }
    // The line goes to the result first; then the swap gives reg.right back what stood there
    // before the read.
    reg.result.take(reg.right);
    std::swap<slot>(waiting, reg.right);
}

} // namespace zalvor
