// A suspended call goes on in other code. The structures that it has entered have their counterparts there.
// Tested in jumps.apl.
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
    code_pocket* const from_;
    const ctrl_keyword_list before_, now_; // that open what the call is in, the outermost first
    std::map<const std::uint8_t*, const std::uint8_t*> opener_now_;

    void pair_around(code_pocket* to, const ctrl_line_after_edit& after);
    void pair_others(code_pocket* to, const ctrl_line_after_edit& after);

  public:
    ctrl_moves(code_pocket* from, unsigned line, code_pocket* to, const ctrl_line_after_edit& after);

    // The keyword that now opens what this one belonged to; null: none. Without one the depth has to do: a definition
    // lacks links while it lacks an end.
    const std::uint8_t* opener_of(word keyword, unsigned depth) const;
    unsigned depth_at_line() const; // of a structure that would begin there
};

} // namespace zalvor
