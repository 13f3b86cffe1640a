/*
 * Computes the rectangles of the items row by row, without touching a window, and reorders items
 * after a drag. The layout goes through the items once, with the corner of the next one as its
 * state, and measures each group when it reaches its first item.
 */
#include "ide/language_bar/bar_layout.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr int shared_border = 1;

// An empty display still takes the width of one character, so a separator has room to be hit.
int room_for(const langbar_item& item, const langbar_sizes& sizes) {
    return 2 * sizes.gap + std::max(1, int(item.display.size())) * sizes.character.width;
}

// The items from here up to the next blank, which stay together.
int room_for_group(langbar_items::const_iterator first, langbar_items::const_iterator end, const langbar_sizes& sizes) {
    // Neighbours overlap by one border: three items of width 12 need 1 + 3 * 11 = 34.
    int room = shared_border;
    for (; first != end && !first->is_blank(); ++first) room += room_for(*first, sizes) - shared_border;
    return room;
}

} // namespace

langbar_places sess_langbar_layout(const langbar_items& items, int width, const langbar_sizes& sizes) {
    const int height = 2 * sizes.gap + sizes.character.height;
    const int end = width - sizes.keyboard.width - 2 * sizes.margin;
    langbar_places places;
    point next{sizes.margin, sizes.margin};
    bool begins_group = true;
    for (auto item = items.begin(); item != items.end(); ++item) {
        // Inside a group this is 0, so there just the item's own width decides.
        const int group = begins_group ? room_for_group(item, items.end(), sizes) : 0;
        const bool fits_elsewhere = sizes.margin + group <= end; // a longer one is broken anywhere
        int room = room_for(*item, sizes);
        begins_group = item->is_blank();
        // With 5 left and a width of 12 it shrinks to 5; with nothing left it keeps 1. It never
        // starts a row itself.
        if (begins_group) // at the end of a row it takes what is left
            room = std::clamp(end - next.x, shared_border, room);
        else if (next.x + (fits_elsewhere ? std::max(group, room) : room) > end && next.x > sizes.margin)
            next = {sizes.margin, next.y + height - shared_border};
        places.items.push_back(rect::at(next, {room, height}));
        next.x += room - shared_border;
    }
    places.height = next.y + height + sizes.margin;
    places.keyboard = rect::at({end + sizes.margin, sizes.margin}, {sizes.keyboard.width, height});
    return places;
}

// With A B C D, moving 0 before 2 gives B A C D: the items between shift by one place and the rest
// stay.
void sess_langbar_move(langbar_items& items, int moved, int before) {
    const auto first = items.begin();
    if (before > moved)
        std::rotate(first + moved, first + moved + 1, first + before);
    else
        std::rotate(first + before, first + moved, first + moved + 1);
}

} // namespace zalvor
