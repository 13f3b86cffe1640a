/*
 * Shows the system's version in a dialog, copies it to the clipboard and starts a support letter
 * with it. One text serves all three, built afresh at each use from the version numbers, a
 * creation line and the build ID. The two addresses come from the settings, read once for the
 * buttons and again at a click. The dialog's handler acts on a click by its id and then passes it
 * on.
 */
#include "ide/status/about_box.h"

#include "ide/dialogs/dialog_letters.h"
#include "ide/dialogs/dialog_table.h"
#include "ide/source/links.h"
#include "parts/scaling.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/desktop/clipboard.h"
#include "platform/windows/drawing/canvas.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"
#include "runtime/build_id.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"
#include "runtime/version.h"

#include <cstdio>

namespace zalvor {

namespace {

constexpr colour accent = colour::rgb(224, 128, 0);

enum : int { close = dialog_button::cancel, copy = 10, version, mail, web };

std::u32string setting_text(const char* name) { return utf32_from_utf8(cfg_get_text(name)); }

void paint_emblem(canvas& on, rect all) {
    on.rectangle(all, pen::none(), {accent}, {all.width() / 4, all.height() / 4});
    // Sizes follow the window: 96 pixels give corners of 24 and a font height of -96 * 3 / 4 =
    // -72. The rectangle is painted first, or it would cover the sign.
    const font face =
        os_make_font({.face = U"DejaVu Sans Mono", .height = -all.height() * 3 / 4, .weight = font_plan::bold});
    on.text(all, U"⍋", {face, colours::white}, {.across = alignment::centre, .down = alignment::centre});
}

window_id make_emblem(window_id parent, int id) {
    constexpr int side = 96;
    const int scaled = win_dpi_scale_always(side);
    return os_create_window(
        {.kind = window_kind::plain, .parent = parent, .place = rect::of({scaled, scaled}), .id = id, .visible = true},
        [](message& m) { return m.handle([&](msg::paint& paint) { paint_emblem(paint.on, os_client_rect(m.to)); }); });
}

// What is not set is not shown.
void add_link(item::items& lines, int id, const std::u32string& address) {
    if (!address.empty()) lines.push_back(item::button(id, dlg_plain_caption(address)));
}

void click(int id) {
    if (id == copy) os_set_clipboard({.text = about_version_text()});
    if (id == web) ide_open_link(setting_text("ZalvorWebSite"));
    if (id == mail) about_mail_support(setting_text("ZalvorEmailAddress"));
}

} // namespace

void about_dialog(window_id owner) {
    item::items lines{item::group(product_title, {item::of(item_kind::label, version, about_version_text())})};
    add_link(lines, mail, setting_text("ZalvorEmailAddress"));
    add_link(lines, web, setting_text("ZalvorWebSite"));
    dialog_item emblem{.kind = item_kind::window, .id = 1000, .make = make_emblem};
    dialog_item closing = item::cancel(U"C&lose");
    closing.usual = true;
    const dialog_table table{.title = std::u32string(U"About ") + product_title,
                             .contents = item::column({item::row({emblem, item::column(lines)}),
                                                       item::buttons({item::button(copy, U"&Copy"), closing})}),
                             .first_focus = close};
    dlg_run(owner, table, [](message& m) {
        return m.handle([&](msg::clicked& it) {
            click(os_window_number(it.from));
            return m.pass();
        });
    });
}

std::u32string about_version_text(std::u32string_view created) {
    // Both buffers have room to spare: three ints take at most 11 characters each, and the build
    // line takes 11 characters, 8 digits and the closing null, 20 of 32. An ID of 0x1a2b is padded
    // to 00001a2b.
    char numbers[128], build[32];
    std::snprintf(numbers, sizeof numbers, "Version: %i.%i.%i.0 64 Unicode\n", version_major, version_minor,
                  version_revision);
    std::snprintf(build, sizeof build, "\nBuild ID: %08x", unsigned(rt_build_id()));
    // The date is as fixed as the version's numbers. Builds are told apart by their ID.
    return utf32_from_utf8(numbers) + std::u32string(created.empty() ? U"Created: Feb 18 2024 at 11:08:39" : created) +
           utf32_from_utf8(build);
}

bool about_mail_support(const std::u32string& address) {
    std::u32string version = about_version_text();
    // The lines are joined into one, with a full stop and a space for each line end. The search
    // goes on from where it replaced, and comes to an end because what it puts in holds no line
    // end.
    for (std::size_t end = 0; (end = version.find(U'\n', end)) != version.npos;) version.replace(end, 1, U". ");
    const std::string letter = "mailto:" + utf8_from_utf32(address) +
                               "?subject=" + ide_percent_encoded(U"Zalvor Support Query") +
                               "&body=" + ide_percent_encoded(U"re: " + version);
    // The test for an empty address comes first, so no letter is opened without one.
    return !address.empty() && ide_open_link(utf32_from_utf8(letter));
}

} // namespace zalvor
