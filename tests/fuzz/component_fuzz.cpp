// Takes the bytes as a component file and works on it; then as the file of an external variable, and as
// one to be mapped. Whatever they are, the answer is a value or an APL error.
//
//     build/fuzz/component_fuzz -max_len=9000 -timeout=20 corpus        (put some real files into the corpus)
#include "codes/err.h"
#include "core/exec.h"
#include "memory/heap/heapcheck.h"
#include "program/rtstart.h"
#include "session/io.h"
#include "zalvor.h"

#include <filesystem>
#include <fstream>
#include <unistd.h>
#include <vector>

using namespace zalvor;

namespace {

// A header that tells of millions of lost components is rightly answered with as many: that would only take time.
const std::vector<std::u32string> lines = {
    U"{}3002⌶0 ⋄ few←0",
    U"'f.' ⎕FSTIE 1 ⋄ few←1000>--/2↑⎕FSIZE 1 ⋄ ⎕FUNTIE 1",
    U"{}'force' ⎕FCHK⍣few⊢'f.'",
    U"'f.' ⎕FTIE 1",
    U"{}{0::0 ⋄ ⍕⎕FREAD 1 ⍵}¨⍳20",
    U"{}(⎕FHIST 1)(⎕FRDAC 1)",
    U"(⍳50) ⎕FAPPEND 1",
    U"'x' ⎕FREPLACE 1,⊃⎕FSIZE 1",
    U"⎕FDROP 1 2",
    U"{}⎕FRESIZE⍣few⊢1",
    U"⎕FUNTIE 1",
    U"{}'rebuild' ⎕FCHK⍣few⊢'f.'",
    U"'f.' ⎕XT 'v' ⋄ {}⍕v ⋄ v←⍳9",
    U"{}⎕EX 'v'",
    U"{}⍕⎕MAP 'f'",
};

struct all_typed {};
std::size_t typed = 0;

line_read next_line(const line_request&) {
    if (typed == lines.size()) throw all_typed{};
    return {line_status::line, lines[typed++]};
}

void start() {
    static char name[] = "fuzz", size[] = "MAXWS=64M";
    static char* arguments[] = {name, size, nullptr};
    if (!rt_init_once(2, arguments, ZALVOR_CONSOLE)) std::abort();
    io.quit_on_input_error = false;
    io_input_hook = next_line;
    io_output_hook = [](std::u32string_view) {};
}

// In memory, where syncing costs nothing. The fuzzer's own paths must stay as they are between the runs.
class in_own_folder {
    const std::filesystem::path before = std::filesystem::current_path();
    const std::filesystem::path folder = "/dev/shm/zalvor-fuzz-" + std::to_string(getpid());

  public:
    in_own_folder() {
        create_directory(folder);
        current_path(folder);
    }
    ~in_own_folder() {
        current_path(before);
        remove_all(folder);
    }
};

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    static const bool started = (start(), true);
    (void)started;
    const in_own_folder here;
    std::ofstream("f", std::ios::binary).write(reinterpret_cast<const char*>(data), std::streamsize(size));
    typed = 0;
    try {
        exec_enter_main_loop();
    } catch (const all_typed&) {
    }
    ws_check_heaps();
    return 0;
}
