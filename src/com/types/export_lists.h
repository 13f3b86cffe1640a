// Which functions and variables of an OLEServer other programs see, how they were declared, and its events; likewise
// what was declared of an OLEClient's members. The object keeps the arrays by which a program has declared all this, so
// that they are saved and copied with it. `names` is the library of the interfaces and enumerations that declarations
// may mention.
#pragma once

#include "com/component.h"
#include "com/types/tlib_lookup.h"
#include "gui/events/methods.h"

namespace zalvor {

bool ole_is_server(object_number object); // of a class that declares what others see of it

enum class export_kind : std::int32_t { function, event, variable };

struct declared_export {
    export_kind kind;
    tlib_member member;
    std::uint32_t how = ZALVOR_CALL; // ZALVOR_GET or ZALVOR_PUT: the function is an accessor...
    std::u16string property = {};    // ...of this property
    bool has_id = false;             // its number was given
};
inline word export_revision = 1; // changes with every declaration, of any server
std::vector<declared_export> export_declarations(object_number object, const tlib_library& names = {});
const declared_export* export_find(const std::vector<declared_export>& all, export_kind kind, std::u16string_view name);
const declared_export* export_find_accessor(const std::vector<declared_export>& all, std::u16string_view property,
                                            std::uint32_t how);

bool export_includes(object_number server, export_kind kind, std::u16string_view name);
held export_list_value(object_number server, export_kind kind); // ExportedFns: names, 1 for all or 0 for none

void export_set_names(object_number server, export_kind kind, const std::vector<std::u16string>& names);
void export_add_name(object_number server, export_kind kind, const std::u16string& name);
void export_declare(object_number server, const declared_export& one, slot& types); // types: as SetFnInfo takes them
bool export_remove_entry(object_number server, std::u16string_view name, export_kind kind); // false: there was none

// SetFnInfo, SetVarInfo, SetEventInfo, SetMethodInfo, SetPropertyInfo, and the Delete...Info methods; false: it is
// another.
bool ocx_set_member_info(method_call& call, const tlib_library& names = {});

} // namespace zalvor
