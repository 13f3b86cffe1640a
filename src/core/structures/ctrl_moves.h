// A suspended call goes on in other code. The structures that it is in have their counterparts there.
#pragma once

#include "memory/layouts.h"

#include <functional>
#include <map>
#include <vector>

namespace zalvor {

using ctrl_keyword_list = std::vector<const std::uint8_t*>;
ctrl_keyword_list ctrl_keywords_in_line(code_pocket* code, unsigned line); // the first one first

using ctrl_line_after_edit = std::function<unsigned(unsigned)>; // where a line stands now, by its text

class ctrl_moves {
    const ctrl_keyword_list now_;                       // that open what the call is in, the outermost first
    std::map<unsigned, const std::uint8_t*> opener_of_; // what had this depth

  public:
    ctrl_moves(code_pocket* from, unsigned line, code_pocket* to, unsigned new_line, const ctrl_line_after_edit& after);
    const std::uint8_t* opener_of(unsigned depth) const; // the keyword that now opens what had that depth; null: none
    unsigned depth_at_line() const;                      // of a structure that would begin there
};

} // namespace zalvor
