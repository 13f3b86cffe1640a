// An argument that stands for an object: one of another program, or of ours.
#include "codes/err.h"
#include "com/client/ole_client_class.h"
#include "com/ole_objects.h"
#include "com/server/served_object.h"
#include "com/types/type_names.h"
#include "gui/objects/object_names.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "spaces/levels.h"

namespace zalvor {

// The order of the tests matters: a missing value and a numeric array without exactly one item are
// refused before the first number is read. Null and a single 0 both mean no object and give an
// empty com_object.
com_object com_value_to_object(slot& value) {
    if (!value) err_signal(err::length);
    const bool is_number = value->is_array() && value->is_numeric();
    if (value->whole_type() == null_type_word) return {};
    if (is_number && value->item_count() != 1) err_signal(err::length);
    if (is_number && pock_item_float(value.get(), 0, 1) == 0) return {};
    if (value->is_array() && value->is_character() && value->rank() > 1) err_signal(err::rank);
    const bool designates = ns_is_space(value.value) || (value->is_array() && value->is_character());
    const object_number named = designates ? pock_object_of_value(value.value) : 0;
    // This comes before the test for a namespace, so that an object of another program is handed
    // back as itself and not wrapped as a namespace of ours.
    if (ole_client* const client = ole_client_of(named); client && client->has_object(named)) return client->object;
    if (ns_is_space(value.value)) return ole_dispatch_of_space(value.value);
    // Only text can still succeed here, and only if it names an OLEServer.
    if (!gui_is(named, gui_class::ole_server)) com_error_cannot_convert_to(ZALVOR_VT_DISPATCH);
    return ole_dispatch_of_space(gui_object_space(named));
}

} // namespace zalvor
