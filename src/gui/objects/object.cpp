/*
 * Keeps the two halves of an object. The live record and its native parts lie in a table by object
 * number; the stored values, bindings and saved settings lie in a pocket in the workspace, reached
 * through the namespace. gui_enter_object fills an entry of the table and gui_forget_object
 * empties it, with record number 0 marking it as dead. Code that allocates finds the pocket again
 * afterwards and doesn't keep a pointer to it.
 */
#include "gui/objects/object.h"

#include "codes/err.h"
#include "gui/classes/class_tables.h"
#include "gui/objects/saved_record.h"
#include "memory/heap/memory1.h"
#include "memory/values/unshare.h"
#include "spaces/space.h"
#include "spaces/thread.h"

#include <algorithm>
#include <deque>

namespace zalvor {

namespace {

struct native_part {
    const std::type_info* type;
    std::shared_ptr<void> value;
};
struct live_object {
    gui_record record;
    std::vector<native_part> natives;
};
// By number. It only grows, and outlives the exit handlers: what dies with an object may need the window system.
std::deque<live_object>& objects = *new std::deque<live_object>;

struct stored_value {
    held code; // an immediate
    held value;
};
// The pairs follow the header directly. `slots` counts words and not pairs, so the end is found by
// dividing.
struct value_list : record_head {
    static constexpr word type_word = 0x50E5, slots_for_each = words_in<stored_value>;
    stored_value* begin() { return reinterpret_cast<stored_value*>(this + 1); }
    stored_value* end() { return begin() + slots / slots_for_each; }
};
static_assert(prop::code_limit < first_address, "a code is kept as an immediate");

// The 1 keeps code 0 apart from the empty key, which marks an unused place; codes_in takes it off
// again.
held key_of(prop::code code) { return held::immediate(code + 1); }

object_pocket* pocket_of(object_number number) {
    const space_record* const space = pock_object_space(number);
    return space ? pock_object_in(space) : nullptr;
}

value_list* values_of(const object_pocket* object) { return object ? object->values.as<value_list>() : nullptr; }

// A linear search. With an empty key it finds the first unused place, which is how new_place uses
// it.
stored_value* find_place(const object_pocket* object, held key) {
    if (value_list* const list = values_of(object))
        for (stored_value& place : *list)
            if (place.code == key) return &place;
    return nullptr;
}

record_head* new_record(word type, word slots, std::int64_t words) {
    const auto made = static_cast<record_head*>(ws_alloc(words));
    // Everything after the pocket's header starts as zero, so each slot reads as empty before
    // anything is stored. The caller owns the one reference.
    std::fill(made->words() + words_in<pocket>, made->words() + words, 0);
    made->count = 1;
    made->type = type;
    made->slots = slots;
    return made;
}

// `pocket` finds the object's again after an allocation. Null when the namespace went meanwhile.
stored_value* new_place(auto pocket) {
    constexpr word more_slots = 4 * value_list::slots_for_each;
    if (stored_value* const unused = find_place(pocket(), {})) return unused;
    // Room grows by four places at a time: none, 4, 8, 12.
    const word slots = more_slots + (values_of(pocket()) ? values_of(pocket())->slots : 0);
    temp_entry longer{new_record(value_list::type_word, slots, words_in<value_list> + slots)};
    // Only now, after the allocation, is the pointer fetched that the rest of the function uses.
    object_pocket* const object = pocket();
    if (!object) return nullptr;
    if (value_list* const old = values_of(object))
        std::swap_ranges(old->begin(), old->end(), longer.value.as<value_list>()->begin());
    std::swap(object->values, longer.value);
    return find_place(object, {});
}

held stored_in(const object_pocket* object, prop::code code) {
    const stored_value* const place = find_place(object, key_of(code));
    return place ? place->value : held{};
}

// Takes over the reference in `value`, whatever happens. An empty value removes the entry.
void store_in(auto pocket, prop::code code, slot& value) {
    stored_value* place = find_place(pocket(), key_of(code));
    // Removing what isn't there needs no place, so nothing is allocated for it.
    if (!place && value) place = new_place(pocket);
    if (!place) return value.release();
    // By reference: if an object held its own namespace itself, that would look as if somebody else held it.
    if (ns_is_space(value.value)) value.share(ns_deref_space(value.value)->reference);
    // Without a value the key is emptied too, which frees the place for the next new_place.
    place->code = value ? key_of(code) : held{};
    held old = std::exchange(place->value, value.give());
    // The old value goes last, when key and value in the list already belong together.
    pock_release(old);
}

std::vector<prop::code> codes_in(const object_pocket* object) {
    std::vector<prop::code> codes;
    if (value_list* const list = values_of(object))
        for (const stored_value& place : *list)
            if (place.code) codes.push_back(prop::code(place.code.bits - 1));
    return codes;
}

// The Root's pocket hangs in the workspace's registers, that of any other object in its namespace.
held& place_of_pocket(space_record* space) {
    return space->flags & space_record::root ? reg.gui_objects : space->interface_info;
}

} // namespace

gui_record* pock_object_record_or_null(object_number number) {
    // The table may be shorter than a number that is asked for, and an entry within it may be
    // dead; both give null.
    if (number < root_object || number >= std::ssize(objects)) return nullptr;
    gui_record& record = objects[number].record;
    return record.number ? &record : nullptr;
}

// For callers that need a live object: a dead or unknown number is a VALUE ERROR here, where the
// form above gives null.
gui_record& pock_object_record(object_number number) {
    gui_record* const record = pock_object_record_or_null(number);
    if (!record) err_signal(err::value);
    return *record;
}

bool gui_is(object_number number, gui_class of) {
    const gui_record* const record = pock_object_record_or_null(number);
    return record && record->class_code == of;
}

window_id gui_object_hwnd(object_number number) {
    const gui_record* const record = pock_object_record_or_null(number);
    return record ? record->window : window_id{};
}

word gui_object_thread(object_number number) {
    const gui_record* const record = pock_object_record_or_null(number);
    return record ? record->thread : 0;
}

void gui_claim_object_for_thread(object_number number) {
    thr_running()->owns_objects = 1;
    pock_object_record(number).thread = thr_running()->number;
}

std::vector<object_number> gui_all_objects() {
    std::vector<object_number> numbers;
    for (const live_object& object : objects)
        if (object.record.number) numbers.push_back(object.record.number);
    return numbers;
}

held gui_object_space(object_number number) {
    const space_record* const space = pock_object_space(number);
    return space ? space->reference : held{};
}

// These two add no reference. A caller who keeps the value past the next store of that code must
// share it first.
held gui_stored(object_number number, prop::code code) { return stored_in(pocket_of(number), code); }
held pock_stored(held space, prop::code code) { return stored_in(saved_in(space), code); }

void gui_store(object_number number, prop::code code, slot& value) {
    // The pocket is passed as a way to find it, since new_place may allocate between two uses.
    store_in([number] { return pocket_of(number); }, code, value);
}
void pock_store(const slot& space, prop::code code, slot& value) {
    store_in([&space] { return saved_in(space.value); }, code, value);
}

// Copies the live settings into the pocket, so that they go with the workspace. An object without
// a namespace is passed over, but a dead number is an error.
void gui_store_record(object_number object, unsigned position) {
    const gui_record& record = pock_object_record(object);
    const space_record* const space = pock_object_space(object);
    if (!space) return;
    saved_object* const saved = saved_in(space);
    saved->class_code = word(record.class_code);
    saved->position = position;
    saved->name = word(record.name);
    saved->settings_bytes = sizeof(gui_settings);
    saved->settings = record.settings;
}

std::vector<prop::code> pock_stored_codes(held space) { return codes_in(saved_in(space)); }
std::vector<prop::code> gui_stored_codes(object_number number) { return codes_in(pocket_of(number)); }

held gui_bindings(object_number number) {
    const object_pocket* const object = pocket_of(number);
    return object ? object->bindings : held{};
}

void gui_set_bindings(object_number number, held list) {
    object_pocket* const object = pocket_of(number);
    if (!object) return;
    // The new list is shared before the old one is released, so setting the same list again can't
    // free it.
    held old = std::exchange(object->bindings, pock_share(list));
    pock_release(old);
}

// One place for each type, made empty at the first request. Adding a place for another type may
// move the vector, so the reference must not be kept across such a call.
std::shared_ptr<void>& gui_native_place(object_number number, const std::type_info& type) {
    std::vector<native_part>& natives = objects[pock_object_record(number).number].natives;
    for (native_part& part : natives)
        if (*part.type == type) return part.value;
    return natives.emplace_back(native_part{&type, nullptr}).value;
}

void pock_new_object(slot& space) {
    // The record is as long as a saved_object, but only its first `held_words` count as slots; the
    // settings behind them are plain data.
    held made = new_record(object_pocket::type_word, object_pocket::held_words, saved_object::words_long);
    std::swap(place_of_pocket(space.value.as<space_record>()), made);
    pock_release(made);
}

// Copies in layers: the pocket, its list of values and, if wanted, the list of unnamed children.
// Each layer must be unshared by itself, or a change in the copy would show in the original.
void pock_copy_object(slot& object, unnamed_children children) {
    const auto copy = [&] { return object.value.as<object_pocket>(); };
    pock_unshare(object);
    temp_entry values{pock_share(copy()->values)};
    if (!values) return;
    pock_unshare(values);
    // After the swap the copy has its own list, and the temporary holds the reference to the one
    // it shared before.
    std::swap(copy()->values, values.value);
    temp_entry list{pock_share(stored_in(copy(), kept::unnamed_children))};
    if (!list) return;
    if (children == unnamed_children::left_out)
        list.release();
    else
        pock_unshare(list);
    // When the children are left out, `list` is empty by now, and this removes the entry.
    store_in(copy, kept::unnamed_children, list);
}

gui_record& gui_enter_object(space_record* space, gui_class of) {
    const object_number number = pock_assign_handle(space);
    // Numbers may skip ahead of the table, which then gets dead entries in between.
    if (number >= std::ssize(objects)) objects.resize(number + 1);
    gui_record& record = objects[number].record = {};
    record.number = number;
    record.class_code = of;
    record.kind = of == gui_class::root ? record_kind::root : gui_kind_of(of);
    return record;
}

void gui_forget_object(object_number number) {
    if (!gui_is_live(number)) return;
    // The native parts move to a local and so die at the end of the function, after the record is
    // marked dead and the entry released. A destructor that looks the object up finds it gone.
    const std::vector<native_part> natives = std::exchange(objects[number].natives, {});
    // Fetched before the entry is released, as the number is the way to the namespace.
    space_record* const space = pock_object_space(number);
    objects[number].record.number = 0;
    objects[number].record.window = window_id{};
    pock_release_object_entry(number);
    if (space) pock_release(place_of_pocket(space));
}

} // namespace zalvor
