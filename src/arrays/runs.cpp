/*
 * Copies, rearranges, fills and repeats items by their width alone, with separate ways for
 * booleans, which are packed eight to a byte. Callers ask items_map_pays before they build a
 * row_map, and items_map_rows then picks one of three ways by type and row size. Fills are written
 * by items_fill, both into arrays and into the single sample item that the maps use. None of these
 * functions counts the nested items it writes; items_share does that in one pass at the end.
 */
#include "arrays/runs.h"

#include "kernels/kern_table.h"
#include "memory/heap/long_work.h"
#include "memory/regs.h"
#include "memory/values/pockutil.h"
#include "numeric/decimal.h"

#include <algorithm>

namespace zalvor {

// The width is taken from `to` alone, so both places must have items of the same width. The two
// runs must not overlap.
void items_copy(item_place& to, item_place& from, word count) {
    if (to.log2_bits == 0)
        pock_copy_bits(to.data, to.index, from.data, from.index, count);
    else
        copy_bytes(to.address(), from.address(), count << to.log2_bits >> 3);
    to.index += count;
    from.index += count;
}

// Steps are in items, and a step of 0 reads the same run again for each row.
void items_copy_rows(item_place to, word to_step, item_place from, word from_step, word count, word rows) {
    if (to.log2_bits == 0) {
        // Whole bytes are stored only while the target stands at a byte boundary and 8 rows are
        // left. Of 20 rows, 16 go this way and 4 singly below.
        if (count == 1 && to_step == 1) // a column, gathered a byte at a time
            for (; to.index % 8 == 0 && rows >= 8; rows -= 8, to.index += 8) {
                // The first item of each eight ends up in the highest bit.
                unsigned bits = 0;
                for (unsigned k = 0; k < 8; ++k, from.index += from_step)
                    bits = bits << 1 | bit_at(from.data, from.index);
                to.data[to.index / 8] = std::uint8_t(bits);
            }
        for (; rows != 0; --rows, to.index += to_step, from.index += from_step)
            pock_copy_bits(to.data, to.index, from.data, from.index, count);
        return;
    }
    const unsigned log2_bytes = to.log2_bits - 3;
    const auto each_row = [=](auto copy) {
        // Signed, so that a backward step becomes a negative distance.
        const auto to_bytes = std::ptrdiff_t(to_step << log2_bytes),
                   from_bytes = std::ptrdiff_t(from_step << log2_bytes);
        std::uint8_t *const target = to.address(), *const source = from.address();
#pragma GCC unroll 4
        for (std::ptrdiff_t i = 0; i < std::ptrdiff_t(rows); ++i) copy(target + i * to_bytes, source + i * from_bytes);
    };
    const word bytes = count << log2_bytes;
    // For widths of 1, 2, 4, 8 or 16 bytes the copy has a constant size, which needs no call. For
    // a single row the choice isn't worth making.
    const bool typed = rows > 1 && with_unit(bytes, [&]<class Unit>(Unit) {
                           each_row([](std::uint8_t* a, const std::uint8_t* b) { std::memcpy(a, b, sizeof(Unit)); });
                       });
    if (!typed) each_row([bytes](std::uint8_t* a, const std::uint8_t* b) { copy_bytes(a, b, bytes); });
}

namespace {

constexpr word register_bytes = 16;

void map_bit_rows(pocket* to, pocket* from, word rows, word from_length, const row_map& map) {
    std::int8_t places[row_map::longest];
    // Places are narrowed to signed bytes, so they must stay below 128; the mark for a fill
    // remains -1.
    std::copy_n(map.source, map.length, places);
    kernels::kern_table.shuffle_bit_rows(to->data(), map.length, from->data(), from_length, places, rows);
}

void map_within_registers(pocket* to, pocket* from, word rows, word from_length, const row_map& map,
                          const std::uint8_t* fill) {
    const word bytes = info_of(from->element()).bytes;
    std::int8_t places[register_bytes];
    std::uint8_t fills[register_bytes];
    // The map of items becomes one of bytes: with items of 4 bytes, source 2 turns into 8 9 10 11.
    // A fill stays -1 in each of its bytes, and `fills` holds the byte to put there. The row must
    // fit into 16 bytes, which items_map_rows has checked.
    for (word i = 0; i < map.length * bytes; ++i) {
        const std::int64_t source = map.source[i / bytes];
        places[i] = std::int8_t(source == row_map::fill ? source : source * bytes + i % bytes);
        fills[i] = fill[i % bytes];
    }
    kernels::kern_table.shuffle_rows(to->data(), map.length * bytes, from->data(), from_length * bytes, places, fills,
                                     rows);
}

// Column by column, in bands that stay in the cache. Columns that remain neighbours go together.
void map_by_columns(pocket* to, pocket* from, word rows, word from_length, const row_map& map, item_place fill) {
    // 300 rows are done in bands of 128, 128 and 44, each finished for all columns before the next
    // begins.
    constexpr word band = 128;
    for (word row = 0; row < rows; row += band)
        for (word j = 0, run; j < map.length; j += run) {
            const item_place target(to, row * map.length + j);
            const std::int64_t source = map.source[j];
            const word height = std::min(band, rows - row);
            // Sources 0 1 2 7 make a run of three and a run of one. Fills go one column at a time.
            run = 1;
            if (source == row_map::fill) {
                // The step of 0 reads the one fill item for every row.
                items_copy_rows(target, map.length, fill, 0, 1, height);
                continue;
            }
            while (j + run < map.length && map.source[j + run] == source + std::int64_t(run)) ++run;
            items_copy_rows(target, map.length, {from, row * from_length + source}, from_length, run, height);
        }
}

} // namespace

bool items_map_pays(const pocket* from, word rows, word from_length, word to_length) {
    constexpr word many = 32, short_row = 16;
    if (rows < many || from_length == 0 || to_length == 0) return false;
    // Booleans need both rows short. Otherwise only the result's row is limited, and that keeps it
    // well within row_map::longest; the source's rows may be of any length.
    if (from->element() == element_type::boolean) return std::max(from_length, to_length) <= kernels::longest_bit_row;
    return to_length <= short_row;
}

void items_map_rows(pocket* to, pocket* from, word rows, word from_length, const row_map& map, held fill) {
    const element_type type = from->element();
    if (type == element_type::boolean) return map_bit_rows(to, from, rows, from_length, map);
    alignas(unit16) std::uint8_t one_fill[sizeof(unit16)];
    // Made from `to` only for its width; its data is then turned to the local buffer, which has
    // room and alignment for the widest item.
    item_place filling(to);
    filling.data = one_fill;
    items_fill(filling, type, 1, fill);
    // items_fill has moved the place on by one item.
    filling.index = 0;
    // Four items of 4 bytes fit, five don't. Both rows count, as the source's is read whole too.
    if (std::max(from_length, map.length) * info_of(type).bytes <= register_bytes)
        map_within_registers(to, from, rows, from_length, map, one_fill);
    else
        map_by_columns(to, from, rows, from_length, map, filling);
}

void items_fill(item_place& to, element_type type, word count, held item) {
    // The boolean case doesn't use this address, since its place may lie within a byte. Wide
    // blanks need units of their own: setting each byte to a blank would give 0x2020 instead of
    // 0x0020. Nested items are stored uncounted.
    std::uint8_t* const at = to.address();
    if (type == element_type::nested)
        std::fill_n(reinterpret_cast<held*>(at), count, item);
    else if (type == element_type::boolean)
        pock_fill_bits(to.data, to.index, false, count);
    else if (type == element_type::decf_bid || type == element_type::decf_dpd)
        std::fill_n(reinterpret_cast<decimal_value*>(at), count, dec_zero);
    else if (type == element_type::wchar16)
        std::fill_n(reinterpret_cast<char16_t*>(at), count, u' ');
    else if (type == element_type::wchar32)
        std::fill_n(reinterpret_cast<char32_t*>(at), count, U' ');
    else
        std::memset(at, is_character(type) ? ' ' : 0, count << to.log2_bits >> 3);
    to.index += count;
}

void bytes_repeat(std::uint8_t* data, word have, word wanted, bool may_stop) {
    // The pattern doubles until it is worth a copy of its own, and is then read from the cache.
    constexpr word worthwhile = 16384;
    // From 3 bytes to 20 the lengths are 3, 6, 12 and 20. `have` must not be 0, or it would never
    // grow. No copy is longer than what is there already, so source and target don't overlap.
    for (; have < wanted && have < worthwhile; have = std::min(2 * have, wanted))
        std::memcpy(data + have, data, std::min(have, wanted - have));
    // If anything is left, `have` is a whole number of patterns, so each piece begins where a
    // pattern does.
    for (word at = have; at < wanted; at += have) {
        if (may_stop) ws_work_on();
        std::memcpy(data + at, data, std::min(have, wanted - at));
    }
}

void items_repeat(pocket* p, word have, word count) {
    const unsigned log2_bits = info_of(p->element()).log2_bits;
    std::uint8_t* const data = p->data();
    if (log2_bits == 0) {
        // Bits are doubled until they fill whole bytes, which takes three rounds at most: 3, 6,
        // 12, 24. After that, bytes can be repeated.
        for (; have < count && (have & 7) != 0; have = std::min(2 * have, count))
            pock_copy_bits(data, have, data, 0, std::min(have, count - have));
        if (have == count) return;
    }
    // The size is rounded up, as the last booleans may fill only part of a byte: 20 of them take 3
    // bytes.
    const bool counted = !p->is_nested(); // otherwise the caller hasn't counted the items yet
    bytes_repeat(data, have << log2_bits >> 3, ((count << log2_bits) + 7) >> 3, counted);
}

void items_share(pocket* nested, word from) {
    if (!nested->is_nested()) return;
    const held* const items = nested->items();
    // Even an empty nested array holds one item, which has to be counted too. `from` passes over
    // items that have been counted before; a second pass over the same ones would count them
    // twice.
    for (word i = from, n = std::max<word>(nested->item_count(), 1); i < n; ++i) pock_share(items[i]);
}

} // namespace zalvor
