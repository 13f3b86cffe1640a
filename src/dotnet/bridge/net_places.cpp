/*
 * Gives callbacks and namespaces the numbers under which .NET refers to them. The values lie in
 * `places`, which keeps them until `sent` says that a number has come back as often as it went
 * out. A number is the index in `places` plus 1, so 0 stands for none.
 */
#include "dotnet/bridge/net_places.h"

#include "dotnet/bridge/numbered_values.h"
#include "memory/layouts.h"
#include "memory/values/pockutil.h"
#include "spaces/space.h"

#include <unordered_map>

namespace zalvor {

namespace {

numbered_values places(reg.net_kept_values[1]);
std::unordered_map<word, int>& sent = *new std::unordered_map<word, int>; // how often each number, from 1
int sent_lately = 0;

constexpr unsigned number_position = 32; // in the flags of a space, which a saved one may bring along
constexpr word flags_mask = (word(1) << number_position) - 1;

word count_sending(word number) {
    ++sent[number];
    ++sent_lately;
    return number;
}

} // namespace

word net_place_callback(const slot& callback) { return count_sending(places.add(callback) + 1); }

// The upper half of the flags holds the space's last number. It counts if that number is still out
// and its place holds this very space; otherwise the space gets a new one.
word net_place_space(const slot& space) {
    const word known = ns_deref_space(space.value)->flags >> number_position;
    if (sent.contains(known) && ns_is_space(places[known - 1]) &&
        ns_deref_space(places[known - 1]) == ns_deref_space(space.value))
        return count_sending(known);
    const word number = places.add(space) + 1;
    space_record* const record = ns_deref_space(space.value);
    record->flags = (record->flags & flags_mask) | number << number_position;
    return count_sending(number);
}

held net_placed(word number) { return sent.contains(number) ? places[number - 1] : held{}; }

bool net_has_sent_places() {
    constexpr int many = 200;
    if (sent_lately < many) return false;
    sent_lately = 0;
    return true;
}

// After three sendings the first two drops only count down, and the third frees the place. Unknown
// numbers are ignored.
void net_drop_place(word number) {
    const auto own = sent.find(number);
    if (own == sent.end() || --own->second > 0) return;
    sent.erase(own);
    places.drop(number - 1);
}

void net_forget_places() {
    sent.clear();
    places.clear();
}

} // namespace zalvor
