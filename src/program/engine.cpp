/*
 * Runs the interpreter on a second thread while the calling thread waits until start-up and the
 * first load are over. The caller's block carries flags and arguments in, and status and result
 * out. A promise marks the point after which the new thread no longer touches that block; the
 * thread then enters the main loop or ends.
 */
#include "program/engine.h"

#include "com/link/embedded_session.h"
#include "core/exec.h"
#include "core/threads/sync.h"
#include "platform/process.h"
#include "program/rtstart.h"

#include <algorithm>
#include <atomic>
#include <future>

namespace zalvor {

namespace {

bool start_interpreter(const rt_start_block& block) {
    // A count of -3 becomes 0 and one of 300 becomes 256, so the copy stays inside the array.
    const auto count = std::clamp(block.argument_count, 0, rt_start_block::most_arguments);
    std::vector<std::string> texts(block.arguments, block.arguments + count);
    if (texts.empty()) texts.push_back(os_program_path());
    std::vector<char*> arguments;
    for (std::string& text : texts) arguments.push_back(text.data());
    return rt_init_once(int(arguments.size()), arguments.data(), block.flags);
}

std::uint32_t load_as_asked(const rt_start_block& block) {
    // With neither load flag nothing is loaded and the result is an error number, which also keeps
    // the thread out of the main loop.
    if (!(block.flags & (block.load_workspace | block.load_by_command)))
        return block.flags & (block.load_file | block.load_address) ? err::nonce : err::domain;
    if (!block.path) {
        rt_load_first_workspace(false);
        return 0;
    }
    return rt_load_workspace(block.path, !(block.flags & block.load_workspace)) ? 0 : std::uint32_t(err::domain);
}

void rt_engine_thread(rt_start_block& block, std::promise<void>& block_is_free) {
    const bool ready = start_interpreter(block);
    if (ready) link_outlive_input();
    block.result = ready ? std::int32_t(load_as_asked(block)) : -1;
    block.status = ready ? block.started : block.failed;
    // Worked out before the promise is kept, because the caller may drop the block as soon as it
    // wakes.
    const bool goes_on = block.result == 0 && block.flags & block.enter_loop;
    if (!goes_on) sync_forget_own_thread();
    block_is_free.set_value();
    if (goes_on) exec_enter_main_loop();
}

} // namespace

bool rt_engine_start_block(rt_start_block& block) {
    // The promise belongs to both threads: either may be the last to look at it.
    const auto block_is_free = std::make_shared<std::promise<void>>();
    const std::future<void> over = block_is_free->get_future();
    block.status = block.starting;
    static std::atomic_flag has_begun; // a process has one interpreter
    // The flag is never cleared: a second call, or one after a thread that couldn't start, fails
    // without waiting.
    if (!has_begun.test_and_set() &&
        os_start_thread(interpreter_stack, [&block, block_is_free] { rt_engine_thread(block, *block_is_free); }, true))
        over.wait();
    else
        block.status = block.failed;
    return block.status == block.started;
}

} // namespace zalvor
