#include "ide/language_bar/bar_layout.h"

#include <algorithm>

namespace zalvor {

langbar_places sess_langbar_layout(const langbar_items& items, int width, const langbar_sizes& sizes) {
    constexpr int border = 1;
    const int height = 2 * sizes.gap + sizes.character.height;
    const int end = width - sizes.keyboard.width - 2 * sizes.margin;
    langbar_places places;
    point next{sizes.margin, sizes.margin};
    for (const langbar_item& item : items) {
        const int characters = std::max(1, int(item.display.size()));
        const int room = 2 * sizes.gap + characters * sizes.character.width;
        if (next.x + room > end && next.x > sizes.margin) next = {sizes.margin, next.y + height - border};
        places.items.push_back(rect::at(next, {room, height}));
        next.x += room - border;
    }
    places.height = next.y + height + sizes.margin;
    places.keyboard = rect::at({end + sizes.margin, sizes.margin}, {sizes.keyboard.width, height});
    return places;
}

// It comes to stand in front of the other; behind the last is a place too.
void sess_langbar_move(langbar_items& items, int moved, int before) {
    const auto first = items.begin();
    if (before > moved)
        std::rotate(first + moved, first + moved + 1, first + before);
    else
        std::rotate(first + before, first + moved, first + moved + 1);
}

} // namespace zalvor
