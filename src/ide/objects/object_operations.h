// What the user does with objects in explorer and finder: he is asked and told here.
#pragma once

#include "ide/objects/object_transfers.h"
#include "ide/workspace_view/object_pane.h"

#include <optional>

namespace zalvor {

// Copies objects, or moves them, into the namespace `space`. What has their names there is replaced only if he agrees.
// If one of several can't go, none does. False: he has ended it, or an object could not be copied.
bool expl_copy_names_to_namespace(window_id owner, const std::vector<std::u16string>& names, std::u16string_view space,
                                  bool moves, name_scope scope);
// Copies each object within its own namespace, under a name that he is asked for.
void expl_copy_within(window_id owner, const std::vector<std::u16string>& names, name_scope scope);

void expl_copy_to_namespace(window_id pane, bool moves); // asks where to
void expl_rename_item(window_id pane, int row, std::u32string_view to);
void expl_delete_objects(window_id owner, const std::vector<std::u16string>& names, name_scope scope); // if he agrees
void expl_new_namespace(window_id pane, std::u16string_view in);
std::optional<std::u16string> expl_go_to_namespace(window_id owner, std::u16string_view from, name_scope scope);
void expl_edit_object(std::u16string_view name, name_scope scope);

// Explorer and finder look again at what they show, when windows next get their turn.
namespace expl_msg {
struct workspace_changed {};
} // namespace expl_msg
void expl_watch_changes(window_id tool); // until it is destroyed
void expl_refresh_all();

} // namespace zalvor
