// The commands behind the session's menus, tool buttons and accelerators. An event is bound to one by its bracketed
// name, as in 'Event' 'Select' '[WSLoad]'. Each is a row of gui/properties/session_commands.inc.
#pragma once

#include "gui/objects/object.h"
#include "ide/frame/commands/menu_rules.h"

#include <string_view>

namespace zalvor {

struct session_command {
    std::u16string_view name;
    void (*run)();
    menu_rule look = rule::when_idle; // of its entries in menus
};
const session_command* swin_find_command(std::u16string_view name); // whatever its case; null: it has not been built

void swin_session_command(std::u16string_view name); // NONCE ERROR when it has not been built

} // namespace zalvor
