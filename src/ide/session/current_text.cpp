/*
 * Finds the text that a command is about and acts on the name at its cursor. swin_current_document
 * decides between an editor's document and the session's log, and the other functions build on
 * that choice. look_at_named takes the name, enters the workspace, looks the name up and hands its
 * entry to a callback, which runs only if there is a value. So the callers set their answer for
 * "nothing there" beforehand and let the callback replace it.
 */
#include "ide/session/current_text.h"

#include "data/exchange/clipboard_values.h"
#include "ide/documents/names_at_cursor.h"
#include "ide/panes/text_pane.h"
#include "ide/session/session_window.h"
#include "ide/workspace_view/workspace_view.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"
#include "session/completion/value_tips.h"
#include "session/log/session_log.h"
#include "spaces/space_paths.h"
#include "system/names/descriptions.h"
#include "system/names/linemarks.h"

#include <algorithm>

namespace zalvor {

namespace {

const std::u32string& line_with_cursor() {
    const edited_text& text = swin_current_text();
    return text.lines.text(text.cursor.line);
}

std::optional<column_span> span_at_cursor() { // of a name
    return sess_name_at_caret(line_with_cursor(), std::size_t(swin_current_text().cursor.column));
}

// Calls `look` for the name at the cursor, if it has a value. In a document it is looked up in the space where the
// document's object is at home.
void look_at_named(const std::function<void(symtab_entry&)>& look) {
    const std::u16string name = utf16_from_utf32(swin_name_at_cursor());
    if (name.empty()) return;
    expl_in_workspace(name_scope::local, [&] {
        // Declared outside the `if` so that it lasts through both the lookup and `look`. For the
        // log it stays empty, and the lookup starts from the current space.
        std::optional<document_home> home;
        if (const document* const shown = swin_current_document()) home.emplace(*shown);
        if (symtab_entry* const entry = ns_lookup_dotted(name); entry && entry->value) look(*entry);
    });
}

} // namespace

// Without a pane that had the focus, or with the session window as that pane, the answer is null;
// ed_current_window is asked only for other panes.
document* swin_current_document() {
    const window_id pane = pane_with_last_focus();
    return pane == window_id::none || pane == swin_session_window() ? nullptr : ed_current_window();
}

// When the pane that had the focus last has no source, the session window gets the key. If that
// has none either, the key is dropped.
void swin_editor_command(key_code code) {
    pane_source* const current = pane_source_of(pane_with_last_focus());
    pane_source* const source = current ? current : pane_source_of(swin_session_window());
    if (source) source->key(code);
}

const edited_text& swin_current_text() {
    const document* const shown = swin_current_document();
    return shown ? shown->text : sess_log()->text;
}

std::u32string swin_name_at_cursor() {
    const std::optional<column_span> name = span_at_cursor();
    return name ? line_with_cursor().substr(name->start, name->end - name->start) : U"";
}

int swin_line_at_cursor() {
    int line = swin_current_text().cursor.line;
    if (!swin_current_document()) { // the log says it behind the name, as in f[3]
        const std::optional<column_span> name = span_at_cursor();
        // For f[3] with the cursor on f, the text passed on is what follows the name, [3]. Without
        // a name the 0 is raised to 1 below.
        line = name ? ed_line_in_brackets(std::u32string_view(line_with_cursor()).substr(name->end)) : 0;
    }
    return std::max(1, line);
}

std::u32string swin_class_at_cursor() {
    std::u32string word;
    look_at_named([&](symtab_entry& entry) { word = utf32_from_utf16(sym_class_word(&entry)); });
    return word;
}

std::u16string swin_object_in_view() {
    std::u16string name;
    const document* const shown = swin_current_document();
    // Only the log needs the lookup. A document is named by its home and its own name: Sum at home
    // in #.Work gives #.Work.Sum. A document without a name gives an empty answer.
    if (!shown) look_at_named([&](symtab_entry& entry) { name = ns_qualified_name_of(&entry); });
    if (!shown || shown->name.empty()) return name;
    return ns_full_name(ns_deref_space(shown->record()->home)) + u'.' + shown->name;
}

bool swin_function_at_cursor() {
    bool takes_stops = false;
    look_at_named([&](symtab_entry& entry) { takes_stops = !sysfn_line_marks(entry.value).empty(); });
    return takes_stops;
}

void swin_stop_at_cursor() {
    const std::size_t line = std::size_t(swin_line_at_cursor());
    look_at_named([&](symtab_entry& entry) {
        std::vector<std::uint32_t> marks = sysfn_line_marks(entry.value);
        // The line may lie behind the last one that has marks, or the value may have no marks at
        // all; then nothing changes.
        if (line >= marks.size()) return;
        // Flips only the stop bit, so a second call removes the stop and the line's other marks
        // are kept.
        marks[line] ^= code_pocket::line::stop;
        sysfn_set_line_marks(&entry, marks);
    });
}

std::u32string swin_paste_value_at_cursor() {
    const std::u32string name = swin_name_at_cursor();
    if (name.empty()) return U"Cursor does not select an object";
    std::uint32_t error = 0;
    // look_at_named would not do here, since it passes over names without a value, and the
    // assignment may be what creates the name. For Total the line run is Total←2200⌶0, in the
    // space where the document is at home.
    expl_in_workspace(name_scope::local, [&] {
        std::optional<document_home> home;
        if (const document* const shown = swin_current_document()) home.emplace(*shown);
        const temp_entry line{pock_from_u32str(name + U"←2200⌶0")};
        temp_entry value;
        error = exec_execute_text(line, value);
    });
    return error == 0 ? U"" : U"The clipboard has no value that " + name + U" can take";
}

std::u32string swin_copy_value_at_cursor() {
    if (swin_name_at_cursor().empty()) return U"Cursor does not select an object";
    // Stays the answer if look_at_named finds no value and never runs the callback.
    std::u32string complaint = U"Object has no value";
    look_at_named([&](symtab_entry& entry) {
        temp_entry value{pock_share(entry.value)};
        complaint = value->is_array() ? U"" : U"Only arrays can be copied";
        if (complaint.empty()) sv_clipboard_set_value(value);
    });
    return complaint;
}

} // namespace zalvor
