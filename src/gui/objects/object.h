// GUI objects. Each has a number, a namespace with an object pocket that holds its arrays, and a record for the rest.
// Records lie outside the heap and never move. Whatever sends a message may destroy any object, though: keep the
// number across such a call, and ask gui_is_live afterwards. The record of a dead object is harmless, but nobody's.
#pragma once

#include "gui/classes/gui_codes.h"
#include "gui/objects/gui_settings.h"
#include "memory/object_table.h"

#include <memory>
#include <typeinfo>
#include <vector>

namespace zalvor {

enum class window_id : std::uint32_t;

enum class naming : bool { own, none };                 // none: made as 'F.', so that only its parent holds it
enum class dq_mark : std::uint8_t { in, awaited, out }; // whether it takes part in the running ⎕DQ

struct gui_record {
    object_number number = 0; // 0 once it is destroyed
    gui_class class_code = gui_class::root;
    record_kind kind = record_kind::root;
    object_number parent = 0; // 0 for the Root
    object_number first_child = 0, last_child = 0, prev_sibling = 0, next_sibling = 0;
    word thread = 0;    // the APL thread that gets its events
    window_id window{}; // its own; its class makes it
    naming name = naming::own;
    bool dying = false; // its tree is being destroyed
    dq_mark mark = dq_mark::in;
    bool silenced = false;   // it raises no events: its window is being changed on purpose
    bool tick_waits = false; // a Timer's event does, or the data that a socket has received
    gui_settings settings;   // what is saved; the class's defaults until they are given
};

gui_record* pock_object_record_or_null(object_number number);
gui_record& pock_object_record(object_number number); // VALUE ERROR when there is no such object
inline gui_settings& settings_of(object_number number) { return pock_object_record(number).settings; }
inline bool gui_is_live(object_number number) { return pock_object_record_or_null(number); }
bool gui_is(object_number number, gui_class of); // false for a dead one, like all that follows
window_id gui_object_hwnd(object_number number);
word gui_object_thread(object_number number);
void gui_claim_object_for_thread(object_number number); // the running one

std::vector<object_number> gui_all_objects(); // as they are now, by number; the Root is the first

// Its namespace as APL holds it, not counted. Empty when that has gone and the object is about to follow.
held gui_object_space(object_number number);

// Arrays that are kept with the object, by the code of their property. Classes may keep others under private codes.
namespace kept {
constexpr prop::code unnamed_children{457}; // their namespaces
constexpr unsigned first_private = 458;
constexpr prop::code grid_extras{first_private + 1}; // the only private ones of a Grid that copies take along
} // namespace kept
held gui_stored(object_number number, prop::code code);             // not counted; empty: none
void gui_store(object_number number, prop::code code, slot& value); // takes it; an empty slot removes the array
std::vector<prop::code> gui_stored_codes(object_number number);

held gui_bindings(object_number number); // not counted
void gui_set_bindings(object_number number, held list);

// An object has one T for whoever asks, made at the first use: a font, a socket, a cache. It is not saved, and goes
// after the class's `destroy`.
std::shared_ptr<void>& gui_native_place(object_number number, const std::type_info& type);
template <class T> T& gui_native(object_number number) {
    std::shared_ptr<void>& place = gui_native_place(number, typeid(T));
    if (!place) place = std::make_shared<T>();
    return *static_cast<T*>(place.get());
}

// For the object core itself.
void pock_new_object(slot& space); // gives the namespace an object pocket
enum class unnamed_children { left_out, listed };
void pock_copy_object(slot& object, unnamed_children children); // it gets a pocket of its own
gui_record& gui_enter_object(space_record* space, gui_class of);
void gui_forget_object(object_number number); // it loses its pocket, its number and its record

} // namespace zalvor
