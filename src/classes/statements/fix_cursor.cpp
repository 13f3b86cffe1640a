/*
 * Reads a script with a cursor of line and column, and records errors about that place while
 * reading goes on. Functions that look give views of the current line from the cursor on; those
 * that take move past what was found and past the blanks or the comment behind it, so at_end tells
 * whether the line has anything left to read. Errors are counted, recorded with their line and,
 * unless the cursor is quiet, shown with a mark under the column.
 */
#include "classes/statements/fix_cursor.h"

#include "codes/messages/class_messages.h"
#include "codes/token_codes.h"
#include "core/errors/qem.h"
#include "core/errors/status_output.h"
#include "runtime/text/utf.h"

#include <algorithm>
#include <cstdio>

namespace zalvor {

namespace {

enum class severity { error = status_category::error, warning = status_category::warning };

std::u32string_view without_trailing_blanks(std::u32string_view text) {
    while (!text.empty() && tok_is_blank(text.back())) text.remove_suffix(1);
    return text;
}

std::size_t after_blanks(std::u32string_view text, std::size_t from = 0) {
    while (from < text.size() && tok_is_blank(text[from])) ++from;
    return std::min(from, text.size());
}

// One character becomes one character, so the columns of the quoted line stay the same.
char32_t shown_in_one_line(char32_t c) {
    if (c == U'\t') return U' ';
    return c == U'\n' || c == U'\r' ? U'?' : c;
}

void show(severity kind, std::string_view text) { ide_status_write_line(utf16_from_utf8(text), std::uint32_t(kind)); }

std::string oo_format_fix_message(const fix_cursor& at, severity kind, std::uint32_t message,
                                  std::u16string_view arguments) {
    char head[96];
    std::snprintf(head, sizeof head, "line(%zu,%zu) : %s AC%04u: ", at.line, at.column,
                  kind == severity::error ? "error" : "warning", dmx_message_place(message).index);
    return head + utf8_from_utf16(dmx_message_text(message, arguments));
}

void oo_report_fix_message(fix_cursor& at, severity kind, std::uint32_t message, std::u16string_view arguments) {
    at.reports.push_back({at.line, at.column, dmx_message_place(message).index,
                          at.past_last_line() ? U"" : at.lines[at.line], dmx_message_text(message, arguments)});
    if (at.quiet) return;
    const std::string text = oo_format_fix_message(at, kind, message, arguments);
    if (at.past_last_line()) return show(kind, text);
    std::u32string quoted(without_trailing_blanks(at.lines[at.line]));
    std::ranges::transform(quoted, quoted.begin(), shown_in_one_line);
    const std::string before = text + " \"";
    show(kind, before + utf8_from_utf16(utf16_from_utf32(quoted)) + '"');
    // Bytes of the form 10xxxxxx continue a UTF-8 character, so the others are counted to get the
    // width in characters; by bytes, the mark would stand too far to the right.
    const auto starts_character = [](char byte) { return (byte & 0xC0) != 0x80; };
    show(kind, std::string(std::size_t(std::ranges::count_if(before, starts_character)) + at.column, ' ') + "∧");
}

std::size_t root_length(std::u32string_view text) {
    if (text.starts_with(U"##")) return 2;
    if (text.starts_with(U'#')) return 1;
    return oo_fix_same_word(text.substr(0, 3), U"⎕SE") ? 3 : 0;
}

} // namespace

std::optional<fix_fault> oo_latest_fix_fault;

// Only the first text is folded, and only from a to z, so the second must already be in upper
// case.
bool oo_fix_same_word(std::u32string_view word, std::u32string_view upper_case) {
    return std::ranges::equal(word, upper_case, [](char32_t c, char32_t upper) {
        return (c >= U'a' && c <= U'z' ? c - U'a' + U'A' : c) == upper;
    });
}

void fix_cursor::set_line(std::size_t index) {
    line = index;
    column = 0;
    if (past_last_line()) return;
    column = after_blanks(lines[line]);
    // A :Require in the form of a comment would be skipped as one here, so the cursor stays at its
    // start.
    if (require_length() == 0) skip(0);
}

void fix_cursor::skip_empty_lines() {
    while (!past_last_line() && at_end()) next_line();
}

std::u32string_view fix_cursor::rest() const {
    return past_last_line() ? std::u32string_view() : std::u32string_view(lines[line]).substr(column);
}

// With "Public  ⍝ x" a count of 6 goes on over the blanks to 8, finds the comment there and moves
// to the end of the line. The column doesn't get beyond that end, where the substr in rest() would
// throw.
void fix_cursor::skip(std::size_t count) {
    const std::u32string_view text = rest();
    const std::size_t next = after_blanks(text, count);
    column += text.substr(next).starts_with(U'⍝') ? text.size() : next;
}

void fix_cursor::expect_end() {
    if (!at_end()) oo_fix_error(*this, why::further_statements_not_permitted);
    skip_line();
}

std::u32string_view fix_cursor::word() const {
    const auto ends_word = [](char32_t c) { return tok_is_blank(c) || c == U'\'' || c == U'⍝'; };
    return {rest().begin(), std::ranges::find_if(rest(), ends_word)};
}
std::u32string_view fix_cursor::name() const { return rest().substr(0, tok_name_length(rest())); }

// Parts are names or roots joined by dots, and the last must be a name: #.Util.A is taken whole,
// but # alone or A with a dot behind it gives nothing.
std::u32string_view fix_cursor::dotted_name() const {
    const std::u32string_view text = rest();
    for (std::size_t at = 0;; ++at) {
        const std::size_t name = tok_name_length(text.substr(at));
        const std::size_t length = name ? name : root_length(text.substr(at));
        if (length == 0) return {};
        at += length;
        if (!text.substr(at).starts_with(U'.')) return text.substr(0, name ? at : 0);
    }
}

// Brackets belong to the base only if a name follows the first one: List[List[Int32]] is taken up
// to the bracket that brings the depth back to 0, but of Int32[] only Int32 is. Brackets that
// don't close are left out too.
std::u32string_view fix_cursor::base_name() const {
    const std::u32string_view text = rest();
    const std::size_t name = dotted_name().size();
    const std::u32string_view behind = text.substr(name);
    const bool is_generic = name != 0 && behind.starts_with(U'[') && tok_name_length(behind.substr(1)) != 0;
    int depth = 0;
    for (std::size_t at = 0; is_generic && at < behind.size(); ++at) {
        depth += (behind[at] == U'[') - (behind[at] == U']');
        if (depth == 0) return text.substr(0, name + at + 1);
    }
    return text.substr(0, name);
}

// A ⍝ between quotes is text. A doubled quote switches `quoted` off and on again, so it doesn't
// end the text.
std::u32string_view fix_cursor::code() const {
    bool quoted = false;
    const auto comment = std::ranges::find_if(rest(), [&](char32_t c) {
        quoted ^= c == U'\'';
        return c == U'⍝' && !quoted;
    });
    return without_trailing_blanks({rest().begin(), comment});
}

std::size_t fix_cursor::require_length() const {
    for (const std::u32string_view form : {U":REQUIRE", U"⍝!:REQUIRE"})
        if (oo_fix_same_word(rest().substr(0, form.size()), form)) return form.size();
    return 0;
}

bool fix_cursor::take(char32_t c) {
    if (peek() != c) return false;
    skip(1);
    return true;
}

bool fix_cursor::take_keyword(std::u32string_view upper_case) {
    if (!oo_fix_same_word(word(), upper_case)) return false;
    skip(upper_case.size());
    return true;
}

std::u16string fix_cursor::take(std::u32string_view found) {
    skip(found.size());
    return utf16_from_utf32(found);
}

std::u16string fix_cursor::take_type() {
    const std::u32string_view text = rest();
    std::size_t length = base_name().size();
    if (length == 0) return {};
    // The length grows on a match and can't be 0 then, so the answer is whether the character was
    // there. For String[,]& it goes from 6 through 7, 8 and 9 to 10.
    const auto follows = [&](char32_t c) { return length < text.size() && text[length] == c && ++length; };
    follows(U'&');
    while (follows(U'[')) {
        while (follows(U',')) {
        }
        if (!follows(U']')) oo_fix_error(*this, why::invalid_array_specification);
    }
    follows(U'&');
    return take(text.substr(0, length));
}

void oo_fix_error(fix_cursor& at, std::uint32_t message, std::u16string_view arguments) {
    ++at.errors;
    // An error with arguments is passed over here, as its number alone wouldn't give its text
    // again; a later one may be kept instead.
    if (at.first_message == 0 && arguments.empty()) at.first_message = message;
    if (!oo_latest_fix_fault)
        oo_latest_fix_fault = {at.line, at.column, utf8_from_utf16(dmx_message_text(message, arguments))};
    oo_report_fix_message(at, severity::error, message, arguments);
}

namespace {

class at_other_line {
    fix_cursor& at_;
    // These read through at_, so it has to be declared before them. They are set before the
    // constructor moves the cursor.
    const std::size_t line_ = at_.line, column_ = at_.column;

  public:
    at_other_line(fix_cursor& at, std::size_t line) : at_(at) { at.set_line(line); }
    ~at_other_line() {
        // Written directly, as set_line would put the column back to the first word.
        at_.line = line_;
        at_.column = column_;
    }
};

} // namespace

void oo_fix_error_at(fix_cursor& at, std::size_t other_line, std::uint32_t message, std::u16string_view arguments) {
    const at_other_line there(at, other_line);
    oo_fix_error(at, message, arguments);
}

void oo_fix_warning(fix_cursor& at, std::uint32_t message, std::u16string_view arguments) {
    oo_report_fix_message(at, severity::warning, message, arguments);
}

void oo_fix_warning_at(fix_cursor& at, std::size_t other_line, std::uint32_t message, std::u16string_view arguments) {
    const at_other_line there(at, other_line);
    oo_fix_warning(at, message, arguments);
}

void oo_fix_show_error_count(const fix_cursor& at) {
    if (at.errors != 0 && !at.quiet)
        show(severity::error, "Complete: " + std::to_string(at.errors) + (at.errors > 1 ? " errors." : " error."));
}

std::optional<std::u32string_view> oo_fix_source_operand(const fix_cursor& at, std::u32string_view ends) {
    std::u32string_view text = at.rest();
    const bool quoted = text.starts_with(U'"');
    if (quoted) text.remove_prefix(1);
    const std::size_t end = text.find_first_of(quoted ? U"\"" : ends);
    if ((quoted && end == text.npos) || text.starts_with(U'.')) return {};
    text = text.substr(0, end);
    // Where there are only blanks, the search gives npos, and npos + 1 is 0, so the text becomes
    // empty.
    return text.substr(0, text.find_last_not_of(U' ') + 1);
}

} // namespace zalvor
