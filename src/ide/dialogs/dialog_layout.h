// Where the items of a dialog lie: each gets the room that it needs, and those that grow share the rest.
#pragma once

#include "ide/dialogs/dialog_table.h"

namespace zalvor {

struct laid_item {
    dialog_item plan; // its `inside` is empty
    std::vector<laid_item> inside = {};
    window_id window = window_id::none;
    extent made = {};  // the window's size before it was placed
    extent least = {}; // that it needs
    bool grows_across = false, grows_down = false;
    bool shows = true;
};

void dlg_measure(laid_item& item);
void dlg_place(laid_item& measured, rect to);
int dlg_margin(); // round all

} // namespace zalvor
