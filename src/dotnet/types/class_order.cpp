/*
 * Sorts classes by a place worked out for each: 0 if it needs nothing else in the list, otherwise
 * one more than the highest place among its base, its parent space and its interfaces. Places
 * start at 0 and are raised in rounds until a round changes nothing. A separate test follows the
 * base classes up to the last one and judges by that.
 */
#include "dotnet/types/class_order.h"

#include "classes/oo_core.h"
#include "dotnet/types/class_types.h"

#include <algorithm>
#include <span>
#include <unordered_map>

namespace zalvor {

bool net_derives_from_object_type(const space_record* of_class) {
    if (net_is_type_template(of_class)) return false;
    while (const space_record* const base = oo_base_class(of_class)) of_class = base;
    return bool(of_class->interface_info); // no interface: here a type such as Form has its object pocket
}

void net_put_in_order(held_list& classes) {
    if (classes.empty()) return;
    std::unordered_map<const space_record*, int> places;
    for (word i = 0; i < classes.size(); ++i) places[ns_deref_space(classes[i])] = 0;
    const auto behind = [&](const space_record* needed) {
        // What isn't in the list sets no condition, hence 0.
        const auto place = places.find(needed);
        return place == places.end() ? 0 : place->second + 1;
    };
    const auto least_place = [&](const space_record* of_class) {
        int least = std::max(behind(oo_base_class(of_class)), behind(ns_deref_space(of_class->parent)));
        const class_info* const info = oo_info(of_class);
        for (auto link = info ? info->interfaces.as<class_link>() : nullptr; link; link = link->link.as<class_link>())
            if (ns_is_space(link->target)) least = std::max(least, behind(ns_deref_space(link->target)));
        return least;
    };
    const int most = int(classes.size()); // a class may have an interface that lies in it
    for (bool changed = true; changed;) {
        changed = false;
        for (auto& [of_class, place] : places) {
            // The cap ends the loop where classes need each other, as their places would otherwise
            // rise for ever.
            const int least = std::min(least_place(of_class), most);
            if (place >= least) continue;
            place = least;
            changed = true;
        }
    }
    std::ranges::stable_sort(std::span(&classes[0], classes.size()), {}, [&](held each) {
        const space_record* const of_class = ns_deref_space(each);
        const int place = places[of_class];
        // False sorts first, so an interface at place 0 precedes a class at place 0. From place 1
        // on, both are sorted by place alone.
        return std::pair(!(of_class->flags & space_flag::is_interface) || place != 0, place);
    });
}

} // namespace zalvor
