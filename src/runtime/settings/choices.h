// Behaviour that the environment chooses.
#pragma once

#include <cstdint>

namespace zalvor {

struct environment_choices {
    std::int32_t rover_moves_back = 0; // to any block freed a little below it, not only to one that adjoins it
    std::int32_t file_checksums = 1, file_journal = 1; // properties of new component files
    std::int32_t lock_yield = 0, lock_pause = 0;
    std::int32_t iota_of_empty = 1, switch_12021 = 0, switch_18330 = 1;
    unsigned most_threads = 1;            // of a parallel scalar function
    std::uint64_t least_parallel = 32768; // items from which on it is worth it
};
inline environment_choices exec_environment;

inline std::int32_t rt_complex_as_v12 = 0; // not 0: real arguments give no complex results

} // namespace zalvor
