// What lies round the pages of a PropertySheet: its tabs, or a wizard's line, and its buttons. These are stock controls
// without objects. The frame knows which of them show and which can be pressed, but not what they do.
#pragma once

#include "gui/tabs/tab_row.h"

#include <array>

namespace zalvor {

enum class sheet_button { back, next, finish, ok, cancel, apply, help, count }; // from the left

struct wizard_buttons {
    bool back = false, next = false, finish = false;
};

struct sheet_frame {
    tab_row tabs;
    wizard_buttons wizard;
    std::u32string finish_text; // empty: the usual one
    bool cancel_to_close = false;

    void make_buttons(object_number sheet, procedure of_each); // a window's number is its sheet_button
    void arrange(object_number sheet);                         // after any change to the sheet, its pages, or this
    void show_usual() const;
    void paint_line(canvas& on) const;

    rect page_area() const { return area; }
    window_id window_of(sheet_button which) const { return buttons[std::size_t(which)]; }
    bool can_press(sheet_button which) const;
    std::vector<sheet_button> pressable() const;
    std::optional<sheet_button> focused() const;
    sheet_button usual() const; // the one that Enter presses

  private:
    std::array<window_id, std::size_t(sheet_button::count)> buttons{};
    rect area, line;
    bool is_wizard = false;

    std::u32string caption_of(sheet_button which) const;
    int arrange_buttons(object_number sheet, rect within); // answers their top
};

bool psheet_is_wizard(object_number sheet);
std::vector<object_number> psheet_pages(object_number sheet);

} // namespace zalvor
