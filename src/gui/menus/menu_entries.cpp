#include "gui/menus/menu_entries.h"

#include "gui/classes/class_rows.h"
#include "gui/fonts/object_fonts.h"
#include "gui/objects/object_tree.h"
#include "gui/windows/object_look.h"

namespace zalvor {

namespace {

image picture_of(const gui_record& entry) {
    enum { normal, pressed, inactive };
    const held pictures = gui_stored(entry.number, prop::btn_pix);
    return pictures ? gui_image_of(pictures->items()[entry.settings.active ? normal : inactive]) : image{};
}

menu_item item_of(const gui_record& entry) {
    if (entry.class_code == gui_class::separator) return {.separator = true};
    const gui_settings& settings = entry.settings;
    return {.id = entry.number,
            .text = gui_stored_text(entry.number, prop::caption),
            .submenu = entry.class_code == gui_class::menu ? menu_model_of(entry.number) : nullptr,
            .enabled = settings.active,
            .checked = settings.checked,
            .radio = settings.style_code == gui_style::radio,
            .picture = picture_of(entry),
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
}

} // namespace zalvor
