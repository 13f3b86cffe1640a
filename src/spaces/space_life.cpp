// When a namespace goes. Its record and its reference object hold each other, and every name in it holds the reference,
// so counts alone never fall to 0: what counts is whether anything outside the space still refers into it.
#include "spaces/space_life.h"

#include "memory/heap/batch.h"
#include "memory/heap/release.h"
#include "memory/heap/weak_references.h"
#include "spaces/space_parts.h"

#include <unordered_map>
#include <vector>

namespace zalvor {

namespace {

bool ns_encloses_current(const space_record* space) {
    return ns_is_within(reg.current_space.as<space_record>(), const_cast<space_record*>(space));
}

bool is_lent_by_class(const symtab_entry* entry) {
    constexpr word both = entry_mark::member | entry_mark::shared;
    return (entry->type & (both | symtab_entry::localised)) == both && exec_is_cell(entry->value);
}

// The pockets that a space and the spaces in it hold, and how often each is referred to from elsewhere. The space is
// garbage when none of those that are leads back to it.
class space_contents {
  public:
    explicit space_contents(space_record* space) : space_(space) {
        outside_.emplace(space, space->count);
        waiting_.push_back(space);
        follow([](space_contents& all, pocket* p) {
            const auto [place, is_new] = all.outside_.emplace(p, p->count);
            --place->second;
            return is_new;
        });
    }

    bool is_garbage() {
        if (outside_[space_] > 0 || outside_[space_->reference.get()] > 0) return false;
        for (const auto& [p, outside] : outside_)
            if (outside > 0) waiting_.push_back(p);
        follow([](space_contents& all, pocket* p) { return std::exchange(all.outside_[p], 1) <= 0; });
        return outside_[space_] <= 0;
    }

    bool queue_destructors() const {
        bool any = false;
        for (const auto& [p, outside] : outside_)
            if (p->whole_type() == space_record::type_word)
                any |= oo_queue_for_destruction(static_cast<space_record*>(p));
        return any;
    }

  private:
    using meeting = bool (*)(space_contents&, pocket*); // true: it is to be entered
    static inline space_contents* walking;              // walkers carry no argument
    space_record* space_;
    std::unordered_map<pocket*, std::int64_t> outside_;
    std::vector<pocket*> waiting_;
    meeting meet_ = nullptr;

    void follow(meeting meet) {
        meet_ = meet;
        walking = this;
        while (!waiting_.empty()) {
            pocket* p = waiting_.back();
            waiting_.pop_back();
            enter(p);
        }
    }

    bool belongs(held h) const {
        if (h->is_plain() || h->kind() == pocket_class::name) return false; // names are met through their table
        return !ns_is_space(h) || ns_is_within(ns_deref_space(h), space_);
    }

    static void pointer(held& h) {
        if (h.is_pocket() && walking->belongs(h) && walking->meet_(*walking, h.get()))
            walking->waiting_.push_back(h.get());
    }

    // Code holds no spaces, and a frame's link leads down the stack: neither is worth the walk.
    static void enter(pocket* p) {
        if (p->kind() == pocket_class::function) return pointer(static_cast<function_object*>(p)->space);
        if (is_dfn(p)) {
            const auto f = static_cast<dfn_frame*>(p);
            for (held* part : {&f->alpha, &f->omega, &f->alpha_alpha, &f->omega_omega, &f->parent}) pointer(*part);
            return;
        }
        ws_walk_pocket(pointer, p);
        if (p->whole_type() == space_record::type_word) enter_table(static_cast<space_record*>(p)->table);
        if (p->whole_type() == class_level::type_word) enter_table(static_cast<class_level*>(p)->table);
    }

    static void enter_table(held sentinel) {
        const auto table = sentinel.as<symtab_entry>();
        if (!table) return;
        pointer(table->owner);
        sym_each_entry(table, [](symtab_entry* e) {
            pointer(e->owner);
            if (!is_lent_by_class(e)) pointer(e->value);
        });
    }
};

// Nothing refers to its owner but the table itself, its names, the properties that only they hold, and so many others.
inline bool is_only_user_of_owner(held table, word others) {
    const held owner = table.as<symtab_entry>()->owner;
    word count = 1 + others;
    sym_each_entry(table, [&](const symtab_entry* e) {
        count += e->owner == owner;
        if (e->classified() != name_class::property) return;
        const property_cell* const property = oo_cell<property_cell>(e->value);
        count += property && property->count == 1 && property->place == owner;
    });
    return owner->count == count;
}

// Nothing leads to such a space, whatever it holds: only its record and its own names know its reference objects.
bool is_known_only_to_itself(const space_record* space) {
    for (const class_level* level = oo_first_level(space); level; level = level->next())
        if (!is_only_user_of_owner(level->table, 0)) return false;
    return is_only_user_of_owner(space->table, 1);
}

// A release cannot fail: without room for the count, the space waits for the next compaction.
bool may_go(space_record* space) try {
    if (is_known_only_to_itself(space)) return !oo_queue_for_destruction(space);
    space_contents contents(space);
    return contents.is_garbage() && !contents.queue_destructors();
} catch (const std::bad_alloc&) {
    return false;
}

void disconnect(space_ref* reference) {
    --std::exchange(reference->record, held{})->count;
    reference->type = frame_type(frame_kind::other, entry::none); // whoever still has it finds no space there
}

// A record of the space's own, which holds nothing any more.
void release_emptied(held& part) {
    part->count == 1 ? ws_free_in_batch(std::exchange(part, held{}).get()) : pock_release(part);
}

// The class of an instance keeps those of its levels, and will be asked whether it may go.
void release_class_of_level(held& of_class, const space_record* space) {
    if (space->flags & space_flag::is_instance && of_class->count > 1)
        --std::exchange(of_class, held{})->count;
    else
        pock_release(of_class);
}

// Hands on its reference to the next.
held release_level(held record, const space_record* of) {
    const auto level = record.as<class_level>();
    const held next = std::exchange(level->link, held{});
    held place = pock_share(level->place());
    disconnect(place.as<level_ref>());
    sym_release_table(level->table);
    release_class_of_level(level->space, of);
    release_class_of_level(place.as<level_ref>()->of_class, of);
    pock_release(level->variables);
    pock_release(level->includes);
    release_emptied(place);
    release_emptied(record);
    return next;
}

void release_parts(space_record* s) {
    weak_ref_forget(s);
    sym_release_table(s->table);
    if (s->class_info)
        for (held level = std::exchange(oo_info(s)->levels, held{}); level;) level = release_level(level, s);
    for (held* part : {&s->variables, &s->own_name, &s->interface_info, &s->class_info, &s->display_form})
        pock_release(*part);
}

// A space takes others with it, and these again. Those far down such a chain wait until the first has gone.
class collector {
  public:
    static bool postpones(space_record* s) noexcept {
        constexpr unsigned deepest = 32;
        if (depth_ < deepest) return false;
        try {
            postponed_.push_back(s);
            ++s->count;
        } catch (const std::bad_alloc&) { // then until the next compaction
        }
        return true;
    }

    static void collect(space_record* s) {
        ++depth_;
        release_parts(s);
        while (depth_ == 1 && !postponed_.empty()) {
            held next = postponed_.back();
            postponed_.pop_back();
            pock_release(next);
        }
        --depth_;
    }

  private:
    static inline unsigned depth_ = 0;
    static inline std::vector<held> postponed_;
};

[[gnu::noinline]] bool has_gone(space_record* s) {
    const auto reference = s->reference.as<space_ref>();
    if (!reference || reference->record != held(s) || ns_encloses_current(s)) return false;
    if (collector::postpones(s) || !may_go(s)) return false;
    collector::collect(s);
    return true;
}

} // namespace

bool ns_is_held_elsewhere(const pocket* p) {
    if (p->whole_type() == space_record::type_word) return ns_is_kept(static_cast<const space_record*>(p), 1);
    return ns_is_kept(static_cast<const space_ref*>(p)->record.as<space_record>(), 0);
}

pocket* ns_release_space(pocket* p) {
    for (auto s = static_cast<space_record*>(p); s && !(s->flags & space_record::root); s = ns_parent_of(s)) {
        if (!s->table || s->count != ns_own_references(s) || !has_gone(s)) continue;
        if (s->count != 1) return nullptr;
        disconnect(s->reference.as<space_ref>());
        release_emptied(s->reference);
        return ws_vacated = s;
    }
    return nullptr;
}

} // namespace zalvor
