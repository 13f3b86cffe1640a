/*
 * Turns the flat outline of a script into the rows of a tree. The blocks first become a list in
 * which each member names its children by their index, with the script at 0; then a stack walks
 * this list and writes a row for each member, under a head for each group that isn't empty. Groups
 * follow the order of their table, and members that of the outline.
 */
#include "ide/source/member_tree.h"

#include "spaces/records/class_records.h"
#include "syntax/keywords.h"

#include <algorithm>
#include <optional>

namespace zalvor {

namespace {

// Places in the strip of pictures called CLASSES.
enum picture { blank, variable, function, operation, folder, class_picture = 8, interface_picture, method, property };

struct group_row {
    int kind, of_members;
    std::u32string_view text;
    bool holds_members = false;
};
// In the order in which the tree shows them. Each kind of member that `kind_of` knows needs its group.
constexpr group_row groups[] = {
    {member_kind::constructors, member_kind::constructor, U"[Constructors]"},
    {member_kind::fields, member_kind::field, U"[Fields]"},
    {member_kind::properties, member_kind::property, U"[Properties]"},
    {member_kind::methods, member_kind::method, U"[Methods]"},
    {member_kind::classes, member_kind::definition, U"[Classes]", true},
    {member_kind::name_spaces, member_kind::name_space, U"[Namespaces]", true},
    {member_kind::sections, member_kind::section, U"[Sections]", true},
};

// For a kind without a row this is the table's end, not null, and members_of reads through it
// unchecked.
const group_row* group_of(int kind_of_member) {
    return std::ranges::find(groups, kind_of_member, &group_row::of_members);
}

std::optional<int> kind_of(const outline_block& block) { // nothing: it is no member
    if (block.is_region || block.name.empty()) return {};
    switch (block.kind()) {
    case control::definition:
        if (block.member & outline_flag::constructor) return member_kind::constructor;
        return block.member & outline_flag::accessor ? std::nullopt : std::optional<int>(member_kind::method);
    case control::open_brace: return member_kind::method;
    case control::field: return member_kind::field;
    case control::property: return member_kind::property;
    case control::class_:
    case control::interface: return member_kind::definition;
    case control::namespace_: return member_kind::name_space;
    case control::section: return member_kind::section;
    default: return {};
    }
}

int picture_of(const outline_block& block) {
    switch (*kind_of(block)) {
    case member_kind::field: return variable;
    case member_kind::property: return property;
    case member_kind::definition: return block.kind() == control::interface ? interface_picture : class_picture;
    case member_kind::name_space:
    case member_kind::section: return folder;
    default: return block.member & member_flag::is_public ? method : function;
    }
}

struct member {
    const outline_block* block; // null: the whole text
    // Indices, as the list still grows and may move its elements.
    std::vector<int> within = {};
};

std::vector<member> members_of(const source_outline& outline, const std::u32string& name) {
    std::vector<member> all{{nullptr}};
    std::vector<int> around{0};
    int function_end = -1;
    for (const outline_block& block : outline) {
        const std::optional<int> kind = kind_of(block);
        if (!kind || block.first_line() <= function_end) continue;
        const bool holds_members = group_of(*kind)->holds_members;
        // Only the first member found can stand for the script, and it gets no row of its own
        // below.
        if (all.size() == 1 && !all[0].block && block.name == name && holds_members) {
            all[0].block = &block; // the script is this definition
            continue;
        }
        while (around.size() > 1 && all[std::size_t(around.back())].block->last_line() < block.first_line())
            around.pop_back();
        // The index that the block gets below, so this must come before the push.
        all[std::size_t(around.back())].within.push_back(int(all.size()));
        if (holds_members)
            around.push_back(int(all.size()));
        else
            function_end = block.last_line();
        all.push_back({&block});
    }
    return all;
}

member_row row_of(const outline_block& block, int depth) {
    return {.text = block.name,
            .depth = depth,
            .kind = *kind_of(block),
            .picture = picture_of(block),
            .lines = {block.first_line(), block.last_line() - block.first_line() + 1}};
}

} // namespace

std::vector<member_row> oo_member_tree(const source_outline& outline, const std::u32string& name, int line_count) {
    const std::vector<member> all = members_of(outline, name);
    std::vector<member_row> rows;
    struct todo {
        int member, depth;
        const group_row* heads = nullptr;
    };
    std::vector<todo> waiting{{0, 0}}; // the last comes first
    while (!waiting.empty()) {
        // A copy, because the pushes below may move the stack's elements.
        const todo next = waiting.back();
        waiting.pop_back();
        if (next.heads) {
            rows.push_back({std::u32string(next.heads->text), next.depth, next.heads->kind, folder});
            continue;
        }
        const member& one = all[std::size_t(next.member)];
        if (one.block)
            rows.push_back(row_of(*one.block, next.depth));
        else
            rows.push_back({name, next.depth, member_kind::definition, function, {0, line_count}});
        if (next.member == 0) rows.back().text = name;
        // Pushed backwards, since the last comes first. For a field A and methods F and G, the
        // stack receives G, F, [Methods], A, [Fields], so the rows read [Fields], A, [Methods], F,
        // G.
        for (std::size_t i = std::size(groups); i-- > 0;) {
            const std::size_t before = waiting.size();
            for (auto at = one.within.rbegin(); at != one.within.rend(); ++at)
                if (*kind_of(*all[std::size_t(*at)].block) == groups[i].of_members)
                    waiting.push_back({*at, next.depth + 2});
            if (waiting.size() > before) waiting.push_back({0, next.depth + 1, &groups[i]});
        }
    }
    return rows;
}

} // namespace zalvor
