// What the token executor would have in its registers while it reads a phrase, with cells in place of values: a strand
// that grows to the left, or a function with its right argument that waits for what comes on its left. The steps are
// those of core/parse.h.
#pragma once

#include "core/bytecode/translation/bc_writer.h"

namespace zalvor {

class bc_registers {
    bc_writer& w;

  public:
    using opening = bc_level::opening;

    word at;               // the token that is read next. It fits in 16 bits: longer code isn't translated
    bc_level level;        // within the innermost parentheses or brackets
    unsigned depth = 0;    // of these
    bool assigned = false; // the last thing that was read is an assignment

    bc_registers(bc_writer& writer, word first_token) : w(writer), at(first_token) {}

    void mark() { w.mark(level, at); } // a point at which the token executor can go on

    void join(const bc_list_item& value); // exec_take_value
    void form_strand();                   // exec_form_strand: the values that wait become one
    bc_list_item take_left();             // the value that waits, if any: a strand has been formed before
    void apply(bc_wanted wanted);         // exec_apply_function; then the answer waits as a value
    void finish_pending(bc_wanted wanted = bc_wanted::yes); // exec_finish_pending

    void open(opening by); // si_push_arg_frame
    void back_to_outer();
    bool in_brackets() const { return level.by == opening::bracket || level.by == opening::semicolon; }
    bool is_target() const; // the brackets stand to the left of an arrow that waits
    std::vector<bc_list_item> take_indices(const bc_list_item& first); // and leave the brackets
};

} // namespace zalvor
