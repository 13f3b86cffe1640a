// Documents close, but nothing that was typed is dropped unasked.
#pragma once

#include "codes/event.h"
#include "ide/documents/document.h"
#include "session/keys/key_commands.h"

#include <functional>

namespace zalvor {

// Asks whether the changes of a document that closes are to be saved. keycmd::exit: yes; keycmd::quit: no, or there are
// none; 0: the document stays. When there is nobody to ask, changes are kept unless `unasked` is keycmd::quit. The note
// is put behind the question.
key_code ed_ask_close(const document& shown, key_code unasked = keycmd::exit, std::u32string_view note = {});

// For a command that closes a document: asks only if the user's options want that for this command. Otherwise the
// answer is the command itself.
key_code ed_confirm_closing(const document& shown, key_code command);

// Closes it as one of these two has answered. False: it stays, since the user wants that or it could not be fixed.
bool ed_close_window(document& shown, key_code how);

enum class close_asks { never, when_changed, never_but_saves }; // never: changes are dropped
// Those that pass the test. False: the user has stopped it; what was closed before stays closed.
bool ed_close_windows_where(const std::function<bool(const document&)>& test, close_asks asks);
bool ed_close_all_windows(close_asks asks);

void ed_workspace_event(ws_event event);

} // namespace zalvor
