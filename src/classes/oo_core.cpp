/*
 * Follows instances to their classes, and classes to their bases and interfaces, to answer which
 * classes a space belongs to, to view an instance as one of them, and to find the instances of a
 * class. A base may start as a mere name; resolving replaces it by the class itself, and the walks
 * along the chain rely on that and on the chain having no loop. Finding instances goes over the
 * heap instead, after a sweep that needs stale references in methods removed first.
 */
#include "classes/oo_core.h"

#include "codes/messages/class_messages.h"
#include "memory/compact.h"
#include "memory/tables/pool.h"
#include "memory/values/pockutil.h"
#include "spaces/doors/net_doors.h"
#include "spaces/stack.h"

namespace zalvor {

namespace {

space_record* space_argument(const slot& argument) {
    if (!ns_is_space(argument.value)) err_signal(err::domain);
    return oo_space_in(argument);
}

// The class comes first, then its interfaces in list order, which is the latest pushed first.
// `link` holds on to the current link while the list grows.
held class_with_interfaces(const slot& of_class) {
    held_list items;
    items.push_shared(of_class.value);
    for (temp_entry link{pock_share(oo_info(oo_space_in(of_class))->interfaces)}; link;
         link.share(link.value.as<class_link>()->link))
        items.push_shared(ns_deref_space(link.value.as<class_link>()->target));
    return items.finish();
}

// One step is enough: ⎕CLASS casts unwrap their argument before they call oo_cast, so a view made
// there never holds another view.
held underlying_instance(held instance) {
    const space_record* const space = ns_deref_space(instance);
    return space->flags & space_flag::cast_view ? oo_info(space)->cast.as<cast_record>()->instance : held(space);
}

held oo_cast(const slot& viewed_as, const slot& instance) {
    temp_entry view{ns_create_space(nullptr)};
    oo_give_class_info(view);
    const auto cast = oo_new_record<cast_record>();
    cast->viewed_as = pock_share(oo_space_in(viewed_as));
    cast->instance = pock_share(instance.value);
    oo_info(oo_space_in(view))->cast = cast;
    // The view gets the instance's own class, not the one it is viewed as, so that tests along the
    // chain answer for it as for the instance.
    oo_info(oo_space_in(view))->of_class = pock_share(oo_class_of_space(oo_space_in(instance)));
    oo_space_in(view)->flags |= space_flag::is_instance | space_flag::cast_view;
    return view.give();
}

// A space inside one that is queued counts as well, hence the walk through the parents.
bool awaits_destruction(const space_record* space) {
    for (; space; space = ns_deref_space(space->parent))
        if (space->flags & space_record::destructor_queued) return true;
    return false;
}

// `name` is a name in a function's name table, or among its locals. If it is an instance's, the class's own takes its
// place. The function works as before: wherever it runs, it looks for the name of the same text there.
void forget_instance_name(const slot& holder, const held* name) {
    const auto entry = name->as<symtab_entry>();
    if (!name->is_pocket() || pool_is_node(entry) || entry->classified() == name_class::system) return;
    if (!ns_has_flag(entry->owner, space_flag::is_instance)) return;
    // The lookup may add an entry, so the place is kept as an offset and found again from the
    // holder afterwards. The current space must be the class by then, or the name would come from
    // elsewhere.
    const std::ptrdiff_t offset = name - holder.value.as<held>();
    const held namesake = sym_lookup(entry->text(), insert::yes);
    pock_install(holder.value.as<held>()[offset], namesake);
}

void forget_instance_names(const slot& function) {
    const bool direct = is_dfn(function.value);
    if (!direct && !is_tfn(function.value)) return;
    const temp_entry names{
        pock_share(direct ? function.value.as<dfn_frame>()->names : function.value.as<function_object>()->names)};
    for (unsigned i = 0; i < names.value.as<pocket_list>()->size(); ++i)
        forget_instance_name(names, names.value.as<pocket_list>()->begin() + i);
    // For a dfn `locals` is empty, which ends the loop below before it starts.
    const temp_entry locals{pock_share(direct ? held{} : function.value.as<function_object>()->locals)};
    for (word i = 0; locals && i < locals.value.as<local_frame>()->entries; ++i)
        forget_instance_name(locals, &locals.value.as<local_frame>()->begin()[i].name);
}

} // namespace

space_record* oo_resolve_base_name(const slot& of_class, std::u16string_view name) {
    const space_guard guard;
    oo_switch_to_ref_space(oo_space_in(of_class)->parent);
    return oo_class_of_entry(ns_lookup_dotted(name));
}

space_record* oo_class_in_sight(std::u16string_view name) {
    const space_guard back;
    for (;;) {
        if (space_record* const found = oo_class_of_entry(ns_lookup_dotted(name))) return found;
        // Asked after the lookup, so that the outermost space is searched, too.
        if (ns_current_space()->flags & (space_record::root | space_record::top_level)) return nullptr;
        oo_switch_to_ref_space(ns_current_space()->parent);
    }
}

void oo_raise_named_error(std::uint32_t message, const space_record* space) {
    err_signal(err::domain, message, ns_own_name(space));
}

void oo_resolve_bases(const slot& of_class) {
    for (temp_entry at{pock_share(of_class.value)}; oo_info(oo_space_in(at))->base;
         at.share(oo_info(oo_space_in(at))->base)) {
        if (oo_base_class(oo_space_in(at))) continue;
        const space_record* const base = oo_resolve_base_name(at, pock_to_u16(oo_info(oo_space_in(at))->base.get()));
        if (!base || !(base->flags & space_flag::is_class))
            oo_raise_named_error(why::base_class_for_class_has_not_been_resolved, oo_space_in(at));
        // Must come before the base is installed, as the walks along the chain have no guard of
        // their own. If A names B and B names A, B becomes the base of A first; then, at B, the
        // class found is A, which already derives from B, and the error comes.
        if (oo_derives_from(base, oo_space_in(at)))
            err_signal(err::domain, why::recursive_class_definitions_not_permitted);
        pock_install(oo_info(oo_space_in(at))->base, base);
    }
}

space_record* oo_class_of_space(const space_record* space) {
    if (space->flags & space_flag::is_class) return const_cast<space_record*>(space);
    return space->class_info ? ns_deref_space(oo_info(space)->of_class) : nullptr;
}

bool oo_derives_from(const space_record* derived, const space_record* base) {
    while (derived && derived != base) derived = oo_base_class(derived);
    return derived;
}

bool oo_class_in_chain(const space_record* instance, const space_record* class_or_interface) {
    if (!(instance->flags & space_flag::is_instance)) return false;
    for (const space_record* at = oo_class_of_space(instance); at; at = oo_base_class(at)) {
        if (at == class_or_interface) return true;
        // Interfaces are looked up at each class on the way, so one that only a base class
        // implements counts for the instance, too.
        for (auto link = oo_info(at)->interfaces.as<class_link>(); link; link = link->link.as<class_link>())
            if (ns_deref_space(link->target) == class_or_interface) return true;
    }
    return false;
}

void oo_push_link(const slot& holder, held* list, held target) {
    // Creating the link comes between finding the field and writing it, so the field is remembered
    // by its offset in the holder. The target is held meanwhile.
    const std::ptrdiff_t offset = list - holder.value.as<held>();
    temp_entry keep{pock_share(target)};
    const auto link = oo_new_record<class_link>();
    link->target = keep.give();
    link->link = std::exchange(holder.value.as<held>()[offset], link);
}

void oo_forget_latest_instances() {
    // The classes are listed first because nothing may be allocated during a walk over the heap,
    // and replacing names can add entries. The members are listed beforehand for the same reason:
    // their table may grow.
    held_list classes;
    oo_gather_spaces(classes, [](const space_record* space) { return space->flags & space_flag::is_class; });
    const space_guard guard;
    for (word c = 0; c < classes.size(); ++c) {
        oo_switch_to_ref_space(classes[c]);
        held_list members;
        sym_list_defined(reg.current_table, members);
        for (word i = 0; i < members.size(); ++i)
            forget_instance_names(temp_entry{pock_share(members[i].as<symtab_entry>()->value)});
    }
}

void oo_sweep_unreachable() {
    oo_forget_latest_instances();
    ws_sweep_unreachable();
}

action oo_sysfn_class() {
    if (net_class_of_object()) return action::act_none;
    temp_entry at{pock_share(oo_class_of_space(space_argument(reg.right)))};
    if (!at) err_signal(err::nonce);
    // The loop below follows bases as classes, so names have to be resolved by then. Each class
    // gives one item, the space's own class first.
    oo_resolve_bases(at);
    held_list chain;
    for (; at; at.share(oo_base_class(oo_space_in(at)))) chain.push(class_with_interfaces(at));
    return give(chain.finish());
}

action oo_sysfn_class_cast() {
    if (net_cast()) return action::act_none;
    if (!oo_class_in_chain(space_argument(reg.right), space_argument(reg.left))) err_signal(err::domain);
    temp_entry instance{pock_share(underlying_instance(reg.right.value))};
    // An instance cast to its own class needs no view. This also turns a view back into the
    // instance behind it.
    if (oo_space_in(reg.left) == oo_class_of_space(oo_space_in(instance))) return give(instance.give());
    return give(oo_cast(reg.left, instance));
}

action oo_sysfn_instances() {
    space_argument(reg.right);
    oo_sweep_unreachable();
    held_list found;
    // The test runs twice for each space, to count and then to collect, so it must allocate
    // nothing and answer the same both times. It asks reg.right anew instead of keeping a pointer
    // from before the sweep.
    oo_gather_spaces(found, [](const space_record* space) {
        return oo_class_in_chain(space, oo_space_in(reg.right)) && !awaits_destruction(space);
    });
    return give(found.empty() ? pock_empty_numeric() : found.finish());
}

} // namespace zalvor
