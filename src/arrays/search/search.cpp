/*
 * Finds where the cells of one array first occur in another. The constructor of cell_search
 * settles on a common element type, lets a finder_maker choose a finder and shortens booleans to
 * the two values 0 and 1; after that, find only reads and translates positions. A table may
 * outlive its search in the array's hash mark, or in the slot that a living kept_search_table has
 * announced through the static pointers below. Before such a table is used again, the description
 * stored beside it must fit the current type, cell size and tolerances.
 */
#include "arrays/search/search.h"

#include "arrays/search/cmp.h"
#include "arrays/search/finders.h"
#include "arrays/search/itemhash.h"
#include "memory/heap/region.h"
#include "memory/layouts.h"
#include "memory/tables/hashed.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "platform/process.h"
#include "spaces/sysvars/quadvar.h"

#include <array>

namespace zalvor {

using enum element_type;

namespace {

// What a kept table was built for, and in which way.
struct table_description {
    word process, cell_items; // another process may hash in another way
    element_type type;
    bool decimal_arithmetic;
    double tolerance;
    decimal_value decimal_tolerance;
    value_range range; // of size 0: a hash table
    word cells;        // that have been entered

    // The range and the number of entered cells are left out, as they tell the state of the table
    // and not what it is good for. A table that lacks appended cells still serves.
    bool serves(const table_description& wanted) const {
        return process == wanted.process && cell_items == wanted.cell_items && type == wanted.type &&
               decimal_arithmetic == wanted.decimal_arithmetic && tolerance == wanted.tolerance &&
               decimal_tolerance.low == wanted.decimal_tolerance.low &&
               decimal_tolerance.high == wanted.decimal_tolerance.high;
    }
};
constexpr word description_words = words_in<table_description>;

// What the memory of a kept table holds. The converted array is there when items are compared in another type than
// their own, and a scalar otherwise.
enum kept_part { converted_array, places_part, description_part, kept_parts };

// The memory must hold a table. The reference leads into the kept pocket itself, so an assignment
// through it changes the kept description.
table_description& description_in(const slot& memory) {
    return *memory->items()[description_part]->data<table_description>();
}
bool is_converted(const slot& memory) { return memory->items()[converted_array] != reg.scalar_zero; }

// Only kept_memory is cleared when a kept_search_table dies, so kept_array may be read only after
// kept_memory was found to be set. There is one set of these, and a second kept_search_table would
// take the place of the first.
slot* kept_memory;
const slot* kept_array;
bool kept_table_is_new;

word this_process() {
    // Computed at the first call and constant from then on. The low 16 bits of the process id are
    // mixed into bits 48 to 63 of the time, so that processes asking at the same moment can still
    // differ.
    static const word stamp = word(os_system_time()) ^ word(os_process_id()) << 48;
    return stamp;
}

table_description describe(element_type type, word cell_items, const scal_mode& mode) {
    // Range and cells stay empty here. Whoever stores the description fills them in once the
    // finder has been made.
    return {this_process(), cell_items, type, mode.decimal, mode.tolerance, mode.decimal_tolerance, {}, 0};
}

cell_lists lists_of(word table_cells, word sought_cells, word cell_items, element_type type) {
    // The addresses of table, sought cells and places stay null. search_list, which has no
    // finder_maker, must set them itself.
    return {nullptr, nullptr, table_cells, sought_cells, cell_items * info_of(type).bytes, nullptr};
}

bool has_kept_table(const slot& array) { return kept_memory && array.value == kept_array->value; }

constexpr word long_list = 100; // of arrays: shorter ones are not worth a table

// Without a table a search goes through all of a list of arrays. Addresses tell these apart: what takes the place of
// one that was searched often may seem to be it.
bool is_searched_again_and_again(const slot& list) {
    constexpr unsigned searches_at_least = 64; // they take a few times as long as to make the table
    struct searched {
        const pocket* list;
        unsigned times;
    };
    // The most recently searched list comes first. A list that isn't known overwrites the last
    // entry, and the rotation brings the entry in use to the front: of A B C D, a search in C
    // makes C A B D.
    static std::array<searched, most_automatic_marks> latest;
    if (!list->is_nested() || list->item_count() < long_list || has_kept_table(list)) return false;
    auto known = std::ranges::find(latest, list.get(), &searched::list);
    if (known == latest.end()) *--known = {list.get(), 0};
    std::rotate(latest.begin(), known, known + 1);
    // True at the 64th search, the 128th and so on. If there is no room for a mark at one of them,
    // the next attempt comes 64 searches later.
    return ++latest[0].times % searches_at_least == 0;
}

// Null: the array has none, or it is not worth the last room in the workspace.
hashed_array_cell* mark_of(const slot& array) {
    // The order matters: is_searched_again_and_again counts the search as a side effect, and does
    // so only for arrays without a mark.
    if (!hash_array_cell_of(array.value) && is_searched_again_and_again(array) && hash_array_is_data(array.value) &&
        ws_may_grow_by(array->item_count()))
        hash_array_mark_automatically(array);
    hashed_array_cell* const cell = hash_array_cell_of(array.value);
    constexpr word words_for_each = 4; // of its cells, in the table
    // A mark that wasn't made automatically is used whatever room is left. An automatic one for
    // 1000 items is passed over unless the workspace may grow by 4000 words.
    const bool is_needed = cell && !cell->is_automatic();
    return is_needed || (cell && ws_may_grow_by(words_for_each * array->item_count())) ? cell : nullptr;
}

// In this vector the position of each value is the value itself, so a position found in it can
// serve as an index by value.
held zero_and_one() {
    pocket* const p = pock_new(int8, 1, 2);
    p->data()[0] = 0;
    p->data()[1] = 1;
    return p;
}

} // namespace

// Only the addresses are stored, so both slots must stay where they are as long as this object
// lives.
kept_search_table::kept_search_table(slot& memory, const slot& array) {
    kept_memory = &memory;
    kept_array = &array;
    kept_table_is_new = false;
}
bool kept_search_table::renewed() const { return kept_table_is_new; }
kept_search_table::~kept_search_table() { kept_memory = nullptr; }

cell_search::cell_search(const slot& table, const slot& sought, word cell_items, search_answer wanted) {
    table_.share(table.value);
    sought_.share(sought.value);
    table_cells_ = table->item_count() / cell_items;
    sought_cells_ = sought->item_count() / cell_items;
    // Without a finder, answer() gives table_cells_ for everything, which is right for an empty
    // table.
    if (table_cells_ == 0 || sought_cells_ == 0) return;

    const scal_mode mode = scal_mode_in_force();
    element_type type = items_common_type(table_, sought_, mode);
    temp_entry hashed{pock_share(mark_of(table_))}, hashed_memory;
    if (hashed) hashed_memory.take(hashed.value.as<hashed_array_cell>()->table); // an error leaves no half a table
    slot* memory = nullptr;
    if (hashed)
        memory = &hashed_memory;
    else if (has_kept_table(table_))
        memory = kept_memory;
    // Sought items of several types by turns find one table, that of the widest.
    if (memory && *memory && is_converted(*memory) && pock_holds(description_in(*memory).type, type))
        type = description_in(*memory).type;
    // This must come after the type is final, because the bytes of a cell are derived from it.
    cell_lists lists = lists_of(table_cells_, sought_cells_, cell_items, type);
    // For the table 1 1 0 1, first_bits_ becomes 2 0 4. A sought 0 is found at position 0 of the
    // vector 0 1 and so answered with 2; a sought 7 gets position 2, which means absent there, and
    // so 4.
    if (cell_items == 1 && table_->element() == boolean && table_cells_ > 2) {
        table_of_bits_ = true;
        for (const bool value : {false, true})
            first_bits_[value] = pock_find_bit(table_->data(), 0, table_cells_, value);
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
    if (memory && !table_of_bits_) {
        find_with_kept_table(*memory, lists, type, cell_items, mode);
        if (hashed) hashed.value.as<hashed_array_cell>()->table = hashed_memory.give();
    } else {
        items_bring_to(table_, type);
        const bool members = wanted == search_answer::members && !table_of_bits_; // its two values have positions
        const auto purpose = members ? finder_maker::purpose::find_members : finder_maker::purpose::find;
        finder_ = finder_maker(lists, table_, sought_, places_, purpose).make(type, cell_items, mode);
    }
    if (bits_sought) {
        // This asks the finder directly, since find() would go by sought_bits_. From here on
        // sought_ holds just 0 1, while sought_bits_ points into the caller's array, which
        // therefore has to outlive the search.
        answer(0, 2, bit_answers_);
        sought_bits_ = sought->data();
    }
}
// Defined here because cell_finder is an incomplete type in the header, and unique_ptr needs the
// whole type to delete it.
cell_search::~cell_search() = default;

void cell_search::find_with_kept_table(slot& memory, const cell_lists& lists, element_type type, word cell_items,
                                       const scal_mode& mode) {
    table_description wanted = describe(type, cell_items, mode);
    finder_maker maker(lists, table_, sought_, places_, finder_maker::purpose::keep);
    const bool converts = table_->element() != type;
    // A table over the array's own items can take in appended cells later. A converted copy has
    // only the cells of its time, so it must cover exactly as many as the array has now.
    if (memory && description_in(memory).serves(wanted) && is_converted(memory) == converts &&
        (!converts || description_in(memory).cells == lists.table_cells)) {
        if (converts) table_.share(memory->items()[converted_array]);
        places_.share(memory->items()[places_part]);
        maker.use_kept(description_in(memory).range, description_in(memory).cells);
    } else {
        items_bring_to(table_, type);
        if (converts) table_->type |= type_flag::keep_type; // what is kept must not become narrower
        temp_entry parts{pock_new(nested, 1, kept_parts)};
        pocket* const description = pock_new(int64, 1, description_words);
        description->type |= type_flag::keep_type;
        *description->data<table_description>() = {}; // serves nobody until the table is complete
        parts->items()[converted_array] = pock_share(converts ? table_.value : reg.scalar_zero);
        // A placeholder, replaced below when the maker has made a new table.
        parts->items()[places_part] = pock_bool_zero();
        parts->items()[description_part] = description;
        memory.take(parts);
    }
    finder_ = maker.make(type, cell_items, mode);
    // The description is written only after make() has returned. If an error ends the building of
    // a new table, the empty description stays and the next search starts afresh.
    wanted.range = maker.range();
    wanted.cells = lists.table_cells;
    description_in(memory) = wanted;
    if (!maker.made_new_table()) return;
    pock_release(memory->items()[places_part]);
    memory->items()[places_part] = pock_share(places_.value);
    // Marks use a slot of their own, so a new table for a mark doesn't count as renewed.
    if (&memory == kept_memory) kept_table_is_new = true;
}

namespace {

word search_short_list(held list, held sought) {
    // Items whose first numbers are further apart than the margin are passed over without the
    // costly comparison. For a sought 0 the margin is 0, and any difference suffices.
    const double number = first_number(sought), margin = 2 * largest_tolerance * std::abs(number);
    const held* const items = list->items();
    word i = 0;
    for (const word count = list->item_count(); i < count; ++i) {
        const bool differs_at_once = std::abs(first_number(items[i]) - number) > margin;
        if (!differs_at_once && nested_rule::same(items[i], sought)) break;
    }
    return i;
}

} // namespace

std::optional<word> search_list(held list, held sought) {
    if (!list->is_nested() || !sought->is_nested() || sought->item_count() != 1) return {};
    const hashed_array_cell* const mark = hash_array_cell_of(list);
    if (!mark && list->item_count() < long_list) return search_short_list(list, sought->items()[0]);
    if (!mark || !mark->table) return {};
    const held* const parts = mark->table->items();
    table_description& known = *parts[description_part]->data<table_description>();
    const scal_mode mode = scal_mode_in_force();
    cell_lists lists = lists_of(list->item_count(), 1, 1, nested);
    // A table by value, other settings, or too few places for a list that has grown: each of these
    // is left to cell_search, which can build anew.
    if (known.range.size != 0 || !known.serves(describe(nested, 1, mode)) ||
        parts[places_part]->item_count() < places_for(lists.table_cells))
        return {};
    lists.table = list->data();
    lists.sought = sought->data();
    lists.places = parts[places_part].get();
    // The search may enter appended cells. Should an error break it off, the process stays 0, and
    // the half-filled table is not used again.
    const word process = std::exchange(known.process, 0); // serves nobody until the table is complete
    const word position = find_in_kept_list(lists, mode, known.cells);
    known.process = process;
    known.cells = lists.table_cells;
    return position;
}

void same_hash_remove_tail(slot& memory, const slot& array, word cells_left) {
    const table_description known = description_in(memory);
    // Cells appended since the last search were never entered. With 80 entered and 90 to be left,
    // there is nothing to remove.
    if (known.cells <= cells_left) return;
    const scal_mode mode = scal_mode_in_force();
    if (is_converted(memory) || !known.serves(describe(array->element(), known.cell_items, mode)))
        return memory.release();
    temp_entry cells{pock_share(array.value)}, places{pock_share(memory->items()[places_part])};
    finder_maker maker(lists_of(known.cells, 0, known.cell_items, known.type), cells, cells, places,
                       finder_maker::purpose::keep);
    maker.use_kept(known.range, known.cells);
    maker.make(known.type, known.cell_items, mode)->remove_from(cells_left);
    // With the count lowered, cells that are appended later at these positions are entered like
    // new ones.
    description_in(memory).cells = cells_left;
}

// With booleans on either side the finder knows only the vector 0 1, and its positions need the
// translation that find() does. So no direct reading is offered then.
const direct_table* cell_search::direct() const {
    return finder_ && !table_of_bits_ && !sought_bits_ ? finder_->direct() : nullptr;
}

// A table of bits needs no test here, as the constructor never asks for a set of members for it.
const value_set* cell_search::members() const { return finder_ && !sought_bits_ ? finder_->members() : nullptr; }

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

void search_mark_first(const slot& array, word cell_items, slot& mask, std::uint32_t* kind_of) {
    const word count = array->item_count() / cell_items;
    // Two values give at most two marks: cell 0 and the first bit that differs from it. For 0 0 1
    // 0 these are cells 0 and 2. There must be at least one cell, because bit 0 is read unasked.
    if (array->element() == boolean && cell_items == 1 && kind_of == nullptr) {
        const word other = pock_find_bit(array->data(), 0, count, !bit_at(array->data(), 0));
        set_bit_at(mask->data(), 0, true);
        if (other != count) set_bit_at(mask->data(), other, true);
        return;
    }
    const scal_mode mode = scal_mode_in_force();
    const element_type type = items_common_type(array, array, mode);
    temp_entry cells{pock_share(array.value)}, places;
    items_bring_to(cells, type);
    const auto purpose = kind_of ? finder_maker::purpose::number_kinds : finder_maker::purpose::mark_first;
    // The same cells are both table and sought, so that each cell is compared with those before
    // it.
    finder_maker(lists_of(count, count, cell_items, type), cells, cells, places, purpose)
        .make(type, cell_items, mode)
        ->mark_first(mask->data(), kind_of);
}

} // namespace zalvor
