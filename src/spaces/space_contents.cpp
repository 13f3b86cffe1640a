#include "spaces/space_contents.h"

#include "memory/heap/release.h"
#include "memory/object_table.h"
#include "spaces/levels.h"
#include "spaces/space.h"
#include "spaces/space_life.h"

#include <algorithm>
#include <limits>
#include <random>

namespace zalvor {

namespace {

// A shared field or property is one cell, which a class and its instances hold. What it leads to is the class's.
bool is_lent_by_class(const symtab_entry* entry) {
    constexpr word both = entry_mark::member | entry_mark::shared;
    return (entry->type & (both | symtab_entry::localised)) == both && exec_is_cell(entry->value);
}

bool shows_its_end(const space_record* space) { // a destructor runs, or a window closes
    constexpr word of_interest = space_record::has_destructor | space_record::is_class;
    return space->interface_info || (space->flags & of_interest) == space_record::has_destructor;
}

} // namespace

bool ns_is_led_to_by_names(const space_record* space) {
    constexpr word lasting = space_record::root | space_record::top_level | space_record::hidden;
    for (; space && !(space->flags & lasting); space = ns_parent_of(space))
        if (!ns_naming_entry(space)) return false;
    return space;
}

space_contents::space_contents(space_record* space)
    : around_(space), most_pockets_(std::numeric_limits<std::int64_t>::max()) {
    add(space, 0);
    count_references();
}

space_contents::space_contents(std::span<space_record* const> spaces, std::int64_t most_pockets)
    : most_pockets_(most_pockets) {
    for (space_record* const space : spaces) add(space, 1);
    count_references();
}

void space_contents::add(space_record* space, word references_of_caller) {
    const auto [place, is_new] = outside_.emplace(space, space->count);
    place->second -= std::int64_t(references_of_caller);
    if (is_new) waiting_.push_back(space);
}

void space_contents::count_references() {
    follow([](space_contents& all, pocket* p) {
        const auto [place, is_new] = all.outside_.emplace(p, p->count);
        --place->second;
        return is_new;
    });
}

// Who holds a GUI object's pocket from elsewhere, as an event does that waits, keeps no object alive.
pocket* space_contents::find_living(space_record* sought) {
    if (std::exchange(knows_living_, true)) return nullptr;
    for (const auto& [p, outside] : outside_)
        if (outside > 0 && p->whole_type() != object_pocket::type_word) waiting_.push_back(p);
    // Who lets go of one after the other, in whichever order, then rarely meets the one that is found.
    static std::minstd_rand any_order;
    std::ranges::shuffle(waiting_, any_order);
    // Arrays come first: an object is more often tied to others while somebody works with it, and then seems used.
    std::ranges::partition(waiting_, [](const pocket* p) { return !p->is_nested(); });
    const auto live_on = [](space_contents& all, pocket* p) {
        std::int64_t& outside = all.outside_[p];
        return outside <= 0 && (outside = 1);
    };
    while (!waiting_.empty()) {
        pocket* const used = waiting_.back();
        follow(live_on, waiting_.size() - 1);
        if (sought && outside_[sought] > 0) return used;
    }
    return nullptr;
}

pocket* space_contents::use_of(space_record* space) {
    for (pocket* const p : {static_cast<pocket*>(space), space->reference.get()})
        if (outside_[p] > 0) return p;
    return find_living(space);
}

std::vector<space_record*> space_contents::garbage() {
    std::vector<space_record*> spaces;
    if (size() > most_pockets_) return spaces;
    find_living(nullptr);
    for (const auto& [p, outside] : outside_)
        if (outside <= 0 && p->whole_type() == space_record::type_word) spaces.push_back(static_cast<space_record*>(p));
    std::ranges::sort(spaces); // destructors run in the same order each time
    return spaces;
}

void space_contents::follow(meeting meet, std::size_t waiting_before) {
    meet_ = meet;
    walking = this;
    while (waiting_.size() > waiting_before && size() <= most_pockets_) {
        pocket* p = waiting_.back();
        waiting_.pop_back();
        enter(p);
    }
}

bool space_contents::belongs(held value) {
    if (value->is_plain() || value->kind() == pocket_class::name) return false; // names are met through their table
    if (!ns_is_space(value)) return true;
    const space_record* const space = ns_deref_space(value);
    if (!around_) return !ns_is_led_to_by_names(space);
    if (space && shows_its_end(space) && !ns_is_within(ns_parent_of(around_), space)) is_only_data_ = false;
    return ns_is_within(space, around_);
}

void space_contents::pointer(held& value) {
    if (value.is_pocket() && walking->belongs(value) && walking->meet_(*walking, value.get()))
        walking->waiting_.push_back(value.get());
}

// Code holds no spaces, and a frame's link leads down the stack: neither is worth the walk.
void space_contents::enter(pocket* p) {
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

void space_contents::enter_table(held sentinel) {
    const auto table = sentinel.as<symtab_entry>();
    if (!table) return;
    pointer(table->owner);
    sym_each_entry(table, [](symtab_entry* e) {
        pointer(e->owner);
        if (!is_lent_by_class(e)) pointer(e->value);
    });
}

} // namespace zalvor
