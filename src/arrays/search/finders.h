// The ways in which cells are found among others, and the choice between them: a table with a place for each value of a
// small range, a hash table, or plain comparison.
#pragma once

#include "arrays/search/search.h"

#include <memory>

namespace zalvor {

class cell_finder {
  public:
    virtual ~cell_finder() = default;
    virtual void find(word first, word count, word* positions) const = 0; // see cell_search::find

    // Table and sought cells are one array here, and nothing has been entered yet. Marks each cell that is equal to no
    // marked one before it, and numbers the kinds: for 'abac' the bits are 1 1 0 1, and the numbers 0 1 0 2. `kind_of`
    // may be null.
    virtual void mark_first(std::uint8_t* bits, std::uint32_t* kind_of) = 0;

    // Finders that have a table: cells from `first` on are entered after those before them, or taken out again.
    virtual void enter_from(word /*first*/) {}
    virtual void remove_from(word /*first*/) {}
    virtual const direct_table* direct() const { return nullptr; }
    virtual const value_set* members() const { return nullptr; }
};

// Both sides in one element type, their places in memory, and the hash table to be filled.
struct cell_lists {
    const std::uint8_t *table, *sought;
    word table_cells, sought_cells, cell_bytes;
    pocket* places;
};

struct value_range {
    std::int64_t low = 0;
    word size = 0;

    bool covers(value_range other) const {
        return other.low >= low && other.low + std::int64_t(other.size) <= low + std::int64_t(size);
    }
};

enum class table_state { empty, kept };

// Where the one sought array lies in a list of arrays; `table_cells` if it isn't there. The list has a hash table from
// an earlier search, with its first `entered` arrays: those behind them are entered now.
word find_in_kept_list(const cell_lists& lists, const scal_mode& mode, word entered);
// How long a hash table for so many cells has to be at least.
inline word places_for(word cells) { return std::bit_ceil(cells + cells / 2 + 1); }

class finder_maker {
  public:
    enum class purpose { find, find_members, mark_first, number_kinds, keep };

    finder_maker(cell_lists lists, slot& table, slot& sought, slot& places, purpose p)
        : lists_(lists), table_(table), sought_(sought), places_(places), purpose_(p) {}

    std::unique_ptr<cell_finder> make(element_type type, word cell_items, const scal_mode& mode);

    // The places hold a table already, for this range (of size 0: a hash table) and so many cells. Cells that came
    // later are entered, or a new table is made if they don't fit.
    void use_kept(value_range range, word cells) {
        state_ = table_state::kept;
        range_ = range;
        entered_ = cells;
    }
    bool made_new_table() const { return state_ == table_state::empty; }
    value_range range() const { return range_; }

  private:
    cell_lists lists_;
    slot &table_, &sought_, &places_;
    const purpose purpose_;
    table_state state_ = table_state::empty;
    value_range range_;
    word entered_ = 0;

    void start_anew();
    void read_addresses();
    void allocate(element_type type, word count);
    bool finds() const { return purpose_ == purpose::find || purpose_ == purpose::find_members; }
    bool few_sought() const { return finds() && lists_.sought_cells <= 16; }
    bool needs_no_positions() const { return purpose_ == purpose::find_members || purpose_ == purpose::mark_first; }

    std::unique_ptr<cell_finder> exact();
    template <class Rule> std::unique_ptr<cell_finder> by_rule(const Rule& rule);
    template <class T> std::unique_ptr<cell_finder> small_values();
    template <class T> void choose_range();
    template <class Finder> std::unique_ptr<cell_finder> filled(std::unique_ptr<Finder> made) const;
};

} // namespace zalvor
