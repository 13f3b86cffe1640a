/*
 * Settles what becomes of unsaved changes when documents close. An answer is a key code that
 * ed_close_window carries out: it fixes the object first unless the answer is to quit, and then
 * removes the window. Closing many windows gets an answer for each in its turn and ends at the
 * first that stays. Workspace events use the same path at teardown, and after a line they refresh
 * the marks and values.
 */
#include "ide/documents/closing.h"

#include "codes/handlers.h"
#include "ide/documents/fixing.h"
#include "ide/documents/look/document_captions.h"
#include "ide/documents/look/document_marks.h"
#include "ide/documents/newer_values.h"
#include "ide/documents/text_at_work.h"
#include "runtime/settings/cmdline.h"
#include "runtime/settings/session_options.h"
#include "runtime/version.h"

#include <algorithm>

namespace zalvor {

key_code ed_ask_close(const document& shown, key_code unasked, std::u32string_view note) {
    if (!shown.is_changed()) return keycmd::quit;
    if (rt_switches.opens == first_window::editor) return keycmd::exit; // which asks whether the file is written
    // In the order of the buttons, whose number picks the code: Cancel is button 2, as is Escape,
    // and gives 0, so the document stays.
    constexpr key_code answers[] = {keycmd::exit, keycmd::quit, 0};
    const message_box_plan plan{.title = product_title,
                                .text = U"The object \"" + ed_caption(shown) +
                                        U"\" has changed.\nDo you want to save the changes?" + std::u32string(note),
                                .icon = box_icon::question,
                                .buttons = {U"&Yes", U"&No", U"Cancel"},
                                .escape_button = 2};
    return answers[ed_ask(&shown, plan, unasked == keycmd::quit).button];
}

key_code ed_confirm_closing(const document& shown, key_code command) {
    std::int32_t asks = cfg_options.confirm_close;
    if (command == keycmd::exit) asks = cfg_options.confirm_fix;
    if (command == keycmd::quit) asks = cfg_options.confirm_abort;
    // The command goes along as the answer for when nobody can be asked, so a quit still drops the
    // changes then.
    return asks && shown.is_changed() ? ed_ask_close(shown, command) : command;
}

bool ed_close_window(document& shown, key_code how) {
    const int id = shown.id; // a callback may close it, too
    if (how == 0 || (how != keycmd::quit && !ed_fix_object(shown, how))) return false;
    // The fix may have destroyed the document, so `shown` must not be read before its id is found
    // again. A window that is gone counts as closed.
    if (!ed_window_by_id(id)) return true;
    // A fix leaves changes behind when the user, asked about the linked file, has discarded them.
    const bool is_discarded = how == keycmd::quit || shown.text.state != shown.unchanged;
    if (!is_discarded && ed_has_typed_on(shown)) return false; // since he gave the command: the text stays open
    ed_remove_window(shown);
    return true;
}

namespace {

key_code answer_for(const document& shown, close_asks asks) {
    switch (asks) {
    case close_asks::never: return keycmd::quit;
    case close_asks::never_but_saves: return keycmd::abort_changes; // as a command it asks; here it fixes unasked
    case close_asks::when_changed: break;
    }
    return ed_ask_close(shown);
}

} // namespace

bool ed_close_windows_where(const std::function<bool(const document&)>& test, close_asks asks) {
    std::vector<int> ids; // a fix may close others
    for (const auto& one : ed_windows())
        if (test(*one)) ids.push_back(one->id);
    // Each id is looked up when its turn comes: a window that has gone meanwhile is skipped, and
    // its question with it.
    for (const int id : ids) {
        document* const shown = ed_window_by_id(id);
        if (shown && !ed_close_window(*shown, answer_for(*shown, asks))) return false;
    }
    return true;
}

bool ed_close_all_windows(close_asks asks) {
    return ed_close_windows_where([](const document&) { return true; }, asks);
}

void ed_workspace_event(ws_event event) {
    if (event == ws_event::teardown) ed_close_all_windows(close_asks::never);
    if (event != ws_event::after_line) return;
    ed_mark_shadowed();
    ed_follow_values();
}

} // namespace zalvor
