/*
 * Stores shares of APL instances, so that they live on while .NET or a :Disposable block may need
 * them. Two maps lead into the one store by .NET's numbers: the first has a single place for an
 * object that .NET was given, the second a place for each hold. Before another instance is kept, a
 * long table or a large workspace has .NET asked which objects it has abandoned, and their places
 * are dropped.
 */
#include "dotnet/objects/kept_instances.h"

#include "dotnet/bridge/net_call.h"
#include "dotnet/bridge/numbered_values.h"
#include "dotnet/objects/net_objects.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "spaces/doors/net_doors.h"
#include "spaces/levels.h"
#include "spaces/space.h"
#include "spaces/space_life.h"

#include <algorithm>
#include <chrono>
#include <map>
#include <unordered_map>
#include <vector>

namespace zalvor {

namespace {

numbered_values kept_instances(reg.net_kept_values[0]);
std::unordered_map<word, word> kept_places; // among them, by the numbers of .NET's objects

std::unordered_multimap<word, word> held_places; // by the same numbers, one for each :Disposable block

// To ask .NET costs a collection there: it must have been worth it.
using std::chrono::steady_clock;
constexpr std::size_t fewest = 1000;
std::size_t look_again_at = fewest;
steady_clock::time_point look_again_after; // in a large workspace, for few instances may hold much

// The count alone is enough. The clock matters only when more than 32 × 1048576 = 33554432 words
// of the heap are in use.
bool is_time_to_look() {
    constexpr word large = 32 << 20; // words
    if (kept_places.size() >= look_again_at) return true;
    return word(ws_distance(ws_heap.start, ws_heap.top)) > large && steady_clock::now() > look_again_after;
}

std::vector<word> held_by_us_alone() {
    std::vector<word> objects;
    for (const auto& [object, place] : kept_places)
        if (!ns_is_kept(kept_instances[place].as<space_record>(), 1)) objects.push_back(object);
    return objects;
}

void let_go(word object) {
    if (const auto place = kept_places.extract(object)) kept_instances.drop(place.mapped());
}

// Numbers mean something only in their own AppDomain, so each gets a request of its own. Its flags
// come back in the order of the numbers sent: both loops must run over the same list.
void release_abandoned() {
    const auto begin = steady_clock::now();
    std::map<clr_domain, std::vector<word>> candidates;
    for (const word object : held_by_us_alone()) candidates[clr_domain_of(object)].push_back(object);
    for (const auto& [domain, objects] : candidates) {
        net_message request, answer;
        request.in_domain(domain).begin_list(objects.size());
        for (const word object : objects) request.number(std::int32_t(object));
        net_call(clr_operation::find_abandoned, request, answer);
        for (const word object : objects)
            if (answer.next_flag()) let_go(object);
    }
    constexpr int share = 20; // of the time that goes by
    const auto end = steady_clock::now();
    look_again_after = end + share * (end - begin);
    // If 1500 are left, the next look by count is at 3000; if 300 are left, at 1000. A look of 50
    // ms rules out another by the clock for one second.
    look_again_at = std::max(fewest, 2 * kept_places.size());
}

} // namespace

void net_keep_instance(const slot& instance) {
    const word object = net_handle_of_value(instance.value);
    if (!object || kept_places.contains(object)) return;
    // This comes before the new one is added, which is thus no candidate in this round.
    if (is_time_to_look()) release_abandoned();
    kept_places[object] = kept_instances.add(temp_entry{pock_share(ns_deref_space(instance.value))});
}

void net_hold_instance(word object) {
    const held instance = net_known_space(object);
    if (instance && ns_has_flag(instance, space_flag::is_instance))
        held_places.emplace(object, kept_instances.add(temp_entry{pock_share(ns_deref_space(instance))}));
}

// Places of the same object are interchangeable, so whichever is found first will do. Without a
// hold nothing happens.
void net_let_instance_go(word object) {
    const auto place = held_places.find(object);
    if (place != held_places.end()) kept_instances.drop(held_places.extract(place).mapped());
}

void net_forget_instances(clr_domain domain) {
    std::vector<word> gone;
    for (const auto& [object, place] : kept_places)
        if (clr_domain_of(object) == domain) gone.push_back(object);
    // let_go takes entries out of kept_places, which the loop above must not have happen while it
    // walks the map.
    for (const word object : gone) let_go(object);
}

void net_forget_instances() {
    held_places.clear();
    kept_places.clear();
    kept_instances.clear();
}

} // namespace zalvor
