/*
 * Copies values, names and spaces from a source image into the active heap, keeping shared values
 * shared and circles closed. `begin` makes a copy whose pointers are still empty and puts it in
 * `unfilled_`, with its original at the same place in `originals_`; `fill_all` works these two
 * lists off, and filling may lengthen them. `copies_` leads from an original to its place in
 * `made_`, which keeps the copy alive. Links to parents and to the spaces of functions wait in
 * `late_links_` for `finish`, which has to follow the last move.
 */
#include "files/workspace/wsmove.h"

#include "core/functions/function_links.h"
#include "data/serial/partner_records.h"
#include "data/serial/vetting.h"
#include "files/component/quadxt.h"
#include "files/workspace/image/image_check.h"
#include "files/workspace/refusal.h"
#include "memory/compact.h"
#include "memory/constants.h"
#include "memory/heap/resources.h"
#include "memory/tables/pool.h"
#include "memory/values/pockutil.h"
#include "spaces/levels.h"
#include "spaces/sysvars/quadvar.h"

#include <cstring>

namespace zalvor {

namespace {

bool is_fixed(const space_record* space) { return space->flags & record::fixed_spaces; }
// Places within a block are kept as word numbers and not as addresses, since the same number finds
// the pointer in the original and in its copy.
word number_in(const pocket* p, const held& pointer) { return &pointer.bits - p->words(); }
held& word_of(held p, word number) { return p.as<held>()[number]; }

// Merges free neighbours on its way: 30 free words before 50 free ones satisfy a request for 70.
// The walk starts at the rover and ends at the block of length 0, so it may miss room that lies
// before the rover. That only leads the caller to compact.
bool has_free_block(std::int64_t words) { // where the next allocations look for one
    for (pocket* b = ws_heap.rover; b->length != 0; b = ws_after(b, b->block_words())) {
        if (b->length > 0) ws_coalesce_after(b);
        if (b->length >= words) return true;
    }
    return false;
}

} // namespace

image_mover::image_mover(const heap_image& source, leaves how)
    : source_(source), leaves_(how), policy_(image_policy_for(source)), home_(pock_share(reg.current_space)) {
    if (!source.intact) return;
    for (const auto known : {&register_block::scalar_zero, &register_block::scalar_one}) // told by their addresses
        if (source.roots.*known) remember((source.roots.*known).get(), reg.*known);
}

// Asks for as many words as the source has, in one step before the copying instead of many small
// ones during it.
void image_mover::make_room_for_all() const {
    const auto words = std::int64_t(source_.bytes() / sizeof(word));
    if (has_free_block(words)) return;
    ws_compact();
    ws_extend(0, std::max(words, ws_growth_step(words))); // more copies may follow
}

// The result is borrowed: `made_` owns it, and a caller that keeps it must share it. It is empty
// if p has no copy yet.
held image_mover::copy_of(const pocket* p) const {
    const auto found = copies_.find(p);
    return found == copies_.end() ? held{} : made_[found->second];
}

void image_mover::remember(const pocket* p, held copy) {
    copies_[p] = made_.size();
    made_.push_shared(copy);
}

std::u16string image_mover::name_of(const symtab_entry* source) const {
    // With has_owner the first of these words is the owner's pointer, and the text begins one word
    // later. The end of the block bounds the reading if no zero ends the name.
    const word* const first = source->type & symtab_entry::has_owner ? &source->owner.bits + 1 : &source->owner.bits;
    const word bytes = std::max<std::int64_t>(source->words() + source->block_words() - first, 0) * sizeof(word);
    std::u16string name;
    if (source->type & symtab_entry::wide_name) {
        const std::u16string_view all(reinterpret_cast<const char16_t*>(first), bytes / sizeof(char16_t));
        return std::u16string(all.substr(0, all.find(u'\0')));
    }
    for (const std::uint8_t place : std::span(reinterpret_cast<const std::uint8_t*>(first), bytes)) {
        if (place == 0) break;
        name += char16_t(policy_->characters[place]);
    }
    return name;
}

// Each before those below it, so that a table that is filled in this order needs no balancing.
std::vector<const symtab_entry*> image_mover::names_in(held table) const {
    std::vector<const symtab_entry*> names;
    ws_require(vet_is_symbol(table));
    // The tree hangs on the left of the sentinel. The right branch is pushed first and the left
    // one popped first, so M with C and X below it gives M, C, X. A threaded right pointer is no
    // child and isn't followed.
    std::vector<held> waiting{table.as<symtab_entry>()->left};
    for (word steps = source_.bytes() / sizeof(word); !waiting.empty();) {
        const held next = waiting.back();
        waiting.pop_back();
        if (next.empty()) continue;
        ws_require(steps-- > 0 && vet_is_symbol(next)); // a forged tree may have a circle
        const auto e = next.as<symtab_entry>();
        if (e->value && e->classified() != name_class::undefined) names.push_back(e);
        if (!(e->type & symtab_entry::threaded)) waiting.push_back(e->right);
        waiting.push_back(e->left);
    }
    return names;
}

std::vector<const symtab_entry*> image_mover::names_of(const space_record* source) const {
    return names_in(source->table);
}

const symtab_entry* image_mover::find(const space_record* source, std::u16string_view name) const {
    if (source_.intact) {
        const symtab_entry* const found = sym_lookup_in_table(source->table.as<symtab_entry>(), name, true);
        return found && found->value ? found : nullptr;
    }
    // Without an intact image the order of the tree isn't relied on: the names are translated and
    // compared one by one.
    for (const symtab_entry* entry : names_of(source))
        if (name_of(entry) == name) return entry;
    return nullptr;
}

// The copy of a value; if it is new, its pointers are still to be filled. One reference for the caller.
held image_mover::begin(held value) {
    if (!value.is_pocket()) return value;
    const pocket* const p = value.get();
    // A block with a single reference can be met only once, so it is neither looked up nor
    // remembered.
    const bool may_come_again = p->count > 1;
    if (const held known = may_come_again ? copy_of(p) : held{}) return pock_share(known);
    policy_->check(p);
    if (const space_record* space = heap_image::space_in(p)) {
        const temp_entry record{begin_space(space)};
        // begin_space makes the copies of class levels known, so this lookup must follow it. A
        // pointer to a level's place gets the place in the copy, one to the record gets the
        // record, and any other gets the space's reference.
        if (const held level = copy_of(p)) return pock_share(level);
        return pock_share(space == p ? record.value : record.value.as<space_record>()->reference);
    }
    temp_entry made{begin_new(p)};
    if (may_come_again && ws_in_heap(made.get())) remember(p, made.value);
    return made.give();
}

held image_mover::begin_new(const pocket* p) {
    const bool is_leaf = p->is_plain() || p->kind() == pocket_class::code;
    if (is_leaf && leaves_ == leaves::shared) return pock_share(p);
    if (p->is_plain()) return begin_array(p);
    if (p->kind() == pocket_class::name)
        return pool_is_node(p) ? begin_constant(p) : begin_name(static_cast<const symtab_entry*>(p));
    if (p->whole_type() == null_type_word) return ws_constant(constant::empty_reference);
    temp_entry made{begin_copy(p)};
    if (is_leaf) return made.give();
    unfilled_.push_shared(made.value);
    originals_.push_back(p);
    return made.give();
}

held image_mover::begin_array(const pocket* p) {
    temp_entry made;
    pocket* const copy = pock_new_shaped(made, p->element(), p->rank(), p->shape());
    // Items may be smaller than a byte, so the bits are rounded up: 10 items of 1 bit take (10 +
    // 7) / 8 = 2 bytes, 3 items of 64 bits take (192 + 7) / 8 = 24.
    std::memcpy(copy->data(), p->data(), ((p->item_count() << info_of(p->element()).log2_bits) + 7) / 8);
    policy_->adopt_items(made, p);
    return made.give();
}

held image_mover::begin_copy(const pocket* p) {
    const bool function = p->kind() == pocket_class::function; // older ones are shorter
    const std::int64_t words = p->block_words(), length = function ? words_in<function_object> : words;
    pocket* const copy = ws_alloc(length);
    // The first two words belong to the new block, so copying starts at word 2. Beyond the length
    // of an older, shorter function the words stay zero.
    std::fill(copy->words() + 1, copy->words() + length, 0);
    std::copy(p->words() + 2, p->words() + std::min(words, length), copy->words() + 2);
    copy->count = 1;
    if (function) static_cast<function_object*>(copy)->take_newest_layout();
    // Pointers begin empty: `fill` sets them. In an older function some of these words are no pointers yet, and may
    // hold anything.
    each_pointer(copy, [function](held& pointer) { pointer = function || pointer.is_pocket() ? held{} : pointer; });
    if (p->is_nested()) copy->type = policy_->nested_type(p);
    qf_xt_dissociate(copy);
    rt_res_count_copy(copy);
    if (is_dfn(copy))
        record::make_bare(*static_cast<dfn_frame*>(copy),
                          source_.current ? record::compiled::kept : record::compiled::dropped);
    return copy;
}

held image_mover::begin_name(const symtab_entry* name) {
    if (name->classified() == name_class::system) {
        ws_require(name->system_slot() < sysvar::count);
        return pock_share((*reg.system_names.as<pocket_list>())[name->system_slot()]);
    }
    const std::u16string text = name_of(name);
    ws_require(!text.empty() && text[0] != u'\uFFFF'); // so begins the name of a table's sentinel
    const held owner = name->type & symtab_entry::has_owner ? copy_of(heap_image::space_in(name->owner)) : held{};
    // This may leave another space current, so a caller that goes on looking up names must enter
    // its own place again. If the owner hasn't come, the name is made in the space the mover goes
    // back to.
    if (owner)
        ns_switch_to_space(owner);
    else
        back_.go_back();
    return pock_share(sym_lookup(text, insert::yes));
}

held image_mover::begin_constant(const pocket* node) {
    const held value = static_cast<const pool_node*>(node)->value;
    ws_require(value.is_pocket() && value->is_array());
    temp_entry copy{value->is_plain() ? begin_array(value.get()) : begin(value)};
    return copy->is_plain() ? pock_share(pool_intern(pool_mode::insert, copy)) : pool_loose_node(copy);
}

held image_mover::begin_space(const space_record* space) {
    // Root and ⎕SE exist here already and are not made anew: what pointed to the source's now
    // points to ours.
    if (is_fixed(space))
        return pock_share(space->flags & space_record::root ? reg.root_space : *sysfn_sysvar_slot(sysvar::se));
    if (const held known = copy_of(space)) return pock_share(known);
    const bool has_class = policy_->brings_class(space);
    ns_switch_to_space(reg.root_space);
    temp_entry made{ns_create_space(nullptr)};
    // Remembered before its classes and contents are looked at, so that a circle leading back here
    // finds the copy and ends.
    remember(space, made.value);
    spaces_.push_back(space);
    made.value.as<space_record>()->flags = policy_->marks(space->flags);
    // Under `home_` for the time being. If a.b is copied and a isn't, b stays there; if a comes as
    // well, `finish` puts b under it.
    ns_set_parent(made.value.as<space_record>(), home_.value.as<space_record>());
    link_later(made.value, made.value.as<space_record>()->parent, space->parent);
    unfilled_.push_shared(made.value);
    originals_.push_back(space);
    if (has_class) begin_classes(space, made);
    return made.give();
}

// Class levels hold tables of names, and so are made anew. The classes of an instance's levels are copied, too. A class
// has only a level for itself, whose copy begin_space knows already: that ends the recursion.
void image_mover::begin_classes(const space_record* space, const slot& copy) {
    oo_give_class_info(copy);
    unfilled_.push_shared(copy.value.as<space_record>()->class_info);
    originals_.push_back(space->class_info.get());
    for (const class_level* level = oo_first_level(space); level; level = level->next()) {
        const temp_entry of_class{begin_space(heap_image::space_in(level->space))};
        const temp_entry made{oo_add_class_level(copy, of_class, reg.space_variables)};
        remember(level->place().get(), made.value.as<class_level>()->place());
        unfilled_.push_shared(made.value);
        originals_.push_back(level);
    }
}

// An empty link gets the home space at once, so it leads somewhere even if the real space doesn't
// come. The size of `made_` is read before the push, and so is the number the holder gets.
void image_mover::link_later(held holder, held& link, held space) {
    if (link.empty()) link = pock_share(home_.value.as<space_record>()->reference);
    const space_record* const source = heap_image::space_in(space);
    if (!source) return;
    late_links_.push_back({made_.size(), number_in(holder.get(), link), source});
    made_.push_shared(holder);
}

// What belongs to a call or to the source's tables, and what is made again when it is needed.
bool image_mover::stays_behind(const pocket* p, const held& pointer) {
    // Asked only about pointers that are pockets, as it looks through them. Much of what is held
    // back in a space is set elsewhere: the parent by begin_space and `finish`, the names by
    // fill_names, the class data by begin_classes, the variables by fill_all. Bytecode stays
    // behind when the source isn't current, and bytecode_discarded keeps note of that for the
    // report.
    const auto is_bytecode = [&](const held& place) {
        if (&pointer == &place && !source_.current) bytecode_discarded = true;
        return &pointer == &place && !source_.current;
    };
    if (p->kind() == pocket_class::function) {
        const auto f = static_cast<const function_object*>(p);
        return is_bytecode(f->compiled) || &pointer == &f->space || &pointer == &f->locals;
    }
    if (is_dfn(p)) {
        const auto f = static_cast<const dfn_frame*>(p);
        return is_bytecode(f->bytecode) || !(record::dfn_carries(f, &pointer) || &pointer == &f->bytecode);
    }
    if (pointer->whole_type() == class_level::type_word) return true;
    if (p->whole_type() == class_level::type_word) return &pointer == &static_cast<const class_level*>(p)->table;
    if (p->whole_type() == space_record::type_word) {
        const auto s = static_cast<const space_record*>(p);
        if (&pointer == &s->display_form) return !pointer->is_character();
        if (&pointer == &s->own_name) return is_fixed(s) || !vet_is_symbol(pointer);
        return &pointer == &s->parent || &pointer == &s->table || &pointer == &s->variables ||
               &pointer == &s->reference || &pointer == &s->class_info || &pointer == &s->pinned_link;
    }
    if (p->kind() == pocket_class::code_cell && p->type & code_cell::with_search_table)
        return &pointer == &static_cast<const code_cell*>(p)->right;
    return p->kind() == pocket_class::record && record_class(p) == frame_kind::context &&
           &pointer == &static_cast<const si_frame*>(p)->link;
}

void image_mover::fill(slot& copy, const pocket* p) {
    const auto fill_word = [&](const held& pointer) {
        if (!pointer.is_pocket() || stays_behind(p, pointer) || !policy_->brings(p, pointer)) return;
        // The word in the copy is sought only after `begin` has returned, so no address is held
        // while it allocates. The swap puts the new reference in, and what was there is released
        // with `made`.
        temp_entry made{begin(pointer)};
        std::swap(word_of(copy.value, number_in(p, pointer)), made.value);
    };
    each_pointer(p, fill_word, wsfile_walker_for(source_, p));
    if (p->kind() != pocket_class::function) return;
    const held space = p->type & function_object::has_space ? static_cast<const function_object*>(p)->space : held{};
    link_later(copy.value, copy.value.as<function_object>()->space, space);
}

void image_mover::give_value(slot& entry, const symtab_entry* source, held value) const {
    constexpr word kept = entry_mark::all | symtab_entry::may_trigger;
    temp_entry old{value};
    // A label means something only inside its function, so its value arrives as a variable.
    const name_class as = source->classified() == name_class::label ? name_class::variable : source->classified();
    const auto name = entry.value.as<symtab_entry>();
    std::swap(name->value, old.value);
    name->classify(as);
    name->type |= policy_->marks(source->type & kept);
}

void image_mover::fill_names(held place, held table) {
    std::vector<const symtab_entry*> names = names_in(table);
    std::erase_if(names, [this](const symtab_entry* name) { return !policy_->brings_name(name); });
    held_list entries;
    ns_enter_place(place);
    reg.current_table->type |= table->type & symtab_entry::may_trigger;
    // All entries are looked up before the first value is begun, because `begin` may make another
    // space current, and the names that follow would land there.
    for (const symtab_entry* name : names) {
        const std::u16string text = name_of(name);
        policy_->check_name(text, name);
        entries.push_shared(sym_lookup(text, insert::yes));
    }
    for (word i = 0; i < names.size(); ++i) {
        temp_entry entry{pock_share(entries[i])};
        give_value(entry, names[i], begin(names[i]->value));
    }
}

// Filling one pair may begin more copies, so the loop runs until nothing new turns up. Deep
// nesting lengthens the lists and not the native stack.
void image_mover::fill_all() {
    held_list variables; // spaces and their system variables, which must be whole before they are in force
    while (!originals_.empty()) {
        const pocket* const p = originals_.back();
        originals_.pop_back();
        temp_entry copy{unfilled_.pop()};
        if (p->whole_type() == class_level::type_word)
            fill_names(copy.value.as<class_level>()->place(), static_cast<const class_level*>(p)->table);
        if (p->whole_type() != space_record::type_word) {
            fill(copy, p);
            continue;
        }
        const auto space = static_cast<const space_record*>(p);
        fill_names(copy.value, space->table);
        if (space->slots >= space_record::held_words) fill(copy, space);
        if (!space->variables.is_pocket() || !space->variables->is_nested()) continue;
        temp_entry block{begin(space->variables)};
        variables.push(block);
        variables.push(copy);
    }
    while (!variables.empty()) {
        ns_enter_place(temp_entry{variables.pop()}.value);
        const temp_entry block{variables.pop()};
        policy_->set_variables(block);
    }
    back_.go_back();
}

held image_mover::move(held value) {
    temp_entry made{begin(value)};
    fill_all();
    return made.give();
}

void image_mover::define(const symtab_entry* source) {
    const std::u16string name = name_of(source);
    policy_->check_name(name, source);
    const field_cell* const field = oo_cell<field_cell>(source->value);
    // Moving ends with a return to the space the mover started from, so the name looked up next
    // lands there.
    temp_entry value{move(field ? field->value : source->value)};
    temp_entry entry{pock_share(sym_lookup(name, insert::yes))};
    if (field) { // its trigger is renewed if that comes along
        std::swap(entry.value.as<symtab_entry>()->value, value.value);
        return entry.value.as<symtab_entry>()->classify(ns_class_seen(source));
    }
    const word own = entry->type & symtab_entry::may_trigger; // one that comes along is renewed
    give_value(entry, source, value.give());
    // give_value has added the source's marks. The public mark is dropped, and the trigger mark is
    // put back to what the entry had: a name without one doesn't gain it from a source that has
    // it.
    entry->type = (entry->type & ~(symtab_entry::is_public | symtab_entry::may_trigger)) | own;
}

bool image_mover::define_if_sound(const symtab_entry* source) {
    const word known = made_.size();
    try {
        define(source);
        return true;
    } catch (const apl_error& error) {
        // With an intact source, or an error that is no refusal, the whole copy ends here;
        // otherwise only this name is given up.
        if (source_.intact || !ws_is_refusal(error)) throw;
    }
    // Undoes the failed name alone. If `known` is 5 and the attempt added copies 5 to 8, these go,
    // and 0 to 4 stay for later names. Their late links go too, and both work lists are emptied,
    // so that the next move starts with nothing left over.
    std::erase_if(copies_, [=](const auto& copy) { return copy.second >= known; }); // some are half filled
    std::erase_if(late_links_, [=](const late_link& link) { return link.holder >= known; });
    while (made_.size() > known) temp_entry{made_.pop()};
    for (; !originals_.empty(); originals_.pop_back()) temp_entry{unfilled_.pop()};
    back_.go_back();
    return false;
}

void image_mover::move_variable(unsigned code, held value) {
    if (!value.is_pocket()) return;
    temp_entry copy{move(value)};
    policy_->set_variable(code, copy);
}

// Taking the target as the copy of `source` before filling makes pointers back to the source's
// space lead to the target.
void image_mover::fill_space(const space_record* source, held target) {
    remember(source, ns_deref_space(target));
    unfilled_.push_shared(copy_of(source));
    originals_.push_back(source);
    fill_all();
}

// Of the functions that have come. Those of a namespace's script are known to the namespace.
void image_mover::bring_links_to_files() {
    if (!source_.intact) return;
    for (held at = source_.roots.function_links; at; at = at.as<function_link>()->link) {
        const auto link = at.as<function_link>();
        const temp_entry code{pock_share(copy_of(link->code.get()))};
        if (code && link->source) tfn_add_link(code, temp_entry{move(link->source)});
    }
}

void image_mover::finish() {
    // Comes first, since moving the sources of these links may add late links of its own.
    bring_links_to_files();
    for (const late_link& link : std::exchange(late_links_, {})) {
        const held holder = made_[link.holder], space = copy_of(link.source);
        if (space.empty()) continue;
        if (ns_is_space(holder))
            ns_set_parent(holder.as<space_record>(), space.as<space_record>());
        else
            temp_entry{std::exchange(word_of(holder, link.at), pock_share(space.as<space_record>()->reference))};
    }
}

std::vector<std::u16string> image_mover::unnamed_copies() const {
    // A space has its name if the parent's table leads from that name back to the same space. One
    // that came only because some value refers to it has no such entry here.
    const auto has_its_name = [](const space_record* space) {
        const space_record* const parent = ns_deref_space(space->parent);
        if (!parent || !space->own_name) return false;
        const symtab_entry* const entry =
            sym_lookup_in_table(parent->table.as<symtab_entry>(), ns_own_name(space), true);
        return entry && ns_is_space(entry->value) && ns_deref_space(entry->value) == space;
    };
    std::vector<std::u16string> names;
    if (!source_.intact) return names;
    for (const space_record* space : spaces_)
        if (has_its_name(space) && !has_its_name(copy_of(space).as<space_record>()))
            names.push_back((space->flags & space_record::is_class ? u"class " : u"namespace ") + ns_full_name(space));
    return names;
}

} // namespace zalvor
