// Where the values of system variables live: in blocks of the session, of the workspace and of each space, which saved
// workspaces hold, and with the running thread.
#pragma once

#include "codes/sysname.h"
#include "memory/regs.h"

namespace zalvor {

struct variable_place {
    enum home : std::uint8_t { none, output, session, workspace, space, thread_name, thread_diagnostics };
    home where;
    std::uint8_t item; // of the block, from 0; memory/upkeep/constants.cpp says how many it has
};

// By code.
inline constexpr variable_place variable_places[sysvar::count] = {
    {variable_place::space, 0},     // ⎕CT
    {variable_place::space, 1},     // ⎕DIV
    {variable_place::space, 2},     // ⎕IO
    {variable_place::workspace, 0}, // ⎕LX
    {variable_place::space, 4},     // ⎕PP
    {variable_place::session, 0},   // ⎕PW
    {variable_place::space, 5},     // ⎕RL
    {variable_place::space, 6},     // ⎕RTL
    {variable_place::workspace, 3}, // ⎕TRAP
    {variable_place::workspace, 2}, // ⎕SM
    {variable_place::workspace, 4}, // ⎕WSID
    {variable_place::output, 0},    // ⎕
    {variable_place::output, 0},    // ⍞
    {variable_place::session, 1},   // ⎕SE
    // No variable has the next code.
    {variable_place::none, 0},
    {variable_place::space, 3},              // ⎕ML
    {variable_place::session, 2},            // ⎕PATH
    {variable_place::space, 7},              // ⎕WX
    {variable_place::space, 8},              // ⎕USING
    {variable_place::space, 9},              // ⎕AVU
    {variable_place::thread_name, 0},        // ⎕TNAME
    {variable_place::space, 11},             // ⎕FR
    {variable_place::space, 10},             // ⎕DCT
    {variable_place::thread_diagnostics, 0}, // ⎕DMX
    {variable_place::workspace, 6},          // decimal tolerance kept per workspace
    {variable_place::workspace, 5},          // representation kept per workspace
};

held* sysfn_sysvar_slot(unsigned code); // null for codes without a slot; SYNTAX ERROR for ⎕ and ⍞
struct variable_blocks {                // of another workspace, perhaps unsound or absent
    held session{}, workspace{}, space{};
};
held* sysfn_slot_in(const variable_blocks& blocks, unsigned code); // null: there is none
held sysfn_sysvar_block_names(); // of the session, the workspace and a space; one reference for the caller
sysvar::scope sysfn_sysvar_scope(unsigned code); // ⎕TNAME and ⎕DMX count as the workspace's

} // namespace zalvor
