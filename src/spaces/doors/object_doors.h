// What names, classes and threads ask of GUI objects. gui/objects/ answers.
#pragma once

#include "memory/layouts.h"

#include <map>
#include <string>

namespace zalvor {

// The type of a namespace that has an object pocket, such as "Form".
std::u16string_view gui_object_type_name(const space_record* space);

// A class that stands for a type of object, to derive from; one reference. Empty: there is no such type.
held oo_fix_gui_base_class(std::u16string_view type);
// The instance becomes an object of the type that its class derives from. The argument, if any, is (name value) pairs.
void gui_create_instance_object(slot& instance, const slot& gui_base, const slot& pairs);

// While `top_source` is copied, the copy of each namespace in it notes the object of its source. When the whole copy
// has its name, gui_settle_copy makes the objects.
void gui_copy_object(const slot& source, const slot& copy, const slot& top_source);
void gui_settle_copy(const slot& copy);
// For objects that came from a file under other names: the full name that each thing had there, and has here.
using name_changes = std::map<std::u16string, std::u16string, std::less<>>;
void gui_settle_renamed_objects(const name_changes& changes);

// In the serialised form an object, or a copy of one, is two arrays. They are made before it is written; `top` is the
// outermost namespace around it that goes along. What is read is checked, since anybody may have written it, and
// becomes a copy that is still to be settled. False: it is nonsense.
struct object_parts {
    held description, unnamed_children; // not counted; the second may be empty
};
void gui_describe_for_outside(const slot& space, const slot& top);
object_parts gui_parts_for_outside(const space_record* space);
bool gui_take_from_outside(slot& space, const slot& description, const slot& unnamed_children);

void gui_destroy_thread_objects();                     // of the running thread
bool gui_hand_over_thread_objects(word from, word to); // by their numbers; false: it had none

} // namespace zalvor
