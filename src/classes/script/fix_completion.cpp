// A definition that has been read takes its name, and is paired with the one that had it.
#include "classes/oo_lookup.h"
#include "classes/oo_refix.h"
#include "classes/script/fix_frame.h"
#include "classes/siblings.h"
#include "codes/messages/class_messages.h"
#include "core/functions/function.h"
#include "core/functions/siwalk.h"
#include "core/quadsym.h"
#include "memory/values/pockutil.h"
#include "spaces/shadow.h"

#include <algorithm>
#include <optional>
#include <unordered_set>

namespace zalvor {

namespace {

// Only a space that is at home under the name is replaced; one that a variable merely refers to is not.
space_record* oo_fix_find_existing_entry(held table, const definition_record& record, const space_record* parent) {
    const symtab_entry* const entry = sym_defined_in(table, record.name);
    if (!entry || entry->classified() != name_class::space) return nullptr;
    space_record* const space = ns_deref_space(entry->value);
    const bool same_kind = (space->flags & space_flag::object_oriented) == word(record.kind);
    const bool is_nameless_copy = !space->own_name && record.kind == definition_kind::name_space && oo_source_of(space);
    const bool goes_by_name = is_nameless_copy || (space->own_name && ns_own_name(space) == record.name);
    return same_kind && goes_by_name && ns_deref_space(space->parent) == parent ? space : nullptr;
}

void oo_fix_pair_nested_classes(fix_frame& fix, std::size_t index, const slot& existing) {
    oo_add_pair(fix.replaced, existing.value, fix.spaces[index]);
    for (std::size_t inner = index + 1; inner < fix.definitions.size(); ++inner) {
        if (fix.definitions[inner].outer != index) continue;
        const auto outer = existing.value.as<space_record>();
        const temp_entry old{
            pock_share(oo_fix_find_existing_entry(oo_class_member_table(outer), fix.definitions[inner], outer))};
        if (old) oo_fix_pair_nested_classes(fix, inner, old);
    }
}

// Whether a chain of bases would be a ring once all pairs are exchanged. Those before `first_new` alone make none.
bool oo_fix_base_is_recursive(const fix_frame& fix, word first_new) {
    const auto afterwards = [&](const space_record* space) {
        for (word i = 0; i < fix.replaced.size(); i += 2)
            if (fix.replaced[i] == held(space)) space = fix.replaced[i + 1].as<space_record>();
        return space;
    };
    for (word i = first_new; i < fix.replaced.size(); i += 2) {
        std::unordered_set<const space_record*> seen;
        for (auto at = afterwards(fix.replaced[i + 1].as<space_record>()); at; at = afterwards(oo_base_class(at)))
            if (!seen.insert(at).second) return true;
    }
    return false;
}

// As a whole: a class, and whatever stands in one. Other namespaces stay, and only get other functions.
bool is_replaced(const fix_frame& fix, std::size_t index) {
    for (; index != definition_record::none; index = fix.definitions[index].outer)
        if (fix.definitions[index].kind != definition_kind::name_space) return true;
    return false;
}

// When only functions are to be replaced, no statement runs. So the new space takes over those variables of the old one
// that it lacks.
void keep_variables(const slot& before, const slot& fresh) {
    const global_view without_locals;
    held_list names;
    sym_list_defined(oo_class_member_table(before.value.as<space_record>()), names);
    const space_guard back;
    oo_switch_to_ref_space(fresh.value);
    for (word i = 0; i < names.size(); ++i) {
        if (names[i].as<symtab_entry>()->classified() != name_class::variable) continue;
        symtab_entry* const entry = sym_lookup(names[i].as<symtab_entry>()->text(), insert::yes);
        if (entry->value) continue;
        entry->classify(name_class::variable);
        pock_install(entry->value, names[i].as<symtab_entry>()->value);
    }
}

// In the current space. `functions` gets the old one, whose calls are still to be moved, and the new one.
void update_function(fix_frame& fix, const fixed_function& one, held_list& functions) {
    const auto name = [&] { return sym_lookup(one.name, insert::yes); };
    fix.before.note_name(one.name);
    const temp_entry before{pock_share(name()->value)};
    const bool was_defined = is_tfn(before.value) || is_dfn(before.value);
    if (!was_defined) sysfn_expunge_symbol(name());
    static_cast<void>(exec_fix_function()); // runs no APL code
    reg.result.release();
    const temp_entry function{pock_share(name()->value)};
    tfn_rename(function.value, name()); // a direct one comes with its name in the space that goes
    fix.source.function_fixed(function, one.first_line, one.line_count);
    if (!was_defined) return;
    functions.push_shared(before.value);
    functions.push_shared(function.value);
}

// Namespaces stay, and their functions are fixed one by one, as by ⎕FX: so suspended calls go on in the new ones.
// Classes are replaced as a whole.
void oo_fix_update_functions(fix_frame& fix) {
    held_list functions;
    {
        const global_view without_locals; // what a call has made local stays its own
        for (const fixed_function& one : fix.functions) {
            if (is_replaced(fix, one.in)) continue;
            reg.right.share(sym_defined_in(fix.space(one.in)->table, one.name)->value);
            const space_guard back;
            oo_switch_to_ref_space(fix.kept[one.in]);
            update_function(fix, one, functions);
        }
    }
    while (!functions.empty()) {
        temp_entry fresh{functions.pop()}, old{functions.pop()};
        tfn_replace_functions(old, fresh);
    }
    const bool has_classes = std::ranges::any_of(
        fix.definitions, [](const definition_record& one) { return one.kind != definition_kind::name_space; });
    for (std::size_t i = 0; i < fix.definitions.size(); ++i) {
        if (is_replaced(fix, i)) {
            if (!is_replaced(fix, fix.definitions[i].outer))
                oo_fix_pair_nested_classes(fix, i, temp_entry{pock_share(fix.kept[i])});
            continue;
        }
        const temp_entry info{pock_share(fix.kept[i].as<space_record>()->class_info)};
        fix.before.note(info, oo_info(fix.kept[i].as<space_record>())->source);
        pock_install(oo_info(fix.kept[i].as<space_record>())->source, oo_info(fix.space(i))->source);
        // New classes lie in the new space, and are to lie in the one that stays.
        if (has_classes) oo_add_pair(fix.merged, fix.spaces[i], fix.kept[i]);
        pock_install(fix.spaces[i], fix.kept[i]);
    }
}

std::optional<local_kind> kind_in_header(held function, std::u16string_view name) { // none: it isn't local there
    const auto names = function.as<function_object>()->names.as<pocket_list>();
    for (const planned_name& one : shadow_plan_names(function.as<function_object>()))
        if (one.kind != local_kind::system && (*names)[one.index].as<symtab_entry>()->text() == name) return one.kind;
    return {};
}

// Whether the header as it is written now makes the name local. A call that waits for others goes on in the old text,
// and still needs the name of its result.
bool is_in_header(held called, std::u16string_view name) {
    const symtab_entry* const latest = sym_lookup(tfn_own_name(called)->text(), insert::no);
    return kind_in_header(latest && is_tfn(latest->value) ? latest->value : called, name) ||
           kind_in_header(called, name) == local_kind::result;
}

// Who takes a function's name out of a header, since it was hidden there, goes on with the function.
void uncover(const slot& name) {
    const global_view outer; // meanwhile the frames of calls have their own values
    std::vector<held*> hiding;
    for (const si_level& call : si_levels()) {
        if (!si_is_defined_level(call.frame)) continue;
        for (si_frame* f = call.frame->below(); f->frame_class() == frame_kind::locals; f = f->below())
            for (local_entry& e : *static_cast<local_frame*>(f)) {
                if (e.name != name.value) continue;
                if (is_in_header(call.function, name.value.as<symtab_entry>()->text())) return;
                if (!e.value) hiding.push_back(&e.name);
            }
    }
    for (held* const one : hiding) pock_release(*one);
}

bool pair_with_existing(fix_frame& fix, std::size_t index) {
    const temp_entry existing{
        pock_share(oo_fix_find_existing_entry(reg.current_table, fix.definitions[index], ns_current_space()))};
    if (!existing) return true;
    const word pairs_before = fix.replaced.size();
    oo_fix_pair_nested_classes(fix, index, existing);
    if (!oo_fix_base_is_recursive(fix, pairs_before)) return true;
    while (fix.replaced.size() > pairs_before) {
        const temp_entry dropped{fix.replaced.pop()};
    }
    oo_fix_error_at(fix, fix.definitions[index].first_line, why::recursive_class_definition_detected);
    return false;
}

bool is_implemented(const space_record* of_class, const space_record* interface, std::u16string_view member) {
    for (; of_class; of_class = oo_base_class(of_class))
        for (auto tie = oo_info(of_class)->implements.as<implements_record>(); tie;
             tie = tie->link.as<implements_record>())
            if (ns_deref_space(tie->interface) == interface && pock_to_u16(tie->member.get()) == member) return true;
    return false;
}

void oo_fix_check_interfaces(fix_frame& fix, const space_record* of_class) {
    for (auto link = oo_info(of_class)->interfaces.as<class_link>(); link; link = link->link.as<class_link>()) {
        const space_record* const interface = ns_deref_space(link->target);
        sym_each_defined(oo_class_member_table(interface), [&](const symtab_entry* member) {
            const bool is_method = is_tfn(member->value) && !(oo_function_flags(member->value) & member_flag::accessor);
            if (is_method && !is_implemented(of_class, interface, member->text()))
                oo_fix_warning(fix, why::interface_method_has_not_been_implemented,
                               ns_own_name(interface) + u'.' + std::u16string(member->text()));
        });
    }
}

// Objects, instances and what somebody has put into a namespace by hand are data; a script can be fixed again.
bool holds_data(const space_record* space, definition_kind successor) {
    if (space->flags & (word(space_flag::class_or_interface) | space_record::type_path)) return false;
    if (space->interface_info || space->flags & space_flag::is_instance) return true;
    if (successor == definition_kind::name_space || oo_source_of(space)) return false;
    bool is_empty = true;
    sym_each_defined(space->table, [&](const symtab_entry*) { is_empty = false; });
    return !is_empty;
}

// False: the name stands for data or a function, which a definition doesn't replace.
bool oo_fix_takes_name(fix_frame& fix, std::size_t index) {
    const definition_record& definition = fix.definitions[index];
    const symtab_entry* const entry = sym_defined_in(reg.current_table, definition.name);
    if (!entry || entry->type & entry_mark::included) return true;
    const field_cell* const field = oo_cell<field_cell>(entry->value);
    const held value = field ? field->value : entry->value;
    if (!value || value->whole_type() == null_type_word || (value->is_array() && value->item_count() == 0)) return true;
    if (ns_is_space(value) && !holds_data(ns_deref_space(value), definition.kind)) return true;
    const bool is_first = !oo_latest_fix_fault;
    oo_fix_error_at(fix, definition.first_line, why::could_not_fix_function);
    if (is_first) oo_latest_fix_fault->message = "the name has a value that no script has made"; // for the editor
    return false;
}

void oo_fix_bind_definition(fix_frame& fix, std::size_t index) {
    if (fix.depth == 0) fix.before.note_name(fix.definitions[index].name);
    symtab_entry* const entry = sym_lookup(fix.definitions[index].name, insert::yes);
    entry->classify(name_class::space);
    const bool is_private = fix.space(index)->flags & space_flag::private_class;
    oo_mark_access(entry, member_flag::shared | (is_private ? member_flag::is_private : member_flag::is_public));
    pock_install(entry->value, fix.spaces[index]);
}

} // namespace

// For a fix that only replaces functions: finds the namespaces and classes that have the script's names already. If one
// is missing, the script is fixed as a whole.
void oo_fix_find_kept(fix_frame& fix) {
    if (fix.flags.collect) return;
    held_list found;
    std::optional<global_view> behind_locals; // but for the outermost: its name may be that of a call itself
    for (const definition_record& record : fix.definitions) {
        const bool is_outermost = record.outer == definition_record::none;
        if (!is_outermost && !behind_locals) behind_locals.emplace();
        const space_record* const around = is_outermost ? ns_current_space() : found[record.outer].as<space_record>();
        const held table = is_outermost ? reg.current_table : oo_class_member_table(around);
        space_record* const before = oo_fix_find_existing_entry(table, record, around);
        if (!before || !before->class_info) return;
        found.push_shared(before);
    }
    for (word i = 0; i < found.size(); ++i) fix.kept.push_shared(found[i]);
}

space_record* oo_fix_kept_class(const fix_frame& fix) {
    for (word i = 0; i < fix.kept.size(); ++i)
        if (fix.space(i) == ns_current_space()) return fix.kept[i].as<space_record>();
    return nullptr;
}

void oo_fix_uncover_functions(const fix_frame& fix) {
    if (fix.kept.empty()) return;
    const ws_reserve room;
    const ws_uninterrupted whole;
    for (const fixed_function& one : fix.functions) {
        const space_guard back;
        oo_switch_to_ref_space(fix.kept[one.in]);
        const temp_entry name{pock_share(sym_lookup(one.name, insert::no))};
        const auto entry = name.value.as<symtab_entry>();
        if (entry && !entry->value) uncover(name);
    }
}

void oo_fix_complete_definition(fix_frame& fix, std::size_t index) {
    {
        const space_guard back;
        oo_switch_to_ref_space(fix.spaces[word(index)]);
        oo_make_mentioned_sibling_cells();
    }
    if (!fix.kept.empty() && is_replaced(fix, index))
        keep_variables(temp_entry{pock_share(fix.kept[word(index)])}, temp_entry{pock_share(fix.spaces[word(index)])});
    if (!fix.kept.empty() && fix.depth == 0 && !is_replaced(fix, 0)) return oo_fix_update_functions(fix);
    const std::u16string& name = fix.definitions[index].name;
    oo_fix_check_interfaces(fix, fix.space(index));
    if (fix.depth == 0 && fix.flags.unbound) fix.space(index)->flags |= space_flag::unbound;
    if (name.empty() || fix.space(index)->flags & space_flag::unbound) return;
    if (fix.depth == 0) {
        if (oo_fix_require_conflict(fix, name, fix.definitions[index].first_line)) return;
        if (!oo_fix_takes_name(fix, index) || !pair_with_existing(fix, index)) return;
        fix.created.push_back(name);
    }
    oo_fix_bind_definition(fix, index);
}

} // namespace zalvor
