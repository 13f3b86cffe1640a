// The comparison kernels run over stretches that grow, so that they answer exactly as the comparisons do, and an early
// hit costs little.
#include "scalar/first_index.h"

#include "codes/token_codes.h"
#include "kernels/kern_table.h"
#include "memory/values/movs.h"
#include "memory/values/pockutil.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

using enum element_type;
using namespace kernels;

// Stretches of 64, 256, 1024 and then 4096 items. The longest one sets the size of the stack
// buffers below.
constexpr word first_stretch = 64, longest_stretch = 4096;

// A run as the kernels read it: booleans as bytes, characters as integers of their width.
class kernel_operand {
  public:
    kernel_operand(const item_run& run, element_type read_as) : run(run), read_as(read_as) {}

    // Returns the items in place where the type already fits, else converts them into the buffer,
    // which the next conversion overwrites. A repeated item ignores `start` and is converted
    // singly.
    const void* items(word start, word n) {
        const word at = run.first + (run.repeats ? 0 : start);
        if (run.type == read_as) return run.data + at * info_of(read_as).bytes;
        cursor_acc to(read_as, buffer), from(run.type, run.data, at);
        pock_convert_run(to, from, run.repeats ? 1 : n);
        return buffer;
    }
    // The base-2 logarithm of the item size: 1, 2, 4 and 8 bytes give 0 to 3, so a repeated int16
    // has row 5 + 1 = 6.
    unsigned column() const { return std::countr_zero(info_of(read_as).bytes); }
    unsigned row() const { return (run.repeats ? first_single_row : first_array_row) + column(); }

  private:
    static constexpr unsigned first_array_row = 1, first_single_row = 5;
    const item_run& run;
    element_type read_as;
    // Four bytes an item suffice, since only booleans and characters are ever converted; floats
    // are read in place.
    alignas(32) std::uint8_t buffer[longest_stretch * sizeof(char32_t)];
};

// The position that compare(bits, start, count) first marks with `wanted`.
template <class Compare> word first_marked(bool wanted, word n, Compare compare) {
    word bits[longest_stretch / 64];
    // `start` moves by the old size before the size grows: 400 items go as 64 from 0, 256 from 64
    // and 80 from 320. With no items `compare` is not called.
    for (word start = 0, size = first_stretch; start < n; start += size, size = std::min(4 * size, longest_stretch)) {
        const word count = std::min(size, n - start);
        compare(bits, start, count);
        const word found = pock_find_bit(reinterpret_cast<std::uint8_t*>(bits), 0, count, wanted);
        if (found < count) return start + found;
    }
    return n;
}

word find_among_bits(compare_op op, bool wanted, const item_run& left, const item_run& right, word n) {
    // Bit left + 2 × right of an entry is the answer: < is 0b0100, true just for left 0 and right
    // 1.
    constexpr unsigned truth_tables[] = {0b0100, 0b1101, 0b1001, 0b1011, 0b0010, 0b0110}; // by compare_op
    word left_bits[longest_stretch / 64], right_bits[longest_stretch / 64];
    const auto load = [](word* to, const item_run& run, word start, word count) {
        // The kernel takes whole words, so the bits past `count` in the last one need a value: 80
        // items fill just 16 bits of the second word.
        to[(count - 1) / 64] = 0;
        std::uint8_t* const bytes = reinterpret_cast<std::uint8_t*>(to);
        if (run.repeats)
            pock_fill_bits(bytes, 0, bit_at(run.data, run.first), count);
        else
            pock_copy_bits(bytes, 0, run.data, run.first + start, count);
        return to;
    };
    return first_marked(wanted, n, [&](word* bits, word start, word count) {
        kern_table.bool_pair[truth_tables[op]](bits, load(left_bits, left, start, count),
                                               load(right_bits, right, start, count), (count + 63) / 64);
    });
}

// The single item, or else the narrower run, stands first.
word kern_find_first(compare_op op, bool wanted, const item_run& first, const item_run& second, word n,
                     double tolerance) {
    // Characters on both sides are read at the wider of the two widths; integers and floats keep
    // their types, as there is a kernel for each pair of widths.
    const auto read_as = [&](element_type type) {
        if (is_character(type)) return std::max(first.type, second.type);
        return type == boolean ? int8 : type;
    };
    kernel_operand a(first, read_as(first.type)), b(second, read_as(second.type));
    const compare_kernel kernel = kern_table.compare[op][a.row()][b.column()];
    return first_marked(wanted, n, [&](word* bits, word start, word count) {
        kernel(reinterpret_cast<std::uint8_t*>(bits), a.items(start, count), b.items(start, count), count, tolerance);
    });
}

} // namespace

bool scal_can_find_first(unsigned code, element_type left, element_type right) {
    if (code < token::less || code > token::not_equal) return false;
    const auto fits = [&](element_type type) {
        if (type == char8) return false;
        if (is_character(type)) return code == token::equal || code == token::not_equal;
        return type < float64 || (type == float64 && !decimal_arithmetic());
    };
    return fits(left) && fits(right);
}

word scal_find_first(unsigned code, bool wanted, item_run left, item_run right, word n, double tolerance) {
    // A character never equals a number, so = gives 0 and ≠ gives 1 everywhere: either the first
    // item is the hit or none is.
    if (is_character(left.type) != is_character(right.type)) return (code == token::not_equal) == wanted ? 0 : n;
    // One comparison answers for all n. The right item becomes a run of one, as the second
    // operand's column has no form for a repeated item.
    if (left.repeats && right.repeats && n != 0) {
        right.repeats = false;
        return scal_find_first(code, wanted, left, right, 1, tolerance) == 0 ? 0 : n;
    }
    const auto op = compare_op(code - token::less);
    if (left.type == boolean && right.type == boolean) return find_among_bits(op, wanted, left, right, n);
    // Swapping the sides mirrors the comparison: x<3 is searched as 3>x.
    if (right.repeats || (!left.repeats && left.type > right.type))
        return kern_find_first(mirror(op), wanted, right, left, n, tolerance);
    return kern_find_first(op, wanted, left, right, n, tolerance);
}

// Empty input gives false, as the search then returns 0, which is n.
bool scal_any_negative(const pocket* numbers) {
    constexpr std::uint8_t zero = 0;
    const word n = numbers->item_count();
    return scal_find_first(token::less, true, {numbers->element(), numbers->data()}, {int8, &zero, 0, true}, n, 0) != n;
}

} // namespace zalvor
