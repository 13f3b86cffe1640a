// A list of folders in their order, with a field for the next one and buttons that browse, add, remove and move. It
// tells its parent `text_changed` after each change.
#pragma once

#include "platform/windows/message.h"

#include <string>
#include <vector>

namespace zalvor {

window_id dirlist_create(window_id parent, int id);
std::vector<std::u32string> dirlist_folders(window_id folder_list);
void dirlist_set_folders(window_id folder_list, const std::vector<std::u32string>& folders);

// As settings keep such a list: separated by semicolons, and empty items mean nothing.
std::vector<std::u32string> cfg_text_to_lines(std::u32string_view text);
std::u32string cfg_lines_to_text(const std::vector<std::u32string>& folders);

} // namespace zalvor
