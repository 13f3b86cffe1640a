// When a function is edited while a call of it is suspended, the call goes on in the new code. This finds what has
// become of the structures that the call has entered, so that it is still in its :For or its :Hold. Tested in
// jumps.apl.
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
    // `from` is the old code, where the call stands in `line`, and `to` the new one.
    ctrl_moves(code_pocket* from, unsigned line, code_pocket* to, const ctrl_line_after_edit& after);

    // For a structure that the call has entered: the keyword that opens it in the new code; null: it is gone. `keyword`
    // is the offset of any of its keywords in the old code. While an :End is missing there, keywords have no links:
    // then `keyword` is 0, and `depth`, how many structures lie around it, tells which one is meant.
    const std::uint8_t* opener_of(word keyword, unsigned depth) const;
    unsigned depth_at_line() const; // of a structure that would begin in the call's line of the new code
};

} // namespace zalvor
