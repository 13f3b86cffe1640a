// Random users press every key of the editor and of the log. Whatever they do, the cursor stands in the text, undo
// leads back to its beginning, and what the session has written is still known.
#include "edited_documents.h"
#include "ide/documents/look/document_outline.h"
#include "runtime/settings/cfgstore.h"
#include "session/log/session_log.h"
#include "session/text/text_search.h"
#include "typed_line.h"

#include <algorithm>
#include <random>

using namespace zalvor;

namespace {

// Openers and closers such as :If x and :EndIf, { and } or a lone ∇ are separate pieces, so random
// typing mostly leaves them unpaired or out of order. Others hold both kinds of line end, a tab, a
// combining mark and a character beyond sixteen bits. any_piece picks by index, so adding or
// moving an entry changes what every seed does.
constexpr std::u32string_view pieces[] = {U"a←1",
                                          U"'",
                                          U"{",
                                          U"}",
                                          U"(",
                                          U"∇",
                                          U" r←f x;a",
                                          U":If x",
                                          U":EndIf",
                                          U":Class",
                                          U":EndNamespace",
                                          U"⍝ c",
                                          U"\n",
                                          U"\n\n  x\n",
                                          U"\t",
                                          U"∇ g y\n⍵\n∇",
                                          U"𝔸",
                                          U"e\u0301",
                                          U"x\r\ny\r\n",
                                          U"L:",
                                          U"      a\n",
                                          U"  "};

// All choices come from one seeded generator, so a life that fails can be played again from its
// number alone. An added, dropped or moved draw changes everything that follows it in that life.
class user {
    std::mt19937 dice_;

  public:
    explicit user(unsigned seed) : dice_(seed) {
        // ed_search is not part of the user and outlasts it, so each new user sets it again. The
        // replacement xy contains x, so a replaced place is found again by the next search.
        ed_search.options = search_option::wraps;
        ed_set_search_string(U"x");
        ed_set_replace_string(U"xy");
    }
    // Gives 0 to limit - 1. The limit must not be zero, since the remainder would then be
    // undefined.
    int below(std::size_t limit) { return int(dice_() % limit); }
    std::u32string_view any_piece() { return pieces[below(std::size(pieces))]; }
    // The column is 0 to 14 whatever the length of the line, so places behind a line's end are
    // drawn too. The text needs at least one line. Braces evaluate from left to right, which fixes
    // the order of the two draws.
    text_place anywhere(const edited_text& text) { return {below(std::size_t(text.lines.count())), below(15)}; }
    void select(edited_text& text) {
        // Drawn in a statement of its own, before the other end. Nothing sorts the two, so the
        // selection may run backwards.
        const text_place from = anywhere(text);
        ed_select(text, {from, anywhere(text), below(4) == 0});
    }
    key_code any_key() { // that neither closes the text, nor leads out of it, nor asks for a file
        constexpr key_code others[] = {keycmd::exit,         keycmd::quit,         keycmd::abort_changes,
                                       keycmd::fix,          keycmd::fix_and_exit, keycmd::fix_and_stay,
                                       keycmd::save_file,    keycmd::save_file_as, keycmd::open_file,
                                       keycmd::edit,         keycmd::resume,       keycmd::previous_location,
                                       keycmd::enter,        keycmd::empty_line,   keycmd::undo_all_changes,
                                       keycmd::delete_block, keycmd::quit};
        const auto rows = keycmd_table();
        const key_code code = rows[std::size_t(below(rows.size()))].code;
        // A key from the list is thrown away and another drawn. This ends only because the table
        // also has rows whose code is not in the list.
        return std::ranges::find(others, code) == std::end(others) ? code : any_key();
    }
};

// A failed ASSERT leaves this function only and not the test that called it. The loops of both
// tests therefore ask HasFailure before they go on.
void expect_sound(const edited_text& text) {
    for (const int line : {text.cursor.line, text.selection.to().line, text.block.from, text.block.to})
        ASSERT_LT(line, text.lines.count());
    ASSERT_GE(std::min(text.cursor.line, text.cursor.column), 0);
    ASSERT_LT(text.view.top, text.lines.count());
}

// The log's lines as they were before their user changed them.
std::vector<std::u32string> written_lines(const session_log& log) {
    // Leaves out inserted lines and puts the old text in place of a changed one. With lines A, B
    // and C, where B was changed to Bx and C was inserted, the result is A, B.
    std::vector<std::u32string> lines;
    for (int line = 0; line < log.text.lines.count(); ++line) {
        // old_texts is searched by the address of the line, so this has to be a reference. A copy
        // would have another address and its old text would not be found.
        const text_line& now = log.text.lines[line];
        const auto old = log.old_texts.find(&now);
        if (!(now.marks & log_mark::inserted)) lines.push_back(old == log.old_texts.end() ? now.text : old->second);
    }
    return lines;
}

// The number of a life is also its seed, so the lives run with seeds 0 to 99.
constexpr unsigned lives = 100;
constexpr int steps = 300;

} // namespace

class key_lives : public documents {};

TEST_F(key_lives, in_the_editor_lead_back_to_the_first_text) {
    // Set back at the end of the test. That end is reached even after a failed check, because the
    // checks in the loop do not return from the test body.
    rt_no_gui = false;
    run("_←⎕FX'r←f x;a;b' 'r←x ⍝ one' ':If x' '  a←b' ':EndIf' 'L:→L'");
    run("_←⎕FIX':Namespace n' '∇ r←g y' ' r←{⍵' '  }y' '∇' 'v←1' ':EndNamespace'");
    for (unsigned life = 0; life < lives && !HasFailure(); ++life) {
        SCOPED_TRACE(life);
        user one(life);
        answering_face face;
        document& shown = *ed_open_window(one.below(2) == 0 ? U"f" : U"n");
        ed_add_face(shown, face);
        edited_text& text = shown.text;
        text.view.rows = 10, text.view.columns = 30;
        const std::string before = text_of(shown);
        for (int step = 0; step < steps && !HasFailure(); ++step) {
            // Numbers 5, 6 and 7 fall to the default, so three steps in eight press a key and each
            // other action gets one in eight.
            switch (one.below(8)) {
            case 0: type(shown, one.any_piece()); break;
            case 1: ed_paste(text, one.any_piece()); break;
            case 2: one.select(text); break;
            case 3: ed_toggle_fold(shown, one.anywhere(text).line); break;
            case 4: ed_fold_all(shown, one.below(2) == 0); break;
            default: ed_key_command(shown, one.any_key());
            }
            expect_sound(text);
        }
        // The work is done in the condition: it undoes one step after another until nothing is
        // left to undo. The comparison below then needs a history that reaches back to the first
        // step.
        while (ed_undo_redo(text, false)) {
        }
        EXPECT_EQ(text_of(shown), before);
        // The references shown and text are into the open window, so closing comes after their
        // last use. It also lets the next life open its text afresh.
        ed_close_all_windows(close_asks::never);
    }
    rt_no_gui = true;
}

TEST_F(key_lives, in_the_log_change_nothing_that_was_written) {
    for (unsigned life = 0; life < lives && !HasFailure(); ++life) {
        SCOPED_TRACE(life);
        user one(life);
        session_log log;
        // The answer written below has 36 characters, which is more than the 20 columns given
        // here.
        sess_resize(log, 5, 20);
        for (int step = 0; step < steps && !HasFailure(); ++step) {
            // True at step 0 as well, so the log has text before the first action. With 300 steps
            // this happens 15 times in a life. The written text ends in six blanks without a line
            // end, and typing begins after them.
            if (step % 20 == 0) {
                log.written(U"an answer that is longer than a line\n      ");
                sess_begin_typing(log);
            }
            // Taken after the output above, which would otherwise count as a change. It is not
            // const because older lines are added to it below.
            auto before = written_lines(log);
            switch (one.below(9)) {
            case 0: sess_paste(log, one.any_piece()); break;
            case 1: sess_type_text(log, U"typed"); break;
            case 2: one.select(log.text); break;
            case 3: sess_move_text(log, one.anywhere(log.text), one.below(2) == 0); break;
            case 4: sess_key(log, one.below(3) == 0 ? logcmd::do_again : logcmd::take_back); break;
            case 5: // the log's file is still being read
                sess_add_older_lines(log, {{U"      ⌽'older'", true}, {U"redlo"}});
                // The older lines belong in front of all others and count as written, so the
                // expected list grows in the same way.
                before.insert(before.begin(), {U"      ⌽'older'", U"redlo"});
                break;
            default: sess_key(log, one.any_key());
            }
            expect_sound(log.text);
            EXPECT_EQ(written_lines(log), before) << step;
        }
    }
}
