/*
 * Computes a function once for each whole number between an array's least and greatest, then looks
 * up the items' results. The argument leaves reg.right for a temporary, a counted run replaces it
 * for the callback, and what the callback leaves in reg.result becomes the table. An unsuitable
 * argument is refused before either register changes.
 */
#include "scalar/by_range.h"

#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "numeric/z.h"
#include "scalar/scalsource.h"

namespace zalvor {

using enum element_type;

namespace {

// The table starts at `first`, so with first 3 the item 5 reads entry 2.
template <class Unit> void look_up_units(const slot& items, std::int32_t first, const slot& table) {
    const Unit* const values = table->data<Unit>();
    Unit* const out = reg.result->data<Unit>();
    const auto look_up_stretch = [=](const std::int32_t* x, word start, word n) {
        for (word i = 0; i < n; ++i) out[start + i] = values[std::int64_t(x[i]) - first];
        return true;
    };
    scal_in_stretches<std::int32_t>(items, int32, 0, items->item_count(), look_up_stretch);
}
void look_up(const slot& items, std::int32_t first, const slot& table) {
    switch (table->element()) {
    case int8: return look_up_units<std::int8_t>(items, first, table);
    case int16: return look_up_units<std::int16_t>(items, first, table);
    case int32: return look_up_units<std::int32_t>(items, first, table);
    case float64: return look_up_units<double>(items, first, table);
    default: return look_up_units<complex_value>(items, first, table); // or decimals, which are as long
    }
}

} // namespace

std::int32_t scal_whole_extreme(const pocket* numbers, end_of_range end) {
    switch (numbers->element()) {
    case int8: return scal_extreme<std::int8_t>(numbers, end);
    case int16: return scal_extreme<std::int16_t>(numbers, end);
    default: return scal_extreme<std::int32_t>(numbers, end);
    }
}

bool scal_by_range(std::int32_t least, void (*apply)()) {
    const element_type type = reg.right->element();
    const word count = reg.right->item_count();
    if ((type != int8 && type != int16 && type != int32) || count < scal_few_items) return false;
    const std::int32_t first = scal_whole_extreme(reg.right.get(), lowest);
    const word values = word(std::int64_t(scal_whole_extreme(reg.right.get(), highest)) - first + 1);
    // Each table entry has to serve two items on average: 16 items that span 8 values pass, 9
    // values don't.
    if (first < least || values * 2 > count) return false;
    temp_entry items, table;
    items.take(reg.right);
    reg.right.set(pock_new(int32, 1, values));
    kernels::kern_table.count_up[kernel_row(int32)](reg.right->data(), first, values);
    apply();
    table.take(reg.result);
    // The look-up copies whole units, which packed bits don't have.
    if (table->element() == boolean) pock_coerce_slot(table, int8);
    pock_new_like(reg.result, table->element(), items);
    look_up(items, first, table);
    // Numbers in the gaps, such as 4 when only 3 and 5 occur, may have given the table a wider
    // type than the result needs.
    pock_squeeze(reg.result.get());
    return true;
}

} // namespace zalvor
