// What a function is, by the way it is written: that says how it is applied.
#pragma once

#include "core/bytecode/bc_program.h"

namespace zalvor {

// Single tokens.
bool bc_is_primitive(unsigned code); // a function such as ⍴, but neither ⍎, which runs APL code, nor a slash
inline bool bc_is_slash(unsigned code) { return code >= token::slash && code <= token::backslash_first; }
bool bc_has_own_op(unsigned function); // ⍎, ⎕NEW, ⎕NS or ⎕SIGNAL
bc_op bc_primitive_op(unsigned function, bool dyadic);

// Defined functions.
bool bc_is_call(const bc_form& f);        // of one as it stands, or derived by a defined operator
bool bc_composes_calls(const bc_form& f); // a composition with some in it: see core/calls/bc_compositions.cpp
inline bool bc_is_called(const bc_form& f) { return bc_is_call(f) || bc_composes_calls(f); }

// A primitive operator calls the defined function.
bool bc_repeats_call(const bc_form& f);  // f¨ f⌸ or f⍣n
bool bc_reduces_call(const bc_form& f);  // f/
bool bc_repeats_until(const bc_form& f); // f⍣g

bool bc_has_own_op(const bc_form& f);
bool bc_is_new(const bc_form& f); // ⎕NEW

// Primitives alone.
bool bc_may_be_pure(const bc_form& f);                // it may be applied on trial, or once more: see bc_apply_pure
bool bc_goes_in_parts(const bc_form& f, bool dyadic); // a fork or composition: the parts are applied one by one

// Single parts of a form.
bool bc_needs_frame(const bc_form& f); // {...} and ∇
// A named function, or an array that is an operand: its value is fetched before the form is applied.
inline bool bc_is_fetched(const bc_form& f) { return f.is == bc_form::kind::cell || f.is == bc_form::kind::array; }

} // namespace zalvor
