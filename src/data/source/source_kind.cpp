/*
 * Judges a text by its lines: what kind of source it is, whether it is one definition, and whether
 * lines stand outside its parts. Classification passes over lines that decide nothing and settles
 * the kind on the first one left. The other two tests walk on through the text, one counting open
 * definitions, the other measuring each line against the parts found.
 */
#include "data/source/source_kind.h"

#include "classes/script/fix_script.h"
#include "codes/err.h"
#include "data/source/source_parts.h"
#include "memory/values/pockutil.h"
#include "syntax/scan.h"

#include <algorithm>

namespace zalvor {

namespace {

bool begins_with(const fix_cursor& at, std::u32string_view upper_case) {
    return oo_fix_same_word(at.rest().substr(0, upper_case.size()), upper_case);
}

constexpr std::pair<std::u32string_view, source_kind> headers[] = {{U":CLASS", source_kind::a_class},
                                                                   {U":INTERFACE", source_kind::interface},
                                                                   {U":NAMESPACE", source_kind::name_space}};

const auto* header_at(const fix_cursor& at) {
    const auto found = std::ranges::find_if(headers, [&](const auto& row) { return begins_with(at, row.first); });
    return found == std::end(headers) ? nullptr : found;
}

// The scan gets a name table of its own. An error in it or in the analysis ends inside err_guard
// with `flags` still 0, so the swap that puts the old table back is reached and the line counts as
// no header.
std::uint32_t flags_of_header(std::u32string_view line) {    // 0: it is none of a function
    temp_entry names{std::exchange(reg.name_table, held{})}; // of the line that runs
    scan_carry carry;
    scanned_line scanned;
    std::uint32_t flags = 0;
    err_guard([&] {
        if (tok_scan(line, carry, scanned) == scan_result::done) flags = sym_analyse_header(scanned.tokens).flags;
    });
    std::swap(reg.name_table, names.value);
    return flags;
}

// Definitions, functions between dels and direct functions that stand in no other.
bool has_several(const script_lines& lines) {
    return std::ranges::count(src_parts_of(lines), source_part::none, &source_part::around) > 1;
}

// The order matters: function headers are tried before brackets, so a line that reads as a header
// is not taken for JSON or markup. A class, interface or namespace ignores `lead`. What fits no
// case is found, but as plain text.
source_verdict decide(const fix_cursor& at, source_kind lead) {
    const auto unless_several = [&](source_kind kind) {
        return source_verdict{true, has_several(at.lines) ? source_kind::several : kind, code_class::code};
    };
    if (begins_with(at, U"#!")) return {true, source_kind::executable, code_class::code};
    if (const auto* const header = header_at(at)) return unless_several(header->second);
    if (at.peek() == U'∇' && flags_of_header(at.rest().substr(1)) != 0) return unless_several(lead);
    // A traditional function without dels goes on to the last line, so nothing else can follow it.
    if (const std::uint32_t flags = flags_of_header(at.rest()); flags != 0)
        return flags & header::direct ? unless_several(lead) : source_verdict{true, lead, code_class::code};
    if (at.peek() == U'[' || at.peek() == U'{') return {true, source_kind::text, code_class::json};
    if (at.peek() == U'<') return {true, source_kind::markup, code_class::xml};
    return {true};
}

} // namespace

// A blank line leaves `lead` alone, a comment does not: a comment above a lone ∇r←f makes the
// answer `several`, a blank line above it leaves `function`.
source_verdict src_classify_lines(const script_lines& lines) {
    source_kind lead = source_kind::function; // what a function counts as: below a comment it is `several`
    fix_cursor at(lines, true);
    for (at.set_line(0); !at.past_last_line(); at.next_line()) {
        if (lines[at.line].find_first_not_of(U' ') == std::u32string::npos) continue;
        if (!at.at_end() && at.require_length() == 0 && !begins_with(at, U":SECTION")) return decide(at, lead);
        lead = source_kind::several;
    }
    return {};
}

// Traced: :Class A makes `open` 1, :EndClass brings it to 0 and sets `has_ended`, and one more
// line that isn't skipped answers false, even a :Require, which may stand in front. A definition
// still open at the end counts as one.
bool src_is_one_definition(const script_lines& lines) {
    int open = 0;
    bool has_ended = false;
    fix_cursor at(lines, true);
    for (at.set_line(0); at.skip_empty_lines(), !at.past_last_line(); at.next_line()) {
        const int opened = oo_definitions_opened(at);
        const bool stands_beside = open == 0 && opened <= 0 && at.require_length() == 0;
        if (has_ended || stands_beside) return false;
        open += opened;
        has_ended = open == 0 && opened < 0;
    }
    return open > 0 || has_ended;
}

bool src_runs_lines(const script_lines& lines) {
    const std::vector<source_part> parts = src_parts_of(lines);
    fix_cursor at(lines, true);
    at.set_line(0);
    at.skip_empty_lines();
    if (parts.empty() || parts.front().first_line != at.line) return false; // one function may stand without dels
    std::size_t end = 0;                                                    // of the parts so far
    for (auto part = parts.begin(); at.skip_empty_lines(), !at.past_last_line(); at.next_line()) {
        for (; part != parts.end() && part->first_line <= at.line; ++part)
            end = std::max(end, part->first_line + part->line_count);
        if (at.line >= end && at.peek() != U':') return true;
    }
    return false;
}

// An empty nested vector gives no lines. A matrix of characters as an item is a RANK ERROR, a
// number a DOMAIN ERROR.
script_lines src_lines_of(const pocket* vector) {
    if (!vector->is_nested()) err_signal(err::domain);
    script_lines lines;
    for (word i = 0; i < vector->item_count(); ++i) {
        const held line = vector->data<held>()[i];
        if (!line->is_character()) err_signal(err::domain);
        if (line->rank() > 1) err_signal(err::rank);
        lines.push_back(pock_to_u32(line.get()));
    }
    return lines;
}

action ibeam_classify_text() {
    const source_verdict verdict = src_classify_lines(src_lines_of(reg.right.get()));
    const std::int32_t items[] = {verdict.found, std::int32_t(verdict.kind), std::int32_t(verdict.is)};
    return give(pock_from_vector(element_type::int32, items, std::size(items)));
}

} // namespace zalvor
