/*
 * Shows open documents in a remote editor and brings its edits back into them. A remote_window is
 * attached to a document as a face: it sends the text when it is made, and again after changes,
 * which are gathered through a posted message and checked against a fingerprint. The handlers find
 * document and face by the number in the message, put received text in through carry_out so that
 * it is not sent back, and queue a key for what has to wait for the interpreter.
 * vimo_show_documents_there switches between this way of opening and the one in force before.
 */
#include "ide/remote/link_documents.h"

#include "core/functions/function.h"
#include "core/threads/queries.h"
#include "ide/documents/closing.h"
#include "ide/documents/code/code_commands.h"
#include "ide/documents/commands/command_queue.h"
#include "ide/documents/files/linked_files.h"
#include "ide/documents/look/document_marks.h"
#include "ide/documents/names_at_cursor.h"
#include "ide/documents/opening.h"
#include "ide/remote/link_commands.h"
#include "ide/remote/link_questions.h"
#include "ide/remote/link_transport.h"
#include "ide/tracer/trace_keys.h"
#include "memory/values/pockutil.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"
#include "runtime/settings/session_options.h"
#include "runtime/settings/settings.h"
#include "session/completion/value_tips.h"
#include "session/keys/key_queue.h"
#include "system/names/linemarks.h"

#include <map>

namespace zalvor {

namespace {

// vimo_cmd_edit accepts the first number although no document may be found for it. The second is
// what vimo_cmd_window_key falls back on when a message gives no usable window.
constexpr int session_window = 0, current_window = -2;

std::vector<std::u32string> lines_of(const document& shown) {
    std::vector<std::u32string> lines;
    for (int i = 0; i < shown.text.lines.count(); ++i) lines.push_back(shown.text.lines.text(i));
    return lines;
}

// Line numbers count from 0. Documents that are not code give an empty list, whatever their marks
// hold.
std::vector<int> lines_marked(const document& shown, std::uint8_t mark) {
    std::vector<int> marked;
    if (!is_one_of(shown.kind, code_kinds)) return marked;
    for (int i = 0; i < shown.text.lines.count(); ++i)
        if (shown.text.lines[i].marks & mark) marked.push_back(i);
    return marked;
}

int most_lines() {
    // The setting is read at the first call and kept, so a later change of it has no effect while
    // the program runs.
    static const int most = cfg_get_int("VIMO_EDITLINELIMIT", 1000000);
    return most;
}

// Opening and updating both send the whole text with its marks, under the name given in message. A
// document over the limit is announced as too large instead, though its remote_window stays in
// place; one with exactly the limit's number of lines is still sent.
void vimo_send_window(const document& shown, std::string_view message) {
    if (shown.text.lines.count() > most_lines()) {
        vimo_send(
            link_message("NotificationMessage").with("message", "Object too large to edit").with("token", shown.id));
        return;
    }
    const bool is_tracer = shown.role == window_role::trace;
    // The thread may be gone while its tracer is still open; then tname is empty, but tid still
    // tells its number.
    const apl_thread* const thread = is_tracer ? thr_find(shown.thread) : nullptr;
    const std::vector<std::u32string> lines = lines_of(shown);
    vimo_send(link_message(message)
                  .with("text", std::span<const std::u32string>(lines))
                  .with("name", shown.name)
                  .with("filename", src_file_of(shown))
                  .with("token", shown.id)
                  .with("currentRow", shown.text.cursor.line)
                  .with("debugger", int(is_tracer))
                  .with("entityType", int(shown.kind))
                  .with("tid", is_tracer ? int(shown.thread) : 0)
                  .with("offset", shown.own_lines.first)
                  .with("size", shown.own_lines.count)
                  .with("tname", thread ? thr_label(*thread) : std::u16string())
                  .with("readOnly", int(shown.locked != 0))
                  .with("stop", std::span<const int>(lines_marked(shown, line_mark::stop)))
                  .with("trace", std::span<const int>(lines_marked(shown, line_mark::trace)))
                  .with("monitor", std::span<const int>(lines_marked(shown, line_mark::monitor))));
}

void vimo_send_highlight_line(const document& shown, int line) {
    vimo_send(link_message("SetHighlightLine").with("win", shown.id).with("line", line));
}

// The factor makes the order of lines count: three lines with hashes a, b and c give a * 961 + b *
// 31 + c, so two different lines that change places change the sum. Overflow just wraps, as the
// type is unsigned. Marks outside line_mark::shown are left out, so a change in them alone sends
// nothing.
std::size_t fingerprint_of(const document& shown) { // of its text and marks
    constexpr std::size_t factor = 31;
    std::size_t sum = 0;
    for (int line = 0; line < shown.text.lines.count(); ++line) {
        const std::size_t marks = shown.text.lines[line].marks & line_mark::shown;
        sum = sum * factor + (std::hash<std::u32string>()(shown.text.lines.text(line)) ^ marks);
    }
    return sum;
}

// Carries no window number, because the receiver goes through all windows and those without
// changes return at once.
struct text_has_changed {};
void send_texts_soon();

// Ties one document to its picture in the remote editor. It is attached from constructor to
// destructor and keeps a reference, so the document has to outlive it. The map windows owns it.
class remote_window final : public document_face {
    document& shown_;
    std::size_t there_; // the text that the caller has
    // True from the first change until the next send_changes; meanwhile no further message is
    // posted.
    bool has_changed_ = false;
    // The role last told to the caller, kept so that kind_changed can see whether it is a new one.
    window_role role_;

    void tell(const link_message& what) { // all changes come before it
        send_changes();
        vimo_send(what);
    }

  public:
    explicit remote_window(document& shown) : shown_(shown), there_(fingerprint_of(shown)), role_(shown.role) {
        ed_add_face(shown, *this);
        vimo_send_window(shown, "OpenWindow");
        // The line comes after OpenWindow, because it refers to the window by the token sent
        // there.
        if (role_ == window_role::trace) vimo_send_highlight_line(shown, shown.execution_line);
    }
    ~remote_window() override { ed_remove_face(shown_, *this); }

    // What the caller sends is no news for him.
    template <class Work> void carry_out(Work work) {
        // The work may still call lines_changed and so post a message. When that arrives, the
        // fingerprint taken here equals the current one and no UpdateWindow goes out.
        work();
        there_ = fingerprint_of(shown_);
    }

    // Replaces the whole text. The new lines are built from their text alone, so marks that came
    // in the same message have to be set afterwards. An empty list becomes one empty line, so the
    // document is never left without any.
    void set_lines(std::vector<std::u32string> lines) {
        line_list fresh;
        for (std::u32string& line : lines) fresh.push_back(std::make_unique<text_line>(text_line{std::move(line)}));
        if (fresh.empty()) fresh.push_back(std::make_unique<text_line>());
        carry_out([&] {
            edited_text& text = shown_.text;
            const edit_step step(text);
            // Selection and block refer to places in the old lines, so they go before the lines
            // do.
            ed_clear_selection_and_block(text);
            ed_replace_lines(text, {0, text.lines.count(), std::move(fresh)});
            // The old cursor line may lie beyond a shorter text, so it is cut to the last line;
            // the column is passed on as it was.
            ed_set_cursor(text, {std::min(text.cursor.line, text.last_line()), text.cursor.column});
        });
    }

    // One command may change each line by itself, or only for a while: the text is sent when all is done.
    void send_changes() {
        if (!std::exchange(has_changed_, false)) return;
        // A line that was changed and changed back before this runs gives the old fingerprint, and
        // nothing is sent.
        if (const std::size_t now = fingerprint_of(shown_); std::exchange(there_, now) != now)
            vimo_send_window(shown_, "UpdateWindow");
    }
    void lines_changed(line_range, int) override {
        // Twenty changed lines in one command post one message, and so lead to one UpdateWindow at
        // most.
        if (!std::exchange(has_changed_, true)) send_texts_soon();
    }
    void execution_line(int line) override {
        // The line number counts in the present text, so the caller has to have that text first.
        send_changes();
        vimo_send_highlight_line(shown_, line);
    }
    void kind_changed() override {
        // Only a new role is announced, but the read-only state is sent at each call, changed or
        // not.
        if (std::exchange(role_, shown_.role) != shown_.role)
            tell(link_message("WindowTypeChanged")
                     .with("win", shown_.id)
                     .with("tracer", int(role_ == window_role::trace)));
        tell(link_message("MakeWindowReadonly").with("win", shown_.id).with("readonly", int(shown_.locked != 0)));
    }
    // Sends err 0 for success and 1 for failure. This is the answer to SaveChanges, which itself
    // only queues the key.
    void fixed(bool well) override {
        tell(link_message("ReplySaveChanges").with("win", shown_.id).with("err", int(!well)));
    }
    bool command(key_code code) override {
        return shown_.role == window_role::trace && ed_trace_key_command(shown_, code);
    }
    void brought_forward() override { tell(link_message("GotoWindow").with("win", shown_.id)); }
    void closed() override;
    std::optional<box_choice> question(const message_box_plan& plan) override {
        // The user should see the text that the question is about before he answers.
        send_changes();
        const std::optional<int> button = vimo_question(plan);
        return button ? std::optional(box_choice{*button, false}) : std::nullopt;
    }
    std::optional<std::u32string> type_text(std::u32string_view title, std::u32string_view what) override {
        return vimo_string_dialog(title, what, {});
    }
};

// Faces by document id. Erasing an entry destroys the face, which detaches it from its document.
std::map<int, std::unique_ptr<remote_window>> windows;
// The opening function that show_there has replaced. It may be null, and then nothing is reopened
// when the remote editor goes.
void (*shown_here)(document& opened, bool takes_focus) = nullptr;

void send_texts_soon() {
    // Made once, at the first change. Posting puts the sending off until messages are next
    // handled, by which time the running command has made its other changes.
    static const window_id mailbox = os_create_window({}, [](message& m) {
        return m.handle([](text_has_changed&) {
            for (const auto& [id, window] : windows) window->send_changes();
        });
    });
    os_post(mailbox, text_has_changed{});
}

// The id is taken first and erase comes last, since after it no member may be touched. Changes not
// yet sent are dropped with the window.
void remote_window::closed() {
    const int id = shown_.id;
    vimo_send(link_message("CloseWindow").with("win", id));
    windows.erase(id); // this ends here
}

// Takes the place of ed_show_window while a remote editor is connected. A document that already
// has a face is not sent again; it is only brought forward if it takes the focus.
void show_there(document& opened, bool takes_focus) {
    const auto found = windows.find(opened.id);
    if (found == windows.end()) windows.emplace(opened.id, std::make_unique<remote_window>(opened));
    if (takes_focus) ed_switch_to_window(&opened);
}

// What window_in gives back; both pointers are set then.
struct addressed {
    document* shown;
    remote_window* face;
};
// Gives nothing when win is missing or no integer, when no document has that number, or when the
// document has no face there. The callers then return without a reply.
std::optional<addressed> window_in(const json_value& arguments) {
    const json_value* const number = arguments.member("win");
    document* const shown = number && number->integer() ? ed_window_by_id(*number->integer()) : nullptr;
    const auto face = shown ? windows.find(shown->id) : windows.end();
    if (face == windows.end()) return {};
    return addressed{shown, face->second.get()};
}

// One item that is not text makes the whole list count as missing, so a document is never filled
// with part of a message.
std::optional<std::vector<std::u32string>> lines_in(const json_value& arguments, std::string_view name) {
    const json_value* const text = arguments.member(name);
    return text ? text->texts() : std::nullopt;
}

struct window_key {
    std::string_view command;
    key_code code;
};
// Each command whose row runs vimo_cmd_window_key needs an entry of the same name here, because
// the handler uses the found entry without a test for the end.
constexpr window_key window_keys[] = {
    {"TraceBackward", keycmd::backward},
    {"TraceForward", keycmd::forward},
    {"Cutback", keycmd::exit},
    {"RunCurrentLine", keycmd::enter},
    {"StepInto", keycmd::trace},
    {"Continue", keycmd::resume},
    {"ContinueTrace", keycmd::run_to_exit},
    {"RestartThreads", keycmd::resume_all},
};

void press(int window, key_code code) { // it runs when the interpreter is free
    if (ed_window_by_id(window))
        ed_queue_command(window, code);
    else
        evt_push_input_key(code);
}

} // namespace

void vimo_show_documents_there(bool on) {
    ed_client_is_asked = on;
    // The comparison with show_there makes a repeated call harmless: a second switching on would
    // otherwise store show_there as its own predecessor.
    if (on && ed_show_window != show_there) {
        shown_here = std::exchange(ed_show_window, show_there);
    } else if (!on && ed_show_window == show_there) {
        ed_show_window = shown_here;
        // The faces detach without sending anything. This comes before the reopening, so that the
        // documents are then shown by the function from before alone.
        windows.clear();
        if (shown_here) // nothing that was open there is lost
            for (const auto& opened : ed_windows()) shown_here(*opened, false);
    }
}

void vimo_cmd_window_key(const json_value& arguments, const link_command& self) {
    const json_value* const number = arguments.member("win");
    const auto key = std::ranges::find(window_keys, self.name, &window_key::command);
    // RestartThreads concerns no single window, so its win is ignored even when given.
    const bool for_all = key->code == keycmd::resume_all;
    press(for_all || !number ? current_window : number->integer().value_or(current_window), key->code);
}

// The order matters: the lines are replaced first, then marked, and the key that fixes them is
// queued last, so it finds both in place.
void vimo_cmd_save_changes(const json_value& arguments, const link_command& self) {
    const auto at = window_in(arguments);
    auto lines = lines_in(arguments, "text");
    if (!at || !lines) return;
    // A locked document keeps its text, and the caller is told of the failure at once rather than
    // after a queued key.
    if (at->shown->locked != 0) return at->face->fixed(false);
    at->face->set_lines(std::move(*lines));
    vimo_cmd_set_line_attributes(arguments, self);
    press(at->shown->id, keycmd::fix); // the face tells how it went
}

void vimo_cmd_fix_and_close(const json_value& arguments, const link_command&) {
    const auto at = window_in(arguments);
    auto lines = lines_in(arguments, "text");
    if (!at || !lines) return;
    // The text is in place before the key is queued, so leaving the window works on what the
    // caller sent. Marks in the message are not read here.
    at->face->set_lines(std::move(*lines));
    press(at->shown->id, keycmd::exit);
}

void vimo_cmd_format_code(const json_value& arguments, const link_command& self) {
    const auto at = window_in(arguments);
    auto lines = lines_in(arguments, "text");
    if (!at || !lines) return;
    at->face->set_lines(std::move(*lines));
    // The reply carries the new layout, so the reformatting runs in carry_out; otherwise an
    // UpdateWindow would bring the same text once more.
    at->face->carry_out([&] { ed_reformat(*at->shown); });
    const std::vector<std::u32string> formatted = lines_of(*at->shown);
    vimo_send(
        link_message(self.reply()).with("text", std::span<const std::u32string>(formatted)).with("win", at->shown->id));
}

void vimo_cmd_close_window(const json_value& arguments, const link_command&) {
    const auto at = window_in(arguments);
    if (!at) return;
    press(at->shown->id, keycmd::quit); // behind what is still to be saved
}

void vimo_cmd_close_all_windows(const json_value&, const link_command&) {
    // The option is read when the queued work runs, not when the message arrives.
    ed_queue_work(
        [] { ed_close_all_windows(cfg_options.confirm_closeall ? close_asks::when_changed : close_asks::never); });
}

// There is no reply of its own: the answer is one OpenWindow for each document that is not too
// large. A new face sends that in its constructor, which is why the loop goes on to the next
// document after making one.
void vimo_cmd_get_window_layout(const json_value&, const link_command&) {
    for (const auto& opened : ed_windows()) {
        if (!windows.contains(opened->id)) {
            // Of an earlier caller, or of the session: from now on it is shown there too.
            windows.emplace(opened->id, std::make_unique<remote_window>(*opened));
            continue;
        }
        vimo_send_window(*opened, "OpenWindow");
        if (opened->role == window_role::trace) vimo_send_highlight_line(*opened, opened->execution_line);
    }
}

void vimo_cmd_set_line_attributes(const json_value& arguments, const link_command&) {
    struct kind {
        std::string_view name;
        std::uint8_t mark;
    };
    constexpr kind kinds[] = {{"stop", line_mark::stop}, {"trace", line_mark::trace}, {"monitor", line_mark::monitor}};
    const auto at = window_in(arguments);
    // Without this test a message that names no marks, such as a plain SaveChanges, would hand
    // over zeros for all lines.
    const bool says_any = std::ranges::any_of(kinds, [&](const kind& k) { return arguments.member(k.name); });
    if (!at || !says_any || !is_one_of(at->shown->kind, code_kinds)) return;
    std::vector<std::uint8_t> marks(std::size_t(at->shown->text.lines.count()));
    // Builds the marks of all lines from the lists: stop [1, 2] and trace [2] on three lines give
    // none, stop, and stop with trace. A list that is missing or holds something other than
    // integers adds nothing, and numbers outside the text are skipped.
    for (const kind& k : kinds) {
        const json_value* const lines = arguments.member(k.name);
        for (const int line : lines ? lines->integers().value_or(std::vector<int>()) : std::vector<int>())
            if (line >= 0 && std::size_t(line) < marks.size()) marks[std::size_t(line)] |= k.mark;
    }
    at->face->carry_out([&] { ed_set_markers(*at->shown, marks); });
}

// Opens the name at the position. A blank line of the session opens the function that has stopped.
void vimo_cmd_edit(const json_value& arguments, const link_command&) {
    const json_value *const text = arguments.member("text"), *const position = arguments.member("pos"),
                            *const window = arguments.member("win");
    if (!text || !text->text() || !position || !position->integer() || !window || !window->integer()) return;
    document* const from = ed_window_by_id(*window->integer());
    // An unknown number is ignored, except that of the session, for which the name is looked up
    // without a document.
    if (!from && *window->integer() != session_window) return;
    // A negative position would turn into a huge one in the unsigned type, so it becomes 0.
    const auto column = std::size_t(std::max(0, *position->integer()));
    from ? ed_edit_name(*from, *text->text(), column) : ed_edit_at_position(*text->text(), column);
}

void vimo_cmd_fix_function(const json_value& arguments, const link_command&) {
    const auto lines = lines_in(arguments, "Text");
    const json_value* const name = arguments.member("Name");
    if (!lines || !name || !name->text()) return;
    // exec_fix_function finds the lines in reg.right. The row of this command leaves apart at
    // true, so the register is overwritten inside an exec_context.
    reg.right.set(pock_from_texts(std::span<const std::u32string>(*lines)));
    (void)exec_fix_function(); // which runs nothing
}

// Without an integer token nothing is cleared. The token goes back with the counts, so that the
// caller can match the reply to its request.
void vimo_cmd_clear_trace_stop_monitor(const json_value& arguments, const link_command& self) {
    const json_value* const token = arguments.member("token");
    if (!token || !token->integer()) return;
    const cleared_marks cleared = sysfn_clear_stop_trace_monitor();
    vimo_send(link_message(self.reply())
                  .with("traces", int(cleared.trace))
                  .with("stops", int(cleared.stop))
                  .with("monitors", int(cleared.monitor))
                  .with("token", *token->integer()));
}

} // namespace zalvor
