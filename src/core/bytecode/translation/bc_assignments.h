// Writes assignments, from the arrow on. Code is read from the right. So x←v is written as soon as the arrow is read,
// but in x[i]←v and (i⊃x)←v the arrow waits, like a function, until the opening bracket or parenthesis is read.
//
// If an instruction declines before the last store is done, the token executor begins where the arrow, or that opening
// bracket, is read, and does all of the storing.
#pragma once

#include "core/bytecode/translation/bc_fetcher.h"
#include "core/bytecode/translation/bc_registers.h"

namespace zalvor {

class bc_assignments {
    bc_fetcher& tokens;
    bc_writer& w;
    bc_registers& r;
    const bc_ending ending;
    const bool takes_assigned;                 // whether somebody takes the value, as the guard in {x←⍵:1 ⋄ 2}
    std::optional<bc_writer::place> selection; // where (i⊃x)←v has begun

  public:
    bc_assignments(bc_fetcher& t, bc_writer& writer, bc_registers& registers, bc_ending how, bool takes)
        : tokens(t), w(writer), r(registers), ending(how), takes_assigned(takes) {}

    // Each begins at the token that is read next, and leaves that where the phrase goes on. Behind a colon stands the
    // token executor's routine for the same.
    void assign();          // at an arrow: iass_assign_handler
    bool define_function(); // name←{...} or name←+/÷≢ as a statement of a direct function; false: this is none
    void assign_items();    // at the opening bracket of x[i]←v: idx_indexed_assign
    void assign_selected(); // at the opening parenthesis of (i⊃x)←v
    void give_up(); // takes back what is written of (i⊃x)←v: i may change x, and the token executor reads x first

  private:
    using target = bc_instruction; // a name, a dotted reference or a setting
    struct picked_place {          // (j⊃i⊃x)
        unsigned name;
        std::vector<word> places; // single tokens, i first
        word end;                 // what stands before it
    };

    bool may_follow_target(word token) const;
    bool value_is_taken(word token) const;
    bc_form modifier(word& token) const;
    void assign_strand(const std::vector<target>& targets, const bc_list_item& value);
    void modify(const bc_form& f, target subject, const bc_list_item& value);
    void let_go_of_argument(const bc_list_item& argument);
    void let_arrow_wait(const bc_form& function, word bracket, bc_level::opening by);
    void take_value_of_arrow(const bc_form& function, bc_level::opening by);
    bool assign_end(const bc_form& function, word bracket);
    std::optional<picked_place> read_picks(word bracket) const;
    bool assign_deeper(const bc_form& function, word bracket);
    void store_picked(const picked_place& x, bc_instruction in, const std::vector<bc_list_item>& last_places);
    bool begin_selection(const bc_form& function, word bracket);
    void store_items(bc_instruction in, const std::vector<bc_list_item>& places, word end);
};

} // namespace zalvor
