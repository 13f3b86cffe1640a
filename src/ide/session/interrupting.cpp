#include "ide/session/interrupting.h"

#include "core/exec.h"
#include "gui/menus/menu_display.h"
#include "gui/menus/menu_entries.h"
#include "gui/objects/object_tree.h"
#include "gui/properties/session_actions.h"
#include "gui/toolbars/shown_tools.h"
#include "ide/panes/text_pane.h"
#include "ide/session/pausing.h"
#include "ide/session/tray_menu.h"
#include "ide/workspace_view/workspace_view.h"
#include "memory/heap/memory1.h"
#include "platform/clr/clr.h"
#include "platform/sleeping.h"
#include "platform/windows/desktop/display_end.h"
#include "platform/windows/desktop/interrupt_key.h"
#include "platform/windows/desktop/stopping_parts.h"
#include "platform/windows/pump.h"
#include "runtime/attention.h"
#include "runtime/clocks.h"
#include "runtime/settings/settings.h"
#include "session/interrupt.h"
#include "session/io.h"
#include "session/keys/key_queue.h"
#include "session/log/line_reader.h"

#include <chrono>
#include <cstdlib>
#include <thread>

namespace zalvor {

namespace {

std::atomic<bool> ctrl_c_was_heard = false;

// On threads of their own: the interpreter may sleep in the system, where it opens a pipe.
void hear_interrupt_key() {
    rt_interrupt();
    os_wake_from_system();
}
void hear_ctrl_c() {
    // Where text is selected, Ctrl+C copies it. But a search selects what it has found, and Ctrl+C ends the search.
    const bool at_search = ws_interrupts_armed && !exec.running;
    if (pane_holds_selection && !at_search) return;
    ctrl_c_was_heard = true;
    hear_interrupt_key();
}

// After a line that served no window, what was typed meanwhile still waits as messages. This takes them up to Ctrl+C,
// which clears `ctrl_c_was_heard`. That key is among them by now, unless it was for another window.
void take_ctrl_c() {
    constexpr double longest_ms = 1000;
    const double start = rt_elapsed_ms();
    while (ctrl_c_was_heard && rt_elapsed_ms() - start < longest_ms) {
        wait_answer next = os_next_message({}, 0);
        if (next.is != wait_answer::message) return;
        os_dispatcher(next.taken);
    }
}

// What waits in the system or in foreign code hears a signal. Whatever takes no notice of the first one is ended by the
// next; a session that is saving its workspace by then has its time.
void end_with_the_display() {
    constexpr std::chrono::seconds patience(6);
    if (clr_is_hosted()) return; // the program is another's
    for (;; std::this_thread::sleep_for(patience))
        if (!io.exit_requested || exec.running) os_ask_to_end();
}

// A whole menu, where only what stops can be chosen.
menu menu_meanwhile(object_number shown, object_number stops) {
    menu model = menu_model_of(shown);
    menu_fill(*model);
    if (menu_completed) menu_completed(*model);
    for (menu_item& item : model->items) {
        item.enabled = item.id == stops;
        item.submenu = {};
    }
    return model;
}

// No tool and no menu can be asked what it is bound to while something runs.
void note_what_interrupts() {
    stopping_parts found{.stop = rt_interrupt};
    for (const object_number object : gui_tree_of(gui_current_form())) {
        const bool is_tool = gui_is(object, gui_class::tool_button);
        if (!is_tool && !gui_is(object, gui_class::menu_item)) continue;
        const session_action* const bound = gui_object_action(object);
        if (!bound || bound->name != u"[Interrupt]") continue;
        const object_number around = gui_parent_handle(object);
        if (!is_tool)
            found.menus.push_back(menu_meanwhile(around, object));
        else if (const std::optional<tool> shown = ctl_find_tool(around, object))
            found.parts.push_back({gui_object_hwnd(around), shown->place});
    }
    os_stop_meanwhile(std::move(found));
}

} // namespace

void swin_interrupt_by_ctrl_c() {
    if (!ctrl_c_was_heard.exchange(false)) return swin_strong_interrupt();
    evt_clear_keys(); // they were typed before it
}

void swin_line_begins() {
    pane_holds_selection = ctrl_c_was_heard = false;
    note_what_interrupts();
}

void swin_strong_interrupt() {
    swin_end_pause();
    rt_interrupt();
}

void swin_weak_interrupt() {
    if (!expl_is_busy()) return;
    swin_end_pause();
    rt_attention.line_stop = true;
}

void rt_start_interrupt_thread() {
    const std::string wanted = cfg_get_text("InterruptThread");
    const bool is_asked_for = std::atoi(wanted.c_str()) != 0;
    if (is_asked_for) swin_show_tray_icon();
    if (!is_asked_for && !wanted.empty()) return;
    os_watch_interrupt_key(hear_interrupt_key);
    sess_take_ctrl_c = take_ctrl_c;
    os_watch_ctrl_c(hear_ctrl_c, end_with_the_display);
}

} // namespace zalvor
