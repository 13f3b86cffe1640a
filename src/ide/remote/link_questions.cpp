#include "ide/remote/link_questions.h"

#include "codes/err.h"
#include "ide/remote/link_transport.h"
#include "memory/heap/memory1.h"
#include "parts/event_pump.h"

namespace zalvor {

namespace {

constexpr int first_task_button = 100; // of the indices that a task's latest_reply has

int latest_token = 1233;
bool waits = false;
std::optional<json_value> latest_reply;

// The arguments of the reply; nothing when there was none.
std::optional<json_value> ask(link_message question) {
    if (!vimo_is_connected() || waits) return {};
    latest_reply.reset();
    waits = true;
    vimo_hold_messages(true);
    vimo_send(question);
    const auto is_over = [call = vimo_call()] { // at the prompt nothing raises an interrupt
        return latest_reply || vimo_call() != call || (ws_interrupt_pending && !ws_interrupts_armed);
    };
    const std::uint32_t error = err_guard([&] { evt_pump_until(is_over); });
    vimo_hold_messages(false);
    waits = false;
    if (error != 0 && error != err::interrupt) err_signal(error);
    return std::exchange(latest_reply, {});
}

std::optional<int> index_of(const std::optional<json_value>& given) {
    const json_value* const index = given ? given->member("index") : nullptr;
    return index ? index->integer() : std::nullopt;
}

std::vector<std::u32string> captions(const message_box_plan& plan) { return plan.buttons; }

} // namespace

bool vimo_take_reply(std::string_view message) {
    if (!message.starts_with("[\"Reply")) return false;
    std::optional<received_message> reply = vimo_parse_message(message);
    const json_value* const token = reply ? reply->arguments.member("token") : nullptr;
    if (waits && token && token->integer() == latest_token) latest_reply = std::move(reply->arguments);
    return true;
}

box_result vimo_options_dialog(const box_question& question) {
    const std::span<const box_result> results = dlg_buttons_of(question.buttons);
    const auto usual =
        std::size_t(question.default_button) < results.size() ? results[question.default_button] : results[0];
    const auto chosen =
        index_of(ask(link_message("OptionsDialog")
                         .with("token", ++latest_token)
                         .with("type", int(question.icon))
                         .with("options", std::span<const std::u32string>(captions(dlg_plan_of(question))))
                         .with("title", question.caption)
                         .with("text", question.text)
                         .with("questionkey", "")));
    return chosen && *chosen >= 0 && *chosen < std::ssize(results) ? results[std::size_t(*chosen)] : usual;
}

std::optional<std::u32string> vimo_string_dialog(std::u32string_view title, std::u32string_view text,
                                                 std::u32string_view initial) {
    const auto given = ask(link_message("StringDialog")
                               .with("token", ++latest_token)
                               .with("title", title)
                               .with("text", text)
                               .with("initialValue", initial));
    const json_value* const value = given ? given->member("value") : nullptr;
    return value ? value->text() : std::nullopt;
}

std::optional<box_choice> vimo_task_dialog(const message_box_plan& plan) {
    constexpr std::u32string_view cancel[] = {U"Cancel"};
    const std::vector<std::u32string> options(std::begin(cancel), std::end(cancel));
    const auto chosen = index_of(ask(link_message("TaskDialog")
                                         .with("token", ++latest_token)
                                         .with("options", std::span<const std::u32string>(options))
                                         .with("title", plan.title)
                                         .with("text", plan.text)
                                         .with("subtext", "")
                                         .with("footer", "")
                                         .with("questionkey", "")
                                         .with("questionlabel", "Don't show me this message again")
                                         .with("buttonText", std::span<const std::u32string>(plan.buttons))));
    const int button = chosen ? *chosen - first_task_button : -1;
    if (button < 0 || button >= std::ssize(plan.buttons)) return {};
    return box_choice{button, false};
}

} // namespace zalvor
