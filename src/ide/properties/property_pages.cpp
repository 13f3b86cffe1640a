/*
 * Builds the General, Value, Events and Monitor pages of a property sheet and tells whether an
 * object has values or events to show. A page function creates an empty window, lays out its
 * controls with dlg_fill and then reads the object through props_with_entry. Pages keep the name
 * and scope of the object rather than its entry, so each access looks the name up anew and copes
 * with an object that has gone. The Events and Monitor pages share set_report and show_table for
 * their lists, and push a procedure on the page to serve menus and buttons.
 */
#include "ide/properties/property_pages.h"

#include "core/exec.h"
#include "core/functions/function.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/making/object_get.h"
#include "ide/dialogs/apl_field.h"
#include "ide/dialogs/dialog_table.h"
#include "ide/properties/object_preview.h"
#include "ide/workspace_view/name_facts.h"
#include "memory/values/fsup.h"
#include "memory/values/pockutil.h"
#include "parts/dialogs/message_boxes.h"
#include "parts/scaling.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/controls/view_controls.h"
#include "platform/windows/drawing/canvas.h"
#include "platform/windows/look.h"
#include "platform/windows/menu.h"
#include "platform/windows/window.h"
#include "runtime/text/utf.h"
#include "session/completion/value_tips.h"
#include "session/display/disp.h"
#include "spaces/space_paths.h"
#include "system/names/descriptions.h"
#include "system/names/linemarks.h"

#include <numeric>

namespace zalvor {

namespace {

// Numbers of the controls and commands; a button's number is also the command that mark_lines
// gets. Unnumbered ones count on from the one before: object_type to saved_by are 101 to 106,
// is_outside to is_exported 113 to 115, and set_all_lines and clear_all_lines 61589 and 61590.
enum item_id : int {
    object_name = 100,
    object_type,
    description,
    name_space,
    size_of_value,
    saved_when,
    saved_by,
    is_locked = 112,
    is_outside,
    is_shared,
    is_exported,
    value_text = 200,
    bindings = 151,
    monitored_lines = 150,
    show_properties = 21,
    reset_counts = 61588,
    set_all_lines,
    clear_all_lines,
};

// The slots passed around here hold the symbol table entry itself. The value that the name has is
// one step further, in entry_in(name)->value.
symtab_entry* entry_in(const slot& name) { return name.value.as<symtab_entry>(); }

// Runs for the object, if it is still there; errors are told.
void props_with_entry(window_id page, const shown_object& of, const std::function<void(const slot& entry)>& work) {
    // The result is 0 on success, else the number of the error that ended the work. A name that no
    // longer exists is no error: work isn't called and nothing is told, so callers give their
    // results a usable start value first.
    const std::uint32_t error = expl_in_workspace(of.scope, [&] {
        // The entry is shared into a temporary that lasts as long as the work on it.
        if (symtab_entry* const entry = expl_existing_name(of.name)) work(temp_entry{pock_share(held(entry))});
    });
    if (error == 0) return;
    dlg_message_box(page, {.caption = U"Properties Error",
                           .text = error == err::ws_full
                                       ? U"There is not enough free workspace to display the object details.\n"
                                         U"Please free some workspace and retry."
                                       : U"An unexpected error occurred during this operation.",
                           .icon = box_icon::error});
}

window_id new_page(window_id sheet) { return os_create_window({.kind = window_kind::plain, .parent = sheet}, {}); }

// The general page.

dialog_item picture_item(const image& picture) {
    // Both functions take the picture by value, since the window is made and painted after
    // picture_item has returned.
    const auto make = [picture](window_id parent, int id) {
        return os_create_window(
            {.kind = window_kind::plain,
             .parent = parent,
             .place = rect::of(picture ? picture->size() : extent{}),
             .id = id,
             .visible = true},
            [picture](message& m) { return m.handle([&](msg::paint& paint) { paint.on.picture(point{}, picture); }); });
    };
    return {.kind = item_kind::window, .make = make};
}

struct general_facts {
    int picture = object_picture::none;
    std::u32string type, description, size, saved_when, saved_by;
    bool locked = false, outside = false, shared = false, exported = false;
};

// Must run inside props_with_entry. What it returns is plain text and flags, so the page can be
// filled after the workspace has been left.
general_facts facts_of(const slot& entry) {
    const auto fact = [&](object_column column) { return expl_fact(entry_in(entry), column); };
    constexpr date_shape long_with_time{.is_long = true};
    general_facts facts{.picture = expl_object_image(entry_in(entry)),
                        .type = fact(object_column::type),
                        .description = fact(object_column::description),
                        .size = props_format_bytes(expl_value_size(entry_in(entry)), true),
                        .saved_when = objlist_date_text(expl_saved_time(entry_in(entry)), long_with_time),
                        .saved_by = expl_saved_by(entry_in(entry))};
    const held value = entry_in(entry)->value;
    // The lock and the export flag are read from functions alone; for any other value both boxes
    // stay clear.
    if (is_tfn(value)) {
        facts.locked = value.as<function_object>()->lock() & function_object::hidden;
        facts.exported = value->type & function_object::exported;
    }
    facts.shared = exec_is_cell(value) && value->subtype() == indirect::shared_variable;
    // A shared variable isn't counted as kept outside, so at most one of the two boxes is ticked.
    facts.outside = sym_is_cell_variable(entry_in(entry)) && !facts.shared;
    return facts;
}

// Disabled, because the box reports a state and can't be used to change it.
dialog_item flag(int id, std::u32string caption) {
    return item::of(item_kind::check_box, id, std::move(caption)).disabled();
}

dialog_item fact(std::u32string caption, int id) {
    constexpr int characters = 44;
    return item::pair(std::move(caption), item::of(item_kind::field, id).sized(characters));
}

// The text goes in first, then the field is made read-only rather than disabled, so that the user
// can still select and copy it.
void set_fact(window_id page, int id, std::u32string_view text) {
    dlg_set_text(page, id, text);
    os_control<edit_control>(dlg_item(page, id))->set_options({.read_only = true});
}

// The value page.

void show_value(window_id page, const shown_object& of) {
    // Bounds how much of a large value is turned into text.
    constexpr tip_limits enough{2000, 2000};
    const std::u32string name = utf32_from_utf16(of.name);
    std::u32string text;
    props_with_entry(page, of, [&](const slot& entry) {
        const held value = entry_in(entry)->value;
        const bool is_shared = exec_is_cell(value) && value->subtype() == indirect::shared_variable;
        if (is_shared) text = U"--Shared--";
        if (is_tfn(value) && value.as<function_object>()->lock() & function_object::hidden) text = U"--Locked--";
        // A shared variable or a locked function shows its marker in place of its contents. If
        // both tests hold, the later one, locked, wins.
        if (!text.empty()) return;
        // The value is asked for as a value tip is, by a text and a position in it; the position
        // is that of the last character of the name.
        if (const auto shown = sess_vtip_remote(name, name.size() - 1, enough))
            for (const std::u32string& line : shown->lines) text += line + U"\n";
    });
    // Done outside the work, so that an object that has gone leaves an empty field instead of an
    // old text.
    dlg_set_text(page, value_text, text);
}

// Lists.

struct column_row {
    std::u32string_view title;
    int width;
    alignment across = alignment::start;
};

// Has to run before show_table, which asks the list for the number of its columns.
void set_report(window_id list, std::span<const column_row> columns) {
    list_view_options options;
    options.layout = list_layout::report;
    // With one row chosen at most, props_selected_entry can take the first of the selection as the
    // whole of it.
    options.several = options.titles_are_buttons = false;
    options.full_row = true;
    auto& control = *os_control<list_view_control>(list);
    control.set_options(options);
    std::vector<view_column> titles;
    for (const column_row& column : columns) titles.push_back({std::u32string(column.title), column.across});
    control.set_columns(std::move(titles));
    // The widths in the tables are unscaled and are fitted to the resolution of the display here.
    for (std::size_t i = 0; i < columns.size(); ++i)
        control.set_column_width(int(i), win_dpi_scale_always(columns[i].width));
}

// The first text of a row becomes the item's label, the others go into one flat list of details,
// row after row. A row therefore needs at least one text: binding_rows drops empty ones, and
// monitor rows have at least one number.
void show_table(window_id list, const std::vector<std::vector<std::u32string>>& rows) {
    auto& control = *os_control<list_view_control>(list);
    std::vector<std::u32string> labels;
    view_cells<std::u32string> details{.columns = control.column_count() - 1};
    for (const std::vector<std::u32string>& row : rows) {
        labels.push_back(row.front());
        // Short rows are filled up and long ones cut, or the details of later rows would slip into
        // wrong columns. In a list of three columns, a row of "Click" and "foo" gives the label
        // "Click" and the details "foo" and "".
        for (int column = 1; column <= details.columns; ++column)
            details.all.push_back(column < int(row.size()) ? row[column] : std::u32string());
    }
    control.set_items(std::move(labels));
    control.set_details(std::move(details));
}

// Events.

struct bound_actions { // of the rows, in their order
    std::vector<std::u32string> all;
};

// Formatting works through the interpreter's registers: the argument goes into reg.right and the
// text comes out of reg.result. The context is made before either is touched and ends after the
// text has been copied. Longer texts are cut at 255 characters.
std::u32string text_of(held value) {
    constexpr std::size_t longest = 255;
    const exec_context aside;
    reg.right.set(pock_share(value));
    disp_format_array(disp_mode::format);
    return pock_to_u32(reg.result.get()).substr(0, longest);
}

std::vector<std::vector<std::u32string>> binding_rows(object_number object) {
    const temp_entry all{gui_get_property(object, prop::event)};
    std::vector<std::vector<std::u32string>> rows;
    const auto add = [&](held binding) {
        const temp_entry row{pock_share(binding)};
        std::vector<std::u32string> texts;
        // A value that isn't nested yields no texts and so no row; an object without bindings thus
        // gives an empty table.
        for (word i = 0; row->is_nested() && i < row->item_count(); ++i) texts.push_back(text_of(row->items()[i]));
        if (!texts.empty()) rows.push_back(std::move(texts));
    };
    // One binding can come by itself rather than in a list of bindings, and the first item tells
    // which it is. In ('Click' 'foo') it is simple text, so the whole is one row; in (('Click'
    // 'foo') ('Close' 'bar')) it is nested, and there are two.
    const bool are_several = all->is_nested() && all->item_count() > 0 && all->items()[0]->is_nested();
    if (!are_several) {
        add(all.value);
        return rows;
    }
    for (word i = 0; i < all->item_count(); ++i) add(all->items()[i]);
    return rows;
}

// The callback of the chosen row, by its whole name. Empty: the row has none that exists.
std::u16string props_selected_entry(window_id page, const shown_object& of) {
    const window_id list = dlg_item(page, bindings);
    const std::vector<int> chosen = os_control<list_view_control>(list)->selected();
    const std::vector<std::u32string>& actions = os_data<bound_actions>(list).all;
    // Nothing may be chosen, and the list is filled before its actions are stored, so the index is
    // checked against them.
    if (chosen.empty() || std::size_t(chosen.front()) >= actions.size()) return {};
    const std::u32string& action = actions[std::size_t(chosen.front())];
    // Keeps what stands before the first blank or ampersand: "foo&" and "foo 1" both give "foo".
    // With neither in it, find_first_of returns npos and the action is taken whole.
    const std::u16string name = utf16_from_utf32(action.substr(0, action.find_first_of(U" &")));
    std::u16string whole;
    expl_in_workspace(of.scope, [&] {
        // Looked up in the scope of the shown object. If there is no such name, whole stays empty.
        if (symtab_entry* const entry = expl_existing_name(name)) whole = ns_qualified_name_of(entry);
    });
    return whole;
}

reply events_procedure(const shown_object& of, message& m) {
    return m.handle(
        [&](msg::context_menu& it) {
            const menu offered = std::make_shared<menu_items>();
            // The entry is offered but greyed when the chosen row leads to no existing name.
            offered->items = {
                {.id = show_properties, .text = U"&Properties", .enabled = !props_selected_entry(m.to, of).empty()}};
            os_pop_up_menu(m.to, offered, it.on_screen);
            return true;
        },
        [&](msg::menu_chosen&) {
            // Looks the name up again, as the selection or the workspace may no longer be what it
            // was when the menu was built.
            if (const std::u16string name = props_selected_entry(m.to, of); !name.empty())
                props_show(os_top_level(m.to), name, of.scope);
        });
}

// Line monitoring.

void props_fill_monitor(window_id page, const shown_object& of) {
    std::vector<std::vector<std::u32string>> rows;
    props_with_entry(page, of, [&](const slot&) {
        // Without a left argument sysfn_monitor reports on the function named at the right.
        // mark_lines calls it with line numbers at the left to change what is monitored.
        reg.left.release();
        reg.right.set(pock_from_wstr(of.name));
        // On any other outcome no rows are added, and the list is shown empty.
        if (sysfn_monitor() != action::act_none) return;
        constexpr std::size_t shown = 4;
        const std::vector<std::int64_t> numbers = pock_ints(reg.result);
        // The result is a matrix, read as a flat list row by row. The 1 keeps the loop below
        // moving if there are no columns.
        const std::size_t columns = std::max<word>(1, reg.result->shape()[1]);
        for (std::size_t row = 0; row < numbers.size(); row += columns) {
            rows.emplace_back();
            // Just the first four columns have a place in the list. Of 10 numbers in 5 columns,
            // the rows start at 0 and 5 and the numbers at 4 and 9 are left out.
            for (std::size_t column = 0; column < std::min(columns, shown); ++column)
                rows.back().push_back(utf32_digits(numbers[row + column]));
        }
    });
    show_table(dlg_item(page, monitored_lines), rows);
}

void mark_lines(window_id page, const shown_object& of, int command) {
    props_with_entry(page, of, [&](const slot& entry) {
        // Resetting leaves the choice of lines alone and needs no call of sysfn_monitor.
        if (command == reset_counts) return sysfn_reset_counts(entry_in(entry));
        std::vector<std::int32_t> wanted;
        // Numbers run from 0: a function with 4 line marks gives 0 1 2 3. For clear_all_lines the
        // list stays empty, which asks for no line at all.
        if (command == set_all_lines) wanted.resize(sysfn_line_marks(entry_in(entry)->value).size());
        std::iota(wanted.begin(), wanted.end(), 0);
        reg.left.set(pock_from_vector(element_type::int32, wanted.data(), wanted.size()));
        reg.right.set(pock_from_wstr(of.name));
        // Raised as an error so that props_with_entry tells the user; the outcome would otherwise
        // be lost.
        if (sysfn_monitor() != action::act_none) err_signal(err::nonce);
    });
    // Reads the table back after every command, even a failed one, so the list shows what is
    // really monitored.
    props_fill_monitor(page, of);
}

} // namespace

window_id props_general_page(window_id sheet, const shown_object& of) {
    const window_id page = new_page(sheet);
    general_facts facts;
    // If the object can't be read, the facts keep their defaults and the page is still built, with
    // empty fields and clear boxes.
    props_with_entry(page, of, [&](const slot& entry) { facts = facts_of(entry); });
    dlg_fill(page, item::column({item::row({picture_item(expl_object_images(true)[facts.picture]),
                                            item::of(item_kind::field, object_name).sized(36)}),
                                 item::of(item_kind::separator, 0),
                                 item::grid({fact(U"Namespace:", name_space), fact(U"Type:", object_type),
                                             fact(U"Description:", description), fact(U"Size:", size_of_value),
                                             fact(U"Modified on:", saved_when), fact(U"Modified by:", saved_by)}),
                                 item::of(item_kind::separator, 0),
                                 item::grid({item::row({flag(is_locked, U"Locked"), flag(is_shared, U"Shared")}),
                                             item::row({flag(is_exported, U"Found through ⎕PATH"),
                                                        flag(is_outside, U"Kept outside the workspace")})})}));
    // Both parts come from the name the sheet was opened with, not from the entry, and so don't
    // depend on the lookup.
    const split_name name = expl_split_last_segment(of.name);
    set_fact(page, object_name, utf32_from_utf16(name.own));
    set_fact(page, name_space, utf32_from_utf16(name.parent));
    set_fact(page, object_type, facts.type);
    set_fact(page, description, facts.description);
    set_fact(page, size_of_value, facts.size);
    set_fact(page, saved_when, facts.saved_when);
    set_fact(page, saved_by, facts.saved_by);
    dlg_check(page, is_locked, facts.locked);
    dlg_check(page, is_outside, facts.outside);
    dlg_check(page, is_shared, facts.shared);
    dlg_check(page, is_exported, facts.exported);
    return page;
}

bool props_has_value_page(const symtab_entry* entry) {
    switch (entry->classified()) {
    case name_class::label:
    case name_class::variable:
    case name_class::function:
    case name_class::op:
    case name_class::property:
    case name_class::system: return true;
    // A namespace has no text to show; it gets the page if a picture can be drawn of it.
    case name_class::space: return win_can_preview(pock_object_handle_of(entry->value));
    default: return false;
    }
}

window_id props_value_page(window_id sheet, const shown_object& of) {
    const window_id page = new_page(sheet);
    // Stays 0 for everything but a namespace, and 0 means that the page shows text.
    // props_has_value_page has already refused namespaces that can't be previewed.
    object_number object = 0;
    props_with_entry(page, of, [&](const slot& entry) {
        if (entry_in(entry)->classified() == name_class::space) object = pock_object_handle_of(entry_in(entry)->value);
    });
    const auto make_preview = [object](window_id parent, int id) { return win_create_preview(parent, id, object); };
    const dialog_item shown = object != 0
                                  ? dialog_item{.kind = item_kind::window, .id = value_text, .make = make_preview}
                                  : item::of(item_kind::text_area, value_text);
    dlg_fill(page, item::column({shown.growing()}));
    // The preview also goes by the number value_text but is no edit control, so nothing below may
    // touch it.
    if (object != 0) return page;
    const window_id text = dlg_item(page, value_text);
    os_set_font(text, ide_dialog_apl_font());
    os_control<edit_control>(text)->set_options({.read_only = true,
                                                 .wrap = false,
                                                 .horizontal_bar = bar_policy::when_needed,
                                                 .vertical_bar = bar_policy::when_needed});
    show_value(page, of);
    return page;
}

bool props_has_events(const symtab_entry* entry) {
    const object_number object =
        entry->classified() == name_class::space ? pock_object_handle_of(entry->value) : object_number{};
    // An object number of 0 stands for none and must not reach gui_bindings.
    return object != 0 && gui_bindings(object);
}

window_id props_events_page(window_id sheet, const shown_object& of) {
    constexpr column_row columns[] = {{U"Event", 100}, {U"Action", 150}, {U"Left Argument", 100}};
    const window_id page = new_page(sheet);
    dlg_fill(page, item::column({item::of(item_kind::list_view, bindings).growing()}));
    set_report(dlg_item(page, bindings), columns);
    std::vector<std::vector<std::u32string>> rows;
    props_with_entry(page, of,
                     [&](const slot& entry) { rows = binding_rows(pock_object_handle_of(entry_in(entry)->value)); });
    show_table(dlg_item(page, bindings), rows);
    // Kept in the order of the rows, so that the index of the selected row finds its action. A row
    // without one adds an empty text to keep the count right; props_selected_entry then finds no
    // name for it.
    for (const std::vector<std::u32string>& row : rows)
        os_data<bound_actions>(dlg_item(page, bindings)).all.push_back(row.size() > 1 ? row[1] : std::u32string());
    // Takes a copy of the object's name and scope, since the procedure outlives this call.
    os_push_procedure(page, [of](message& m) { return events_procedure(of, m); });
    return page;
}

window_id props_build_monitor_page(window_id sheet, const shown_object& of) {
    // Four columns, as many as props_fill_monitor takes from a row of the result.
    constexpr column_row columns[] = {{U"Line Number", 100},
                                      {U"Count", 60, alignment::end},
                                      {U"CPU time (ms)", 110, alignment::end},
                                      {U"Elapsed time (ms)", 120, alignment::end}};
    const window_id page = new_page(sheet);
    dlg_fill(page, item::column({item::of(item_kind::list_view, monitored_lines).growing(),
                                 item::row({item::button(reset_counts, U"&Reset"),
                                            item::button(set_all_lines, U"&Set All Lines"),
                                            item::button(clear_all_lines, U"&Clear All Lines")})}));
    set_report(dlg_item(page, monitored_lines), columns);
    os_push_procedure(page, [of](message& m) {
        // The three buttons are the page's clickable controls, so the number of the sender can be
        // passed on as the command.
        return m.handle([&](msg::clicked& it) { mark_lines(m.to, of, os_window_number(it.from)); });
    });
    // Comes after set_report, as the rows are cut to the columns that the list has by then.
    props_fill_monitor(page, of);
    return page;
}

} // namespace zalvor
