/*
 * Turns a question into a plan for a message box, shows it and waits for the answer. Buttons are
 * handled by position between plan and box, and dlg_buttons_of turns the position back into a
 * result, so both must use the same set. Each question is logged, and where pop-ups are suppressed
 * it is answered without a window.
 */
#include "parts/dialogs/message_boxes.h"

#include "parts/event_pump.h"
#include "platform/windows/input.h"
#include "platform/windows/screen.h"
#include "runtime/eventlog.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

event_level level_of(box_icon icon) {
    if (icon == box_icon::none || icon == box_icon::information) return event_level::information;
    return icon == box_icon::error ? event_level::error : event_level::warning;
}

} // namespace

std::span<const box_result> dlg_buttons_of(box_buttons set) {
    using enum box_result;
    // In the order of box_buttons, whose value is the index. They are static because the caller
    // gets a span into them.
    static const std::vector<box_result> sets[] = {
        {abort, retry, ignore}, {cancel, try_again, go_on}, {ok}, {ok}, {ok, cancel}, {retry, cancel}, {yes, no},
        {yes, no, cancel}};
    return sets[int(set)];
}

message_box_plan dlg_plan_of(const box_question& question) {
    // In the order of box_result; a new result needs its caption at the same place.
    constexpr const char32_t* captions[] = {U"&Abort", U"Cancel", U"&Continue",  U"&Ignore", U"&No",
                                            U"OK",     U"&Retry", U"&Try Again", U"&Yes"};
    message_box_plan plan{.title = question.caption, .text = question.text, .icon = question.icon, .buttons = {}};
    for (const box_result button : dlg_buttons_of(question.buttons)) {
        const int position = int(plan.buttons.size());
        if (button == box_result::cancel) plan.escape_button = position;
        // A position beyond the last button never matches, and the plan keeps its own default.
        if (position == question.default_button) plan.default_button = position;
        plan.buttons.push_back(captions[int(button)]);
    }
    // This set has no Cancel for the loop to find.
    if (question.buttons == box_buttons::yes_no) plan.escape_button = 1; // No
    return plan;
}

message_box_plan dlg_own_plan(message_box_plan plan) {
    if (dlg_title_template) plan.title = dlg_title_template(plan.title);
    return plan;
}

bool gui_user_is_there() { return os_display() == display::desktop; }

bool win_popups_suppressed() {
    return cfg_get_int("ZALVOR_NOPOPUPS", 0) != 0 || cfg_get_int("RunAsService", 0) != 0 || !gui_user_is_there();
}

box_result dlg_message_box(window_id owner, const box_question& question) {
    evt_log(level_of(question.icon), utf8_from_utf16(utf16_from_utf32(question.text)));
    const message_box_plan plan = dlg_own_plan(dlg_plan_of(question));
    // Stays the answer if no box is shown or one ends without a choice.
    int button = plan.default_button;
    if (!win_popups_suppressed()) {
        const dialog<box_choice> box = os_message_box(owner, plan);
        evt_pump_until([&] { return box->ended; });
        if (box->choice) button = box->choice->button;
    }
    return dlg_buttons_of(question.buttons)[button];
}

void dlg_error_box(std::u32string title, std::u32string text) {
    dlg_message_box(os_focus(), {.caption = std::move(title), .text = std::move(text), .icon = box_icon::error});
}

} // namespace zalvor
