// The records of a metafile. Each is its length in 16-bit words, its kind, and parameters, mostly in reverse order.
#pragma once

#include "platform/windows/drawing/bitmap.h"

#include <string>

namespace zalvor::wmf {

// clang-format off
enum class record : std::uint16_t {
    end = 0, save = 0x001E, restore = 0x0127, escape = 0x0626,
    map_mode = 0x0103, window_origin = 0x020B, window_extent = 0x020C, clip = 0x0416,
    ground_colour = 0x0201, ground_mode = 0x0102, mix = 0x0104, text_colour = 0x0209, text_align = 0x012E,
    make_pen = 0x02FA, make_font = 0x02FB, make_brush = 0x02FC, make_tile = 0x0142,
    make_palette = 0x00F7, make_old_tile = 0x01F9, make_region = 0x06FF,
    select = 0x012D, discard = 0x01F0,
    move_to = 0x0214, line_to = 0x0213, polyline = 0x0325, polygon = 0x0324, polygons = 0x0538,
    fill = 0x061D, rectangle = 0x041B, round_rectangle = 0x061C, ellipse = 0x0418,
    arc = 0x0817, chord = 0x0830, pie = 0x081A,
    text = 0x0521, placed_text = 0x0A32, picture = 0x0F43, copied_picture = 0x0B41,
};
// clang-format on

constexpr std::size_t word_bytes = 2, head_words = 3; // of a record
constexpr int word_bits = 16;
constexpr int stretching_map_mode = 8, latest_save = -1;
enum ground_mode { transparent = 1, opaque };
enum brush_style { solid, hollow, hatched, tiled = 5 };
namespace align {
// Some values contain others: 6 has the bit of 2, and 24 that of 8. A test must therefore compare
// all bits of a value, not look for one.
enum : int { top_left = 0, at_position = 1, right = 2, centre = 6, bottom = 8, base_line = 24 };
}
namespace copy_mode {
enum : std::uint32_t {
    brush = 0x00F00021,
    plain = 0x00CC0020,
    both = 0x008800C6,
    either = 0x00EE0086,
    exclusive_or = 0x00660046
};
}
// With the closing zero.
constexpr std::size_t face_bytes = 32;
constexpr int fixed_pitch = 1;

// Texts have 8 bits. One with other characters follows a comment that has this mark and then the text in UTF-8.
constexpr int comment = 15;
constexpr std::string_view whole_text_mark = "Zalvor text:";

class parameters { // as they are written
  public:
    parameters(std::initializer_list<int> words = {}) {
        for (const int one : words) word(one);
    }
    // The low byte goes first on any machine, so 0x0300 becomes the bytes 00 03. Higher bits are
    // dropped without notice; whoever passes larger numbers must check them before.
    parameters& word(int value) { return bytes({char(value), char(value >> word_bits / 2)}); }
    parameters& two_words(std::uint32_t value) { return word(value).word(value >> word_bits); }
    // Red and blue change places on the way out, and reader::shade() changes them back.
    parameters& shade(colour c) { return two_words(colour::rgb(c.blue, c.green, c.red).hex()); }
    parameters& bytes(const std::string& some) { // up to a whole word
        // Three bytes get one zero after them. As each addition is padded, the total is always a
        // whole number of words, which as() relies on when it halves the size.
        all.append(some).append(some.size() % word_bytes, 0);
        return *this;
    }

    const std::string& plain() const { return all; }
    std::string as(record kind) const {
        // The length counts the head too: a save without parameters is 3 words long, a select with
        // one is 4.
        return parameters().two_words(head_words + all.size() / word_bytes).word(int(kind)).all + all;
    }

  private:
    std::string all;
};

class reader { // gives zeros once it has run out
  public:
    explicit reader(std::string_view bytes) : rest(bytes) {}

    std::string_view bytes(std::size_t count) {
        // Once set, this stays set, so a caller can read a whole record and check once at the end.
        ran_out |= count > rest.size();
        const std::string_view taken = rest.substr(0, count);
        // An odd count also skips the padding: 5 bytes take 6 away. If just the padding is absent,
        // that does not count as running out.
        rest.remove_prefix(std::min(rest.size(), count + count % word_bytes));
        return taken;
    }
    std::uint16_t count() {
        const std::string_view two = bytes(word_bytes);
        return ran_out ? 0 : std::uint8_t(two[0]) | std::uint8_t(two[1]) << word_bits / 2;
    }
    // Signed, so the bytes FF FF give -1, where count() gives 65535.
    int word() { return std::int16_t(count()); }
    std::uint32_t two_words() {
        // Read in a statement of its own, because C++ does not fix which side of | is evaluated
        // first.
        const std::uint32_t low = count();
        return low | std::uint32_t(count()) << word_bits;
    }
    colour shade() {
        const colour turned = colour::hex(two_words());
        return colour::rgb(turned.blue, turned.green, turned.red);
    }
    // Braces make the two reads happen from left to right.
    point x_and_y() { return {word(), word()}; }
    point y_and_x() {
        const point turned = x_and_y();
        return {turned.y, turned.x};
    }

    std::string_view rest;
    bool ran_out = false;
};

} // namespace zalvor::wmf
