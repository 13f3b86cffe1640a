// What each subtype of indirect cell stands for. Subtypes without a row answer NONCE ERROR.
#include "arrays/prototypes.h"
#include "classes/oo_ctors.h"
#include "classes/oo_event.h"
#include "classes/oo_lookup.h"
#include "classes/oo_props.h"
#include "codes/messages/object_messages.h"
#include "com/client/ole_members.h"
#include "core/cells/futures.h"
#include "core/cells/isolates.h"
#include "core/doors/external_index.h"
#include "core/errors/dmx.h"
#include "dotnet/calls/net_members.h"
#include "files/component/quadxt.h"
#include "gui/making/object_members.h"
#include "memory/values/fsup.h"
#include "remote/shared/sharedvar.h"
#include "spaces/doors/member_doors.h"

namespace zalvor {

namespace {

template <std::uint32_t error> held no_value(slot&) { err_signal(error); }
template <std::uint32_t error> action no_store() { err_signal(error); }
held without_keys(slot&) { err_signal(err::domain, why::property_needs_indexers); }
held stored_error(slot& cell) { err_signal(std::uint32_t(cell.value.as<short_cell>()->own)); }

constexpr cell_kind held_value{.value = exec_cell_value_or_fail};
constexpr cell_kind unusable{.value = no_value<err::domain>, .store = no_store<err::domain>};

constexpr struct {
    unsigned subtype;
    cell_kind kind;
} rows[] = {
    {external_variable_subtype, {.value = comp_ref_expand, .store = comp_ref_write}},
    {1, held_value},
    {shared_variable_subtype,
     {.value = sv_reference_shared, .store = sv_assign_shared, .to_change = sv_value_to_change}},
    {com_property_subtype, {.value = ole_property_value, .store = ole_property_set_cell}},
    {gui_property_subtype, {.value = gui_member_get_property, .store = gui_member_set_property}},
    {gui_event_subtype, {.value = gui_member_get_event, .store = gui_member_set_event}},
    {com_constant_subtype, {.value = exec_cell_value_or_fail, .store = no_store<err::syntax>}},
    {com_enum_subtype, {.value = exec_cell_value_or_fail, .store = no_store<err::syntax>}},
    {net_member_subtype, {net_property_value, net_fetch_property, net_assign_member}},
    {external_item_subtype, {idx_external_item, idx_fetch_external_item, idx_assign_external_item}},
    {11, unusable},
    {property_cell::cell_subtype, {.fetch = oo_property_get_value, .store = oo_property_assign}},
    {event_cell::cell_subtype, {.value = oo_event_value}},
    {element_cell::cell_subtype, {oo_staged_value, oo_property_get_start, oo_property_element_set_start}},
    {15, unusable},
    {no_namespace_cell, {.value = prim_prototype_value}},
    {field_cell::cell_subtype, {.value = oo_field_value}},
    {com_keyed_subtype, {.value = without_keys}},
    {net_keyed_subtype, {.value = without_keys}},
    {21, {.value = stored_error, .store = no_store<err::domain>}},
    {dmx_cell_subtype, {.value = dmx_cell_value, .store = no_store<err::domain>}},
    {iso_variable_subtype, {.value = exec_cell_value_or_fail, .store = iso_assign}},
    {future_subtype, {.value = fut_ready_value, .fetch = thr_resolve_future, .is_future = true}},
    {25, unusable},
    {28, held_value},
    {31, held_value},
};

} // namespace

held (*const prim_instance_prototype)(held) = oo_instance_prototype;

constinit std::array<cell_kind, cell_subtypes> cell_table = [] {
    std::array<cell_kind, cell_subtypes> table{};
    for (const auto& row : rows) table[row.subtype] = row.kind;
    return table;
}();

} // namespace zalvor
