/*
 * Lists the remembered answers of message boxes and deletes those the user selects. The names come
 * from the store each time the list is filled, and the labels are the only copy the page keeps, so
 * a deletion reads the names back from the labels. Its two buttons act at once and do not wait for
 * the sheet to be accepted.
 */
#include "ide/options/saved_responses.h"

#include "ide/dialogs/dialog_table.h"
#include "platform/windows/controls/view_controls.h"
#include "platform/windows/window.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/remembered.h"
#include "runtime/text/utf.h"

#include <numeric>

namespace zalvor {

namespace {

enum : int { responses = 1, select_every, delete_selected };

list_view_control& list_in(window_id page) { return *os_control<list_view_control>(dlg_item(page, responses)); }

void cfg_responses_fill(window_id page) {
    std::vector<std::u32string> names;
    for (const std::string& name : cfg_names_in("Confirmations")) names.push_back(utf32_from_utf8(name));
    list_in(page).set_items(std::move(names));
}

void cfg_response_delete(window_id page) {
    // All names are gathered first, since refilling the list makes the selected numbers
    // meaningless. They go back to UTF-8, the form in which the store gave them.
    std::vector<std::string> names;
    for (const int item : list_in(page).selected()) names.push_back(utf8_from_utf32(list_in(page).label(item)));
    for (const std::string& name : names) cfg_delete_confirmation(name);
    cfg_responses_fill(page);
}

void choose_all(window_id page) {
    std::vector<int> all(list_in(page).count());
    // With three entries this selects 0, 1 and 2; an empty list selects nothing.
    std::iota(all.begin(), all.end(), 0);
    list_in(page).select(all);
}

reply responses_procedure(message& m) {
    return m.handle([&](msg::clicked& it) {
        if (os_window_number(it.from) == select_every) choose_all(m.to);
        if (os_window_number(it.from) == delete_selected) cfg_response_delete(m.to);
    });
}

} // namespace

window_id cfg_responses_page(window_id sheet) {
    const window_id page = os_create_window({.kind = window_kind::plain, .parent = sheet}, {});
    dlg_fill(page,
             item::column(
                 {item::label(U"Questions that are no longer asked, as you wished. Delete one, and it comes "
                              U"again.")
                      .sized(60),
                  item::of(item_kind::list_view, responses),
                  item::row({item::button(select_every, U"Select &All"), item::button(delete_selected, U"&Delete")})}));
    // Pushed on the page and not on the buttons: their clicks arrive here with the button as
    // `from`.
    os_push_procedure(page, responses_procedure);
    list_view_options options;
    options.layout = list_layout::list;
    list_in(page).set_options(options);
    cfg_responses_fill(page);
    return page;
}

} // namespace zalvor
