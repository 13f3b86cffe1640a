// What the commands of the keyboard do to a document, whoever shows it.
#pragma once

#include "ide/documents/document.h"
#include "session/keys/key_commands.h"

#include <functional>

namespace zalvor {

// A command or a character. The document may be gone afterwards. False: it isn't for documents.
bool ed_key_command(document& shown, key_code code);

// What may run APL code waits until the interpreter is free: at its prompt, or in a ⎕ED that waits. So windows queue
// their keys. Moving, selecting and typing need no queue, unless something waits there already.
bool ed_only_types(const document& shown, key_code code);
void ed_queue_command(int window, key_code code);
void ed_queue_closing(const std::vector<int>& windows); // each asks for its changes, until the user cancels
void ed_queue_work(std::function<void()> work);         // anything else that has to wait like them
bool ed_run_queued_commands();                          // false: there were none
bool ed_commands_wait();                                // whatever the user does now must wait behind them

} // namespace zalvor
