/*
 * Expands a heading form into lines with a left and a right part. The form is read once from start
 * to end: plain characters are added to the current part, and a name in braces is looked up in a
 * table that says which fact to insert and what else to do. The last line of the result and
 * `at_right` are all the state there is.
 */
#include "ide/printing/headings.h"

#include "runtime/text/text.h"
#include "runtime/text/utf.h"

#include <algorithm>

namespace zalvor {

namespace {

enum class effect { insert, right_justify, new_line, rule };

// At most one of `value` and `number` is set; the rows that only change the layout have neither.
struct heading_field {
    std::u32string_view name, short_name;
    effect does = effect::insert;
    std::u32string print_facts::* value = nullptr;
    int print_facts::* number = nullptr;
};
constexpr heading_field fields[] = {
    {U"WSNAME", U"WS", effect::insert, &print_facts::workspace},
    {U"OBJNAME", U"OB", effect::insert, &print_facts::object},
    {U"NSNAME", U"NS", effect::insert, &print_facts::space},
    {U"PRINTDATE", U"PD", effect::insert, &print_facts::print_date},
    {U"PRINTTIME", U"PT", effect::insert, &print_facts::print_time},
    {U"FIXDATE", U"FD", effect::insert, &print_facts::fix_date},
    {U"FIXTIME", U"FT", effect::insert, &print_facts::fix_time},
    {U"AUTHOR", U"AU", effect::insert, &print_facts::author},
    {U"CURRENTPAGE", U"CP", effect::insert, nullptr, &print_facts::page},
    {U"TOTALPAGES", U"TP", effect::insert, nullptr, &print_facts::pages},
    {U"RIGHTJUSTIFY", U"RJ", effect::right_justify},
    {U"CARRIAGERETURN", U"CR", effect::new_line},
    {U"HORIZONTALLINE", U"HL", effect::rule},
};

} // namespace

// "a{RJ}b{CR}c" gives two lines: a at the left with b at the right, then c at the left. An empty
// form gives one empty line, never none.
std::vector<heading_line> sprn_expand_text(std::u32string_view form, const print_facts& facts) {
    std::vector<heading_line> lines(1);
    bool at_right = false;
    const auto add = [&](std::u32string_view text) { (at_right ? lines.back().right : lines.back().left) += text; };
    // The right side lasts to the end of its line; the next one begins at the left again.
    const auto start_line = [&] {
        lines.emplace_back();
        at_right = false;
    };
    for (std::size_t at = 0; at < form.size(); ++at) {
        const std::size_t end = form[at] == U'{' ? form.find(U'}', at) : form.npos;
        const bool doubled = form.substr(at).starts_with(U"{{");
        if (form[at] == U'\n') {
            start_line();
            continue;
        }
        // A brace that is never closed stands for itself, and a doubled one for a single brace:
        // "{{CP}" prints as {CP}, since the second brace is skipped and the rest is plain text.
        if (doubled || end == form.npos) {
            add(form.substr(at, 1));
            at += doubled;
            continue;
        }
        // Blanks around the name don't matter, but case does: "{ WS }" is known, "{ws}" is not.
        const std::u32string_view name = rt_trim_blanks(form.substr(at + 1, end - at - 1));
        const auto field = std::ranges::find_if(
            fields, [&](const heading_field& row) { return row.name == name || row.short_name == name; });
        at = end;
        // An unknown name disappears together with its braces.
        if (field == std::end(fields)) continue;
        if (field->value) add(facts.*field->value);
        if (field->number) add(utf32_digits(facts.*field->number));
        if (field->does == effect::right_justify) at_right = true;
        if (field->does == effect::new_line) start_line();
        if (field->does == effect::rule) lines.back().is_ruled = true;
    }
    return lines;
}

} // namespace zalvor
