/*
 * Runs the few editor commands that open a dialog or show and hide a gutter column, and tells the
 * caller whether the code was one of them. Commands with a dialog work from the document's id, and
 * look it up again when the dialog has closed.
 */
#include "ide/editor/window_commands.h"

#include "ide/dialogs/small_dialogs.h"
#include "ide/documents/files/linked_files.h"
#include "ide/documents/opening.h"
#include "ide/editor/gutter.h"
#include "runtime/text/utf.h"
#include "session/keys/key_commands.h"

namespace zalvor {

namespace {

// The dialogs take messages meanwhile, so the document may have gone.

void go_to_line(int id, window_id pane) {
    const std::optional<int> line = swin_ask_line(pane, ed_window_by_id(id)->text.last_line());
    document* const shown = ed_window_by_id(id);
    if (!line || !shown) return;
    // The mark is pushed while the cursor is still at the place that it is about to leave.
    ed_mark_push(*shown);
    ed_select_nothing(shown->text);
    ed_goto_line(*shown, *line);
}

void ed_change_edit_type(int id, window_id pane) {
    const document& asked = *ed_window_by_id(id);
    std::u32string name = utf32_from_utf16(asked.name);
    // The dialog knows the script kinds under one entry. If that entry comes back unchanged, the
    // document keeps its exact kind, which the entry alone couldn't tell.
    const int kind = is_one_of(asked.kind, script_kinds) ? new_object::class_or_namespace : int(asked.kind);
    const int chosen = ide_edittype_dialog(pane, name, kind);
    document* const shown = ed_window_by_id(id);
    if (chosen == 0 || !shown) return;
    ed_change_kind(*shown, name, chosen == kind ? shown->kind : source_kind(chosen));
    // The call toggles, so it must be left out when the tree is there already, or it would hide
    // it.
    if (chosen == new_object::class_or_namespace && !ed_gutter_column_shown(shown->kind, gutter_column::tree))
        ed_toggle_gutter_column(shown->kind, gutter_column::tree);
}

void open_file(const document& beside) {
    const std::u32string file = src_choose_file(beside);
    if (!file.empty()) ed_open_file(file);
}

} // namespace

bool ed_window_command(document& shown, window_id pane, key_code code) {
    switch (code) {
    case keycmd::go_to_line: go_to_line(shown.id, pane); return true;
    case keycmd::change_editor_hint: ed_change_edit_type(shown.id, pane); return true;
    case keycmd::open_file: open_file(shown); return true;
    case keycmd::line_numbers: ed_toggle_gutter_column(shown.kind, gutter_column::line_numbers); return true;
    case keycmd::toggle_tree: ed_toggle_gutter_column(shown.kind, gutter_column::tree); return true;
    default: return false;
    }
}

} // namespace zalvor
