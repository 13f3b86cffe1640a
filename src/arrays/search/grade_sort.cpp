/*
 * Sorts the major cells of the right argument as values, with no list of indices between, when
 * each cell fits into one unsigned number or is a single bit. Once grade_sort has squeezed the
 * array and chosen a width, sort_units finds the bits to turn over so that unsigned order is the
 * wanted order, and unit_sort counts equal keys or makes radix passes. Where grade_sort declines,
 * sort_cells grades the array and picks the cells by that grade.
 */
#include "arrays/search/grade_sort.h"

#include "arrays/runs.h"
#include "arrays/search/radix.h"
#include "arrays/select/index.h"
#include "kernels/kern_table.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"

namespace zalvor {

namespace {

using enum element_type;

void grade_sort_bool(word count, bool down) {
    const word ones = word(kernels::kern_table.count_ones(reg.right->data(), 0, count));
    // Of 10 cells with 3 ones, up writes 7 zeros and then 3 ones; down writes 3 ones and then 7
    // zeros.
    const word first = down ? ones : count - ones;
    std::uint8_t* const bits = pock_new_like(reg.result, boolean, reg.right)->data();
    pock_fill_bits(bits, 0, down, first);
    pock_fill_bits(bits, first, !down, count - first);
}

// Cells as numbers without sign. They stand in the wanted order once the bits of `flip` are turned over.
template <class Unit> struct unit_sort {
    const word count;
    const Unit flip;

    // The source may be the result itself.
    void sort(const slot& source) const {
        const auto [low, high] = key_range(source->data<Unit>());
        constexpr word most_counters = 1 << 16;
        // For 1000 cells the keys may span 2000 values at most, so the counters stay in proportion
        // to the work. The 1 is added only after this test, because a span over all 64-bit numbers
        // would wrap to 0.
        if (word(high - low) < std::min(2 * count, most_counters))
            return count_out(source->data<Unit>(), low, word(high - low) + 1);
        // Bytes are always counted out: grade_sort takes 128 cells at least, and 2 * 128 is more than 255.
        if constexpr (sizeof(Unit) > 1) {
            const radix_digits digits(unsigned(std::bit_width(word(high - low))));
            const bool first_pass_to_result = digits.count % 2 == 1;
            // An odd number of passes would begin by writing into the result. If the cells are
            // still being read from there, a second buffer takes its place.
            const word rooms = first_pass_to_result && source.value == reg.result.value ? 2 : 1;
            const temp_entry room{pock_new(char8, 1, rooms * count * sizeof(Unit))};
            Unit *const spare = room->data<Unit>(), *const to = reg.result->data<Unit>();
            radix_passes(
                count, digits, spare, rooms == 2 ? spare + count : to,
                [from = source->data<Unit>()](word i) { return from[i]; },
                [flip = flip, low = low](Unit x) { return Unit((x ^ flip) - low); },
                [=](word place, Unit x) { to[place] = x; });
        }
    }

  private:
    std::pair<Unit, Unit> key_range(const Unit* cells) const {
        Unit low = Unit(-1), high = 0;
        if constexpr (sizeof(Unit) == 1) return {high, low}; // 0 and 255, whatever the cells are
        for (word i = 0; i < count; ++i) {
            low = std::min(low, Unit(cells[i] ^ flip));
            high = std::max(high, Unit(cells[i] ^ flip));
        }
        return {low, high};
    }

    void count_out(const Unit* cells, Unit low, word range) const {
        // Equal keys mean identical cells, so counts are enough to write them anew. Counting is
        // finished before the first write, which lets the source be the result.
        const auto counts =
            count_keys(count, range, [=, flip = flip](word i) { return Unit((cells[i] ^ flip) - low); });
        Unit* to = reg.result->data<Unit>();
        for (word key = 0; key < range; ++key) to = std::fill_n(to, counts[key], Unit((key + low) ^ flip));
    }
};

// In a number the first item of a cell is the least significant, in the order it is the most.
void reverse_each_cell(pocket* array, word item_bytes, word cell_bytes, word cells) {
    with_unit(item_bytes, [&](auto sample) {
        const word items = cell_bytes / item_bytes;
        auto* cell = array->data<decltype(sample)>();
        for (word i = 0; i < cells; ++i, cell += items) std::reverse(cell, cell + items);
    });
}

template <class Unit> void sort_units(word cells, bool down) {
    const element_type type = reg.right->element();
    const word item_bytes = std::max<word>(info_of(type).bytes, 1); // eight booleans are ordered like a byte
    // Turning over the top bit puts negative items first: as bytes, -1 goes from 0xFF to 0x7F and
    // 0 from 0x00 to 0x80. Each item in a cell needs this, so two int16 give 0x80008000 for up and
    // 0x7FFF7FFF for down.
    Unit flip = down ? Unit(-1) : 0;
    if (is_numeric(type) && type != boolean)
        for (word end = item_bytes; end <= sizeof(Unit); end += item_bytes) flip ^= Unit(Unit(1) << (8 * end - 1));
    const unit_sort<Unit> sorter{cells, flip};
    pock_new_like(reg.result, type, reg.right);
    if (item_bytes == sizeof(Unit)) return sorter.sort(reg.right);
    // The argument must stay as it is, so the items are reversed in a copy, sorted there and
    // reversed back.
    std::memcpy(reg.result->data(), reg.right->data(), cells * sizeof(Unit));
    reverse_each_cell(reg.result.get(), item_bytes, sizeof(Unit), cells);
    sorter.sort(reg.result);
    reverse_each_cell(reg.result.get(), item_bytes, sizeof(Unit), cells);
}

} // namespace

bool grade_sort(grade_direction direction) {
    constexpr word fewest_bytes = 128; // cells of one byte, or of a bit; of wider ones there must be more
    const bool down = direction == grade_direction::down;
    const word cells = reg.right->shape()[0];
    if (!reg.right->is_plain() || cells < fewest_bytes || cells >= UINT32_MAX) return false;
    pock_squeeze(reg.right.get());
    const element_info& info = info_of(reg.right->element());
    // Items per cell times bits per item: a 1000 by 2 array of int16 gives 32, while three int8
    // give 24, which no case takes. The test for the fewest cells has already ruled out a division
    // by 0.
    const word cell_bits = reg.right->item_count() / cells << info.log2_bits;
    if (info.floating || (cell_bits > 8 && cells < radix_digits::shortest_list)) return false;
    switch (cell_bits) {
    case 1: grade_sort_bool(cells, down); return true;
    case 8: sort_units<std::uint8_t>(cells, down); return true;
    case 16: sort_units<std::uint16_t>(cells, down); return true;
    case 32: sort_units<std::uint32_t>(cells, down); return true;
    case 64: sort_units<word>(cells, down); return true;
    default: return false;
    }
}

void sort_cells(grade_direction direction) {
    if (grade_sort(direction)) return;
    // The grade counts from 0, and idx_select_cells must be told the same origin. The array moves
    // to the left register and its grade to the right one, so whatever the left register held is
    // lost.
    grade_monadic(direction, 0);
    reg.left.take(reg.right);
    reg.right.take(reg.result);
    idx_select_cells(0);
    reg.left.release();
}

} // namespace zalvor
