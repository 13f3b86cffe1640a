// What lies round the pages of a sheet: its tabs, or a wizard's line, and its buttons. The frame knows which buttons
// show and which can be pressed, but not what they do.
#pragma once

#include "parts/tabs/tab_row.h"

#include <array>

namespace zalvor {

enum class sheet_button { back, next, finish, ok, cancel, apply, help, count }; // from the left

struct wizard_buttons {
    bool back = false, next = false, finish = false;
};

struct sheet_contents {
    rect bounds; // of all that the sheet shows
    font face;
    std::vector<tab_face> pages;
    int chosen = 0; // by its id
    bool is_wizard = false;
    bool has_apply = false, is_changed = false;
    bool has_help = false, page_has_help = false;
};

struct sheet_frame {
    tab_row tabs;
    wizard_buttons wizard;
    std::u32string finish_text, ok_text; // empty: the usual one
    bool cancel_to_close = false;

    void make_buttons(window_id sheet, procedure of_each);  // a window's number is its sheet_button
    void arrange(window_id sheet, sheet_contents contents); // after any change to the sheet, its pages, or this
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
    int arrange_buttons(const sheet_contents& contents, rect within); // answers their top
};

} // namespace zalvor
