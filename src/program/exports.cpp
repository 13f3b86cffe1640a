// The library's entry points; everything behind them is internal.
#include "core/exec.h"
#include "platform/process.h"
#include "program/rtstart.h"
#include "zalvor.h"

#include <future>

int Zalvor_Initialize(int argc, char** argv, unsigned options) { return zalvor::rt_init_once(argc, argv, options); }

int Zalvor_LoadWorkspace(const char* path) { return path && zalvor::rt_load_workspace(path, false); }

void Zalvor_RunLX(void) {
    zalvor::rt_load_first_workspace();
    zalvor::exec_enter_main_loop();
}

int engine_start(void) {
    // The promise belongs to both threads: either may be the last to look at it.
    const auto started = std::make_shared<std::promise<int>>();
    std::future<int> answer = started->get_future();
    const bool runs = zalvor::os_start_thread(zalvor::interpreter_stack, [started] {
        std::string program = zalvor::os_program_path();
        char* arguments[] = {program.data()};
        const int ready = Zalvor_Initialize(1, arguments, ZALVOR_CONSOLE);
        started->set_value(ready);
        if (ready) Zalvor_RunLX();
    });
    return runs && answer.get();
}
