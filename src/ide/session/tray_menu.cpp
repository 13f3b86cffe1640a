/*
 * Shows an icon in the desktop's panel and serves its menu. A window made for the icon gets both
 * the click, which opens the menu, and the choice, which runs the command. The icon's pointer is
 * the shared state: while it is empty, updating the tip does nothing.
 */
#include "ide/session/tray_menu.h"

#include "ide/session/captions.h"
#include "ide/session/interrupting.h"
#include "ide/session/session_window.h"
#include "parts/resources/img_resources.h"
#include "platform/windows/desktop/tray.h"
#include "platform/windows/input.h"
#include "platform/windows/menu.h"
#include "platform/windows/window.h"
#include "runtime/exits.h"

namespace zalvor {

namespace {

std::unique_ptr<tray_icon> icon;

// Numbers that aren't given follow on: weak_interrupt is 101 and show_session 104.
enum command : int { strong_interrupt = 100, weak_interrupt, leave_the_panel = 103, show_session };

void run(int chosen) {
    switch (chosen) {
    case strong_interrupt: return swin_strong_interrupt();
    case weak_interrupt: return swin_weak_interrupt();
    case leave_the_panel: return icon.reset();
    case show_session: return os_activate(swin_session_frame());
    default: return;
    }
}

void offer_commands(window_id owner) {
    const menu commands = std::make_shared<menu_items>();
    commands->items = {{.id = strong_interrupt, .text = U"&Interrupt"},
                       {.id = weak_interrupt, .text = U"Interrupt at the &Next Line"},
                       {.separator = true},
                       {.id = show_session, .text = U"&Show the Session"},
                       {.id = leave_the_panel, .text = U"&Remove This Icon"}};
    os_pop_up_menu(owner, commands, os_pointer());
}

reply serve_icon(message& m) {
    return m.handle([&](msg::mouse_up&) { offer_commands(m.to); }, [&](msg::menu_chosen& it) { run(it.id); });
}

} // namespace

void swin_show_tray_icon() {
    icon = os_make_tray_icon(os_create_window({}, serve_icon));
    // Without an icon there is nothing to remove at the exit and no picture to set.
    if (!icon) return;
    rt_on_exit([] { icon.reset(); }); // it can't outlive the display
    constexpr int picture_size = 32;
    icon->set_picture(img_load_resource_icon(u"APLICON", picture_size));
    swin_update_tray_tip();
}

void swin_update_tray_tip() {
    constexpr std::size_t longest = 64;
    if (!icon) return;
    const std::u32string tip = swin_caption("SysTray", U"{WSID} Settings");
    // The end of a long caption is kept. Of 70 characters the last 61 stay, and with the three
    // dots they make 64.
    icon->set_tip(tip.size() <= longest ? tip : U"..." + tip.substr(tip.size() - (longest - 3)));
}

} // namespace zalvor
