// Keys of our own for the symbols of APL, with the right Alt key, where the desktop's keyboard doesn't type them.
#pragma once

#include "platform/qt/keys/qt_keymap.h"

#include <string>

namespace zalvor::qt {

struct symbol_key {
    int key;
    bool shift;
    char32_t symbol; // 0: it does nothing
};
std::vector<symbol_key> symbol_keys_on(const keyboard& desktop); // none: it types APL by itself

unsigned number_of_symbol(char32_t symbol); // below 128: a key event has 7 bits to carry it, see qt_right_alt.cpp
char32_t symbol_numbered(unsigned number);

std::u32string key_for_character(char32_t c); // as users read it; empty when none types it

} // namespace zalvor::qt
