#include "ide/documents/edit_services.h"

#include "codes/err.h"
#include "ide/documents/document_captions.h"
#include "ide/documents/edit_keys.h"
#include "ide/documents/opening.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "session/keys/key_names.h"
#include "session/text/line_values.h"

#include <algorithm>

namespace zalvor {

namespace {

document* window_argument() {
    if (reg.right->is_character()) return ed_open_window(pock_to_u32(reg.right.get()), {.takes_focus = false});
    if (!reg.right->is_numeric()) return nullptr;
    return ed_window_by_id(
        pock_require_numeric_singleton(reg.right.value, INT32_MIN, INT32_MAX, msg::invalid_right_argument));
}

int row_of(const document& shown) { // the session has the first one
    const auto is_shown = [&](const auto& one) { return one.get() == &shown; };
    return 1 + int(std::ranges::find_if(ed_windows(), is_shown) - ed_windows().begin());
}

namespace service {
enum : std::int32_t { row = 1, kind = 2, text = 3, key = 4, outline = 5, title = 6 };
}

} // namespace

void ed_replace_text(document& shown, const slot& value) {
    edit_step step(shown.text);
    ed_clear_selection_and_block(shown.text);
    ed_replace_lines(shown.text, {0, shown.text.lines.count(), ed_lines_from_value(value)});
    ed_set_cursor(shown.text, {0, 0});
    ed_show_cursor(shown.text);
}

void ed_insert_lines_at(document& shown, int line, std::vector<std::u32string> lines) {
    edit_step step(shown.text);
    ed_clear_selection_and_block(shown.text);
    const int at = std::clamp(line, 0, shown.text.lines.count()), count = int(lines.size());
    ed_replace_lines(shown.text, {at, 0, lines_of_texts(std::move(lines))});
    ed_goto_line(shown, at + count);
}

void ed_goto_line(document& shown, int line, int lines_below_it) {
    const int last = shown.text.last_line();
    for (const int shows : {line + lines_below_it, line}) {
        ed_set_cursor(shown.text, {std::clamp(shows, 0, last), 0});
        ed_show_cursor(shown.text);
    }
}

action ibeam_edit_window() {
    document* const shown = window_argument();
    if (!shown) err_signal(err::domain);
    if (reg.left.empty()) return action::act_none;
    const temp_entry asked{reg.left.give()};
    reg.right.release();
    if (asked->item_count() == 0) err_signal(err::domain, msg::invalid_left_argument);
    const temp_entry code{pock_item_at(asked, 0)};
    const temp_entry value{asked->item_count() > 1 ? pock_item_at(asked, 1) : held{}};
    switch (pock_require_numeric_singleton(code.value, INT32_MIN, INT32_MAX, msg::invalid_left_argument)) {
    case service::row: return give(pock_from_int(row_of(*shown)));
    case service::kind: return give(pock_from_int(std::int32_t(shown->kind)));
    case service::text:
        if (!value) return give(ed_window_lines(shown->text.lines));
        ed_replace_text(*shown, value);
        break;
    case service::key:
        if (!ed_key_command(*shown, io_keycode_from_text(value.value))) err_signal(err::nonce);
        break;
    case service::outline: err_signal(err::nonce);
    case service::title: return give(pock_from_u32str(ed_caption(*shown)));
    default: break;
    }
    return action::act_none;
}

} // namespace zalvor
