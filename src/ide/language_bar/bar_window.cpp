/*
 * Runs the window of the language bar: it paints the buttons, types a symbol when one is clicked,
 * lets the user drag items to other places, and offers a menu and tips. Mouse messages change the
 * indices in language_bar, and painting and release read them. Changes to the items are saved and
 * then reported to the parent, as are changes of font or position. sess_langbar_place computes the
 * rectangles that hits and painting rely on, and takes the bar's strip from the frame's room.
 */
#include "ide/language_bar/bar_window.h"

#include "ide/help/help.h"
#include "ide/help/help_topics.h"
#include "ide/language_bar/bar_layout.h"
#include "ide/language_bar/bar_tip.h"
#include "ide/language_bar/keyboard_offer.h"
#include "ide/options/option_sheet.h"
#include "ide/panes/pane_fonts.h"
#include "parts/dialogs/message_boxes.h"
#include "parts/event_pump.h"
#include "parts/scaling.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/menu.h"
#include "platform/windows/pump.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/settings.h"
#include "runtime/version.h"
#include "session/keys/shortcut_store.h"

#include <utility>

namespace zalvor {

namespace {

constexpr const char *shown_setting = "LanguageBar\\Shown", *below_setting = "LanguageBar\\Below",
                     *font_setting = "LanguageBar\\UseSessionFont";
constexpr int none = -1, hide_timer = 0, show_timer = 1, keyboard_timer = 2;
constexpr std::u32string_view keyboard_symbol = U"⌨";
constexpr point nowhere{none, none};

// The state of the window. Indices count the items from 0, and items.size() stands for the
// keyboard button. The places must come from a layout of the present items: after an insertion or
// a removal, the two lists match again only when sess_langbar_place has run.
struct language_bar {
    langbar_items items = sess_langbar_read();
    langbar_places places;
    int hot = none, pressed = none; // behind the last item comes the keyboard's
    int drop_before = none;         // while one is being dragged
    point pressed_at = nowhere;
    int menu_for = none;

    int keyboard() const { return int(items.size()); }
    rect place_of(int at) const { return at == keyboard() ? places.keyboard : places.items[std::size_t(at)]; }
    // A separator isn't a button, but it has an index and can be dragged like the rest.
    bool is_button(int at) const { return at == keyboard() || (at != none && !items[std::size_t(at)].is_blank()); }
};
// The filters and observers get no window of the bar's, so they find it here; there is one bar at
// a time.
window_id the_bar = window_id::none;

language_bar& bar_of(window_id window) { return os_data<language_bar>(window); }

font bar_font() { return cfg_get_int(font_setting, 1) ? swin_fonts().regular : os_usual_font(); }

langbar_sizes sizes_in(const font& face) {
    const extent character{face->metrics().average_width, face->metrics().height};
    const int gap = win_dpi_scale_always(2);
    return {character, {face->width(keyboard_symbol) + 4 * gap, character.height}, gap, gap};
}

void changed_size() { // or the items
    // The index may mean another item by now, or none. It is cleared directly and not through
    // set_hot, so no timer starts.
    bar_of(the_bar).hot = none;
    // The height of the bar may differ now, and with it the room for its neighbours, so the parent
    // is told rather than the bar resized here.
    os_send(os_parent(the_bar), langbar_msg::size_changed{});
    os_invalidate(the_bar);
}

// Where two neighbours share a border, the first of them gets the point. The answer is none
// between the rows' ends and the margins.
int item_at(const language_bar& bar, point at) {
    if (bar.places.keyboard.contains(at)) return bar.keyboard();
    const auto found = std::ranges::find_if(bar.places.items, [=](const rect& place) { return place.contains(at); });
    return found == bar.places.items.end() ? none : int(found - bar.places.items.begin());
}

// ---- painting

void paint_drop_mark(canvas& on, const language_bar& bar) {
    // The far end has no item to stand before, so the mark goes to the right edge of the last one:
    // with 5 items, drop_before 5 takes the place of item 4.
    const bool is_last = bar.drop_before == bar.keyboard();
    const rect beside = bar.place_of(bar.drop_before - is_last);
    const int x = is_last ? beside.right : beside.left, thickness = win_dpi_scale_always(3);
    const colour ink = os_system_colour(system_colour::highlight);
    on.fill({x - thickness / 2, beside.top, x + thickness - thickness / 2, beside.bottom}, ink);
    // Short bars across the top and the bottom give the mark the shape of an I.
    for (const int y : {beside.top, beside.bottom - thickness})
        on.fill({x - thickness, y, x + 2 * thickness, y + thickness}, ink);
}

void paint(window_id window, canvas& on) {
    const language_bar& bar = bar_of(window);
    on.fill(os_client_rect(window), os_system_colour(system_colour::button_face));
    const text_style style{bar_font(), os_system_colour(system_colour::button_text)};
    constexpr text_layout centred{.across = alignment::centre, .down = alignment::centre, .one_line = true};
    for (int at = 0; at <= bar.keyboard(); ++at) {
        if (!bar.is_button(at)) continue;
        // During a drag no button is raised; the drop mark alone shows where the mouse is.
        const bool is_hot = at == bar.hot && bar.drop_before == none;
        if (is_hot) on.draw_part(look_part::tool_button, bar.place_of(at), {.pressed = at == bar.pressed, .hot = true});
        const std::u32string_view shown =
            at == bar.keyboard() ? keyboard_symbol : std::u32string_view(bar.items[std::size_t(at)].display);
        on.text(bar.place_of(at), shown, style, centred);
    }
    if (bar.drop_before != none) paint_drop_mark(on, bar);
}

// ---- tips: the first comes when the mouse rests, others follow it at once

bar_tip_text tip_of(const language_bar& bar, int at) {
    if (at == bar.keyboard()) return {U"Keyboard Shortcuts", sess_shortcuts_help_text(), false};
    const langbar_item& item = bar.items[std::size_t(at)];
    return {item.description, sess_langbar_tip_text(item)};
}

void show_tip(window_id window) {
    const language_bar& bar = bar_of(window);
    // The mouse may have moved since the timer was set, so hot is tested again.
    if (bar.is_button(bar.hot)) sess_langbar_show_tip(window, bar.place_of(bar.hot), tip_of(bar, bar.hot));
}

void sess_langbar_tip(window_id window, int before, int now) {
    constexpr double until_shown = 0.5, until_hidden = 0.15;
    const language_bar& bar = bar_of(window);
    // Both timers go first, so that a tip isn't hidden by an order that was given for the item
    // before.
    os_kill_timer(window, hide_timer);
    os_kill_timer(window, show_timer);
    // Hiding waits 0.15 seconds: the mouse can cross a separator to the next button, which stops
    // the timer, and the tip changes without a gap.
    if (!bar.is_button(now)) return os_set_timer(window, hide_timer, until_hidden);
    // before may be a separator here, as its index isn't none; what counts is that the mouse was
    // already in the bar and a tip still shows.
    if (before != none && sess_langbar_tip_shows()) return show_tip(window);
    os_set_timer(window, show_timer, until_shown);
}

void end_tip(window_id window) {
    os_kill_timer(window, show_timer);
    sess_langbar_hide_tip();
}

// It just watches the key, which belongs to the window that has the focus, and so answers false.
bool typing_ends_tip(queued_message& taken) {
    if (taken.as<msg::key_down>()) end_tip(the_bar);
    return false;
}

// Mouse moves arrive in great number, so nothing is painted and no timer restarted unless the item
// has changed.
void set_hot(window_id window, int now) {
    const int before = std::exchange(bar_of(window).hot, now);
    if (before == now) return;
    os_invalidate(window);
    sess_langbar_tip(window, before, now);
}

// ---- what the user does

void act(window_id window, int at) {
    language_bar& bar = bar_of(window);
    if (at == bar.keyboard()) return void(cfg_sheet_show(sheet_mode::shortcuts, os_top_level(window)));
    std::u32string symbols = bar.items[std::size_t(at)].display;
    // Control characters in a display are not typed. A separator has no display, but release lets
    // none come here.
    std::erase_if(symbols, [](char32_t c) { return c < U' '; });
    os_type_first(symbols); // keys that were pressed since the click come behind them
}

// For changes to the items themselves: it saves them first, then has the bar laid out anew.
void keep_items(window_id window) {
    sess_langbar_write(bar_of(window).items);
    changed_size();
}

void press(window_id window, const msg::mouse_down& press) {
    if (press.which != button::left) return;
    end_tip(window);
    language_bar& bar = bar_of(window);
    // Separators and the keyboard button are recorded as well; follow and release decide what may
    // be done with them.
    bar.pressed = item_at(bar, press.at);
    if (bar.pressed == none) return;
    bar.pressed_at = press.at;
    // With the capture, moves and the release still arrive when the mouse has left the bar.
    os_set_capture(window);
    os_invalidate(window);
}

void follow(window_id window, point at) {
    language_bar& bar = bar_of(window);
    const int over = item_at(bar, at);
    // Without a press the mouse just makes items hot. With one, hot stays as it was until the
    // release.
    if (bar.pressed == none) return set_hot(window, over);
    const int far = os_metric(metric::drag_distance);
    const point moved = at - bar.pressed_at;
    // The larger of the two distances counts: with a limit of 4, a move by (3, 4) is still a click
    // and (5, 0) starts a drag. The keyboard button stays where it is.
    const bool drags = bar.pressed != bar.keyboard() && std::max(std::abs(moved.x), std::abs(moved.y)) > far;
    // Once a drop place is set, the drag goes on even if the mouse comes back close to where it
    // began.
    if (!drags && bar.drop_before == none) return;
    // Outside the items this becomes none, and a release there moves nothing.
    bar.drop_before = over;
    os_invalidate(window);
}

// Ends a click or a drag without any effect on the items. Losing the capture leads here too, so it
// may run twice for one press; the second time there is nothing left to undo.
void end_press(window_id window) {
    language_bar& bar = bar_of(window);
    bar.pressed = bar.drop_before = none;
    if (os_capture() == window) os_set_capture(window_id::none);
    os_invalidate(window);
}

void release(window_id window, point at) {
    language_bar& bar = bar_of(window);
    // Both are read before end_press clears them.
    const int pressed = bar.pressed, before = bar.drop_before;
    if (pressed == none) return;
    end_press(window);
    // hot was frozen during the press and is set straight here, without starting a tip.
    bar.hot = item_at(bar, at);
    if (before != none) {
        sess_langbar_move(bar.items, pressed, before);
        return keep_items(window);
    }
    // A click counts if the button is released over the item where it was pressed; sliding off it
    // cancels.
    if (pressed == item_at(bar, at) && bar.is_button(pressed)) act(window, pressed);
}

// The focus, and so the key, is elsewhere.
bool escape_ends_drag(queued_message& taken) {
    const auto* const press = taken.as<msg::key_down>();
    // The filter may outlive the window, so the handle is checked before its data are read. Escape
    // is used up while a drop place is marked, and otherwise goes on.
    if (!press || press->code != key::escape || !os_is_window(the_bar) || bar_of(the_bar).drop_before == none)
        return false;
    end_press(the_bar);
    return true;
}

// ---- the menu

enum command : int { insert_blank = 100, remove_item, help = 103, revert, session_font, below_the_text, hide };

// Empty for the keyboard button, for a separator and for no item.
std::u32string symbol_of(const language_bar& bar, int at) {
    const bool has_one = at != none && at != bar.keyboard() && !bar.items[std::size_t(at)].is_blank();
    return has_one ? std::u32string(1, bar.items[std::size_t(at)].symbol) : std::u32string();
}

void ask_menu(window_id window, point on_screen) {
    end_tip(window);
    language_bar& bar = bar_of(window);
    // Kept for run_command: the choice arrives as a message of its own, when the mouse is over the
    // menu and no longer over the item.
    bar.menu_for = item_at(bar, os_from_screen(window, on_screen));
    const bool is_on_item = bar.menu_for != none && bar.menu_for != bar.keyboard();
    const auto items = std::make_shared<menu_items>();
    items->items = {{.id = insert_blank, .text = U"Insert &Blank", .enabled = is_on_item},
                    {.id = remove_item, .text = U"&Delete", .enabled = is_on_item},
                    {.id = help, .text = U"&Help", .enabled = win_help_topic(symbol_of(bar, bar.menu_for)) != nullptr},
                    {.separator = true},
                    {.id = session_font, .text = U"Session's &Font", .checked = cfg_get_int(font_setting, 1) != 0},
                    {.id = below_the_text, .text = U"Below the &Text", .checked = cfg_get_int(below_setting, 0) != 0},
                    {.id = revert, .text = U"&Revert to Defaults"},
                    {.separator = true},
                    {.id = hide, .text = U"H&ide"}};
    os_pop_up_menu(window, items, on_screen);
}

bool is_sure(window_id window, std::u32string text) {
    return dlg_message_box(os_top_level(window),
                           {product_name, std::move(text), box_buttons::yes_no, box_icon::question}) == box_result::yes;
}

// usual must be the value that the readers of the setting take when it is missing. With 0 in place
// of 1 for the font, the first toggle would write the 1 that is already in force, and nothing
// would change.
void toggle(const char* setting, int usual) {
    cfg_set_int(setting, cfg_get_int(setting, usual) == 0);
    changed_size();
}

void run_command(window_id window, int id) {
    language_bar& bar = bar_of(window);
    // menu_for may be none, that is -1, so it is brought into range to give a valid iterator. For
    // the keyboard button it is the end; the menu enables the two commands that use it for items
    // alone.
    const auto item = bar.items.begin() + std::clamp(bar.menu_for, 0, bar.keyboard());
    switch (id) {
    // The insertion makes the iterator invalid, so nothing may use it afterwards.
    case insert_blank: bar.items.insert(item, sess_langbar_separator()); return keep_items(window);
    case remove_item:
        if (!is_sure(window, U"Are you sure?\nDelete Language Bar item \"" + item->description + U"?\"")) return;
        bar.items.erase(item);
        return keep_items(window);
    case help: return win_show_help_for(symbol_of(bar, bar.menu_for));
    case revert:
        if (!is_sure(window, U"Are you sure you want to revert the Language Bar items to default values?")) return;
        lb_reset_from_machine();
        // With the group deleted, reading yields the built-in items. They are not written back, as
        // that would turn them into the user's own settings.
        bar.items = sess_langbar_read();
        return changed_size();
    case session_font: return toggle(font_setting, 1);
    case below_the_text: return toggle(below_setting, 0);
    case hide: return sess_langbar_toggle();
    default: return;
    }
}

void tick(window_id window, int timer) {
    // Timers repeat until they are stopped, and each of these is meant to fire once.
    os_kill_timer(window, timer);
    if (timer == show_timer) show_tip(window);
    if (timer == hide_timer) sess_langbar_hide_tip();
    if (timer == keyboard_timer) sess_offer_symbol_keys(os_top_level(window));
}

// Hands each message to the function for it, with the window it came to. Just the left button's
// release is used up; others are passed on.
reply bar_procedure(message& m) {
    return m.handle([&](msg::paint& it) { paint(m.to, it.on); }, [&](msg::mouse_down& it) { press(m.to, it); },
                    [&](msg::mouse_move& it) { follow(m.to, it.at); },
                    [&](msg::mouse_up& it) {
                        release(m.to, it.at);
                        return it.which == button::left ? 0 : m.pass();
                    },
                    [&](msg::mouse_left&) { set_hot(m.to, none); }, [&](msg::capture_lost&) { end_press(m.to); },
                    [&](msg::context_menu& it) { ask_menu(m.to, it.on_screen); },
                    [&](msg::menu_chosen& it) { run_command(m.to, it.id); },
                    [&](msg::timer& it) { tick(m.to, it.id); });
}

// The tip would stay above other programs: a Wayland desktop doesn't tell that the mouse has gone to them.
reply rest_with_frame(message& m) {
    if (m.is<msg::activated>() && os_is_window(the_bar)) set_hot(the_bar, none);
    return m.pass();
}

} // namespace

window_id sess_langbar_create(window_id frame) {
    // The handle must be stored before the filters and observers are registered, since they use
    // it.
    the_bar = os_create_window({.kind = window_kind::plain, .parent = frame}, bar_procedure);
    os_push_procedure(os_top_level(frame), rest_with_frame);
    swin_observe_fonts(changed_size);
    evt_add_message_filter(escape_ends_drag);
    evt_add_message_filter(typing_ends_tip);
    os_observe_focus([](window_id, window_id) { end_tip(the_bar); }); // a dialog may have come
    constexpr double until_all_stands = 1;
    // Asks about the symbol keys one second later, from tick, and not in the middle of the start.
    os_set_timer(the_bar, keyboard_timer, until_all_stands);
    return the_bar;
}

// room goes in as the free area of the frame and comes back without the bar's strip; for a hidden
// bar it is unchanged. It has to run again after each change of the items, the font or the width,
// because it alone renews the places.
void sess_langbar_place(window_id bar, rect& room) {
    if (!sess_langbar_is_shown()) return os_hide_window(bar);
    language_bar& shown = bar_of(bar);
    shown.places = sess_langbar_layout(shown.items, room.width(), sizes_in(bar_font()));
    const int height = std::min(shown.places.height, room.height() / 2); // in a huge font it would leave no text
    rect strip = room;
    // With a room from 0 to 600 and a height of 40, below gives the bar 560 to 600 and leaves 0 to
    // 560; above gives it 0 to 40 and leaves 40 to 600.
    if (cfg_get_int(below_setting, 0))
        strip.top = room.bottom -= height;
    else
        strip.bottom = room.top += height;
    os_place_window(bar, strip);
    os_show_window(bar);
    os_invalidate(bar);
}

// Without a setting the bar is shown; sess_langbar_toggle has to use the same default.
bool sess_langbar_is_shown() { return cfg_get_int(shown_setting, 1) != 0; }

void sess_langbar_toggle() { toggle(shown_setting, 1); }

} // namespace zalvor
