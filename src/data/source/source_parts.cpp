/*
 * Finds in one pass over the lines where definitions and functions begin and end, and finds a part
 * of one text again in another. src_parts_of keeps the open definitions, the ∇ switch and the
 * brace depth as its state, and notes for each part the index of the definition around it. The
 * other two functions use this list: one takes the outermost names, the other climbs outwards in
 * both texts at once.
 */
#include "data/source/source_parts.h"

#include "classes/script/fix_script.h"
#include "data/source/source_kind.h"
#include "syntax/source/source_header.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr std::size_t nowhere = source_part::none;

bool begins_direct_function(fix_cursor at) { return !at.take(at.name()).empty() && at.take(U'←') && at.take(U'{'); }

// A quote stops the counting and the next one resumes it; a doubled quote within a text switches
// twice and so changes nothing. For 'a{'{ the answer is 1.
int braces_opened(const fix_cursor& at) {
    int opened = 0;
    bool quoted = false;
    for (const char32_t c : at.code()) {
        quoted ^= c == U'\'';
        if (!quoted) opened += (c == U'{') - (c == U'}');
    }
    return opened;
}

std::u32string_view name_of(const script_lines& lines, const source_part& part) {
    fix_cursor at(lines, true);
    at.set_line(part.first_line);
    if (oo_definitions_opened(at) == 0) return scan_header(lines[part.first_line]).name(lines[part.first_line]);
    at.skip(at.word().size());
    return at.name();
}

} // namespace

std::vector<source_part> src_parts_of(const script_lines& lines) {
    std::vector<source_part> parts;
    std::vector<std::size_t> definitions; // that have not ended
    std::size_t function = nowhere;       // that has not ended
    bool in_dels = false;
    int braces = 0;
    fix_cursor at(lines, true);
    const auto begin = [&] {
        parts.push_back({definitions.empty() ? nowhere : definitions.back(), at.line, 1});
        return parts.size() - 1;
    };
    const auto end = [&](std::size_t part) { parts[part].line_count = at.line - parts[part].first_line + 1; };
    for (at.set_line(0); !at.past_last_line(); at.next_line()) {
        const int opened = oo_definitions_opened(at);
        // Within braces ∇ is a direct function's call of itself, so it is a border only outside
        // them. The same sign opens and closes; in_dels tells which.
        if (braces <= 0 && at.peek() == U'∇') {
            in_dels ? end(function) : void(function = begin());
            in_dels = !in_dels;
        } else if (braces > 0 || in_dels) {
            // a function's own line
        } else if (opened > 0) {
            definitions.push_back(begin());
        } else if (opened < 0 && !definitions.empty()) {
            end(definitions.back());
            definitions.pop_back();
        } else if (begins_direct_function(at)) {
            function = begin();
        }
        // Braces that open and close on one line never get here as open, and the part keeps the
        // count of 1 that begin gave it.
        const bool was_open = braces > 0;
        braces += braces_opened(at);
        if (was_open && braces <= 0 && !in_dels && function != nowhere) end(function);
    }
    if (definitions.empty() && !in_dels && braces <= 0) return parts;
    at.set_line(lines.size() - 1); // the text has been cut short
    for (const std::size_t open : definitions) end(open);
    if ((in_dels || braces > 0) && function != nowhere) end(function);
    return parts;
}

std::vector<std::u32string> src_names_defined(const script_lines& lines) {
    if (src_classify_lines(lines).is != code_class::code) return {};
    fix_cursor at(lines, true);
    at.set_line(0);
    at.skip_empty_lines();
    const scanned_header first = scan_header(at.rest());
    const bool is_without_dels = first && !first.is_direct() && at.peek() != U'∇'; // it goes on to the last line
    if (is_without_dels) return {std::u32string(first.name(at.rest()))};
    std::vector<std::u32string> names;
    for (const source_part& one : src_parts_of(lines))
        if (one.around == nowhere) names.emplace_back(name_of(lines, one));
    // One part without a name empties the whole answer.
    return std::ranges::find(names, U"") == names.end() ? names : std::vector<std::u32string>();
}

std::optional<source_part> src_find_part(const script_lines& older, std::size_t first_line,
                                         const script_lines& present) {
    const std::vector<source_part> before = src_parts_of(older), now = src_parts_of(present);
    const auto wanted = std::ranges::find(before, first_line, &source_part::first_line);
    if (wanted == before.end()) return {};
    const auto is_wanted = [&](const source_part& one) {
        const source_part *old = &*wanted, *found = &one;
        // Both chains must run out together: an f within A is not an f that stands alone, though
        // the first round finds equal names.
        for (;; old = &before[old->around], found = &now[found->around]) {
            if (name_of(older, *old) != name_of(present, *found)) return false;
            if (old->around == nowhere || found->around == nowhere) return old->around == found->around;
        }
    };
    const auto found = std::ranges::find_if(now, is_wanted);
    return found == now.end() ? std::nullopt : std::optional(*found);
}

} // namespace zalvor
