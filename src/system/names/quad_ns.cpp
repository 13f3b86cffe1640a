/*
 * Copies names or whole namespaces into a target space. A space on the right is cloned, an array
 * is read as a list of names, and the left argument, if there is one, is the path of the target.
 * Both ways walk that path with ns_enter_path, which changes the current space as it goes, so each
 * holds a guard with which it can go back to the caller's space. Without a left argument the
 * result is a new space without a name; otherwise it is the target's full name, if a result is
 * expected.
 */
#include "system/names/quad_ns.h"

#include "classes/oo_include.h"
#include "codes/messages/general_messages.h"
#include "core/exec.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "spaces/doors/object_doors.h"
#include "spaces/levels.h"
#include "spaces/space.h"
#include "system/names/space_copies.h"

#include <vector>

namespace zalvor {

namespace {

// A matrix gives one name for each row, blanks included: with the rows 'ab ' and 'cde', the second
// name starts at 1 × 3. An empty argument of whatever type gives no names, since that is tested
// before the type.
std::vector<std::u16string> listed_names() {
    const pocket* names = reg.right.get();
    std::vector<std::u16string> list;
    if (names->item_count() == 0) return list;
    if (names->is_character()) {
        if (names->rank() > 2) err_signal(err::rank);
        const std::u16string text = pock_to_u16(names);
        if (names->rank() < 2) return {text};
        const word columns = names->shape()[1];
        for (word row = 0; row < names->shape()[0]; ++row) list.push_back(text.substr(row * columns, columns));
        return list;
    }
    if (!names->is_nested()) err_signal(err::domain);
    for (word i = 0; i < names->item_count(); ++i) {
        const pocket* item = names->items()[i].get();
        if (!item->is_character()) err_signal(err::domain);
        list.push_back(pock_to_u16(item));
    }
    return list;
}

symtab_entry* ns_copy_check(const std::u16string& name) {
    if (symtab_entry* entry = ns_lookup_dotted(name)) return entry;
    const std::vector<std::u16string> path = ns_split_path(name);
    if (path.empty() || !ns_is_name(path.back())) err_signal(err::domain);
    err_signal(err::value, why::undefined_name, path.back());
}

// Releases the left argument, so that reg.left is empty afterwards; who needs to know whether
// there was one must ask before.
std::vector<std::u16string> target_path() {
    if (!reg.left->is_character()) err_signal(err::domain);
    if (reg.left->rank() > 1) err_signal(err::rank);
    const std::vector<std::u16string> path = ns_split_path(pock_to_u16(reg.left.get()));
    reg.left.release();
    return path;
}

void answer_with_name() {
    if (exec.modes.result_expected) reg.result.set(pock_from_wstr(ns_full_name(reg.current_space.as<space_record>())));
}

void copy_names() {
    const space_guard caller;
    const std::vector<std::u16string> names = listed_names();
    // Every name is looked up before the target is made, so that an unknown one fails while no
    // space has been created or changed.
    for (const std::u16string& name : names)
        if (const symtab_entry* entry = ns_copy_check(name); entry->classified() == name_class::undefined)
            err_value_error_name(entry);
    temp_entry target;
    if (reg.left.empty()) {
        target.value = ns_create_space(nullptr);
        reg.result.share(target.value);
    } else {
        const std::vector<std::u16string> path = target_path();
        if (!ns_enter_path(path.data(), path.data() + path.size(), true)) err_signal(err::domain);
        answer_with_name();
        target.share(reg.current_space);
    }
    for (const std::u16string& name : names) {
        // Names are found from the caller's space, but ns_copy_name writes into the current one,
        // so each round switches there and back.
        caller.go_back();
        const temp_entry source{pock_share(held(ns_copy_check(name)))};
        ns_switch_to_space(target.value);
        ns_copy_name(source);
    }
    oo_note_functions_changed(target);
}

void ns_bind_clone() {
    const space_guard caller;
    const temp_entry source{pock_share(held(ns_deref_space(reg.right.value)))};
    if (static_cast<space_record*>(source.get())->flags &
        (space_record::root | space_record::top_level | space_flag::object_oriented))
        err_signal(err::domain);
    if (reg.left.empty()) {
        reg.result.set(ns_clone_space(source.value));
        return gui_settle_copy(reg.result);
    }
    const std::vector<std::u16string> path = target_path();
    if (path.empty()) err_signal(err::domain);
    const std::u16string* const last = path.data() + path.size();
    // Tries whether the whole path exists. A failure may leave the walk halfway, for 'a.b' already
    // in a, and so the caller's space is restored before the second walk, which makes what is
    // missing up to the last name.
    if (ns_enter_path(path.data(), last, false)) {
        const temp_entry target{pock_share(reg.current_space)};
        ns_clone_into(source, target);
        gui_settle_copy(target);
        oo_note_functions_changed(target);
        return answer_with_name();
    }
    caller.go_back();
    if (!ns_enter_path(path.data(), last - 1, true) || !ns_is_name(path.back())) err_signal(err::domain);
    const temp_entry clone{ns_clone_space(source.value)};
    const temp_entry entry{pock_share(held(sym_lookup(path.back(), insert::yes)))};
    const name_class old = static_cast<symtab_entry*>(entry.get())->classified();
    // If v is a variable, 'v'⎕NS'x' makes it a namespace, but 'v'⎕NS #.a is an error.
    if (old != name_class::undefined && old != name_class::space) err_signal(err::domain);
    ns_bind_name(static_cast<space_record*>(clone.get()), static_cast<symtab_entry*>(entry.get()), true);
    gui_settle_copy(clone);
    ns_switch_to_space(clone.value);
    answer_with_name();
}

} // namespace

// An empty path succeeds and stays where it is. After a failure the current space is the last one
// reached, and spaces made on the way stay.
bool ns_enter_path(const std::u16string* first, const std::u16string* last, bool create) {
    for (; first != last; ++first) {
        if (ns_enter_segment(*first)) continue;
        if (!create || ns_segment_kind(*first) != path_segment::name) return false;
        symtab_entry* entry = sym_lookup(*first, insert::yes);
        if (entry->classified() != name_class::undefined && entry->classified() != name_class::variable) return false;
        const temp_entry made{ns_create_space(entry)};
        ns_switch_to_space(made.value);
    }
    return true;
}

action ns_quad_ns() {
    if (ns_is_space(reg.right.value))
        ns_bind_clone();
    else if (reg.right->is_array())
        copy_names();
    else
        err_signal(err::domain);
    return action::act_none;
}

} // namespace zalvor
