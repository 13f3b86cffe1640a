// System variables: quick getters for native code, and the one road by which they change.
#pragma once

#include "codes/sysname.h"
#include "memory/values/acc.h"
#include "spaces/records/variable_slots.h"

#include <string>

namespace zalvor {

held sysfn_sysvar_value(unsigned code);  // what APL code reads; one reference for the caller
void sysfn_sysvar_assign(unsigned code); // value in reg.right; empty: the default

// The workspace's name as a file name: ⎕WSID leaves out an extension that the user didn't give.
constexpr std::u32string_view clear_workspace_name = U"CLEAR WS";
std::u32string sysfn_wsid_text();
void sysfn_set_wsid_text(std::u32string_view name);

// Values that come from outside in the form in which they are kept are assigned like any other, and checked so.
void sysfn_assign_kept(unsigned code, held kept);
void sysfn_adopt_variables(const slot& block); // all that a space keeps, for the current one

std::int32_t sysfn_default_integer(unsigned code); // of ⎕IO, ⎕ML and their kin, as the settings have it

// Values in force, for native code.
std::int32_t quad_io();
std::int32_t quad_pp();
std::int32_t quad_pw();
std::int32_t quad_ml();
std::int32_t quad_rtl(); // seconds that an answer may take; 0: any time
bool quad_div();
double quad_ct();
constexpr double largest_tolerance = 0x1p-32; // ⎕CT and ⎕DCT can have
decimal_value quad_dct();
std::int32_t quad_fr(); // binary_floats or decimal_floats
inline bool decimal_arithmetic() { return quad_fr() == decimal_floats; }

} // namespace zalvor
