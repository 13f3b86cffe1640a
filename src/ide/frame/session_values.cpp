/*
 * Works out those properties of ⎕SE that depend on the present state of the session, at the moment
 * they are asked for. One switch leads from the property's code to a small function for it, and a
 * code without a case gives an empty value. Log, input and cursor need a session log to exist.
 */
#include "ide/frame/session_values.h"

#include "core/functions/siwalk.h"
#include "gui/classes/class_tables.h"
#include "gui/classes/codes/session_codes.h"
#include "gui/making/object_create.h"
#include "gui/objects/object_tree.h"
#include "gui/properties/values/value_makers.h"
#include "ide/session/current_text.h"
#include "memory/values/pockutil.h"
#include "session/log/line_reader.h"
#include "spaces/space_paths.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

// Reading such a property can thus create an object; later questions find that child and share its
// space.
held child_of_class(object_number session, gui_class of) { // made if there is none
    const object_number child = gui_child_of_class(session, of);
    return child ? pock_share(gui_object_space(child)) : gui_make_unnamed_object(gui_class_name(of), session);
}

held whole_log() {
    // Without this the answer could lack lines that haven't been read in yet.
    sess_read_whole_log();
    return pock_from_texts(sess_log_lines(*sess_log()));
}

held line_being_typed() {
    const session_log& log = *sess_log();
    // The prompt is cut off: six blanks and then 2+2, with a prompt length of 6, give '2+2'. The
    // line must be at least as long as the prompt, or substr throws.
    return pock_from_u32str(sess_is_typing() ? log.text.lines.text(log.head()).substr(std::size_t(log.prompt_length))
                                             : U"");
}

held cursor_position() {
    const text_place cursor = swin_current_text().cursor;
    // Positions inside count from 0, so with ⎕IO at 1 the start of the fifth line is 5 1.
    return gui_int_pair(cursor.line + quad_io(), cursor.column + quad_io());
}

held current_space() {
    std::u16string name = ns_full_name(ns_deref_space(si_session_space()));
    ns_make_name_relative(name);
    return pock_from_wstr(name);
}

} // namespace

held swin_session_value(const property_request& asked) {
    switch (asked.code) {
    case prop::status_window: return child_of_class(asked.object, gui_class::session_status);
    case prop::editor: return child_of_class(asked.object, gui_class::session_editor);
    case prop::script_compiler: return child_of_class(asked.object, gui_class::session_script_compiler);
    case prop::log: return whole_log();
    case prop::session_input: return line_being_typed();
    case prop::cur_obj: return pock_from_wstr(swin_object_in_view());
    case prop::cur_pos: return cursor_position();
    case prop::cur_space: return current_space();
    default: return {};
    }
}

} // namespace zalvor
