/*
 * Sifts the members of an interface in two passes and returns what was wrong with them. The first
 * takes out members that lack a name, an id or a known type; the second compares names and ids
 * across the tables and takes out those that clash. The order matters: a member that went in the
 * first pass can no longer contradict one that stays.
 */
#include "com/types/type_faults.h"

#include "com/component.h"
#include "com/types/tlib_lookup.h"

#include <unordered_map>
#include <unordered_set>

namespace zalvor {

namespace {

std::u16string fault_of(const tlib_member& member) { // empty: it has none
    if (member.name.empty()) return u"a member has no name";
    if (member.id == tlib_no_id) return member.name + u" has no id";
    // Resolving leaves the name only where it failed. VT_UNSUPPORTED spelled out as a type has
    // none, and passes.
    const auto is_unknown = [](const tlib_type& type) { return type.code == vt::unsupported && !type.name.empty(); };
    if (member.result && is_unknown(*member.result)) return member.name + u": no such type: " + member.result->name;
    for (const tlib_parameter& one : member.parameters)
        if (is_unknown(one.type)) return member.name + u": no such type: " + one.type.name;
    return {};
}

template <class Condition> void take_out(tlib_interface& of, Condition condition) {
    for (std::vector<tlib_member>* const table : tlib_tables(of)) std::erase_if(*table, condition);
}

} // namespace

std::vector<std::u16string> tlib_take_out_faulty(tlib_interface& of) {
    std::vector<std::u16string> faults;
    take_out(of, [&](const tlib_member& member) {
        const std::u16string fault = fault_of(member);
        if (!fault.empty()) faults.push_back(fault);
        return !fault.empty();
    });

    struct description {
        std::int32_t id;
        unsigned ways = 0; // a bit for each of the tlib_tables where it stands
    };
    constexpr unsigned method_or_property = 0b11; // the first two tables: what stands there stands in no other
    std::unordered_map<std::u16string, description> by_name;
    std::unordered_map<std::int32_t, std::u16string> by_id;
    std::unordered_set<std::u16string> contradicted;
    const auto tell = [&](const std::u16string& name, const std::u16string& fault) {
        if (contradicted.insert(name).second) faults.push_back(name + fault);
    };
    unsigned way = 1;
    for (const std::vector<tlib_member>* const table : tlib_tables(of)) {
        for (const tlib_member& member : *table) {
            description& known = by_name.try_emplace(member.name, description{member.id}).first->second;
            const std::u16string& owner = by_id.try_emplace(member.id, member.name).first->second;
            // With 0b100 known, a second entry in that table tests 0b111 and is told; one in the
            // fourth table tests 0b1011 and passes, as accessors of one property share its name.
            if (known.ways & (method_or_property | way)) tell(member.name, u" is described twice");
            if (known.id != member.id) tell(member.name, u" has two ids");
            if (owner != member.name) {
                tell(member.name, u" has the id of " + owner);
                // The earlier holder of the id goes too, without a text of its own.
                contradicted.insert(owner);
            }
            known.ways |= way;
        }
        way <<= 1;
    }
    // Only now, since the loops above still walk the tables. It goes by name, so a contradicted
    // getter takes its putter along.
    if (!contradicted.empty()) take_out(of, [&](const tlib_member& one) { return contradicted.contains(one.name); });
    return faults;
}

} // namespace zalvor
