/*
 * Copies the function at the cursor into the script of a chosen class. The lines are taken and
 * wrapped before the selector opens, and the callback carries them by value, because the selector
 * returns at once and the document may be gone when the user chooses. The insertion itself is
 * queued rather than done inside the callback.
 */
#include "ide/refactoring/move_to_class.h"

#include "ide/documents/code/new_members.h"
#include "ide/documents/commands/command_queue.h"
#include "ide/documents/opening.h"
#include "ide/refactoring/class_selector.h"
#include "ide/refactoring/refactor_method.h"
#include "ide/workspace_view/workspace_view.h"
#include "platform/windows/input.h"
#include "platform/windows/window.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"
#include "session/display/source_text.h"
#include "spaces/stack.h"

namespace zalvor {

namespace {

std::vector<std::u32string> lines_of_function_at_cursor(const document& shown) {
    const std::u32string name = refac_name_at_cursor(shown);
    std::vector<std::u32string> lines;
    // An empty result stands for every case in which nothing can be moved: no name, no such
    // function, or an error on the way.
    if (name.empty()) return lines;
    const exec_context aside;
    err_guard([&] {
        const document_context home(shown);
        const symtab_entry* const entry = expl_existing_name(utf16_from_utf32(name));
        if (!entry || !disp_has_lines(entry->value)) return;
        lines = disp_function_lines(entry->value);
        // A dfn keeps its lines as they are, without ∇ and access statement.
        if (!lines.empty() && !is_dfn(entry->value)) refac_wrap_as_member(lines);
    });
    return lines;
}

} // namespace

void refac_wrap_as_member(std::vector<std::u32string>& lines) {
    std::u32string& header = lines.front();
    // Replaces the blanks before the header; the minimum covers a header of nothing but blanks.
    // There must be at least one line.
    header.replace(0, std::min(header.find_first_not_of(U' '), header.size()), U"∇ ");
    std::size_t below_names = 1; // local names may go on in lines of their own, with comments between them
    for (std::size_t line = 1; line < lines.size(); ++line) {
        const std::u32string_view text = rt_trim_blanks(lines[line]);
        if (text.starts_with(U';'))
            below_names = line + 1;
        else if (!text.starts_with(U'⍝'))
            break;
    }
    // With the lines header, ;a, ⍝ note, ;b, x←1 the statement goes in at index 4, behind ;b.
    lines.emplace(lines.begin() + std::ptrdiff_t(below_names), U" :Access Public");
    lines.emplace_back(U"∇");
}

bool refac_can_move_to_class(const document& shown) { return !lines_of_function_at_cursor(shown).empty(); }

void refac_move_to_class(document& shown) {
    const std::vector<std::u32string> lines = lines_of_function_at_cursor(shown);
    if (lines.empty()) return;
    refac_class_selector(os_top_level(os_focus()), [lines](const std::u16string& path) {
        ed_queue_work([lines, path] {
            document* const script = ed_open_space(utf32_from_utf16(path));
            // A script that can't be opened or is locked is left as it is.
            if (script && script->locked == 0) ed_insert_method(*script, lines);
        });
    });
}

} // namespace zalvor
