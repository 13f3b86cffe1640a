// Which lines stand on which page.
#pragma once

#include "ide/printing/headings.h"
#include "ide/printing/printed_text.h"
#include "platform/windows/controls/controls.h"

namespace zalvor {

struct page_plan {
    int columns = 80, rows = 60; // between header and footer
    int lead = 0;                // before what goes on from the line above
    bool numbers_functions = false, numbers_others = false;
};

struct page_row {
    static constexpr int of_separator = -1;

    const printed_text* of = nullptr;
    int line = of_separator;
    text_range part = {};        // of the line
    heading_line separator = {}; // in place of a line
    bool goes_on() const { return part.from > 0; }
};
using printed_page = std::vector<page_row>;

constexpr int number_width = 6; // "[12]  "

bool sprn_has_numbers(const page_plan& plan, const printed_text& text);

// Each text begins with its separator, if it has one, and on a new page when it doesn't fit on the rest of this one.
// No pages at all: the plan's lead leaves no room for text.
struct separated_text {
    std::vector<heading_line> separator;
    const printed_text* text;
};
std::vector<printed_page> sprn_layout(const std::vector<separated_text>& texts, const page_plan& plan);

} // namespace zalvor
