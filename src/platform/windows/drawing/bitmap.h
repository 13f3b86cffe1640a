// Colours, and images: counted values whose pixels are ours. Only their files and their scaling need Qt.
#pragma once

#include "platform/windows/geometry.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string>

namespace zalvor {

struct colour {
    std::uint8_t blue = 0, green = 0, red = 0, opacity = 255; // as a pixel lies in memory
    bool operator==(const colour&) const = default;

    static constexpr colour rgb(int red, int green, int blue) {
        return {std::uint8_t(blue), std::uint8_t(green), std::uint8_t(red)};
    }
    static constexpr colour hex(std::uint32_t rrggbb) { return rgb(rrggbb >> 16, rrggbb >> 8, rrggbb); }
    constexpr std::uint32_t hex() const { return red << 16 | green << 8 | blue; }
};

namespace colours {
constexpr colour black = colour::hex(0), white = colour::hex(0xFFFFFF), clear = {0, 0, 0, 0};
}

class pixel_grid {
  public:
    pixel_grid(extent size, colour filled, bool translucent)
        : translucent(translucent), size_(size), pixels(std::size_t(size.width) * size.height, filled) {}

    const bool translucent;     // else every pixel is opaque
    bool premultiplied = false; // for a canvas: the colours have been multiplied by their opacity
    extent size() const { return size_; }
    std::span<colour> row(int y) { return {pixels.data() + std::size_t(y) * size_.width, std::size_t(size_.width)}; }
    colour& at(point p) { return row(p.y)[p.x]; }

  private:
    extent size_;
    std::vector<colour> pixels;
};
using image = std::shared_ptr<pixel_grid>;

bool os_is_possible_image(extent size);

// Null when it would be empty or too large. It is translucent if the colour is.
image os_make_image(extent size, colour filled);
image os_copy_image(const image& from, rect part);
image os_scale_image(const image& from, extent to);
void os_copy_pixels(pixel_grid& to, point corner, pixel_grid& from, rect part); // they may be the same

// The bytes of a file. Read: PNG, BMP, ICO, CUR, JPEG and GIF; null when it is none of them. Empty: not written.
enum class image_format { png, bmp, ico, jpeg };
image os_decode_image(std::string_view bytes);
std::string os_encode_image(const image& picture, image_format format);

} // namespace zalvor
