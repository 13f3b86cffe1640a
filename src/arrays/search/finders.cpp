#include "arrays/search/finders.h"

#include "arrays/search/itemhash.h"
#include "kernels/kern_table.h"
#include "memory/heap/long_work.h"
#include "memory/heap/stretches.h"
#include "memory/values/pockutil.h"

namespace zalvor {

using enum element_type;

namespace {

void fetch_soon(const void* address) { __builtin_prefetch(address); }

// Open addressing. An entry holds a cell's position + 1 in its low bits and as much of the hash as there is room for
// above them; 0 is empty. Cells that are exactly the same share the entry of the first.
template <class Rule> class hash_finder : public cell_finder {
  public:
    hash_finder(const cell_lists& lists, const Rule& rule, table_state state) : lists_(lists), rule_(rule) {
        entries_ = lists.places->data<word>();
        const word size = lists.places->shape()[0];
        last_ = size - 1;
        home_shift_ = unsigned(64 - std::countr_zero(size));
        position_bits_ = lists.table_cells < 0xFFFFFFFF ? 32 : 48;
        if (state == table_state::empty) ws_fill(entries_, size, word(0));
    }

    void enter_from(word first) override {
        in_batches(lists_.table, first, lists_.table_cells - first,
                   [this](word i, const std::uint8_t* cell, word hash) {
                       const place p = probe<true>(cell, hash, lists_.table_cells);
                       if (p.position == lists_.table_cells) enter(p, i, hash);
                   });
    }

    // The last cell first: no cell that stays was ever pushed aside by one that goes, so entries simply become empty.
    void remove_from(word first) override {
        for (word i = lists_.table_cells; i-- > first;) {
            word e = rule_.hash(table_cell(i)) >> home_shift_;
            while (entries_[e] != 0 && (entries_[e] & ((word(1) << position_bits_) - 1)) != i + 1) e = (e + 1) & last_;
            entries_[e] = 0;
        }
    }

    void find(word first, word count, word* positions) const override {
        in_batches(lists_.sought, first, count, [=, this](word j, const std::uint8_t* cell, word hash) {
            positions[j - first] = first_same(cell, hash);
        });
    }

    void mark_first(std::uint8_t* bits) override {
        in_batches(lists_.sought, 0, lists_.sought_cells, [=, this](word j, const std::uint8_t* cell, word hash) {
            const place own = probe<false>(cell, hash, lists_.table_cells);
            if (own.position != lists_.table_cells) return;
            if (Rule::tolerant && first_other(cell, own.position) != lists_.table_cells) return;
            enter(own, j, hash);
            bits[j >> 3] |= std::uint8_t(0x80 >> (j & 7));
        });
    }

  private:
    struct place {
        word position; // of the first same cell before the limit, or the limit
        word entry;    // the empty one that ended the search, unless an exact rule ended it earlier
    };
    const cell_lists lists_;
    const Rule rule_;
    word* entries_;
    word last_;
    unsigned home_shift_, position_bits_;

    const std::uint8_t* table_cell(word i) const { return lists_.table + i * lists_.cell_bytes; }
    void enter(const place& p, word position, word hash) {
        entries_[p.entry] = hash << position_bits_ | (position + 1);
    }

    // Entries, and then the cells that they name, are on their way from memory before they are looked at.
    template <class Visit> void in_batches(const std::uint8_t* cells, word first, word count, Visit&& visit) const {
        constexpr word batch = 64;
        word hashes[batch];
        const bool far = last_ > 1 << 13;
        cells += first * lists_.cell_bytes;
        for (const word end = first + count; first < end;) {
            ws_work_on();
            const word n = std::min(batch, end - first);
            for (word i = 0; i < n; ++i) {
                hashes[i] = rule_.hash(cells + i * lists_.cell_bytes);
                if (far) fetch_soon(&entries_[hashes[i] >> home_shift_]);
            }
            const auto visit_homes = [&](auto&& visit_cell) {
                for (word i = 0; i < n; ++i) {
                    const word position = entries_[hashes[i] >> home_shift_] & ((word(1) << position_bits_) - 1);
                    if (position != 0) visit_cell(table_cell(position - 1));
                }
            };
            if (far && !Rule::hash_decides) visit_homes(fetch_soon);
            if constexpr (std::is_same_v<Rule, single_cells<nested_rule>>)
                if (far) visit_homes([](const void* cell) { fetch_soon(static_cast<const held*>(cell)->get()); });
            for (word i = 0; i < n; ++i, cells += lists_.cell_bytes) visit(first + i, cells, hashes[i]);
            first += n;
        }
    }

    template <bool exactly> place probe(const std::uint8_t* cell, word hash, word limit) const {
        const word position_mask = (word(1) << position_bits_) - 1;
        for (word e = hash >> home_shift_;; e = (e + 1) & last_) {
            const word entry = entries_[e];
            if (entry == 0) return {limit, e};
            if ((entry ^ hash << position_bits_) & ~position_mask) continue;
            const word position = (entry & position_mask) - 1;
            if (position >= limit) continue;
            const bool same =
                (Rule::hash_decides && position_bits_ == 32) ||
                (exactly ? rule_.identical(table_cell(position), cell) : rule_.same(table_cell(position), cell));
            if (!same) continue;
            if (exactly || !Rule::tolerant) return {position, e};
            limit = position; // an earlier cell may be equal too
        }
    }

    word first_other(const std::uint8_t* cell, word limit) const {
        if (rule_.others(cell, [&](word hash) { limit = probe<false>(cell, hash, limit).position; })) return limit;
        for (word e = 0; e <= last_; ++e) { // too many hashes: every cell of the table
            const word position = (entries_[e] & ((word(1) << position_bits_) - 1)) - 1;
            if (entries_[e] != 0 && position < limit && rule_.same(table_cell(position), cell)) limit = position;
        }
        return limit;
    }
    word first_same(const std::uint8_t* cell, word hash) const {
        const word position = probe<false>(cell, hash, lists_.table_cells).position;
        return Rule::tolerant ? first_other(cell, position) : position;
    }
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
    void mark_first(std::uint8_t* bits) override {
        for (word j = 0; j < lists_.sought_cells; ++j) {
            const std::uint8_t* const cell = lists_.sought + j * lists_.cell_bytes;
            word i = 0;
            while (i < j && !(bit_at(bits, i) && rule_.same(lists_.table + i * lists_.cell_bytes, cell))) ++i;
            set_bit_at(bits, j, i == j);
        }
    }

  private:
    const cell_lists lists_;
    const Rule rule_;
};

template <class T> value_range range_of(const T* items, word count) {
    constexpr unsigned column = std::countr_zero(sizeof(T));
    T low, high;
    kernels::kern_table.extreme[0][column](&high, items, count);
    kernels::kern_table.extreme[1][column](&low, items, count);
    return {low, word(std::int64_t(high) - low) + 1};
}

// A place for each value of a small range.
template <class T> class range_finder : public cell_finder {
  public:
    range_finder(const cell_lists& lists, value_range range, table_state state)
        : table_(reinterpret_cast<const T*>(lists.table)), sought_(reinterpret_cast<const T*>(lists.sought)),
          places_(lists.places->data<std::uint32_t>()), table_cells_(lists.table_cells),
          direct_{places_, range.low, range.size, lists.sought, sizeof(T)} {
        if (state == table_state::empty) std::memset(places_, std::uint8_t(absent), (range.size + 1) * sizeof absent);
    }
    void enter_from(word first) override {
        if (first != 0 || repeats_much()) return enter_new_values(first, [](word) {});
        for (word i = table_cells_; i-- > 0;) place_of(table_[i]) = std::uint32_t(i);
    }
    void remove_from(word first) override {
        for (word i = first; i < table_cells_; ++i)
            if (place_of(table_[i]) == i) place_of(table_[i]) = absent;
    }
    const direct_table* direct() const override { return &direct_; }
    void find(word first, word count, word* positions) const override {
        for (word j = 0; j < count; ++j)
            positions[j] = std::min<word>(direct_.position_of(sought_[first + j]), table_cells_);
    }
    void mark_first(std::uint8_t* bits) override {
        if (repeats_much()) return enter_new_values(0, [=](word i) { set_bit_at(bits, i, true); });
        for (word j = 0; j < table_cells_; j += 8) {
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
    bool repeats_much() const { // bytes have places for more values than there are
        const word values = sizeof(T) == 1 ? range_of(table_, table_cells_).size : direct_.size;
        return table_cells_ / 8 > values;
    }

    // Ends as soon as every value between the lowest and the highest has come.
    template <class Visit> void enter_new_values(word first, Visit visit) {
        const T* const items = table_;
        std::uint32_t* const place_of_zero = places_ - direct_.low;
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

// Few sought items run through the whole table, by the kernels that compare one item with many.
class scan_finder : public cell_finder {
  public:
    scan_finder(const cell_lists& lists, element_type type, double tolerance)
        : lists_(lists), tolerance_(tolerance), equal_(kernel_of_equal_item(type)) {}

    void find(word first, word count, word* positions) const override {
        for (word j = 0; j < count; ++j) positions[j] = position_of(lists_.sought + (first + j) * lists_.cell_bytes);
    }
    void mark_first(std::uint8_t*) override {}

  private:
    const cell_lists lists_;
    const double tolerance_;
    const kernels::compare_kernel equal_;

    word position_of(const std::uint8_t* item) const {
        constexpr word longest = 4096;
        std::uint8_t bits[longest / 8];
        for (word at = 0, step = 128; at < lists_.table_cells; at += step, step = longest) {
            const word n = std::min(step, lists_.table_cells - at);
            equal_(bits, item, lists_.table + at * lists_.cell_bytes, n, tolerance_);
            for (word i = 0; i < n; i += 8)
                if (bits[i / 8] != 0) {
                    const word found = i + word(std::countl_zero(bits[i / 8]));
                    if (found < n) return at + found;
                }
        }
        return lists_.table_cells;
    }
};

// The range of the table's values when it isn't much longer than the lists; else one of size 0.
template <class T> value_range small_range(const cell_lists& lists) {
    if (lists.table_cells >= direct_table::absent) return {};
    if constexpr (sizeof(T) == 1) return {INT8_MIN, 1 << 8};
    constexpr word always = 64;
    const value_range range = range_of(reinterpret_cast<const T*>(lists.table), lists.table_cells);
    const word longest =
        std::max(2 * (lists.table_cells + lists.sought_cells) + always, word(same_tuning.direct_limit) / sizeof(T));
    return range.size <= longest ? range : value_range{};
}

} // namespace

void finder_maker::start_anew() {
    state_ = table_state::empty;
    entered_ = 0;
}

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
    if (entered_ < lists_.table_cells && purpose_ != purpose::mark_first) made->enter_from(entered_);
    return made;
}

template <class Rule> std::unique_ptr<cell_finder> finder_maker::by_rule(const Rule& rule) {
    const word n = lists_.table_cells, m = lists_.sought_cells;
    if (purpose_ != purpose::keep && (n <= 4 || m <= 1 || n * m <= 64))
        return std::make_unique<pair_finder<Rule>>(lists_, rule);
    const word size = std::bit_ceil(n + n / 2 + 1);
    if (state_ == table_state::kept && places_->item_count() < size) start_anew();
    allocate(int64, size << same_tuning.hash_bits);
    return filled(std::make_unique<hash_finder<Rule>>(lists_, rule, state_));
}

template <class T> void finder_maker::choose_range() {
    if (state_ == table_state::empty) return void(range_ = small_range<T>(lists_));
    const word added = lists_.table_cells - entered_;
    if (range_.size == 0 || added == 0) return;
    if (range_.covers(range_of(reinterpret_cast<const T*>(lists_.table) + entered_, added))) return;
    start_anew();
    range_ = small_range<T>(lists_);
    const word slack = range_.size / 2; // an array that has outgrown one range will go on growing
    range_ = {range_.low - std::int64_t(slack), range_.size + 2 * slack};
}

template <class T> std::unique_ptr<cell_finder> finder_maker::small_values() {
    constexpr element_type type = element_type(unsigned(int8) + std::countr_zero(sizeof(T)));
    if (few_sought()) return std::make_unique<scan_finder>(lists_, type, 0);
    choose_range<T>();
    if (range_.size == 0) return by_rule(exact_cells<std::make_unsigned_t<T>>());
    allocate(int32, range_.size + 1);
    return filled(std::make_unique<range_finder<T>>(lists_, range_, state_));
}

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
    read_addresses();
    switch (type) {
    case float64:
        if (single && few_sought()) return std::make_unique<scan_finder>(lists_, float64, mode.tolerance);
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
        const nested_rule rule(mode, purpose_ == purpose::keep);
        return single ? by_rule(single_cells<nested_rule>{rule}) : by_rule(rows<nested_rule>{rule, cell_items});
    }
    default: return exact();
    }
}

} // namespace zalvor
