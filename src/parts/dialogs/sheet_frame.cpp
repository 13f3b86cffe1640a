#include "parts/dialogs/sheet_frame.h"

#include "parts/scaling.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"

#include <ranges>

namespace zalvor {

namespace {

using enum sheet_button;

int margin() { return win_dpi_scale_always(8); }
int button_gap() { return win_dpi_scale_always(6); }
constexpr sheet_button all_buttons[] = {back, next, finish, ok, cancel, apply, help};

struct button_state {
    bool shown, enabled = true;
};

button_state state_of(sheet_button which, const sheet_frame& frame, const sheet_contents& contents) {
    const bool is_wizard = contents.is_wizard;
    switch (which) {
    case back: return {is_wizard, frame.wizard.back};
    case next: return {is_wizard && (frame.wizard.next || !frame.wizard.finish), frame.wizard.next};
    case finish: return {is_wizard && frame.wizard.finish};
    case ok: return {!is_wizard};
    case cancel: return {true, !frame.cancel_to_close};
    case apply: return {!is_wizard && contents.has_apply, contents.is_changed};
    default: return {contents.has_help, contents.page_has_help};
    }
}

} // namespace

void sheet_frame::make_buttons(window_id sheet, procedure of_each) {
    for (const sheet_button which : all_buttons)
        buttons[std::size_t(which)] =
            os_create_window({.kind = window_kind::push_button, .parent = sheet, .id = int(which)}, of_each);
}

std::u32string sheet_frame::caption_of(sheet_button which) const {
    switch (which) {
    case back: return U"< &Back";
    case next: return U"&Next >";
    case finish: return finish_text.empty() ? U"Finish" : finish_text;
    case ok:
        if (!ok_text.empty()) return ok_text;
        return cancel_to_close ? U"Close" : U"OK";
    case cancel: return U"Cancel";
    case apply: return U"&Apply";
    default: return U"Help";
    }
}

int sheet_frame::arrange_buttons(const sheet_contents& contents, rect within) {
    const int least_width = win_dpi_scale_always(75), round_the_text = win_dpi_scale_always(10);
    const font& face = contents.face;
    const int top = within.bottom - face->metrics().height - round_the_text;
    int right = within.right;
    for (const sheet_button which : all_buttons | std::views::reverse) {
        const window_id window = window_of(which);
        const auto [shown, enabled] = state_of(which, *this, contents);
        const std::u32string caption = caption_of(which);
        const int width = std::max(least_width, face->measure(caption, {.mnemonics = true}).width + 2 * round_the_text);
        os_enable_window(window, enabled);
        if (!shown) {
            os_hide_window(window);
            continue;
        }
        os_set_font(window, face);
        os_set_text(window, caption);
        os_place_window(window, {right - width, top, right, within.bottom});
        os_show_window(window);
        right -= width + button_gap();
    }
    show_usual();
    return top;
}

void sheet_frame::show_usual() const {
    for (const sheet_button which : all_buttons)
        if (auto* const control = os_control<button_control>(window_of(which))) control->set_default(which == usual());
}

void sheet_frame::arrange(window_id sheet, sheet_contents contents) {
    const rect inside = contents.bounds.shrunk(margin());
    is_wizard = contents.is_wizard;
    const rect above{inside.left, inside.top, inside.right,
                     std::max(inside.top, arrange_buttons(contents, inside) - margin())};
    if (is_wizard) {
        line = {above.left, above.bottom - 1, above.right, above.bottom};
        area = above.shrunk({.bottom = margin() + line.height()});
    } else {
        tabs.arrange({.bounds = above, .face = contents.face, .several_rows = true}, std::move(contents.pages),
                     contents.chosen);
        area = tabs.page_area();
    }
    os_invalidate(sheet);
}

void sheet_frame::paint_line(canvas& on) const { on.fill(line, os_system_colour(system_colour::window_frame)); }

bool sheet_frame::can_press(sheet_button which) const {
    return os_is_visible(window_of(which)) && os_is_enabled(window_of(which));
}

std::vector<sheet_button> sheet_frame::pressable() const {
    std::vector<sheet_button> found;
    std::ranges::copy_if(all_buttons, std::back_inserter(found), [&](sheet_button which) { return can_press(which); });
    return found;
}

std::optional<sheet_button> sheet_frame::focused() const {
    const auto found = std::ranges::find(buttons, os_focus());
    return found == buttons.end() ? std::nullopt : std::optional(sheet_button(found - buttons.begin()));
}

sheet_button sheet_frame::usual() const {
    if (const std::optional<sheet_button> chosen = focused()) return *chosen;
    if (!is_wizard) return ok;
    return wizard.finish && !wizard.next ? finish : next;
}

} // namespace zalvor
