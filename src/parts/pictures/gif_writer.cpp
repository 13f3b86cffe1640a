/*
 * Writes a picture as a GIF of one image. It is brought down to at most 256 colours, exactly if it
 * has no more and by in_colour_cube otherwise; its indexes are then packed into codes and cut into
 * blocks behind the headers. The picture must have a pixel, as compressed starts from the first
 * index.
 */
#include "parts/pictures/gif_writer.h"

#include <bit>
#include <climits>
#include <unordered_map>
#include <utility>

namespace zalvor {

namespace {

dib in_colour_cube(const dib& picture) {
    constexpr int reds = 6, greens = 7, blues = 6;
    const auto nearest = [](int value, int levels) {
        // Six, seven and six levels make 252 colours, which fit a table of 256. With 6 levels, 100
        // becomes step (500 + 127) / 255 = 2, so 102.
        const int step = (value * (levels - 1) + UINT8_MAX / 2) / UINT8_MAX;
        return step * UINT8_MAX / (levels - 1);
    };
    return dib_reduce_to_8bit(dib_changed(picture, [&](colour c, std::size_t) {
        return colour::rgb(nearest(c.red, reds), nearest(c.green, greens), nearest(c.blue, blues));
    }));
}

// Each run that has been seen gets a code, which is as wide as the highest so far.
std::string compressed(std::span<const std::uint8_t> indexes) {
    constexpr unsigned start_again = 256, end_of_data = 257, first_run = 258, last_run = 4095;
    std::string bytes;
    std::unordered_map<unsigned, unsigned> runs;
    unsigned next = first_run, waiting = 0, waiting_bits = 0;
    const auto put = [&](unsigned code) {
        waiting |= code << waiting_bits;
        // The width follows the number of the newest run: 9 bits while next is 258 to 512, 10 from
        // 513.
        for (waiting_bits += std::bit_width(next - 1); waiting_bits >= CHAR_BIT; waiting_bits -= CHAR_BIT)
            bytes += char(std::exchange(waiting, waiting >> CHAR_BIT));
    };
    put(start_again);
    unsigned run = indexes.front();
    for (const std::uint8_t index : indexes.subspan(1)) {
        const auto [longer, is_new] = runs.try_emplace(run << CHAR_BIT | index, next);
        if (!is_new) {
            run = longer->second;
            continue;
        }
        put(std::exchange(run, index));
        // Starting again at 4095 keeps codes within 12 bits.
        if (++next < last_run) continue;
        put(start_again);
        runs.clear();
        next = first_run;
    }
    put(run);
    ++next; // as the reader has counted
    put(end_of_data);
    return bytes + char(waiting);
}

} // namespace

std::string dib_to_gif(const dib& picture) {
    constexpr char with_table_of_256 = char(0xF7), image_follows = ',', end_of_file = ';';
    dib indexed = picture.table.empty() ? dib_reduce_to_8bit(picture) : picture;
    if (!indexed) indexed = in_colour_cube(picture);
    // The header announces 256 colours, so a shorter table is filled up.
    indexed.table.resize(1 << CHAR_BIT);
    const auto two_bytes = [](int n) { return std::string{char(n), char(n >> CHAR_BIT)}; };
    const std::string size = two_bytes(picture.size().width) + two_bytes(picture.size().height);

    std::string file = "GIF87a" + size + std::string{with_table_of_256, 0, 0};
    for (const colour entry : indexed.table) file += {char(entry.red), char(entry.green), char(entry.blue)};
    file += image_follows + two_bytes(0) + two_bytes(0) + size + std::string{0, CHAR_BIT};
    const std::string codes = compressed(indexed.indexes);
    // A block's length is one byte, so 600 bytes become 255, 255 and 90; a length of 0 ends the
    // image.
    for (std::size_t at = 0; at < codes.size(); at += UINT8_MAX) {
        const std::string block = codes.substr(at, UINT8_MAX);
        file += char(block.size()) + block;
    }
    return file + std::string{0, end_of_file};
}

} // namespace zalvor
