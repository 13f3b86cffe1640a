/*
 * Makes, copies, scales and converts images. Sizes are checked before memory is taken, and failure
 * is a null image or empty bytes. Making and copying work without the backend; scaling, decoding
 * and encoding need it.
 */
#include "platform/windows/drawing/bitmap.h"

#include "platform/windows/window_record.h"

#include <cstring>

namespace zalvor {

bool os_is_possible_image(extent size) {
    constexpr std::int64_t most_pixels = 1 << 28;
    constexpr int longest_side = 32767; // that Qt draws on
    // Both limits count: 32767 by 8192 just fits, while 32767 by 8193 has too many pixels.
    return size.width > 0 && size.height > 0 && std::max(size.width, size.height) <= longest_side &&
           std::int64_t(size.width) * size.height <= most_pixels;
}

image os_make_image(extent size, colour filled) {
    // The image counts as translucent if its fill differs in opacity from a default colour.
    return os_is_possible_image(size) ? std::make_shared<pixel_grid>(size, filled, filled.opacity != colour{}.opacity)
                                      : nullptr;
}

image os_copy_image(const image& from, rect part) {
    // Where the part reaches outside the source, this fill stays visible.
    const image copy = from ? os_make_image(part.size(), from->translucent ? colours::clear : colours::black) : nullptr;
    if (copy) os_copy_pixels(*copy, {}, *from, part);
    return copy;
}

image os_scale_image(const image& from, extent to) {
    return from && os_is_possible_image(to) && the_backend() ? the_backend()->scale(from, to) : nullptr;
}

void os_copy_pixels(pixel_grid& to, point corner, pixel_grid& from, rect part) {
    const point by = corner - part.corner();
    // Clipped to both grids, the target's bounds being moved back into source coordinates. Copying
    // 0..20 to x 10 of a grid 15 wide leaves 0..5.
    part = part & rect::of(from.size()) & rect::of(to.size()).moved(-by);
    for (int i = 0; i < part.height(); ++i) {
        // Both grids may be the same. When moving down, rows go from the bottom up, or a row would
        // be overwritten before it is read; memmove takes care of overlap within a row.
        const point source{part.left, by.y > 0 ? part.bottom - 1 - i : part.top + i};
        std::memmove(&to.at(source + by), &from.at(source), part.width() * sizeof(colour));
    }
}

image os_decode_image(std::string_view bytes) { return the_backend() ? the_backend()->decode(bytes) : nullptr; }

std::string os_encode_image(const image& picture, image_format format) {
    return picture && the_backend() ? the_backend()->encode(picture, format) : std::string();
}

} // namespace zalvor
