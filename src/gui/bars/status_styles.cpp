/*
 * Fills status fields with pieces of interpreter state and colours what is out of the ordinary. An
 * update asks status_of for the text and the mark that belong to the field's style code, and
 * writes just the parts that are given and differ from what is there. A field that yields a status
 * joins the set of followed fields, and one that yields none leaves it. The refreshes, after a
 * line, when idle or on a thread notice, go through a copy of that set and update its fields
 * again.
 */
#include "gui/bars/status_styles.h"

#include "codes/err.h"
#include "codes/ide_notices.h"
#include "core/errors/trap_search.h"
#include "core/functions/siwalk.h"
#include "core/threads/scheduler.h"
#include "gui/classes/codes/field_codes.h"
#include "gui/events/event_queue.h"
#include "gui/properties/values/text_values.h"
#include "gui/windows/placement.h"
#include "memory/compact.h"
#include "memory/values/pockutil.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "runtime/text/utf.h"
#include "spaces/sysvars/quadvar.h"

#include <set>

namespace zalvor {

namespace {

// Filled and emptied by evt_update_status_field alone. A number stays here until an update finds
// that it is no status field or that its style yields no status.
std::set<object_number> followed;

// Both parts are given, so a return to the usual value also takes the colour away: two threads
// against a usual 1 stand out, one thread does not.
field_status count(std::int64_t now, std::int64_t usual) { return {utf32_digits(now), now != usual}; }
// The empty text is a value of its own and wipes the letter when the key is unlocked; a missing
// text would leave the letter standing.
field_status lock(key which, const char32_t* letter) { return {os_key_is_locked(which) ? letter : U""}; }

std::int64_t threads_alive() { // the latest one to end is there until another runs
    return std::ranges::count_if(thr_all(), [](const apl_thread* t) { return t->state() != thread_state::exiting; });
}

// An empty result means that the style shows no state, and its field is then no longer followed.
// Styles not handled here go to gui_session_status, if that has been set.
std::optional<field_status> status_of(gui_style style) {
    switch (style) {
    case gui_style::caps_lock: return lock(key::caps_lock, U"C");
    case gui_style::num_lock: return lock(key::num_lock, U"N");
    case gui_style::scroll_lock: return lock(key::scroll_lock, U"S");
    case gui_style::dq_len: return field_status{utf32_digits(evt_session_queue_length())};
    // Gives a colour and no text, so the words in the field stay.
    case gui_style::trap: return field_status{.stands_out = evt_trap_in_force()};
    case gui_style::si: return count(std::ssize(si_levels()), 0);
    case gui_style::io: return count(quad_io(), sysfn_default_integer(sysvar::io));
    case gui_style::ml: return count(quad_ml(), sysfn_default_integer(sysvar::ml));
    case gui_style::thread_count: return count(threads_alive(), 1);
    case gui_style::tid: return field_status{utf32_digits(thr_current_number())};
    case gui_style::mm_stats:
        return field_status{utf32_digits(ws_freed_passes) + U'/' + utf32_digits(ws_compactions), false};
    default: return gui_session_status ? gui_session_status(style) : std::nullopt;
    }
}

// The comparison comes first because refreshes are frequent: an unchanged text is neither stored
// nor drawn again.
void gui_set_status_text(object_number field, const std::u32string& text) {
    if (gui_stored_text(field, prop::text) == text) return;
    temp_entry value{pock_from_u32str(text)};
    gui_store(field, prop::text, value);
    gui_invalidate_object_rect(field);
}

void gui_status_set_colour(object_number field, bool stands_out) {
    constexpr colour_spec red{colour_spec::rgb, UINT8_MAX, 0, 0}, red_on_dark{colour_spec::rgb, UINT8_MAX, 128, 120};
    colour_spec ink;
    // When nothing stands out, ink stays as default-made and replaces the red in fcol.
    if (stands_out) ink = os_desktop_is_dark() ? red_on_dark : red;
    if (std::exchange(pock_object_record(field).settings.fcol, ink) != ink) gui_invalidate_object_rect(field);
}

// Threads come and go also while nothing is typed.
void refresh_thread_counts(unsigned) {
    const auto counts_threads = [](object_number field) {
        return gui_is(field, gui_class::status_field) &&
               pock_object_record(field).settings.style_code == gui_style::thread_count;
    };
    err_guard([&] {
        // The loop needs a copy, since the update may erase the very number it is given from
        // followed, which would invalidate the iterator.
        for (const object_number field : std::set(followed))
            if (counts_threads(field)) evt_update_status_field(field);
    });
}

} // namespace

void evt_update_status_field(object_number field) {
    const std::optional<field_status> now = gui_is(field, gui_class::status_field)
                                                ? status_of(pock_object_record(field).settings.style_code)
                                                : std::nullopt;
    // The text and colour last shown stay in a field that is dropped.
    if (!now) return void(followed.erase(field));
    // A local static, so listening starts with the first field that has a status, and just once.
    static const notice_listener threads(notice::threads, refresh_thread_counts);
    followed.insert(field);
    if (now->text) gui_set_status_text(field, *now->text);
    if (now->stands_out) gui_status_set_colour(field, *now->stands_out);
}

void evt_refresh_status_fields() {
    if (!followed.empty()) err_guard([] { std::ranges::for_each(std::set(followed), evt_update_status_field); });
}

void evt_status_ws_event(ws_event event) {
    if (event == ws_event::after_line || event == ws_event::idle) evt_refresh_status_fields();
}

} // namespace zalvor
