/*
 * Decides whether a command runs at once or waits in a queue until APL code is at rest, and runs
 * those that wait one by one. A command that concerns a text as it stood takes a snapshot of it
 * when it is queued; when its turn comes, the snapshot shows whether the user has typed on, and
 * then a milder command may take its place. Work without a key code goes through the same queue.
 * Windows are held by id and looked up at each use, since any command may close them.
 */
#include "ide/documents/commands/command_queue.h"

#include "codes/handlers.h"
#include "core/errors/error_words.h"
#include "core/functions/stepping.h"
#include "core/threads/focus.h"
#include "ide/documents/closing.h"
#include "ide/documents/edit_keys.h"
#include "ide/documents/files/kept_texts.h"
#include "ide/documents/opening.h"
#include "ide/documents/text_at_work.h"
#include "platform/windows/screen.h"
#include "runtime/text/utf.h"

#include <algorithm>
#include <deque>

namespace zalvor {

namespace {

constexpr int no_window = 0;

struct waiting_command {
    int window;
    key_code code;
    std::function<void()> work = {}; // in place of a command
    work_needs needs = work_needs::any_rest;
    text_then text = {};
    // Read when the command is made, not when it runs, and handed on to command_at_work later.
    unsigned keys_pressed = ed_keys_pressed();
};
std::deque<waiting_command> queue;

// Commands for a text as it stood, and what they come to if the user has typed on: no text is closed under his hands.
struct text_command {
    key_code code;
    bool closes;
    key_code when_typed_on;
};
// When the user has typed on, an exit still fixes but leaves the window open, and a quit comes to
// nothing, as no_key ends it.
constexpr text_command text_commands[] = {
    {keycmd::fix, false, keycmd::fix},
    {keycmd::fix_and_stay, false, keycmd::fix_and_stay},
    {keycmd::resume, false, keycmd::resume},
    {keycmd::save_file, false, keycmd::save_file},
    {keycmd::save_file_as, false, keycmd::save_file_as},
    {keycmd::undo_all_changes, false, keycmd::no_key},
    {keycmd::exit, true, keycmd::fix},
    {keycmd::fix_and_exit, true, keycmd::fix_and_stay},
    {keycmd::quit, true, keycmd::no_key},
    {keycmd::abort_changes, true, keycmd::no_key},
    {edcmd::close, true, keycmd::no_key},
};
const text_command* find_text_command(const waiting_command& given) {
    const auto row = std::ranges::find(text_commands, given.code, &text_command::code);
    // Work comes before the code: what carries a function is no text command, whatever its code.
    return given.work || row == std::end(text_commands) ? nullptr : row;
}
bool closes_text(const waiting_command& given) {
    const text_command* const row = find_text_command(given);
    return row && row->closes;
}

bool needs_prompt(const waiting_command& given) {
    const document* const shown = ed_window_by_id(given.window);
    return given.needs == work_needs::prompt || (shown && shown->role == window_role::trace);
}

// Typing waits only while APL code looks at the text, and then whatever is done there next comes behind it.
bool must_wait(const document& shown, key_code code) {
    const auto is_typed_there = [&](const waiting_command& given) {
        return given.window == shown.id && (given.work || !ed_may_run_code(given.code));
    };
    // The order counts: what leads elsewhere goes at once, even if it may run code. The last test
    // holds back changes to a text that is locked or being fixed, while commands that only look go
    // through.
    if (ed_leads_elsewhere(code)) return false;
    if (ed_may_run_code(code)) return true;
    if (shown.role == window_role::edit && std::ranges::any_of(queue, is_typed_there)) return true;
    return !sess_only_looks(code) && (shown.locked != 0 || shown.is_being_fixed);
}

auto next_that_can_run(bool at_prompt) {
    const auto can_run = [=](const waiting_command& given) { return at_prompt || !needs_prompt(given); };
    // Nothing can run while another command is at work, so commands don't nest. Otherwise it is
    // the first that may run now, so one that needs the prompt can be overtaken by later ones.
    return ed_command_works() ? queue.end() : std::ranges::find_if(queue, can_run);
}

void wait_for_rest(waiting_command given) {
    // Looked up before the command is moved into the queue. A thread that waits for this document
    // is the one to be woken.
    const document* const shown = ed_window_by_id(given.window);
    queue.push_back(std::move(given));
    thr_wake_for_user(shown && shown->awaited_by ? thr_find(*shown->awaited_by) : nullptr);
}

void carry_out(document& shown, key_code code) {
    bool is_done = false;
    // Once a face has taken the command the others aren't asked, and ed_key_command gets it only
    // if none did.
    ed_tell_faces(shown, [&](document_face& face) { is_done = is_done || face.command(code); });
    if (!is_done && !ed_key_command(shown, code)) os_beep();
}

// What was to close a text behind a command that has failed was meant for its success; and who cancels doesn't want to
// be asked about the other texts either.
void keep_open(const waiting_command& failed) {
    std::erase_if(queue, [&](const waiting_command& later) {
        const bool is_same_wish = failed.code == edcmd::close && later.code == edcmd::close;
        if (!is_same_wish && !(later.window == failed.window && closes_text(later))) return false;
        // Takes back what leave announced when the command was queued, for the text stays open
        // after all.
        if (const document* const shown = ed_window_by_id(later.window)) ed_expect_closing(*shown, false);
        return true;
    });
}

void bring_back(int window) {
    if (const document* const shown = ed_window_by_id(window))
        ed_tell_faces(*shown, [](document_face& face) { face.brought_forward(); });
}

void run_text_command(document& shown, waiting_command& given, const text_command& command) {
    if (command.closes) ed_expect_closing(shown, false);
    // Compared before the snapshot is moved into command_at_work below.
    const bool has_typed_on = ed_has_typed_on(shown, given.text);
    const key_code code = has_typed_on ? command.when_typed_on : command.code;
    if (code == keycmd::no_key) return;
    bool has_failed = false;
    {
        // Lives only in this block, so the command is no longer at work when the queue is tidied
        // and the window brought back.
        const command_at_work with(given.keys_pressed, shown, std::move(given.text));
        // A command put in place of the given one runs only if there is something to fix: an exit
        // that became a fix does nothing on an unchanged text.
        if (code == command.code || shown.is_changed()) carry_out(shown, code);
        const document* const stays = ed_window_by_id(given.window);
        // A window that is gone is no failure; one that stays with changes is.
        has_failed = stays && stays->is_changed();
    }
    if (has_typed_on)
        if (document* const stays = ed_window_by_id(given.window)) ed_follow_first_line(*stays);
    if (!has_failed) return;
    keep_open(given);
    if (command.closes && !has_typed_on) bring_back(given.window);
}

// What changes a text in its turn does so for the commands behind it, too.
void follow_in_queue(const document& changed, std::uint64_t before) {
    for (waiting_command& later : queue)
        if (later.window == changed.id && find_text_command(later) && later.text.state == before)
            later.text = ed_text_now(changed);
}

void run(waiting_command& given) {
    document* const shown = ed_window_by_id(given.window);
    const text_command* const command = find_text_command(given);
    if (shown && command) return run_text_command(*shown, given, *command);
    const command_at_work alone(given.keys_pressed);
    const std::uint64_t before = shown ? shown->text.state : 0;
    if (given.work)
        given.work();
    else if (shown)
        carry_out(*shown, given.code);
    // Looked up again because the work may have closed the window.
    if (const document* const stays = ed_window_by_id(given.window)) follow_in_queue(*stays, before);
}

void leave(const document& shown) {
    if (shown.role != window_role::edit) return;
    ed_expect_closing(shown, true);
    ed_tell_faces(shown, [](document_face& face) { face.left(); });
}

} // namespace

void ed_give_command(document& shown, key_code code) {
    if (must_wait(shown, code)) return ed_queue_command(shown.id, code);
    err_guard([&] { carry_out(shown, code); }); // an interrupt ends a search, and no more
}

void ed_queue_command(int window, key_code code) {
    document* const shown = ed_window_by_id(window);
    if (!shown) return;
    if (code == keycmd::edit && shown->role == window_role::edit) // the name where the cursor is now
        return ed_queue_work([window, line = shown->text.lines.text(shown->text.cursor.line), at = shown->text.cursor] {
            if (document* const from = ed_window_by_id(window)) ed_edit_name_from(*from, line, at);
        });
    waiting_command given{.window = window, .code = code};
    if (find_text_command(given)) {
        // The line being typed must be in the text before the snapshot is taken, or its commit
        // would later look like typing.
        ed_commit_line(shown->text);
        given.text = ed_text_now(*shown);
        ed_note_texts_at_once();
    }
    // The window is told at once that it is about to close, though the command is still waiting.
    if (closes_text(given)) leave(*shown);
    wait_for_rest(std::move(given));
}

void ed_queue_closing(const std::vector<int>& windows) {
    for (const int window : windows) ed_queue_command(window, edcmd::close);
}

void ed_give_act(document& shown, key_code waits_like, std::function<void(document&)> act) {
    // The key code only tells whether to wait; it is not what gets queued. An act whose window has
    // closed by its turn is dropped.
    if (!must_wait(shown, waits_like)) return act(shown);
    const auto in_its_turn = [window = shown.id, act = std::move(act)] {
        if (document* const still = ed_window_by_id(window)) act(*still);
    };
    wait_for_rest({.window = shown.id, .code = keycmd::no_key, .work = in_its_turn});
}

void ed_queue_work(std::function<void()> work, work_needs what) {
    wait_for_rest({.window = no_window, .code = keycmd::no_key, .work = std::move(work), .needs = what});
}

bool ed_commands_wait(bool at_prompt) { return next_that_can_run(at_prompt) != queue.end(); }

bool ed_run_queued_commands(bool at_prompt) {
    // Tells whether something could run at the start, even if it then failed.
    const bool any = ed_commands_wait(at_prompt);
    for (auto next = next_that_can_run(at_prompt); next != queue.end(); next = next_that_can_run(at_prompt)) {
        // Taken out before it runs, since running may add to the queue or erase from it and make
        // the iterator useless. For the same reason the next one is searched from the front.
        waiting_command given = std::move(*next);
        queue.erase(next);
        const bool waits_for_step = si_step_is_asked();
        // Each command has its own guard: an error is shown, and the loop goes on to the next.
        const auto error = dmx_guard([&] { run(given); });
        if (error) ed_message(ed_window_by_id(given.window), utf32_from_utf16(dmx_words_of(*error)));
        if (si_step_is_asked() && !waits_for_step) break; // it is taken before the next command
    }
    return any;
}

} // namespace zalvor
