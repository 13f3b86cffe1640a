// Finding items, or whole major cells, of one array among those of another.
//
// Small ranges of whole numbers and characters get a table with a place for each value, everything else a hash table;
// few sought items are looked for one after the other. Tables live in the workspace.
#pragma once

#include "memory/heap/long_work.h"

#include <algorithm>
#include <memory>
#include <optional>

namespace zalvor {

class cell_finder;
struct cell_lists;
struct scal_mode;

// While one lives, searches in this very array find their table in the memory, a slot that belongs to a function bound
// to the array, or leave it there. Then even a single sought item is worth a table.
class kept_search_table {
  public:
    kept_search_table(slot& memory, const slot& array);
    ~kept_search_table();
    kept_search_table(const kept_search_table&) = delete;
    bool renewed() const; // the memory holds another table than before

    static constexpr word shortest_array = 64;
};

// A kept table takes in the cells that were appended to its array at the next search. Before cells are taken off the
// array's end they must leave the table; where that can't be done the memory is released.
void same_hash_remove_tail(slot& memory, const slot& array, word cells_left);

// Room for speed: hash tables are 2 to the power `hash_bits` times as long as they have to be, and a table with a place
// for each value may always cover `direct_limit` bytes of items.
struct search_tuning {
    std::int32_t hash_bits = 0, direct_limit = 0;
};
inline search_tuning same_tuning;

// The values that are looked up in a table by value. It covers a range, and has one more place for all others.
struct looked_up_values {
    std::int64_t low;
    word size;
    const std::uint8_t* sought;
    word cell_bytes;

    word place_of(std::int64_t value) const { return std::min(word(value - low), size); }
    template <class Body> void with_sought(Body&& body) const {
        if (cell_bytes == 1) return body(reinterpret_cast<const std::int8_t*>(sought));
        if (cell_bytes == 2) return body(reinterpret_cast<const std::int16_t*>(sought));
        body(reinterpret_cast<const std::int32_t*>(sought));
    }
};
struct direct_table : looked_up_values {
    static constexpr std::uint32_t absent = UINT32_MAX;
    const std::uint32_t* positions; // where the value first occurs

    std::uint32_t look_up(std::int64_t value) const { return positions[place_of(value)]; }
};
struct value_set : looked_up_values {
    static constexpr word word_bits = 64;
    const word* bits; // whether the value occurs

    bool look_up(std::int64_t value) const {
        const word place = place_of(value);
        return bits[place / word_bits] >> place % word_bits & 1;
    }
};

// What a search tells of the sought cells. Whether they occur at all needs the smaller tables.
enum class search_answer { positions, members };

// Numbers are equal as ⎕CT and ⎕DCT say, nested items as match says.
class cell_search {
  public:
    static constexpr word stretch = 1024;

    // Cells of so many items, at least one; the arrays may not mix characters with numbers. Floats may become whole
    // numbers in their own place. Nothing may allocate as long as the search lives.
    cell_search(const slot& table, const slot& sought, word cell_items = 1,
                search_answer wanted = search_answer::positions);
    ~cell_search();

    word table_cells() const { return table_cells_; }
    word sought_cells() const { return sought_cells_; }

    // Where the search has one of these, its user may read it without a call for each stretch.
    const direct_table* direct() const;
    const value_set* members() const;

    // Where the sought cells first occur, counted from 0; table_cells() for those that don't. At most a stretch. A
    // search for members gives any number below table_cells() for them.
    void find(word first, word count, word* positions) const;

    template <class Take> void find_all(Take&& take) const { // take(first, count, positions)
        word positions[stretch];
        for (word i = 0; i < sought_cells_; i += stretch) {
            ws_work_on();
            const word n = std::min(stretch, sought_cells_ - i);
            find(i, n, positions);
            take(i, n, positions);
        }
    }

  private:
    temp_entry table_, sought_, places_;
    std::unique_ptr<cell_finder> finder_;
    word table_cells_, sought_cells_;

    // Of booleans only 0 and 1 are looked up: 0 1 takes the place of a table of booleans, and of sought ones.
    bool table_of_bits_ = false;
    word first_bits_[3]; // where the real table first has 0, and 1; the third is table_cells_, for all other values
    const std::uint8_t* sought_bits_ = nullptr;
    word bit_answers_[2]; // the position for each sought 0, and for each 1

    void find_with_kept_table(slot& memory, const cell_lists& lists, element_type type, word cell_items,
                              const scal_mode& mode);
    void answer(word first, word count, word* positions) const;
};

// Where the one item of `sought` lies in a list of arrays, counted from 0; the list's length if it isn't there.
// Nothing: it takes a cell_search, as for a long list without a kept table, or for arrays that aren't nested.
std::optional<word> search_list(held list, held sought);

// Marks the cells equal to none that was marked before them, in a boolean vector of zeros. `kind_of`, if any, is told
// for each cell the number of the marked one that it is equal to.
void search_mark_first(const slot& array, word cell_items, slot& mask, std::uint32_t* kind_of = nullptr);

} // namespace zalvor
