// What the fuzz targets that type into a session share. A line that finds a wrong answer prints WRONG.
#pragma once

#include "codes/err.h"
#include "codes/host_exit.h"
#include "core/exec.h"
#include "memory/heap/memory1.h"
#include "memory/heapcheck.h"
#include "program/rtstart.h"
#include "runtime/text/utf.h"
#include "session/io.h"
#include "session/streams/standard_output.h"
#include "zalvor.h"

#include <csignal>
#include <cstdint>
#include <sys/mman.h>
#include <sys/time.h>
#include <unistd.h>

namespace zalvor::fuzz {

inline std::u32string typed;

inline line_read next_line(const line_request&) {
    if (typed.empty()) throw host_exit{};
    const std::size_t end = std::min(typed.find(U'\n'), typed.size());
    line_read line{line_status::line, typed.substr(0, end)};
    typed.erase(0, end + 1);
    return line;
}

inline void interrupt(int) { ws_interrupt_pending = true; }

inline void start() {
    static char name[] = "fuzz", size[] = "MAXWS=64M";
    static char* arguments[] = {name, size, nullptr};
    if (!rt_init_once(2, arguments, ZALVOR_CONSOLE)) std::abort();
    io.quit_on_input_error = false;
    io_input_hook = next_line;
    static struct : session_face {
        void written(std::u32string_view text) override {
            if (text.starts_with(U"WRONG")) std::abort();
        }
    } reader;
    sess_remove_face(io_standard_output());
    sess_add_face(reader);
    std::signal(SIGALRM, interrupt);
    const itimerval every{{0, 100000}, {0, 100000}};
    setitimer(ITIMER_REAL, &every, nullptr);
}

// The lines meet a clear workspace, which must be sound afterwards.
inline int type_lines(const std::u32string& lines) {
    [[maybe_unused]] static const bool started = (start(), true);
    typed = U")CLEAR\n" + lines;
    try {
        exec_enter_main_loop();
    } catch (const host_exit&) {
    } catch (const apl_error&) {
    }
    ws_check_heaps();
    return 0;
}

// For the readers: the input is in the file named f, in b as bytes, and in t as text with a few wide characters.
inline int type_lines_about(const std::uint8_t* data, std::size_t size, const std::u32string& lines) {
    static const int file = memfd_create("input", 0);
    if (ftruncate(file, 0) != 0 || pwrite(file, data, size, 0) < 0) std::abort();
    return type_lines(U"f←'/proc/self/fd/" + utf32_from_utf8(std::to_string(file)) +
                      U"' ⋄ n←f ⎕NTIE ¯1 0 ⋄ b←⎕NREAD n 83,⎕NSIZE n ⋄ ⎕NUNTIE n\n"
                      U"t←⎕UCS((¯1+⍳250),8232 9075 55296 65535 128512 1114111)[1+256|b]\n" +
                      lines);
}

} // namespace zalvor::fuzz
