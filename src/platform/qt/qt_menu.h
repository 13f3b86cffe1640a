// Menus, filled from their data each time that they open. Their owner gets msg::menu_chosen.
#pragma once

#include "platform/qt/qt_values.h"

class QWidget;

namespace zalvor::qt {

class menu_bar {
  public:
    virtual ~menu_bar() = default;
    virtual void set(const menu& model) = 0;
    virtual void place(rect to) = 0;
    virtual bool open(char32_t mnemonic) = 0; // 0: the first menu. False: none has that letter
};
std::unique_ptr<menu_bar> make_menu_bar(window_id owner, QWidget* frame);
int menu_bar_height();

void pop_up_menu(window_id owner, const menu& shown, point on_screen, alignment across);

} // namespace zalvor::qt
