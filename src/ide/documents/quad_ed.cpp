/*
 * Opens documents by name for a system function and for a session command. The function reads its
 * options and arguments, opens a document for each name and, when a running function called it,
 * holds that thread until no document is marked as awaited by it. Such a call has an entry in
 * `calls` under its thread number, and its documents carry the same number; both are set before
 * opening and cleared together. Names fixed meanwhile collect in the entry and become the result.
 * The command shares the opening step but never waits.
 */
#include "ide/documents/quad_ed.h"

#include "arrays/nest.h"
#include "codes/err.h"
#include "codes/handlers.h"
#include "codes/messages/general_messages.h"
#include "codes/messages/tool_messages.h"
#include "core/exec.h"
#include "memory/values/pockutil.h"
#include "operators/variant.h"
#include "session/commands/command.h"
#include "session/error_output.h"
#include "session/io.h"
#include "session/text/line_values.h"

#include <algorithm>
#include <map>

namespace zalvor {

namespace {

// One for each thread that waits.
struct waiting_call {
    // `single` comes first, so a value-initialised call has that form until the argument proves to
    // be a matrix or nested.
    enum { single, matrix, vector } form; // of the argument, and so of the answer
    std::vector<std::u32string> fixed = {};
};
std::map<thread_id, waiting_call> calls;

enum class ed_option { read_only, edit_name };
constexpr option_keyword_row<ed_option> options_of_ed[] = {{ed_option::read_only, U"ReadOnly"},
                                                           {ed_option::edit_name, U"EditName"}};
constexpr option_keyword_row<name_editing> editing_names[] = {
    {name_editing::usual, U"Default"}, {name_editing::allowed, U"Allow"}, {name_editing::refused, U"Disallow"}};

// An option that isn't given keeps its default from `window_options`.
window_options read_options() {
    window_options options;
    op_variant_options_each(options_of_ed, principal_option::none, [&](ed_option option, slot& value) {
        if (option == ed_option::read_only)
            options.read_only = op_variant_boolean(value);
        else
            options.editing = op_variant_match_keyword(editing_names, value);
    });
    return options;
}

// False for a line that was typed in the session, also while a function is suspended.
bool is_called_by_running_function() {
    // The nearest function level decides; reaching the start of the stack first means that no
    // function is running here.
    for (const si_frame* frame = si_top(); frame; frame = frame->below()) {
        if (si_is_level(frame)) return !si_is_suspended(frame);
        if (si_begins_stack(frame)) return false;
    }
    return false;
}

std::vector<std::u32string> names_of_argument(waiting_call& call) {
    constexpr auto wrong = why::invalid_right_argument;
    const pocket* const names = reg.right.get();
    if (!names->is_array() || (!names->is_nested() && !names->is_character())) err_signal(err::domain, wrong);
    if (names->rank() > (names->is_nested() ? 1 : 2)) err_signal(err::rank, wrong);
    // A simple scalar or vector is one name and returns before the blanks are erased, so it keeps
    // its own.
    if (!names->is_nested() && names->rank() < 2) return {pock_to_u32(names)};
    call.form = names->is_nested() ? waiting_call::vector : waiting_call::matrix;
    std::vector<std::u32string> texts = ed_texts_from_value(reg.right);
    for (std::u32string& text : texts) std::erase(text, U' ');
    return texts;
}

// No left argument, or an empty one, leaves every kind unknown. One sign serves all names;
// otherwise the counts must agree, so two signs for three names are a length error.
std::vector<source_kind> kinds_of_argument(std::size_t names) {
    constexpr auto wrong = why::invalid_left_argument;
    std::vector<source_kind> kinds(names, source_kind::unknown);
    if (reg.left.empty()) return kinds;
    if (!reg.left->is_character()) err_signal(err::domain, wrong);
    if (reg.left->rank() > 1) err_signal(err::rank, wrong);
    const std::u32string signs = pock_to_u32(reg.left.get());
    if (signs.empty()) return kinds;
    if (signs.size() > 1 && signs.size() != names)
        err_signal(err::length, why::mismatched_left_and_right_argument_lengths);
    for (std::size_t i = 0; i < names; ++i) {
        const auto kind = ed_kind_chosen_by(signs[signs.size() == 1 ? 0 : i]);
        if (!kind) err_signal(err::domain, wrong);
        kinds[i] = *kind;
    }
    return kinds;
}

bool is_awaited(const document& shown) { return shown.awaited_by == thr_current_number(); }

// What the user may use: all, or only what a ⎕ED waits for.
void enable_windows() {
    const bool all = calls.empty();
    for (const auto& one : ed_windows()) {
        // Windows awaited by any thread stay usable, since several threads can wait at once.
        const bool on = all || one->awaited_by.has_value();
        ed_tell_faces(*one, [on](document_face& face) { face.enabled(on); });
    }
    if (ed_enable_other_windows) ed_enable_other_windows(all);
}

// The entry must go before the windows are enabled again, because `enable_windows` looks at what
// is left in `calls`: other windows stay disabled while another thread waits.
void stop_waiting(thread_id thread) {
    for (const auto& one : ed_windows())
        if (one->awaited_by == thread) one->awaited_by.reset();
    calls.erase(thread);
    enable_windows();
}

// In the single form, no fixed name gives an empty text, one gives that text, and two or more give
// a matrix. The other forms keep their shape whatever the count.
void give_answer(const waiting_call& call) {
    if (!exec.modes.result_expected) return;
    if (call.form == waiting_call::single && call.fixed.size() < 2)
        return reg.result.set(call.fixed.empty() ? pock_empty_text() : pock_from_u32str(call.fixed[0]));
    reg.result.set(call.form == waiting_call::vector ? pock_from_texts(call.fixed) : pock_text_matrix(call.fixed));
}

// Runs once directly and again as the continuation of its own wait. Queued commands go first, as
// they may change which documents are still awaited.
action wait_for_windows() {
    ed_run_queued_commands(false);
    const bool goes_on = std::ranges::any_of(ed_windows(), [](const auto& one) { return is_awaited(*one); });
    if (goes_on)
        return thr_wait(thread_state::pending, wait_for_windows,
                        {.cancel = [](apl_thread& waiter) { stop_waiting(waiter.number); }});
    // Taken out first, since `stop_waiting` erases the entry.
    const waiting_call call = std::move(calls[thr_current_number()]);
    stop_waiting(thr_current_number());
    give_answer(call);
    return action::act_none;
}

} // namespace

document* ed_open_named(std::u32string_view name, source_kind kind, window_options options) {
    constexpr std::u32string_view file_prefix = U"file://";
    if (name.starts_with(file_prefix)) {
        name.remove_prefix(file_prefix.size());
        kind = source_kind::source_file;
    }
    const bool is_path = kind == source_kind::unknown && name.find_first_of(U"/\\") != name.npos;
    if (is_path || kind == source_kind::source_file) return ed_open_file(name, options);
    if (kind != source_kind::unknown) options.new_kind = kind;
    return ed_open_window(name, options);
}

void ed_note_fixed_for_caller(const document& fixed, std::u32string_view name) {
    // The mark must have an entry in `calls`: indexing would otherwise create one and keep other
    // windows disabled.
    if (fixed.awaited_by) calls[*fixed.awaited_by].fixed.emplace_back(name);
}

action sysfn_ed() {
    window_options options = read_options();
    waiting_call call{};
    const std::vector<std::u32string> names = names_of_argument(call);
    const std::vector<source_kind> kinds = kinds_of_argument(names.size());
    if (!ed_show_window) err_signal(err::domain, why::editor_can_only_be_used_within_session);
    const bool waits = is_called_by_running_function();
    if (waits) {
        options.awaited_by = thr_current_number();
        // Registered before anything opens, so that a name fixed from then on has a place to go.
        calls[thr_current_number()] = call;
    }
    try {
        // The first name comes last, and so gets the focus.
        for (std::size_t i = names.size(); i-- > 0;) ed_open_named(names[i], kinds[i], options);
        if (waits) {
            enable_windows();
            return wait_for_windows();
        }
    } catch (...) {
        // An entry left behind would keep the other windows disabled after the error.
        if (waits) stop_waiting(thr_current_number());
        throw;
    }
    // Nothing was waited for, so `fixed` is empty and the answer is an empty value of the right
    // form.
    give_answer(call);
    return action::act_none;
}

// )ED ∇f -v "a file
after_command cmd_ed(std::u32string_view text) {
    if (!ed_show_window) {
        const error_output report;
        io_write(U")ED needs a session\n");
        return after_command::refused;
    }
    struct wanted {
        std::u32string_view name;
        source_kind kind;
    };
    std::vector<wanted> all;
    // With only blanks left the search finds nothing; `min` then yields an empty text, which ends
    // the loop.
    while ((text = text.substr(std::min(text.find_first_not_of(U' '), text.size()))), !text.empty()) {
        const bool is_file = text[0] == U'"';
        const auto kind =
            is_file ? source_kind::source_file : ed_kind_chosen_by(text[0]).value_or(source_kind::unknown);
        if (kind != source_kind::unknown) text.remove_prefix(1);
        // A file name runs to the next quote, or to the end of the line if there is none. From "a
        // b" c, the name is a b, and four characters are dropped, closing quote included.
        const std::size_t length = std::min(text.find(is_file ? U'"' : U' '), text.size());
        all.push_back({text.substr(0, length), kind});
        text.remove_prefix(std::min(length + 1, text.size()));
    }
    // Backwards, as in `sysfn_ed`, so that the first name is opened last.
    for (std::size_t i = all.size(); i-- > 0;) ed_open_named(all[i].name, all[i].kind);
    return after_command::next_line;
}

} // namespace zalvor
