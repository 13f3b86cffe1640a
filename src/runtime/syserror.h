// A broken interpreter stops here: report, core file, exit code 3.
#pragma once

#include <cstdint>

namespace zalvor {

namespace syserror { // those of the heap check stand in heapcheck.cpp
enum number : std::uint32_t {
    released_twice = 4,
    wrong_frame = 6,
    unknown_code = 11,
    transfer_disturbed = 12,
    stack_without_end = 49,
    never_released = 69,
    not_in_pool = 166,
    pool_node_linked = 167,
    pool_out_of_order = 169,
    wrong_roots = 212,
    external_exception = 995,
    dump_requested = 996,
};
}

// `code` is shown beside the number: the address of the damaged block, for example.
[[noreturn]] void fatal_syserror(std::uint32_t number, std::int64_t code = 0);

void fatal_exception(int signal, const void* address); // the handler of machine exceptions

// For safe points, and between typed lines: comes back when no other thread of the process writes its report.
void fatal_stand_still();

inline bool fatal_may_write_core = true; // MAXDIZODUVS, as the session began

} // namespace zalvor
