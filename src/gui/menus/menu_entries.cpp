#include "gui/menus/menu_entries.h"

#include "gui/classes/class_rows.h"
#include "gui/classes/codes/bar_codes.h"
#include "gui/classes/codes/frame_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/fonts/object_fonts.h"
#include "gui/graphics/images/image_list_class.h"
#include "gui/objects/document_links.h"
#include "gui/objects/object_inherit.h"
#include "gui/objects/object_names.h"
#include "gui/objects/object_tree.h"
#include "gui/properties/session_actions.h"
#include "gui/properties/values/colour_values.h"
#include "gui/properties/values/text_values.h"
#include "gui/windows/object_look.h"
#include "memory/values/pockutil.h"

namespace zalvor {

namespace {

enum picture_state { normal, highlighted, inactive };

// Its menu names one ImageList, or one for each state.
image listed_picture(const gui_record& entry, picture_state state) {
    const held lists = gui_stored(gui_parent_handle(entry.number), prop::menu_image_list_obj);
    return img_listed_picture(lists, state, entry.settings.image_index);
}

image picture_of(const gui_record& entry, picture_state state) {
    const held own = gui_stored(entry.number, prop::btn_pix);
    if (const image picture = own ? gui_image_of(own->items()[state]) : image{}) return picture;
    return listed_picture(entry, state);
}

menu_item item_of(const gui_record& entry) {
    if (entry.class_code == gui_class::separator)
        return {.separator = true, .ends_column = entry.settings.style_code == gui_style::vert};
    const gui_settings& settings = entry.settings;
    std::u32string caption = gui_stored_text(entry.number, prop::caption);
    sess_append_action_key_text(entry.number, caption);
    const image picture = picture_of(entry, normal), disabled = settings.active ? nullptr : picture_of(entry, inactive);
    return {.id = entry.number,
            .text = std::move(caption),
            .submenu = entry.class_code == gui_class::menu ? menu_model_of(entry.number) : nullptr,
            .enabled = settings.active,
            .checked = settings.checked,
            .radio = settings.style_code == gui_style::radio,
            .raised = gui_get_border_style(entry.number) != gui_edge_style::none,
            .picture = picture ? picture : disabled,
            .highlighted_picture = picture_of(entry, highlighted),
            .disabled_picture = disabled,
            .face = win_object_font(entry.number),
            .ink = gui_colour_of_spec(settings.fcol),
            .ground = gui_colour_of_spec(settings.bcol)};
}

// A bar has one row and shows only texts. All from the first entry that is aligned Right on stand at its far end.
void fill_bar(menu_items& bar) {
    bool at_far_end = false;
    for (const object_number entry : menu_entries(bar.id)) {
        const gui_record& record = pock_object_record(entry);
        if (record.class_code == gui_class::separator) continue;
        if (record.settings.align == gui_align::right && !std::exchange(at_far_end, true))
            bar.items.push_back({.separator = true});
        bar.items.push_back(item_of(record));
        bar.items.back().picture = nullptr;
    }
}

// MDIMenu may give just the name that the Menu has in its bar.
bool lists_documents(object_number object) {
    const held named = gui_stored(gui_menubar_of(object), prop::mdi_menu);
    if (named.empty() || pock_value_refers_to(named, object)) return !named.empty();
    const auto last_part = [](const std::u16string& name) { return name.substr(name.rfind(u'.') + 1); };
    return named->is_character() && last_part(pock_to_u16(named.get())) == last_part(pock_object_space_name(object));
}

void list_documents(menu_items& list) {
    constexpr char32_t last_digit = U'9';
    const object_number owner = gui_parent_handle(gui_menubar_of(list.id));
    const object_number client = gui_is_mdi_child(owner) ? gui_parent_handle(owner) : gui_mdi_client_child(owner);
    list.items.push_back({.separator = true});
    char32_t digit = U'0';
    for (const object_number document : gui_children(client))
        if (gui_is(document, gui_class::sub_form) && pock_object_record(document).settings.visible)
            list.items.push_back({.id = document,
                                  .text = (++digit <= last_digit ? std::u32string{U'&', digit, U' '} : U"") +
                                          gui_stored_text(document, prop::caption),
                                  .checked = document == gui_mdi_active_child(client)});
}

} // namespace

std::vector<object_number> menu_entries(object_number parent) {
    static constexpr class_set entry_classes{gui_class::menu, gui_class::menu_item, gui_class::separator};
    std::vector<object_number> entries = gui_children(parent);
    std::erase_if(entries, [](object_number child) {
        const gui_record& record = pock_object_record(child);
        return record.dying || !entry_classes.has(record.class_code);
    });
    return entries;
}

menu menu_model_of(object_number object) { return std::make_shared<menu_items>(object); }

void menu_fill(menu_items& model) {
    model.items.clear();
    if (gui_is(model.id, gui_class::menu_bar)) return fill_bar(model);
    for (const object_number entry : menu_entries(model.id)) model.items.push_back(item_of(pock_object_record(entry)));
    if (lists_documents(model.id)) list_documents(model);
}

} // namespace zalvor
