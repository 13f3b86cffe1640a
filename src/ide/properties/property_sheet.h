// What is known of one object of the workspace, on pages of a sheet. Which pages there are depends on the object; who
// knows more about some kind of object adds a row to the table in property_sheet.cpp.
#pragma once

#include "codes/event.h"
#include "ide/workspace_view/workspace_view.h"

namespace zalvor {

struct shown_object {
    std::u16string name; // whole
    name_scope scope = name_scope::global;
};

enum class property_page { general, value, events, monitor, exports };

// False: there is no such object, and the user has been told. An object has one sheet at most.
bool props_show(window_id owner, std::u16string_view name, name_scope scope,
                property_page first = property_page::general);
void props_show_at_cursor(); // of the name there

void props_workspace_event(ws_event event); // sheets end with their workspace

} // namespace zalvor
