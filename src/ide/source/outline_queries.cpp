/*
 * Answers questions by walking the outline from the front. Several walks stop early or take the
 * latest match as the innermost, so the outline must be in the order of first lines. Regions are
 * passed over, even when any kind is asked for. The pointers returned lead into the outline itself
 * and hold only until it is changed or destroyed.
 */
#include "ide/source/outline_queries.h"

#include "codes/token_codes.h"
#include "syntax/keywords.h"

#include <algorithm>
#include <utility>

namespace zalvor {

namespace {

// The column behind the keyword no longer counts: one displayed with 3 characters at column 4
// covers 4 to 6. A code without a row in the keyword table covers nothing.
bool covers(const outline_keyword& keyword, text_place at) {
    const keyword_row* const row = tok_keyword_row(keyword.code);
    const int length = row ? int(row->display.size()) : 0;
    return keyword.line == at.line && at.column >= keyword.column && at.column < keyword.column + length;
}

// The two special values are dealt with before the plain comparison, as neither is the code of a
// keyword.
bool is_of_kind(const outline_block& block, int kind) {
    if (kind == any_block) return true;
    if (kind != class_like_block) return block.kind() == kind;
    return block.kind() == control::class_ || block.kind() == control::interface || block.kind() == control::namespace_;
}

template <class MATCHES> const outline_block* find_block(const source_outline& outline, const MATCHES& matches) {
    const auto found = std::ranges::find_if(outline, matches);
    return found == outline.end() ? nullptr : &*found;
}

// Regions carry the code of a section, so without the first test they would answer to that kind
// and to any_block.
bool is_of_kinds(const outline_block& block, std::initializer_list<int> kinds) {
    return !block.is_region && std::ranges::any_of(kinds, [&](int kind) { return is_of_kind(block, kind); });
}

// The innermost block that holds all of `inner`. To ask for the block around the line before it won't do: that line may
// be the last one of a neighbour.
const outline_block* container_of(const source_outline& outline, const outline_block& inner,
                                  std::initializer_list<int> kinds) {
    const outline_block* innermost = nullptr;
    for (const outline_block& block : outline) {
        // Stops at blocks that begin on the same line, which keeps `inner` from being its own
        // container.
        if (block.first_line() >= inner.first_line()) break;
        // A later match begins further down and so lies deeper. With a namespace on 0 to 20 and a
        // class on 3 to 15, a function on 5 to 8 ends up with the class.
        if (block.last_line() >= inner.last_line() && is_of_kinds(block, kinds)) innermost = &block;
    }
    return innermost;
}

} // namespace

const outline_block* oo_outline_keyword_at(const source_outline& outline, text_place at) {
    return find_block(outline, [=](const outline_block& b) { return !b.is_region && covers(b.opener, at); });
}

const outline_block* oo_outline_closer_at(const source_outline& outline, text_place at) {
    return find_block(outline, [=](const outline_block& b) { return !b.is_region && covers(b.closer, at); });
}

// Needs no test for regions, since they are made without parts. Both pointers are null when
// nothing stands there.
outline_part oo_outline_segment_at(const source_outline& outline, text_place at) {
    for (const outline_block& block : outline)
        for (const outline_keyword& part : block.parts)
            if (covers(part, at)) return {&block, &part};
    return {};
}

const outline_block* oo_outline_innermost_of(const source_outline& outline, int line,
                                             std::initializer_list<int> kinds) {
    const outline_block* innermost = nullptr;
    for (const outline_block& block : outline) {
        if (block.first_line() > line) break;
        // Of several blocks that begin on the same line, the first one found stays.
        const bool lies_deeper = !innermost || block.first_line() > innermost->first_line();
        if (is_of_kinds(block, kinds) && block.contains(line) && lies_deeper) innermost = &block;
    }
    return innermost;
}

const outline_block* oo_outline_innermost(const source_outline& outline, int line, int kind) {
    return oo_outline_innermost_of(outline, line, {kind});
}

// Compares containers by pointer, so members of a definition nested in the wanted one don't count.
// Outside any such definition both sides are null, and the first member at the level of the script
// is found.
int oo_outline_first_member_line(const source_outline& outline, int line, int member_kind, int container_kind) {
    const outline_block* const container = oo_outline_innermost(outline, line, container_kind);
    for (const outline_block& block : outline) {
        // Both bits of the flag must be set; one alone doesn't make an accessor.
        const bool is_accessor = (block.member & outline_flag::accessor) == outline_flag::accessor;
        if (block.is_region || !is_of_kind(block, member_kind) || is_accessor) continue;
        if (container_of(outline, block, {container_kind}) == container) return block.first_line();
    }
    return -1;
}

found_member oo_outline_find_path(const source_outline& outline, int line_count, std::u32string_view dotted_name) {
    found_member found;
    int from = 0, to = line_count;
    while (!dotted_name.empty()) {
        // Without a further dot, find gives npos, and the min makes the segment reach to the end.
        const std::size_t dot = std::min(dotted_name.find(U'.'), dotted_name.size());
        const std::u32string_view segment = dotted_name.substr(0, dot);
        dotted_name.remove_prefix(std::min(dot + 1, dotted_name.size()));
        // The block found for the previous segment becomes the container of this one; for the
        // first segment it is null.
        found.container = std::exchange(found.block, nullptr);
        for (const outline_block& block : outline) {
            if (block.is_region || block.first_line() < from) continue;
            if (block.first_line() >= to) break;
            if (block.name == segment) {
                found.block = &block;
                break;
            }
            from = block.last_line() + 1; // what lies within it belongs to it
        }
        // One missing segment drops the container too, so no half of a path is answered.
        if (!found.block) return {};
        from = found.block->first_line() + 1;
        to = found.block->last_line();
    }
    return found;
}

} // namespace zalvor
