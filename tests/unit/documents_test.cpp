// Documents and those who show them: what they are told, and what their answers do.
#include "codes/handlers.h"
#include "core/doors/callin.h"
#include "edited_documents.h"
#include "ide/documents/code/new_members.h"
#include "ide/documents/fixing.h"
#include "ide/documents/look/document_marks.h"
#include "ide/documents/look/document_outline.h"
#include "ide/documents/newer_values.h"
#include "ide/documents/quad_ed.h"
#include "ide/editor/outline_tree.h"
#include "memory/values/pockutil.h"
#include "platform/windows/controls/view_controls.h"
#include "platform/windows/input.h"
#include "platform/windows/pump.h"
#include "runtime/settings/session_options.h"
#include "runtime/text/utf.h"
#include "session/keys/key_queue.h"
#include "session/session_face.h"
#include "session/text/line_values.h"
#include "typed_line.h"

#include <filesystem>
#include <fstream>

using namespace zalvor;

// Changes texts with the commands that keys give, and then asks the workspace by small APL
// programs what has become of the values, functions and scripts behind them. What run gives back
// is text, such as "[1,2]" or "error 11". A face plays the user: it takes its answers in turn and
// notes what it was asked. The answers are numbers of buttons, so the enums in the tests must keep
// the order of the buttons. Faces are local to their tests, so documents that have one are closed
// before it goes.
TEST_F(documents, a_changed_text_is_never_dropped_unasked) {
    enum { yes, no, cancel };
    const struct {
        int answer;
        bool closes;
        const char* value;
    } cases[] = {{cancel, false, "\"old\""}, {no, true, "\"old\""}, {yes, true, "\"xold\""}};
    for (const auto& one : cases) {
        run("v←'old'");
        answering_face face;
        face.answers = {one.answer};
        document* const shown = ed_open_window(U"v");
        ed_add_face(*shown, face);
        type(*shown, U"x");
        EXPECT_EQ(ed_close_all_windows(close_asks::when_changed), one.closes);
        EXPECT_EQ(face.is_closed, one.closes);
        EXPECT_EQ(face.asked.size(), 1u);
        EXPECT_EQ(run("v"), one.value);
        // Only Cancel has left the document open; after the other answers shown must not be used
        // any more.
        if (one.closes) continue;
        ed_key_command(*shown, keycmd::backward); // as it was: nothing to ask
        EXPECT_TRUE(ed_close_all_windows(close_asks::when_changed));
    }
}

TEST_F(documents, what_was_taken_back_meanwhile_can_be_done_again_when_a_text_has_been_saved) {
    run("v←'old'");
    answering_face face;
    document* const shown = ed_open_window(U"v");
    ed_add_face(*shown, face);
    type(*shown, U"x");
    // Ends the first step, so that x and y are taken back one at a time.
    ed_commit_line(shown->text);
    type(*shown, U"y");
    // This waits until the queued commands are run, after both letters have been taken back. What
    // is saved is nevertheless the text as it was when the command was given.
    ed_queue_command(shown->id, keycmd::fix_and_stay);
    for (int step = 0; step < 2; ++step) ed_key_command(*shown, keycmd::backward);
    ed_run_queued_commands(true);
    EXPECT_EQ(run("v"), "\"xyold\"");
    // The text on show is still the one without x and y, and each step forward brings one letter
    // back: old, xold, xyold.
    for (const std::u32string_view now : {U"old", U"xold", U"xyold"}) {
        EXPECT_EQ(shown->text.lines.text(0), now);
        ed_key_command(*shown, keycmd::forward);
    }
    ed_close_all_windows(close_asks::never);
}

// Meanwhile the older text has taken its place, and its last line was moved to the left.
TEST_F(documents, who_types_on_while_a_text_is_fixed_has_his_own_again_and_is_led_to_a_fault_in_that) {
    // Notes what a face can see at the moment when it is told, so that a message sent too early,
    // before the text or the view is right, is noticed.
    struct : answering_face {
        const document* shown = nullptr;
        int top = 0;
        bool says_changed = false;
        void scrolled() override { top = shown->text.view.top; }
        void caption_changed() override { says_changed = shown->is_changed(); }
    } face;
    run("_←⎕FIX':Namespace N' 'a←1' 'b←2' 'c←3' 'd←4' '    e←5' '    :EndNamespace'");
    document* const shown = ed_open_window(U"N");
    edited_text& text = shown->text;
    // A view of four rows cannot show all seven lines, so where it begins tells whether it was
    // moved.
    text.view.rows = text.view.columns = 4;
    // Must be set before the face is added, as both of its functions use it.
    face.shown = shown;
    ed_add_face(*shown, face);
    for (const bool is_faulty : {false, true}) {
        // Behind the arrow of a←1. The first round makes that a←21, which can be fixed; the second
        // makes it a←'21, whose quote is never closed.
        ed_set_cursor(text, {1, 2});
        type(*shown, is_faulty ? U"'" : U"2");
        // Only queued, so that all the typing and scrolling below happens between the command and
        // the fix.
        ed_queue_command(shown->id, keycmd::fix);
        ed_key_command(*shown, keycmd::down_limit);
        type(*shown, U"⍝");
        ed_key_command(*shown, keycmd::down_character); // a line that goes again unless something is typed there
        if (is_faulty) ed_key_command(*shown, keycmd::select_left);
        constexpr int looks_at = 2;
        ed_scroll_to(text, looks_at, 0);
        ed_run_queued_commands(true);
        // The same in both rounds: the first has fixed it, and the faulty text of the second
        // leaves N as it was.
        EXPECT_EQ(run("N.a"), "21");
        EXPECT_EQ(text.lines.text(1), is_faulty ? U"a←'21" : U"a←21");
        EXPECT_TRUE(face.says_changed);
        EXPECT_EQ(text.view.top, is_faulty ? 1 : looks_at);
        EXPECT_EQ(face.top, text.view.top);
        EXPECT_EQ(text.cursor.line, is_faulty ? 1 : 7);
        EXPECT_TRUE(text.selection.empty());
        ed_key_command(*shown, keycmd::up_limit);
        EXPECT_EQ(text.lines.count(), 7);
    }
    ed_close_all_windows(close_asks::never); // while its face lives
}

TEST_F(documents, only_what_its_user_types_keeps_a_text_open_that_he_has_closed) {
    // Each event comes between the closing and the moment when it is carried out. The last case is
    // a window that cannot be edited, whose lines are replaced from outside, and that does not
    // count as typing.
    const struct {
        const char* meanwhile;
        std::function<void(document&)> happens;
        bool is_traced, closes;
    } cases[] = {{"nothing", [](document&) {}, false, true},
                 {"he types", [](document& shown) { type(shown, U"x"); }, false, false},
                 {"a newer value", [this](document&) { run("v←'new'"), ed_follow_values(); }, false, true},
                 {"the next function", [](document& shown) { ed_install_lines(shown.text, lines_of_texts({U"g"})); },
                  true, true}};
    for (const auto& one : cases) {
        run("v←'old'");
        document* const shown = ed_open_window(U"v", {.read_only = one.is_traced});
        ed_queue_command(shown->id, keycmd::quit);
        one.happens(*shown);
        ed_run_queued_commands(true);
        EXPECT_EQ(ed_windows().empty(), one.closes) << one.meanwhile;
        ed_close_all_windows(close_asks::never);
    }
}

TEST_F(documents, a_function_waits_in_quad_ed_for_what_its_user_fixes) {
    EXPECT_EQ(run("⎕ED'f'"), "error 11"); // nobody shows it
    // Plays the user of each window that opens: it queues the text and then the key that closes,
    // which depends on the name. The commands are carried out while the function waits.
    ed_show_window = [](document& opened, bool) {
        for (const char32_t c : std::u32string_view(U"←{⍵+1}")) ed_queue_command(opened.id, key_code(c));
        key_code closes = keycmd::exit;
        if (opened.name == u"dropped") closes = keycmd::quit;
        if (opened.name == u"shut") closes = keycmd::abort_changes; // by its frame
        ed_queue_command(opened.id, closes);
    };
    // No face is added here to answer a question, so closing must not ask one.
    cfg_options.confirm_close = 0;
    run("_←⎕FX'r←edit names' 'r←⎕ED names'");
    EXPECT_EQ(run("edit'f'"), "\"f\"");
    EXPECT_EQ(run("f 4"), "5");
    // The one that was dropped is missing, and the last of the others comes first.
    EXPECT_EQ(run("edit'g' 'dropped' 'h'"), "[\"h\",\"g\"]");
    EXPECT_EQ(run("edit'dropped'"), "\"\"");
    // Closing by the frame keeps the text when no question is asked, so the name is among the
    // results, unlike after quitting.
    EXPECT_EQ(run("edit'shut'"), "\"shut\"");
    // Two kinds for one name are an error of length; a kind that does not exist is one of domain.
    EXPECT_EQ(run("'∇-'⎕ED'f'"), "error 5");
    EXPECT_EQ(run("'?'⎕ED'f'"), "error 11");
    EXPECT_TRUE(ed_windows().empty());
}

TEST_F(documents, a_new_line_behind_a_long_one_is_seen_from_its_start) {
    document* const shown = ed_open_window(U"f");
    shown->text.view.rows = shown->text.view.columns = 10;
    ed_key_command(*shown, keycmd::enter);
    // These are 13 characters for a view of 10, so it has to move to the right.
    type(*shown, U"   ⍝ too wide");
    EXPECT_GT(shown->text.view.left, 0);
    ed_key_command(*shown, keycmd::enter); // to below the ⍝
    EXPECT_EQ(shown->text.cursor.column, 3);
    // Column 3 could be seen from a view that begins a little further right too, but the line is
    // to be seen from its start.
    EXPECT_EQ(shown->text.view.left, 0);
}

TEST_F(documents, going_on_from_the_editor_fixes_its_text_first) {
    run("_←⎕FX'r←f' 'r←1'");
    document* const shown = ed_open_window(U"f");
    ed_key_command(*shown, keycmd::right_limit);
    // The header becomes r←f( and cannot be fixed. The command to go on must then stay here, so no
    // key may be waiting for the session.
    type(*shown, U"("); // no header
    ed_key_command(*shown, keycmd::resume);
    EXPECT_FALSE(evt_read_key());
    ed_key_command(*shown, keycmd::backward);
    ed_set_cursor(shown->text, {1, shown->text.lines.length(1)});
    type(*shown, U"2");
    ed_key_command(*shown, keycmd::resume);
    // The 2 was typed behind r←1, so the function gives 12, and only now is the command passed on.
    EXPECT_EQ(run("f"), "12");
    const auto passed_on = evt_read_key();
    EXPECT_TRUE(passed_on && passed_on->code == keycmd::resume);
}

TEST_F(documents, a_linked_file_is_written_but_not_over_the_changes_of_others) {
    // The number of the process keeps test programs that run at the same time from using one file.
    const auto file = std::filesystem::temp_directory_path() / ("linked" + std::to_string(getpid()) + ".apln");
    const auto contents = [&] {
        std::ifstream in(file);
        return std::string(std::istreambuf_iterator<char>(in), {});
    };
    std::ofstream(file) << " r←f x\n r←x+1\n";
    run("_←2 ⎕FIX'file://" + file.string() + "'");
    EXPECT_EQ(run("f 1"), "2");

    // The first enum is for the question how to fix, the second for the one that comes when the
    // file is no longer what it was.
    enum { fix_and_write, only_write, discard, cancel };
    enum { overwrite, leave };
    answering_face face;
    document* const shown = ed_open_window(U"f", {.line = 1});
    ASSERT_TRUE(shown && shown->is_linked());
    ed_add_face(*shown, face);
    ed_key_command(*shown, keycmd::right_limit);
    // Adds a 0 to the last number, here and twice below: r←x+1 becomes x+10 and x+100, so f 1
    // tells which of the texts was fixed.
    type(*shown, U"0");
    face.answers = {fix_and_write};
    ed_key_command(*shown, keycmd::fix);
    EXPECT_EQ(run("f 1"), "11");
    EXPECT_EQ(contents(), " r←f x\n r←x+10\n");

    std::ofstream(file) << " r←f x\n r←'theirs'\n";
    type(*shown, U"0");
    // Leaving the file alone fixes nothing either: f keeps x+10, though the first answer was to
    // fix.
    face.answers = {fix_and_write, leave, cancel}; // after the refusal it asks once more
    ed_key_command(*shown, keycmd::fix);
    EXPECT_EQ(run("f 1"), "11");
    EXPECT_EQ(contents(), " r←f x\n r←'theirs'\n");
    face.answers = {fix_and_write, overwrite};
    ed_key_command(*shown, keycmd::fix);
    EXPECT_EQ(run("f 1"), "101");
    EXPECT_EQ(contents(), " r←f x\n r←x+100\n");

    type(*shown, U"0");
    // The file is changed only while the command runs, so comparing it just once at the beginning
    // would miss that.
    face.meanwhile = [&] { std::ofstream(file) << " r←f x\n r←'theirs'\n"; };
    face.answers = {fix_and_write, cancel};
    ed_key_command(*shown, keycmd::fix);
    EXPECT_EQ(run("f 1"), "101");
    EXPECT_EQ(contents(), " r←f x\n r←'theirs'\n");

    std::filesystem::remove(file);
    face.answers = {cancel};
    ed_key_command(*shown, keycmd::fix);
    EXPECT_NE(face.asked.back().find(U"There is no file"),
              std::u32string::npos); // it would lie where the session stands
    std::ofstream(file) << " r←f x\n r←'theirs'\n";

    // An open document would be shown again as it is, so it is closed to have the file looked at
    // anew.
    ed_close_all_windows(close_asks::never);
    struct : session_face {
        std::optional<box_choice> question(const message_box_plan&) override { return box_choice{use_theirs, false}; }
        enum { use_theirs };
    } user;
    // No document is open yet whose face could be asked, so the question about the two versions
    // goes to the session.
    sess_add_face(user);
    const document* const newer = ed_open_window(U"f");
    sess_remove_face(user);
    EXPECT_TRUE(newer->is_linked() && newer->is_changed()); // f is not yet what the file says
    EXPECT_EQ(newer->text.lines.text(1), U" r←'theirs'");
    std::filesystem::remove(file);
    ed_close_all_windows(close_asks::never); // while its face lives
}

TEST_F(documents, a_tool_shows_what_was_fixed_whatever_has_become_of_the_file) {
    const auto file = std::filesystem::temp_directory_path() / ("shown" + std::to_string(getpid()) + ".apln");
    std::ofstream(file) << ":Namespace N\nv←'ours'\n:EndNamespace\n";
    run("_←⎕FIX'file://" + file.string() + "'");
    std::ofstream(file) << ":Namespace N\nv←'theirs'\n:EndNamespace\n";
    // The file says something else by now, but a tool gets what the workspace has, and no question
    // is asked.
    const document* const shown = ed_open_window(U"N", {.is_inside_a_tool = true});
    std::filesystem::remove(file);
    EXPECT_EQ(shown->text.lines.text(1), U"v←'ours'");
    EXPECT_TRUE(shown->is_linked() && !shown->is_changed());
}

TEST_F(documents, marks_that_are_cleared_in_the_whole_workspace_go_from_open_texts_too) {
    run("_←⎕FX'f' '1' '2' '3' ⋄ 2 ⎕STOP'f'");
    document* const shown = ed_open_window(U"f");
    // Set in the open text alone, so there is one mark from the function and one that it does not
    // know yet. Clearing must take both.
    ed_set_line_markers(*shown, 3, line_mark::trace); // not yet the function's
    sysfn_clear_stop_trace_monitor();
    ed_follow_values();
    for (int line = 0; line < shown->text.lines.count(); ++line) EXPECT_EQ(shown->text.lines[line].marks, 0) << line;
    ed_set_cursor(shown->text, {1, 1});
    type(*shown, U"0");
    // Closing fixes the changed text, and that must not bring the marks back into the workspace.
    EXPECT_TRUE(ed_close_window(*shown, keycmd::exit));
    EXPECT_EQ(run("(⎕STOP'f'),⎕TRACE'f'"), "[]");
}

TEST_F(documents, marks_in_the_text_of_a_class_are_for_its_objects_too) {
    run("_←⎕FIX':Class C' '∇ r←m x' ':Access Public' 'r←x' '∇' ':EndClass' ⋄ a←⎕NEW C ⋄ b←⎕NEW C");
    run("2 b.⎕STOP'm'");
    document* const shown = ed_open_window(U"C");
    ed_set_line_markers(*shown, 2, line_mark::stop);
    EXPECT_TRUE(ed_close_window(*shown, keycmd::exit));
    EXPECT_EQ(run("(a.⎕STOP'm')(b.⎕STOP'm')"), "[[1],[2]]") << "b has one of its own";
}

TEST_F(documents, what_finds_no_room_while_a_program_waits_is_shown_at_the_next_prompt) {
    ed_show_window = [](document&, bool) {};
    run("m←⍳3");
    const document* const shown = ed_open_window(U"m");
    // The large array leaves about 50,000 bytes, too few for the text of 300,000 numbers, while
    // the delay gives the window a chance to follow the new value. Taking the array away at the
    // end makes room again.
    EXPECT_EQ(run("m←1000 300⍴÷1+⍳9 ⋄ big←(⌊(⎕WA-5E4)÷8)⍴1.5 ⋄ _←⎕DL 0.3 ⋄ m[1;1]←5 ⋄ ⎕EX'big'"), "[1]");
    EXPECT_EQ(shown->text.lines.count(), 1);
    ed_follow_values();
    EXPECT_EQ(shown->text.lines.count(), 1000);
}

TEST_F(documents, an_array_stays_as_it_is_while_its_lines_are_the_same) {
    // Neither value is sure to survive being built anew from its lines: the scalar 'a' could
    // become a vector, and the empty table could lose its five columns. So a text that was typed
    // in and put back must leave the value untouched.
    for (const std::string value : {"'a' 'bc'", "0 5⍴''"}) {
        run("v←" + value);
        document* const shown = ed_open_window(U"v");
        type(*shown, U"x");
        ed_key_command(*shown, keycmd::destructive_backspace);
        EXPECT_TRUE(ed_close_window(*shown, keycmd::exit));
        EXPECT_EQ(run("v≡" + value), "1") << value;
    }
}

// The text of a file without code stands for nothing in the workspace, unless the user gives it a name there.
TEST_F(documents, a_files_text_leaves_no_nameless_variable) {
    // Gives the name when the user is asked to type one.
    struct : answering_face {
        std::u32string name;
        std::optional<std::u32string> type_text(std::u32string_view, std::u32string_view) override { return name; }
    } face;
    const auto file = std::filesystem::temp_directory_path() / ("text" + std::to_string(getpid()) + ".txt");
    std::ofstream{file} << "a b c\n";
    document* shown = ed_open_file(utf32_from_utf8(file.string()));
    ed_add_face(*shown, face);
    type(*shown, U"1");
    EXPECT_TRUE(ed_key_command(*shown, keycmd::save_file));
    EXPECT_TRUE(ed_close_window(*shown, keycmd::exit));
    // Saved and closed, the text has left no variable behind.
    EXPECT_EQ(run("≢⎕NL ¯2"), "0");

    enum { only_write, keep_as_variable };
    shown = ed_open_file(utf32_from_utf8(file.string()));
    ed_add_face(*shown, face);
    // The first name has a blank in it and is refused with a message, so the window stays open and
    // the second round goes on with the same text. The 0 answers that message.
    for (const auto& [name, closes] : {std::pair(U"my text", false), std::pair(U"mine", true)}) {
        type(*shown, U"2");
        face.name = name;
        face.answers = {keep_as_variable, 0};
        EXPECT_EQ(ed_close_window(*shown, keycmd::exit), closes);
        EXPECT_EQ(face.asked.back() == U"\"my text\" cannot be the name of a variable", !closes);
    }
    // The file began with the 1 that was saved, and each round has typed a 2: 221.
    EXPECT_EQ(run("mine"), "\"221a b c\"");
    std::filesystem::remove(file);
}

TEST_F(documents, a_new_file_of_source_becomes_code_with_its_first_line) {
    const struct {
        const char* extension;
        std::vector<std::u32string_view> lines;
        const char *asked, *value, *written;
    } cases[] = {
        {".apln", {U":Namespace N", U"v←7", U":EndNamespace"}, "N.v", "7", ":Namespace N\n    v←7\n:EndNamespace\n"},
        {".aplf", {U"r←two", U"r←2"}, "two", "2", "r←two\nr←2\n"}};
    for (const auto& one : cases) {
        const auto file = std::filesystem::temp_directory_path() / ("new" + std::to_string(getpid()) + one.extension);
        // Makes an empty file, so the kind of the text can come only from its extension and from
        // what is typed.
        std::ofstream{file};
        answering_face face;
        document* const shown = ed_open_file(utf32_from_utf8(file.string()));
        ASSERT_TRUE(shown);
        ed_add_face(*shown, face);
        for (const std::u32string_view line : one.lines) {
            // Enter goes between the lines and not before the first. The lines are compared by
            // their text, so none may be the same as the first.
            if (line != one.lines[0]) ed_key_command(*shown, keycmd::enter);
            type(*shown, line);
        }
        face.answers = {0}; // it is fixed, and written
        EXPECT_TRUE(ed_close_window(*shown, keycmd::exit));
        EXPECT_EQ(run(one.asked), one.value);
        std::ifstream in(file);
        EXPECT_EQ(std::string(std::istreambuf_iterator<char>(in), {}), one.written);
        std::filesystem::remove(file);
    }
}

TEST_F(documents, a_script_that_cannot_be_fixed_shows_where) {
    run("_←⎕FIX':Class C' '  ∇ r←f x' '    r←x' '  ∇' ':EndClass'");
    answering_face face;
    document* const shown = ed_open_window(U"C");
    ed_add_face(*shown, face);
    ed_insert_new_item(*shown, 1, oo_member_template(*shown, new_member::method).text, new_member::method);
    EXPECT_EQ(shown->text.lines.text(1), U"  ∇ r←Method1 args");
    EXPECT_TRUE(ed_fix_object(*shown, keycmd::fix));
    EXPECT_EQ(run("∨/∊'Method1'∘⍷¨⎕SRC C"), "1");

    ed_set_cursor(shown->text, {6, 0});
    type(*shown, U"x←'");
    EXPECT_FALSE(ed_fix_object(*shown, keycmd::fix));
    EXPECT_EQ(shown->text.cursor.line, 6);
    // There is just this one text, so the first fix, which went well, has asked nothing. The
    // number in brackets is the line of the script where the cursor now is.
    EXPECT_EQ(face.asked, (std::vector<std::u32string>{U"Can't Fix C[6]: unbalanced quotes detected\n\n"
                                                       U"The text stays here, and \"C\" is what it was."}));
    ed_close_all_windows(close_asks::never); // while its face lives
}

// Wherever the cursor is, and however short the text.
TEST_F(documents, a_new_function_gets_a_place_of_its_own) {
    // Puts a bar behind each line, so an empty line shows as two bars in a row.
    const auto lines_of = [](const document& shown) {
        std::string all;
        for (const std::u32string& line : texts_of_lines(shown.text.lines)) all += utf8_from_utf32(line) + '|';
        return all;
    };
    run("_←⎕FIX'⍝ why' '⍝ so' ':Namespace Y' 'a←1' ':Namespace In' 'b←2' ':EndNamespace' ':EndNamespace'");
    const std::string head = "⍝ why|⍝ so|:Namespace Y|", tail = "a←1|:Namespace In|b←2|:EndNamespace|:EndNamespace|";
    // The last line, a line in the inner namespace, and a comment above the script. The function
    // must go right behind the header of Y each time.
    for (const int cursor : {7, 5, 0}) {
        document* const shown = ed_open_window(U"Y");
        ed_set_cursor(shown->text, {cursor, 0});
        EXPECT_EQ(ed_open_window(U"Y.g"), shown);
        EXPECT_EQ(lines_of(*shown), head + "    ∇ g|    ∇||" + tail);
        EXPECT_TRUE(ed_fix_object(*shown, keycmd::fix));
        EXPECT_EQ(run("Y.⎕NC'g'"), "[3]");
        // One step takes the whole function out again, and closing fixes Y without it, so that the
        // next round has to put it in anew.
        ed_key_command(*shown, keycmd::backward);
        EXPECT_TRUE(ed_close_window(*shown, keycmd::exit));
    }
    document* const outer = ed_open_window(U"Y.In");
    // Opening Y.In has led the cursor into the inner namespace, so the function goes there and not
    // to the beginning of Y.
    ed_insert_method(*outer, {U"g←{1}"});
    EXPECT_EQ(lines_of(*outer), head + "a←1|:Namespace In|    g←{1}||b←2|:EndNamespace|:EndNamespace|");
    ed_close_all_windows(close_asks::never);

    const struct {
        std::vector<std::u32string> lines;
        int line;
        const char* all;
    } cases[] = {{{U":Namespace Y"}, 1, ":Namespace Y|    ∇ h|    ∇||"},
                 {{U"f←{", U"  ⍵}", U"g←{", U"  ⍺}"}, 1, "f←{|  ⍵}|∇ h|∇||g←{|  ⍺}|"},
                 {{U"f←{", U"  ⍵}", U"g←{", U"  ⍺}"}, 9, "f←{|  ⍵}|g←{|  ⍺}|∇ h|∇||"}};
    for (const auto& one : cases) {
        document* const shown = ed_open_window(U"new", {.new_kind = source_kind::name_space});
        ed_replace_lines(shown->text, {0, shown->text.lines.count(), lines_of_texts(one.lines)});
        if (one.lines.size() > 1) shown->kind = source_kind::several;
        ed_insert_new_item(*shown, one.line, U"h", new_member::method);
        EXPECT_EQ(lines_of(*shown), one.all);
        ed_close_all_windows(close_asks::never);
    }
}

TEST_F(documents, a_script_with_errors_is_kept_if_the_user_wants_that) {
    // The script counts in the root how often it was run, and Nv is a variable whose name the
    // script tries to take at the end.
    run("runs←0 ⋄ _←⎕FIX':Namespace N' 'a←1' '#.runs+←1' ':EndNamespace' ⋄ Nv←1 2");
    answering_face face;
    document* const shown = ed_open_window(U"N");
    ed_add_face(*shown, face);
    ed_set_cursor(shown->text, {1, 3});
    // Makes a←1 into a←10+, which lacks its right argument.
    type(*shown, U"0+");
    enum { yes, no };
    face.answers = {no};
    EXPECT_FALSE(ed_fix_object(*shown, keycmd::fix));
    // Refused, so the old N is still there, the text counts as changed, and the cursor is at the
    // fault.
    EXPECT_EQ(run("N.a"), "1");
    EXPECT_TRUE(shown->is_changed());
    EXPECT_EQ(shown->text.cursor.line, 1);

    face.answers = {yes};
    EXPECT_TRUE(ed_fix_object(*shown, keycmd::fix));
    EXPECT_EQ(run("2⊃⎕SRC N"), "\"a←10+\"");
    EXPECT_EQ(run("runs"), "3"); // once for each time that it was fixed, whatever was asked
    EXPECT_FALSE(shown->is_changed());
    ASSERT_EQ(face.asked.size(), 2u);
    EXPECT_TRUE(face.asked[1].starts_with(U"There have been errors fixing the class.\nDo you want to save anyway?"));

    // A variable that the script does not make. This fix keeps the values, so b is still 5
    // afterwards, although there is an error again.
    run("N.b←5");
    ed_set_cursor(shown->text, {1, 4});
    type(*shown, U"0");
    face.answers = {yes};
    EXPECT_TRUE(ed_fix_object(*shown, keycmd::fix_and_stay));
    // The line is now a←100+, six characters long.
    EXPECT_EQ(run("N.b,⍴2⊃⎕SRC N"), "[5,6]");

    ed_set_cursor(shown->text, {0, int(shown->text.lines.text(0).size())});
    type(*shown, U";");
    face.answers = {yes};
    EXPECT_TRUE(ed_fix_object(*shown, keycmd::fix));
    ed_key_command(*shown, keycmd::destructive_backspace);

    type(*shown, U"v"); // the name of data, which are not replaced
    face.answers = {yes};
    // Agreeing to errors does not help here: a name that stands for data is refused in any case,
    // and Nv stays as it was.
    EXPECT_FALSE(ed_fix_object(*shown, keycmd::fix));
    EXPECT_EQ(run("Nv"), "[1,2]");
    EXPECT_TRUE(face.asked.back().starts_with(U"Can't Fix N[0]: the script cannot take this name"));
    ed_close_all_windows(close_asks::never); // while its face lives
}

TEST_F(documents, a_class_stays_as_it_was_until_its_errors_are_accepted) {
    run("_←⎕FIX':Class C' ':Field Public a←1' '∇r←m' ':Access Public' 'r←a' '∇' ':EndClass' ⋄ i←⎕NEW C");
    answering_face face;
    document* const shown = ed_open_window(U"C");
    ed_add_face(*shown, face);
    ed_set_cursor(shown->text, {1, int(shown->text.lines.text(1).size())});
    // The field's first value becomes 10+, so the class can be described but none of its objects
    // can be made.
    type(*shown, U"0+");
    enum { yes, no };
    face.answers = {no};
    EXPECT_FALSE(ed_fix_object(*shown, keycmd::fix));
    // After the refusal the old object works, new ones can be made, and the object still belongs
    // to the class that C names.
    EXPECT_EQ(run("i.m"), "1");
    EXPECT_EQ(run("(⎕NEW C).m"), "1");
    EXPECT_EQ(run("C≡⊃⊃⎕CLASS i"), "1");
    face.answers = {yes};
    EXPECT_TRUE(ed_fix_object(*shown, keycmd::fix));
    EXPECT_EQ(run("C≡⊃⊃⎕CLASS i"), "1");
    // The object made before keeps its field and its class even when the faulty text is accepted.
    EXPECT_EQ(run("i.m"), "1");
    // Any error is caught and its number returned: only making a new object fails.
    EXPECT_EQ(run("{0::⎕EN ⋄ (⎕NEW C).m}0"), "11");
    ed_close_all_windows(close_asks::never); // while its face lives
}

TEST_F(documents, a_text_becomes_something_else_under_another_name) {
    // The namespace is made first, so that the new name has a place to go.
    run("a←'one' 'two' ⋄ _←'in'⎕NS''");
    document* const shown = ed_open_window(U"a");
    ed_change_kind(*shown, U"in.b", source_kind::character_array);
    EXPECT_TRUE(ed_close_window(*shown, keycmd::exit));
    // The two words of three letters have become a table of 2 by 3, and the vector under the old
    // name is untouched.
    EXPECT_EQ(run("⍴in.b"), "[2,3]");
    EXPECT_EQ(run("a"), "[\"one\",\"two\"]");
}

TEST_F(documents, a_script_keeps_its_folds) {
    run("_←⎕FIX':Namespace N' '∇f' 'a' '∇' '∇g' 'b' '∇' ':EndNamespace'");
    document* shown = ed_open_window(U"N");
    ed_toggle_fold(*shown, 4);
    EXPECT_TRUE(ed_close_window(*shown, keycmd::exit)); // nothing to fix
    shown = ed_open_window(U"N");
    EXPECT_EQ(shown->text.view.folds.all(), (std::vector<line_range>{{5, 2}}));
    EXPECT_EQ(ed_open_window(U"N.g"), shown);
    EXPECT_FALSE(shown->text.view.folds.any()); // the cursor went there
}

TEST_F(documents, a_namespace_may_keep_its_values_when_it_is_fixed) {
    run("_←⎕FIX':Namespace N' 'n←1' '∇r←f' 'r←n' '∇' ':Namespace M' 'm←2' '∇r←g' 'r←m' '∇' ':EndNamespace' "
        "':EndNamespace'");
    // Both values now differ from those in the script, so it shows whether a fix has kept them or
    // run the script for new ones.
    run("N.n←7 ⋄ N.M.m←8");
    document* const shown = ed_open_window(U"N");
    const struct {
        key_code command;
        const char *value, *result, *inner;
    } cases[] = {{keycmd::fix_and_stay, "7", "70", "[8,8]"},
                 {keycmd::fix, "1", "100", "[2,2]"}}; // the opposite of the option, and that
    for (const auto& one : cases) {
        ed_set_cursor(shown->text, {3, shown->text.lines.length(3)});
        // The first round adds ×10 and the second a further 0, so there is something to fix in
        // both. With n kept that is 7×10 = 70, with n made anew 1×100 = 100.
        type(*shown, shown->text.lines.text(3).ends_with(U"n") ? U"×10" : U"0");
        EXPECT_TRUE(ed_fix_object(*shown, one.command));
        EXPECT_EQ(run("N.n"), one.value);
        EXPECT_EQ(run("N.f"), one.result);
        EXPECT_EQ(run("N.M.(m g)"), one.inner);
        EXPECT_EQ(run("⍴⎕SRC N"), "[12]");
    }
}

TEST_F(documents, who_leaves_is_told_which_values_a_fix_would_drop) {
    for (const bool has_values : {false, true}) {
        // The second round does not fix N again but gives it a variable that its script does not
        // have.
        run(has_values ? "N.late←3" : "_←⎕FIX':Namespace N' '∇f' '∇' ':EndNamespace'");
        answering_face face;
        face.answers = {2}; // Cancel
        document* const shown = ed_open_window(U"N");
        ed_add_face(*shown, face);
        // Without a change there would be nothing to ask about on leaving.
        type(*shown, U"⍝");
        EXPECT_FALSE(ed_may_leave_workspace(way_out::other_workspace));
        EXPECT_EQ(face.asked.at(0).ends_with(U"\nThe variables of N begin anew, as in its script."), has_values);
        ed_close_all_windows(close_asks::never);
    }
}

TEST_F(documents, fix_asks_whether_errors_are_kept) {
    // The question comes from ⎕FIX and not from an open text, so it goes to a face of the session.
    struct : session_face {
        int pressed = 0;
        std::vector<std::u32string> asked;
        std::optional<box_choice> question(const message_box_plan& plan) override {
            asked.push_back(plan.text);
            return box_choice{pressed, false};
        }
    } face;
    sess_add_face(face);
    // Refusal comes first, while there is no N yet: names that were left behind would then show as
    // something other than 0.
    const struct {
        int pressed;
        const char *made, *names;
    } cases[] = {{1, "error 11", "[0,0]"}, {0, "[9]", "[9.1,9.1]"}};
    for (const auto& one : cases) {
        face.pressed = one.pressed;
        face.asked.clear();
        // APL works from right to left, so made has its value, or the error has come, before its
        // name is asked about.
        EXPECT_EQ(run("⎕NC'made'⊣made←(⎕FIX⍠('FixWithErrors' 2)('Quiet' 1))':Namespace N' ':Namespace M' '1÷0' "
                      "':EndNamespace' ':EndNamespace'"),
                  one.made);
        EXPECT_EQ(run("⎕NC'N' 'N.M'"), one.names);
        // One question, although the fault is in a namespace within the other.
        ASSERT_EQ(face.asked.size(), 1u);
        EXPECT_TRUE(face.asked[0].ends_with(U"error (DOMAIN ERROR) executing line")) << utf8_from_utf32(face.asked[0]);
    }
    sess_remove_face(face);
}

TEST_F(documents, what_is_selected_stays_so_when_a_text_is_fixed) {
    run("_←⎕FX,⊂'f←{old+⍵}'");
    document* const shown = ed_open_window(U"f");
    type(*shown, U" ");
    // The blank typed in front has moved everything by one, so old is at columns 4 to 6.
    ed_select(shown->text, {{0, 4}, {0, 7}});
    ed_key_command(*shown, keycmd::fix);
    // Replaces what is selected. Had the fix dropped the selection, new would stand beside old.
    type(*shown, U"new");
    EXPECT_EQ(text_of(*shown), " f←{new+⍵}\n");
}

TEST_F(documents, a_function_that_a_key_puts_in_marks_the_text_as_changed) {
    struct : answering_face {
        bool is_told = false;
        void caption_changed() override { is_told = true; }
    } face;
    run("_←⎕FIX':Namespace N' 'f←{new}' ':EndNamespace'");
    document* const shown = ed_open_window(U"N");
    ed_add_face(*shown, face);
    // Inside the name new, which stands for nothing yet. Editing it puts a function of that name
    // into this script.
    ed_set_cursor(shown->text, {1, 4});
    ed_key_command(*shown, keycmd::edit);
    EXPECT_TRUE(shown->is_changed() && face.is_told);
    ed_close_all_windows(close_asks::never); // while its face lives
}

TEST_F(documents, members_show_as_a_tree_that_follows_the_text) {
    run("_←⎕FIX':Class C' ':Field a←1' '∇r←f x' ':Access Public' 'r←{' '⍵}x' '∇' ':Class In' '∇g' '∇' ':EndClass' "
        "':EndClass'");
    document* const shown = ed_open_window(U"C");
    const window_id form = os_create_window({.kind = window_kind::plain, .place = {0, 0, 300, 300}}, {});
    const window_id tree = ed_create_tree(form);
    const auto& items = *os_control<tree_control>(tree);
    // Fills the tree anew from the text each time and writes one dot for each level before a
    // label.
    const auto labels = [&] {
        ed_fill_tree(tree, *shown);
        std::string all;
        for (int i = 0; i < items.count(); ++i)
            all += std::string(std::size_t(items.item(i).depth), '.') + utf8_from_utf32(items.label(i)) + ' ';
        return all;
    };
    EXPECT_EQ(labels(), "C .[Fields] ..a .[Methods] ..f .[Classes] ..In ...[Methods] ....g ");
    EXPECT_FALSE(items.state(6).expanded); // a class in the class
    ed_set_cursor(shown->text, {1, 0});
    // The field was the only one, so its heading goes with it.
    ed_key_command(*shown, keycmd::delete_block);
    EXPECT_EQ(labels(), "C .[Methods] ..f .[Classes] ..In ...[Methods] ....g ");

    os_show_window(tree), os_show_window(form), os_set_focus(tree);
    // From the class to the heading of its methods and on to f, which selects the five lines of f
    // in the text.
    for (const key code : {key::home, key::down, key::down}) os_simulate_key(code), os_dispatch_until_idle();
    EXPECT_EQ(shown->text.cursor, (text_place{1, 0}));
    EXPECT_EQ(ed_selected_lines(shown->text), (line_range{1, 5}));
    // The cursor is taken away while f stays chosen in the tree, so Enter has to lead back without
    // any change of choice. It sets the cursor and selects nothing.
    ed_set_cursor(shown->text, {0, 0}), ed_select_nothing(shown->text);
    os_simulate_key(key::enter), os_dispatch_until_idle(); // it is chosen already
    EXPECT_EQ(shown->text.cursor, (text_place{1, 0}));
    EXPECT_TRUE(shown->text.selection.empty());
    os_destroy_window(form), os_dispatch_until_idle();
}
