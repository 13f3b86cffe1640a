// The calling thread's machine stack, as evidence for the report of a broken process.
#pragma once

#include <cstdint>
#include <span>

namespace zalvor {

bool os_is_on_stack(const void* address);

// Its words from the caller's frame upward, or its topmost ones when the caller runs on the stack of a signal handler.
// Answers how many.
std::size_t os_copy_stack(std::span<std::uint64_t> into);

} // namespace zalvor
