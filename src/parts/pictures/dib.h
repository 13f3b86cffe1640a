// Device-independent bitmaps: pixels, with the depth and the colour table that show in Bits, CMap and files. They lie
// outside the workspace and need no Qt. Rows run from the top.
#pragma once

#include "platform/windows/drawing/bitmap.h"

#include <optional>

namespace zalvor {

namespace dib_depth {
enum : int { two_colours = 1, sixteen_colours = 4, byte_indexes = 8, high_colour = 16, rgb = 24, with_alpha = 32 };
}
constexpr std::uint8_t opaque = 255;

struct dib {
    image pixels = {}; // null: there is no picture, or it would be empty or too large
    int depth = dib_depth::rgb;
    std::vector<colour> table = {}; // as many as the depth can number; above 8 bits this and `indexes` are empty
    std::vector<std::uint8_t> indexes = {};

    explicit operator bool() const { return bool(pixels); }
    extent size() const { return pixels ? pixels->size() : extent{}; }
    std::span<colour> all() const { return {&pixels->at({}), area(size())}; }
    static std::size_t area(extent size) { return std::size_t(size.width) * size.height; }
};

struct masked_dib {
    dib picture = {};
    std::vector<bool> mask = {}; // of an icon or a cursor: true where it is transparent. Empty: nowhere
    point hot_spot = {};
};

int dib_depth_for(std::size_t colours);
dib dib_from_argb_rows(extent size, std::span<const colour> pixels, int depth);
dib dib_from_indexes(extent size, std::vector<std::uint8_t> indexes, std::vector<colour> table, int depth);
dib dib_reduce_to_8bit(const dib& deep); // none when it has more than 256 colours
dib dib_stretch_copy(const dib& from, extent to);

template <class Change> dib dib_changed(const dib& from, Change change) { // by change(colour, place in the ravel)
    if (!from) return {};
    std::vector<colour> pixels(from.all().begin(), from.all().end());
    for (std::size_t i = 0; i < pixels.size(); ++i) pixels[i] = change(pixels[i], i);
    return dib_from_argb_rows(from.size(), pixels, dib_depth::with_alpha);
}

// A Bitmap's colours are kept multiplied by their opacity; those of files, icons and the canvas are not.
dib dib_premultiplied(const dib& straight);
dib dib_straight(const dib& premultiplied);

dib dib_map_3d_colours(const dib& from); // black, white and the standard greys become the system's button colours

} // namespace zalvor
