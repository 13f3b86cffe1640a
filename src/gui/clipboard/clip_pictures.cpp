#include "gui/clipboard/clip_pictures.h"

#include "gui/classes/codes/media_codes.h"
#include "gui/graphics/images/image_arrays.h"
#include "gui/properties/values/value_readers.h"
#include "memory/values/items.h"
#include "parts/pictures/dib_formats.h"

namespace zalvor {

namespace {

const std::string own_picture_type = "application/x-zalvor-bitmap"; // the bytes of a bitmap file
constexpr std::size_t most_in_a_table = std::size_t(1) << dib_depth::byte_indexes;

dib clipboard_picture() {
    if (const std::optional<std::string> own = os_clipboard_bytes(own_picture_type))
        return dib_from_bmp(*own, fourth_byte::opacity);
    return dib_premultiplied({os_clipboard_picture(), dib_depth::with_alpha});
}

dib indexed(const dib& picture) { return picture && picture.table.empty() ? dib_reduce_to_8bit(picture) : picture; }

// With room for one colour more: an index may go one beyond the table, and means black then.
int depth_for(std::size_t colours) { return dib_depth_for(colours + 1); }

void put_palette(clipboard_contents& to, const std::vector<colour>& table, int depth) { // as a picture of one pixel
    to.others[palette_type] = dib_to_bmp(dib_from_indexes({1, 1}, {0}, table, depth));
}

std::size_t index_at(held bits, word i) { return std::size_t(pock_item_float(bits.get(), i, 0)); }

void require_indexes_up_to(held bits, std::size_t highest, err::number otherwise) {
    for (word i = 0; i < bits->item_count(); ++i) gui_require(index_at(bits, i) <= highest, otherwise);
}

dib picture_from_bits(held bits, std::vector<colour> table) {
    if (table.size() <= most_in_a_table) {
        require_indexes_up_to(bits, most_in_a_table - 1, err::domain);
        return img_dib_from_bits(bits, table, depth_for(table.size()));
    }
    table.push_back(colours::black);
    std::vector<colour> pixels(bits->item_count());
    for (word i = 0; i < pixels.size(); ++i) pixels[i] = table[index_at(bits, i)];
    return dib_from_argb_rows(img_extent_of(bits), pixels, dib_depth::rgb);
}

} // namespace

void clip_put_dib(clipboard_contents& to, const dib& picture) {
    gui_require(bool(picture), err::limit);
    to.picture = dib_straight(picture).pixels;
    to.others[own_picture_type] = dib_to_bmp(picture);
    if (!picture.table.empty()) put_palette(to, picture.table, picture.depth);
}

void gui_write_clipboard_bits(clipboard_contents& to, const gui_desc& given) {
    const held bits = given.value(prop::clipboard_bits), cmap = given.value(prop::clipboard_c_map),
               cbits = given.value(prop::clipboard_c_bits);
    if (bits && cmap) {
        require_indexes_up_to(bits, cmap->shape()[0], err::length); // as a Bitmap's, it may be one row short
        return clip_put_dib(to, picture_from_bits(bits, img_colour_table(cmap)));
    }
    if (cmap) put_palette(to, img_colour_table(cmap), depth_for(cmap->shape()[0]));
    if (bits) clip_put_dib(to, picture_from_bits(bits, {colours::black, colours::white}));
    if (cbits) clip_put_dib(to, img_dib_from_cbits(cbits, top_byte::transparency));
}

held clip_get_bits() { return img_bits_from_dib(indexed(clipboard_picture())); }
held clip_get_cbits() { return img_cbits_from_dib(clipboard_picture()); }

held clip_get_cmap() {
    const std::optional<std::string> palette = os_clipboard_bytes(palette_type);
    return img_cmap_from_dib(palette ? dib_from_bmp(*palette) : indexed(clipboard_picture()));
}

} // namespace zalvor
