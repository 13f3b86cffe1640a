/*
 * Builds the dialogs that choose what is recorded, and moves the choices between their controls
 * and the shared spy settings. The options sheet is filled from spy when it is first shown and
 * written back on OK, which also saves the settings. The dialog for classes works on its own and
 * writes to spy on its own OK. The object details, with the finder cross, are built by one
 * function for two dialogs: the options sheet and Find Object. In the sheet, the name label also
 * holds the watched object until OK reads it.
 */
#include "ide/event_viewer/viewer_options.h"

#include "gui/classes/class_tables.h"
#include "gui/classes/event_names.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_tree.h"
#include "ide/dialogs/dialog_table.h"
#include "ide/event_viewer/event_filter.h"
#include "ide/event_viewer/object_finder.h"
#include "parts/docking/dock_windows.h"
#include "parts/views/view_input.h"
#include "platform/windows/controls/view_controls.h"
#include "platform/windows/input.h"
#include "runtime/text/utf.h"

#include <algorithm>

namespace zalvor {

namespace {

enum control : int {
    events = 848,
    check_all = 849,
    uncheck_all = 850,
    invert = 851,
    count = 852,
    finder = 853,
    full_name = 854,
    type_text = 855,
    thread_text = 856,
    select_object = 870,
    check_selected = 871,
    // The flags run from 1 to 64, so their boxes have the numbers 513 to 576, clear of 592 for the
    // classes button.
    first_flag = 512, // and the value of the flag
    choose_classes = 592,
    object_tree = 869,
    class_list = 4096,
};

using enum spy_settings::object_flag;

list_view_control* list_in(window_id dialog, int id) { return os_control<list_view_control>(dlg_item(dialog, id)); }

// ---- lists of things to tick

void fill_ticks(list_view_control& list, const std::vector<std::u32string>& labels,
                const std::function<bool(int)>& ticked) {
    list_view_options look;
    look.layout = list_layout::report;
    look.check_boxes = true;
    list.set_options(look);
    list.set_items(labels);
    for (int i = 0; i < list.count(); ++i) {
        // The state is read first and just its tick changed, so whatever else it holds goes back
        // as it was.
        item_state state = list.state(i);
        state.checked = ticked(i);
        list.set_state(i, state);
    }
}

// Asks about every item, giving its number and the tick that it has, and sets the answer.
void change_ticks(list_view_control& list, const std::function<bool(int item, bool was)>& now) {
    for (int i = 0; i < list.count(); ++i) {
        item_state state = list.state(i);
        state.checked = now(i, state.checked);
        list.set_state(i, state);
    }
}

int count_ticks(const list_view_control& list) {
    int ticked = 0;
    for (int i = 0; i < list.count(); ++i) ticked += list.state(i).checked;
    return ticked;
}

// The three buttons under such a list. False: it was another control.
bool tick_many(list_view_control& list, int pressed) {
    switch (pressed) {
    case check_all:
    // One rule serves both buttons: each tick becomes whether it was Check All that was pressed.
    case uncheck_all: change_ticks(list, [&](int, bool) { return pressed == check_all; }); return true;
    case invert: change_ticks(list, [](int, bool was) { return !was; }); return true;
    case check_selected: {
        // Read once, before the states are written. This button only adds ticks; items outside the
        // selection keep theirs.
        const std::vector<int> chosen = list.selected();
        change_ticks(list, [&](int item, bool was) { return was || std::ranges::count(chosen, item); });
        return true;
    }
    default: return false;
    }
}

// ---- the object

void spy_show_object_details(window_id dialog, object_number object) {
    // Without a record, as for number 0 or an object that has gone, all three texts are emptied.
    // In the options sheet that means that no object is watched, since store_options takes the
    // name from its label.
    const gui_record* const record = pock_object_record_or_null(object);
    dlg_set_text(dialog, full_name, record ? utf32_from_utf16(pock_object_space_name(object)) : U"");
    dlg_set_text(dialog, type_text, record ? utf32_from_utf16(gui_class_name(record->class_code)) : U"");
    dlg_set_text(dialog, thread_text, record ? utf32_digits(std::int64_t(gui_object_thread(object))) : U"");
}

// Which of them matter follows from what is ticked.
void spy_enable_object_controls(window_id dialog) {
    // All Objects makes the other choices about objects pointless, so it greys them. The button
    // for classes needs two things: All Objects unticked and the box for classes ticked. Greyed
    // boxes keep their ticks, so the earlier choice is back when All Objects is unticked. The box
    // for large numbers isn't touched, as it is about events.
    const bool all = dlg_checked(dialog, first_flag + int(all_objects));
    const bool classes = !all && dlg_checked(dialog, first_flag + int(by_class));
    dlg_enable_item(dialog, first_flag + int(by_class), !all);
    dlg_enable_item(dialog, choose_classes, classes);
    for (const unsigned value : {parent, descendants, same_thread})
        dlg_enable_item(dialog, first_flag + int(value), !all);
    dlg_enable_item(dialog, select_object, !all);
}

// The cross and three labels that tell about the object under it. Whoever uses this in a dialog
// gets labels with the same control numbers, so spy_show_object_details works in either.
dialog_item object_details() {
    const auto text = [](int id, std::u32string caption) {
        constexpr int characters = 40;
        return item::pair(std::move(caption), item::of(item_kind::label, id).sized(characters));
    };
    dialog_item cross = item::of(item_kind::window, finder);
    cross.make = [](window_id parent, int id) {
        // The callback keeps the dialog's window, not the parent, which needn't be the dialog
        // itself.
        return spy_create_finder(parent, id, [dialog = os_top_level(parent)](object_number object) {
            spy_show_object_details(dialog, object);
            const int all = first_flag + int(all_objects); // who points at one doesn't mean all
            // Find Object has no such box, so its presence is tested before its tick. Pointing at
            // nothing leaves the box alone.
            if (object == 0 || dlg_item(dialog, all) == window_id::none || !dlg_checked(dialog, all)) return;
            dlg_check(dialog, all, false);
            spy_enable_object_controls(dialog);
        });
    };
    return item::row(
        {cross, item::grid({text(full_name, U"Name"), text(type_text, U"Type"), text(thread_text, U"Thread")})});
}

// The caption of each item is the object's own name. Nothing chosen: an empty name.
std::u16string choose_object(window_id owner) {
    std::vector<object_number> objects;
    std::vector<tree_item> items;
    // Counts the steps up to the root: the root is at 0, its children at 1. The limit ends the
    // walk at the deepest level that the tree control takes.
    const auto depth_of = [](object_number object) {
        int depth = 0;
        for (; object != root_object && depth < tree_control::deepest - 1; ++depth) object = gui_parent_handle(object);
        return depth;
    };
    // Both lists grow together, so the number of a tree item is also the index of its object.
    for (const object_number object : gui_tree_of(root_object)) {
        const std::u16string name = pock_object_space_name(object);
        objects.push_back(object);
        // What follows the last dot. In a name without a dot, rfind gives npos, and adding 1 makes
        // that 0, so the whole name is taken: F.B1 gives B1, and F gives F.
        items.push_back({.text = utf32_from_utf16(name.substr(name.rfind(u'.') + 1)) + U" (Tid: " +
                                 utf32_digits(std::int64_t(gui_object_thread(object))) + U")",
                         .depth = depth_of(object)});
    }
    constexpr int wide = 50, high = 20;
    int chosen = no_item;
    const auto procedure = [&](message& m) {
        // Read at the press, before the message is passed on, while the dialog still has its tree.
        // After dlg_run there may be no control left to ask.
        if (const auto* const press = m.as<msg::clicked>(); press && os_window_number(press->from) == dialog_button::ok)
            chosen = os_control<tree_control>(dlg_item(m.to, object_tree))->current();
        // The message may come again; a tree that has items isn't filled twice.
        if (m.as<msg::shown>())
            if (auto* const tree = os_control<tree_control>(dlg_item(m.to, object_tree)); tree->count() == 0)
                tree->insert(no_item, 0, items);
        return m.pass();
    };
    const int pressed = dlg_run(
        owner,
        {U"Choose an Object", item::column({item::of(item_kind::tree_view, object_tree).sized(wide, high).growing(),
                                            item::buttons({item::ok(), item::cancel()})})},
        procedure);
    // Cancel, or OK with nothing chosen, gives the empty name. The index is tested before it is
    // used.
    const bool is_one = pressed == dialog_button::ok && chosen >= 0 && chosen < std::ssize(objects);
    // The dialog took messages, so the object may have gone since the list was made.
    return is_one && gui_is_live(objects[std::size_t(chosen)]) ? pock_object_space_name(objects[std::size_t(chosen)])
                                                               : std::u16string();
}

// ---- the classes

void choose_classes_of_objects(window_id owner) {
    // Names and codes go in step. Classes without a name are left out, so a row's number isn't its
    // class code: if code 1 had no name, row 1 would be code 2.
    std::vector<std::u32string> names;
    std::vector<std::size_t> codes;
    // Bounded by both the bits that there are and the classes that there are.
    for (std::size_t code = 0; code < spy.classes.size() && code < gui_class_count; ++code)
        if (const std::u16string_view name = gui_class_name(gui_class(code)); !name.empty()) {
            names.push_back(utf32_from_utf16(name));
            codes.push_back(code);
        }
    const auto procedure = [&](message& m) {
        list_view_control* const list = list_in(m.to, class_list);
        if (m.as<msg::shown>() && list && list->count() == 0)
            fill_ticks(*list, names, [&](int item) { return spy.classes[codes[std::size_t(item)]]; });
        const auto* const press = m.as<msg::clicked>();
        if (!press || !list) return m.pass();
        const int pressed = os_window_number(press->from);
        // The message ends here, as the button has done its work and must not count as an answer
        // to the dialog.
        if (tick_many(*list, pressed)) return reply(0);
        // Taken over at once, whether or not the options sheet is closed with OK later. Classes
        // that aren't listed keep their bits.
        if (pressed == dialog_button::ok)
            for (std::size_t i = 0; i < codes.size(); ++i) spy.classes[codes[i]] = list->state(int(i)).checked;
        return m.pass();
    };
    constexpr int wide = 40, high = 20;
    dlg_run(owner,
            {U"Classes to Record",
             item::column({item::of(item_kind::list_view, class_list).sized(wide, high).growing(),
                           item::row({item::button(check_all, U"Check All"), item::button(uncheck_all, U"Uncheck All"),
                                      item::button(invert, U"Invert")}),
                           item::buttons({item::ok(), item::cancel()})})},
            procedure);
}

// ---- the sheet

struct options_state {
    // The event number of each row in the list, in the order of the rows. It is filled once with
    // the list, and store_options relies on that order.
    std::vector<gui_event::number> listed;
};

dialog_item flag(unsigned value, std::u32string text) {
    return item::of(item_kind::check_box, first_flag + int(value), std::move(text));
}

void show_count(window_id dialog) {
    const list_view_control* const list = list_in(dialog, events);
    dlg_set_text(dialog, count,
                 utf32_digits(count_ticks(*list)) + U" event(s) of " + utf32_digits(list->count()) + U" selected");
}

void fill_options(window_id dialog) {
    list_view_control* const list = list_in(dialog, events);
    // The sheet may be shown more than once. Filling it again would add to the listed numbers a
    // second time and lose ticks not yet stored.
    if (!list || list->count() != 0) return;
    options_state& state = os_data<options_state>(dialog);
    std::vector<std::u32string> names;
    view_cells<std::u32string> numbers{.columns = 1};
    for (const event_info& event : gui_events_table()) {
        // Events left out here have no row, so store_options doesn't change their bits.
        if (event.number == 0 || event.shown == event_info::internal) continue;
        state.listed.push_back(event.number);
        names.push_back(utf32_from_utf16(event.name));
        numbers.all.push_back(utf32_digits(int(event.number)));
    }
    list->set_columns({{.title = U"Name"}, {.title = U"ID", .across = alignment::end}});
    // Events from 1000 on show the state of their common flag, as they have no bit of their own
    // that counts.
    fill_ticks(*list, names, [&](int item) { return spy_event_enabled(state.listed[std::size_t(item)]); });
    list->set_details(std::move(numbers));
    list->fit_column(0, true);
    // The box numbers come from the flag values, so a new flag needs its place in this list, in
    // the one in store_options, and in the sheet.
    for (const unsigned value : {parent, descendants, same_thread, all_objects, by_class, large_numbers})
        dlg_check(dialog, first_flag + int(value), spy.flags & value);
    spy_show_object_details(dialog, spy.watched.empty() ? 0 : pock_lookup_object_name(spy.watched));
    spy_enable_object_controls(dialog);
    show_count(dialog);
}

void store_options(window_id dialog) {
    const list_view_control* const list = list_in(dialog, events);
    const std::vector<gui_event::number>& listed = os_data<options_state>(dialog).listed;
    // Rows from 1000 on are passed over; their ticks have no effect, and the box for large numbers
    // decides.
    for (std::size_t i = 0; i < listed.size(); ++i)
        if (listed[i] < std::int32_t(spy_settings::first_large_number))
            spy.events[std::size_t(listed[i])] = list->state(int(i)).checked;
    // Built anew from the boxes, greyed ones included, so choices that All Objects overrides are
    // kept for later.
    spy.flags = 0;
    for (const unsigned value : {parent, descendants, same_thread, all_objects, by_class, large_numbers})
        if (dlg_checked(dialog, first_flag + int(value))) spy.flags |= value;
    spy.watched = utf16_from_utf32(dlg_text(dialog, full_name));
    spy_save_settings();
}

reply spy_options_procedure(message& m) {
    if (m.as<msg::shown>()) fill_options(m.to);
    // A tick set by hand. The buttons for many ticks renew the count themselves, below.
    if (m.as<view_msg::ticked>()) {
        show_count(m.to);
        return 0;
    }
    const auto* const press = m.as<msg::clicked>();
    if (!press) return m.pass();
    const int pressed = os_window_number(press->from);
    if (tick_many(*list_in(m.to, events), pressed)) {
        show_count(m.to);
        return 0;
    }
    if (pressed == choose_classes) {
        choose_classes_of_objects(m.to);
        return 0;
    }
    if (pressed == select_object) {
        // An empty name means that nothing was chosen, and the object shown before stays.
        if (const std::u16string name = choose_object(m.to); !name.empty())
            spy_show_object_details(m.to, pock_lookup_object_name(name));
        return 0;
    }
    // Stored before the press is passed on, because passing it on may close the sheet and take its
    // controls away.
    if (pressed == dialog_button::ok) store_options(m.to);
    const reply given = m.pass();
    // The sheet may be gone by now. If it is still there, the press may have been on a box that
    // greys others.
    if (os_is_window(m.to)) spy_enable_object_controls(m.to);
    return given;
}

} // namespace

void spy_options_show(window_id viewer) {
    // One sheet at a time. The number may be that of a window closed long ago, so it is tested,
    // not just compared with none.
    static window_id sheet = window_id::none;
    if (os_is_window(sheet)) return os_set_focus(sheet);
    constexpr int wide = 40, high = 14;
    const dialog_item objects = item::group(
        U"Objects",
        {flag(all_objects, U"All objects"),
         item::row({flag(by_class, U"Those of some classes"), item::button(choose_classes, U"Classes...")}),
         object_details(), item::button(select_object, U"Choose an Object..."), flag(parent, U"Its parent, too"),
         flag(descendants, U"All that is in it"), flag(same_thread, U"All of the same thread")});
    const dialog_item kinds = item::group(
        U"Events", {item::of(item_kind::list_view, events).sized(wide, high).growing(),
                    item::of(item_kind::label, count).sized(wide),
                    item::row({item::button(check_all, U"Check All"), item::button(uncheck_all, U"Uncheck All"),
                               item::button(invert, U"Invert"), item::button(check_selected, U"Check Selected")}),
                    flag(large_numbers, U"Events from number 1000 on")});
    sheet = dlg_open(viewer,
                     {U"Event Viewer Options",
                      item::column({item::row({objects, kinds}), item::buttons({item::ok(), item::cancel()})})},
                     spy_options_procedure);
}

// Needs no procedure of its own: the callback of the cross fills in the labels. It belongs to the
// session's frame, so it doesn't depend on the viewer being open.
void spy_find_object() {
    static window_id dialog = window_id::none;
    if (os_is_window(dialog)) return os_set_focus(dialog);
    dialog = dlg_open(
        ctl_dock_session_frame,
        {U"Find Object", item::column({object_details(), item::buttons({item::cancel(U"Close")})}), "Find Object"});
}

} // namespace zalvor
