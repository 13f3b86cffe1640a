// Descriptions of types in JSON or JSON5, as objects answer them and as the files of libraries have them:
//
//     interfaces: [{ name: 'CounterDisp', id: '{…}', members: [
//       { name: 'Add', id: 1, result: 'VT_R8', parameters: [['by', 'VT_R8'], ['[note]', 'VT_BSTR']], help: 'Adds' },
//       { name: 'Total', id: 2, property: 'VT_R8' },
//       { name: 'Item', id: 0, how: 'get', result: 'VT_DISPATCH CounterDisp', parameters: [['at', 'VT_I4']] }] }],
//     events: [/* alike */], enums: [{ name: 'Size', constants: [['small', 1], ['large', 2]] }],
//     classes: [{ name: 'acme.Counter', id: '{…}' }]
//
// `how` is 'get', 'put' or 'put object' for the accessors of a property. `place` is for an interface that has no
// `invoke`: the member's number in its function table, counted from 0. A parameter in brackets may be left out. A class
// without interfaces of its own has the first of the library, and likewise its events. component_files.h tells what a
// file says beside that.
#pragma once

#include "com/types/tlib_model.h"

#include <string_view>

namespace zalvor {

std::shared_ptr<tlib_library> tlib_read_text(std::string_view json, std::u16string& fault); // null: this is wrong

// What a living object says of itself. Objects with the same description share the library. Members that are described
// wrongly are not in it, so that the object is asked for them by name.
struct told_types {
    tlib_library_ref library = {}; // null: it says nothing
    std::u16string faults = {};    // what is wrong, with the members; empty: nothing
};
told_types tlib_library_of_description(std::string_view json);

// VT_PTR to VT_ARRAY of VT_I4, VT_DISPATCH CounterDisp, or the name of an enumeration. Nothing: no such type.
std::optional<tlib_type> com_parse_type_string(std::u16string_view text, const tlib_library& names);

} // namespace zalvor
