// Whole sessions on a terminal of their own: what keys, signals and closed pipes do to them.
#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <poll.h>
#include <pty.h>
#include <string>
#include <sys/wait.h>
#include <termios.h>
#include <unistd.h>
#include <vector>

namespace {

// Runs the zalvor program as a child process on a pseudo-terminal, sends it keys and signals, and
// checks what it writes and how it ends. Output collects in one buffer, and a text that is found
// is removed together with all before it, so tests must name the expected texts in the order in
// which they come. Waiting for the prompt first makes sure that keys reach the session's own line
// editor. One test does without the terminal and connects plain files to the program instead.
class session {
    pid_t process;
    int terminal;
    std::string received;

  public:
    explicit session(std::vector<std::string> arguments = {"TERM=xterm"}) {
        // The program is looked for beside the running test binary, so the current folder doesn't
        // matter. Settings such as TERM=xterm follow as arguments, not as environment variables.
        arguments.insert(arguments.begin(), std::filesystem::read_symlink("/proc/self/exe").parent_path() / "zalvor");
        std::vector<char*> argv; // made here: a copy of a process with threads may wait for memory for ever
        for (std::string& a : arguments) argv.push_back(a.data());
        argv.push_back(nullptr);
        // The parent gets the child's process number and returns; the child gets 0 and goes on
        // below with the new terminal as its input and output.
        process = forkpty(&terminal, nullptr, nullptr, nullptr);
        if (process != 0) return;
        for (const int key : {SIGINT, SIGQUIT, SIGHUP})
            std::signal(key, SIG_DFL); // tests in the background ignore them
        execv(argv[0], argv.data());
        // Reached only when execv fails. _Exit leaves out the exit handlers and buffers that the
        // child has copied from the test program.
        std::_Exit(99);
    }
    ~session() {
        kill(process, SIGKILL);
        close(terminal);
    }

    void type(const std::string& keys) { ASSERT_EQ(write(terminal, keys.data(), keys.size()), ssize_t(keys.size())); }
    void signal(int number) { kill(process, number); }

    // True when the text comes within some minutes; what came up to its end is taken.
    bool shows(const std::string& text) {
        for (;;) {
            // The buffer is searched before anything is read, since an earlier read may have
            // brought this text along with the last one.
            if (const auto at = received.find(text); at != received.npos) {
                received.erase(0, at + text.size());
                return true;
            }
            pollfd p{terminal, POLLIN, 0};
            char buffer[4096];
            // The two minutes start again with each piece of output that arrives.
            const ssize_t n = poll(&p, 1, 120'000) > 0 ? read(terminal, buffer, sizeof buffer) : 0;
            // Zero or less means silence for too long, or that the session has closed its end of
            // the terminal.
            if (n <= 0) {
                ADD_FAILURE() << "no \"" << text << "\" in: " << received;
                return false;
            }
            received.append(buffer, static_cast<std::size_t>(n));
        }
    }
    bool waits_for_lines() { // as the terminal does for programs that don't edit them
        // Asked at the test's end of the terminal, which still answers when the session is gone.
        termios mode;
        return tcgetattr(terminal, &mode) == 0 && mode.c_lflag & ICANON && mode.c_lflag & ECHO;
    }
    void wait_until_it_sleeps() {
        std::string facts;
        for (int tenths = 1200; tenths != 0; --tenths, usleep(100'000)) {
            std::getline(std::ifstream("/proc/" + std::to_string(process) + "/stat"), facts);
            // The state letter follows the command name, which stands in parentheses. R is running
            // and D is an uninterruptible wait; any other state counts as sleeping.
            if (facts.find(") R ") == facts.npos && facts.find(") D ") == facts.npos) return;
        }
        ADD_FAILURE() << "it never sleeps";
    }
    void take_what_has_come() {
        pollfd p{terminal, POLLIN, 0};
        char buffer[4096];
        // With a time limit of 0 poll returns at once, so this never blocks. What it reads is kept
        // for a later shows().
        const ssize_t n = poll(&p, 1, 0) > 0 ? read(terminal, buffer, sizeof buffer) : 0;
        if (n > 0) received.append(buffer, static_cast<std::size_t>(n));
    }
    int exit_code() { // -9 for a session that doesn't end
        int status;
        // After 1200 rounds of a tenth of a second the process is killed, and the loop goes on
        // until waitpid has collected it. The signal then gives the -9.
        for (int tenths = 1200; waitpid(process, &status, WNOHANG) == 0; usleep(100'000)) {
            if (--tenths == 0) kill(process, SIGKILL);
            take_what_has_come(); // it can't end while it waits to write
        }
        return WIFEXITED(status) ? WEXITSTATUS(status) : -WTERMSIG(status);
    }
};

const std::string ready = "\x1b[?2004h"; // from here on the session reads keys
const std::string blanks = "      ", prompt = blanks + ready, ctrl_c = "\x03", ctrl_d = "\x04", ctrl_backslash = "\x1c";

TEST(terminal, an_interrupt_ends_the_line_and_the_session_goes_on) {
    session s;
    ASSERT_TRUE(s.shows(prompt));
    for (const std::string& key : {ctrl_c, ctrl_backslash}) {
        // The function calls itself for ever and prints each time, so only an interrupt can end
        // it.
        s.type("{∇⍵⊣⎕←'RUNNING'}0\n");
        // The echo of the typed line holds RUNNING too, but behind a quote; the line break before
        // it marks real output.
        ASSERT_TRUE(s.shows("\r\nRUNNING"));
        s.type(key);
        ASSERT_TRUE(s.shows("INTERRUPT") && s.shows(prompt));
        s.type("4 2\n");
        ASSERT_TRUE(s.shows("\r\n4 2\r\n" + prompt));
    }
    s.type("half a line" + ctrl_c); // at the prompt it only drops what was typed
    ASSERT_TRUE(s.shows(prompt));
    s.type("1 3\n");
    ASSERT_TRUE(s.shows("\r\n1 3\r\n")); // and whatever is typed before the next prompt waits for it
    ASSERT_TRUE(s.shows(prompt));
    // Ctrl-A goes to the start of 12, two Ctrl-D delete its digits and the third meets an empty
    // line. What is left to run is 3+4.
    s.type("12\x01" + ctrl_d + ctrl_d + ctrl_d + "3+4\n"); // held down for too long it deletes, but ends nothing
    ASSERT_TRUE(s.shows("\r\n7\r\n" + prompt));
    s.type(ctrl_d);                                                        // a slip ends nothing either
    ASSERT_TRUE(s.shows("once more ends the session") && s.shows(blanks)); // the prompt stands there again
    // The 5 comes between this Ctrl-D and the one before, so they don't count as two in a row; at
    // the end of a line it deletes nothing, and 5+1 is run.
    s.type("5" + ctrl_d + "+1\n");
    ASSERT_TRUE(s.shows("\r\n6\r\n" + prompt));
    s.type(ctrl_d + ctrl_d);
    EXPECT_EQ(s.exit_code(), 0);
}

TEST(terminal, an_interrupt_ends_whatever_takes_long) {
    session s;
    ASSERT_TRUE(s.shows(prompt));
    for (const std::string line : {"x←⎕DL 60", "≢÷\\1+⍳1000000", "≢m+.×m←3000 30000⍴0.5⊣m←30000 3000⍴0.5"}) {
        // The word is joined from two parts, so RUNS can't be found in the echo of the line.
        s.type("⎕←'RUN','S' ⋄ " + line + "\n");
        ASSERT_TRUE(s.shows("\r\nRUNS"));
        s.type(ctrl_c);
        EXPECT_TRUE(s.shows("INTERRUPT") && s.shows(prompt)) << line;
    }
    s.type("{1000::∇ ⍵ ⋄ ⎕←'GUARD','ED' ⋄ ⎕DL ⍵}60\n"); // who traps an interrupt can be interrupted once more
    // Each interrupt makes the guard call the function again, which shows GUARDED once more. The
    // last call is still waiting when the session is destroyed.
    for (int i = 0; i < 3; ++i) {
        ASSERT_TRUE(s.shows("\r\nGUARDED"));
        s.type(ctrl_c);
    }
}

TEST(terminal, backspace_takes_a_whole_character) {
    for (const char* kind : {"TERM=xterm", "TERM=dumb"}) {
        session s({kind});
        ASSERT_TRUE(s.shows(blanks));
        // ⍴ and ⍳ take three bytes each in UTF-8, and two backspaces must remove both entirely.
        // The literal is split because b would otherwise be read as another hex digit of \x7f.
        s.type("'a⍴⍳\x7f\x7f"
               "b'\n");
        EXPECT_TRUE(s.shows("\r\nab\r\n"));
    }
}

TEST(terminal, keys_edit_the_line) {
    const std::string left = "\x1b[D", right = "\x1b[C", home = "\x1b[H", end = "\x1b[F", up = "\x1b[A",
                      down = "\x1b[B", remove = "\x1b[3~", strike_over = "\x1b[2~", ctrl_k = "\x0b", ctrl_u = "\x15",
                      ctrl_w = "\x17";
    // The cases share one session and build on each other, as up brings back earlier lines. In the
    // second, abc' becomes 'xabc' with the cursor behind x; right passes a, remove takes b and y
    // replaces it: xayc. In the seventh, * typed over ○ gives ⍟, and | over ○ gives ⌽.
    const struct {
        std::string keys, answer;
    } cases[] = {
        {"'abd" + left + "c" + end + "'", "abcd"},
        {"abc'" + home + "'x" + right + remove + "y", "xayc"},
        {up + left + "." + up + down + home + "⌽", ".cyax"},
        {up + up + "⍝ the last but one", "xayc"},
        {"'first second" + ctrl_w + "third'", "first third"},
        {"⎕EX" + ctrl_u + "'gone'⍝" + left + ctrl_k, "gone"},
        {"'○○'" + left + left + left + strike_over + "*|'", "⍟⌽"},
        {"\x1b[15~\x1b[[A\x1b[1;2R\x1bx\x1bOP\x1b\x1c\x01\x02\x05'nothing else'", "nothing else"},
    };
    session s;
    ASSERT_TRUE(s.shows(prompt));
    for (const auto& c : cases) {
        s.type(c.keys + "\r");
        EXPECT_TRUE(s.shows("\r\n" + c.answer + "\r\n" + prompt)) << c.keys;
    }
    // Between the two paste marks, \x01 and \x04 don't act as keys and don't get into the text
    // either. The third pasted line waits for the quote and the Enter that are typed behind it.
    s.type("\x1b[200~'several\x01\x04'\r'pasted'\r'lines\x1b[201~'\r");
    EXPECT_TRUE(s.shows("\r\nseveral\r\n") && s.shows("\r\npasted\r\n") && s.shows("\r\nlines\r\n"));
    s.type("⍞←'Name: ' ⋄ ⌽⍞\r");
    EXPECT_TRUE(s.shows("\r\nName: " + ready));
    // Backspace can't eat into the prompt that the program wrote, and ⍞ returns that prompt with
    // the answer: Name: Ann, then reversed.
    s.type("\x7f"
           "Ann\r");
    EXPECT_TRUE(s.shows("\r\nnnA :emaN\r\n"));
    s.type("long_name←44 ⋄ long_list←'ready'\r⊢long_list\r");
    ASSERT_TRUE(s.shows("\r\nready\r\n" + prompt));
    // The zero byte is the completion key. It is made with a count because a plain literal would
    // end at it.
    s.type("long_n" + std::string(1, '\0') + "\r");
    EXPECT_TRUE(s.shows("\r\n44\r\n" + prompt));
    s.type("lo" + std::string(2, '\0') + "li" + std::string(1, '\0') + "\r"); // what they have in common, then all
    EXPECT_TRUE(s.shows("long_list  long_name\r\n") && s.shows("\r\nready\r\n"));
    // F5 plays 4, × and F6, and F6 plays 5, F5 and Enter. The inner F5 is passed over, so 4×5 runs
    // once.
    s.type("a←'4' '×' 'F6' ⎕PFKEY 5 ⋄ a←'5' 'F5' 'ER' ⎕PFKEY 6\r\x1b[15~");
    EXPECT_TRUE(s.shows("\r\n20\r\n")); // a key that plays isn't started again
    s.type("⎕RTL←1 ⋄ ⍞\r");
    EXPECT_TRUE(s.shows("\r\nTIMEOUT\r\n"));
}

TEST(terminal, a_key_to_stop_leaves_the_line_where_it_stands_if_no_shell_can_stop_the_session) {
    session s;
    ASSERT_TRUE(s.shows(prompt));
    s.type("'abc");
    EXPECT_TRUE(s.shows("'abc"));
    // The child leads a session of its own with no shell in it, so the system discards a stop. The
    // session still has to draw the prompt and the unfinished line again.
    s.type("\x1a");
    EXPECT_TRUE(s.shows("\r\x1b[J" + blanks + "'abc"));
}

TEST(terminal, its_mode_is_changed_only_while_a_line_is_typed) {
    session s;
    ASSERT_TRUE(s.shows(prompt));
    EXPECT_FALSE(s.waits_for_lines());
    s.type("{∇⍵⊣⎕←'RUNNING'}0\r");
    ASSERT_TRUE(s.shows("\r\nRUNNING"));
    EXPECT_TRUE(s.waits_for_lines());
    s.type("2+" + ctrl_c);
    ASSERT_TRUE(s.shows("INTERRUPT") && s.shows("∧\r\n" + prompt));
    s.type("half a line");
    ASSERT_TRUE(s.shows("half a line"));
    s.signal(SIGTERM);
    // Ending by a signal in the middle of a line must also put the terminal's mode back, which is
    // checked next.
    EXPECT_EQ(s.exit_code(), 2);
    EXPECT_TRUE(s.waits_for_lines());
}

TEST(terminal, a_definition_left_by_an_interrupt_goes_on_at_the_next_del) {
    session s;
    ASSERT_TRUE(s.shows(prompt));
    s.type("∇r←f x\nr←x+1\n");
    ASSERT_TRUE(s.shows("[2]  "));
    s.type("r←r×");
    ASSERT_TRUE(s.shows("r←r×"));
    s.type(ctrl_c);
    ASSERT_TRUE(s.shows("\n" + prompt));
    s.type("∇\n");
    ASSERT_TRUE(s.shows("[1]   r←x+1\r\n[2]  "));
    s.type("r←r×10\n∇\nf 4\n");
    EXPECT_TRUE(s.shows("\r\n50\r\n"));
}

TEST(terminal, a_request_to_end_is_met_at_the_prompt_and_in_a_running_line) {
    session waiting, running;
    ASSERT_TRUE(waiting.shows(prompt) && running.shows(prompt));
    waiting.signal(SIGHUP);
    EXPECT_EQ(waiting.exit_code(), 2);
    running.type("{∇⍵⊣⎕←'RUNNING'}0\n");
    ASSERT_TRUE(running.shows("\r\nRUNNING"));
    running.signal(SIGTERM);
    EXPECT_EQ(running.exit_code(), 2);
}

TEST(terminal, a_script_ends_at_its_first_failing_line) {
    // The process number keeps test runs at the same time from using one file.
    const auto file = std::filesystem::temp_directory_path() / ("script" + std::to_string(getpid()));
    std::ofstream(file) << "#!/usr/bin/env zalvor\n'first'\nnobody\n'second'\n⎕OFF 7\n";
    // Without -q the unknown name ends the script with code 4. With -q the error is shown and the
    // lines go on to ⎕OFF 7, which sets the code.
    session strict({"-script", file}), lenient({"-q", "-script", file});
    EXPECT_TRUE(strict.shows("first\r\nVALUE ERROR"));
    EXPECT_EQ(strict.exit_code(), 4);
    EXPECT_TRUE(lenient.shows("∧\r\nsecond\r\n"));
    EXPECT_EQ(lenient.exit_code(), 7);
    std::filesystem::remove(file);
}

TEST(terminal, a_script_shows_its_lines_when_asked_and_fails_without_an_answer) {
    const auto file = std::filesystem::temp_directory_path() / ("asking" + std::to_string(getpid()));
    std::ofstream(file) << "'> '(1010⌶)1\n2+2\nx←⎕\n'after'\n";
    session s({"-script", file});
    ASSERT_TRUE(s.shows("0\r\n> 2+2\r\n4\r\n> x←⎕\r\n⎕:\r\n"));
    // ⎕ asks the terminal and doesn't take the script's next line as its answer, so the end of
    // input has to be typed here.
    s.type(ctrl_d);
    EXPECT_TRUE(s.shows("EOF INTERRUPT"));
    EXPECT_EQ(s.exit_code(), 4);
    std::filesystem::remove(file);
}

TEST(channels, carry_plain_bytes) {
    const auto folder = std::filesystem::temp_directory_path() / ("channels" + std::to_string(getpid()));
    std::filesystem::create_directory(folder);
    const auto file = [&](const char* name) { return (folder / name).string(); };
    std::ofstream(file("lines")) << "3 ⎕ARBOUT 'AB'(13 ¯1)\n(4(,59))⎕ARBIN ''\n(4 3)3⎕ARBIN 46\n"
                                    "8835⌶3 33\n\n3 ⎕ARBOUT 'C' 256\n";
    std::ofstream(file("in")) << "a;bcde";
    const std::string program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "zalvor";
    std::system(("cd " + folder.string() + "; " + program + " -q <lines >shown 2>&1 3>out 4<in").c_str());
    const auto contents = [&](const char* name) {
        std::ifstream in(file(name));
        return std::string(std::istreambuf_iterator<char>(in), {});
    };
    EXPECT_EQ(contents("out"), "AB\r\xff.!!!"); // one ! for each time that the session waits for a line
    const std::string shown = contents("shown"), expected = blanks + blanks + "97 59\n" + blanks + "98 99 100\n";
    // Only the beginning is compared, as the error of the last line follows it.
    EXPECT_EQ(shown.substr(0, expected.size()), expected);
    std::filesystem::remove_all(folder);
}

TEST(terminal, a_script_may_not_end_inside_a_definition) {
    const auto file = std::filesystem::temp_directory_path() / ("unclosed" + std::to_string(getpid()));
    // The empty line inside f does no harm, and f 4 gives 0.25. The definition of g is never
    // closed, which makes the script fail with 4.
    std::ofstream(file) << "∇r←f x\n\nr←÷x\n∇\nf 4\n∇r←g x\nr←x\n";
    session s({"-script", file});
    EXPECT_TRUE(s.shows("0.25\r\ndefn error\r\n∇r←g x\r\n"));
    EXPECT_EQ(s.exit_code(), 4);
    std::filesystem::remove(file);
}

#ifndef __SANITIZE_ADDRESS__ // which reports faults itself
TEST(terminal, a_machine_fault_leaves_a_core_file) {
    const auto core = std::filesystem::temp_directory_path() / ("core" + std::to_string(getpid()));
    session s({"TERM=xterm", "DIZODUVNAME=" + core.string()});
    ASSERT_TRUE(s.shows(prompt));
    s.wait_until_it_sleeps(); // a signal in the middle of an allocation leaves no room for a report
    s.signal(SIGSEGV);
    EXPECT_TRUE(s.shows("Syserror: 991 code: 11\r\nAn dizoduv file \"" + core.string() + "\" has been created."));
    EXPECT_EQ(s.exit_code(), 3);
    EXPECT_TRUE(s.waits_for_lines());
    // remove is true only if the file was there, so this line checks for it and tidies up.
    EXPECT_TRUE(std::filesystem::remove(core));
}
#endif

} // namespace
