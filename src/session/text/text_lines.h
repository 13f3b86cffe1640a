// The text below log, editor, tracer and a typed line: lines outside the workspace, and the one kind of change that
// they know: these lines take the place of those. Nothing here draws or touches a pocket.
#pragma once

#include "platform/text_place.h" // a column may lie behind the end of its line

#include <cstdint>
#include <deque>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace zalvor {

struct line_range {
    int first = 0, count = 0;
    bool operator==(const line_range&) const = default;

    int end() const { return first + count; }
    bool contains(int line) const { return line >= first && line < end(); }
};

// What stands on a line beside its text.
namespace line_mark {
constexpr std::uint8_t trace = 0x20, stop = 0x40, monitor = 0x80, shown = trace | stop | monitor;

// Below them the same marks as the function itself has them: those that the user sets here reach it when it is fixed.
constexpr int above_kept = 3;
constexpr std::uint8_t kept = shown >> above_kept;
} // namespace line_mark

// What another module remembers of a line's text: its colours, its keywords. It goes when the text changes.
struct line_notes {
    virtual ~line_notes() = default;
};

struct text_line {
    std::u32string text;
    std::uint8_t marks = 0; // of line_mark
    std::unique_ptr<line_notes> notes = {};
};

using line_list = std::vector<std::unique_ptr<text_line>>;

line_list lines_from_text(std::u32string_view text); // cut at its line feeds; never none
line_list lines_pasted(std::u32string_view text);    // which other systems end by two characters

// `lines` take the place of `count` lines from `first` on.
struct line_change {
    int first = 0, count = 0;
    line_list lines = {};
};

class text_lines {
    std::deque<std::unique_ptr<text_line>> lines_; // cheap at both ends, for a log that is full
    std::map<int, int> lengths_;                   // how many lines are that long: many may change in a row

  public:
    static constexpr int most = INT32_MAX;

    int count() const { return int(lines_.size()); }
    const text_line& operator[](int line) const { return *lines_[std::size_t(line)]; }
    const std::u32string& text(int line) const { return lines_[std::size_t(line)]->text; }
    int length(int line) const { return int(text(line).size()); }
    int widest() const { return lengths_.empty() ? 0 : lengths_.rbegin()->first; }

    // Characters are counted through the whole text, with one for each end of a line but the last.
    int characters() const;
    int characters_before(text_place place) const; // behind the end of a line counts as its end
    text_place place_behind(int characters) const;

    line_change replace(line_change change); // answers the change that undoes it; LIMIT ERROR beyond `most` lines

    // Changes one line where it stands.
    template <class CHANGE> void edit(int line, CHANGE change) {
        text_line& edited = *lines_[std::size_t(line)];
        count_length(edited, -1);
        change(edited.text);
        edited.notes.reset();
        count_length(edited, 1);
    }
    void set_marks(int line, std::uint8_t marks) { lines_[std::size_t(line)]->marks = marks; }
    void set_notes(int line, std::unique_ptr<line_notes> notes) { lines_[std::size_t(line)]->notes = std::move(notes); }

  private:
    void count_length(const text_line& line, int lines);
    int length_with_end(int line) const { return length(line) + 1; }
};

} // namespace zalvor
