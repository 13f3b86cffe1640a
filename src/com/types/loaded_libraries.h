// The libraries of types that this session knows, the latest first: what objects have told of themselves, and what was
// read from files on demand. Unloading one takes nothing from objects that use it.
#pragma once

#include "codes/event.h"
#include "com/types/tlib_model.h"

#include <string_view>

namespace zalvor {

const std::vector<tlib_library_ref>& tlib_loaded_list();
// Adds what was read, and answers it. But if one with its id and version is known already, that is the answer.
tlib_library_ref tlib_find_or_load(tlib_library_ref read);
// Adds what an object has told, in place of one with the same id and version: it may describe itself anew.
void tlib_load_latest(const tlib_library_ref& told);
tlib_library_ref tlib_find_loaded(std::u16string_view name_or_id);

bool tlib_is_in_use(const tlib_library_ref& library); // by an object
void tlib_unload(const tlib_library_ref& library);

bool tlib_is_unknown_types(const tlib_library& library); // the one that is always there, for what nobody describes

// The interface of that name or id; of a class, its first. Null: the library has none.
const tlib_interface* tlib_find_interface(const tlib_library& library, std::u16string_view name_or_id);

tlib_library_ref tlib_owner_library(const tlib_interface* interface); // null: it is no longer loaded

void tlib_ws_event(ws_event event);

} // namespace zalvor
