#include "com/types/library_methods.h"

#include "codes/err.h"
#include "com/types/loaded_libraries.h"
#include "com/types/tlib_texts.h"
#include "gui/classes/codes/foreign_codes.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

held tlib_list_type_libs() {
    name_pairs all;
    for (const tlib_library_ref& one : tlib_loaded_list()) all.emplace_back(one->name, utf16_from_utf8(one->id));
    return tlib_pairs_value(all);
}

std::int32_t tlib_delete_type_lib(method_call& call) {
    enum answer : std::int32_t { unknown = -1, in_use = 0, unloaded = 1 };
    constexpr word name_item = 3;
    temp_entry name;
    if (!evt_message_item(call, name_item, name) || !name->is_array() || !name->is_character()) err_signal(err::domain);
    if (name->rank() > 1) err_signal(err::rank);
    const tlib_library_ref library = tlib_find_loaded(pock_to_u16(name.get()));
    if (!library) return unknown;
    if (tlib_is_in_use(library)) return in_use;
    tlib_unload(library);
    return unloaded;
}

} // namespace

bool tlib_method(method_call& call) {
    switch (call.number) {
    case gui_event::list_type_libs: return call.answer(tlib_list_type_libs());
    case gui_event::delete_type_lib: return call.answer(pock_from_int(tlib_delete_type_lib(call)));
    default: return false;
    }
}

} // namespace zalvor
