// The values that a script replaces while it is fixed, most of them those of names in the workspace. They are put back
// if it can't be fixed to its end.
#pragma once

#include "memory/values/heldlist.h"

#include <string_view>
#include <vector>

namespace zalvor {

class values_before {
    struct place {
        word offset; // in the pocket that holds the value
        word name_type;
    };
    held_list holders_and_values_;
    std::vector<place> places_;
    values_before* const outer_; // of a script that requires this one
    static inline values_before* innermost = nullptr;

  public:
    values_before() : outer_(std::exchange(innermost, this)) {}
    ~values_before() { innermost = outer_; }
    values_before(const values_before&) = delete;

    static bool holds(held value);                    // whether one of the references to it is a note's
    void note(const slot& holder, const held& value); // `value`: the word of the holder that is to change
    void note_name(std::u16string_view name);         // in the current table
    void put_back();
};

} // namespace zalvor
