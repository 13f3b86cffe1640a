// What needs the interpreter waits until that is free: until the thread that the session shows sleeps, at its prompt or
// anywhere else. Moving, selecting and typing never wait. Tested in beside_test.py.
#pragma once

#include "ide/documents/document.h"
#include "session/keys/key_commands.h"

#include <functional>

namespace zalvor {

void ed_give_command(document& shown, key_code code); // at once if it can be, else as ed_queue_command does it
// Something done by the mouse, which waits whenever the command `waits_like` would.
void ed_give_act(document& shown, key_code waits_like, std::function<void(document&)> act);
void ed_queue_command(int window, key_code code);       // in its turn. The window is a document's `id`
void ed_queue_closing(const std::vector<int>& windows); // each asks about its changes, until the user cancels

enum class work_needs { any_rest, prompt }; // what is about suspended calls can't be done while others run above them
void ed_queue_work(std::function<void()> work, work_needs what = work_needs::any_rest);

} // namespace zalvor
