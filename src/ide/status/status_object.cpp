/*
 * Gives programs the Status window as an object: its text can be read, added to and cleared by
 * methods, but not set as a property. The routines in the table at the end do this through the
 * window's own functions, and keep no state here.
 */
#include "ide/status/status_object.h"

#include "core/errors/status_output.h"
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/session_codes.h"
#include "gui/events/methods.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/value_makers.h"
#include "ide/status/status_window.h"
#include "memory/values/pockutil.h"
#include "platform/windows/window.h"
#include "runtime/text/utf.h"
#include "session/text/line_values.h"

#include <algorithm>

namespace zalvor {

namespace {

held get_of_status(const property_request& asked) {
    if (asked.code != prop::text) return {};
    // A text that ends with a line end splits into one empty line too many, which is dropped:
    // "a\nb\n" gives two lines.
    std::vector<std::u32string> lines = ed_split_text(ide_status_text(), U'\n');
    if (lines.back().empty()) lines.pop_back();
    return lines.empty() ? gui_empty_of(pock_empty_text) : pock_from_texts(lines);
}

void refuse_text(gui_desc& given) { // its lines have colours, which a text doesn't say
    if (given.given(prop::text)) err_signal(err::nonce);
}

void check_status(const property_change& change) {
    if (change.code == prop::text) err_signal(err::nonce);
}

// A closed window gives -1, an open and empty one 1. What follows the last line end counts as a
// line, so "a\nb\n" gives 3, though reading the text gives 2 lines.
std::int32_t line_count() {
    constexpr std::int32_t closed = -1;
    if (!os_is_window(ide_status_window())) return closed;
    return 1 + std::int32_t(std::ranges::count(ide_status_text(), U'\n'));
}

void add_text(method_call& call, std::u16string_view end) {
    constexpr word text_item = 3, category_item = 4;
    temp_entry text;
    if (evt_message_item(call, text_item, text)) {
        // A single character or a simple row of them will do; anything else is refused before a
        // word is written.
        if (!text->is_character() || text->rank() > 1) err_signal(err::domain);
        const auto category = std::uint32_t(evt_message_int(call, category_item, status_category::error));
        // Text of a category that is switched off is dropped without an error, and the caller
        // still gets the line count.
        if (ide_status_category_enabled(category)) ide_status_append(pock_to_u16(text.get()).append(end), category);
    }
    call.outcome = line_count();
}

bool status_method(method_call& call) {
    constexpr word confirm_item = 3, all_item = 4;
    switch (call.number) {
    case gui_event::add_text: add_text(call, u""); return true;
    case gui_event::add_line: add_text(call, u"\n"); return true;
    case gui_event::clear:
        // Called without arguments, this empties the whole window and asks nothing.
        ide_status_clear(evt_message_int(call, confirm_item, false), evt_message_int(call, all_item, true));
        return true;
    default: return false;
    }
}

} // namespace

const class_routines session_status_routines{
    .prepare = refuse_text, .check = check_status, .get = get_of_status, .method = status_method};

} // namespace zalvor
