#include "classes/oo_instance.h"

#include "classes/oo_core.h"
#include "codes/msgtext.h"
#include "operators/op.h"
#include "spaces/shadow.h"

#include <optional>

namespace zalvor {

namespace {

space_record* space_in(const slot& s) { return ns_deref_space(s.value); }
symtab_entry* entry_in(held h) { return h.as<symtab_entry>(); }

bool hides_members(const space_record* of_class) { // one of its shared functions runs
    bool any = false;
    auto entry = oo_class_member_table(of_class);
    if (!entry->left) return false;
    while (entry->left) entry = entry_in(entry->left);
    for (; entry; entry = sym_next_entry(entry)) any |= (entry->type & symtab_entry::localised) != 0;
    return any;
}

void copy_field(held_list& members, held_list& copies, word i) {
    if (const auto model = entry_in(members[i])->value.as<field_cell>(); model->value && oo_may_be_variable(model))
        return oo_make_variable(entry_in(copies[i]), model->value);
    const auto field = exec_new_cell<field_cell>(field_cell::cell_subtype);
    const auto model = entry_in(members[i])->value.as<field_cell>();
    field->value = pock_share(model->value);
    field->trigger = pock_share(model->trigger);
    field->flags = model->flags & ~member_flag::of_class;
    entry_in(copies[i])->value = field;
}

void copy_property(held_list& members, held_list& copies, word i) {
    const auto property = exec_new_cell<property_cell>(property_cell::cell_subtype);
    const auto model = entry_in(members[i])->value.as<property_cell>();
    for (const auto part : {&property_cell::get, &property_cell::set, &property_cell::shape, &property_cell::name})
        property->*part = pock_share(model->*part);
    property->flags = model->flags & ~member_flag::of_class;
    property->place = pock_share(entry_in(copies[i])->owner);
    entry_in(copies[i])->value = property;
}

template <class Cell> bool is_for_instances(held value) {
    const Cell* const cell = oo_cell<Cell>(value);
    return cell && cell->flags & member_flag::of_class;
}

// Answers the flags of all functions together.
word oo_build_level_table(const slot& level, const slot& of_class) {
    std::optional<global_view> without_locals;
    if (hides_members(space_in(of_class))) without_locals.emplace();
    held_list members, copies;
    sym_list_defined(oo_class_member_table(space_in(of_class)), members);
    copies.reserve(members.size());
    for (word i = 0; i < members.size(); ++i) copies.push_shared(members[i]);
    const temp_entry table{pock_share(level.value.as<class_level>()->table)};
    table->type |= oo_class_member_table(space_in(of_class))->type & symtab_entry::may_trigger;
    sym_fill_table(table, copies);
    word all_flags = 0;
    for (word i = 0; i < members.size(); ++i) {
        const symtab_entry* const member = entry_in(members[i]);
        copies[i]->type |= (member->type & (entry_mark::all | symtab_entry::may_trigger)) | entry_mark::member;
        entry_in(copies[i])->classify(member->classified());
        all_flags |= oo_function_flags(member->value);
        if (is_for_instances<field_cell>(member->value))
            copy_field(members, copies, i);
        else if (is_for_instances<property_cell>(member->value))
            copy_property(members, copies, i);
        else
            entry_in(copies[i])->value = pock_share(member->value);
    }
    return all_flags;
}

bool oo_overridable_matches(held candidate, held function) {
    return oo_function_flags(candidate) & member_flag::overridable && oo_same_syntax(candidate, function);
}

// The more derived classes have had their turn, and what they have overridden stays theirs.
void oo_bind_overrides_into_level(const class_level* base, std::u16string_view name, const code_cell* binding) {
    symtab_entry* const entry = sym_defined_in(base->table, name);
    if (!entry || !oo_overridable_matches(entry->value, binding->left)) return;
    sym_each_defined(base->table, [&](const symtab_entry* member) {
        property_cell* const property = oo_cell<property_cell>(member->value);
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
        if (oo_function_flags(member->value) & member_flag::override &&
            !oo_next_overridable_base(of_class, member->text(), member->value))
            err_signal(err::domain, msg::no_acceptable_method_override_either_method);
    });
}

// Answers the flags of all its functions together.
word build_levels(const slot& instance) {
    word all_flags = 0;
    for (temp_entry at{pock_share(oo_class_of_space(space_in(instance)))}; at; at.share(oo_base_class(space_in(at)))) {
        const temp_entry level{oo_add_class_level(instance, at, oo_first_level(space_in(at))->variables)};
        all_flags |= oo_build_level_table(level, at);
    }
    if (all_flags & member_flag::override)
        for (temp_entry level{pock_share(oo_first_level(space_in(instance)))}; level;
             level.share(level.value.as<class_level>()->link))
            oo_bind_overrides(level);
    return all_flags;
}

void note_destructor(const slot& instance, word all_flags) {
    if (all_flags & member_flag::destructor) space_in(instance)->flags |= space_record::has_destructor;
}

} // namespace

held oo_create_instance(const slot& of_class) {
    temp_entry instance{ns_create_space(nullptr)};
    oo_give_class_info(instance);
    oo_info(space_in(instance))->of_class = pock_share(space_in(of_class));
    space_in(instance)->flags |= space_flag::is_instance;
    const word all_flags = build_levels(instance);
    if (all_flags & member_flag::override)
        for (const space_record* at = space_in(of_class); at; at = oo_base_class(at)) oo_resolve_overrides(at);
    note_destructor(instance, all_flags);
    return instance.give();
}

void oo_build_instance_levels(const slot& instance) { note_destructor(instance, build_levels(instance)); }

void oo_make_variable(symtab_entry* entry, held value) {
    entry->type |= entry_mark::field;
    entry->classify(ns_is_space(value) ? name_class::space : name_class::variable);
    pock_install(entry->value, value);
}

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
    return ((f->header_flags() ^ g->header_flags()) & syntax) == 0 &&
           hdr_argument_name_count(f) == hdr_argument_name_count(g);
}

bool oo_next_overridable_base(const space_record* of_class, std::u16string_view name, held function) {
    for (const space_record* at = of_class; at->class_info && oo_info(at)->base;) {
        if (!(at = oo_base_class(at))) return true;
        const symtab_entry* const entry = sym_defined_in(oo_class_member_table(at), name);
        if (entry && oo_overridable_matches(entry->value, function)) return true;
    }
    return false;
}

} // namespace zalvor
