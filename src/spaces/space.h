// Namespaces, and the one that is current: its table holds the unqualified names, its block the variables kept per
// space. What is called the previous space is a class: its members in the current space are in force (see levels.h).
#pragma once

#include "memory/layouts.h"
#include "spaces/stack.h"
#include "spaces/symtab.h"

#include <string>
#include <string_view>
#include <vector>

namespace zalvor {

struct space_frame : slots_frame { // whole type word 0x58A5
    held space, previous_space;    // 5, 6
    static constexpr unsigned held_words = 2;
};

space_record* ns_deref_space(held value); // of a space or a reference to one
void ns_switch_to_space(held value);      // nothing happens if it is current, even with a class's members in force
void ns_switch_with_previous(held space, held previous); // previous: a class, or empty for the plain names of the space
void ns_push_space_frame();                              // keeps the current and the previous space
void ns_pop_space_frame();                               // goes back to those
void ns_private_sysvars();                 // before the current space changes a variable that it may share with others
void ns_set_variables(held block);         // the current space shares them from now on
held ns_create_space(symtab_entry* entry); // one reference for the caller
void ns_bind_name(space_record* space, symtab_entry* entry, bool make_value); // the space goes by the entry's name
void ns_create_root();
pocket* ns_release_space(pocket* space); // after a reference went: the space to free, or null
bool ns_is_within(const space_record* inner, const space_record* outer);
bool ns_set_parent(space_record* space, space_record* parent); // false: it would lie within itself, or too deep
space_record* ns_owner_space(const symtab_entry* entry);       // in whose table it is
std::u16string ns_own_name(const space_record* space);
std::u16string ns_full_name(const space_record* space);

// Dotted names, segment by segment.
enum class path_segment { root, parent, session, name, invalid };
std::vector<std::u16string> ns_split_path(std::u16string_view path);
path_segment ns_segment_kind(std::u16string_view segment);
bool ns_is_name(std::u16string_view text);
bool ns_enter_segment(std::u16string_view segment);       // makes the space current; false when it leads to none
symtab_entry* ns_lookup_dotted(std::u16string_view name); // null when it leads nowhere; never creates
symtab_entry* ns_resolve_alias(symtab_entry* entry);      // the entry that it stands for; itself if it is no alias
symtab_entry* ns_rebind_entry(symtab_entry* entry);       // that of the same name in the current space, made if need be
name_class ns_value_class(held value, bool niladic_is_value = false); // of a name with this value; not for operators

// Localisation of a call's names.
void shadow_localise_call();                // of the function in its register: pushes a local_frame with all its names
held shadow_build_template(slot& function); // the names that each call of it makes local; one reference
void shadow_localise_sysvar(unsigned code); // into the local_frame on top
void si_swap_local_global();                // every name gets its global value
void si_swap_locals_back();
bool si_shows_global();

class global_view { // while it lives, names have the values that they would have if no function were active
  public:
    global_view() { si_swap_local_global(); }
    ~global_view() { si_swap_locals_back(); }
    global_view(const global_view&) = delete;
};

// Keeps the current and previous space around native work in another one.
class space_guard {
    temp_entry space_, previous_;

  public:
    space_guard();
    ~space_guard() { go_back(); }
    void go_back() const; // before its end, too
};

} // namespace zalvor
