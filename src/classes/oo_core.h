// Chains of classes, and the system functions that look at them: ⎕CLASS and ⎕INSTANCES.
#pragma once

#include "codes/action.h"
#include "spaces/levels.h"

namespace zalvor {

inline space_record* oo_space_in(const slot& s) { return ns_deref_space(s.value); }

// Bases that were only names when their classes were fixed become classes. DOMAIN ERROR when one cannot.
void oo_resolve_bases(const slot& of_class);
space_record* oo_resolve_base_name(const slot& of_class,
                                   std::u16string_view name); // from where the class stands, or null
space_record* oo_class_in_sight(std::u16string_view name);    // here or further out; members don't hide it
[[noreturn]] void oo_raise_named_error(std::uint32_t message, const space_record* space);

space_record* oo_class_of_space(const space_record* space);                  // a class is its own; null: it has none
bool oo_derives_from(const space_record* derived, const space_record* base); // or is the same
bool oo_class_in_chain(const space_record* instance, const space_record* class_or_interface);

// `list` is a field of the holder, where a list of class_links begins. A new link to the target becomes its first.
void oo_push_link(const slot& holder, held* list, held target);

template <class Visit> void ws_each_block_in_use(Visit visit) { // nothing may be allocated meanwhile
    for (pocket* b = ws_heap.start; b->length != 0; b = ws_after(b, b->block_words()))
        if (b->length < 0) visit(b);
}

// The blocks that pass a test, in the order of the heap.
template <class Test> void ws_gather_blocks(held_list& found, Test passes) {
    word count = 0;
    ws_each_block_in_use([&](const pocket* block) { count += bool(passes(block)); });
    if (count == 0) return;
    found.reserve(found.size() + count);
    ws_each_block_in_use([&](const pocket* block) {
        if (passes(block)) found.push_shared(block);
    });
}

template <class Test> void oo_gather_spaces(held_list& found, Test passes) {
    ws_gather_blocks(found, [&](const pocket* block) {
        const auto space = static_cast<const space_record*>(block);
        return block->whole_type() == space_record::type_word && space->table && passes(space);
    });
}

// A method keeps the names of the instance that it ran in last, and a sweep would take that one for alive.
void oo_forget_latest_instances();

// Frees spaces that only hold each other. Otherwise oo_gather_spaces would find them, too.
void oo_sweep_unreachable();

action oo_sysfn_class();
action oo_sysfn_class_cast();
action oo_sysfn_instances();

} // namespace zalvor
