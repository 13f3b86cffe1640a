// The session's lines in and text out. Everything that a user types or reads passes through here.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"
#include "platform/stream.h"
#include "session/session_face.h"

#include <deque>
#include <optional>
#include <string>
#include <string_view>

namespace zalvor {

enum class line_status {
    line,
    none,   // the reader is closed
    again,  // nothing was read: ask once more
    late,   // the time is over
    paused, // it isn't whole yet: the same request goes on with it when io_input_descriptor is readable
};
struct line_read {
    line_status status;
    std::u32string text;
    bool is_followed = false; // others wait already: it was pasted, or typed ahead
};
struct line_request {
    std::u32string_view prompt;       // is already on the screen, and the start of the line that comes back
    std::u32string_view offered = {}; // a failed line, to be corrected
    std::size_t cursor = std::u32string_view::npos; // in what is offered
    bool remember = true;                           // among the lines that the user may recall
    double seconds = -1;                            // how long the user may take; negative: no limit
    bool may_pause = false;
    prompt_kind kind = prompt_kind::line_editor;
};
// Where lines come from: a terminal, redirected streams, a script. Chosen at start-up.
extern int io_input_descriptor;
extern line_read (*io_input_hook)(const line_request& asked);
// A paused line lets others write, and is offered again later. False: there is none.
extern bool (*io_step_aside_hook)();

extern std::deque<std::u32string> io_pending_lines; // run one after the other before any is read
action sess_queue_input_lines();                    // 1051⌶: these

struct io_settings {
    bool script = false; // the lines come from a script file
    bool no_prompt = false;
    bool quit_on_input_error = true; // with redirected input an untrapped error ends the session
    bool end_on_failing_line = false;
    bool nobody_types = false; // whoever asks for a line fails, and the session goes on
    bool exit_requested = false;
    bool endless_lines = false;        // at the widest ⎕PW: a program writes into a file or another program
    std::uint8_t echo = 0;             // bit 0: lines of a script are shown as they are read
    std::u32string echo_prefix = U"+"; // in front of them
};
extern io_settings io;

constexpr unsigned io_continuation_indent = 6; // of a long line's second and further rows

bool io_input_redirected();
bool io_lines_are_edited();                   // a line that is offered can be corrected
bool io_open_script(const std::string& path); // from here on lines come from the file; false: it cannot be read
// The next line comes from a script, and not from the user for ⎕ or ⍞. Lines of a script leave no trace: what ⍞← has
// begun still awaits the next ⍞.
bool io_reads_script();
action io_script_echo_ibeam();

// Text out. Control characters below 32 other than line ends and tabs show as ⌷.
void io_write(std::u32string_view text);
void io_write(std::u16string_view text);
void io_write(std::string_view utf8);
void io_write_raw(std::u32string_view text);         // as it stands: whole lines, or what moves the cursor
void io_end_pending_line();                          // a line end, if something stands on the current line
void io_tell_of_kept_texts(const std::string& file); // that the user had changed when the session had to end
void io_line_in_use();                               // others have written on the current line
void io_follow_terminal_width();                     // by ⎕PW, where the user wants that
constexpr int io_widest_line = 32767;                // that ⎕PW can ask for
constexpr int io_usual_width = 80;                   // where nobody says how wide a line is
std::uint64_t io_print_width();                      // ⎕PW, or no limit
double io_keying_ms();                               // time that the session has waited for its user
void io_flush();

void io_bare_output(std::u32string_view text); // ⍞←: the start of the next ⍞ input
bool io_bare_has_room(std::uint64_t columns);  // so many more on the line that ⍞← has begun

line_read io_ask(const line_request& asked); // one line from whoever is there
inline bool io_asked_by_program = false;     // ⎕ and ⍞ ask the user, also when a script runs

enum class input_code { line = 0, command = 1, none = 2, empty = 3, again = 4, paused = 5 };
// Leaves the line in reg.right as a wchar32 vector. With `commands`, one that begins with ) goes to io_command_line
// instead; ⍞ takes it as text.
input_code io_read_input_line(bool commands);
extern std::u32string io_command_line;
inline std::u32string io_first_expression; // runs in place of ⎕LX when the session starts with a source file

stream_answer io_read_byte(std::uint8_t& byte, double seconds); // of what is typed, or comes in its place
std::size_t io_unread_input(); // how many bytes came together with the lines read so far
std::string io_take_unread_input(std::size_t most);
void io_give_back_input(std::string_view bytes); // the next lines begin with them

// Prompts and reads until a line stands tokenised in reg.code, input ends, or a command changed the stack or workspace.
enum class line_asked { ready, none, start_again, paused, interrupted };
line_asked io_read_next_line(bool evaluated_input);

int io_tokenise_input_line(); // the text in reg.right, for ⍎, ⎕LX and the like: 0, or the scanner's failure code

// Values and errors.
action io_display_value();                   // reg.right as the session shows a result
void io_write_bare(slot& value);             // ⍞←: no line end; it starts the next ⍞ input
action io_assign_system_name(unsigned code); // ⎕←, ⍞← and system variables; value in reg.right
void io_read_character_input();              // ⍞ as a value, in reg.result
bool io_end_of_input_is_error();             // for whoever asks for more than there is; or else the session ends
// True: it was no interrupt, and happened in no line of a function.
bool io_show_error(std::uint32_t number);
std::u32string io_error_in_words(); // the latest one's name, message and line, for where no caret can point
held io_error_record_text(held record, std::u16string_view name); // the three lines of ⎕DM
// The line that ran has failed. Lines that wait behind it are dropped, and where nobody is there to type a better one
// the session ends.
void io_line_failed(std::uint32_t error = 0);
inline void (*io_before_failing_hook)() = nullptr; // told when an error is about to end the session
[[noreturn]] void io_force_end();
bool io_user_stays(); // for when the system wants the session to end. True: it goes on, for a text that would be lost

// What a traced line shows: the function, the line, and its value or where it branches.
void io_show_trace(slot& value);
void io_show_trace_branch(std::int64_t target);

} // namespace zalvor
