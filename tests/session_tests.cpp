// Runs session transcripts through the real program and compares what it writes, blank for blank. See tests/README.md.
#include <algorithm>
#include <atomic>
#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <mutex>
#include <poll.h>
#include <string>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>
#include <utility>
#include <vector>

using namespace std::chrono_literals;
using clock_type = std::chrono::steady_clock;

namespace {

const std::string prompt(6, ' ');
const std::string output_mark = "»", input_mark = "¦";

bool starts_with(const std::string& text, const std::string& start) {
    return text.compare(0, start.size(), start) == 0;
}

struct transcript {
    std::vector<std::string> typed;     // lines sent to the program
    std::string expected;               // what it writes between start and end of input
    std::vector<std::size_t> typed_at;  // how much of that stands before each typed line
    std::vector<std::size_t> line_ends; // expected.size() after each line of the file
    std::vector<std::string> arguments;
    std::string stress;

    explicit transcript(const std::filesystem::path& file) {
        std::ifstream in(file);
        bool passed_over = false;
        for (std::string line; std::getline(in, line); line_ends.push_back(expected.size())) {
            if (starts_with(line, "⍝ ")) passed_over = line == "⍝ (not compiled)" && std::getenv("ZALVOR_COMPILE");
            if (!passed_over) add(line);
        }
    }

  private:
    void type(const std::string& line) {
        typed.push_back(line);
        typed_at.push_back(expected.size());
    }
    void add(const std::string& line) {
        const std::string run_with = "⍝ run with: ", stress_every = "⍝ stress every ";
        if (const auto mark = line.find(input_mark); mark != line.npos) {
            expected += line.substr(0, mark);
            type(line.substr(mark + input_mark.size()));
        } else if (starts_with(line, prompt)) {
            expected += prompt;
            type(line.substr(prompt.size()));
        } else if (starts_with(line, run_with)) {
            for (std::size_t from = run_with.size(); from < line.size();) {
                const std::size_t to = std::min(line.find(' ', from), line.size());
                arguments.push_back(line.substr(from, to - from));
                from = to + 1;
            }
        } else if (starts_with(line, stress_every)) {
            stress = line.substr(stress_every.size());
        } else if (!starts_with(line, "⍝ ") && line != "⍝") {
            expected += starts_with(line, output_mark) ? line.substr(output_mark.size()) : line;
            expected += '\n';
        }
    }
};

struct process {
    pid_t id;
    int to, from;
    std::string folder = std::filesystem::temp_directory_path() / "zalvor-XXXXXX"; // its own, for the files it makes

    process(const std::string& program, const transcript& t) {
        int in[2], out[2];
        if (pipe2(in, O_CLOEXEC) || pipe2(out, O_CLOEXEC) || !mkdtemp(folder.data())) std::abort();
        std::vector<std::string> words{std::filesystem::absolute(program), "-q"};
        words.insert(words.end(), t.arguments.begin(), t.arguments.end());
        std::vector<char*> argv;
        for (std::string& w : words) argv.push_back(w.data());
        argv.push_back(nullptr);
        id = fork();
        if (id == 0) {
            dup2(in[0], 0);
            dup2(out[1], 1);
            dup2(out[1], 2);
            if (!t.stress.empty() && getenv("ZALVOR_STRESS")) setenv("ZALVOR_STRESS", t.stress.c_str(), 1);
            setenv("QT_QPA_PLATFORM", "offscreen", 1); // windows work, and nobody sees them
            setenv("LC_ALL", "C.UTF-8", 1);            // fields follow the locale
            setenv("XDG_DATA_HOME", folder.c_str(), 1);
            setenv("XDG_CONFIG_HOME", folder.c_str(), 1); // the user's settings don't matter
            setenv("XDG_RUNTIME_DIR", folder.c_str(), 1); // nor do sessions that share or serve something meanwhile
            if (chdir(folder.c_str()) == 0) execv(argv[0], argv.data());
            _exit(127);
        }
        close(in[0]);
        close(out[1]);
        to = in[1];
        from = out[0];
    }
    ~process() {
        close(from);
        if (to >= 0) close(to);
        std::error_code ignored;
        std::filesystem::remove_all(folder, ignored);
    }
    void end_input() { close(std::exchange(to, -1)); }

    // Appends what comes within the time; false at the end of the output.
    bool read(std::string& text, std::chrono::milliseconds patience) {
        pollfd p{from, POLLIN, 0};
        if (poll(&p, 1, int(patience.count())) <= 0) return true;
        char buffer[65536];
        const ssize_t n = ::read(from, buffer, sizeof buffer);
        if (n > 0) text.append(buffer, std::size_t(n));
        return n > 0;
    }
    int wait() {
        int status = 0;
        waitpid(id, &status, 0);
        return status;
    }
};

std::chrono::seconds time_limit() {
    const char* limit = getenv("SESSION_SECONDS");
    return std::chrono::seconds(limit ? atoi(limit) : 120);
}

std::string describe_end(int status) {
    if (WIFSIGNALED(status)) return std::string("killed by ") + strsignal(WTERMSIG(status));
    return "exit code " + std::to_string(WEXITSTATUS(status));
}

std::string excerpt(const std::string& text, std::size_t at) {
    const std::size_t begin = at == 0 ? 0 : text.rfind('\n', at - 1) + 1; // npos + 1 is 0
    std::size_t end = begin;
    for (int lines = 0; lines < 6 && end < text.size(); ++lines)
        end = std::min(text.find('\n', end), text.size() - 1) + 1;
    return text.substr(begin, std::min<std::size_t>(end - begin, 800));
}

// Where its threads stand. Empty where there is no debugger.
std::string stacks_of(pid_t session) {
    const std::string command = "gdb -batch -nx -ex 'set debuginfod enabled off' -ex 'thread apply all bt 40' -p " +
                                std::to_string(session) + " 2>/dev/null </dev/null | grep -E '^(#|Thread)'";
    std::string told;
    if (FILE* const debugger = popen(command.c_str(), "r")) {
        char part[4096];
        while (const std::size_t n = fread(part, 1, sizeof part, debugger)) told.append(part, n);
        pclose(debugger);
    }
    return "\n" + told;
}

// Empty when the program wrote what the transcript says. `got` is what it wrote.
std::string difference(const std::string& program, const std::filesystem::path& file, std::string& got) {
    const transcript t(file);
    process p(program, t);
    std::thread typist([&] {
        for (const std::string& line : t.typed) {
            const std::string bytes = line + '\n';
            for (std::size_t sent = 0; sent < bytes.size();) {
                const ssize_t n = write(p.to, bytes.data() + sent, bytes.size() - sent);
                if (n <= 0) return p.end_input();
                sent += std::size_t(n);
            }
        }
        p.end_input();
    });
    got.clear();
    const auto deadline = clock_type::now() + time_limit();
    bool timed_out = false;
    std::string stacks;
    while (p.read(got, 200ms))
        if (clock_type::now() > deadline) {
            timed_out = true;
            stacks = stacks_of(p.id);
            kill(p.id, SIGKILL);
            break;
        }
    typist.join();
    const int status = p.wait();
    if (timed_out)
        return "no end after " + std::to_string(time_limit().count()) + " s; last output:\n" +
               excerpt(got, got.size()) + stacks;

    std::string rest = got.size() >= t.expected.size() ? got.substr(t.expected.size()) : "";
    const bool complete =
        starts_with(got, t.expected) && (rest.empty() || rest == prompt || rest == prompt + "\n" || rest == "\n");
    if (complete && WIFEXITED(status)) return "";

    const std::size_t same =
        std::size_t(std::mismatch(got.begin(), got.end(), t.expected.begin(), t.expected.end()).first - got.begin());
    const auto line = std::upper_bound(t.line_ends.begin(), t.line_ends.end(), same) - t.line_ends.begin() + 1;
    return "line " + std::to_string(line) + " (" + describe_end(status) + ")\n--- expected\n" +
           excerpt(t.expected, same) + "\n--- got\n" + excerpt(got, same);
}

bool ends_at_prompt(const std::string& answer) { return answer == prompt || answer.ends_with('\n' + prompt); }

// What the program writes until it waits for the next line: a prompt is known at once, other questions by their
// silence. That lasts longer where something else came before: a line may still be working.
std::string next_answer(process& p, const std::string& before = prompt) {
    std::string text;
    while (true) {
        const std::size_t size = text.size();
        const bool is_question = size == 0 ? before.empty() : !ends_at_prompt(before);
        const auto patience = ends_at_prompt(text) ? 60ms : is_question ? 500ms : 5000ms;
        if (!p.read(text, patience) || text.size() == size) return text;
    }
}

// An answer as it stands in a transcript: marked where it looks like a typed line.
std::string as_written(const std::string& answer) {
    std::string written;
    for (std::size_t from = 0; from < answer.size();) {
        const std::size_t end = answer.find('\n', from);
        const std::string line = answer.substr(from, end == answer.npos ? end : end - from + 1);
        if (end != answer.npos && starts_with(line, prompt)) written += output_mark;
        written += line;
        from += line.size();
    }
    return written;
}

// What comes before the first line is typed, and then behind each one.
using answers = std::vector<std::string>;

// All was typed ahead: an answer ends where it did in the transcript, as long as no more and no fewer lines look like a
// prompt, and those that are none are the same. Else it can't be told.
answers cut_answers(std::string got, const transcript& t) {
    const auto prompts_in = [](const std::string& output) {
        const std::string lines = '\n' + output, mark = '\n' + prompt;
        std::vector<std::size_t> places;
        for (std::size_t at = lines.find(mark); at != lines.npos; at = lines.find(mark, at + 1)) places.push_back(at);
        return places;
    };
    if (got.ends_with('\n' + prompt)) got.resize(got.size() - prompt.size());
    const std::vector<std::size_t> before = prompts_in(t.expected), now = prompts_in(got);
    if (before.size() != now.size() || !starts_with(t.expected, prompt)) return {};
    const auto line_at = [](const std::string& output, std::size_t at) {
        return output.substr(at, output.find('\n', at) - at);
    };
    for (std::size_t i = 0; i < before.size(); ++i) {
        const bool is_prompt = std::ranges::binary_search(t.typed_at, before[i] + prompt.size());
        if (!is_prompt && line_at(t.expected, before[i]) != line_at(got, now[i])) return {};
    }
    answers cut;
    std::size_t from = 0;
    for (const std::size_t at : t.typed_at) {
        const auto nth = std::upper_bound(before.begin(), before.end(), at) - before.begin() - 1;
        const std::size_t shown = at - before[nth], to = now[nth] + shown;
        if (got.compare(now[nth], shown, t.expected, before[nth], shown) != 0) return {};
        cut.push_back(got.substr(from, to - from));
        from = to;
    }
    cut.push_back(got.substr(from));
    return cut;
}

// Each line is typed when the one before it is answered, or soon where the transcript has nothing between them.
answers typed_one_by_one(const std::string& program, const std::filesystem::path& file) {
    const transcript t(file);
    process p(program, t);
    answers given{next_answer(p)};
    for (std::size_t i = 0; i < t.typed.size(); ++i) {
        const std::string typed = t.typed[i] + '\n';
        if (write(p.to, typed.data(), typed.size()) < 0) break;
        const bool is_last = i + 1 == t.typed.size();
        const std::string before =
            is_last ? prompt : t.expected.substr(t.typed_at[i], t.typed_at[i + 1] - t.typed_at[i]);
        given.push_back(next_answer(p, before));
        if (before.empty() || !given.back().empty() || !p.read(given.back(), 0ms)) continue;
        std::fprintf(stderr, "%s: nothing answers %s", file.c_str(), typed.c_str());
        break;
    }
    p.end_input();
    next_answer(p);
    kill(p.id, SIGKILL); // it may wait for ever
    p.wait();
    return given.size() == t.typed.size() + 1 ? given : answers();
}

// The transcript with other answers; its notes stay where they are.
std::string with_answers(const std::filesystem::path& file, const answers& all) {
    std::size_t given = 0;
    std::string text = as_written(all.at(given++));
    const auto open_line = [&] { return text.rfind('\n') + 1; }; // npos + 1 is 0
    std::ifstream in(file);
    for (std::string line; std::getline(in, line);) {
        if (starts_with(line, "⍝ ") || line == "⍝") {
            text.insert(open_line(), line + '\n');
            continue;
        }
        const auto mark = line.find(input_mark);
        if (mark == line.npos && !starts_with(line, prompt)) continue; // an old answer
        if (text.substr(open_line()) != prompt) text += input_mark;
        text += line.substr(mark == line.npos ? prompt.size() : mark + input_mark.size()) + '\n';
        text += as_written(all.at(given++));
    }
    if (text.substr(open_line()) == prompt) text.erase(open_line());
    return text;
}

// Writes the answers into the transcript, if it holds afterwards; else it stays as it was.
bool write_answers(const std::string& program, const std::filesystem::path& file, const answers& all) {
    if (all.empty()) return false;
    const std::filesystem::path fresh = file.string() + ".new";
    std::ofstream(fresh, std::ios::binary) << with_answers(file, all);
    std::string got;
    const bool holds = difference(program, fresh, got).empty();
    if (holds)
        std::filesystem::rename(fresh, file);
    else
        std::filesystem::remove(fresh);
    return holds;
}

bool accept(const std::string& program, const std::filesystem::path& file, const std::string& got) {
    if (write_answers(program, file, cut_answers(got, transcript(file)))) return true;
    std::printf("typing the lines of %s one by one\n", file.c_str());
    return write_answers(program, file, typed_one_by_one(program, file));
}

// A file is played whatever it is called; of a folder, the transcripts whose paths contain the word.
std::vector<std::filesystem::path> transcripts_in(const std::filesystem::path& place, std::string_view word) {
    if (!std::filesystem::is_directory(place)) return {place};
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(place))
        if (entry.path().extension() == ".apl" &&
            entry.path().lexically_relative(place).string().find(word) != std::string::npos)
            files.push_back(entry.path());
    std::sort(files.begin(), files.end());
    return files;
}

// A transcript whose first line is "⍝ needs LIBRARY" is for programs that were built with it.
bool lacks_library(const std::filesystem::path& program, const std::filesystem::path& file) {
    const std::string needs = "⍝ needs ";
    std::string line;
    std::getline(std::ifstream(file), line);
    if (!starts_with(line, needs) || exists(program.parent_path() / line.substr(needs.size()))) return false;
    std::printf("skipped: %s, built without %s\n", file.filename().c_str(), line.c_str() + needs.size());
    return true;
}

} // namespace

int main(int argc, char** argv) {
    signal(SIGPIPE, SIG_IGN);
    std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ); // also into a file or pipe
    const auto wants = [&](const char* option) { return argc > 1 && !std::strcmp(argv[1], option); };
    if (wants("--record") && argc == 4) {
        const answers all = typed_one_by_one(argv[2], argv[3]);
        if (!all.empty()) std::cout << with_answers(argv[3], all);
        return all.empty();
    }
    const bool accepting = wants("--accept");
    if (accepting) {
        --argc;
        ++argv;
    }
    if (argc < 3) {
        std::fprintf(stderr, "session_tests [--accept] PROGRAM FOLDER [WORD]\n"
                             "session_tests [--accept] PROGRAM FILE\n"
                             "session_tests --record PROGRAM FILE\n");
        return 2;
    }
    if (!std::filesystem::exists(argv[2])) {
        std::fprintf(stderr, "There is no %s.\n", argv[2]);
        return 2;
    }
    std::vector<std::filesystem::path> files = transcripts_in(argv[2], argc < 4 ? "" : argv[3]);
    const std::size_t skipped = std::erase_if(files, [&](const auto& file) { return lacks_library(argv[1], file); });

    std::atomic<std::size_t> next = 0;
    std::atomic<int> failed = 0;
    std::mutex output;
    std::vector<std::thread> workers;
    for (unsigned i = 0; i < std::clamp(std::thread::hardware_concurrency(), 1u, 8u); ++i)
        workers.emplace_back([&] {
            for (std::size_t n; (n = next++) < files.size();) {
                std::string got;
                const std::string wrong = difference(argv[1], files[n], got);
                if (wrong.empty()) continue;
                const bool accepted = accepting && accept(argv[1], files[n], got);
                const std::lock_guard lock(output);
                if (accepted) {
                    std::printf("changed %s\n", files[n].c_str());
                    continue;
                }
                ++failed;
                std::printf("FAILED %s, %s\n\n", files[n].filename().c_str(), wrong.c_str());
            }
        });
    for (std::thread& w : workers) w.join();
    std::printf("%zu passed, %d failed, %zu skipped\n", files.size() - std::size_t(failed.load()), failed.load(),
                skipped);
    return failed != 0;
}
