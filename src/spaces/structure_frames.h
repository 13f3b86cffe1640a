// Frames that keep what a control structure needs: the array of a loop, the value of a :Select, the tokens of a :Hold.
// They hang on the frame of the function that runs them, innermost first: see context_frame::structures.
#pragma once

#include "spaces/stack.h"

namespace zalvor {

struct structure_size {
    unsigned words, slots; // behind the frame's head; the first of them are counted values
};

struct structure_frame : slots_frame {
    static constexpr unsigned frame_class = frame_kind::structure;
    static constexpr word holds_tokens = 1 << 20;     // in the type word of that of a :Hold
    static constexpr word disposes = 1 << 21;         // in that of a :Disposable
    static constexpr word fetches = 1 << 22;          // in that of a :For whose items come one by one
    static constexpr word ends_by_jump = 1 << 23;     // a jump out of a :Hold ends it; a loop stays for a jump back
    static constexpr word has_ended = 1 << 24;        // by a jump; what stays is its place around others
    static constexpr structure_size value_size{1, 1}; // of those that keep one value, like :Select
    static constexpr structure_size with_size{3, 2}, disposable_size{2, 1};
    unsigned depth() const { return entry_type(); } // nesting depth of the keyword within its function
    bool has(structure_size size) const { return block_words() == words_in<slots_frame> + size.words; }
    bool is_with() const { return has(with_size) && !(type & has_ended); }
    word keyword_link() const { return type >> link_shift & link_mask; } // where its :Else or :End is; 0: it has gone
    void set_keyword_link(word link) { type = (type & ~(link_mask << link_shift)) | link << link_shift; }

  private:
    static constexpr word link_mask = 0xFFFF;
    static constexpr unsigned link_shift = 32;
};
struct loop_frame : structure_frame {
    held names, array; // or the object that gives the items one by one
    // How many passes have begun, and how many there are. Each item that such an object gives makes one more.
    word index, passes;
    static constexpr structure_size size{4, 2};
};
structure_frame* ctrl_new_structure(unsigned depth, structure_size size); // empty, and hung nowhere yet
bool ctrl_acts_when_left(const structure_frame* structure);               // as :With and :Hold do

// Objects of .NET that the structure was to dispose of when it is left.
void ctrl_dispose_of_contents(structure_frame* structure);
void ctrl_abandon_structures(context_frame* function); // of a thread that is killed: its frames go as they are

} // namespace zalvor
