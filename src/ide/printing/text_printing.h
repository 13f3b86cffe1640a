// Prints the session's log, edited texts and objects, as the user has set it in the print options.
#pragma once

#include <span>
#include <string>

namespace zalvor {

void sprn_print_window(); // the text that had the focus last
void sprn_print_object_at_cursor();
void sprn_print_objects(std::span<const std::u16string> names); // full ones; with separators between them

} // namespace zalvor
