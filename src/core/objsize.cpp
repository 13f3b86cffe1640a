// What a value takes up in the workspace.
#include "core/quadsym.h"
#include "memory/heap/long_work.h"
#include "memory/object_table.h"
#include "memory/values/squeeze.h"
#include "spaces/levels.h"

#include <bitset>
#include <span>
#include <unordered_map>
#include <vector>

namespace zalvor {

namespace {

// Nothing is allocated in the workspace meanwhile: the addresses hold.
class size_walk {
    // One bitset covers 32768 words of memory, and the map makes it when the first address in that
    // region comes up: word number 70000 lies in region 2, at bit 4464.
    static constexpr word region_words = 1 << 15;
    std::unordered_map<word, std::bitset<region_words>> seen_; // a bit for each word of memory
    // Raw pointers, not counted references. An explicit stack takes the place of recursion, so
    // deep nesting doesn't use up the C++ stack.
    std::vector<pocket*> waiting_;
    word words_ = 0;

    // Testing also marks, so a second call for the same address answers false. This is what counts
    // a shared value once and ends a walk round a cycle.
    bool is_first_visit(held h) {
        const word place = h.bits / sizeof(word);
        std::bitset<region_words>& region = seen_[place / region_words];
        if (region[place % region_words]) return false;
        region.set(place % region_words);
        return true;
    }
    // True only for a pocket met for the first time, which callers take as leave to go into its
    // contents. Immediate values add nothing.
    bool count(held h) {
        if (!h.is_pocket() || !is_first_visit(h)) return false;
        if (h->is_plain()) pock_squeeze(h.get()); // the size of an array is that in its narrowest type
        words_ += word(h->block_words());
        return true;
    }
    void later(held h) {
        ws_work_on();
        if (h.is_pocket()) waiting_.push_back(h.get());
    }

    // The names are counted as entries only; what they stand for is not followed from here.
    void code_of_function(held code, held names) {
        count(code);
        if (!count(names)) return;
        for (const held name : *names.as<pocket_list>()) count(name);
    }

    void contents_of_object(const object_pocket* object) {
        count(object->bindings);
        if (!count(object->values)) return;
        const auto list = object->values.as<slots_frame>();
        for (const held value : std::span(list->begin(), list->slots))
            if (value.is_pocket() && value->is_array()) later(value);
    }

    // Spaces that live elsewhere don't belong to this one.
    void member_of(const space_record* space, held value) {
        // Values other than spaces are queued whatever their origin; a space only if its parent is
        // the one being measured.
        if (!ns_is_space(value) || ns_deref_space(ns_deref_space(value)->parent) == space) later(value);
    }

    void names_of(const space_record* space, held table) {
        sym_each_entry(table, [&](const symtab_entry* entry) {
            count(entry);
            member_of(space, entry->value);
            if (const field_cell* const field = oo_cell<field_cell>(entry->value)) member_of(space, field->value);
        });
    }

    void contents_of_space(const space_record* space) {
        names_of(space, space->table);
        for (const class_level* level = oo_first_level(space); level; level = level->next())
            if (count(level)) names_of(space, level->table);
        if (count(space->interface_info)) contents_of_object(space->interface_info.as<object_pocket>());
    }

    void contents_of(pocket* p) {
        switch (p->kind()) {
        case pocket_class::nested:
            // An empty nested array still holds one item, so with an item count of 0 the loop runs
            // once, for items()[0].
            for (word i = 0, n = std::max<word>(p->item_count(), 1); i < n; ++i) later(p->items()[i]);
            break;
        case pocket_class::code_cell: {
            const auto cell = static_cast<code_cell*>(p);
            for (const held part : {cell->left, cell->code, cell->right}) later(part);
            break;
        }
        case pocket_class::function: {
            const auto f = static_cast<function_object*>(p);
            code_of_function(f->code, f->names);
            count(f->locals);
            break;
        }
        default:
            if (is_dfn(held(p))) code_of_function(held(p).as<dfn_frame>()->code, held(p).as<dfn_frame>()->names);
        }
    }

  public:
    word bytes_of(held value) {
        if (ns_is_space(value)) value = ns_deref_space(value);
        later(value);
        for (; !waiting_.empty(); ws_work_on()) {
            pocket* const p = waiting_.back();
            waiting_.pop_back();
            // later() doesn't look for duplicates: a pocket queued twice is dropped here the
            // second time, before its contents are walked again.
            if (!count(p)) continue;
            if (ns_is_space(held(p)))
                contents_of_space(ns_deref_space(held(p)));
            else
                contents_of(p);
        }
        return words_ * sizeof(word);
    }
};

} // namespace

double sysfn_value_size(held value) { return double(size_walk().bytes_of(value)); }

} // namespace zalvor
