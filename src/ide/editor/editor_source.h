// A document in a pane: what it looks like, and where its keys go.
#pragma once

#include "ide/documents/document.h"
#include "platform/windows/window.h"

namespace zalvor {

// It becomes a face of the document, and shows it until that is closed. None: no window can be made.
window_id ed_create_pane(window_id parent, document& shown);

// What the user does there beside editing is the business of the frame around it.
// clang-format off
namespace editor_msg { // to the pane's parent
struct caption_changed { int document; };
struct status_changed { int document; };  // its position, or whether it has been changed
struct outline_changed { int document; }; // found out when the user rests
struct call_moved { int document; };      // the call that is traced there stands at another line
struct menu_asked {};                     // by Alt+M: the menu of the tools above the text
struct brought_forward { int document; };
struct left { int document; };            // the user goes on elsewhere, though it may still be open
struct closed { int document; };          // the pane goes
} // namespace editor_msg
// clang-format on

} // namespace zalvor
