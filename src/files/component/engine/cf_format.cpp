/*
 * Turns the records of a component file into structs in memory and back, over one shape in memory
 * whatever the file's word size and byte order. `cf_layout_set` has to come first: it derives both
 * from the leading bytes of the header, and the other decoders and encoders take the resulting
 * layout. They walk their bytes with a `field_reader` or `field_writer`, so the order of the calls
 * is the record's format. Buffers belong to the caller and no length is checked.
 */
#include "files/component/engine/cf_format.h"

#include "data/serial/swap.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace zalvor {

namespace {

struct variant_row {
    std::uint8_t variant;
    cf_properties properties;
};
// Searched in both directions, so no number and no set of properties may occur twice. The values
// are journal, checksums, large, transactions: 17 is a small-span file with journal level 3 and
// checksums.
constexpr variant_row variants[] = {
    {1, {0, false, false}},      {11, {1, false, false}},     {19, {0, true, false}},      {13, {1, true, false}},
    {15, {2, true, false}},      {17, {3, true, false}},      {9, {0, false, true}},       {12, {1, false, true}},
    {20, {0, true, true}},       {14, {1, true, true}},       {16, {2, true, true}},       {18, {3, true, true}},
    {22, {1, true, true, true}}, {23, {2, true, true, true}}, {24, {3, true, true, true}},
};

// The owner word: a user number above the older, 4-bit form of the architecture byte. In files of the other byte order
// these 4 bits are the highest ones.
constexpr unsigned code_bits = 4, our_code = 12;
// Stored in place of user 0. A word whose user bits are all zero also reads as user 0.
constexpr std::uint32_t owner_zero = 0xFFFFFFF;
constexpr std::uint8_t architecture_of_code[1 << code_bits] = {0x02, 0x12, 0x02, 0x12, 0x82, 0x92, 0x82, 0x92,
                                                               0x02, 0x12, 0x02, 0x12, 0x80, 0x90, 0x82, 0x92};

// The numbers of the header: where the large span has them, and where the small span has them in 4 bytes.
struct header_field {
    // `place` and `width` describe the field in memory, which is also its form in a large-span
    // file.
    unsigned place, width, small_place;
};
#define FIELD(name, small_place) {offsetof(cf_header, name), sizeof(cf_header{}.name), small_place}
constexpr header_field header_fields[] = {
    FIELD(index_base, 8),
    FIELD(first, 12),
    FIELD(next, 16),
    FIELD(index_root, 20),
    FIELD(access_matrix, 24),
    FIELD(access_version, 28),
    FIELD(free_by_offset, 32),
    FIELD(free_by_size, 36),
    FIELD(size_limit, 40),
    FIELD(lock_bytes, 44),
    FIELD(owner_word, 48),
    FIELD(journal, 52),
    FIELD(tail, 56),
    FIELD(length, 60),
    FIELD(sequence, 68),
    FIELD(created.user, 72),
    FIELD(created.seconds, 76),
    FIELD(created.microseconds, 80),
    FIELD(transaction_type, 88),
    FIELD(updated.user, 96),
    FIELD(updated.seconds, 100),
    FIELD(updated.microseconds, 104),
    FIELD(transaction_copy, 108),
    FIELD(transaction, 112),
    FIELD(flags, 116),
};
#undef FIELD
constexpr unsigned small_word = 4, small_depth_place = 4, small_checksum_place = 64;
constexpr unsigned per_millisecond = 1000; // the small span counts those

// Block offsets are multiples of 4, which leaves the two lowest bits of the right link free for
// the balance. Right child 0x100 with balance `even` (2) is stored as 0x102.
constexpr std::uint64_t balance_bits = 3;

cf_tree_links take_links(field_reader& in, unsigned width) {
    const file_offset left = in.take(width), right = in.take(width);
    return {{left, right & ~balance_bits}, unsigned(right & balance_bits)};
}

void put_links(field_writer& out, const cf_tree_links& links, unsigned width) {
    out.put(links.child[cf_tree_links::left], width);
    out.put(links.child[cf_tree_links::right] | links.balance, width);
}

} // namespace

// The bytes land in the low end of `value`. For a swapped file the 64-bit swap moves them to the
// high end, and the shift brings them back: 00 00 01 02 with width 4 gives 0x02010000, then
// 0x0000010200000000, then 258. Width must be 1 to 8.
std::uint64_t field_reader::take(unsigned width) {
    std::uint64_t value = 0;
    std::memcpy(&value, skip(width), width);
    return swapped ? __builtin_bswap64(value) >> 8 * (sizeof value - width) : value;
}

// The reverse of `take`. Bits above `width` are dropped silently, and the encoders use this to
// shorten all-ones values and the trailer's marker to 4 bytes.
void field_writer::put(std::uint64_t value, unsigned width) {
    if (swapped) value = __builtin_bswap64(value << 8 * (sizeof value - width));
    if (width == sizeof value) // the usual case needs no call
        std::memcpy(at, &value, sizeof value);
    else
        std::memcpy(at, &value, width);
    at += width;
}

// Raw bytes keep their order even in a swapped file.
void field_writer::put(std::span<const std::uint8_t> bytes) { at = std::ranges::copy(bytes, at).out; }

std::optional<cf_properties> cf_variant_decode(std::uint8_t variant) {
    const auto row = std::ranges::find(variants, variant, &variant_row::variant);
    return row == std::end(variants) ? std::nullopt : std::optional(row->properties);
}

std::uint8_t cf_variant_encode(cf_properties properties) {
    const auto row = std::ranges::find(variants, properties, &variant_row::properties);
    return row == std::end(variants) ? 0 : row->variant;
}

std::uint32_t cf_header::recorded_owner() const {
    const std::uint32_t user = owner_word >> code_bits;
    return user == owner_zero ? 0 : user;
}

// User 5 gives 0x5C: the user above, code 12 in the low 4 bits. 28 bits are left for the user.
void cf_header::record_owner(std::uint32_t user) { owner_word = (user ? user : owner_zero) << code_bits | our_code; }

std::optional<cf_layout> cf_layout_set(const cf_header_bytes& bytes) {
    const auto start = std::bit_cast<cf_header>(bytes);
    // An unknown variant does not fail here but gets the plain small-span layout, so callers must
    // judge the variant themselves.
    cf_layout layout{cf_variant_decode(start.variant).value_or(cf_properties{})};
    // `extension` counts for the large span alone, because in the small span that byte is part of
    // the four-byte depth.
    layout.extended =
        layout.journal || layout.checksums || (layout.large && start.extension & start.extended_by_choice);
    // Without an architecture byte, the depth tells the order by the end at which it stands: 02 00
    // 00 00 is ours, 00 00 00 02 is swapped. An empty index has depth 0, and then `index_base`
    // must be 1 in one of the two orders.
    if (start.architecture != 0)
        layout.swapped = !(start.architecture & architecture::little_endian);
    else if (start.old_depth != 0 || start.depth != 0) // the depth as a number of four bytes
        layout.swapped = start.old_depth == 0;
    else if (start.index_base == 1 || start.index_base == __builtin_bswap32(1))
        layout.swapped = start.index_base != 1;
    else
        return {};
    return layout;
}

cf_header cf_header_decode(const cf_header_bytes& bytes, const cf_layout& layout) {
    cf_header_bytes image = bytes;
    // Fields with no place in the small span must come out as zero, not as bytes of some other
    // field.
    if (!layout.large) std::fill(image.begin() + offsetof(cf_header, index_base), image.end(), 0);
    if (!layout.large || layout.swapped)
        for (const header_field& field : header_fields) {
            // Reads from `bytes`, not `image`, because widened fields overwrite small places not
            // yet read: `index_root` fills 24 to 31 in memory, while the small `access_matrix`
            // stands at 24.
            field_reader in(&bytes[layout.large ? field.place : field.small_place], layout.swapped);
            field_writer(&image[field.place], false).put(in.take(layout.large ? field.width : small_word), field.width);
        }
    auto header = std::bit_cast<cf_header>(image);
    // After the byte swap the code is in the top 4 bits: 0xC0000005 becomes 0x5C. This must
    // precede the lookup of the architecture below, which uses the low 4 bits.
    if (layout.swapped) header.owner_word = std::rotl(header.owner_word, code_bits);
    // A depth in our order arrives in `old_depth`; one in the other order already has its low byte
    // in `depth`. Afterwards only `depth` counts.
    if (header.old_depth != 0) header.depth = std::exchange(header.old_depth, 0);
    if (header.architecture == 0) header.architecture = architecture_of_code[header.owner_word % (1 << code_bits)];
    if (!layout.large) {
        // Copied raw and left out of the field table, since its byte order does not depend on the
        // file's.
        std::memcpy(&header.journal_checksum, &bytes[small_checksum_place], sizeof header.journal_checksum);
        header.created.microseconds *= per_millisecond;
        header.updated.microseconds *= per_millisecond;
    }
    return header;
}

cf_header_bytes cf_header_encode(const cf_header& given, const cf_layout& layout) {
    // This form is the one in memory, so the unused fields pass through unchanged too.
    if (layout.large && !layout.swapped) return std::bit_cast<cf_header_bytes>(given);
    cf_header header = given;
    if (layout.swapped) header.owner_word = std::rotr(header.owner_word, code_bits);
    if (!layout.large) {
        // The remainder is lost: 1999 microseconds come back as 1000.
        header.created.microseconds /= per_millisecond;
        header.updated.microseconds /= per_millisecond;
    }
    const auto image = std::bit_cast<cf_header_bytes>(header);
    cf_header_bytes bytes = image;
    if (!layout.large) {
        // This also clears the extension and architecture bytes. A reader relies on that zero to
        // find the order from the depth, and takes the architecture from the owner word.
        std::fill(bytes.begin() + small_depth_place, bytes.end(), 0);
        field_writer(&bytes[small_depth_place], layout.swapped).put(header.depth, small_word);
        std::memcpy(&bytes[small_checksum_place], &header.journal_checksum, sizeof header.journal_checksum);
    }
    for (const header_field& field : header_fields) {
        field_writer out(&bytes[layout.large ? field.place : field.small_place], layout.swapped);
        // In the small span each value is cut to 4 bytes, so offsets must already fit.
        out.put(field_reader(&image[field.place], false).take(field.width), layout.large ? field.width : small_word);
    }
    return bytes;
}

void cf_node_decode(cf_index_node& node, const std::uint8_t* bytes, const cf_layout& layout) {
    field_reader in(bytes, layout.swapped);
    for (file_offset& entry : node) entry = in.take(layout.word());
}

unsigned cf_node_encode(const cf_index_node& node, std::uint8_t* bytes, const cf_layout& layout) {
    field_writer out(bytes, layout.swapped);
    for (const file_offset entry : node) out.put(entry, layout.word());
    return layout.index_node();
}

void cf_node_decode(cf_free_node& node, const std::uint8_t* bytes, const cf_layout& layout) {
    field_reader in(bytes, layout.swapped);
    node.size = in.take(layout.word());
    node.by_offset = take_links(in, layout.word());
    node.by_size = take_links(in, layout.word());
    node.chain = in.take(layout.word());
    // The small span marks a chained block with 32 one bits; widening it lets callers compare with
    // `chained` alone. Encoding needs no such step, as `put` cuts the value.
    if (node.chain == layout.end_of_space()) node.chain = cf_free_node::chained;
}

unsigned cf_node_encode(const cf_free_node& node, std::uint8_t* bytes, const cf_layout& layout) {
    field_writer out(bytes, layout.swapped);
    out.put(node.size, layout.word());
    put_links(out, node.by_offset, layout.word());
    put_links(out, node.by_size, layout.word());
    out.put(node.chain, layout.word());
    return layout.node();
}

cf_component_header cf_component_header_decode(const std::uint8_t* bytes, const cf_layout& layout,
                                               std::uint8_t file_architecture) {
    constexpr unsigned architecture_place = 4;
    // The architecture is a single byte and is read ahead of the rest, because in the large span
    // it decides the byte order of the length before it.
    cf_component_header header{0, layout.large ? bytes[architecture_place] : file_architecture, {}};
    field_reader in(bytes, layout.large ? rt_arch_byte_options(header.architecture).swap : layout.swapped);
    header.length = in.take(4);
    if (layout.large) {
        in.skip(4);
        header.length |= in.take(4) << 32;
        // Braces evaluate from left to right, so these three reads follow the order in the file.
        header.stamp = {in.take(4), in.take(4), in.take(4)};
    } else {
        header.stamp.seconds = in.take(4);
        header.stamp.microseconds = in.take(2) * per_millisecond;
        header.stamp.user = in.take(2);
    }
    return header;
}

// A component of a large-span file is in its writer's byte order, whatever the file's. Small-span files of the other
// order are only read.
void cf_component_header_encode(const cf_component_header& header, std::uint8_t* bytes, const cf_layout& layout) {
    constexpr std::uint8_t major_version = 0x12, minor_version = 0x21; // of the serialised form
    field_writer out(bytes, false);
    out.put(header.length, 4);
    if (layout.large) {
        // The length is split around these four bytes, its low half before them and its high half
        // after. The decoder reads the first of them and skips the others.
        out.put(std::array{header.architecture, major_version, minor_version, header.architecture});
        out.put(header.length >> 32, 4);
        for (const std::uint64_t field : {header.stamp.user, header.stamp.seconds, header.stamp.microseconds})
            out.put(field, 4);
    } else {
        out.put(header.stamp.seconds, 4);
        out.put(header.stamp.microseconds / per_millisecond, 2);
        // The small span keeps 16 bits of the user, so 65537 would come back as 1.
        out.put(header.stamp.user, 2);
    }
}

std::optional<cf_trailer> cf_trailer_decode(const std::uint8_t* bytes, const cf_layout& layout) {
    field_reader in(bytes, layout.swapped);
    // No marker means no trailer, which is an answer and not an error. A match does not prove the
    // block intact: the checksum is returned here, not verified.
    if (in.take(layout.word()) != (cf_trailer::marker & layout.end_of_space())) return {};
    in.skip(layout.word());
    cf_trailer trailer;
    // A small-span start has 24 bytes; the other 24 stay zero.
    std::copy_n(in.skip(layout.node()), layout.node(), trailer.start.begin());
    trailer.number = std::uint32_t(in.take(sizeof trailer.number));
    std::memcpy(&trailer.checksum, in.skip(sizeof trailer.checksum), sizeof trailer.checksum);
    trailer.sequence = in.take(layout.word());
    return trailer;
}

void cf_trailer_encode(const cf_trailer& trailer, std::uint8_t* bytes, const cf_layout& layout) {
    field_writer out(bytes, layout.swapped);
    out.put(cf_trailer::marker, layout.word());
    out.put(0, layout.word());
    out.put(std::span(trailer.start).first(layout.node()));
    out.put(trailer.number, sizeof trailer.number);
    // Passed as an array to reach the raw `put`; as a number it would be swapped in files of the
    // other order.
    out.put(std::bit_cast<std::array<std::uint8_t, sizeof trailer.checksum>>(trailer.checksum));
    out.put(trailer.sequence, layout.word());
}

} // namespace zalvor
