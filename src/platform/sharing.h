// What one opening of a file does with it, and what it denies to all others on this machine. Like locks, this binds
// only those who ask.
#pragma once

#include "platform/files.h"

namespace zalvor {

struct file_uses {
    bool reading = false, writing = false;
};

// The claim lasts until the answer is closed. Where no claim can be kept, the answer isn't open, and denies nobody
// anything. Nothing: the claim is at odds with an earlier one.
std::optional<open_file> os_claim_file(int file, file_uses own, file_uses denied);

constexpr std::uint64_t os_claims_place = INT64_MAX - 4; // the last bytes that a file could have; not for other locks

} // namespace zalvor
