/*
 * Indents a script line by line from the top, with depth_ counting the definitions open so far.
 * Blank and comment lines stay. Functions between ∇ signs and direct functions of several lines
 * are built and listed, and the listing replaces their lines. Other lines get new leading blanks
 * according to their keyword. The number of lines never changes, so positions in lines_ hold
 * throughout.
 */
#include "ide/source/script_format.h"

#include "classes/statements/fix_cursor.h"
#include "codes/token_codes.h"
#include "core/functions/function.h"
#include "session/colouring/line_facts.h"
#include "session/display/source_text.h"
#include "syntax/source/source_header.h"

#include <algorithm>
#include <optional>
#include <span>

namespace zalvor {

namespace {

using word_list = std::span<const std::u32string_view>;

// Without colons, because indent strips the colon before it compares.
constexpr std::u32string_view opening[] = {U"NAMESPACE", U"CLASS", U"INTERFACE", U"PROPERTY"};
constexpr std::u32string_view closing[] = {U"ENDNAMESPACE", U"ENDCLASS", U"ENDINTERFACE", U"ENDPROPERTY"};
constexpr std::u32string_view one_level_out[] = { // beside those that close one
    U"ELSE",       U"OVERWRITE", U"ACCESS",   U"USING",   U"RETURNS",  U"PARAMETERLIST", U"SIGNATURE",
    U"IMPLEMENTS", U"CASE",      U"CASELIST", U"IMPORTS", U"INCLUDES", U"REFERENCE"};

constexpr int blanks_per_level = 4;

// A line of nothing but blanks gives its length, which is still a valid start for substr.
std::size_t first_character(std::u32string_view line) { return std::min(line.find_first_not_of(U" \t"), line.size()); }

bool is_one_of(word_list words, std::u32string_view word) {
    return std::ranges::any_of(words, [=](std::u32string_view known) { return oo_fix_same_word(word, known); });
}

class script_formatter {
    std::vector<std::u32string> lines_;
    int depth_ = 0;

  public:
    explicit script_formatter(std::vector<std::u32string> lines) : lines_(std::move(lines)) {}

    std::vector<std::u32string> format() {
        // Each step answers a later line than it was given, so the loop ends. The order matters,
        // as depth_ depends on all lines above.
        for (std::size_t line = 0; line < lines_.size();) line = format_from(line);
        return std::move(lines_);
    }

  private:
    // Answers the line that comes next.
    std::size_t format_from(std::size_t first) {
        const std::u32string_view text = std::u32string_view(lines_[first]).substr(first_character(lines_[first]));
        if (text.empty() || text[0] == U'⍝') return first + 1;
        const bool has_dels = text[0] == U'∇';
        const scanned_header header = has_dels ? scanned_header{} : scan_header(text);
        // A header that isn't direct, without a ∇ before it, doesn't begin a function here and is
        // indented like any other line.
        if (!has_dels && !header.is_direct()) return indent(first);
        const std::optional<std::size_t> last = has_dels ? closing_del(first) : closing_brace(first);
        // Only this line is passed over; the ones below are then judged by themselves.
        if (!last) return first + 1;
        // Only a direct function can end where it begins, since closing_del starts one line
        // further down.
        if (*last == first) return indent(first);
        format_function(first, *last, has_dels);
        return *last + 1;
    }

    std::size_t indent(std::size_t line) {
        std::u32string& text = lines_[line];
        const std::size_t start = first_character(text);
        std::u32string_view word = std::u32string_view(text).substr(start);
        // A line number may come first, as in [3] :EndClass.
        if (word.starts_with(U'[')) word.remove_prefix(std::min(word.find(U']') + 1, word.size()));
        // Without a closing ], npos + 1 wraps to zero and nothing was removed, so the line doesn't
        // count as a keyword.
        word.remove_prefix(first_character(word));
        const bool is_keyword = word.starts_with(U':');
        if (is_keyword) word = word.substr(1, tok_name_length(word.substr(1)));
        const bool opens = is_keyword && is_one_of(opening, word), closes = is_keyword && is_one_of(closing, word);
        // At depth 2 both :EndClass and :Access stand at level 1, four blanks in, but only
        // :EndClass changes the depth for the lines below.
        const int level = depth_ - (closes || (is_keyword && is_one_of(one_level_out, word)));
        // At depth 0 such a word would get level -1, and its line keeps the blanks it has.
        if (level >= 0) text.replace(0, start, level * blanks_per_level, U' ');
        // Changes only after the line is placed, so an opener stands at the level outside it. An
        // end too many leaves the depth at zero.
        depth_ = std::max(depth_ + opens - closes, 0);
        return line + 1;
    }

    std::optional<std::size_t> closing_del(std::size_t first) const {
        open_brackets open;
        for (std::size_t line = first + 1; line < lines_.size(); ++line) {
            const std::u32string& text = lines_[line];
            // A ∇ inside open braces doesn't end the function. On a blank line the index equals
            // the size, where a string yields a null character.
            if (open.braces() == 0 && text[std::min(first_character(text), text.size())] == U'∇') return line;
            open = sess_read_line(text, open, source_kind::name_space, false).after;
        }
        return {};
    }

    // Reads the first line as well, so a function whose braces close there ends on it.
    std::optional<std::size_t> closing_brace(std::size_t first) const {
        open_brackets open;
        for (std::size_t line = first; line < lines_.size(); ++line) {
            open = sess_read_line(lines_[line], open, source_kind::name_space, false).after;
            if (open.braces() == 0) return line;
        }
        return {};
    }

    void format_function(std::size_t first, std::size_t last, bool has_dels) {
        // Works on a copy, so that a failure further down leaves the script as it was.
        std::vector<std::u32string> function(lines_.begin() + first, lines_.begin() + last + 1);
        // The builder gets the header and the last line without their ∇, with a blank in its place
        // to keep the columns.
        if (has_dels)
            for (std::u32string* const line : {&function.front(), &function.back()})
                (*line)[first_character(*line)] = U' ';
        if (tfn_build_from_lines(function) != definition_built) return;
        // The function just built is taken from reg.result, so nothing that sets it may come
        // between.
        std::vector<std::u32string> listed = disp_function_lines(reg.result.value);
        if (listed.empty()) return;
        // Keeps the line count: a shorter listing is filled up with empty lines, and a longer one
        // is cut.
        listed.resize(function.size());
        for (std::size_t i = 0; i < listed.size(); ++i) {
            const bool has_del = has_dels && (i == 0 || i + 1 == listed.size());
            std::u32string& line = listed[i];
            const std::size_t start = first_character(line);
            const bool is_comment = start < line.size() && line[start] == U'⍝';
            // A comment keeps its column. Only that of the last line follows the ∇, and the blanks go behind it:
            // "∇   ⍝ end" becomes "∇ ⍝ end   ".
            if (is_comment && has_del && start > 0) line = U' ' + line.substr(start) + std::u32string(start - 1, U' ');
            lines_[first + i] = line;
            // Comments within the function keep their column and so get no indentation.
            if (is_comment && !has_del) continue;
            // One column goes to the ∇, or to a blank in its place, so that the lines stay
            // aligned. At depth 2 the first line gets eight blanks and ∇, an inner one nine
            // blanks.
            lines_[first + i].insert(0, std::u32string(depth_ * blanks_per_level, U' ') + (has_del ? U'∇' : U' '));
        }
    }
};

} // namespace

std::vector<std::u32string> oo_script_autoformat(std::vector<std::u32string> lines) {
    return script_formatter(std::move(lines)).format();
}

} // namespace zalvor
