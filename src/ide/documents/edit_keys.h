// What the commands of the keyboard do to a document, whoever shows it.
#pragma once

#include "ide/documents/document.h"
#include "session/keys/key_commands.h"

namespace zalvor {

// A command or a character. The document may be gone afterwards. False: it isn't for documents.
bool ed_key_command(document& shown, key_code code);

namespace edcmd {
enum : key_code { close = -87040 }; // by the mouse, not by a key: asks about changes
}

bool ed_leads_elsewhere(key_code code); // to another text, or the session

// False: it moves, selects, types or says something, which can be done while a line runs.
bool ed_may_run_code(key_code code);

// Opens the name that stands at the column of `at`; ed_mark_pop leads back. The line is as the user saw it, since the
// document may have changed while the command waited.
void ed_edit_name_from(document& shown, const std::u32string& line, text_place at);

} // namespace zalvor
