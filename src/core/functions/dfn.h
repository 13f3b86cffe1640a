// Direct functions as values and as frames: made where their braces are read, entered, left, moved to a line, and the
// switch between their scopes.
#pragma once

#include "spaces/stack.h"

#include <span>

namespace zalvor {

dfn_frame* dfn_new_frame();               // empty, one reference for the caller
dfn_frame* dfn_new_closure(word closing); // of the braces in the running code that close at this offset
dfn_frame* dfn_new_closure(held code, held names, word closing); // the same in any code, without a parent
unsigned dfn_kind_of_brace(unsigned keyword); // of a closing brace: dfn_frame::function or either kind of operator

std::span<const std::uint8_t> dfn_sole_statement(held function); // its tokens; none when there are more statements

// Calls (core/calls/) of the function in the function register.
action dfn_call_operator();     // with the operands in reg.left_operand and reg.right_operand
void dfn_push_call();           // its frame, and no more
bool dfn_call_ends_statement(); // the call is the last thing that the statement of a direct function has to do
// For a call that is the last thing its callers have to do: they may end before it begins. `nothing_is_left` is what
// dfn_call_ends_statement says. True: at least one has ended.
bool dfn_end_callers(bool nothing_is_left);
bool dfn_may_end_early(const dfn_frame* caller); // nobody looks at it, and nothing of it lasts until its end
void dfn_leave_frame();                          // pops the frame on top; the caller's statement is back

// In the frame on top, for the error numbers in reg.right. `colons` is the offset of its ::
void dfn_set_error_guard(word colons);
std::uint8_t* dfn_statement_before(word keyword); // the last byte of the statement that the keyword at this offset ends

// Lines of direct functions that stand in several lines of a definition.
unsigned dfn_line_at(const dfn_frame* frame, word offset); // as its code counts them; 0: that has no lines
// In f←{g←{⍵} ⋄ g ⍵} the text of g is part of f's. So for a call of g this finds the call of f below it, and the first
// one if f has called itself. Where there is none it answers `frame`. With `defining_function` it also finds a
// traditional function that has the braces in its lines, and goes on below a frame that begins a stack.
si_frame* dfn_home_frame(si_frame* frame, bool defining_function);
bool dfn_same_definition(const dfn_frame* a, const dfn_frame* b); // one typed line may define several
word dfn_statement_offset(dfn_frame* frame, unsigned line);       // 0: the line starts no statement of it
action dfn_restart_frame();                    // the suspended one on top goes on where `resume` says
action dfn_restart_at_line(std::int64_t line); // of the suspended direct function on top

// Scopes. Parked frames lie in the `parked` word of the frame on top, their names as they were before.
bool dfn_switch_scope(dfn_frame* from, dfn_frame* to); // whether names came back that had been out of sight
void dfn_return_to_scope(dfn_frame* from, dfn_frame* to, bool brought_names); // undoes it
dfn_frame* dfn_scope_of_call(const dfn_frame* function, dfn_frame* caller);   // whose names the function sees
bool dfn_needs_scope(held function, const dfn_frame* scope); // it, or an operand in it, uses the names of that call
bool dfn_is_among(const dfn_frame* function, held left_operand, held right_operand); // however deep
inline dfn_frame* dfn_static_link(const dfn_frame* f) {
    return f->flags & dfn_frame::borrowed_parent ? nullptr : f->parent.as<dfn_frame>();
}
inline bool dfn_same_body(const dfn_frame* a, const dfn_frame* b) { return a->code == b->code && a->body == b->body; }
const dfn_frame* dfn_outermost(const dfn_frame* f); // of the braces around it in the text
inline bool dfn_same_outermost(const dfn_frame* a, const dfn_frame* b) {
    return dfn_same_body(dfn_outermost(a), dfn_outermost(b));
}
// Whether the name, as it is now, is the space's or was made local by a function around this one in the text, and not
// by some other caller.
bool dfn_text_sees(const dfn_frame* function, const symtab_entry* name);
void dfn_localise_name(unsigned index); // for the direct function on top, unless it is local already
void dfn_localise_sysvar(unsigned code);
// For the line of levels(86⌶)line, whose frame is on top: it runs in the function that calls 86⌶ when `levels` is 0, in
// the caller of that when it is 1, and so on.
void dfn_park_frames(unsigned levels);
void dfn_swap_parked_frames(context_frame* frame); // of that line: the frames that it has parked come back

} // namespace zalvor
