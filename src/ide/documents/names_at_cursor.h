// Names in a text, where its cursor stands: what completes them, what they stand for, and the way there. In a document
// that is first what the text itself defines, whether it has been fixed or not, then what its definition holds in the
// workspace, then the space around.
#pragma once

#include "ide/documents/document.h"
#include "session/completion/auto_complete.h"
#include "session/completion/value_tips.h"

namespace zalvor {

// `line` is the one at the cursor, as it stands where it is typed; `context` has bits of completing::context.
completion_offer ed_complete(document& shown, std::u32string_view line, std::size_t column, std::uint32_t context);
std::optional<value_tip> ed_value_at(document& shown, text_place at, tip_limits limits);
held ed_call_shown(const document& shown); // by the tracer, if the running thread has it: the text speaks of its names

// Goes to what the name at the column stands for. One that a script uses and nobody knows becomes a function in it.
void ed_edit_name(document& shown, std::u32string_view line, std::size_t column);

// For texts that are no documents: opens the name at the column, at the line that stands in brackets behind it. Of a
// blank text the function that is suspended.
void ed_edit_at_position(std::u32string_view text, std::size_t column);
int ed_line_in_brackets(std::u32string_view behind_name); // as in f[3]; 0: none

} // namespace zalvor
