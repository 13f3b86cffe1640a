// Texts of source files: what the editor shows is what the file holds, however a text is fixed, refused or left.
#include "edited_documents.h"
#include "ide/documents/files/linked_files.h"
#include "ide/documents/fixing.h"
#include "platform/folders.h"
#include "runtime/text/utf.h"
#include "session/session_face.h"
#include "typed_line.h"

#include <filesystem>
#include <fstream>

using namespace zalvor;

namespace {

class source_files : public documents {
    const std::filesystem::path before_ = std::filesystem::current_path();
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
        std::filesystem::current_path(before_);
        std::filesystem::remove_all(folder_);
    }
};

void write(const std::string& file, const std::string& content) { std::ofstream(file) << content; }

const std::string no_file = "no file";

std::string contents(const std::string& file) {
    std::ifstream in(file);
    return in ? std::string(std::istreambuf_iterator<char>(in), {}) : no_file;
}

std::string text_of(const document& shown) {
    std::string text;
    for (int line = 0; line < shown.text.lines.count(); ++line)
        text += utf8_from_utf32(shown.text.lines.text(line)) + '\n';
    return text;
}

void type_behind_line(document& shown, int line, std::u32string_view keys) {
    ed_set_cursor(shown.text, {line, shown.text.lines.length(line)});
    type(shown, keys);
}

// What stands in a file, which defines that `value` is 1 by its given line. Empty: the lines come from no file. With
// the fault behind the line above it can't be fixed.
struct source {
    const char *file, *text;
    int line;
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
    {"both.apln", ":Namespace M\n:EndNamespace\n∇ r←One\n  r←1\n∇\n", 3, ";", "M", "One", "One←{⍵}"},
    {"part.apln", ":Section s\n    :Namespace N\n        v←1\n    :EndNamespace\n:EndSection\n", 2, "'", "N", "N.v",
     "_←⎕FIX':Namespace N' 'v←7' ':EndNamespace'"},
    {"", ":Namespace M\n:EndNamespace\nOne←{\n    1\n}\n", 3, "'", "M", "One 0", "One←{⍵}"},
    {"", ":Namespace N\n    v←1\n:EndNamespace\n", 1, "'", "N", "N.v", "_←⎕FIX':Namespace N' 'v←7' ':EndNamespace'"},
};

void fix(const source& from) {
    std::string lines;
    for (std::string rest = from.text; !rest.empty(); rest.erase(0, rest.find('\n') + 1))
        lines += " '" + rest.substr(0, rest.find('\n')) + "'";
    if (*from.file) write(from.file, from.text);
    run(*from.file ? "_←2 ⎕FIX'file://" + std::string(from.file) + "'" : "_←2 ⎕FIX" + lines);
}

std::string with(std::string text, int line, const std::string& typed) {
    std::size_t end = 0;
    for (int i = 0; i <= line; ++i) end = text.find('\n', end) + 1;
    return text.insert(end - 1, typed);
}

enum { fix_and_write, only_write, discard, cancel };
enum { yes, no };

} // namespace

TEST_F(source_files, hold_what_was_fixed_or_what_they_held_before) {
    const struct way {
        bool has_fault;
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
            if (is_linked) face.answers = {fix_and_write};
            face.answers.insert(face.answers.end(), one.answers.begin(), one.answers.end());

            ws_clear_workspace();
            fix(from);
            EXPECT_EQ(run(from.value), "1");
            document* const shown = ed_open_window(utf32_from_utf8(from.name));
            EXPECT_EQ(text_of(*shown), from.text);
            EXPECT_FALSE(shown->is_changed());
            ed_add_face(*shown, face);
            const int line = from.line - one.has_fault;
            const char* const typed = one.has_fault ? from.fault : "0";
            type_behind_line(*shown, line, utf32_from_utf8(typed));
            if (one.is_redefined) run(from.redefined);
            const std::string value = one.is_fixed ? "10" : run(from.value), text = with(from.text, line, typed);

            EXPECT_TRUE(ed_key_command(*shown, one.command));
            EXPECT_TRUE(face.answers.empty());
            EXPECT_EQ(run(from.value), value);
            EXPECT_EQ(contents(from.file), !is_linked ? no_file : one.is_fixed ? text : from.text);
            EXPECT_EQ(face.is_closed, one.is_fixed && one.command != keycmd::fix);
            if (!face.is_closed) {
                EXPECT_EQ(text_of(*shown), text);
                EXPECT_EQ(shown->is_changed(), !one.is_fixed);
                ed_key_command(*shown, keycmd::backward);
                EXPECT_EQ(text_of(*shown), from.text);
                EXPECT_EQ(shown->is_changed(), one.is_fixed);
            }
            ed_close_all_windows(close_asks::never); // while its face lives
        }
}
