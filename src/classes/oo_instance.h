// An instance gets its levels: a copy of the members of each class of its chain, in which overriding functions stand
// for the ones that they override.
#pragma once

#include "codes/event.h"
#include "spaces/levels.h"

namespace zalvor {

// Of the constructors that fit the argument exactly the last by name wins, of those that take anything the first.
class constructor_choice {
  public:
    explicit constructor_choice(held argument) : argument_(argument) {} // it may be missing
    void consider(const function_object* constructor);
    held function() const { return exact_ ? exact_ : general_; } // empty: none fits
    bool had_any() const { return had_any_; }

  private:
    held argument_, exact_, general_;
    bool had_any_ = false;
};

struct instance_plan { // what a look at the members of a class and its bases tells
    std::int64_t level_words = 0;
    word function_flags = 0;
    bool members_are_hidden = false; // some may be, behind the local names of a shared function that runs

    bool has(word member_flags) const { return function_flags & member_flags; }
};
instance_plan oo_plan_instance(const space_record* of_class, constructor_choice* among_its_own = nullptr);

// In the current space; one reference for the caller.
held oo_create_instance(const slot& of_class);
held oo_create_instance(const slot& of_class, const instance_plan& plan); // one that found nothing hidden
void oo_build_instance_levels(const slot& instance);                      // it has none, and no name is localised

// Whether there may have been an instance with a destructor. Until then nobody can tell when an array is freed, and
// bytecode may free one early.
inline bool oo_has_destructors = false;
void oo_ws_event(ws_event event); // another workspace may bring some

// A field that nothing watches is a variable of its instance as soon as it has a value.
inline bool oo_may_be_variable(const field_cell* field) {
    return !(field->flags & (member_flag::shared | member_flag::read_only)) && !field->trigger;
}
void oo_make_variable(symtab_entry* entry, held value);

// What stands in place of an overridden function: the overriding one, bound to its level. Null for anything else.
const code_cell* oo_override_binding(held value);
bool oo_same_syntax(held a, held b);
// Whether a base of the class has something that the function may override; one that is only a name, or a type of
// object, may have.
bool oo_next_overridable_base(const space_record* of_class, std::u16string_view name, held function);

} // namespace zalvor
