// The library's entry points; everything behind them is internal.
#include "com/component_search.h"
#include "com/home_thread.h"
#include "com/link/embedded_session.h"
#include "core/exec.h"
#include "core/threads/sync.h"
#include "dotnet/net_callbacks.h"
#include "files/bound/bound_start.h"
#include "native/iface/na_iface.h"
#include "platform/clr/clr.h"
#include "platform/process.h"
#include "program/engine.h"
#include "program/rtstart.h"
#include "runtime/settings/cmdline.h"
#include "session/io.h"
#include "zalvor.h"

int Zalvor_Initialize(int argc, char** argv, unsigned options) { return zalvor::rt_init_once(argc, argv, options); }

int Zalvor_LoadWorkspace(const char* path) { return path && zalvor::rt_load_workspace(path, false); }

void Zalvor_RunLX(void) {
    zalvor::rt_load_first_workspace(true);
    if (zalvor::rt_switches.embedded) zalvor::link_serve_starter();
    zalvor::exec_enter_main_loop();
}

ZALVOR_EXPORT int32_t Zalvor_CreateObject(const char* class_name, zalvor_object** made) {
    std::int32_t status = ZALVOR_E_FAIL;
    *made = nullptr;
    try {
        zalvor::com_do_at_home([&] {
            zalvor::com_found found = zalvor::com_find_class(class_name, zalvor::gui_instance_mode::existing_first);
            *made = found.object.give();
            if (*made) return void(status = ZALVOR_S_OK);
            status = found.status < 0 ? found.status : ZALVOR_CLASS_UNKNOWN;
        });
    } catch (...) {
        return ZALVOR_E_FAIL;
    }
    return status;
}

ZALVOR_EXPORT int32_t Zalvor_ServeObjects(double seconds) {
    try {
        zalvor::com_serve_others(seconds);
        return ZALVOR_S_OK;
    } catch (...) {
        return ZALVOR_E_FAIL;
    }
}

const zalvor_functions* Zalvor_GetInterpreterFunctions(void) {
    zalvor::iface_engine_starter = [](void* given) -> int {
        static_assert(sizeof(zalvor_start_block) == sizeof(zalvor::rt_start_block));
        auto& block = *static_cast<zalvor::rt_start_block*>(given);
        block.flags |= block.enter_loop | block.runtime_session;
        return zalvor::rt_engine_start_block(block);
    };
    return &zalvor::interp_functions_table;
}

// For Zalvor.Bridge.dll in a program of .NET, see Engine.cs. The calling thread becomes the interpreter's; `ready` gets
// what the bridge needs of us, or null. The settings are such as a user types behind the interpreter's name.
extern "C" ZALVOR_EXPORT void Zalvor_RunForDotnet(void* entry, const char* workspace, const char* settings,
                                                  void (*ready)(const void* services)) {
    constexpr unsigned options = ZALVOR_NO_POPUPS | ZALVOR_SHOW_OUTPUT;
    if (zalvor::clr_is_hosted()) return ready(nullptr); // by another AppDomain
    const void* const services = zalvor::clr_be_hosted(entry, zalvor::net_run_apl_callback);
    std::vector<std::string> words = zalvor::bind_words_of(settings);
    words.insert(words.begin(), zalvor::os_program_path());
    std::vector<char*> arguments;
    for (std::string& each : words) arguments.push_back(each.data());
    const bool runs = zalvor::rt_init_once(int(arguments.size()), arguments.data(), options) &&
                      zalvor::rt_load_workspace(workspace, false);
    zalvor::os_keep_objects_at_exit();
    zalvor::io.nobody_types = true; // the program's input may have ended: that isn't its own end
    ready(runs ? services : nullptr);
    if (!runs) return zalvor::sync_forget_own_thread();
    zalvor::io_first_expression = U"{∇⎕DL⍵}1E6"; // in place of the latent expression: it serves the program's calls
    zalvor::exec_enter_main_loop();
}

int engine_start(void) {
    using zalvor::rt_start_block;
    rt_start_block block{.flags = ZALVOR_CONSOLE | rt_start_block::load_workspace | rt_start_block::enter_loop};
    return zalvor::rt_engine_start_block(block);
}

// A host may end the process while threads of ours still run. So nothing of ours is destroyed then: each static object
// asks for that here, and not in the C library.
extern "C" [[gnu::visibility("hidden")]] int __cxa_atexit(void (*)(void*), void*, void*) noexcept { return 0; }
