/*
 * Makes, converts and resizes pictures that consist of an image and, where they have few colours,
 * a colour table with an index for each pixel. Reducing and stretching end in dib_from_argb_rows
 * or dib_from_indexes, which make the image and fill it. The functions that alter colours hand a
 * rule for one colour to dib_changed. An image that can't be made gives a dib that tests as false,
 * so callers have to check the result.
 */
#include "parts/pictures/dib.h"

#include "platform/windows/look.h"

#include <unordered_map>

namespace zalvor {

namespace {

constexpr std::size_t colours_at(int depth) { return std::size_t(1) << depth; }

colour scaled(colour c, int times, int over) {
    // The limit matters when dividing by a small opacity, where a part greater than its opacity
    // would pass 255 and wrap round.
    const auto part = [=](int value) { return std::uint8_t(std::min<int>(UINT8_MAX, value * times / over)); };
    return {part(c.blue), part(c.green), part(c.red), c.opacity};
}

// Takes the nearest earlier pixel and blends nothing, so it works for indexes as well as colours.
// From width 4 to 2 it takes columns 0 and 2; from 2 to 4 it takes 0, 0, 1, 1. The row is divided
// before it is multiplied by the old width, so that it starts at a whole row.
template <class Pixel> std::vector<Pixel> stretched(std::span<const Pixel> from, extent old, extent to) {
    std::vector<Pixel> all;
    all.reserve(dib::area(to));
    for (std::size_t y = 0; y < std::size_t(to.height); ++y)
        for (std::size_t x = 0, row = y * old.height / to.height * old.width; x < std::size_t(to.width); ++x)
            all.push_back(from[row + x * old.width / to.width]);
    return all;
}

} // namespace

int dib_depth_for(std::size_t colours) {
    using namespace dib_depth;
    if (colours <= colours_at(two_colours)) return two_colours;
    // Too many colours for a table still give byte_indexes; the caller has to rule that out.
    return colours <= colours_at(sixteen_colours) ? sixteen_colours : byte_indexes;
}

dib dib_from_argb_rows(extent size, std::span<const colour> pixels, int depth) {
    // One pixel that isn't opaque is enough to start from a clear image instead of a black one.
    const bool shows_through = std::ranges::any_of(pixels, [](colour c) { return c.opacity != opaque; });
    const dib made{os_make_image(size, shows_through ? colours::clear : colours::black), depth};
    // The copy has no check of its own: there must not be more pixels than the image holds.
    if (made) std::ranges::copy(pixels, made.all().begin());
    return made;
}

dib dib_from_indexes(extent size, std::vector<std::uint8_t> indexes, std::vector<colour> table, int depth) {
    // The table is filled up with black, or cut, to the full number for the depth. Indexes must be
    // below that number, as they are looked up unchecked.
    table.resize(colours_at(depth), colours::black);
    const dib made{os_make_image(size, colours::black), depth, std::move(table), std::move(indexes)};
    if (made) std::ranges::transform(made.indexes, made.all().begin(), [&](std::uint8_t i) { return made.table[i]; });
    return made;
}

// The colours are numbered as they first appear, from the bottom row upwards.
dib dib_reduce_to_8bit(const dib& deep) {
    const auto [width, height] = deep.size();
    std::vector<colour> table;
    std::vector<std::uint8_t> indexes(dib::area(deep.size()));
    std::unordered_map<std::uint32_t, std::uint8_t> places;
    for (int y = height - 1; y >= 0; --y)
        for (int x = 0; x < width; ++x) {
            const auto [place, is_new] = places.try_emplace(deep.pixels->at({x, y}).hex(), table.size());
            if (is_new) table.push_back(colour::hex(place->first));
            // The 257th colour gets a place that no longer fits a byte, but the picture is given
            // up here before that is used.
            if (table.size() > colours_at(dib_depth::byte_indexes)) return {};
            indexes[std::size_t(y) * width + x] = place->second;
        }
    return dib_from_indexes(deep.size(), std::move(indexes), std::move(table), dib_depth::byte_indexes);
}

dib dib_stretch_copy(const dib& from, extent to) {
    if (!from || !os_is_possible_image(to)) return {};
    // A picture with a table has its indexes stretched, not its colours, so it keeps its table and
    // depth.
    if (from.table.empty()) return dib_from_argb_rows(to, stretched<colour>(from.all(), from.size(), to), from.depth);
    return dib_from_indexes(to, stretched<std::uint8_t>(from.indexes, from.size(), to), from.table, from.depth);
}

dib dib_premultiplied(const dib& straight) {
    if (!straight || !straight.pixels->translucent) return straight;
    return dib_changed(straight, [](colour c, std::size_t) { return scaled(c, c.opacity, opaque); });
}

dib dib_straight(const dib& premultiplied) {
    if (!premultiplied || !premultiplied.pixels->translucent) return premultiplied;
    // A clear pixel stays as it is, which avoids a division by zero. Rounding down can lose a
    // little on the way there and back: with an opacity of 128 out of 255, 200 becomes 100 and
    // then 199.
    return dib_changed(premultiplied,
                       [](colour c, std::size_t) { return c.opacity ? scaled(c, opaque, c.opacity) : c; });
}

dib dib_map_3d_colours(const dib& from) {
    using enum system_colour;
    constexpr std::pair<std::uint32_t, system_colour> standard[] = {{0x808080, button_shadow},
                                                                    {0xC0C0C0, button_face},
                                                                    {0xBFBFBF, button_face},
                                                                    {0xFFFFFF, button_highlight},
                                                                    {0x000000, button_text}};
    // Only exact matches are replaced, so a grey such as 0xC1C1C1 stays.
    return dib_changed(from, [&](colour c, std::size_t) {
        for (const auto& [grey, replacement] : standard)
            if (c == colour::hex(grey)) return os_system_colour(replacement);
        return c;
    });
}

} // namespace zalvor
