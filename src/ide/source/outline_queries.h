// Questions to an outline: what stands at a place, what lies around a line, where a dotted name leads.
#pragma once

#include "ide/source/outline.h"

#include <initializer_list>

namespace zalvor {

// What kind of block is asked for: the code of its keyword, or one of these, which no keyword has. `class_like_block`
// is any definition that holds members.
constexpr int any_block = -1, class_like_block = 253;

const outline_block* oo_outline_keyword_at(const source_outline& outline, text_place at); // that begins there
const outline_block* oo_outline_closer_at(const source_outline& outline, text_place at);  // that ends there
struct outline_part { // the :Else, :Case or the like that stands at a place, and its block
    const outline_block* block = nullptr;
    const outline_keyword* part = nullptr;
};
outline_part oo_outline_segment_at(const source_outline& outline, text_place at);

const outline_block* oo_outline_innermost(const source_outline& outline, int line, int kind = any_block);
const outline_block* oo_outline_innermost_of(const source_outline& outline, int line, std::initializer_list<int> kinds);

// In the definition of `container_kind` that the line lies in: where its first member of `member_kind` begins. -1: it
// has none.
int oo_outline_first_member_line(const source_outline& outline, int line, int member_kind, int container_kind);

struct found_member {
    const outline_block* block = nullptr;
    const outline_block* container = nullptr; // null: the script itself
};
// Where "Shop.Item.Price" leads, in a source of so many lines. No block: nowhere.
found_member oo_outline_find_path(const source_outline& outline, int line_count, std::u32string_view dotted_name);

} // namespace zalvor
