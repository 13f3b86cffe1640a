// An object's record as files and copies of its namespace hold it. The layout is the same for all classes.
#pragma once

#include "gui/classes/codes/bar_codes.h"
#include "gui/classes/codes/foreign_codes.h"
#include "gui/classes/codes/frame_codes.h"
#include "gui/classes/codes/grid_codes.h"
#include "gui/classes/codes/shape_codes.h"
#include "gui/classes/codes/view_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/objects/object.h"
#include "spaces/space.h"

#include <type_traits>

namespace zalvor {

struct saved_object : object_pocket {
    word class_code;
    word name;           // a `naming`
    word position;       // among its parent's children
    word settings_bytes; // 0: never stored. Settings are only ever appended, so older files hold a prefix of them.
    gui_settings settings;

    static const std::int64_t words_long;
};
inline constexpr std::int64_t saved_object::words_long = words_in<saved_object>;
static_assert(std::is_trivially_copyable_v<gui_settings>);

// The properties that name other objects. In a copy of a form they name the copies of its children; a property that is
// missing here would go on naming the originals.
// clang-format off
constexpr prop::code naming_objects[] = {
    prop::split_obj1, prop::split_obj2, prop::f_style, prop::image_list_obj, prop::report_image_list,
    prop::header_image_list, prop::font_obj, prop::picture, prop::btn_pix, prop::icon_obj, prop::cursor_obj,
    prop::mdi_menu, prop::hint_obj, prop::tip_obj, prop::tab_obj, prop::cell_fonts, prop::input, prop::row_tree_images,
    prop::col_sort_images, prop::popup, prop::toolbox_bitmap, prop::menu_image_list_obj};
// clang-format on

inline saved_object* saved_in(held space) { return static_cast<saved_object*>(pock_object_in(ns_deref_space(space))); }

// As gui_stored and its kin, for a namespace with an object pocket, though it be only a copy.
held pock_stored(held space, prop::code code);
void pock_store(const slot& space, prop::code code, slot& value);
std::vector<prop::code> pock_stored_codes(held space);

void gui_store_record(object_number object, unsigned position = 0); // that among its siblings

} // namespace zalvor
