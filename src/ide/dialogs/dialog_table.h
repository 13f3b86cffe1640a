// Dialogs as tables: what stands in them, from top to bottom, which is also the order of the Tab key. Places and sizes
// follow from the texts, the font and the screen, and whatever has no letter of its own gets a free one.
//
//     int line = 1;
//     const int pressed = dlg_run(owner, {U"Go to Line", item::column({
//         item::pair(U"&Line", item::number(line_field).bound(line)),
//         item::buttons({item::ok(), item::cancel()})})});
//     if (pressed == dialog_button::ok) …
//
// All works by keys: Tab and the arrows, Alt with the underlined letter, Enter for the usual button, Escape.
#pragma once

#include "platform/windows/message.h"

#include <string>
#include <variant>
#include <vector>

namespace zalvor {

namespace dialog_button { // what dlg_run answers
enum : int { none = 0, ok = 1, cancel = 2 };
}

// clang-format off
enum class item_kind {
    // These hold others.
    column, row,
    grid,  // a column in which the items of all rows are aligned
    group, // a column with a caption
    // Text without a control, a line across, and room that takes what is left.
    label, separator, space,
    // Controls.
    button, check_box, radio_button, field, apl_field, number_field, text_area, list, drop_list, drop_edit, hot_key,
    colour_button, folder_list, list_view, tree_view,
    window, // any other: `make` makes it
};
// clang-format on

struct dialog_item {
    item_kind kind = item_kind::space;
    int id = 0; // os_window_number of its window; see dlg_item
    std::u32string text = {};
    std::vector<dialog_item> inside = {};
    int wide = 0, high = 0;   // at least so many characters and lines; 0: as usual
    bool grows = false;       // it takes room that is left, along with others that do
    bool keeps_width = false; // a field that is no wider than its characters need
    bool explains = false;    // a label: it stands close to what is above it
    bool enabled = true, shown = true;
    bool ends = false, usual = false, cancels = false; // of a button: it ends the dialog; Enter, Escape press it
    std::vector<std::u32string> choices = {};          // of a list
    std::function<window_id(window_id parent, int id)> make = {};

    // What it shows at first, and what receives it when the dialog ends otherwise than by Cancel: a text, a check
    // mark, or a number, which for a list is the position of what is chosen.
    std::variant<std::monostate, std::u32string*, bool*, int*> value = {};

    dialog_item bound(auto& variable) const {
        return with([&](dialog_item& i) { i.value = &variable; });
    }
    dialog_item sized(int characters, int lines = 0) const {
        return with([&](dialog_item& i) { i.wide = characters, i.high = lines; });
    }
    dialog_item growing() const {
        return with([](dialog_item& i) { i.grows = true; });
    }
    dialog_item disabled(bool now = true) const {
        return with([&](dialog_item& i) { i.enabled = !now; });
    }

  private:
    dialog_item with(auto change) const {
        dialog_item changed = *this;
        change(changed);
        return changed;
    }
};

namespace item {
using items = std::vector<dialog_item>;
dialog_item column(items inside);
dialog_item row(items inside);
dialog_item grid(items inside);
dialog_item group(std::u32string caption, items inside);
dialog_item label(std::u32string text);
dialog_item of(item_kind kind, int id, std::u32string text = {});
dialog_item number(int id);
dialog_item choice(int id, std::vector<std::u32string> choices); // a drop_list
dialog_item pair(std::u32string caption, dialog_item control);   // the caption stands before it, aligned in a grid
dialog_item button(int id, std::u32string text);                 // tells the dialog's procedure, and no more
dialog_item ending(int id, std::u32string text);                 // ends the dialog, too
dialog_item ok(std::u32string text = U"OK");
dialog_item cancel(std::u32string text = U"Cancel");
dialog_item buttons(items inside); // a row at the right edge
} // namespace item

struct dialog_table {
    std::u32string title;
    dialog_item contents;
    std::string remembered_as = {}; // its place and size are kept under this name
    int first_focus = 0;            // 0: the first that can take it
    bool letters_need_alt = false;  // even while a button has the focus
};

// `above` gets the dialog's messages first: msg::clicked, msg::text_changed, msg::selection_changed … of its items. A
// button that ends the dialog does so when its msg::clicked is passed down, so whoever finds a fault keeps it.

// Keeps the user from all other windows until it has ended: the button's number; dialog_button::none when it was closed
// otherwise, or nobody is there to answer.
int dlg_run(window_id owner, const dialog_table& table, procedure above = {});

// For a window that is no table, but is to be answered first, too: it is destroyed when it has ended, or cannot be
// waited for any longer.
void dlg_wait_for(window_id dialog, const std::function<bool()>& ended);

// Returns at once; the dialog lives until it is destroyed, as its ending buttons do.
window_id dlg_open(window_id owner, const dialog_table& table, procedure above = {});

// Puts the items into any plain window, a page of a sheet or a docked pane, and lays them out at each new size.
void dlg_fill(window_id plain, const dialog_item& contents, bool has_margin = true);
extent dlg_natural_size(window_id filled);

window_id dlg_item(window_id dialog, int id); // however deep it lies; none: there is no such item
void dlg_end(window_id dialog, int result);
void dlg_lay_out(window_id filled); // after texts have changed, or items were shown or hidden
void dlg_show_item(window_id dialog, int id, bool shown);
void dlg_enable_item(window_id dialog, int id, bool enabled); // with its caption

bool dlg_checked(window_id dialog, int id);
void dlg_check(window_id dialog, int id, bool on);
int dlg_chosen(window_id dialog, int id); // of a list; -1: nothing
void dlg_choose(window_id dialog, int id, int position);
std::u32string dlg_text(window_id dialog, int id);
void dlg_set_text(window_id dialog, int id, std::u32string_view text);

} // namespace zalvor
