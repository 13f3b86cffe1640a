// Copies of classes within the workspace. A class has levels, members, constructors and a script that know each other;
// all of them go through an image, and come back as from another workspace. What lies elsewhere stays what it is.
#include "files/workspace/image/image_plan.h"
#include "files/workspace/wsmove.h"
#include "memory/tables/pool.h"
#include "spaces/levels.h"
#include "system/names/script_copies.h"
#include "system/names/space_copies.h"

namespace zalvor {

namespace {

constexpr word never_goes_along = word(space_flag::is_instance) | space_record::type_path;

// `top` is the class or namespace that is being copied, as by 'there'⎕NS'C'. What lies within it goes along, unless it
// has a copy already.
bool goes_along(const space_record* space, const space_record* top) {
    if (ns_copy_of(space)) return false;
    for (; space; space = ns_deref_space(space->parent)) {
        if (space == top || ns_copy_of(space)) return true;
        if (space->flags & never_goes_along || space->interface_info) return false;
    }
    return false;
}

bool stays(const pocket* p, const space_record* top) {
    if (p->whole_type() == script_record::type_word) return true;
    if (p->kind() != pocket_class::name)
        return (p->whole_type() == space_record::type_word || p->whole_type() == space_ref::type_word) &&
               !goes_along(ns_deref_space(p), top);
    const auto name = static_cast<const symtab_entry*>(p);
    return !pool_is_node(p) && name->type & symtab_entry::has_owner && name->owner &&
           !goes_along(ns_deref_space(name->owner), top);
}

image_plan plan_of(const slot& what, const slot& top) {
    register_block roots = ws_name_roots();
    roots.root_space = what.value;
    const auto tree = top.value.as<const space_record>();
    return image_plan(roots, [tree](const pocket* p) { return stays(p, tree); });
}

// What the copies mean by something that stayed behind: the same, or its counterpart where the space has a copy.
held counterpart(held original) { // not counted
    if (original->whole_type() == script_record::type_word) return original;
    const bool is_name = original.is(pocket_class::name);
    const held copy = ns_copy_of(ns_deref_space(is_name ? original.as<symtab_entry>()->owner : original));
    if (!copy) return original;
    if (!is_name) return original->whole_type() == space_ref::type_word ? copy.as<space_record>()->reference : copy;
    const auto name = original.as<symtab_entry>();
    if (name->is_sentinel()) return copy.as<space_record>()->table;
    ns_switch_to_space(copy);
    return sym_lookup(std::u16string(name->text()), insert::yes);
}

// Only those of what is to be copied: the workspace may be large. Answers how many pockets stay behind at most.
word drop_caches(const slot& what, const slot& top) {
    ws_drop_common_caches();
    std::vector<held> owners;
    word left_behind;
    {
        image_plan plan = plan_of(what, top);
        for (const pocket* p : plan.pockets())
            if (ws_has_cache(p)) owners.push_back(pock_share(p));
        left_behind = plan.left_behind().size();
    }
    for (held& owner : owners) {
        ws_drop_cache_of(owner.get());
        pock_release(owner);
    }
    return left_behind;
}

// One reference for the caller.
held copy_through_image(const slot& what, const slot& top) {
    held_list originals;
    std::vector<const pocket*> stand_ins;
    const heap_image image = [&] {
        const global_view globals;                 // what a method that runs has made local is no member
        originals.reserve(drop_caches(what, top)); // nothing may move once the plan is there
        image_plan plan = plan_of(what, top);
        for (const pocket* p : plan.left_behind()) originals.push_shared(p);
        heap_image made = plan.to_image();
        for (const pocket* p : plan.left_behind()) stand_ins.push_back(plan.place_in(made, p));
        return made;
    }();

    const space_guard back;
    image_mover mover(image);
    for (word i = 0; i < originals.size(); ++i) mover.remember(stand_ins[i], counterpart(originals[i]));
    temp_entry copy{mover.move(image.roots.root_space)};
    mover.finish();
    return copy.give();
}

} // namespace

held ns_clone_class(held definition) {
    const temp_entry original{pock_share(ns_deref_space(definition))}, copy{copy_through_image(original, original)};
    if (!ns_set_parent(copy.value.as<space_record>(), ns_current_space())) err_signal(err::limit);
    ns_part_scripts(original, copy);
    return pock_share(copy.value);
}

held ns_clone_definitions(const slot& definitions, const slot& top) {
    temp_entry copies{copy_through_image(definitions, top)};
    for (word i = 0; i < copies->item_count(); ++i) {
        const temp_entry original{pock_share(ns_deref_space(definitions->items()[i]))},
            copy{pock_share(ns_deref_space(copies->items()[i]))};
        // Only for the outermost definitions: ns_part_scripts goes on to those within them.
        if (ns_copy_of(ns_deref_space(original.value.as<space_record>()->parent))) ns_part_scripts(original, copy);
    }
    return copies.give();
}

} // namespace zalvor
