// ComboEx: a Combo whose items have pictures and indents, and which finds the item that a text names.
#include "gui/classes/codes/field_codes.h"
#include "gui/classes/codes/view_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/controls/basic_controls.h"
#include "gui/graphics/images/image_list_class.h"
#include "gui/places/places.h"
#include "gui/properties/style_words.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/text_values.h"
#include "gui/windows/initial_rect.h"
#include "gui/windows/placement.h"
#include "memory/values/items.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/window.h"
#include "runtime/text/casemap.h"

namespace zalvor {

namespace {

combo_control* extended_combo(object_number object) { return os_control<combo_control>(gui_object_hwnd(object)); }

// Takes otherwise when the property is not stored, and hands it on to pock_item_int for the rest.
int number_for_item(object_number object, prop::code code, int item, int otherwise) {
    const held numbers = gui_stored(object, code);
    return numbers ? pock_item_int(numbers.get(), item, otherwise) : otherwise;
}

// Builds one look for each item that the control holds at this moment, and replaces the whole set.
// It must therefore run after the items have been put in, and again when a property that it reads
// has changed.
void swin_refresh_comboex(object_number object) {
    // An indent of 3 moves the item by 30; one of 5000 is cut to 1000 and moves it by 10000.
    constexpr int indent_width = 10, deepest = 1000;
    combo_control* const combo = extended_combo(object);
    if (!combo) return;
    const object_number list = gui_object_image_list(object);
    // The first picture gives the blank its size. If there is none, blank is null, and an index
    // without a picture gets nothing in its place.
    const image first = img_list_picture(list, 0),
                blank = first ? os_make_image(first->size(), colours::clear) : nullptr;
    const auto picture = [&](int index) {
        const image found = img_list_picture(list, index);
        return found ? found : blank; // the texts stay in line
    };
    // Room and picture are separate choices. With room but no picture, the field gets the blank
    // and its text stays indented; without room it gets nothing, whatever EditImage says.
    const bool field_has_room = win_style_flag(settings_of(object), prop::edit_image_indent);
    const bool field_shows_it = win_style_flag(settings_of(object), prop::edit_image);
    std::vector<item_look> looks;
    for (int item = 0, count = combo->count(); item < count; ++item) {
        // An item without a number of its own shows picture 0. Its selected picture falls back to
        // the usual one, so an item with index 2 and no SelImageIndex shows 2 in both cases.
        const int usual = number_for_item(object, prop::image_indexes, item, 0);
        const image selected = picture(number_for_item(object, prop::sel_image_index, item, usual));
        const image shown_in_field = field_shows_it ? selected : blank;
        looks.push_back({.picture = picture(usual),
                         .selected_picture = selected,
                         .in_field = field_has_room ? shown_in_field : nullptr,
                         .indent = indent_width * std::min(deepest, number_for_item(object, prop::indents, item, 0))});
    }
    combo->set_item_looks(std::move(looks));
}

// Also makes a drop-down combo high enough for its field. It only grows: 20 becomes 34 when the
// field needs 34, but a later list with smaller pictures leaves it at 34.
void follow_image_list(object_number object) {
    swin_refresh_comboex(object);
    if (!extended_combo(object) || !gui_is_drop_down(object)) return;
    const rect place = gui_object_pixel_rect(object);
    if (const int height = gui_combo_edit_height(object); height > place.height() && gui_object_image_list(object))
        gui_move_object(object, rect::at(place.corner(), {place.width(), height}));
}

// Selects the first item that equals Text when case is ignored, so "apple" finds "Apple" but not
// "Apples". An existing selection is kept, and with CaseSensitive set nothing is sought. The
// control must exist.
void choose_item_named_by_text(object_number object) {
    combo_control& combo = *extended_combo(object);
    if (!combo.selected().empty() || win_style_flag(settings_of(object), prop::case_sensitive)) return;
    const std::u32string text = gui_stored_text(object, prop::text);
    for (int item = 0, count = combo.count(); item < count; ++item)
        if (std::ranges::equal(combo.item(item), text, {}, case_fold, case_fold)) return combo.select({item});
}

// Text picks an item here only if it was given at creation; an object made without a description
// keeps what it has.
void combo_ex_realised(const creation& made) {
    swin_refresh_comboex(made.object);
    if (made.given && made.given->given(prop::text)) choose_item_named_by_text(made.object);
}

void finish_combo_ex(object_number object, const gui_desc& given) {
    // What swin_refresh_comboex reads, and Items, since the looks are made per item. A property
    // newly used there belongs here too. The image list is tested apart because it can also change
    // the height, and follow_image_list already includes the refresh.
    constexpr prop::code in_the_looks[] = {prop::items,           prop::indents,    prop::image_indexes,
                                           prop::sel_image_index, prop::edit_image, prop::edit_image_indent};
    if (given.given(prop::image_list_obj))
        follow_image_list(object);
    else if (std::ranges::any_of(in_the_looks, [&](prop::code code) { return given.given(code); }))
        swin_refresh_comboex(object);
    // Comes after the looks, and only when Text itself was given, so changing other properties
    // does not alter the selection.
    if (given.given(prop::text) && extended_combo(object)) choose_item_named_by_text(object);
}

// Other resources play no part in the looks and are ignored.
void combo_ex_resource_changed(object_number object, object_number resource) {
    if (gui_is(resource, gui_class::image_list)) follow_image_list(object);
}

} // namespace

const class_routines combo_ex_routines{.base = &combo_routines,
                                       .realised = combo_ex_realised,
                                       .finish = finish_combo_ex,
                                       .resource_changed = combo_ex_resource_changed};

} // namespace zalvor
