/*
 * Finds the script that a path leads into, outlines its source as rows with depths, and turns the
 * rows directly below the wanted one into tree nodes. expl_members_below runs these steps in turn:
 * script_on splits the path, members_of makes the rows, find_row looks up the parent. Nothing is
 * kept between calls, so each request reads the source again.
 */
#include "ide/tree/class_nodes.h"

#include "data/source/script_source.h"
#include "data/source/source_links.h"
#include "ide/source/member_tree.h"
#include "runtime/text/utf.h"
#include "session/text/line_values.h"
#include "spaces/records/class_records.h"

#include <algorithm>

namespace zalvor {

namespace {

struct found_script {
    std::u16string name, rest; // the script's whole name, and the path of a member in it
    line_list lines;
};

// A member's path leads through names that only its script knows.
found_script script_on(std::u16string_view path, name_scope scope) {
    found_script found{.name = std::u16string(path), .rest = {}, .lines = {}};
    expl_in_workspace(scope, [&] {
        // The path is shortened until a name with a script is met. If only #.A has one, #.A.B.m
        // gives the rest m, then B.m, and ends with the name #.A. If there is none, the name runs
        // empty and the lines stay empty.
        while (!found.name.empty()) {
            const symtab_entry* const entry = expl_existing_name(found.name);
            if (entry && expl_has_script(entry)) {
                const temp_entry lines{fix_source_lines(src_reference_of(entry->value))};
                found.lines = ed_lines_from_value(lines);
                return;
            }
            const split_name split = expl_split_last_segment(found.name);
            found.rest = found.rest.empty() ? split.own : split.own + u'.' + found.rest;
            found.name = split.parent;
        }
    });
    return found;
}

std::vector<member_row> members_of(found_script& script) {
    text_lines lines;
    // The lines are moved out, so the caller has to test them for being empty beforehand; the name
    // stays usable.
    lines.replace({.first = 0, .count = lines.count(), .lines = std::move(script.lines)});
    source_colours colours(lines, source_kind::name_space);
    return oo_member_tree(oo_outline_after_colouring(colours, lines),
                          utf32_from_utf16(expl_split_last_segment(script.name).own), lines.count());
}

// The row with that path and kind. A group such as [Methods] has the path of what it lies in: an empty path means the
// script, which is the first row, or one of the script's own groups.
std::size_t find_row(const std::vector<member_row>& rows, std::u16string_view wanted, int kind) {
    std::vector<std::u16string> around{std::u16string()};
    const bool is_script = wanted.empty() && !oo_is_member_group(kind);
    for (std::size_t row = 1; !is_script && row < rows.size(); ++row) {
        // The list holds the path at each depth on the way to this row. For a row of depth 2 the
        // entries 0 and 1 stay, and entry 1 is its parent. Rows after the first must have a depth
        // of at least 1, or there would be no parent to read.
        around.resize(std::size_t(rows[row].depth));
        around.push_back(wstree_path_below(around.back(), u'.', rows[row].text));
        if (rows[row].kind == kind && around.back() == wanted) return row;
    }
    // The number of rows means that nothing was found. The caller's loop then ends before it reads
    // that row.
    return is_script ? 0 : rows.size();
}

std::vector<tree_node> expl_members_below(name_scope scope, std::u16string_view path, int kind) {
    found_script script = script_on(path, scope);
    std::vector<tree_node> nodes;
    if (script.lines.empty()) return nodes;
    const std::vector<member_row> rows = members_of(script);
    const std::size_t parent = find_row(rows, script.rest, kind);
    // Rows deeper by more than one belong to a child and only pass by; the first that is no deeper
    // than the parent ends its part.
    for (std::size_t row = parent + 1; row < rows.size() && rows[row].depth > rows[parent].depth; ++row)
        if (rows[row].depth == rows[parent].depth + 1)
            nodes.push_back({.text = rows[row].text,
                             .kind = rows[row].kind,
                             .picture = rows[row].picture,
                             .may_open = row + 1 < rows.size() && rows[row + 1].depth > rows[row].depth});
    return nodes;
}

} // namespace

bool expl_has_script(const symtab_entry* entry) {
    if (entry->classified() != name_class::space) return false;
    const space_record* const space = ns_deref_space(entry->value);
    // An instance is left out even if it has a source.
    return space && !(space->flags & space_flag::is_instance) && src_reference_of(entry->value);
}

node_provider expl_class_provider(std::function<name_scope()> scope) {
    return {
        .first_kind = member_kind::definition,
        .last_kind = member_kind::last,
        .children = [scope](std::u16string_view path, int kind) { return expl_members_below(scope(), path, kind); }};
}

} // namespace zalvor
