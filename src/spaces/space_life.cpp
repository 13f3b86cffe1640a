// When a namespace goes. Its record and its reference object hold each other, and every name in it holds the reference,
// so counts alone never fall to 0: what counts is whether anything outside the space still refers into it.
#include "spaces/space_life.h"

#include "memory/heap/batch.h"
#include "memory/heap/release.h"
#include "memory/heap/weak_references.h"
#include "spaces/space_contents.h"
#include "spaces/space_parts.h"

#include <algorithm>
#include <vector>

namespace zalvor {

namespace {

bool ns_encloses_current(const space_record* space) {
    return ns_is_within(reg.current_space.as<space_record>(), const_cast<space_record*>(space));
}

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

bool queue_destructors(const std::vector<space_record*>& garbage) { // true: some live on until theirs have run
    return std::ranges::count_if(garbage, oo_queue_for_destruction) > 0;
}

// Who works with the objects in a nameless space lets go of one at each step, and each time that space is asked whether
// it may go, too. Once searches through all that it holds have taken long, it stays while what the last one found is
// used as before. By now that may be its own contents alone, which then wait for the next compaction: so this is for
// data, whose end nobody notices.
constexpr std::int64_t quick_search = 100, long_searches = 10'000; // pockets
constexpr unsigned note_shift = 32;

[[gnu::no_sanitize("address")]] bool is_used_as_before(const space_record* space) {
    const auto known = weak_uses.find(space);
    if (known == weak_uses.end() || known->second.pockets_met < long_searches) return false;
    const weak_use& use = known->second;
    return use.of->length < 0 && use.of->type >> note_shift == use.note && use.of->count > use.references_from_within;
}

void remember_use(const space_record* space, pocket* p, space_contents& contents) {
    static std::uint32_t latest = 0;
    if (!p->is_nested() && p->whole_type() != space_record::type_word) return; // others have notes of their own
    p->type = std::uint32_t(p->type) | word(++latest) << note_shift;
    weak_use& use = weak_uses[space];
    use = {p, contents.references_within(p), latest, use.pockets_met + contents.size()};
}

// A release cannot fail: without room for the count, the space waits for the next compaction.
bool may_go(space_record* space) try {
    if (is_used_as_before(space)) return false;
    if (is_known_only_to_itself(space)) return !oo_queue_for_destruction(space);
    space_contents contents(space);
    pocket* const used = contents.use_of(space);
    if (used && contents.is_only_data() && contents.size() > quick_search) remember_use(space, used, contents);
    return !used && !queue_destructors(contents.garbage());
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

// It and its reference object hold only each other.
void part_from_reference(space_record* s) {
    disconnect(s->reference.as<space_ref>());
    release_emptied(s->reference);
}

// Gives back a reference to a space that may have been taken down meanwhile.
void give_back(space_record* s) {
    constexpr word of_reference_and_caller = 2;
    if (!s->table && s->reference && s->count == of_reference_and_caller) part_from_reference(s);
    held last = s;
    pock_release(last);
}

// How many pockets the searches for lost spaces may meet: many now and then, and for a program that erases references
// to living objects again and again no more than it will hardly notice.
class search_budget {
  public:
    static constexpr std::int64_t for_erasing = 50, for_looking = 1000;

    void earn(std::int64_t pockets) { left_ = std::min(left_ + pockets, most); }
    std::int64_t left() const { return left_ < saved_up_for_ ? 0 : left_; }
    void spend(std::int64_t pockets) {
        saved_up_for_ = pockets > left_ ? std::min(2 * pockets, most) : 0; // it has given up
        left_ = std::max<std::int64_t>(left_ - pockets, 0);
    }

  private:
    static constexpr std::int64_t most = 500'000;
    std::int64_t left_ = most, saved_up_for_ = 0;
} budget;

void free_lost(const std::vector<space_record*>& released) try {
    std::vector<space_record*> unnamed;
    std::ranges::copy_if(released, std::back_inserter(unnamed),
                         [](const space_record* s) { return s->table && !ns_is_led_to_by_names(s); });
    if (unnamed.empty() || budget.left() == 0) return;
    space_contents contents(unnamed, budget.left());
    budget.spend(contents.size());
    const std::vector<space_record*> garbage = contents.garbage();
    if (queue_destructors(garbage)) return;
    for (space_record* const s : garbage) ++s->count;
    for (space_record* const s : garbage)
        if (s->table) collector::collect(s); // else it went with one before it, as a control does with its form
    std::ranges::for_each(garbage, give_back);
} catch (const std::bad_alloc&) { // then they wait for the next compaction
}

} // namespace

void ns_free_lost(std::vector<space_record*> spaces) {
    budget.earn(budget.for_looking);
    for (space_record* const s : spaces) ++s->count;
    free_lost(spaces);
    std::ranges::for_each(spaces, give_back);
}

erased_value::erased_value(held value) {
    if (!value.is_pocket() || value->is_plain()) return;
    word items_to_see = 10'000; // of arrays, which may be large, or share their items again and again
    for (std::vector<held> waiting{value}; !waiting.empty();) {
        value = waiting.back();
        waiting.pop_back();
        if (ns_is_space(value) && ns_deref_space(value)) {
            spaces_.push_back(ns_deref_space(value));
            ++spaces_.back()->count;
        } else if (value->is_nested()) {
            const word count = std::min(value->item_count(), items_to_see);
            items_to_see -= count;
            std::ranges::copy_if(std::span(value->items(), count), std::back_inserter(waiting),
                                 [](held item) { return !item->is_plain(); });
        }
    }
}

erased_value::~erased_value() {
    if (spaces_.empty()) return;
    budget.earn(budget.for_erasing);
    free_lost(spaces_);
    std::ranges::for_each(spaces_, give_back);
}

bool ns_is_held_elsewhere(const pocket* p) {
    if (p->whole_type() == space_record::type_word) return ns_is_kept(static_cast<const space_record*>(p), 1);
    return ns_is_kept(static_cast<const space_ref*>(p)->record.as<space_record>(), 0);
}

// A space keeps those around it: after x←a.b ⋄ ⎕EX'a' the space a goes only when x does.
pocket* ns_release_space(pocket* p) {
    for (auto s = static_cast<space_record*>(p); s && !(s->flags & space_record::root); s = ns_parent_of(s)) {
        if (!s->table || s->count != ns_own_references(s) || !has_gone(s)) continue;
        if (s->count != 1) return nullptr;
        part_from_reference(s);
        return ws_vacated = s;
    }
    return nullptr;
}

} // namespace zalvor
