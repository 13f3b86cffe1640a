// Names in a document's code, as they are understood there: first what the text itself defines, whether it has been
// fixed or not, then what its definition holds in the workspace, then the space around.
#pragma once

#include "ide/documents/document.h"
#include "session/completion/auto_complete.h"
#include "session/completion/value_tips.h"

namespace zalvor {

// `line` is the one at the cursor, as it stands where it is typed.
completion_offer ed_complete(document& shown, std::u32string_view line, std::size_t column, std::uint32_t context);
std::optional<value_tip> ed_value_at(document& shown, text_place at, tip_limits limits);

// Goes to what the name at the column stands for. One that a script uses and nobody knows becomes a function in it.
void ed_edit_name(document& shown, std::u32string_view line, std::size_t column);

} // namespace zalvor
