// Random lives of texts and their files: they are typed into, fixed, refused, written, closed and opened again, while
// the session defines the same names and others write to the files. After each step all that anybody has written is
// still somewhere, unless the user has agreed that it goes; and a text without a ● is what its file holds.
//
// SECONDS=3600 FIRST=1000 build/release/unit_tests --gtest_filter='source_lives*' goes on for an hour with other ones.
#include "data/source/script_source.h"
#include "data/source/source_links.h"
#include "edited_documents.h"
#include "ide/documents/files/file_questions.h"
#include "ide/documents/files/linked_files.h"
#include "ide/documents/look/document_captions.h"
#include "ide/documents/object_values.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/text/utf.h"
#include "session/display/source_text.h"
#include "session/session_face.h"
#include "session/text/line_values.h"
#include "typed_line.h"

#include <chrono>
#include <filesystem>
#include <fstream>
#include <random>
#include <set>
#include <sys/wait.h>
#include <unistd.h>

using namespace zalvor;

namespace {

using numbers = std::mt19937;
// The remainder of a plain mt19937 draw comes out the same with any standard library, so a seed
// tells the same life everywhere. sides must not be 0.
int roll(numbers& dice, std::size_t sides) { return int(dice() % sides); }

// text_of ends the last line too, so a text "a\nb\n" is the same as a file "a\nb", but a text "a"
// is not the same as a file "a\n".
bool is_same(const std::string& text, const std::string& in_file) { // whose last line may have no end
    return text == in_file || text == in_file + '\n';
}

// Several rows may share a name, so a roll for a row chooses both the file and what is written
// into it.
struct file_row {
    const char *name, *text; // with a % for each word that is found again
};
// A life begins with the first row of a name, as is_well doesn't write a file that is there
// already.
constexpr file_row files[] = {
    {"f.aplf", "f←{%}\n"},
    {"f.aplf", "r←f x\n  r←%\n"},
    {"f.aplf", "⍝ %\n∇ r←f x\n  r←%\n∇\n"},
    {"f.aplf", "f←{\n    %\n}\n∇ r←g x\n  r←%\n∇\n"},
    {"n.apln", ":Namespace N\n    v←%\n:EndNamespace\n"},
    {"n.apln", ":Namespace N\n    v←%\n:EndNamespace\n:Namespace M\n    w←%\n:EndNamespace\n"},
    {"n.apln", "⍝ %\n:Namespace N\n    f←{%}\n:EndNamespace\ng←{%}\n"},
    {"job.apl", "⍝ %\n∇ r←f x\n  r←%\n∇\n⎕←f %\n"},
    {"notes.md", "some % notes\n"},
};
// What the session may hold after a step is looked for under these names, so a name that a row or
// piece defines must be among them, or its words would seem lost. "g" stands twice to be rolled in
// 2 of 5 cases.
constexpr const char* names[] = {"f", "g", "g", "M", "N"};
constexpr const char* names_to_open[] = {"f", "g", "M", "N", "N.h"};
constexpr const char* pieces[] = {
    "\nf←{%}", "\ng←{%}", "\ng←{%}", "\n∇ r←g x\n  r←%\n∇", "\n:Namespace M\n    v←%\n:EndNamespace", "\n⎕←%"};

// The order counts: carry_out compares with define and write_file, and from define on it is not
// the user of the texts who acts. words_of also takes its names by these positions.
enum class act : int {
    open_name,
    open_file,
    type,
    paste,
    break_line,
    erase_line,
    undo,
    redo,
    fix,
    exit,
    quit,
    save,
    undo_all,
    remember,
    define,
    read_file,
    erase_name,
    write_file,
    break_file,
    delete_file,
    count
};
// As a deed brings its own seed, others can be left out of a life without changing what this one
// rolls.
struct deed {
    act what;
    unsigned seed; // of all that it chooses
};

std::string words_of(const deed& one) {
    constexpr const char* names_of_acts[] = {"open name",  "open file",  "type",       "paste",      "break line",
                                             "erase line", "undo",       "redo",       "fix",        "exit",
                                             "quit",       "save",       "undo all",   "remember",   "define",
                                             "read file",  "erase name", "write file", "break file", "delete file"};
    // This finds a missing name but not two that are swapped, so a new act needs its name at the
    // same place.
    static_assert(std::size(names_of_acts) == std::size_t(act::count));
    return std::string(names_of_acts[int(one.what)]) + ' ' + std::to_string(one.seed);
}

// Answers what is asked by chance, and notes whether anything may go by that.
class user {
    // These are apart from the dice of the life, so the number of questions asked doesn't shift
    // what the step itself chooses.
    numbers dice_;

  public:
    // Once set in a step it stays set, whatever is answered later; take_up clears it for the next
    // one.
    bool has_agreed = false;
    bool leaves_files = false; // as they are, though the texts are others
    bool takes_files = false;  // though the session has others, which go when the text is fixed
    std::string told;

    void take_up(unsigned seed) {
        dice_.seed(seed);
        has_agreed = leaves_files = takes_files = false;
        told.clear();
    }
    box_choice answer(const message_box_plan& plan) {
        // With three buttons the first is pressed in 1/2 + 1/2 · 1/3 = 2/3 of the cases, so that
        // many questions let the work go on.
        const bool is_willing = roll(dice_, 2) == 0; // and presses the first one
        // Without buttons nothing may be rolled, as that would divide by 0.
        const int pressed = is_willing || plan.buttons.empty() ? 0 : roll(dice_, plan.buttons.size());
        const std::u32string caption = plan.buttons.empty() ? U"" : plan.buttons[std::size_t(pressed)];
        told += "    " + utf8_from_utf32(plan.text) + " [" + utf8_from_utf32(caption) + "]\n";
        // These answers give nothing away, so a word that is missing after them is a fault. Any
        // other caption, "&No" among them, counts as consent.
        const bool keeps = caption.empty() || caption == U"Cancel" || caption.starts_with(U"Fix as code") ||
                           caption.starts_with(U"Only save") || caption.starts_with(U"Continue without");
        // The question whether to create a file counts whatever the answer is, as the text may
        // then stay without its file.
        leaves_files |= caption.starts_with(U"Continue without") || plan.text.ends_with(U"want to create it?");
        takes_files |= caption.starts_with(U"Use the contents") || caption.starts_with(U"Browse") ||
                       (caption == U"&Yes" && plan.text.ends_with(U"want to overwrite it?"));
        // A question that tells of a change elsewhere already warns the user, so even "Cancel"
        // counts as consent here.
        has_agreed |= !keeps || plan.text.find(U"has changed") != plan.text.npos;
        return {pressed, false};
    }
};

// Carries out the deeds in one process and looks after each whether a word is lost or a text
// differs from its file unnoticed. Documents and session ask through two faces, but the same user_
// answers, so consent given to either counts for the step. Both faces refer back to this life, so
// it must not be copied or moved.
class life {
    struct document_user : answering_face {
        life& within;
        explicit document_user(life& of) : within(of) {}
        std::optional<box_choice> question(const message_box_plan& plan) override { return within.user_.answer(plan); }
    };
    struct session_user : session_face {
        life& within;
        explicit session_user(life& of) : within(of) {}
        std::optional<box_choice> question(const message_box_plan& plan) override { return within.user_.answer(plan); }
    };

    user user_;
    document_user face_{*this};
    session_user session_{*this};
    numbers dice_;
    // Starting here gives words of four digits, 1001 first, so that none is found as a part of
    // another when texts are searched for them.
    int words_ = 1000;
    std::set<std::string> written_;                // words, all of which must be somewhere
    std::map<std::string, std::string> by_others_; // what files hold that the user knows to be other than their texts
    // Empty as long as all is well; a later check in the same step may replace what an earlier one
    // has found.
    std::string fault_;

    // The first "f←{%}" becomes "f←{1001}", and 1001 must be found somewhere from then on. Going
    // by bytes is right for UTF-8, since no byte of a longer character equals '%'.
    std::string with_words(std::string_view text) {
        std::string all;
        for (const char c : text) {
            if (c != '%') {
                all += c;
                continue;
            }
            all += std::to_string(++words_);
            written_.insert(std::to_string(words_));
        }
        return all;
    }

    // Gives back what it notes, so that it can stand around an argument and the story shows just
    // what was passed.
    std::string noted(const std::string& what) {
        user_.told += "    " + what + '\n';
        return what;
    }

    template <std::size_t N> const char* any(const char* const (&of)[N]) { return of[roll(dice_, N)]; }
    // The first row comes in 1/3 + 2/3 · 1/9 = 11/27 of the cases, so that many steps of a life
    // meet in the same file.
    const file_row& any_file() { return files[roll(dice_, 3) == 0 ? 0 : roll(dice_, std::size(files))]; }
    // Null when nothing is open, which also keeps roll from dividing by 0.
    document* any_document() {
        return ed_windows().empty() ? nullptr : ed_windows()[std::size_t(roll(dice_, ed_windows().size()))].get();
    }
    // Opening may give null, or a document that has its face from an earlier step; then there is
    // nothing to add.
    void adopt(document* opened) {
        if (opened && opened->faces.empty()) ed_add_face(*opened, face_);
    }
    // Keeps what was written, so that check_texts lets an open text differ from the file for as
    // long as the file holds exactly this.
    void write_file(const std::string& name, const std::string& text) {
        std::ofstream(noted(name)) << noted(text);
        by_others_[name] = text;
    }

    void change(document& shown, act what) {
        const int line = roll(dice_, std::size_t(shown.text.lines.count()));
        ed_set_cursor(shown.text, {line, shown.text.lines.length(line)});
        if (what == act::paste) {
            // The pieces begin with a line end, so at the end of the last line they start a line
            // of their own and don't split another.
            ed_set_cursor(shown.text, {shown.text.last_line(), shown.text.lines.length(shown.text.last_line())});
            // with_words demands its words at once, so a locked text must be ruled out first: it
            // wouldn't take them, and they would seem lost.
            if (shown.locked == 0) ed_paste(shown.text, utf32_from_utf8(noted(with_words(any(pieces)))));
        } else if (what == act::erase_line) {
            // The text has to be kept before the key, as the erased words can't be told
            // afterwards.
            const std::string before = text_of(shown);
            ed_key_command(shown, keycmd::delete_block);
            forget_words(before, text_of(shown));
        } else if (shown.locked == 0) {
            // A typed comment brings a new word. The lone quote brings none, but leaves a text
            // open on its line unless that ends in a comment, so that fixing can be refused.
            type(shown, utf32_from_utf8(noted(with_words(what == act::type ? " ⍝ %" : "'"))));
        }
    }

    // What its user takes out of a text may also go elsewhere when that is saved.
    void forget_words(const std::string& before, const std::string& now) {
        // From "f←{1001}" to an empty text, 1001 is dropped, while a 1002 that was in neither is
        // still demanded.
        std::erase_if(written_, [&](const std::string& word) {
            return before.find(word) != before.npos && now.find(word) == now.npos;
        });
    }

    void command(document& shown, act what) {
        constexpr std::pair<act, key_code> keys[] = {{act::undo, keycmd::backward},
                                                     {act::redo, keycmd::forward},
                                                     {act::fix, keycmd::fix},
                                                     {act::exit, keycmd::exit},
                                                     {act::quit, keycmd::quit},
                                                     {act::save, keycmd::save_file},
                                                     {act::undo_all, keycmd::undo_all_changes}};
        const auto row = std::ranges::find(keys, what, &std::pair<act, key_code>::first);
        // Acts without a key of their own, such as type and paste, go to change.
        if (row == std::end(keys)) return change(shown, what);
        const bool takes_back = what == act::undo || what == act::redo || what == act::undo_all;
        user_.has_agreed |= what == act::quit || takes_back; // a text without changes follows newer values
        // The text is needed only where the key may take words back. After exit or quit, shown
        // isn't read again, as the key may have closed it.
        const std::string before = takes_back ? text_of(shown) : std::string();
        ed_key_command(shown, row->second);
        if (takes_back) forget_words(before, text_of(shown));
    }

    void run_in_session(act what) {
        user_.has_agreed = true; // names get other values
        const std::string name = any(names);
        if (what == act::erase_name) run(noted("_←⎕EX'" + name + "'"));
        if (what == act::read_file) run(noted("_←2 ⎕FIX'file://" + std::string(any_file().name) + "'"));
        if (what != act::define) return;
        // N and M are namespaces in the files too, so they are fixed from a script, while f and g
        // become one-line functions.
        const bool is_space = name == "N" || name == "M";
        run(noted(with_words(is_space ? "_←⎕FIX':Namespace " + name + "' 'v←%' ':EndNamespace'"
                                      : "_←⎕FX,⊂'" + name + "←{%}'")));
    }

    void do_as_others(act what) {
        const file_row& file = any_file();
        user_.has_agreed = true;
        // Stays empty when the file is written over, so all words of its old contents are
        // forgotten. On deletion the words that an open text still shows remain demanded.
        std::string open;
        if (what == act::delete_file)
            for (const auto& one : ed_windows()) open += text_of(*one);
        forget_words(contents(file.name), open); // they don't miss them
        if (what == act::delete_file) {
            std::filesystem::remove(noted(file.name));
            // With the file gone, its last known contents excuse no text any more.
            by_others_.erase(file.name);
        } else {
            // A broken file ends in an open quote, a new word and no line end.
            write_file(file.name, with_words(file.text) + (what == act::break_file ? "'" + with_words("%") : ""));
        }
    }

    void remember() { // what becomes of a text that is saved; 0: the user is asked
        constexpr int choices[] = {0, save_choice::fixes, save_choice::writes,
                                   save_choice::fixes | save_choice::writes};
        const int choice = choices[roll(dice_, std::size(choices))];
        // Kept for the file's name, so it steers later steps that save this file; nullopt takes a
        // kept choice back.
        src_keep_save_choice(utf32_from_utf8(any_file().name), choice == 0 ? std::nullopt : std::optional(choice));
    }

    void carry_out(act what) {
        if (what == act::open_name) return adopt(ed_open_window(utf32_from_utf8(noted(any(names_to_open)))));
        // Sets both for open_file and clears them for the others. It must come before the act, as
        // answers given during it may set them again.
        user_.has_agreed = user_.takes_files = what == act::open_file; // it may be newer than what has come from it
        if (what == act::open_file) return adopt(ed_open_file(utf32_from_utf8(noted(any_file().name))));
        // remember stands before define, so the comparisons below don't catch it, and without this
        // line it would be taken for a command to a document.
        if (what == act::remember) return remember();
        if (what >= act::write_file) return do_as_others(what);
        if (what >= act::define) return run_in_session(what);
        // With no open text the step passes without doing anything.
        document* const shown = any_document();
        if (!shown) return;
        // The caption is noted before the command, which may close the text or change its ●.
        user_.told += "    in " + utf8_from_utf32(ed_caption(*shown)) + (shown->is_changed() ? " ●\n" : "\n");
        command(*shown, what);
    }

    // ---- what must hold
    std::string all_that_is_there() const {
        // Open texts, files and values of the session are put together, as it's enough for a word
        // to be in one of them.
        std::string all;
        for (const auto& one : ed_windows()) // what has been erased may also leave a text that still shows it
            if (one->is_changed() || !user_.has_agreed) all += text_of(*one);
        for (const file_row& file : files) all += contents(file.name);
        for (const char* const name : names) {
            // Looking up must not create the name, or the check itself would change the session;
            // an unknown name gives null and then an empty value.
            const symtab_entry* const entry = sym_lookup(utf16_from_utf32(utf32_from_utf8(name)), insert::no);
            const temp_entry value{pock_share(entry ? entry->value : held{})};
            // When files are taken, values linked to one don't count, since they go when the text
            // is fixed: a word found just there is as good as lost.
            if (!value || (user_.takes_files && src_link_of(value.value))) continue;
            const source_reference* const source = src_reference_of(value.value);
            // A value with a script gives the lines of that, a function its own lines, and
            // anything else none.
            const auto lines = source                        ? src_fixed_lines(temp_entry{pock_share(source->script)})
                               : disp_has_lines(value.value) ? disp_function_lines(value.value)
                                                             : std::vector<std::u32string>();
            for (const std::u32string& line : lines) all += utf8_from_utf32(line) + '\n';
        }
        return all;
    }

    void check_words() {
        const std::string all = all_that_is_there();
        // A missing word is dropped even when its loss was agreed. If quitting loses 1004, the
        // next step, to which nobody has agreed anything, must not be blamed for it.
        std::erase_if(written_, [&](const std::string& word) {
            const bool has_gone = all.find(word) == all.npos;
            if (has_gone && !user_.has_agreed) fault_ = word + " has gone unasked";
            return has_gone;
        });
    }

    void check_texts() {
        // The user has left the files as they are, so what they hold now becomes a known
        // difference.
        if (user_.leaves_files)
            for (const file_row& file : files) by_others_[file.name] = contents(file.name);
        for (const auto& one : ed_windows()) {
            // A text with a ● may differ from its file, and one without a link has none to compare
            // with.
            if (!one->is_linked() || one->is_changed()) continue;
            const std::string file = utf8_from_utf32(src_file_of(*one)), now = contents(file);
            const auto others = by_others_.find(file);
            // The excuse ends as soon as the file holds something else, for instance after it has
            // been saved.
            if (others != by_others_.end() && others->second == now) continue; // who writes to it is asked first
            // A script or a value still holds the text when its file has been deleted, so that a
            // missing file is no fault then.
            const bool is_in_workspace = !one->record()->script.empty() || temp_entry{ed_value_of(*one)};
            if (now == no_file && is_in_workspace) continue;
            if (!is_same(text_of(*one), now))
                fault_ = "without ● " + file + " is shown as\n" + text_of(*one) + "but it is\n" + now;
        }
    }

    void check_changed(const std::map<int, std::string>& before) { // nobody but their user writes into them
        // A window that has closed is a fault too, as its changes went with it.
        for (const auto& [id, text] : before)
            if (const document* const shown = ed_window_by_id(id); !shown || text_of(*shown) != text)
                fault_ = "a changed text is another one:\n" + text;
    }

  public:
    bool is_well(const std::vector<deed>& steps, const std::function<void(std::string_view)>& tell) {
        sess_add_face(session_);
        for (const file_row& file : files)
            if (contents(file.name) == no_file) std::ofstream(file.name) << with_words(file.text);
        for (const deed& one : steps) {
            tell(words_of(one) + '\n');
            // Seeding anew for each deed makes its rolls independent of the deeds before it, which
            // shortest relies on. The user gets the next seed, so that both don't roll alike.
            dice_.seed(one.seed);
            user_.take_up(one.seed + 1);
            std::map<int, std::string> changed;
            // Only acts of the session or of others are watched here, as the user may change his
            // own texts.
            for (const auto& each : ed_windows())
                if (one.what >= act::define && each->is_changed()) changed[each->id] = text_of(*each);
            // An error that a step raises is part of life: it's told, and the checks follow as
            // after any other step.
            const std::uint32_t error = err_guard([&] { carry_out(one.what); });
            // Texts without changes take up new values here, so this must come before the checks
            // compare them.
            ed_follow_values();
            tell(user_.told + (error != 0 ? "    error " + std::to_string(error) + '\n' : ""));
            check_words();
            check_texts();
            check_changed(changed);
            if (!fault_.empty()) {
                tell(fault_);
                return false;
            }
        }
        return true;
    }
};

// Its story up to there; empty: there is none. A life has a process of its own, which may break.
std::string fault_in(const std::vector<deed>& steps) {
    int ends[2];
    if (pipe(ends) != 0) return "no pipe";
    const pid_t child = fork();
    if (child == 0) {
        constexpr unsigned longest = 60; // seconds
        // A child that hangs is ended by SIGALRM, by which the parent knows that it should try the
        // same steps again.
        alarm(longest);
        close(ends[0]);
        const bool is_quiet = std::freopen("/dev/null", "w", stdout);
        // Empties the current folder, so that each life starts without files. The caller must have
        // gone into a folder of its own before.
        for (const auto& entry : std::filesystem::directory_iterator(".")) std::filesystem::remove_all(entry);
        // Goes straight into the pipe without a buffer, so the story up to a crash still reaches
        // the parent.
        const auto tell = [&](std::string_view more) { (void)!write(ends[1], more.data(), more.size()); };
        // Ends without the exit handlers and static destructors that the child has from the test
        // program.
        std::_Exit(is_quiet && life().is_well(steps, tell) ? 0 : 1);
    }
    // While the parent kept this end open, read would wait forever for more.
    close(ends[1]);
    std::string story;
    char part[4096];
    // Reading until the child closes its end comes before waitpid, since a child with a long story
    // would block on a full pipe and not end.
    for (ssize_t count; (count = read(ends[0], part, sizeof part)) > 0;) story.append(part, std::size_t(count));
    close(ends[0]);
    int status = 0;
    waitpid(child, &status, 0);
    // The sanitizers' heap may have been locked by another thread at that moment: then it begins anew.
    if (WIFSIGNALED(status) && WTERMSIG(status) == SIGALRM) return fault_in(steps);
    if (WIFSIGNALED(status)) story += "the session has broken";
    // Any other end than a plain 0 counts, so a sanitizer that stops the child with an exit code
    // is reported as well.
    return status == 0 ? std::string() : story;
}

std::vector<deed> shortest(std::vector<deed> steps) { // that still has a fault
    // For 60 steps it tries to leave out runs of 30, 15, 7, 3 and at last single ones. Whatever
    // fault remains will do, not just the first one. The steps given must have one.
    for (std::size_t size = steps.size() / 2; size > 0; size /= 2)
        for (std::size_t start = 0; start < steps.size();) {
            std::vector<deed> fewer = steps;
            const auto from = fewer.begin() + std::ptrdiff_t(start);
            // The last run may be shorter: with 32 steps left and a size of 15, the one from 30
            // has 2. After a successful cut start stays, as the next steps have moved there.
            fewer.erase(from, from + std::ptrdiff_t(std::min(size, fewer.size() - start)));
            if (fault_in(fewer).empty())
                start += size;
            else
                steps = std::move(fewer);
        }
    return steps;
}

// A value that isn't a number counts as 0, so SECONDS=x runs no life at all.
int from_environment(const char* name, int otherwise) {
    const char* const given = std::getenv(name);
    return given ? std::atoi(given) : otherwise;
}

} // namespace

class source_lives : public documents {};

TEST_F(source_lives, lose_nothing) {
    constexpr int steps_of_a_life = 60, usual_seconds = 30;
    // The process id keeps runs at the same time out of each other's folder.
    const std::filesystem::path in_memory = "/dev/shm", // a disk would take most of the time
        folder = (exists(in_memory) ? in_memory : std::filesystem::temp_directory_path()) /
                 ("lives" + std::to_string(getpid()));
    std::filesystem::create_directory(folder);
    const auto before = std::filesystem::current_path();
    // Must come before the first fault_in, whose child deletes all that is in the current folder.
    std::filesystem::current_path(folder);
    // Looked at between lives only, so the last one and its shortening may take longer.
    const auto end =
        std::chrono::steady_clock::now() + std::chrono::seconds(from_environment("SECONDS", usual_seconds));
    setenv("INIFILE", "settings", 1); // which the answers go into that are remembered
    rt_no_gui = false;
    int number = from_environment("FIRST", 0);
    for (; std::chrono::steady_clock::now() < end && !HasFailure(); ++number) {
        // The number alone decides on a life, so FIRST=1234 begins with life 1234 again.
        numbers dice{unsigned(number)};
        std::vector<deed> steps;
        // Fixing stands twice to be frequent; the loop below adds each act with a chance of 1/3,
        // so these may get a further share.
        std::vector<act> known = {act::open_file, act::paste, act::fix, act::fix}; // each life lacks some of the others
        for (int one = 0; one < int(act::count); ++one)
            if (roll(dice, 3) == 0) known.push_back(act(one));
        while (steps.size() < steps_of_a_life)
            steps.push_back({known[std::size_t(roll(dice, known.size()))], unsigned(dice())});
        if (fault_in(steps).empty()) continue;
        const std::vector<deed> needed = shortest(steps);
        // The shortened life is run once more, since shortest gives back its steps but not its
        // story.
        ADD_FAILURE() << "life " << number << ":\n" << fault_in(needed);
    }
    std::printf("%d lives\n", number);
    rt_no_gui = true;
    unsetenv("INIFILE");
    // The test has to leave the folder before it is removed, and tests that follow expect the old
    // one.
    std::filesystem::current_path(before);
    std::filesystem::remove_all(folder);
}
