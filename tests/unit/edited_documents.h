// Documents as a user has them who types into them and answers their questions.
#pragma once

#include "ide/documents/closing.h"
#include "ide/documents/commands/command_queue.h"
#include "ide/documents/edit_keys.h"
#include "ide/documents/newer_values.h"
#include "ide/documents/opening.h"
#include "runtime/text/utf.h"
#include "session/text/line_values.h"
#include "spaces/wsinit.h"

#include <fstream>
#include <functional>
#include <gtest/gtest.h>

namespace zalvor {

struct answering_face : document_face {
    std::vector<int> answers; // the numbers of the buttons, in their order
    std::vector<std::u32string> asked;
    std::function<void()> meanwhile; // happens once, while a question waits
    bool is_closed = false;

    std::optional<box_choice> question(const message_box_plan& plan) override {
        asked.push_back(plan.text);
        if (const auto happens = std::exchange(meanwhile, {})) happens();
        ed_follow_values(); // as windows do
        if (answers.empty()) return {};
        const int pressed = answers.front();
        answers.erase(answers.begin());
        return box_choice{pressed, false};
    }
    void closed() override { is_closed = true; }
};

class documents : public testing::Test {
  protected:
    void SetUp() override { ws_clear_workspace(); }
    void TearDown() override {
        ed_show_window = nullptr;
        ed_close_all_windows(close_asks::never);
        ws_clear_workspace();
    }
};

inline void type(document& into, std::u32string_view keys) {
    for (const char32_t c : keys) ed_key_command(into, key_code(c));
}

// What a file holds, and what a document shows, in the same form.
inline const std::string no_file = "no file";
inline std::string contents(const std::string& file) {
    std::ifstream in(file);
    return in ? std::string(std::istreambuf_iterator<char>(in), {}) : no_file;
}
inline std::string text_of(const document& shown) {
    std::string text;
    for (const std::u32string& line : texts_of_lines(shown.text.lines)) text += utf8_from_utf32(line) + '\n';
    return text;
}

} // namespace zalvor
