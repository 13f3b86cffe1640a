// Arrays on the clipboard, in the formats of formats.h: each under its name as the media type, and text as the desktop
// has it.
#pragma once

#include "codes/action.h"
#include "memory/regs.h"
#include "platform/windows/desktop/clipboard.h"
#include "syntax/numeric.h"

namespace zalvor {

clipboard_contents sv_render_formats(slot& value); // in ours, and in all others that can hold it
std::optional<std::u32string> sv_render_text(slot& value);
void sv_clipboard_set_value(slot& value);

bool sv_clipboard_has_known_format();
held sv_clipboard_read_value(); // from the best format that is there; empty: none is. Damaged data gives an error
held sv_clipboard_value();      // from the best format; DOMAIN ERROR where there is none
const num_syntax& sv_clipboard_numbers();               // how its text writes them
std::optional<std::u32string> sv_clipboard_bare_text(); // nothing if it holds an array, too, or no text
std::uint32_t sv_clipboard_read_guarded(slot& into);    // 0, or an error's number: NONCE ERROR's when there is nothing

action clip_ibeam();

} // namespace zalvor
