// The tools above an edited or a traced text: what its kind of text can be told, and the field to search in.
#pragma once

#include "ide/documents/document.h"
#include "platform/windows/window.h"

namespace zalvor {

window_id ed_create_tools(window_id frame);

void ed_fill_tools(window_id tools, const document& shown); // those for this text
void ed_use_tool(int id, document& shown);                  // when strip_msg::tool_chosen comes
void ed_focus_search_field(window_id tools);

} // namespace zalvor
