#include "gui/menus/tray_class.h"

#include "codes/err.h"
#include "codes/messages/object_messages.h"
#include "gui/classes/codes/bar_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/menus/menu_display.h"
#include "gui/objects/object_names.h"
#include "gui/properties/values/text_values.h"
#include "gui/windows/object_look.h"
#include "memory/values/pockutil.h"
#include "platform/windows/desktop/tray.h"
#include "platform/windows/window.h"

namespace zalvor {

namespace {

constexpr std::size_t longest_tip = 63, longest_title = 63, longest_text = 255;

struct tray_item {
    window_id mailbox = window_id::none;
    std::unique_ptr<tray_icon> icon; // null: there is no desktop
};

tray_icon* icon_of(object_number item) { return gui_native<tray_item>(item).icon.get(); }

void ctl_tray_set_icon(object_number item) {
    if (tray_icon* const icon = icon_of(item)) icon->set_picture(gui_image_of(gui_stored(item, prop::icon_obj)));
}

void ctl_tray_set_tip(object_number item) {
    if (tray_icon* const icon = icon_of(item)) icon->set_tip(gui_stored_text(item, prop::tip).substr(0, longest_tip));
}

void show_popup(object_number item) {
    const held named = gui_stored(item, prop::popup);
    if (const object_number menu = named ? pock_object_of_value(named) : 0; gui_is(menu, gui_class::menu))
        swin_popup_menu(menu);
}

reply ctl_tray_wndproc(object_number item, message& m) {
    constexpr gui_event::number of_balloon[] = {gui_event::balloon_show, gui_event::balloon_hide,
                                                gui_event::balloon_timeout, gui_event::balloon_user_click};
    const auto raise = [=](gui_event::number event, button which, shift_state shift) {
        return evt_signal_event({event, item, {0, 0, which, shift.number()}});
    };
    return m.handle(
        [&](msg::mouse_down& down) {
            if (down.twice)
                raise(gui_event::mouse_dbl_click, down.which, down.shift);
            else if (!raise(gui_event::mouse_down, down.which, down.shift) && down.which == button::left)
                show_popup(item);
        },
        [&](msg::mouse_up& up) { raise(gui_event::mouse_up, up.which, up.shift); },
        [&](msg::balloon_changed& balloon) { evt_signal_event({of_balloon[int(balloon.is)], item}); });
}

void ctl_tray_create(const creation& made) {
    tray_item& tray = gui_native<tray_item>(made.object);
    tray.mailbox = os_create_window({}, [item = made.object](message& m) { return ctl_tray_wndproc(item, m); });
    tray.icon = os_make_tray_icon(tray.mailbox);
    ctl_tray_set_tip(made.object);
    ctl_tray_set_icon(made.object);
}

void ctl_tray_destroy(object_number item) {
    gui_native<tray_item>(item).icon.reset();
    os_destroy_window(gui_native<tray_item>(item).mailbox);
}

bool apply_to_tray_icon(const property_change& change) {
    if (change.code == prop::tip) ctl_tray_set_tip(change.object);
    if (change.code == prop::icon_obj) ctl_tray_set_icon(change.object);
    return false;
}

// ShowBalloonTip.

enum balloon_item : word { title_item = 3, text_item, icon_item, flags_item };

void take_balloon_icon(const method_call& call, balloon_plan& plan) {
    constexpr int kind_bits = 0xF;
    temp_entry given;
    if (!evt_message_item(call, icon_item, given)) return;
    if (given->is_numeric()) {
        const int kind = evt_message_strict_int(call, icon_item, 0) & kind_bits;
        if (kind <= int(balloon_icon::error)) plan.icon = balloon_icon(kind);
    } else if (gui_is(pock_object_of_value(given.value), gui_class::icon)) {
        plan.picture = gui_image_of(given.value);
    } else {
        evt_refuse_item(icon_item, why::number_or_icon_expected_at_position);
    }
}

bool ctl_tray_show_balloon(const method_call& call) {
    if (evt_message_length(call) > flags_item) err_signal(err::length);
    balloon_plan plan{.title = evt_message_required_text(call, title_item).substr(0, longest_title),
                      .text = evt_message_required_text(call, text_item).substr(0, longest_text)};
    take_balloon_icon(call, plan);
    evt_message_strict_int(call, flags_item, 0); // sound and size are the desktop's choice
    tray_icon* const icon = icon_of(call.object);
    return icon && icon->show_balloon(plan);
}

bool tray_icon_method(method_call& call) {
    constexpr word button_item = 5;
    if (call.number == gui_event::show_balloon_tip) return call.answer(pock_from_int(ctl_tray_show_balloon(call)));
    if (call.number != gui_event::mouse_down) return false;
    if (evt_message_int(call, button_item, 0) == int(button::left)) show_popup(call.object);
    return true;
}

} // namespace

const class_routines tray_routines{
    .create = ctl_tray_create,
    .resource_changed = [](object_number item, object_number) { ctl_tray_set_icon(item); },
    .destroy = ctl_tray_destroy,
    .apply = apply_to_tray_icon,
    .method = tray_icon_method};

} // namespace zalvor
