// Every ⎕ name: its kind and code.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>

namespace zalvor {

enum class sysname_kind : std::uint8_t { function, variable, niladic, op };
struct sysname_row {
    const char16_t* name;
    std::uint16_t code; // the low byte tells it from others of its kind; of a variable this is its sysvar::code
    sysname_kind kind;
    bool may_be_compiled = false; // functions compiled by 400⌶ may call it
}; // name without the ⎕

std::span<const sysname_row> sysfn_all_names();
const sysname_row* sysfn_find_name(std::u16string_view name, bool fold_case = false);
std::u16string sysfn_name_by_code(std::uint8_t code, sysname_kind kind); // with the ⎕; empty when there is none

constexpr int binary_floats = 645, decimal_floats = 1287; // the values of ⎕FR, and these types in ⎕DR

// Codes of the system variables.
namespace sysvar {
enum code : unsigned {
    ct = 0,
    div,
    io,
    lx,
    pp,
    pw,
    rl,
    rtl,
    trap,
    sm,
    wsid,
    quad = 11,
    quote_quad = 12,
    se = 13,
    ml = 15,
    path = 16,
    wx = 17,
    using_ = 18,
    avu = 19,
    tname = 20,
    fr = 21,
    dct = 22,
    dmx = 23,
    // No ⎕ name leads to these two: they have places among the variables that a workspace keeps.
    workspace_dct = 24,
    workspace_fr = 25,
    count,
};
enum class scope { session = 0, workspace = 1, space = 2 };
} // namespace sysvar

int tok_sysvar_index(std::u16string_view name); // without the ⎕; -1: none

} // namespace zalvor
