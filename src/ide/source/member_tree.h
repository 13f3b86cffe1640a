// The definitions of a script as a tree: below the script, a class, a namespace or a section come groups such as
// [Methods], and below these their members.
#pragma once

#include "ide/source/outline.h"
#include "session/text/text_lines.h"

namespace zalvor {

// What a row stands for. A group has the number of its members and some hundred more. The explorer's tree shows such
// rows, too, and tells them by their numbers from its others, which lie below 768.
namespace member_kind {
enum : int {
    definition = 768, // a class, or the script itself
    field = 790,
    property = 791,
    method = 799,
    constructor = 868,
    section = 870,
    name_space = 871,
    fields = 890,
    properties = 891,
    methods = 899,
    classes = 962,
    constructors = 968,
    sections = 970,
    name_spaces = 971,
    last = 1023
};
}

constexpr bool oo_is_member_group(int kind) {
    using namespace member_kind;
    return kind == fields || kind == properties || kind == methods || (kind >= classes && kind < last);
}

struct member_row {
    std::u32string text;
    int depth = 0, kind = 0, picture = 0;
    line_range lines = {}; // none: a group
};

// From top to bottom. The first row is the script; what stands in a function belongs to nobody here.
std::vector<member_row> oo_member_tree(const source_outline& outline, const std::u32string& name, int line_count);

} // namespace zalvor
