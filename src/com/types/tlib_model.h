// What is known of other programs' objects: their interfaces, events and enumerations, as `types` of a living object or
// the file of a library tells them. All of it lies outside the workspace, and does not change once it has been read.
//
// Cells and functions of the workspace hold only a member's number, and objects the ids of their library and interface;
// after a load these are looked up again.
#pragma once

#include <cstdint>
#include <deque>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace zalvor {

struct tlib_enum;
struct tlib_interface;

struct tlib_type {                             // of a result, a parameter or a property
    std::uint16_t code = 0;                    // see com/component.h
    std::u16string name = {};                  // of the enumeration or interface, where the type has one
    const tlib_enum* constants = nullptr;      // what VT_USERDEFINED means; null: not known
    const tlib_interface* of_object = nullptr; // the interface that a VT_DISPATCH has; null: any
};

struct tlib_parameter {
    std::u16string name = {}; // may be empty
    tlib_type type = {};
    bool optional = false;
};

struct tlib_member {
    std::u16string name = {}, help = {};
    std::int32_t id = 0; // by which it is called; 0: the default member
    std::uint32_t help_context = 0;
    std::vector<tlib_parameter> parameters = {};
    std::optional<tlib_type> result = {};
    int place = -1; // in the function table of an interface that has no `invoke`
};

// A property is one row of `properties`, or a row each of `gets`, `puts` and `object_puts`, which may have parameters.
struct tlib_interface { // of an object, or of its events, which are the methods
    std::u16string name;
    std::string id; // "{...}"
    std::vector<tlib_member> methods, properties, gets, puts, object_puts;
};

struct tlib_constant {
    std::u16string name, help;
    double value = 0;
};
struct tlib_enum {
    std::u16string name;
    std::vector<tlib_constant> constants;
};

struct tlib_coclass {
    std::u16string name, help; // "acme.Counter"
    std::string id;
    std::vector<const tlib_interface*> interfaces, events; // the first ones are the usual ones
};

struct tlib_program {                 // who serves the library's classes
    std::string library;              // a component
    std::vector<std::string> command; // or a program
};

struct tlib_library {
    std::u16string name, help_file;
    std::string id, path; // of its file; empty: a living object has told it
    tlib_program program;
    int major = 1, minor = 0, locale = 0;
    std::deque<tlib_interface> interfaces, events; // others point to these
    std::deque<tlib_enum> enums;
    std::vector<tlib_coclass> classes;
};
using tlib_library_ref = std::shared_ptr<const tlib_library>; // whoever points into a library holds it

} // namespace zalvor
