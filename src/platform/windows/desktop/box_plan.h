// What a message box asks, for whoever shows it: the desktop, the session's log or a remote editor.
#pragma once

#include <string>
#include <vector>

namespace zalvor {

enum class box_icon { none, warning, information, question, error };

struct message_box_plan {
    std::u32string title, text;
    box_icon icon = box_icon::none;
    std::vector<std::u32string> buttons = {U"OK"};
    int default_button = 0;
    int escape_button = -1;                     // none: one of the buttons must be pressed, unless there is only one
    std::u32string check_box = {};              // its caption, if there is to be one
    std::vector<std::u32string> explained = {}; // what each button means, for those who show them one below the other
    std::string remembered_as = {};             // for a remote editor, which keeps answers for good by itself
};
struct box_choice {
    int button;
    bool checked;
};

} // namespace zalvor
