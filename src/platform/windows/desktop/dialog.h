// The stock dialogs. Each is shown without waiting, and keeps the user from all other windows. Its caller takes
// messages until it has ended:
//
//     const auto box = os_message_box(owner, plan);
//     while (!box->ended) take_one_message();
//
// Letting go of it closes it. Without a display it has ended at once, as if cancelled.
#pragma once

#include "platform/windows/desktop/box_plan.h"
#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/drawing/font.h"
#include "platform/windows/message.h"

#include <optional>

namespace zalvor {

template <class Choice> struct dialog_state {
    bool ended = false;
    std::optional<Choice> choice = {}; // nothing: cancelled
    std::shared_ptr<void> shown = {};  // the layer's
};
template <class Choice> using dialog = std::shared_ptr<dialog_state<Choice>>;

dialog<box_choice> os_message_box(window_id owner, const message_box_plan& plan);

enum class file_purpose { open, open_several, save, folder };

struct file_filter {
    std::u32string description, patterns; // "*.c;*.h"
};
struct file_box_plan {
    file_purpose purpose = file_purpose::open;
    std::u32string title = {}, folder = {}, name = {};
    std::vector<file_filter> filters = {};
    int filter = 0;
    bool must_exist = false, ask_before_replacing = false;
    bool name_field = true;        // to type in
    std::u32string button = {};    // what it says; otherwise "Open" or "Save"
    std::u32string check_box = {}; // its caption, if there is to be one
    bool checked = false;          // at first
};
struct file_choice {
    std::vector<std::u32string> paths; // whole ones
    int filter;
    bool checked = false;
};
dialog<file_choice> os_file_box(window_id owner, const file_box_plan& plan);

using shared_colours = std::shared_ptr<std::vector<colour>>; // the user may change them while choosing one
dialog<colour> os_colour_box(window_id owner, colour first, shared_colours own = {});

struct font_choice : font_plan {
    colour ink = colours::black;
};
struct font_filter {
    bool fixed_only = false, scalable_only = false;
};
dialog<font_choice> os_font_box(window_id owner, const font_choice& first, font_filter offered = {});

} // namespace zalvor
