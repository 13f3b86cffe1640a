// The methods of an HTMLRenderer, and the answers that callbacks give to its page.
#pragma once

#include "gui/events/methods.h"
#include "platform/windows/controls/browser.h"

namespace zalvor {

bool html_method(method_call& call, browser_page& page); // false: it is none of these

} // namespace zalvor
