// A random user of the editor presses every key that it has.
#include "edited_documents.h"
#include "ide/documents/look/document_marks.h"
#include "ide/documents/look/document_outline.h"
#include "session/keys/key_commands.h"
#include "session/text/text_search.h"
#include "platform/windows/desktop/clipboard.h"
#include "typed_line.h"
#include "runtime/settings/cfgstore.h"

#include <random>

using namespace zalvor;

namespace {
std::u32string whole(const edited_text& text) {
    std::u32string w;
    for (int line = 0; line < text.lines.count(); ++line) w.append(line > 0, U'\n') += text.lines.text(line);
    return w;
}
// Many pieces are one half of a pair, such as an opening keyword or a lone quote, so their random
// order makes code that does not close. Others hold several lines, both kinds of line end,
// characters above U+FFFF, a combining accent or a right-to-left override.
constexpr std::u32string_view pieces[] = {
    U"⍝ c", U"'", U"{", U"}", U"(", U")", U"∇", U" r←f x;a;b", U"⋄", U":If x", U":EndIf", U":Else", U":For i :In x", U":EndFor",
    U":Namespace q", U":EndNamespace", U":Class K", U":EndClass", U"\n", U"\n\n  x\n", U"a←1\r\nb\r\n", U"\t", U"𝔸😀", U"e\u0301", U"\u202Eabc",
    U"∇ r←g y;z\n  r←y ⍝ hi\n∇\n", U":Section s", U":EndSection", U"x", U" ", U"⎕IO", U"→L", U"L:", U":Property P", U":EndProperty",
    U"∇ h\n∇", U":Trap 0", U":EndTrap", U";b", U"←{", U"\"", U"  ⍺ ⍵", U":Field Public X←1", U":Access Public", U"#", U"\0"};
}

class editor_lives : public documents {};

// Each seed is one life of an editor window: random steps, then undoing to the start and redoing
// to the end. A seed that failed is played again alone with FIRST set to it and COUNT set to 1.
TEST_F(editor_lives, any) {
    const int first = std::getenv("FIRST") ? std::atoi(std::getenv("FIRST")) : 0, count = std::getenv("COUNT") ? std::atoi(std::getenv("COUNT")) : 50;
    rt_no_gui = false;
    for (int seed = first; seed < first + count; ++seed) {
        std::mt19937 random{unsigned(seed)};
        // Gives 0 to n - 1, and n must not be 0. Each call takes the next number of the generator,
        // so a call added or removed changes the rest of that seed's life.
        const auto below = [&](std::size_t n) { return int(random() % n); };
        run(")CLEAR");
        run("_←⎕FX'r←f x;a;b' 'r←x ⍝ one' ':If x' '  a←b' ':EndIf' 'L:→L'");
        run("_←⎕FIX':Namespace n' '∇ r←g y' ' r←{⍵' '  }y' '∇' 'v←1' ':EndNamespace'");
        run("v←'text' 'two'");
        answering_face face;
        // Opens the namespace in one half of the lives, the function in a third and the variable
        // in a sixth.
        document* shown = ed_open_window(below(2) ? U"n" : below(3) ? U"f" : U"v");
        if (!shown) { ADD_FAILURE(); return; }
        ed_add_face(*shown, face);
        shown->text.view.rows = 10, shown->text.view.columns = 30;
        ed_search.options = unsigned(below(64)) & ~unsigned(search_option::regular_expression);
        ed_set_search_string(below(2) ? U"a" : U"x←");
        ed_set_replace_string(below(2) ? U"bb" : U"");
        const std::u32string begin = whole(shown->text);
        const std::uint64_t state = shown->text.state;
        std::vector<std::u32string> seen{begin};
        std::string story;
        // A third of the lives may also fix the text or undo all changes at once. For them the
        // comparisons with the text and state at the start are left out.
        const bool fixes = below(3) == 0;
        const bool trace = std::getenv("TRACE");
        for (int step = 0; step < 400; ++step) {
            edited_text& text = shown->text;
            const int what = below(20);
            std::string did;
            if (what < 6) {
                const auto piece = pieces[below(std::size(pieces))];
                did = "type " + utf8_from_utf32(piece);
                if (below(2)) type(*shown, piece); else { did = "paste" + did; ed_paste(text, piece); }
            } else if (what < 8) {
                // The column is drawn without regard to the line's length, so the cursor is also
                // sent past the end of short lines.
                text_place at{below(text.lines.count()), below(12)}; did = "cursor";
                ed_set_cursor(text, at);
            } else if (what < 10) {
                text_place at{below(text.lines.count()), below(12)}, to{below(text.lines.count()), below(12)}; did = "select";
                ed_select(text, {at, to, below(4) == 0});
            } else if (what == 10) {
                did = "fold"; ed_toggle_fold(*shown, below(text.lines.count()));
            } else if (what == 11) {
                did = "foldall"; ed_fold_all(*shown, below(2));
            } else if (what == 12) {
                ed_key_command(*shown, below(3) ? keycmd::backward : keycmd::forward); did = "undo";
            } else {
                // Key commands have negative codes: a draw of 0 gives -1 and a draw of 122 gives
                // -123.
                const int code = -1 - below(123);
                // The life goes on using shown after the key, so a command that closes its window
                // has to stand in this list. A refused key still uses up one of the 400 steps.
                static constexpr key_code not_these[] = {keycmd::exit, keycmd::quit, keycmd::abort_changes, keycmd::fix_and_exit, keycmd::save_file, keycmd::save_file_as, keycmd::open_file, keycmd::edit, keycmd::resume, keycmd::previous_location};
                if (!fixes && (code == keycmd::fix || code == keycmd::fix_and_stay || code == keycmd::undo_all_changes)) continue;
                if (std::find(std::begin(not_these), std::end(not_these), code) != std::end(not_these)) continue;
                did = "key " + std::to_string(code);
                if (trace) std::fprintf(stderr, "%d %s at %d %d\n", step, did.c_str(), text.cursor.line, text.cursor.column);
                // An APL error in a command is printed and does not fail the test, but the checks
                // below must hold after it too.
                const std::uint32_t error = err_guard([&] { ed_key_command(*shown, code); });
                if (error) std::printf("seed %d error %u at %s\n", seed, error, did.c_str());
            }
            if (trace) std::fprintf(stderr, "%d %s -> %d %d\n", step, did.c_str(), text.cursor.line, text.cursor.column);
            seen.push_back(whole(text));
            ASSERT_GE(text.cursor.line, 0); ASSERT_LT(text.cursor.line, text.lines.count()) << seed << " " << step << did;
            ASSERT_GE(text.cursor.column, 0);
            ASSERT_LT(text.view.top, text.lines.count()) << seed << " " << step << did;
            ed_outline(*shown);
            // The codes of a line must be as many as its characters. The bound of 10 is the number
            // of rows given to the view above, cut short where the text ends earlier.
            for (int line = text.view.top; line < std::min(text.lines.count(), text.view.top + 10); ++line)
                ASSERT_EQ(shown->code.codes(line).size(), text.lines.text(line).size()) << seed << " " << step << did;
            if (below(10) == 0) shown->code.pair_keywords();
            // A document that counts as unchanged must have the text it began with, however many
            // edits and undos lie between.
            if (shown->text.state == shown->unchanged && !text.phantom_from && !fixes) { if (whole(text) != begin) { ADD_FAILURE() << seed << " not changed " << step << did; break; } }
        }
        const std::u32string last = whole(shown->text);
        int undone = 0;
        // Undoes until nothing is left to undo. Text and state number must then both be those from
        // before the first step.
        while (ed_undo_redo(shown->text, false)) { ++undone; }
        if (!fixes && whole(shown->text) != begin) ADD_FAILURE() << "seed " << seed << " undo\n" << utf8_from_utf32(whole(shown->text)) << "\n--was--\n" << utf8_from_utf32(begin);
        if (!fixes && shown->text.state != state) ADD_FAILURE() << "seed " << seed << " state";
        while (ed_undo_redo(shown->text, true)) { }
        (void)last;
        ed_close_all_windows(close_asks::never);
    }
    rt_no_gui = true;
}
