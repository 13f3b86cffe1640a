// A container's layout as bytes that outlive its windows.
#pragma once

#include "parts/splits/split_tree.h"

namespace zalvor {

// What stands for a pane or a bar's id in those bytes. 0 stands for none, both ways.
struct split_naming {
    std::function<std::uint32_t(window_id pane)> of_pane;
    std::function<std::uint32_t(int id)> of_bar;
};
struct split_finding {
    std::function<window_id(std::uint32_t name)> pane; // it may make the window
    std::function<int(std::uint32_t name)> bar;
};

std::string split_save_layout(window_id container, const split_naming& names); // empty without a bar

// Bytes that are not one tree are ignored, and so are all under the setting NoSplitters. A pane that is not found goes
// along with its bar; but if `find` knows that bar, both stay, and the pane is empty.
void split_restore_layout(window_id container, std::string_view bytes, const split_finding& find);

} // namespace zalvor
