/*
 * Brings .NET into the process once, then hands each call as a flat message to the function
 * pointer of the AppDomain it is meant for. The first domain's pointer is set by loading the
 * bridge library or by a program that hosts us; the others stand in a map under a reader-writer
 * lock. One of these two ways has to have gone well before anything is called. Memory for messages
 * is reused through one spare block per thread.
 */
#include "platform/clr/clr.h"

#include "platform/clr/bridge.h"
#include "platform/environment.h"
#include "platform/memory/memory.h"
#include "platform/process.h"

#include <algorithm>
#include <atomic>
#include <cfenv>
#include <cstdlib>
#include <dlfcn.h>
#include <map>
#include <mutex>
#include <shared_mutex>
#include <string>
#include <thread>

namespace zalvor {

namespace {

clr_entry entry = nullptr; // of the first AppDomain
struct other_domain {
    const clr_entry entry;
    const std::thread::id maker = std::this_thread::get_id();
    // Atomic, because callers hold others_lock only as readers, and several may set it at once.
    // Nothing sets it back.
    std::atomic<bool> is_shared = false;

    clr_entry enter() { // whoever asks goes there
        if (std::this_thread::get_id() != maker) is_shared = true;
        return entry;
    }
};
std::map<clr_domain, other_domain> others;
std::shared_mutex others_lock;
bool hosted = false;

const clr_host& services(clr_callback_routine run_apl, const char* domain_name = nullptr) {
    // Filled by the first call alone: later arguments are ignored, and the address stays good
    // until the process ends.
    static const clr_host host{.grow = clr_grow,
                               .free = clr_free,
                               .run_apl = run_apl,
                               .expect_filling = os_expect_filling,
                               .copy_numbers = clr_copy_numbers,
                               .domain_name = domain_name};
    return host;
}

std::string start(clr_callback_routine run_apl, const char* domain_name) {
    // The host program has given its entry already, so no library is loaded.
    if (hosted) return {};
    if (os_library_is_replaced()) return "This session began before the program was upgraded: new ones can use .NET";
    constexpr int threads_at_start = 8; // without them the runtime ends the process
    if (!os_allows_threads(threads_at_start)) return ".NET needs more threads than the system allows this session";
    const clr_host& host = services(run_apl, domain_name);
    const std::string library = os_library_path(), folder = library.substr(0, library.rfind('/'));
    void* const bridge = dlopen((folder + "/libzalvor-dotnet.so").c_str(), RTLD_NOW | RTLD_LOCAL);
    if (!bridge) {
        const std::string reason = dlerror();
        // The loader's message names the library it could not find, which tells a missing runtime
        // from other failures.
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
    static constexpr std::int64_t most = 32 << 20;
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
    // An empty message takes over this thread's spare block, if there is one, and may then need no
    // allocation.
    if (!message->bytes) spare.exchange(*message);
    if (message->room >= room) return;
    // Doubling keeps repeated growth cheap: with room for 256 bytes and 300 asked for, it becomes
    // 512.
    const std::int64_t wanted = std::max({least, room, message->room * 2});
    void* const larger = os_resize_block(message->bytes, std::size_t(wanted));
    if (!larger) std::abort(); // .NET cannot go on either
    message->bytes = static_cast<std::byte*>(larger);
    message->room = wanted;
}

void clr_free(clr_message* message) noexcept {
    if (!message->bytes) return; // so that a session without .NET needs no memory at its end
    // After the exchange the message holds the smaller old spare, or null, and that is what gets
    // freed. Blocks above 32 MiB are never kept.
    if (message->room > spare.room && message->room <= spare.most) spare.exchange(*message);
    std::free(message->bytes);
    *message = {};
}

const void* clr_be_hosted(void* its_entry, clr_callback_routine run_apl) {
    // This has to come before the first clr_start, which then finds `hosted` set and reports
    // success.
    entry = reinterpret_cast<clr_entry>(its_entry);
    hosted = true;
    return &services(run_apl);
}

bool clr_is_hosted() { return hosted; }

void clr_look_in() {
    clr_message nothing, answer;
    entry(std::int32_t(clr_operation::none), &nothing, &answer);
}

const std::string& clr_start(clr_callback_routine run_apl, const char* domain_name) {
    // The static makes the first caller start the runtime while others wait. A failure is
    // remembered too, and not tried again.
    static const std::string complaint = start(run_apl, domain_name);
    return complaint;
}

namespace {

clr_entry entry_of(clr_domain domain) { // null: it has gone
    if (domain == 0) return entry;
    const std::shared_lock reading(others_lock);
    const auto found = others.find(domain);
    // Only the pointer leaves the lock, so a long call into .NET doesn't keep domains from being
    // added or removed.
    return found == others.end() ? nullptr : found->second.enter();
}

} // namespace

void clr_add_domain(clr_domain number, std::uint64_t address) {
    const std::unique_lock writing(others_lock);
    // Built in place, as the atomic can't be moved; the thread that runs this becomes the maker. A
    // number already there keeps its old entry.
    others.try_emplace(number, reinterpret_cast<clr_entry>(address));
}

bool clr_remove_domain(clr_domain number) {
    const std::unique_lock writing(others_lock);
    // The number must be in the map, since an empty node has no mapped value.
    return others.extract(number).mapped().is_shared;
}

namespace {

std::int32_t code_of(clr_operation operation, clr_job job) { // as Bridge.cs takes it apart
    constexpr unsigned job_position = 16;
    // The operation fills the low 16 bits and the job the high ones: `invoke` (5) for job 3 gives
    // 5 + 3 × 65536 = 196613.
    return std::int32_t(operation) | std::int32_t(job) << job_position;
}

} // namespace

std::int32_t clr_call(clr_domain to, clr_operation operation, const clr_message& request, clr_message& answer,
                      clr_job job) {
    const clr_entry called = entry_of(to);
    if (!called) return clr_has_gone;
    const kept_locale locale; // Windows Forms would choose the user's
    const std::int32_t status = called(code_of(operation, job), &request, &answer);
    // Floating-point flags raised in .NET would otherwise look like those of later arithmetic
    // here.
    std::feclearexcept(FE_ALL_EXCEPT);
    return status;
}

void clr_end(clr_job job) {
    const std::int32_t code = code_of(clr_operation::end_call, job);
    clr_message nothing, answer;
    // Held through all the calls, so no domain can be removed while it is being told. Asking from
    // another thread marks a domain as shared.
    const std::shared_lock reading(others_lock);
    entry(code, &nothing, &answer);
    for (auto& [number, domain] : others) domain.enter()(code, &nothing, &answer);
}

} // namespace zalvor
