// The page of the option sheet with the answers that message boxes remember. What is deleted there is gone at once.
#pragma once

#include "platform/windows/message.h"

namespace zalvor {

window_id cfg_responses_page(window_id sheet);

} // namespace zalvor
