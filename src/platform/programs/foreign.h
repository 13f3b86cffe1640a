// Calls of machine code whose signature is known only while the program runs.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <vector>

namespace zalvor {

using foreign_function = void (*)();

enum class foreign_type : std::uint8_t {
    int8,
    uint8,
    int16,
    uint16,
    int32,
    uint32,
    int64,
    uint64,
    float32,
    float64,
    pointer,
};

// One number, or the members of a structure, each at its natural alignment. A complex number is two floats.
using foreign_argument = std::vector<foreign_type>;

class foreign_signature {
  public:
    foreign_signature(foreign_type result, std::span<const foreign_argument> arguments);
    ~foreign_signature();

    // Each argument is given by its address, and may be read up to the next multiple of 8 bytes. The result takes 8.
    void na_callout(foreign_function function, void** arguments, void* result) const;

  private:
    struct prepared;
    std::unique_ptr<prepared> prepared_;
};

// A function for foreign code to call, which gets so many whole numbers or addresses. It stays for as long as the
// process: a library may keep it. Null: the system allows none.
using foreign_entry = std::int64_t (*)(void* owner, std::span<const std::int64_t> arguments);
foreign_function os_make_entry(unsigned arguments, foreign_entry run, void* owner);

// Whatever foreign code does to the floating-point modes in this scope is undone at its end.
class os_kept_rounding {
  public:
    os_kept_rounding();
    ~os_kept_rounding();
    os_kept_rounding(const os_kept_rounding&) = delete;

  private:
    std::uint32_t vector_modes_;
    std::uint16_t x87_modes_;
};

void os_name_thread(const char* name); // for debuggers

} // namespace zalvor
