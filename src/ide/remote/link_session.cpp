#include "ide/remote/link_session.h"

#include "codes/err.h"
#include "core/threads/scheduler.h"
#include "ide/remote/link_commands.h"
#include "ide/remote/link_questions.h"
#include "ide/remote/link_transport.h"
#include "ide/session/interrupting.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"
#include "session/commands/command.h"
#include "session/interrupt.h"
#include "session/keys/key_queue.h"
#include "session/log/line_reader.h"
#include "session/log/log_file.h"

namespace zalvor {

namespace {

constexpr std::size_t longest_piece = 512; // characters of a line that goes out at once

class remote_face final : public session_face {
    std::u32string collected_;
    prompt_kind latest_ = prompt_kind::nothing;

    void send_output() {
        if (collected_.empty()) return;
        vimo_send(link_message("AppendSessionOutput").with("result", std::u32string_view(collected_)));
        collected_.clear();
    }

  public:
    void written(std::u32string_view text) override {
        if (vimo_stage() != link_stage::identified) return;
        for (const char32_t c : text) {
            const bool ends_line = c == U'\r' || c == U'\n' || c == U'\x85';
            collected_ += ends_line ? U'\n' : c;
            if (ends_line || collected_.size() == longest_piece) send_output();
        }
        vimo_answer_state_requests();
    }

    void accepted(std::u32string_view line) override {
        if (!vimo_is_connected()) return;
        if (!line.empty()) vimo_send(link_message("EchoInput").with("input", std::u32string(line) + U'\n'));
        tell_prompt(prompt_kind::nothing);
    }

    void asks(prompt_kind kind) override { tell_prompt(kind); }
    void flush() override { send_output(); }

    std::optional<box_choice> question(const message_box_plan& plan) override {
        if (!vimo_is_connected()) return {};
        return box_choice{vimo_question(plan).value_or(std::max(0, plan.escape_button)), false};
    }

    void tell_prompt(prompt_kind kind) { // all output comes before it
        const bool is_news = std::exchange(latest_, kind) != kind || kind != prompt_kind::nothing;
        if (!vimo_is_connected() || !is_news) return;
        send_prompt();
    }
    void send_prompt() {
        send_output();
        vimo_send(link_message("SetPromptType").with("type", std::min(int(latest_), int(prompt_kind::other))));
    }
    prompt_kind latest() const { return latest_; }
} face;

} // namespace

session_face& vimo_session_face() { return face; }

void vimo_send_log(int newest) {
    const session_log* const log = sess_log();
    const std::vector<std::u32string> lines = log ? sess_log_lines(*log, newest) : std::vector<std::u32string>();
    vimo_send(link_message("ReplyGetLog").with("result", std::span<const std::u32string>(lines)));
    face.send_prompt();
}

void vimo_send_had_error(std::uint32_t error) {
    if (vimo_is_connected()) vimo_send(link_message("HadError").with("error", int(error)).with("dmx", 0));
}

void vimo_cmd_get_log(const json_value& arguments, const link_command&) {
    const json_value* const most = arguments.member("MaxLineCount");
    vimo_send_log(most ? most->integer().value_or(-1) : -1);
}

void vimo_cmd_save_log(const json_value&, const link_command&) { sess_save_log_file(); }

// Each line end is an Enter, or a step into the line. What follows the last one stays on the line that is being typed.
void vimo_cmd_execute(const json_value& arguments, const link_command&) {
    const json_value *const text = arguments.member("text"), *const trace = arguments.member("trace");
    const std::optional<std::u32string> typed = text ? text->text() : std::nullopt;
    if (!typed) return;
    std::u32string lines;
    for (std::size_t i = 0; i < typed->size(); ++i) {
        const char32_t c = (*typed)[i];
        const bool goes_on = c == U'\r' && i + 1 < typed->size() && (*typed)[i + 1] == U'\n';
        if (!goes_on) lines += c == U'\r' || c == U'\x85' ? U'\n' : c;
    }
    const bool traces = trace && trace->integer().value_or(0) != 0;
    for (const key_code begins_anew : {keycmd::initialize_session, keycmd::empty_line}) evt_push_input_key(begins_anew);
    evt_push_text(lines, traces ? keycmd::trace : keycmd::enter);
}

void vimo_cmd_set_pw(const json_value& arguments, const link_command&) {
    if (const json_value* const width = arguments.member("pw"))
        if (const std::optional<int> columns = width->integer()) sess_set_print_width(*columns);
}

void vimo_cmd_can_accept_input(const json_value&, const link_command&) {
    vimo_send(link_message("CanAcceptInput").with("canAcceptInput", int(face.latest() != prompt_kind::nothing)));
}

void vimo_cmd_interrupt(const json_value&, const link_command& self) {
    self.name == "WeakInterrupt" ? swin_weak_interrupt() : rt_interrupt();
}

void vimo_cmd_exit(const json_value& arguments, const link_command&) {
    const json_value* const code = arguments.member("code");
    if (!code || !code->integer()) return;
    temp_entry number{pock_from_int(*code->integer())};
    cmd_end_session(number.value);
}

} // namespace zalvor
