/*
 * Finds the major cells of a simple array, or the rows of a nested matrix, in another one by
 * hashing their bytes. look_up_cells and look_up_rows check the arguments, allocate the table and
 * the result, and hand look_up a view of both sides, byte_images or record_rows, that can hash and
 * compare. These views hold pointers into the arrays, so they are built after those allocations.
 * Arguments of types that can't be compared by bytes end the search without a result and without
 * an error.
 */
#include "arrays/lookup/ix.h"

#include "codes/err.h"
#include "memory/values/pockutil.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

using enum element_type;

enum class wanted { positions, table };

void require_left_argument() {
    if (reg.left.empty()) err_signal(err::syntax);
}

bool same_bytes(byte_run a, byte_run b) { return std::ranges::equal(a, b); }

// The table in the slot and, for positions, the result are there. `cells` knows the hash of a cell of either side, and
// whether one of the left side is equal to it.
template <class Cells> void look_up(const Cells& cells, word left_count, slot& slots, wanted what) {
    // A free slot holds the number of left cells, so a failed search needs no test below: with 5
    // cells and origin 1 it answers 5 + 1 = 6.
    lookup_table table(slots.get(), std::int32_t(left_count));
    const auto probe_each = [&](const auto& side, word count, auto found) {
        table.probe_each(
            count, [&](word i) { return cells.hash(side, i); },
            [&](word stored, word i) { return cells.same(stored, side, i); }, found);
    };
    if (what == wanted::positions || reg.left.value == reg.right.value)
        probe_each(cells.left, left_count, [&](word i, std::int32_t& slot) { table.enter(i, slot); });
    if (what == wanted::table) return reg.result.take(slots);
    probe_each(cells.right, reg.result->item_count(),
               [to = reg.result->data<std::int32_t>(), origin = quad_io()](word i, std::int32_t slot) {
                   to[i] = slot + origin;
               });
}

// Major cells of simple arrays.

class byte_images {
    // Declared before left and right, because members are initialised in this order and image()
    // may fill these rooms for them.
    std::vector<std::uint8_t> rooms_[2];
    const word bytes_;
    const bool crc_;

    byte_run cell(byte_run side, word i) const { return side.subspan(i * bytes_, bytes_); }
    static byte_run image(const pocket* array, std::vector<std::uint8_t>& room) {
        // Bits are used packed; look_up_cells lets them through only when each cell fills whole
        // bytes.
        if (array->element() == boolean) return {array->data(), array->item_count() / 8};
        return lookup_bytes(array, array->element(), room);
    }

  public:
    const byte_run left = image(reg.left.get(), rooms_[0]), right = image(reg.right.get(), rooms_[1]);

    byte_images(word cell_bytes, hash_variant variant) : bytes_(cell_bytes), crc_(hash_uses_crc(variant)) {}
    std::uint32_t hash(byte_run side, word i) const {
        return (crc_ ? hash_bytes_crc : hash_bytes_mul)(hash_seed, cell(side, i));
    }
    bool same(word stored, byte_run side, word i) const { return same_bytes(cell(left, stored), cell(side, i)); }
};

bool compares_by_bytes(element_type type) {
    // Comparing bytes is exact, so these two types qualify only while ⎕CT is 0.
    if (type == float64 || type == cmpx) return quad_ct() == 0;
    return type != nested && info_of(type).bytes <= sizeof(std::int32_t);
}

action look_up_cells(hash_variant variant, wanted what) {
    require_left_argument();
    const element_type type = reg.left->element();
    if (type != reg.right->element() || type == nested) return action::act_none;
    const unsigned rank = reg.left->rank();
    if (rank == 0 || rank > reg.right->rank() + 1) err_signal(err::rank);
    // Counts the right side's axes in front of its cells, which shape the result: a 5 by 3 matrix
    // against 2 by 4 by 3 gives a frame of 2 and a result of 2 by 4, and against a vector of 3 a
    // frame of 0.
    const unsigned frame = reg.right->rank() + 1 - rank;
    if (!std::equal(reg.left->shape() + 1, reg.left->shape() + rank, reg.right->shape() + frame))
        err_signal(err::length);
    const word count = reg.left->shape()[0];
    if (count == 0 || pock_shape_count(frame, reg.right->shape()) == 0 || !compares_by_bytes(type))
        return action::act_none;
    // 15 items of int16 in 5 cells make 3 items or 48 bits a cell, thus 6 bytes. Cells of 12 bits
    // can't be cut at whole bytes and are turned away.
    const word cell_bits = reg.left->item_count() / count << info_of(type).log2_bits;
    if (cell_bits % 8 != 0) return action::act_none;

    temp_entry slots{pock_new(int32, 1, lookup_table::size_for(count, itix_tuning_switches & ix_small_cell_tables))};
    if (what == wanted::positions) pock_new_shaped(reg.result, int32, frame, reg.right->shape());
    look_up(byte_images(cell_bits / 8, variant), count, slots, what);
    return action::act_none;
}

// Rows of nested matrices.

struct ix_column_desc {
    // ix_rows_column_info answers these descriptors byte for byte as rows of a matrix, so their
    // layout is part of its result.
    element_type type;
    std::uint8_t bytes, rank;
    bool uniform;
};

bool is_field(held item) {
    if (!item->is_plain() || item->rank() > 1) return false;
    const element_type type = item->element();
    return type == float64 || (type != boolean && type != wchar32 && info_of(type).bytes <= sizeof(std::int32_t));
}

// False when an item doesn't suit its column.
bool describe_columns(std::span<ix_column_desc> columns, const pocket* matrix, bool first) {
    const held* item = matrix->data<held>();
    for (word row = 0; row < matrix->shape()[0]; ++row, first = false)
        for (ix_column_desc& column : columns) {
            const held field = *item++;
            if (!is_field(field)) return false;
            // The first row of the left matrix sets the column; all rows after it, those of the
            // right matrix included, can only widen the type.
            if (first) column = {field->element(), 0, std::uint8_t(field->rank()), true};
            if (field->rank() != column.rank || field->is_character() != is_character(column.type)) return false;
            // Compared before the type is widened, or a wider item would go unnoticed: int8
            // followed by int16 clears `uniform` and leaves int16 with 2 bytes.
            column.uniform &= field->element() == column.type;
            column.type = std::max(column.type, field->element());
            column.bytes = info_of(column.type).bytes;
        }
    return true;
}

bool ix_rows_analyse(std::span<ix_column_desc> columns, const pocket* left, const pocket* right) {
    if (!left->is_nested() || !right->is_nested()) return false;
    if (!describe_columns(columns, left, true) || !describe_columns(columns, right, false)) return false;
    return std::ranges::all_of(columns, [](ix_column_desc column) { return compares_by_bytes(column.type); });
}

class record_rows {
    const std::span<const ix_column_desc> columns_;
    const bool crc_, uniform_;
    // Comparing needs the bytes of two fields at once, so each has its own room; hashing makes do
    // with the first.
    mutable std::vector<std::uint8_t> rooms_[2];

    byte_run field(const held* side, word row, word column, unsigned room) const {
        // Both sides are brought into the column's type, so 5 as int8 and 5 as int32 give the same
        // bytes.
        return lookup_bytes(side[row * columns_.size() + column].get(), columns_[column].type, rooms_[room]);
    }

  public:
    const held *const left = reg.left->items(), *const right = reg.right->items();

    record_rows(std::span<const ix_column_desc> columns, hash_variant variant)
        : columns_(columns), crc_(hash_uses_crc(variant)),
          uniform_(std::ranges::all_of(columns, &ix_column_desc::uniform)) {}

    std::uint32_t hash(const held* side, word row) const {
        std::uint32_t h = hash_seed;
        for (word column = 0; column < columns_.size(); ++column) {
            const byte_run bytes = field(side, row, column, 0);
            // How a field is divided shows in the hash table that 9181⌶ answers, so it stays as it is.
            const word together = uniform_ ? bytes.size() : columns_[column].bytes;
            // An empty field takes no step, so a `together` of 0 can't loop forever. Three int16
            // items take one step of 6 bytes when all columns are uniform, and otherwise three
            // steps of 2.
            for (word at = 0; at < bytes.size(); at += together)
                h = (crc_ ? hash_bytes_crc : hash_bytes_mul)(h, bytes.subspan(at, together));
        }
        return h;
    }
    bool same(word stored, const held* side, word row) const {
        for (word column = 0; column < columns_.size(); ++column)
            if (!same_bytes(field(left, stored, column, 0), field(side, row, column, 1))) return false;
        return true;
    }
};

action look_up_rows(hash_variant variant, wanted what) {
    require_left_argument();
    const auto has_records = [](const slot& s) { return s->is_nested() && s->rank() == 2 && s->shape()[0] != 0; };
    if (!has_records(reg.left) || !has_records(reg.right)) return action::act_none;
    const word count = reg.left->shape()[0];
    if (reg.left->shape()[1] != reg.right->shape()[1]) err_signal(err::length);

    temp_entry slots{pock_new(int32, 1, lookup_table::size_for(count, itix_tuning_switches & ix_small_row_tables))};
    // Made before it is known whether the columns suit, and released again if they don't.
    if (what == wanted::positions) reg.result.set(pock_new(int32, 1, reg.right->shape()[0]));
    std::vector<ix_column_desc> columns(
        reg.left->shape()[1]); // only now: items may get narrower types at an allocation
    if (!columns.empty() && ix_rows_analyse(columns, reg.left.get(), reg.right.get()))
        look_up(record_rows(columns, variant), count, slots, what);
    else
        reg.result.release();
    return action::act_none;
}

} // namespace

action ix_cells_index_of(hash_variant variant) { return look_up_cells(variant, wanted::positions); }
action ix_cells_hash_table(hash_variant variant) { return look_up_cells(variant, wanted::table); }
action ix_rows_index_of(hash_variant variant) { return look_up_rows(variant, wanted::positions); }
action ix_rows_hash_table(hash_variant variant) { return look_up_rows(variant, wanted::table); }

action ix_rows_column_info() {
    // Without a left argument the right one is described together with itself.
    if (reg.left.empty()) reg.left.share(reg.right.value);
    if (reg.left->rank() != 2 || reg.right->rank() != 2) err_signal(err::rank);
    const word count = reg.left->shape()[1];
    if (count != reg.right->shape()[1] || reg.left->item_count() == 0 || reg.right->item_count() == 0)
        err_signal(err::length);
    reg.result.set(pock_new_matrix(int8, count, sizeof(ix_column_desc)));
    const std::span columns(reg.result->data<ix_column_desc>(), count);
    std::ranges::fill(columns, ix_column_desc{});
    // The answer isn't used: when an item doesn't suit, the descriptors stay as far as they were
    // filled in, and columns not reached remain zeros.
    ix_rows_analyse(columns, reg.left.get(), reg.right.get());
    return action::act_none;
}

} // namespace zalvor
