// What the explorer's nodes for types stand for: libraries that are loaded, and members of other programs' objects. A
// node knows only its kind and its path, so what has gone by the next look is simply not there.
#pragma once

#include "com/types/tlib_model.h"

#include <optional>
#include <string_view>

namespace zalvor {

// The explorer's tree tells by these numbers whose a node is: 256 to 511 are ours. The gaps mean nothing.
namespace type_node {
enum : int {
    object = 256, // an OLEClient in the workspace, with these three below it
    method_of_object = 273,
    methods_of_object = 293,
    properties_of_object,
    root = 257,
    registered = 307,
    registered_library,
    loaded = 310,
    library,
    enums = 313, // the groups below a library
    classes,
    interfaces,
    event_sets,
    one_enum = 317,
    one_class,
    class_interfaces,
    class_events,
    one_interface,
    one_event_set,
    events = 323,
    methods,
    one_event,
    one_method,
    properties,
    one_property,
    last = 511
};
}

struct type_place {
    tlib_library_ref library; // null: it is an object's
    const tlib_coclass* coclass = nullptr;
    const tlib_enum* constants = nullptr;
    std::shared_ptr<const tlib_interface> members; // of an interface or a set of events
    std::u16string member;                         // one of them
};
// For a path in the explorer's tree, such as "TypeLibs/Loaded Libraries/Acme counters/Enums/Colour" or "#.a.c/Add".
type_place tlib_place_of(std::u16string_view path);

// "Acme counters. (Version:1.0,Locale:0)", and the library that is registered under it. Null: it has gone.
std::u32string tlib_registered_text(const tlib_library& library);
tlib_library_ref tlib_registered_by_text(std::u16string_view path);

} // namespace zalvor
