// An object's record as files and copies of its namespace hold it. The layout is the same for all classes.
#pragma once

#include "gui/objects/object.h"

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

} // namespace zalvor
