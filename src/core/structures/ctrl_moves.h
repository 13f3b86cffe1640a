// A suspended call goes on in other code. The structures that it is in have their counterparts there.
#pragma once

#include "memory/layouts.h"

#include <map>
#include <vector>

namespace zalvor {

class ctrl_moves {
    using keywords = std::vector<const std::uint8_t*>; // that open what is around a line, the outermost first
    const keywords now_;
    std::map<unsigned, const std::uint8_t*> opener_of_; // what had this depth

  public:
    ctrl_moves(code_pocket* from, unsigned line, code_pocket* to, unsigned new_line);
    const std::uint8_t* opener_of(unsigned depth) const; // the keyword that now opens what had that depth; null: none
    unsigned depth_at_line() const;                      // of a structure that would begin at the new line
};

} // namespace zalvor
