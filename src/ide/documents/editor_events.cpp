/*
 * Lets a callback in APL code judge a text before it is fixed or formatted. evt_editor_event looks
 * for the editor object of the current form, packs the text with its home, names and file, runs
 * the callback at once while the document is locked, and turns the result into a verdict. Without
 * such an object or callback, the verdict is to go on with the lines as they are.
 */
#include "ide/documents/editor_events.h"

#include "gui/events/signalling.h"
#include "gui/events/sync_callbacks.h"
#include "gui/objects/object_tree.h"
#include "ide/documents/files/linked_files.h"
#include "ide/documents/look/document_captions.h"
#include "memory/values/heldlist.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"
#include "session/text/line_values.h"

namespace zalvor {

namespace {

// What the user types meanwhile waits for its turn.
class being_asked {
    // The id is kept instead of a pointer, since the callback may close the document. The
    // destructor looks it up again and clears only its own bit, so other locks remain.
    const int id_;

  public:
    explicit being_asked(document& shown) : id_(shown.id) { shown.locked |= view_only::is_being_formatted; }
    ~being_asked() {
        if (document* const shown = ed_window_by_id(id_)) shown->locked &= ~view_only::is_being_formatted;
    }
};

// The text, its home, the object's name, the name that the text gives, and its file.
held ed_window_info(const document& shown, const std::vector<std::u32string>& lines) {
    held_list info;
    info.push(pock_from_texts(lines));
    info.push(pock_share(shown.record()->home));
    info.push(pock_from_wstr(shown.name));
    info.push(pock_from_u32str(ed_declared_name(shown)));
    info.push(pock_from_u32str(src_file_of(shown)));
    return info.finish();
}

} // namespace

editor_verdict evt_editor_event(document& shown, gui_event::number event, const std::vector<std::u32string>& lines) {
    const object_number editor = gui_child_of_class(gui_current_form(), gui_class::session_editor);
    if (!editor || pock_event_action(editor, event) != event_action::call) return {};
    const temp_entry info{ed_window_info(shown, lines)};
    temp_entry result;
    const being_asked meanwhile(shown);
    if (evt_run_callback_now({.number = event, .object = editor, .extra = &info}, result) != callback_outcome::ran)
        return {};
    constexpr word text_position = 2; // behind the object and the event
    // Only a result of three or more items has a text at index 2, and that text replaces the
    // lines. A shorter or simple one is read below as a plain yes or no.
    if (result && result->is_nested() && result->item_count() > text_position) {
        const temp_entry text{pock_share(result->items()[text_position])};
        return {true, ed_texts_from_value(text)};
    }
    return {evt_default_from_result(result), {}};
}

} // namespace zalvor
