// What a user meets first whose keyboard can't type APL: the offer to do it with the right Alt key.
#pragma once

#include "platform/windows/message.h"

namespace zalvor {

void sess_offer_symbol_keys(window_id owner); // nothing for those who need none, or have answered before

} // namespace zalvor
