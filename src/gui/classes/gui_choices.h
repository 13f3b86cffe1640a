// What the properties that take a keyword, or a colour, can be. Saved workspaces hold these numbers.
#pragma once

#include "parts/dates/date_field.h"

#include <cstdint>

namespace zalvor {

// clang-format off
enum class gui_style : std::uint8_t {
    // The position in the list is the number, from push at 0, so a new style goes at the end. Both
    // spellings count: gray_frame is 11 and grey_frame is 12, and a test for one does not match
    // the other.
    push, toggle, check, radio, def_push, multi, single, drop_edit, drop, simple,
    black_frame, gray_frame, grey_frame, white_frame, black_box, gray_box, grey_box, white_box,
    vert, horz, msg, info, warn, error, query, point, line, rect, ellipse, circle,
    none, caps_lock, num_lock, scroll_lock, ins_rep, key_mode, pause, cur_obj, dq_len, trap, si, io, ml,
    standard, selection, standard_sheet, wizard, thread_count, drop_down, v_separator, h_separator, large, small,
    wizard97, standalone, embedded, mm_stats, command_link, split, tid,
};
enum class gui_align : std::uint8_t {
    // center is 5 and centre is 6 here, but in gui_justify they are 3 and 4, so the two types
    // cannot be cast into each other.
    none, top, left, right, bottom, center, centre, top_left, top_right, bottom_left, bottom_right, both,
};
// clang-format on

enum class gui_field_type : std::uint8_t {
// The rows of field_types.inc give the numbers by their order, so moving a row changes the meaning
// of numbers already saved.
#define FIELD_TYPE(name, keyword, contents, as_text) name,
#include "gui/classes/field_types.inc"
#undef FIELD_TYPE
};
enum class field_contents : std::uint8_t { text, number, money, date, time };
// Indexes a table made from the same rows as gui_field_type, so both agree row by row. The index
// is not checked: the type must be one of the enumerators.
constexpr field_contents gui_field_contents(gui_field_type type) {
    constexpr field_contents of_types[] = {
#define FIELD_TYPE(name, keyword, contents, as_text) field_contents::contents,
#include "gui/classes/field_types.inc"
#undef FIELD_TYPE
    };
    return of_types[unsigned(type)];
}

enum class gui_coord_mode : std::uint8_t { prop, pixel, inherit, user, cell, scaled_pixel, real_pixel };
enum class gui_justify : std::uint8_t { none, left, right, center, centre };
enum class gui_edge_style : std::uint8_t { none, plinth, recess, groove, ridge, shadow, by_default, dialog };
enum class gui_translate : std::uint8_t { none, translate, inherit, ansi };
// Signed, because the near edge is -1; an unsigned copy would turn it into a large number.
enum class gui_attachment : std::int8_t { near_edge = -1, none = 0, far_edge = 1 }; // near: top or left
enum class gui_file_mode : std::uint8_t { write, read };
enum class gui_button_set : std::uint8_t {
    ok,
    ok_cancel,
    abort_retry_ignore,
    yes_no_cancel,
    yes_no,
    retry_cancel,
    by_style
};
enum class gui_dockable : std::uint8_t { never, always, disabled };
enum class gui_view : std::uint8_t { icon, small_icon, list, report, tile };
enum class gui_input_mode : std::uint8_t { scroll, in_cell, always_scroll, always_in_cell, auto_edit };
enum class gui_instance_mode : std::uint8_t { existing_first, existing_only, new_one };

namespace tree_style { // RowTreeStyle is a sum of these
// Each is a bit of its own, so sums stay distinct: lines with on_all_rows is 5.
enum : std::uint8_t { lines = 1, images = 2, on_all_rows = 4 };
}

namespace cell_select { // CellSelect is a sum of these
// Combined as bits: rows with multi_rows is 4 + 1024 = 1028. The values need 16 bits, since those
// from multi on do not fit in 8.
enum : std::uint16_t {
    none = 0,
    any = 1,
    whole = 2,
    rows = 4,
    columns = 8,
    partial = 16,
    multi = 256,
    multi_rows = 1024,
    multi_columns = 2048,
    multi_partial = 4096,
};
}

// Values of Border, State, and VScroll or HScroll.
namespace gui_border {
enum : std::int32_t { none, plain, dialog_frame, tool_frame };
}
namespace gui_state {
enum : std::int32_t { normal, minimised, maximised };
}
namespace scrolling {
// Only none is zero, so a test for nonzero also accepts without_bar.
enum : std::int32_t { bar_always = -3, without_bar = -2, with_bar = -1, none = 0 };
}

struct colour_spec {
    enum : std::int8_t { not_set = 0, rgb = 1, no_colour = 2 };
    // The sign tells the kinds apart, and red, green and blue count when this is rgb.
    std::int8_t mode = not_set; // or negative: a colour of the system
    std::uint8_t red = 0, green = 0, blue = 0;

    // Shifted by one so that index 0 becomes -1 and does not collide with not_set; index 5 becomes
    // -6. The index must be 0 to 127 to fit the byte.
    static constexpr colour_spec of_system(int index) { return {std::int8_t(-index - 1)}; }
    bool is_system() const { return mode < 0; }
    // Undoes of_system, as -6 gives 5 again. Meaningful only if is_system() holds: for rgb it
    // would give -2.
    int system_index() const { return -mode - 1; }
    // Compares the three colour bytes in every mode, so leave them at zero where they do not
    // count, as of_system does.
    bool operator==(const colour_spec&) const = default;
};

} // namespace zalvor
