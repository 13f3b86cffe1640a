// The text below log, editor and tracer. Small texts are written with their cursor: "ab|c".
#include "codes/err.h"
#include "core/exec.h"
#include "ide/find/search_history.h"
#include "memory/heap/memory1.h"
#include "session/text/align_comments.h"
#include "session/text/text_search.h"

#include <chrono>
#include <gtest/gtest.h>
#include <random>
#include <thread>

namespace zalvor {

namespace {

using namespace std::string_literals;
// Works on the editor's text without any window: a text is installed, commands are applied to it,
// and the text, cursor or selection is compared with what is expected. Small texts go through
// put_text and text_with_cursor, which turn the sign into a cursor and back. Typing habits, search
// settings and interrupt flags are global, so tests set what they depend on, and some restore it.
// Other tests check search history, folds, scrolling and the counting of lines and characters by
// themselves.
constexpr char32_t cursor_sign = U'|';

std::u32string whole_text(const edited_text& text) {
    std::u32string whole;
    // The append adds no character for the first line and one line break before each later one, so
    // none stands at the end.
    for (int line = 0; line < text.lines.count(); ++line) whole.append(line > 0, U'\n') += text.lines.text(line);
    return whole;
}

// The sign is removed before the lines are installed and so never becomes part of the text.
// Without one the cursor goes to the start; with signs in several lines the last one counts.
void put_text(edited_text& text, std::u32string_view with_cursor) {
    line_list lines = lines_from_text(with_cursor);
    text_place cursor;
    for (std::size_t line = 0; line < lines.size(); ++line)
        if (const std::size_t column = lines[line]->text.find(cursor_sign); column != std::u32string::npos) {
            lines[line]->text.erase(column, 1);
            cursor = {int(line), int(column)};
        }
    ed_install_lines(text, std::move(lines));
    ed_set_cursor(text, cursor);
}

std::u32string text_with_cursor(const edited_text& text) {
    std::u32string whole;
    for (int line = 0; line < text.lines.count(); ++line) {
        std::u32string shown = text.lines.text(line);
        if (line == text.cursor.line) {
            // The cursor may stand to the right of the line's end. The copy is filled with blanks
            // up to it, so a cursor in column 3 behind a shows as a, two blanks and the sign.
            shown.resize(std::max(shown.size(), std::size_t(text.cursor.column)), U' ');
            shown.insert(std::size_t(text.cursor.column), 1, cursor_sign);
        }
        whole.append(line > 0, U'\n') += shown;
    }
    return whole;
}

// Saves the global habits when it is made and puts them back when the test is left, even if a
// failed ASSERT returns early.
struct habits_for_a_test {
    const typing_habits usual = ed_habits;
    ~habits_for_a_test() { ed_habits = usual; }
};

// Text and position together, so that undo is held to the cursor and selection as well as to the
// characters.
struct seen_state {
    std::u32string text;
    text_position position;
    bool operator==(const seen_state&) const = default;
};
seen_state state_of(const edited_text& text) { return {whole_text(text), text.position()}; }

// Some key or command of the editor, anywhere in the text.
void press_anything(edited_text& text, std::mt19937& random) {
    // The generator gives the same numbers for the same seed, which is why failures name the seed.
    const auto below = [&](int most) { return int(random() % unsigned(most)); };
    // The column can be up to 11 whatever the line's length, so places beyond the end of a line
    // are tried too.
    const auto somewhere = [&] { return text_place{below(text.lines.count()), below(12)}; };
    ed_habits.inserts = below(8) > 0;
    switch (below(20)) {
    case 0: ed_enter(text, true); break;
    case 1: ed_enter(text, false); break;
    case 2: ed_backspace(text); break;
    case 3: ed_delete_char(text, true); break;
    case 4: ed_tab(text); break;
    case 5: ed_back_tab(text); break;
    case 6: ed_set_cursor(text, somewhere()); break;
    case 7: ed_select(text, {somewhere(), somewhere(), below(3) == 0}); break;
    case 8: ed_paste(text, U"x\n  yy\nz"); break;
    case 9: ed_paste(text, U"word"); break;
    case 10: ed_delete_block_or_line(text); break;
    case 11: ed_tag_block(text); break;
    case 12: ed_open_line(text); break;
    case 13: ed_cut_line_at_cursor(text); break;
    case 14: ed_move_text(text, somewhere(), U"mo\nved", below(2) == 0); break;
    case 15: ed_replace_all(text); break;
    case 16: ed_align_comments(text, {0, text.lines.count()}, 9); break;
    case 17: ed_insert_blank(text); break;
    // Takes the moves from 0 up to home; one that is added behind home in the list would not be
    // tried.
    case 18: ed_move(text, cursor_move(below(int(cursor_move::home) + 1)), below(3) == 0); break;
    // Only 19 comes here, and the index from 0 to 6 covers the seven characters of the literal.
    default: ed_type_char(text, U"ab⍝'| x"[below(7)]);
    }
}

TEST(SearchHistory, KeepsTenTextsWithTheLatestFirst) {
    search_history history;
    // Eleven texts for ten places: a, the oldest, drops out. The empty text isn't kept, and e,
    // already known, moves to the front instead of appearing twice.
    for (char32_t c = U'a'; c < U'a' + 11; ++c) history.swin_find_history_add(std::u32string(1, c), 0);
    history.swin_find_history_add(U"", 0);
    history.swin_find_history_add(U"e", search_option::match_case);
    EXPECT_EQ(history.texts(),
              (std::vector<std::u32string>{U"e", U"k", U"j", U"i", U"h", U"g", U"f", U"d", U"c", U"b"}));
    // Adding a known text again also replaces the options stored with it.
    EXPECT_EQ(history.entries().front().options, search_option::match_case);
}

} // namespace

TEST(TextModel, KeysDoWhatTheyDoInAnyEditor) {
    // Where inserts is false, typing replaces: * over ○ even joins them to ⍟, and backspace leaves
    // a blank. Tab stops are four columns apart here, so a|b gets three blanks. Down from the last
    // line leads to a line that exists only once something is typed: c makes a third line, while
    // going up again leaves the text as it was.
    const struct {
        const char32_t *before, *after;
        std::function<void(edited_text&)> press;
        bool inserts = true;
    } cases[] = {
        {U"ab|", U"abc|", [](auto& text) { ed_type_char(text, U'c'); }},
        {U"a|b", U"ac|", [](auto& text) { ed_type_char(text, U'c'); }, false},
        {U"a|○b", U"a⍟|b", [](auto& text) { ed_type_char(text, U'*'); }, false},
        {U"a|", U"a\n|", [](auto& text) { ed_enter(text, true); }},
        {U"   a|bc", U"   a\n   |bc", [](auto& text) { ed_enter(text, true); }},
        {U"   a|bc", U"   a\n|bc", [](auto& text) { ed_enter(text, false); }},
        {U" a|\nb", U" a\n b|\nb", [](auto& text) { ed_enter(text, true), ed_type_char(text, U'b'); }},
        {U"a\n|b", U"a|b", [](auto& text) { ed_backspace(text); }},
        {U"|a", U"|a", [](auto& text) { ed_backspace(text); }},
        {U"ab|", U"a| ", [](auto& text) { ed_backspace(text); }, false},
        {U"a|\nb", U"a|b", [](auto& text) { ed_delete_char(text, true); }},
        {U"a|\nb", U"a|\nb", [](auto& text) { ed_delete_char(text, false); }},
        {U"a|b", U"a   |b", [](auto& text) { ed_tab(text); }},
        {U"abcd|ef", U"|abcdef", [](auto& text) { ed_back_tab(text); }},
        {U"1|2", U"1a\nb\nc|2", [](auto& text) { ed_paste(text, U"a\nb\nc"); }},
        {U"a\n|b\nc", U"a\n|c", [](auto& text) { ed_delete_block_or_line(text); }},
        {U"|a", U"|", [](auto& text) { ed_delete_block_or_line(text); }},
        {U"one |two", U"|two",
         [](auto& text) { ed_select(text, {{0, 0}, {0, 4}}), ed_type_char(text, U't'), ed_backspace(text); }},
        {U"a\n|b", U"a\nb\nc|", [](auto& text) { ed_move(text, cursor_move::down), ed_type_char(text, U'c'); }},
        {U"a\n|b", U"a\n|b", [](auto& text) { ed_move(text, cursor_move::down), ed_move(text, cursor_move::up); }},
        {U"|złoty", U"złoty|", [](auto& text) { ed_move(text, cursor_move::word_right); }},
    };
    const habits_for_a_test habits;
    for (const auto& one : cases) {
        edited_text text;
        put_text(text, one.before);
        // Set for each case, since the one before may have turned it off.
        ed_habits.inserts = one.inserts;
        one.press(text);
        // The difference of the addresses is the number of the case in the table, counted from 0.
        EXPECT_TRUE(text_with_cursor(text) == one.after) << "case " << &one - cases;
    }
}

TEST(TextModel, SelectionsAreDeletedAndMoved) {
    edited_text text;
    put_text(text, U"abcd\nabcd\nabcd");
    // A block given by its corners, here the lower right one first. It covers columns 1 and 2 of
    // all three lines.
    ed_select(text, {{2, 3}, {0, 1}, true});
    EXPECT_TRUE(ed_selected_text(text) == U"bc\nbc\nbc");
    ed_delete_selection(text);
    EXPECT_TRUE(text_with_cursor(text) == U"a|d\nad\nad");

    put_text(text, U"one two three");
    ed_select(text, {{0, 4}, {0, 8}});
    // The target 13 is counted before the text is taken out. The moved text ends up at the end of
    // the line and stays selected.
    ed_move_text(text, {0, 13}, ed_selected_text(text), true);
    EXPECT_TRUE(text_with_cursor(text) == U"one threetwo |");
    EXPECT_TRUE(ed_selected_text(text) == U"two ");
    // One undo takes back both the removal and the insertion.
    ed_undo_redo(text, false);
    EXPECT_TRUE(whole_text(text) == U"one two three");
}

TEST(TextModel, UndoAndRedoLeadThroughAThousandEdits) {
    const habits_for_a_test habits;
    // The random commands include ed_replace_all, which works with these global settings and turns
    // each x into xy.
    ed_search.options = 0;
    ed_set_search_string(U"x");
    ed_set_replace_string(U"xy");
    for (unsigned seed = 1; seed <= 20; ++seed) {
        std::mt19937 random(seed);
        edited_text text;
        text.view.rows = 7, text.view.columns = 10;
        put_text(text, U"first ⍝ one\n  second\n\nx ⍝ last");
        std::vector<seen_state> seen{state_of(text)};
        const std::uint64_t first_state = text.state;
        for (int edits = 0; edits < 1000; ++edits) {
            press_anything(text, random);
            seen.push_back(state_of(text));
        }
        // The last random command may have left overtyping on.
        ed_habits.inserts = true;
        ed_type_char(text, U'!'); // so that the cursor stands where the last edit left it
        seen.push_back(state_of(text));

        const std::uint64_t last_state = text.state;
        std::vector<std::u32string> undone{whole_text(text)};
        std::size_t at = seen.size();
        while (ed_undo_redo(text, false)) {
            const seen_state now = state_of(text);
            while (at > 0 && !(seen[at - 1] == now)) --at;
            ASSERT_GT(at, 0u) << "seed " << seed << ": undo made a text, cursor or selection that never was";
            undone.push_back(now.text);
        }
        ASSERT_TRUE(undone.back() == seen.front().text) << "seed " << seed;
        // Rules out that undo passes by merging the edits into a few big steps.
        ASSERT_GT(undone.size(), 100u);
        ASSERT_EQ(text.state, first_state);
        while (ed_undo_redo(text, true)) {
            // The text on top is the present one. Removing it uncovers the text that the next redo
            // has to bring back.
            undone.pop_back();
            ASSERT_TRUE(undone.back() == whole_text(text)) << "seed " << seed;
        }
        // Only the final text is left, so there were as many redo steps as undo steps.
        ASSERT_EQ(undone.size(), 1u);
        ASSERT_TRUE(state_of(text) == seen.back());
        // The state number comes back as well, not only the text.
        ASSERT_EQ(text.state, last_state);
    }
}

TEST(TextModel, RowsAndLinesAgreeWhateverIsFolded) {
    std::mt19937 random(7);
    constexpr int lines = 60;
    for (int round = 0; round < 200; ++round) {
        text_folds folds;
        // A plain count per line of the folds that hide it, against which the folds are checked.
        // Folds may overlap or lie inside each other.
        std::vector<int> depth(lines + 1);
        for (int folded = 0; folded < 6; ++folded) {
            const int first = 1 + int(random() % (lines - 1)), count = 1 + int(random() % (lines - first));
            folds.close({first, count});
            for (int line = first; line < first + count; ++line) ++depth[std::size_t(line)];
        }
        int shown = 0;
        for (int line = 0; line < lines; ++line) {
            ASSERT_EQ(folds.hidden_depth(line), depth[std::size_t(line)]);
            // Asked for hidden lines too: these have as many shown lines before them as the next
            // shown line has.
            ASSERT_EQ(folds.shown_before(line), shown);
            if (depth[std::size_t(line)] == 0) {
                // The way back from row to line exists for shown lines only.
                ASSERT_EQ(folds.shown_line(shown), line);
                ++shown;
            }
        }
    }
}

TEST(TextModel, TheViewScrollsJustEnoughOrToTheMiddle) {
    EXPECT_EQ(ed_scroll_target(0, 24, 20, 100), 5);
    EXPECT_EQ(ed_scroll_target(0, 24, 20, 100, true), 15);
    EXPECT_EQ(ed_scroll_target(0, 25, 20, 100), 16);
    EXPECT_EQ(ed_scroll_target(0, 40, 20, 100), 31);
    EXPECT_EQ(ed_scroll_target(0, 99, 20, 100), 80);
    EXPECT_EQ(ed_scroll_target(50, 45, 20, 100), 45);
    EXPECT_EQ(ed_scroll_target(50, 30, 20, 100), 20);
}

TEST(TextModel, SearchesWrapAndReplaceInOneStep) {
    edited_text text;
    put_text(text, U"|a Be\nbe\nx be");
    ed_search.options = search_option::wraps;
    ed_set_search_string(U"BE");
    // Gives line, column and whether the search went round an end of the text.
    const auto find = [&](bool upwards) {
        const search_result found = ed_find_next(text, upwards);
        return std::tuple(found.place.line, found.place.column, found.outcome == search_outcome::wrapped);
    };
    EXPECT_EQ(find(false), std::tuple(0, 2, false));
    EXPECT_EQ(find(false), std::tuple(1, 0, false));
    EXPECT_EQ(find(false), std::tuple(2, 2, false));
    // The last match is behind the cursor, so the search starts again at the top; the upward
    // search after it goes round the other way.
    EXPECT_EQ(find(false), std::tuple(0, 2, true));
    EXPECT_EQ(find(true), std::tuple(2, 2, true));

    ed_search.options = 0;
    // Without wrapping nothing follows the last match, and the cursor must stay on it.
    EXPECT_EQ(ed_find_next(text, false).outcome, search_outcome::none);
    EXPECT_TRUE(text.cursor == text_place(2, 2));

    ed_set_replace_string(U"bebe");
    // The new text holds the searched one twice. Three replacements show that inserted text isn't
    // searched again.
    EXPECT_EQ(ed_replace_all(text), 3);
    EXPECT_TRUE(whole_text(text) == U"a bebe\nbebe\nx bebe");
    ed_undo_redo(text, false);
    EXPECT_TRUE(whole_text(text) == U"a Be\nbe\nx be");

    ed_search.options = search_option::whole_words | search_option::match_case;
    ed_set_search_string(U"ab");
    for (const auto* const lines : {U"|abł ab", U"|abc ab"}) { // no name may hold ł, but words do
        put_text(text, lines);
        EXPECT_EQ(find(false), std::tuple(0, 4, false));
    }

    ed_search.options = search_option::regular_expression;
    // The answer is a message when the expression is malformed, and empty when it is accepted.
    EXPECT_FALSE(ed_set_search_string(U"(").empty());
    // The APL ∧ serves as the anchor for the start of a line, so only the first a is replaced.
    ed_set_search_string(U"∧.");
    ed_set_replace_string(U"-");
    EXPECT_EQ(ed_replace_all(text), 1);
    EXPECT_TRUE(whole_text(text) == U"-bc ab");

    ed_set_search_string(U"([a-z])(\\d+)"); // groups come back, and other strokes stand for themselves
    ed_set_replace_string(U"\\2\\\\\\1+\\×");
    put_text(text, U"|a1 ⍳ b22");
    // Answers the length of what was put in: a1 becomes 1\a+\×, six characters.
    EXPECT_EQ(ed_replace_one(text), 6);
    EXPECT_EQ(ed_replace_all(text), 1);
    EXPECT_TRUE(whole_text(text) == U"1\\a+\\× ⍳ 22\\b+\\×");

    ed_set_search_string(U"([a-z])\\K\\d"); // a match that begins behind what it has read
    ed_set_replace_string(U"(\\0\\1)");
    // Only the digit is the match, so a stays in the text, \0 is 1 and \1 is still a: a1 becomes
    // a(1a).
    put_text(text, U"⍳ a1 b2");
    EXPECT_EQ(ed_replace_all(text), 2);
    EXPECT_TRUE(whole_text(text) == U"⍳ a(1a) b(2b)");

    ed_set_search_string(U"\\b(\\w*?)"); // the rest of a word begins none, and no match is empty
    ed_set_replace_string(U"<\\1>");
    put_text(text, U"⍳ one two");
    // The shortest match that isn't empty is one letter. After o the rest, ne, doesn't begin at a
    // word boundary and is left alone.
    EXPECT_EQ(ed_replace_all(text), 2);
    EXPECT_TRUE(whole_text(text) == U"⍳ <o>ne <t>wo");

    ed_search.options |= search_option::whole_words;
    ed_set_search_string(U"b|(⍳|aa)");
    ed_set_replace_string(U"-\\1");
    put_text(text, U"⍳aab aaaa aa b⍳ bł");
    // The four are ⍳, the single aa, the b before ⍳, and that ⍳. A symbol needs no boundary around
    // it, but aab, aaaa and bł are longer words. For b the group took no part, so \1 adds nothing.
    EXPECT_EQ(ed_replace_all(text), 4);
    EXPECT_TRUE(whole_text(text) == U"-⍳aab aaaa -aa --⍳ bł");
}

TEST(TextModel, AnInterruptEndsASearchWhereNothingElseRuns) {
    edited_text text;
    std::u32string slow;
    // Each line is a run of a with a b behind it. The nested repetition tries the many ways to
    // divide the run before it gives up at the b.
    for (int line = 0; line < 100; ++line) slow += std::u32string(60, U'a') + U"b\n"; // some 20 seconds
    put_text(text, slow);
    ed_search.options = search_option::regular_expression;
    ed_set_search_string(U"(a+)+$");
    std::thread user([] {
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        ws_interrupt_pending = true;
    });
    // The flag is set from the other thread while the search is busy, and the search must leave by
    // an exception.
    EXPECT_THROW(ed_find_next(text, false), apl_error);
    user.join();
    // The search has used up the interrupt and disarmed itself; a flag left behind would hit
    // whatever runs next.
    EXPECT_FALSE(ws_interrupt_pending || ws_interrupts_armed);

    exec.running = true; // a program, and it serves windows meanwhile
    {
        const ws_uninterrupted view;
        const interruptible_search search;
        // Here the interrupt arrives during a search while a program is running, so the search
        // object must leave the flag set when it goes.
        ws_interrupt_pending = true;
    }
    exec.running = false;
    EXPECT_TRUE(ws_interrupt_pending) << "it is for the program";
    // Nothing else takes this interrupt, so it is cleared by hand before other tests run.
    ws_interrupt_pending = false;
}

TEST(TextModel, CommentsAreAlignedButNotMovedFromTheirOwnLines) {
    // The target is column 8. Code that already reaches it, as longer←2 does, keeps one blank
    // before its comment. A ⍝ in quotes starts none. An indented comment on its own line stays
    // beside code, but moves where all lines are comments; one in column 0 stays there as well.
    const struct {
        const char32_t *before, *after;
    } cases[] = {
        {U"a←1 ⍝ one\nlonger←2 ⍝ two", U"a←1     ⍝ one\nlonger←2 ⍝ two"},
        {U"  ⍝ own line\nx←'⍝'   ⍝ no", U"  ⍝ own line\nx←'⍝'   ⍝ no"},
        {U"     ⍝ all\n⍝ comments", U"        ⍝ all\n⍝ comments"},
        {U"a ⍝ left", U"a ⍝ left"},
    };
    for (const auto& one : cases) {
        edited_text text;
        put_text(text, one.before);
        ed_align_comments(text, {0, text.lines.count()}, 8);
        EXPECT_TRUE(whole_text(text) == one.after) << "case " << &one - cases;
        // The whole alignment is one step for undo, however many lines it changed.
        ed_undo_redo(text, false);
        EXPECT_TRUE(whole_text(text) == one.before) << "case " << &one - cases;
    }
}

TEST(TextModel, ACharacterIsFoundByItsNumberInTheWholeText) {
    edited_text text;
    put_text(text, U"ab\n\n⍳3\nlast");
    const std::u32string whole = whole_text(text);
    // Line breaks count as characters, as in the joined text.
    ASSERT_EQ(text.lines.characters(), int(whole.size()));
    // The last number is the length itself, which is the place behind the final character.
    for (int number = 0; number <= int(whole.size()); ++number) {
        const text_place place = text.lines.place_behind(number);
        const int line_ends = int(std::count(whole.begin(), whole.begin() + number, U'\n'));
        EXPECT_EQ(place.line, line_ends) << number;
        EXPECT_EQ(text.lines.characters_before(place), number);
    }
    EXPECT_EQ(text.lines.characters_before({2, 99}), int(whole.find(U"\nlast")));
    // A number beyond the text gives its end.
    EXPECT_EQ(text.lines.place_behind(99), (text_place{3, 4}));
}

TEST(TextModel, TheWidestLineIsKnownWhileLinesComeChangeAndGo) {
    text_lines lines;
    lines.replace({0, 0, lines_from_text(U"long\nlong\nab")});
    EXPECT_EQ(lines.widest(), 4);
    // One of the two longest lines shrinks, but the other still has four characters.
    lines.edit(0, [](std::u32string& text) { text = U"a"; });
    EXPECT_EQ(lines.widest(), 4);
    // What comes back is the change that undoes this one; applied below, it brings the long line
    // and the width of 4 back.
    line_change before = lines.replace({1, 1, {}});
    EXPECT_EQ(lines.widest(), 2);
    lines.replace(std::move(before));
    EXPECT_EQ(lines.widest(), 4);
    lines.replace({0, 3, {}});
    EXPECT_EQ(lines.widest(), 0);
}

} // namespace zalvor
