/*
 * Takes the text before a cursor and works out which part of it can be completed and what kind of
 * thing may stand there. ed_completion_prefix drops leading blanks, lets ed_classify_line judge
 * the start of the line, then hands back a file argument, a command, or the name at the end. That
 * name comes from cc_completion_context or, in a very long line, from stepping backwards, and it
 * passes if sess_name_token_length covers it whole. Nothing is kept between calls.
 */
#include "session/completion/completion_prefix.h"

#include "codes/token_codes.h"
#include "runtime/settings/session_options.h"
#include "runtime/text/utf.h"
#include "spaces/space_paths.h"
#include "syntax/source/source_scan.h"

#include <algorithm>
#include <vector>

namespace zalvor {

namespace {

using namespace completing;

constexpr std::size_t longest_line = 2048; // that is read as a whole

// Folds the typed text alone, so `upper` has to be in capitals already.
bool begins_with(std::u32string_view text, std::u32string_view upper) {
    return text.size() >= upper.size() && std::equal(upper.begin(), upper.end(), text.begin(),
                                                     [](char32_t u, char32_t c) { return u == scan_upper_case(c); });
}

std::size_t skip_blanks(std::u32string_view text, std::size_t at = 0) {
    while (at < text.size() && tok_is_blank(text[at])) ++at;
    return at;
}

struct file_command {
    std::u32string_view name;
    std::uint32_t context; // 0: takes no file
};
// Expanded from the list of commands, without their routines. A name with small letters would
// match nothing, since begins_with compares capitals.
constexpr file_command commands[] = {
#define COMMAND(name, routine, completed_by) {U"" #name, completed_by},
#include "session/commands/commands.inc"
#undef COMMAND
};

// Something must follow the name, so )LOADX isn't taken for )LOAD. With any_file a separator must
// also occur behind it, and may follow the name directly.
bool takes_file(const file_command& row, std::u32string_view behind_parenthesis) {
    if (row.context == 0 || !begins_with(behind_parenthesis, row.name)) return false;
    const std::u32string_view rest = behind_parenthesis.substr(row.name.size());
    if (!(row.context & any_file)) return !rest.empty() && tok_is_blank(rest[0]);
    constexpr char32_t separator = U'/'; // a name without one belongs to the workspace
    const bool is_whole_word = !rest.empty() && (tok_is_blank(rest[0]) || rest[0] == separator);
    return is_whole_word && rest.find(separator) != rest.npos;
}

// Behind the command, an option and an opening quote.
std::size_t argument_start(std::u32string_view line, std::size_t at) {
    at = skip_blanks(line, at);
    // With )LOAD -x "ab and `at` 5, the option starts at 6 and ends at 8, the quote is at 9, and
    // 10 is returned.
    if (at < line.size() && line[at] == U'-') {
        while (at < line.size() && !tok_is_blank(line[at])) ++at;
        at = skip_blanks(line, at);
    }
    while (at < line.size() && line[at] == U'"') ++at;
    return at;
}

bool has_comment(std::u32string_view text) {
    bool quoted = false;
    for (const char32_t c : text) {
        if (c == U'⍝' && !quoted) return true;
        quoted ^= c == U'"';
    }
    return false;
}

// A name, perhaps dotted and perhaps only begun: it may end with its ⎕ or with a dot.
bool is_one_name(std::u32string_view text) {
    // sess_name_token_length leaves out a dot that nothing follows: ns. measures 2, so the dot
    // goes first to let the lengths agree. A dot alone stays and fails.
    if (text.size() > 1 && text.ends_with(U'.')) text.remove_suffix(1);
    return !text.empty() && sess_name_token_length(text) == text.size();
}

bool can_be_completed(std::u32string_view word, std::uint32_t context) {
    if (word.starts_with(U':') && !(context & plain_colons)) return word.size() == 1 || is_one_name(word.substr(1));
    return is_one_name(word);
}

std::optional<std::u32string> name_at_end(std::u32string_view text, std::uint32_t context) {
    if (text.size() <= longest_line) {
        // The scan may return an expression such as (x y).su, which can_be_completed then refuses
        // as it is no plain name.
        std::optional<std::u32string> whole = cc_completion_context(text, text.size());
        return whole && can_be_completed(*whole, context) ? whole : std::nullopt;
    }
    // cc_completion_context gives up on such a line, so single characters decide here; quotes and
    // comments further left play no part.
    std::size_t start = text.size();
    while (start > 0) {
        const unsigned kind = tok_char_token(text[start - 1]);
        if (kind != char_class::letter && kind != char_class::digit && kind != char_class::dot &&
            kind != char_class::hash && kind != char_class::quad)
            break;
        --start;
    }
    const std::u32string_view word = text.substr(start);
    return can_be_completed(word, context) ? std::optional(std::u32string(word)) : std::nullopt;
}

// The chain of segments that is being read at one level of brackets.
struct chain {
    char32_t closer; // of the bracket around it
    std::size_t start;
    bool goes_on = false; // a dot came last
};

} // namespace

classified_line ed_classify_line(std::u32string_view line, std::uint32_t context) {
    if (line.empty()) return {0};
    if (line[0] == U']') return {user_commands};
    if (line[0] == U':') {
        // With the option of multi-line input, control structures can be typed in the session, too.
        const std::uint32_t without_keywords = cfg_options.line_editor ? plain_colons : plain_colons | in_session;
        return {context & without_keywords ? std::uint32_t(names) : std::uint32_t(names | keywords)};
    }
    if (line[0] != U')' || context & (plain_colons | in_array)) return {names};
    for (const file_command& row : commands) {
        if (!takes_file(row, line.substr(1))) continue;
        const std::size_t at = argument_start(line, 1 + row.name.size());
        // Behind a command a comment turns the line back into one of names, and
        // ed_completion_prefix then ignores the argument's position.
        return {has_comment(line.substr(at)) ? std::uint32_t(names) : row.context, at};
    }
    return {std::uint32_t(context & in_session ? names | system_commands : names)};
}

// Completes at the end of a word: with the cursor at 1 in ab there is no text, at 2 in ab) it is
// ab.
completion_word ed_completion_prefix(std::u32string_view line, std::size_t cursor, std::uint32_t context) {
    constexpr std::u32string_view ends_word = U" \t})]";
    const bool is_apart = cursor > line.size(); // a click to the right of the text leads there
    if (is_apart || (cursor < line.size() && ends_word.find(line[cursor]) == ends_word.npos))
        return {names | context, {}};
    const std::size_t start = skip_blanks(line.substr(0, cursor));
    const std::u32string_view typed = line.substr(start, cursor - start);
    if (context & evaluation) return {context, std::u32string(typed)};

    classified_line found = ed_classify_line(typed, context);
    if (found.context & (files | folders))
        return {found.context | context, std::u32string(typed.substr(found.argument_at))};
    // The word keeps its ) or ]. Once more than one name follows, the line counts as one of names
    // and its end is searched instead.
    const bool is_command = found.context & (user_commands | system_commands);
    if (is_command) {
        if (typed.size() == 1 || is_one_name(typed.substr(1))) return {found.context | context, std::u32string(typed)};
        found.context = names;
    }
    return {found.context | context, name_at_end(typed, context)};
}

// Keeps one chain for each open bracket. In a+ns.(x y).su the + moves the start to 2, the dot lets
// the bracket join the chain, and its inside is read on a level of its own. After the ) the outer
// start is still 2, so the result is ns.(x y).su.
std::optional<std::u32string> cc_completion_context(std::u32string_view line, std::size_t cursor) {
    if (line.size() > longest_line) return {};
    line = line.substr(0, cursor);
    // No bracket equals the outermost closer 0, so a closing bracket too many clears `matches`.
    std::vector<chain> levels{{0, 0}};
    bool matches = true;
    scan_state state(line);
    scan_line(state, [&](const scan_token& token, scan_state&) {
        using enum scan_token_kind;
        chain& at = levels.back();
        const char32_t first = line[token.start];
        switch (token.kind) {
        case idiom: return;
        case comment:
        case unclosed_text: matches = false; return;
        case blanks:
            at.start = token.end();
            at.goes_on = false;
            return;
        case keyword:
        case bad_keyword:
            // A keyword keeps its colon, and the branches below leave such a token alone.
            if (first == U':') at.start = token.start;
            break;
        case symbol:
        case error:
        case separator:
        case label_colon: break;
        default: // a segment
            if (!at.goes_on) at.start = token.start;
            at.goes_on = false;
            return;
        }
        if (first == U'(' || first == U'{' || first == U'[') {
            // A [ indexes what stands before it, so in a[1].b the start stays at a.
            if (!at.goes_on && first != U'[') at.start = token.start;
            constexpr std::u32string_view openers = U"({[", closers = U")}]";
            // This may move the levels in memory: `at` must not be used afterwards.
            levels.push_back({closers[openers.find(first)], token.end()});
        } else if (first == U')' || first == U'}' || first == U']') {
            matches &= at.closer == first;
            if (levels.size() > 1) levels.pop_back();
            // The closed bracket now counts as a finished segment of the outer chain, which needs
            // a dot to go on.
            levels.back().goes_on = false;
        } else if (first == U'.' && token.start > at.start) {
            at.goes_on = true; // else it is an operator, as in ∘.f
        } else if (first != U':') {
            at.start = token.end();
            at.goes_on = false;
        }
    });
    // With a bracket still open the innermost level counts: a.(b.c gives b.c.
    std::u32string_view found = line.substr(std::min(levels.back().start, line.size()));
    if (!matches || found.empty()) return {};
    const bool has_steps = found.find(U".#") != found.npos && found.find_first_of(U"([{") == found.npos;
    return has_steps ? utf32_from_utf16(ns_normalise_path(utf16_from_utf32(found))) : std::u32string(found);
}

std::size_t sess_name_token_length(std::u32string_view text, unsigned options) {
    if (text.empty()) return 0;
    const auto starts = [&](char32_t c, name_start::option option) {
        return options & option && text[0] == c && text.size() > 1 && tok_char_token(text[1]) == char_class::letter;
    };
    // The condition gives 0 or 1, the number of characters before the name.
    std::size_t at = text[0] == U'⎕' || starts(U')', name_start::system_command) ||
                     starts(U']', name_start::user_command) || starts(U':', name_start::keyword);
    for (;;) {
        const std::u32string_view rest = text.substr(at);
        const std::size_t roots = std::min(rest.find_first_not_of(U'#'), rest.size());
        // At most two # make one segment, so ### measures 2.
        const std::size_t length = roots > 0 ? std::min<std::size_t>(roots, 2) : tok_name_length(rest);
        at += length;
        // A dot counts if a letter or # follows: #.ab.c+1 grows from 1 to 4 to 6, while ab. stays
        // at 2.
        const bool goes_on = length > 0 && !(options & name_start::undotted) && at + 1 < text.size() &&
                             text[at] == U'.' &&
                             (text[at + 1] == U'#' || tok_char_token(text[at + 1]) == char_class::letter);
        if (!goes_on) return at;
        ++at;
    }
}

} // namespace zalvor
