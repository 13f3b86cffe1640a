#include "parts/dialogs/silenced_boxes.h"

#include "parts/dialogs/stock_boxes.h"
#include "runtime/settings/remembered.h"

#include <algorithm>

namespace zalvor {

namespace {

// Answers are kept as these numbers.
struct kept_answer {
    box_result is;
    std::int32_t number;
};
constexpr kept_answer kept_answers[] = {
    {box_result::ok, 1},    {box_result::cancel, 2},     {box_result::abort, 3},
    {box_result::retry, 4}, {box_result::ignore, 5},     {box_result::yes, 6},
    {box_result::no, 7},    {box_result::try_again, 10}, {box_result::go_on, 11},
};

std::optional<box_result> remembered_answer(const std::string& key) {
    const auto number = key.empty() ? std::nullopt : cfg_get_confirmation(key);
    const auto kept = std::ranges::find(kept_answers, number.value_or(0), &kept_answer::number);
    return number && kept != std::end(kept_answers) ? std::optional(kept->is) : std::nullopt;
}

// A full stop between quotes belongs to a name.
std::size_t end_of_first_sentence(std::u32string_view text) {
    bool is_quoted = false;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == U'"') is_quoted = !is_quoted;
        if (text[i] == U'.' && !is_quoted) return i;
    }
    return text.size();
}

std::u32string with_headline(std::u32string_view text) {
    const std::size_t end = end_of_first_sentence(text);
    const std::size_t rest = std::min(text.size(), text.find_first_not_of(U". \r\n", end));
    std::u32string lines(text.substr(0, end));
    return rest == text.size() ? lines : lines + U"\n\n" + std::u32string(text.substr(rest));
}

} // namespace

box_result win_confirm_box(window_id owner, const box_question& question, const silencing& how) {
    if (const auto answer = remembered_answer(how.key)) return *answer;
    const auto buttons = dlg_buttons_of(question.buttons);
    message_box_plan plan = dlg_own_plan(dlg_plan_of(question));
    if (!how.keeps_text_whole) plan.text = with_headline(plan.text);
    const bool asks = std::ranges::count(buttons, box_result::yes) != 0;
    if (!how.key.empty())
        plan.check_box = asks ? U"&Do not ask this question again" : U"&Do not show this message again";
    if (!how.check_box.empty()) plan.check_box = how.check_box;

    std::optional<box_choice> choice;
    if (!win_popups_suppressed()) choice = dlg_answer_of(os_message_box(owner, plan));
    const box_result answer = buttons[choice ? choice->button : plan.default_button];
    if (choice && choice->checked && !how.key.empty() && answer != box_result::cancel)
        cfg_set_confirmation(how.key, std::ranges::find(kept_answers, answer, &kept_answer::is)->number);
    return answer;
}

} // namespace zalvor
