// Values that .NET knows by numbers. They lie in a nested vector, which a word of the register block holds.
#pragma once

#include "memory/regs.h"

#include <vector>

namespace zalvor {

class numbered_values {
  public:
    constexpr explicit numbered_values(held& root) : root_(root) {}

    word add(const slot& value); // may allocate
    held operator[](word number) const { return root_->items()[number]; }
    void drop(word number); // which another value may have then
    void clear();           // also what came with a workspace

  private:
    held& root_;
    std::vector<word> free_{};

    void make_room();
};

} // namespace zalvor
