/*
 * Starts the program registered for a class and asks it for an object over a stream made along
 * with the process. A lock file for each class id keeps programs from starting the same server at
 * once; who has waited for it looks among the running ones first. The child goes on by itself if
 * it gives an object, and is ended if not.
 */
#include "com/link/server_start.h"

#include "com/link/embedded_session.h"
#include "com/link/serving.h"
#include "platform/folders.h"
#include "platform/process.h"
#include "platform/programs/children.h"
#include "runtime/clocks.h"
#include "runtime/settings/cmdline.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

constexpr double patience = 60;                         // seconds: a large workspace takes its time
constexpr auto cannot_start = std::int32_t(0x80080005); // CO_E_SERVER_EXEC_FAILURE

// Two programs may want a class at the same time: one starts the server, and the other finds it running. False: the
// time is over, or the user has interrupted the wait.
bool take_turn(int lock) {
    // Tries again every 0.02 seconds until 60 * 1000 milliseconds have passed. Between tries
    // link_await serves the calls of links, and its false means an interrupt. Only held_by_another
    // makes it wait; with another answer it returns true.
    constexpr double glance = 0.02, milliseconds = 1000;
    const double end = rt_elapsed_ms() + patience * milliseconds;
    while (os_lock_file(lock, range_lock::exclusive) == lock_answer::held_by_another)
        if (rt_elapsed_ms() > end || !link_await([] { return false; }, glance)) return false;
    return true;
}

// With the words `srv` and `-x` and the reason " it has ended\n" this gives "srv -x gives no
// object: it has ended". A blank reason leaves out the colon and what follows.
std::string failure_of(const std::vector<std::string>& command, std::string_view reason) {
    std::string text;
    for (const std::string& word : command) text += word + ' ';
    text += "gives no object";
    const std::size_t begin = reason.find_first_not_of(" \n"), end = reason.find_last_not_of(" \n") + 1;
    return begin == reason.npos ? text : text + ": " + std::string(reason.substr(begin, end - begin));
}

} // namespace

com_found link_start_server(const registered_class& wanted, gui_instance_mode mode) {
    com_found none{.known = true, .status = cannot_start, .class_id = wanted.id};
    const std::string name = utf8_from_utf16(wanted.name);
    const open_file lock(os_open(link_folder() + "/" + wanted.id + ".starts", open_for::replacing, owner_only));
    std::vector<std::string> words = wanted.library->program.command;
    words.emplace_back(embedding_switch);
    if (!take_turn(lock)) {
        none.report = failure_of(words, "another program waits for it, too");
        return none;
    }
    // The server may have been started while this one waited for the lock.
    if (com_found running = link_find_class(name, mode); running.object) return running;

    open_file stream;
    const int process = os_start_linked(words, link_to_starter, stream);
    if (process < 0) {
        none.report = failure_of(words, os_error_text(os_error()));
        return none;
    }
    com_found started = link_ask_for(*object_link::over(std::move(stream)), name, mode, patience);
    if (started.object) {
        os_let_child_go(process);
        return started;
    }
    os_end_child(process);
    started.class_id = wanted.id;
    // With these two statuses no answer has come, so the text has to be made here.
    if (started.status == ZALVOR_SERVER_DIED) started.report = "it has ended";
    if (started.status == link_is_late) started.report = "it doesn't answer";
    started.report = failure_of(words, started.report);
    return started;
}

} // namespace zalvor
