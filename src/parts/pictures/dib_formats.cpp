/*
 * Turns the bytes of bitmaps, icons, cursors and clip frames into pictures, and pictures back into
 * bytes. A reader copies the info header out of the bytes and hands both to dib_reader, whose
 * is_sound must say yes before a picture is asked of it. That picture comes from runs, from
 * indexes or from whole colours. Writers take table_and_rows and put the headers in front.
 * packed_rows knows where each pixel lies and serves both directions. Records are copied as they
 * lie in memory, so their layout is that of the file.
 */
#include "parts/pictures/dib_formats.h"

#include "parts/pictures/riff_chunks.h"

#include <array>
#include <bit>
#include <climits>
#include <cstring>

namespace zalvor {

namespace {

using u8 = std::uint8_t;
using u16 = std::uint16_t;
using u32 = std::uint32_t;

enum class packing : u32 { plain, runs_of_bytes, runs_of_nibbles, bit_fields };

#pragma pack(push, 1)
// Packing matters: the record takes 14 bytes in the file, while ordinary alignment would leave a
// gap behind type and shift all that follows.
struct file_header {
    static constexpr u16 bitmap = 'B' | 'M' << CHAR_BIT;
    u16 type = bitmap;
    u32 size = 0, reserved = 0, pixels_at = 0;
};

struct info_header {
    u32 size = sizeof(info_header);
    std::int32_t width = 0, height = 0; // negative: the rows run from the top
    u16 planes = 1, depth = 0;
    packing packed = packing::plain;
    u32 image_bytes = 0, x_resolution = 0, y_resolution = 0, colours_used = 0, colours_important = 0;
};

struct icon_directory {
    u16 reserved = 0;
    icon_file_type type{};
    u16 count = 1;
};

struct icon_entry {
    u8 width = 0, height = 0, colours = 0, reserved = 0; // 0 stands for 256
    u16 hot_x = 0, hot_y = 0;                            // of an icon: its planes and its depth
    // The offset counts from the directory's first byte. In an animated cursor that is the start
    // of the frame's body, not of the file.
    u32 bytes = 0, offset = 0;
};
#pragma pack(pop)

using colour_masks = std::array<u32, 3>; // red, green, blue

// substr throws when the offset lies beyond the end, so it is held there. The result is then
// empty, and later length checks turn it away.
std::string_view from(std::string_view bytes, std::size_t offset) {
    return bytes.substr(std::min(offset, bytes.size()));
}

template <class Record> std::optional<Record> read(std::string_view bytes, std::size_t offset = 0) {
    if (from(bytes, offset).size() < sizeof(Record)) return {};
    Record record;
    std::memcpy(&record, bytes.data() + offset, sizeof record);
    return record;
}

template <class Record> void append(std::string& bytes, const Record& record) {
    bytes.append(reinterpret_cast<const char*>(&record), sizeof record);
}

// Each row is filled up to a multiple of four bytes. Three pixels of 24 bits are 72 bits: (72 +
// 31) / 32 is 3 units, so 12 bytes rather than 9.
std::size_t row_bytes(int width, int depth) {
    constexpr std::size_t unit = sizeof(u32), unit_bits = unit * CHAR_BIT;
    return (std::size_t(width) * depth + unit_bits - 1) / unit_bits * unit;
}

// The rows of a file. Pixels of less than a byte begin at its high end.
struct packed_rows {
    extent size;
    int depth;
    bool from_top = false;

    std::size_t bytes() const { return row_bytes(size.width, depth) * size.height; }

    // Places count from the top left whichever way the rows are stored, so callers needn't know.
    template <class Visit> void each(Visit visit) const { // visit(place in the ravel, byte, shift in that byte)
        for (std::size_t y = 0, place = 0; y < std::size_t(size.height); ++y) {
            const std::size_t row = (from_top ? y : size.height - 1 - y) * row_bytes(size.width, depth);
            // At a depth of 4 the first two pixels share a byte: bit 0 gives shift 4, bit 4 gives
            // shift 0.
            for (std::size_t bit = 0; bit < std::size_t(size.width) * depth; bit += depth)
                visit(place++, row + bit / CHAR_BIT, depth < CHAR_BIT ? CHAR_BIT - depth - bit % CHAR_BIT : 0);
        }
    }
    std::size_t pixel_bytes() const { return std::max(1, depth / CHAR_BIT); }

    // The caller must have checked that rows is at least bytes() long; nothing is tested here.
    template <class Pixel, class Convert> std::vector<Pixel> unpack(std::string_view rows, Convert convert) const {
        std::vector<Pixel> pixels(dib::area(size));
        each([&](std::size_t place, std::size_t byte, int shift) {
            u32 value = 0;
            // Only the pixel's own bytes are taken, since four at the last pixel could run past
            // the end.
            std::memcpy(&value, &rows[byte], pixel_bytes());
            // The one has 64 bits because shifting 32 bits by a depth of 32 is undefined. At a
            // depth of 4, byte 0xA3 gives 10 with shift 4 and 3 with shift 0.
            pixels[place] = convert(u32(value >> shift & ((std::uint64_t(1) << depth) - 1)));
        });
        return pixels;
    }

    // The reverse of unpack. Pixels are or-ed into bytes that start as 0, so a value must fit the
    // depth or it would spill into its neighbour.
    template <class Value> std::string pack(Value value_at) const {
        std::string rows(bytes(), 0);
        each([&](std::size_t place, std::size_t byte, int shift) {
            const u32 value = u32(value_at(place)) << shift;
            for (std::size_t i = 0; i < pixel_bytes(); ++i) rows[byte + i] |= char(value >> i * CHAR_BIT);
        });
        return rows;
    }
};

// Lays runs over the indexes. A pixel that is jumped over keeps what it had, which is how a frame
// of a clip builds on the one before. Bytes that stop before the end mark or the last row give
// false, with part of the indexes perhaps already changed.
bool dib_decompress(std::string_view runs, const packed_rows& form, std::vector<u8>& indexes) {
    enum escape : u8 { end_of_row, end_of_picture, jump };
    constexpr int nibble = 4, low_nibble = 15;
    const auto [width, height] = form.size;
    indexes.resize(dib::area(form.size));
    std::int64_t x = 0, y = height - 1;
    const auto put = [&](u8 byte, int nth) {
        u8 index = byte;
        // A byte holds two indexes that take turns: 0x12 repeated for five pixels gives 1, 2, 1,
        // 2, 1.
        if (form.depth == nibble) index = nth % 2 ? byte & low_nibble : byte >> nibble;
        // A run that is too long is dropped at the row's edge, not carried into the next row.
        if (x < width) indexes[y * width + x++] = index;
    };
    const auto bytes_behind = [&](u8 count, u8 value) -> std::size_t { // after the count and the value
        if (count > 0 || value < jump) return 0;
        // Pixels given one by one are filled up to an even number of bytes. Five at a depth of 4
        // take 20 bits: (20 + 15) / 16 * 2 is 4 bytes.
        return value == jump ? 2 : (value * form.depth + 15) / 16 * 2;
    };
    for (std::size_t at = 0; y >= 0;) {
        if (at + 2 > runs.size()) return false;
        const u8 count = runs[at], value = runs[at + 1];
        const std::size_t more = bytes_behind(count, value);
        const std::string_view data = runs.substr(at + 2, more);
        if (data.size() < more) return false;
        at += 2 + more;
        // A count above 0 repeats the value. With a count of 0 the value is an escape or, from 3
        // on, the number of pixels that follow one by one.
        if (count > 0)
            for (int i = 0; i < count; ++i) put(value, i);
        else if (value == end_of_picture)
            break;
        else if (value == end_of_row)
            x = 0, --y;
        else if (value == jump)
            x += u8(data[0]), y -= u8(data[1]);
        else
            for (int i = 0; i < value; ++i) put(data[i * form.depth / CHAR_BIT], i);
    }
    return true;
}

// Stretches each part to 0 to 255 without shifting it down first. With mask 0x7C00 a part of
// 0x4000 is 16 of 31, which gives 131. A mask in the top byte needs the 64 bits, and a mask of 0
// must not be divided by.
colour through_masks(u32 value, const colour_masks& masks) {
    const auto part = [=](u32 mask) { return mask ? int(std::uint64_t(value & mask) * UINT8_MAX / mask) : 0; };
    return colour::rgb(part(masks[0]), part(masks[1]), part(masks[2]));
}

// An info header and all that follows it.
class dib_reader {
  public:
    dib_reader(std::string_view bytes, info_header header) : bytes(bytes), header(header) {}

    // The blank header that callers use when the bytes are too short fails here, as its depth of 0
    // is not in the list.
    bool is_sound() const {
        using namespace dib_depth;
        constexpr int depths[] = {two_colours, sixteen_colours, byte_indexes, high_colour, rgb, with_alpha};
        // The height is tested before form() is called, since the absolute value of INT32_MIN
        // doesn't fit an int.
        return header.size >= sizeof(info_header) && header.height != INT32_MIN && os_is_possible_image(form().size) &&
               std::ranges::count(depths, int(header.depth)) && header.packed <= packing::bit_fields;
    }

    packed_rows form() const { return {{header.width, std::abs(header.height)}, header.depth, header.height < 0}; }

    // The distance from the info header to the rows. With 16 colours it is 40 + 16 * 4 = 104.
    // Masks add 12 only behind the short header; a longer one has them inside.
    std::size_t dib_bits() const {
        const bool masks_follow = header.packed == packing::bit_fields && header.size == sizeof(info_header);
        return header.size + table_length() * sizeof(colour) + (masks_follow ? sizeof(colour_masks) : 0);
    }

    bool is_in_runs() const {
        return header.packed == packing::runs_of_bytes || header.packed == packing::runs_of_nibbles;
    }

    bool expand(std::string_view runs, std::vector<u8>& over) const {
        const int depth = header.packed == packing::runs_of_bytes ? CHAR_BIT : dib_depth::sixteen_colours;
        return header.depth == depth && dib_decompress(runs, form(), over);
    }

    dib indexed(std::vector<u8> indexes) const {
        std::vector<colour> table;
        for (std::size_t i = 0; i < table_length(); ++i) {
            const std::optional<u32> entry = read<u32>(bytes, header.size + i * sizeof(u32));
            if (!entry) return {};
            table.push_back(colour::hex(*entry));
        }
        return dib_from_indexes(form().size, std::move(indexes), std::move(table), header.depth);
    }

    dib picture(std::string_view rows, fourth_byte meaning) const {
        if (is_in_runs()) {
            if (dib::area(form().size) / UINT8_MAX > rows.size()) return {}; // or a few bytes could ask for gigabytes
            std::vector<u8> indexes;
            return expand(rows, indexes) ? indexed(std::move(indexes)) : dib{};
        }
        if (rows.size() < form().bytes()) return {};
        return is_indexed() ? indexed(form().unpack<u8>(rows, std::identity())) : deep(rows, meaning);
    }

  private:
    std::string_view bytes;
    info_header header;

    bool is_indexed() const { return header.depth <= dib_depth::byte_indexes; }
    // The header's count can't go beyond what the depth can number: at a depth of 4, 0 gives 16,
    // 10 gives 10 and 1000 gives 16.
    std::size_t table_length() const {
        const u32 most = is_indexed() ? 1u << header.depth : 0, used = header.colours_used;
        return used ? std::min(used, most) : most;
    }

    dib deep(std::string_view rows, fourth_byte meaning) const {
        constexpr colour_masks five_bits_each{0x7C00, 0x03E0, 0x001F};
        const bool has_alpha = header.depth == dib_depth::with_alpha;
        std::optional<colour_masks> masks;
        if (header.depth == dib_depth::high_colour) masks = five_bits_each;
        // The masks lie 40 bytes in, whether they follow a short header or belong to a longer one,
        // so one place serves both.
        if (header.packed == packing::bit_fields && !(masks = read<colour_masks>(bytes, sizeof(info_header))))
            return {};
        const std::vector<colour> pixels = form().unpack<colour>(rows, [&](u32 value) {
            if (masks) return through_masks(value, *masks);
            return has_alpha && meaning == fourth_byte::opacity ? std::bit_cast<colour>(value) : colour::hex(value);
        });
        return dib_from_argb_rows(form().size, pixels, has_alpha ? dib_depth::with_alpha : dib_depth::rgb);
    }
};

// Its header counts the rows of the picture and of the mask together.
masked_dib read_icon_image(std::string_view bytes) {
    if (bytes.starts_with("\x89PNG")) return {img_gdip_bytes_to_dib(bytes)};
    info_header header = read<info_header>(bytes).value_or(info_header{});
    // Halved before the reader is made, so that its sums are for the picture alone: 32 by 64 means
    // 32 by 32.
    header.height /= 2;
    const dib_reader reader(bytes, header);
    if (!reader.is_sound()) return {};
    const std::string_view rows = from(bytes, reader.dib_bits()), mask_rows = from(rows, reader.form().bytes());
    const dib picture = reader.picture(rows, fourth_byte::opacity);
    if (!picture) return {};
    // Opacity in the pixels makes the mask needless. If every fourth byte is 0, the picture is
    // read again below without them and gets the mask.
    if (header.depth == dib_depth::with_alpha && std::ranges::any_of(picture.all(), &colour::opacity) &&
        picture.pixels->translucent)
        return {picture};
    const packed_rows mask{picture.size(), 1};
    if (mask_rows.size() < mask.bytes()) return {};
    return {reader.picture(rows, fourth_byte::ignored), mask.unpack<bool>(mask_rows, std::identity())};
}

// Of an animated cursor. Many give a wrong length for the whole file.
std::string_view first_frame(std::string_view file) {
    constexpr std::size_t list_head = riff::head_length + riff::name_length;
    // The list of frames is entered by skipping only its 12 bytes of head; other chunks are
    // stepped over whole. A cut chunk, or nothing left, ends the search.
    for (std::string_view rest = from(file, list_head); const auto next = riff::first_chunk(rest);) {
        if (next->name == "icon") return next->body;
        rest = from(rest, next->is_list_of("fram") ? list_head : next->length());
    }
    return {};
}

std::string table_and_rows(const dib& picture) {
    std::string bytes;
    for (const colour entry : picture.table) append(bytes, entry.hex());
    const std::span<const colour> pixels = picture.all();
    return bytes + packed_rows{picture.size(), picture.depth}.pack([&](std::size_t i) {
        return picture.table.empty() ? std::bit_cast<u32>(pixels[i]) : picture.indexes[i];
    });
}

// The count of colours stays 0, which a reader takes as all that the depth can number, so the
// table must be full.
info_header header_of(const dib& picture) {
    return {.width = picture.size().width,
            .height = picture.size().height,
            .depth = u16(picture.depth),
            .image_bytes = u32(packed_rows{picture.size(), picture.depth}.bytes())};
}

} // namespace

dib dib_from_bmp(std::string_view file, fourth_byte meaning) {
    const std::string_view info = from(file, sizeof(file_header));
    const auto start = read<file_header>(file);
    const dib_reader reader(info, read<info_header>(info).value_or(info_header{}));
    if (!start || start->type != file_header::bitmap || !reader.is_sound()) return {};
    // The file's own offset may be 0 or point into the headers. With 256 colours the rows can't
    // begin before 14 + 40 + 1024 = 1078, so the later of the two is taken.
    const std::size_t earliest = sizeof(file_header) + reader.dib_bits();
    return reader.picture(from(file, std::max<std::size_t>(earliest, start->pixels_at)), meaning);
}

std::string dib_to_bmp(const dib& picture) {
    constexpr std::size_t headers = sizeof(file_header) + sizeof(info_header);
    const std::string rest = table_and_rows(picture);
    std::string file;
    append(file, file_header{.size = u32(headers + rest.size()),
                             .pixels_at = u32(headers + picture.table.size() * sizeof(colour))});
    append(file, header_of(picture));
    return file + rest;
}

dib dib_from_packed(std::string_view bytes) {
    const dib_reader reader(bytes, read<info_header>(bytes).value_or(info_header{}));
    if (!reader.is_sound()) return {};
    const std::string_view rows = from(bytes, reader.dib_bits());
    const dib picture = reader.picture(rows, fourth_byte::opacity);
    return !picture || std::ranges::any_of(picture.all(), &colour::opacity)
               ? picture
               : reader.picture(rows, fourth_byte::ignored);
}

std::string dib_to_packed(const dib& picture) { return dib_to_bmp(picture).substr(sizeof(file_header)); }

masked_dib dib_from_icon_file(std::string_view file, int wanted_width) {
    if (file.starts_with("RIFF")) file = first_frame(file);
    const icon_directory directory = read<icon_directory>(file).value_or(icon_directory{});
    if (directory.type != icon_file_type::icon && directory.type != icon_file_type::cursor) return {};
    const auto misfit = [=](const icon_entry& entry) { // of two of one size, the longer has more colours
        // A width of 0 becomes 255 and then 256, while 32 stays 32. The distance is compared
        // first; the bytes are inverted so that the longer image has the smaller misfit.
        return std::pair(std::abs(u8(entry.width - 1) + 1 - wanted_width), ~entry.bytes);
    };
    std::optional<icon_entry> best;
    for (std::size_t i = 0; i < directory.count; ++i) {
        const auto entry = read<icon_entry>(file, sizeof directory + i * sizeof(icon_entry));
        if (!entry) return {};
        if (!best || misfit(*entry) < misfit(*best)) best = entry;
    }
    if (!best) return {};
    masked_dib icon = read_icon_image(from(file, best->offset));
    if (directory.type == icon_file_type::cursor) icon.hot_spot = {best->hot_x, best->hot_y};
    return icon;
}

std::string dib_to_icon_file(const masked_dib& icon, icon_file_type type) {
    constexpr u8 colours_of_any_icon = 16;
    const extent size = icon.picture.size();
    const std::string rest = table_and_rows(icon.picture);
    const std::string mask =
        packed_rows{size, 1}.pack([&](std::size_t i) { return !icon.mask.empty() && icon.mask[i]; });
    info_header header = header_of(icon.picture);
    header.height *= 2;
    header.image_bytes += mask.size();
    const bool is_cursor = type == icon_file_type::cursor;
    const point hot_spot = is_cursor ? icon.hot_spot : point{};
    std::string file;
    append(file, icon_directory{.type = type});
    // A size of 256 is cut to 0 here, which is how an entry says 256.
    append(file, icon_entry{.width = u8(size.width),
                            .height = u8(size.height),
                            .colours = is_cursor ? u8(0) : colours_of_any_icon,
                            .hot_x = u16(hot_spot.x),
                            .hot_y = u16(hot_spot.y),
                            .bytes = u32(sizeof header + rest.size() + mask.size()),
                            .offset = sizeof(icon_directory) + sizeof(icon_entry)});
    append(file, header);
    return file + rest + mask;
}

bool dib_frames::add(std::string_view frame) {
    constexpr std::size_t largest_area = 4096 * 4096;
    const dib_reader reader(format, read<info_header>(format).value_or(info_header{}));
    if (!reader.is_sound() || reader.dib_bits() > format.size() || dib::area(reader.form().size) > largest_area)
        return false;
    // An empty frame repeats the last one, so it fails only when nothing came before.
    if (frame.empty()) return !rows.empty();
    // Only a view: the frame's bytes must stay until picture() has been called.
    rows = frame;
    return reader.is_in_runs() ? reader.expand(frame, indexes) : frame.size() >= reader.form().bytes();
}

// The indexes are copied, not moved, because the next frame is laid over them.
dib dib_frames::picture() const {
    const dib_reader reader(format, read<info_header>(format).value_or(info_header{}));
    return reader.is_in_runs() ? reader.indexed(indexes) : reader.picture(rows, fourth_byte::ignored);
}

dib img_gdip_bytes_to_dib(std::string_view file) {
    const dib decoded{os_decode_image(file)};
    return decoded ? dib_from_argb_rows(decoded.size(), decoded.all(), dib_depth::with_alpha) : dib{};
}

} // namespace zalvor
