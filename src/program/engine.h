// The interpreter on a thread of its own, for a host that goes on meanwhile.
#pragma once

#include <cstdint>

namespace zalvor {

struct rt_start_block { // hosts fill it in: its layout is fixed
    enum flag : std::uint32_t {
        enter_loop = 0x40,      // once the first workspace is there
        runtime_session = 0x80, // without a session window; nothing depends on it so far
        load_workspace = 0x100, // without a path: what the arguments or the settings name, if anything
        load_file = 0x200,
        load_by_command = 0x400, // as )LOAD does, with its report
        load_address = 0x800,    // this and load_file give a NONCE ERROR
    };
    enum : std::int32_t { starting = -1, failed = 0, started = 1 };
    static constexpr std::int32_t most_arguments = 256;

    std::uint32_t flags = 0; // with the option bits of zalvor.h
    std::int32_t status = starting;
    const char *path = nullptr, *extra = nullptr; // extra is reserved
    std::uint64_t instance = 0;                   // reserved, too
    std::int32_t result = 0; // of the first load: 0 or an error number; -1: there is no interpreter
    std::int32_t argument_count = 0;
    const char* arguments[most_arguments] = {};
};
static_assert(sizeof(rt_start_block) == 2088);

// Returns when start-up and the first load are over, and the block is no longer needed. False: it could not start.
bool rt_engine_start_block(rt_start_block& block);

} // namespace zalvor
