/*
 * Lets APL code read and drive an edit window. The right argument tells the window and the left
 * one holds the number of a service, with a value behind it where the service takes one.
 * ibeam_edit_window takes both out of the shared registers, then gives back a number, a text or an
 * outline, or acts on the document and gives nothing.
 */
#include "ide/documents/edit_services.h"

#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "ide/documents/edit_keys.h"
#include "ide/documents/look/document_captions.h"
#include "ide/documents/look/document_outline.h"
#include "ide/documents/opening.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"
#include "session/keys/key_names.h"
#include "session/text/line_values.h"
#include "syntax/keywords.h"

#include <algorithm>

namespace zalvor {

namespace {

document* window_argument() {
    // A name opens its window without taking the focus from the user, while a number only looks
    // for a window by its id. Anything else gives null, which the caller turns into a domain
    // error.
    if (reg.right->is_character()) return ed_open_window(pock_to_u32(reg.right.get()), {.takes_focus = false});
    if (!reg.right->is_numeric()) return nullptr;
    return ed_window_by_id(
        pock_require_numeric_singleton(reg.right.value, INT32_MIN, INT32_MAX, why::invalid_right_argument));
}

int row_of(const document& shown) { // the session has the first one
    const auto is_shown = [&](const auto& one) { return one.get() == &shown; };
    // Counts from 1: the first entry of ed_windows gives 1, the third gives 3.
    return 1 + int(std::ranges::find_if(ed_windows(), is_shown) - ed_windows().begin());
}

std::u16string keyword_text(const outline_keyword& keyword) {
    const keyword_row* const row = tok_keyword_row(keyword.code);
    // A code without a row, as for a block that lacks the keyword, gives an empty text, so the
    // item keeps its place in the row.
    return row ? std::u16string(row->display) : std::u16string();
}

// A row for each block: its name, lines and keywords, where these begin, its parts, its depth and what kind of member
// it is.
held outline_rows(document& shown) {
    held_list rows;
    // Each row has ten items in a fixed order, by which APL code picks them: the name, two line
    // numbers, two keywords and five more numbers.
    for (const outline_block& block : ed_outline(shown)) {
        held_list row;
        row.push(block.name.empty() ? pock_empty_text() : pock_from_u32str(block.name));
        for (const int line : {block.first_line(), block.last_line()}) row.push(pock_from_int(line));
        for (const outline_keyword& keyword : {block.opener, block.closer})
            row.push(pock_from_wstr(keyword_text(keyword)));
        for (const int number :
             {block.opener.column, block.closer.column, int(block.parts.size()), int(block.depth), int(block.member)})
            row.push(pock_from_int(number));
        rows.push(row.finish());
    }
    // Asked before finish() ends the list. An empty result still has an item 0, its prototype, and
    // that is what gets replaced below.
    const bool none = rows.empty();
    const held all = rows.finish();
    if (none) pock_install(all->items()[0], reg.empty_numeric); // the prototype
    return all;
}

void ed_replace_text(document& shown, const slot& value) { // in one step of undo; the user sees it as changed
    {
        // The step lasts as long as the inner braces, so it is complete before the caption is
        // renewed.
        edit_step step(shown.text);
        // Selection, block and cursor could point at lines that the new text doesn't have, so the
        // first two go before the lines are replaced and the cursor returns to the start.
        ed_clear_selection_and_block(shown.text);
        ed_replace_lines(shown.text, {0, shown.text.lines.count(), ed_lines_from_value(value)});
        ed_set_cursor(shown.text, {0, 0});
        ed_show_cursor(shown.text);
    }
    ed_update_caption(shown);
}

namespace service {
// APL code passes these numbers, so their values have to stay.
enum : std::int32_t { row = 1, kind = 2, text = 3, key = 4, outline = 5, title = 6 };
}

} // namespace

action ibeam_edit_window() {
    // The window is found before the left argument is looked at, so a name opens its window even
    // when no service is asked for.
    document* const shown = window_argument();
    if (!shown) err_signal(err::domain);
    if (reg.left.empty()) return action::act_none;
    // The argument moves out of its register into a temporary that frees it on leaving. The right
    // one can go already, since the window is known.
    const temp_entry asked{reg.left.give()};
    reg.right.release();
    if (asked->item_count() == 0) err_signal(err::domain, why::invalid_left_argument);
    const temp_entry code{pock_item_at(asked, 0)};
    // A missing value stays empty and decides what a service does: 3 alone reads the text, 3 with
    // a second item replaces it.
    const temp_entry value{asked->item_count() > 1 ? pock_item_at(asked, 1) : held{}};
    switch (pock_require_numeric_singleton(code.value, INT32_MIN, INT32_MAX, why::invalid_left_argument)) {
    case service::row: return give(pock_from_int(row_of(*shown)));
    case service::kind: return give(pock_from_int(std::int32_t(shown->kind)));
    case service::text:
        if (!value) return give(ed_window_lines(shown->text.lines));
        ed_replace_text(*shown, value);
        break;
    case service::key:
        if (!value) err_signal(err::domain, why::invalid_left_argument);
        // The command may close the document, so nothing after it uses the pointer.
        if (!ed_key_command(*shown, io_keycode_from_text(value.value))) err_signal(err::nonce);
        break;
    case service::outline: return give(outline_rows(*shown));
    case service::title: return give(pock_from_u32str(ed_caption(*shown)));
    default: break;
    }
    return action::act_none;
}

} // namespace zalvor
