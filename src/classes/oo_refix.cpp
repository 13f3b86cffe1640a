#include "classes/oo_refix.h"

#include "classes/oo_core.h"
#include "classes/oo_include.h"
#include "classes/oo_instance.h"
#include "core/functions/function.h"
#include "memory/heap/release.h"
#include "spaces/stack.h"

#include <algorithm>
#include <span>
#include <unordered_map>

namespace zalvor {

namespace {

space_record* space_in(held h) { return ns_deref_space(h); }

// Pairs of spaces, and of their reference objects: an old one and the one that takes its place. Both are held until
// the exchange goes.
class exchange {
  public:
    void add(held old, held fresh) { oo_add_pair(pairs_, old, fresh); }

    void reverse() {
        for (word i = 0; i < pairs_.size(); i += 2) std::swap(pairs_[i], pairs_[i + 1]);
    }

    // The frames of calls list the names that they have localised, and those of loops their control variables. Names in
    // an old space become their namesakes in the new one. Meanwhile all names must have their global values.
    void move_local_names() {
        if (pairs_.empty()) return;
        held_list frames;
        ws_gather_blocks(frames, [](const pocket* b) {
            if (b->kind() != pocket_class::record) return false;
            const bool of_a_call = record_class(b) == frame_kind::locals && static_cast<const local_frame*>(b)->space;
            return of_a_call || record_class(b) == frame_kind::structure;
        });
        const space_guard guard;
        while (!frames.empty()) {
            const temp_entry frame{frames.pop()};
            if (record_class(frame.get()) == frame_kind::locals)
                for (word i = 0; i < frame.value.as<local_frame>()->entries; ++i)
                    move_name(frame, frame.value.as<local_frame>()->begin()[i].name);
            else
                for (unsigned i = 0; i < frame.value.as<slots_frame>()->slots; ++i)
                    move_names(frame, (*frame.value.as<slots_frame>())[i]);
        }
    }

    // An old space itself stays whole: its own records, and its names as their owner, still point to it.
    void replace_everywhere() {
        if (pairs_.empty()) return;
        std::unordered_map<pocket*, pocket*> map;
        for (word i = 0; i < pairs_.size(); i += 2) map.emplace(pairs_[i].get(), pairs_[i + 1].get());
        successors = &map;
        ws_walk_roots(replace, &reg, false);
        ws_each_block_in_use([&](pocket* b) {
            switch (b->kind()) { // most of a large workspace are arrays
            case pocket_class::plain: return;
            case pocket_class::nested:
                if (b->items() == &pairs_[0]) return;
                for (held& item : std::span(b->items(), std::max<word>(b->item_count(), 1))) replace(item);
                return;
            case pocket_class::name: return replace(static_cast<symtab_entry*>(b)->value);
            case pocket_class::record:
                if (map.contains(b)) return;
                [[fallthrough]];
            default: ws_walk_pocket(replace, b);
            }
        });
        successors = nullptr;
        // If the current space was replaced, its names and variables in the registers are still the old one's.
        ns_switch_with_previous(reg.current_space, reg.previous_space);
    }

  private:
    held_list pairs_;
    static inline const std::unordered_map<pocket*, pocket*>* successors; // walkers carry no argument

    held successor(held old) const {
        for (word i = 0; i < pairs_.size(); i += 2)
            if (pairs_[i] == old) return pairs_[i + 1];
        return {};
    }

    void move_name(const slot& holder, const held& name) const { // a word of the holder
        if (!name.is_pocket() || name->kind() != pocket_class::name) return;
        const auto entry = name.as<symtab_entry>();
        const held place = entry->classified() == name_class::system ? held{} : successor(entry->owner);
        if (!place) return;
        const std::ptrdiff_t offset = &name - holder.value.as<held>();
        ns_enter_place(place);
        const symtab_entry* const moved = sym_lookup(entry->text(), insert::yes);
        pock_install(holder.value.as<held>()[offset], moved);
    }

    void move_names(const slot& holder, const held& names) const { // one, or a vector of them
        if (!names.is_pocket() || !names->is_nested()) return move_name(holder, names);
        const temp_entry vector{pock_share(names)};
        for (word i = 0; i < vector->item_count(); ++i) move_name(vector, vector->items()[i]);
    }

    static void replace(held& pointer) {
        if (!pointer.is_pocket() || pointer->kind() != pocket_class::record) return;
        const auto found = successors->find(pointer.get());
        if (found == successors->end()) return;
        --pointer->count;
        pointer = pock_share(found->second);
    }
};

bool is_field(const symtab_entry* entry) {
    const field_cell* const field = oo_cell<field_cell>(entry->value);
    return field ? !(field->flags & member_flag::shared) : entry->type & entry_mark::field;
}

// Fields and variables that the class still has keep their values, and so does whatever the instance made itself.
void carry_over(const slot& old_name) {
    const auto old = [&] { return old_name.value.as<symtab_entry>(); };
    const bool is_member = old()->type & entry_mark::member;
    symtab_entry* const fresh = sym_lookup(old()->text(), is_member ? insert::no : insert::yes);
    if (!fresh) return;
    const bool both_variables =
        old()->classified() == name_class::variable && fresh->classified() == name_class::variable;
    if (is_field(old()) && is_field(fresh)) {
        const field_cell* const old_field = oo_cell<field_cell>(old()->value);
        field_cell* const field = oo_cell<field_cell>(fresh->value);
        const held value = old_field ? old_field->value : old()->value;
        if (!value) return;
        field && !oo_may_be_variable(field) ? pock_install(field->value, value) : oo_make_variable(fresh, value);
    } else if (both_variables || (!is_member && !fresh->value)) {
        fresh->classify(old()->classified());
        pock_install(fresh->value, old()->value);
    }
}

held& levels_of(held instance) { return oo_info(space_in(instance))->levels; }

void renew_levels(const slot& instance, exchange& places, held_list& old_levels) {
    old_levels.push_shared(levels_of(instance.value));
    pock_release(levels_of(instance.value));
    oo_build_instance_levels(instance);
    for (temp_entry at{pock_share(old_levels.back())}; at; at.share(at.value.as<class_level>()->link)) {
        const auto old = [&] { return at.value.as<class_level>(); };
        const class_level* const fresh = oo_find_class_level(space_in(instance.value), old()->space);
        if (!fresh) continue; // the class is no longer among its bases
        ns_enter_place(fresh->place());
        places.add(old()->place(), fresh->place());
        held_list names;
        sym_list_defined(old()->table, names);
        for (word i = 0; i < names.size(); ++i) carry_over(temp_entry{pock_share(names[i])});
    }
}

void renew_instances(held_list& changed_classes) {
    if (changed_classes.empty()) return;
    held_list instances, old_levels;
    oo_gather_spaces(instances, [&](const space_record* space) {
        if (!(space->flags & space_flag::is_instance)) return false;
        for (word i = 0; i < changed_classes.size(); ++i)
            if (oo_find_class_level(space, changed_classes[i])) return true;
        return false;
    });
    exchange places;
    try {
        {
            const space_guard guard;
            for (word i = 0; i < instances.size(); ++i)
                renew_levels(temp_entry{pock_share(instances[i])}, places, old_levels);
        }
        places.move_local_names();
    } catch (...) {
        for (word i = 0; i < old_levels.size(); ++i) pock_install(levels_of(instances[i]), old_levels[i]);
        places.reverse();
        places.move_local_names();
        throw;
    }
    places.replace_everywhere();
}

// Pairs of functions: those of the old space, and their namesakes in the new one.
void pair_functions(const slot& old, const slot& fresh, held_list& functions) {
    held_list names;
    sym_list_defined(oo_class_member_table(space_in(old.value)), names);
    for (word i = 0; i < names.size(); ++i) {
        const auto name = names[i].as<symtab_entry>();
        const symtab_entry* const namesake = sym_defined_in(oo_class_member_table(space_in(fresh.value)), name->text());
        const auto is_defined = [](held value) { return is_tfn(value) || is_dfn(value); };
        if (!namesake || !is_defined(name->value) || !is_defined(namesake->value) || name->value == namesake->value)
            continue;
        const temp_entry keep{pock_share(namesake->value)};
        functions.push_shared(name->value);
        functions.push_shared(keep.value);
    }
}

// What a refix does to the workspace, once all that it needs to know is listed.
class refix {
    exchange spaces_;                       // goes back when something fails
    exchange merged_;                       // isn't taken back: see `merged` in the header
    held_list changed_classes_, including_; // spaces that classes include

    void add_to(exchange& spaces, const slot& old, const slot& fresh) {
        spaces.add(old.value, fresh.value);
        spaces.add(space_in(old.value)->reference, space_in(fresh.value)->reference);
        if (const class_level* const own = oo_first_level(space_in(old.value)))
            spaces.add(own->place(), oo_first_level(space_in(fresh.value))->place());
    }
    void replace() {
        spaces_.move_local_names();
        spaces_.replace_everywhere();
    }

  public:
    void add(const slot& old, const slot& fresh, bool only_merged) {
        add_to(only_merged ? merged_ : spaces_, old, fresh);
        if (ns_has_flag(fresh.value, space_flag::is_class)) changed_classes_.push_shared(fresh.value);
        if (ns_has_flag(old.value, space_flag::included)) including_.push_shared(fresh.value);
    }

    void carry_out() {
        try {
            merged_.move_local_names();
            merged_.replace_everywhere();
            replace();
            for (word i = 0; i < including_.size(); ++i)
                oo_renew_includes(temp_entry{pock_share(including_[i])}, changed_classes_);
            for (word i = 0; i < changed_classes_.size(); ++i) // a base that is still unknown leaves the chain short
                err_guard([&] { oo_resolve_bases(temp_entry{pock_share(changed_classes_[i])}); });
            renew_instances(changed_classes_);
        } catch (...) {
            spaces_.reverse();
            replace();
            held_list as_before;
            for (word i = 0; i < including_.size(); ++i) // these are the old ones by now
                oo_renew_includes(temp_entry{pock_share(including_[i])}, as_before);
            throw;
        }
    }
};

} // namespace

void oo_refix_classes(held_list& replaced, held_list& merged) {
    if (replaced.empty() && merged.empty()) return;
    const ws_uninterrupted whole;
    held_list functions;
    {
        const global_view without_locals;
        refix changes;
        for (held_list* const pairs : {&replaced, &merged})
            for (word i = 0; i < pairs->size(); i += 2) {
                const temp_entry old{pock_share((*pairs)[i])}, fresh{pock_share((*pairs)[i + 1])};
                pair_functions(old, fresh, functions);
                changes.add(old, fresh, pairs == &merged);
            }
        changes.carry_out();
    }
    const ws_reserve room; // there is no way back any more
    while (!functions.empty()) {
        temp_entry fresh{functions.pop()}, old{functions.pop()};
        if (tfn_is_suspended(old)) tfn_replace_functions(old, fresh);
    }
}

void oo_renew_instances(held_list& changed_classes) {
    const ws_uninterrupted whole;
    const global_view without_locals;
    renew_instances(changed_classes);
}

} // namespace zalvor
