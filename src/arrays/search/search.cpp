#include "arrays/search/search.h"

#include "arrays/search/itemhash.h"
#include "kernels/kern_table.h"
#include "memory/values/pockutil.h"
#include "platform/process.h"

namespace zalvor {

using enum element_type;

class cell_finder {
  public:
    virtual ~cell_finder() = default;
    virtual void find(word first, word count, word* positions) const = 0;
    virtual void mark_first(std::uint8_t* bits) = 0; // of the sought cells, with a table that is still empty
};

// Both sides in one element type, their places in memory, and the hash table to be filled.
struct cell_lists {
    const std::uint8_t *table, *sought;
    word table_cells, sought_cells, cell_bytes;
    pocket* places;
};

namespace {

void fetch_soon(const void* address) { __builtin_prefetch(address); }

enum class table_state { empty, complete };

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
        if (state == table_state::empty) std::fill_n(entries_, size, word(0));
    }

    void fill() {
        in_batches(lists_.table, 0, lists_.table_cells, [this](word i, const std::uint8_t* cell, word hash) {
            const place p = probe<true>(cell, hash, lists_.table_cells);
            if (p.position == lists_.table_cells) enter(p, i, hash);
        });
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

// A place for each value of a small range.
struct value_range {
    std::int64_t low = 0;
    word size = 0;
};

template <class T, class Position> class range_finder : public cell_finder {
  public:
    range_finder(const cell_lists& lists, value_range range, table_state state)
        : table_(reinterpret_cast<const T*>(lists.table)), sought_(reinterpret_cast<const T*>(lists.sought)),
          places_(lists.places->data<Position>()), table_cells_(lists.table_cells), sought_cells_(lists.sought_cells),
          range_(range) {
        if (state == table_state::empty) std::fill_n(places_, range.size, Position(table_cells_));
    }
    void fill() {
        for (word i = table_cells_; i-- > 0;) places_[place_of(table_[i])] = Position(i);
    }
    void find(word first, word count, word* positions) const override {
        for (word j = 0; j < count; ++j) {
            const word place = place_of(sought_[first + j]);
            positions[j] = place < range_.size ? places_[place] : table_cells_;
        }
    }
    void mark_first(std::uint8_t* bits) override {
        for (word j = 0; j < sought_cells_; j += 8) {
            unsigned byte = 0;
            for (word i = j; i < std::min(j + 8, sought_cells_); ++i) {
                Position& first = places_[place_of(sought_[i])];
                byte |= unsigned(first == Position(table_cells_)) << (7 - (i & 7));
                first = 0;
            }
            bits[j >> 3] = std::uint8_t(byte);
        }
    }

  private:
    const T *table_, *sought_;
    Position* places_;
    word table_cells_, sought_cells_;
    value_range range_;
    word place_of(T value) const { return word(std::int64_t(value) - range_.low); }
};

// Few sought items run through the whole table, by the kernels that compare one item with many.
class scan_finder : public cell_finder {
  public:
    scan_finder(const cell_lists& lists, element_type type, double tolerance)
        : lists_(lists), tolerance_(tolerance),
          equal_(kernels::kern_table.compare[kernels::op_equal][unsigned(type) + 3][unsigned(type) - 2]) {}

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

// Values of fewer than 64 bits, when they span a range not much longer than the lists.
value_range range_of_values(const cell_lists& lists, bool of_sought) {
    const std::uint8_t* const items = of_sought ? lists.sought : lists.table;
    const word count = of_sought ? lists.sought_cells : lists.table_cells, all = lists.table_cells + lists.sought_cells;
    if (lists.cell_bytes == 1) return {-128, 256};
    if (lists.cell_bytes == 2 && all >= 16384) return {-32768, 65536};
    const auto span = [&](auto sample) -> value_range {
        decltype(sample) low, high;
        const unsigned column = lists.cell_bytes == 2 ? 1 : 2;
        kernels::kern_table.extreme[0][column](&high, items, count);
        kernels::kern_table.extreme[1][column](&low, items, count);
        const word size = word(std::int64_t(high) - low) + 1;
        return size <= 2 * all + 64 ? value_range{low, size} : value_range{};
    };
    return lists.cell_bytes == 2 ? span(std::int16_t()) : span(std::int32_t());
}

// What a kept table was built for, and in which way.
struct table_description {
    word process, cell_items; // another process may hash in another way
    element_type type;
    bool decimal_arithmetic;
    double tolerance;
    decimal_value decimal_tolerance;
    value_range range; // of size 0: a hash table

    bool serves(const table_description& wanted) const {
        return process == wanted.process && cell_items == wanted.cell_items && type == wanted.type &&
               decimal_arithmetic == wanted.decimal_arithmetic && tolerance == wanted.tolerance &&
               decimal_tolerance.low == wanted.decimal_tolerance.low &&
               decimal_tolerance.high == wanted.decimal_tolerance.high;
    }
};
constexpr word description_words = sizeof(table_description) / sizeof(word);

slot* kept_memory;
const slot* kept_array;
bool kept_table_is_new;

word this_process() {
    static const word stamp = word(os_system_time()) ^ word(os_process_id()) << 48;
    return stamp;
}

// Chooses the way for prepared lists.
class finder_maker {
  public:
    enum class purpose { find, mark_first, keep };

    finder_maker(cell_lists lists, slot& table, slot& sought, slot& places, purpose p)
        : lists_(lists), table_(table), sought_(sought), places_(places), purpose_(p) {}

    std::unique_ptr<cell_finder> make(element_type type, word cell_items, const scal_mode& mode) {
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

    // A table that is there already, of this range.
    void use_kept(value_range range) {
        state_ = table_state::complete;
        range_ = range;
    }
    value_range range() const { return range_; }

  private:
    cell_lists lists_;
    slot &table_, &sought_, &places_;
    const purpose purpose_;
    table_state state_ = table_state::empty;
    value_range range_;

    void read_addresses() {
        lists_.table = table_->data();
        lists_.sought = sought_->data();
        lists_.places = places_.get();
    }
    void allocate(element_type type, word count) {
        if (state_ == table_state::empty) places_.set(pock_new(type, 1, count));
        read_addresses();
    }
    template <class Finder> std::unique_ptr<cell_finder> filled(std::unique_ptr<Finder> made) {
        if (state_ == table_state::empty && purpose_ != purpose::mark_first) made->fill();
        return made;
    }
    bool few_sought() const { return purpose_ == purpose::find && lists_.sought_cells <= 16; }

    template <class Rule> std::unique_ptr<cell_finder> by_rule(const Rule& rule) {
        const word n = lists_.table_cells, m = lists_.sought_cells;
        if (purpose_ != purpose::keep && (n <= 4 || m <= 1 || n * m <= 64))
            return std::make_unique<pair_finder<Rule>>(lists_, rule);
        allocate(int64, std::bit_ceil(n + n / 2 + 1));
        return filled(std::make_unique<hash_finder<Rule>>(lists_, rule, state_));
    }
    template <class T, class Position> std::unique_ptr<cell_finder> by_range() {
        allocate(sizeof(Position) == 4 ? int32 : int64, range_.size);
        return filled(std::make_unique<range_finder<T, Position>>(lists_, range_, state_));
    }
    template <class T> std::unique_ptr<cell_finder> small_values() {
        constexpr element_type type = sizeof(T) == 1 ? int8 : sizeof(T) == 2 ? int16 : int32;
        if (few_sought()) return std::make_unique<scan_finder>(lists_, type, 0);
        if (state_ == table_state::empty) range_ = range_of_values(lists_, purpose_ == purpose::mark_first);
        if (range_.size == 0) return by_rule(exact_cells<std::make_unsigned_t<T>>());
        return lists_.table_cells < 0xFFFFFFFF ? by_range<T, std::uint32_t>() : by_range<T, word>();
    }
    std::unique_ptr<cell_finder> exact() {
        switch (lists_.cell_bytes) {
        case 1: return small_values<std::int8_t>();
        case 2: return small_values<std::int16_t>();
        case 4: return small_values<std::int32_t>();
        case 8: return by_rule(exact_cells<word>());
        default: return by_rule(byte_cells{lists_.cell_bytes});
        }
    }
};

word first_bit(const std::uint8_t* bits, word count, bool value) {
    const std::uint8_t none = value ? 0 : 0xFF, *const end = bits + (count + 7) / 8;
    const std::uint8_t* const byte = std::find_if(bits, end, [=](std::uint8_t b) { return b != none; });
    if (byte == end) return count;
    return std::min(count, word(byte - bits) * 8 + word(std::countl_zero(std::uint8_t(*byte ^ none))));
}

held zero_and_one() {
    pocket* const p = pock_new(int8, 1, 2);
    p->data()[0] = 0;
    p->data()[1] = 1;
    return p;
}

} // namespace

kept_search_table::kept_search_table(slot& memory, const slot& array) {
    kept_memory = &memory;
    kept_array = &array;
    kept_table_is_new = false;
}
bool kept_search_table::renewed() const { return kept_table_is_new; }
kept_search_table::~kept_search_table() { kept_memory = nullptr; }

cell_search::cell_search(const slot& table, const slot& sought, word cell_items) {
    table_.share(table.value);
    sought_.share(sought.value);
    table_cells_ = table->item_count() / cell_items;
    sought_cells_ = sought->item_count() / cell_items;
    if (table_cells_ == 0 || sought_cells_ == 0) return;

    const scal_mode mode = scal_mode_in_force();
    const element_type type = items_common_type(table_, sought_, mode);
    cell_lists lists{};
    lists.table_cells = table_cells_;
    lists.sought_cells = sought_cells_;
    lists.cell_bytes = cell_items * info_of(type).bytes;
    if (cell_items == 1 && table_->element() == boolean && table_cells_ > 2) {
        table_of_bits_ = true;
        for (const bool value : {false, true}) first_bits_[value] = first_bit(table_->data(), table_cells_, value);
        first_bits_[2] = table_cells_;
        table_.set(zero_and_one());
        lists.table_cells = 2;
    }
    const bool bits_sought = cell_items == 1 && sought_->element() == boolean && sought_cells_ > 2;
    if (bits_sought) {
        sought_.set(zero_and_one());
        lists.sought_cells = 2;
    }
    items_bring_to(sought_, type);
    if (kept_memory != nullptr && table.value == kept_array->value && !table_of_bits_)
        find_with_kept_table(lists, type, cell_items, mode);
    else {
        items_bring_to(table_, type);
        finder_ =
            finder_maker(lists, table_, sought_, places_, finder_maker::purpose::find).make(type, cell_items, mode);
    }
    if (bits_sought) {
        answer(0, 2, bit_answers_);
        sought_bits_ = sought->data();
    }
}
cell_search::~cell_search() = default;

// The memory holds three things: the array in the type of the comparison, the table, and its description.
void cell_search::find_with_kept_table(const cell_lists& lists, element_type type, word cell_items,
                                       const scal_mode& mode) {
    table_description known,
        wanted{this_process(), cell_items, type, mode.decimal, mode.tolerance, mode.decimal_tolerance, {}};
    finder_maker maker(lists, table_, sought_, places_, finder_maker::purpose::keep);
    if (!kept_memory->empty()) {
        const held* const parts = (*kept_memory)->items();
        std::memcpy(&known, parts[2]->data(), sizeof known);
        if (known.serves(wanted) && parts[0]->element() == type) {
            table_.share(parts[0]);
            places_.share(parts[1]);
            maker.use_kept(known.range);
            finder_ = maker.make(type, cell_items, mode);
            return;
        }
    }
    const bool converts = table_->element() != type;
    items_bring_to(table_, type);
    if (converts) table_->type |= type_flag::keep_type; // what is kept must not become narrower
    temp_entry parts{pock_new(nested, 1, 3)}, description{pock_new(int64, 1, description_words)};
    finder_ = maker.make(type, cell_items, mode);
    places_->type |= type_flag::keep_type;
    description->type |= type_flag::keep_type;
    wanted.range = maker.range();
    std::memcpy(description->data(), &wanted, sizeof wanted);
    parts->items()[0] = pock_share(table_.value);
    parts->items()[1] = pock_share(places_.value);
    parts->items()[2] = description.give();
    kept_memory->take(parts);
    kept_table_is_new = true;
}

void cell_search::answer(word first, word count, word* positions) const {
    if (finder_ == nullptr) return (void)std::fill_n(positions, count, table_cells_);
    finder_->find(first, count, positions);
    if (table_of_bits_)
        for (word i = 0; i < count; ++i) positions[i] = first_bits_[positions[i]];
}

void cell_search::find(word first, word count, word* positions) const {
    if (sought_bits_ == nullptr) return answer(first, count, positions);
    for (word i = 0; i < count; ++i) positions[i] = bit_answers_[bit_at(sought_bits_, first + i)];
}

void search_mark_first(const slot& array, word cell_items, slot& mask) {
    const scal_mode mode = scal_mode_in_force();
    const element_type type = items_common_type(array, array, mode);
    temp_entry cells{pock_share(array.value)}, places;
    items_bring_to(cells, type);
    cell_lists lists{};
    lists.table_cells = lists.sought_cells = array->item_count() / cell_items;
    lists.cell_bytes = cell_items * info_of(type).bytes;
    finder_maker(lists, cells, cells, places, finder_maker::purpose::mark_first)
        .make(type, cell_items, mode)
        ->mark_first(mask->data());
}

} // namespace zalvor
