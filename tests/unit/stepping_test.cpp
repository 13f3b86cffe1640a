// Stepping through code as a tracer does: at each prompt somebody says how the stopped level goes on.
#include "core/exec.h"
#include "core/functions/siwalk.h"
#include "core/functions/stepping.h"
#include "memory/heap/memory1.h"
#include "runtime/attention.h"
#include "runtime/text/utf.h"
#include "session/io.h"
#include "session/streams/session_stream.h"
#include "spaces/wsinit.h"

#include <fcntl.h>
#include <gmock/gmock.h>

using namespace zalvor;

namespace {

std::string keys; // o: over, i: into, u: out, g: on
std::vector<std::u32string> lines;
std::string places; // where each step has stopped

// As in g[2]; - when nothing is suspended.
std::string place() {
    const std::vector<std::u16string> levels = thr_si_display(false);
    if (levels.empty()) return "-";
    const std::string line = utf8_from_utf16(levels[0]);
    return line.substr(line.find('.') + 1, line.find(']') - line.find('.'));
}

// A line that shows this word is the last before an interrupt.
struct interrupting_face : session_face {
    void written(std::u32string_view text) override {
        if (text.find(U"now") != text.npos) rt_attention.line_stop = true;
    }
};

line_read type(const line_request&) {
    if (!lines.empty()) {
        const std::u32string line = lines.front();
        lines.erase(lines.begin());
        if (lines.empty()) si_follow_next_line();
        return {line_status::line, line};
    }
    places += place() + " ";
    if (keys.empty() || places.ends_with("- ")) {
        std::fputs(places.c_str(), stderr);
        std::_Exit(0);
    }
    const char key = keys.front();
    keys.erase(0, 1);
    si_ask_step(thr_self(), key == 'o' ? step::over : key == 'i' ? step::into : key == 'u' ? step::out : step::on);
    return {line_status::paused, {}}; // the session looks whether there is something else to do
}

void play(std::vector<std::u32string> typed, std::string steps) {
    static interrupting_face interrupter;
    ws_clear_workspace();
    ws_set_stress(1);
    io_session_stream().add(interrupter);
    io.quit_on_input_error = false;
    lines = std::move(typed), keys = std::move(steps);
    io_input_hook = type, io_input_descriptor = open("/dev/null", O_RDONLY);
    exec_enter_main_loop();
}

} // namespace

TEST(stepping, stops_where_the_key_says) {
    const std::u32string f = U"⎕FX'r←f x' 'r←g x' 'r←r+g 1' '⍝' ':If r>0' 'r←-r' ':End'",
                         w = U"⎕FX'w' ':If 1' '⎕←''now'' ⋄ z←⎕DL 0.001' ':Else' '∘' ':EndIf' '⎕←''now''' ':If 0' '∘' "
                             U"':Else' '⎕←1' ':EndIf'",
                         g = U"⎕FX'r←g y' 'r←y' 'r←h r'", h = U"⎕FX'r←h y' 'r←y'", d = U"2 ⎕FIX'd←{' 'a←⍵' 'g a' '}'",
                         b = U"⎕FX'r←b x' 'r←x' 'r←{⍵<10:⍵+0 ⋄ ∇⍵-1}x' 'r←r+1'",
                         i = U"2 ⎕FIX'i←{' 'a←⍵' '{' 'b←⍵' 'b' '}a' '}'";
    const std::u32string too_late = U"⎕←'now'"; // no line follows: the next one typed isn't meant
    const struct {
        std::u32string line;
        std::string keys, places;
    } cases[] = {
        {U"f 5", "oooooo", "f[1] f[2] f[3] f[4] f[5] f[6] f[0] "},
        {U"f 5", "ioooo", "f[1] g[1] g[2] g[0] f[2] f[3] "},
        {U"f 5", "iuu", "f[1] g[1] f[2] - "},
        {U"f 5", "iiiug", "f[1] g[1] g[2] h[1] g[0] - "},
        {U"f 5", "g", "f[1] - "},
        {U"w", "ggg", "w[1] w[3] w[7] - "}, // the clause that was interrupted at :Else has ended
        {U"1+f¨5 6", "ug", "f[1] - "},
        {U"d 3", "oo", "d[0] d[1] d[2] "},
        {U"d 3", "ooiug", "d[0] d[1] d[2] g[1] - "},
        {U"b 10", "oiiuog", "b[1] b[2] b[2] b[2] b[3] b[0] - "},
        {U"i 3", "ooiooo", "i[0] i[1] i[5] i[2] i[3] i[4] - "},
        {U"⊢{⍵+1}g 3", "iig", "g[1] g[2] h[1] - "},
        {U"{1+{⍵+1}⍵}g 3", "oooiu", "g[1] g[2] g[0] {}[0] {}[0] - "},
    };
    for (const auto& c : cases)
        EXPECT_EXIT(play({f, g, h, d, w, b, i, too_late, U"z←h 1", c.line}, c.keys), testing::ExitedWithCode(0),
                    testing::EndsWith(c.places))
            << utf8_from_utf32(c.line) << " with " << c.keys;
}
