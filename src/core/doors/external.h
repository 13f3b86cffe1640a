// Functions that are implemented outside APL. They have no lines and no level of the state indicator: a call is one
// routine, chosen by the function's kind, and otherwise behaves like that of a defined function with the same header.
#pragma once

#include "codes/action.h"
#include "memory/cell_words.h"
#include "memory/heap/resources.h"
#include "memory/layouts.h"

#include <cstddef>
#include <string>

namespace zalvor {

// The numbers beside the members are their places among the words of the pocket.
struct ap_function : external_function { // a function of an auxiliary processor
    word index;                          // 5  by which the processor knows it
};

// Arguments and a result, and nothing else; each flag that needs another has it.
constexpr bool ap_is_function_header(std::uint32_t flags) {
    using namespace header;
    const auto lacks = [flags](flag one, flag needed) { return flags & one && !(flags & needed); };
    return !(flags & ~(right | left | left_optional | result | shy)) && !lacks(left, right) &&
           !lacks(left_optional, left) && !lacks(shy, result);
}

struct na_assoc : external_function { // a function of a shared library; its owner holds the binding
    held declaration;                 // 5
    held program;                     // 6  empty: see native/na_program.h
    word address, callbacks;          // 7, 8  both 0
};
static_assert(offsetof(na_assoc, callbacks) == native_word::callbacks * sizeof(word));

inline external_function* exec_external_function(held value) { // null: it is none
    return value.is(pocket_class::external) ? value.as<external_function>() : nullptr;
}

inline bool exec_is_external(held value, external_kind kind) {
    const external_function* const function = exec_external_function(value);
    return function && function->selector() == kind;
}
inline bool na_is_association(held value) { return exec_is_external(value, external_kind::native); }

// Calls the function in the function register. The routine of its kind is written like a handler, and leaves the value
// in the result register. If the value comes later, the routine returns a transfer; then it must end with
// si_leave_external_function when the value is there, if the function may be niladic: what the statement had read
// before such a call waits in a frame until then.
action si_call_external_function();
action si_leave_external_function();

// program/tables/external_table.cpp
action ap_call_external(); // the routine of its kind
bool ap_call_at_once();    // false: the function might run APL code or wait, and has not been called

} // namespace zalvor
