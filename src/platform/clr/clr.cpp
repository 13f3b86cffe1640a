#include "platform/clr/clr.h"

#include "platform/clr/inner/bridge.h"
#include "platform/memory.h"
#include "platform/process.h"

#include <algorithm>
#include <cfenv>
#include <cstdlib>
#include <dlfcn.h>
#include <string>

namespace zalvor {

namespace {

clr_entry entry = nullptr;
bool hosted = false;

const clr_host& services(clr_callback_routine run_apl) {
    static const clr_host host{
        .grow = clr_grow, .free = clr_free, .run_apl = run_apl, .prefer_large_pages = os_prefer_large_pages};
    return host;
}

std::string start(clr_callback_routine run_apl) {
    if (hosted) return {};
    const clr_host& host = services(run_apl);
    const std::string library = os_library_path(), folder = library.substr(0, library.rfind('/'));
    void* const bridge = dlopen((folder + "/libzalvor-dotnet.so").c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!bridge) {
        const std::string reason = dlerror();
        const bool no_runtime = reason.find("libmonosgen") != reason.npos;
        return no_runtime ? "The package libmonosgen-2.0-1 is missing" : reason;
    }
    char why[256] = {};
    const auto starter = reinterpret_cast<clr_starter>(dlsym(bridge, clr_starter_name));
    entry = starter ? starter(&host, folder.c_str(), why) : nullptr;
    return entry ? std::string() : why;
}

// The largest message of this thread that has gone, for the next one: fresh pages cost more than to copy an array.
struct spare_memory {
    static constexpr std::int64_t most = 16 << 20;
    std::byte* bytes = nullptr;
    std::int64_t room = 0;

    ~spare_memory() { std::free(bytes); }
    void exchange(clr_message& with) {
        std::swap(bytes, with.bytes);
        std::swap(room, with.room);
    }
};
thread_local spare_memory spare;

} // namespace

void clr_grow(clr_message* message, std::int64_t room) noexcept {
    constexpr std::int64_t least = 256;
    if (!message->bytes) spare.exchange(*message);
    if (message->room >= room) return;
    const std::int64_t wanted = std::max({least, room, message->room * 2});
    void* const larger = std::realloc(message->bytes, std::size_t(wanted));
    if (!larger) std::abort(); // .NET cannot go on either
    message->bytes = static_cast<std::byte*>(larger);
    message->room = wanted;
}

void clr_free(clr_message* message) noexcept {
    if (message->room > spare.room && message->room <= spare.most) spare.exchange(*message);
    std::free(message->bytes);
    *message = {};
}

const void* clr_be_hosted(void* its_entry, clr_callback_routine run_apl) {
    entry = reinterpret_cast<clr_entry>(its_entry);
    hosted = true;
    return &services(run_apl);
}

bool clr_is_hosted() { return hosted; }

void clr_look_in() {
    clr_message nothing, answer;
    entry(std::int32_t(clr_operation::none), &nothing, &answer);
}

const std::string& clr_start(clr_callback_routine run_apl) {
    static const std::string complaint = start(run_apl);
    return complaint;
}

std::int32_t clr_call(clr_operation operation, const clr_message& request, clr_message& answer) {
    const std::int32_t status = entry(std::int32_t(operation), &request, &answer);
    std::feclearexcept(FE_ALL_EXCEPT);
    return status;
}

} // namespace zalvor
