// Types garbage into a session: whatever is typed, the interpreter must answer and go on.
//
//     build/fuzz/session_fuzz -max_len=200 -timeout=20 corpus
#include "typing.h"

namespace {

// Bytes stand for what makes up APL lines, so that garbage is often nearly right. No system command, and of the ⎕ names
// none that reaches out of the workspace.
const char32_t* const words[] = {
    U"\n",        U" ",        U"x",          U"y",       U"f",        U"0",
    U"1",         U"2",        U"3.5",        U"¯1",      U"'a'",      U"'bc'",
    U"''",        U"⍬",        U"(",          U")",       U"[",        U"]",
    U"{",         U"}",        U"{",          U"}",       U"⋄",        U":",
    U"::",        U"←",        U"→",          U"⍺",       U"⍵",        U"∇",
    U"⍺⍺",        U"⍵⍵",       U"∇∇",         U";",       U".",        U"#",
    U"##",        U"⍝",        U"'",          U"⎕IO",     U"⎕ML",      U"⎕CT",
    U"⎕TRAP",     U"⎕FX",      U"⎕NS",        U"⎕LC",     U"⎕XYZ",     U"⍎",
    U"⍕",         U"+",        U"-",          U"×",       U"÷",        U"⌈",
    U"⌊",         U"*",        U"|",          U"!",       U"~",        U"∧",
    U"∨",         U"<",        U"=",          U"≠",       U"≡",        U"≢",
    U"⍴",         U",",        U"⍪",          U"⍳",       U"↑",        U"↓",
    U"⍒",         U"⍋",        U"⍉",          U"⌽",       U"⊖",        U"∊",
    U"⊥",         U"⊤",        U"⊂",          U"⊃",       U"∪",        U"∩",
    U"⍷",         U"⌷",        U"∘",          U"/",       U"⌿",        U"\\",
    U"⍀",         U"¨",        U"⍣",          U"⍨",       U"⊆",        U"⍥",
    U"⊣",         U"⊢",        U"⍠",          U"⍤",       U"⌸",        U"⌺",
    U"⍸",         U"@",        U":If ",       U":EndIf",  U":Else",    U":While ",
    U":EndWhile", U":Repeat",  U":Until ",    U":For ",   U" :In ",    U":EndFor",
    U":Select ",  U":Case ",   U":EndSelect", U":Trap ",  U":EndTrap", U":With ",
    U":EndWith",  U":Leave",   U":Continue",  U":Return", U":GoTo ",   U":AndIf ",
    U":OrIf ",    U":ElseIf ", U":End",       U"⎕",       U"€",        U"⎕FX'r←f x' '",
    U"a.b",       U"L:",       U"{0::9⋄",
};

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    std::u32string lines;
    for (std::size_t i = 0; i < size; ++i) lines += words[data[i] % std::size(words)];
    return zalvor::fuzz::type_lines(lines);
}
