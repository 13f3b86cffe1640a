/*
 * Draws the sketches that img_own_sketches finds under a name, at the size that is asked: as one
 * strip, as the first alone, or as a list whose size is scaled for the screen first.
 */
#include "parts/resources/img_resources.h"

#include "parts/resources/own_pictures.h"
#include "parts/scaling.h"
#include "platform/windows/look.h"

namespace zalvor {

namespace {

std::vector<image> pictures_named(std::u16string_view name, int size) {
    std::vector<image> pictures;
    for (const sketch& one : img_own_sketches(name))
        if (!pictures.emplace_back(one.drawn(size))) return {};
    return pictures;
}

} // namespace

image img_load_resource_dib(std::u16string_view name, int size) {
    const int count = int(img_own_sketches(name).size());
    const image strip = os_make_image({count * size, size}, colours::clear);
    const std::vector<image> pictures = strip ? pictures_named(name, size) : std::vector<image>();
    // At size 16 the third picture starts at 32.
    for (int i = 0; i < std::ssize(pictures); ++i)
        os_copy_pixels(*strip, {i * size, 0}, *pictures[i], rect::of({size, size}));
    return pictures.empty() ? nullptr : strip;
}

image img_load_resource_icon(std::u16string_view name, int size) {
    const std::vector<sketch> sketches = img_own_sketches(name);
    return sketches.empty() ? nullptr : sketches.front().drawn(size);
}

std::vector<image> img_load_resource_imagelist(std::u16string_view name, int size) {
    return pictures_named(name, win_dpi_scale_always(size));
}

} // namespace zalvor
