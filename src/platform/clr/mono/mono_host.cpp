// libzalvor-dotnet.so: starts the runtime of .NET, and its half of the bridge. It is loaded when .NET is first needed,
// so all else works where the runtime isn't installed.
#include "platform/clr/bridge.h"
#include "platform/environment.h"

#include <cfenv>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <dlfcn.h>
#include <langinfo.h>
#include <mono/jit/jit.h>
#include <mono/metadata/assembly.h>
#include <mono/metadata/debug-helpers.h>
#include <mono/metadata/mono-config.h>
#include <string_view>

namespace {

constexpr std::size_t reason_size = 256;

// An exception on a thread of .NET's own ends that thread alone.
constexpr const char* settings =
    "<configuration><runtime><legacyUnhandledExceptionPolicy enabled=\"1\"/></runtime></configuration>";

struct keeps_surroundings { // the runtime changes them as it starts
    fenv_t numbers;
    struct sigaction quit;
    zalvor::kept_locale locale;
    keeps_surroundings() {
        fegetenv(&numbers);
        sigaction(SIGQUIT, nullptr, &quit);
    }
    ~keeps_surroundings() {
        sigaction(SIGQUIT, &quit, nullptr);
        fesetenv(&numbers);
    }
};

// From here .NET has its usual encoding, for which it asks once. What isn't told, or isn't installed, is UTF-8.
void enter_users_encoding() {
    constexpr std::string_view ascii = "ANSI_X3.4-1968";
    if (!std::setlocale(LC_CTYPE, "") || nl_langinfo(CODESET) == ascii) std::setlocale(LC_CTYPE, "C.UTF-8");
}

MonoDomain* start_runtime(const char* domain_name) {
    // Else collections stop threads by signals, and end their sleeps.
    const zalvor::passing_variables setting(zalvor::environment_variables{{"MONO_THREADS_SUSPEND", "coop"}});
    mono_set_signal_chaining(true); // our handlers get the faults that are not .NET's
    mono_config_parse(nullptr);
    mono_config_parse_memory(settings);
    return mono_jit_init_version(domain_name, "v4.0.30319");
}

} // namespace

extern "C" __attribute__((visibility("default"))) zalvor::clr_entry zalvor_clr_start(const zalvor::clr_host* host,
                                                                                     const char* folder, char* why) {
    const auto fail = [&](const char* reason) {
        std::snprintf(why, reason_size, "%s", reason);
        return nullptr;
    };
    const keeps_surroundings kept;
    dlopen("libmonosgen-2.0.so.1", RTLD_NOW | RTLD_NOLOAD | RTLD_GLOBAL); // its own libraries look there for symbols
    enter_users_encoding();
    MonoDomain* const domain = start_runtime(host->domain_name);
    if (!domain) return fail("The runtime did not start");
    mono_domain_set_config(domain, folder, "zalvor.config"); // some assemblies ask for its name, if not for the file
    char path[4096];
    std::snprintf(path, sizeof path, "%s/Zalvor.Bridge.dll", folder);
    MonoAssembly* const assembly = mono_domain_assembly_open(domain, path);
    if (!assembly) return fail("Zalvor.Bridge.dll is missing");
    MonoClass* const bridge = mono_class_from_name(mono_assembly_get_image(assembly), "Zalvor", "Bridge");
    MonoMethod* const start = bridge ? mono_class_get_method_from_name(bridge, "Start", 1) : nullptr;
    if (!start) return fail("Zalvor.Bridge.dll is another library");
    void* arguments[] = {&host};
    MonoObject* exception = nullptr;
    MonoObject* const entry = mono_runtime_invoke(start, nullptr, arguments, &exception);
    if (exception) return fail("The start of Zalvor.Bridge.dll failed");
    const auto found = *static_cast<zalvor::clr_entry*>(mono_object_unbox(entry));
    struct sigaction nothing = {};
    nothing.sa_handler = [](int) {};
    sigaction(SIGURG, &nothing, nullptr); // it only wakes a thread that is to end its call: see Interrupts.cs
    return found ? found : fail("Zalvor.Bridge.dll belongs to another version");
}
