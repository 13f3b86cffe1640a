// Where the windows of edited and traced texts open. A docked frame gets the share of the room that it had last; texts
// that stand by themselves open beside each other, or where the user left the last one.
#pragma once

#include "ide/documents/document.h"
#include "platform/windows/window.h"

namespace zalvor {

// The width of a docked editor, or the height of a docked tracer. `room` is the size of the session's window in the
// same direction, `log_needs` what the log's lines take of that. Until the user has chosen a share, the log keeps as
// much as it needs, if that is at most a little more than half of the room.
int ed_docked_size(window_role role, int room, int log_needs);
void ed_remember_docked_size(window_role role, int size, int room, int log_needs); // if the user has changed it

rect ed_place_alone(window_role role, window_id opened_from, extent size); // on the screen
void ed_remember_alone(window_role role, window_id frame);

} // namespace zalvor
