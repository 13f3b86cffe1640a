// What tools see of the workspace, and how they change it. No window is needed.
#include "ide/documents/names_at_cursor.h"
#include "ide/find_objects/find_options.h"
#include "ide/objects/object_operations.h"
#include "ide/objects/object_transfers.h"
#include "ide/source/member_tree.h"
#include "ide/tracer/trace_windows.h"
#include "ide/tree/branch_walk.h"
#include "ide/tree/class_nodes.h"
#include "ide/workspace_view/object_search.h"
#include "ide/workspace_view/sorting.h"
#include "memory/heap/memory1.h"
#include "runtime/day_numbers.h"
#include "runtime/text/utf.h"
#include "session/io.h"
#include "spaces/wsinit.h"
#include "typed_line.h"

#include <chrono>
#include <fcntl.h>
#include <gmock/gmock.h>
#include <random>
#include <thread>

namespace zalvor {
namespace {

using texts = std::vector<std::string>;

// Row numbers go through full_name, so the names come out in the list's present order and a
// comparison with the result checks that order too.
texts names_in(const object_list& list) {
    texts names;
    for (int row = 0; row < int(list.rows.size()); ++row) names.push_back(utf8_from_utf16(list.full_name(row)));
    return names;
}

// Steps a search to its end and returns the sorted full names. A complaint about the criteria
// comes back as the only element instead, so a test can compare names and refusals in the same
// way.
texts names_found(search_criteria wanted, name_scope scope = name_scope::global) {
    object_list found;
    object_search search(std::move(wanted), scope);
    if (!search.complaint().empty()) return {utf8_from_utf32(search.complaint())};
    while (search.srch_step(0, found)) run("⎕WA"); // the heap is packed between any two steps
    found.sort();
    return names_in(found);
}

class WorkspaceView : public testing::Test {
  protected:
    // The tests of one process share a workspace, so it is cleared before the names are made;
    // otherwise the lists below would show what an earlier test left.
    void SetUp() override {
        ws_clear_workspace();
        run("⎕FX'r←area w' 'r←○w×w ⍝ of a Circle'");
        run("n←3 4⍴⍳12 ⋄ 'Deep'⎕NS'' ⋄ Deep.text←'a circle' (1 2 'Circle') ⋄ twice←{⍵+⍵} ⋄ 0");
        // back closes a loop from Deep to the root, and also is a second way into Deep. A walk
        // that followed references could go round without end or find Deep.text twice.
        run("Deep.back←# ⋄ also←Deep ⋄ 0");
    }
};

TEST_F(WorkspaceView, ListsNamesInAnyOrderWithWhatIsKnownOfThem) {
    object_list list;
    expl_list_fill(list, u"#", all_objects);
    // Case does not count in this order: Deep stands between area and n, where plain character
    // codes would put it first.
    EXPECT_EQ(names_in(list), (texts{"#.also", "#.area", "#.Deep", "#.n", "#.twice"}));
    list.order = {object_column::type, true};
    list.sort();
    EXPECT_EQ(names_in(list), (texts{"#.n", "#.also", "#.Deep", "#.area", "#.twice"}));

    // Row 0 is n after the sort by type. The texts leave out the column numbered 0, so the text of
    // a column lies at its number less one.
    const std::vector<std::u32string> facts = objlist_display_texts(list, {0}).front();
    EXPECT_EQ(facts[int(object_column::location) - 1], U"#");
    EXPECT_EQ(facts[int(object_column::description) - 1], U"Matrix: 3x4 int");
    EXPECT_GT(expl_listed_size(list), expl_listed_size(list, {0}));

    run("⎕EX'n'");
    // A row outlives its object: the erased n still has one, with an empty type, until
    // objlist_drop_missing takes it out and four of the five rows remain.
    EXPECT_EQ(objlist_display_texts(list, {0}).front()[int(object_column::type) - 1], U"");
    objlist_drop_missing(list);
    EXPECT_EQ(list.rows.size(), 4U);
    expl_list_fill(list, u"#.Gone", all_objects);
    EXPECT_TRUE(list.rows.empty());
    // The two are Deep and also. Had the look at #.Gone made a namespace, there would be three.
    EXPECT_EQ(run("≢⎕NL 9"), "2"); // looking makes no names
}

// Checks expl_order_of against the standard stable sort. With one possible value the keys are all
// equal, so the expected order is 0, 1, 2 and so on in both directions; three values give many
// ties and a thousand give few.
TEST(workspace_sorting, keeps_the_order_of_equal_items) {
    std::mt19937 dice(3);
    for (const unsigned count : {0U, 1U, 2U, 7U, 500U})
        for (const unsigned values : {1U, 3U, 1000U})
            for (const bool descending : {false, true}) {
                std::vector<unsigned> keys(count);
                std::ranges::generate(keys, [&] { return dice() % values; });
                // The first half is already in order, so that longer inputs begin with a sorted
                // run and go on at random.
                std::sort(keys.begin(), keys.begin() + count / 2);
                std::vector<int> expected(count);
                std::iota(expected.begin(), expected.end(), 0);
                // For descending order the comparison is turned round, not the result, which would
                // also reverse equal items. Keys 2 1 2 give 1 0 2 ascending and 0 2 1 descending.
                std::ranges::stable_sort(
                    expected, [&](int a, int b) { return descending ? keys[b] < keys[a] : keys[a] < keys[b]; });
                EXPECT_EQ(expl_order_of(keys, descending), expected);
            }
}

// The name is looked up inside the given scope. Without an n the text stays empty and only the
// separator is returned, so a missing name shows up in the comparison.
std::string description_of_n(name_scope scope) {
    std::string text;
    expl_in_workspace(scope, [&] {
        if (symtab_entry* const n = expl_existing_name(u"#.n"))
            text = utf8_from_utf32(expl_fact(n, object_column::description));
    });
    return text + "; ";
}

// With a function suspended, in place of the next line.
line_read look_at_n(const line_request&) {
    // One line is handed out at each call. The last one calls f, which makes its local n and then
    // stops at the lone ∘, so the next call comes with f suspended and two values of n in being.
    static std::vector<std::u32string> lines{U"n←'global'", U"⎕FX'f;n' 'n←⍳9' '∘'", U"f"};
    if (!lines.empty()) return {line_status::line, std::exchange(lines, {lines.begin() + 1, lines.end()}).front()};
    std::string seen = description_of_n(name_scope::local) + description_of_n(name_scope::global);
    // A global scope inside a global one must not disturb the way back: the local n has to be seen
    // again as soon as both have ended.
    expl_in_workspace(name_scope::global, [&] { seen += description_of_n(name_scope::global); });
    seen += description_of_n(name_scope::local);
    // The global n is hidden by the one in f, so its window opens locked, while the local one can
    // be edited. The window just opened is taken from the front of the list.
    for (const name_scope scope : {name_scope::global, name_scope::local}) {
        expl_edit_object(u"#.n", scope);
        const document& opened = *ed_windows().front();
        seen +=
            utf8_from_utf32(opened.text.lines.text(0)) + (opened.locked & view_only::is_shadowed ? " locked; " : "");
    }
    // The test matches what the child process writes to stderr. The exit on the next line leaves
    // straight from the input hook, with the suspended call still on the stack.
    std::fputs(seen.c_str(), stderr);
    std::_Exit(0);
}

// At the name n in the second line of each call that the tracer can show, the latest first.
line_read point_at_n(const line_request&) {
    // outer 5 calls direct with 6, which calls inner with 7, where the reciprocal of n-n stops
    // with an error. The global n is 0, so a look into the wrong scope would show 0.
    static std::vector<std::u32string> lines{U"n←0", U"⎕FX'inner n' '÷n-n'", U"2 ⎕FIX'direct←{' 'n←⍵' 'inner n+1' '}'",
                                             U"⎕FX'outer n' 'direct n+1'", U"outer 5"};
    if (!lines.empty()) return {line_status::line, std::exchange(lines, {lines.begin() + 1, lines.end()}).front()};
    std::string seen;
    for (std::size_t level = 0; level < 3; ++level) {
        // The window has to show the level first, because both the text in which n is sought and
        // the value come from the call on display. The line index 1 is the one after the header.
        ed_trace_show_level(thr_self(), level);
        document& shown = *ed_trace_window_of(thr_self());
        const auto tip = ed_value_at(shown, {1, int(shown.text.lines.text(1).find(U'n'))}, {});
        seen += tip ? utf8_from_utf32(tip->lines[0]) + " " : "none ";
    }
    std::fputs(seen.c_str(), stderr);
    std::_Exit(0);
}

// Runs the interpreter's main loop on the lines of a hook. It is meant for the child process of an
// exit test: the hooks above end that process themselves, and the global settings changed here do
// not reach other tests.
void play(line_read next_line(const line_request&)) {
    ws_clear_workspace();
    ws_set_stress(1);
    io.quit_on_input_error = false;
    io_input_hook = next_line, io_input_descriptor = open("/dev/null", O_RDONLY);
    exec_enter_main_loop();
}

TEST(workspace_scope, a_caller_in_the_tracer_shows_its_own_names) {
    EXPECT_EXIT(play(point_at_n), testing::ExitedWithCode(0), testing::EndsWith("7 6 5 "));
}

TEST(workspace_scope, tools_look_below_a_suspended_call) {
    // These follow from the script of look_at_n: ⍳9 has nine integers and 'global' has six
    // characters.
    const std::string local = "Vector: 9 int; ", global = "Vector: 6 char; ";
    EXPECT_EXIT(play(look_at_n), testing::ExitedWithCode(0),
                testing::EndsWith(local + global + global + local + "global locked; 1 2 3 4 5 6 7 8 9"));
}

TEST_F(WorkspaceView, SearchesByNameClassSizeAndContent) {
    constexpr unsigned any_text = 0;
    // The pattern applies to the last part of a name, inside Deep as well. also.text is not
    // listed, since also is only another reference to Deep.
    EXPECT_EQ(names_found({.named = U"t.*"}), (texts{"#.Deep.text", "#.twice"}));
    EXPECT_EQ(names_found({.named = U"T.*"}), texts{});
    EXPECT_EQ(names_found({.containing = U"circle", .flags = any_text}), (texts{"#.area", "#.Deep.text"}));
    EXPECT_EQ(names_found({.containing = U"circle"}), texts{"#.Deep.text"});
    // Names are compared whole: twice has a w in its own name, but its body uses only ⍵.
    EXPECT_EQ(names_found({.containing = U"w", .by_names_used = true}), texts{"#.area"});
    EXPECT_EQ(names_found({.look_in = U"#.Deep", .classes = variables}), (texts{"#.Deep.text"}));
    EXPECT_EQ(names_found({.classes = functions, .saved_between = {{1, INT64_MAX}}}), (texts{"#.area", "#.twice"}));
    EXPECT_EQ(names_found({.saved_between = {{1, 2}}}), texts{});
    // The two are n and Deep.text; also and Deep.back are references and do not count as
    // variables.
    EXPECT_EQ(names_found({.classes = variables, .sized_between = {{1'000'000, 1}}}).size(), 2U); // either way round
    EXPECT_EQ(names_found({.look_in = U"#.NoSuch"}), texts{"Initial path does not exist"});
    // An unclosed group is not a valid expression. One entry comes back for it, not one for each
    // object.
    EXPECT_EQ(names_found({.containing = U"(", .flags = search_flag::regular_expression}).size(), 1U);
    run("limit←9 ⋄ above←{⍵>limit} ⋄ below←{⍺⍺ ⍵} ⋄ 0");
    EXPECT_EQ(names_found({.containing = U"limit", .by_names_used = true}), texts{"#.above"});
    EXPECT_EQ(names_found({.containing = U"⍺⍺"}), texts{"#.below"});

    // After sixty a's the b keeps $ from matching, so the expression tries the many ways to divide
    // the a's between its two repeats, for each of the fifty items.
    run("slow←50⍴⊂(60⍴'a'),'b' ⋄ 0"); // for some ten seconds
    // The main thread is busy inside the match by then, so the interrupt has to come from another
    // thread.
    std::thread user([] {
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        ws_interrupt_pending = true;
    });
    const search_criteria wanted{.containing = U"(a+)+$", .flags = search_flag::regular_expression};
    EXPECT_EQ(names_found(wanted), texts{"#.slow"}); // it is listed with its error
    // A thread that is still joinable when it is destroyed would end the whole program.
    user.join();
}

// Asks for a refusal before anything is changed and returns its reason; otherwise it makes the
// transfer and returns "done" or the error number. The third member of the transfer is true for a
// move and false for a copy.
std::string transferred(object_transfer wanted) {
    if (const refusal why_not = expl_check_transfer(wanted)) return utf8_from_utf32(why_not.reason);
    const std::uint32_t error = expl_transfer(wanted);
    return error == 0 ? "done" : "error " + std::to_string(error);
}

TEST_F(WorkspaceView, MovesCopiesAndRenamesObjectsWithoutLoss) {
    EXPECT_EQ(transferred({u"#.area", u"#.size", true}), "done");
    // The new name has to reach the function's header as well, not only the symbol.
    EXPECT_EQ(run("⎕NR'size'"), R"([" r←size w"," r←○w×w ⍝ of a Circle"])");
    EXPECT_EQ(run("⎕NC'area'"), "[0]");
    EXPECT_EQ(transferred({u"#.size", u"#.Deep.size", false}), "done");
    EXPECT_EQ(run("(size 1)=Deep.size 1"), "1");
    EXPECT_EQ(transferred({u"#.twice", u"#.double", true}), "done");
    EXPECT_EQ(run("double 4"), "8");

    // A namespace that moves stays the same one.
    EXPECT_EQ(transferred({u"#.Deep", u"#.Other", true}), "done");
    // also was made before the move. It must still refer to the same namespace, which now displays
    // itself by its new path.
    EXPECT_EQ(run("(also≡Other)(⍕also)(⎕NC'Deep')"), R"([1,"#.Other",[0]])");
    EXPECT_EQ(transferred({u"#.Other", u"#.Copy", false}), "done");
    // A copy is a namespace of its own with equal contents, so the first comparison is 0 and the
    // second 1.
    EXPECT_EQ(run("(also≡Copy)(Copy.text≡Other.text)"), "[0,1]");
    run("'Other.In'⎕NS''");
    EXPECT_EQ(transferred({u"#.Other.In", u"#.In", true}), "done");
    EXPECT_EQ(run("(⍕In)(Other.⎕NC'In')"), R"(["#.In",[0]])");
    EXPECT_EQ(transferred({u"#.n", u"#.Copy.text", true}), "done"); // in place of another
    EXPECT_EQ(run("Copy.text≡3 4⍴⍳12"), "1");
}

TEST_F(WorkspaceView, WhatCannotBeMovedStaysWhereItIs) {
    run("⎕FIX':Class Known' ':EndClass' ⋄ 'Deep.In'⎕NS'' ⋄ 0");
    // The second case reaches Deep through also, so comparing the paths as text would not find
    // that the destination lies within the source.
    const struct {
        object_transfer wanted;
        std::string reason;
    } cases[] = {
        {{u"#.Deep", u"#.Deep.In.Deep", true}, "Cannot copy object. Destination is within source"},
        {{u"#.Deep", u"#.also.In.Deep", true}, "Cannot copy object. Destination is within source"},
        {{u"#.n", u"#.n", true}, "Cannot copy object to itself"},
        {{u"#.Known", u"#.Deep.Known", false}, "Cannot rename object. OO objects cannot be renamed."},
        {{u"#.n", u"#.Known", true}, "Cannot rename object. OO objects cannot be renamed."},
        {{u"#.gone", u"#.Deep.gone", true}, "The object #.gone does not exist."},
        {{u"#.n", u"#.area.n", true}, "The object #.area either does not exist or is not a namespace"},
        {{u"#.n", u"#.1x", true}, "1x is not a valid symbol name"},
    };
    // The names in the root and in Deep are noted before and after the refusals, to show that none
    // of them left something half done.
    const std::string before = run("⎕WA⊢(⍕⎕NL⍳9)(Deep.⎕NL⍳9)");
    for (const auto& c : cases) EXPECT_EQ(transferred(c.wanted), c.reason);
    EXPECT_EQ(run("⎕WA⊢(⍕⎕NL⍳9)(Deep.⎕NL⍳9)"), before);

    EXPECT_EQ(expl_make_space(u"#.Deep.New.Newer", name_scope::global), 0U);
    EXPECT_EQ(run("⍕Deep.New.Newer"), R"("#.Deep.New.Newer")");
    // A name that does not exist is no error in a list to erase, and Deep.New goes together with
    // the Newer inside it.
    EXPECT_EQ(expl_erase({u"#.Deep.New", u"#.n", u"#.never"}, name_scope::global), 0U);
    EXPECT_EQ(run("⎕NC'n' 'Deep.New'"), "[0,0]");
}

TEST_F(WorkspaceView, SeveralObjectsMoveTogetherOrNotAtAll) {
    run("⎕FIX':Class Known' ':EndClass' ⋄ 0");
    const auto move = [](const std::vector<std::u16string>& names) {
        return expl_copy_names_to_namespace(window_id::none, names, u"#.Deep", true, name_scope::global);
    };
    // The class in the middle cannot be moved. n stands before it and area after it, so both an
    // early move and a continued one would show in the name classes.
    EXPECT_FALSE(move({u"#.n", u"#.Known", u"#.area"}));
    EXPECT_EQ(run("⊃¨⎕NC¨'n' 'Deep.n' 'area'"), "[2,0,3]");
    EXPECT_TRUE(move({u"#.n", u"#.area"}));
    EXPECT_EQ(run("⊃¨⎕NC¨'n' 'Deep.n' 'area'"), "[0,2,0]");
}

TEST_F(WorkspaceView, GuiObjectsAreCopiedWithTheirWindowsWhereTheyMayBe) {
    run("'F'⎕WC'Form' 'Title'('Visible' 0) ⋄ 'F.ok'⎕WC'Button' 'OK' ⋄ 0");
    EXPECT_EQ(transferred({u"#.F.ok", u"#.ok", true}),
              "Cannot copy/move #.F.ok into #.ok.\n\nAn object of this type cannot be placed into this parent");
    EXPECT_EQ(transferred({u"#.F", u"#.Deep.G", false}), "done");
    EXPECT_EQ(run("Deep.G.(Type Caption),⊂Deep.G.ok.Caption"), R"(["Form","Title","OK"])");
    run("other←F ⋄ 'T'⎕WC'Timer'('Event' 'Timer' '#.F.tick') ⋄ 0");
    EXPECT_EQ(transferred({u"#.F", u"#.H", true}), "done");
    // The form itself moves: other still refers to it, the root still has one form, and the
    // timer's callback follows from #.F.tick to H.tick.
    EXPECT_EQ(run("H.Caption(⎕NC'F')(H≡other)(≢'Form'⎕WN'#')(1⊃T.onTimer)"), R"(["Title",[0],1,1,"H.tick"])");
    EXPECT_EQ(transferred({u"#.other", u"#.again", true}), "done"); // the reference, not the Form
    EXPECT_EQ(run("(H≡again)(⎕NC'other')(≢'Form'⎕WN'#')"), R"([1,[0],1])");
    EXPECT_EQ(transferred({u"#.H.ok", u"#.Deep.G.yes", true}), "done");
    EXPECT_EQ(run("Deep.G.yes.Caption(H.⎕NC'ok')"), R"(["OK",[0]])");
    // again is a second reference to the form in H, so it is erased along with it, and the timer
    // goes too.
    run("⎕EX'H' 'Deep' 'T' 'again'");
}

texts texts_of(const std::vector<tree_node>& nodes) {
    texts all;
    for (const tree_node& node : nodes) all.push_back(utf8_from_utf32(node.text));
    return all;
}

TEST_F(WorkspaceView, ScriptsHaveTheirMembersInTheTree) {
    run("⎕FIX':Namespace N' ':Class C' ':Field f' '∇m' '∇' ':EndClass' 'd←{⍵}' ':EndNamespace'");
    const node_provider provider = expl_class_provider([] { return name_scope::global; });
    const auto below = [&](std::u16string_view path, int kind) { return texts_of(provider.children(path, kind)); };
    // A group without members is left out: N has no fields, and its function d is listed under the
    // methods.
    EXPECT_EQ(below(u"#.N", member_kind::definition), (texts{"[Methods]", "[Classes]"}));
    EXPECT_EQ(below(u"#.N", member_kind::classes), texts{"C"});
    EXPECT_EQ(below(u"#.N.C", member_kind::definition), (texts{"[Fields]", "[Methods]"}));
    EXPECT_EQ(below(u"#.N.C", member_kind::methods), texts{"m"});
    EXPECT_EQ(below(u"#.Deep", member_kind::definition), texts{}); // has none

    branch_walk walk(provider.children, u'.', {u"#.N", member_kind::definition}, 9);
    while (walk.goes_on(0)) run("⎕WA");
    std::string shape;
    // The depth before each text makes the walk readable as one string: a group at 0, its member
    // at 1, the groups of class C at 2 and their members at 3.
    for (const branch_node& one : walk.found()) shape += std::to_string(one.depth) + utf8_from_utf32(one.node.text);
    EXPECT_EQ(shape, "0[Methods]1d0[Classes]1C2[Fields]3f2[Methods]3m");
}

TEST_F(WorkspaceView, FindsTypesAndMembersThatNobodyHasUsed) {
    run("⎕USING←'System' ⋄ 'timer'⎕WC'Timer'");
    // A name that is not found leaves the class undefined, which is what the missing names below
    // are expected to give.
    const auto class_of = [](std::u16string_view name) {
        name_class found = name_class::undefined;
        expl_in_workspace(name_scope::global, [&] {
            if (const symtab_entry* const entry = expl_name_or_member(name)) found = entry->classified();
        });
        return found;
    };
    EXPECT_EQ(class_of(u"#.timer.Interval"), name_class::property);
    // Nothing in the workspace is called Math or IO; they are found through ⎕USING, as System.Math
    // and System.IO.
    EXPECT_EQ(class_of(u"#.Math.Max"), name_class::method);
    EXPECT_EQ(class_of(u"#.IO.File"), name_class::type_path_space);
    for (const std::u16string_view missing : {u"#.nobody", u"#.Math.Nothing", u"#.nobody.Max", u"#.3"})
        EXPECT_EQ(class_of(missing), name_class::undefined);
}

TEST_F(WorkspaceView, SizesAndDatesReadWell) {
    EXPECT_EQ(props_format_bytes(1024), U"1024b");
    EXPECT_EQ(props_format_bytes(1536), U"1.5Kb");
    EXPECT_EQ(props_format_bytes(5LL << 30, true), U"5Gb (5368709120 bytes)");
    EXPECT_EQ(props_format_bytes(-1), U"N/A");
    EXPECT_EQ(objlist_date_text(0), U"");

    const std::int32_t end_of_march = *ctl_ymd_to_day_number({2026, 3, 31});
    // February 2026 has 28 days, so its 31st counts on to 3 March.
    EXPECT_EQ(fobj_months_before(end_of_march, 1), *ctl_ymd_to_day_number({2026, 3, 3})); // 31 February
    // Fifteen months back from March 2026 crosses two ends of year to December 2024, which has a
    // 31st, so the day stays.
    EXPECT_EQ(fobj_months_before(end_of_march, 15), *ctl_ymd_to_day_number({2024, 12, 31}));
}

} // namespace
} // namespace zalvor
