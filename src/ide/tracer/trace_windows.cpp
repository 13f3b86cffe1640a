#include "ide/tracer/trace_windows.h"

#include "core/functions/dfn.h"
#include "core/functions/function.h"
#include "core/functions/stepping.h"
#include "core/siwalk.h"
#include "ide/documents/document_captions.h"
#include "ide/documents/document_marks.h"
#include "ide/documents/opening.h"
#include "runtime/settings/session_options.h"

#include <algorithm>

namespace zalvor {

namespace {

// The calls that have a window: with SingleTrace the latest one, else those down to the latest that is suspended.
std::size_t count_traced() {
    const std::vector<si_level> levels = si_levels();
    const auto suspended = std::ranges::find(levels, true, &si_level::suspended);
    if (suspended == levels.end()) return 0;
    return cfg_options.single_trace ? 1 : std::size_t(suspended - levels.begin()) + 1;
}

si_level traced_level(std::size_t nth) { return si_levels(nth + 1)[nth]; } // good until the next allocation

document* window_of(const si_frame* level) {
    document* const shown = ed_window_by_id(int(si_level_tag(level)));
    return shown && shown->role == window_role::trace ? shown : nullptr;
}

// One whose call has ended can show another.
document* free_window(std::size_t traced) {
    for (const auto& one : ed_windows()) {
        bool is_free = one->role == window_role::trace;
        for (std::size_t i = 0; i < traced && is_free; ++i) is_free = window_of(traced_level(i).frame) != one.get();
        if (is_free) return one.get();
    }
    return nullptr;
}

void show_function(document& shown, std::size_t nth) {
    // Direct functions are seen in the definition that holds them.
    const temp_entry function{pock_share(si_function_of(dfn_home_frame(traced_level(nth).frame, true)))};
    if (shown.record()->traced == function.value && shown.text.lines.count() > 1) return;
    pock_install(shown.record()->traced, function.value);
    if (symtab_entry* const own = tfn_own_name(function.value)) {
        shown.name = own->text();
        pock_install(shown.record()->home, own->owner ? own->owner : ns_current_place());
    } else {
        shown.name.clear();
        pock_install(shown.record()->home, ns_current_place());
    }
    ed_load_value(shown, function);
    shown.locked = view_only::on_request;
    ed_load_markers(shown);
    ed_tell_faces(shown, [](document_face& face) { face.kind_changed(); });
}

void show_level(std::size_t nth, bool takes_focus) {
    document* shown = window_of(traced_level(nth).frame);
    if (!shown) shown = free_window(count_traced());
    const bool is_new = !shown;
    if (is_new) {
        shown = &ed_add_window(window_role::trace);
        shown->text.can_grow = false;
    }
    si_set_level_tag(traced_level(nth).frame, unsigned(shown->id));
    show_function(*shown, nth);
    if (is_new && ed_show_window) ed_show_window(*shown, takes_focus);
    ed_trace_show_frame_line(*shown, int(traced_level(nth).line));
}

void close_free_windows(std::size_t traced) {
    while (document* const gone = free_window(traced)) ed_remove_window(*gone);
}

bool has_windows() {
    return std::ranges::any_of(ed_windows(), [](const auto& one) { return one->role == window_role::trace; });
}

bool more_are_suspended() { // than when this was last asked
    static std::ptrdiff_t before = 0;
    const std::ptrdiff_t now = std::ranges::count(si_levels(), true, &si_level::suspended);
    return now > std::exchange(before, now);
}

} // namespace

void ed_trace_show_frame_line(document& shown, int line) {
    const int last = shown.text.last_line();
    line = std::min(line + shown.own_lines.first, last);
    if (shown.execution_line == line) return;
    shown.execution_line = line;
    ed_set_cursor(shown.text, {line, 0});
    ed_show_cursor(shown.text, true);
    ed_tell_faces(shown, [line](document_face& face) { face.execution_line(line); });
}

bool ed_open_trace_windows(bool takes_focus) {
    const std::size_t traced = count_traced();
    // The innermost comes last, and so in front.
    for (std::size_t nth = traced; nth-- > 0;) show_level(nth, takes_focus && nth == 0);
    close_free_windows(traced);
    return traced != 0;
}

void ed_trace_workspace_event(ws_event event) {
    if (event != ws_event::after_line || !ed_show_window) return;
    const bool has_failed = cfg_options.trace_on_error && more_are_suspended();
    const bool has_stepped = si_has_stopped(), had_windows = has_windows();
    if (has_stepped || had_windows || has_failed) ed_open_trace_windows(has_stepped && !had_windows);
}

} // namespace zalvor
