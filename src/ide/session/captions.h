// Captions are templates that the user may replace: {WSID}, {PRODUCT} and their kin stand for what holds at the moment.
#pragma once

#include "codes/event.h"

#include <string>
#include <string_view>

namespace zalvor {

// The setting Captions\NAME, else Captions\default, else the built-in one; with its fields filled in. {TITLE} stands
// for `title`, and {XLOC} for `place`.
std::u32string swin_caption(std::string_view name, std::u32string_view built_in, std::u32string_view title = {},
                            std::u32string_view place = {});

void swin_workspace_event(ws_event event);
void swin_update_session_caption(); // when the workspace, its name or the current namespace is another one
bool swin_confirm_yes_no(std::u32string_view question, bool yes_is_usual = true);

} // namespace zalvor
