// The part of the translation into bytecode that is about single tokens: it writes the instructions that bring their
// values and functions into cells, such as the value of y in x+y. Where it throws bc_gives_up, the tokens run as they
// are.
#pragma once

#include "core/bytecode/translation/bc_tokens.h"
#include "core/bytecode/translation/bc_writer.h"

namespace zalvor {

class bc_fetcher : public bc_token_reader {
    bc_writer& w;
    bool alpha_is_there = false; // the statement has an instruction already that makes sure that ⍺ has a value

  public:
    bc_fetcher(bc_translation& translation, bc_writer& writer) : bc_token_reader(translation), w(writer) {}

    // Tokens are read from right to left. These begin at `token`, and move it to the next one that is to be read.

    bc_list_item fetch_value(word& token);

    // An instruction whose subject is the name or the dotted reference there.
    bc_instruction about_subject(bc_op op, word& token);
    // The same, or (i⊃x).name, (⊃x).name, x[i].name. The space that is picked there lies in a cell, which
    // drop_picked_space frees once the instruction has been written.
    bc_instruction about_member(bc_op op, word& token);
    std::vector<bc_instruction> about_members(bc_op op, word& token); // also x.(a b): for each of these, from the right
    void drop_picked_space(const bc_instruction& in);

    // What an arrow stores into, from the right: names, settings or a dotted reference, each as its instruction.
    std::vector<bc_instruction> read_targets(word& token, bc_op store);

    // Functions. What one is made of, such as the 2 and the f of 2∘f, is fetched from the right, and only once.
    void fetch_parts(bc_form& f);
    void fetch_function(written_function& f); // as a whole, since nothing can stop between its tokens
    void require_no_strand(word token);       // a value there would join the array on its right, as in x 2∘f

  private:
    bc_list_item fetch_members(word& token);
    bc_list_item literal(unsigned index, bool single);
    bc_list_item fetch_strand(word& token); // from within its parentheses
    void need_alpha();
    bc_cell pick_space(word end);
    bc_instruction about_function(word token);
    std::uint32_t new_routine(word opening_brace);
};

} // namespace zalvor
