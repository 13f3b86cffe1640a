// A menu is plain data, a counted value that its owner changes freely: it is read each time that it opens.
#pragma once

#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/drawing/font.h"
#include "platform/windows/message.h"

#include <optional>

namespace zalvor {

struct menu_items;
using menu = std::shared_ptr<menu_items>;

struct menu_item {
    int id = 0;
    std::u32string text = {}; // & marks the mnemonic; what follows a tab stands at the right, and is only a text
    menu submenu = {};
    bool separator = false, ends_column = false; // the second: of a separator, which then is an upright line
    bool enabled = true, checked = false, radio = false;
    bool raised = false; // like a button
    image picture = {}, highlighted_picture = {}, disabled_picture = {};
    font face = {};
    std::optional<colour> ink = {}, ground = {};
};

struct menu_items {
    int id = 0; // for its owner to know it by
    std::vector<menu_item> items = {};
    bool highlights_first = false; // when it pops up, as after a key
};

// The bar lies in the frame of a plain window. Null takes it away. Set it again when its own items have changed.
// What follows a separator stands at its far end. The default of Alt with a letter, and of F10, opens it.
void os_set_menu_bar(window_id window, menu bar);
menu os_menu_bar(window_id window);

// Returns at once; `menu_closed` tells the end. False: it could not be shown, and nothing will come.
bool os_pop_up_menu(window_id owner, menu shown, point on_screen, alignment across = alignment::start);
bool os_pop_up_is_open(); // a menu, or the list of a combo
void os_close_pop_ups();

// To the window that has the bar, or to the owner.
// clang-format off
namespace msg {
struct menu_opening { menu which; }; // sent: its items may still be changed
struct menu_highlighted { int id; }; // sent
struct menu_chosen { int id; };      // queued
struct menu_closed {};               // queued after that, when the last has closed
// For an owner that shows a row of titles itself.
struct menu_sideways { bool forwards; }; // queued: Left or Right, where that neither opens nor closes a submenu
struct mouse_beside_menu { point on_screen; bool pressed; bool only_closes = false; }; // sent; else a press also acts there
} // namespace msg
// clang-format on

} // namespace zalvor
