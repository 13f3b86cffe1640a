// What tools show of a name: its picture, and a text for each column of their lists. All of this is asked inside a view
// of the workspace.
#pragma once

#include "memory/layouts.h"
#include "platform/windows/drawing/bitmap.h"

#include <cstdint>
#include <string>
#include <vector>

namespace zalvor {

// One bit for each name class.
using class_mask = std::uint32_t;
constexpr class_mask mask_of(name_class c) { return 1u << unsigned(c); }
constexpr class_mask variables = mask_of(name_class::variable), functions = mask_of(name_class::function),
                     operators = mask_of(name_class::op), spaces = mask_of(name_class::space),
                     all_objects = variables | functions | operators | spaces;

// Places in expl_object_images, whose pictures have the size for this screen's resolution.
namespace object_picture {
enum : int { none, variable, function, op, space, gui_object, a_class = 8, method = 10, property, scripted };
}
int expl_object_image(const symtab_entry* entry);
const std::vector<image>& expl_object_images(bool large);

// In the order of the lists' columns.
enum class object_column { name, message, location, type, description, size, modified_on, modified_by, count };

std::int64_t expl_value_size(symtab_entry* entry);               // bytes; -1 when they couldn't be counted
std::int64_t expl_saved_time(const symtab_entry* entry);         // seconds since 1970; 0: it has none
std::u32string expl_saved_by(const symtab_entry* entry);         // empty for what is no function
std::u32string expl_fact(symtab_entry* entry, object_column of); // nothing for a message or a location

std::u32string props_format_bytes(std::int64_t bytes, bool with_count = false);

struct date_shape {
    bool is_long = false, has_time = true, has_seconds = false;
};
std::u32string objlist_date_text(std::int64_t seconds, date_shape shape = {}); // in local time; empty for 0

// "Variable: (size 1.5Kb)", and below that who changed it when.
std::u32string expl_describe_object(symtab_entry* entry);

} // namespace zalvor
