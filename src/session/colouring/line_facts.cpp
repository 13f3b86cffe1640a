/*
 * Works out what one line means for its neighbours: the brackets open before and behind it, its
 * role, its label and its keywords. Each result's `after` is the `before` of the next line, so
 * lines have to be read in order. Lines that cannot matter return before the scan, and so do those
 * whose role is not plain.
 */
#include "session/colouring/line_facts.h"

#include "codes/token_codes.h"
#include "syntax/keywords.h"
#include "syntax/source/source_header.h"

#include <algorithm>

namespace zalvor {

namespace {

std::u32string_view without_leading_blanks(std::u32string_view text) {
    while (!text.empty() && tok_is_blank(text[0])) text.remove_prefix(1);
    return text;
}

// Most lines open no brace, and have no label and no keyword.
bool may_say_something(std::u32string_view text) {
    bool found = false;
    // ( and [ need no look: without a brace on the line, whatever they open is closed again at its
    // end.
    for (const char32_t c : text) found |= c == U':' || c == U'{' || c == U'}' || c == U'∇' || c == U';';
    return found;
}

line_role role_of(std::u32string_view text, const open_brackets& before, source_kind kind, bool is_first_line) {
    // Inside a direct function no line can be a header or a ∇ of its own.
    if (before.braces() > 0) return line_role::plain;
    const std::u32string_view line = without_leading_blanks(text);
    if (line.starts_with(U';')) return line_role::more_local_names;
    if (kind == source_kind::function && is_first_line) {
        const scanned_header header = scan_header(line);
        return header && !header.is_direct() ? line_role::header : line_role::plain;
    }
    if (!line.starts_with(U'∇')) return line_role::plain;
    const std::u32string_view behind = without_leading_blanks(line.substr(1));
    // A ∇ with nothing or only a comment behind it ends a definition, and any other begins one.
    return behind.empty() || behind[0] == U'⍝' ? line_role::definition_end : line_role::header;
}

bool has_clause(unsigned keyword) {
    return keyword == control::else_if || keyword == control::case_ || keyword == control::case_list;
}

} // namespace

bool open_brackets::close(char32_t bracket) {
    if (bracket == U'}') {
        const std::size_t brace = open_.rfind('{');
        if (brace == open_.npos) return false;
        // Drops the brace and all that was opened after it: } turns ({( into a single (.
        open_.resize(brace);
        return true;
    }
    // Unlike a brace, ) and ] close only the innermost bracket, and only one of their own kind.
    if (open_.empty() || open_.back() != (bracket == U')' ? '(' : '[')) return false;
    open_.pop_back();
    return true;
}

std::size_t open_brackets::end_line() {
    // Everything up to the last brace is kept. For ({[( that is 2, and the answer is 2 as well.
    const std::size_t brace = open_.rfind('{'), kept = brace == open_.npos ? 0 : brace + 1,
                      closed = open_.size() - kept;
    open_.resize(kept);
    return closed;
}

line_facts sess_read_line(std::u32string_view text, const open_brackets& before, source_kind kind, bool is_first_line) {
    // `after` starts as a copy of `before`, so the early returns pass the open brackets on
    // unchanged.
    line_facts facts{before, before};
    // The first line goes on in any case, since a function's header may have none of these
    // characters.
    if (!is_first_line && !may_say_something(text)) return facts;
    facts.role = role_of(text, before, kind, is_first_line);
    if (facts.role != line_role::plain) {
        const std::size_t del = text.find(U'∇');
        const bool has_del = del != text.npos && kind != source_kind::function;
        if (has_del) facts.keywords.push_back({std::uint32_t(del), 1, control::definition});
        return facts;
    }
    // Being shared, it must not be in use by two calls at the same time.
    static std::vector<line_keyword> keywords; // one for all lines, which each keep what they need
    keywords.clear();
    scan_state state(text);
    state.braces = before.braces();
    scan_line_start(state);
    while (!state.at_end()) {
        const scan_token token = scan_step(state);
        const char32_t first = text[token.start];
        if (token.kind == scan_token_kind::label) {
            facts.label_at = std::uint32_t(token.start);
            facts.label_length = std::uint32_t(token.length);
        } else if (token.kind == scan_token_kind::keyword) {
            keywords.push_back({std::uint32_t(token.start), std::uint32_t(token.length), std::uint8_t(token.value)});
            // Marks where the clause begins, with no length: behind a keyword at column 0 with 5
            // characters it stands at column 5.
            if (has_clause(token.value)) keywords.push_back({std::uint32_t(token.end()), 0, control::clause_end});
            // The scanner gives braces as keywords, so they are counted here and not among the
            // symbols.
            if (first == U'{') facts.after.open(first);
            if (first == U'}') facts.after.close(first);
        } else if (token.kind == scan_token_kind::symbol) {
            if (first == U'(' || first == U'[') facts.after.open(first);
            if (first == U')' || first == U']') facts.after.close(first);
        }
    }
    facts.after.end_line();
    facts.keywords.assign(keywords.begin(), keywords.end());
    return facts;
}

} // namespace zalvor
