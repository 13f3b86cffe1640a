/*
 * Reads from the X server what each key types at each level of each layout, and what the right Alt
 * key does. read_keyboard takes one picture over a connection that it closes again, puts the
 * active layout first, and returns a default keyboard if it can't read the map. latin_letter_on
 * keeps a connection open instead and looks up one key at a time.
 */
#include "platform/qt/keys/qt_keymap.h"

#include <X11/XKBlib.h>
#include <X11/Xutil.h>
#include <X11/keysym.h>
#include <algorithm>
#include <map>
#include <memory>
#include <set>

namespace zalvor::qt {

namespace {

// Characters whose keys have a name that is older than their number. Latin letters and signs have their own.
const std::map<KeySym, char32_t> old_names = {
    {0x08BC, U'≤'}, {0x08BD, U'≠'}, {0x08BE, U'≥'}, {0x08DC, U'∩'}, {0x08DD, U'∪'}, {0x08DA, U'⊂'},
    {0x08DB, U'⊃'}, {0x08DE, U'∧'}, {0x08DF, U'∨'}, {0x08FB, U'←'}, {0x08FC, U'↑'}, {0x08FD, U'→'},
    {0x08FE, U'↓'}, {0x0BA8, U'∨'}, {0x0BA9, U'∧'}, {0x0BC0, U'¯'}, {0x0BC2, U'⊥'}, {0x0BC3, U'∩'},
    {0x0BC4, U'⌊'}, {0x0BCA, U'∘'}, {0x0BCC, U'⎕'}, {0x0BCE, U'⊤'}, {0x0BCF, U'○'}, {0x0BD3, U'⌈'},
    {0x0BD6, U'∪'}, {0x0BD8, U'⊃'}, {0x0BDA, U'⊂'}, {0x0BDC, U'⊣'}, {0x0BFC, U'⊢'}, {XK_EuroSign, U'€'}};

const std::map<KeySym, char32_t> accents = {{XK_dead_grave, U'`'},   {XK_dead_acute, U'´'},  {XK_dead_circumflex, U'^'},
                                            {XK_dead_tilde, U'~'},   {XK_dead_macron, U'¯'}, {XK_dead_diaeresis, U'¨'},
                                            {XK_dead_cedilla, U'¸'}, {XK_dead_caron, U'ˇ'}};

// Symbols from 0x01000000 up carry their character's number: 0x01002264 is U+2264, '≤'. Those up
// to 0xFF are the character itself. Between them lie the dead keys, which are flagged, and the old
// names; whatever is in neither table, such as Return, gives 0.
typed_character typed_by(KeySym symbol) {
    constexpr KeySym by_number = 0x01000000, last_latin = 0xFF;
    if (symbol >= by_number) return {char32_t(symbol - by_number)};
    if (symbol <= last_latin) return {char32_t(symbol)};
    if (const auto accent = accents.find(symbol); accent != accents.end()) return {accent->second, true};
    const auto found = old_names.find(symbol);
    return {found == old_names.end() ? 0 : found->second};
}

// A key that has fewer layouts than others begins again.
KeySym symbol_on(XkbDescPtr map, int key, int level, int layout) {
    const int layouts = XkbKeyNumGroups(map, key);
    // A key without symbols has no layouts, and the remainder below would divide by zero.
    if (layouts == 0) return NoSymbol;
    const int own = layout % layouts;
    // The macro checks no bounds, so a level that the key lacks must be caught here.
    return level < XkbKeyGroupWidth(map, key, own) ? XkbKeySymEntry(map, key, level, own) : NoSymbol;
}

// Joins the modifiers that the key sets in its layouts. If in one of them its first level has no
// action or another kind of action, the answer is 0 for the whole key.
unsigned modifiers_of(XkbDescPtr map, int key) {
    unsigned all = 0;
    for (int layout = 0; layout < XkbKeyNumGroups(map, key); ++layout) {
        const XkbAction* const first = XkbKeyActionEntry(map, key, 0, layout);
        if (!first || first->type != XkbSA_SetMods) return 0;
        all |= first->mods.mask;
    }
    return all;
}

keyboard::layout read_layout(XkbDescPtr map, int which) {
    keyboard::layout layout{};
    for (int key = map->min_key_code; key <= map->max_key_code; ++key)
        for (int level = 0; level < keyboard::levels; ++level)
            layout[std::size_t(key)][std::size_t(level)] = typed_by(symbol_on(map, key, level, which));
    return layout;
}

bool is_letter(KeySym symbol) {
    constexpr KeySym capital_sharp_s = 0x01001E9E;
    KeySym small = symbol, capital = symbol;
    XConvertCase(symbol, &small, &capital);
    // The two forms of sharp s count as letters whatever XConvertCase makes of them.
    return small != capital || symbol == XK_ssharp || symbol == capital_sharp_s;
}

std::bitset<keyboard::keys> letters_with_altgr(XkbDescPtr map, bool shift, int which) {
    // Has to be complete before the second loop, as a letter may stand on a later key. Where
    // AltGr+A types 'ą' and no key does without AltGr, that key is marked; where it merely types
    // 'a' again, it isn't.
    std::set<KeySym> others;
    for (int key = map->min_key_code; key <= map->max_key_code; ++key)
        for (const int level : {keyboard::plain, keyboard::with_shift})
            others.insert(symbol_on(map, key, level, which));
    std::bitset<keyboard::keys> letters;
    for (int key = map->min_key_code; key <= map->max_key_code; ++key) {
        const KeySym symbol = symbol_on(map, key, keyboard::with_altgr + shift, which);
        letters[std::size_t(key)] = is_letter(symbol) && !others.contains(symbol);
    }
    return letters;
}

} // namespace

keyboard read_keyboard() {
    const std::unique_ptr<Display, decltype(&XCloseDisplay)> x(XOpenDisplay(nullptr), XCloseDisplay);
    if (!x) return {};
    const auto forget = [](XkbDescPtr map) { XkbFreeKeyboard(map, XkbAllComponentsMask, True); };
    // The actions must be asked for by name, since the client's part of the map leaves them out
    // and modifiers_of would find none. The map is declared after the connection and so is freed
    // before it closes.
    const std::unique_ptr<XkbDescRec, decltype(forget)> map(
        XkbGetMap(x.get(), XkbAllClientInfoMask | XkbKeyActionsMask, XkbUseCoreKbd), forget);
    XkbStateRec state{};
    if (!map || XkbGetState(x.get(), XkbUseCoreKbd, &state) != Success) return {};
    int layouts = 0;
    for (int key = map->min_key_code; key <= map->max_key_code; ++key)
        layouts = std::max<int>(layouts, XkbKeyNumGroups(map.get(), key));
    keyboard found;
    // With three layouts and the last one active, they are read in the order 2, 0, 1.
    for (int i = 0; i < layouts; ++i) found.layouts.push_back(read_layout(map.get(), (state.group + i) % layouts));
    const KeySym right_alt = symbol_on(map.get(), right_alt_key, 0, state.group);
    found.right_alt_is_alt = right_alt == XK_Alt_R || right_alt == XK_Meta_R;
    // Where the right Alt is a plain Alt, it selects no level, and the letters stay unmarked.
    if (!found.right_alt_is_alt)
        for (const bool shift : {false, true}) found.letters[shift] = letters_with_altgr(map.get(), shift, state.group);
    found.right_alt_modifiers = modifiers_of(map.get(), right_alt_key);
    return found;
}

char latin_letter_on(int key) {
    static Display* const x = XOpenDisplay(nullptr); // it keeps the layouts, and hears by itself of others
    if (!x) return 0;
    // Reading what has arrived lets Xlib learn of a changed map before the lookup; the events
    // themselves aren't used.
    for (XEvent news; XPending(x);) XNextEvent(x, &news);
    // The first layout with a letter from a to z on this key decides, so a key that types Cyrillic
    // in one layout can still answer from another. The letter comes back as a capital: 'c' gives
    // 'C'.
    for (int layout = 0; layout < XkbNumKbdGroups; ++layout) {
        const KeySym symbol = XkbKeycodeToKeysym(x, KeyCode(key), layout, keyboard::plain);
        if (symbol >= XK_a && symbol <= XK_z) return char(symbol - XK_a + XK_A);
    }
    return 0;
}

} // namespace zalvor::qt
