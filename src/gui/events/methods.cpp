/*
 * Carries out a method, or what an event does by default, and reads the parameters from its
 * message. evt_execute_method asks the routines of the class first, then gui_services, and falls
 * back on a fixed outcome. The readers get their items through item_of, which has the message
 * built when it is first needed; they differ in whether a missing or unsuitable item gives a
 * default or an error. Places have two sources: a raised event carries numbers that are taken as
 * pixels, while one made by ⎕NQ gives units that are converted.
 */
#include "gui/events/methods.h"

#include "codes/err.h"
#include "codes/messages/object_messages.h"
#include "gui/classes/class_tables.h"
#include "gui/classes/codes/bar_codes.h"
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/foreign_codes.h"
#include "gui/classes/codes/frame_codes.h"
#include "gui/classes/codes/grid_codes.h"
#include "gui/classes/codes/media_codes.h"
#include "gui/classes/codes/net_codes.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/picker_codes.h"
#include "gui/classes/codes/scroll_codes.h"
#include "gui/classes/codes/session_codes.h"
#include "gui/classes/codes/view_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/activation.h"
#include "gui/events/event_message.h"
#include "gui/objects/class_routines.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_services.h"
#include "gui/properties/values/colour_values.h"
#include "memory/values/items.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "runtime/text/text.h"

#include <cmath>

namespace zalvor {

namespace {

// first_parameter_position counts from 0, but the readers below count items from 1, with the
// object and the event in front.
constexpr word first_parameter = first_parameter_position + 1;

// Beside the methods: for objects of some class these events do something by default.
// clang-format off
bool has_default(gui_event::number event) {
    using namespace gui_event;
    // An event listed here has the outcome 1 when nothing acts on it. One that is neither here nor
    // a method number gets 0.
    constexpr gui_event::number events[] = {
        mouse_down, mouse_up, mouse_move, mouse_dbl_click, mouse_wheel, drag_drop, drag_list_move,
        drag_list_copy, key_press, key_error, grid_key_press, select, configure, expose, gui_event::close,
        state_change, change, scroll, v_scroll, h_scroll, got_focus, lost_focus, mdi_activate, mdi_deactivate,
        activate_app, cell_change, cell_move, add_row, add_col, cell_error, cell_down, cell_up, cell_dbl_click,
        set_row_size, set_col_size, bad_value, grid_cut, grid_copy, grid_paste, grid_delete, grid_paste_error,
        grid_drop_sel, grid_copy_error, show_comment, hide_comment, click_comment, get_day_states, splitting,
        end_split, begin_edit_label, end_edit_label, expanding, retracting, set_item_position, update,
        page_apply, page_back, page_next, page_finish, page_changed, page_activate, set_wizard, tcp_error,
        tcp_accept, tcp_close, context_menu, frame_context_menu, spin, set_spinner_text, color_change,
        ambient_changed, show_verb_menu, http_request, web_socket_upgrade, web_socket_receive, web_socket_error,
        select_certificate};
    return std::ranges::find(events, event) != std::end(events);
}

// No callback can keep these from acting.
bool cannot_be_refused(gui_event::number method) {
    using namespace gui_event;
    // These reach the method routine of the class even when do_default is false. They don't go on
    // to gui_services then, since evt_execute_method tests do_default again before that.
    constexpr gui_event::number methods[] = {
        set_cell_type, set_cell_set, row_change, col_change, undo, row_set_visible_depth, col_sorted, add_comment,
        del_comment, set_item_state, add_items, add_children, delete_items, delete_children};
    return std::ranges::count(methods, method);
}
// clang-format on

// A number reaches objects of any class. Mostly that does nothing and counts as done.
std::int32_t outcome_of_nothing(gui_event::number number) {
    constexpr int no_rectangle = -1;
    // get_cell_rect answers -1, which differs from the 0 and 1 of the other cases. err_signal
    // doesn't return, so get_field_info can't fall through to the default.
    switch (number) {
    case gui_event::get_cell_rect: return no_rectangle;
    case gui_event::cell_from_point:
    case gui_event::internal_set_event_info: return false;
    case gui_event::get_field_info: err_signal(err::domain);
    default: return gui_is_method_number(number) || has_default(number);
    }
}

// The item keeps the message once it is built, so later calls find it there. `built` gives up only
// its own reference, and the result is valid as long as the item holds the message.
held message_of(const method_call& call) { // not counted
    if (evt_item(call.item)->message.empty()) const temp_entry built{evt_build_event_message(call.item)};
    return evt_item(call.item)->message;
}

// k counts from 1 and must be at least that, as only the upper end is tested.
held item_of(const method_call& call, word k) { // not counted; empty: there is none
    const held message = message_of(call);
    return k <= message->item_count() ? message->items()[k - 1] : held{};
}

// Takes a character scalar or vector and hands it to `function` without its outer blanks. The type
// is tested first, so a numeric matrix is a DOMAIN ERROR and not a RANK ERROR.
held evt_apply_trimmed_text(held text, held (*function)(std::u16string_view)) {
    if (!text->is_character()) err_signal(err::domain);
    if (text->rank() > 1) err_signal(err::rank);
    return function(rt_trim_blanks(pock_to_u16(text.get())));
}

// FileRead and FileWrite use the file of the File property. If a name given here were ignored, FileWrite would
// overwrite a file that the program didn't mean.
void refuse_other_file(const method_call& call) {
    if (call.number != gui_event::file_read && call.number != gui_event::file_write) return;
    const held name = item_of(call, first_parameter);
    // A name that is missing, empty or not of characters passes.
    if (name && name->is_character() && name->item_count() != 0)
        err_signal(err::domain, why::gui_text_in_two_parts,
                   err_arguments({u"The file is the one in the File property, ", u"and no other can be given"}));
}

// A parameter that is missing counts as 0, so a caller that needs all four has to test the length
// of the message first.
unit_rect units_of(const method_call& call) {
    const auto parameter = [&](word i) { return evt_message_float(call, first_parameter + i, 0); };
    return {parameter(0), parameter(1), parameter(2), parameter(3)};
}

// The vertical number comes first: 40 25 is y 40 and x 25.
point raised_point(const method_call& call) { return {.x = int(call.raised(1)), .y = int(call.raised(0))}; }

} // namespace

// The object, the number and made_by_nq are read through the member `item`, so the class has to
// declare `item` before them.
method_call::method_call(const slot& of_item, bool allowed)
    : item(of_item), object(evt_item_object(item)), number(evt_item(item)->event), do_default(allowed),
      made_by_nq(evt_item(item)->made_by_nq) {}

std::int32_t evt_execute_method(method_call& call) {
    refuse_other_file(call);
    const gui_class of = pock_object_record(call.object).class_code;
    // When the default is refused, the class is still told, through its other routine.
    const auto routine =
        call.do_default || cannot_be_refused(call.number) ? &class_routines::method : &class_routines::refused;
    if (gui_first_answer(call.object, routine, call)) return call.outcome;
    if (call.do_default) {
        if (gui_services.method(call)) return call.outcome;
        // The class lists this method, but nobody has carried it out: that is a NONCE ERROR, not a
        // silent success. A refused one doesn't get here and ends with outcome_of_nothing.
        if (gui_class_methods(of).has(call.number)) err_signal(err::nonce);
    }
    return outcome_of_nothing(call.number);
}

// The object and the event count too: a message with a whole rectangle has 6 items.
word evt_message_length(const method_call& call) { return message_of(call)->item_count(); }

// If there is no such item, `into` stays as it was.
bool evt_message_item(const method_call& call, word k, slot& into) {
    const held item = item_of(call, k);
    if (item) into.share(item);
    return !item.empty();
}

// The lenient reader: a missing item and one that isn't numeric both give `otherwise`, without an
// error.
std::int32_t evt_message_int(const method_call& call, word k, std::int32_t otherwise) {
    const held item = item_of(call, k);
    return item && item->is_numeric() ? pock_item_int(item.get(), 0, otherwise) : otherwise;
}

// Read as a float first, because a fraction would be lost in an integer: 2.5 is a DOMAIN ERROR,
// while 3 gives 3. Text still gives `otherwise`.
std::int32_t evt_message_index(const method_call& call, word k, std::int32_t otherwise) {
    const held item = item_of(call, k);
    const double number = item && item->is_numeric() ? pock_item_float(item.get(), 0, otherwise) : otherwise;
    if (number != std::floor(number)) err_signal(err::domain);
    return evt_message_int(call, k, otherwise);
}

// Only a missing item gives `otherwise`. One that is there must satisfy
// pock_require_numeric_singleton, within the range of std::int32_t.
std::int32_t evt_message_strict_int(const method_call& call, word k, std::int32_t otherwise) {
    const held item = item_of(call, k);
    return item ? pock_require_numeric_singleton(item, INT32_MIN, INT32_MAX, 0) : otherwise;
}

// Unlike evt_message_int, this signals a DOMAIN ERROR for an item that isn't numeric; only a
// missing one gives `otherwise`.
double evt_message_float(const method_call& call, word k, double otherwise) {
    temp_entry item;
    if (!evt_message_item(call, k, item)) return otherwise;
    if (!item->is_numeric()) err_signal(err::domain);
    return pock_first_to_float(item);
}

// An empty character item is a text as well and gives an empty string; no value means that the
// item is missing or holds something else.
std::optional<std::u32string> evt_message_text(const method_call& call, word k) {
    const held item = item_of(call, k);
    if (item.empty() || !item->is_character()) return {};
    return pock_to_u32(item.get());
}

std::u32string evt_message_required_text(const method_call& call, word k) {
    if (std::optional<std::u32string> text = evt_message_text(call, k)) return std::move(*text);
    evt_refuse_item(k, why::character_array_expected_at_position);
}

// The error names the parameter as the user counts it: the item at first_parameter is number 1. It
// doesn't return, and evt_message_required_text relies on that.
void evt_refuse_item(word k, std::uint32_t message) {
    err_signal(err::domain, message, rt_qprintf(u"%lu", k - first_parameter_position));
}

// Only a numeric vector of exactly two items will do. A scalar, a matrix or a longer vector gives
// no value, and no error.
std::optional<std::pair<std::int32_t, std::int32_t>> evt_message_int_pair(const method_call& call, word k) {
    const held item = item_of(call, k);
    if (item.empty() || !item->is_numeric() || item->rank() != 1 || item->item_count() != 2) return {};
    return std::pair{pock_item_int(item.get(), 0, 0), pock_item_int(item.get(), 1, 0)};
}

colour_spec evt_message_colour(const method_call& call, word k) {
    temp_entry item;
    return evt_message_item(call, k, item) ? gui_parse_colour(item) : colour_spec{colour_spec::rgb};
}

// A missing item or an empty array means no object, which is 0. Anything else has to be resolved
// by pock_object_of_value.
object_number evt_message_item_object(const method_call& call, word k) {
    const held item = item_of(call, k);
    const bool names_none = item.empty() || (item->is_array() && item->item_count() == 0);
    return names_none ? 0 : pock_object_of_value(item);
}

// ⎕NQ names the other object in the first parameter; a raised event holds it in its item.
object_number evt_related_object(const method_call& call) {
    return call.made_by_nq ? evt_message_item_object(call, first_parameter)
                           : evt_held_object(evt_item(call.item)->related);
}

point evt_message_point(const method_call& call) {
    if (!call.made_by_nq) return raised_point(call);
    // Only the corner is filled in, since just that is read after the conversion.
    const unit_rect place{evt_message_float(call, first_parameter, 0), evt_message_float(call, first_parameter + 1, 0)};
    return evt_units_to_pixels(call.object, place, measured::in_object).corner();
}

// Raised numbers 10 20 30 40 give y 10, x 20, height 30 and width 40. From ⎕NQ the rectangle must
// be complete, or there is no value: units_of would take missing numbers as 0.
std::optional<rect> evt_message_rect(const method_call& call) {
    constexpr word with_rectangle = 6;
    if (!call.made_by_nq)
        return rect::at(raised_point(call), {.width = int(call.raised(3)), .height = int(call.raised(2))});
    if (evt_message_length(call) != with_rectangle) return {};
    // The rectangle of an Expose lies within the object itself; others are places in its parent.
    const measured in = call.number == gui_event::expose ? measured::in_object : measured::in_parent;
    return evt_units_to_pixels(call.object, units_of(call), in);
}

// A simple text gives one result, a nested vector gives a vector with a result for each text. An
// item that is nested itself is no text, so it ends in a DOMAIN ERROR.
held evt_apply_text_items(const slot& texts, held (*function)(std::u16string_view)) {
    if (!texts->is_nested()) return evt_apply_trimmed_text(texts.value, function);
    if (texts->rank() != 1) err_signal(err::rank);
    return pock_vector_of(texts->item_count(),
                          [&](word i) { return evt_apply_trimmed_text(texts->items()[i], function); });
}

} // namespace zalvor
