/*
 * Keeps the printing options in step with each other: the part of the text to print, and the
 * margins with their unit. cfg_print_choose_part corrects the values before any page exists,
 * cfg_print_set_up then corrects the controls of a new page, and cfg_print_follow_change reacts to
 * the user. The last one compares with the unit that cfg_print_set_up has left in the page's data,
 * so that has to run first.
 */
#include "ide/options/print_pages.h"

#include "platform/windows/window.h"

#include <cstdio>
#include <cstdlib>

namespace zalvor {

namespace {

constexpr std::string_view inches = "Printing\\MarginInch", centimetres = "Printing\\MarginCM",
                           everything = "Printing\\PrintEntire", this_log = "Printing\\PrintThisLog",
                           selected_text = "Printing\\PrintSelText";
constexpr double centimetres_to_the_inch = 2.54;

struct margin_unit { // of the page's fields, as they stand
    bool is_inch = true;
};

// False also when the page has no control for the option. The name must be that of an existing
// row, as the result is dereferenced unchecked.
bool is_checked(window_id page, std::string_view name) {
    const option_row& row = *cfg_option_by_name(name);
    return cfg_page_control(page, row) != window_id::none && cfg_page_read(page, row) == "1";
}

void convert_margins(window_id page, double factor) {
    for (const option_row& row : cfg_option_rows()) {
        if (row.kind != option_kind::decimal || cfg_page_control(page, row) == window_id::none) continue;
        char text[32];
        // Text that is no number counts as 0 and becomes 0.00. A margin of 1.00 inch becomes 2.54,
        // and 1.00 again on the way back.
        std::snprintf(text, sizeof text, "%1.2f", std::atof(cfg_page_read(page, row).c_str()) * factor);
        cfg_page_show(page, row, text);
    }
}

} // namespace

void cfg_print_choose_part(option_values& values, bool has_selection) {
    const auto is_chosen = [&](std::string_view name) { return values[*cfg_option_by_name(name)] == "1"; };
    if (!has_selection) values.change(*cfg_option_by_name(selected_text), "0");
    if (!is_chosen(everything) && !is_chosen(this_log) && !is_chosen(selected_text))
        values.change(*cfg_option_by_name(this_log), "1");
}

void cfg_print_set_up(window_id page, bool has_selection) {
    os_data<margin_unit>(page).is_inch = is_checked(page, inches);
    const option_row& selection = *cfg_option_by_name(selected_text);
    const window_id selection_button = cfg_page_control(page, selection);
    if (selection_button == window_id::none) return;
    os_enable_window(selection_button, has_selection);
    if (!has_selection) cfg_page_show(page, selection, "0");
    if (!is_checked(page, this_log) && !is_checked(page, selected_text))
        cfg_page_show(page, *cfg_option_by_name(everything), "1");
}

void cfg_print_follow_change(window_id page, const option_row& changed) {
    if (changed.name != inches && changed.name != centimetres) return;
    const bool is_inch = changed.name == inches;
    // Choosing the unit already in force must not convert the margins a second time.
    if (std::exchange(os_data<margin_unit>(page).is_inch, is_inch) == is_inch) return;
    convert_margins(page, is_inch ? 1 / centimetres_to_the_inch : centimetres_to_the_inch);
}

} // namespace zalvor
