#include "ide/frame/log_window_keys.h"

#include "ide/documents/names_at_cursor.h"
#include "ide/documents/opening.h"
#include "ide/find/find_dialog.h"
#include "ide/frame/commands/session_commands.h"
#include "ide/properties/property_sheet.h"
#include "ide/session/current_text.h"
#include "ide/session/file_dialogs.h"
#include "session/log/session_log.h"

namespace zalvor {

namespace {

// Who comes back from the editor types at the prompt, not into the message that named what he has mended.
void leave_answer(edited_text& text) {
    const int line = text.cursor.line, newest = text.last_line();
    const bool is_typed_in = line == newest || text.lines[line].marks & log_mark::changed;
    if (is_typed_in) return;
    ed_select_nothing(text);
    ed_set_cursor(text, {newest, text.lines.length(newest)});
}

} // namespace

bool ed_log_key(key_code code) {
    edited_text& text = sess_log()->text;
    switch (code) {
    case keycmd::search: swin_find_open(find_form::find); return true;
    case keycmd::replace: swin_find_open(find_form::replace); return true;
    case keycmd::properties: props_show_at_cursor(); return true;
    case keycmd::fix: swin_session_command(u"[WSSave]"); return true; // what an editor does for its text
    case keycmd::edit:
        ed_edit_at_position(std::u32string(text.lines.text(text.cursor.line)), std::size_t(text.cursor.column));
        if (swin_current_document()) leave_answer(text);
        return true;
    case keycmd::open_file:
        if (const chosen_file file = swin_workspace_file_dialog(file_command::open_source); !file.name.empty())
            ed_open_file(file.name);
        return true;
    case keycmd::jump:
    case keycmd::next_window:
    case keycmd::previous_window:
        ed_switch_to_window(nullptr); // the log has the keys, whichever text had them before
        ed_switch_to_window(code == keycmd::jump ? ed_previous_window()
                                                 : ed_ring_neighbour(nullptr, code == keycmd::previous_window));
        return true;
    case keycmd::exit: ed_switch_to_window(ed_ring_neighbour(nullptr, false)); return true;
    default: return false;
    }
}

} // namespace zalvor
