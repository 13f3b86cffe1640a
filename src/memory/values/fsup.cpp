#include "memory/values/fsup.h"

#include "codes/err.h"
#include "core/errors/dmx.h"
#include "memory/heap/memory1.h"

#include <algorithm>

namespace zalvor {

namespace {

// The subtypes that can occur; those that belong to objects of other kinds join with their owners.
namespace cell_kind {
enum : unsigned { held_value = 1, owner_item = 7, owner_table = 8, stored_error = 21, diagnostic = dmx_cell_subtype };
}

held known_value(const value_cell* cell) {
    if (cell->value.empty()) err_signal(err::value);
    return pock_share(cell->value);
}

held value_of(slot& s) {
    auto cell = s.value.as<value_cell>();
    switch (cell->subtype()) {
    case cell_kind::held_value: return known_value(cell);
    case cell_kind::stored_error: err_signal(std::uint32_t(cell->own));
    case cell_kind::diagnostic:
        if (cell->value.empty()) {
            const held value = dmx_property_value(cell->owner.as<dmx_record>(), dmx_property(cell->own));
            s.value.as<value_cell>()->value = value;
        }
        return known_value(s.value.as<value_cell>());
    default: err_signal(err::nonce);
    }
}

} // namespace

pocket* exec_new_cell(std::int64_t words, unsigned subtype) {
    pocket* cell = ws_alloc(words);
    cell->count = 1;
    cell->type = word(1) << 16 | word(subtype & 0xFFF) << 4 | word(pocket_class::cell);
    std::fill_n(cell->words() + 3, words - 3, 0);
    return cell;
}

void exec_resolve_cell(slot& s) {
    if (s.is_pocket() && s->kind() == pocket_class::cell) s.set(value_of(s));
}

} // namespace zalvor
