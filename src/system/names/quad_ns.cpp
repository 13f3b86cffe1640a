#include "system/names/quad_ns.h"

#include "codes/messages.h"
#include "core/doors/triggers.h"
#include "core/exec.h"
#include "core/functions/function.h"
#include "memory/heap/memory1.h"
#include "memory/values/fsup.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "spaces/levels.h"
#include "spaces/object_doors.h"
#include "spaces/space.h"

#include <algorithm>

namespace zalvor {

namespace {

// Which classes may take the place of a name that exists.
bool may_replace(name_class old, name_class with) {
    const bool array = with == name_class::variable || with == name_class::space || with == name_class::label;
    switch (old) {
    case name_class::undefined: return true;
    case name_class::variable:
    case name_class::property:
    case name_class::space:
    case name_class::type_path_space:
    case name_class::system: return array;
    case name_class::function:
    case name_class::op:
    case name_class::method:
        return with == name_class::function || with == name_class::op || with == name_class::method;
    default: return false;
    }
}

// Spaces under copy: references from one to another within the source lead to the copies.
struct clone_job {
    temp_entry source, copy;
    explicit clone_job(held from) : source(pock_share(from)) { copy.value = ns_create_space(nullptr); }

    // The counterpart of a space inside the source; itself for any other.
    held counterpart(held space) const {
        std::vector<std::u16string> path;
        space_record* at = ns_deref_space(space);
        for (; at && at != source.get(); at = ns_deref_space(at->parent)) {
            if (!at->own_name) return space;
            path.emplace_back(at->own_name.as<symtab_entry>()->text());
        }
        if (!at) return space;
        auto found = static_cast<space_record*>(copy.get());
        for (auto name = path.rbegin(); name != path.rend(); ++name) {
            const symtab_entry* entry = sym_lookup_in_table(found->table.as<symtab_entry>(), *name, true);
            if (!entry || !ns_is_space(entry->value)) return space;
            found = ns_deref_space(entry->value);
        }
        return found;
    }

    static bool holds_space(const pocket* p) {
        std::vector<const pocket*> waiting{p};
        while (!waiting.empty()) {
            p = waiting.back();
            waiting.pop_back();
            if (ns_is_space(held(p))) return true;
            if (!p->is_nested()) continue;
            const held* items = const_cast<pocket*>(p)->items();
            for (word i = 0; i < p->item_count(); ++i)
                if (!items[i]->is_plain()) waiting.push_back(items[i].get());
        }
        return false;
    }

    void redirect(slot& value, unsigned depth = 0) const {
        constexpr unsigned deepest = 1000;
        if (ns_is_space(value.value)) return value.share(counterpart(value.value));
        if (!value->is_nested() || !holds_space(value.get())) return;
        if (depth == deepest) err_signal(err::limit);
        pock_unshare(value);
        for (word i = 0; i < value->item_count(); ++i) {
            temp_entry item{pock_share(value->items()[i])};
            redirect(item, depth + 1);
            std::swap(value->items()[i], item.value);
        }
    }
};

void give_value(symtab_entry* entry, slot& value, name_class as) {
    const temp_entry keep{pock_share(held(entry))};
    if (const field_cell* const field = oo_cell<field_cell>(value.value);
        field && !(field->flags & member_flag::class_name)) {
        value.share(field->value); // a copy is a variable of its own
        as = ns_value_class(value.value);
    }
    if (exec_is_cell(value.value) && value->subtype() == shared_variable_subtype) { // and has no partner
        exec_resolve_cell(value);
        as = ns_value_class(value.value);
    }
    if (as == name_class::function || as == name_class::op) tfn_rehome(value);
    entry = static_cast<symtab_entry*>(keep.get());
    std::swap(entry->value, value.value);
    entry->classify(as == name_class::label ? name_class::variable : as);
}

// Classes and instances are never cloned: a copy refers to the same one.
bool is_plain_space(held value) { return ns_is_space(value) && !ns_has_flag(value, space_flag::object_oriented); }

bool is_child(const symtab_entry* entry, const space_record* of) { // a space that lives under this name
    if (entry->classified() != name_class::space || !is_plain_space(entry->value)) return false;
    const space_record* space = ns_deref_space(entry->value);
    return space->own_name == held(entry) || (ns_deref_space(space->parent) == of && space->own_name &&
                                              space->own_name.as<symtab_entry>()->text() == entry->text());
}

// First the spaces, so that references find their counterparts, then what they hold.
void clone_spaces(const space_record* source, const space_record* copy) {
    const temp_entry from{pock_share(held(source))}, to{pock_share(held(copy))};
    const auto source_now = [&] { return static_cast<space_record*>(from.get()); };
    const space_guard back;
    temp_entry at;
    for (;;) {
        ns_switch_to_space(from.value);
        symtab_entry* next = sym_next_entry(static_cast<symtab_entry*>(at.get()));
        if (!next) return;
        at.share(held(next));
        if (!is_child(next, source_now())) continue;
        const temp_entry child{pock_share(held(ns_deref_space(next->value)))};
        ns_switch_to_space(to.value);
        const std::u16string name(static_cast<symtab_entry*>(at.get())->text());
        const temp_entry made{ns_create_space(sym_lookup(name, insert::yes))};
        clone_spaces(static_cast<space_record*>(child.get()), static_cast<space_record*>(made.get()));
    }
}

bool is_copied(const symtab_entry* entry) {
    return entry->classified() != name_class::undefined && entry->classified() != name_class::trigger &&
           !gui_is_member(entry);
}

// The copy of a space's trigger function is the trigger of the copy.
void clone_trigger(const slot& source, const slot& copy) {
    const symtab_entry* name =
        tfn_own_name(trig_function_of_table(ns_deref_space(source.value)->table.as<symtab_entry>()));
    if (!name) return;
    const space_guard back;
    ns_switch_to_space(copy.value);
    name = sym_lookup(name->text(), insert::no);
    if (name && is_tfn(name->value)) trig_install(temp_entry{pock_share(name->value)});
}

void clone_values(const clone_job& job, const space_record* source, const space_record* copy) {
    const temp_entry from{pock_share(held(source))}, to{pock_share(held(copy))};
    const space_guard back;
    temp_entry at;
    for (;;) {
        ns_switch_to_space(from.value);
        symtab_entry* next = sym_next_entry(static_cast<symtab_entry*>(at.get()));
        if (!next) break;
        at.share(held(next));
        if (!is_copied(next)) continue;
        const bool child = is_child(next, static_cast<space_record*>(from.get()));
        temp_entry value{pock_share(child ? held(ns_deref_space(next->value)) : next->value)};
        const name_class as = next->classified();
        const std::u16string name(next->text());
        ns_switch_to_space(to.value);
        symtab_entry* entry = sym_lookup(name, insert::yes);
        if (child) {
            clone_values(job, static_cast<space_record*>(value.get()), ns_deref_space(entry->value));
            continue;
        }
        const temp_entry keep{pock_share(held(entry))};
        job.redirect(value);
        give_value(static_cast<symtab_entry*>(keep.get()), value, as);
    }
    auto made = static_cast<space_record*>(to.get());
    held variables = std::exchange(made->variables, pock_share(static_cast<space_record*>(from.get())->variables));
    pock_release(variables);
    clone_trigger(from, to);
    gui_copy_object(from, to, job.source);
}

// Copies one name into the current space. Spaces are cloned, or change their parent when their old one goes.
enum class copying { values, contents_of_clone };
void ns_copy_name(held source, copying mode) {
    const temp_entry keep{pock_share(source)};
    const auto from = [&] { return static_cast<symtab_entry*>(keep.get()); };
    if (from()->classified() == name_class::undefined) err_value_error_name(from());
    const temp_entry target{pock_share(held(sym_lookup(std::u16string(from()->text()), insert::yes)))};
    const auto to = [&] { return static_cast<symtab_entry*>(target.get()); };
    if (to() == from()) return;
    const name_class as = from()->classified();
    if (!may_replace(to()->classified(), as)) err_signal(err::domain);
    temp_entry value{pock_share(from()->value)};
    if (is_plain_space(value.value)) {
        if (mode == copying::values) {
            if (ns_deref_space(value.value)->interface_info) err_signal(err::nonce, why::cannot_clone_gui_namespace);
            value.set(ns_clone_space(value.value));
            ns_bind_name(static_cast<space_record*>(value.get()), to(), false);
        } else {
            auto space = ns_deref_space(value.value);
            held old = std::exchange(space->parent, pock_share(reg.current_space.as<space_record>()->reference));
            pock_release(old);
        }
    }
    give_value(to(), value, as);
}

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
        const pocket* item = const_cast<pocket*>(names)->items()[i].get();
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
    const std::vector<std::u16string> names = listed_names();
    for (const std::u16string& name : names)
        if (const symtab_entry* entry = ns_copy_check(name); entry->classified() == name_class::undefined)
            err_value_error_name(entry);
    const temp_entry start{pock_share(reg.current_space)};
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
        ns_switch_to_space(start.value);
        const temp_entry source{pock_share(held(ns_copy_check(name)))};
        ns_switch_to_space(target.value);
        ns_copy_name(source.value, copying::values);
    }
}

void copy_contents(const slot& clone) { // into the current space
    const temp_entry target{pock_share(reg.current_space)};
    temp_entry at;
    for (;;) {
        ns_switch_to_space(clone.value);
        symtab_entry* next = sym_next_entry(static_cast<symtab_entry*>(at.get()));
        if (!next) break;
        at.share(held(next));
        if (!is_copied(next)) continue;
        ns_switch_to_space(target.value);
        ns_copy_name(at.value, copying::contents_of_clone);
    }
    clone_trigger(clone, target);
    const held variables = pock_share(clone.value.as<space_record>()->variables);
    auto space = static_cast<space_record*>(target.get());
    held old = std::exchange(space->variables, variables);
    pock_release(old);
    ns_switch_to_space(target.value);
    old = std::exchange(reg.space_variables, pock_share(variables));
    pock_release(old);
}

void ns_bind_clone() {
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
    const temp_entry start{pock_share(reg.current_space)};
    if (ns_enter_path(path.data(), last, false)) {
        const temp_entry clone{ns_clone_space(source.value)};
        copy_contents(clone);
        gui_settle_copy(temp_entry{pock_share(reg.current_space)});
        return answer_with_name();
    }
    ns_switch_to_space(start.value);
    if (!ns_enter_path(path.data(), last - 1, true) || !ns_is_name(path.back())) err_signal(err::domain);
    const temp_entry clone{ns_clone_space(source.value)};
    const temp_entry entry{pock_share(held(sym_lookup(path.back(), insert::yes)))};
    const name_class old = static_cast<symtab_entry*>(entry.get())->classified();
    if (old != name_class::undefined && old != name_class::space) err_signal(err::domain);
    ns_bind_name(static_cast<space_record*>(clone.get()), static_cast<symtab_entry*>(entry.get()), true);
    gui_settle_copy(clone);
    ns_switch_to_space(clone.value);
    answer_with_name();
}

} // namespace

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

void ns_copy_value(const slot& source, const slot& target) {
    const auto from = [&] { return source.value.as<symtab_entry>(); };
    const auto to = [&] { return target.value.as<symtab_entry>(); };
    const name_class as = from()->classified();
    temp_entry value{pock_share(from()->value)};
    if (is_plain_space(value.value)) {
        value.set(ns_clone_space(value.value));
        ns_bind_name(static_cast<space_record*>(value.get()), to(), false);
    }
    const symtab_entry* const own_name = tfn_own_name(value.value);
    const bool goes_by_name = own_name && own_name->text() == from()->text();
    give_value(to(), value, as);
    if (goes_by_name) tfn_rename(to()->value, to());
}

held ns_clone_space(held source) {
    if (!is_plain_space(source)) return pock_share(ns_deref_space(source));
    const clone_job job(ns_deref_space(source));
    clone_spaces(static_cast<space_record*>(job.source.get()), static_cast<space_record*>(job.copy.get()));
    clone_values(job, static_cast<space_record*>(job.source.get()), static_cast<space_record*>(job.copy.get()));
    return pock_share(job.copy.value);
}

action ns_quad_ns() {
    ns_push_space_frame();
    if (ns_is_space(reg.right.value))
        ns_bind_clone();
    else if (reg.right->is_array())
        copy_names();
    else
        err_signal(err::domain);
    ns_pop_space_frame();
    return action::act_none;
}

} // namespace zalvor
