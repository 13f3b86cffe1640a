/*
 * Finds where cells first occur in a table, or marks and numbers the different ones in a single
 * list. A finder_maker looks at the element type, the lengths of the lists and the spread of their
 * values, and chooses among comparing pairs, scanning, hashing, a place for each value and a bit
 * for each value. The last three work in the pocket `places`, which may be kept between searches,
 * with entered_ telling how many table cells it already knows. Memory is allocated first, then the
 * addresses are read, then the finder is built and filled with the cells that are new.
 */
#include "arrays/search/finders.h"

#include "arrays/search/itemhash.h"
#include "kernels/kern_table.h"
#include "memory/heap/long_work.h"
#include "memory/heap/stretches.h"
#include "memory/values/pockutil.h"

namespace zalvor {

using enum element_type;

namespace {

// A function of its own, so that fetch_cells can pass it on. Prefetching a wrong address does no
// harm, so guesses will do.
void fetch_soon(const void* address) { __builtin_prefetch(address); }

// Open addressing. An entry holds a cell's position + 1 in its low bits and as much of the hash as there is room for
// above them; 0 is empty. Cells that are exactly the same share the entry of the first, and those with one hash follow
// each other in the order of their positions, so that the first one found is the first there is.
template <class Rule> class hash_table {
  public:
    // Greater than any position, so that taking the smaller of it and table_cells gives the answer
    // for a cell that isn't there.
    static constexpr word none = ~word(0);
    struct place {
        word position; // of the cell that was found, or none
        word entry;    // and then the empty one that ended the search
    };

    // The number of entries must be a power of two, because last_ serves as a mask. With 1024
    // entries last_ is 1023, home_shift_ is 54, and the top 10 bits of a hash choose its home.
    hash_table(const cell_lists& lists, const Rule& rule)
        : entries_(lists.places->data<word>()), cells_(lists.table), last_(lists.places->shape()[0] - 1),
          home_shift_(unsigned(std::countl_zero(last_))), rule_(rule) {}

    void clear() { ws_fill(entries_, last_ + 1, word(0)); }
    // p must come from a search after which nothing was entered, or its entry may be taken. The
    // hash loses its top bits here; those are the ones that chose the home.
    void enter(const place& p, word position, word hash) { entries_[p.entry] = hash << position_bits | (position + 1); }
    void remove(word position) {
        word e = home(rule_.hash(cell(position)));
        while (entries_[e] != 0 && (entries_[e] & position_mask) != position + 1) e = (e + 1) & last_;
        // A cell that was a duplicate has no entry of its own. The walk then ends at an empty
        // entry, and this changes nothing.
        entries_[e] = 0;
    }

    // For entering. Cells that are equal only within tolerance must each get an entry, since a
    // sought cell may be equal to one of them and not to the other.
    place first_identical(const std::uint8_t* sought, word hash) const {
        return find(hash, [=, this](word position) { return rule_.identical(cell(position), sought); });
    }
    // For looking up. When equal cells may have other hashes than the sought one, following a
    // single chain isn't enough.
    place first_same(const std::uint8_t* sought, word hash) const {
        if (!rule_.has_one_hash(sought)) return first_under_any_hash(*this, sought, hash);
        return find(hash, [=, this](word position) { return rule_.same(cell(position), sought); });
    }

    // Calls visit(position, cell, hash). Of long tables the entries, and of longer ones the cells that they name, are
    // on their way from memory before they are looked at.
    template <class Visit>
    [[gnu::always_inline]] void in_batches(const std::uint8_t* cells, word first, word count, Visit&& visit) const {
        constexpr word batch = 64;
        word hashes[batch];
        // Counted in entries of 8 bytes: fetching ahead begins above 1 MiB for the entries and
        // above 8 MiB for the cells.
        constexpr word near_entries = 1 << 17, near_cells = 1 << 20;
        const word cell_bytes = rule_.bytes;
        cells += first * cell_bytes;
        for (const word end = first + count; first < end;) {
            ws_work_on();
            const word n = std::min(batch, end - first);
            // The whole batch is hashed before any cell is visited, which gives the fetches time
            // to arrive.
            const auto hash_all = [&](auto&& then) {
                for (word i = 0; i < n; ++i) then(hashes[i] = rule_.hash(cells + i * cell_bytes));
            };
            if (last_ < near_entries)
                hash_all([](word) {});
            else
                hash_all([this](word hash) { fetch_soon(&entries_[home(hash)]); });
            if (!Rule::hash_decides && last_ >= near_cells) fetch_cells(hashes, n);
            // Visits go in rising order of position, on which entering relies to keep the first of
            // identical cells.
            for (word i = 0; i < n; ++i, cells += cell_bytes) visit(first + i, cells, hashes[i]);
            first += n;
        }
    }

  private:
    // A position + 1 must fit in these bits. With 40 of them an entry keeps the low 24 bits of the
    // hash; where the hash decides, it keeps 32 and the cells aren't compared.
    static constexpr unsigned position_bits = Rule::hash_decides ? 32 : 40;
    static constexpr word position_mask = (word(1) << position_bits) - 1;
    word* entries_;
    const std::uint8_t* cells_;
    word last_;
    unsigned home_shift_;
    Rule rule_;

    const std::uint8_t* cell(word position) const { return cells_ + position * rule_.bytes; }
    word home(word hash) const { return hash >> home_shift_; }

    // Ends only at a match or an empty entry, so the table must never be full.
    template <class Same> place find(word hash, Same&& same) const {
        const word wanted = hash << position_bits;
        for (word e = home(hash);; e = (e + 1) & last_) {
            const word entry = entries_[e];
            if (entry == 0) return {none, e};
            // The exclusive or clears the hash bits when they agree and leaves just the position,
            // so anything above the mask means another hash.
            if ((entry ^ wanted) > position_mask) continue;
            const word position = (entry & position_mask) - 1;
            if (Rule::hash_decides || same(position)) return {position, e};
        }
    }

    // Cells that are equal to the sought one, though not to each other, may stand under several hashes.
    [[gnu::noinline]] static place first_under_any_hash(hash_table t, const std::uint8_t* sought, word hash) {
        // `look` always answers no, so each search runs through its chain to the empty entry while
        // `first` keeps the lowest position. The empty entry under the cell's own hash goes back
        // too, for mark_first to enter the cell there.
        word first = none;
        const auto look = [&](word position) {
            if (position < first && t.rule_.same(t.cell(position), sought)) first = position;
            return false;
        };
        const place own = t.find(hash, look);
        if (!t.rule_.others(sought, [&](word other) { t.find(other, look); }))
            for (word e = 0; e <= t.last_; ++e) // too many hashes: every cell of the table
                if (t.entries_[e] != 0) look((t.entries_[e] & position_mask) - 1);
        return {first, own.entry};
    }

    void fetch_cells(const word* hashes, word count) const {
        const auto visit_homes = [&](auto&& visit_cell) {
            for (word i = 0; i < count; ++i) {
                // Only the home entry is looked at. It may belong to another cell, which costs a
                // useless fetch but never a wrong answer.
                const word position = entries_[home(hashes[i])] & position_mask;
                if (position != 0) visit_cell(cell(position - 1));
            }
        };
        visit_homes(fetch_soon);
        // A nested item is a pointer, so its pocket can be fetched only after the item itself has
        // been asked for in the pass above.
        if constexpr (std::is_same_v<Rule, single_cells<nested_rule>>)
            visit_homes([](const void* item) { fetch_soon(static_cast<const held*>(item)->get()); });
    }
};

// Loops work on a table of their own: of a member the compiler believes that each store may change it.
template <class Rule> class hash_finder : public cell_finder {
  public:
    // A kept table isn't cleared: its entries stay and enter_from adds to them.
    hash_finder(const cell_lists& lists, const Rule& rule, table_state state) : lists_(lists), table_(lists, rule) {
        if (state == table_state::empty) table_.clear();
    }

    void enter_from(word first) override {
        // The copy points to the same entries, so what is entered through it stays.
        hash_table<Rule> table = table_;
        table.in_batches(lists_.table, first, lists_.table_cells - first,
                         [&](word i, const std::uint8_t* cell, word hash) {
                             const auto p = table.first_identical(cell, hash);
                             if (p.position == table.none) table.enter(p, i, hash);
                         });
    }

    // The last cell first: no cell that stays was ever pushed aside by one that goes, so entries simply become empty.
    void remove_from(word first) override {
        for (word i = lists_.table_cells; i-- > first;) table_.remove(i);
    }

    void find(word first, word count, word* positions) const override {
        const hash_table<Rule> table = table_;
        // Visits count from the start of the sought list, and this shift makes number `first` land
        // on the caller's positions[0].
        positions -= first;
        table.in_batches(lists_.sought, first, count,
                         [&, cells = lists_.table_cells](word j, const std::uint8_t* cell, word hash) {
                             positions[j] = std::min(table.first_same(cell, hash).position, cells);
                         });
    }

    void mark_first(std::uint8_t* bits, std::uint32_t* kind_of) override {
        // The table begins empty and the list is looked up in itself, so table and sought cells
        // must be the same list. 5 7 5 marks 1 1 0 and numbers the kinds 0 1 0.
        hash_table<Rule> table = table_;
        std::uint32_t kinds = 0;
        table.in_batches(lists_.sought, 0, lists_.sought_cells, [&](word j, const std::uint8_t* cell, word hash) {
            const auto p = table.first_same(cell, hash);
            if (p.position != table.none) {
                if (kind_of) kind_of[j] = kind_of[p.position];
                return;
            }
            table.enter(p, j, hash);
            // A repeated cell has returned above without writing a bit, so the bits must come in
            // as zeros.
            set_bit_at(bits, j, true);
            if (kind_of) kind_of[j] = kinds++;
        });
    }

  private:
    const cell_lists lists_;
    hash_table<Rule> table_;
};

// Short lists: every cell against every other.
template <class Rule> class pair_finder : public cell_finder {
  public:
    pair_finder(const cell_lists& lists, const Rule& rule) : lists_(lists), rule_(rule) {}

    void find(word first, word count, word* positions) const override {
        const std::uint8_t* cell = lists_.sought + first * lists_.cell_bytes;
        for (word j = 0; j < count; ++j, cell += lists_.cell_bytes) {
            word i = 0;
            while (i < lists_.table_cells && !rule_.same(lists_.table + i * lists_.cell_bytes, cell)) ++i;
            positions[j] = i;
        }
    }
    void mark_first(std::uint8_t* bits, std::uint32_t* kind_of) override {
        std::uint32_t kinds = 0;
        for (word j = 0; j < lists_.sought_cells; ++j) {
            const std::uint8_t* const cell = lists_.sought + j * lists_.cell_bytes;
            word i = 0;
            while (i < j && !(bit_at(bits, i) && rule_.same(lists_.table + i * lists_.cell_bytes, cell))) ++i;
            set_bit_at(bits, j, i == j);
            if (kind_of) kind_of[j] = i == j ? kinds++ : kind_of[i];
        }
    }

  private:
    const cell_lists lists_;
    const Rule rule_;
};

template <class T> value_range range_of(const T* items, word count) {
    // The kernels are arranged by the logarithm of the item size: 4 bytes take column 2.
    constexpr unsigned column = std::countr_zero(sizeof(T));
    T low, high;
    kernels::kern_table.extreme[0][column](&high, items, count);
    kernels::kern_table.extreme[1][column](&low, items, count);
    // Values from 3 to 10 give low 3 and size 8. The difference is taken in 64 bits, since that of
    // two 32-bit values may not fit in 32.
    return {low, word(std::int64_t(high) - low) + 1};
}

// A place for each value of a small range.
template <class T> class range_finder : public cell_finder {
  public:
    range_finder(const cell_lists& lists, value_range range, table_state state)
        : table_(reinterpret_cast<const T*>(lists.table)), sought_(reinterpret_cast<const T*>(lists.sought)),
          places_(lists.places->data<std::uint32_t>()), table_cells_(lists.table_cells),
          direct_{{range.low, range.size, lists.sought, sizeof(T)}, places_} {
        // memset writes single bytes, so this works only while all bytes of `absent` are alike.
        // The constructor fills one place more than there are values, and the caller must allocate
        // it.
        if (state == table_state::empty) std::memset(places_, std::uint8_t(absent), (range.size + 1) * sizeof absent);
    }
    void enter_from(word first) override {
        // Going backwards would overwrite the earlier positions of a kept table, so added cells
        // enter only where a place is still absent.
        if (first != 0 || repeats_much()) return enter_new_values(first, [](word) {});
        // Backwards the first occurrence is written last and wins without a test: 5 7 5 writes 2
        // for the 5, 1 for the 7, then 0 for the 5.
        for (word i = table_cells_; i-- > 0;) place_of(table_[i]) = std::uint32_t(i);
    }
    void remove_from(word first) override {
        // A place that names an earlier cell stays, because that cell isn't removed.
        for (word i = first; i < table_cells_; ++i)
            if (place_of(table_[i]) == i) place_of(table_[i]) = absent;
    }
    const direct_table* direct() const override { return &direct_; }
    void find(word first, word count, word* positions) const override {
        for (word j = 0; j < count; ++j)
            positions[j] = std::min<word>(direct_.look_up(sought_[first + j]), table_cells_);
    }
    void mark_first(std::uint8_t* bits, std::uint32_t* kind_of) override {
        if (kind_of) return number_kinds(bits, kind_of);
        if (repeats_much()) return enter_new_values(0, [=](word i) { set_bit_at(bits, i, true); });
        for (word j = 0; j < table_cells_; j += 8) {
            // The first exchange for a value returns `absent` and gives a 1; later ones return 0.
            // Places hold no positions after this. Bytes are written whole, eight cells at a time.
            unsigned byte = 0;
            for (word i = j; i < std::min(j + 8, table_cells_); ++i)
                byte |= unsigned(std::exchange(place_of(table_[i]), 0) == absent) << (7 - (i & 7));
            bits[j >> 3] = std::uint8_t(byte);
        }
    }

  private:
    static constexpr std::uint32_t absent = direct_table::absent;
    const T *table_, *sought_;
    std::uint32_t* places_;
    word table_cells_;
    direct_table direct_;

    std::uint32_t& place_of(T value) const { return places_[value - direct_.low]; }
    void number_kinds(std::uint8_t* bits, std::uint32_t* kind_of) {
        std::uint32_t kinds = 0;
        for (word i = 0, n = table_cells_; i < n; ++i) {
            // Here a place holds the number of the value's kind, not a position, so find can't use
            // the table afterwards.
            std::uint32_t& kind = place_of(table_[i]);
            if (kind == absent) {
                kind = kinds++;
                set_bit_at(bits, i, true);
            }
            kind_of[i] = kind;
        }
    }
    bool repeats_much() const { // bytes have places for more values than there are
        // For bytes the range is always all 256 values, so the real spread is measured: 1000 cells
        // with values from 0 to 99 repeat much, as 125 > 100.
        const word values = sizeof(T) == 1 ? range_of(table_, table_cells_).size : direct_.size;
        return table_cells_ / 8 > values;
    }

    // Ends as soon as every value between the lowest and the highest has come.
    template <class Visit> void enter_new_values(word first, Visit visit) {
        const T* const items = table_;
        // Shifted so that a value is an index as it stands, with no subtraction in the loop.
        std::uint32_t* const place_of_zero = places_ - direct_.low;
        // Counts the values that the added cells could bring. Those already in the table are never
        // subtracted, so the loop may run to the end but can't stop too early.
        word missing = range_of(items + first, table_cells_ - first).size;
        for (word i = first, end = table_cells_; i < end; ++i) {
            if (place_of_zero[items[i]] != absent) [[likely]]
                continue;
            place_of_zero[items[i]] = std::uint32_t(i);
            visit(i);
            if (--missing == 0) return;
        }
    }
};

// A bit for each value of a longer range. In a short one neighbours would wait for each other's word.
template <class T> class set_finder : public cell_finder {
  public:
    static constexpr word shortest_range = 1 << 10;
    // One word more than the division gives, for the values that don't fill a whole word.
    static word words_for(value_range range) { return range.size / value_set::word_bits + 1; }

    set_finder(const cell_lists& lists, value_range range)
        : table_(reinterpret_cast<const T*>(lists.table)), bits_(lists.places->data<word>()),
          table_cells_(lists.table_cells), set_{{range.low, range.size, lists.sought, sizeof(T)}, bits_} {
        ws_fill(bits_, words_for(range), word(0));
    }
    void enter_from(word first) override {
        const set_finder own = *this;
        for (word i = first; i < own.table_cells_; ++i) own.enter(own.table_[i]);
    }
    const value_set* members() const override { return &set_; }
    void find(word first, word count, word* positions) const override {
        set_.with_sought([=, this](const auto* sought) {
            // A value that is found gets position 0, wherever it is. This tells members from
            // others and nothing more.
            for (word j = 0; j < count; ++j) positions[j] = set_.look_up(sought[first + j]) ? 0 : table_cells_;
        });
    }

    // Ends as soon as every value between the lowest and the highest has come.
    void mark_first(std::uint8_t* marks, std::uint32_t*) override {
        const set_finder own = *this;
        const bool repeats_much = own.table_cells_ / 8 > own.set_.size;
        for (word at = 0, missing = own.set_.size; at < own.table_cells_ && missing != 0; at += 8) {
            const T* const items = own.table_ + at;
            const unsigned count = unsigned(std::min<word>(8, own.table_cells_ - at));
            // Looking up writes nothing, so groups of known values pass quickly. Their byte of
            // marks is skipped, as are those after the early end, so the marks must be zeros
            // beforehand.
            if (repeats_much && std::all_of(items, items + count, [&](T x) { return own.set_.look_up(x); })) continue;
            unsigned byte = 0;
            for (unsigned i = 0; i < count; ++i) byte |= unsigned(own.enter(items[i])) << (7 - i);
            marks[at / 8] = std::uint8_t(byte);
            // Each 1 in the byte is a value that came for the first time.
            missing -= word(std::popcount(byte));
        }
    }

  private:
    const T* table_;
    word *bits_, table_cells_;
    value_set set_;

    bool enter(T value) const { // whether it is new
        // With low -3 the value 4 has place 7. The value must lie in the range, as nothing checks
        // it here.
        const word place = word(value - set_.low), bit = word(1) << place % value_set::word_bits;
        word& bits = bits_[place / value_set::word_bits];
        const bool is_new = !(bits & bit);
        bits |= bit;
        return is_new;
    }
};

// Few sought items run through the whole table, by the kernels that compare one item with many.
class scan_finder : public cell_finder {
  public:
    scan_finder(const cell_lists& lists, element_type type, double tolerance)
        : lists_(lists), tolerance_(tolerance), equal_(kernel_of_equal_item(type)) {}

    void find(word first, word count, word* positions) const override {
        for (word j = 0; j < count; ++j) positions[j] = position_of(lists_.sought + (first + j) * lists_.cell_bytes);
    }
    void mark_first(std::uint8_t*, std::uint32_t*) override {}

  private:
    const cell_lists lists_;
    const double tolerance_;
    const kernels::compare_kernel equal_;

    word position_of(const std::uint8_t* item) const {
        constexpr word longest = 4096;
        std::uint8_t bits[longest / 8];
        // The first step is short, so that an item near the beginning is found cheaply; from 128
        // on the steps are as long as the bits allow.
        for (word at = 0, step = 128; at < lists_.table_cells; at += step, step = longest) {
            const word n = std::min(step, lists_.table_cells - at);
            equal_(bits, item, lists_.table + at * lists_.cell_bytes, n, tolerance_);
            for (word i = 0; i < n; i += 8)
                if (bits[i / 8] != 0) {
                    // The highest bit stands for the first item: 0x10 in the byte for items 8 to
                    // 15 means item 11.
                    const word found = i + word(std::countl_zero(bits[i / 8]));
                    // The last byte may have bits beyond the n items that were compared; these
                    // don't count.
                    if (found < n) return at + found;
                }
        }
        return lists_.table_cells;
    }
};

// The range of the table's values when it has at most so many for each cell of the lists; else one of size 0.
template <class T> value_range small_range(const cell_lists& lists, word values_for_cell) {
    // Positions are kept in 32 bits, and each must differ from `absent`.
    if (lists.table_cells >= direct_table::absent) return {};
    if constexpr (sizeof(T) == 1) return {INT8_MIN, 1 << 8};
    constexpr word always = 64;
    const value_range range = range_of(reinterpret_cast<const T*>(lists.table), lists.table_cells);
    // With 2 values for a cell and two lists of 1000, the range may have 2 × 2000 + 64 = 4064
    // values, or more if direct_limit allows it.
    const word longest = std::max(values_for_cell * (lists.table_cells + lists.sought_cells) + always,
                                  word(same_tuning.direct_limit) / sizeof(T));
    return range.size <= longest ? range : value_range{};
}

} // namespace

// The places must have been built by the same nested rule and have room for the new cells, as
// nothing grows here. Only the first sought cell is looked up.
word find_in_kept_list(const cell_lists& lists, const scal_mode& mode, word entered) {
    const single_cells<nested_rule> rule{nested_rule(mode, true)};
    if (entered < lists.table_cells) hash_finder(lists, rule, table_state::kept).enter_from(entered);
    const hash_table table(lists, rule);
    return std::min(table.first_same(lists.sought, rule.hash(lists.sought)).position, lists.table_cells);
}

// The next allocate then makes new places, and `filled` enters the table from its first cell
// again.
void finder_maker::start_anew() {
    state_ = table_state::empty;
    entered_ = 0;
}

// Allocating may change where pockets lie, so this runs again after each allocation and before a
// finder copies the lists.
void finder_maker::read_addresses() {
    lists_.table = table_->data();
    lists_.sought = sought_->data();
    lists_.places = places_.get();
}

void finder_maker::allocate(element_type type, word count) {
    if (state_ == table_state::empty) places_.set(pock_new(type, 1, count));
    places_->type |= type_flag::keep_type;
    read_addresses();
}

template <class Finder> std::unique_ptr<cell_finder> finder_maker::filled(std::unique_ptr<Finder> made) const {
    // To mark or number, a finder must meet an empty table; with the cells already in it, each
    // would count as seen.
    const bool starts_empty = purpose_ == purpose::mark_first || purpose_ == purpose::number_kinds;
    if (entered_ < lists_.table_cells && !starts_empty) made->enter_from(entered_);
    return made;
}

template <class Rule> std::unique_ptr<cell_finder> finder_maker::by_rule(const Rule& rule) {
    const word n = lists_.table_cells, m = lists_.sought_cells;
    // Pairs leave no table behind, so they won't do when one is to be kept. 10 table cells against
    // 6 sought are compared in pairs, against 7 they are hashed.
    if (purpose_ != purpose::keep && (n <= 4 || m <= 1 || n * m <= 64))
        return std::make_unique<pair_finder<Rule>>(lists_, rule);
    word size = places_for(n);
    if (state_ == table_state::kept && places_->item_count() < size) {
        start_anew();
        size *= 2; // a list that has outgrown one table will go on growing
    }
    allocate(int64, size << same_tuning.hash_bits);
    return filled(std::make_unique<hash_finder<Rule>>(lists_, rule, state_));
}

template <class T> void finder_maker::choose_range() {
    // A value costs one bit in a set but 32 bits as a place, so a set may span 16 times as many
    // values.
    constexpr word values_for_cell = 2, values_for_cell_of_bits = 32;
    if (state_ == table_state::empty)
        return void(range_ = small_range<T>(lists_, needs_no_positions() ? values_for_cell_of_bits : values_for_cell));
    const word added = lists_.table_cells - entered_;
    // A size of 0 means that the kept table isn't one of places, and without added cells the range
    // still holds.
    if (range_.size == 0 || added == 0) return;
    if (range_.covers(range_of(reinterpret_cast<const T*>(lists_.table) + entered_, added))) return;
    // An added value lies outside, and the places can't be shifted, so the range is taken anew
    // from the whole list.
    start_anew();
    range_ = small_range<T>(lists_, values_for_cell);
    const word slack = range_.size / 2; // an array that has outgrown one range will go on growing
    // Half the size is added on both sides: values 0 to 99 get the range from -50 with 200 places.
    // A size of 0 stays 0.
    range_ = {range_.low - std::int64_t(slack), range_.size + 2 * slack};
}

template <class T> std::unique_ptr<cell_finder> finder_maker::small_values() {
    // Relies on int8, int16 and int32 following each other in element_type.
    constexpr element_type type = element_type(unsigned(int8) + std::countr_zero(sizeof(T)));
    if (few_sought()) return std::make_unique<scan_finder>(lists_, type, 0);
    choose_range<T>();
    // For exact_cells of up to 4 bytes, a hash table has only 32 bits for positions.
    if (range_.size == 0 && lists_.table_cells >= direct_table::absent) return by_rule(byte_cells{sizeof(T)});
    if (range_.size == 0) return by_rule(exact_cells<std::make_unsigned_t<T>>());
    // Only the set's bits can serve here, since no caller of this purpose reads positions.
    if (needs_no_positions() && range_.size >= set_finder<T>::shortest_range) {
        allocate(int64, set_finder<T>::words_for(range_));
        return filled(std::make_unique<set_finder<T>>(lists_, range_));
    }
    allocate(int32, range_.size + 1);
    return filled(std::make_unique<range_finder<T>>(lists_, range_, state_));
}

// Only equality of bytes counts, so a cell of 1, 2 or 4 bytes is read as one integer whatever its
// items are: a row of two single bytes is a 16-bit number.
std::unique_ptr<cell_finder> finder_maker::exact() {
    switch (lists_.cell_bytes) {
    case 1: return small_values<std::int8_t>();
    case 2: return small_values<std::int16_t>();
    case 4: return small_values<std::int32_t>();
    case 8: return by_rule(exact_cells<word>());
    default: return by_rule(byte_cells{lists_.cell_bytes});
    }
}

std::unique_ptr<cell_finder> finder_maker::make(element_type type, word cell_items, const scal_mode& mode) {
    const bool single = cell_items == 1;
    // Finders that scan or compare pairs are made without allocate, so the addresses have to be
    // read here.
    read_addresses();
    switch (type) {
    case float64:
        if (single && few_sought()) return std::make_unique<scan_finder>(lists_, float64, mode.tolerance);
        // A row has more hashes with each item near the edge of its class. Wider classes, by the 10, make that rare.
        return single ? by_rule(single_cells<real_rule>{real_rule(mode)})
                      : by_rule(rows<real_rule>{real_rule(mode, 10), cell_items});
    case cmpx:
        return single ? by_rule(single_cells<complex_rule>{complex_rule(mode)})
                      : by_rule(rows<complex_rule>{complex_rule(mode), cell_items});
    case decf_dpd:
    case decf_bid:
        return single ? by_rule(single_cells<decimal_rule>{decimal_rule(mode)})
                      : by_rule(rows<decimal_rule>{decimal_rule(mode), cell_items});
    case nested: {
        // find_in_kept_list passes true for the same argument, so a table that is kept must be
        // hashed with it too.
        const nested_rule rule(mode, purpose_ == purpose::keep);
        return single ? by_rule(single_cells<nested_rule>{rule}) : by_rule(rows<nested_rule>{rule, cell_items});
    }
    default: return exact();
    }
}

} // namespace zalvor
