// Waiting for the user to answer one of the stock dialogs.
#pragma once

#include "gui/events/event_frame.h"
#include "gui/objects/object_tree.h"
#include "parts/dialogs/message_boxes.h"
#include "parts/event_pump.h"
#include "platform/windows/desktop/dialog.h"
#include "platform/windows/screen.h"
#include "platform/windows/typed_ahead.h"

#include <optional>

namespace zalvor {

// What a class does when a ⎕DQ names a box or a menu: once that has been run, it is waited for no longer. Keys that
// were typed for something else wait until then: so do those behind a choice in a list, whose callback asks a question.
template <class Run> void gui_run_awaited(object_number object, Run run) {
    const temp_entry awaited{evt_hold_object(object)};
    if (gui_is(object, gui_class::msg_box) && evt_follows_choice()) os_act = place_id::none;
    std::optional<keys_typed_ahead> for_others;
    if (os_act == place_id::none) for_others.emplace();
    run();
    evt_stop_awaiting(awaited.value);
}

// show(owner) gives the dialog. Nothing: it was cancelled, the object has gone, or nobody is there to answer.
template <class Show> auto gui_ask_user(object_number object, Show show) {
    decltype(show(window_id::none)->choice) choice;
    if (!gui_user_is_there()) return choice;
    const auto box = show(gui_object_hwnd(gui_window_object_of(object)));
    evt_type_on_in_box();
    evt_pump_until([&] { return box->ended || !gui_is_live(object); });
    os_act = os_here(); // what the program does next answers what he has done in the box
    if (gui_is_live(object)) choice = box->choice;
    return choice;
}

} // namespace zalvor
