/*
 * Shows the levels of a thread's stack in a tree and in the drop list above a traced function.
 * Both controls keep a shown_stack as their window's data: filling compares the new lines with it
 * and replaces the items only on a difference, and a choice by the user takes the thread from it.
 * Choices go through choose_level, which queues the work instead of doing it at once.
 */
#include "ide/debugger/stack_window.h"

#include "core/threads/queries.h"
#include "ide/debugger/debugger.h"
#include "ide/debugger/tool_pane.h"
#include "ide/dialogs/apl_field.h"
#include "ide/documents/commands/command_queue.h"
#include "ide/tracer/trace_windows.h"
#include "parts/scaling.h"
#include "parts/views/view_input.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "runtime/text/utf.h"
#include "session/commands/stack_report.h"

namespace zalvor {

namespace {

constexpr dock_id sistack_dock = session_docks | 2;
constexpr std::size_t most_levels = 254;

struct shown_stack {
    thread_id thread = 0;
    bool is_whole = false; // else it stands for a stack that is too large
    std::vector<std::u32string> lines;
};

shown_stack stack_of(const apl_thread& thread, level_names names) {
    // One level beyond the limit is enough to tell: 254 levels are listed, while a 255th gives the
    // single line of text instead.
    if (si_levels_of(thread, most_levels + 1).size() > most_levels)
        return {thread.number, false, {U"Stack too large to list"}};
    return {thread.number, true, sirep_thread_levels(thread, names)};
}

// When the interpreter is free: the thread may be running now.
void choose_level(const shown_stack& stack, int level) {
    // The line for too large a stack is item 0 too, so is_whole has to be asked as well as the
    // level.
    if (level < 0 || !stack.is_whole) return;
    // The number is captured and not the thread, which may have ended by the time the work runs;
    // it is looked up again then.
    const auto show = [thread = stack.thread, level] {
        if (const apl_thread* const shown = thr_find(thread)) ed_trace_show_level(*shown, std::size_t(level));
    };
    ed_queue_work(show, work_needs::prompt);
}

// The tip of a level tells where its function belongs.
void show_tip(window_id tree, point at) {
    const shown_stack& stack = os_data<shown_stack>(tree);
    const int item = os_control<tree_control>(tree)->hit(at).item;
    const apl_thread* const thread = thr_find(stack.thread);
    if (item < 0 || !thread || !stack.is_whole) return os_set_tip(tree, {});
    // Item 3 needs the first four levels. The stack may have become shorter since the tree was
    // filled, so the size is checked before the level is used.
    const std::vector<si_level> levels = si_levels_of(*thread, std::size_t(item) + 1);
    if (std::size_t(item) < levels.size())
        os_set_tip(tree, sirep_level_line(levels[std::size_t(item)], level_names::qualified));
}

reply tree_procedure(message& m) {
    return m.handle(
        [&](msg::mouse_move& it) {
            show_tip(m.to, it.at);
            return view_procedure(m);
        },
        [&](view_msg::selection_moved&) {
            const std::vector<int> chosen = os_control<tree_control>(m.to)->selected();
            choose_level(os_data<shown_stack>(m.to), chosen.empty() ? no_item : chosen[0]);
        });
}

window_id create_tree(window_id parent) {
    const window_id tree =
        os_create_window({.kind = window_kind::tree_view, .parent = parent, .visible = true}, view_procedure);
    // Asks the view for selection_moved, which tree_procedure turns into a choice of level.
    os_data<view_habits>(tree).tells_selection = true;
    os_push_procedure(tree, tree_procedure);
    os_set_font(tree, ide_dialog_apl_font());
    if (auto* const control = os_control<tree_control>(tree)) {
        tree_options options;
        options.lines = options.lines_at_root = options.buttons = false;
        control->set_options(options);
    }
    return tree;
}

} // namespace

void dbg_register_stack() {
    tool_register({.id = sistack_dock,
                   .title = U"SIstack",
                   .edge = split_edge::left,
                   .docked_at_first = true,
                   .create_content = create_tree});
}

void dbg_show_sistack() {
    tool_show(sistack_dock);
    dbg_refresh();
}

void dbg_sistack_fill(const apl_thread& thread) {
    const window_id tree = tool_content(sistack_dock);
    auto* const control = os_control<tree_control>(tree);
    // Asked before stack_of, so that a closed or hidden window does not cost a walk through the
    // stack.
    if (!control || !os_is_showing(tree)) return;
    shown_stack now = stack_of(thread, level_names::plain);
    shown_stack& before = os_data<shown_stack>(tree);
    if (before.lines != now.lines) {
        std::vector<tree_item> items;
        for (const std::u32string& line : now.lines) items.push_back({.text = line});
        if (control->count() != 0) control->remove(0, control->count());
        control->insert(no_item, 0, items);
    }
    // Also done when the lines are equal: another thread can have the same ones, and choose_level
    // needs the number of the one now shown.
    before = std::move(now);
    os_set_text(tool_window(sistack_dock), U"SIstack (Tid: " + utf32_from_utf16(thr_label(thread)) + U")");
}

window_id dbg_create_stack_box(window_id parent) {
    constexpr int width = 260, height = 22;
    const window_id box = os_create_window({.kind = window_kind::drop_list,
                                            .parent = parent,
                                            .place = {0, 0, win_dpi_scale_always(width), win_dpi_scale_always(height)},
                                            .visible = true},
                                           {});
    os_set_font(box, ide_dialog_apl_font());
    return box;
}

void dbg_stack_box_fill(window_id box, const document& traced) {
    auto* const control = os_control<list_control>(box);
    const apl_thread* const thread = thr_find(traced.thread);
    if (!control || !thread) return;
    shown_stack now = stack_of(*thread, level_names::qualified);
    constexpr std::u32string_view root = U"#.";
    // A leading root is dropped, so #.Utils.Run becomes Utils.Run. It happens before the
    // comparison below, since the kept lines are without it too.
    for (std::u32string& line : now.lines)
        if (line.starts_with(root)) line.erase(0, root.size());
    if (os_data<shown_stack>(box).lines != now.lines) control->set_items(now.lines);
    os_data<shown_stack>(box) = std::move(now);
    const std::size_t level = ed_trace_level_shown(traced);
    // A stack too large has one line in the box, so a level such as 5 selects nothing.
    if (level < std::size_t(control->count())) control->select({int(level)});
}

void dbg_stack_box_chosen(window_id box) {
    const auto* const control = os_control<list_control>(box);
    const std::vector<int> chosen = control ? control->selected() : std::vector<int>();
    choose_level(os_data<shown_stack>(box), chosen.empty() ? no_item : chosen[0]);
}

} // namespace zalvor
