// What an array looks like: the widths of its columns, its rows, and where every item stands in them.
//
// The layout refers to the array's data: nothing may be allocated in the workspace while one is in use.
#pragma once

#include "memory/values/chars.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

namespace zalvor {

struct disp_column {
    std::uint32_t width = 0;
    std::uint32_t position = 0; // of its cells in the row, in nested arrays
    std::uint8_t flags = 0;
    std::uint8_t integer = 0, fraction = 0, exponent = 0;          // widths; sign, point and E count
    std::uint8_t im_integer = 0, im_fraction = 0, im_exponent = 0; // of the imaginary part, after a J

    // What the column holds. enclosed_sets_width: an enclosed item is its widest.
    enum flag : std::uint8_t { numeric = 1, complex = 2, enclosed = 4, enclosed_sets_width = 8 };
    bool has(flag f) const { return flags & f; }
    unsigned number_width() const {
        return integer + fraction + exponent + (has(complex) ? 1 + im_integer + im_fraction + im_exponent : 0);
    }
};
static_assert(sizeof(disp_column) == 16);

class disp_layout {
  public:
    explicit disp_layout(int print_precision);

    // False when the array holds something that is no array; it must be turned into text first.
    bool build(pocket* array);

    std::uint64_t width() const { return nodes_[0].width; }
    std::uint64_t rows() const { return nodes_[0].rows; }
    bool holds_enclosed() const { return nodes_[0].holds_enclosed; }
    bool holds(auto is_sought) const { return width_of_texts_with(is_sought) != 0; } // such a character, at any depth

    // How much of a row is taken by texts with such a character: the widest row counts.
    std::uint64_t width_of_texts_with(auto is_sought) const {
        const auto width_if_sought = [&](const pocket* text, std::uint64_t width) -> std::uint64_t {
            if (!text->is_character()) return 0;
            return with_chars(text, [&](const auto* chars, word count) {
                return std::any_of(chars, chars + count, is_sought) ? width : 0;
            });
        };
        std::vector<std::uint64_t> widths(nodes_.size());
        for (std::size_t at = nodes_.size(); at-- > 0;) { // items stand behind what holds them
            const node& n = nodes_[at];
            if (!n.array->is_nested()) {
                widths[at] = width_if_sought(n.array, n.width);
                continue;
            }
            const word columns = n.array->rank() == 0 ? 1 : n.array->shape()[n.array->rank() - 1];
            std::uint64_t row = 0;
            for (word i = 0; i < n.array->item_count(); ++i) {
                if (i % columns == 0) row = 0;
                const std::uint32_t slot = slots_[n.first_slot + i];
                row += slot == 0 ? width_if_sought(n.array->items()[i].get(), 1) : widths[slot];
                widths[at] = std::max(widths[at], row);
            }
        }
        return widths[0];
    }

    // Writes the next row over blanks. False for the blank lines between planes.
    bool next_row(char32_t* to);

    // All rows of a simple numeric array at once, over blanks. The array may have moved since. with_separators: room is
    // left for the blank lines between planes.
    void write_numbers(pocket* array, std::uint8_t* to, bool with_separators);

  private:
    struct node { // one for each array that is no simple scalar inside another
        pocket* array = nullptr;
        std::uint32_t width = 0, rows = 0; // rows still to be written
        // Where its part of columns_, slots_ and heights_ begins.
        std::uint32_t first_column = 0, first_slot = 0, first_height = 0;
        std::uint32_t row = 0;         // of items, the next to be written
        std::uint32_t line = 0;        // the next one within that row
        std::uint32_t blank_lines = 0; // pending
        bool holds_enclosed = false;
        bool integers = false; // its numbers are shown as such
    };
    struct visit {
        std::uint32_t node;
        word item;
    };
    struct drawing {
        std::uint32_t node;
        char32_t* to;
    };

    void lay_out_simple(node& n);
    void open_nested(std::uint32_t index);
    void close_nested(std::uint32_t index);
    void place_columns(node& n, unsigned columns);
    void end_row(node& n);
    void skip_empty_rows(node& n);
    template <class Char> void draw_number_row(const node& n, Char* to) const;
    void draw_simple_row(const node& n, char32_t* to) const;
    void draw_scalar(const disp_column& c, const pocket* scalar, char32_t* to) const;

    int precision_;
    std::vector<node> nodes_;
    std::vector<disp_column> columns_;
    std::vector<std::uint32_t> slots_;   // of nested arrays: the node of each item, 0 for a simple scalar
    std::vector<std::uint32_t> heights_; // of their rows of items
    std::vector<drawing> drawings_;
};

// Text of 8-bit characters that grows in place: a long line of numbers is neither copied nor cleared on its way.
class disp_line {
  public:
    std::string_view view() const { return {chars_.get(), size_}; }
    char* room(std::size_t bytes) { // where the next characters go
        if (capacity_ - size_ < bytes) grow(bytes);
        return chars_.get() + size_;
    }
    void used(std::size_t bytes) { size_ += bytes; }
    void drop_first(std::size_t bytes) { std::memmove(chars_.get(), chars_.get() + bytes, size_ -= bytes); }

  private:
    struct freed {
        void operator()(char* p) const { std::free(p); }
    };
    void grow(std::size_t bytes);

    std::unique_ptr<char, freed> chars_;
    std::size_t size_ = 0, capacity_ = 0;
};

// All numbers of a simple numeric array with blanks between them, as a vector shows them, or one by one as each shows
// by itself. Latin-1.
disp_line disp_vector_text(const pocket* numbers, int print_precision, bool one_by_one = false);

// That text in pieces, for one that may be longer than the memory. The taker answers how many characters it has used;
// the others come again, with more behind them.
using disp_taker = std::function<std::size_t(std::string_view text, bool more_follows)>;
void disp_vector_text_in_pieces(const pocket* numbers, int print_precision, const disp_taker& take);

} // namespace zalvor
