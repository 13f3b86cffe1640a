/*
 * Reads and changes what an OLEServer namespace exports, one name at a time. The names found in
 * the namespace are split by export_includes into exported ones and candidates. An edit starts as
 * a copy from export_load_edit, is checked by export_validate_edit, and takes effect only with
 * export_apply_edit.
 */
#include "com/server/export_editing.h"

#include "com/server/export_refusals.h"
#include "com/server/served_types.h"
#include "com/types/tlib_texts.h"
#include "memory/values/heldlist.h"
#include "memory/values/pockutil.h"
#include "spaces/levels.h"

#include <algorithm>

namespace zalvor {

namespace {

// In the order of the namespace's names; events are declared only.
std::vector<std::u16string> names_there(object_number server, export_kind kind) {
    std::vector<std::u16string> names;
    if (kind == export_kind::event) {
        for (const declared_export& one : export_declarations(server))
            if (one.kind == kind) names.push_back(one.member.name);
        return names;
    }
    // Goes back to the space that was current, however the function is left.
    const space_guard back;
    ns_switch_to_space(gui_object_space(server));
    const name_class wanted = kind == export_kind::function ? name_class::function : name_class::variable;
    for (symtab_entry* entry = sym_next_entry(nullptr); entry; entry = sym_next_entry(entry))
        if (entry->classified() == wanted && ole_refusal_of(entry) == export_refusal::none)
            names.emplace_back(entry->text());
    return names;
}

std::vector<std::u16string> those_that(object_number server, export_kind kind, bool are_exported) {
    std::vector<std::u16string> names = names_there(server, kind);
    std::erase_if(names, [&](const std::u16string& name) {
        // An event is there only by its declaration, so it counts as exported and is never a
        // candidate. With functions F and G and a list that has only F, F is exported and G a
        // candidate.
        const bool is_exported = kind == export_kind::event || export_includes(server, kind, name);
        return is_exported != are_exported;
    });
    return names;
}

} // namespace

std::vector<std::u16string> export_exported_names(object_number server, export_kind kind) {
    return those_that(server, kind, true);
}
std::vector<std::u16string> export_candidate_names(object_number server, export_kind kind) {
    return those_that(server, kind, false);
}

void export_remove_name(object_number server, export_kind kind, const std::u16string& name) {
    std::vector<std::u16string> left =
        export_exported_names(server, kind); // ExportedFns←1 becomes a list of the others
    // With F, G and H all exported by a 1, removing G stores the list F, H. From then on a new
    // function isn't exported by itself, as it would have been under the 1. Events have no list:
    // for them only the entry goes.
    std::erase(left, name);
    if (kind != export_kind::event) export_set_names(server, kind, left);
    export_remove_entry(server, name, kind);
}

declared_export export_load_edit(object_number server, export_kind kind, const std::u16string& name) {
    const std::vector<declared_export> all = export_declarations(server);
    if (const declared_export* const known = export_find(all, kind, name)) return *known;
    declared_export edit{.kind = kind, .member = {.name = name}};
    // Stands for an id and a place that aren't given; 0 would look like a real one.
    edit.member.id = edit.member.place = -1;
    const space_guard back;
    ns_switch_to_space(gui_object_space(server));
    const symtab_entry* const entry = kind == export_kind::function ? sym_lookup(name, insert::no) : nullptr;
    // Replaces the whole member by what the function's header says. A name without such a function
    // keeps the bare member and gets no result type but the VOID below.
    if (entry && is_tfn(entry->value))
        edit.member = served_undeclared(name, entry->value.as<function_object>()->header_flags(), 1);
    if (kind == export_kind::variable) edit.member.result = tlib_type{.code = ZALVOR_VT_VARIANT};
    // Reached without a result by events and by functions that return none; a variable has its
    // VARIANT by now.
    if (!edit.member.result) edit.member.result = tlib_type{.code = ZALVOR_VT_VOID};
    return edit;
}

std::u32string export_validate_edit(const declared_export& edit) {
    std::u32string faults;
    const auto lacks_name = [](const tlib_parameter& one) { return one.optional && one.name.empty(); };
    // Each kind of fault adds one line, however many arguments have it, and both can come
    // together.
    if (std::ranges::any_of(edit.member.parameters, lacks_name)) faults += U"An optional argument must be named.\n";
    if (edit.kind == export_kind::function && edit.how != ZALVOR_CALL && edit.property.empty())
        faults += U"No name given for Property Set/Get function.\n";
    return faults;
}

void export_apply_edit(object_number server, const declared_export& edit) {
    // The member goes on as the text of its signature, the form in which types are declared.
    // Faults aren't looked for here, so export_validate_edit has to be asked before.
    temp_entry types{tlib_member_signature(edit.member, signature_form::method)};
    export_declare(server, edit, types);
}

} // namespace zalvor
