/*
 * Finds the handler for one received message, runs it, and can give back what it sends as a value.
 * vimo_dispatch_message parses the text, looks its name up in the table and passes the row to
 * vimo_run_command, which turns a failure of the handler into an InternalError message.
 * vimo_ibeam_run_message takes the same path with the send hook replaced, so that the messages
 * gather in a vector of its own.
 */
#include "ide/remote/link_commands.h"

#include "core/doors/callin.h"
#include "core/errors/qem.h"
#include "core/threads/scheduler.h"
#include "ide/remote/link_questions.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"

#include <deque>

namespace zalvor {

namespace {

constexpr bool not_apart = false; // see link_command
// A row without a handler is a known name for which nothing is done and nothing is sent back,
// unlike a name that is not found. The first row has to stay first, since vimo_dispatch_message
// treats a match there as no match.
constexpr link_command commands[] = {
    // remote editors know the rows by their places
    {"_unknown"},
    {"_invalid"},
    {"UnknownCommand"},
    {"Identify", vimo_cmd_identify},
    {"Execute", vimo_cmd_execute, not_apart},
    {"WeakInterrupt", vimo_cmd_interrupt},
    {"StrongInterrupt", vimo_cmd_interrupt},
    {"Edit", vimo_cmd_edit},
    {"FixAndClose", vimo_cmd_fix_and_close},
    {"FixFunction", vimo_cmd_fix_function},
    {"GetLog", vimo_cmd_get_log},
    {"SaveLog", vimo_cmd_save_log},
    {"GetSIStack", vimo_cmd_get_si_stack},
    {"Disconnect"},
    {"SetPW", vimo_cmd_set_pw},
    {"GetLanguageBar", vimo_cmd_get_language_bar},
    {"GetLanguageFlags"},
    {"GetAutocomplete", vimo_cmd_get_autocomplete},
    {"TraceBackward", vimo_cmd_window_key, not_apart},
    {"TraceForward", vimo_cmd_window_key, not_apart},
    {"Cutback", vimo_cmd_window_key, not_apart},
    {"RunCurrentLine", vimo_cmd_window_key, not_apart},
    {"StepInto", vimo_cmd_window_key, not_apart},
    {"Continue", vimo_cmd_window_key, not_apart},
    {"ContinueTrace", vimo_cmd_window_key, not_apart},
    {"RestartThreads", vimo_cmd_window_key, not_apart},
    {"ClearTraceStopMonitor", vimo_cmd_clear_trace_stop_monitor},
    {"SaveChanges", vimo_cmd_save_changes},
    {"FormatCode", vimo_cmd_format_code},
    {"MessageBox"},
    {"OpenWindow"},
    {"CloseWindow", vimo_cmd_close_window},
    {"HighlightLine"},
    {"UpdateWindow"},
    {"StatusOutput"},
    {"SysError"},
    {"FocusWindow"},
    {"FocusThread"},
    {"GetThreads", vimo_cmd_get_threads},
    {"SetThread", vimo_cmd_set_thread, not_apart},
    {"GetWindowLayout", vimo_cmd_get_window_layout},
    {"Connect", vimo_cmd_get_log}, // who connects gets the log
    {"SetPromptType"},
    {"WindowTypeChanged"},
    {"SetLineAttributes", vimo_cmd_set_line_attributes},
    {"ShowHTML"},
    {"UpdateWsid"},
    {"HadError"},
    {"InternalError"},
    {"CanSessionAcceptInput", vimo_cmd_can_accept_input},
    {"Exit", vimo_cmd_exit},
    {"NotificationMessage"},
    {"MakeWindowReadOnly"},
    {"GetValueTip", vimo_cmd_get_value_tip},
    {"TreeList", vimo_cmd_tree_list},
    {"CloseAllWindows", vimo_cmd_close_all_windows},
    {"GetEngineState", vimo_cmd_get_engine_state},
    {"GetSyntaxInformation", vimo_cmd_get_syntax_information},
    {"GetHelpInformation", vimo_cmd_get_help_information},
    {"GetConfiguration", vimo_cmd_get_configuration},
    {"SetConfiguration", vimo_cmd_set_configuration},
    {"SetThreadAttributes", vimo_cmd_set_thread_attributes},
    {"GetThreadAttributes", vimo_cmd_get_thread_attributes},
    {"PauseAllThreads", vimo_cmd_pause_all_threads},
    {"Subscribe", vimo_cmd_subscribe},
};

// A quiet error ends the command without a word and a request goes on to the caller. Other errors
// are reported after the catch, when the exec_context has already ended.
void vimo_run_command(const link_command& command, const json_value& arguments) {
    const auto run = [&] {
        if (!command.apart) return command.run(arguments, command);
        const exec_context aside;
        command.run(arguments, command);
    };
    std::uint32_t error = 0;
    try {
        run();
    } catch (const apl_error& failed) {
        if (failed.number == err::quiet) return;
        if (failed.is_request()) throw; // the session is to end
        error = failed.number;
    }
    if (error != 0)
        vimo_send(link_message("InternalError")
                      .with("error", int(error))
                      .with("error_text", sysfn_error_message(error))
                      .with("dmx", 0)
                      .with("message", command.name));
}

// The send hook captures nothing, so it reaches the vector of the running call through this
// pointer.
std::vector<std::string>* captured = nullptr; // while a service listens

} // namespace

void vimo_dispatch_message(std::string_view text) {
    const std::optional<received_message> message = vimo_parse_message(text);
    if (!message) return vimo_send(link_message("InvalidSyntax"));
    const auto command = std::ranges::find(commands, message->name, &link_command::name);
    if (command == std::end(commands) || command == std::begin(commands))
        return vimo_send(link_message("UnknownCommand").with("name", std::string_view(message->name)));
    if (command->run) vimo_run_command(*command, message->arguments);
}

action vimo_ibeam_run_message() {
    if (!reg.right->is_array() || !reg.right->is_character()) err_signal(err::domain);
    std::vector<std::string> sent;
    const auto before = std::exchange(vimo_send_hook, [](std::string_view text) { captured->emplace_back(text); });
    const auto captured_before = std::exchange(captured, &sent);
    // The text is copied before the command runs, since a handler may set reg.right itself, as
    // vimo_cmd_fix_function does.
    const std::string text = pock_to_utf8(reg.right.get());
    const thread_id thread = thr_current_number();
    // A thrown error becomes a number here, so that the pointer and the hook are put back after a
    // failure too.
    const std::uint32_t error = err_guard([&] { vimo_dispatch_message(text); });
    captured = captured_before;
    vimo_send_hook = before;
    // A command such as SetThread may leave another thread current. The old one is looked up by
    // number, as it may have ended meanwhile.
    if (apl_thread* const back = thr_find(thread); back && error == 0) thr_switch_to_thread(*back);
    // A hook from before still gets the texts, in the order of sending. In a call within a call
    // that hook adds to the outer vector, to which captured points again by now.
    if (before)
        for (const std::string& each : sent) before(each);
    // Of three texts, item 0 is sent[2] and item 2 is sent[0].
    return give(pock_vector_of(sent.size(), [&](word i) { return pock_from_utf8(sent[sent.size() - 1 - i]); }));
}

} // namespace zalvor
