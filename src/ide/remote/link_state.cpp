// What a remote editor is told about the session as a whole: who it is, its threads, its stack, its options.
#include "core/errors/trap_search.h"
#include "core/functions/siwalk.h"
#include "core/threads/focus.h"
#include "core/threads/queries.h"
#include "data/source/source_links.h"
#include "gui/events/event_queue.h"
#include "ide/remote/link_commands.h"
#include "ide/remote/link_status.h"
#include "ide/remote/link_transport.h"
#include "memory/compact.h"
#include "memory/values/pockutil.h"
#include "platform/paths.h"
#include "platform/process.h"
#include "runtime/clocks.h"
#include "runtime/settings/session_options.h"
#include "runtime/text/utf.h"
#include "runtime/version.h"
#include "spaces/sysvars/quadvar.h"

#include <unistd.h>

namespace zalvor {

namespace {

std::u32string user_token;

struct {
    bool stack = false, threads = false, fields = false, heartbeat = false;
} subscribed;

// ---- threads

enum class told { everything, briefly };
std::string thread_json(apl_thread& thread, told what) {
    link_message entry("");
    entry.with("description", thr_label(thread)).with("state", thr_state_name(thread)).with("tid", int(thread.number));
    if (what == told::everything)
        entry.with("flags", thr_pause_status(thread.number))
            .with("Treq", thread.state() == thread_state::tget ? "⎕TGET" : "");
    return entry.with("Location", thr_innermost_line(thread)).text();
}

std::string threads_json(told what) {
    return vimo_json_list(thr_all(), [&](apl_thread* thread) { return thread_json(*thread, what); });
}

constexpr word interrupt_masks = thread_flag::masks_interrupts | thread_flag::children_mask_interrupts;

std::string attributes_json(int number) {
    const apl_thread* const thread = thr_find(thread_id(number));
    return link_message("")
        .with("tid", number)
        .with("rc", thread ? 0 : -1)
        .with("paused", int(thread && thread->has(thread_flag::paused)))
        .with("noninterruptable", thread ? int(thread->record()->flags & interrupt_masks) : 0)
        .text();
}

std::vector<int> all_numbers() {
    std::vector<int> numbers;
    for (const apl_thread* thread : thr_all()) numbers.push_back(int(thread->number));
    return numbers;
}

// At least two of the members must be there: a number alone changes nothing.
void change(apl_thread& thread, const json_value& entry) {
    constexpr std::string_view members[] = {"tid", "paused", "noninterruptable"};
    if (std::ranges::count_if(members, [&](std::string_view name) { return entry.member(name); }) < 2) return;
    const auto number = [&](std::string_view name) {
        const json_value* const found = entry.member(name);
        return found ? found->integer() : std::nullopt;
    };
    if (const auto paused = number("paused")) thr_set_paused(thread, *paused != 0);
    if (const auto masks = number("noninterruptable"); masks && *masks >= 0 && word(*masks) <= interrupt_masks)
        thread.record()->flags = (thread.record()->flags & ~interrupt_masks) | word(*masks);
}

std::string_view option_text(const named_option& option) {
    if (option.result != option_answer::done) return "";
    return option.value ? "1" : "0";
}

} // namespace

void vimo_cmd_identify(const json_value&, const link_command&) {
    static const std::string token = [] {
        std::uint8_t bytes[16] = {};
        os_random_bytes(bytes, sizeof bytes);
        std::string text = "{";
        for (std::size_t i = 0; i < sizeof bytes; ++i) {
            constexpr std::string_view digits = "0123456789ABCDEF";
            if (i == 4 || i == 6 || i == 8 || i == 10) text += '-';
            (text += digits[bytes[i] >> 4]) += digits[bytes[i] & 15];
        }
        return text + "}";
    }();
    const std::string version =
        std::to_string(version_major) + "." + std::to_string(version_minor) + "." + std::to_string(version_revision);
    char machine[256] = {};
    gethostname(machine, sizeof machine - 1);
    const std::string program = os_program_path();
    vimo_send(link_message("Identify")
                  .with("Port", 0)
                  .with("IPAddress", "")
                  .with("Vendor", "Zalvor")
                  .with("Language", "APL")
                  .with("version", std::string_view(version))
                  .with("Machine", machine)
                  .with("arch", "Unicode/64")
                  .with("Project", sysfn_wsid_text())
                  .with("Process", os_leaf_of(program))
                  .with("User", std::string_view(os_user_name()))
                  .with("pid", os_process_id())
                  .with("token", std::string_view(token))
                  .with("date", "Created: " __DATE__ " at " __TIME__)
                  .with("platform", "Linux-64"));
    vimo_set_identified();
    vimo_update_display_name();
}

void vimo_update_display_name() {
    if (vimo_is_connected()) vimo_send(link_message("UpdateDisplayName").with("displayName", sysfn_wsid_text()));
}

void vimo_cmd_subscribe(const json_value& arguments, const link_command&) {
    subscribed = {};
    subscribed.heartbeat = arguments.member("heartbeat");
    const json_value* const status = arguments.member("status");
    for (const std::u32string& wanted :
         status ? status->texts().value_or(std::vector<std::u32string>()) : std::vector<std::u32string>()) {
        if (wanted == U"stack") subscribed.stack = true;
        if (wanted == U"threads") subscribed.threads = true;
        if (wanted == U"statusfields") subscribed.fields = true;
    }
}

void vimo_heartbeat() {
    if (!vimo_is_connected()) return;
    if (subscribed.fields)
        vimo_send(link_message("InterpreterStatus")
                      .with("IO", quad_io())
                      .with("DQ", int(evt_session_queue_length()))
                      .with("WA", -1) // unknown: ⎕WA would first have to pack the workspace
                      .with("SI", int(si_levels().size()))
                      .with("TRAP", int(evt_trap_in_force()))
                      .with("ML", quad_ml())
                      .with("NumThreads", int(thr_count()))
                      .with("TID", int(thr_current_number()))
                      .with("CompactCount", std::int64_t(ws_compactions))
                      .with("GarbageCount", std::int64_t(ws_freed_passes)));
    if (subscribed.threads)
        vimo_send(link_message("ReplyGetThreads").with_json("threads", threads_json(told::everything)));
    if (subscribed.stack) vimo_send_stack();
    if (subscribed.heartbeat) vimo_send(link_message("InterpreterHeartbeat").with("ping", "ping"));
}

void vimo_forget_subscriptions() { subscribed = {}; }

void vimo_send_stack() {
    constexpr std::size_t most = 1000; // endless recursion has millions of levels
    const std::string stack = vimo_json_list(thr_si_lines(thr_self(), most), [](const si_line& line) {
        const file_link* const file = line.function ? src_link_of(line.function) : nullptr;
        const source_reference* const source = file ? src_reference_of(line.function) : nullptr;
        return link_message("")
            .with("description", line.text)
            .with("filename", file ? pock_to_u16(file->name.get()) : std::u16string())
            .with("fileline", source ? int(source->first_line) : 0)
            .with("filecount", source ? int(source->line_count) : 0)
            .text();
    });
    vimo_send(link_message("ReplyGetSIStack").with_json("stack", stack).with("tid", int(thr_current_number())));
}

void vimo_cmd_get_si_stack(const json_value&, const link_command&) { vimo_send_stack(); }

void vimo_cmd_get_threads(const json_value&, const link_command& self) {
    vimo_send(link_message(self.reply()).with_json("threads", threads_json(told::everything)));
}

void vimo_set_user_token(std::u32string token) { user_token = std::move(token); }

void vimo_cmd_get_engine_state(const json_value& arguments, const link_command& self) {
    const json_value* const token = arguments.member("ClientToken");
    if (!token || !token->text()) return;
    vimo_send(link_message(self.reply())
                  .with("ClientToken", *token->text())
                  .with("UserToken", std::u32string_view(user_token))
                  .with("Cpu", rt_thread_cpu_ms())
                  .with("Elapsed", rt_elapsed_ms())
                  .with_json("Threads", threads_json(told::briefly)));
}

void vimo_cmd_set_thread(const json_value& arguments, const link_command& self) {
    const json_value* const number = arguments.member("tid");
    if (!number || !number->integer()) return;
    const bool switched = thr_session_switch(thread_id(*number->integer()));
    vimo_send(link_message(self.reply())
                  .with("tid", *number->integer())
                  .with("rc", switched ? 0 : -1)
                  .with("message", switched ? "" : "Could not switch to thread."));
}

void vimo_cmd_get_thread_attributes(const json_value& arguments, const link_command& self) {
    const json_value* const given = arguments.member("tids");
    std::optional<std::vector<int>> numbers = given ? given->integers() : std::nullopt;
    if (!numbers) return;
    if (!numbers->empty() && numbers->front() == -1) numbers = all_numbers();
    vimo_send(link_message(self.reply()).with_json("threads", vimo_json_list(*numbers, attributes_json)));
}

void vimo_cmd_set_thread_attributes(const json_value& arguments, const link_command& self) {
    const json_value* const given = arguments.member("threads");
    if (!given) return;
    const auto* const several = std::get_if<json_value::list>(&given->is);
    const json_value::list entries = several ? *several : json_value::list{*given};
    std::vector<int> numbers;
    for (const json_value& entry : entries) {
        const json_value* const number = entry.member("tid");
        numbers.push_back(number ? number->integer().value_or(-1) : -1);
        if (apl_thread* const thread = thr_find(thread_id(numbers.back()))) change(*thread, entry);
    }
    if (!numbers.empty() && numbers.front() == -1) {
        for (apl_thread* thread : thr_all()) change(*thread, entries.front());
        numbers = all_numbers();
    }
    vimo_send(link_message(self.reply()).with_json("threads", vimo_json_list(numbers, attributes_json)));
}

void vimo_cmd_pause_all_threads(const json_value& arguments, const link_command&) {
    const json_value* const pause = arguments.member("pause");
    if (pause && pause->integer()) thr_pause_others(*pause->integer() != 0);
}

void vimo_cmd_get_configuration(const json_value& arguments, const link_command& self) {
    const json_value* const given = arguments.member("names");
    const auto names = given ? given->texts() : std::nullopt;
    if (!names) return;
    const std::string found = vimo_json_list(*names, [](const std::u32string& name) {
        const named_option option = cfg_get_option_by_name(utf8_from_utf32(name));
        return link_message("")
            .with("name", name)
            .with("rc", int(option.result))
            .with("value", option_text(option))
            .text();
    });
    vimo_send(link_message(self.reply()).with_json("configurations", found));
}

void vimo_cmd_set_configuration(const json_value& arguments, const link_command& self) {
    const json_value* const given = arguments.member("configurations");
    if (!given) return;
    const auto* const several = std::get_if<json_value::list>(&given->is);
    std::string answers;
    for (const json_value& entry : several ? *several : json_value::list{*given}) {
        const json_value *const name = entry.member("name"), *const value = entry.member("value");
        if (!name || !value || !name->text() || !value->text()) return; // what came before it has been set
        const std::string wanted = utf8_from_utf32(*value->text());
        const std::string option = utf8_from_utf32(*name->text());
        const named_option old = cfg_get_option_by_name(option);
        const option_answer answer = cfg_set_option_by_name(option, wanted);
        answers += (answers.empty() ? "" : ",") + link_message("")
                                                      .with("name", *name->text())
                                                      .with("value", std::string_view(wanted))
                                                      .with("rc", int(answer))
                                                      .with("old", option_text(old))
                                                      .text();
    }
    vimo_send(link_message(self.reply()).with_json("configurations", "[" + answers + "]"));
}

} // namespace zalvor
