// The small questions that many tools ask: a text, a number, the name and kind of a new object, and whether an object
// may take the place of another.
#pragma once

#include "platform/windows/controls/controls.h"
#include "platform/windows/drawing/bitmap.h"

namespace zalvor {

struct text_request {
    std::u32string caption, prompt;
    std::u32string text = {}; // at first, and then what the user has typed
    bool apl = false;
    text_range selected = {}; // nothing: all of it
};
bool ide_text_dialog(window_id owner, text_request& request); // false: cancelled

std::optional<int> ide_number_dialog(window_id owner, std::u32string_view caption, std::u32string_view label);
std::optional<int> swin_ask_line(window_id owner, int last); // the number of a line, from 0 to `last`

namespace new_object { // the editor's numbers for kinds of objects
enum : int { function = 0x1, class_or_namespace = 0x100, matrix = 0x2, vector = 0x80, nested = 0x10 };
}
// Asks for another name and another kind of what an editor shows; `kind` is the present one. Answers the chosen kind;
// 0: cancelled. A function has its name from its header, so the field for the name is disabled.
int ide_edittype_dialog(window_id owner, std::u32string& name, int kind);

struct replace_question {
    std::u32string title, name;           // of the object that is there
    std::u32string existing, replacement; // what each of the two is; the latter may be empty
    image existing_picture = {}, replacement_picture = {};
};
enum class replace_answer { skip, replace, cancel, replace_all };
replace_answer ide_confirm_replace(window_id owner, const replace_question& question);

} // namespace zalvor
