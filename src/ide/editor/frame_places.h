// Where the windows of edited and traced texts open. A docked frame gets the share of the room that it had last; texts
// that stand by themselves open beside each other, or where the user left the last one.
#pragma once

#include "ide/documents/document.h"
#include "platform/windows/window.h"

namespace zalvor {

int ed_docked_size(window_role role, int room); // of so many pixels across the edge
void ed_remember_docked_size(window_role role, int size, int room);

rect ed_place_alone(window_role role, window_id opened_from, extent size); // on the screen
void ed_remember_alone(window_role role, window_id frame);

} // namespace zalvor
