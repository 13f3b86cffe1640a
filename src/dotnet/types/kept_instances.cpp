/*
 * Holds a reference to instances that have an object in .NET, so that they live on while only .NET
 * uses them. The list has the references, kept_places finds an object's place in it, and
 * free_places has the rest; the three must change together. Once enough have gathered, .NET is
 * asked which objects it has given up, and those are released.
 */
#include "dotnet/types/kept_instances.h"

#include "dotnet/bridge/net_call.h"
#include "dotnet/objects/net_objects.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "spaces/levels.h"
#include "spaces/object_doors.h"
#include "spaces/space.h"
#include "spaces/space_life.h"

#include <algorithm>
#include <unordered_map>
#include <vector>

namespace zalvor {

namespace {

held& kept_list() { return reg.free_114[0]; } // a nested vector; free places hold 0

std::unordered_map<word, word> kept_places; // in it, by the numbers of .NET's objects
std::vector<word> free_places;

constexpr std::size_t fewest = 1000;
std::size_t look_again_at = fewest; // to ask .NET costs a collection there: it must have been worth it

// The list grows from nothing to 1000 places, then to 3000. New places are pushed from the highest
// down, so the lowest is used first.
void make_room() {
    const temp_entry old{pock_share(kept_list())};
    const word count = old ? old->item_count() : 0;
    const temp_entry longer{pock_vector_of(
        2 * count + fewest, [&](word i) { return i < count ? pock_share(old->items()[i]) : pock_bool_zero(); })};
    for (word place = longer->item_count(); place-- > count;) free_places.push_back(place);
    held before = std::exchange(kept_list(), pock_share(longer.value));
    pock_release(before);
}

std::vector<word> held_by_us_alone() {
    std::vector<word> objects;
    for (const auto& [object, place] : kept_places)
        if (!ns_is_kept(kept_list()->items()[place].as<space_record>(), 1)) objects.push_back(object);
    return objects;
}

void let_go(word object) {
    // The map and the list are both in order before the release, which may destroy the instance.
    const auto place = kept_places.extract(object);
    if (!place) return;
    free_places.push_back(place.mapped());
    held instance = std::exchange(kept_list()->items()[place.mapped()], pock_bool_zero());
    pock_release(instance); // its destructor runs in time
}

void release_abandoned() {
    const std::vector<word> candidates = held_by_us_alone();
    net_message request, answer;
    request.begin_list(candidates.size());
    for (const word object : candidates) request.number(std::int32_t(object));
    net_call(clr_operation::find_abandoned, request, answer);
    // The flags come in the order in which the candidates were sent.
    for (const word object : candidates)
        if (answer.next_flag()) let_go(object);
    // With 600 left the next look is at 1200; with 300 it is at 1000.
    look_again_at = std::max(fewest, 2 * kept_places.size());
}

} // namespace

// Keeping an instance twice changes nothing, nor does one without an object.
void net_keep_instance(const slot& instance) {
    const word object = net_handle_of_value(instance.value);
    if (!object || kept_places.contains(object)) return;
    if (kept_places.size() >= look_again_at) release_abandoned();
    if (free_places.empty()) make_room();
    const word place = free_places.back();
    free_places.pop_back();
    kept_places[object] = place;
    pock_install(kept_list()->items()[place], ns_deref_space(instance.value));
}

void net_forget_instances() {
    kept_places.clear();
    free_places.clear();
    pock_release(kept_list());
}

} // namespace zalvor
