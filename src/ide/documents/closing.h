// Documents close, but nothing that was typed is dropped unasked.
#pragma once

#include "codes/event.h"
#include "ide/documents/document.h"
#include "session/keys/key_commands.h"

#include <functional>

namespace zalvor {

// What becomes of a document that closes: keycmd::exit keeps its changes, keycmd::quit drops them, 0: it stays. When
// there is nobody to ask, the changes are kept unless they were to be dropped. The note ends the question.
key_code ed_ask_close(const document& shown, key_code unasked = keycmd::exit, std::u32string_view note = {});

// What a command that closes comes to, after the questions that the user wants to be asked.
key_code ed_confirm_closing(const document& shown, key_code command);

// Closes it as the user has said. False: it stays, since the user wants that or it could not be fixed.
bool ed_close_window(document& shown, key_code how);

enum class close_asks { never, when_changed, never_but_saves };
// Those that pass the test. False: the user has stopped it; what was closed before stays closed.
bool ed_close_windows_where(const std::function<bool(const document&)>& test, close_asks asks);
bool ed_close_all_windows(close_asks asks);

void ed_workspace_event(ws_event event);

} // namespace zalvor
