// The flags of the running statement, which frames save and restore, and what else the executor keeps beside its
// registers.
#pragma once

#include "memory/regs.h"

namespace zalvor {

// What passes through a statement in place of an array.
enum passing_function : std::uint8_t { no_function, function_value, operator_value };
constexpr std::uint8_t result_demanded = 2; // result_expected: even a shy result is handed on
constexpr std::uint8_t result_welcome = 3; // likewise, and whoever applied the function will see to it if there is none

// Flags of the running statement. Whoever calls APL code saves them whole in his frame, and has them back afterwards.
// Workspace files hold such frames: so each flag keeps its number, and the free bytes stay.
struct exec_modes {
    std::uint8_t result_expected; // 0   the context uses the value of what is applied next
    std::uint8_t statement_value; // 1   the context uses the statement's value
    std::uint8_t current_single;  // 2   the value just read is one item of a strand
    std::uint8_t pending_single;  // 3   so is the value that waits
    std::uint8_t target;          // 4   ← was read: names and brackets to its left are targets
    std::uint8_t free_5;
    std::uint8_t resume_after_load; // 6   the workspace was saved by ⎕SAVE, and a load goes on from there
    std::uint8_t free_7;
    std::uint8_t traced; // 8   the line shows its value
    std::uint8_t free_9, free_10;
    passing_function function_expression; // 11  a train, an operand or a function value is being formed
    std::uint8_t trace_into;              // 12  the user steps into what the statement calls
    std::uint8_t free_13, free_14;
    std::uint8_t entered_by_jump; // 15  a jump led here: :Else and its kin don't end the clause before them
    std::uint8_t member_context;  // 16  ⎕BASE was read: the name behind its dot is one of the base class
    std::uint8_t monadic_call;    // 17  the running function was called without a left argument
    std::uint8_t deep_resolution; // 18  cells may be among the values (core/cells/resolve.h); stays set in the caller
    std::uint8_t free_19[5];
};
static_assert(sizeof(exec_modes) == 24);

// A saved workspace keeps the flags that are in force, one bit each.
word exec_pack_session_flags(const exec_modes& modes);
void exec_unpack_session_flags(word bits);

// What the session does when the executor returns to it.
enum class session_task : std::uint8_t {
    read_line,
    run_trap_expression,   // its text is in the right register
    resume_saved_statement // its ⎕SAVE returns, in a workspace just loaded
};

struct executor_state {
    exec_modes modes;
    word statement_offset;     // of the failing point, in the code pocket
    passing_function returned; // from an unwound frame
    session_task at_session;
    bool latent_wanted;     // ⎕LX runs before the next line is read
    bool running;           // APL code runs, the session is not at its prompt
    unsigned derived_depth; // nested applications of derived functions on the machine stack
};
extern executor_state exec;

inline void exec_restore_modes(const exec_modes& saved) { // when a frame goes
    const exec_modes now = exec.modes;
    exec.modes = saved;
    exec.modes.deep_resolution |= now.deep_resolution;
}

inline std::uint8_t*& token_pointer() { return reg.code.companion; } // the next token; moves with the code

} // namespace zalvor
