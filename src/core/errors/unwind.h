// What the search for traps, the record of an error and the leaving of levels know in common.
#pragma once

#include "spaces/stack.h"

namespace zalvor {

// Errors are numbered from 1 and interrupts from 1001; a trap for 0 or 1000 takes the whole group.
constexpr std::uint32_t numbers_in_group = 1000;
constexpr bool err_is_plain(std::uint32_t number) { return number < numbers_in_group; }
constexpr bool err_is_meant_by(std::int32_t trapped, std::uint32_t number) {
    return std::uint32_t(trapped) == number || std::uint32_t(trapped) == number - number % numbers_in_group;
}

// Searches through the stack leave notes for later ones in the type words of some frames, which are never far apart.
// si_open_below: from this frame down there is no locked or built-in function, which an error would have to leave.
constexpr word si_open_below = word(1) << 18;
constexpr word si_search_notes = ~word(0) << 32 | si_open_below; // the upper half: see err_location.cpp
inline bool si_takes_notes(const si_frame* f) { return f->frame_class() == frame_kind::locals || is_dfn(f); }

bool si_is_users_function(si_frame* f); // an error shows in it, even when a built-in function called it

bool si_has_suspended(); // whether an error has suspended a function since this was last asked

void cmd_run_shutdown(); // all that ends the session, but for ending the process

} // namespace zalvor
