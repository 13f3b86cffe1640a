/*
 * Settles whether and how the program ends. The dialog's three ticks are kept as settings, and a
 * Yes is carried out by posting commands for the prompt to run. While APL computes, the dialog
 * comes at once and a Yes is followed by a strong interrupt; at the prompt, changed texts must be
 * closed before it is shown.
 */
#include "ide/frame/quitting.h"

#include "ide/dialogs/dialog_table.h"
#include "ide/documents/closing.h"
#include "ide/frame/captions.h"
#include "ide/frame/default_session.h"
#include "ide/frame/interrupting.h"
#include "ide/frame/posted_commands.h"
#include "ide/frame/session_class.h"
#include "ide/workspace_view/workspace_view.h"
#include "platform/windows/screen.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/settings.h"
#include "session/log/kept_session.h"

namespace zalvor {

namespace {

struct kept_at_end {
    const char* setting;
    std::u32string caption;
    bool wanted;
};

// False: one of them is still wanted.
bool changed_texts_are_closed() {
    const auto is_changed = [](const document& shown) { return shown.is_changed() && !shown.faces.empty(); };
    return ed_close_windows_where(is_changed, close_asks::when_changed);
}

// How the user wants to leave. False: he stays.
bool ask_how_to_quit() {
    kept_at_end session{"SaveSessionOnExit", U"Save &Session Configuration", false},
        workspace{"SaveContinueOnExit", U"Save &Continue Workspace", false},
        log{"SaveLogOnExit", U"Save Session &Log", true};
    item::items contents{item::label(U"Quit Zalvor Tembor-64. Are you sure?")};
    for (kept_at_end* const one : {&session, &workspace, &log}) {
        // The value given above is only the default for a setting that is not there yet;
        // afterwards the last choice comes back.
        one->wanted = cfg_get_int(one->setting, one->wanted);
        // The label is already in contents, so the boxes are numbered 3, 4 and 5. Each tick is
        // bound to its wanted field, which is read after the dialog.
        contents.push_back(item::of(item_kind::check_box, int(contents.size()) + 2, one->caption).bound(one->wanted));
    }
    contents.push_back(item::buttons({item::ok(U"&Yes"), item::cancel(U"&No")}));
    // A No leaves here, before any setting is stored or command posted.
    if (dlg_run(swin_session_frame(), {std::u32string(product_title), item::column(contents)}) != dialog_button::ok)
        return false;
    for (const kept_at_end* const one : {&session, &workspace, &log}) cfg_set_int(one->setting, one->wanted);
    sess_saves_log = log.wanted;
    // Posted before the command that leaves, since the queue runs in order.
    if (session.wanted) swin_post_command({posted::save_session, swin_session_file()});
    swin_post_command({workspace.wanted ? posted::continue_later : posted::off});
    return true;
}

} // namespace

void swin_ask_to_quit() {
    if (!expl_is_busy()) return swin_post_command({posted::quit});
    if (ask_how_to_quit()) swin_strong_interrupt(); // the prompt then does what was posted
}

void swin_quit_at_prompt() {
    if (changed_texts_are_closed()) ask_how_to_quit();
}

// Where no windows can be made, nobody is asked and the answer is false.
bool swin_user_stays() { return os_can_make_windows() && !changed_texts_are_closed(); }

} // namespace zalvor
