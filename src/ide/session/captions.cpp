/*
 * Builds window captions from templates and keeps that of the session window up to date.
 * swin_caption picks the template from the settings or takes the built-in one, and
 * rt_expand_placeholders fills in its fields, calling a function from the table for each so that
 * the value is that of the moment. Workspace events lead to swin_update_session_caption, which
 * touches the window and the tray tip only if the text has changed. The yes-or-no question to the
 * user is asked here too.
 */
#include "ide/session/captions.h"

#include "ide/session/session_window.h"
#include "ide/session/tray_menu.h"
#include "parts/dialogs/message_boxes.h"
#include "parts/greeting.h"
#include "platform/process.h"
#include "platform/windows/desktop/display_end.h"
#include "platform/windows/window.h"
#include "runtime/settings/settings.h"
#include "runtime/text/utf.h"
#include "runtime/version.h"
#include "spaces/levels.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

std::u32string in_parentheses(std::u32string_view text) {
    return text.empty() ? U"" : U"(" + std::u32string(text) + U")";
}

std::u32string current_space() { return utf32_from_utf16(ns_full_name(ns_current_space())); }

// #.Work -> Work; nothing in the root.
std::u32string short_space_name() {
    const std::u32string name = current_space();
    if (name.starts_with(U"#.")) return name.substr(2);
    return name == U"#" ? U"" : name;
}

struct caption_field {
    std::u32string_view name;
    std::u32string (*value)();
};
constexpr caption_field fields[] = {
    {U"WSID", sysfn_wsid_text},
    {U"SNSID", [] { return in_parentheses(short_space_name()); }},
    {U"NSID", [] { return in_parentheses(current_space()); }},
    {U"PRODUCT", [] { return std::u32string(product_title); }},
    {U"VER_A", [] { return utf32_digits(version_major); }},
    {U"VER_B", [] { return utf32_digits(version_minor); }},
    {U"VER_C", [] { return utf32_digits(version_revision); }},
    {U"PID", [] { return utf32_digits(os_process_id()); }},
    {U"CHARS", [] { return std::u32string(U"Unicode"); }},
    {U"SCHARS", [] { return std::u32string(U"U"); }},
    {U"BITS", [] { return std::u32string(U"64"); }},
};

// An unknown field stands for nothing. A brace stands for itself if it is never closed, or if another follows: {{PID}
// becomes {1234.
std::u32string rt_expand_placeholders(std::u32string_view form, std::u32string_view title, std::u32string_view place) {
    std::u32string made;
    for (std::size_t at = 0; at < form.size(); ++at) {
        const std::size_t end = form[at] == U'{' ? form.find(U'}', at) : form.npos;
        const bool doubled = form.substr(at).starts_with(U"{{");
        if (doubled || end == form.npos) {
            made += form[at];
            continue;
        }
        const std::u32string_view name = form.substr(at + 1, end - at - 1);
        const auto field = std::ranges::find(fields, name, &caption_field::name);
        // These two come from the caller and have no row in the table, so at most one of the three
        // lines adds anything.
        if (name == U"TITLE") made += title;
        if (name == U"XLOC") made += place;
        if (field != std::end(fields)) made += field->value();
        // Goes on behind the closing brace. What a field gave is not searched again, so braces
        // within a title stay as they are.
        at = end;
    }
    return made;
}

} // namespace

std::u32string swin_caption(std::string_view name, std::u32string_view built_in, std::u32string_view title,
                            std::u32string_view place) {
    // Limits the template, not the result: filled-in fields may make the caption longer.
    constexpr std::size_t longest = 1023;
    const auto chosen = cfg_get_setting("Captions\\" + std::string(name));
    const auto usual = chosen ? chosen : cfg_get_setting("Captions\\default");
    std::u32string form = usual ? utf32_from_utf8(*usual) : std::u32string(built_in);
    // An overlong template under the caption's own name gives an empty caption, while an overlong
    // default gives way to the built-in form.
    if (form.size() > longest) form = chosen ? U"" : std::u32string(built_in);
    return rt_expand_placeholders(form, title, place);
}

void swin_update_session_caption() {
    const window_id frame = swin_session_frame();
    if (frame == window_id::none) return;
    // In #.Work a workspace called CLEAR WS gives "CLEAR WS (Work)- " and the product's title. In
    // the root {SNSID} is empty, which leaves "CLEAR WS - " before it.
    const std::u32string caption = swin_caption("SESSION", U"{WSID} {SNSID}- {PRODUCT}", U"Session");
    if (os_text(frame) == caption) return;
    os_set_text(frame, caption);
    swin_update_tray_tip();
}

void swin_workspace_event(ws_event event) {
    if (event == ws_event::after_line || event == ws_event::idle) swin_update_session_caption();
    if (event == ws_event::teardown) os_catch_up(); // the window's last size is remembered
}

// Whatever ends the box other than Yes counts as no. `yes_is_usual` only chooses the preset
// button: 0 is Yes, 1 is No.
bool swin_confirm_yes_no(std::u32string_view question, bool yes_is_usual) {
    win_end_greeting();
    const box_question asked{.caption = product_title,
                             .text = std::u32string(question),
                             .buttons = box_buttons::yes_no,
                             .icon = box_icon::question,
                             .default_button = yes_is_usual ? 0 : 1};
    return dlg_message_box(swin_session_frame(), asked) == box_result::yes;
}

} // namespace zalvor
