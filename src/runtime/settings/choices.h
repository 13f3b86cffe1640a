// Behaviour that the environment chooses.
#pragma once

#include <cstdint>

namespace zalvor {

struct environment_choices {
    // The rover is the place in the heap where the next search for free room begins.
    std::int32_t rover_moves_back = 0; // to any block freed a little below it, not only to one that adjoins it
    std::int32_t file_checksums = 1, file_journal = 1; // properties of new component files
    std::int32_t iota_of_empty = 1;                    // what ⍳⍬ gives: 0 ⎕IO; 1 ⊂⍬; 2 DOMAIN ERROR
    unsigned most_threads = 1;                         // of a parallel scalar function
    std::uint64_t least_parallel = 32768;              // items from which on it is worth it

    // Programs may set and read these, and nothing depends on them.
    std::int32_t lock_yield = 0, lock_pause = 0; // a file's lock is waited for in another way
    std::int32_t switch_12021 = 0, switch_18330 = 1;
};
inline environment_choices exec_environment;

inline std::int32_t rt_complex_as_v12 = 0; // not 0: real arguments give no complex results

} // namespace zalvor
