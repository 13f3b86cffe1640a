/*
 * Carries out what programs ask of the session's window: renewing it, dropping waiting keys,
 * reading or changing the search, and choosing a file. The arguments come from the registers
 * reg.right and, for a changed search, reg.left. Where a setting can be changed, the answer is the
 * former one, so that a program can put it back.
 */
#include "ide/frame/session_ibeams.h"

#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "gui/events/box_waiting.h"
#include "ide/session/captions.h"
#include "ide/session/session_window.h"
#include "memory/regs.h"
#include "memory/values/heldlist.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "session/text/line_values.h"
#include "session/text/text_search.h"

namespace zalvor {

namespace {

constexpr int query = 0, change = 1;

// The three items stand in the order in which take_search_state reads them, so an earlier answer
// can serve as a left argument.
held search_state() {
    held_list state;
    state.push(pock_from_u32str(ed_search.wanted));
    state.push(pock_from_u32str(ed_search.replacement));
    state.push(pock_from_int(int(ed_search.options)));
    return state.finish();
}

std::u32string text_of(held value) {
    if (!value.is_pocket() || !value->is_character()) err_signal(err::domain);
    return pock_to_u32(value.get());
}

std::u32string joined_rows(const slot& value) {
    if (!value->is_array() || !value->is_character()) err_signal(err::domain);
    std::u32string text;
    for (const std::u32string& row : ed_texts_from_value(value)) text += (text.empty() ? U"" : U"\r\n") + row;
    return text;
}

// A text; or a text, its replacement and the options, of which the latter two may be left out.
void take_search_state(held state) {
    constexpr std::size_t texts = 2, most = 3;
    if (!state->is_array()) err_signal(err::domain);
    if (state->rank() != 1) err_signal(err::rank);
    // A plain text changes what is sought and leaves the replacement and the options as they are.
    if (state->is_character()) return void(ed_set_search_string(pock_to_u32(state.get())));
    const std::size_t count = state->item_count();
    if (!state->is_nested()) err_signal(err::domain);
    if (count < 1 || count > most) err_signal(err::length);
    // All values are read and checked before the first is set, so an error in the third item
    // leaves the search unchanged. With two items the replacement is taken from the second, as 2 <
    // 2 is false, and the present options stay, as 2 < 3.
    const std::u32string wanted = text_of(state->items()[0]),
                         replacement = count < texts ? ed_search.replacement : text_of(state->items()[1]);
    const unsigned options = count < most ? ed_search.options
                                          : unsigned(pock_require_numeric_singleton(
                                                state->items()[2], INT32_MIN, INT32_MAX, why::invalid_left_argument));
    ed_set_search_flags(options, ~0u);
    ed_set_replace_string(replacement);
    ed_set_search_string(wanted);
}

} // namespace

action ibeam_refresh_session() {
    swin_update_session_caption();
    evt_pump_pending_messages();
    return action::act_none;
}

action ibeam_drop_typed_ahead() {
    // An empty argument counts as 0 and turns the dropping off.
    const bool wanted = reg.right->item_count() > 0 && pock_item_int(reg.right.get(), 0, 0) != 0;
    return give(pock_bool(std::exchange(swin_drops_typed_ahead, wanted)));
}

action ibeam_search_state() {
    if (reg.right->rank() != 0) err_signal(err::rank);
    const std::int32_t asked =
        pock_require_numeric_singleton(reg.right.value, INT32_MIN, INT32_MAX, why::invalid_right_argument);
    if (asked != query && asked != change) err_signal(err::value, why::invalid_right_argument);
    // Taken before the change, since it is the answer in both cases.
    temp_entry before{search_state()};
    if (asked == change) {
        if (reg.left.empty()) err_signal(err::length);
        take_search_state(reg.left.value);
    }
    return give(before.give());
}

action ibeam_select_file() {
    const std::u32string first = joined_rows(reg.right);
    // The folder keeps its slash: '/home/a.txt' gives '/home/' and 'a.txt', and '/home/' leaves
    // the name empty. Without a slash the whole text is the name.
    const std::size_t slash = first.rfind(U'/');
    const file_box_plan plan{.folder = slash == first.npos ? U"" : first.substr(0, slash + 1),
                             .name = slash == first.npos ? first : first.substr(slash + 1)};
    const auto chosen = gui_ask_user(root_object, [&](window_id) { return os_file_box(swin_session_frame(), plan); });
    // A box that was left without a choice counts as 0, and the answer then repeats the text that
    // was given. Of several paths the first is taken.
    const bool has_chosen = chosen && !chosen->paths.empty();
    held_list answer;
    answer.push(pock_from_int(has_chosen));
    answer.push(pock_from_u32str(has_chosen ? chosen->paths.front() : first));
    return give(answer.finish());
}

} // namespace zalvor
