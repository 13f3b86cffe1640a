/*
 * Finds the colour of a cell's text or ground from its number. The terminal's own table comes
 * first, and the base colours serve when it has no entry.
 */
#include "gui/screens/cell_colours.h"

#include "session/streams/translate_table.h"

namespace zalvor {

namespace {

constexpr int last_base_colour = 15;
constexpr std::uint32_t base_colours[last_base_colour + 1] = {
    0xC0C0C0, 0x000080, 0x008000, 0x008282, 0x800000, 0x800080, 0x808000, 0x000000,
    0xFFFFFF, 0x0000FF, 0x00FF00, 0x00FFFF, 0xFF0000, 0xFF00FF, 0xFFFF00, 0x828282,
};
constexpr int reversed_grey = 7; // black as a text, light grey as a ground

std::optional<colour> chosen(int code) { // by the terminal's table, whose codes count downwards
    const std::optional<rgb_bytes> bytes = trans_colour(code);
    return bytes ? std::optional(colour::rgb(bytes->red, bytes->green, bytes->blue)) : std::nullopt;
}

} // namespace

// A number above 15 without an entry of its own falls back to the usual colour.
colour scr_text_colour(int number) {
    if (const auto own = chosen(table_text_colour - number)) return *own;
    return colour::hex(base_colours[number <= last_base_colour ? number : usual_colour]);
}

colour scr_ground_colour(int number) {
    if (const auto own = chosen(table_ground_colour - number)) return *own;
    // Grey as a ground takes the usual text colour's value, and the usual number gives black, so
    // the two swap roles.
    if (number == reversed_grey) return colour::hex(base_colours[usual_colour]);
    if (number == usual_colour || number > last_base_colour) return colours::black;
    return colour::hex(base_colours[number]);
}

} // namespace zalvor
