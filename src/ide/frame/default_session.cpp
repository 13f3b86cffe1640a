/*
 * Fills ⎕SE by executing a built-in script line by line, unless the current form already has a
 * menu bar. Two lines made from the command table go first, since the script builds on the names
 * they assign. All of them run in ⎕SE with ⎕IO and ⎕ML set to 1, and the earlier values are put
 * back at the end.
 */
#include "ide/frame/default_session.h"

#include "core/doors/callin.h"
#include "core/errors/dmx.h"
#include "core/errors/status_output.h"
#include "gui/objects/object_tree.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

constexpr std::string_view script =
#include "ide/frame/default_session.inc"
    ;

// What its lines build upon: the commands and their usual captions.
constexpr std::string_view tables[] = {
#define SESSION_COMMAND(number, name, key, routine, look, caption) " '" name "'"
    "commands←"
#include "gui/properties/session_commands.inc"
#undef SESSION_COMMAND
    ,
#define SESSION_COMMAND(number, name, key, routine, look, caption) " '" caption "'"
    "captions←"
#include "gui/properties/session_commands.inc"
#undef SESSION_COMMAND
};

// A line that fails is reported with the latest error text, and the caller goes on with the next
// one.
void run_line(std::string_view line) {
    temp_entry text{pock_from_u32str(utf32_from_utf8(line))}, result;
    if (exec_call_from_outside({.interruptible = false}, nullptr, &text, {held::immediate(token::execute)}, &result))
        ide_status_printf(u"%ls: %ls", dmx_latest_error_text(), utf16_from_utf8(line));
}

} // namespace

void sess_create_session_object() {
    if (gui_child_of_class(gui_current_form(), gui_class::menu_bar)) return;
    const exec_context kept;
    const space_guard back;
    ns_switch_to_space(*sysfn_sysvar_slot(sysvar::se));
    // Read before the next line overwrites them: with 0 and 1 the closing line is ⎕IO ⎕ML←0 1.
    const std::string origin = std::to_string(quad_io()), level = std::to_string(quad_ml());
    run_line("⎕IO ⎕ML←1"); // as the lines were written for
    for (const std::string_view line : tables) run_line(line);
    // The last line needs no newline: with "a\n\nb" end is 1, 2 and then 4, the size, so start
    // becomes 5 and the loop ends.
    for (std::size_t start = 0, end; start < script.size(); start = end + 1) {
        end = std::min(script.find('\n', start), script.size());
        const std::string_view line = script.substr(start, end - start);
        if (!line.empty() && !line.starts_with("⍝")) run_line(line);
    }
    run_line("⎕IO ⎕ML←" + origin + ' ' + level);
}

} // namespace zalvor
