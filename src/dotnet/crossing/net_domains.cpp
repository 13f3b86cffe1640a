/*
 * Keeps track of the .NET application domains that APL code opens, works in and unloads, and
 * starts the CLR when it is first needed. A thread carries the number of its domain, or
 * usual_domain, which net_current_domain turns into a number that can be called. Domain 0 belongs
 * to the process and is not unloaded; the others stand in a list here. Unloading goes through
 * has_unloaded, after which threads are moved elsewhere. Choosing another runtime unloads what it
 * may and lets the bridge be tried afresh.
 */
#include "dotnet/net_domains.h"

#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "core/errors/status_output.h"
#include "core/quadsym.h"
#include "core/threads/interrupt_watch.h"
#include "core/threads/scheduler.h"
#include "core/threads/sync.h"
#include "dotnet/binding/data_bindings.h"
#include "dotnet/bridge/net_call.h"
#include "dotnet/bridge/net_workers.h"
#include "dotnet/net_callbacks.h"
#include "dotnet/net_names.h"
#include "dotnet/objects/net_objects.h"
#include "memory/values/items.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"
#include "runtime/version.h"
#include "spaces/doors/net_doors.h"

#include <algorithm>
#include <sstream>

namespace zalvor {

namespace {

constexpr std::int32_t framework = 0; // the only runtime here; ⌶ calls it 2
constexpr std::int32_t not_here = -1, not_in_this_product = -2;

// The setting is read at the first call alone. net_select_runtime assigns through this reference,
// so its choice holds from then on.
std::int32_t& runtime() {
    static std::int32_t selected = cfg_get_int("ZALVOR_NETCORE", framework);
    return selected;
}

// std::hex comes after the version digits and so applies to the number only: domain 26 ends in
// Domain#1a.
std::u16string usual_name(clr_domain number) {
    const std::string version = std::to_string(version_major) + std::to_string(version_minor);
    std::ostringstream name;
    name << "Zalvor" << version << "Unicode" << (rt_no_gui ? "Runtime" : "") << "Domain#" << std::hex << number;
    return utf16_from_utf8(name.str());
}

const std::string& start() {
    static const std::string name = utf8_from_utf16(usual_name(0));
    return clr_start(net_run_apl_callback, name.c_str());
}

// Asking can start the CLR, but only where 0 is chosen. The numbers -1 and -2 have fixed texts,
// and another one, such as 1, is put into the last text as not available.
std::u16string complaint() { // empty: it runs
    if (runtime() == not_in_this_product) return u".NET interface is not supported in vurevav";
    if (runtime() == not_here) return u".NET interface is not supported by this interpreter";
    const std::string why = runtime() == framework ? start() : "This runtime is not available";
    return why.empty() ? u"" : u"Could not load bridge interface library. (" + utf16_from_utf8(why) + u")";
}

bool was_loaded = false; // or it was tried, and the user knows why not

struct app_domain {
    clr_domain number;
    word object; // that stands for it
};
std::vector<app_domain> made; // beside the first one, which stays as long as the process

clr_domain latest = 0;
std::optional<clr_domain> usual = 0; // of threads that have none of their own; nothing: the next call makes another

// The first domain makes the new one. clr_add_domain has to come before the second call, which is
// addressed to the new number. Numbers only count up, so an unloaded domain does not share its
// number with a later one.
app_domain open_domain(std::u16string name = {}) {
    net_message request, answer;
    const clr_domain number = ++latest;
    if (name.empty()) name = usual_name(number);
    request.number(number).text(name).in_domain(0);
    net_call(clr_operation::make_domain, request, answer);
    clr_add_domain(number, answer.next_number());
    net_message question, itself;
    net_call(clr_operation::this_domain, question.in_domain(number), itself);
    return made.emplace_back(number, itself.next_object());
}

// False: it is being called, and stays. Once it is closed nobody gets there, and nothing in it waits for APL.
bool has_unloaded(clr_domain number) {
    db_forget_domain(number);
    net_message which, has_closed;
    net_call(clr_operation::close_domain, which.number(number).in_domain(0), has_closed);
    if (!has_closed.next_flag()) return false;
    const bool is_shared = clr_remove_domain(number);
    std::erase_if(made, [=](const app_domain& each) { return each.number == number; });
    net_message request, nothing;
    net_call(clr_operation::unload_domain, request.number(number).number(is_shared).in_domain(0), nothing);
    return true;
}

void leave(clr_domain number) { // whoever worked there goes on where the thread does that started it
    for (apl_thread* const thread : thr_all())
        while (thread->dotnet_domain == number) {
            // Climbs past parents in the same domain, so the order of the threads does not matter.
            // When 3 goes, a thread whose parent is in 3 and whose grandparent is in 1 gets 1.
            const apl_thread* from = thread->parent;
            while (from && from->dotnet_domain == number) from = from->parent;
            thread->dotnet_domain = from ? from->dotnet_domain : apl_thread::usual_domain;
        }
}

} // namespace

bool net_load_bridge_library() {
    if (was_loaded) return runtime() == framework && start().empty();
    // Set before the attempt, so that a failure is shown once; net_select_runtime clears it for
    // another try.
    was_loaded = true;
    const std::u16string why = complaint();
    if (!why.empty()) ide_status_printf(u"%ls", why);
    if (why.empty()) {
        sync_end_dotnet_call = [] { clr_end(0); };
        sync_watch_interrupts();
        net_watch_interpreter_thread();
    }
    return why.empty();
}

clr_domain net_current_domain() {
    const clr_domain own = thr_self().dotnet_domain;
    if (own != apl_thread::usual_domain) return own;
    if (!usual) usual = open_domain().number;
    return *usual;
}

std::vector<clr_domain> net_all_domains() {
    if (!was_loaded) return {};
    std::vector<clr_domain> all{0};
    for (const app_domain& each : made) all.push_back(each.number);
    return all;
}

action net_bridge_status() {
    constexpr std::int32_t code_of_framework = 2;
    // 0 goes out as 2 and -2 as -1; the text in the third item still tells -1 and -2 apart.
    std::int32_t code = runtime();
    if (code == framework)
        code = code_of_framework;
    else if (code == not_in_this_product)
        code = not_here;
    return give(pock_strand([=] { return pock_from_int(code); }, [] { return pock_bool(complaint().empty()); },
                            [] { return pock_from_wstr(complaint()); }));
}

action net_create_app_domain() {
    const app_domain domain = open_domain(sysfn_text_argument());
    thr_self().dotnet_domain = domain.number;
    net_expunge_all_types(); // they come from another domain: at their next use they are found in this one
    return give(net_wrap_handle(domain.object));
}

namespace {

clr_domain domain_in_argument() { // 0: it is none, or none any more
    const auto domain = std::ranges::find(made, net_handle_of_value(reg.right.value), &app_domain::object);
    return domain == made.end() ? 0 : domain->number;
}

} // namespace

action net_unload_app_domain() {
    if (!ns_is_space(reg.right.value)) err_signal(err::domain);
    const clr_domain number = domain_in_argument();
    if (number == 0 || !has_unloaded(number)) return give(pock_bool_zero());
    leave(number);
    // With no usual domain left, the next thread that has none of its own opens one in
    // net_current_domain.
    if (usual == number) usual.reset();
    net_forget_domain(number);
    return give(pock_bool_one());
}

namespace {

bool may_unload_all() {
    const bool is_calling = sync_cant_messages({}, false); // what it would come back to has gone then
    // was_loaded is asked first because complaint() can start the CLR, and nothing should be
    // started just to be unloaded.
    return was_loaded && complaint().empty() && !clr_is_hosted() && !is_calling;
}

void unload_all() { // but for the first one, which has nowhere to go
    // This is a copy, as has_unloaded takes entries out of made while the second loop is still
    // running.
    const std::vector<clr_domain> all = net_all_domains();
    for (const clr_domain number : all) {
        db_forget_domain(number);
        net_message request, nothing;
        net_call(clr_operation::empty_domain, request.in_domain(number), nothing);
    }
    for (const clr_domain number : all) {
        if (number != 0) has_unloaded(number);
        net_forget_domain(number);
    }
    for (apl_thread* const thread : thr_all()) thread->dotnet_domain = apl_thread::usual_domain;
    usual.reset();
}

std::int32_t runtime_in_argument() {
    return pock_require_numeric_singleton(reg.right.value, INT32_MIN, INT32_MAX, why::invalid_right_argument);
}

} // namespace

action net_unload_default_domain() {
    const bool may = may_unload_all();
    if (may) unload_all();
    return give(pock_bool(may));
}

action net_select_runtime() {
    const std::int32_t wanted = runtime_in_argument(); // an error changes nothing
    // Unloading comes before the exchange, since may_unload_all asks complaint() about the runtime
    // that is chosen at that moment. The result is the number that was chosen before.
    if (may_unload_all()) unload_all();
    was_loaded = false;
    return give(pock_from_int(std::exchange(runtime(), wanted)));
}

} // namespace zalvor
