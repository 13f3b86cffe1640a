/*
 * Colours session lines and whole sources, and tells from the result which blocks are still open.
 * Session lines need only the brackets left by the line before, while other sources go through
 * source_colours, which pairs keywords over the whole text. The checks look for the unmatched
 * codes that this leaves behind. wrong_keyword_search works without colours: it is fed line by
 * line and then asked for the keyword that does not fit.
 */
#include "session/colouring/source_check.h"

#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "codes/token_codes.h"
#include "memory/heap/memory1.h"
#include "memory/values/heldlist.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"
#include "session/colouring/colour_codes.h"
#include "session/colouring/line_colours.h"
#include "session/colouring/source_colours.h"
#include "spaces/stack.h"
#include "spaces/symtab.h"
#include "syntax/keywords.h"

#include <algorithm>

namespace zalvor {

namespace {

// In the session a name is local when a function on the stack has localised it. While the workspace is cleared, the log
// shows without one.
colour_code judge_by_workspace(std::u32string_view name) {
    // The name must not be empty, as its first character is read at once.
    const bool is_system_name = name[0] == U'⎕';
    const symtab_entry* const entry = reg.current_table.empty() ? nullptr : sym_lookup_text(utf16_from_utf32(name));
    const bool is_local = entry && entry->type & symtab_entry::localised;
    if (is_system_name) return is_local ? colour_code::local_system_variable : colour_code::system_variable;
    return is_local ? colour_code::local_name : colour_code::name;
}

struct lines_and_kind {
    std::vector<std::u32string> lines;
    source_kind kind = source_kind::function;
};

// Takes a vector of character scalars or vectors. Anything else signals a domain or rank error, so
// no partial list is returned.
std::vector<std::u32string> lines_of(held nested) {
    if (!nested->is_nested()) err_signal(err::domain);
    if (nested->rank() != 1) err_signal(err::rank);
    std::vector<std::u32string> lines;
    for (const held line : std::span(nested->items(), nested->item_count())) {
        if (!line->is_array() || !line->is_character()) err_signal(err::domain);
        if (line->rank() > 1) err_signal(err::rank);
        lines.push_back(pock_to_u32(line.get()));
    }
    return lines;
}

lines_and_kind source_in(const slot& argument) {
    const held given = argument.value;
    if (!given->is_array() || !given->is_nested()) err_signal(err::domain);
    // A pair counts as lines with a kind only if its first item is nested itself. Two lines of
    // plain text are a pair too, but their items are simple, so they are read as a source of two
    // lines.
    const bool has_kind = given->rank() == 1 && given->item_count() == 2 && given->items()[0]->is_nested();
    if (!has_kind) return {lines_of(given)};
    const held kind = given->items()[1];
    if (!kind->is_array() || !kind->is_numeric()) err_signal(err::domain);
    return {lines_of(given->items()[0]),
            source_kind(pock_require_numeric_singleton(kind, 0, INT32_MAX, why::invalid_right_argument))};
}

bool opens_block(const keyword_row* keyword) { return keyword && keyword->indent_after > 0; }

} // namespace

// A session line typed while a direct function is the nearest function level is read as if inside
// its braces. A command line is not, which lets its ) or ] be seen as a command.
open_brackets sess_open_in_session(std::u32string_view line, std::size_t prompt_length) {
    open_brackets open;
    if (sess_command_at(line, prompt_length) != line.npos) return open;
    const si_frame* const level = si_nearest_function_level(si_top());
    if (level && si_is_direct_level(level)) open.open(U'{');
    return open;
}

// `open` goes in as the state before the line and comes back as the state behind it, ready for the
// next line.
std::vector<colour_code> sess_colour_session_line(std::u32string_view line, std::size_t prompt_length,
                                                  open_brackets& open) {
    const line_facts facts = sess_read_line(line, open, source_kind::session, false);
    open = facts.after;
    return sess_colour_line(line, facts, {source_kind::session, false, prompt_length}, judge_by_workspace);
}

coloured_source sess_colour_lines(std::span<const std::u32string> lines, source_kind kind) {
    coloured_source codes;
    if (kind == source_kind::session) {
        // Names are judged by the workspace here and keywords are not paired, so no unmatched
        // codes come from this branch.
        open_brackets open;
        for (const std::u32string& line : lines) {
            const line_facts facts = sess_read_line(line, open, kind, false);
            open = facts.after;
            codes.push_back(sess_colour_line(line, facts, {kind, false}, judge_by_workspace));
        }
        return codes;
    }
    text_lines text;
    line_change all;
    for (const std::u32string& line : lines) all.lines.push_back(std::make_unique<text_line>(text_line{line}));
    text.replace(std::move(all));
    source_colours colours(text, kind);
    // Has to come before the codes are fetched, since sess_check_source relies on the unmatched
    // marks.
    colours.pair_keywords();
    for (int line = 0; line < int(lines.size()); ++line) codes.push_back(colours.codes(line));
    return codes;
}

// Answers for the first unmatched keyword and stops there, even if that keyword opens no block and
// the answer is none. last_code is the last one before that point other than a blank or a comment,
// and stays as it was if there is no such code.
open_block sess_check_source(std::span<const std::u32string> lines, source_kind kind, colour_code& last_code) {
    for (const auto& line : sess_colour_lines(lines, kind))
        for (const colour_code code : line) {
            if (is_unmatched_code(code)) {
                // Unmatched colours follow the keyword numbers as the usual ones do, so the
                // distance from first_unmatched is the keyword.
                const unsigned keyword = unsigned(code) - unsigned(colour_code::first_unmatched);
                switch (keyword) {
                case control::open_brace: return open_block::braces;
                case control::class_:
                case control::interface:
                case control::namespace_: return open_block::script;
                default:
                    return opens_block(tok_keyword_row(keyword)) ? open_block::control_structure : open_block::none;
                }
            }
            if (code != colour_code::comment && code != colour_code::blank) last_code = code;
        }
    return open_block::none;
}

open_block sess_check_source_state(std::span<const std::u32string> lines, typed_source typed) {
    constexpr auto brace_close = colour_code(unsigned(colour_code::first_keyword) + control::close_brace);
    colour_code last = colour_code::none;
    open_block open = open_block::none;
    if (typed == typed_source::any || typed == typed_source::script)
        open = sess_check_source(lines, source_kind::name_space, last);
    // Reached when the text is no script or when nothing was open in it as one. This pass then
    // sets `last` anew, so the code tested below comes from reading the text as a function.
    if (open == open_block::none && typed != typed_source::script)
        open = sess_check_source(lines, source_kind::function, last);
    return typed == typed_source::direct_function && last != brace_close ? open_block::after_braces : open;
}

// Answers whether the source may end with this line. It may if the depth is at or below zero
// before the line or at any keyword in it; for a script the answer is always yes.
bool wrong_keyword_search::read(std::u32string_view line) {
    const line_facts facts = sess_read_line(line, open_, source_kind::function, false);
    bool may_end = typed_ == typed_source::script || depth_ <= 0;
    for (const line_keyword& keyword : facts.keywords) {
        const bool is_definition = keyword.code >= control::class_ && keyword.code <= control::end_namespace;
        // For a script only the keywords from class_ to end_namespace count, and the rest are left
        // out of the matching too.
        if (typed_ == typed_source::script && !is_definition) continue;
        // keywords_ and words_ grow together, so that found() can use the place of one in the
        // other.
        keywords_.push_back({keyword.code});
        words_.emplace_back(line.substr(keyword.column, keyword.length));
        // Followed keyword by keyword, because a } has to be checked against the braces open at
        // that very place. The state behind the whole line replaces it after the loop.
        if (keyword.code == control::open_brace) open_.open(U'{');
        const bool is_superfluous = keyword.code == control::close_brace && !open_.close(U'}');
        const keyword_row& row = *tok_keyword_row(keyword.code);
        depth_ += is_superfluous ? 1 : row.indent_before; // what is around such a brace never ends
        // Tested between the two steps: at depth 1 an indent_before of -1 gives 0, and the source
        // may end here even if indent_after raises the depth again.
        may_end |= depth_ <= 0;
        depth_ += row.indent_after;
    }
    open_ = facts.after;
    return may_end;
}

std::u32string wrong_keyword_search::found() const {
    std::vector<ctrl_keyword> keywords = keywords_; // matching changes them
    const ctrl_keyword* const misfit = ctrl_misfit(keywords);
    const std::u32string word = misfit ? words_[misfit - keywords.data()] : U"";
    // Only words with a colon are reported. For a brace, for the empty word of a clause end and
    // for no misfit at all the answer is empty.
    return word.starts_with(U':') ? word : U"";
}

// Takes its source from the right argument and gives back a list with one vector of 16-bit codes
// for each line, as long as the line's codes.
action sess_colour_source() {
    const lines_and_kind source = source_in(reg.right);
    held_list coloured;
    for (const auto& codes : sess_colour_lines(source.lines, source.kind)) {
        pocket* const line = pock_new(element_type::int16, 1, codes.size());
        std::ranges::transform(codes, line->data<std::int16_t>(), [](colour_code c) { return std::int16_t(c); });
        coloured.push(line);
    }
    return give(coloured.finish());
}

} // namespace zalvor
