// What each subtype of indirect cell does when it is read or assigned. Such a cell stands for a value that is kept
// elsewhere, like a property of a Form. Subtypes without a row answer NONCE ERROR. 11, 15 and 25 come only from files,
// and 31 from ibeam_make_cell.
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

// The error number is a template argument because the table holds plain functions, which have no
// place for data of their own. err_signal doesn't return, so no value is needed after it.
template <std::uint32_t error> held no_value(slot&) { err_signal(error); }
template <std::uint32_t error> action no_store() { err_signal(error); }
held without_keys(slot&) { err_signal(err::domain, why::property_needs_indexers); }
// The cell's value holds the number of an error that arose earlier; reading the cell raises that
// error now.
held stored_error(slot& cell) { err_signal(std::uint32_t(cell.value.as<short_cell>()->own)); }

// For cells that carry their value themselves. There is no store here: rows that must refuse
// assignment with a particular error name no_store as well.
constexpr cell_kind held_value{.value = exec_cell_value_or_fail};
// Reading and assigning both give DOMAIN ERROR, where a subtype without a row would give NONCE
// ERROR.
constexpr cell_kind unusable{.value = no_value<err::domain>, .store = no_store<err::domain>};

// The order of the rows is free, since each names its index; if two named the same one, the later
// would win. Rows without member names fill value, fetch and store in that order, as net_member
// does. Members left out keep the defaults of cell_kind.
constexpr struct {
    unsigned subtype;
    cell_kind kind;
} rows[] = {
    {indirect::external_variable, {.value = comp_ref_expand, .store = comp_ref_write}},
    {indirect::index_of_name, held_value},
    {indirect::shared_variable,
     {.value = sv_reference_shared, .store = sv_assign_shared, .to_change = sv_value_to_change}},
    {indirect::com_property, {.value = ole_property_value, .store = ole_property_set_cell}},
    {indirect::gui_property, {.value = gui_member_get_property, .store = gui_member_set_property}},
    {indirect::gui_event, {.value = gui_member_get_event, .store = gui_member_set_event}},
    {indirect::com_constant, {.value = exec_cell_value_or_fail, .store = no_store<err::syntax>}},
    {indirect::com_enum, {.value = exec_cell_value_or_fail, .store = no_store<err::syntax>}},
    {indirect::net_member, {net_property_value, net_fetch_property, net_assign_member}},
    {indirect::external_item, {idx_external_item, idx_fetch_external_item, idx_assign_external_item}},
    {11, unusable},
    {indirect::property, {.fetch = oo_property_get_value, .store = oo_property_assign}},
    {indirect::event, {.value = oo_event_value}},
    {indirect::element, {oo_staged_value, oo_property_get_start, oo_property_element_set_start}},
    {15, unusable},
    {indirect::no_namespace, {.value = prim_prototype_value}},
    {indirect::field, {.value = oo_field_value}},
    {indirect::com_keyed, {.value = without_keys}},
    {indirect::net_keyed, {.value = without_keys}},
    {indirect::stored_error, {.value = stored_error, .store = no_store<err::domain>}},
    {indirect::diagnostic, {.value = dmx_cell_value, .store = no_store<err::domain>}},
    {indirect::isolate_variable, {.value = exec_cell_value_or_fail, .store = iso_assign}},
    {indirect::future, {.value = fut_ready_value, .fetch = thr_resolve_future, .is_future = true}},
    {25, unusable},
    {indirect::hashed_array, held_value},
    {31, held_value},
};

} // namespace

// Lets code that works with prototypes reach the one for instances through a pointer, without
// calling the object code by name.
held (*const prim_instance_prototype)(held) = oo_instance_prototype;

// Filled during compilation, so it is complete before any constructor of a static object can read
// a cell. Row 25, for example, lands in table[25], while an index without a row keeps a default
// cell_kind. A subtype of cell_subtypes or more would be outside the array and stop the build. The
// table isn't const: its entries can still be changed at run time.
constinit std::array<cell_kind, cell_subtypes> cell_table = [] {
    std::array<cell_kind, cell_subtypes> table{};
    for (const auto& row : rows) table[row.subtype] = row.kind;
    return table;
}();

} // namespace zalvor
