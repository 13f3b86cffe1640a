// The log of a session without anybody who shows it: what is typed, changed, run and answered.
#include "core/threads/sync.h"
#include "ide/documents/document.h"
#include "memory/heap/memory1.h"
#include "platform/files.h"
#include "runtime/exits.h"
#include "runtime/settings/cmdline.h"
#include "runtime/text/utf.h"
#include "runtime/waitwork.h"
#include "session/keys/key_queue.h"
#include "session/log/line_reader.h"
#include "session/log/log_colours.h"
#include "session/log/log_file.h"
#include "spaces/wsinit.h"
#include "zalvor.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <gtest/gtest.h>
#include <thread>
#include <unistd.h>

namespace zalvor {

namespace {

using texts = std::vector<std::u32string>;

// Drives a session_log with keys and output, and checks the lines it shows, the lines it hands
// over to run, their colours, and what comes back from its file. The fixture's prompt writes six
// blanks and begins typing, and must come before text is typed at a new prompt; enter types,
// presses Enter and takes the lines to run out of the log. Two death tests run a whole session in
// a child process instead, feed its key queue and match what it prints to stderr.
class Log : public testing::Test {
  protected:
    session_log log;

    void SetUp() override {
        // The size set next, 5 lines of 20 columns, is what the tests of line breaks and of the
        // view count on.
        ws_clear_workspace(); // where the colours of names come from
        sess_resize(log, 5, 20);
    }

    void prompt() {
        // Typed text therefore begins in column 6, and the blanks are part of the lines that are
        // shown and run.
        log.written(U"      ");
        sess_begin_typing(log);
    }
    void type(std::u32string_view text) {
        for (const char32_t c : text) sess_key(log, key_code(c));
    }
    void press(std::initializer_list<key_code> codes) {
        for (const key_code code : codes) sess_key(log, code);
    }
    // Takes lines until none is left, so that nothing waits for the next call. Tests that don't
    // look at the lines still need this.
    texts run() { // what Enter lets run, with nothing to answer
        texts lines;
        while (const auto line = sess_next_input_line(log)) lines.push_back(*line);
        return lines;
    }
    texts enter(std::u32string_view text) {
        type(text);
        press({keycmd::enter});
        return run();
    }
    texts shown() const { return sess_log_lines(log); }
};

TEST_F(Log, RunsAllChangedLinesTheOldestFirst) {
    for (const std::u32string_view line : {U"a←1", U"b←2", U"c←3"}) {
        prompt();
        EXPECT_EQ(enter(line), texts{U"      " + std::u32string(line)});
    }
    prompt();
    // From the empty prompt one line up is c; the next two steps reach a, and one down is b. So
    // the lines are changed in the order c, a, b, and must run as a, b, c.
    press({keycmd::up_character, keycmd::right_limit});
    type(U"3");
    press({keycmd::up_character, keycmd::up_character, keycmd::right_limit});
    type(U"1");
    press({keycmd::down_character, keycmd::right_limit, keycmd::destructive_backspace});
    EXPECT_EQ(shown(), (texts{U"      a←11", U"      b←", U"      c←33", U"      "}));

    press({keycmd::enter});
    EXPECT_EQ(run(), (texts{U"      a←11", U"      b←", U"      c←33"}));
    // The old lines read again as they first ran, and the changed ones stand below them as new
    // input.
    EXPECT_EQ(shown(),
              (texts{U"      a←1", U"      b←2", U"      c←3", U"      a←11", U"      b←", U"      c←33", U""}));

    prompt(); // an unchanged one runs where the cursor stands, and a selection alone
    press({keycmd::up_limit, keycmd::enter});
    EXPECT_EQ(run(), texts{U"      a←1"});
    log.text.selection = {{1, 6}, {2, 9}};
    press({keycmd::enter});
    EXPECT_EQ(run(), (texts{U"b←2", U"      c←3"}));
}

TEST_F(Log, TakesOutputAsATerminalDoes) {
    log.written(U"abc\n");
    log.written(U"○\b|\nx\b ");                    // overstruck, and a blank takes nothing away
    log.written(U"\n" + std::u32string(45, U'-')); // text is broken at the width
    log.written(std::u32string(30, U'=') + U"\n"); // a row of a value isn't
    log.written(std::u32string(20, U'+'));         // a full line ends once
    log.written(U"\n");
    log.written(U"next\n");
    const texts lines = shown();
    EXPECT_EQ(lines[0], U"abc");
    EXPECT_EQ(lines[1], U"⌽");
    EXPECT_EQ(lines[2], U"x");
    EXPECT_EQ(lines[4], std::u32string(20, U'-'));
    // The last 5 of the 45 dashes and the 30 signs after them share a line of 35 columns, although
    // the width is 20.
    EXPECT_EQ(lines[5], std::u32string(5, U'-') + std::u32string(30, U'='));
    EXPECT_EQ(lines[7], U"next");
    // With 5 lines in view and the cursor on the last, the first one in view is 4 above it.
    EXPECT_EQ(log.text.view.top, log.head() - 4);

    prompt();
    press({keycmd::up_limit});
    type(U"zz");
    log.written(U"a timer\n"); // the line that was being changed is as it was
    EXPECT_EQ(shown()[0], U"abc");
    // The view stays with the line where the cursor was put, though the output went to the end.
    EXPECT_EQ(log.text.view.top, 0);
}

TEST_F(Log, ShowsATabAsBlanksButRunsIt) {
    // A tab goes to the next multiple of 8: column 1 to 8, and from 14, behind the name, to 16.
    log.written(U"1\tGenève\t43\n");
    log.written(U"12345678\t|\n");
    log.written(U"ab"); // in pieces, as with what stands behind a prompt
    log.written(U"\tc");
    // Three steps back from column 9 lead to 6; the tab moves on to 8 without touching the blanks,
    // and there the bar replaces the c.
    log.written(U"\b\b\b\t|\n"); // over text, which stays
    EXPECT_EQ(shown(), (texts{U"1       Genève  43", U"12345678        |", U"ab      |", U""}));

    prompt();
    sess_paste(log, U"'a\tb'");
    press({keycmd::enter});
    EXPECT_EQ(run(), texts{U"      'a\tb'"});
    log.written(U"a\tb\n");
    prompt();
    log.text.cursor = {3, 0}; // the line that was typed
    press({keycmd::enter});
    EXPECT_EQ(run(), texts{U"      'a\tb'"});
}

TEST_F(Log, PastesCutsAndInsertsLines) {
    prompt();
    enter(U"one two");
    prompt();
    press({keycmd::up_character});
    // Column 10 lies between "one " and "two", so the pasted text splits the line and "two" moves
    // behind its last piece.
    log.text.cursor = {0, 10};
    sess_paste(log, U"1\n2\n3");
    EXPECT_EQ(shown(), (texts{U"      one 1", U"2", U"3two", U"      "}));
    // The cursor is on the last pasted line, and that one alone goes; the next key brings back the
    // line as it ran.
    press({keycmd::quit});
    EXPECT_EQ(shown(), (texts{U"      one 1", U"2", U"      "}));
    press({keycmd::undo_all_changes});
    EXPECT_EQ(shown(), (texts{U"      one two", U"      "}));

    log.text.selection = {{0, 6}, {0, 10}};
    type(U"2");
    EXPECT_EQ(shown()[0], U"      2two");
    log.text.selection = {{0, 0}, {1, 0}}; // with its line end
    // Although the line end was selected too, the typed sign stays on a line of its own and isn't
    // joined with the prompt below.
    type(U"3");
    EXPECT_EQ(shown(), (texts{U"3", U"      "}));
}

TEST_F(Log, TakesBackWhatWasTypedCutAndPasted) {
    prompt();
    enter(U"one two");
    prompt();
    type(U"abc");
    press({keycmd::up_character});
    log.text.selection = {{0, 6}, {0, 10}};
    press({keycmd::cut});
    // Pasted directly behind the six blanks, the second line gets six blanks as well, unlike the
    // paste in the middle of a line in the test before.
    sess_paste(log, U"1\n2");
    const texts all{U"      1", U"      2two", U"      abc"};
    EXPECT_EQ(shown(), all);
    // The states after taking back the paste, then the cut, then the typing, whose three letters
    // are a single step.
    const texts earlier[] = {
        {U"      two", U"      abc"}, {U"      one two", U"      abc"}, {U"      one two", U"      "}};
    for (const texts& lines : earlier) {
        press({logcmd::take_back});
        EXPECT_EQ(shown(), lines);
    }
    // Once more in each direction than there are steps: the first key has nothing left to take
    // back, the last nothing to do again.
    press({logcmd::take_back, logcmd::do_again, logcmd::do_again, logcmd::do_again, logcmd::do_again});
    EXPECT_EQ(shown(), all);

    const log_changes changes = sess_log_changes(log); // a thread writes meanwhile
    sess_undo_all_changes(log);
    // The prompt has to be emptied and the output column set to 0, or the thread's text would
    // begin behind the six blanks. The changes are fetched before, since they are undone here.
    sess_set_line(log, log.head(), {});
    log.output_column = 0;
    log.written(U"thread\n");
    prompt();
    sess_put_back_changes(log, changes);
    EXPECT_EQ(shown(), (texts{U"      1", U"      2two", U"thread", U"      abc"}));
    // The cursor comes back with the changes, behind the pasted 2.
    EXPECT_EQ(log.text.cursor, (text_place{1, 7}));

    type(U"3"); // what is typed in two places are two steps
    press({keycmd::down_character, keycmd::down_character, keycmd::right_limit});
    type(U"d");
    press({logcmd::take_back});
    EXPECT_EQ(shown(), (texts{U"      1", U"      23two", U"thread", U"      abc"}));
}

TEST_F(Log, RunsLinesThatWereTypedAsOneTogether) {
    prompt();
    enter(U":If 1");
    // The block starts with the line that was entered last, so this has to follow the Enter.
    sess_group_control(log, group_control::start | group_control::with_latest_line);
    prompt();
    enter(U"'x'");
    prompt();
    EXPECT_EQ(enter(U""), texts{U"      "}); // and not again what stands above
    prompt();
    // Two lines up, past the empty one, is the line with 'x'; removing its last quote lets the
    // next Enter complete it as 'xy'.
    press({keycmd::up_character, keycmd::up_character, keycmd::right_limit, keycmd::destructive_backspace});
    EXPECT_EQ(enter(U"y'"), texts{}); // mended where it stands
    // The cursor has moved on to the empty line of the block, which the first pasted line fills.
    // The second one is finished by the +1 that follows.
    sess_paste(log, U"'z'\n      1"); // also by more lines
    EXPECT_EQ(enter(U"+1"), texts{});
    EXPECT_EQ(log.text.cursor, (text_place{log.head(), 6}));
    EXPECT_EQ(sess_lines_of_block(log), (texts{U"      :If 1", U"      'xy'", U"      'z'", U"      1+1"}));
    enter(U":EndIf");
    sess_group_control(log, group_control::stop | group_control::with_latest_line);
    prompt();
    std::u32string margin;
    for (int line = 0; line <= log.head(); ++line) margin += sess_margin_mark(log, line).mark;
    // One mark for each line: the first, three inside, the last, and none for the new prompt.
    EXPECT_EQ(margin, U"┌│││└ ");

    press({keycmd::up_limit, keycmd::right_limit, keycmd::destructive_backspace});
    type(U"0");
    press({keycmd::enter});
    EXPECT_EQ(run(), (texts{U"      :If 0", U"      'xy'", U"      'z'", U"      1+1", U"      :EndIf"}));
}

TEST_F(Log, RunsNoLineThatReadsAsBefore) {
    prompt();
    enter(U"n←n+1");
    log.written(U"VALUE ERROR\n");
    prompt();
    const auto slip = [&](int line) { // a key, and then the one that takes it back
        log.text.cursor = {line, log.text.lines.length(line)};
        press({U'x', keycmd::destructive_backspace});
    };
    slip(0);
    slip(1);
    press({U' ', keycmd::down_limit}); // a blank at the end changes nothing
    EXPECT_EQ(enter(U"2+3"), texts{U"      2+3"});
    prompt();
    slip(0);
    press({keycmd::enter}); // whoever is still there means that line
    EXPECT_EQ(run(), texts{U"      n←n+1"});
    prompt();
    press({keycmd::up_limit, keycmd::right_limit});
    type(U"1");
    slip(2);
    press({keycmd::down_limit, keycmd::enter});
    EXPECT_EQ(run(), texts{U"      n←n+11"});
}

TEST_F(Log, RunsLinesThatWereTypedAsOneWholeOrNotAtAll) {
    const texts whole{U"      f←{", U"      ⍵+1", U"      }"};
    prompt();
    enter(U"f←{");
    sess_group_control(log, group_control::start | group_control::with_latest_line);
    prompt();
    enter(U"⍵+1");
    prompt();
    enter(U"}");
    sess_group_control(log, group_control::stop | group_control::with_latest_line);
    const auto at_end_of = [&](int line, std::initializer_list<key_code> codes) {
        log.text.cursor = {line, log.text.lines.length(line)};
        press(codes);
    };
    prompt();
    // A change that was taken back must not start the function again, so just the new line runs.
    at_end_of(1, {U'x', keycmd::destructive_backspace});
    press({keycmd::down_limit});
    EXPECT_EQ(enter(U"f 1"), texts{U"      f 1"});

    prompt(); // what was changed in one line takes the others along, and so does one that was put in
    at_end_of(1, {U'0'});
    at_end_of(0, {U'x', keycmd::destructive_backspace});
    press({keycmd::down_limit, keycmd::enter});
    EXPECT_EQ(run(), (texts{whole[0], whole[1] + U"0", whole[2]}));
    prompt();
    at_end_of(0, {});
    sess_paste(log, U"\n      ⍵");
    press({keycmd::down_limit, keycmd::enter});
    EXPECT_EQ(run(), (texts{whole[0], U"      ⍵", whole[1], whole[2]}));
}

// The file of earlier sessions is read in pieces, and functions that were typed there are still one.
TEST_F(Log, KeepsLinesTogetherInItsFile) {
    // The process number keeps test runs at the same time from using one file.
    const std::string path = testing::TempDir() + std::to_string(getpid()) + "groups.zlf";
    // The third value is goes_on, which joins a line to the one above it; so the function has
    // three lines and the block after it two.
    const log_lines lines{{U"      f←{", true},
                          {U"      ⍵+1", true, true},
                          {U"      }", true, true},
                          {U"      :If 1", true},
                          {U"      :EndIf", true, true},
                          {U"      2+3", true},
                          {U"5"}};
    ASSERT_TRUE(sess_write_log_file(lines, path));
    // Pieces of 1 and 2 lines cut through the function of three, 100 takes the whole file at once.
    for (const int at_a_time : {1, 2, 100}) {
        session_log again;
        // The condition does the reading, until no older lines are left.
        for (log_file_reader file(path); file.add_older_lines(again, at_a_time);) {
        }
        std::u32string margin;
        for (int line = 0; line < again.head(); ++line) margin += sess_margin_mark(again, line).mark;
        EXPECT_EQ(margin, U"┌│└┌└  ");
        // The mark has to be there for the next writing as well, not just for the margin.
        EXPECT_TRUE(sess_lines_to_keep(again)[2].goes_on);
    }
    os_delete_file(path);
}

TEST_F(Log, ColoursNoPromptWhereTextWasPastedOverIt) {
    prompt();
    press({keycmd::up_limit});
    // The cursor is in front of the blanks, so the name takes the place where the prompt's colour
    // would begin.
    sess_paste(log, U"name←1");
    press({keycmd::enter});
    run();
    EXPECT_EQ(sess_colours_in_log(log, 0)->front(), colour_code::name);
    log.written(U"⎕:\n");
    // Whatever was written before typing begins counts as the prompt, also when it isn't blanks.
    log.written(U"⍞ ");
    sess_begin_typing(log);
    type(U"name");
    EXPECT_EQ(sess_colours_in_log(log, log.head())->front(), colour_code::prompt);
}

TEST_F(Log, ColoursALineByWhatIsOpenBeforeIt) {
    prompt();
    enter(U"f←{");
    sess_group_control(log, group_control::start | group_control::with_latest_line);
    prompt();
    enter(U"⍵+1");
    prompt();
    // The column of ⍵, directly behind the six blanks.
    constexpr std::size_t omega = 6;
    const auto colour_of_omega = [&] { return (*sess_colours_in_log(log, 1))[omega]; };
    EXPECT_EQ(colour_of_omega(), colour_code::special_name);
    press({keycmd::up_limit, keycmd::right_limit, keycmd::destructive_backspace}); // there goes the brace
    sess_colours_in_log(log, 0);
    EXPECT_EQ(colour_of_omega(), colour_code::bad_special_name);
}

TEST_F(Log, ColoursNamesWhileThereIsNoWorkspace) {
    log.written(U"      total←⎕IO\n");
    // Written text counts as output and gets no colours, so the line is marked as typed. Column 6
    // is the start of the name, 13 lies within ⎕IO.
    log.text.lines.set_marks(0, log_mark::typed);
    ws_heap_init(); // as a workspace is cleared
    EXPECT_EQ((*sess_colours_in_log(log, 0))[6], colour_code::name);
    EXPECT_EQ((*sess_colours_in_log(log, 0))[13], colour_code::system_variable);
}

TEST_F(Log, ForgetsTheOldestLinesWhenItIsFull) {
    session_log small(20'000);
    sess_resize(small, 5, 20);
    for (int i = 0; i < 1000; ++i) small.written(utf32_from_utf8(std::to_string(i)) + U"\n");
    EXPECT_LE(small.bytes, 20'000u);
    EXPECT_GT(small.head(), 100);
    // The last line is the empty one behind the final line end, so the newest number stands one
    // above it.
    EXPECT_EQ(small.text.lines.text(small.head() - 1), U"999");
}

void start_session_with_log() {
    setenv("LOG_FILE_INUSE", "0", 1);
    rt_host_options = ZALVOR_OFF_ENDS_SESSION;
    ws_clear_workspace();
    rt_sem_create();
    sync_register_own_thread();
    session_log& log = sess_create_log();
    sess_resize(log, 20, 60);
    // Runs as the session ends and prints the whole log with a slash after each line, on the
    // stream that the death tests match.
    rt_on_exit([] {
        for (const std::u32string& line : sess_log_lines(*sess_log()))
            std::fprintf(stderr, "%s/", utf8_from_utf32(line).c_str());
    });
}

// What is typed ahead waits in its order; what a thread says at the prompt leaves the typed line alone.
[[noreturn]] void session_with_log() {
    start_session_with_log();
    // Prints the second line of a document as soon as an editor would open, and therefore ahead of
    // the log, which is printed at the exit.
    ed_show_window = [](document& opened, bool) {
        std::fprintf(stderr, "%s/", utf8_from_utf32(opened.text.lines.text(1)).c_str());
    };
    // The last piece has no line end, so 'half' still stands at the prompt while the thread
    // writes.
    evt_push_text(U"2+3\n⍞←'Name: ' ⋄ ⌽⍞\nAnn\n{0::'caught' ⋄ ÷⍵}0\n{⎕←⍵⊣⎕DL 0.1}&'thread'\n'half'");
    std::thread([] {
        // Static, so that the posted function can reach it without a capture; atomic, because this
        // thread reads it while the function that is posted sets it.
        static std::atomic<bool> thread_has_spoken = false;
        while (!thread_has_spoken) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            sync_post_request([] {
                const std::vector<std::u32string> lines = sess_log_lines(*sess_log());
                thread_has_spoken = std::ranges::find(lines, U"thread") != lines.end();
            });
        }
        // Finishes the half line, defines a function, and presses the edit key behind its name.
        // The arguments follow on the same line, and )OFF ends the session.
        sync_post_request([] {
            evt_push_text(U",'whole'\n⊢⎕FX'r←sum x' 'r←+/x'\nsum");
            evt_push_input_key(keycmd::edit);
            evt_push_text(U" 1 2\n)OFF\n");
        });
    }).detach();
    exec_enter_main_loop();
}

TEST(LogDeathTest, ASessionLivesInIt) {
    const char* const shown = " *r←./x/"     // the editor that was opened
                              "      2.3/5/" // as an expression, where a dot stands for what would mean something
                              "      ⍞←'Name: ' ⋄ ⌽⍞/Name: Ann/nnA :emaN/"
                              "      .0::'caught' ⋄ ÷⍵.0/caught/" // so what is typed ahead goes on
                              "      .⎕←⍵⊣⎕DL 0.1.&'thread'/thread/      'half','whole'/halfwhole/"
                              "      ⊢⎕FX'r←sum x' 'r←./x'/sum/      sum 1 2/3/";
    EXPECT_EXIT(session_with_log(), testing::ExitedWithCode(0), shown);
}

// Keys at the prompt and behind a question, and the answer that a program gets.
constexpr struct {
    // Signs such as ⏎ and ⌫ stand for keys, as session_that_asks translates them; text between two
    // ⇟ is dropped in as one piece.
    std::u32string_view typed;
    const char* answer;
} answered[] = {
    {U"got ask'Name: '⏎nn⇤A", "Ann"},
    {U"got ask'Name: '⏎xy⌫⌫⌫⌫⌫Ann", "Ann"},
    {U"got ask'Name: '⏎Ann⇧Bob", "Bob"},
    {U"got ask'Name: '⏎Ann⇧", "Ann"}, // what is selected is the answer
    {U"got ask'Your name: '⏎Bob⎋Ann", "Ann"},
    {U"got ask'Your name: '⏎half⇡⇡⇣⇣", "half"},
    {U"got ask''⏎half⇡⇣", "half"},
    {U"got ask 70⍴'Your name: '⏎Bob⌫⌫⌫⌫⌫Ann⇡⇣", "Ann"}, // wider than the log
    {U"got 7↓ask⍬⊣⍞←'Price: 1200'⏎⌫⌫⌫95", "195"},       // another answer than the one that is offered
    {U"got 7↓ask⍬⊣⍞←'Price: 1200'⏎⇠⇠⇠⌫2⇡⇣", "2200"},
    {U"got ask⍬⊣⍞←'1200'⏎⇧95", "95"},
    {U"xy⌫⌫⌫⌫⌫⌫⌫⌫⌫got'half'⇡⇣", "half"},
    {U"⌫⌫⌫⌫⌫⌫⌫⌫⌫got'half'⇡⇣", "half"},
    {U"∇r←f⏎r←1⏎nb←2⇤⌦⏎∇⏎got' '~⍨∊1↓⎕NR'f'", "r←1b←2"},
    {U"⇟got ask'Your name: '\n  Ann⇟", "  Ann"},
    {U"⇟got ask''\nAnn⇟", "Ann"},
    {U"⇟      got ask'Your name: '\nYour name: Ann⇟", "Ann"}, // copied from the log
    {U"⇟      got ask'       Name: '\n       Name: Ann⇟", "Ann"},
    {U"got ask¨'a:' 'b:'⏎⇟x\n        y⇟", "x        y"},
    {U"got ask'Name: '⊣1051⌶,⊂'       Ann'", "       Ann"},
};

[[noreturn]] void session_that_asks() {
    start_session_with_log();
    constexpr std::pair<char32_t, key_code> keys[] = {
        {U'⏎', keycmd::enter},          {U'⇤', keycmd::left_limit},
        {U'⇠', keycmd::left_character}, {U'⇧', keycmd::select_to_line_start},
        {U'⌦', keycmd::delete_item},    {U'⌫', keycmd::destructive_backspace},
        {U'⎋', keycmd::quit},           {U'⇡', keycmd::backward},
        {U'⇣', keycmd::forward}};
    // got adds its argument to the answers. ask shows a question and drops as many signs from the
    // reply as the question has, so "Name: Ann" gives "Ann".
    evt_push_text(U"answers←⍬ ⋄ got←{answers,←⊂∊⍵} ⋄ ask←{⍞←⍵ ⋄ (≢⍵)↓⍞}\n");
    for (const auto& [typed, answer] : answered) {
        for (std::size_t at = 0; at < typed.size(); ++at) {
            const auto key = std::ranges::find(keys, typed[at], &std::pair<char32_t, key_code>::first);
            if (key != std::end(keys)) {
                evt_push_input_key(key->second);
            } else if (typed[at] == U'⇟') {
                // The rows with a drop have both signs. Going on from the closing one keeps the
                // text between them from being typed a second time.
                const std::size_t end = typed.find(U'⇟', at + 1);
                evt_push_input_key(logcmd::paste_dropped, std::u32string(typed.substr(at + 1, end - at - 1)));
                at = end;
            } else {
                evt_push_char_key(typed[at]);
            }
        }
        // Rows leave out their last Enter, as it is added here.
        evt_push_input_key(keycmd::enter);
    }
    evt_push_text(U"{}{⎕←⍵}¨answers\n)OFF\n");
    exec_enter_main_loop();
}

TEST(LogDeathTest, AQuestionIsNoPartOfWhatIsTypedBehindIt) {
    std::string answers;
    // All answers must follow one another without a gap, so a missing, additional or different one
    // fails. "answers/" in front is the end of the input line that prints them.
    for (const auto& [typed, answer] : answered) answers += answer + std::string("/");
    EXPECT_EXIT(session_that_asks(), testing::ExitedWithCode(0), "answers/" + answers);
}

TEST_F(Log, ComesBackFromItsFile) {
    const std::string path = testing::TempDir() + std::to_string(getpid()) + "log.zlf";
    log.written(U"⍳漢\n\n");
    prompt();
    enter(U"1+1");
    log.written(U"2\n");
    prompt();
    type(U"3+");
    // Two lines up from the prompt is 1+1, which becomes 1+14 but isn't run.
    press({keycmd::up_character, keycmd::up_character, keycmd::end_of_line});
    type(U"4");
    ASSERT_TRUE(sess_write_log_file(sess_lines_to_keep(log),
                                    path)); // the old line as it ran, and nothing that is still being typed
    session_log again;
    sess_read_log_file(again, path);
    EXPECT_EQ(sess_log_lines(again), (texts{U"⍳漢", U"", U"      1+1", U"2", U""}));
    EXPECT_TRUE(sess_colours_in_log(again, 2) && !sess_colours_in_log(again, 3)); // what was typed, and the answer

    sess_keep_unfinished_lines(log); // at the end of the session
    // Unfinished lines are added at the end as input of their own, while the old line gets its
    // former text back.
    EXPECT_EQ(shown(), (texts{U"⍳漢", U"", U"      1+1", U"2", U"      1+14", U"      3+", U""}));
    EXPECT_EQ(sess_lines_since_start(again), 0);

    // Opened before the file is replaced, so that its status still leads to the damaged one after
    // a new file has taken the path.
    const open_file file(os_open(path, open_for::both)); // a length that the file doesn't have
    constexpr std::uint64_t length = UINT64_MAX / 2, offset = 16;
    ASSERT_EQ(pwrite(file, &length, sizeof length, offset), ssize_t(sizeof length));
    sess_read_log_file(again, path);
    EXPECT_EQ(sess_log_lines(again), texts{U""});
    const std::string kept = path + ".damaged"; // a new one doesn't destroy what could still be found in there
    ASSERT_TRUE(sess_write_log_file({}, path) && sess_write_log_file({}, path));
    // The damaged file was moved and not copied, and the second writing, which found a good file,
    // kept no further one.
    EXPECT_TRUE(os_status(kept)->same_file(*os_status(file)) && !os_status(kept + "2"));
    os_delete_file(path), os_delete_file(kept);
}

} // namespace

} // namespace zalvor
