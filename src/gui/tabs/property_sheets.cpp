// PropertySheet and PropertyPage: which page shows, and the events that the sheet's buttons raise on its pages.
#include "gui/classes/codes/bar_codes.h"
#include "gui/classes/codes/object_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/common/window_class.h"
#include "gui/events/event_message.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/fonts/object_fonts.h"
#include "gui/input/dialog_keys.h"
#include "gui/input/focus_events.h"
#include "gui/input/input_messages.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_tree.h"
#include "gui/objects/object_windows.h"
#include "gui/objects/tab_links.h"
#include "gui/places/places.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/text_values.h"
#include "gui/properties/values/value_readers.h"
#include "gui/tabs/tab_classes.h"
#include "gui/tabs/tab_pages.h"
#include "gui/windows/placement.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "parts/dialogs/sheet_frame.h"
#include "parts/mnemonics.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/input.h"
#include "runtime/text/casemap.h"

namespace zalvor {

namespace {

using c = gui_class;
using enum focus_direction;

// Whether turning to a page tells the program: `raised` for what the user does, `none` for what
// the program sets itself.
enum class page_events : bool { none, raised };
// button_procedure sends it when a button gains or loses the focus, and the sheet answers by
// showing anew which button is the usual one.
struct button_focus_moved {}; // a message to the sheet

sheet_frame& frame_of(object_number sheet) { return gui_native<sheet_frame>(sheet); }
object_number psheet_current_page(object_number sheet) { return ctl_tab_selection(sheet); }
bool psheet_is_wizard(object_number sheet) { return settings_of(sheet).style_code != gui_style::standard_sheet; }

// A page that is being destroyed may still be among the children. Leaving it out here keeps it
// from the tabs, from the neighbours that Back and Next find, and from the test for changes.
std::vector<object_number> psheet_pages(object_number sheet) {
    std::vector<object_number> pages = gui_children(sheet);
    std::erase_if(pages, [](object_number n) { return !gui_is(n, c::property_page) || pock_object_record(n).dying; });
    return pages;
}

// Gathers afresh all that the frame needs to lay itself out. One changed page is enough to make
// the whole sheet changed, and the help flag of the chosen page is read only if there is one.
sheet_contents contents_of(object_number sheet) {
    const gui_settings& of = settings_of(sheet);
    const object_number chosen = psheet_current_page(sheet);
    sheet_contents contents{.bounds = gui_get_rect(sheet),
                            .face = win_font_or_usual(sheet),
                            .pages = {},
                            .chosen = chosen,
                            .is_wizard = psheet_is_wizard(sheet),
                            .has_apply = of.has_apply != 0,
                            .has_help = of.has_help != 0,
                            .page_has_help = chosen && settings_of(chosen).has_help};
    for (const object_number page : psheet_pages(sheet)) {
        contents.pages.push_back({page, gui_stored_text(page, prop::caption)});
        contents.is_changed |= settings_of(page).changed;
    }
    return contents;
}

// The neighbours are in the order of psheet_pages. Of pages A, B and C, B has A backward and C
// forward, and a page that is no longer listed has none.
object_number page_beside(object_number page, focus_direction way) { // 0 at the ends
    const std::vector<object_number> pages = psheet_pages(gui_parent_handle(page));
    const auto at = std::ranges::find(pages, page);
    if (at == pages.end()) return 0;
    if (way == backward) return at == pages.begin() ? 0 : at[-1];
    return at + 1 == pages.end() ? 0 : at[1];
}

void psheet_fit_page(object_number page) {
    if (gui_object_hwnd(page) != window_id::none) gui_move_object(page, frame_of(gui_parent_handle(page)).page_area());
}

// The common last step after a change to the sheet, its pages or its buttons. The frame is
// arranged first, because psheet_fit_page takes each page's place from it. Before the window
// exists, or while the sheet is dying, it does nothing.
void psheet_resize_children(object_number sheet) {
    if (gui_object_hwnd(sheet) == window_id::none || pock_object_record(sheet).dying) return;
    frame_of(sheet).arrange(gui_object_hwnd(sheet), contents_of(sheet));
    std::ranges::for_each(psheet_pages(sheet), psheet_fit_page);
}

// The focus goes round: the controls of the page, the buttons, the tabs.

window_id end_of_page(object_number sheet, focus_direction entered) {
    // Where the focus lands when it enters the page in this direction: forward at the first stop,
    // backward at the last.
    return gui_object_hwnd(swin_next_stop(psheet_current_page(sheet), entered));
}

void tab_outside_page(object_number sheet, focus_direction way) {
    const sheet_frame& frame = frame_of(sheet);
    const window_id page = end_of_page(sheet, way);
    // With OK and Cancel the ring is page, OK, Cancel, tabs. From the page, forward leads to OK;
    // backward the ring is reversed, so the tabs follow the page. A wizard has no tabs in its
    // ring.
    std::vector<window_id> ring{page};
    for (const sheet_button which : frame.pressable()) ring.push_back(frame.window_of(which));
    if (!psheet_is_wizard(sheet)) ring.push_back(gui_object_hwnd(sheet));
    if (way == backward) std::ranges::reverse(ring);
    // Any control of the page may have the focus, not just the one at its end, so the page's entry
    // in the ring stands for them all.
    const bool is_on_page = gui_current_focus_object() != sheet;
    const auto now = std::ranges::find(ring, is_on_page ? page : os_focus());
    // The rotation puts the stop after the present one in front and the present one last. If the
    // focus is nowhere in the ring the order stays as it is.
    std::ranges::rotate(ring, now == ring.end() ? ring.begin() : now + 1);
    // Entries without a window are skipped, such as that of a page with no stop in it.
    if (const auto to = std::ranges::find_if(ring, os_is_window); to != ring.end()) os_set_focus(*to);
}

bool tab_leaves_page(object_number object, object_number sheet, focus_direction way) {
    const window_id next = gui_object_hwnd(swin_next_stop(object, way));
    // Coming round again to the stop where the page is entered means that the last one has been
    // passed. From the page itself that same stop is the proper next one, hence the exception.
    return next == window_id::none || (next == end_of_page(sheet, way) && !gui_is(object, c::property_page));
}

void focus_page(object_number sheet) {
    // If nothing on the page takes the focus it goes to the sheet's own window, where the keys
    // work the tabs.
    const object_number first = swin_next_stop(psheet_current_page(sheet), forward);
    if (!swin_lead_to(first)) os_set_focus(gui_object_hwnd(sheet));
}

// Pages.

void psheet_set_wizard_buttons(object_number sheet, wizard_buttons to) {
    frame_of(sheet).wizard = to;
    psheet_resize_children(sheet);
}

void psheet_wizard_page_buttons(object_number page, page_events events) {
    const object_number sheet = gui_parent_handle(page);
    // Of three pages the first gets Next alone, the second Back and Next, and the third Back and
    // Finish.
    const bool back = page_beside(page, backward), next = page_beside(page, forward);
    // When the signal returns true the buttons are left alone here, and sheet_method sets them
    // when it is called for set_wizard.
    if (events == page_events::none || !evt_signal_event({gui_event::set_wizard, sheet, {back, next, !next}}))
        psheet_set_wizard_buttons(sheet, {back, next, !next});
}

// The focus follows if it was on the former page.
void ppage_activate(object_number page, page_events events = page_events::none) {
    // The former page is read before anything changes, as the steps below need both. Turning to 0
    // or to the page that already shows does nothing, not even an event.
    const object_number sheet = gui_parent_handle(page), before = psheet_current_page(sheet);
    if (page == 0 || page == before) return;
    if (events == page_events::raised) evt_signal_event({gui_event::page_deactivate, before});
    // The selection is noted before the layout, because contents_of reads the chosen page from it.
    ctl_note_selection(sheet, page);
    psheet_resize_children(sheet);
    os_show_window(gui_object_hwnd(page), false);
    // The focus is moved once the new page shows and before the former one is hidden, while it can
    // still be seen to lie in that page.
    if (before && os_contains(gui_object_hwnd(before), os_focus())) focus_page(sheet);
    os_hide_window(gui_object_hwnd(before));
    if (events == page_events::raised) evt_signal_event({gui_event::page_activate, page, {}, before});
    // The event before this may have run code that destroyed the page, so it is tested again.
    if (gui_is_live(page) && psheet_is_wizard(sheet)) psheet_wizard_page_buttons(page, events);
}

// Unlike ppage_activate this always raises the events and takes the focus into the page, unless
// the events have destroyed it. 0, as from a page without a neighbour, is ignored.
void user_turns_to(object_number page) {
    if (page == 0) return;
    ppage_activate(page, page_events::raised);
    if (gui_is_live(page)) focus_page(gui_parent_handle(page));
}

// The layout is done again because the frame is told whether any page has changed.
void ppage_set_changed(object_number page, bool changed) {
    settings_of(page).changed = changed;
    psheet_resize_children(gui_parent_handle(page));
}

// Buttons.

void apply_pages(object_number sheet) {
    // The pages were listed before the first event, and an event may destroy a later one, so each
    // is tested when its turn comes. If the signal returns true the flag is left as it is;
    // page_method clears it when it is called for page_apply.
    for (const object_number page : psheet_pages(sheet))
        if (gui_is_live(page) && settings_of(page).changed && !evt_signal_event({gui_event::page_apply, page}))
            ppage_set_changed(page, false);
}

// It is queued even if nothing is bound to it, so that the pages' events come first.
void ask_close(object_number sheet) {
    // Close is signalled if an action other than the default is set for it, and a true result ends
    // the matter. Otherwise it is dispatched below.
    if (evt_event_action(sheet, gui_event::close) != event_action::by_default)
        if (evt_signal_event({gui_event::close, sheet})) return;
    evt_dispatch_event({gui_event::close, sheet});
}

void press(object_number sheet, sheet_button which) {
    // Keys, mnemonics and clicks all end here, so this one test keeps any of them from working a
    // button that cannot be pressed.
    if (!frame_of(sheet).can_press(which)) return;
    const object_number page = psheet_current_page(sheet);
    // True if there is a page and the signal returned false, so that the step is to be done here.
    // For Back and Next a true result leaves the turning to page_method.
    const auto may = [=](gui_event::number event) { return page && !evt_signal_event({event, page}); };
    switch (which) {
    case sheet_button::back:
        if (may(gui_event::page_back)) user_turns_to(page_beside(page, backward));
        return;
    case sheet_button::next:
        if (may(gui_event::page_next)) user_turns_to(page_beside(page, forward));
        return;
    // Finish only raises its event; nothing here closes the sheet.
    case sheet_button::finish: return void(may(gui_event::page_finish));
    case sheet_button::ok: apply_pages(sheet); return ask_close(sheet);
    // The result of the page's event is ignored, so the sheet is asked to close in any case.
    case sheet_button::cancel: may(gui_event::page_cancel); return ask_close(sheet);
    case sheet_button::apply: return apply_pages(sheet);
    default: may(gui_event::page_help);
    }
}

void dismiss(object_number sheet) {
    // Escape and the close box count as Cancel while that can be pressed. When it cannot, they do
    // what OK does: the changed pages are applied and then the sheet is asked to close.
    if (frame_of(sheet).can_press(sheet_button::cancel)) return press(sheet, sheet_button::cancel);
    apply_pages(sheet);
    ask_close(sheet);
}

// Its keys are the sheet's.
reply button_procedure(message& m) {
    const window_id parent = os_parent(m.to);
    // The key never reaches the button's own procedure; the sheet's answer is returned as it is.
    // Focus messages, in contrast, go to both.
    if (const auto* const key = m.as<msg::key_down>()) return os_send(parent, msg::key_down(*key));
    if (m.is<msg::focus_gained>() || m.is<msg::focus_lost>()) os_send(parent, button_focus_moved{});
    return m.pass();
}

// Keys.

bool sheet_mnemonic(object_number sheet, char32_t letter) {
    // The letter i has two capitals, and case_upper gives just one of them for it. A caption
    // marked with the dotted one is therefore tried first; the call ends there, as its letter is
    // no longer i.
    if (letter == U'i' && sheet_mnemonic(sheet, U'İ')) return true;
    const sheet_frame& frame = frame_of(sheet);
    // Buttons win over tabs with the same letter, and those that cannot be pressed are passed
    // over.
    for (const sheet_button which : frame.pressable())
        if (swin_mnemonic_of(os_text(frame.window_of(which))) == case_upper(letter)) {
            press(sheet, which);
            return true;
        }
    if (psheet_is_wizard(sheet)) return false;
    for (const object_number page : psheet_pages(sheet))
        if (gui_caption_mnemonic(page) == case_upper(letter)) {
            user_turns_to(page);
            return true;
        }
    return false;
}

// While the focus is on the tabs or a button.
bool own_key(object_number sheet, key code) {
    const std::optional<sheet_button> focused = frame_of(sheet).focused();
    const bool leads_back = code == key::left || code == key::up, leads_on = code == key::right || code == key::down;
    // No focused button means that the focus is on the tabs. The page turns without user_turns_to,
    // so the focus stays there and the next arrow can go on from it.
    if (!focused)
        ppage_activate(frame_of(sheet).tabs.tab_for_key(code), page_events::raised);
    else if (code == key::space)
        press(sheet, *focused);
    else if (leads_back || leads_on)
        tab_outside_page(sheet, leads_on ? forward : backward);
    // Even a key that does nothing counts as taken.
    return true;
}

// The keys that lead from a page to the sheet's tabs and buttons, and those that work them. False: it is none of these.
bool psheet_take_key(object_number sheet, object_number object, const msg::key_down& key_press) {
    if (key_press.shift.control) return false;
    const bool on_page = object != sheet;
    if (!key_press.text.empty() && key_press.text.front() > U' ') {
        const char32_t letter = key_press.text.front();
        // On a page a letter needs Alt, since without it the letter is typing; on the tabs or a
        // button it works either way. The mnemonics of the page's controls are tried before those
        // of the sheet.
        return (key_press.shift.alt || !on_page) &&
               (swin_mnemonic_key(on_page ? object : psheet_current_page(sheet), letter) ||
                sheet_mnemonic(sheet, letter));
    }
    if (key_press.shift.alt) return false;
    switch (key_press.code) {
    case key::tab: {
        const focus_direction way = key_press.shift.shift ? backward : forward;
        // Between the stops of a page Tab is not the sheet's affair; it is taken only where it
        // would leave the page.
        if (on_page && !tab_leaves_page(object, sheet, way)) return false;
        tab_outside_page(sheet, way);
        return true;
    }
    case key::enter:
        // Enter is left to a control that wants it, or to a default button found for the control.
        // A focused button of the sheet comes before such a default.
        if (settings_of(object).wants_return || (!frame_of(sheet).focused() && swin_default_button(object)))
            return false;
        press(sheet, frame_of(sheet).usual());
        return true;
    // A cancel button found for the object goes before the sheet's own dismissal. After dismiss
    // the comma makes the answer true.
    case key::escape: return !swin_cancel_button(object) && (dismiss(sheet), true);
    default: return !on_page && own_key(sheet, key_press.code);
    }
}

// The routines of the sheet.

void press_mouse(object_number sheet, const msg::mouse_down& down) {
    // Only the left button turns pages. A click on the tab that is already chosen gives the focus
    // to the tabs instead, and one beside the tabs gives 0, which user_turns_to ignores.
    const object_number page = down.which == button::left ? frame_of(sheet).tabs.tab_at(down.at) : 0;
    if (page && page == psheet_current_page(sheet)) return os_set_focus(gui_object_hwnd(sheet));
    user_turns_to(page);
}

reply psheet_window_proc(object_number sheet, message& m) {
    sheet_frame& frame = frame_of(sheet);
    // The line is painted first because the tabs may take the message, and then nothing below is
    // reached.
    if (const auto* const paint = m.as<msg::paint>()) frame.paint_line(paint->on);
    if (frame.tabs.serve(m)) return 0;
    return m.handle(
        [&](msg::sized&) { psheet_resize_children(sheet); }, [&](button_focus_moved&) { frame.show_usual(); },
        [&](msg::clicked& click) {
            const evt_effects_of_event of_the_click; // which has waited for its turn
            press(sheet, sheet_button(os_window_number(click.from)));
        },
        [&](msg::close_asked&) { dismiss(sheet); }, [&](msg::mouse_down& down) { press_mouse(sheet, down); },
        [&](msg::activated& change) {
            // Only a window that has no last focus starts on its page; otherwise the focus is not
            // touched here.
            if (change.now && os_last_focus(m.to) == window_id::none) focus_page(sheet);
            return m.pass();
        },
        [&](msg::sheet_key& it) { return reply(psheet_take_key(sheet, it.with_focus, it.press)); },
        [&](msg::turn_page& turn) {
            // In a wizard the request counts as dealt with but turns nothing, so its pages are
            // left only by the buttons or the program.
            if (!psheet_is_wizard(sheet)) user_turns_to(ctl_tab_beside(psheet_current_page(sheet), turn.way));
            return true;
        });
}

// What its methods have done to the buttons is saved with it.
constexpr prop::code saved_buttons = prop::code(kept::first_private),
                     saved_finish_text = prop::code(kept::first_private + 1);

// Back is 1, Next 2, Finish 4 and cancel_to_close 8. Storing and restoring both go through this
// array, so a changed order would misread workspaces that are already saved.
std::array<bool*, 4> button_flags(sheet_frame& frame) { // in the order of their bits in saved workspaces
    return {&frame.wizard.back, &frame.wizard.next, &frame.wizard.finish, &frame.cancel_to_close};
}

void store_sheet(object_number sheet) {
    ctl_store_selection(sheet);
    int bits = 0;
    // With Back and Finish set the bits are 1 + 4 = 5.
    for (int bit = 0; const bool* const flag : button_flags(frame_of(sheet))) bits |= *flag << bit++;
    temp_entry buttons{pock_from_int(bits)};
    gui_store(sheet, saved_buttons, buttons);
    temp_entry text{pock_from_u32str(frame_of(sheet).finish_text)};
    gui_store(sheet, saved_finish_text, text);
}

void restore_buttons(object_number sheet) {
    const held buttons = gui_stored(sheet, saved_buttons);
    // Anything but a single number counts as 0, which turns all four flags off.
    const int bits =
        buttons && buttons->is_numeric() && buttons->item_count() == 1 ? pock_item_int(buttons.get(), 0, 0) : 0;
    for (int bit = 0; bool* const flag : button_flags(frame_of(sheet))) *flag = bits >> bit++ & 1;
    frame_of(sheet).finish_text = gui_stored_text(sheet, saved_finish_text);
}

void win_create_property_sheet(const creation& made) {
    const gui_settings& of = settings_of(made.object);
    const window_style style{.edge = border::none,
                             .sizeable = false,
                             .minimise_button = false,
                             .maximise_button = false,
                             .help_button = of.help_button,
                             .dialog = true,
                             .on_top = of.on_top != 0};
    gui_create_window(made.object, {.style = style, .top_level = true}, psheet_window_proc);
    // Only a sheet that comes from storage has saved buttons. They are read before the buttons are
    // made and arranged, so that the first layout already shows them.
    if (!made.given) restore_buttons(made.object);
    frame_of(made.object).make_buttons(gui_object_hwnd(made.object), button_procedure);
    psheet_resize_children(made.object);
}

void sheet_child_changed(object_number sheet, gui_class of, child_change change) {
    if (of != c::property_page) return;
    if (const std::vector<object_number> pages = psheet_pages(sheet);
        change == child_change::removed && !pages.empty()) {
        // If the removed page was the chosen one, the first page left takes its place without
        // events. If another one shows in a wizard, it may now be the first or the last, so its
        // buttons are worked out again.
        if (psheet_current_page(sheet) == 0)
            ppage_activate(pages.front());
        else if (psheet_is_wizard(sheet))
            psheet_wizard_page_buttons(psheet_current_page(sheet), page_events::none);
    }
    psheet_resize_children(sheet);
}

bool names_current_page(prop::code code) { return code == prop::page_active || code == prop::page_active_object; }

void check_sheet(const property_change& change) {
    // The page named must be a page of this very sheet, since ppage_activate works on the parent
    // of whatever page it gets.
    if (names_current_page(change.code)) gui_require(gui_parent_handle(change.given.active_child) == change.object);
}

held get_of_sheet(const property_request& request) {
    if (!names_current_page(request.code)) return {};
    const object_number page = psheet_current_page(request.object);
    if (request.code == prop::page_active_object) return evt_object_item(page, object_as::reference);
    return page ? pock_from_wstr(pock_object_space_name(page)) : pock_empty_text();
}

bool apply_to_sheet(const property_change& change) {
    // The program turns the page itself here, so no page events are raised.
    if (names_current_page(change.code)) ppage_activate(change.given.active_child);
    if (change.code == prop::on_top) {
        window_style style = os_style(gui_object_hwnd(change.object));
        style.on_top = change.given.on_top != 0;
        os_set_style(gui_object_hwnd(change.object), style);
    }
    return false;
}

wizard_buttons given_buttons(const method_call& call) {
    enum item : word { back_item = 3, next_item, finish_item };
    // Items left out mean Back and Next on and Finish off.
    const auto flag = [&](item k, bool otherwise) { return evt_message_int(call, k, otherwise) != 0; };
    return {.back = flag(back_item, true), .next = flag(next_item, true), .finish = flag(finish_item, false)};
}

bool sheet_method(method_call& call) {
    enum item : word { text_item = 3, finish_text_item = 6 };
    const object_number sheet = call.object;
    switch (call.number) {
    case gui_event::set_wizard:
        // An empty or missing text keeps the present one here, whereas set_finish_text without a
        // text empties it.
        if (const auto text = evt_message_text(call, finish_text_item); text && !text->empty())
            frame_of(sheet).finish_text = *text;
        frame_of(sheet).wizard = given_buttons(call);
        break;
    case gui_event::set_finish_text:
        frame_of(sheet).finish_text = evt_message_text(call, text_item).value_or(U"");
        break;
    case gui_event::cancel_to_close: frame_of(sheet).cancel_to_close = true; break;
    default: return false;
    }
    // The cases above only change the frame's state; this lays out the buttons from it.
    psheet_resize_children(sheet);
    return true;
}

// The routines of a page.

void ppage_note_change(object_number page, object_number control) {
    // One change is enough until the flag is cleared, and a control that is not visible does not
    // count.
    if (settings_of(page).changed || !settings_of(control).visible) return;
    // The event may still wait in the queue while the user types on. Without this test each
    // keystroke would add another before page_method has set the flag.
    if (!evt_is_pending({gui_event::page_changed, page, {true}}) &&
        !evt_signal_event({gui_event::page_changed, page, {true}}))
        ppage_set_changed(page, true);
}

reply ppage_window_proc(object_number page, message& m) {
    return m.handle([&](msg::changed_within& it) { ppage_note_change(page, it.control); });
}

void win_create_property_page(const creation& made) {
    gui_create_window(made.object, {.style = {.edge = border::none}}, ppage_window_proc);
    // The page gets its place in the frame before it can be shown.
    psheet_fit_page(made.object);
    // A newly made page turns the sheet to itself at once. One that is loaded is only noted as
    // chosen, and only if it was so when saved, so that loading the pages does not turn through
    // them.
    if (made.given) return ppage_activate(made.object);
    if (ctl_starts_selected(made)) ctl_note_selection(gui_parent_handle(made.object), made.object);
}

void show_page(object_number page, bool) {
    // The wish to show is not looked at: a page that is not the current one stays hidden, since
    // just one may lie in the frame's page area.
    if (psheet_current_page(gui_parent_handle(page)) != page) os_hide_window(gui_object_hwnd(page));
}

bool page_method(method_call& call) {
    constexpr word changed_item = 3;
    const object_number page = call.object;
    switch (call.number) {
    case gui_event::page_apply:
        // Clearing the flag is itself a change that the program hears of. If that signal returns
        // true, the flag is cleared in the page_changed case below.
        if (settings_of(page).changed && !evt_signal_event({gui_event::page_changed, page, {false}}))
            ppage_set_changed(page, false);
        return true;
    case gui_event::page_back:
    case gui_event::page_next: {
        if (psheet_current_page(gui_parent_handle(page)) != page) return true; // the callback has chosen another
        const object_number to = page_beside(page, call.number == gui_event::page_next ? forward : backward);
        // Turning by NQ is silent, while the user's own step raises the events and moves the
        // focus. At either end `to` is 0 and nothing happens.
        call.made_by_nq ? ppage_activate(to) : user_turns_to(to);
        return true;
    }
    case gui_event::page_changed: ppage_set_changed(page, evt_message_int(call, changed_item, 0) & 1); return true;
    case gui_event::page_activate:
        // When the user turns the page it already shows by the time this event is raised, so only
        // a call by NQ has anything to do.
        if (call.made_by_nq) ppage_activate(page);
        return true;
    default: return false;
    }
}

} // namespace

// A new font changes the room that the tabs and buttons need, so font_changed simply lays out the
// sheet again.
const class_routines property_sheet_routines{.base = &window_routines,
                                             .create = win_create_property_sheet,
                                             .check = check_sheet,
                                             .store = store_sheet,
                                             .child_changed = sheet_child_changed,
                                             .font_changed = psheet_resize_children,
                                             .get = get_of_sheet,
                                             .apply = apply_to_sheet,
                                             .method = sheet_method};

// Once a page's properties are set the whole sheet is laid out, because its caption and its help
// flag are part of what the frame shows.
const class_routines property_page_routines{
    .base = &window_routines,
    .prepare = [](gui_desc& page) { page.attach = attached_all_round; },
    .create = win_create_property_page,
    .finish = [](object_number page, const gui_desc&) { psheet_resize_children(gui_parent_handle(page)); },
    .show = show_page,
    .method = page_method};

} // namespace zalvor
