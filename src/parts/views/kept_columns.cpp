/*
 * Carries the widths and the order of a list's columns between the control and the settings.
 * Widths are unscaled when kept and scaled again when restored, so they suit a screen of another
 * density. The list needs its columns before they are restored.
 */
#include "parts/views/kept_columns.h"

#include "parts/scaling.h"
#include "platform/windows/controls/view_controls.h"
#include "platform/windows/window.h"
#include "runtime/settings/remembered.h"

#include <algorithm>
#include <numeric>

namespace zalvor {

namespace {

// For three columns {0, 2, 1} passes; {1, 0, 2} moves the first, and {0, 1, 1} lacks one.
bool is_order_of(std::vector<int> order, int columns) { // the first column always stays where it is
    std::vector<int> all(std::size_t(columns), 0);
    std::iota(all.begin(), all.end(), 0);
    return std::ranges::is_permutation(order, all) && !order.empty() && order.front() == 0;
}

} // namespace

void view_restore_columns(window_id list, const std::string& kept_as, std::span<const int> usual_widths) {
    list_view_control& control = *os_control<list_view_control>(list);
    const column_layout kept = cfg_restore_listview_columns(kept_as);
    // Three kept widths for four columns are all passed over for the usual ones. The order is
    // judged separately.
    const bool is_whole = kept.widths.size() == usual_widths.size();
    for (std::size_t column = 0; column < usual_widths.size(); ++column)
        control.set_column_width(int(column),
                                 win_dpi_scale_always(is_whole ? kept.widths[column] : usual_widths[column]));
    const std::vector<int> order(kept.order.begin(), kept.order.end());
    if (is_order_of(order, int(usual_widths.size()))) control.set_column_order(order);
}

void view_keep_columns(window_id list, const std::string& kept_as) {
    const auto* const control = os_control<list_view_control>(list);
    if (!control) return;
    const std::vector<int> order = control->column_order();
    column_layout kept{.order = {order.begin(), order.end()}, .widths = {}};
    for (int column = 0; column < control->column_count(); ++column)
        kept.widths.push_back(win_dpi_unscale_always(control->column_width(column)));
    cfg_save_listview_columns(kept, kept_as);
}

} // namespace zalvor
