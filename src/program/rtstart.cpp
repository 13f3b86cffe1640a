/*
 * Takes the process from a host's arguments to a session, and loads the first workspace as a
 * separate step afterwards. rt_init_once keeps the options and arguments first, lets
 * exec_main_init build the interpreter from them, and then goes one of several ways: help, a
 * preview, an editor started from elsewhere, a window or the terminal. The switches and settings
 * found on the way are shared state that the later load reads again. Some failures end the
 * process, others come back as false.
 */
#include "program/rtstart.h"

#include "com/link/embedded_session.h"
#include "core/doors/callin.h"
#include "data/source/source_load.h"
#include "files/bound/bound_options.h"
#include "files/bound/bound_start.h"
#include "files/workspace/refusal.h"
#include "files/workspace/wsload.h"
#include "ide/frame/session_start.h"
#include "ide/help/help_topics.h"
#include "ide/preview/preview_window.h"
#include "ide/remote/link_start.h"
#include "parts/dialogs/message_boxes.h"
#include "platform/paths.h"
#include "platform/process.h"
#include "platform/stream.h"
#include "platform/terminal.h"
#include "platform/windows/companions.h"
#include "platform/windows/window.h"
#include "program/maininit.h"
#include "remote/service.h"
#include "runtime/exits.h"
#include "runtime/files/file_names.h"
#include "runtime/settings/cmdline.h"
#include "runtime/settings/remote_start.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"
#include "runtime/version.h"
#include "session/commands/command.h"
#include "session/io.h"
#include "session/streams/session_stream.h"
#include "zalvor.h"

#include <algorithm>
#include <cstdio>

namespace zalvor {

namespace {

// open_window and show_preview clear these bits before they try the display; open_window puts them
// back when the session has to stay on the terminal.
constexpr unsigned terminal_only = ZALVOR_NO_GUI | ZALVOR_NO_POPUPS;
// Set at the end of a successful rt_init_once, so that a repeated call returns at once and ignores
// its arguments.
bool initialised = false;

void tell_no_display(const char* what_for) {
    std::fprintf(stderr, "There is no display for %s.\n", what_for);
    if (os_lacks_xwayland()) std::fprintf(stderr, "%s.\n", xwayland_is_missing);
    if (os_is_too_limited()) std::fprintf(stderr, "%s.\n", is_too_limited);
}

// Before there is a prompt. When the system wants the session to end, the box goes, and the first prompt ends the
// session.
void tell_in_box(std::u32string title, std::u32string text) {
    try {
        dlg_error_box(std::move(title), std::move(text));
    } catch (const apl_error& error) {
        // Only a request that comes with a wish to exit is swallowed here; any other error goes on
        // to the caller.
        if (!io.exit_requested || !error.is_request()) throw;
    }
}

// Whoever started the program from a menu or a folder sees neither its output nor its errors: the desktop writes them
// down, through a socket or into a file.
void tell_who_sees_no_stream(std::u32string why) {
    // One terminal or pipe among the three is enough to leave the box out.
    for (const int stream : {standard_input, standard_output, standard_error})
        if (os_is_terminal(stream) || os_is_pipe(stream)) return;
    err_guard([&] { dlg_error_box(nf_apl_name(std::string(os_leaf_of(os_program_path()))), std::move(why)); });
}

void show_last_words() { tell_who_sees_no_stream(io_error_in_words()); }

bool open_window() {
    rt_host_options &= ~terminal_only;
    const bool only_edits = rt_switches.opens == first_window::editor;
    // Only an editor needs a file name; a session's window opens without one.
    const bool has_file = !only_edits || !rt_switches.first_workspace.empty();
    if (!has_file) tell_in_box(std::u32string(product_name) + U" Editor", U"No filename specified");
    if (has_file && ide_open_session()) return true;
    // An editor has nothing to fall back on, so the process ends with 1. A session goes on in the
    // terminal instead.
    if (only_edits) {
        has_file ? tell_no_display("an editor") : void(std::fputs("No filename specified\n", stderr));
        rt_exit(1);
    }
    rt_host_options |= terminal_only;
    tell_no_display("the session's window: it stays on this terminal");
    return false;
}

[[noreturn]] void show_preview() {
    rt_host_options &= ~terminal_only;
    const bool shown = ph_preview(rt_switches.first_workspace);
    if (!shown) tell_no_display("a preview");
    rt_exit(shown ? 0 : 1);
}

void take_arguments(int argc, char** argv, const bound_program& own) {
    // In a program with its own workspace the interpreter sees just the arguments that are meant
    // for it; hand_over_arguments puts the full list back once start-up has read them.
    if (!own.has_workspace) return rt_keep_arguments(argc, argv);
    std::vector<std::string> taken = bind_interpreter_arguments(argc, argv);
    if (std::find(argv, argv + argc, std::string_view(embedding_switch)) != argv + argc)
        taken.emplace_back(embedding_switch);
    // The pointers lead into the strings of `taken`, so they are collected after the last string
    // is added: growth could move the strings.
    std::vector<char*> pointers;
    for (std::string& argument : taken) pointers.push_back(argument.data());
    rt_keep_arguments(int(pointers.size()), pointers.data());
}

// From now on the arguments are the program's, and all of them.
void hand_over_arguments(int argc, char** argv) {
    rt_arguments.given.assign(argv, argv + argc);
    // With words {prog, +s, X} and argv {prog, a, b} the result is {prog, +s, a, b}. The min with
    // argc keeps the range valid when argc is 0.
    rt_arguments.words.resize(std::min<std::size_t>(rt_arguments.words.size(), 2)); // the program, and -C or +s
    rt_arguments.words.insert(rt_arguments.words.end(), argv + std::min(argc, 1), argv + argc);
}

[[noreturn]] void tell_how_to_start() {
    std::printf("zalvor                     a session in the terminal; )OFF ends it\n"
                "zalvor +s                  a session in a window\n"
                "zalvor FILE                begins with this workspace or source file\n"
                "zalvor -script FILE ...    runs a script; what follows is for the script\n"
                "zalvor NAME=value ...      with a setting, such as MAXWS=2G\n\n"
                "All switches: %s\nAll settings: %s\n",
                win_help_location("starting.html").c_str(), win_help_location("configuration.html").c_str());
    rt_exit(0);
}

void load_own_workspace() {
    try {
        bind_load_bound_ws();
    } catch (const apl_error& refusal) {
        // A refusal of the workspace becomes a start-up failure with its message; other errors
        // pass through unchanged.
        if (!ws_is_refusal(refusal)) throw;
        std::string why = utf8_from_utf16(wsfile_message_text(refusal));
        if (why.ends_with('.')) why.pop_back(); // it becomes part of a sentence
        rt_startup_failure({why});
    }
}

bool load_first(const std::string& path) {
    const std::u32string name = nf_apl_name(path);
    if (!io_is_source_file(name)) return rt_load_workspace(path, true);
    // Without a value the load has failed, and the first expression is then left empty. With one,
    // even an empty one, it counts as loaded.
    const auto expression = io_load_source_file(name, rt_switches.run_latent);
    io_first_expression = expression.value_or(U"");
    return expression.has_value();
}

// Where nobody sees the session, a box tells why the explorer is empty; where nobody types, nothing can go on.
void load_or_tell(const std::string& path, bool process_is_ours) {
    std::u32string said;
    bool loaded = false;
    {
        // The capture lives in a block of its own so that it is over before io_write sends the
        // same text to the session below.
        const captured_output output;
        loaded = load_first(path);
        said = output.text();
    }
    // Nothing can go on only if all three hold: the process is ours, input is redirected and an
    // input error would end the session. A host's process therefore is never ended here.
    const bool is_needed = process_is_ours && io_input_redirected() && io.quit_on_input_error;
    if (!loaded && is_needed) {
        const std::string report = utf8_from_utf32(said);
        // The path is put in front only where the report doesn't mention it already.
        const bool is_named = report.find(path) != report.npos;
        std::fputs((is_named ? report : path + ": " + report).c_str(), stderr);
        rt_exit(1);
    }
    io_write(said);
    // The text is cut at its last line break, which drops the closing one; without a break rfind
    // gives npos and the whole text stays.
    if (!loaded && rt_switches.opens == first_window::explorer)
        tell_in_box(U"Navigate Error", nf_apl_name(path) + U"\n" + said.substr(0, said.rfind(U'\n')));
}

} // namespace

bool rt_init_once(int argc, char** argv, unsigned options) {
    if (initialised) return true;
    const bound_program& own = bind_own_program();
    rt_host_options = options | own.options;
    os_companion_folder = bind_companion_folder;
    os_companion_fits = bind_companion_fits;
    take_arguments(argc, argv, own);
    os_allow_stack(interpreter_stack);
    if (const int seconds = cfg_get_int("ZALVOR_START_SLEEP", 0, cfg_usual_sources | cfg::despite_script); seconds > 0)
        os_wait_readable({}, seconds); // time to attach a debugger
    // Registered before the terminal is changed, so that an exit from any later step restores it.
    rt_on_exit(os_terminal_restore);
    os_terminal_prepare();
    // Has to be in place before exec_main_init, which is where start-up failures can first be
    // reported.
    if (own.has_workspace)
        rt_tells_of_startup_failure = [](const std::string& why) { tell_who_sees_no_stream(utf32_from_utf8(why)); };
    exec_main_init();
    if (rt_switches.help) tell_how_to_start();
    // Comes after exec_main_init because the switches must be read from the interpreter's own
    // arguments, not from those of the program.
    if (own.has_workspace) {
        hand_over_arguments(argc, argv);
        io.end_on_failing_line = own.options & bound_flag::runtime;
        io_before_failing_hook = show_last_words;
    }
    if (rt_switches.embedded) link_begin_embedded();
    rt_service_start();
    if (rt_switches.preview) show_preview();
    // The window and the terminal's session are both skipped here, and a failed start leaves
    // `initialised` false.
    if (vimo_is_spawned()) return initialised = vimo_start_spawned(); // by a remote editor, which shows the session
    // A script rules out the window. If the window can't be opened, the session is loaded for the
    // terminal as if none had been asked for.
    const bool in_window = rt_switches.window && !rt_switches.script && open_window();
    if (in_window)
        vimo_start_beside_window();
    else
        wsfile_load_session_at_start();
    return initialised = true;
}

bool rt_load_workspace(const std::string& path, bool announce) {
    bool loaded = false;
    // No load begins inside a native call or while something is running.
    if (exec_native_call() || exec.running) return false;
    // `loaded` is assigned only when the command returns, so an error caught by the guard leaves
    // it false.
    err_guard([&] { loaded = cmd_load_workspace(nf_apl_name(path), rt_switches.run_latent, announce); });
    return loaded;
}

void rt_load_first_workspace(bool process_is_ours) {
    if (rt_switches.opens == first_window::editor) return; // what is named is a file to edit
    if (bind_own_program().has_workspace) return load_own_workspace();
    // LOAD goes before the name on the command line. Set but empty it still wins, and then nothing
    // is loaded.
    const std::string first = cfg_get_setting("LOAD").value_or(rt_switches.first_workspace);
    if (!first.empty()) load_or_tell(first, process_is_ours);
}

} // namespace zalvor
