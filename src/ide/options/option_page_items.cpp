/*
 * Builds the pages of the option sheet from the table of option rows, and carries values between
 * their controls and text. A row's place in the table gives the number of its control, so the way
 * from one to the other needs no further bookkeeping. cfg_page_make lays out the groups, shows the
 * values, and last enables what depends on boxes, since that reads the boxes as shown. Reading and
 * showing go by the kind of the row and must agree on how a value is written.
 */
#include "ide/options/option_page_items.h"

#include "ide/colours/schemes.h"
#include "ide/dialogs/dialog_letters.h"
#include "ide/dialogs/folder_list.h"
#include "ide/dialogs/key_field.h"
#include "ide/dialogs/number_fields.h"
#include "ide/options/printer_choice.h"
#include "parts/dialogs/stock_boxes.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/window.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/text/utf.h"

#include <algorithm>
#include <set>

namespace zalvor {

namespace {

using enum option_kind;

// The control for cfg_option_rows()[i] has the number first_row + i. A button beside it has browse_buttons more.
constexpr int first_row = 100, browse_buttons = 10000;
constexpr int longest_column = 14; // lines, above which a page gets two columns
// What a folder list counts for when the columns are balanced.
constexpr int folder_list_lines = 5;

// The row must be the element of the table itself, for a copy would give a meaningless difference.
// The row at index 2 has the control 102, and its button is 10102.
int id_of(const option_row& row) { return first_row + int(&row - cfg_option_rows().data()); }

std::u32string caption_of(const option_row& row) { return dlg_plain_caption(row.caption); }

std::vector<std::u32string> apl_faces() {
    // Only faces of fixed width are offered.
    std::vector<std::u32string> faces;
    for (const font_plan& face : os_font_faces())
        if (face.fixed) faces.push_back(face.face);
    return faces;
}

dialog_item control_for(const option_row& row) {
    const int id = id_of(row);
    switch (row.kind) {
    case whole_number:
    case zero_or_one: return item::of(item_kind::number_field, id).sized(6);
    case decimal:
    case size: { // such as 512M
        dialog_item made = item::of(item_kind::field, id);
        made.keeps_width = true;
        return made.sized(row.kind == decimal ? 6 : 10);
    }
    case apl_text: return item::of(item_kind::apl_field, id);
    case folders: return item::of(item_kind::folder_list, id);
    case hot_key: return item::of(item_kind::hot_key, id).sized(18);
    case full_script: return item::choice(id, {U"Only Functions", U"Everything"});
    case colour_scheme: return item::choice(id, ide_scheme_names()).sized(18);
    case printer:
        return item::row({item::choice(id, sprn_printers()).sized(24), item::button(id + browse_buttons, U"Setup")});
    case font_face: {
        dialog_item made = item::of(item_kind::drop_edit, id);
        made.choices = apl_faces();
        return made.sized(24);
    }
    case file: return item::row({item::of(item_kind::field, id), item::button(id + browse_buttons, U"Browse")});
    default: return item::of(item_kind::field, id);
    }
}

dialog_item item_for(const option_row& row) {
    if (row.kind == check_box) return item::of(item_kind::check_box, id_of(row), caption_of(row));
    if (row.kind == radio_button) return item::of(item_kind::radio_button, id_of(row), caption_of(row));
    // Boxes and radio buttons carry their caption themselves. Other controls get it as a label in
    // front, or stand alone if there is none.
    return row.caption.empty() ? control_for(row) : item::pair(caption_of(row), control_for(row));
}

// What follows a box and has no caption of its own stands beside it.
bool stands_beside(const option_row& row) {
    // A folder list takes several lines, so it gets a place of its own.
    return row.caption.empty() && !row.needs.box.empty() && row.kind != folders;
}

struct page_group {
    std::u32string caption;
    item::items items;
};

// Rows are taken in the order of the table, and a heading opens a new group. The first row offered
// on a page must therefore be a heading with a caption, or there is no group to add to.
std::vector<page_group> groups_of(option_page page, const row_filter& offered) {
    std::vector<page_group> groups;
    for (const option_row& row : cfg_option_rows()) {
        // A heading without a caption opens no group; the rows after it join the group before.
        if (row.page != page || (row.kind == heading && row.caption.empty()) || !offered(row)) continue;
        if (row.kind == heading) {
            groups.push_back({std::u32string(row.caption), {}});
        } else if (stands_beside(row)) {
            // The row joins the last item in the group, so its box must come directly before it
            // among the rows offered.
            dialog_item& box = groups.back().items.back();
            box = item::row({box, control_for(row)});
        } else {
            groups.back().items.push_back(item_for(row));
        }
    }
    // A heading remains without items when the filter has kept back all its rows.
    std::erase_if(groups, [](const page_group& group) { return group.items.empty(); });
    return groups;
}

int lines_of(const page_group& group) { // with its caption
    // Starts at 1 for the caption: three check boxes make 4 lines, a folder list alone 6.
    int lines = 1;
    for (const dialog_item& item : group.items) lines += item.kind == item_kind::folder_list ? folder_list_lines : 1;
    return lines;
}

dialog_item contents_of(option_page page, const row_filter& offered) {
    std::vector<page_group> groups = groups_of(page, offered);
    int all = 0, placed = 0;
    for (const page_group& group : groups) all += lines_of(group);
    item::items columns[2];
    for (page_group& group : groups) {
        const int lines = lines_of(group);
        // A group goes right if its middle lies beyond half of all lines. With groups of 6, 5 and
        // 7, `all` is 18: 6 and 12 + 5 = 17 don't exceed 19, but 22 + 7 = 29 does, so the third
        // goes right. The left side only grows, so later groups follow and the order is kept. The
        // first group always stays left.
        const bool to_the_right = all > longest_column && 2 * placed + lines > all + 1;
        placed += lines;
        columns[to_the_right].push_back(item::group(group.caption, {item::grid(std::move(group.items))}));
    }
    if (columns[1].empty()) return item::column(std::move(columns[0]));
    const dialog_item between = item::label(U"").sized(1);
    return item::row({item::column(std::move(columns[0])), between, item::column(std::move(columns[1]))});
}

void browse_file(window_id page, const option_row& row) {
    // The present entry is split at its last slash: "/a/b.txt" opens the folder "/a" with the name
    // "b.txt". Without a slash the whole of it is the name.
    const window_id field = cfg_page_control(page, row);
    const std::u32string now = os_text(field);
    const std::size_t slash = now.rfind(U'/');
    const auto chosen = dlg_answer_of(os_file_box(page, {.purpose = file_purpose::save,
                                                         .title = std::u32string(row.caption),
                                                         .folder = slash == now.npos ? U"" : now.substr(0, slash),
                                                         .name = now.substr(slash == now.npos ? 0 : slash + 1)}));
    // The page can be destroyed while the file box is open, so the field is tested before it is
    // written to.
    if (chosen && os_is_window(field)) os_set_text(field, chosen->paths.front());
}

reply page_procedure(message& m) {
    return m.handle([&](msg::clicked& it) -> reply {
        // Undoes the numbering of the buttons: 10102 gives row 2. An option's own control comes
        // out negative, and its click is passed on.
        const int row = os_window_number(it.from) - browse_buttons - first_row;
        if (row < 0) return m.pass();
        const option_row& chosen = cfg_option_rows()[row];
        // Only printer and file rows are given such a button, so whatever isn't a printer is a
        // file.
        if (chosen.kind == printer)
            sprn_set_up_printer(m.to, os_text(cfg_page_control(m.to, chosen)));
        else
            browse_file(m.to, chosen);
        return 0;
    });
}

std::string number_text(int number) { return std::to_string(number); }

} // namespace

// Makes the window, fills it, and then goes through the rows again to set limits on typing, the
// edit options and the values.
window_id cfg_page_make(window_id sheet, option_page page, option_values& values, const row_filter& offered) {
    const window_id made = os_create_window({.kind = window_kind::plain, .parent = sheet}, {});
    dlg_fill(made, contents_of(page, offered));
    os_push_procedure(made, page_procedure);
    for (const option_row& row : cfg_option_rows()) {
        if (row.page != page || row.kind == heading) continue;
        const window_id control = cfg_page_control(made, row);
        // Rows that the filter has kept back have no control.
        if (control == window_id::none) continue;
        if (row.kind == zero_or_one) dlg_only_numbers(control, typed_number::zero_or_one);
        if (row.kind == whole_number) dlg_only_numbers(control, typed_number::whole);
        if (row.kind == decimal) dlg_only_numbers(control, typed_number::decimal);
        if (auto* const edit = os_control<edit_control>(control)) {
            edit_options options = edit->options();
            options.read_only = row.kind == shown_only;
            options.clear_button = row.kind == text || row.kind == file || row.kind == apl_text;
            edit->set_options(options);
        }
        cfg_page_show(made, row, values[row]);
    }
    // Has to follow the loop, because it reads the state of boxes that the loop has just set.
    cfg_page_enable_dependents(made);
    return made;
}

window_id cfg_page_control(window_id page, const option_row& row) { return dlg_item(page, id_of(row)); }

const option_row* cfg_row_of_control(window_id control) {
    // A number below first_row becomes a huge one when unsigned, so the single comparison below
    // rejects it as well as numbers past the table.
    const std::size_t row = std::size_t(os_window_number(control) - first_row);
    return row < cfg_option_rows().size() ? &cfg_option_rows()[row] : nullptr;
}

std::string cfg_page_read(window_id page, const option_row& row) {
    const window_id control = cfg_page_control(page, row);
    const int id = id_of(row);
    switch (row.kind) {
    case check_box:
    case radio_button: return number_text(dlg_checked(page, id));
    case hot_key: return number_text(dlg_key_number(ctl_hotkey_get(control)));
    // A negative place, with nothing chosen, is read as 0, the first choice.
    case full_script: return number_text(std::max(0, dlg_chosen(page, id)));
    case folders: return utf8_from_utf32(cfg_lines_to_text(dirlist_folders(control)));
    default: return utf8_from_utf32(os_text(control));
    }
}

// The counterpart of cfg_page_read: what that returns for a kind must be understood here.
void cfg_page_show(window_id page, const option_row& row, const std::string& value) {
    const window_id control = cfg_page_control(page, row);
    // atoi gives 0 for text that is no number, so an empty value clears a check box.
    const int id = id_of(row), number = std::atoi(value.c_str());
    const std::u32string text = utf32_from_utf8(value);
    switch (row.kind) {
    case check_box:
    case radio_button: return dlg_check(page, id, number != 0);
    case hot_key: return ctl_hotkey_set(control, dlg_key_of(number));
    case full_script: return dlg_choose(page, id, number);
    case folders: return dirlist_set_folders(control, cfg_text_to_lines(text));
    // The value passed in is ignored: this row shows where the user's settings are stored.
    case shown_only: return os_set_text(control, utf32_from_utf8(cfg_user_store_file()));
    case colour_scheme:
    case printer: {
        const auto* const choices = os_control<list_control>(control);
        // Searched from the end. If no choice has this text, `place` ends at -1.
        int place = choices->count() - 1;
        while (place >= 0 && choices->item(place) != text) --place;
        return dlg_choose(page, id, place);
    }
    default: os_set_text(control, text);
    }
}

// A box that is itself disabled counts as clear.
void cfg_page_enable_dependents(window_id page) {
    // Filled as the loop goes, so a box must come before its dependents in the table. If B needs
    // A, C needs B, and A is clear, B is put in here, and C is disabled even though B is ticked.
    std::set<std::string_view> disabled;
    for (const option_row& row : cfg_option_rows()) {
        if (row.needs.box.empty() || cfg_page_control(page, row) == window_id::none) continue;
        // Dereferenced without a test, so `needs.box` must name an existing option.
        const option_row& box = *cfg_option_by_name(row.needs.box);
        const bool is_on_page = cfg_page_control(page, box) != window_id::none;
        // A box that isn't on this page is judged by the option's current value.
        const bool checked = is_on_page ? dlg_checked(page, id_of(box)) : cfg_option_value(box) != 0;
        // `needs.checked` can also be false: such a row is enabled while its box is clear or
        // disabled.
        const bool enabled = (checked && !disabled.contains(box.name)) == row.needs.checked;
        if (!enabled) disabled.insert(row.name);
        dlg_enable_item(page, id_of(row), enabled);
        if (row.kind == file) dlg_enable_item(page, id_of(row) + browse_buttons, enabled);
    }
}

extent cfg_page_size(option_page page, window_id probe, option_values& values, const row_filter& offered) {
    // The size is measured on a real page, made under `probe` and destroyed again, so it includes
    // the effect of the filter on groups and columns.
    const window_id made = cfg_page_make(probe, page, values, offered);
    const extent size = dlg_natural_size(made);
    os_destroy_window(made);
    return size;
}

} // namespace zalvor
