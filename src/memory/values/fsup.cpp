/*
 * Makes indirect cells and replaces a cell in a slot by its value, using the functions that
 * cell_table gives for its subtype.
 */
#include "memory/values/fsup.h"

#include "codes/err.h"
#include "memory/heap/memory1.h"

#include <algorithm>

namespace zalvor {

pocket* exec_new_cell(std::int64_t words, unsigned subtype) { return ws_new_record(words, exec_cell_type(subtype)); }

void exec_resolve_cell(slot& s) {
    if (!exec_is_cell(s.value)) return;
    const auto value = exec_kind_of(s.value).value;
    if (!value) err_signal(err::nonce);
    s.set(value(s));
}

void exec_resolve_cell_to_change(slot& s) {
    const auto to_change = exec_is_cell(s.value) ? exec_kind_of(s.value).to_change : nullptr;
    // A kind without to_change gives its ordinary value instead.
    to_change ? s.set(to_change(s)) : exec_resolve_cell(s);
}

held exec_cell_value_or_fail(slot& cell) {
    const held value = cell.value.as<short_cell>()->value;
    if (value.empty()) err_signal(err::value);
    // The cell keeps its own reference, so the caller gets another.
    return pock_share(value);
}

} // namespace zalvor
