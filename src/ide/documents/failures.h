// What the user is told when a text can't be fixed or written.
#pragma once

#include "ide/documents/document.h"

namespace zalvor {

// What has failed, with its cause; and what is safe now, which only a window has room for.
void ed_tell_failure(const document& about, std::u32string_view what, std::u32string_view safe);

} // namespace zalvor
