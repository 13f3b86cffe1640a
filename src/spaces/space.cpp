/*
 * Makes, nests, names and finds namespaces, and keeps track of the current one. The registers
 * current_space, current_table, space_variables and previous_space describe it together;
 * ns_switch_with_previous replaces all four, and the other ways of switching lead there. A new
 * space gets its record, reference object and table from one batch, and is then bound to a name by
 * working for a moment inside it. Dotted names are resolved in a similar way: each leading segment
 * is made current, the last is looked up there, and a space_guard goes back. ns_create_root makes
 * the first space and sets the hooks that decide when spaces are freed.
 */
#include "spaces/space.h"

#include "codes/err.h"
#include "memory/heap/memory1.h"
#include "memory/heap/release.h"
#include "memory/heap/thresholds.h"
#include "memory/values/unshare.h"
#include "runtime/syserror.h"
#include "runtime/text/text.h"
#include "spaces/doors/object_doors.h"
#include "spaces/levels.h"
#include "spaces/records/variable_slots.h"
#include "spaces/space_life.h"
#include "spaces/space_parts.h"

#include <algorithm>

namespace zalvor {

namespace {

struct alias_record : record_head {
    held holder, entry; // 5, 6
};

// Counted in ancestors: a space with 255 may still get a child, which then has 256; one with 256
// may not.
constexpr unsigned deepest_nesting = 256;

// The level that is in force keeps them, if there is one.
held& variables_in_force() {
    // Gives the slot itself, not its value, so that callers can install another block in it.
    class_level* const level =
        reg.previous_space ? oo_find_class_level(ns_current_space(), reg.previous_space) : nullptr;
    return level ? level->variables : ns_current_space()->variables;
}

// A table or a block of variables, which its space holds too.
void release_part(held part) {
    // One reference is the space's, the other the register's that is being given up. With a count
    // of 3 somebody else holds the part too, and counting down to 2 is enough; the rest is left to
    // pock_release.
    constexpr word own_references = 2;
    if (part && part->count > own_references)
        --part->count;
    else
        pock_release(part);
}

inline void release_space(held space) {
    if (space) ns_is_kept(space.as<space_record>(), 1) ? void(--space->count) : pock_release(space);
}

unsigned ancestors(space_record* space) {
    unsigned n = 0;
    while ((space = ns_parent_of(space))) ++n;
    return n;
}

bool is_session_name(std::u16string_view s) {
    // Setting bit 32 turns capitals into small letters, so ⎕SE, ⎕se and ⎕Se all match.
    return s.size() == 3 && s[0] == u'⎕' && (s[1] | 32) == u's' && (s[2] | 32) == u'e';
}

} // namespace

// Whatever is a pocket but no reference is taken for a space record without a check, so callers
// must know that they have a space. A reference whose space has gone gives null.
space_record* ns_deref_space(held value) {
    if (!value.is_pocket()) return nullptr;
    if (value->whole_type() == space_ref::type_word) return value.as<space_ref>()->record.as<space_record>();
    return value.as<space_record>();
}

void ns_switch_to_space(held value) {
    if (ns_deref_space(value) != reg.current_space.get()) ns_switch_with_previous(value, {});
}

void ns_switch_with_previous(held space, held previous) {
    const space_record* const target = ns_deref_space(space);
    if (!target) return;
    // A class without a level in the target gives null: then the plain names of the space come
    // into force and the previous space becomes empty.
    const class_level* const level = previous ? oo_find_class_level(target, previous) : nullptr;
    const held table = level ? level->table : target->table;
    // The space alone does not tell, since each class level has a table of its own within the same
    // space.
    if (table == reg.current_table && target == reg.current_space.get()) return;
    // All four registers get their new values, each counted, before any old one is released. A
    // release may take a space down, and ns_release_space looks at the current space to decide
    // that; it must not find a half-made switch.
    held old_table = std::exchange(reg.current_table, pock_share(table));
    held old_variables = std::exchange(reg.space_variables, pock_share(level ? level->variables : target->variables));
    const held old_level = std::exchange(reg.previous_space, pock_share(level ? ns_deref_space(previous) : nullptr));
    const held old_space = std::exchange(reg.current_space, pock_share(target));
    release_part(old_table);
    release_part(old_variables);
    release_space(old_level);
    release_space(old_space);
}

void ns_push_space_frame() {
    const auto f = pock_push_frame<space_frame>(entry::space);
    f->space = pock_share(reg.current_space);
    f->previous_space = pock_share(reg.previous_space);
}

void ns_pop_space_frame() {
    auto f = si_top<space_frame>();
    if (!f->is(entry::space)) err_signal(err::nonce);
    // The frame still holds both spaces during the switch, so it is dropped only afterwards.
    ns_switch_with_previous(f->space, f->previous_space);
    si_drop_top();
}

// Spaces share their block of variables with the space they were made in until one of them assigns.
void ns_private_sysvars() {
    constexpr word own_references = 2; // of the space and of the register
    if (reg.space_variables->count <= own_references) return;
    // First the register gets a block of its own, then the slot of the space or level in force
    // gets the same one. Without the second step the changes would be lost at the next switch away
    // and back.
    pock_unshare(reg.space_variables);
    pock_install(variables_in_force(), reg.space_variables);
}

void ns_set_variables(held block) {
    pock_install(reg.space_variables, block);
    pock_install(variables_in_force(), block);
}

// Without a current space, as when the root is made, there is nothing to nest in.
bool ns_has_room_for_child() { return !reg.current_space || ancestors(ns_current_space()) < deepest_nesting; }

void ns_check_room_for_child() {
    if (!ns_has_room_for_child()) err_signal(err::limit);
}

// Record and reference object hold each other, and the table holds the reference as its owner. So
// the count of a living space does not fall to 0 by itself; see space_life.cpp. The parent is held
// through its reference object, not its record.
space_record* ns_new_space(ws_batch& batch) {
    const auto space = batch.take<space_record>(space_record::type_word);
    const auto reference = batch.take<space_ref>(space_ref::type_word);
    reference->record = pock_share(space);
    space->slots = space_record::held_words;
    space->reference = reference;
    space->table = sym_new_table(batch, pock_share(reference));
    const space_record* const current = ns_current_space();
    if (current) space->parent = pock_share(current->reference);
    // Only a space made while none is current takes the defaults. Others share the block in force,
    // which is why ns_private_sysvars must come before a change.
    space->variables = pock_share(!current && reg.default_variables ? reg.default_variables : reg.space_variables);
    return space;
}

held ns_create_space(symtab_entry* entry) {
    const temp_entry name{pock_share(entry)};
    // Checked before anything is allocated, so that a refusal leaves nothing behind.
    ns_check_room_for_child();
    temp_entry made;
    {
        ws_batch batch(ns_space_words);
        made.value = ns_new_space(batch);
    }
    if (name) ns_bind_name(made.value.as<space_record>(), name.value.as<symtab_entry>(), true);
    return made.give();
}

// Two entries of the same name play a part: the one in the new space's own table becomes own_name,
// while the given one, usually in the space around it, gets the space as its value.
// ns_naming_entry later goes from the first to the second.
void ns_bind_name(space_record* space, symtab_entry* entry, bool make_value) {
    const temp_entry keep_space{pock_share(space)}, keep_entry{pock_share(entry)};
    {
        const space_guard guard;
        ns_switch_to_space(space);
        symtab_entry* own = ns_rebind_entry(entry);
        pock_install(static_cast<space_record*>(keep_space.get())->own_name, own);
    }
    if (!make_value) return;
    entry = static_cast<symtab_entry*>(keep_entry.get());
    // The value of a system name lies in its slot, not in the entry, whose class stays as it is.
    if (entry->classified() == name_class::system) {
        pock_install(*sysfn_sysvar_slot(entry->system_slot()), keep_space.value);
        return;
    }
    pock_install(entry->value, keep_space.value);
    entry->classify(name_class::space);
}

void ns_create_root() {
    // The hooks are in place before the first space exists.
    ns_space_prerelease = ns_release_space;
    ns_space_is_held_elsewhere = ns_is_held_elsewhere;
    const temp_entry made{ns_create_space(nullptr)};
    auto root = static_cast<space_record*>(made.get());
    root->flags |= space_record::root;
    pock_install(reg.root_space, root);
    // The root must be current before its name is looked up, because the lookup creates # in the
    // current table.
    ns_switch_to_space(root);
    symtab_entry* name = sym_lookup(u"#", insert::yes);
    pock_install(reg.root_space.as<space_record>()->own_name, name);
}

// Entries without an owner, and those whose owner has lost its space, count as the current
// space's.
space_record* ns_owner_space(const symtab_entry* entry) {
    if (entry->type & symtab_entry::has_owner)
        if (space_record* owner = ns_deref_space(entry->owner)) return owner;
    return reg.current_space.as<space_record>();
}

symtab_entry* ns_naming_entry(const space_record* space) {
    const space_record* const holder = ns_parent_of(space);
    if (!holder || !holder->table || !space->own_name) return nullptr;
    symtab_entry* const entry = sym_find_plain(holder->table.as<symtab_entry>(), space->own_name.as<symtab_entry>());
    // The name may have got another value since. Whether that is a space is asked first, because
    // ns_deref_space does not check.
    return entry && ns_is_space(entry->value) && ns_deref_space(entry->value) == space ? entry : nullptr;
}

bool ns_set_parent(space_record* space, space_record* parent) {
    // ns_is_within also holds for a space and itself, so a space cannot become its own parent; a
    // circle would keep the walks up the parents from ending.
    if (ns_is_within(parent, space) || ancestors(parent) >= deepest_nesting) return false;
    pock_install(space->parent, parent->reference);
    return true;
}

bool ns_is_within(const space_record* inner, const space_record* outer) {
    for (; inner; inner = ns_deref_space(inner->parent))
        if (inner == outer) return true;
    return false;
}

std::u16string oo_instance_display_name(const space_record* of_class) {
    // With the two brackets the name has at most 255 characters.
    constexpr std::size_t longest = 253;
    return u'[' + ns_own_name(of_class).substr(0, longest) + u']';
}

std::u16string ns_own_name(const space_record* space) {
    if (space->own_name) return std::u16string(space->own_name.as<symtab_entry>()->text());
    if (space->flags & space_flag::is_instance)
        return oo_instance_display_name(ns_deref_space(oo_info(space)->of_class));
    if (space->interface_info) return (u'[' + std::u16string(gui_object_type_name(space))) + u']';
    return space->flags & space_flag::class_or_interface ? u"[Unnamed]" : u"[Namespace]";
}

// Built from the inside out: for b in a in the root, first b, then a.b, then #.a.b.
std::u16string ns_full_name(const space_record* space) {
    std::u16string name = ns_own_name(space);
    while ((space = ns_deref_space(space->parent))) name = ns_own_name(space) + u'.' + name;
    return name;
}

// Empty segments are kept, so a..b gives three, the middle one empty, and ns_segment_kind finds
// that invalid. Blanks alone give no segments.
std::vector<std::u16string> ns_split_path(std::u16string_view path) {
    std::vector<std::u16string> segments;
    while (!path.empty() && path.back() == u' ') path.remove_suffix(1);
    if (path.empty()) return segments;
    for (;;) {
        const std::size_t dot = path.find(u'.');
        segments.emplace_back(rt_trim_blanks(path.substr(0, dot)));
        if (dot == path.npos) return segments;
        path.remove_prefix(dot + 1);
    }
}

bool ns_is_name(std::u16string_view s) {
    const std::u32string wide(s.begin(), s.end());
    return !wide.empty() && tok_name_length(wide) == wide.size();
}

path_segment ns_segment_kind(std::u16string_view segment) {
    if (segment == u"#") return path_segment::root;
    if (segment == u"##") return path_segment::parent;
    if (is_session_name(segment)) return path_segment::session;
    return ns_is_name(segment) ? path_segment::name : path_segment::invalid;
}

bool ns_enter_segment(std::u16string_view segment) {
    switch (ns_segment_kind(segment)) {
    case path_segment::root: ns_switch_to_space(reg.root_space); return true;
    case path_segment::parent: {
        const auto current = reg.current_space.as<space_record>();
        // At the root or a top-level space, ## stays where it is and still succeeds.
        if (!(current->flags & (space_record::root | space_record::top_level)) && current->parent)
            ns_switch_to_space(current->parent);
        return true;
    }
    case path_segment::session: {
        const held session = *sysfn_sysvar_slot(sysvar::se);
        if (session.empty()) return false;
        ns_switch_to_space(session);
        return true;
    }
    case path_segment::name: {
        // A name that exists but leads to no space fails like one that is missing.
        const space_record* const space = oo_class_of_entry(oo_lookup_dotted_member(segment));
        if (!space) return false;
        ns_switch_to_space(space);
        return true;
    }
    case path_segment::invalid: break;
    }
    return false;
}

symtab_entry* ns_lookup_dotted(std::u16string_view name) {
    name = rt_trim_blanks(name);
    if (name.empty()) return nullptr;
    if (name.front() == u'⎕' && name.find(u'.') == name.npos) return sym_lookup_text(name);
    const std::vector<std::u16string> path = ns_split_path(name);
    // Some segments may have been entered before one fails; the guard goes back on each way out.
    const space_guard guard;
    for (std::size_t i = 0; i + 1 < path.size(); ++i)
        if (!ns_enter_segment(path[i])) return nullptr;
    // The last segment is looked up but not entered, so it may name anything, not just a space. In
    // #.a.b, # and a are entered and b is looked up in a.
    return ns_is_name(path.back()) ? oo_lookup_dotted_member(path.back()) : nullptr;
}

// Follows chains of aliases. The value is either the target's entry or a record that holds it;
// with any other kind of value the alias itself is the result.
symtab_entry* ns_resolve_alias(symtab_entry* entry) {
    while (entry->classified() == name_class::alias && entry->value.is_pocket()) {
        const held target = entry->value;
        if (target->kind() == pocket_class::name)
            entry = target.as<symtab_entry>();
        else if (target->kind() == pocket_class::record)
            entry = target.as<alias_record>()->entry.as<symtab_entry>();
        else
            break;
    }
    return entry;
}

symtab_entry* ns_rebind_entry(symtab_entry* entry) {
    const bool is_session = entry->classified() == name_class::system && entry->system_slot() == sysvar::se;
    return is_session ? entry : sym_relookup_entry(entry);
}

space_guard::space_guard() : space_{pock_share(reg.current_space)}, previous_{pock_share(reg.previous_space)} {}
// May run more than once: if the space and its table are already in force, the switch returns at
// once.
void space_guard::go_back() const { ns_switch_with_previous(space_.value, previous_.value); }

} // namespace zalvor
