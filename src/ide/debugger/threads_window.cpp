/*
 * Fills a list with one row for each APL thread and carries out the commands of its menu. Menu
 * entries carry thread_command values as ids; the window's procedure casts them back and hands
 * them, with the selected thread, to dbg_thread_command, which refreshes the list at its end. A
 * listener kept with the tool window calls for the same refresh when notices come.
 */
#include "ide/debugger/threads_window.h"

#include "codes/ide_notices.h"
#include "core/functions/stepping.h"
#include "core/threads/focus.h"
#include "core/threads/queries.h"
#include "ide/debugger/tool_pane.h"
#include "parts/views/view_input.h"
#include "platform/windows/menu.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/session_options.h"
#include "runtime/text/utf.h"
#include "session/commands/stack_report.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr dock_id threads_dock = session_docks | 0x100;

constexpr report_column columns[] = {
    {U"Tid", 75}, {U"Location", 250}, {U"State", 110}, {U"Flags", 75}, {U"Treq", 75},
};

std::u32string tokens_text(const apl_thread& thread) {
    std::u32string text;
    for (const std::int32_t token : thread.wanted_tokens) text += (text.empty() ? U"" : U",") + utf32_digits(token);
    return text;
}

// The cells stand in the order of columns above, five of each; the first is the label and the rest
// are its details.
report_row row_of(const apl_thread& thread) {
    return {thread.number,
            {utf32_from_utf16(thr_label(thread)), sirep_thread_location(thread),
             utf32_from_utf16(thr_state_name(thread)), utf32_from_utf16(thr_pause_status(thread.number)),
             tokens_text(thread)}};
}

void toggle_option(std::int32_t flag) {
    cfg_options.thread_flags ^= flag;
    cfg_set_int("Threads\\Flags", cfg_options.thread_flags);
}

bool has_option(std::int32_t flag) { return cfg_options.thread_flags & flag; }

std::optional<thread_id> selected_thread() {
    const std::vector<std::int64_t> chosen = report_selection(tool_content(threads_dock));
    return chosen.empty() ? std::nullopt : std::optional(thread_id(chosen[0]));
}

void offer_commands(window_id window, point on_screen) {
    using enum thread_command;
    const auto number = selected_thread();
    const apl_thread* const chosen = number ? thr_find(*number) : nullptr;
    // A flag of 0 marks an entry without a state, such as Debug This Thread, which is never
    // ticked.
    const auto about_one = [&](thread_command what, std::u32string_view text, word flag, bool ticked_if = true) {
        return menu_item{.id = int(what),
                         .text = std::u32string(text),
                         .enabled = chosen != nullptr,
                         .checked = chosen && flag != 0 && chosen->has(flag) == ticked_if};
    };
    const menu commands = std::make_shared<menu_items>();
    commands->items = {
        about_one(debug, U"&Debug This Thread", 0),
        about_one(toggle_paused, U"&Paused", thread_flag::paused),
        about_one(interrupt_later, U"&Interrupt When It Runs", thread_flag::interrupted),
        about_one(toggle_interrupts, U"&No Interrupts", thread_flag::masks_interrupts),
        {.separator = true},
        {.id = int(pause_all), .text = U"Pause &All"},
        {.id = int(unpause_all), .text = U"&Unpause All"},
        {.id = int(restart_all), .text = U"&Continue All"},
        {.separator = true},
        {.id = int(toggle_auto_refresh),
         .text = U"&Follow Every Change",
         .checked = has_option(thread_option::auto_refresh)},
        {.id = int(toggle_pause_on_error),
         .text = U"Pause the &Others on Error",
         .checked = has_option(thread_option::pause_on_error)},
        {.id = int(refresh), .text = U"&Refresh"},
    };
    os_pop_up_menu(window, commands, on_screen);
}

struct threads_state {
    std::optional<notice_listener> listener;
    std::int64_t session_thread = -1; // when the window was last filled
};

void listen(window_id window) {
    // A change of focus is always listened for, since the selection follows it; changes of threads
    // are added only with auto_refresh.
    unsigned wanted = notice::focus;
    if (has_option(thread_option::auto_refresh)) wanted |= notice::threads;
    std::optional<notice_listener>& listener = os_data<threads_state>(window).listener;
    // The first call makes the listener; later ones, after the option was toggled, only change
    // what it wants.
    if (listener)
        listener->want(wanted);
    else
        listener.emplace(wanted, [](unsigned) { dbg_threads_refresh(); });
}

reply dbg_threads_window_proc(message& m) {
    const auto run = [&](thread_command what) { dbg_thread_command(what, selected_thread().value_or(0)); };
    return m.handle([&](msg::menu_chosen& it) { run(thread_command(it.id)); },
                    [&](msg::context_menu& it) {
                        offer_commands(m.to, it.on_screen);
                        return true;
                    },
                    [&](view_msg::item_activated&) { run(thread_command::debug); });
}

window_id create_list(window_id parent) {
    const window_id list = report_create(parent, columns, "Threads", chosen_rows::one);
    // The parent is the tool window: its data holds the listener, and dbg_thread_command reaches
    // the same data through tool_window.
    listen(parent);
    return list;
}

} // namespace

void dbg_thread_command(thread_command what, thread_id number) {
    apl_thread* const thread = thr_find(number);
    // A number that finds no thread leaves just a refresh, also for the commands about all
    // threads.
    if (!thread) return dbg_threads_refresh();
    switch (what) {
    case thread_command::toggle_paused: thr_set_paused(*thread, !thread->has(thread_flag::paused)); break;
    case thread_command::debug: thr_session_switch(number); break;
    case thread_command::pause_all:
    case thread_command::unpause_all: thr_pause_others(what == thread_command::pause_all); break;
    // Set, where the next case toggles: choosing this twice does not take the interrupt back.
    case thread_command::interrupt_later: thread->record()->flags |= thread_flag::interrupted; break;
    case thread_command::toggle_interrupts: thread->record()->flags ^= thread_flag::masks_interrupts; break;
    case thread_command::toggle_auto_refresh:
        toggle_option(thread_option::auto_refresh);
        // When the window is closed there is nothing to change: create_list calls listen, which
        // reads the option, as it opens.
        if (const window_id window = tool_window(threads_dock); window != window_id::none) listen(window);
        break;
    case thread_command::toggle_pause_on_error: toggle_option(thread_option::pause_on_error); break;
    case thread_command::restart_all: thr_resume_all(); break;
    case thread_command::refresh: break;
    }
    dbg_threads_refresh();
}

void dbg_register_threads() {
    tool_register(
        {.id = threads_dock, .title = U"Threads", .first = dbg_threads_window_proc, .create_content = create_list});
}

void dbg_show_threads() {
    tool_show(threads_dock);
    dbg_threads_refresh();
}

void dbg_threads_refresh() {
    const window_id list = tool_content(threads_dock);
    if (list == window_id::none || !os_is_showing(list)) return;
    std::vector<report_row> rows;
    for (const apl_thread* thread : thr_all()) rows.push_back(row_of(*thread));
    // In order of thread numbers. A steady order also lets report_set_rows compare rows one by one
    // and find them unchanged.
    std::ranges::sort(rows, {}, &report_row::key);
    report_set_rows(list, std::move(rows));
    const std::int64_t session_thread = thr_focus_thread().number;
    // Selects only when the session's thread has changed. At first session_thread is -1, so with
    // thread 0 in focus its row gets selected; at the next refresh 0 equals 0 and the user's own
    // choice stays. It comes after the rows are set, since report_select looks for the key among
    // them.
    if (std::exchange(os_data<threads_state>(tool_window(threads_dock)).session_thread, session_thread) !=
        session_thread)
        report_select(list, session_thread);
}

} // namespace zalvor
