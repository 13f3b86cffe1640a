/*
 * Turns the matrices behind the picture properties into pictures and back, item by item in row
 * order. On the way in, items_of reads the numbers through whole_item, which forces them into 32
 * bits, and its caller gives them a meaning as pixels, indexes or mask bits. On the way out,
 * matrix_of fills a new matrix from a function of the item's position and then squeezes it. A
 * shape has its rows first, while an extent has its width first.
 */
#include "gui/graphics/images/image_arrays.h"

#include "codes/err.h"
#include "gui/properties/values/value_makers.h"
#include "memory/values/items.h"
#include "memory/values/squeeze.h"

#include <bit>
#include <climits>

namespace zalvor {

namespace {

constexpr int top_shift = 24;
constexpr word primaries = 3;

// Clamped before the conversion, because a double outside the range of the result has no defined
// one: -1 reads as 0, and 3.7 as 3.
std::uint32_t whole_item(held array, word i) {
    return std::uint32_t(std::clamp<double>(pock_item_float(array.get(), i, 0), 0, UINT32_MAX));
}

template <class Item, class Convert> std::vector<Item> items_of(held array, Convert convert) {
    std::vector<Item> items(array->item_count());
    for (word i = 0; i < items.size(); ++i) items[i] = convert(whole_item(array, i));
    return items;
}

template <class Item, class Value> held matrix_of(element_type type, extent size, Value value_at) {
    pocket* const matrix = pock_new_matrix(type, size.height, size.width);
    for (std::size_t i = 0; i < dib::area(size); ++i) matrix->data<Item>()[i] = Item(value_at(i));
    pock_squeeze(matrix);
    return matrix;
}

} // namespace

extent img_extent_of(held matrix) {
    // Capped, so that a very long axis can't wrap to a small or negative int.
    const auto side = [](word length) { return int(std::min<word>(length, INT_MAX)); };
    return {side(matrix->shape()[1]), side(matrix->shape()[0])};
}

dib img_dib_from_cbits(held cbits, top_byte meaning) {
    std::vector<colour> pixels =
        items_of<colour>(cbits, [](std::uint32_t value) { return std::bit_cast<colour>(value); });
    // Transparency is turned round, so that a top byte of 0 becomes opaque. For an Icon the byte
    // counts as opacity, unless it is 0 in every pixel: that picture would be invisible, so it is
    // read as transparency too.
    if (meaning == top_byte::transparency || std::ranges::none_of(pixels, &colour::opacity))
        for (colour& pixel : pixels) pixel.opacity = opaque - pixel.opacity;
    if (!pixels.empty() && !os_is_possible_image(img_extent_of(cbits))) err_signal(err::limit);
    return dib_from_argb_rows(img_extent_of(cbits), pixels, dib_depth::with_alpha);
}

dib img_dib_from_bits(held bits, const std::vector<colour>& table, int least_depth) {
    std::vector<std::uint8_t> indexes = items_of<std::uint8_t>(bits, std::identity());
    if (indexes.empty()) return {};
    if (!os_is_possible_image(img_extent_of(bits))) err_signal(err::limit);
    // The sum is an int, so index 255 asks for 256 colours and doesn't wrap to 0. A highest index
    // of 16 needs room for 17 colours.
    const int depth = std::max(least_depth, dib_depth_for(std::ranges::max(indexes) + 1));
    return dib_from_indexes(img_extent_of(bits), std::move(indexes), table, depth);
}

// The item count must be a multiple of 3, since three items are read for each colour.
std::vector<colour> img_colour_table(held cmap) {
    std::vector<colour> table;
    for (word i = 0; i < cmap->item_count(); i += primaries)
        table.push_back(colour::rgb(whole_item(cmap, i), whole_item(cmap, i + 1), whole_item(cmap, i + 2)));
    return table;
}

std::vector<bool> img_mask_bits(held mask, extent of_picture) {
    // An empty mask goes with a picture of any size and gives no bits.
    if (mask->item_count() > 0 && img_extent_of(mask) != of_picture) err_signal(err::length);
    return items_of<bool>(mask, std::identity());
}

held img_cbits_from_dib(const dib& picture) {
    if (!picture) return gui_empty_matrix();
    const auto value = [pixels = picture.all()](std::size_t i) {
        return std::uint32_t(opaque - pixels[i].opacity) << top_shift | pixels[i].hex();
    };
    // A top byte of 128 or more makes a number above 2147483647, which int32 would show as
    // negative. Translucent pictures therefore use float64.
    return picture.pixels->translucent ? matrix_of<double>(element_type::float64, picture.size(), value)
                                       : matrix_of<std::int32_t>(element_type::int32, picture.size(), value);
}

held img_bits_from_dib(const dib& picture) {
    const extent size = picture.table.empty() ? extent{} : picture.size();
    return matrix_of<std::int16_t>(element_type::int16, size, [&](std::size_t i) { return picture.indexes[i]; });
}

held img_cmap_from_dib(const dib& picture) {
    if (picture.table.empty()) return gui_empty_matrix();
    // Item 7 is the green of row 2, as 7 / 3 is 2 and 7 % 3 is 1. The items have 16 bits because
    // 255 doesn't fit a signed byte.
    return matrix_of<std::int16_t>(element_type::int16, {primaries, int(picture.table.size())}, [&](std::size_t i) {
        const colour entry = picture.table[i / primaries];
        return std::array{entry.red, entry.green, entry.blue}[i % primaries];
    });
}

held img_get_mask(const masked_dib& icon) {
    constexpr extent without_picture{32, 32};
    const extent size = icon.picture ? icon.picture.size() : without_picture;
    return matrix_of<std::int8_t>(element_type::int8, size, [&](std::size_t i) {
        return icon.picture && (icon.picture.all()[i].opacity == 0 || (!icon.mask.empty() && icon.mask[i]));
    });
}

held img_byte_vector(std::string_view bytes) {
    return pock_from_vector(element_type::int8, bytes.data(), bytes.size());
}

std::string img_bytes_of(held byte_vector) {
    std::string bytes(byte_vector->item_count(), 0);
    // Narrowing to char undoes the signed view of the bytes: 200 is the item -56 in the vector,
    // and comes back as 200.
    for (word i = 0; i < bytes.size(); ++i) bytes[i] = char(pock_item_int(byte_vector.get(), i, 0));
    return bytes;
}

} // namespace zalvor
