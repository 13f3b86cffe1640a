// The control statement that runs: its function, its value, and the keywords of its code.
#pragma once

#include "codes/err.h"
#include "spaces/stack.h"
#include "syntax/ctrl_match.h"
#include "syntax/keywords.h"

namespace zalvor {

inline context_frame* function_frame() {
    si_frame* top = si_top();
    if (top->frame_class() == frame_kind::statements) top = top->below();
    if (top->frame_class() != frame_kind::context) err_signal(err::syntax);
    return static_cast<context_frame*>(top);
}

inline void no_value() {
    if (!reg.right.empty()) err_signal(err::syntax);
}
inline void need_value() {
    if (reg.right.empty()) err_signal(err::syntax);
}

// Keywords, by the offset of their code byte. Before that stand the depth, in one byte, and the link, in two.
inline const std::uint8_t* code_bytes() { return reinterpret_cast<const std::uint8_t*>(reg.code.get()); }
inline unsigned keyword_at(word offset) { return code_bytes()[offset]; }
inline unsigned depth_at(word offset) { return code_bytes()[offset - 3]; }
inline word link_at(word offset) { return ctrl_link(code_bytes() + offset); }

// Whether the last keyword of a structure links to this one. In :For, :In, :EndFor that is the :In.
constexpr bool is_opener(unsigned keyword) {
    using enum control::keyword;
    switch (keyword) {
    case if_:
    case while_:
    case repeat:
    case in:
    case in_each:
    case select:
    case trap:
    case hold:
    case with:
    case disposable: return true;
    default: return false;
    }
}

} // namespace zalvor
