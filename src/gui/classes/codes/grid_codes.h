// What grids have, do and report.
#pragma once

#include "gui/classes/gui_codes.h"

namespace zalvor {

namespace prop {
constexpr code values{8};
constexpr code row_titles{229};
constexpr code col_titles{230};
constexpr code cur_cell{231};
constexpr code title_width{232};
constexpr code cell_heights{233};
constexpr code cell_widths{234};
constexpr code title_height{235};
constexpr code cell_fonts{236};
constexpr code input{237};
// No property here has 238, so the numbers from 229 to 278 are not dense. Code that counts from
// row_titles must allow for an empty place there.
constexpr code cell_types{239};
constexpr code auto_expand{240};
constexpr code cell_select{241};
constexpr code resize_rows{242};
constexpr code resize_cols{243};
constexpr code resize_row_titles{244};
constexpr code resize_col_titles{245};
constexpr code clip_cells{246};
constexpr code input_mode_key{247};
constexpr code input_mode{248};
constexpr code grid_f_col{249};
constexpr code grid_b_col{250};
constexpr code show_input{251};
constexpr code cell_set{252};
// From here to 258 the titles' properties come in pairs, the row's first and the column's right
// after it: 253 and 254, 255 and 256, 257 and 258. The order of a pair matters to code that steps
// from one to the other.
constexpr code row_title_f_col{253};
constexpr code col_title_f_col{254};
constexpr code row_title_depth{255};
constexpr code col_title_depth{256};
constexpr code row_title_align{257};
constexpr code col_title_align{258};
constexpr code overflow_char{259};
constexpr code align_char{260};
constexpr code grid_line_f_col{261};
constexpr code grid_line_width{262};
constexpr code grid_line_style{263};
constexpr code row_line_types{264};
constexpr code col_line_types{265};
constexpr code enter_read_only_cells{266};
constexpr code row_title_3d{267};
constexpr code col_title_3d{268};
constexpr code row_title_b_col{269};
constexpr code col_title_b_col{270};
constexpr code row_tree_depth{271};
constexpr code row_tree_style{272};
constexpr code row_tree_images{273};
constexpr code col_sort_images{274};
constexpr code selection_color{275};
constexpr code selection_color_alpha{276};
constexpr code selection_border_width{277};
constexpr code highlight_headers{278};
// The block above ends at 278 and cannot grow, since 279 is translate in object_codes.h. This
// property and the ones below therefore have numbers further up, among those of other classes.
constexpr code input_properties{423};
constexpr code always_show_border{427};
constexpr code row_hidden_depth{438};
constexpr code corner_title_b_col{451};
} // namespace prop

namespace gui_event {
constexpr number grid_key_press{24};
// Not the same event as cell_changed, which is 164. A lookup within a class compares names
// exactly, so neither is ever found under the name of the other.
constexpr number cell_change{150};
constexpr number cell_move{151};
constexpr number add_row{152};
constexpr number add_col{153};
constexpr number del_row{154};
constexpr number del_col{155};
constexpr number set_cell_type{156};
constexpr number cell_error{157};
constexpr number row_change{158};
constexpr number col_change{159};
constexpr number cell_over{160};
// Down, up and double click are numbered in this order, 161 to 163, as they are for items in
// view_codes.h (340 to 342) and for calendars in picker_codes.h (271 to 273).
constexpr number cell_down{161};
constexpr number cell_up{162};
constexpr number cell_dbl_click{163};
constexpr number cell_changed{164};
constexpr number grid_select{165};
constexpr number undo{170};
constexpr number set_cell_set{171};
constexpr number row_set_visible_depth{173};
constexpr number col_sorted{174};
constexpr number set_row_size{175};
constexpr number set_col_size{176};
constexpr number duplicate_row{177};
constexpr number duplicate_column{178};
constexpr number grid_cut{190};
constexpr number grid_copy{191};
constexpr number grid_paste{192};
constexpr number grid_delete{193};
// The two errors are not neighbours: 195 between them is grid_drop_sel. A test for either has to
// name both, 194 and 196, rather than a range.
constexpr number grid_paste_error{194};
constexpr number grid_drop_sel{195};
constexpr number grid_copy_error{196};
constexpr number cell_from_point{200};
constexpr number get_cell_rect{201};
constexpr number index_changed{210};
// Comments hold 220 to 225, and locking follows at once with 226 and 227, so one more event for
// comments cannot stand next to its kin.
constexpr number add_comment{220};
constexpr number del_comment{221};
constexpr number get_comment{222};
constexpr number show_comment{223};
constexpr number hide_comment{224};
constexpr number click_comment{225};
constexpr number lock_rows{226};
constexpr number lock_columns{227};
} // namespace gui_event

} // namespace zalvor
