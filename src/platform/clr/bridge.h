// Where the two halves meet: libzalvor-dotnet.so, the only code that knows the runtime, has this one entry.
#pragma once

#include "platform/clr/clr.h"
#include "platform/clr/clr_numbers.h"

namespace zalvor {

using clr_entry = std::int32_t (*)(std::int32_t operation, const clr_message* request, clr_message* answer);

struct clr_host { // what .NET may ask for
    std::int64_t version = 5;
    void (*grow)(clr_message* message, std::int64_t room) noexcept;
    void (*free)(clr_message* message) noexcept;
    clr_callback_routine run_apl;
    void (*expect_filling)(std::uint8_t* at, std::size_t bytes); // os_expect_filling
    decltype(&clr_copy_numbers) copy_numbers;
    const char* domain_name; // of the first AppDomain
};

// The entry, or null with a reason in `why`, which has room for 256 bytes.
using clr_starter = clr_entry (*)(const clr_host* host, const char* folder, char* why);
constexpr const char* clr_starter_name = "zalvor_clr_start";

} // namespace zalvor
