/*
 * Builds new members from a table of templates and finds where in the script they belong. A header
 * is first proposed with a free name; when it comes back, perhaps changed, it is joined with the
 * opener and closing lines of its kind, indented and inserted. Methods that are given as finished
 * lines skip the table but use the same search for a place.
 */
#include "ide/documents/code/new_members.h"

#include "ide/documents/look/document_outline.h"
#include "runtime/text/utf.h"
#include "syntax/keywords.h"

#include <algorithm>

namespace zalvor {

namespace {

struct member_row {
    new_member kind;
    std::u32string_view word, before, behind; // of the header
    int block;                                // the kind of those that it joins
    std::u32string_view opener;               // before the header
    std::vector<std::u32string_view> rest;    // the lines below
};
// Made at the first call and not destroyed, so references to its rows hold until the program ends.
const std::vector<member_row>& member_rows() {
    static const std::vector<member_row>& all = *new std::vector<member_row>{
        {new_member::a_class, U"Class", {}, {}, control::class_, U":Class ", {U":EndClass"}},
        {new_member::property, U"Property", {}, {}, control::property, U":Property ", {U":EndProperty"}},
        {new_member::field, U"Field", {}, {}, control::field, U":Field Public ", {}},
        {new_member::method, U"Method", U"r←", U" args", control::definition, U"∇ ", {U"  :Access Public", U"∇", {}}},
        {new_member::operation, U"Operator", U"r←(f ", U")args", control::definition, U"∇ ", {U"∇", {}}},
        {new_member::constructor,
         U"Constructor",
         {},
         U" args",
         control::definition,
         U"∇ ",
         {U"  :Access Public", U"  :Implements Constructor", U"∇", {}}},
    };
    return all;
}
// The result of the search is used unchecked: each value of new_member needs a row in the table.
const member_row& row_of(new_member kind) { return *std::ranges::find(member_rows(), kind, &member_row::kind); }

std::size_t indent_of(const document& shown, int line) {
    const std::u32string& text = shown.text.lines.text(line);
    // A line of nothing but blanks counts as indented by its whole length.
    return std::min(text.find_first_not_of(U' '), text.size());
}

// Whoever writes a function may need another one before the first has its end: the outline doesn't know that one yet.
int header_around(document& shown, int line) {
    // Without locals there is no function around the line. The way up relies on a header standing
    // at or above a line that has them.
    if (!shown.code.locals_at(line)) return -1;
    while (shown.code.facts(line).role != line_role::header) --line;
    return line;
}

struct member_place {
    int line;
    std::size_t indent;
};
member_place place_for(document& shown, int line, int block) {
    constexpr int indent_unit = 4;
    line = std::min(line, shown.text.last_line());
    const source_outline& outline = ed_outline(shown);
    // The cases go from near to far: a member of the same kind, whose line and indent are taken
    // over; the top of the class-like block, one unit deeper than its first line; behind a
    // function; and at last the line itself.
    int sibling = oo_outline_first_member_line(outline, line, block, class_like_block);
    if (sibling < 0 && block == control::definition) sibling = header_around(shown, line);
    if (sibling >= 0) return {sibling, indent_of(shown, sibling)};
    if (const outline_block* const around = oo_outline_innermost(outline, line, class_like_block))
        return {around->first_line() + 1, indent_of(shown, around->first_line()) + indent_unit};
    const auto function = std::ranges::find_if(outline, [line](const outline_block& one) {
        return (one.kind() == control::definition || one.kind() == control::open_brace) && one.contains(line);
    });
    if (function != outline.end()) return {function->last_line() + 1, indent_of(shown, function->first_line())};
    const bool is_unfinished = is_one_of(shown.kind, script_kinds); // its end is yet to be written
    return {std::max(line, 1), std::size_t(is_unfinished ? indent_unit : 0)};
}

} // namespace

member_header oo_member_template(document& shown, new_member kind) {
    const member_row& row = row_of(kind);
    const source_outline& outline = ed_outline(shown);
    std::u32string name;
    int number = 0;
    // Counts up from 1 until no block of the outline has the name: with Field1 and Field2 taken it
    // is Field3.
    do name = std::u32string(row.word) + utf32_digits(++number);
    while (std::ranges::find(outline, name, &outline_block::name) != outline.end());
    // The range leaves out what surrounds the name: in "r←Method2 args" it is 2 to 9.
    const int start = int(row.before.size());
    return {std::u32string(row.before).append(name).append(row.behind), {start, start + int(name.size())}};
}

void ed_insert_new_item(document& shown, int line, std::u32string_view header, new_member kind) {
    const member_row& row = row_of(kind);
    const member_place place = place_for(shown, line, row.block);
    const std::u32string indent(place.indent, U' ');
    std::vector<std::u32string> lines{(indent + std::u32string(row.opener)).append(header)};
    const outline_block* const around = oo_outline_innermost(ed_outline(shown), line, class_like_block);
    const bool is_in_class = around && around->kind() == control::class_;
    // Lines such as :Access Public mean something in a class alone, so elsewhere they are left
    // out. The empty line that sets the member apart gets no indent.
    for (const std::u32string_view more : row.rest)
        if (is_in_class || !more.starts_with(U"  :"))
            lines.push_back(more.empty() ? U"" : indent + std::u32string(more));
    // Counted before the list is moved away: a method in a class has four lines, so this is 3.
    const int below = int(lines.size()) - 1;
    ed_insert_lines_at(shown, place.line, std::move(lines));
    ed_goto_line(shown, place.line, below);
}

void ed_insert_method(document& shown, std::vector<std::u32string> lines) {
    const member_place place = place_for(shown, shown.text.cursor.line, control::definition);
    for (std::u32string& line : lines) line.insert(0, place.indent, U' ');
    // Added after the loop, so the line that parts the method from the next stays empty.
    lines.emplace_back();
    const int below = int(lines.size()) - 1;
    ed_insert_lines_at(shown, place.line, std::move(lines));
    ed_goto_line(shown, place.line, below);
}

} // namespace zalvor
