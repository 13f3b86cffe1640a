/*
 * Collects what the system reports in a dockable window, each text in the ink of its category.
 * Reports arrive through a hook, which may open the window first, and are added at the end of a
 * read-only text control. Those about a text of the editor are also remembered, so that a second
 * hook can take them out again when they are settled. The window's handle, the remembered reports
 * and the inks in use are shared by all these steps; when the window goes, the handle and the
 * reports are reset.
 */
#include "ide/status/status_window.h"

#include "core/errors/status_about.h"
#include "core/errors/status_output.h"
#include "ide/colours/schemes.h"
#include "ide/dialogs/apl_field.h"
#include "ide/dialogs/dialog_table.h"
#include "ide/session/action_marks.h"
#include "ide/session/session_window.h"
#include "parts/dialogs/message_boxes.h"
#include "parts/docking/dock_windows.h"
#include "platform/windows/controls/rich_text.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/menu.h"
#include "platform/windows/window.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/session_options.h"
#include "runtime/text/utf.h"

#include <algorithm>
#include <array>
#include <utility>

namespace zalvor {

namespace {

constexpr dock_id status_dock = session_docks | 4;
constexpr std::u32string_view caption = U"Zalvor Tembor Status";

// Clicks and menu choices both end in run, so they share these numbers. The last one is the id of
// the text control, which run ignores.
enum command : int {
    close_window = 2,
    clear_all,
    clear_selection,
    copy = 8,
    select_all = 16,
    show_by_itself = 32,
    texts = 100
};

// Set while the window is being created and reset when it is gone. Whoever uses the text control
// must first know that the window is there.
window_id status_window = window_id::none;

rich_control* text_control() { return os_control<rich_control>(dlg_item(status_window, texts)); }

// The order decides when several bits are set: information wins over error, and what is neither
// counts as a warning.
colour_class class_of(std::uint32_t category) {
    if (category & status_category::information) return colour_class::information;
    if (category & status_category::error) return colour_class::error_message;
    return colour_class::warning;
}

std::uint32_t ide_status_category_colour(std::uint32_t category) {
    return ide_colours(colours_for::editor)[class_of(category)].ink.hex();
}

constexpr std::uint32_t categories[] = {status_category::information, status_category::error, status_category::warning};
using inks = std::array<std::uint32_t, std::size(categories)>;
// Has the order of the categories above, so that a place in one array means the same in the other.
inks inks_in_use = {}; // by the texts that are there

// A run doesn't say which category it had, so its old ink tells: one that matches the second of
// the old inks gets the second of the new. A run with another ink keeps it.
void recolour_texts(const inks& now) {
    const inks before = std::exchange(inks_in_use, now);
    if (before == now) return;
    rich_document all = text_control()->document();
    for (rich_paragraph& paragraph : all.paragraphs)
        for (rich_run& run : paragraph.runs)
            if (const auto at = std::ranges::find(before, run.look.ink); at != before.end())
                run.look.ink = now[std::size_t(at - before.begin())];
    text_control()->set_document(all);
}

// Runs when the window is created and whenever the colours change. With the window closed it
// leaves the inks as they were, and the next creation catches up.
void follow_colours() {
    const window_id text = dlg_item(status_window, texts);
    if (text == window_id::none) return;
    inks now;
    std::ranges::transform(categories, now.begin(), ide_status_category_colour);
    recolour_texts(now);
    const class_colours& usual = ide_colours(colours_for::editor)[colour_class::information];
    os_set_background(text, brush{usual.ground});
    os_set_text_colour(text, usual.ink);
}

// What has been reported about texts of the editor, block by block as it stands there.
struct report {
    int about = 0;
    std::u32string text = {};
};
// Made with new and not deleted, so no destructor empties it at the end of the program while a
// window may still report that it is gone.
std::vector<report>& reports = *new std::vector<report>;
// True while the window is open only because of a report. Such a window is closed again when its
// last text is settled.
bool came_by_itself = false;

void append(std::u32string_view text, std::uint32_t category) {
    // Texts in a row about the same thing form one block. Reports about 7, 0 and 7 again make
    // three, so each block is one unbroken piece of the window's text. Those about 0 keep no text,
    // but still divide the others.
    if (reports.empty() || reports.back().about != status_about::now) reports.push_back({status_about::now});
    if (status_about::now != 0) reports.back().text += text;
    rich_control* const control = text_control();
    const int end = int(os_text(dlg_item(status_window, texts)).size());
    // The empty selection at the end gets its ink first, and the text put there then takes it on.
    // A selection the user had made is lost.
    control->select({end, end});
    control->change_text_look(text_part::selection,
                              [&](text_look& look) { look.ink = ide_status_category_colour(category); });
    control->replace_selection(text);
}

// Without the focus: the user may be typing.
void open_status_window() {
    if (os_is_showing(ctl_dock_session_frame)) ctl_dock_restore(ctl_dock_session_frame, status_dock);
}

// True: it is shown there.
bool show_text(std::u16string_view text, std::uint32_t category) {
    if (!os_is_window(status_window) && cfg_options.show_status_on_error) {
        open_status_window();
        // Set after the opening, since being placed in a dock sets it to false.
        came_by_itself = true;
    }
    // Asked again because the option may be off, or the session's frame not showing, and then
    // nothing was opened.
    if (!os_is_window(status_window)) return false;
    append(utf32_from_utf16(text), category);
    return true;
}

void take_out(const std::u32string& text) {
    // Searched from the end, so of equal texts the latest goes. An empty text is found at the very
    // end and takes nothing out.
    const std::size_t at = os_text(dlg_item(status_window, texts)).rfind(text);
    if (at == std::u32string::npos) return; // the user has cleared it
    text_control()->select({int(at), int(at + text.size())});
    text_control()->replace_selection(U"");
}

void forget_reports(int about) {
    const auto is_it = [=](const report& one) { return one.about == about; };
    // Leaves early if nothing matches. This also covers a closed window, whose reports were
    // cleared when it went, so the text control isn't touched without one.
    if (std::ranges::none_of(reports, is_it)) return;
    for (const report& one : reports)
        if (is_it(one)) take_out(one.text);
    std::erase_if(reports, is_it);
    if (came_by_itself && os_text(dlg_item(status_window, texts)).empty()) os_destroy_window(status_window);
}

void offer_commands(point on_screen) {
    // Built anew each time, so that the check mark shows the option as it is now.
    const menu commands = std::make_shared<menu_items>();
    commands->items = {
        {.id = copy, .text = U"&Copy"},
        {.id = select_all, .text = U"&Select All"},
        {.separator = true},
        {.id = clear_all, .text = U"C&lear All"},
        {.id = clear_selection, .text = U"Clear S&election"},
        {.separator = true},
        {.id = show_by_itself, .text = U"Show for Each &Message", .checked = cfg_options.show_status_on_error != 0}};
    os_pop_up_menu(status_window, commands, on_screen);
}

void run(int chosen) {
    switch (chosen) {
    case close_window: return os_destroy_window(status_window);
    case clear_all:
    case clear_selection: return ide_status_clear(true, chosen == clear_all);
    case copy: return text_control()->perform(edit_command::copy);
    case select_all: return text_control()->perform(edit_command::select_all);
    case show_by_itself: return ide_status_toggle_show_on_error();
    default: return;
    }
}

reply ide_status_window_proc(message& m) {
    return m.handle([&](msg::clicked& it) { run(os_window_number(it.from)); },
                    [&](msg::menu_chosen& it) { run(it.id); },
                    [&](msg::context_menu& it) {
                        offer_commands(it.on_screen);
                        return true;
                    },
                    [&](msg::focus_gained&) { os_set_focus(dlg_item(m.to, texts)); },
                    [&](dock_msg::placed&) { came_by_itself = false; }, // the user wants it there
                    [&](msg::gone&) {
                        // The remembered texts went with the window. If they stayed, a later
                        // settling would look for them in a control that no longer exists.
                        status_window = window_id::none;
                        reports.clear();
                    });
}

window_id make_text(window_id parent, int id) {
    constexpr extent least = {200, 60};
    const window_id text = os_create_window(
        {.kind = window_kind::rich_edit, .parent = parent, .place = rect::of(least), .id = id, .visible = true}, {});
    os_control<rich_control>(text)->set_options({.read_only = true,
                                                 .wrap = false,
                                                 .horizontal_bar = bar_policy::when_needed,
                                                 .vertical_bar = bar_policy::when_needed});
    os_set_font(text, ide_dialog_apl_font());
    swin_escape_leads_back(text);
    return text;
}

window_id ide_status_create_window(window_id site) {
    constexpr extent usual = {640, 240};
    status_window =
        os_create_window({.kind = window_kind::plain, .parent = site, .place = rect::of(usual), .text = U"Status"}, {});
    os_follow_shade(status_window);
    dlg_fill(status_window, dialog_item{.kind = item_kind::window, .id = texts, .grows = true, .make = make_text},
             false);
    os_push_procedure(status_window, ide_status_window_proc);
    // Comes after the text control is made and the handle is set, as it finds the control through
    // the handle and does nothing without it.
    follow_colours();
    return status_window;
}

} // namespace

window_id ide_status_window() { return status_window; }

// Empty both for a closed window and for an open one without text; ask for the window itself to
// tell them apart.
std::u32string ide_status_text() { return os_is_window(status_window) ? os_text(dlg_item(status_window, texts)) : U""; }

void ide_status_start() {
    // The dock is registered before the hooks are set, because the first report may already have
    // to open the window by its dock id.
    ctl_dock_register({.id = status_dock,
                       .flags = dock_flag::usual | dock_flag::not_activated | dock_flag::docked, // at first
                       .create = ide_status_create_window,
                       .title = U"Status"});
    ide_observe_colours(follow_colours);
    ide_status_shown_hook = show_text;
    ide_status_settled_hook = forget_reports;
}

void ide_status_show() {
    if (!os_is_window(status_window)) open_status_window();
    // The user has asked for the window, so settled reports no longer close it.
    came_by_itself = false;
    if (os_is_window(status_window)) ctl_dock_bring_forward(status_window);
}

void ide_status_clear(bool confirm, bool all) {
    if (!os_is_window(status_window)) return;
    const std::u32string question = all ? U"Clear Current Contents?" : U"Clear Current Selection?";
    if (confirm && dlg_message_box(status_window, {.caption = std::u32string(caption),
                                                   .text = question,
                                                   .buttons = box_buttons::yes_no}) != box_result::yes)
        return;
    // The window may have been closed while the question stood open, so it is checked again.
    if (!os_is_window(status_window)) return;
    if (all)
        os_set_text(dlg_item(status_window, texts), U"");
    else
        text_control()->replace_selection(U"");
}

void ide_status_toggle_show_on_error() {
    // The option changes first, so that what is stored and the marks that are refreshed show the
    // new state.
    cfg_options.show_status_on_error = !cfg_options.show_status_on_error;
    cfg_set_int("ShowStatusOnError", cfg_options.show_status_on_error);
    swin_refresh_action_marks();
}

} // namespace zalvor
