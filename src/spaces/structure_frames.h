// Frames that keep what a control structure needs: the array of a loop, the value of a :Select, the tokens of a :Hold.
// They hang on the frame of the function that runs them, innermost first: see context_frame::structures.
#pragma once

#include "spaces/stack.h"

namespace zalvor {

struct structure_size {
    unsigned words, slots; // behind the frame's head; of these words the first `slots` are counted values
};

struct structure_frame : slots_frame {
    static constexpr unsigned frame_class = frame_kind::structure;

    // Flags in the type word.
    static constexpr word holds_tokens = 1 << 20; // a :Hold
    static constexpr word disposes = 1 << 21;     // a :Disposable
    static constexpr word fetches = 1 << 22;      // a :For whose items come one by one
    static constexpr word ends_by_jump = 1 << 23; // a :Hold, :With or :Disposable: a jump out of it undoes what it did
    // Such a jump has come. The frame stays, and so do those of the loops within: they go on after a jump back.
    static constexpr word has_ended = 1 << 24;

    // A :With, a :Disposable and a loop are known by their sizes, so no other structure may have the same.
    static constexpr structure_size value_size{1, 1}; // of those that keep one value, like :Select
    static constexpr structure_size with_size{3, 2}, disposable_size{2, 1};

    unsigned depth() const { return entry_type(); } // nesting depth of the keyword within its function
    bool has(structure_size size) const { return block_words() == words_in<slots_frame> + size.words; }
    bool is_with() const { return has(with_size) && !(type & has_ended); }
    // Where in the code its :Else, its :End or the like stands. 0: the function was edited, and no longer has it.
    word keyword_link() const { return type >> link_shift & link_mask; }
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
