// Where the items of the language bar lie, as arithmetic alone: one behind another, in as many rows as they need, and
// the button ⌨ at the far end. What stands between two blanks stays in one row.
#pragma once

#include "ide/language_bar/bar_items.h"
#include "platform/windows/geometry.h"

namespace zalvor {

struct langbar_sizes {
    extent character, keyboard;
    int gap, margin;
};

struct langbar_places {
    std::vector<rect> items; // neighbours share their border
    rect keyboard;
    int height = 0;
};
langbar_places sess_langbar_layout(const langbar_items& items, int width, const langbar_sizes& sizes);

// Puts the item `moved` in front of the item `before`, both as they are numbered now; items.size() is the far end.
void sess_langbar_move(langbar_items& items, int moved, int before);

} // namespace zalvor
