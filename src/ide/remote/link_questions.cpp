#include "ide/remote/link_questions.h"

#include "codes/err.h"
#include "ide/remote/link_transport.h"
#include "memory/heap/memory1.h"
#include "parts/event_pump.h"
#include "parts/mnemonics.h"

namespace zalvor {

namespace {

constexpr int first_task_button = 100; // smaller indices stand for the buttons that every task has

int latest_token = 1233; // each question has the next one, which its reply repeats; any start would do
bool waits = false;
std::optional<json_value> latest_reply;

// The arguments of the reply; nothing when there was none.
std::optional<json_value> ask(link_message question) {
    if (!vimo_is_connected() || waits) return {};
    latest_reply.reset();
    waits = true;
    vimo_hold_messages(true);
    vimo_send(question);
    const auto is_over = [call = vimo_call()] { // at the prompt an interrupt is only noted, and raises no error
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

using captions = std::span<const std::u32string>;

// Each button says what it does. The first line of the text is its headline.
std::optional<int> vimo_task_dialog(const message_box_plan& plan) {
    const std::u32string cancel[] = {U"Cancel"};
    std::vector<std::u32string> buttons;
    for (std::size_t i = 0; i < plan.buttons.size(); ++i) {
        // Cancel goes among the options. It is always the last button, so that the others keep their numbers.
        if (int(i) == plan.escape_button && plan.buttons[i] == *cancel) continue;
        buttons.push_back(swin_without_mnemonic(plan.buttons[i]));
        if (i < plan.explained.size() && !plan.explained[i].empty()) buttons.back() += U'\n' + plan.explained[i];
    }
    const std::size_t headline = std::min(plan.text.find(U'\n'), plan.text.size());
    const std::u32string_view text = plan.text, rest = text.substr(std::min(headline + 1, text.size()));
    const std::u32string label =
        plan.check_box.empty() ? U"Don't show me this message again" : swin_without_mnemonic(plan.check_box);
    const int chosen = index_of(ask(link_message("TaskDialog")
                                        .with("token", ++latest_token)
                                        .with("options", captions(cancel))
                                        .with("title", plan.title)
                                        .with("text", text.substr(0, headline))
                                        .with("subtext", rest)
                                        .with("footer", "")
                                        .with("questionkey", std::string_view(plan.remembered_as))
                                        .with("questionlabel", label)
                                        .with("buttonText", captions(buttons))))
                           .value_or(0) -
                       first_task_button;
    if (chosen >= 0 && chosen < std::ssize(buttons)) return chosen;
    return plan.escape_button < 0 ? std::nullopt : std::optional(plan.escape_button);
}

} // namespace

bool vimo_take_reply(std::string_view message) {
    if (!message.starts_with("[\"Reply")) return false;
    std::optional<received_message> reply = vimo_parse_message(message);
    const json_value* const token = reply ? reply->arguments.member("token") : nullptr;
    if (waits && token && token->integer() == latest_token) latest_reply = std::move(reply->arguments);
    return true;
}

std::optional<int> vimo_options_dialog(const message_box_plan& plan) {
    std::vector<std::u32string> options;
    for (const std::u32string& caption : plan.buttons) options.push_back(swin_without_mnemonic(caption));
    const std::optional<int> chosen = index_of(ask(link_message("OptionsDialog")
                                                       .with("token", ++latest_token)
                                                       .with("type", int(plan.icon))
                                                       .with("options", captions(options))
                                                       .with("title", plan.title)
                                                       .with("text", plan.text)
                                                       .with("questionkey", std::string_view(plan.remembered_as))));
    return chosen && *chosen >= 0 && *chosen < std::ssize(options) ? chosen : std::nullopt;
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

std::optional<int> vimo_question(const message_box_plan& plan) {
    if (!vimo_is_connected()) return {};
    return plan.explained.empty() ? vimo_options_dialog(plan) : vimo_task_dialog(plan);
}

} // namespace zalvor
