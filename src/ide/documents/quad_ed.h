// ⎕ED and )ED: editors opened by name. Called by a running function, ⎕ED waits until all that it has opened is closed;
// other threads go on meanwhile.
#pragma once

#include "codes/action.h"
#include "ide/documents/opening.h"

namespace zalvor {

// Also a file, when the kind or a slash says so. Null: nothing was opened.
document* ed_open_named(std::u32string_view name, source_kind kind, window_options options = {});

action sysfn_ed();

void ed_note_fixed_for_caller(const document& fixed, std::u32string_view name); // part of what its ⎕ED answers
inline void (*ed_enable_other_windows)(bool on) = nullptr; // than those of documents, while a ⎕ED waits

} // namespace zalvor
