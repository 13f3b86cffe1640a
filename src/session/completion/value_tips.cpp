/*
 * Finds the name at a column of a line and turns its value into a few lines of text with a colour.
 * The functions that return spans split the line into tokens with scan_line and look at nothing
 * but the text. sess_vtip_remote takes such a span, looks the name up, and formats its value under
 * a time limit and an error guard, passing it through reg.right and reg.result.
 */
#include "session/completion/value_tips.h"

#include "codes/err.h"
#include "core/doors/callin.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"
#include "session/display/disp.h"
#include "session/display/source_text.h"
#include "session/time_limit.h"
#include "spaces/levels.h"
#include "syntax/source/source_scan.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr double longest_wait = 0.5; // seconds

// The first rows and columns are enough, and formatting the rest could take long.
std::vector<std::u32string> value_lines(const tip_limits& limits) {
    // Works on reg.right, which lines_of has to fill first, and leaves the text in reg.result.
    disp_format_array(disp_mode::format);
    const pocket* const text = reg.result.get();
    if (!text->is_character()) return {};
    const std::u32string all = pock_to_u32(text);
    const std::size_t width = text->rank() == 0 ? 1 : text->shape()[text->rank() - 1];
    std::vector<std::u32string> lines;
    // Cuts the text by its last axis: with shape 3 400 and 256 columns, pieces of 256 start at 0,
    // 400 and 800. A width of 0 means an empty text, so the loop doesn't run.
    for (std::size_t at = 0; at < all.size() && lines.size() < limits.rows; at += width)
        lines.push_back(all.substr(at, std::min(width, limits.columns)));
    // An empty value still gets a tip, with one empty line.
    if (lines.empty()) lines.emplace_back();
    return lines;
}

bool is_shown(held value) {
    return value.is_pocket() && (value->is_array() || ns_is_space(value) || is_tfn(value) || is_dfn(value));
}

std::vector<std::u32string> lines_of(held value, const tip_limits& limits) {
    std::vector<std::u32string> lines;
    if (is_tfn(value) || is_dfn(value)) {
        lines = disp_function_lines(value);
        lines.resize(std::min(lines.size(), limits.rows));
        for (std::u32string& line : lines) line.resize(std::min(line.size(), limits.columns));
        return lines;
    }
    reg.right.share(value);
    return value_lines(limits);
}

// What is longer is no code but a value, such as a hundred million numbers. The rest isn't read at each key.
std::u32string_view code_in(std::u32string_view line) {
    // A line of 70000 characters whose first blank from 65536 on is at 65540 is read up to there;
    // columns beyond find no name.
    constexpr std::size_t longest = 1 << 16;
    return line.substr(0, line.find(U' ', longest)); // where no name is cut
}

} // namespace

// In a+ns.sub.x, column 6 gives 2 to 8: `sub` takes over the start of `ns`, and the scan stops
// before x. A column on a dot gives none.
std::optional<column_span> sess_name_at(std::u32string_view line, std::size_t column) {
    line = code_in(line);
    std::optional<column_span> found;
    column_span chain;
    bool goes_on = false;
    scan_state state(line);
    scan_line(state, [&](const scan_token& token, scan_state& next) {
        using enum scan_token_kind;
        if (token.kind == idiom) return;
        const bool is_segment = token.kind == name || token.kind == label || token.kind == space;
        if (is_segment) {
            chain = {goes_on ? chain.start : token.start, token.end()};
            if (column >= token.start && column < token.end()) found = chain;
        }
        const bool is_dot = token.kind == symbol && line[token.start] == U'.';
        // The chain starts out as 0 to 0, so a dot at the very start of the line would seem to
        // follow a name without the last test.
        goes_on = is_dot && chain.end == token.start && token.start > 0;
        if (token.end() > column) next.position = line.size();
    });
    return found;
}

std::optional<column_span> sess_name_at_caret(std::u32string_view line, std::size_t column) {
    const std::optional<column_span> name = sess_name_at(line, column);
    return name || column == 0 ? name : sess_name_at(line, column - 1);
}

std::optional<column_span> sess_variable_at_caret(std::u32string_view line, std::size_t column) {
    std::optional<column_span> found = sess_name_at_caret(line, column);
    if (found) return found;
    line = code_in(line);
    scan_state state(line);
    scan_line(state, [&](const scan_token& token, scan_state&) {
        if (token.kind == scan_token_kind::system_variable && column >= token.start && column <= token.end())
            found = column_span{token.start, token.end()};
    });
    // A name and its dot need two characters. In ns.⎕IO the variable starts at 3, column 1 finds
    // ns, and the span becomes 0 to 6.
    if (!found || found->start < 2 || line[found->start - 1] != U'.') return found;
    const std::optional<column_span> space = sess_name_at(line, found->start - 2);
    return column_span{space ? space->start : found->start, found->end};
}

std::optional<value_tip> sess_vtip_remote(std::u32string_view line, std::size_t column, tip_limits limits) {
    const std::optional<column_span> span = sess_name_at(line, column);
    if (!span) return {};
    std::optional<value_tip> tip;
    const exec_context aside;
    const time_limit limit(longest_wait);
    ws_interrupts_armed = true;
    err_guard([&] {
        const std::u32string_view name = line.substr(span->start, span->end - span->start);
        const symtab_entry* const entry = ns_lookup_dotted(utf16_from_utf32(name));
        if (!entry || !is_shown(entry->value)) return;
        // Holds the value while it is formatted. The entry isn't read again once formatting
        // begins.
        const temp_entry value{pock_share(entry->value)};
        const name_class is = entry->classified();
        // Assigned as the last step, so work that is broken off leaves no tip.
        tip = value_tip{*span, is, sess_value_token_kind(value.value), lines_of(value.value, limits)};
    });
    return tip;
}

// The value must be a pocket, which is_shown has made sure of above. Mixed and nested arrays get
// no colour.
colour_code sess_value_token_kind(held value) {
    if (value->is_array()) {
        if (value->is_numeric()) return colour_code::number;
        return value->is_character() ? colour_code::text : colour_code::none;
    }
    if (is_dfn(value)) return colour_code::primitive;
    return ns_is_space(value) ? colour_code::space : colour_code::none;
}

} // namespace zalvor
