/*
 * Lets a callback of the SessionEditor object see a document's text and change or refuse it.
 * evt_editor_event packs the lines and their origin into one value, runs the callback while the
 * document is locked, and then takes new lines from the answer or lets the answer decide whether
 * the event goes on. lines is input and output, and stays as it was unless the callback gives a
 * text.
 */
#include "ide/editor/editor_events.h"

#include "gui/events/signalling.h"
#include "gui/events/sync_callbacks.h"
#include "gui/objects/object_tree.h"
#include "ide/documents/document_captions.h"
#include "ide/documents/files/linked_files.h"
#include "memory/values/heldlist.h"
#include "memory/values/pockutil.h"
#include "session/text/line_values.h"

namespace zalvor {

namespace {

held text_or_nothing(std::u32string_view text) { return text.empty() ? pock_empty_text() : pock_from_u32str(text); }

// The lines, their home, the object's name, the name that the text declares, and its file.
held ed_window_info(const document& shown, const std::vector<std::u32string>& lines) {
    held_list info;
    info.push(pock_from_texts(lines));
    info.push(pock_share(shown.record()->home));
    info.push(pock_from_wstr(shown.name));
    info.push(text_or_nothing(ed_declared_name(shown)));
    info.push(text_or_nothing(src_file_of(shown)));
    return info.finish();
}

// While the callback runs nobody else changes the text.
class text_is_busy {
    document& shown_;
    void tell(bool on) const {
        ed_tell_faces(shown_, [on](document_face& face) { face.enabled(on); });
    }

  public:
    // Only one bit of locked is set and later cleared, so other reasons for a lock remain.
    explicit text_is_busy(document& shown) : shown_(shown) {
        shown_.locked |= view_only::is_being_formatted;
        tell(false);
    }
    ~text_is_busy() {
        shown_.locked &= ~view_only::is_being_formatted;
        tell(true);
    }
};

} // namespace

bool evt_editor_event(document& shown, gui_event::number event, std::vector<std::u32string>& lines) {
    const object_number editor = gui_child_of_class(gui_current_form(), gui_class::session_editor);
    if (editor == 0 || pock_event_action(editor, event) != event_action::call) return true;
    const temp_entry info{ed_window_info(shown, lines)};
    temp_entry answer;
    {
        // The block ends the lock as soon as the callback returns, before its answer is read.
        const text_is_busy busy(shown);
        evt_run_callback_now({event, editor, {}, 0, &info}, answer);
    }
    constexpr word text_place_in_message = 2; // behind the object and the event
    // An answer of two items has nothing at index 2, so it is judged as a plain result; from three
    // items on, the third is the text.
    if (!answer || !answer->is_nested() || answer->item_count() <= text_place_in_message)
        return evt_default_from_result(answer);
    const temp_entry text{pock_item_at(answer, text_place_in_message)};
    // Anything else, such as a numeric array, leaves lines unchanged and is no refusal.
    if (text->is_array() && (text->is_nested() || text->is_character())) lines = ed_texts_from_value(text);
    return true;
}

} // namespace zalvor
