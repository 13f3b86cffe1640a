// The workspaces that were loaded or saved last: the end of the menu that loads one.
#pragma once

#include <string>
#include <vector>

namespace zalvor {

const std::vector<std::u32string>& recent_workspaces(); // the latest first
void recent_ws_start(); // from now on each that is loaded or saved comes first, and the list is kept at once

std::u32string recent_ws_label(const std::u32string& path, int index); // for a menu

} // namespace zalvor
