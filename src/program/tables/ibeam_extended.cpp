#include "program/tables/ibeam_extended.h"

#include "arrays/lookup/itix.h"
#include "arrays/lookup/ix.h"
#include "arrays/search/sets.h"
#include "codes/err.h"
#include "codes/handlers.h"
#include "core/idioms/ideval.h"
#include "operators/fast/rank_search.h"
#include "operators/key/key_groups.h"
#include "operators/reduce/fold.h"
#include "system/ibeam/same_ibeam.h"

#include <algorithm>

namespace zalvor {

namespace {

template <auto run, auto... arguments> action with() { return run(arguments...); }
template <std::uint8_t& switches> action switch_byte() { return ibx_switch_byte(switches); }

using enum hash_variant;

struct service {
    std::int32_t number;
    handler run;
};
constexpr service services[] = {
    {9170, with<ix_cells_index_of, usual>},
    {9171, with<ix_cells_hash_table, usual>},
    {9174, with<ix_cells_index_of, portable>},
    {9175, with<ix_cells_hash_table, portable>},
    {9180, with<ix_rows_index_of, usual>},
    {9181, with<ix_rows_hash_table, usual>},
    {9182, with<ix_rows_index_of, crc>},
    {9183, with<ix_rows_hash_table, crc>},
    {9184, with<ix_rows_index_of, portable>},
    {9185, with<ix_rows_hash_table, portable>},
    {9186, ix_rows_column_info},
    {9191, ibx_reduce_shortcut_switch},
    {9200, with<itix_index_of, itix_operation::index_of, usual>},
    {9201, with<itix_index_of, itix_operation::index_of, crc>},
    {9202, with<itix_index_of, itix_operation::index_of, portable>},
    {9210, with<itix_index_of, itix_operation::hash_table, usual>},
    {9211, with<itix_index_of, itix_operation::hash_table, crc>},
    {9212, with<itix_index_of, itix_operation::hash_table, portable>},
    {9220, with<itix_index_of, itix_operation::row_hashes, usual>},
    {9221, with<itix_index_of, itix_operation::row_hashes, crc>},
    {9222, with<itix_index_of, itix_operation::row_hashes, portable>},
    {9230, with<itix_index_of, itix_operation::plan, usual>},
    {9231, with<itix_index_of, itix_operation::plan, crc>},
    {9232, with<itix_index_of, itix_operation::plan, portable>},
    {9606, switch_byte<key_tuning_switches>},
    {9607, switch_byte<rank_tuning_switches>},
    {9608, switch_byte<idiom_tuning_switches>},
    {9609, switch_byte<itix_tuning_switches>},
    {9630, same_unique},
    {9632, same_unique_model},
};
static_assert(std::ranges::is_sorted(services, {}, &service::number));

// Numbers whose services aren't there yet.
struct number_range {
    std::int32_t first, last;
};
constexpr number_range reserved[] = {
    {9001, 9043}, {9045, 9045}, {9048, 9049}, {9052, 9075}, {9078, 9079}, {9086, 9088}, {9090, 9090}, {9104, 9104},
    {9110, 9116}, {9120, 9125}, {9130, 9135}, {9302, 9314}, {9400, 9401}, {9501, 9503}, {9600, 9601}, {9603, 9604},
};

} // namespace

action ibx_dispatch(std::int32_t number) {
    const auto is_array = [](const slot& s) { return s.is_pocket() && s->is_array(); };
    if (!is_array(reg.right) || (reg.left && !is_array(reg.left))) err_signal(err::domain);
    const auto row = std::ranges::lower_bound(services, number, {}, &service::number);
    if (row != std::end(services) && row->number == number) return row->run();
    const auto has_number = [=](number_range r) { return number >= r.first && number <= r.last; };
    err_signal(std::ranges::any_of(reserved, has_number) ? err::nonce : err::domain);
}

} // namespace zalvor
