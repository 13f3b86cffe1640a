/*
 * Copies namespaces and single names. For a namespace, space_cloner first finds the spaces inside
 * it and makes an empty copy of each, then gives these their scripts, has the classes cloned
 * together, and only then fills in the values. Meanwhile an original holds a link to its copy, by
 * which redirect turns references to the one into references to the other. Single names go through
 * copy_for, which clones or shares the value, and give_value, which puts it in place. Records may
 * move when something is allocated, so they are held in slots and fetched anew.
 */
#include "system/names/space_copies.h"

#include "classes/oo_register.h"
#include "classes/siblings.h"
#include "codes/messages/object_messages.h"
#include "core/exec.h"
#include "core/functions/function.h"
#include "memory/values/fsup.h"
#include "memory/values/unshare.h"
#include "spaces/doors/member_doors.h"
#include "spaces/doors/object_doors.h"
#include "spaces/levels.h"
#include "spaces/space.h"
#include "system/names/script_copies.h"

#include <algorithm>
#include <iterator>
#include <span>
#include <vector>

namespace zalvor {

namespace {

// Which classes may take the place of a name that exists.
bool may_replace(name_class old, name_class with) {
    // Values replace values and functions replace functions: a space may take the place of a
    // variable, but a function may not, nor a variable that of an operator. An old class that
    // isn't listed, such as a label, gives way to nothing.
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

// A variable with a trigger, and a name by which the definitions of a script know each other, are what they hold.
name_class class_to_copy(const symtab_entry* entry) {
    const field_cell* const field = oo_cell<field_cell>(entry->value);
    if (!field) return entry->classified();
    return field->value ? ns_value_class(field->value) : name_class::variable;
}

bool is_copied(const symtab_entry* entry) {
    return entry->classified() != name_class::undefined && entry->classified() != name_class::trigger &&
           entry->classified() != name_class::alias && // they belong to a call
           !gui_is_member(entry);
}

// A list of the names as they stand now, held, so that the walk over it isn't disturbed when
// copying adds names to a table. The space is current only while the list is made.
struct copied_names : held_list {
    explicit copied_names(held space) {
        const temp_entry listed{pock_share(space)};
        const space_guard back;
        ns_switch_to_space(space);
        oo_make_all_sibling_cells();
        space = listed.value;
        held_list defined;
        sym_list_defined(space.as<space_record>()->table, defined);
        while (!defined.empty())
            if (temp_entry name{defined.pop()}; is_copied(name.value.as<symtab_entry>())) push(name);
    }
};

void give_value(const slot& name, slot& value, name_class as) { // the name is in the current space
    if (const field_cell* const field = oo_cell<field_cell>(value.value);
        field && !(field->flags & member_flag::class_name)) {
        value.share(field->value); // a copy is a variable of its own
        as = ns_value_class(value.value);
    }
    const bool lies_elsewhere = as == name_class::variable && exec_is_cell(value.value);
    if (lies_elsewhere && exec_kind_of(value.value).store) { // such as a shared or external one: the copy is plain
        exec_resolve_cell(value);
        as = ns_value_class(value.value);
    }
    if (as == name_class::function || as == name_class::op) tfn_rehome(value);
    const auto entry = name.value.as<symtab_entry>();
    // An exchange needs no change of the counts: the name gets the new value, and the old one is
    // left in the caller's slot, which releases it.
    std::swap(entry->value, value.value);
    entry->classify(as == name_class::label ? name_class::variable : as);
}

bool is_plain_space(held value) { return ns_is_space(value) && !ns_has_flag(value, space_flag::object_oriented); }

// Of the values in which spaces may lie: arrays, functions with arrays as operands or with a place of their own, and
// cells, of variables with triggers and of names by which the definitions of a script know each other.
std::span<held> parts_of(held value) {
    if (!value.is_pocket()) return {};
    if (field_cell* const field = oo_cell<field_cell>(value)) return {&field->value, 1};
    if (value->is_nested()) return {value->items(), value->item_count()};
    if (value->kind() == pocket_class::code_cell) return {&value.as<code_cell>()->left, code_cell::parts};
    return {};
}

bool is_own_class(held value) {
    return ns_has_flag(value, space_flag::is_class) && !oo_is_foreign(ns_deref_space(value));
}

// The value for `target`, which is to stand for the same as `source`. A space is cloned, below the current space.
held copy_for(const slot& source, const slot& target) {
    temp_entry value{pock_share(source.value.as<symtab_entry>()->value)};
    // A class that isn't foreign is cloned, and so is a plain space; both then take the target's
    // name. Anything else, also an instance or a foreign class, is shared and returned as it is.
    if (const space_record* const known = oo_class_of_entry(source.value.as<symtab_entry>()); is_own_class(known))
        value.set(ns_clone_class(known));
    else if (is_plain_space(value.value))
        value.set(ns_clone_space(value.value));
    else
        return value.give();
    ns_bind_name(value.value.as<space_record>(), target.value.as<symtab_entry>(), false);
    return value.give();
}

// A list of waiting parts takes the place of recursion, so deep nesting can't exhaust the call
// stack. A space to which several parts lead is visited as often, and callers must bear that.
template <class Visit> void each_space(held value, Visit visit) { // nothing may be allocated meanwhile
    std::vector<held> waiting{value};
    while (!waiting.empty()) {
        value = waiting.back();
        waiting.pop_back();
        if (ns_is_space(value)) visit(ns_deref_space(value));
        std::ranges::copy_if(parts_of(value), std::back_inserter(waiting),
                             [](held part) { return part.is_pocket() && !part->is_plain(); });
    }
}

// Works through the parts one by one. Of a pair x y in which only x has been copied, the first
// item becomes the copy of x and the second is put back unchanged.
void redirect(slot& value, unsigned depth) {
    constexpr unsigned deepest = 1000;
    if (ns_is_space(value.value)) {
        const held copy = ns_copy_of(ns_deref_space(value.value));
        // A reference becomes the reference of the copy, and a record the copy itself, so the
        // value keeps its kind.
        const bool by_reference = value->whole_type() == space_ref::type_word;
        if (copy) value.share(by_reference ? copy.as<space_record>()->reference : copy);
        return;
    }
    bool leads_inside = false;
    // Looked at first, so that a value that leads to no copied space stays shared with the
    // original and isn't limited in depth.
    each_space(value.value, [&](const space_record* space) { leads_inside |= !ns_copy_of(space).empty(); });
    if (!leads_inside) return;
    if (depth == deepest) err_signal(err::limit);
    // The original may still use this value; if it were shared, the exchange below would change it
    // there too.
    pock_unshare(value);
    for (word i = 0; i < parts_of(value.value).size(); ++i) {
        temp_entry part{pock_share(parts_of(value.value)[i])};
        redirect(part, depth + 1);
        std::swap(parts_of(value.value)[i], part.value);
    }
}

// A namespace under copy, with every one inside it, whether it has a name or not, and with its classes. References from
// one to another lead to the copies; those to other spaces and to instances stay. While this lives, each original knows
// its copy.
class space_cloner {
    const temp_entry source_;
    held_list originals_; // each behind those around it, and classes last
    bool has_definitions_ = false;
    const space_guard back_;

    // Appending here is what makes the loop in clone_into reach the new space and look for further
    // ones in it. The destructor releases the counted link.
    void link(const slot& original, const slot& copy) {
        originals_.push_shared(original.value);
        original.value.as<space_record>()->pinned_link = pock_share(copy.value);
        copy.value.as<space_record>()->flags |= original.value.as<space_record>()->flags & space_flag::included;
    }

    static bool is_definition(const space_record* space) {
        return space->flags & space_flag::class_or_interface && !oo_is_foreign(space);
    }
    // Instances and objects without a name stay; gui_copy_object sees to these. So do # and ⎕SE, which have no parent.
    static bool is_cloned(const space_record* space) {
        if (!space->parent) return false;
        if (space->flags & space_flag::object_oriented) return is_definition(space);
        if (!space->interface_info) return true;
        const symtab_entry* const name =
            sym_defined_in(ns_deref_space(space->parent)->table, space->own_name ? ns_own_name(space) : u"");
        return name && ns_is_space(name->value) && ns_deref_space(name->value) == space;
    }
    // The space itself and those around it, up to the source, must be ones that are cloned. For
    // a.b.c with the source a, c and b are tested; a chain that never meets the source gives
    // false.
    bool is_inside(const space_record* space) const {
        for (; space && space != source_.get(); space = ns_deref_space(space->parent))
            if (!is_cloned(space)) return false;
        return space;
    }

    // Only for spaces that passed is_inside: the walk has no other end than the source or a
    // definition.
    bool is_in_definition(const space_record* space) const {
        while (space != source_.get() && !is_definition(space)) space = ns_deref_space(space->parent);
        return space != source_.get();
    }

    void copy_space(const slot& original) {
        const auto space = [&] { return original.value.as<space_record>(); };
        if (ns_copy_of(space())) return;
        ns_switch_to_space(ns_copy_of(ns_deref_space(space()->parent)));
        const temp_entry copy{ns_create_space(nullptr)};
        const held name = space()->own_name;
        if (name && ns_owner_space(name.as<symtab_entry>()) == space())
            ns_bind_name(copy.value.as<space_record>(), name.as<symtab_entry>(), false);
        else
            copy.value.as<space_record>()->own_name = pock_share(name);
        link(original, copy);
    }

    void copy_spaces_in(const slot& value) {
        const auto is_new = [](const space_record* space) { return ns_copy_of(space).empty(); };
        // Counted first, because nothing may be allocated while each_space runs: the list gets its
        // room beforehand. The count may be too high, as it includes repeated spaces and outside
        // ones, but not too low.
        word count = 0;
        each_space(value.value, [&](const space_record* space) { count += is_new(space); });
        if (count == 0) return;
        held_list found;
        found.reserve(count);
        each_space(value.value, [&](const space_record* space) {
            if (!is_new(space) || !is_inside(space)) return;
            if (is_in_definition(space))
                has_definitions_ = true;
            else
                found.push_shared(space);
        });
        while (!found.empty()) {
            // The list serves as a stack, with outer spaces put on top. If a value in a leads to
            // a.b.c and neither b nor c has a copy, b is pushed above c and copied first, and then
            // c finds the copy of b.
            while (const space_record* const around = ns_deref_space(found.back().as<space_record>()->parent)) {
                if (!is_new(around)) break;
                found.push_shared(around);
            }
            copy_space(temp_entry{found.pop()});
        }
    }

    std::vector<const space_record*> definitions() const { // good until the next allocation
        std::vector<const space_record*> found;
        for (word i = 0; i < originals_.size(); ++i)
            sym_each_defined(originals_[i].as<space_record>()->table, [&](const symtab_entry* name) {
                if (!is_copied(name)) return;
                each_space(name->value, [&](const space_record* space) {
                    if (ns_copy_of(space).empty() && is_inside(space)) found.push_back(space);
                });
            });
        std::ranges::sort(found);
        found.erase(std::ranges::unique(found).begin(), found.end());
        return found;
    }

    void copy_definitions() {
        if (!has_definitions_) return;
        // Asked for twice: reserving room may move the records, so the pointers of the first call
        // serve only for the count.
        const word count = definitions().size();
        held_list found;
        found.reserve(count);
        for (const space_record* space : definitions()) found.push_shared(space->reference);
        ns_switch_to_space(ns_copy_of(source_.value.as<space_record>()));
        const temp_entry originals{found.finish()}, copies{ns_clone_definitions(originals, source_)};
        for (word i = 0; i < count; ++i)
            link(temp_entry{pock_share(ns_deref_space(originals->items()[i]))},
                 temp_entry{pock_share(ns_deref_space(copies->items()[i]))});
    }

    void copy_name(const slot& name, const slot& to) const {
        const name_class as = name.value.as<symtab_entry>()->classified();
        temp_entry value{pock_share(name.value.as<symtab_entry>()->value)};
        ns_refer_to_copies(value);
        ns_switch_to_space(to.value);
        const std::u16string text(name.value.as<symtab_entry>()->text());
        give_value(temp_entry{pock_share(sym_lookup(text, insert::yes))}, value, as);
    }

    static void copy_script(const slot& of) {
        ns_copy_script(of, temp_entry{pock_share(ns_copy_of(of.value.as<space_record>()))});
    }

    void fill_copy(const slot& from, bool existed) const {
        const temp_entry to{pock_share(ns_copy_of(from.value.as<space_record>()))};
        const copied_names names(from.value);
        for (word i = 0; i < names.size(); ++i) copy_name(temp_entry{pock_share(names[i])}, to);
        ns_switch_to_space(to.value);
        ns_set_variables(from.value.as<space_record>()->variables);
        oo_renew_triggers();
        // A target that was there before keeps its own display form, and gui_copy_object isn't
        // called for it; it gets only the names and variables.
        if (existed) return;
        const held shown = from.value.as<space_record>()->display_form;
        if (shown && shown->is_character()) pock_install(to.value.as<space_record>()->display_form, shown);
        gui_copy_object(from, to, source_);
    }

    void check_names_of(const slot& target) const {
        const copied_names names(source_.value);
        for (word i = 0; i < names.size(); ++i) {
            const auto name = names[i].as<symtab_entry>();
            const symtab_entry* const there =
                sym_lookup_in_table(target.value.as<space_record>()->table.as<symtab_entry>(), name->text(), true);
            if (there && !may_replace(class_to_copy(there), class_to_copy(name))) err_signal(err::domain);
        }
    }

  public:
    explicit space_cloner(const slot& source) : source_(pock_share(source.value)) {}
    // Without this a later clone would take the spaces for copied already, and lead references to
    // the old copies.
    ~space_cloner() {
        for (word i = 0; i < originals_.size(); ++i) pock_release(originals_[i].as<space_record>()->pinned_link);
    }
    space_cloner(const space_cloner&) = delete;

    void clone_into(const slot& copy, bool exists) {
        // Comes before anything is changed, so that a clash of names leaves the target as it was.
        if (exists) check_names_of(copy);
        link(source_, copy);
        // The size is read anew each time, for copy_spaces_in appends the spaces it finds. When
        // the loop ends, those found at whatever depth have an empty copy, except the definitions.
        for (word i = 0; i < originals_.size(); ++i) {
            const copied_names names(originals_[i]);
            for (word n = 0; n < names.size(); ++n)
                copy_spaces_in(temp_entry{pock_share(names[n].as<symtab_entry>()->value)});
        }
        // Definitions are appended after this and must not be filled by name; ns_clone_definitions
        // has made their copies.
        const word filled_by_name = originals_.size();
        for (word i = 0; i < filled_by_name; ++i) copy_script(temp_entry{pock_share(originals_[i])});
        // The links must all be there before the first value is filled in: redirect leaves a space
        // without one as it is, and the copy would lead back to the original.
        copy_definitions();
        // The innermost first: a copy that exists already may be one of the originals.
        for (word i = filled_by_name; i-- != 0;) fill_copy(temp_entry{pock_share(originals_[i])}, exists && i == 0);
    }
};

} // namespace

void ns_refer_to_copies(slot& value) { redirect(value, 0); }

// The result carries one reference for the caller. Classes and instances aren't cloned here but
// given back themselves.
held ns_clone_space(held source) {
    if (!is_plain_space(source)) return pock_share(ns_deref_space(source));
    const temp_entry original{pock_share(ns_deref_space(source))}, copy{ns_create_space(nullptr)};
    space_cloner(original).clone_into(copy, false);
    return pock_share(copy.value);
}

void ns_clone_into(const slot& source, const slot& target) { space_cloner(source).clone_into(target, true); }

void ns_copy_value(const slot& source, const slot& target) {
    const auto from = [&] { return source.value.as<symtab_entry>(); };
    const auto to = [&] { return target.value.as<symtab_entry>(); };
    const name_class as = from()->classified();
    temp_entry value{copy_for(source, target)};
    // Compared before give_value exchanges the values. A function f that also calls itself f
    // becomes g when it is copied to g; one with another name inside keeps that.
    const symtab_entry* const own_name = tfn_own_name(value.value);
    const bool goes_by_name = own_name && own_name->text() == from()->text();
    give_value(target, value, as);
    if (goes_by_name) tfn_rename(to()->value, to());
}

void ns_copy_name(const slot& source) {
    const auto from = [&] { return source.value.as<symtab_entry>(); };
    if (from()->classified() == name_class::undefined) err_value_error_name(from());
    const temp_entry target{pock_share(sym_lookup(std::u16string(from()->text()), insert::yes))};
    const auto to = [&] { return target.value.as<symtab_entry>(); };
    // The source already lies in the current space, so there is nothing to copy.
    if (to() == from()) return;
    if (!may_replace(class_to_copy(to()), class_to_copy(from()))) err_signal(err::domain);
    if (is_plain_space(from()->value) && ns_deref_space(from()->value)->interface_info)
        err_signal(err::nonce, why::cannot_clone_gui_namespace);
    const name_class as = from()->classified();
    temp_entry value{copy_for(source, target)};
    give_value(target, value, as);
    // Needs the function in its new place, so it comes after give_value.
    if (oo_function_flags(to()->value) & member_flag::trigger) oo_fix_register_function(target, {});
}

} // namespace zalvor
