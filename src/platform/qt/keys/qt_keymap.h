// What the keys of the desktop's keyboard type, as it is at this moment. Keys have the numbers that X gives them.
#pragma once

#include <array>
#include <bitset>
#include <vector>

namespace zalvor::qt {

constexpr int right_alt_key = 108;

struct typed_character {
    char32_t character = 0;  // 0: it types none
    bool with_space = false; // an accent, which waits for its letter
    bool operator==(const typed_character&) const = default;
};

struct keyboard {
    enum level { plain, with_shift, with_altgr, with_altgr_and_shift, levels };
    static constexpr int keys = 256;
    using layout = std::array<std::array<typed_character, levels>, keys>;

    std::vector<layout> layouts;      // that of the moment first; none: there is no keyboard
    std::bitset<keys> letters[2];     // keys with a letter that only Alt Gr gives, as ą; [1]: with Shift, too
    bool right_alt_is_alt = false;    // as on US keyboards; on most others it is Alt Gr
    unsigned right_alt_modifiers = 0; // while it is down, other keys have one of them in their state; 0: none
};
keyboard read_keyboard();
char latin_letter_on(int key); // in the first layout that has one there; 0: none has

} // namespace zalvor::qt
