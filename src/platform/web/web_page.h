// One page in its view, with the listener that serves it.
#pragma once

#include "platform/windows/controls/browser.h"

namespace zalvor::web {

std::unique_ptr<browser_page> make_page(browser_site& site); // null: it could not be made

} // namespace zalvor::web
