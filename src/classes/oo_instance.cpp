/*
 * Measures, builds and completes instances. oo_plan_instance walks a class and its bases to add up
 * the words needed and to collect member flags; the builders reserve that amount in one batch and
 * fill a level for each class from it. Counting and copying must therefore agree on which members
 * get a cell of their own. Overrides are bound and destructors noted once the batch is closed.
 */
#include "classes/oo_instance.h"

#include "classes/oo_core.h"
#include "codes/messages/class_messages.h"
#include "operators/op.h"
#include "spaces/shadow.h"
#include "spaces/space_parts.h"

namespace zalvor {

namespace {

symtab_entry* entry_in(held h) { return h.as<symtab_entry>(); }

template <class Cell> const Cell* for_instances(held value) { // the cell, if each instance gets its own; else null
    const Cell* const cell = oo_cell<Cell>(value);
    return cell && cell->flags & member_flag::of_class ? cell : nullptr;
}

// Such a field needs no cell in the instance: its entry simply becomes a variable with the initial
// value.
bool begins_as_variable(const field_cell* field) { return field->value && oo_may_be_variable(field); }

// Must agree with copy_cell. What counts as 0 here, a field that begins as a variable or a cell
// shared with the class, may take nothing from the batch there.
std::int64_t words_of_own_cell(held value) {
    if (const field_cell* const field = for_instances<field_cell>(value))
        return begins_as_variable(field) ? 0 : words_in<field_cell>;
    return for_instances<property_cell>(value) ? words_in<property_cell> : 0;
}

held copy_field(ws_batch& batch, const field_cell* model) {
    const auto field = batch.take<field_cell>(exec_cell_type(field_cell::cell_subtype));
    // The initial value is shared with the model, not duplicated.
    field->value = pock_share(model->value);
    field->trigger = pock_share(model->trigger);
    // Without of_class the copy is an ordinary cell of this instance, and for_instances answers
    // null for it.
    field->flags = model->flags & ~member_flag::of_class;
    return field;
}

held copy_property(ws_batch& batch, const property_cell* model, held place) {
    const auto property = batch.take<property_cell>(exec_cell_type(property_cell::cell_subtype));
    // The level in the instance, not the model's own place, so that the accessors work on this
    // instance's data.
    property->place = pock_share(place);
    property->get = pock_share(model->get);
    property->set = pock_share(model->set);
    property->shape = pock_share(model->shape);
    property->name = pock_share(model->name);
    property->flags = model->flags & ~member_flag::of_class;
    return property;
}

void copy_cell(ws_batch& batch, held cell, symtab_entry* copy) {
    if (const field_cell* const field = for_instances<field_cell>(cell))
        begins_as_variable(field) ? oo_make_variable(copy, field->value) : void(copy->value = copy_field(batch, field));
    else if (const property_cell* const property = for_instances<property_cell>(cell))
        copy->value = copy_property(batch, property, copy->owner);
    else
        copy->value = pock_share(cell);
}

void oo_build_level_table(ws_batch& batch, symtab_entry* table, const symtab_entry* members) {
    // Only these bits pass from the class's entry to the copy. Others, such as the mark for a
    // localised name, describe the state of the original.
    constexpr word inherited = entry_mark::all | symtab_entry::may_trigger | symtab_entry::class_bits;
    table->type |= members->type & symtab_entry::may_trigger;
    sym_table_filler copies(table);
    sym_each_defined(members, [&](const symtab_entry* member) {
        const held value = member->value;
        symtab_entry* const copy = copies.add_namesake(batch, member, (member->type & inherited) | entry_mark::member);
        exec_is_cell(value) ? copy_cell(batch, value, copy) : void(copy->value = pock_share(value));
    });
}

void build_levels(ws_batch& batch, space_record* instance) {
    for (const space_record* at = oo_class_of_space(instance); at; at = oo_base_class(at)) {
        const class_level* const own = oo_first_level(at);
        oo_build_level_table(batch, entry_in(oo_new_level(batch, instance, at, own->variables)->table),
                             entry_in(own->table));
    }
}

// The name alone is not enough: a method that takes an argument does not override one that takes
// none.
bool oo_overridable_matches(held candidate, held function) {
    return oo_function_flags(candidate) & member_flag::overridable && oo_same_syntax(candidate, function);
}

// The more derived classes have had their turn, and what they have overridden stays theirs.
void oo_bind_overrides_into_level(const class_level* base, std::u16string_view name, const code_cell* binding) {
    symtab_entry* const entry = sym_defined_in(base->table, name);
    // An entry bound earlier holds a code cell instead of a function, so it no longer matches and
    // is left alone.
    if (!entry || !oo_overridable_matches(entry->value, binding->left)) return;
    // Accessors are recognised by comparison with the entry's present value, so they must be
    // redirected before the entry itself is replaced at the end.
    sym_each_defined(base->table, [&](const symtab_entry* member) {
        property_cell* const property = oo_cell<property_cell>(member->value);
        // A property with another place is not this level's own copy, and changing its accessors
        // would reach beyond this instance.
        if (!property || property->place != base->place()) return;
        for (held* accessor : {&property->get, &property->set, &property->shape})
            if (*accessor == entry->value) pock_install(*accessor, binding);
    });
    pock_install(entry->value, binding);
}

void oo_bind_overrides(const slot& level) {
    held_list members;
    sym_list_defined(level.value.as<class_level>()->table, members);
    for (word i = 0; i < members.size(); ++i) {
        if (!(oo_function_flags(entry_in(members[i])->value) & member_flag::override)) continue;
        // The binding joins the overriding function to the place of its own level, so a call made
        // from base code runs among the members of the derived class. One binding serves all the
        // bases that match.
        const temp_entry made{op_new_code_cell(held::immediate(cell_code::in_space))};
        const auto binding = made.value.as<code_cell>();
        const auto own = level.value.as<class_level>();
        binding->type |= code_cell::complete;
        binding->left = pock_share(entry_in(members[i])->value);
        binding->right = pock_share(own->place());
        for (const class_level* base = own->next(); base; base = base->next())
            oo_bind_overrides_into_level(base, entry_in(members[i])->text(), binding);
    }
}

void oo_resolve_overrides(const space_record* of_class) {
    sym_each_defined(oo_class_member_table(of_class), [&](const symtab_entry* member) {
        // An override with nothing to override is an error. A foreign base passes, because its
        // members cannot be looked up here.
        if (oo_function_flags(member->value) & member_flag::override &&
            !oo_next_overridable_base(of_class, member->text(), member->value))
            err_signal(err::domain, why::no_method_to_override);
    });
}

void bind_all_overrides(const slot& instance) {
    // The order matters: the most derived class binds first, and entries that it has taken are not
    // given to a class further down the chain.
    for (temp_entry level{pock_share(oo_first_level(oo_space_in(instance)))}; level;
         level.share(level.value.as<class_level>()->link))
        oo_bind_overrides(level);
}

void note_destructor(const slot& instance, const instance_plan& plan) {
    if (!plan.has(member_flag::destructor)) return;
    // Once set, this spares oo_ws_event its search through the workspace.
    oo_has_destructors = true;
    oo_space_in(instance)->flags |= space_record::has_destructor;
    // The flag of the class spares oo_plain_construction a look at its members.
    ns_deref_space(oo_info(oo_space_in(instance))->of_class)->flags |= space_record::has_destructor;
}

// Without an argument, a constructor that takes none fits. Otherwise it must name its items, and
// the counts must agree: a vector of three fits (a b c) but not (a b), and a scalar does not fit
// here at all.
bool fits_exactly(const function_object* constructor, held argument) {
    const std::uint32_t flags = constructor->header_flags();
    if (argument.empty()) return !(flags & header::right);
    return flags & header::right_strand && argument->is_array() && argument->rank() == 1 &&
           hdr_argument_name_count(constructor) == argument->item_count();
}

// Tests two bits at once: there is a right argument, and it is not split into names.
bool takes_anything(const function_object* constructor) {
    return (constructor->header_flags() & (header::right | header::right_strand)) == header::right;
}

} // namespace

void constructor_choice::consider(const function_object* constructor) {
    // Set even if nothing fits, so that the caller can tell a wrong argument from a class without
    // constructors.
    had_any_ = true;
    if (fits_exactly(constructor, argument_)) exact_ = constructor;
    // The first general constructor is kept, while a later exact fit replaces an earlier one.
    if (argument_ && !general_ && takes_anything(constructor)) general_ = constructor;
}

instance_plan oo_plan_instance(const space_record* of_class, constructor_choice* among_its_own) {
    std::int64_t words = 0;
    word marks = 0, function_flags = 0;
    // After the first round the choice is dropped, so that constructors of the bases add to the
    // flags but are not considered.
    for (const space_record* at = of_class; at; at = oo_base_class(at), among_its_own = nullptr) {
        words += oo_level_words;
        sym_each_entry(oo_first_level(at)->table, [&](const symtab_entry* member) {
            // Noted before the test for a value, since a localised name may have none and still
            // hides the member of the class.
            marks |= member->type;
            if (!member->value) return;
            words += member->block_words();
            if (exec_is_cell(member->value)) return void(words += words_of_own_cell(member->value));
            const word flags = oo_function_flags(member->value);
            function_flags |= flags;
            if (flags & member_flag::constructor && among_its_own)
                among_its_own->consider(member->value.as<function_object>());
        });
    }
    return {words, function_flags, (marks & symtab_entry::localised) != 0};
}

held oo_create_instance(const slot& of_class, const instance_plan& plan) {
    // Checked before anything is reserved or built.
    ns_check_room_for_child();
    temp_entry instance;
    {
        ws_batch batch(ns_space_words + words_in<class_info> + plan.level_words);
        space_record* const space = ns_new_space(batch);
        space->flags = space_flag::is_instance;
        space->class_info = oo_new_class_info(batch);
        oo_info(space)->of_class = pock_share(oo_space_in(of_class));
        build_levels(batch, space);
        instance.value = space;
    }
    // Bindings are allocated separately, so the batch must be closed by now. If an override has no
    // counterpart, the error comes before note_destructor, and the unfinished instance is not
    // marked as having a destructor.
    if (plan.has(member_flag::override)) {
        bind_all_overrides(instance);
        for (const space_record* at = oo_space_in(of_class); at; at = oo_base_class(at)) oo_resolve_overrides(at);
    }
    note_destructor(instance, plan);
    return instance.give();
}

held oo_create_instance(const slot& of_class) {
    const instance_plan plan = oo_plan_instance(oo_space_in(of_class));
    if (!plan.members_are_hidden) return oo_create_instance(of_class, plan);
    temp_entry instance;
    {
        // Local names of running functions hide members of the class. With the global values in
        // view the plan is made again, because the first one measured the wrong values.
        const global_view without_locals;
        instance.value = oo_create_instance(of_class, oo_plan_instance(oo_space_in(of_class)));
    }
    return instance.give();
}

void oo_build_instance_levels(const slot& instance) {
    // The space and its class_info exist already, so the batch is only as large as the levels.
    const instance_plan plan = oo_plan_instance(oo_class_of_space(oo_space_in(instance)));
    {
        ws_batch batch(plan.level_words);
        build_levels(batch, oo_space_in(instance));
    }
    if (plan.has(member_flag::override)) bind_all_overrides(instance);
    note_destructor(instance, plan);
}

void oo_make_variable(symtab_entry* entry, held value) {
    entry->type |= entry_mark::field;
    // A reference to a space needs another name class than other values.
    entry->classify(ns_is_space(value) ? name_class::space : name_class::variable);
    pock_install(entry->value, value);
}

// Recognises what oo_bind_overrides makes: a code cell of the in_space kind with an overriding
// function on its left. Anything else gives null.
const code_cell* oo_override_binding(held value) {
    if (!value.is_pocket() || value->kind() != pocket_class::code_cell) return nullptr;
    const auto cell = value.as<code_cell>();
    const bool bound = cell->code == held::immediate(cell_code::in_space);
    return bound && oo_function_flags(cell->left) & member_flag::override ? cell : nullptr;
}

bool oo_same_syntax(held a, held b) {
    constexpr std::uint32_t syntax =
        header::right | header::left | header::result | header::right_strand | header::result_strand;
    if (!is_tfn(a) || !is_tfn(b)) return false;
    const auto f = a.as<function_object>(), g = b.as<function_object>();
    // The exclusive or leaves the bits in which the two differ. If only one of them returns a
    // result, that bit remains and the answer is false.
    return ((f->header_flags() ^ g->header_flags()) & syntax) == 0 &&
           hdr_argument_name_count(f) == hdr_argument_name_count(g);
}

void oo_ws_event(ws_event event) {
    const bool brings_values =
        event == ws_event::cleared || event == ws_event::loaded || event == ws_event::session_restored;
    // Blocks that come in with a workspace or session may bear the flag although no instance was
    // created here. If it is known already that there are destructors, the search is needless.
    if (!brings_values || oo_has_destructors) return;
    ws_each_block_in_use([](const pocket* block) {
        const bool is_space = block->whole_type() == space_record::type_word;
        oo_has_destructors |= is_space && static_cast<const space_record*>(block)->flags & space_record::has_destructor;
    });
}

bool oo_next_overridable_base(const space_record* of_class, std::u16string_view name, held function) {
    for (const space_record* at = of_class; at->class_info && oo_info(at)->base;) {
        // A base that cannot be reached or is foreign gets the benefit of the doubt, as its
        // methods cannot be inspected.
        if (!(at = oo_base_class(at)) || oo_is_foreign(at)) return true;
        const symtab_entry* const entry = sym_defined_in(oo_class_member_table(at), name);
        if (entry && oo_overridable_matches(entry->value, function)) return true;
    }
    return false;
}

} // namespace zalvor
