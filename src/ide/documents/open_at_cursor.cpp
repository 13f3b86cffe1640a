/*
 * Opens an editor window for what the cursor points at: the name there, or on a blank line the
 * function of the first level of the stack. Both ways end in ed_open_window, with a line to go to.
 */
#include "ide/documents/open_at_cursor.h"

#include "core/functions/function.h"
#include "core/functions/siwalk.h"
#include "ide/documents/opening.h"
#include "runtime/text/utf.h"
#include "session/completion/value_tips.h"
#include "session/streams/session_stream.h"
#include "spaces/stack.h"

#include <charconv>

namespace zalvor {

namespace {

void edit_suspended_function() {
    const std::vector<si_level> levels = si_levels(1);
    if (levels.empty()) return;
    const int line = int(levels[0].line);
    const std::u16string name = si_function_name(levels[0].function);
    if (name.empty()) return;
    // The name may have been given something else since the call began; opening it then would show
    // another object than the one that is suspended.
    const symtab_entry* const entry = tfn_own_name(levels[0].function);
    const name_class is = entry ? entry->classified() : name_class::undefined;
    if (is != name_class::function && is != name_class::op)
        return void(sess_ask_faces({.title = U"Zalvor APL",
                                    .text = U"Can't Edit: The value of the name has changed",
                                    .icon = box_icon::information}));
    ed_open_window(utf32_from_utf16(name), {.line = line});
}

} // namespace

int ed_line_in_brackets(std::u32string_view behind_name) {
    if (!behind_name.starts_with(U'[')) return 0;
    // For [12] the bracket is found at 3, so two digits are taken. Without a closing bracket the
    // rest is taken, and reading stops at the first character that is no digit. With no number, as
    // in [i], or one too large for an int, line stays 0.
    const std::string digits = utf8_from_utf32(behind_name.substr(1, behind_name.find(U']') - 1));
    int line = 0;
    std::from_chars(digits.data(), digits.data() + digits.size(), line);
    return line;
}

void ed_edit_at_position(std::u32string_view text, std::size_t column) {
    if (text.find_first_not_of(U' ') == text.npos) return edit_suspended_function();
    if (const std::optional<column_span> name = sess_variable_at_caret(text, column))
        ed_open_window(text.substr(name->start, name->end - name->start),
                       {.line = ed_line_in_brackets(text.substr(name->end))});
}

} // namespace zalvor
