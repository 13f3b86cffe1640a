/*
 * Decides where the forms show and draws them. A change to ⎕SM only raises the version and marks
 * the screen as stale; scr_show_changes draws later, while a read calls scr_build_screen itself.
 * That lays the forms of the callers over each other, the outermost first, then the form of the
 * read or of ⎕SM, and hands the picture to the display that scr_display chooses: the SM object,
 * the terminal or the window.
 */
#include "gui/screens/form_screen.h"

#include "codes/err.h"
#include "codes/event.h"
#include "gui/screens/form/form_rules.h"
#include "memory/values/pockutil.h"
#include "runtime/settings/settings.h"
#include "session/log/session_log.h"
#include "session/terminal/console.h"
#include "spaces/stack.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

unsigned version = 0;
bool stale = false;
// The display that has to be hidden when another takes over or no form is left.
form_display* shown_on = nullptr;
bool closed = false; // with its object: until somebody changes or reads the form it comes up nowhere else

int setting(const char* name, int least, int most, int usual) {
    const std::int32_t wanted = cfg_get_int(name, usual);
    // A value out of range isn't moved to the nearest limit but dropped: sm_cols of 20 gives 79.
    return wanted >= least && wanted <= most ? wanted : usual;
}

bool is_sm(held name) {
    const auto entry = name.as<symtab_entry>();
    return entry && entry->classified() == name_class::system && entry->system_slot() == sysvar::sm;
}

// The forms of the callers that have one of their own, the innermost first.
std::vector<held> outer_forms() {
    std::vector<held> forms;
    for (si_frame* frame = si_top(); frame && !si_begins_stack(frame); frame = frame->below()) {
        if (frame->frame_class() != frame_kind::locals) continue;
        for (const local_entry& local : *static_cast<local_frame*>(frame))
            if (is_sm(local.name)) forms.push_back(local.value);
    }
    return forms;
}

void draw_form(screen_picture& on, held value) {
    if (!value.is_pocket() || !value->is_nested() || value->item_count() == 0) return;
    constexpr extent anywhere{INT_MAX, INT_MAX}; // the screen may have become smaller
    temp_entry matrix{pock_share(value)};
    scr_draw_region(on, scr_sm_validate(matrix, anywhere), {});
}

bool is_in_terminal() { return !sess_log() && io_console_is_there(); }

bool anything_shows() {
    const auto has_rows = [](held value) { return value.is_pocket() && value->rank() == 2 && value->shape()[0] != 0; };
    return has_rows(*sysfn_sysvar_slot(sysvar::sm)) || std::ranges::any_of(outer_forms(), has_rows);
}

} // namespace

extent scr_usual_size() {
    static const extent size{setting("sm_cols", 32, 1023, 79), setting("sm_rows", 2, 1023, 25)};
    return size;
}

extent scr_screen_size() {
    const form_display* const object = scr_object_display ? scr_object_display() : nullptr;
    if (object) return object->size();
    if (!is_in_terminal()) return scr_window_size();
    // With 79 by 25 as usual and a terminal of 120 by 20, the screen has 79 by 20.
    const extent usual = scr_usual_size(), terminal = scr_terminal_display().size();
    return terminal == extent{}
               ? usual
               : extent{std::min(usual.width, terminal.width), std::min(usual.height, terminal.height)};
}

form_display* scr_display() {
    if (form_display* const object = scr_object_display ? scr_object_display() : nullptr) return object;
    return is_in_terminal() ? &scr_terminal_display() : scr_window_display();
}

unsigned scr_form_version() { return version; }

void scr_build_screen(screen_read* read) {
    stale = false;
    // A read under way opens it again; one that has ended must not, and finish draws with such a
    // read too.
    if (read && !read->has_ended()) closed = false;
    if (closed) return;
    if (!anything_shows() && !shown_on) return; // nor is anybody asked for a display, which would take a while
    form_display* const display = scr_display();
    if (!display) return;
    if (form_display* const before = std::exchange(shown_on, display); before && before != display) before->hide();
    // The last form has gone: the display is hidden once and then forgotten, so that later calls
    // return early.
    if (!anything_shows()) {
        shown_on = nullptr;
        return display->hide();
    }
    screen_picture picture(scr_screen_size());
    temp_entry outer{pock_empty_numeric()};
    // Drawing may move the forms, so each is looked up when its turn comes.
    const std::size_t levels = outer_forms().size();
    // The innermost caller is at index 0, so counting down lets it cover the outer ones.
    for (std::size_t level = levels; level-- > 0;) draw_form(picture, outer_forms()[level]);
    if (read)
        scr_draw_region(picture, read->form(), read->lit());
    else
        draw_form(picture, *sysfn_sysvar_slot(sysvar::sm));
    display->show(picture, read ? read->caret() : screen_caret{});
}

held scr_sm_assign() {
    if (reg.right.empty()) {
        constexpr word columns = 13;
        pocket* const none = pock_new_matrix(element_type::nested, 0, columns);
        *none->items() = pock_bool_zero();
        return none;
    }
    temp_entry matrix{pock_share(reg.right.value)};
    // Called for its errors and for the conversion in the slot; the screen_form itself is dropped.
    // After an error nothing is returned that could replace the old value.
    scr_sm_validate(matrix, scr_screen_size());
    return matrix.give();
}

void scr_sm_changed() {
    ++version;
    stale = true;
    closed = false;
}

void scr_display_closed() {
    ++version;
    closed = true;
    // The display may no longer exist, so scr_build_screen must not find it here and hide it.
    shown_on = nullptr;
}

// Whatever has changed shows when the session has a moment, at the latest before it waits.
void scr_show_changes() {
    if (stale) scr_build_screen();
}

} // namespace zalvor
