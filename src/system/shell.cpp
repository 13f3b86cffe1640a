/*
 * Runs commands of the operating system for one system function. A nested argument names a program
 * and a window state: the line is cut into words and the program is started detached, giving its
 * process number. A simple text is a shell command, whose output lines are either collected as the
 * result or echoed, depending on whether a result is expected. Collecting goes in steps, and
 * between these the lines are parked in the result register and taken out again at the start of
 * the next.
 */
#include "system/shell.h"

#include "codes/event.h"
#include "codes/messages/general_messages.h"
#include "core/threads/steps.h"
#include "memory/heap/long_work.h"
#include "memory/values/chars.h"
#include "memory/values/heldlist.h"
#include "memory/values/pockutil.h"
#include "platform/programs/children.h"
#include "runtime/files/file_names.h"
#include "runtime/files/native_ties.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"
#include "session/commands/host_command.h"
#include "spaces/modes.h"

namespace zalvor {

namespace {

// A plain line is used as its bytes. Others are composed to characters first, and the length is
// taken after that, as it can differ from the number of bytes.
held line_as_vector(std::string_view bytes) {
    if (io_is_plain_line(bytes)) return pock_from_bytes(bytes);
    const std::u32string line = io_compose_line(bytes);
    const word length = line.size();
    return rt_shaped_text(line, 1, &length);
}

bool take_line(host_command& command, held_list& lines) { // false: there is none left
    // Asked once, so that the reading and the check after it use the same bound. A line beyond it
    // ends in a workspace full error before any value is made of it.
    const std::size_t most = ws_usable_bytes();
    const auto bytes = command.next_line(most);
    if (!bytes) return false;
    if (bytes->size() > most) err_signal(err::ws_full);
    lines.push(line_as_vector(*bytes));
    return true;
}

// While the command runs, other threads go on, and it may itself call an object of this session. So the lines that have
// come wait in the result register, where the heap knows them.
struct captured_command {
    host_command command;
    word lines = 0;

    explicit captured_command(std::u32string_view text) : command(text) {}
    void take_lines(held_list& to) {
        if (lines != 0) to.unpark(reg.result.value, lines);
    }
};

action capture_beside_others(std::u32string_view text) {
    // Shared, since both steps work on the same command and count of parked lines, and neither may
    // depend on this function's frame.
    const auto own = std::make_shared<captured_command>(text);
    const auto go_on = [=]() -> std::optional<wait_for> {
        held_list lines;
        own->take_lines(lines);
        const int awaited = own->command.read_without_waiting();
        while (own->command.has_line(ws_usable_bytes())) take_line(own->command, lines);
        // Parked even when nothing more is awaited, because finish starts by taking the lines out
        // of the register.
        reg.result.set(lines.park(own->lines));
        if (awaited < 0) return {};
        return wait_for{.descriptor = awaited};
    };
    // Reads what is left, now waiting for it, until the command has no more lines.
    const auto finish = [=] {
        held_list lines;
        own->take_lines(lines);
        while (take_line(own->command, lines)) {
        }
        own->command.exit_code(); // waits for its end
        return give(lines.finish());
    };
    return thr_go_in_steps({go_on, finish});
}

std::u32string text_item(held item, word too_long) {
    if (!item.is_pocket() || !item->is_array()) err_signal(err::domain);
    if (item->rank() != 1) err_signal(err::rank);
    if (item->item_count() >= too_long) err_signal(err::length);
    // Tested before the character type, so an empty numeric vector passes as an empty text. The
    // bound above is exclusive: with 32, at most 31 characters are accepted.
    if (item->item_count() == 0) return {};
    if (!item->is_character()) err_signal(err::domain);
    return pock_to_u32(item.get());
}

// A program decides for itself how its windows first appear here, so the state is only checked.
bool is_window_state(std::u32string_view text) {
    constexpr std::u16string_view states[] = {u"",          u"Normal",    u"Hidden",    u"Unfocused",
                                              u"Maximized", u"Maximised", u"Minimized", u"Minimised"};
    const std::u16string given = utf16_from_utf32(text);
    return std::ranges::any_of(states, [&](std::u16string_view state) { return rt_wcsicmp(state, given) == 0; });
}

// Blanks part the words, except between quotes of either kind.
std::vector<std::string> words_of(std::string_view line) {
    // Quotes are dropped, and text that touches them stays in the same word: a "b c"d gives the
    // two words a and b cd. A quote of the other kind inside is kept, and an unclosed quote runs
    // to the end of the line.
    std::vector<std::string> words;
    char quote = 0;
    bool in_word = false;
    for (const char c : line) {
        const bool parts = c == ' ' && !quote;
        // A word begins at its first character even if that is a quote, so a pair of quotes with
        // nothing between them gives an empty word.
        if (!std::exchange(in_word, !parts) && !parts) words.emplace_back();
        if (quote ? c == quote : c == '"' || c == '\'')
            quote = quote ? 0 : c;
        else if (!parts)
            words.back() += c;
    }
    return words;
}

std::int32_t sysfn_cmd_start_program() {
    constexpr word state_too_long = 32, line_too_long = 8192;
    if (reg.right->rank() != 1) err_signal(err::rank);
    if (reg.right->item_count() != 2) err_signal(err::length);
    const std::u32string state = text_item(reg.right->items()[1], state_too_long);
    const std::u32string line = text_item(reg.right->items()[0], line_too_long);
    // An unknown state gives -1 and starts nothing, whereas a program that cannot be started is a
    // domain error. An empty state is in the list and passes.
    if (!is_window_state(state)) return -1;
    const int process = os_start_detached(words_of(nf_system_text(line)));
    if (process < 0) err_signal(err::domain, why::program_could_not_be_created, {}, nf_os_error_extra());
    return process;
}

} // namespace

action ap_quad_sh() {
    pock_require_array(reg.right);
    if (reg.right->is_nested()) {
        // The program is started whether or not a result is expected; only its number is then
        // dropped.
        const std::int32_t process = sysfn_cmd_start_program();
        return exec.modes.result_expected ? give(pock_from_int(process)) : action::act_none;
    }
    ws_work_on();
    if (reg.right->rank() > 1) err_signal(err::rank);
    if (!reg.right->is_character()) err_signal(err::domain);
    const std::u32string command = pock_to_u32(reg.right.get());
    exec_broadcast_ws_event(ws_event::idle); // the command may look at files that we have written
    const bool is_captured = exec.modes.result_expected;
    // An empty command starts no shell. Its result is that of a list without lines.
    if (command.empty()) return is_captured ? give(held_list().finish()) : action::act_none;
    return is_captured ? capture_beside_others(command) : thr_go_in_steps(sysfn_sh_echo(command));
}

} // namespace zalvor
