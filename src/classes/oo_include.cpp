/*
 * Makes the functions and operators of a namespace members of a class and keeps them up to date.
 * Each class level has a chain of links to what it includes, where a target is a space, or a name
 * until oo_resolve_late_includes has found the space. When a source changes, the classes linked to
 * it drop the members marked as included and take them afresh, and their instances are renewed
 * after that.
 */
#include "classes/oo_include.h"

#include "classes/oo_core.h"
#include "classes/oo_refix.h"
#include "classes/oo_register.h"
#include "codes/messages/class_messages.h"
#include "core/quadsym.h"
#include "memory/values/pockutil.h"

namespace zalvor {

namespace {

// The chain hangs on the class's own level, so what a base includes does not appear here.
class_link* includes_of(const space_record* of_class) { return oo_first_level(of_class)->includes.as<class_link>(); }

bool includes(const space_record* of_class, const space_record* source) {
    // Compares with the space itself. A link that still holds a name does not match.
    for (const class_link* link = includes_of(of_class); link; link = link->link.as<class_link>())
        if (link->target == held(source)) return true;
    return false;
}

void note_include(held target) {
    const temp_entry level{pock_share(oo_first_level(ns_current_space()))};
    oo_push_link(level, &level.value.as<class_level>()->includes, target);
}

// :Include overwrites what the lines above it have defined. When the functions are renewed later, the class's own stay.
enum class own_members { overwritten, kept };

std::vector<std::u16string> oo_fix_include_functions_of(const slot& source, own_members own) {
    std::vector<std::u16string> overwritten;
    // The mark that oo_note_functions_changed looks for; without it, later changes in the
    // namespace would not reach the class.
    ns_deref_space(source.value)->flags |= space_flag::included;
    held_list names;
    sym_list_defined(ns_deref_space(source.value)->table, names);
    for (word i = 0; i < names.size(); ++i) {
        const auto original = [&] { return names[i].as<symtab_entry>(); };
        if (original()->classified() != name_class::function && original()->classified() != name_class::op) continue;
        // The value of a localised name belongs to a running function and not to the namespace.
        if (original()->type & symtab_entry::localised) continue;
        const temp_entry name{pock_share(sym_lookup(original()->text(), insert::yes))};
        const auto entry = name.value.as<symtab_entry>();
        // Suppose the class defines F and the source has F and G. At :Include, F is replaced and
        // its name reported; on renewal a function F that the class itself has stays, and only G
        // is taken.
        if (entry->value && own == own_members::kept) continue;
        if (entry->value) overwritten.emplace_back(entry->text());
        pock_install(entry->value, original()->value);
        entry->classify(original()->classified());
        // Tells these members from the class's own, so that include_afresh knows which to erase.
        entry->type |= entry_mark::included;
        oo_fix_register_function(name, {});
    }
    return overwritten;
}

void include_afresh(const slot& of_class) {
    const space_guard guard;
    oo_switch_to_ref_space(of_class.value);
    // The names are gathered first, because erasing entries while walking their table would
    // disturb the walk.
    held_list members;
    sym_list_defined(reg.current_table, members);
    for (word i = 0; i < members.size(); ++i)
        if (members[i]->type & entry_mark::included) {
            members[i]->type &= ~word(entry_mark::all);
            sysfn_expunge_symbol(members[i].as<symtab_entry>());
        }
    // Members are kept once they have a value, so if two sources have the same name, the first
    // link in the chain supplies it. Links not yet resolved are passed over.
    for (temp_entry link{pock_share(includes_of(ns_current_space()))}; link;
         link.share(link.value.as<class_link>()->link))
        if (const temp_entry source{pock_share(link.value.as<class_link>()->target)}; ns_is_space(source.value))
            oo_fix_include_functions_of(source, own_members::kept);
}

} // namespace

std::vector<std::u16string> oo_fix_include_space(const slot& source) {
    // Including the same namespace twice changes nothing and reports no names.
    if (includes(ns_current_space(), ns_deref_space(source.value))) return {};
    note_include(ns_deref_space(source.value));
    return oo_fix_include_functions_of(source, own_members::overwritten);
}

void oo_fix_include_by_name(std::u16string_view name) { note_include(temp_entry{pock_from_wstr(name)}.value); }

void oo_resolve_late_includes(const slot& of_class) {
    for (temp_entry link{pock_share(includes_of(ns_deref_space(of_class.value)))}; link;
         link.share(link.value.as<class_link>()->link)) {
        const auto target = [&]() -> held& { return link.value.as<class_link>()->target; };
        if (ns_is_space(target())) continue;
        const space_record* const source = oo_resolve_base_name(of_class, pock_to_u16(target().get()));
        // An unknown name and a space that is object-oriented are refused alike, since only plain
        // namespaces can be included.
        if (!source || source->flags & space_flag::object_oriented)
            oo_raise_named_error(why::include_for_class_has_not_been_resolved, ns_deref_space(of_class.value));
        // The space must replace the name before the members are renewed, because include_afresh
        // skips links without a space. A later call then finds this link resolved.
        pock_install(target(), source);
        include_afresh(of_class);
    }
}

void oo_renew_includes(const slot& source, held_list& changed_classes) {
    // The list may come with classes from earlier calls. If it holds two and three are added, only
    // positions 2 to 4 are renewed here.
    const word first = changed_classes.size();
    oo_gather_spaces(changed_classes, [&](const space_record* space) {
        return space->flags & space_flag::is_class && includes(space, ns_deref_space(source.value));
    });
    for (word i = first; i < changed_classes.size(); ++i) include_afresh(temp_entry{pock_share(changed_classes[i])});
}

// The classes come first, as the instances get their members from them.
void oo_fix_update_instances_of(const slot& source) {
    held_list changed_classes;
    oo_renew_includes(source, changed_classes);
    oo_renew_instances(changed_classes);
}

} // namespace zalvor
