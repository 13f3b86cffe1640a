/*
 * Looks up records held as columns: a row of one table matches a row of the other when all columns
 * agree. check_tables goes first, as the rest reads shapes without asking. table_pair brings each
 * pair of columns into one type and offers hashes and comparisons by row; look_up enters the left
 * rows into a hash table and then probes it with the right ones. It makes its pockets before the
 * table_pair, which keeps pointers into the arrays.
 */
#include "arrays/lookup/itix.h"

#include "codes/err.h"
#include "memory/values/pockutil.h"
#include "spaces/sysvars/quadvar.h"

#include <cstring>

namespace zalvor {

namespace {

using enum element_type;

enum side : unsigned { left, right };

word items_per_row(const pocket* column) { return column->rank() == 2 ? column->shape()[1] : 1; }
word records_of(const slot& table) { return table->items()[0]->shape()[0]; }
// Gives 0 for what is no array, so that the rank checks turn it down before its shape is read.
unsigned rank_of(held column) { return column->is_array() ? column->rank() : 0; }

void check_columns(const pocket* a, const pocket* b) {
    if (rank_of(a) == 0 || rank_of(a) > 2 || rank_of(a) != rank_of(b)) err_signal(err::rank);
    if (a->shape()[0] != records_of(reg.left) || b->shape()[0] != records_of(reg.right)) err_signal(err::length);
    if (!a->is_plain() || !b->is_plain() || a->is_character() != b->is_character()) err_signal(err::domain);
    for (const pocket* column : {a, b})
        if (info_of(column->element()).bytes > sizeof(double)) err_signal(err::domain);
    // A row of bits has to fill whole bytes unless it is a single bit: widths 1, 8 and 16 pass, 12
    // doesn't.
    for (const pocket* column : {a, b})
        if (column->element() == boolean && items_per_row(column) != 1 && items_per_row(column) % 8 != 0)
            err_signal(err::nonce);
}

void check_tables() {
    if (reg.left.empty()) err_signal(err::syntax);
    if (!reg.left->is_nested() || !reg.right->is_nested()) err_signal(err::domain);
    if (reg.right->rank() != 1 || reg.left->rank() != 1) err_signal(err::rank);
    const word columns = reg.left->item_count();
    if (columns == 0 || columns != reg.right->item_count()) err_signal(err::length);
    // check_columns reads the number of records from the first columns, so these must be known to
    // have a shape by then.
    if (rank_of(reg.left->items()[0]) == 0 || rank_of(reg.right->items()[0]) == 0) err_signal(err::rank);
    for (word k = 0; k < columns; ++k) check_columns(reg.left->items()[k].get(), reg.right->items()[k].get());
}

// A column of each side, both in one type.
class column_pair {
  public:
    element_type type;
    bool same_type; // as the arguments have them

    column_pair(const pocket* a, const pocket* b) {
        // Two bit matrices of one width are compared packed: 16 bits a row are 2 bytes. Other bits
        // are widened, to int8 at least.
        const bool bytes_of_bits = a->element() == boolean && b->element() == boolean &&
                                   items_per_row(a) == items_per_row(b) && items_per_row(a) % 8 == 0;
        same_type = bytes_of_bits || (a->element() == b->element() && a->element() != boolean);
        type = std::max({a->element(), b->element(), int8},
                        [](auto x, auto y) { return info_of(x).order < info_of(y).order; });
        for (const side s : {left, right}) {
            const pocket* const column = s == left ? a : b;
            data_[s] = bytes_of_bits ? column->data() : lookup_bytes(column, type, rooms_[s]).data();
            row_bytes_[s] = bytes_of_bits ? items_per_row(column) / 8 : items_per_row(column) * info_of(type).bytes;
        }
        // Hashing and comparing go by the narrower row. Text of 5 and of 8 one-byte characters a
        // row shares 5 bytes, and the 3 left over are up to itix_tail_is_blank.
        common_bytes_ = std::min(row_bytes_[left], row_bytes_[right]);
    }

    byte_run field(side s, word row) const { return {data_[s] + row * row_bytes_[s], common_bytes_}; }
    bool is_wider(side s) const { return row_bytes_[s] > common_bytes_; }

    bool itix_tail_is_blank(side s, word row) const {
        const std::uint8_t* const bytes = field(s, row).data();
        const std::uint8_t first_byte = is_character(type) ? ' ' : 0;
        // The first byte of each item has to be the blank or 0, and its other bytes 0: a blank of
        // two bytes is 32, then 0.
        for (word i = common_bytes_; i < row_bytes_[s]; ++i)
            if (bytes[i] != (i % info_of(type).bytes == 0 ? first_byte : 0)) return false;
        return true;
    }

  private:
    std::vector<std::uint8_t> rooms_[2];
    const std::uint8_t* data_[2];
    word row_bytes_[2], common_bytes_;
};

// Both arguments; nothing may allocate while this lives.
class table_pair {
  public:
    explicit table_pair(hash_variant variant) : crc_(hash_uses_crc(variant)) {
        // Reserving keeps the pairs in place while more are added, as their data_ may point into
        // their own rooms_.
        columns_.reserve(reg.left->item_count());
        for (word k = 0; k < reg.left->item_count(); ++k)
            columns_.emplace_back(reg.left->items()[k].get(), reg.right->items()[k].get());
        plain_ = std::ranges::all_of(columns_, &column_pair::same_type);
    }
    bool is_plain() const { return plain_; }
    bool is_wider(side s) const {
        return std::ranges::any_of(columns_, [=](const column_pair& c) { return c.is_wider(s); });
    }
    bool has_partner_width(side s, word row) const {
        return std::ranges::all_of(columns_, [=](const column_pair& c) { return c.itix_tail_is_blank(s, row); });
    }

    // Only the common bytes go in, so a row and its blank-filled partner of another width hash
    // alike.
    std::uint32_t hash(side s, word row) const {
        std::uint32_t h = hash_seed;
        for (const column_pair& column : columns_)
            h = crc_ ? hash_stream_crc(h, column.field(s, row)) : portable_hash(h, column, column.field(s, row));
        return h;
    }
    bool itix_rows_equal(word left_row, side s, word row) const {
        return std::ranges::all_of(columns_, [=](const column_pair& c) {
            return std::ranges::equal(c.field(left, left_row), c.field(s, row));
        });
    }

  private:
    std::vector<column_pair> columns_;
    const bool crc_;
    bool plain_;

    // Programs see these hashes by 9222⌶, so each of the three ways stays as it is.
    std::uint32_t portable_hash(std::uint32_t h, const column_pair& column, byte_run bytes) const {
        if (plain_) return h + hash_bytes_mul(h, bytes);
        if (column.same_type) return hash_bytes_mul(h, bytes);
        const word item = info_of(column.type).bytes;
        // Columns whose types differ are folded item by item: 16 common bytes of int32 make four
        // steps.
        for (word at = 0; at < bytes.size(); at += item) h = hash_bytes_mul(h, bytes.subspan(at, item));
        return h;
    }
};

void look_up(hash_variant variant, bool wants_table) {
    // Row numbers start at 0, so -1 can mark a free slot.
    constexpr std::int32_t empty = -1;
    const word count = records_of(reg.left), sought = records_of(reg.right);
    temp_entry slots{pock_new(int32, 1, lookup_table::size_for(count))};
    reg.result.set(pock_new(int32, 1, sought));
    const table_pair tables(variant);
    lookup_table table(slots.get(), empty);
    const auto probe_each = [&](side s, word rows, auto found) {
        table.probe_each(
            rows, [&](word row) { return tables.hash(s, row); },
            [&](word stored, word row) { return tables.itix_rows_equal(stored, s, row); },
            [&, wider = tables.is_wider(s)](word row, std::int32_t& slot) {
                // itix_rows_equal sees the common bytes only, so a wider row with something behind
                // them must be kept from matching. On the left such a row isn't entered, and on
                // the right it counts as not found.
                found(row, slot, !wider || tables.has_partner_width(s, row));
            });
    };
    probe_each(left, count, [&](word row, std::int32_t& slot, bool may_match) {
        if (may_match) table.enter(row, slot);
    });
    if (wants_table) return reg.result.take(slots);
    probe_each(
        right, sought,
        [=, to = reg.result->data<std::int32_t>(), origin = quad_io()](word row, std::int32_t slot, bool may_match) {
            // A row without a partner gets the number after the last: with 3 records and origin 1
            // that is 4.
            to[row] = origin + (may_match && slot != empty ? slot : std::int32_t(count));
        });
}

void hash_left_rows(hash_variant variant) {
    const word count = records_of(reg.left);
    reg.result.set(pock_new(int32, 1, count));
    const table_pair tables(variant);
    for (word row = 0; row < count; ++row) reg.result->data<std::uint32_t>()[row] = tables.hash(left, row);
}

void report_plan(hash_variant variant) {
    const table_pair tables(variant);
    // When the variant doesn't lead to CRC the report names portable, whichever was asked for.
    const hash_variant in_force = hash_uses_crc(variant) ? variant : hash_variant::portable;
    // The second and third items are always 1 and 0: programs find the others by their places.
    const std::int32_t report[] = {
        hash_has_crc(), 1, 0, std::int32_t(in_force), tables.is_plain(), tables.is_wider(left), tables.is_wider(right)};
    reg.result.set(pock_from_vector(int32, report, std::size(report)));
}

} // namespace

action itix_index_of(itix_operation operation, hash_variant variant) {
    check_tables();
    switch (operation) {
    case itix_operation::index_of: look_up(variant, false); break;
    case itix_operation::hash_table: look_up(variant, true); break;
    case itix_operation::row_hashes: hash_left_rows(variant); break;
    case itix_operation::plan: report_plan(variant); break;
    }
    return action::act_none;
}

} // namespace zalvor
