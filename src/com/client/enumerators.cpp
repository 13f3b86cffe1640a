/*
 * Turns a collection of another program into a vector of its items. com_enumerate gets an
 * enumerator from the object and asks it for one item after another until it reports the end. The
 * slot is replaced only when all have come, so an error or an interrupt on the way leaves the
 * collection in it.
 */
#include "com/client/enumerators.h"

#include "codes/err.h"
#include "com/client/ole_client_class.h"
#include "com/values/from_value.h"
#include "memory/heap/memory1.h"
#include "memory/values/heldlist.h"
#include "memory/values/unshare.h"

namespace zalvor {

namespace {

// Automation reserves member -4 for the enumerator of a collection.
constexpr std::int32_t enumerator_member = -4, next_item = 0;

} // namespace

com_object ole_enum_of_object(const slot& space) {
    const ole_client* const client = ole_ready_client(space);
    if (!client || !client->object) return {};
    const com_object object = client->object;
    // Asked for as a property, then as a method. The first success decides, even if what it gives
    // is no object.
    for (const std::uint32_t how : {ZALVOR_GET, ZALVOR_CALL}) {
        com_variant found;
        zalvor_call call{enumerator_member, how, 0, nullptr, &found, nullptr};
        if (object->invoke(object.get(), &call) < 0) continue;
        const bool is_object = found.type == ZALVOR_VT_DISPATCH || found.type == ZALVOR_VT_UNKNOWN;
        // give hands the reference over from the variant, so it isn't released twice.
        return is_object ? com_object(found.give().object) : com_object();
    }
    return {};
}

bool ole_enum_next(zalvor_object* of, slot& item) {
    com_variant found;
    zalvor_call call{next_item, ZALVOR_GET, 0, nullptr, &found, nullptr};
    const std::int32_t status = of->methods->invoke(of, &call);
    // A failure isn't taken for the end, which would pass off a part of the collection as the
    // whole.
    if (status < 0) err_signal(err::domain);
    if (status == ZALVOR_S_FALSE) return false;
    item.set(com_variant_to_array(found));
    return true;
}

bool com_enumerate(slot& value) {
    const com_object items = ole_enum_of_object(value);
    if (!items) return false;
    held_list all;
    // A collection may be long, so an interrupt is met after each item.
    for (temp_entry item; ole_enum_next(items.get(), item); all.push(item)) ws_meet_interrupt();
    value.set(all.finish());
    pock_simplify(value);
    return true;
}

} // namespace zalvor
