#include "parts/dialogs/page_sheet.h"

#include "parts/dialogs/guided_keys.h"
#include "parts/dialogs/sheet_frame.h"
#include "parts/mnemonics.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"
#include "runtime/text/casemap.h"

namespace zalvor {

namespace {

struct open_page {
    window_id window = window_id::none;
    bool changed = false;
};

struct page_sheet {
    page_sheet_plan plan;
    sheet_frame frame;
    std::vector<open_page> pages;
    int current = -1;
};

// Null once the sheet is closed. A function of its plan may close it, and would go with the plan: so copies are called.
page_sheet* find_sheet(window_id window) { return os_find_data<page_sheet>(window); }

// In the tab row a page's id is its position, counted from 1.
int id_of(int page) { return page + 1; }
int page_of(int id) { return id - 1; }

void lay_out(window_id window) {
    page_sheet& sheet = *find_sheet(window);
    const bool has_page = sheet.current >= 0;
    sheet_contents contents{.bounds = os_client_rect(window),
                            .face = os_text_style(window).face,
                            .pages = {},
                            .chosen = id_of(sheet.current),
                            .has_apply = sheet.plan.has_apply,
                            .is_changed = std::ranges::any_of(sheet.pages, &open_page::changed),
                            .has_help =
                                std::ranges::any_of(sheet.plan.pages, [](const auto& one) { return bool(one.help); }),
                            .page_has_help = has_page && sheet.plan.pages[sheet.current].help};
    for (int page = 0; page < std::ssize(sheet.plan.pages); ++page)
        contents.pages.push_back({id_of(page), sheet.plan.pages[page].title});
    sheet.frame.arrange(window, std::move(contents));
    if (has_page) os_place_window(sheet.pages[sheet.current].window, sheet.frame.page_area());
}

// So large that the pages fit, whatever the tabs and buttons take; but the buttons never leave the screen.
void fit_to_pages(window_id window) {
    const extent page = find_sheet(window)->plan.page_size;
    for (int tries = 0; tries < 2; ++tries) { // another width may break the tabs into other rows
        lay_out(window);
        const rect now = os_window_rect(window), area = find_sheet(window)->frame.page_area();
        os_place_window(window, rect::at(now.corner(), {now.width() - area.width() + page.width,
                                                        now.height() - area.height() + page.height}));
    }
    const window_id owner = os_top_level(find_sheet(window)->plan.owner);
    const rect desk = os_screen_nearest(os_window_rect(owner).centre()).work_area;
    const rect room = desk.shrunk(margins{.top = os_metric(metric::caption_height)});
    const extent wanted = os_window_rect(window).size();
    const extent size{std::min(wanted.width, room.width()), std::min(wanted.height, room.height())};
    os_set_size_limits(window, size);
    const point middle = (owner == window_id::none ? room : os_window_rect(owner)).centre() - rect::of(size).centre();
    os_place_window(window, rect::at({std::clamp(middle.x, room.left, room.right - size.width),
                                      std::clamp(middle.y, desk.top, room.bottom - size.height)},
                                     size));
}

bool apply_pages(window_id window) {
    for (int page = 0; find_sheet(window) && page < std::ssize(find_sheet(window)->pages); ++page) {
        const sheet_page& one = find_sheet(window)->plan.pages[page];
        if (!find_sheet(window)->pages[page].changed) continue;
        if (const auto apply = one.apply; apply && !apply()) {
            sheet_turn_to(window, page);
            return false;
        }
        if (find_sheet(window)) find_sheet(window)->pages[page].changed = false;
    }
    if (find_sheet(window)) lay_out(window);
    return true;
}

void press(window_id window, sheet_button which) {
    const page_sheet& sheet = *find_sheet(window);
    if (!sheet.frame.can_press(which)) return;
    switch (which) {
    case sheet_button::ok:
        if (!apply_pages(window) || !find_sheet(window)) return;
        if (const auto accepted = find_sheet(window)->plan.accepted) accepted();
        return os_destroy_window(window);
    case sheet_button::apply: return void(apply_pages(window));
    case sheet_button::help: return std::function(sheet.plan.pages[sheet.current].help)();
    default: os_destroy_window(window);
    }
}

void turn_by(window_id window, int step) {
    const int count = int(find_sheet(window)->pages.size());
    sheet_turn_to(window, (find_sheet(window)->current + count + step) % count);
}

// Some keys turn the pages wherever the focus is, the arrows while it is on the tabs.
bool take_sheet_key(window_id window, const msg::key_down& press) {
    const page_sheet& sheet = *find_sheet(window);
    if (const int by = keys_turn_pages(press)) {
        turn_by(window, by);
        return true;
    }
    if (os_focus() == window)
        if (const int id = sheet.frame.tabs.tab_for_key(press.code)) {
            sheet_turn_to(window, page_of(id));
            return true;
        }
    if (!press.shift.alt || press.text.empty()) return false;
    for (int page = 0; page < std::ssize(sheet.plan.pages); ++page)
        if (swin_mnemonic_of(sheet.plan.pages[page].title) == case_upper(press.text.front())) {
            sheet_turn_to(window, page);
            return true;
        }
    return false;
}

void press_mouse(window_id window, const msg::mouse_down& press) {
    const int id = press.which == button::left ? find_sheet(window)->frame.tabs.tab_at(press.at) : 0;
    if (id && page_of(id) == find_sheet(window)->current) return os_set_focus(window);
    if (id) sheet_turn_to(window, page_of(id));
}

reply page_sheet_procedure(message& m) {
    const window_id window = m.to;
    page_sheet* const sheet = find_sheet(window);
    if (!sheet || sheet->frame.tabs.serve(m)) return 0;
    return m.handle([&](msg::sized&) { lay_out(window); }, [&](msg::mouse_down& down) { press_mouse(window, down); },
                    [&](msg::clicked& click) { press(window, sheet_button(os_window_number(click.from))); },
                    [&](msg::unguided_key& key) { return take_sheet_key(window, key.press); },
                    [&](msg::gone&) {
                        if (const auto closed = sheet->plan.closed) closed();
                    });
}

} // namespace

window_id sheet_open(page_sheet_plan plan) {
    const window_id window =
        os_create_window({.kind = window_kind::plain,
                          .parent = plan.owner,
                          .place = rect::of(plan.page_size),
                          .style = {.minimise_button = false, .maximise_button = false, .dialog = true},
                          .text = plan.title,
                          .top_level = true},
                         page_sheet_procedure);
    if (window == window_id::none) return window;
    page_sheet& sheet = os_data<page_sheet>(window);
    sheet.pages.resize(plan.pages.size());
    sheet.plan = std::move(plan);
    sheet.frame.ok_text = sheet.plan.ok_text;
    sheet.frame.make_buttons(window, [](message& m) { return m.pass(); });
    fit_to_pages(window);
    keys_make_stop(window);
    keys_guide(window, {sheet.frame.window_of(sheet_button::ok), sheet.frame.window_of(sheet_button::cancel)});
    sheet_turn_to(window, sheet.plan.first);
    os_show_window(window);
    return window;
}

void sheet_turn_to(window_id window, int page) {
    page_sheet* const sheet = find_sheet(window);
    if (!sheet || page < 0 || page >= std::ssize(sheet->pages) || page == sheet->current) return;
    if (sheet->pages[page].window == window_id::none)
        sheet->pages[page].window = std::function(sheet->plan.pages[page].create)(window);
    const window_id before = sheet->current < 0 ? window_id::none : sheet->pages[sheet->current].window;
    const window_id now = sheet->pages[page].window;
    const bool focus_was_there = os_contains(before, os_focus());
    sheet->current = page;
    lay_out(window);
    os_lower_window(now); // in the order of the keys it comes before the buttons
    os_show_window(now);
    if (before != now) os_hide_window(before);
    if (focus_was_there) keys_focus_first(now);
}

int sheet_current_page(window_id window) {
    const page_sheet* const sheet = find_sheet(window);
    return sheet ? sheet->current : -1;
}

window_id sheet_page_window(window_id window, int page) {
    const page_sheet* const sheet = find_sheet(window);
    return sheet && page >= 0 && page < std::ssize(sheet->pages) ? sheet->pages[page].window : window_id::none;
}

void sheet_note_change(window_id in_page) {
    window_id window = in_page;
    while (window != window_id::none && !find_sheet(window)) window = os_parent(window);
    if (window == window_id::none) return;
    for (open_page& page : find_sheet(window)->pages)
        if (os_contains(page.window, in_page) && !std::exchange(page.changed, true)) return lay_out(window);
}

} // namespace zalvor
