// A declaration made ready for calls: how its arguments reach the machine, and whether they can. It lies outside the
// workspace and is never saved; a loaded association compiles its declaration anew.
#pragma once

#include "native/na_decl.h"
#include "platform/programs/foreign.h"

namespace zalvor {

struct na_program : na_decl_state {
    std::optional<foreign_signature> signature; // none: the function can be declared, but not called
    std::uint32_t refusal = 0;                  // the error of such a call
    unsigned outputs = 0;                       // the result is one of them

    explicit na_program(na_decl_state declared) : na_decl_state(std::move(declared)) {}
};

constexpr unsigned na_most_slots = 127; // words of arguments

inline bool na_is_address(const na_spec& spec) {
    return spec.direction != na_direction::by_value || spec.type == na_type::callback;
}

void na_compile_decl(na_program& program);

} // namespace zalvor
