/*
 * Carries the session's text to its faces and keeps count of the column on the way. The io_
 * routines at the end write to the stream in use, which is the session's own until a
 * captured_output puts another in its place; questions and io_flush go to the session's own even
 * then. Text of ⍞← passes through write_bare, which remembers what stands on the line and sends
 * its characters on by write. Raw text moves neither of the two columns.
 */
#include "session/streams/session_stream.h"

#include "core/threads/focus.h"
#include "runtime/text/utf.h"
#include "session/display/overstrike.h"
#include "session/interrupt.h"
#include "session/io.h"
#include "session/streams/standard_output.h"

namespace zalvor {

namespace {

constexpr std::size_t longest_bare_text = 1 << 20; // nobody answers behind more than that

session_stream session(io_standard_output());
session_stream* in_use = &session;

} // namespace

session_stream::session_stream(session_face& first) : faces_{&first}, interrupts_(rt_interrupts) {}

// take_up_prompt clears the mark whatever follows, so a second call does nothing until
// leave_prompt sets it again. Only when the hook answers true does the line count as empty and a
// suspended focus thread wake.
void session_stream::take_prompt_away() {
    if (!take_up_prompt() || !io_step_aside_hook()) return;
    column_ = 0;
    if (apl_thread& asking = thr_focus_thread(); asking.state() == thread_state::suspended) thr_wake(asking);
}

void session_stream::write(std::u32string_view text) {
    take_prompt_away();
    // Runs of plain characters go out as they are; the rest is brought into a form that a session shows.
    std::size_t plain = 0;
    // The column must be up to date before a tab is measured: after 10 characters it gives 8 - 2 =
    // 6 blanks.
    const auto pass_on = [&](std::size_t to) {
        if (to > plain) write_raw(text.substr(plain, to - plain));
        column_ += unsigned(to - plain);
    };
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char32_t c = text[i];
        if (c >= U' ') continue;
        pass_on(i);
        plain = i + 1;
        if (c == U'\n' || c == U'\r') {
            write_raw(U"\n");
            column_ = 0;
        } else if (c == U'\t') {
            const std::u32string blanks(tab_width - column_ % tab_width, U' ');
            write_raw(blanks);
            column_ += unsigned(blanks.size());
        } else {
            write_raw(U"⌷");
            ++column_;
        }
    }
    pass_on(text.size());
}

void session_stream::end_line() {
    take_prompt_away();
    const bool echoes_keys = !io_input_redirected() && !sess_log();
    // Without this, a line that holds nothing but the ^C would count as empty, and the next text
    // would follow it there.
    if (interrupts_ != rt_interrupts && echoes_keys) line_in_use(); // the terminal has shown ^C
    interrupts_ = rt_interrupts;
    if (column_ != 0) write(U"\n");
    bare_text_.clear();
    bare_column_ = 0;
}

void session_stream::strike_bare(char32_t c) {
    if (bare_column_ == longest_bare_text) bare_text_.clear(), bare_column_ = 0;
    // bare_column_ is at most the length of bare_text_. Where they are equal, a blank is added to
    // combine with.
    if (bare_column_ == bare_text_.size()) bare_text_.push_back(U' ');
    char32_t& place = bare_text_[bare_column_++];
    const char32_t combined = sess_overstrike_combine(place, c);
    place = combined != 0 ? combined : c;
    write(std::u32string_view(&place, 1));
}

void session_stream::write_bare(std::u32string_view text) {
    constexpr char32_t backspace = 8, next_line = 133;
    for (const char32_t c : text) {
        if (c == backspace) {
            if (bare_column_ == 0) continue;
            --bare_column_;
            write_raw(U"\b");
        } else if (c == U'\n' || c == U'\r' || c == next_line) {
            // After abc a line feed leaves three blanks and column 3, while the other two go back
            // to column 0. Code 133 lies above the blank, so without the test here it would be
            // struck as a character.
            bare_text_.assign(c == U'\n' ? bare_column_ : 0, U' '); // a line feed goes straight down
            bare_column_ = bare_text_.size();
            write(U"\n" + bare_text_);
        } else if (c == U'\t') {
            write_bare(std::u32string(tab_width - bare_column_ % tab_width, U' '));
        } else if (c < U' ') {
            write_raw({&c, 1}); // for the terminal alone
        } else {
            strike_bare(c);
        }
    }
}

// Empties both fields, so the text is handed out once. After abc and two backspaces, before is a
// and after is bc.
session_stream::bare_line session_stream::take_bare_line() {
    const std::size_t column = std::exchange(bare_column_, 0);
    const std::u32string text = std::exchange(bare_text_, {});
    return {text.substr(0, column), text.substr(column)};
}

session_stream& io_stream() { return *in_use; }
session_stream& io_session_stream() { return session; }

std::optional<box_choice> session_stream::ask(const message_box_plan& question) {
    for (auto face = faces_.rbegin(); face != faces_.rend(); ++face)
        if (const std::optional<box_choice> answer = (*face)->question(question)) return answer;
    return {};
}
int session_stream::columns(int wanted) const {
    // A face that gives 0 or less sets no limit: 100 wanted, with faces of 80, 0 and 120, gives
    // 80.
    for (const session_face* const face : faces_)
        if (const int most = face->columns(); most > 0) wanted = std::min(wanted, most);
    return wanted;
}
int sess_line_width(int wanted) { return io_stream().columns(wanted); }
std::optional<int> sess_ask_faces(const message_box_plan& question) {
    const std::optional<box_choice> answer = session.ask(question);
    return answer ? std::optional(answer->button) : std::nullopt;
}

void sess_add_face(session_face& face) { session.add(face); }
void sess_remove_face(session_face& face) { session.remove(face); }

// Captures may be nested, but must end in the reverse order, since each puts back the stream that
// it found.
captured_output::captured_output() : before_(std::exchange(in_use, &stream_)) {}
captured_output::~captured_output() { in_use = before_; }

void io_write(std::u32string_view text) { in_use->write(text); }
void io_write(std::u16string_view text) { io_write(std::u32string_view(utf32_from_utf16(text))); }
void io_write(std::string_view utf8) { io_write(std::u32string_view(utf32_from_utf8(utf8))); }
void io_write_raw(std::u32string_view text) { in_use->write_raw(text); }
void io_bare_output(std::u32string_view text) { in_use->write_bare(text); }
bool io_bare_has_room(std::uint64_t columns) { return in_use->bare_column() + columns <= io_usual_width; }
void io_end_pending_line() { in_use->end_line(); }
void io_line_in_use() { in_use->line_in_use(); }
void io_flush() { session.tell(&session_face::flush); }

} // namespace zalvor
