// The session's text on its way out. The one object knows the line that is being written, with all that belongs to it,
// and tells every face. Most code writes by the routines of io.h; this is for those who show, ask or capture.
#pragma once

#include "session/session_face.h"

#include <string>
#include <utility>
#include <vector>

namespace zalvor {

constexpr std::size_t tab_width = 8; // as on a terminal

class session_stream {
    std::vector<session_face*> faces_;
    unsigned column_ = 0;         // characters on the current line
    std::u32string bare_text_;    // what ⍞← has left there, as it stands: the start of the next ⍞ input
    std::size_t bare_column_ = 0; // where ⍞← goes on
    unsigned interrupts_ = 0;     // those that the terminal has shown on an earlier line
    bool prompt_stands_ = false;  // it has been written and its line is still to come, while threads run
    bool asks_ = false;           // for a line, at this moment

    void strike_bare(char32_t c); // one character of ⍞←text, over what stands there

  public:
    explicit session_stream(session_face& first);

    void add(session_face& face) { faces_.push_back(&face); }
    void remove(session_face& face) { std::erase(faces_, &face); }
    void tell(auto event, const auto&... details) { // all faces, as in tell(&session_face::asks, kind)
        for (session_face* const face : faces_) (face->*event)(details...);
    }
    std::optional<box_choice> ask(const message_box_plan& question); // the first that can answer does
    int columns(int wanted) const;                                   // or fewer, if a face breaks lines earlier

    void write(std::u32string_view text);
    void write_raw(std::u32string_view text) {
        if (!text.empty()) tell(&session_face::written, text);
    }
    void write_bare(std::u32string_view text); // ⍞←text
    void end_line();                           // if anything stands on it
    bool is_line_open() const { return column_ != 0; }
    void line_in_use() { column_ = std::max(column_, 1u); } // others have written on it
    void at_fresh_line() { column_ = 0; }                   // others have ended it, as Enter does on a terminal

    class asking {
        session_stream& stream_;

      public:
        explicit asking(session_stream& stream) : stream_(stream) { stream.asks_ = true; }
        ~asking() { stream_.asks_ = false; }
        asking(const asking&) = delete;
    };
    bool awaits_line() const { return asks_ || prompt_stands_; }
    bool prompt_stands() const { return prompt_stands_; }
    void leave_prompt() { prompt_stands_ = true; }
    bool take_up_prompt() { return std::exchange(prompt_stands_, false); } // false: this one is new
    void take_prompt_away(); // what others write comes first, and the prompt again behind it
    struct bare_line {
        std::u32string before, after; // the place where ⍞← goes on
    };
    bare_line take_bare_line(); // as the prompt of a line, and what is typed over
    std::size_t bare_column() const { return bare_column_; }
};

session_stream& io_stream();         // the one in use
session_stream& io_session_stream(); // the session's, also while another captures
void sess_tell_faces(auto event, const auto&... details) { io_session_stream().tell(event, details...); }
std::optional<int> sess_ask_faces(const message_box_plan& question); // the button

// While it lives, it gets what the session writes. The session's own line stays as it was.
class captured_output : session_face {
    std::u32string text_;
    session_stream stream_{*this};
    session_stream* const before_;

    void written(std::u32string_view more) override { text_ += more; }

  public:
    captured_output();
    ~captured_output();
    captured_output(const captured_output&) = delete;
    const std::u32string& text() const { return text_; }
};

} // namespace zalvor
