// Explorer, finder, property sheets and the debugger's tools while APL code changes, suspends and clears what they
// show.
#include "codes/handlers.h"
#include "core/exec.h"
#include "core/threads/scheduler.h"
#include "edited_documents.h"
#include "ide/debugger/debugger.h"
#include "ide/debugger/stack_window.h"
#include "ide/debugger/threads_window.h"
#include "ide/debugger/token_window.h"
#include "ide/documents/text_at_work.h"
#include "ide/event_viewer/viewer_window.h"
#include "ide/explorer/explorer_frame.h"
#include "ide/find_objects/find_window.h"
#include "ide/objects/object_operations.h"
#include "ide/properties/property_sheet.h"
#include "ide/tree/workspace_tree.h"
#include "ide/workspace_view/object_pane.h"
#include "memory/heap/memory1.h"
#include "parts/event_pump.h"
#include "platform/windows/input.h"
#include "platform/windows/pump.h"
#include "platform/windows/window.h"
#include "session/io.h"
#include "spaces/wsinit.h"
#include "typed_line.h"

#include <algorithm>
#include <fcntl.h>
#include <gmock/gmock.h>
#include <random>

namespace zalvor {
namespace {

// Searches depth first and returns the first window of the kind in child order, or window_id::none
// when there is none. The parent itself is not tested, so callers can pass a frame and get the
// view inside it.
window_id find_view(window_id in, window_kind kind) {
    for (const window_id child : os_children(in)) {
        if (os_window_kind(child) == kind) return child;
        if (const window_id deeper = find_view(child, kind); deeper != window_id::none) return deeper;
    }
    return window_id::none;
}

// Every random choice in this file draws from this one generator, so a seed fixes the whole run.
// Adding, removing or reordering a roll changes everything that follows it.
std::mt19937 dice;
// Gives 0 to sides - 1, so roll(3) is 0, 1 or 2. sides must be above zero, since the remainder by
// zero is undefined.
int roll(int sides) { return int(dice() % unsigned(sides)); }

// The exit code is 0 for failures as well, so the words on stderr are what tells the test how the
// run went. _Exit leaves at once, without running destructors or exit handlers in the middle of a
// session.
[[noreturn]] void end_with(std::string_view words) {
    std::fputs(std::string(words).c_str(), stderr);
    std::_Exit(0);
}

// Focus is set first because the simulated key names no window of its own. Dispatching until idle
// lets its effects finish before the caller looks at any window.
void press(window_id window, key code, shift_state shift = {}) {
    os_set_focus(window);
    os_simulate_key(code, {}, shift);
    os_dispatch_until_idle();
}

void use_explorer() {
    const window_id tree = find_view(expl_window(), window_kind::tree_view),
                    list = find_view(expl_window(), window_kind::list_view);
    constexpr key keys[] = {key::down, key::right, key::down, key::up, key::left, key::f5, key::backspace};
    if (roll(3) == 0) press(tree, key::home), press(tree, key::right);
    press(tree, keys[roll(std::size(keys))]);
    // The list was looked up before the keys were sent, and moving in the tree can take it away,
    // so the handle is tested again.
    if (!os_is_window(list)) return;
    // Braces evaluate from left to right, so the column is always rolled before the direction and
    // a seed keeps its meaning.
    objlist_sort(list, {object_column(roll(int(object_column::count))), roll(2) == 0});
    press(list, key_of('A'), {.control = true});
    if (roll(20) == 0) press(list, key::del); // nobody is there to object
}

void use_others() {
    const window_id finder = fobj_open();
    press(finder, key::enter);
    const object_list& found = objlist_of(find_view(finder, window_kind::list_view));
    // An empty result has to be skipped, as roll(0) would divide by zero.
    if (!found.rows.empty()) props_show(finder, found.full_name(roll(int(found.rows.size()))), name_scope::global);
}

// They follow what runs: each opens again when it has been closed, and is looked at as before each prompt.
void use_debugger() {
    void (*const tools[])() = {dbg_show_sistack, dbg_show_threads, dbg_show_tpool, spy_show};
    tools[roll(std::size(tools))]();
    dbg_refresh();
    // The thread number is 0 to 3, drawn without checking that such a thread exists.
    if (roll(4) == 0) dbg_thread_command(thread_command::toggle_paused, thread_id(roll(4)));
    os_dispatch_until_idle();
}

// Adds up the rows checked over all rounds, so that a run in which the lists stayed empty can't
// pass.
int rows_seen = 0;

// What the explorer lists is what there is.
void check_explorer() {
    expl_refresh_all();
    os_dispatch_until_idle();
    const window_id list = find_view(expl_window(), window_kind::list_view);
    // This holds even when the chosen item shows no list, so it comes before the early return.
    if (os_control<view_control>(find_view(expl_window(), window_kind::tree_view))->selected().size() != 1)
        end_with("nothing is chosen in the tree");
    if (!os_is_window(list)) return;
    // This is a copy: dropping the missing objects from it and comparing it with the list's own
    // rows shows whether any listed object has gone. An object that exists but isn't listed is not
    // noticed here.
    object_list now = objlist_of(list);
    objlist_drop_missing(now);
    if (now.rows != objlist_of(list).rows) end_with("an object is listed that has gone");
    rows_seen += int(now.rows.size());
}

std::u32string any_line() {
    // The lines build on each other. Once f is fixed, "f 1" stops on 1÷0 and stays suspended,
    // "f&2" does so in another thread, and "h 1" stops inside f while a, b and S are local to h.
    // S.back←# makes a namespace that refers back to the root.
    constexpr std::u32string_view lines[] = {U"a←⍳9",
                                             U"⎕EX'abfS'",
                                             U"b←'some' 'text'",
                                             U"⎕FX'r←f x' 'r←x÷0'",
                                             U"'S'⎕NS'' ⋄ S.back←#",
                                             U"'S.In'⎕NS'a' ⋄ S.In.g←{⍵+1}",
                                             U"⎕FIX':Class C' ':Field x' '∇m' '∇' ':Class D' ':EndClass' ':EndClass'",
                                             U"f 1",
                                             U"f&2",
                                             U"→",
                                             U"⎕TPUT 7 ⋄ {⎕TGET ⍵}&8",
                                             U"⎕FX'r←h a;b;S' 'b←1 ⋄ S←2 ⋄ f 3'",
                                             U"h 1",
                                             U"'F'⎕WC'Form'('Visible' 0)",
                                             U")reset",
                                             U")clear"};
    // ")clear" must stay last in the table: two times in three the range stops short of it, so it
    // comes up about once in 48 lines.
    const int last = int(std::size(lines)) - (roll(3) == 0 ? 0 : 1); // the workspace should fill, too
    return std::u32string(lines[roll(last)]);
}

// Stands in for the user at each prompt: it works the tools, checks the explorer, then hands back
// a line to execute. The 60th call ends the process instead of returning, so 59 lines are run.
line_read play(const line_request&) {
    constexpr int all_rounds = 60;
    static int rounds = all_rounds;
    thr_set_state(thr_self(), thread_state::suspended); // as it is while windows are served
    if (!os_is_window(expl_window())) expl_show();
    if (roll(2) == 0) use_debugger();
    roll(3) == 0 ? use_others() : use_explorer();
    check_explorer();
    if (--rounds == 0) end_with(rows_seen < all_rounds / 2 ? "little was listed" : "all is well");
    return {line_status::line, any_line()};
}

} // namespace

TEST(workspace_tools, show_each_thing_once_after_others_have_gone) {
    // Static, so that the provider's lambda can read it without a capture and sees the change made
    // later.
    static std::vector<tree_node> many;
    many.assign(9, {.text = U"many"});
    const window_id frame = os_create_window({.kind = window_kind::plain, .place = {0, 0, 300, 300}}, {});
    const window_id tree = wstree_create(frame, 1);
    wstree_add_provider(tree, {.first_kind = 0,
                               .last_kind = 1,
                               .roots =
                                   [] {
                                       return std::vector<tree_node>{{.text = U"#", .kind = 1, .may_open = true},
                                                                     {.text = U"⎕SE", .kind = 1, .may_open = true}};
                                   },
                               .children =
                                   [](std::u16string_view path, int kind) {
                                       if (kind == 0) return std::vector<tree_node>();
                                       return path == u"#" ? many : std::vector<tree_node>{{.text = U"one"}};
                                   }});
    for (const std::u16string_view path : {u"#", u"⎕SE"}) EXPECT_TRUE(wstree_navigate(tree, path));
    // Nine equal nodes become one while both roots are open, so the refresh must drop eight rows
    // and still keep ⎕SE and its child in place.
    many.resize(1);
    wstree_refresh(tree);
    const auto& items = *os_control<tree_control>(tree);
    std::u32string all;
    for (int item = 0; item < items.count(); ++item) all += items.label(item) + U' ';
    EXPECT_EQ(all, U"# many ⎕SE one ");
    os_destroy_window(frame);
}

TEST(workspace_tools, ask_once_about_a_text_that_is_left_for_another_item) {
    const window_id frame = os_create_window({.kind = window_kind::plain, .place = {0, 0, 600, 300}}, {});
    for (const bool is_saved_first : {false, true}) {
        SCOPED_TRACE(is_saved_first);
        ws_clear_workspace();
        run("_←⎕FIX':Namespace N' 'v←1' ':EndNamespace'");
        const window_id tree = find_view(expl_create_in(frame), window_kind::tree_view);
        EXPECT_TRUE(wstree_navigate(tree, u"#.N"));
        document& shown = *ed_windows().front();
        answering_face face;
        face.answers = {0};
        face.meanwhile = [] { expl_refresh_all(), os_dispatch_until_idle(); };
        ed_add_face(shown, face);
        type(shown, U" ");
        {
            // While this object lives a command counts as under way, so leaving the text can't
            // close it yet. The block ends its life before the queued commands run.
            std::optional<command_at_work> save;
            if (is_saved_first) save.emplace(ed_keys_pressed());
            wstree_navigate(tree, u"#");
            // With no command at work the text closes during the navigation itself; otherwise it
            // is still open here and closes only once the queue has run.
            EXPECT_EQ(face.is_closed, !is_saved_first);
        }
        ed_run_queued_commands(true);
        os_dispatch_until_idle();
        // One question in either order of events; a second one would make this 2.
        EXPECT_EQ(face.asked.size(), 1U);
        EXPECT_TRUE(face.is_closed);
        EXPECT_TRUE(os_is_window(find_view(expl_window(), window_kind::list_view)));
        os_destroy_window(expl_window());
    }
    os_destroy_window(frame);
}

TEST(workspace_tools, stay_right_whatever_the_workspace_does) {
    // Runs in the child process of the exit test, so the counters in play and check_explorer start
    // afresh for each seed. The hook must be set before the main loop is entered, as play is what
    // ends the run.
    const auto start = [](unsigned seed) {
        dice.seed(seed);
        ws_clear_workspace();
        evt_start_pump();
        expl_install(), dbg_start(), spy_start();
        constexpr unsigned every = 7; // allocation
        ws_set_stress(every);
        io.quit_on_input_error = false;
        io_input_hook = play, io_input_descriptor = open("/dev/null", O_RDONLY);
        exec_enter_main_loop();
    };
    // EndsWith allows other output on stderr before the final words, but fails on any other
    // ending, even though that exits with 0 too.
    for (const unsigned seed : {1U, 2U})
        EXPECT_EXIT(start(seed), testing::ExitedWithCode(0), testing::EndsWith("all is well")) << seed;
}

} // namespace zalvor
