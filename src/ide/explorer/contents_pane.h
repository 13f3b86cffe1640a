// The window beside the explorer's tree. It shows one thing at a time: the list of what a namespace holds, or an editor
// with a function or a variable. Before it can show another, contents_leave has to take the last one away.
#pragma once

#include "ide/workspace_view/workspace_view.h"

namespace zalvor {

window_id contents_create(window_id parent);

window_id contents_list(window_id pane); // none: something else shows
void contents_show_list(window_id pane); // afterwards contents_list answers it
void contents_show_object(window_id pane, std::u16string_view name, name_scope scope);
void contents_show(window_id pane, window_id shown); // any other: a child of the pane, which keeps it in place
bool contents_are_at_work(window_id pane); // a command works that may be about the text, or the text is changed
bool contents_leave(window_id pane);       // false: the user wants to go on editing what it shows

} // namespace zalvor
