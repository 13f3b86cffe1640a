// Functions that are implemented outside APL. They have no lines and no level of the state indicator: a call is one
// routine, chosen by the function's kind, and otherwise behaves like that of a defined function with the same header.
#pragma once

#include "codes/action.h"
#include "memory/layouts.h"

#include <string>

namespace zalvor {

enum class external_kind : unsigned { processor, native, com, gui_method, dotnet };

struct external_function : pocket { // each kind has words of its own behind these
    held name;                      // 3  entry under which it was made, or empty
    held owner;                     // 4  its processor or library

    static constexpr unsigned kind_position = 20, layout_position = 28, newest_layout = 1;
    static constexpr word type_word(external_kind kind, std::uint32_t header_flags) {
        return word(newest_layout) << layout_position | word(kind) << kind_position | word(header_flags) << 4 |
               word(pocket_class::external);
    }
    external_kind selector() const { return external_kind(type >> kind_position & 15); }
    std::uint32_t header_flags() const { return type >> 4 & 0xFFFF; }
    std::u16string own_name() const { return name ? name.as<symtab_entry>()->name : u""; }
};

struct na_assoc : external_function { // a function of a shared library; its owner is a na_library
    held declaration;                 // 5
    held program;                     // 6  empty: see native/na_program.h
    word address, callbacks;          // 7, 8  both 0
};

struct na_library : pocket { // an association's hold on what the process has for it
    held next;               // 3  empty
    held file;               // 4
    word key;                // 5

    static constexpr word type_word = 1 << 4 | word(pocket_class::native_call);
};

inline external_function* exec_external_function(held value) { // null: it is none
    return value.is_pocket() && value->kind() == pocket_class::external ? value.as<external_function>() : nullptr;
}

inline bool na_is_association(held value) {
    const external_function* const function = exec_external_function(value);
    return function && function->selector() == external_kind::native;
}

// Of the function in the function register. The routine of its kind is written like a handler; if it returns a transfer
// and the function may be niladic, it must end with si_leave_external_function when it has its answer.
action si_call_external_function();
action si_leave_external_function();

action ap_call_external(); // program/tables/external_table.cpp: the routine of its kind

} // namespace zalvor
