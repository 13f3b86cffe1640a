/*
 * Picks out the name at the log's cursor, and asks before erasing what bears it. The name is read
 * once, before the question, so the answer applies to what stood there when the command was given.
 */
#include "session/log/log_names.h"

#include "platform/windows/desktop/dialog.h"
#include "session/commands/command.h"
#include "session/completion/value_tips.h"
#include "session/log/session_log.h"
#include "session/streams/session_stream.h"

namespace zalvor {

std::u32string sess_name_at_caret() {
    const session_log* const log = sess_log();
    if (!log) return {};
    const std::u32string& line = log->text.lines.text(log->text.cursor.line);
    const std::optional<column_span> name = sess_name_at_caret(line, std::size_t(log->text.cursor.column));
    // The end is not part of the name: a span from 6 to 9 gives the characters in columns 6 to 8.
    return name ? line.substr(name->start, name->end - name->start) : U"";
}

void sess_delete_object() {
    const std::u32string name = sess_name_at_caret();
    if (name.empty() || !io_session_stream().prompt_stands()) return; // running code keeps its names
    const message_box_plan question{.title = U"Delete Items",
                                    .text = U"Are you sure you want to delete these items",
                                    .icon = box_icon::question,
                                    .buttons = {U"&Yes", U"&No"},
                                    .escape_button = 1};
    if (sess_ask_faces(question) == 0) (void)cmd_erase(U" " + name);
}

} // namespace zalvor
