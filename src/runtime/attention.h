// The attention word: whatever wants the executor while it runs raises a byte of it, and running code tests the whole
// word with one load. core/safepoint.h serves it.
#pragma once

#include <cstdint>

namespace zalvor {

struct alignas(std::uint64_t) attention_word {
    volatile bool interrupt; // Ctrl+C, or the system's request to end
    volatile bool turn;      // the time slice may be over, or a waiting thread may go on
    volatile bool deferred;  // destructors or triggers are queued
    volatile bool request;   // another thread of the process wants APL code run
    volatile bool line_stop; // what runs is to stop before its next line

    bool raised() const { return *reinterpret_cast<const volatile std::uint64_t*>(this) != 0; }
};
inline attention_word rt_attention;

} // namespace zalvor
