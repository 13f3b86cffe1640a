// Waiting for the answer of one of the stock dialogs: files, colours, fonts.
#pragma once

#include "parts/event_pump.h"
#include "platform/windows/desktop/dialog.h"

namespace zalvor {

template <class Choice> std::optional<Choice> dlg_answer_of(const dialog<Choice>& shown) {
    evt_pump_until([&] { return shown->ended; });
    return shown->choice;
}

} // namespace zalvor
