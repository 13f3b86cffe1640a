// What this system is: its version, and where its makers can be reached.
#pragma once

#include "platform/windows/message.h"

namespace zalvor {

void about_dialog(window_id owner);
std::u32string about_version_text(std::u32string_view created = {}); // three lines; `created` replaces the second
bool about_mail_support(const std::u32string& address); // a letter with the version in it; false: it cannot be written

} // namespace zalvor
