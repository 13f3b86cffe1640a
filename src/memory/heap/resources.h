// Pockets that stand for something outside the workspace: a processor, a function of a library, what a web page asks.
// Such a record holds a key, never an address, so one that comes from a file finds nothing. Copies of a record stand
// for the same resource, which is given back when the last of them goes.
#pragma once

#include "codes/event.h"
#include "memory/heap/memory1.h"

#include <algorithm>
#include <memory>

namespace zalvor {

// Only the first three kinds have descriptions. Files may have the third, which nobody makes here: its key is a value.
enum class resource_kind : word { processor, library, keyed_by_value, page_question = 4, dotnet_type };

struct resource_record : pocket {
    held next;        // 3  empty
    held description; // 4  the kind's own
    word key;         // 5

    static constexpr word type_word(resource_kind kind) { return word(kind) << 4 | word(pocket_class::native_call); }
    resource_kind kind_of() const { return resource_kind(type >> 4 & 15); }
};

inline bool rt_res_is(held value, resource_kind kind) {
    return value.is_pocket() && value->type == resource_record::type_word(kind);
}

// The payload's destructor must not touch the workspace.
held rt_res_new(resource_kind kind, slot& description, std::shared_ptr<const void> payload); // empties the slot
void rt_res_hold(resource_record* record, std::shared_ptr<const void> payload); // for one from a file: it has none
void rt_res_give_back(const resource_record* record); // at once: its copies find nothing any more, either
void rt_res_count_copy(const pocket* copy);           // a pocket has been copied: if it is a record, there is one more

std::shared_ptr<const void> rt_res_find(held record, resource_kind kind); // null: it has no content
template <class T> std::shared_ptr<T> rt_res_payload(held record, resource_kind kind) {
    return std::static_pointer_cast<T>(std::const_pointer_cast<void>(rt_res_find(record, kind)));
}

void rt_res_settle(); // gives back what only an earlier workspace held
void hook_native_ws_event(ws_event event);

// All its own words are 0.
template <class Object> Object* pock_new_object(word type) {
    constexpr word words = sizeof(Object) / sizeof(word), head = sizeof(pocket) / sizeof(word);
    const auto object = static_cast<Object*>(ws_alloc(words));
    std::fill(object->words() + head, object->words() + words, 0);
    object->count = 1;
    object->type = type;
    return object;
}

} // namespace zalvor
