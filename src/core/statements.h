// The statements of one line, separated by diamonds, run one after another under a frame that counts them. The last one
// has the index 0: in a ⋄ b ⋄ c they are 2, 1 and 0.
#pragma once

#include "spaces/stack.h"

namespace zalvor {

struct statement_frame : si_frame { // class 6
    std::uint32_t remaining;        // statements still to run; the running one has this index
    std::uint32_t separators[];     // offset of the separator that ends each statement, by its index
    unsigned statements() const { return block_words() - 5; } // each has room for a whole word, and uses half
};

inline bool si_statements_on_top() { return si_top()->frame_class() == frame_kind::statements; }
void si_open_statement_list();           // of the line whose last separator is the next token
action si_run_statement(unsigned index); // of the list on top
action si_run_next_statement();          // likewise; none is left: the list goes
action si_end_statement();               // shows its value, unless it is the last, and runs the next
void si_begin_clause();                  // that begins the line whose last token is the next; a jump leads there
unsigned exec_line_of_offset(const code_pocket* code, word offset); // the line that holds a token
action si_show_value();                                             // the result of a statement that nobody uses

// Each statement of a line with diamonds ends in a separator, and in front of that is its first token to run. The
// separator tells how long the statement is, so that this leads to the one before, or to the beginning of the line.
constexpr unsigned exec_separator_size = 3;
inline const std::uint8_t* exec_separator_before(const std::uint8_t* separator) {
    const unsigned length = separator[-2] | unsigned(separator[-1]) << 8;
    return separator - exec_separator_size - length;
}

} // namespace zalvor
