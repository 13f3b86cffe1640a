/*
 * Turns the names in bytecode instructions into symbol table entries, moves values between those
 * entries and the cells of the window, and makes names and settings local. A plain name is sought
 * in the current space and then among inherited members; a dotted one is walked space by space up
 * to its last name. Loading checks the entry's role and then writes a cell. Null, an empty value
 * or false means that the simple way doesn't apply. Calls without a frame keep outer values on the
 * stack that ends at bc.bindings_top, and these must come back in reverse order. The copies of
 * settings in bc have to be read again whenever a setting changes.
 */
#include "core/bytecode/bc_variables.h"

#include "classes/oo_instance.h"
#include "core/cells/isolates.h"
#include "core/doors/dfn_compile.h"
#include "core/doors/external.h"
#include "core/functions/dfn.h"
#include "core/parse.h"
#include "operators/op.h"
#include "spaces/doors/binding_doors.h"
#include "spaces/levels.h"
#include "spaces/shadow.h"
#include "spaces/space_parts.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

// The entry is borrowed from the list and the index isn't checked. Fetch it again after anything
// that may install another entry there.
symtab_entry* entry_in(held names, unsigned index) { return (*names.as<pocket_list>())[index].as<symtab_entry>(); }

// A localised name counts even while it has no value. It thus hides a member of the same name,
// which the callers would look for next.
bool is_in_use(const symtab_entry* entry) {
    return entry && entry->type & (symtab_entry::class_bits | symtab_entry::localised);
}

// A method keeps the names of its latest instance. Other code may run anywhere, and looks its names up each time.
void remember(held names, unsigned index, const symtab_entry* entry) {
    if (reg.previous_space && bc_is_here(entry) && entry->classified() != name_class::alias)
        pock_install((*names.as<pocket_list>())[index], entry);
}

// Of a class only the shared members that it has itself.
symtab_entry* find_public(const space_record* space, const class_level* level, const symtab_entry* name) {
    // The first level where the name has a value decides. If that member isn't public, the answer
    // is null, even when a further level has a public one of that name.
    const bool of_instance = space->flags & space_flag::is_instance;
    // A class that names a base which oo_base_class doesn't deliver is left alone.
    if (!of_instance && oo_info(space)->base && !oo_base_class(space)) return nullptr;
    for (; level; level = level->next()) {
        symtab_entry* const entry = sym_find_plain(level->table.as<symtab_entry>(), name);
        if (!entry || entry->value.empty()) continue;
        const word marks = entry->type & (entry_mark::is_public | entry_mark::shared | symtab_entry::localised);
        // All three marks must match exactly. An instance needs is_public alone, a class is_public
        // together with shared, and a localised entry fits neither.
        const bool fits = marks == (entry_mark::is_public | (of_instance ? 0 : word(entry_mark::shared)));
        return fits && !(oo_function_flags(entry->value) & member_flag::never_called_by_name) ? entry : nullptr;
    }
    return nullptr;
}

// A name in a GUI object's namespace may be that of a member, which is looked up at its first use. What the user has
// defined there needs no such look, nor does a method that has been called before.
bool has_meaning_in_object(const symtab_entry* entry) {
    // A missing entry is treated like an undefined one: it has no meaning yet.
    switch (entry ? entry->classified() : name_class::undefined) {
    case name_class::variable:
    case name_class::function:
    case name_class::space: return true;
    case name_class::method: return exec_external_function(entry->value);
    default: return false;
    }
}

// Null when it takes more than a look at its tables to find a name there.
const space_record* ordinary_space(held space) {
    // The space must not be empty here, as its type is read at once. A reference is replaced by
    // its record first, so that the comparison with the current space below works for both forms.
    if (space->whole_type() == space_ref::type_word) space = space.as<space_ref>()->record;
    if (!space.is_pocket() || space->whole_type() != space_record::type_word) return nullptr;
    const auto record = space.as<space_record>();
    constexpr word unusual = space_record::hidden | space_record::type_path | space_flag::is_interface |
                             space_flag::cast_view | isolate_marker;
    if (record->flags & unusual) return nullptr;
    return reg.previous_space && space == reg.current_space ? nullptr : record; // a method sees its own level
}

// The space's own table comes first, then the public members. The result may be an entry without a
// value, so callers have to check its class or role.
symtab_entry* find_behind_dot(held space, const symtab_entry* name) {
    const space_record* const record = space ? ordinary_space(space) : nullptr;
    if (!record) return nullptr;
    const auto table = record->table.as<symtab_entry>();
    symtab_entry* const entry = table->left ? sym_find_plain(table, name) : nullptr;
    // For a GUI object null means "not known yet", which is not the same as undefined. Returning
    // the bare entry would hide a member that hasn't been looked up.
    if (record->interface_info) return has_meaning_in_object(entry) ? entry : nullptr;
    if (is_in_use(entry) || !(record->flags & space_flag::has_members)) return entry;
    return find_public(record, oo_first_level(record), name);
}

// Anything but a space gives empty. A walk along a path therefore needs no test at each step:
// find_behind_dot turns empty into null, and that becomes empty again.
held space_in(const symtab_entry* entry) {
    return entry && entry->classified() == name_class::space ? entry->value : held{};
}

held start_of(held names, const bc_path& path, const bc_value* window) {
    switch (path.from) {
    case bc_path::start::name: {
        // A name may live in a cell of the window instead of its entry. The mark bc_elsewhere says
        // that it doesn't, and then the entry counts.
        const bc_value own = path.own == bc_window::nothing ? bc_elsewhere : window[path.own];
        // An empty cell is final unless the name may be an outer one; in that case the search goes
        // on with the entry. A number in the cell is no space, so the walk ends.
        if (own.bits != bc_elsewhere.bits && !(own.empty() && path.may_be_outer))
            return own.is_pocket() ? own.boxed() : held{};
        const symtab_entry* const entry = entry_in(names, path.first);
        return space_in(bc_is_here(entry) && entry->value ? entry : bc_look_up(names, path.first));
    }
    case bc_path::start::cell: return window && window[path.first].is_pocket() ? window[path.first].boxed() : held{};
    case bc_path::start::root: return reg.root_space;
    case bc_path::start::pick: return {};
    case bc_path::start::parent: break;
    }
    const space_record* const here = ns_current_space();
    // A root or top-level space is its own parent here, so the walk stays where it is.
    return here->flags & (space_record::root | space_record::top_level) ? reg.current_space : here->parent;
}

// The last name is left to the caller. With the names a, b and c it steps through a and b and
// returns the space b. The path needs at least one name, as the loop looks for the position before
// the end.
held last_space_of(held names, const bc_path& path, const bc_value* window) {
    held space = start_of(names, path, window);
    for (auto name = path.names.begin(); name + 1 != path.names.end(); ++name)
        space = space_in(find_behind_dot(space, entry_in(names, *name)));
    return space;
}

// Such a property can be read by calling its getter with no argument. One that is keyed, numbered,
// of the class or has a private getter needs more than that.
bool has_plain_getter(const property_cell* property) {
    constexpr word unusual = member_flag::keyed | member_flag::numbered | member_flag::of_class;
    return property && !(property->flags & unusual) && exec_is_niladic(property->get) &&
           !(oo_function_flags(property->get) & member_flag::is_private);
}

held direct_operator(held value) { // of a name; empty: it is another kind, or has an operand already
    if (const code_cell* const waiting = bc_operated(value))
        return waiting->left || waiting->right ? held{} : waiting->code;
    return is_dfn(value) ? value : held{};
}

// The name is something else than the translation took it for. The next one will know better.
bool surprised(const bc_instruction* in, const bc_activation* a, const symtab_entry* entry) {
    // The result is false on every way out, so a caller can return it directly as its own refusal.
    // A stored routine and a name without a meaning leave the recorded roles as they are.
    if (a->routine->stored || !entry || entry->classified() == name_class::undefined) return false;
    bc_program& program = *a->routine->program;
    // The role is filed under the name itself or, for a dotted reference, under the key of its
    // path.
    program.roles[in->path == bc_nowhere ? in->name : program.paths[in->path].key()] = bc_role_of(entry);
    ++program.times_surprised;
    if (program.has_worn_out()) program.routines[0].needs_frame = true; // a call with a frame translates it again
    return false;
}

// Where a function of that name runs: a level, or a space.
held place_of(const symtab_entry* entry) {
    return ns_is_level(entry->owner) ? entry->owner : held(ns_deref_space(entry->owner));
}

held bound_to_its_place(const symtab_entry* entry) {
    // The temporary holds the name across the allocation, and its address is then read anew. The
    // one passed in must not be used after ws_alloc.
    temp_entry name{pock_share(entry)};
    const auto cell = static_cast<code_cell*>(ws_alloc(code_cell::words_long));
    entry = name.give().as<symtab_entry>();
    --held(entry)->count; // its value keeps it
    // This one count belongs to the caller, which passes it on to a cell of the window.
    cell->count = 1;
    cell->type = word(pocket_class::code_cell) | code_cell::complete;
    cell->code = held::immediate(cell_code::in_space);
    cell->left = pock_share(exec_unwrapped(entry->value));
    cell->right = pock_share(place_of(entry));
    return cell;
}

// A space lies under its name itself, save for the name's own one and those around it: they would hold themselves.
void store_space(symtab_entry* entry, held value) {
    // Takes over the reference to value. It is given up only at the end, because the record is
    // reached through it until then. For instance, a name in #.A.B that is given #.A stores A's
    // reference, but given #.C it stores C's record.
    const space_record* const space = ns_deref_space(value);
    entry->classify(shadow_class_of_argument(value));
    pock_install(entry->value, ns_is_within(ns_owner_space(entry), space) ? space->reference : held(space));
    pock_release(value);
}

// It has many items, or one of them has.
bool is_slow_to_copy(const pocket* array) {
    // Only one level is looked into. A nested array of 3 items counts as slow if one of them has
    // 64 or more, but not if each has 10 and one of those is long.
    constexpr word many = 64;
    const auto is_long = [](held item) { return item->is_array() && item->item_count() >= many; };
    const word count = array->item_count();
    return count >= many || (array->is_nested() && std::any_of(array->items(), array->items() + count, is_long));
}

bc_binding* binding_of(const bc_activation* a, unsigned name, bool of_setting) {
    // Once a trap is set, only bindings made after it count. A name that was bound earlier is then
    // bound a second time, so that unbinding down to the trap brings back the value it had there.
    const bc_trap* const guard = bc_latest_trap(a);
    bc_binding* const found =
        std::find_if(guard ? guard->later_bindings : a->bindings, bc.bindings_top,
                     [&](const bc_binding& b) { return b.name == name && b.of_setting == of_setting; });
    return found == bc.bindings_top ? nullptr : found;
}

bool has_room_for_binding() { return bc.bindings_top != std::end(bc.bindings); }

// Doing this twice restores the first state. Only the bits in bc_local_flags change places; the
// others stay with the entry.
void exchange(bc_binding& b) {
    const auto entry = b.entry.as<symtab_entry>();
    std::swap(bc_value_in_force(b), b.value);
    entry->type = (entry->type & ~bc_local_flags) | std::exchange(b.flags, entry->type & bc_local_flags);
    if (b.of_setting) bc_read_settings();
}

// An array or a space. Empty: the name has none, or it takes a call.
held value_at_hand(const symtab_entry* entry) {
    // The result is borrowed, so whoever keeps it must share it. A field of an instance stands for
    // the value inside it, while one of the class is not opened.
    held value = entry ? entry->value : held{};
    if (const field_cell* const field = oo_cell<field_cell>(value); field && !(field->flags & member_flag::of_class))
        value = field->value;
    if (value.is_pocket() && value->is_array()) return value;
    return ns_is_space(value) ? held(ns_deref_space(value)) : held{};
}

} // namespace

symtab_entry* bc_look_up(held names, unsigned index) {
    symtab_entry* entry = entry_in(names, index);
    // The list may hold an entry of the same name from another space. Its text is then sought in
    // the current table, and the result may be null.
    if (!bc_is_here(entry)) {
        entry = sym_find_plain(reg.current_table.as<symtab_entry>(), entry);
        if (entry) remember(names, index, entry);
    }
    const space_record* const space = ns_current_space();
    if (is_in_use(entry) || !(space->flags & space_flag::has_members)) return entry;
    // Outside a method an unused name in a space with members is not resolved here.
    if (!reg.previous_space) return nullptr;
    // The name is read from the list again, since entry may be null by now.
    return find_public(space, oo_find_class_level(space, reg.previous_space), entry_in(names, index));
}

// Each name before the last must lead to a space; the last may be of any class.
[[gnu::flatten]] symtab_entry* bc_find_member(held names, const bc_path& path, const bc_value* window) {
    return find_behind_dot(last_space_of(names, path, window), entry_in(names, path.names.back()));
}

bc_role bc_role_of(const symtab_entry* entry) {
    switch (entry ? entry->classified() : name_class::undefined) {
    // An undefined name also counts as a value. Loading it still fails, as value_at_hand finds
    // nothing, and surprised leaves its recorded role alone.
    case name_class::undefined:
    case name_class::variable:
    case name_class::label:
    case name_class::space: return bc_role::value;
    case name_class::method: {
        const external_function* const method = exec_external_function(entry->value);
        if (!method || method->header_flags() & external_function::right_optional) return bc_role::other;
        [[fallthrough]];
    }
    case name_class::function:
        return exec_is_niladic(bc_unbound(entry->value).function) ? bc_role::niladic : bc_role::function;
    case name_class::property:
        // Reading such a property is a call of its getter, hence niladic. Other properties count
        // as values, and value_at_hand refuses those that hold neither an array nor a space.
        return has_plain_getter(oo_cell<property_cell>(entry->value)) ? bc_role::niladic : bc_role::value;
    case name_class::op:
        // An operator from another space, or one that has an operand already, isn't handled as a
        // direct one.
        if (!bc_is_here(entry) || !direct_operator(entry->value)) return bc_role::other;
        return op_is_dyadic_definition(direct_operator(entry->value)) ? bc_role::dyadic_operator
                                                                      : bc_role::monadic_operator;
    default: return bc_role::other;
    }
}

[[gnu::noinline]] void bc_let_go_of_argument(const bc_instruction* in, const bc_activation* a) {
    bc_value& argument = a->window[in->y.cell];
    // For a short array the later copy costs little, so the argument simply stays.
    if (!argument.is_pocket() || !argument->is_array() || !is_slow_to_copy(argument.get())) return;
    if (argument->is_nested() && oo_has_destructors) return;
    const bc_list_item* item = &a->routine->program->lists[in->list];
    // The list has at least one item, and the last one is marked. The names are all checked before
    // the release: if one is neither undefined nor a variable, the argument is kept whole.
    do {
        const symtab_entry* const entry = bc_name(a, item->name);
        const name_class is = entry ? entry->classified() : name_class::undefined;
        if (is != name_class::undefined && is != name_class::variable) return;
    } while (!item++->last);
    bc_release(argument);
}

bool bc_load_value(const bc_instruction* in, const bc_activation* a) {
    return bc_load_member(in, a, bc_name(a, in->name));
}

bool bc_load_member(const bc_instruction* in, const bc_activation* a, const symtab_entry* entry) {
    // A null entry passes this test, as its role is value, and is refused below because it has
    // nothing at hand.
    if (bc_role_of(entry) != bc_role::value) return surprised(in, a, entry);
    const held value = value_at_hand(entry);
    if (value) a->window[in->to] = value->is_array() ? bc_read(value.get()) : bc_value::of(pock_share(value));
    return bool(value);
}

held bc_value_behind_dot(held space, held name) {
    const symtab_entry* const entry = find_behind_dot(space, name.as<symtab_entry>());
    return bc_role_of(entry) == bc_role::value ? value_at_hand(entry) : held{};
}

symtab_entry* bc_variable_behind_dot(held space, held name) {
    symtab_entry* const entry = find_behind_dot(space, name.as<symtab_entry>());
    const bool fits = entry && entry->classified() == name_class::variable && entry->value->is_array();
    // The space may be dereferenced here only because fits was tested first: an entry was found in
    // it, so it is one.
    return fits && !ns_deref_space(space)->interface_info ? entry : nullptr;
}

bool bc_pick_space(const bc_instruction* in, bc_value* window) {
    const bc_value x = window[in->x.cell], y = window[in->y.cell];
    // Without x the first or last item is taken, and in->flag chooses the last. That form is
    // declined when quad_ml() is above 1.
    const bool takes_end = !in->x.present();
    if (!y.is_pocket() || (takes_end ? quad_ml() > 1 : !x.is_whole())) return false;
    held picked = y.boxed();
    // A single space without x is picked as it is. All else must be a nested vector.
    if (!takes_end || y->is_array()) {
        if (!y->is_nested() || y->rank() != 1) return false;
        const word length = y->shape()[0], end = in->flag ? length - 1 : 0;
        const word position = takes_end ? end : word(x.integer() - bc.origin);
        // With origin 1 and two items, x=2 gives position 1, while x=3 gives 2 and is declined. An
        // empty vector fails as well: its first position is 0, and so is its length.
        if (position >= length) return false;
        picked = y->items()[position];
    }
    if (!ns_is_space(picked)) return false;
    // Shared before the arguments are let go, since y may hold the last reference to the space. Up
    // to here nothing has been consumed, so every refusal leaves the window as it was.
    const held space = pock_share(ns_deref_space(picked));
    bc_done_with(window, in->x);
    bc_done_with(window, in->y);
    window[in->to] = bc_value::of(space);
    return true;
}

[[gnu::flatten]] bool bc_load_function(const bc_instruction* in, const bc_activation* a, bc_role expected) {
    const symtab_entry* const entry = bc_subject(in, a);
    if (bc_role_of(entry) != expected) return surprised(in, a, entry);
    held function = entry->classified() == name_class::op ? direct_operator(entry->value) : entry->value;
    const bool is_cell = function.is(pocket_class::code_cell);
    if (is_cell) function = exec_unwrapped(function);
    if (exec_is_hybrid(function)) return false;
    // Without a target cell the instruction only checks that the name still has the expected role.
    if (in->to == bc_window::nothing) return true;
    // A function found in another space must run there, so it is wrapped together with its place.
    // One that is neither a tfn nor a dfn and has a place bound already needs no second wrapping.
    const bool at_home = bc_is_here(entry) || (!is_tfn(function) && !is_dfn(function) && bc_unbound(function).place);
    const held loaded = at_home ? pock_share(function) : bound_to_its_place(entry);
    a->window[in->to] = bc_value::of(loaded);
    return true;
}

bool bc_load_operand(const bc_instruction* in, const bc_activation* a) {
    const auto [left, right] = bc_operands_of(a);
    const held operand = special(in->name) == special::alpha_alpha ? left : right;
    // The flag says whether the translation expects a function or an array. An operand of the
    // other kind is declined, and so is a missing one.
    if (operand.empty() || exec_is_function(operand) != in->flag) return false;
    if (in->flag ? exec_is_hybrid(exec_unwrapped(operand)) : !operand->is_array()) return false;
    if (in->to != bc_window::nothing)
        a->window[in->to] = in->flag ? bc_value::of(pock_share(exec_unwrapped(operand))) : bc_read(operand.get());
    return true;
}

[[gnu::noinline]] bool bc_is_unset_field(const symtab_entry* entry) {
    const field_cell* const field = oo_cell<field_cell>(entry->value);
    return field && !field->value && oo_may_be_variable(field) && !(field->flags & member_flag::of_class);
}

void bc_replace_value(symtab_entry* entry, bc_value value) {
    // Marks the entry as a field before classify below makes a variable of it, after which its
    // class would no longer tell.
    if (entry->classified() == name_class::property) [[unlikely]]
        entry->type |= entry_mark::field;
    held boxed = value.boxed();
    if (value.is_number()) {
        // Tries first for a box that is at hand. Failing that, bc_box makes one while a temporary
        // holds the entry, whose address is read again afterwards. The extra count is then taken
        // off.
        boxed = bc_box_at_hand(value);
        if (boxed.empty()) {
            temp_entry keep{pock_share(held(entry))};
            boxed = bc_box(value);
            entry = keep.give().as<symtab_entry>();
            --entry->count;
        }
    } else if (ns_is_space(boxed)) { // unlike ⎕NULL
        return store_space(entry, boxed);
    }
    // The entry has its new value and class before the old value is dropped, so whatever the drop
    // sets off finds it complete.
    const held old = std::exchange(entry->value, boxed);
    entry->classify(name_class::variable);
    if (old.is_pocket()) bc_drop(old.get());
}

[[gnu::noinline]] bool bc_takes_store_behind_dot(const bc_instruction* in, const bc_activation* a) {
    const symtab_entry* const entry = bc_subject(in, a);
    // A new name is entered only if none was found. If the search failed for another reason,
    // bc_enter_behind_dot checks the space itself and gives null, which bc_takes_store refuses.
    return bc_takes_store(entry ? entry : bc_enter_behind_dot(in, a));
}

symtab_entry* bc_enter_behind_dot(const bc_instruction* in, const bc_activation* a) {
    if (in->path == bc_nowhere) return nullptr;
    const bc_path& path = a->routine->program->paths[in->path];
    const held last = last_space_of(a->names, path, a->window);
    const space_record* const space = last ? ordinary_space(last) : nullptr;
    // In a space with members the name could be one of them, and a fresh entry would hide it.
    if (!space || space->flags & (word(space_flag::has_members) | space_record::root)) return nullptr;
    if (space->interface_info) return nullptr; // it may be a member
    if (space->table->type & symtab_entry::may_trigger) return nullptr;
    // The entry in the list serves only for its text; the new one is made in the table of the
    // other space.
    return sym_enter_in_table(temp_entry{pock_share(space->table)}, entry_in(a->names, path.names.back())->text());
}

symtab_entry* bc_make_local(const bc_activation* a, unsigned index) {
    const symtab_entry* const entry = a->entry(index);
    // The table is asked as well as the name, as either can carry the mark.
    if ((entry->type | reg.current_table->type) & symtab_entry::may_trigger) return nullptr;
    if (bc_has_frame(a)) {
        if (!bc_is_here(entry)) return nullptr;
        dfn_localise_name(index);
        // Read from the list again after localising, rather than trusting the earlier pointer.
        return a->entry(index);
    }
    // A second assignment in the same call finds its binding and must not make another, which
    // would take the local value for the outer one.
    if (const bc_binding* const b = binding_of(a, index, false)) return b->entry.as<symtab_entry>();
    // bc_bind doesn't check for room, so it has to be done before.
    if (!has_room_for_binding()) return nullptr;
    if (!bc_is_here(entry))
        if (const symtab_entry* const here = sym_find_plain(reg.current_table.as<symtab_entry>(), entry);
            here && (here->type & symtab_entry::may_trigger || here->classified() == name_class::alias))
            return nullptr;
    return bc_bind(a, index);
}

dfn_frame* bc_new_closure(const bc_instruction* in, const bc_activation* a) {
    if (bc_compiles_when(bc_automatic::braces_read)) return nullptr;
    const auto function = dfn_new_closure(bc_tokens_of(a), a->names, in->function);
    // With a frame the closure holds its parent. Without one there is no frame to hold, so a
    // direct routine marks the closure with its activation instead.
    if (bc_has_frame(a))
        function->parent = pock_share(bc.running);
    else if (a->routine->direct)
        bc_local_function::mark(function, a, in->target);
    return function;
}

bool bc_define(const bc_instruction* in, const bc_activation* a) {
    // Both refusals come before the function is taken from its cell. The first also covers the
    // case in which bc_new_closure would return null.
    if (bc_compiles_when(bc_automatic::braces_read) || !bc_make_local(a, in->name)) return false;
    const held function = in->f.present() ? bc_take(a->window, in->f).boxed() : held(bc_new_closure(in, a));
    // The entry is looked up again, because making the closure in between may allocate.
    const auto entry =
        (bc_has_frame(a) ? held(a->entry(in->name)) : binding_of(a, in->name, false)->entry).as<symtab_entry>();
    if (is_dfn(function)) function.as<dfn_frame>()->name = pock_share(entry);
    // The old value is released last, when the name already has its new function and class.
    held old = std::exchange(entry->value, function);
    entry->classify(name_class::function);
    pock_release(old);
    return true;
}

bool bc_store_setting(const bc_instruction* in, const bc_activation* a) {
    if (!a->window[in->y.cell].is_array()) return false;
    // A direct function makes the setting local first, through its frame or by a binding, and
    // binds it only once. Other routines change the value in force.
    if (a->routine->direct && bc_has_frame(a)) {
        dfn_localise_sysvar(in->name);
    } else if (a->routine->direct && !binding_of(a, in->name, true)) {
        if (!has_room_for_binding()) return false;
        bc_bind_setting(in->name);
    }
    reg.right.value = bc_box(bc_take(a->window, in->y));
    // No assignment takes place if the system variable already holds this value.
    if (reg.right.value != *sysfn_sysvar_slot(in->name)) sysfn_sysvar_assign(in->name);
    reg.right.release();
    bc_read_settings();
    return true;
}

// Code here uses these copies instead of the system variables; bc_pick_space, for one, subtracts
// bc.origin. A change without this call would leave it counting from the old origin.
void bc_read_settings() {
    bc.decimal = decimal_arithmetic();
    bc.origin = std::uint8_t(quad_io());
}

void bc_take_own_names(bc_activation* a) {
    // The names and the cells run in the same order, so the pointer must advance for each cell,
    // even for one that is not filled.
    const std::uint16_t* name = a->routine->program->own_names.data() + a->routine->first_own_name;
    for (bc_value& own : a->own_cells()) {
        symtab_entry* const entry = a->entry(*name++);
        const bool is_plain = bc_is_here(entry) && entry->type & symtab_entry::localised && bc_takes_store(entry);
        if (is_plain && entry->classified() != name_class::space) {
            entry->classify(name_class::undefined);
            // The reference moves from the entry to the cell without a change of count. The name
            // is undefined from then on, and the cell alone has the value. Spaces stay with their
            // names.
            own = bc_unbox(std::exchange(entry->value, held{}));
        }
    }
}

symtab_entry* bc_enter_name(const bc_activation* a, unsigned index) {
    symtab_entry* const entry = sym_lookup(a->entry(index)->text(), insert::yes);
    remember(a->names, index, entry);
    return entry;
}

// A new space shares the settings of the current one. So none is made while a setting is bound.
void bc_bind_setting(unsigned code) {
    // Must come before the slot is read, so that the value saved is the one of the slot that will
    // change. The value stays in force as well, unlike that of a name in bc_bind, which starts out
    // empty. The caller checks for room.
    ns_private_sysvars();
    const symtab_entry* const entry = entry_in(reg.system_names, code);
    *bc.bindings_top++ = {pock_share(entry), pock_share(*sysfn_sysvar_slot(code)),
                          std::uint32_t(entry->type & bc_local_flags), std::uint16_t(code), true};
    held(entry)->type |= symtab_entry::localised;
}

void bc_unbind(bc_binding* down_to) {
    // The newest goes first. If x was 1, was bound and set to 2, then bound again and set to 3,
    // the first step brings back 2 and the second 1.
    while (bc.bindings_top != down_to) {
        bc_binding& b = *--bc.bindings_top;
        const auto entry = b.entry.as<symtab_entry>();
        // The saved reference goes back to the entry as it is, without a new count. The local
        // value is dropped further down, when the value, flags and settings are all restored.
        const held local = std::exchange(bc_value_in_force(b), b.value);
        entry->type = (entry->type & ~bc_local_flags) | b.flags;
        if (shadow_ends_binding(entry)) [[unlikely]]
            db_leave_local(entry);
        if (b.of_setting) [[unlikely]]
            bc_read_settings();
        if (local.is_pocket()) bc_drop(local.get());
        // Takes back the count that binding added. If it is the last one, the entry itself has to
        // be released.
        if (sym_has_other_references(entry)) [[likely]]
            --entry->count;
        else
            pock_release(b.entry);
    }
}

void bc_exchange(bc_binding* first, bc_binding* end, bool out) {
    // The order matters when a name is bound twice. With 1 and 2 saved and 3 in force, going out
    // from the newest leaves 1 in force and saves 2 and 3; going in from the oldest restores 3.
    for (std::ptrdiff_t i = 0; i < end - first; ++i) exchange(out ? end[-1 - i] : first[i]);
}

held& bc_value_in_force(const bc_binding& b) {
    return b.of_setting ? *sysfn_sysvar_slot(b.name) : b.entry.as<symtab_entry>()->value;
}

} // namespace zalvor
