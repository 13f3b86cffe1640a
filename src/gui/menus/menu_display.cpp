#include "gui/menus/menu_display.h"

#include "codes/err.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/signalling.h"
#include "gui/events/sync_callbacks.h"
#include "gui/input/hints.h"
#include "gui/menus/menu_entries.h"
#include "gui/objects/document_links.h"
#include "gui/objects/object_tree.h"
#include "gui/places/places.h"
#include "gui/windows/placement.h"
#include "parts/event_pump.h"
#include "platform/windows/input.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

bool pop_up_shows = false;

struct bars_of_form {
    object_number preferred = 0;
    bool listens = false; // its window has the procedure for menus
};

// A DropDown callback may still change the entries.
void open_menu(menu_items& model) {
    if (!gui_is(model.id, gui_class::menu)) return model.items.clear();
    evt_tell_now({gui_event::drop_down, model.id});
    menu_fill(model);
    if (menu_completed) menu_completed(model);
}

void choose(object_number item) {
    if (gui_is(item, gui_class::menu_item)) evt_signal_event({gui_event::select, item});
    if (gui_is_mdi_child(item)) os_send(gui_object_hwnd(item), msg::listed_document_chosen{});
}

// A menu of the bar is highlighted along with its first item, and must not take that one's hint away.
void highlight(object_number entry) {
    if (gui_is(entry, gui_class::menu_item)) return gui_show_hint(entry);
    if (!gui_parent_is(entry, gui_class::menu_bar)) gui_show_hint(0);
}

window_id owner_of_pop_ups() {
    static const window_id window = os_create_window({}, [](message& m) {
        if (m.is<msg::menu_closed>()) pop_up_shows = false;
        return swin_menu_event(m);
    });
    return window;
}

bool can_show(const gui_record& bar) {
    return bar.class_code == gui_class::menu_bar && bar.settings.visible && !bar.dying;
}

} // namespace

reply swin_menu_event(message& m) {
    const auto* const opening = m.as<msg::menu_opening>();
    const auto* const chosen = m.as<msg::menu_chosen>();
    if ((opening && opening->which->id < 0) || (chosen && chosen->id < 0)) return m.pass(); // a frame's own menu
    return m.handle([](msg::menu_opening& it) { open_menu(*it.which); }, [](msg::menu_chosen& it) { choose(it.id); },
                    [](msg::menu_highlighted& item) { highlight(item.id); },
                    [](msg::menu_closed&) { gui_show_hint(0); });
}

object_number menu_own_bar(object_number form) {
    if (!gui_is_live(form)) return 0;
    const object_number preferred = gui_native<bars_of_form>(form).preferred;
    const bool stands =
        gui_is_live(preferred) && gui_parent_handle(preferred) == form && can_show(pock_object_record(preferred));
    return stands ? preferred : gui_find_child(form, can_show);
}

object_number menu_bar_shown_by(object_number form) {
    const object_number of_document = menu_own_bar(gui_mdi_active_child(gui_mdi_client_child(form)));
    return of_document ? of_document : menu_own_bar(form);
}

void menu_prefer_bar(object_number bar) {
    if (pock_object_record(bar).settings.visible) gui_native<bars_of_form>(gui_parent_handle(bar)).preferred = bar;
}

void menu_refresh_bar(object_number bar) {
    const object_number form = gui_parent_handle(bar);
    os_send(gui_object_hwnd(form), msg::menu_bar_changed{});
    swin_set_frame_menu(gui_is_mdi_child(form) ? gui_parent_handle(gui_parent_handle(form)) : form);
}

void swin_set_frame_menu(object_number form) {
    if (!gui_is_placed_by_client_area(form) || pock_object_record(form).dying) return;
    const window_id window = gui_object_hwnd(form);
    const object_number bar = menu_bar_shown_by(form);
    const menu model = bar ? menu_model_of(bar) : nullptr;
    if (model) menu_fill(*model);
    os_send(window, msg::menu_bar_comes{model.get()});
    if (!gui_is_live(form)) return;
    if (model && !std::exchange(gui_native<bars_of_form>(form).listens, true))
        os_push_procedure(window, swin_menu_event);
    if (!model == !os_menu_bar(window)) return os_set_menu_bar(window, model);
    gui_change_frame(form, [&] { os_set_menu_bar(window, model); });
}

bool swin_popup_menu(object_number object, std::optional<point> on_screen) {
    return menu_pop_up(menu_model_of(object), on_screen.value_or(os_pointer()));
}

bool menu_pop_up(const menu& model, point on_screen) {
    return pop_up_shows = os_pop_up_menu(owner_of_pop_ups(), model, on_screen);
}

void menu_wait_for_pop_up() {
    try {
        evt_type_on_in_box();
        evt_pump_until([] { return !pop_up_shows || !os_can_make_windows(); });
    } catch (...) {
        os_close_pop_ups();
        throw;
    }
}

} // namespace zalvor
