// The place in a script that is being read, and the messages about it. Errors are counted, and reading goes on.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace zalvor {

using script_lines = std::vector<std::u32string>;

bool oo_fix_same_word(std::u32string_view word, std::u32string_view upper_case);

struct fix_report { // an error or a warning
    std::size_t line, column;
    unsigned code;         // as in AC0034
    std::u32string source; // that line
    std::u16string text;
};

class fix_cursor {
  public:
    fix_cursor(const script_lines& lines, bool quiet) : lines(lines), quiet(quiet) {}

    const script_lines& lines;
    const bool quiet;
    std::size_t line = 0, column = 0;
    unsigned errors = 0;
    std::uint32_t first_message = 0; // of the first error whose text needs no arguments
    std::vector<fix_report> reports;

    bool past_last_line() const { return line >= lines.size(); }
    void set_line(std::size_t index); // at its first word
    void next_line() { set_line(line + 1); }
    void skip_empty_lines();

    std::u32string_view rest() const;
    bool at_end() const { return rest().empty(); }
    char32_t peek() const { return at_end() ? 0 : rest()[0]; }
    void skip(std::size_t count); // and the blanks or the comment that follow
    void skip_line() { skip(rest().size()); }
    void expect_end();

    // What stands at the cursor; empty when it is something else.
    std::u32string_view word() const; // up to a blank, a quote or a comment
    std::u32string_view name() const;
    std::u32string_view dotted_name() const; // perhaps from #, ## or ⎕SE
    std::u32string_view base_name() const;   // likewise, perhaps with types in brackets: List[Int32]
    std::u32string_view code() const;        // the rest without its comment
    std::size_t require_length() const;      // of :Require, also in its form of a comment

    // These move on when they find it.
    bool take(char32_t c);
    bool take_keyword(std::u32string_view upper_case);
    std::u16string take(std::u32string_view found); // what one of the above has found: take(name())
    std::u16string take_type();                     // a dotted name, perhaps with brackets and &
};

// What :Using, :Require or a pragma names: a text in double quotes, or all up to one of the characters in `ends`. None:
// the quotes are not closed, or it begins with a dot.
std::optional<std::u32string_view> oo_fix_source_operand(const fix_cursor& at, std::u32string_view ends);

// The first error of the latest script, for whoever can show its place.
struct fix_fault {
    std::size_t line, column;
    std::string message;
};
extern std::optional<fix_fault> oo_latest_fix_fault;

void oo_fix_error(fix_cursor& at, std::uint32_t message, std::u16string_view arguments = {});
void oo_fix_error_at(fix_cursor& at, std::size_t other_line, std::uint32_t message, std::u16string_view arguments = {});
void oo_fix_warning(fix_cursor& at, std::uint32_t message, std::u16string_view arguments = {});
void oo_fix_warning_at(fix_cursor& at, std::size_t other_line, std::uint32_t message, std::u16string_view arguments);
void oo_fix_show_error_count(const fix_cursor& at);

} // namespace zalvor
