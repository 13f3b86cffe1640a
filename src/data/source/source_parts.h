// What a source defines and where: its definitions, and the functions in and beside them. With this ⎕SRC finds a class
// again in a file that has changed.
#pragma once

#include "classes/statements/fix_cursor.h"

namespace zalvor {

struct source_part {
    std::size_t around; // index of the definition that it stands in
    std::size_t first_line, line_count;

    static constexpr std::size_t none = ~std::size_t(0);
};
std::vector<source_part> src_parts_of(const script_lines& lines);

// What a text defines, but for what stands within others. Nothing for one with a faulty header, which can't be fixed.
std::vector<std::u32string> src_names_defined(const script_lines& lines);

// Finds in the present text the part that begins at `first_line` of an older one: it has the same name, and stands in
// definitions of the same names.
std::optional<source_part> src_find_part(const script_lines& older, std::size_t first_line,
                                         const script_lines& present);

} // namespace zalvor
