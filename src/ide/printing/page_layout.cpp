/*
 * Wraps the lines of each text into rows and deals these out to pages. All rows of a text, its
 * separator first, are gathered before any is placed, since their number decides where the text
 * starts. The rows point to the texts, which must live as long as the pages.
 */
#include "ide/printing/page_layout.h"

#include "ide/printing/wrapping.h"
#include "memory/heap/memory1.h"

namespace zalvor {

namespace {

// False: there is no room for it.
bool add_line(std::vector<page_row>& rows, const printed_text& text, int line, const page_plan& plan) {
    const printed_line& whole = text.lines[std::size_t(line)];
    // Numbers take their room from the text: 80 columns leave 74.
    const wrap_rules rules{.width = plan.columns - (sprn_has_numbers(plan, text) ? number_width : 0),
                           .lead = plan.lead,
                           .is_header = line == 0 && text.kind == printed_kind::function};
    const std::vector<int> starts = sprn_pieces(whole.text, whole.codes.empty() ? nullptr : &whole.codes, rules);
    for (std::size_t i = 0; i < starts.size(); ++i) {
        // A piece ends where the next one starts: starts of 0 and 70 in a line of 100 give 0 to 70
        // and 70 to 100.
        const int end = i + 1 < starts.size() ? starts[i + 1] : int(whole.text.size());
        rows.push_back({.of = &text, .line = line, .part = {starts[i], end}});
    }
    return !starts.empty();
}

} // namespace

bool sprn_has_numbers(const page_plan& plan, const printed_text& text) {
    if (text.kind == printed_kind::log) return false;
    return text.kind == printed_kind::function ? plan.numbers_functions : plan.numbers_others;
}

std::vector<printed_page> sprn_layout(const std::vector<separated_text>& texts, const page_plan& plan) {
    std::vector<printed_page> pages(1);
    // A page takes at least one row, even if the plan has none or a negative number.
    const std::size_t room = std::size_t(std::max(1, plan.rows));
    for (const separated_text& one : texts) {
        std::vector<page_row> rows;
        for (const heading_line& line : one.separator) rows.push_back({.of = one.text, .separator = line});
        for (int line = 0; line < std::ssize(one.text->lines); ++line) {
            ws_meet_interrupt();
            if (!add_line(rows, *one.text, line, plan)) return {};
        }
        // With room for 60 rows and 50 taken, a text of 20 moves to a new page as a whole. One of
        // 70 fits nowhere, so it starts here with 10 and fills the next page with 60.
        const bool fits_a_page = rows.size() <= room;
        if (fits_a_page && !pages.back().empty() && pages.back().size() + rows.size() > room) pages.emplace_back();
        for (page_row& row : rows) {
            if (pages.back().size() == room) pages.emplace_back();
            pages.back().push_back(std::move(row));
        }
    }
    return pages;
}

} // namespace zalvor
