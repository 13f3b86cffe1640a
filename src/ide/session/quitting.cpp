#include "ide/session/quitting.h"

#include "codes/handlers.h"
#include "core/doors/callin.h"
#include "core/threads/focus.h"
#include "core/threads/scheduler.h"
#include "gui/events/session_events.h"
#include "ide/dialogs/dialog_table.h"
#include "ide/documents/commands/command_queue.h"
#include "ide/documents/files/kept_texts.h"
#include "ide/documents/text_at_work.h"
#include "ide/session/captions.h"
#include "ide/session/file_dialogs.h"
#include "ide/session/interrupting.h"
#include "ide/session/posted_commands.h"
#include "ide/session/session_window.h"
#include "ide/workspace_view/workspace_view.h"
#include "platform/process.h"
#include "platform/windows/pump.h"
#include "platform/windows/screen.h"
#include "platform/windows/typed_ahead.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/settings.h"
#include "runtime/version.h"
#include "session/interrupt.h"
#include "session/io.h"
#include "session/log/kept_session.h"

namespace zalvor {

namespace {

const std::u32string quit_question = U"Quit " + std::u32string(product_title) + U". Are you sure?";

struct kept_at_end {
    const char* setting;
    std::u32string caption;
    bool wanted;
};

bool texts_were_asked_about = false; // when the user wanted to log out
std::string file_of_texts;           // where they are kept since the display has gone

// What was typed last still goes into its text, since the user is asked about changed texts next. This takes half a
// second at most, for timers may send messages without end. A box that a message opens is broken off: only the question
// about the end may wait for the user.
void take_last_keys() {
    constexpr std::int64_t longest = 5'000'000; // half a second
    const std::int64_t end = os_steady_time() + longest;
    rt_user_is_asked = false;
    while (os_steady_time() < end) {
        wait_answer next = os_next_message({}, 0);
        if (next.is != wait_answer::message) break;
        err_guard([&] { os_dispatcher(next.taken); });
    }
    rt_user_is_asked = true;
}

} // namespace

void swin_ask_to_quit() {
    kept_at_end session{"SaveSessionOnExit", U"Save &Session Configuration", false},
        workspace{"SaveContinueOnExit", U"Save &Continue Workspace", false},
        log{"SaveLogOnExit", U"Save Session &Log", true};
    item::items contents{item::label(quit_question)};
    for (kept_at_end* const one : {&session, &workspace, &log}) { // with the ids 3 to 5: the buttons have 1 and 2
        one->wanted = cfg_get_int(one->setting, one->wanted);
        contents.push_back(item::of(item_kind::check_box, int(contents.size()) + 2, one->caption).bound(one->wanted));
    }
    contents.push_back(item::buttons({item::ok(U"&Yes"), item::cancel(U"&No")}));
    keys_typed_ahead unseen; // a Return among them is no Yes
    if (dlg_run(swin_session_frame(), {product_title, item::column(contents)}) != dialog_button::ok) return;
    unseen.forget();
    for (const kept_at_end* const one : {&session, &workspace, &log}) cfg_set_int(one->setting, one->wanted);
    sess_saves_log = log.wanted;
    const auto leave = [session, workspace] {
        if (expl_is_busy()) {
            swin_strong_interrupt();            // the prompt then does what is posted from here on
            thr_wake_first(thr_focus_thread()); // whatever else computes
        }
        if (session.wanted) swin_post_command({posted::save_session, swin_session_file()});
        swin_post_command({workspace.wanted ? posted::continue_later : posted::off});
    };
    ed_command_awaits_user() ? ed_queue_work(leave) : leave(); // what he has saved before isn't interrupted
}

bool swin_user_stays() {
    take_last_keys();
    const bool stays = os_can_make_windows() && !ed_may_leave_workspace(way_out::end);
    if (os_can_make_windows()) return stays;
    // The display has gone, perhaps with the question. The next session shows this at the end of its log.
    if (!file_of_texts.empty()) io_tell_of_kept_texts(file_of_texts);
    return false;
}

void swin_display_lost() {
    file_of_texts = ed_keep_changed_texts(); // at once: a question that ends with the display looks like a No
    rt_ask_for_end();
}

bool swin_may_log_out() {
    if (!evt_may_log_out()) return false;
    if (!swin_confirm_yes_no(quit_question)) return false;
    texts_were_asked_about = !expl_is_busy();
    if (!texts_were_asked_about) return true; // the prompt does, once the code has been broken off
    const exec_context outside;
    const thr_borrowed waiting(thr_self()); // a fix may run code
    return ed_may_leave_workspace(way_out::end);
}

void swin_logged_out() {
    if (texts_were_asked_about) rt_user_stays = nullptr;
    rt_ask_for_end();
}

} // namespace zalvor
