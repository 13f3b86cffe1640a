// Types garbage into a session: whatever is typed, the interpreter must answer and go on.
//
//     build/fuzz/session_fuzz -max_len=200 -timeout=20 corpus
#include "codes/err.h"
#include "core/exec.h"
#include "memory/heap/heapcheck.h"
#include "memory/heap/memory1.h"
#include "program/rtstart.h"
#include "session/io.h"
#include "zalvor.h"

#include <csignal>
#include <cstdint>
#include <sys/time.h>

using namespace zalvor;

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

struct all_typed {};
std::u32string typed;

line_read next_line(const line_request&) {
    if (typed.empty()) throw all_typed{};
    const std::size_t end = std::min(typed.find(U'\n'), typed.size());
    line_read line{line_status::line, typed.substr(0, end)};
    typed.erase(0, end + 1);
    return line;
}

void interrupt(int) { ws_interrupt_pending = true; }

void start() {
    static char name[] = "fuzz", size[] = "MAXWS=64M";
    static char* arguments[] = {name, size, nullptr};
    if (!rt_init_once(2, arguments, ZALVOR_CONSOLE)) std::abort();
    io.quit_on_input_error = false;
    io_input_hook = next_line;
    io_output_hook = [](std::u32string_view) {};
    std::signal(SIGALRM, interrupt);
    const itimerval every{{0, 100000}, {0, 100000}};
    setitimer(ITIMER_REAL, &every, nullptr);
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static const bool started = (start(), true);
    (void)started;
    typed = U")CLEAR\n";
    for (std::size_t i = 0; i < size; ++i) typed += words[data[i] % std::size(words)];
    try {
        exec_enter_main_loop();
    } catch (const all_typed&) {
    } catch (const apl_error&) {
    }
    ws_check_heaps();
    return 0;
}
