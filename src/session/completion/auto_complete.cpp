/*
 * Finds what may complete the word at a cursor, puts it in order and remembers what was chosen.
 * sess_ac_query builds an offer from the line; sess_ac_insert and sess_ac_common_part then take
 * that same offer with an index into its sorted candidates. Only sess_ac_insert adds to the
 * history, from which the next query preselects. The first i-beam runs the same search for APL
 * code, but without the sorting and the history.
 */
#include "session/completion/auto_complete.h"

#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "core/doors/callin.h"
#include "memory/values/heldlist.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "runtime/settings/session_options.h"
#include "runtime/text/utf.h"
#include "spaces/space.h"
#include "syntax/source/source_scan.h"

#include <algorithm>
#include <list>

namespace zalvor {

namespace {

struct remembered_choice {
    std::u32string word;
    std::u16string chosen;
};
std::list<remembered_choice> choices; // the latest first

// A choice made for a longer word counts for its beginning too: what was chosen for "abc" is found
// for "ab", but not the other way round. The latest such choice wins, as the list starts with it.
const remembered_choice* sess_ac_history_find(std::u32string_view word) {
    const auto found = std::ranges::find_if(choices, [=](const auto& c) { return c.word.starts_with(word); });
    return found == choices.end() ? nullptr : &*found;
}

void remember(const std::u32string& word, const std::u16string& chosen) {
    // Once the history is switched off, the next choice empties it.
    if (!cfg_options.complete_history) return choices.clear();
    // A word keeps one entry. Choosing again for it replaces the old choice and moves the word to
    // the front.
    std::erase_if(choices, [&](const remembered_choice& c) { return c.word == word; });
    choices.push_front({word, chosen});
    // A negative size counts as 0, which leaves nothing remembered.
    const std::size_t most = std::max(cfg_options.complete_history_size, 0);
    while (choices.size() > most) choices.pop_back();
}

// Recent workspaces come after everything else and compare equal among themselves, so a stable
// sort keeps the order in which they were found. The others compare without regard to case; foo
// and FOO are equal and also keep their order.
bool comes_first(const completion_candidate& a, const completion_candidate& b) {
    if (!a.workspace.empty() || !b.workspace.empty()) return a.workspace.empty() && !b.workspace.empty();
    const auto letter = [](char16_t c) { return scan_upper_case(c); };
    return std::ranges::lexicographical_compare(a.text, b.text, {}, letter, letter);
}

bool is_control(char32_t c) { return c < U' '; }

// ⍵ of 2020⌶: a text, or where its cursor is, what may complete it, and the text.
struct typed_text {
    std::u32string text;
    std::size_t cursor;
    std::uint32_t context = completing::names | completing::in_session;
};

bool is_whole_number(held value) {
    using enum element_type;
    if (!value->is_array() || !value->is_plain() || value->item_count() != 1) return false;
    const element_type stored = value->element();
    return stored == boolean || stored == int8 || stored == int16 || stored == int32;
}

std::u32string simple_text(held value) {
    if (!value->is_array() || !value->is_character() || value->rank() > 1) err_signal(err::domain);
    return pock_to_u32(value.get());
}

typed_text typed_text_argument() {
    const held given = reg.right.value;
    if (!given->is_array() || given->rank() != 1) err_signal(err::rank);
    if (!given->is_nested()) {
        std::u32string text = simple_text(given);
        return {text, text.size()};
    }
    const word count = given->item_count();
    // The text is the last item in both forms. With three items the cursor and the context come
    // before it, and either keeps its default if it is not a single whole number.
    if (count != 1 && count != 3) err_signal(err::length);
    const held* const items = given->items();
    typed_text typed{simple_text(items[count - 1]), 0};
    typed.cursor = typed.text.size();
    if (count == 1) return typed;
    if (is_whole_number(items[0])) {
        const std::int32_t cursor = pock_item_int(items[0].get(), 0, 0);
        if (cursor < 0 || std::size_t(cursor) > typed.text.size()) err_signal(err::domain);
        if (cursor > 0) typed.cursor = cursor; // 0 means the end of the text, too
    }
    if (is_whole_number(items[1])) typed.context = pock_item_int(items[1].get(), 0, 0);
    return typed;
}

enum class wanted_result { word = 1, of_word, of_text };

wanted_result wanted_answer() {
    if (reg.left.empty()) return wanted_result::of_text;
    if (reg.left->rank() > 0) err_signal(err::rank);
    if (!reg.left->is_numeric()) err_signal(err::domain);
    // The checked range of 1 to 3 matches the values of wanted_result, so both have to change
    // together.
    return wanted_result(pock_require_numeric_singleton(reg.left.value, 1, 3, why::invalid_left_argument));
}

held as_array(const completion_result& found) {
    std::vector<std::u16string> texts;
    for (const completion_candidate& candidate : found.candidates) texts.push_back(candidate.text);
    held_list both;
    both.push(pock_from_int64(found.replaced));
    both.push(pock_from_texts(texts));
    return both.finish();
}

} // namespace

completion_offer sess_ac_query(std::u32string_view line, std::size_t cursor, std::uint32_t context,
                               std::span<const std::u32string> own_names) {
    completion_offer offer;
    const completion_word typed = ed_completion_prefix(line, cursor, context);
    if (!typed.text) return offer;
    offer.word = *typed.text;
    {
        const exec_context aside;
        // After an error whatever was found so far is dropped, including the count of own names on
        // which the sorting below relies.
        if (err_guard([&] { offer.found = sess_ac_find_candidates(offer.word, typed.context, own_names); }) != 0)
            offer.found = {};
    }
    auto& candidates = offer.found.candidates;
    // The names from the text itself are sorted apart from the rest and so stay in front. The
    // position comes from found.own and has to be taken after the search has settled.
    const auto others = candidates.begin() + std::ptrdiff_t(offer.found.own);
    std::stable_sort(candidates.begin(), others, comes_first);
    std::stable_sort(others, candidates.end(), comes_first);
    const remembered_choice* const before = sess_ac_history_find(offer.word);
    if (!before) return offer;
    const auto same = std::ranges::find(candidates, before->chosen, &completion_candidate::text);
    // If the remembered choice is not among the candidates now, the first one stays preselected.
    if (same != candidates.end()) offer.preselected = same - candidates.begin();
    return offer;
}

// The index must lie within the offer's candidates; it is not checked.
std::u32string sess_ac_insert(const completion_offer& offer, std::size_t chosen) {
    const completion_candidate& candidate = offer.found.candidates[chosen];
    remember(offer.word, candidate.text);
    // Only what is missing gets typed: for "fo" and the candidate foobar this is "obar".
    std::u32string typed = utf32_from_utf16(candidate.text).substr(offer.found.replaced);
    if (!candidate.workspace.empty()) // )LOAD /home/ann/my work is typed with quotes around the path
        typed = typed.substr(0, typed.find(U' ')) + U" \"" + utf32_from_utf8(candidate.workspace) + U'"';
    std::erase_if(typed, is_control); // such as a line feed in the name of a file
    return typed;
}

std::u32string sess_ac_common_part(const completion_offer& offer, std::size_t chosen) {
    const auto& candidates = offer.found.candidates;
    if (chosen + 1 >= candidates.size()) return {};
    const std::u32string one = utf32_from_utf16(candidates[chosen].text);
    const std::u32string next = utf32_from_utf16(candidates[chosen + 1].text);
    const std::size_t common = std::size_t(std::ranges::mismatch(one, next).in1 - one.begin());
    // With "fo" typed, foobar and foobaz share five characters and give "oba". The maximum matters
    // where the two differ earlier, as Foo and foo do: the second substr would otherwise start
    // beyond the end and throw.
    return one.substr(0, std::max(common, offer.found.replaced)).substr(offer.found.replaced);
}

action sess_ac_ibeam() {
    const wanted_result wanted = wanted_answer();
    typed_text typed = typed_text_argument();
    // For of_word the argument is already the word to complete, so it is searched as given, with
    // the context as given.
    if (wanted != wanted_result::of_word) {
        completion_word found = ed_completion_prefix(typed.text, typed.cursor, typed.context);
        typed.context = found.context;
        typed.text = std::move(found.text).value_or(U"");
    }
    if (wanted == wanted_result::word) return give(pock_from_u32str(typed.text));
    // The search may enter another space to look behind a dot; this guard lives until the result
    // has been made.
    const space_guard back;
    return give(
        as_array(typed.text.empty() ? completion_result{} : sess_ac_find_candidates(typed.text, typed.context)));
}

action sess_ac_ibeam_set_user_commands() {
    if (!reg.right->is_nested()) err_signal(err::domain);
    std::vector<std::u16string> commands;
    for (word i = 0; i < reg.right->item_count(); ++i) {
        const held item = reg.right->items()[i];
        if (!item->is_array() || !item->is_character()) err_signal(err::domain);
        commands.push_back(pock_to_u16(item.get()));
    }
    // The swap comes after every item has been checked, so a domain error leaves the earlier
    // commands in force. Afterwards the local list holds those earlier ones for the answer.
    std::swap(commands, sess_ac_user_commands());
    return give(pock_from_texts(commands));
}

} // namespace zalvor
