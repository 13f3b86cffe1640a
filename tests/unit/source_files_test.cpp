// Texts of source files: what the editor shows is what the file holds, however a text is fixed, refused or left.
#include "codes/handlers.h"
#include "edited_documents.h"
#include "ide/documents/files/file_questions.h"
#include "ide/documents/files/linked_files.h"
#include "ide/documents/fixing.h"
#include "ide/documents/look/document_outline.h"
#include "ide/documents/newer_values.h"
#include "platform/folders.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/text/utf.h"
#include "session/session_face.h"
#include "typed_line.h"

#include <cstring>
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>

using namespace zalvor;

namespace {

class source_files : public documents {
    // Taken while the fixture is constructed, before SetUp changes the folder; TearDown needs it
    // for the way back.
    const std::filesystem::path before_ = std::filesystem::current_path();
    // The process id keeps test programs that run at the same time apart. Tests of one process use
    // the same name one after the other, which works because TearDown removes the folder.
    const std::filesystem::path folder_ =
        std::filesystem::temp_directory_path() / ("sources" + std::to_string(getpid()));

  protected:
    void SetUp() override {
        documents::SetUp();
        std::filesystem::create_directory(folder_);
        std::filesystem::current_path(folder_);
    }
    void TearDown() override {
        documents::TearDown();
        // The folder is left before it is removed. If the process stayed in a removed folder,
        // `current_path()` would fail in the constructor of the next fixture.
        std::filesystem::current_path(before_);
        std::filesystem::remove_all(folder_);
    }
};

// Replaces what the file held. The temporary stream is closed at the end of the statement, so the
// content is on disk before the next call looks at it.
void write(const std::string& file, const std::string& content) { std::ofstream(file) << content; }

// Counts lines from 0. Empty keys just move the cursor behind the line, which some tests use
// before they paste or delete there.
void type_behind_line(document& shown, int line, std::u32string_view keys) {
    ed_set_cursor(shown.text, {line, shown.text.lines.length(line)});
    type(shown, keys);
}

// What stands in a file, which defines that `value` is 1 by its given line. Empty: the lines come from no file. With
// the fault behind the line above it can't be fixed.
struct source {
    // An empty name, not a null pointer, marks lines that come from no file; the tests check it
    // with `*from.file`. Each text ends with a line feed, as `fix` and `with` need it.
    const char *file, *text;
    // Counted from 0. This line ends with the 1, so a "0" typed behind it makes the value 10, and
    // another one 100.
    int line;
    // `name` is what gets opened and `value` what is run to see the result; they can belong to
    // different objects, as in both.apln, where M is opened and One is run. `redefined` changes
    // the session behind the editor's back, but not always the value: for two.apln it puts a `v`
    // into M, and N.v is still 1.
    const char *fault, *name, *value, *redefined;
};
const source sources[] = {
    {"one.aplf", "r←One\nr←1\n", 1, ";", "One", "One", "One←{⍵}"},
    {"noted.aplf", "⍝ why\nOne←{\n    1\n}\n", 2, "'", "One", "One 0", "One←{⍵}"},
    {"one.apln", ":Namespace N\n    v←1\n:EndNamespace\n", 1, "'", "N", "N.v",
     "_←⎕FIX':Namespace N' 'v←7' ':EndNamespace'"},
    {"one.aplc", ":Class C\n    :Field Public Shared v←1\n:EndClass\n", 1, "'", "C", "C.v",
     "_←⎕FIX':Class C' ':EndClass'"},
    {"two.apln", ":Namespace M\n:EndNamespace\n:Namespace N\n    v←1\n:EndNamespace\n", 3, "'", "N", "N.v",
     "_←⎕FIX':Namespace M' 'v←7' ':EndNamespace'"},
    {"base.aplc", ":Class B\n:EndClass\n:Class C: B\n    :Field Public Shared v←1\n:EndClass\n", 3, "'", "C", "C.v",
     "_←⎕FIX':Class B' ':EndClass'"},
    {"both.apln", ":Namespace M\n:EndNamespace\n∇ r←One\n  r←1\n∇\n", 3, ";", "M", "One", "One←{⍵}"},
    {"part.apln", ":Section s\n    :Namespace N\n        v←1\n    :EndNamespace\n:EndSection\n", 2, "'", "N", "N.v",
     "_←⎕FIX':Namespace N' 'v←7' ':EndNamespace'"},
    {"", ":Namespace M\n:EndNamespace\nOne←{\n    1\n}\n", 3, "'", "M", "One 0", "One←{⍵}"},
    {"", ":Namespace N\n    v←1\n:EndNamespace\n", 1, "'", "N", "N.v", "_←⎕FIX':Namespace N' 'v←7' ':EndNamespace'"},
};

// Defines the text in the session, from the file after writing it, or from its lines if the name
// is empty. ":Namespace M\n:EndNamespace\n" without a file becomes `_←2 ⎕FIX ':Namespace M'
// ':EndNamespace'`. Quotes are not doubled, so a text that contains some has to come with a file.
void fix(const std::string& file, const std::string& text) {
    std::string lines;
    // The text must end with a line feed. Without one `find` gives npos, npos + 1 is 0, `erase`
    // takes nothing away and the loop does not end.
    for (std::string rest = text; !rest.empty(); rest.erase(0, rest.find('\n') + 1))
        lines += " '" + rest.substr(0, rest.find('\n')) + "'";
    if (!file.empty()) write(file, text);
    run(file.empty() ? "_←2 ⎕FIX" + lines : "_←2 ⎕FIX'file://" + file + "'");
}

std::string with(std::string text, int line, const std::string& typed) {
    std::size_t end = 0;
    for (int i = 0; i <= line; ++i) end = text.find('\n', end) + 1;
    return text.insert(end - 1, typed);
}

// Answers to the question about the file, by their numbers. `fix_and_write` and `yes` are both 0,
// so it is the place in the list of answers that tells which question one is meant for.
enum { fix_and_write, only_write, discard, cancel };
enum { yes, no };

} // namespace

// Runs each source through each way. What is typed is either fixed and written together, or
// neither the session nor the file changes; a text that was refused stays open with all that was
// typed.
TEST_F(source_files, hold_what_was_fixed_or_what_they_held_before) {
    const struct way {
        // Types the fault behind the line above instead of the "0" behind the line itself.
        bool has_fault;
        // Without a fault, one more question comes when the session's object was redefined
        // meanwhile: yes replaces it, no leaves both the session and the file alone.
        std::vector<int> answers; // after that about the file
        key_code command = keycmd::fix;
        bool is_redefined = false, is_fixed = false;
    } ways[] = {
        {false, {}, keycmd::fix, false, true},
        {false, {}, keycmd::exit, false, true},
        {false, {yes}, keycmd::exit, true, true},
        {false, {no}, keycmd::fix, true},
        {false, {no}, keycmd::exit, true},
        {true, {}, keycmd::fix},
        {true, {}, keycmd::exit},
    };
    for (const source& from : sources)
        for (const way& one : ways) {
            SCOPED_TRACE("way " + std::to_string(&one - ways) + ", " + from.file + ":\n" + from.text);
            const bool is_linked = *from.file;
            answering_face face;
            // A text that comes from no file is fixed without the question about the file, so an
            // answer prepared for it would be left over and fail the check below.
            if (is_linked) face.answers = {fix_and_write};
            face.answers.insert(face.answers.end(), one.answers.begin(), one.answers.end());

            // What an earlier way has redefined would otherwise still be there.
            ws_clear_workspace();
            fix(from.file, from.text);
            EXPECT_EQ(run(from.value), "1");
            document* const shown = ed_open_window(utf32_from_utf8(from.name));
            EXPECT_EQ(text_of(*shown), from.text);
            EXPECT_FALSE(shown->is_changed());
            ed_add_face(*shown, face);
            const int line = from.line - one.has_fault;
            const char* const typed = one.has_fault ? from.fault : "0";
            type_behind_line(*shown, line, utf32_from_utf8(typed));
            if (one.is_redefined) run(from.redefined);
            // Read after the redefinition and before the command, because a refused text has to
            // leave what the redefinition made: a 7, an error or still the 1, depending on the
            // source.
            const std::string value = one.is_fixed ? "10" : run(from.value), text = with(from.text, line, typed);

            // True says that the command was handled, not that the text was accepted: it is
            // expected for the refused ways as well.
            EXPECT_TRUE(ed_key_command(*shown, one.command));
            EXPECT_TRUE(face.answers.empty());
            EXPECT_EQ(run(from.value), value);
            EXPECT_EQ(contents(from.file), !is_linked ? no_file : one.is_fixed ? text : from.text);
            // `shown` may be used below only if the window is still open, so the face is asked and
            // not the document.
            EXPECT_EQ(face.is_closed, one.is_fixed && one.command != keycmd::fix);
            if (!face.is_closed) {
                EXPECT_EQ(text_of(*shown), text);
                EXPECT_EQ(shown->is_changed(), !one.is_fixed);
                // One step back restores the old text and turns the mark round: a text that was
                // fixed now differs from its file, one that was refused agrees with it again.
                ed_key_command(*shown, keycmd::backward);
                EXPECT_EQ(text_of(*shown), from.text);
                EXPECT_EQ(shown->is_changed(), one.is_fixed);
            }
            ed_close_all_windows(close_asks::never); // while its face lives
        }
}

// A text with nothing but a comment would leave the object without a definition and the file
// without its code, so closing is refused and the file keeps its content.
TEST_F(source_files, are_not_emptied_by_a_text_that_defines_nothing) {
    for (const source& from : sources) {
        if (!*from.file) continue;
        SCOPED_TRACE(from.file);
        fix(from.file, from.text);
        document* const shown = ed_open_window(utf32_from_utf8(from.name));
        ed_key_command(*shown, keycmd::select_all);
        // Everything is selected, so this one character replaces the whole text.
        type(*shown, U"⍝");
        EXPECT_FALSE(ed_close_window(*shown, keycmd::exit));
        EXPECT_EQ(contents(from.file), from.text);
    }
}

// The session's objects exist before the file is opened and were not read from it. Fixing the
// file's text would replace them, which takes a second question after that about the file; a no
// there also keeps the file from being written.
TEST_F(source_files, take_the_place_of_what_has_come_from_elsewhere_only_if_their_user_agrees) {
    for (const source& from : sources) {
        if (!*from.file) continue;
        SCOPED_TRACE(from.file);
        ws_clear_workspace();
        run(from.redefined);
        write(from.file, from.text);
        answering_face face;
        document* const shown = ed_open_file(utf32_from_utf8(from.file));
        ed_add_face(*shown, face);
        type_behind_line(*shown, from.line, U"0");
        face.answers = {fix_and_write, no};
        EXPECT_TRUE(ed_key_command(*shown, keycmd::fix));
        EXPECT_TRUE(face.answers.empty());
        EXPECT_EQ(contents(from.file), from.text);
        ed_close_all_windows(close_asks::never); // while its face lives
    }
}

// Each answer to the question about the file, what others do to it, and other ways to write and to leave a text.
TEST_F(source_files, differ_from_their_text_only_where_it_says_so) {
    // `mine` has `v←10`. `theirs` has one line more at the top, so it differs from both the old
    // text and the typed one.
    const std::string old = ":Namespace N\n    v←1\n:EndNamespace\n", mine = with(old, 1, "0"),
                      theirs = "⍝ theirs\n" + old;
    const struct {
        std::vector<int> answers;
        key_code command;
        // The content of the file and the value of N.v after the command.
        const std::string file, value;
        bool is_changed;            // afterwards, if the text is still open
        bool is_changed_after_undo; // when it shows the old text again
        // Works as a flag: if it isn't empty, the test writes `theirs` to the file, not this word.
        const char* others_write = "";
    } ways[] = {
        {{only_write}, keycmd::fix, mine, "1", false, true},
        {{only_write}, keycmd::exit, mine, "1", false, false},
        {{discard}, keycmd::fix, old, "1", true, false},
        {{discard}, keycmd::exit, old, "1", false, false},
        {{cancel}, keycmd::exit, old, "1", true, false},
        {{}, keycmd::quit, old, "1", false, false},
        {{}, keycmd::save_file, mine, "1", true, true},
        {{fix_and_write, yes}, keycmd::fix, mine, "10", false, true, "theirs"},
        {{fix_and_write, no, cancel}, keycmd::fix, theirs, "1", true, false, "theirs"},
        {{no}, keycmd::save_file, theirs, "1", true, false, "theirs"},
    };
    for (const auto& one : ways) {
        SCOPED_TRACE(&one - ways);
        ws_clear_workspace();
        fix("n.apln", old);
        // Keeps the state of the mark as it was at the last call of `caption_changed`. Comparing
        // it with the document shows that the caption was told after the last change, not just
        // that the document knows.
        struct : answering_face {
            const document* shown = nullptr;
            bool has_mark = false;
            void caption_changed() override { has_mark = shown->is_changed(); }
        } face;
        face.answers = one.answers;
        document* const shown = ed_open_window(U"N");
        // Set before the face is added, since `caption_changed` goes through this pointer.
        face.shown = shown;
        ed_add_face(*shown, face);
        type_behind_line(*shown, 1, U"0");
        // After the text was opened and typed into, so the file no longer holds what the editor
        // has read from it.
        if (*one.others_write) write("n.apln", theirs);
        EXPECT_TRUE(ed_key_command(*shown, one.command));
        EXPECT_TRUE(face.answers.empty());
        EXPECT_EQ(contents("n.apln"), one.file);
        EXPECT_EQ(run("N.v"), one.value);
        if (!face.is_closed) {
            EXPECT_EQ(shown->is_changed(), one.is_changed);
            EXPECT_EQ(face.has_mark, one.is_changed);
            ed_key_command(*shown, keycmd::backward);
            EXPECT_EQ(text_of(*shown), old);
            EXPECT_EQ(shown->is_changed(), one.is_changed_after_undo);
        }
        ed_close_all_windows(close_asks::never); // while its face lives
    }
}

// With `v←1+` the namespace can still be fixed if its user agrees to keep the error, unlike with
// the open quote used elsewhere. Until he has answered, the file must stay as it was.
TEST_F(source_files, wait_for_the_answer_whether_errors_are_kept) {
    const std::string old = ":Namespace N\n    v←1\n:EndNamespace\n", mine = with(old, 1, "+");
    for (const int answer : {yes, no})
        for (const bool is_written : {false, true}) { // before it is fixed
            SCOPED_TRACE(std::to_string(answer) + (is_written ? " written" : ""));
            fix("n.apln", old);
            answering_face face;
            document* const shown = ed_open_window(U"N");
            ed_add_face(*shown, face);
            type_behind_line(*shown, 1, U"+");
            std::string meanwhile;
            // Runs while a question is open and notes what the file holds at that moment.
            const auto look = [&] { meanwhile = contents("n.apln"); };
            // `only_write` brings the file up to date first, so the next `fix` asks nothing about
            // it and the question about errors is the first one.
            if (is_written) {
                face.answers = {only_write};
                EXPECT_TRUE(ed_key_command(*shown, keycmd::fix));
                face.answers = {answer};
                face.meanwhile = look;
            } else {
                face.answers = {fix_and_write, answer};
                // Here the question about the file comes first. Its call merely puts `look` in
                // place, which then runs during the second question, the one about errors.
                face.meanwhile = [&] { face.meanwhile = look; };
            }
            EXPECT_TRUE(ed_key_command(*shown, keycmd::fix));
            ed_follow_values();
            EXPECT_TRUE(face.answers.empty());
            EXPECT_EQ(meanwhile, is_written ? mine : old);
            EXPECT_EQ(contents("n.apln"), answer == yes || is_written ? mine : old);
            EXPECT_EQ(text_of(*shown), mine);
            EXPECT_EQ(shown->text.cursor.line, 1);
            // A no leaves the typed text neither fixed nor written. If it was written before, it
            // agrees with its file and has no mark.
            EXPECT_EQ(shown->is_changed(), answer == no && !is_written);
            ed_close_all_windows(close_asks::never); // while its face lives
        }
}

// The others write after the question about the file has been answered, so a look at the file
// before the questions is not enough. A third question has to ask whether their lines may be
// replaced.
TEST_F(source_files, keep_what_others_write_while_it_is_asked_whether_errors_are_kept) {
    const std::string old = ":Namespace N\n    v←1\n:EndNamespace\n", theirs = "⍝ theirs\n" + old;
    for (const int answer : {yes, no}) {
        fix("n.apln", old);
        answering_face face;
        document* const shown = ed_open_window(U"N");
        ed_add_face(*shown, face);
        type_behind_line(*shown, 1, U"+");
        face.answers = {fix_and_write, yes, answer};
        // The first question only installs the second function, so the file changes while the
        // question about errors is open.
        face.meanwhile = [&] { face.meanwhile = [&] { write("n.apln", theirs); }; };
        EXPECT_TRUE(ed_key_command(*shown, keycmd::fix));
        EXPECT_TRUE(face.answers.empty());
        EXPECT_EQ(contents("n.apln"), answer == yes ? with(old, 1, "+") : theirs);
        EXPECT_EQ(shown->is_changed(), answer == no);
        ed_close_all_windows(close_asks::never); // while its face lives
    }
}

// The window goes away in the middle of a command, during the question about the file or during
// that about errors. The answers given afterwards must no longer write anything.
TEST_F(source_files, stay_what_they_were_when_a_program_closes_the_text_during_a_question) {
    const std::string old = ":Namespace N\n    v←1\n:EndNamespace\n";
    for (const bool is_first : {true, false}) {
        fix("n.apln", old);
        answering_face face;
        document* const shown = ed_open_window(U"N");
        ed_add_face(*shown, face);
        type_behind_line(*shown, 1, U"+");
        // If the window closes during the first question, the second answer may be left over, so
        // the test doesn't check that the answers are used up.
        face.answers = {fix_and_write, yes};
        const auto close = [&] { ed_close_all_windows(close_asks::never); };
        // `void(...)` gives both branches of the conditional the same type, as `close` returns
        // nothing.
        face.meanwhile = [&, close] { is_first ? close() : void(face.meanwhile = close); };
        EXPECT_TRUE(ed_key_command(*shown, keycmd::fix));
        // From here on just the face and the file are looked at: the document was closed during
        // the command, and `shown` may point to nothing.
        EXPECT_TRUE(face.is_closed);
        EXPECT_EQ(contents("n.apln"), old);
    }
}

// Keys can arrive between a queued `exit` and its question. With `fix_and_write` the file gets the
// text without them and the window stays open, so that they aren't lost; with `discard` they go
// with the rest.
TEST_F(source_files, stay_open_for_what_is_typed_before_the_question_shows) {
    fix("f.aplf", "f←{1}\n");
    answering_face face;
    document* const shown = ed_open_window(U"f");
    ed_add_face(*shown, face);
    type_behind_line(*shown, 0, U"⍝1");
    ed_queue_command(shown->id, keycmd::exit);
    face.answers = {fix_and_write};
    // Typed while the question is open: the file gets `f←{1}⍝1`, and the 2 remains in the window
    // as a change.
    face.meanwhile = [&] { type(*shown, U"2"); };
    ed_run_queued_commands(true);
    EXPECT_EQ(contents("f.aplf"), "f←{1}⍝1\n");
    // Asserted and not just expected, because the lines below use `shown`, which is gone if the
    // window has closed.
    ASSERT_FALSE(face.is_closed);
    EXPECT_EQ(text_of(*shown), "f←{1}⍝12\n");
    EXPECT_TRUE(shown->is_changed());
    ed_queue_command(shown->id, keycmd::exit);
    face.answers = {discard};
    face.meanwhile = [&] { type(*shown, U"3"); };
    ed_run_queued_commands(true);
    EXPECT_TRUE(face.is_closed);
    EXPECT_EQ(contents("f.aplf"), "f←{1}⍝1\n");
    ed_close_all_windows(close_asks::never); // while its face lives
}

// An answer that is remembered for an extension also reaches a text that is no code.
TEST_F(source_files, that_hold_no_code_are_written_all_the_same) {
    // The settings go to a file in the test's own folder, as the name is relative. This,
    // `rt_no_gui` and any choice that was kept hold for the whole process, so tests that set them
    // put them back at their end.
    setenv("INIFILE", "settings", 1);
    rt_no_gui = false;
    src_keep_save_choice(U"x.md", save_choice::writes | save_choice::fixes);
    for (const std::string end : {"\n", ""}) { // of the last line, which stays as it is
        write("notes.md", "some" + end);
        document* const shown = ed_open_file(U"notes.md");
        type_behind_line(*shown, 0, U" notes");
        EXPECT_TRUE(ed_close_window(*shown, keycmd::exit));
        EXPECT_EQ(contents("notes.md"), "some notes" + end);

        document* const longer = ed_open_file(U"notes.md");
        // A line feed pasted at the end of the text adds an empty line. It gets an end of its own
        // even if the last line had none before; with a single line feed the file would be read as
        // one line again.
        ed_set_cursor(longer->text, {0, longer->text.lines.length(0)});
        ed_paste(longer->text, U"\n");
        EXPECT_TRUE(ed_close_window(*longer, keycmd::exit));
        EXPECT_EQ(contents("notes.md"), "some notes\n\n");
    }
    rt_no_gui = true;
    unsetenv("INIFILE");
}

// A table as spreadsheets write it has other ends within its cells.
TEST_F(source_files, keep_the_end_of_each_line) {
    write("a.csv", "Name,Address\r\nAnn,\"1 High St\nYork\"\r\nBob,\"2 Low St\nYork\"\r\nCy,\f\n");
    document* const shown = ed_open_file(U"a.csv");
    type_behind_line(*shown, 1, U"reet");
    type_behind_line(*shown, 4, U",UK");
    ed_set_cursor(shown->text, {3, 0});
    ed_paste(shown->text, U"Di,\n");
    ed_set_cursor(shown->text, {6, 0});
    ed_paste(shown->text, U"Bob,\"2 Low St\nYork\"\n"); // once more
    EXPECT_TRUE(src_save_window_file(*shown));
    EXPECT_EQ(contents("a.csv"), "Name,Address\r\nAnn,\"1 High Street\nYork\"\r\nDi,\r\n"
                                 "Bob,\"2 Low St\nYork\",UK\r\nBob,\"2 Low St\nYork\"\r\nCy,\f\n");
    // The line that results has the end of the second one, "\r\n", as it is now the end of the
    // row.
    ed_set_cursor(shown->text, {2, 0});
    ed_backspace(shown->text); // joins the lines of a cell
    EXPECT_TRUE(src_save_window_file(*shown));
    EXPECT_TRUE(contents("a.csv").starts_with("Name,Address\r\nAnn,\"1 High StreetYork\"\r\nDi,\r\n"));
    // The ends are kept for the file they were read from. Written over another file, the text has
    // neither "\r" nor "\f", whatever either file had.
    write("b.csv", "Name,Address\r\n\f\n");
    EXPECT_TRUE(src_save_window_file(*shown, U"b.csv")); // which has other lines
    EXPECT_EQ(contents("b.csv").find_first_of("\r\f"), std::string::npos);
}

// The name given for the variable is that of a function, so the assignment can't succeed. The
// window must then stay open with its change, and the file must not be touched.
TEST_F(source_files, and_their_texts_stay_when_these_can_not_become_variables) {
    struct : answering_face {
        std::optional<std::u32string> type_text(std::u32string_view, std::u32string_view) override { return U"f"; }
    } face;
    // Hides the enumerators of the same name above: for a text without code the question offers
    // other answers, and `only_write` is 0 here instead of 1.
    enum { only_write, becomes_variable };
    run("⎕FX'f' '1'");
    write("notes", "some\n");
    document* const shown = ed_open_file(U"notes");
    ed_add_face(*shown, face);
    type_behind_line(*shown, 0, U" notes");
    face.answers = {becomes_variable, yes};
    EXPECT_FALSE(ed_close_window(*shown, keycmd::exit));
    EXPECT_EQ(contents("notes"), "some\n");
    EXPECT_TRUE(shown->is_changed());
    ed_close_all_windows(close_asks::never); // while its face lives
}

// The function's own text says 1000.
TEST_F(source_files, ask_but_once_about_what_is_written_in_another_way) {
    fix("", ":Namespace M\n:EndNamespace\nOne←{1E3}\n");
    answering_face face;
    document* const shown = ed_open_window(U"M");
    ed_add_face(*shown, face);
    for (int times = 0; times < 2; ++times) {
        type_behind_line(*shown, 0, U" ");
        // Given anew in each round, so the second one would also be answered. The count of
        // questions below is what shows that it was not needed.
        face.answers = {yes};
        EXPECT_TRUE(ed_key_command(*shown, keycmd::fix));
    }
    EXPECT_EQ(face.asked.size(), 1U);
    ed_close_all_windows(close_asks::never); // while its face lives
}

TEST_F(source_files, that_are_only_written_are_fixed_from_the_session) {
    fix("n.apln", ":Namespace N\n    v←1\n:EndNamespace\n");
    answering_face face;
    document* const shown = ed_open_window(U"N");
    ed_add_face(*shown, face);
    // Each round types one more 0, so the value goes from 1 to 10 and then to 100.
    for (const int times : {1, 2}) { // the first time its link is its own
        type_behind_line(*shown, 1, U"0");
        face.answers = {only_write};
        EXPECT_TRUE(ed_key_command(*shown, keycmd::fix));
        // After `only_write` the session still has the old value. Once it has read the file,
        // object, file and text agree, and the mark must stay away.
        run("_←⎕FIX'file://n.apln'");
        ed_follow_values();
        EXPECT_FALSE(shown->is_changed());
        EXPECT_EQ(run("N.v"), times == 1 ? "10" : "100");
    }
    ed_close_all_windows(close_asks::never); // while its face lives
}

TEST_F(source_files, are_read_again_or_kept_out_when_others_have_changed_them) {
    struct : session_face {
        // The number of the button that `question` returns as pressed.
        int pressed = 0;
        std::optional<box_choice> question(const message_box_plan&) override { return box_choice{pressed, false}; }
    } user;
    // `browse` isn't used but has to stand between the others, so that `keep_out` is 2.
    enum { use_theirs, browse, keep_out };
    // Stands at the end of the file, so that `from.line` fits both with it and without it.
    const std::string theirs = "⍝ theirs\n";
    for (const source& from : sources)
        for (const int answer : {use_theirs, keep_out}) {
            if (!*from.file) continue;
            SCOPED_TRACE(std::to_string(answer) + from.file);
            ws_clear_workspace();
            fix(from.file, from.text);
            write(from.file, from.text + theirs);
            user.pressed = answer;
            // Added just for the opening, where the question about the changed file comes up.
            // Later questions go to the face of the document.
            sess_add_face(user);
            document* const shown = ed_open_window(utf32_from_utf8(from.name));
            sess_remove_face(user);
            EXPECT_EQ(text_of(*shown), from.text + (answer == use_theirs ? theirs : ""));
            EXPECT_EQ(shown->is_changed(), answer == use_theirs); // the object is not yet what the file says

            answering_face face;
            face.answers = {fix_and_write};
            // Whoever kept their lines out still has to agree that they get lost. After a yes the
            // file holds the window's text alone, without the line of the others.
            if (answer == keep_out) face.answers.push_back(yes); // it takes the place of what they have written
            ed_add_face(*shown, face);
            type_behind_line(*shown, from.line, U"0");
            EXPECT_TRUE(ed_close_window(*shown, keycmd::exit));
            EXPECT_TRUE(face.answers.empty());
            EXPECT_EQ(run(from.value), "10");
            EXPECT_EQ(contents(from.file), with(from.text, from.line, "0") + (answer == use_theirs ? theirs : ""));

            document* const again = ed_open_window(utf32_from_utf8(from.name)); // it is still the file's
            EXPECT_TRUE(again->is_linked() && !again->is_changed());
            ed_close_all_windows(close_asks::never); // while its face lives
        }
}

TEST_F(source_files, have_the_text_that_is_shown_after_the_session_has_read_them_again) {
    for (const source& from : sources) {
        if (!*from.file) continue;
        SCOPED_TRACE(from.file);
        ws_clear_workspace();
        fix(from.file, from.text);
        answering_face face;
        document* const shown = ed_open_window(utf32_from_utf8(from.name));
        ed_add_face(*shown, face);
        // As `fix` does it, but without writing the file, so the session gets what is there at the
        // moment.
        const auto read_again = [&] { run("_←2 ⎕FIX'file://" + std::string(from.file) + "'"); };
        const auto expect = [&](const std::string& text) {
            // The window doesn't take over new values by itself within a test; this call has it
            // follow them before its text is compared.
            ed_follow_values();
            EXPECT_EQ(text_of(*shown), text);
            EXPECT_EQ(contents(from.file), text);
            EXPECT_FALSE(shown->is_changed());
        };
        type_behind_line(*shown, from.line, U"0");
        // The file still has the old text. Reading it must not throw away the "0" that was typed
        // but not saved.
        read_again();
        face.answers = {only_write};
        EXPECT_TRUE(ed_key_command(*shown, keycmd::fix));
        expect(with(from.text, from.line, "0"));

        // The first round takes the "0" out of the file again, the second one adds a line at its
        // end. In both, the window has no changes of its own and follows.
        for (const std::string theirs : {"", "⍝ theirs\n"}) {
            write(from.file, from.text + theirs);
            read_again();
            expect(from.text + theirs);
        }

        type_behind_line(*shown, from.line, U"0");
        EXPECT_TRUE(ed_key_command(*shown, keycmd::save_file));
        read_again();
        // The text can still be undone after the session has read its file. The step takes out the
        // "0" and leaves the line of the others, which belongs to the text since the loop above.
        ed_key_command(*shown, keycmd::backward);
        EXPECT_TRUE(ed_key_command(*shown, keycmd::save_file));
        expect(from.text + std::string("⍝ theirs\n"));
        ed_close_all_windows(close_asks::never); // while its face lives
    }
}

// The window opens on objects that come from no file. When the same lines are then fixed from one,
// the text becomes that file's, and the next `fix` asks about the file and writes it.
TEST_F(source_files, also_belong_to_texts_that_were_open_before_them) {
    for (const source& from : sources) {
        if (!*from.file) continue;
        SCOPED_TRACE(from.file);
        ws_clear_workspace();
        fix("", from.text);
        answering_face face;
        document* const shown = ed_open_window(utf32_from_utf8(from.name));
        ed_add_face(*shown, face);
        fix(from.file, from.text);
        ed_follow_values();
        EXPECT_EQ(text_of(*shown), from.text);
        type_behind_line(*shown, from.line, U"0");
        face.answers = {fix_and_write};
        EXPECT_TRUE(ed_key_command(*shown, keycmd::fix));
        EXPECT_EQ(run(from.value), "10");
        EXPECT_EQ(contents(from.file), with(from.text, from.line, "0"));
        ed_close_all_windows(close_asks::never); // while its face lives
    }
}

// A choice to fix and write without asking is kept for the extension. If a change makes a name
// vanish from the file, the question comes up nevertheless, once, and names it.
TEST_F(source_files, lose_what_gets_another_name_only_if_their_user_knows) {
    const struct {
        const char* text;
        // The selection that `typed_over` replaces, as line and column from 0. If both are equal,
        // the keys are inserted there.
        text_place from, to;
        const char32_t* typed_over;
        // How many questions are expected to say that One will be lost, over both the `fix` and
        // the `exit` that follows it.
        int questions = 1;
        const char32_t* opened = U"One";
    } cases[] = {{"One←{1}\n", {0, 0}, {0, 3}, U"Two"},
                 {"f←{2}\nOne←{1}\n", {1, 0}, {1, 3}, U"Two", 1, U"f"},
                 {"r←One\nr←1\n", {0, 2}, {0, 5}, U"Two"},
                 {"∇ r←One\nr←1\n∇\n", {0, 4}, {0, 4}, U"(", 0},    // a slip
                 {"A←{2}\nOne←{1}\n", {0, 0}, {0, 0}, U"Two←{", 0}, // another one, which takes the rest in
                 {"One←{1}\nOne←{1}\n", {1, 0}, {1, 3}, U"Two", 0}, // the first one stays
                 {"One←{1}\nf←{2}\n", {0, 0}, {1, 0}, U" ", 0}};    // he takes it out
    setenv("INIFILE", "settings", 1);
    rt_no_gui = false;
    src_keep_save_choice(U"one.aplf", save_choice::writes | save_choice::fixes);
    for (const auto& [text, from, to, typed_over, questions, opened] : cases) {
        SCOPED_TRACE(text);
        ws_clear_workspace();
        fix("one.aplf", text);
        document* const shown = ed_open_window(opened);
        answering_face face;
        face.answers = {fix_and_write};
        ed_add_face(*shown, face);
        ed_select(shown->text, {from, to});
        type(*shown, typed_over);
        ed_key_command(*shown, keycmd::fix);
        type(*shown, U" ");
        ed_key_command(*shown, keycmd::exit);
        const auto tells = [](std::u32string_view asked) {
            return asked.ends_with(U"\n\"One\" will no longer be in the file");
        };
        EXPECT_EQ(std::ranges::count_if(face.asked, tells), questions); // and then goes on as it is used to
        ed_close_all_windows(close_asks::never);                        // while its face lives
    }
    src_keep_save_choice(U"one.aplf", {});
    rt_no_gui = true;
    unsetenv("INIFILE");
}

// All 26 functions get new names, `a` becoming `Newa`. The question lists ten of them, `a` to `j`,
// and counts the other 16.
TEST_F(source_files, that_lose_many_names_leave_room_for_the_answers) {
    std::string text;
    for (char name = 'a'; name <= 'z'; ++name) text += name + std::string("←{1}\n");
    fix("all.aplf", text);
    document* const shown = ed_open_window(U"a");
    answering_face face;
    face.answers = {cancel};
    ed_add_face(*shown, face);
    for (int line = 0; line < shown->text.lines.count(); ++line)
        ed_change_line(shown->text, line, U"New" + shown->text.lines.text(line));
    ed_key_command(*shown, keycmd::fix);
    EXPECT_THAT(utf8_from_utf32(face.asked.at(0)),
                testing::EndsWith("\n\"j\" will no longer be in the file\nand 16 more will no longer be in the file"));
    ed_close_all_windows(close_asks::never); // while its face lives
}

// By a fault, or by git's marks around the first line.
TEST_F(source_files, that_others_have_broken_are_mended_in_the_editor) {
    struct : session_face { // uses what they have written
        std::optional<box_choice> question(const message_box_plan&) override { return box_choice{0, false}; }
    } user;
    for (const source& from : sources)
        for (const bool has_marks : {false, true})
            for (const bool by_name : {false, true}) {
                if (!*from.file) continue;
                SCOPED_TRACE(from.file + std::string(has_marks ? " marks" : "") + (by_name ? " by name" : ""));
                ws_clear_workspace();
                fix(from.file, from.text);
                const std::string text = from.text, first = text.substr(0, text.find('\n') + 1);
                const std::string broken = has_marks ? "<<<<<<< HEAD\n" + first + "=======\n" + first +
                                                           ">>>>>>> theirs\n" + text.substr(first.size())
                                                     : with(text, from.line - 1, from.fault);
                write(from.file, broken);
                sess_add_face(user);
                document* const shown =
                    by_name ? ed_open_window(utf32_from_utf8(from.name)) : ed_open_file(utf32_from_utf8(from.file));
                sess_remove_face(user);
                answering_face face;
                ed_add_face(*shown, face);
                // No answer has been prepared, so this can't be an agreement to anything, and
                // neither the object nor the file may change.
                EXPECT_TRUE(ed_key_command(*shown, keycmd::fix));
                ed_follow_values();
                EXPECT_FALSE(face.asked.empty());
                EXPECT_EQ(text_of(*shown), broken);
                EXPECT_EQ(contents(from.file), broken);
                EXPECT_EQ(run(from.value), "1");

                const std::vector<int> marks = has_marks ? std::vector{4, 2, 1, 0} : std::vector<int>();
                for (const int line : marks) {
                    ed_set_cursor(shown->text, {line, 0});
                    ed_key_command(*shown, keycmd::delete_block);
                }
                type_behind_line(*shown, from.line - 1, U"");
                if (!has_marks) ed_key_command(*shown, keycmd::destructive_backspace);
                type_behind_line(*shown, from.line, U"0");
                face.answers = {fix_and_write};
                // The refused attempt has left its questions here; without this the count below
                // would include them.
                face.asked.clear();
                EXPECT_TRUE(ed_key_command(*shown, keycmd::fix));
                EXPECT_EQ(face.asked.size(), 1U);
                EXPECT_EQ(run(from.value), "10");
                EXPECT_EQ(contents(from.file), with(text, from.line, "0"));
                ed_close_all_windows(close_asks::never); // while its face lives
            }
}

// Whether typed into an empty file or changed in a full one, the whole text is fixed, including
// the further objects and what it requires. Afterwards X belongs to this very window.
TEST_F(source_files, are_made_whole_when_they_are_opened_by_their_own_names) {
    write("stock.apln", ":Namespace Stock\n:EndNamespace\n");
    const struct {
        // `made` is the expected list of functions and namespaces in the workspace. In the first
        // case it has Stock too, which comes from the file that the text requires.
        const char *lines, *made;
    } cases[] = {
        {":Require file://stock.apln\n:Namespace X\n    v←1\n:EndNamespace\n", "[\"Stock\",\"X\"]"},
        {"⍝ why\n:Section s\n    :Namespace X\n        v←1\n    :EndNamespace\n:EndSection\n", "[\"X\"]"},
        {":Namespace X\n    v←1\n:EndNamespace\n:Namespace Y\n:EndNamespace\n", "[\"X\",\"Y\"]"},
        {"X←{\n    v←1\n    v\n}\n∇ r←Y\n  r←1\n∇\n", "[\"X\",\"Y\"]"},
        {"⍝ why\nX←{\n    v←1\n    v\n}\n", "[\"X\"]"},
    };
    for (const auto& [lines, made] : cases)
        for (const bool is_new : {false, true}) {
            SCOPED_TRACE(lines);
            ws_clear_workspace();
            write("x.apln", is_new ? "" : lines);
            document* const shown = ed_open_file(U"x.apln");
            answering_face face;
            ed_add_face(*shown, face);
            if (is_new) {
                // Without the last line feed, which would add an empty line to the text.
                ed_paste(shown->text, utf32_from_utf8(std::string(lines, std::strlen(lines) - 1)));
                ed_follow_first_line(*shown);
            } else {
                // A blank is enough to make the text a changed one. In the text with a section it
                // goes behind `v←1`, in the others behind their second line.
                const int line = utf32_from_utf8(lines).find(U":Section") != std::u32string::npos ? 3 : 1;
                type_behind_line(*shown, line, U" ");
            }
            face.answers = {fix_and_write};
            EXPECT_TRUE(ed_key_command(*shown, keycmd::fix));
            EXPECT_TRUE(face.answers.empty());
            EXPECT_FALSE(shown->is_changed());
            EXPECT_EQ(contents("x.apln"), text_of(*shown));
            EXPECT_EQ(run("⎕NL ¯3 ¯9"), made);
            EXPECT_EQ(ed_open_window(U"X"), shown);  // the same text
            ed_close_all_windows(close_asks::never); // while its face lives
        }
}

// The session has a `g` and data in `M` already, and nobody has said that they may go.
TEST_F(source_files, of_one_function_may_get_more) {
    for (const std::string old : {"f←{1}\n", "∇ r←f x\n  r←1\n∇\n"})
        for (const std::string more :
             {"g←{2}", "∇ r←g x\n  r←2\n∇", ":Namespace M\n:EndNamespace", ":Namespace g\n:EndNamespace"})
            for (const bool has_fault : {false, true}) {
                SCOPED_TRACE(old + more);
                ws_clear_workspace();
                fix("f.aplf", old);
                run("g←{3} ⋄ 'M'⎕NS'' ⋄ M.data←4");
                answering_face face;
                document* const shown = ed_open_window(U"f");
                ed_add_face(*shown, face);
                const int last = shown->text.last_line();
                type_behind_line(*shown, last, U"");
                // Pasted behind the last line, so the new text begins with the line feed that
                // separates it. The fault is an open quote in a line of its own after the
                // addition.
                ed_paste(shown->text, utf32_from_utf8("\n" + more + (has_fault ? "\nx←'" : "")));
                ed_outline(*shown); // the editor has it as soon as its user rests
                face.answers = {fix_and_write};
                // `g` is a function already, so a namespace of that name is refused without a
                // question, and a prepared no would be left over.
                if (!more.starts_with(":Namespace g")) face.answers.push_back(no); // else it refuses by itself
                EXPECT_EQ(ed_key_command(*shown, keycmd::fix), true);
                EXPECT_TRUE(face.answers.empty());
                EXPECT_EQ(run("f 0"), "1");
                EXPECT_EQ(run("g 0"), "3");
                EXPECT_EQ(run("M.data"), "4");
                EXPECT_EQ(contents("f.aplf"), old);
                EXPECT_TRUE(shown->is_changed());
                ed_close_all_windows(close_asks::never); // while its face lives
            }
}

// These texts contain lines to be run, not just definitions. Fixing writes them to the file,
// defines none of their functions and runs nothing that would leave a name behind.
TEST_F(source_files, that_run_lines_are_written_as_they_are) {
    for (const std::string text : {"∇ r←f x\n  r←x\n∇\n⎕←f 3\n", "⍝ why\nf←{\n    ⍵\n}\n⎕←f 3\n", "⍝ why\n⎕←3\n",
                                   "f←{⍵}\n:If 1\n    ⎕←f 3\n:EndIf\n"}) {
        SCOPED_TRACE(text);
        write("job.apl", text);
        answering_face face;
        document* const shown = ed_open_file(U"job.apl");
        ed_add_face(*shown, face);
        type_behind_line(*shown, 0, U" ");
        // The question for such a text has other answers than the enumeration above, so this is
        // not `fix_and_write`: the file is written, and the check of `⎕NL` shows that `f` was not
        // made.
        face.answers = {0};
        EXPECT_TRUE(ed_key_command(*shown, keycmd::fix));
        EXPECT_EQ(face.asked.size(), 1U);
        EXPECT_EQ(contents("job.apl"), with(text, 0, " "));
        EXPECT_FALSE(shown->is_changed());
        EXPECT_EQ(run("⎕NL ¯3"), "[]");
        ed_close_all_windows(close_asks::never); // while its face lives
    }
}

// "Fix as code", remembered for the extension: what was typed is in the workspace alone.
TEST_F(source_files, that_were_left_behind_by_a_fix_say_so) {
    setenv("INIFILE", "settings", 1);
    rt_no_gui = false;
    for (const source& from : sources) {
        if (!*from.file) continue;
        SCOPED_TRACE(from.file);
        ws_clear_workspace();
        fix(from.file, from.text);
        src_keep_save_choice(utf32_from_utf8(from.file), save_choice::fixes);
        document* shown = ed_open_window(utf32_from_utf8(from.name));
        type_behind_line(*shown, from.line, U"0");
        EXPECT_TRUE(ed_key_command(*shown, keycmd::fix));
        EXPECT_TRUE(shown->is_changed());
        EXPECT_TRUE(ed_close_window(*shown, keycmd::exit));
        EXPECT_EQ(contents(from.file), from.text);
        // Opened by name it shows the object's text with the typed "0", although the file still
        // has the old one.
        shown = ed_open_window(utf32_from_utf8(from.name));
        EXPECT_EQ(text_of(*shown), with(from.text, from.line, "0"));
        EXPECT_TRUE(shown->is_changed());
        EXPECT_TRUE(ed_key_command(*shown, keycmd::save_file));
        EXPECT_FALSE(shown->is_changed());
        EXPECT_EQ(contents(from.file), text_of(*shown));
        EXPECT_EQ(run(from.value), "10");
        src_keep_save_choice(utf32_from_utf8(from.file), {});
        ed_close_all_windows(close_asks::never);
    }
    rt_no_gui = true;
    unsetenv("INIFILE");
}

// Two windows have the same file open. The older text would undo what the newer one has fixed, so
// it has to ask; once both have the same lines, it can be fixed without a question.
TEST_F(source_files, ask_in_the_text_that_is_older_than_what_another_one_has_fixed) {
    setenv("INIFILE", "settings", 1);
    rt_no_gui = false;
    src_keep_save_choice(U"f.aplf", save_choice::fixes);
    write("f.aplf", "⍝ why\n∇ r←f x\n  r←1\n∇\n");
    document *const newer = ed_open_file(U"f.aplf"), *const older = ed_open_file(U"f.aplf");
    answering_face face;
    // The newer window has no face here, so the questions that are counted are those of the older
    // one.
    ed_add_face(*older, face);
    type_behind_line(*newer, 2, U"0");
    EXPECT_TRUE(ed_key_command(*newer, keycmd::fix));
    face.answers = {no};
    EXPECT_TRUE(ed_key_command(*older, keycmd::fix));
    EXPECT_EQ(face.asked.size(), 1U);
    EXPECT_EQ(run("f 0"), "10");
    EXPECT_TRUE(ed_key_command(*newer, keycmd::save_file)); // now both have the same lines
    type_behind_line(*older, 2, U"0");
    // The count stays at 1, and the value goes from 10 to 100, as the older text got the first "0"
    // when the newer one was saved.
    EXPECT_TRUE(ed_key_command(*older, keycmd::fix));
    EXPECT_EQ(face.asked.size(), 1U);
    EXPECT_EQ(run("f 0"), "100");
    ed_close_all_windows(close_asks::never); // while its face lives
    src_keep_save_choice(U"f.aplf", {});
    rt_no_gui = true;
    unsetenv("INIFILE");
}

// One window is opened by the object's name, the other by the file's, and they are different
// documents. What one writes shows up in the other as long as that has no unsaved changes of its
// own.
TEST_F(source_files, show_in_each_of_their_texts_what_one_has_written) {
    for (const source& from : sources) {
        if (!*from.file) continue;
        SCOPED_TRACE(from.file);
        ws_clear_workspace();
        fix(from.file, from.text);
        document *const by_name = ed_open_window(utf32_from_utf8(from.name)), *const by_file = ed_open_file(
                                                                                  utf32_from_utf8(from.file));
        ASSERT_NE(by_name, by_file);
        answering_face face;
        ed_add_face(*by_name, face);
        for (document* const writes : {by_name, by_file}) {
            type_behind_line(*writes, from.line, U"0");
            face.answers = {only_write};
            // `fix` uses the prepared answer, while `save_file` writes without asking. The second
            // window types behind the "0" of the first, which gives "00" in the file.
            EXPECT_TRUE(ed_key_command(*writes, writes == by_name ? keycmd::fix : keycmd::save_file));
            for (document* const shown : {by_name, by_file}) EXPECT_EQ(text_of(*shown), contents(from.file));
        }
        EXPECT_EQ(contents(from.file), with(from.text, from.line, "00"));
        type(*by_name, U"1");
        type(*by_file, U"2");
        EXPECT_TRUE(ed_key_command(*by_name, keycmd::save_file));
        // The file now ends this line with "001". The other window had typed a 2 before, and keeps
        // it instead of taking over the file's text.
        EXPECT_EQ(text_of(*by_file), with(from.text, from.line, "002")); // nothing that was typed goes
        ed_close_all_windows(close_asks::never);                         // while its face lives
    }
}

// The cursor of a text just opened is at its start, so the paste puts the comment above the
// function. It becomes part of the file although it is outside the function.
TEST_F(source_files, of_a_function_get_a_comment_above_it) {
    fix("f.aplf", "f←{1}\n");
    document* const shown = ed_open_window(U"f");
    ed_paste(shown->text, U"⍝ why\n");
    EXPECT_TRUE(ed_close_window(*shown, keycmd::exit));
    EXPECT_EQ(contents("f.aplf"), "⍝ why\nf←{1}\n");
}

// The mark follows what the file holds, not its time: a new file with the same content takes the
// mark away, for code as well as for plain text.
TEST_F(source_files, have_a_mark_when_others_have_deleted_them) {
    for (const char* const name : {"f.aplf", "notes.md"}) {
        write(name, "f←{1}\n");
        document* const shown = ed_open_file(utf32_from_utf8(name));
        std::filesystem::remove(name);
        ed_follow_values();
        EXPECT_TRUE(shown->is_changed());
        write(name, "f←{1}\n"); // as a change of branches and back
        ed_follow_values();
        EXPECT_FALSE(shown->is_changed());
        EXPECT_TRUE(ed_close_window(*shown, keycmd::exit));
    }
}

// The text is opened while it is broken and defines nothing. By the time it is mended, the session
// has read another `f` from the same file, and a yes to writing over the file is not yet a yes to
// replacing that function.
TEST_F(source_files, do_not_replace_what_was_read_from_them_later) {
    write("f.aplf", "f←{1\n");
    answering_face face;
    document* const shown = ed_open_file(U"f.aplf");
    ed_add_face(*shown, face);
    type_behind_line(*shown, 0, U"}");
    fix("f.aplf", "f←{'theirs'}\n");
    // The time is moved on by a second, so that the change can be told from the time alone even
    // where files have coarse time stamps.
    std::filesystem::last_write_time("f.aplf", std::filesystem::last_write_time("f.aplf") + std::chrono::seconds(1));
    run("_←2 ⎕FIX'file://f.aplf'");
    face.answers = {fix_and_write, yes, no};
    ed_key_command(*shown, keycmd::fix);
    EXPECT_EQ(run("f 0"), "\"theirs\"");
    ed_close_all_windows(close_asks::never); // while its face lives
}

// Two branches, a conflict, a renamed and a deleted file, while the session has all of them open.
TEST_F(source_files, go_through_a_day_with_git) {
    // Runs in the test's folder and is true if git ends with 0. The user is given with each
    // command, so that commits work without any settings on the machine; the output goes to a
    // file, which the skip message shows.
    const auto git = [](const std::string& command) {
        return std::system(("git -c user.name=me -c user.email=me@here " + command + " >log 2>&1").c_str()) == 0;
    };
    // Also skips if git doesn't know `-b`, which gives the first branch the name that the checkout
    // below relies on.
    if (!git("init -b main .")) GTEST_SKIP() << contents("log");
    const auto script = [](const std::string& name, const std::string& line) {
        return ":Namespace " + name + "\n    " + line + "\n:EndNamespace\n";
    };
    for (const std::string name : {"Tax", "Shop", "Old"}) fix(name + ".apln", script(name, "v←1"));
    EXPECT_TRUE(git("add *.apln") && git("commit -m first"));
    answering_face face;
    const auto open = [&](std::u32string_view name) {
        document* const shown = ed_open_window(name);
        ed_add_face(*shown, face);
        return shown;
    };
    document *tax = open(U"Tax"), *const shop = open(U"Shop"), *const old = open(U"Old");
    const auto edit = [&](document& shown, std::u32string_view keys, std::vector<int> answers) {
        type_behind_line(shown, 1, keys);
        face.answers = std::move(answers);
        ed_key_command(shown, keycmd::fix);
        EXPECT_TRUE(face.answers.empty());
    };

    EXPECT_TRUE(git("checkout -b theirs"));
    // The branch gets `v←12`. Back on main the file has `v←1` again and the window follows it, so
    // the next edit makes `v←13` in the same line, and the merge has to fail.
    edit(*tax, U"2", {fix_and_write});
    EXPECT_TRUE(git("commit -am theirs") && git("checkout main"));
    run("_←⎕FIX'file://Tax.apln'");
    ed_follow_values();
    EXPECT_EQ(text_of(*tax), script("Tax", "v←1"));
    edit(*tax, U"3", {fix_and_write});
    EXPECT_EQ(contents("Tax.apln"), script("Tax", "v←13"));
    EXPECT_TRUE(git("commit -am ours"));
    EXPECT_FALSE(git("merge theirs"));

    const std::string conflict = contents("Tax.apln");
    EXPECT_NE(conflict.find("<<<<<<<"), std::string::npos);
    // The marks keep the file from being fixed, and the session keeps the value it had before the
    // merge.
    EXPECT_EQ(run("⎕FIX'file://Tax.apln'"), "error 11");
    EXPECT_EQ(run("Tax.v"), "13");
    edit(*tax, U"4", {fix_and_write, no, cancel}); // not over what git has written
    EXPECT_EQ(contents("Tax.apln"), conflict);
    EXPECT_TRUE(ed_close_window(*tax, keycmd::quit));
    struct : session_face {
        std::optional<box_choice> question(const message_box_plan&) override { return box_choice{use_theirs, false}; }
        enum { use_theirs };
    } user;
    sess_add_face(user);
    tax = open(U"Tax");
    sess_remove_face(user);
    EXPECT_EQ(text_of(*tax), conflict);
    edit(*tax, U"", {fix_and_write, no}); // the markers are no code
    EXPECT_EQ(contents("Tax.apln"), conflict);
    // Removes the marks and the line of the other branch, which leaves `v←13`. It goes from the
    // bottom up, so that a deletion doesn't move the lines that are still to be visited.
    for (int line = tax->text.lines.count(); line-- > 0;) {
        const std::u32string& text = tax->text.lines.text(line);
        if (text.find(U"v←12") == text.npos && text.find_first_of(U"<=>") != 0) continue;
        ed_set_cursor(tax->text, {line, 0});
        ed_key_command(*tax, keycmd::delete_block);
    }
    edit(*tax, U"", {fix_and_write});
    EXPECT_EQ(contents("Tax.apln"), script("Tax", "v←13"));
    EXPECT_TRUE(git("commit -am merged"));

    EXPECT_TRUE(git("mv Shop.apln Store.apln") && git("rm Old.apln"));
    // The session reads the namespace from the renamed file, and the open window takes over the
    // new link. The edit must go there and not bring Shop.apln back.
    run("_←⎕FIX'file://Store.apln'");
    ed_follow_values();
    edit(*shop, U"5", {fix_and_write});
    EXPECT_EQ(contents("Store.apln"), script("Shop", "v←15"));
    EXPECT_EQ(contents("Shop.apln"), no_file);
    edit(*old, U"'", {fix_and_write}); // who wants it back is told that it is made anew, and a fault makes none
    // The list is counted from its end because the three windows share one face, and its earlier
    // entries belong to other steps. The last question is preceded by the one that says the file
    // is gone.
    EXPECT_NE(face.asked[face.asked.size() - 2].find(U"There is no file"), std::u32string::npos);
    EXPECT_EQ(contents("Old.apln"), no_file);
    EXPECT_TRUE(ed_close_window(*old, keycmd::quit));
    EXPECT_EQ(contents("Old.apln"), no_file);
    ed_close_all_windows(close_asks::never); // while their face lives
}
