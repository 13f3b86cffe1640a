/*
 * Shows the configuration or the printing pages in one sheet, waits until the user has closed it,
 * and stores what was changed. cfg_sheet_show keeps an open_sheet on its stack and points
 * `running` at it, since the closures and procedures of the pages reach the values only through
 * that pointer. plan_of picks the pages for the mode and measures them before the sheet opens. A
 * page of rows moves its entries into the values when it is applied, and cfg_options_commit writes
 * these to the store after the sheet has closed as accepted.
 */
#include "ide/options/option_sheet.h"

#include "ide/dialogs/dialog_table.h"
#include "ide/options/option_checks.h"
#include "ide/options/option_page_items.h"
#include "ide/options/print_pages.h"
#include "ide/options/saved_responses.h"
#include "ide/options/shortcuts_page.h"
#include "parts/dialogs/message_boxes.h"
#include "parts/dialogs/page_sheet.h"
#include "parts/scaling.h"
#include "platform/files.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/drawing/font.h"
#include "platform/windows/input.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"
#include "runtime/settings/cfgstore.h"
#include "runtime/settings/session_options.h"
#include "runtime/text/utf.h"
#include "runtime/version.h"
#include "session/log/line_reader.h"

#include <algorithm>

namespace zalvor {

namespace {

const std::u32string sheet_caption = std::u32string(product_name) + U" Configuration";

struct page_title {
    option_page page;
    std::u32string_view title;
};
constexpr page_title configuration_pages[] = {
    {option_page::general, U"General"},
    {option_page::unicode_input, U"Unicode Input"},
    {option_page::keyboard_shortcuts, U"Keyboard Shortcuts"},
    {option_page::saved_responses, U"Saved Responses"},
    {option_page::workspace, U"Workspace"},
    {option_page::help_dmx, U"Help/DMX"},
    {option_page::windows, U"Windows"},
    {option_page::session, U"Session"},
    {option_page::trace_edit, U"Trace/Edit"},
    {option_page::auto_complete, U"Auto Complete"},
    {option_page::object_syntax, U"Object Syntax"},
};
// plan_of moves the first row to the end in some modes, so the printer has to stay at the top.
constexpr page_title print_pages[] = {
    {option_page::print_device, U"Printer"},
    {option_page::print_setup, U"Setup"},
    {option_page::print_margins, U"Margins"},
    {option_page::print_headings, U"Header/Footer"},
};

// cfg_sheet_show gives mode and has_selection by position, so these two stay in front. `pages`
// runs parallel to the pages of the plan, which lets the number of a tab find its option_page.
struct open_sheet {
    sheet_mode mode;
    bool has_selection;
    option_values values = {};
    std::vector<option_page> pages = {}; // in their order
    std::function<void()> save_shortcuts = {};
    bool accepted = false, closed = false;
};
// Null while no sheet is open; otherwise it keeps a second one from opening.
open_sheet* running = nullptr;
// If the next sheet lacks this page, as when printing follows configuration, no tab matches in
// add_page and plan.first keeps its default.
option_page last_page = option_page::general; // where the next one opens

bool prints(sheet_mode mode) { return mode >= sheet_mode::print_objects; }

// Only what can be printed in this mode is offered.
row_filter offered_in(sheet_mode mode) {
    return [mode](const option_row& row) {
        // The log offers all three parts, print_one the whole and the selected text, print_objects
        // and print_setup none of them. Other rows pass in every mode.
        if (row.name == "Printing\\PrintThisLog") return mode == sheet_mode::print_session;
        const bool is_range = row.name == "Printing\\PrintEntire" || row.name == "Printing\\PrintSelText";
        return !is_range || mode == sheet_mode::print_session || mode == sheet_mode::print_one;
    };
}

void tell(window_id owner, const std::string& text) {
    dlg_message_box(owner, {.caption = sheet_caption, .text = utf32_from_utf8(text), .icon = box_icon::warning});
}

// A page that is made of rows.

void note_change(window_id page, window_id control) {
    const option_row* const row = cfg_row_of_control(control);
    if (!running || !row) return;
    cfg_page_enable_dependents(page);
    // Should showing a converted margin report a change, this runs again for the margin's row, and
    // cfg_print_follow_change ignores that by its name.
    cfg_print_follow_change(page, *row);
    sheet_note_change(page);
}

reply option_page_procedure(message& m) {
    // The message goes on first, so that whatever it sets off may even destroy the page; hence the
    // test before m.to is used again.
    const reply given = m.pass();
    if (!os_is_window(m.to)) return given;
    if (const auto* const it = m.as<msg::clicked>()) note_change(m.to, it->from);
    if (const auto* const it = m.as<msg::text_changed>()) note_change(m.to, it->from);
    if (const auto* const it = m.as<msg::selection_changed>()) note_change(m.to, it->from);
    return given;
}

bool opens(const std::string& file) { return file.empty() || os_status(file); }

bool may_keep(window_id page, const option_row& row, const std::string& entry) {
    // A faulty entry is refused outright, while a file that is not found only raises a question,
    // and the user may keep it.
    if (const std::string fault = cfg_fault_in_entry(row, entry); !fault.empty()) {
        tell(page, fault);
        return false;
    }
    if (row.kind != option_kind::file || opens(entry)) return true;
    const std::u32string question = U"The file " + utf32_from_utf8(entry) + U" cannot be opened. Save anyway?";
    return dlg_message_box(page, {.caption = sheet_caption, .text = question, .buttons = box_buttons::yes_no}) ==
           box_result::yes;
}

// Only what has changed is looked at, so an old value that is no longer allowed hinders nobody.
bool cfg_page_apply(window_id page) {
    for (const option_row& row : cfg_option_rows()) {
        const window_id control = cfg_page_control(page, row);
        if (control == window_id::none || row.kind == option_kind::shown_only) continue;
        const std::string entry = cfg_page_read(page, row);
        // A disabled control is not checked, since the user could not correct it there. Its entry
        // is still passed to change below.
        if (entry != cfg_option_stored(row) && os_is_enabled(control) && !may_keep(page, row, entry)) {
            os_set_focus(control);
            return false;
        }
        // Rows before a refused one are already in the values by then. That does no harm: they are
        // saved only on acceptance, and change drops an entry that is back at its usual value.
        running->values.change(row, entry);
    }
    return true;
}

sheet_page page_of_rows(option_page page, std::u32string_view title) {
    // Shared by both closures, as the window exists only once `create` has run and `apply` needs
    // it later.
    const auto made = std::make_shared<window_id>(window_id::none);
    return {.title = std::u32string(title),
            .create =
                [=](window_id sheet) {
                    *made = cfg_page_make(sheet, page, running->values, offered_in(running->mode));
                    // Pushed after cfg_page_make, so that filling the controls there does not
                    // count as a change by the user.
                    os_push_procedure(*made, option_page_procedure);
                    cfg_print_set_up(*made, running->has_selection);
                    return *made;
                },
            .apply = [=] { return cfg_page_apply(*made); }};
}

sheet_page page_of_shortcuts(std::u32string_view title) {
    const auto made = std::make_shared<window_id>(window_id::none);
    return {.title = std::u32string(title),
            .create = [=](window_id sheet) { return *made = sess_shortcuts_page(sheet); },
            .apply = [=] { // later pages may still refuse
                // Only noted here, because sess_shortcuts_save chooses the keys and saves them
                // straight away.
                running->save_shortcuts = [=] { sess_shortcuts_save(*made); };
                return true;
            }};
}

// The sheet.

void announce_restart(window_id owner) {
    dlg_message_box(owner, {.caption = sheet_caption,
                            .text = U"Changes have been saved to:\n\n" + utf32_from_utf8(cfg_user_store_file()) +
                                    U"\n\nThey will take effect the next time " + product_title +
                                    U" is started.\n\nNote that environment variables, command-line switches and "
                                    U"configuration files may override these settings.",
                            .icon = box_icon::information});
}

void cfg_options_commit(window_id owner, const open_sheet& sheet) {
    const bool waits = sheet.values.save();
    cfg_load_trace_options();
    if (const session_log* const log = sess_log(); log && cfg_options.auto_pw)
        sess_set_print_width(log->text.view.columns);
    // `waits` is true only if a stored option takes effect after a restart. Printing sheets never
    // announce it.
    if (waits && sheet.mode == sheet_mode::configuration) announce_restart(owner);
}

void add_page(open_sheet& sheet, page_sheet_plan& plan, const page_title& of) {
    if (of.page == option_page::saved_responses)
        plan.pages.push_back({.title = std::u32string(of.title), .create = cfg_responses_page});
    else if (of.page == option_page::keyboard_shortcuts)
        plan.pages.push_back(page_of_shortcuts(of.title));
    else
        plan.pages.push_back(page_of_rows(of.page, of.title));
    // Taken before the push, so it is the index that this page is about to get.
    if (of.page == last_page) plan.first = int(sheet.pages.size());
    sheet.pages.push_back(of.page);
}

// As large as its largest page. They are made once for that, out of sight.
extent size_of_pages(const open_sheet& sheet, option_values& values) {
    const window_id probe = os_create_window({.kind = window_kind::plain}, {});
    extent largest;
    for (const option_page page : sheet.pages) {
        // These two are not made of rows, so cfg_page_size cannot measure them; they get the room
        // that the others need.
        if (page == option_page::keyboard_shortcuts || page == option_page::saved_responses) continue;
        const extent size = cfg_page_size(page, probe, values, offered_in(sheet.mode));
        largest = {std::max(largest.width, size.width), std::max(largest.height, size.height)};
    }
    os_destroy_window(probe);
    return largest;
}

// All tabs in one row are easier to find one's way in, if the screen has room for that.
int width_of_tabs(const std::vector<sheet_page>& pages) {
    constexpr int round_the_text = 32;
    int width = 0;
    for (const sheet_page& page : pages)
        width += os_usual_font()->width(page.title) + win_dpi_scale_always(round_the_text);
    // Zero leaves the width to the pages, as plan_of takes the larger of the two. Unscaled, eleven
    // titles of 80 need 11 * (80 + 32) = 1232: that fits a work area of 1920, while one of 1024
    // gives 0.
    return width < os_screens().front().work_area.width() ? width : 0;
}

page_sheet_plan plan_of(open_sheet& sheet, window_id owner) {
    page_sheet_plan plan;
    plan.title = product_title;
    plan.owner = owner;
    plan.has_apply = false;
    if (!prints(sheet.mode))
        plan.title += U" Configuration";
    else
        plan.title += sheet.mode == sheet_mode::print_setup ? U" Print Configuration" : U" Print";
    const std::span<const page_title> pages =
        prints(sheet.mode) ? std::span<const page_title>(print_pages) : configuration_pages;
    // Whoever sets up printing, or prints what the explorer has chosen, comes to the printer last.
    const bool printer_first = sheet.mode == sheet_mode::print_one || sheet.mode == sheet_mode::print_session;
    // Either 0 or 1, the row to begin with. With 1 the four printing pages come as 1, 2, 3, 0:
    // Setup, Margins, Header/Footer, Printer.
    const std::size_t first = prints(sheet.mode) && !printer_first;
    for (std::size_t i = 0; i < pages.size(); ++i) add_page(sheet, plan, pages[(first + i) % pages.size()]);
    // Both measurements need the finished list of pages, so they follow the loop.
    plan.page_size = size_of_pages(sheet, sheet.values);
    plan.page_size.width = std::max(plan.page_size.width, width_of_tabs(plan.pages));
    if (prints(sheet.mode) && sheet.mode != sheet_mode::print_setup) plan.ok_text = U"Print";
    // The callbacks hold the sheet by reference, so it must outlive the window. The shortcuts are
    // saved here and not after the wait, because sess_shortcuts_save still reads the controls of
    // its page.
    plan.accepted = [&sheet] {
        sheet.accepted = true;
        if (sheet.save_shortcuts) sheet.save_shortcuts();
    };
    plan.closed = [&sheet] { sheet.closed = true; };
    return plan;
}

} // namespace

bool cfg_sheet_show(sheet_mode mode, window_id owner, bool has_selection) {
    if (running || os_display() != display::desktop) return false;
    cfg_read_again();
    if (mode == sheet_mode::shortcuts) last_page = option_page::keyboard_shortcuts;
    open_sheet sheet{mode, has_selection};
    const window_id focus = os_focus();
    // Done before plan_of, so that the pages are made from the corrected choice.
    if (mode == sheet_mode::print_session) cfg_print_choose_part(sheet.values, has_selection);
    running = &sheet;
    // Clears `running` on every way out, exceptions included, and before `sheet` is destroyed, as
    // it is declared later. Until then, also during the restart message, no other sheet can open.
    const struct ending {
        ~ending() { running = nullptr; }
    } ends;
    const window_id window = sheet_open(plan_of(sheet, owner));
    dlg_wait_for(window, [&] {
        // Noted while waiting, since a closed sheet can no longer be asked. A negative number
        // means no page and leaves last_page alone.
        if (const int page = sheet_current_page(window); page >= 0) last_page = sheet.pages[page];
        return sheet.closed;
    });
    if (sheet.accepted) cfg_options_commit(owner, sheet);
    os_set_focus(focus);
    return sheet.accepted;
}

} // namespace zalvor
