/*
 * Chooses the pages that fit an object, opens a sheet with them and keeps count of the sheets that
 * are open. props_show first looks for an open sheet of that name; failing that, pages_for puts
 * the object's entry to the test of each row of the table and keeps those that accept it, in table
 * order. A page's window is made later, when the sheet calls its create function. open_sheets is
 * shared by all of this: props_show adds to it, the closed callback of a sheet removes its name,
 * and clearing the workspace empties it.
 */
#include "ide/properties/property_sheet.h"

#include "ide/properties/member_facts.h"
#include "ide/properties/member_frame.h"
#include "ide/properties/member_pages.h"
#include "ide/properties/net_member_pages.h"
#include "ide/properties/property_pages.h"
#include "ide/session/current_text.h"
#include "ide/session/session_window.h"
#include "ide/workspace_view/name_facts.h"
#include "parts/dialogs/message_boxes.h"
#include "parts/dialogs/page_sheet.h"
#include "parts/scaling.h"
#include "platform/windows/input.h"
#include "platform/windows/look.h"
#include "platform/windows/window.h"
#include "runtime/text/utf.h"

#include <algorithm>
#include <map>

namespace zalvor {

namespace {

bool always(const symtab_entry*) { return true; }
// The mask has one class's bit; what is left after the test is nonzero, and so true, for functions
// and operators.
bool has_lines(const symtab_entry* entry) { return mask_of(entry->classified()) & (functions | operators); }

// A caller can say which `page` shows first. Several go by the same one: of those that the object has, the last is
// meant. A sheet with `exports` pages is larger.
struct page_row {
    property_page page;
    std::u32string_view title;
    bool (*is_for)(const symtab_entry* entry);
    window_id (*create)(window_id sheet, const shown_object& of);
    bool (*apply)(window_id page) = nullptr; // keeps what was changed there; false: it can't
};
// The order here is the order of the pages in the sheet, and it also decides which of several rows
// with the same property_page is shown first.
constexpr page_row pages[] = {
    {property_page::general, U"&General", always, props_general_page},
    {property_page::value, U"&Value", props_has_value_page, props_value_page},
    {property_page::events, U"&Events", props_has_events, props_events_page},
    {property_page::monitor, U"&Monitor", has_lines, props_build_monitor_page},
    {property_page::exports, U"COM &Export", props_is_member_of_server, props_own_member_page, props_apply_member},
    {property_page::monitor, U"COM &Member", props_is_foreign_member, props_foreign_member_page},
    {property_page::exports, U"COM Events", props_exports_members, props_declared_events_page, props_apply_member},
    {property_page::exports, U"COM &Functions", props_exports_members, props_functions_page, props_apply_member},
    {property_page::exports, U"COM Va&riables", props_exports_members, props_variables_page, props_apply_member},
    {property_page::exports, U".NET Events", props_is_net_type, props_net_events_page, props_apply_member},
    {property_page::exports, U".NET &Functions", props_is_net_type, props_net_functions_page, props_apply_member},
    {property_page::exports, U".NET Va&riables", props_is_net_type, props_net_fields_page, props_apply_member},
    {property_page::exports, U".NET &Export", props_is_member_of_net_type, props_own_net_member_page,
     props_apply_member},
    {property_page::value, U"&Method", props_is_net_method, props_method_page},
    {property_page::value, U"E&numeration", props_is_net_enum, props_enum_page},
    {property_page::value, U"&Members", props_has_net_members, props_net_members_page},
};

std::map<std::u16string, window_id> open_sheets; // by the name of what they show

// Leaves picture as it was if the name isn't found, so the caller has to set it beforehand.
std::vector<const page_row*> pages_for(const shown_object& object, int& picture) {
    std::vector<const page_row*> offered;
    expl_in_workspace(object.scope, [&] {
        const symtab_entry* const entry = expl_name_or_member(object.name);
        if (!entry) return;
        picture = expl_object_image(entry);
        for (const page_row& page : pages)
            if (page.is_for(entry)) offered.push_back(&page);
    });
    return offered;
}

} // namespace

bool props_show(window_id owner, std::u16string_view name, name_scope scope, property_page first) {
    const shown_object object{std::u16string(name), scope};
    if (const auto open = open_sheets.find(object.name); open != open_sheets.end()) {
        // An open sheet comes to the front as it is; the page asked for in first has no effect on
        // it.
        os_activate(open->second);
        return true;
    }
    int picture = object_picture::none;
    const std::vector<const page_row*> offered = pages_for(object, picture);
    // The General page accepts any entry, so an empty list means that the name was not found, not
    // that no page fits.
    if (offered.empty()) {
        dlg_message_box(
            owner,
            {.caption = U"Error", .text = U"One of the selected object(s) does not exist.", .icon = box_icon::error});
        return false;
    }
    constexpr extent usual_size{440, 330}, size_for_members{560, 420};
    const auto changes_members = [](const page_row* page) { return page->page == property_page::exports; };
    const extent page_size = std::ranges::any_of(offered, changes_members) ? size_for_members : usual_size;
    page_sheet_plan plan{.title = utf32_from_utf16(name) + U" - Properties",
                         .owner = owner,
                         .page_size = {win_dpi_scale_always(page_size.width), win_dpi_scale_always(page_size.height)},
                         .pages = {},
                         .has_apply = false,
                         .closed = [name = object.name] { open_sheets.erase(name); }};
    for (const page_row* const page : offered) {
        // Each match overwrites the one before. If value is asked for and General, Value and
        // Members are offered, plan.first becomes 1 and then 2, so Members shows. Without a match
        // it keeps its default.
        if (page->page == first) plan.first = int(plan.pages.size());
        // The window doesn't exist yet. create stores it here when the page is made, and apply,
        // which shares the pointer, reads it from here later.
        const auto made = std::make_shared<window_id>();
        sheet_page one{.title = std::u32string(page->title),
                       .create = [=](window_id sheet) { return *made = page->create(sheet, object); }};
        if (page->apply) one.apply = [=] { return page->apply(*made); };
        plan.pages.push_back(std::move(one));
    }
    const window_id sheet = sheet_open(std::move(plan));
    if (sheet == window_id::none) return false;
    // Entered only once the sheet is really there; a failed one would block the name for later
    // calls.
    open_sheets[object.name] = sheet;
    os_set_icon(sheet, expl_object_images(false)[picture]);
    return true;
}

void props_show_at_cursor() {
    std::u16string name = utf16_from_utf32(swin_name_at_cursor());
    if (name.empty()) return;
    // Names that start with # or ⎕ are used as they stand. Any other is put into the current
    // space: foo in #.util becomes #.util.foo.
    if (!name.starts_with(u'#') && !name.starts_with(u'⎕')) {
        const document* const shown = swin_current_document();
        // Set up before expl_current_space is asked and kept until after it, so that the answer is
        // given for the document on show. Without a document it is the space current anyway.
        std::optional<document_home> home;
        if (shown) home.emplace(*shown);
        name = expl_current_space() + u'.' + name;
    }
    props_show(swin_session_frame(), name, name_scope::local);
}

void props_workspace_event(ws_event event) {
    if (event != ws_event::cleared) return;
    // The map is emptied before the windows are destroyed. Their closed callbacks erase from
    // open_sheets, which would spoil a loop running over that same map.
    const std::map<std::u16string, window_id> open = std::exchange(open_sheets, {});
    for (const auto& [name, sheet] : open) os_destroy_window(sheet);
}

} // namespace zalvor
