/*
 * Carries Text and SelText between a field's window and APL values. Reading takes the window's
 * whole text and, in the style Multi, cuts it into lines. Writing goes through text_put, which
 * keeps the cursor of the field in use and holds a text_from_program scope while the window's text
 * changes. That scope sets the shared flag `putting`, which text_is_being_put reports. Places
 * count from 0 in the window and from 1 in APL, so they are converted on the way in and out.
 */
#include "gui/fields/control_texts.h"

#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/input/focus_events.h"
#include "gui/making/object_get.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/selection_values.h"
#include "gui/properties/values/text_values.h"
#include "gui/properties/values/value_makers.h"
#include "memory/values/chars.h"
#include "memory/values/items.h"
#include "memory/values/squeeze.h"
#include "platform/windows/controls/lines_control.h"
#include "platform/windows/drawing/canvas.h"
#include "platform/windows/input.h"
#include "platform/windows/window.h"

#include <algorithm>
#include <utility>

namespace zalvor {

namespace {

// One flag serves all fields. It is changed only through text_from_program, which puts back what
// it found.
bool putting = false;

bool has_lines(object_number object) { return pock_object_record(object).settings.style_code == gui_style::multi; }

using text_lines = std::vector<std::u32string_view>;

// The lines are views into `text`, which must outlive them. A break at the end opens one more
// line: "ab\n" gives "ab" and "", as `at` is then 3 and still within the size. An empty text gives
// one empty line.
text_lines lines_of(std::u32string_view text) {
    text_lines lines;
    for (std::size_t at = 0; at <= text.size(); at += lines.back().size() + 1)
        lines.push_back(text.substr(at, text.find(U'\n', at) - at));
    return lines;
}

held value_of(const text_lines& lines, bool as_matrix) {
    if (as_matrix) return pock_text_matrix(std::vector<std::u32string>(lines.begin(), lines.end()));
    return pock_vector_of(lines.size(), [&](word i) { // each is narrow at once, or a long text would need too much room
        const word length = lines[i].size();
        return length == 0 ? pock_empty_text() : rt_shaped_text(lines[i], 1, &length);
    });
}

held line_and_column(text_place place) { return gui_int_pair(place.line + 1, place.column + 1); }

// Zero and negative numbers count as 1, so no place lies before the first line or column.
int counted_from_0(const pocket* numbers, word i) { return std::max(1, pock_item_int(numbers, i, 1)) - 1; }

text_place place_in(held ends, word end) { // a lone number is a column of the first line
    if (!ends->is_nested()) return {.column = counted_from_0(ends.get(), end)};
    const pocket* const pair = ends->items()[end].get();
    return {counted_from_0(pair, 0), counted_from_0(pair, 1)};
}

// Whoever is typing there goes on at his place in the new text.
void put_around_cursor(window_id window, std::u32string_view text) {
    auto* const field = os_focus() == window ? os_control<edit_control>(window) : nullptr;
    if (!field) return os_set_text(window, text);
    // The old length and the selection have to be read before os_set_text replaces the text.
    const int length_before = std::ssize(os_text(window)), length = std::ssize(text);
    // A cursor at the end stays at the end: with 5 characters before and 8 now, 5 becomes 8, but 3
    // stays 3. With only 2 now, 3 becomes 2.
    const auto now_at = [&](int place) { return place == length_before ? length : std::min(place, length); };
    const text_range before = field->selection();
    os_set_text(window, text);
    field->select({now_at(before.from), now_at(before.to)});
}

} // namespace

std::u32string ctl_get_text(object_number object) { return os_text(gui_object_hwnd(object)); }

void text_put(object_number object, std::u32string_view text) {
    if (gui_is(object, gui_class::label)) {
        temp_entry caption{pock_from_u32str(text)};
        pock_squeeze_slot(caption);
        gui_store(object, prop::caption, caption);
        os_invalidate(gui_object_hwnd(object));
    }
    // Has to stand before the window's text is set, so that text_is_being_put answers true to
    // whatever runs during the change.
    const text_from_program scope;
    put_around_cursor(gui_object_hwnd(object), text);
}

void text_set_text_value(object_number object, std::u32string_view text) {
    swin_forget_change(object);
    text_put(object, text);
}

text_from_program::text_from_program() : before(std::exchange(putting, true)) {}
// An inner scope found true and leaves true, so only the end of the outermost one clears the flag.
text_from_program::~text_from_program() { putting = before; }

bool text_is_being_put() { return putting; }

held text_get_text_value(object_number object) {
    const gui_settings& of = pock_object_record(object).settings;
    const std::u32string text = ctl_get_text(object);
    temp_entry value;
    if (has_lines(object))
        value.set(value_of(lines_of(text), of.text_is_matrix));
    else
        value.set(text.size() == 1 && of.class_code == gui_class::edit ? pock_char(text[0]) : pock_from_u32str(text));
    pock_squeeze_slot(value);
    return value.give();
}

held text_get_seltext(const edit_control& field) {
    const auto* const lines = dynamic_cast<const lines_control*>(&field);
    // With the first three characters selected, `from` is 0 and `to` is 3, and APL gets 1 4.
    if (!lines) return gui_int_pair(field.selection().from + 1, field.selection().to + 1);
    const range_in_lines range = lines->selection_in_lines();
    return pock_strand([&] { return line_and_column(range.from); }, [&] { return line_and_column(range.to); });
}

void text_set_seltext(object_number object, edit_control& field) {
    const held ends = gui_stored(object, prop::sel_text);
    if (ends.empty()) return field.select({});
    const range_in_lines range{place_in(ends, 0), place_in(ends, 1)};
    if (auto* const lines = dynamic_cast<lines_control*>(&field)) return lines->select_in_lines(range);
    // The record can name places behind the text: with 5 characters, 2 99 selects from 1 to 5.
    const int length = ctl_get_text(object).size();
    field.select({std::min(range.from.column, length), std::min(range.to.column, length)});
}

bar_policy text_bar_for(std::int32_t scrolling) {
    return scrolling == scrolling::with_bar ? bar_policy::always : bar_policy::never;
}

reply text_type_break(object_number object, message& m, const msg::key_down& press) {
    const gui_settings& of = pock_object_record(object).settings;
    const bool is_typed =
        has_lines(object) && !press.shift.alt && (press.shift.control || (press.code == key::enter && of.wants_return));
    // Ctrl is dropped on the way to the control, so Ctrl+Enter arrives as Enter without it. Shift
    // is kept for Enter alone.
    const shift_state within_paragraph{.shift = press.code == key::enter && press.shift.shift};
    return is_typed ? m.pass(msg::key_down{press.code, {char32_t(press.code)}, within_paragraph}) : true;
}

void text_check_field(const property_change& change) {
    const held value = change.given.value(change.code);
    if (value && change.code == prop::sel_text) text_check_pair(value, change.before.style_code);
    if (change.code == prop::text && !has_lines(change.object)) text_check_text_arg(value, text_shape::one_row);
}

void text_keep(object_number object, prop::code code) {
    temp_entry value{gui_get_property(object, code)};
    gui_store(object, code, value);
}

} // namespace zalvor
