/*
 * Builds the window menu of a SubForm and lends a maximised document's caption, menu and buttons
 * to the form around it. Menu ids carry both the SubForm and the command, so one pair of functions
 * can fill and run the menu wherever it was opened: from a pop-up, or from the form's menu bar.
 * The form remembers which document it last merged with, and gui_merge_document compares that with
 * the present one to decide whether titles and frames need work. The test for merging is asked
 * afresh each time, and the frame's own measurements depend on it too.
 */
#include "gui/forms/document_menus.h"

#include "gui/classes/codes/window_codes.h"
#include "gui/events/box_waiting.h"
#include "gui/forms/frame_class.h"
#include "gui/forms/frame_parts.h"
#include "gui/forms/mdi_client_class.h"
#include "gui/menus/menu_display.h"
#include "gui/objects/document_links.h"
#include "gui/properties/values/text_values.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

enum command { open_menu, restore, minimise, maximise, close, next, command_count };

// Object number and command are packed into one negative number. With six commands, close (4) on
// object 5 gives -(5 * 6 + 4) = -34; 34 / 6 gives back 5 and 34 % 6 gives back 4. A new command
// must go before command_count.
int id_of(object_number frame, command which) { return -(frame * command_count + which); }
// Gives 0 for a positive id, and for one whose object is not a SubForm, for instance because it
// has gone since the menu was made.
object_number frame_of(int id) {
    return id < 0 && gui_is(-id / command_count, gui_class::sub_form) ? -id / command_count : 0;
}
// Holds nothing but its id; gui_fill_window_menu puts in the entries when the menu opens, so they
// show the state of that moment.
menu window_menu_of(object_number frame) { return std::make_shared<menu_items>(id_of(frame, open_menu)); }

struct merging {
    object_number document = 0; // of a form
};

object_number merged_document(object_number form) {
    const object_number document = gui_mdi_active_child(gui_mdi_client_child(form));
    return gui_merges_with_form(document) ? document : 0;
}

image picture_of(look_part mark) {
    const int side = os_metric(metric::small_icon_size);
    const image picture = os_make_image({side, side}, colours::clear);
    if (const std::unique_ptr<canvas> on = os_draw(picture)) on->draw_part(mark, rect::of({side, side}));
    return picture;
}

// The icon with the window menu goes in front of the form's own items and the buttons go behind
// them. The minimise button comes first, then restore, then close. There is no maximise button,
// since a merged document is maximised already.
void add_to_bar(menu_items& bar, object_number document) {
    const gui_settings& has = pock_object_record(document).settings;
    const auto add_button = [&](command which, look_part mark) {
        bar.items.push_back({.id = id_of(document, which), .picture = picture_of(mark)});
    };
    if (const image icon = gui_frame_icon(document); icon && has.sys_menu)
        bar.items.insert(bar.items.begin(), {.submenu = window_menu_of(document), .picture = icon});
    // One separator is enough: if the form's menu has its own, the buttons simply follow its last
    // item.
    if (std::ranges::none_of(bar.items, &menu_item::separator)) bar.items.push_back({.separator = true});
    if (has.min_button) add_button(minimise, look_part::minimise_mark);
    add_button(restore, look_part::restore_mark);
    if (has.sys_menu) add_button(close, look_part::close_mark);
}

} // namespace

void gui_show_window_menu(object_number sub_form, point on_screen) {
    const gui_record* const record = pock_object_record_or_null(sub_form);
    if (!record || !record->settings.sys_menu || !gui_user_is_there()) return;
    // Made at the first use and then kept for all later pop-ups. It needs no link to a SubForm,
    // because the id of the chosen entry tells which one is meant.
    static const window_id owner = os_create_window(
        {}, [](message& m) { return m.handle([](msg::menu_chosen& it) { gui_run_window_command(it.id); }); });
    const menu model = window_menu_of(sub_form);
    gui_fill_window_menu(*model);
    os_pop_up_menu(owner, model, on_screen);
}

bool gui_merges_with_form(object_number document) {
    if (!gui_is_mdi_child(document) || os_state(gui_object_hwnd(document)) != window_state::maximised) return false;
    const object_number client = gui_parent_handle(document);
    return gui_mdi_active_child(client) == document && menu_bar_shown_by(gui_parent_handle(client));
}

void gui_merge_document(object_number form, menu_items* bar) {
    const object_number document = merged_document(form);
    if (document && bar) add_to_bar(*bar, document);
    // The new document is stored before anything is redrawn. If it is the same as before, titles
    // and frames stay as they are, but the bar has still been given its buttons above, since each
    // new bar needs them.
    const object_number former = std::exchange(gui_native<merging>(form).document, document);
    if (former == document) return;
    gui_show_form_title(form);
    // Both change their frames: the former document gets its title bar and rim back, and the new
    // one loses them.
    for (const object_number changed : {former, document}) os_frame_changed(gui_object_hwnd(changed));
}

void gui_show_form_title(object_number form) {
    if (!gui_mdi_client_child(form)) return;
    std::u32string title = gui_stored_text(form, prop::caption);
    // A form "Editor" around a merged document "Notes" shows "Editor - [Notes]". The title is
    // built from the stored captions and not from the window's text, so the addition can't pile
    // up.
    if (const object_number document = merged_document(form))
        title += U" - [" + gui_stored_text(document, prop::caption) + U"]";
    os_set_text(gui_object_hwnd(form), title);
}

bool gui_fill_window_menu(menu_items& model) {
    const object_number frame = frame_of(model.id);
    if (!frame) return false;
    const gui_settings& has = pock_object_record(frame).settings;
    const window_state state = os_state(gui_object_hwnd(frame));
    const bool is_document = gui_is_mdi_child(frame);
    const auto entry = [&](command which, const char32_t* text, bool enabled) {
        return menu_item{.id = id_of(frame, which), .text = text, .enabled = enabled};
    };
    model.items = {entry(restore, U"&Restore", state != window_state::normal),
                   entry(minimise, U"Mi&nimise", has.min_button && state != window_state::minimised),
                   entry(maximise, U"Ma&ximise", has.max_button && state != window_state::maximised),
                   {.separator = true},
                   entry(close, is_document ? U"&Close\tCtrl+F4" : U"&Close", true)};
    // Only a document has others to go to, and the entry is disabled while it is the only one.
    if (is_document)
        model.items.push_back(entry(next, U"Nex&t\tCtrl+F6", gui_mdi_documents(gui_parent_handle(frame)).size() > 1));
    return true;
}

void gui_run_window_command(int id) {
    const object_number frame = frame_of(id);
    if (!frame) return;
    // The remainder is the command. That of open_menu has no case, so the id of the menu itself
    // does nothing.
    switch (-id % command_count) {
    case restore: return gui_ask_state(frame, window_state::normal);
    case minimise: return gui_ask_state(frame, window_state::minimised);
    case maximise: return gui_ask_state(frame, window_state::maximised);
    case close: return gui_ask_close(frame);
    case next: gui_mdi_key(frame, {key::f6});
    }
}

} // namespace zalvor
