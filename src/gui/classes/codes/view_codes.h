// What tree views and list views have, do and report.
#pragma once

#include "gui/classes/gui_codes.h"

namespace zalvor {

namespace prop {
constexpr code drag_items{84};
constexpr code view{85};
constexpr code auto_arrange{86};
constexpr code header{87};
constexpr code wrap_labels{88};
constexpr code depth{89};
constexpr code has_lines{91};
constexpr code has_buttons{92};
constexpr code edit_labels{93};
// 94 and 95, just before this, are image_list and image_list_obj in window_codes.h, and 98 is
// image_indexes there. Views share those with other classes, so they are not repeated here.
constexpr code report_info{96};
constexpr code report_col_titles{97};
constexpr code sel_image_index{99};
constexpr code report_image_list{100};
constexpr code report_image_index{101};
constexpr code report_b_col{102};
constexpr code header_image_list{103};
constexpr code header_image_index{104};
constexpr code check_boxes{374};
constexpr code full_row_select{375};
constexpr code grid_lines{376};
// 377 is progress_style in scroll_codes.h, which is why this does not follow grid_lines directly.
constexpr code single_click_expand{378};
constexpr code always_show_selection{426};
constexpr code item_groups{428};
constexpr code item_group_metrics{429};
} // namespace prop

namespace gui_event {
constexpr number begin_edit_label{300};
constexpr number end_edit_label{301};
// Each change has two events, the one in progress first and the completed one after it: 302 and
// 303 for expanding, 304 and 305 for retracting. Swapping a pair would report the steps in the
// wrong order.
constexpr number expanding{302};
constexpr number expanded{303};
constexpr number retracting{304};
constexpr number retracted{305};
constexpr number get_item_state{306};
constexpr number set_item_state{307};
constexpr number add_items{308};
constexpr number delete_items{309};
constexpr number add_children{310};
constexpr number delete_children{311};
constexpr number get_parent_item{312};
constexpr number get_item_handle{313};
constexpr number set_item_image{315};
constexpr number show_item{316};
constexpr number column_click{320};
constexpr number column_dbl_click{321};
// Setting comes before getting here, 322 and 323, as it does not for the state of an item, where
// getting is 306 and setting 307.
constexpr number set_item_position{322};
constexpr number get_item_position{323};
constexpr number update{324};
constexpr number get_tip_text{325};
constexpr number item_down{340};
constexpr number item_up{341};
constexpr number item_dbl_click{342};
} // namespace gui_event

} // namespace zalvor
