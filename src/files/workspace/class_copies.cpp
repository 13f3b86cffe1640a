// Copies of classes within the workspace. A class has levels, members, constructors and a script that know each other;
// all of them go through an image, and come back as from another workspace. What lies elsewhere stays what it is.
#include "data/source/script_source.h"
#include "files/workspace/image_plan.h"
#include "files/workspace/wsmove.h"
#include "memory/tables/pool.h"
#include "spaces/levels.h"
#include "system/names/space_copies.h"

namespace zalvor {

namespace {

bool goes_along(const space_record* space, const space_record* definition) {
    constexpr word always_stays = word(space_flag::is_instance) | space_record::type_path;
    for (; space && space != definition; space = ns_deref_space(space->parent))
        if (space->flags & always_stays || space->interface_info) return false;
    return space;
}

bool stays(const pocket* p, const space_record* definition) {
    if (p->kind() != pocket_class::name)
        return (p->whole_type() == space_record::type_word || p->whole_type() == space_ref::type_word) &&
               !goes_along(ns_deref_space(p), definition);
    const auto name = static_cast<const symtab_entry*>(p);
    return !pool_is_node(p) && name->type & symtab_entry::has_owner && name->owner &&
           !goes_along(ns_deref_space(name->owner), definition);
}

image_plan plan_of(const slot& definition) {
    register_block roots = ws_name_roots();
    roots.root_space = definition.value;
    const auto top = definition.value.as<const space_record>();
    return image_plan(roots, [top](const pocket* p) { return stays(p, top); });
}

} // namespace

held ns_clone_class(held definition) {
    const temp_entry original{pock_share(ns_deref_space(definition))};
    held_list originals;
    std::vector<const pocket*> stand_ins;
    const heap_image image = [&] {
        const global_view globals; // what a method that runs has made local is no member
        ws_drop_caches();
        originals.reserve(plan_of(original).left_behind().size()); // nothing may move once the plan is there
        image_plan plan = plan_of(original);
        for (const pocket* p : plan.left_behind()) originals.push_shared(p);
        heap_image made = plan.to_image();
        for (const pocket* p : plan.left_behind()) stand_ins.push_back(plan.place_in(made, p));
        return made;
    }();

    image_mover mover(image);
    for (word i = 0; i < originals.size(); ++i) mover.remember(stand_ins[i], originals[i]);
    temp_entry copy{mover.move(image.roots.root_space)};
    mover.finish();
    if (!ns_set_parent(copy.value.as<space_record>(), ns_current_space())) err_signal(err::limit);
    src_leave_script(copy);
    return copy.give();
}

} // namespace zalvor
