/*
 * Turns a flat run of texts into a report list: the options and the titled columns are set first,
 * then the texts are split between the items and their details and handed over.
 */
#include "ide/dialogs/text_table.h"

#include "parts/scaling.h"
#include "platform/windows/controls/view_controls.h"

namespace zalvor {

void show_text_table(window_id list, const std::vector<titled_column>& columns,
                     const std::vector<std::u32string>& cells) {
    auto& control = *os_control<list_view_control>(list);
    list_view_options options;
    options.layout = list_layout::report;
    options.several = options.titles_are_buttons = false;
    options.full_row = true;
    control.set_options(options);
    std::vector<view_column> titles;
    for (const titled_column& each : columns) titles.push_back({each.title});
    control.set_columns(std::move(titles));
    for (std::size_t i = 0; i < columns.size(); ++i)
        control.set_column_width(int(i), win_dpi_scale_always(columns[i].width));
    std::vector<std::u32string> names;
    view_cells<std::u32string> details{.columns = int(columns.size()) - 1};
    // The first column gives the items' names, the others fill the details in reading order: with
    // three columns, cells 0 and 3 are names and 1, 2, 4 and 5 are details.
    for (std::size_t i = 0; i < cells.size(); ++i) (i % columns.size() == 0 ? names : details.all).push_back(cells[i]);
    control.set_items(std::move(names));
    control.set_details(std::move(details));
}

} // namespace zalvor
