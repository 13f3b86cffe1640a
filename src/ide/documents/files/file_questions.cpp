/*
 * Asks the user what to do where an edited text and its file meet, and remembers answers if he
 * wishes. Questions with two buttons pass through answer_to, which tries a kept answer, then a
 * box, and stores what was pressed if the check box is set. src_ask_save_choice builds a longer
 * box from the choices that fit the text and keeps its answer by the extension of the file. Boxes
 * may go unanswered, so each call of ed_ask also names the result for that case.
 */
#include "ide/documents/files/file_questions.h"

#include "data/source/source_links.h"
#include "ide/documents/text_at_work.h"
#include "platform/process.h"
#include "platform/windows/typed_ahead.h"
#include "runtime/files/file_names.h"
#include "runtime/settings/cmdline.h"
#include "runtime/settings/remembered.h"
#include "runtime/text/utf.h"
#include "runtime/version.h"

#include <cstdio>
#include <ranges>

namespace zalvor {

namespace {

constexpr const char* overwrite_key = "OverwriteChangedFile";

std::u32string quoting(std::u32string_view before, std::u32string_view name, std::u32string_view behind) {
    return std::u32string(before).append(U"\"").append(name).append(U"\"").append(behind);
}

// Settings keep the numbers that such buttons have always had.
struct answer_button {
    std::u32string_view caption;
    int kept;
};
constexpr answer_button yes{U"&Yes", 6}, no{U"&No", 7}, ok{U"OK", 1}, cancel{U"Cancel", 2};

struct remembered_question {
    std::string key;
    std::u32string title, text;
    box_icon icon = box_icon::question;
    answer_button first = yes, second = no;
    // Makes the second button the default one, and its answer the one that counts when nobody can
    // be asked.
    bool second_is_usual = false;
};

std::optional<int> kept_answer_to(const std::string& key) {
    // While a client is asked, kept answers are passed over and the question is put again.
    return ed_client_is_asked ? std::nullopt : cfg_get_confirmation(key);
}

struct answer_given {
    // was_asked is false when the answer came from the settings or because nobody was there;
    // src_ask_keep_errors relies on the difference.
    bool is_first, was_asked;
};
answer_given answer_to(const document* about, const remembered_question& question) {
    // Any kept number other than that of the first button counts as the second: for a question
    // with Yes and No, 6 gives true and 7 gives false.
    if (const auto kept = kept_answer_to(question.key)) return {*kept == question.first.kept, false};
    const bool is_yes = question.first.kept == yes.kept;
    message_box_plan plan{.title = question.title,
                          .text = question.text,
                          .icon = question.icon,
                          .buttons = {std::u32string(question.first.caption), std::u32string(question.second.caption)},
                          .default_button = question.second_is_usual,
                          .escape_button = 1,
                          .remembered_as = question.key};
    // A question with Yes is asked, while one with OK is only a message, and the check box is
    // worded to match.
    plan.check_box = is_yes ? U"&Do not ask this question again" : U"&Do not show this message again";
    constexpr int nobody = -1;
    const box_choice pressed = ed_ask(about, plan, nobody);
    // Nobody has pressed a button, so the usual answer counts and nothing is stored. For
    // overwriting a file that is No; for the change to UTF-8, which has no usual second button, it
    // is Yes.
    if (pressed.button == nobody) return {!question.second_is_usual, false};
    const int kept = pressed.button == 0 ? question.first.kept : question.second.kept;
    // Cancel isn't kept even with the check box set, for it would then refuse the action from now
    // on without a word. A No can be kept.
    if (pressed.checked && kept != cancel.kept) cfg_set_confirmation(question.key, kept);
    return {pressed.button == 0, true};
}
bool first_was_pressed(const document* about, const remembered_question& question) {
    return answer_to(about, question).is_first;
}

std::u32string extension_of(std::u32string_view file) {
    // Without a separator find_last_of gives npos, and adding 1 wraps it to 0, so the whole string
    // is the name.
    const std::u32string_view name = file.substr(file.find_last_of(U"/\\") + 1);
    const std::size_t dot = name.rfind(U'.');
    // The last dot counts, so "a.tar.gz" gives ".gz". A name such as ".profile", with its only dot
    // in front, has no extension, and ".." needs a test of its own because its last dot is at 1.
    return std::u32string(dot == 0 || dot == name.npos || name == U".." ? std::u32string_view() : name.substr(dot));
}

std::string save_option_key(std::u32string_view file) {
    // Files without an extension share one key, which ends at the colon.
    return "SaveFileOptionsExtension:" + utf8_from_utf32(extension_of(file));
}

std::u32string time_text(std::int64_t milliseconds) {
    constexpr std::int64_t ticks_in_a_millisecond = 10'000;
    // The clock function counts in units of 100 nanoseconds, so one second, 1000 milliseconds,
    // becomes 10,000,000 of them.
    const local_time t = os_local_time(milliseconds * ticks_in_a_millisecond);
    // The usual text, as in "09:05:00 on 03/02/2024", takes 22 characters and the closing zero,
    // and snprintf would cut a longer one.
    char text[40];
    std::snprintf(text, sizeof text, "%02d:%02d:%02d on %02d/%02d/%04d", t.hour, t.minute, t.second, t.day, t.month,
                  t.year);
    return utf32_from_utf8(text);
}

struct offered_choice {
    // A set of save_choice bits, so that one button can both write the file and fix the code.
    int value;
    std::u32string_view caption, explained;
};

// The order matters beyond the look of the box: the first choice is also the one taken when nobody
// can answer.
std::vector<offered_choice> choices_for(const save_question& asked) {
    using namespace save_choice;
    std::vector<offered_choice> offered;
    // Without a file there is nothing to write or to discard, so only the workspace and closing
    // are offered.
    if (asked.file.empty()) {
        if (asked.may_fix) offered.push_back({fixes, U"Fix as code in the workspace", {}});
        if (asked.may_be_variable) offered.push_back({becomes_variable, U"Save as text in the workspace", {}});
        offered.push_back({closes, U"Close the window", {}});
        return offered;
    }
    if (asked.may_fix)
        offered.push_back(
            {writes | fixes, U"Fix as code in the workspace", U"Create objects in the workspace, and update the file"});
    if (asked.may_be_variable)
        offered.push_back({writes | becomes_variable, U"Save as text in the workspace",
                           U"Create text variable in the workspace, and update the file"});
    // Taken after the choices above are in, since adding to the vector can make an earlier
    // iterator invalid. Code gets the order fix, variable, file, discard; a text that can't be
    // fixed gets file, variable, discard.
    const auto place = asked.may_fix ? offered.end() : offered.begin(); // a text's place is its file
    offered.insert(place, {writes, U"Only save file to disk", U"This won't affect the contents of the workspace"});
    offered.push_back({discards, U"Discard changes", {}});
    return offered;
}

std::u32string told_as_lost(const std::vector<std::u32string>& names) {
    constexpr std::size_t most_named = 10; // the buttons below them stay in sight
    constexpr std::u32string_view lost = U" will no longer be in the file";
    std::u32string text;
    for (const std::u32string& name : names | std::views::take(most_named)) text += quoting(U"\n", name, lost);
    // Twelve names give ten lines of their own and then "and 2 more".
    if (names.size() > most_named)
        text.append(U"\nand ").append(utf32_digits(names.size() - most_named)).append(U" more").append(lost);
    return text;
}

// Whether the choice is meant, after what else it brings.
bool is_confirmed(const document& about, const save_question& asked, int choice) {
    // The warning concerns only a text that goes both to the file and into a variable. Cancel ends
    // the matter here, before the question about overwriting comes up.
    if (choice & save_choice::becomes_variable && choice & save_choice::writes &&
        !first_was_pressed(&about,
                           {.key = "SaveAsTextWarning",
                            .title = product_title,
                            .text = U"Saving as text will not update the file on subsequent edits of the variable",
                            .icon = box_icon::warning,
                            .first = ok,
                            .second = cancel}))
        return false;
    // Overwriting is asked about only if the file has changed meanwhile, and discarding the text
    // needs no leave to overwrite.
    return !asked.has_changed || choice & save_choice::discards || src_ask_overwrite(&about, asked.file);
}

// Who knows the question answers it by Enter before it shows.
box_choice ask_or_take_enter(const document& about, const message_box_plan& plan, int unasked) {
    const user_has_text meanwhile(user_has_text::when_he_rests_or_enters);
    // An Enter typed beforehand stands for the default button with the check box clear, so it
    // can't store an answer for later.
    if (meanwhile.has_entered()) return {plan.default_button, false};
    const os_answering command(os_here()); // so what he presses while it opens is for it
    return ed_ask(&about, plan, unasked);
}

// Where nothing but a file is edited.
int ask_save_changes(const document& about, const save_question& asked) {
    // These are the places of the buttons below, and in this function they hide the answer buttons
    // of the same names. Yes also stands for an unanswered box.
    enum { yes, no, cancel };
    const int pressed = ed_ask(&about,
                               {.title = U"Zalvor Editor",
                                .text = quoting(U"Save changes to ", asked.file, U"?"),
                                .icon = box_icon::question,
                                .buttons = {U"&Yes", U"&No", U"Cancel"},
                                .escape_button = cancel},
                               yes)
                            .button;
    if (pressed == no) return save_choice::discards;
    // Whoever refuses to overwrite a changed file has cancelled: the text is neither written nor
    // discarded.
    return pressed == yes && is_confirmed(about, asked, save_choice::writes) ? save_choice::writes
                                                                             : save_choice::cancels;
}

} // namespace

bool src_ask_overwrite(const document* about, std::u32string_view name) {
    return first_was_pressed(
        about, {.key = overwrite_key,
                .title = product_title,
                .text = quoting(U"The file ", name, U" has changed since it was read. Do you want to overwrite it?"),
                .second_is_usual = true});
}

bool src_ask_create_file(const document* about, std::u32string_view name) {
    return first_was_pressed(about, {.key = "CreateNonExistentTextFiles",
                                     .title = product_title,
                                     .text = quoting(U"The file ", name, U" does not exist. Do you want to create it?"),
                                     .second_is_usual = true});
}

bool src_ask_encode_utf8(const document* about, std::u32string_view name) {
    return first_was_pressed(
        about, {.key = "EncodeToUTF8",
                .title = std::u32string(name),
                .text = U"The file cannot be written with the specified encoding, do you want to save as UTF-8?"});
}

std::optional<bool> src_ask_keep_errors(const document* about, std::u32string_view first_error) {
    const answer_given given =
        answer_to(about, {.key = "IgnoreClassErrors",
                          .title = product_title,
                          .text = U"There have been errors fixing the class.\nDo you want to save anyway?\n\n" +
                                  std::u32string(first_error),
                          .second_is_usual = true});
    // Nothing is returned if the errors are to be refused without anyone having been asked now, be
    // it by a kept No or because nobody was there. A kept Yes gives true, and a pressed No gives
    // false.
    if (!given.is_first && !given.was_asked) return {};
    return given.is_first;
}

changed_file src_ask_changed_file(std::u32string_view name, std::int64_t written) {
    // In the order of the buttons, since the place of the pressed one is the index.
    constexpr changed_file answers[] = {changed_file::use, changed_file::browse, changed_file::keep_out};
    const message_box_plan plan{.title = std::u32string(name),
                                .text = quoting(U"The file ", name, U" has changed since it was read\n") +
                                        U"The previous version was dated " + time_text(written),
                                .icon = box_icon::question,
                                .buttons = {U"Use the contents of the modified file", U"Browse for a different file",
                                            U"Continue without the text from the file"},
                                .escape_button = 2,
                                // Even without texts these make the long buttons stand one below the other.
                                .explained = {U"", U"", U""}};
    // Escape and an unanswered box both lead to index 2, so the text from the file is kept out
    // unless someone decides otherwise.
    return answers[ed_ask(nullptr, plan, 2).button];
}

int src_ask_save_choice(const document& about, const save_question& asked) {
    // Where the program was started as an editor the workspace choices don't arise, and a plain
    // question about the file will do.
    if (rt_switches.opens == first_window::editor) return ask_save_changes(about, asked);
    const std::u32string extension = extension_of(asked.file);
    // A file that has changed or gone is news that a kept answer would hide, so then none is used
    // and none can be stored. A text without a file has no extension to store it under.
    const bool may_remember = !asked.file.empty() && !asked.has_changed && !asked.has_gone;
    const auto kept = may_remember ? kept_answer_to(save_option_key(asked.file)) : std::nullopt;
    // Only a kept answer that fixes without writing is turned down for a text that can't be fixed;
    // writes together with fixes passes, because the file still takes the text.
    const bool can_be_done = asked.may_fix || kept != save_choice::fixes; // else the text would be nowhere
    // A kept answer that writes is also set aside when names would vanish from the file, so that
    // the user sees which ones.
    const bool loses_unasked = kept && *kept & save_choice::writes && !asked.loses.empty();
    if (kept && can_be_done && !loses_unasked) return *kept;

    const std::vector<offered_choice> offered = choices_for(asked);
    message_box_plan plan{.title = std::u32string(product_title) + U" Overwrite file",
                          .text = U"Save file content:",
                          .icon = box_icon::question,
                          .buttons = {}};
    if (asked.has_changed)
        plan.text += quoting(U"\nThe file ", asked.file, U" has changed since it was read");
    else if (asked.has_gone)
        plan.text +=
            quoting(U"\nThere is no file ", nf_apl_name(src_full_path(asked.file)), U" any more: it is made anew");
    else
        plan.text += U'\n' + asked.file;
    plan.text += told_as_lost(asked.loses);
    // Buttons are added in the order of the choices, so a button's place is also the index of its
    // choice. Cancel comes behind them: with four choices it is button 4, and it has to be told
    // apart before the lookup.
    for (const offered_choice& choice : offered) {
        plan.buttons.emplace_back(choice.caption);
        plan.explained.emplace_back(choice.explained);
    }
    plan.buttons.emplace_back(U"Cancel");
    plan.escape_button = int(offered.size());
    if (may_remember) {
        plan.check_box = extension.empty()
                             ? std::u32string(U"Save this response for all files with no extension")
                             : quoting(U"Save this response for all files with a ", extension, U" extension");
        plan.remembered_as = save_option_key(asked.file);
    }
    constexpr int nobody = -1;
    // Whoever takes back his choice at a further question returns to this box and can choose
    // again.
    for (;;) {
        const bool tells_news = asked.has_changed || asked.has_gone || !asked.loses.empty(); // which he must read
        // An Enter typed ahead may answer the plain question, but not one that tells about a
        // changed or missing file or lost names.
        const box_choice pressed = tells_news ? ed_ask(&about, plan, nobody) : ask_or_take_enter(about, plan, nobody);
        if (pressed.button == plan.escape_button) return save_choice::cancels;
        const int choice = offered[pressed.button == nobody ? 0 : std::size_t(pressed.button)].value;
        const bool is_meant = is_confirmed(about, asked, choice);
        // Stored only once the choice is confirmed, or one that was taken back would be used for
        // later files.
        if (is_meant && pressed.checked) src_keep_save_choice(asked.file, choice);
        if (is_meant) return choice;
        if (pressed.button == nobody) return save_choice::cancels; // it would be the same for ever
    }
}

std::optional<int> src_kept_save_choice(std::u32string_view file) {
    // Reads the settings directly and not through kept_answer_to, so the answer is found even
    // while a client is asked.
    return cfg_get_confirmation(save_option_key(file));
}

void src_keep_save_choice(std::u32string_view file, std::optional<int> choice) {
    // Passing no choice forgets the kept one, so files with this extension are asked about again.
    if (choice)
        cfg_set_confirmation(save_option_key(file), *choice);
    else
        cfg_delete_confirmation(save_option_key(file));
}

std::u32string src_ask_variable_name(const document& about, std::u32string_view title) {
    std::optional<std::u32string> typed;
    {
        // The inner braces end this before the message below is shown.
        const user_has_text meanwhile;
        ed_tell_faces(about, [&](document_face& face) {
            // The document may be shown by several faces; as soon as one of them has given a text,
            // the others aren't asked.
            if (!typed) typed = face.type_text(title, U"Name of variable to save as");
        });
    }
    // Giving up returns an empty name without a message. A text that can't be a name also comes
    // back empty, but is explained first, so the caller has only the empty case to test.
    if (!typed || ns_is_name(utf16_from_utf32(*typed))) return typed.value_or(std::u32string());
    ed_message(&about, U"\"" + *typed + U"\" cannot be the name of a variable");
    return {};
}

} // namespace zalvor
