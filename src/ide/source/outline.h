// The blocks of a source: definitions, functions and control structures, with where they begin and end. Folding, the
// keywords that belong together and the tree beside the text come from it.
#pragma once

#include "session/colouring/source_colours.h"

#include <string>
#include <vector>

namespace zalvor {

struct outline_keyword { // that begins or ends a block, or one of its parts
    int line = 0, column = 0;
    std::uint8_t code = 0;
};

namespace outline_flag { // the same bits as in member_flag
enum flag : std::uint32_t {
    constructor = 2,
    accessor = 24, // a function within a :Property: both property_get and property_set
};
}

struct outline_block {
    std::u32string name = {};                       // of a definition or function
    std::vector<std::u32string> further_names = {}; // of a :Property that declares several
    outline_keyword opener = {}, closer = {};
    std::vector<outline_keyword> parts = {}; // :Else, :Case ...
    std::uint8_t depth = 0;
    std::uint32_t member = 0; // of a function: member_flag of its access, and outline_flag
    bool is_region = false;   // a run of lines that folds like a :Section

    int first_line() const { return opener.line; }
    int last_line() const { return closer.line; }
    std::uint8_t kind() const { return opener.code; }
    // A block on one line contains nothing.
    bool contains(int line) const { return first_line() < last_line() && line >= first_line() && line <= last_line(); }
};

using source_outline = std::vector<outline_block>; // in the order of the first lines

bool oo_is_foldable_kind(unsigned keyword);
source_outline oo_outline_after_colouring(source_colours& colours, const text_lines& lines);

// Folds away what lies around the one member of a script that is looked at.
source_outline oo_member_range_regions(line_range member, int line_count);

} // namespace zalvor
