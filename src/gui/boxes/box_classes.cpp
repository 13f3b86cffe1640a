/*
 * Runs the dialogs of three classes that have no window and turns each answer into an event. The
 * run_modal entry is run_box, which calls the class's own function through gui_run_awaited. That
 * function gathers settings and stored properties into a plan, shows the dialog and raises one
 * event for a choice or a cancel. File, folder and printer choices are first stored back into the
 * object, so whoever handles the event finds the properties up to date. Message boxes settle their
 * buttons earlier, while the object is prepared.
 */
#include "gui/boxes/box_classes.h"

#include "core/errors/status_output.h"
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/media_codes.h"
#include "gui/classes/codes/picker_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/box_waiting.h"
#include "gui/events/signalling.h"
#include "gui/printing/printer_setup.h"
#include "gui/properties/style_words.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/text_values.h"
#include "gui/properties/values/value_makers.h"
#include "parts/dialogs/message_boxes.h"
#include "platform/windows/screen.h"
#include "runtime/text/utf.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

// MsgBox.

void give_buttons(gui_desc& desc, gui_button_set set, std::initializer_list<std::u32string> words) {
    desc.buttons = set;
    // A single word is kept as a plain text, several as a matrix with one row each, so Btns reads
    // back as if the caller had given it.
    temp_entry value{words.size() == 1 ? pock_from_u32str(*words.begin()) : pock_text_matrix(std::span(words))};
    desc.keep(prop::btns, value);
}

// Buttons and style fill each other in. Where the buttons are left to the style, a query gets YES
// and NO, a warning or an error gets OK and CANCEL, and the rest get OK.
void prepare_msg_box(gui_desc& desc) {
    using enum gui_button_set;
    desc.visible = false;
    if (desc.buttons != by_style) {
        // The icon of a question is assumed only if no Style was given and there is more to choose
        // than OK.
        if (!desc.given(prop::style) && desc.buttons != ok) desc.style_code = gui_style::query;
    } else if (desc.style_code == gui_style::query) {
        give_buttons(desc, yes_no, {U"YES", U"NO"});
    } else if (desc.style_code == gui_style::warn || desc.style_code == gui_style::error) {
        give_buttons(desc, ok_cancel, {U"OK", U"CANCEL"});
    } else {
        give_buttons(desc, ok, {U"OK"});
    }
}

// Where no window can be made, the message goes to the status output instead, as "title: text", or
// the text alone if there is no title.
void tell_without_display(const message_box_plan& box) {
    if (box.text.empty() || os_can_make_windows()) return;
    const std::u32string title = box.title.empty() ? U"" : box.title + U": ";
    ide_status_printf(u"%ls", utf16_from_utf32(title + box.text));
}

void fbox_run_msg_box(object_number object) {
    // Indexed by the number of the button, which counts from 0, so the order must be that of the
    // buttons and the number must stay below 3.
    constexpr gui_event::number events[] = {gui_event::msg_btn1, gui_event::msg_btn2, gui_event::msg_btn3};
    const gui_settings& settings = pock_object_record(object).settings;
    // The stored default button counts from 1 and the plan's from 0, hence the subtraction.
    const message_box_plan plan = dlg_plan_of({.caption = gui_stored_text(object, prop::caption),
                                               .text = gui_stored_text(object, prop::text),
                                               .buttons = gui_box_buttons(settings.buttons),
                                               .icon = gui_box_icon(settings.style_code),
                                               .default_button = settings.is_default - 1});
    tell_without_display(plan);
    const auto choice = gui_ask_user(object, [&](window_id owner) { return os_message_box(owner, plan); });
    // Without an answer the default button counts as pressed, so the program still gets its event.
    evt_run_bound_event({events[choice ? choice->button : plan.default_button], object});
}

// FileBox and BrowseBox.

std::vector<file_filter> fbox_build_filter(held filters) {
    if (filters.empty() || filters->item_count() == 0) return {{U"All Files (*.*)", U"*.*"}};
    const auto filter_of = [](held texts) { // a pattern, perhaps with its description
        // The first row is the pattern and the last the description. A lone "*.txt" is both, and
        // so describes itself.
        const std::vector<std::u32string> rows = text_rows(texts);
        return rows.empty() ? file_filter{} : file_filter{.description = rows.back(), .patterns = rows.front()};
    };
    // A value that is not nested is one filter as a whole; in a nested one each item is a filter
    // of its own.
    if (!filters->is_nested()) return {filter_of(filters)};
    std::vector<file_filter> list;
    for (word i = 0; i < filters->item_count(); ++i) list.push_back(filter_of(filters->items()[i]));
    return list;
}

// A property that is not set, or whose first item is no text, counts as empty.
std::u32string first_text(object_number object, prop::code code) {
    const held value = gui_stored(object, code);
    return value ? text_item_chars(value, 0).value_or(U"") : U"";
}

std::u32string title_of(object_number object, std::u32string_view usual) {
    const std::u32string caption = gui_stored_text(object, prop::caption);
    return caption.empty() ? std::u32string(usual) : caption;
}

// Raises the cancel event itself when nothing is chosen, so callers have only to return on an
// empty result.
std::optional<file_choice> ask_for_files(object_number object, file_box_plan plan) {
    plan.title = title_of(object, plan.purpose == file_purpose::save ? U"Save As" : U"Open");
    const auto choice = gui_ask_user(object, [&](window_id owner) { return os_file_box(owner, plan); });
    if (choice && !choice->paths.empty()) return choice;
    evt_run_bound_event({gui_event::file_box_cancel, object});
    return {};
}

void store(object_number object, prop::code code, held owned) {
    temp_entry value{owned};
    gui_store(object, code, value);
}

void tell_chosen(object_number object, held owned) {
    // The event gets the address of this entry, which therefore has to live until the call
    // returns.
    const temp_entry names{owned};
    evt_run_bound_event({gui_event::file_box_ok, object, {}, 0, &names});
}

void fbox_run_file_box(object_number object) {
    gui_settings& settings = pock_object_record(object).settings;
    const bool several = settings.style_code == gui_style::multi;
    file_purpose purpose = several ? file_purpose::open_several : file_purpose::open;
    // Saving takes precedence over multi in the choice of dialog, whereas several alone decides
    // below whether names are kept as a list.
    if (settings.file_mode == gui_file_mode::write) purpose = file_purpose::save;
    const std::optional<file_choice> choice =
        ask_for_files(object, {.purpose = purpose,
                               .folder = gui_stored_text(object, prop::directory),
                               .name = first_text(object, prop::file),
                               .filters = fbox_build_filter(gui_stored(object, prop::filters)),
                               .filter = std::max(settings.index, quad_io()) - quad_io()});
    if (!choice) return;
    const std::u32string& first = choice->paths.front();
    // For "C:/work/a.txt" the last slash is at 7, so the folder is the first 8 characters,
    // "C:/work/". Without a slash, rfind gives npos, adding 1 wraps to 0, and the whole path is
    // the name.
    const auto folder_length = [](const std::u32string& path) { return path.rfind(U'/') + 1; };
    std::vector<std::u32string> names;
    for (const std::u32string& path : choice->paths) names.push_back(path.substr(folder_length(path)));
    // The first path's folder stands for the whole choice; File gets bare names, while the event
    // below carries full paths.
    store(object, prop::directory, pock_from_u32str(first.substr(0, folder_length(first))));
    store(object, prop::file, several ? pock_from_texts(names) : pock_from_u32str(names.front()));
    // Filters count from 0 in the dialog and from ⎕IO in Index. With ⎕IO 1, an Index of 2 goes in
    // as filter 1 and comes back as 2; an Index below ⎕IO goes in as filter 0.
    settings.index = choice->filter + quad_io();
    tell_chosen(object, several ? pock_from_texts(choice->paths) : pock_from_u32str(first));
}

// One of the Root's PrintList.
void browse_printers(object_number object) {
    // The temporary entry lasts to the end of this statement, long enough for its rows to be
    // copied out.
    const std::vector<std::u32string> printers = text_rows(temp_entry{prn_print_list()}.value);
    const auto latest = std::ranges::find(printers, first_text(object, prop::target));
    // The printer stored as Target is preselected, or the first one if it is not in the list.
    int chosen = latest == printers.end() ? 0 : int(latest - printers.begin());
    const window_id owner = gui_object_hwnd(gui_window_object_of(object));
    const bool is_chosen = hook_choose_from_list(owner, title_of(object, U"Open"), printers, chosen);
    // The object can be deleted while the list is open; then there is nothing left to store into
    // or to raise an event for.
    if (!gui_is_live(object)) return;
    if (!is_chosen) return void(evt_run_bound_event({gui_event::file_box_cancel, object}));
    store(object, prop::target, pock_from_u32str(printers[std::size_t(chosen)]));
    tell_chosen(object, pock_from_u32str(printers[std::size_t(chosen)]));
}

void fbox_run_browse_box(object_number object) {
    const gui_settings& settings = pock_object_record(object).settings;
    const std::u16string_view wanted = win_style_keyword(settings, prop::browse_for);
    if (wanted == u"Printer") return browse_printers(object);
    const bool for_file = wanted == u"File";
    if (!for_file && wanted != u"Directory") err_signal(err::nonce); // Computer: there is no list of computers
    const std::optional<file_choice> choice =
        ask_for_files(object, {.purpose = for_file ? file_purpose::open : file_purpose::folder,
                               .folder = first_text(object, prop::start_in),
                               .must_exist = true,
                               .name_field = win_style_flag(settings, prop::has_edit)});
    if (!choice) return;
    std::u32string target = choice->paths.front();
    // A folder is handed on with a closing slash, so "C:/work" becomes "C:/work/" and "C:/" stays
    // as it is.
    if (!for_file && !target.ends_with(U'/')) target += U'/';
    store(object, prop::target, pock_from_u32str(target));
    tell_chosen(object, pock_from_u32str(target));
}

// Makes a run_modal routine out of each function above. The lambda takes a copy of the number,
// though it comes by reference.
template <void (*Run)(object_number)> bool run_box(const object_number& object) {
    gui_run_awaited(object, [=] { Run(object); });
    return true;
}

} // namespace

box_buttons gui_box_buttons(gui_button_set set) {
    using enum box_buttons;
    // Ordered by the values of gui_button_set, which serve as the index. The cast to unsigned
    // makes a negative value large, so it too falls back to ok.
    constexpr box_buttons sets[] = {ok, ok_cancel, abort_retry_ignore, yes_no_cancel, yes_no, retry_cancel};
    return unsigned(set) < std::size(sets) ? sets[unsigned(set)] : ok;
}

box_icon gui_box_icon(gui_style style) {
    switch (style) {
    case gui_style::info: return box_icon::information;
    case gui_style::warn: return box_icon::warning;
    case gui_style::error: return box_icon::error;
    case gui_style::query: return box_icon::question;
    default: return box_icon::none;
    }
}

const class_routines msg_box_routines{.prepare = prepare_msg_box, .run_modal = run_box<fbox_run_msg_box>};
const class_routines file_box_routines{.run_modal = run_box<fbox_run_file_box>};
const class_routines browse_box_routines{.run_modal = run_box<fbox_run_browse_box>};

} // namespace zalvor
