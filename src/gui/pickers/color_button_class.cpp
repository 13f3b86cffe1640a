// ColorButton: a colour button as an object. The record has its colours.
#include "gui/classes/codes/picker_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/common/window_class.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/events/sync_callbacks.h"
#include "gui/input/dialog_keys.h"
#include "gui/input/focus_events.h"
#include "gui/input/input_messages.h"
#include "gui/pickers/picker_classes.h"
#include "gui/properties/style_words.h"
#include "gui/properties/values/colour_values.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/value_makers.h"
#include "parts/pickers/colour_button.h"
#include "platform/windows/controls/controls.h"
#include "platform/windows/look.h"

namespace zalvor {

namespace {

// The state lives in the window's data and the answer refers straight to it, so the object must
// have its window by now.
colour_button& button_of(object_number object) { return os_data<colour_button>(gui_object_hwnd(object)); }

colour_spec spec_of(colour given) { return {colour_spec::rgb, given.red, given.green, given.blue}; }
// A specification that yields no colour becomes black.
colour colour_of(colour_spec given) { return gui_colour_of_spec(given).value_or(colours::black); }

// Nothing stored gives an empty list, which callers take to mean that the usual colours apply.
std::vector<colour> stored_colours(object_number object, prop::code code) {
    const temp_entry given{pock_share(gui_stored(object, code))};
    std::vector<colour> all(given ? given->item_count() : 0);
    for (word i = 0; i < all.size(); ++i) all[i] = colour_of(gui_parse_colour_item(given, i));
    return all;
}

// Stored colours replace the unset ones from the front. If 3 are stored, the places after the
// third keep their unset value.
std::vector<colour> stored_custom_colours(object_number object) {
    std::vector<colour> all = *colour_palette::unset_custom_colours();
    std::ranges::copy(stored_colours(object, prop::custom_colors), all.begin());
    return all;
}

// Lays the colours out row by row: 40 colours in 8 columns make 5 rows. Passing the count itself
// as the columns makes a single row, as is done for the custom colours. Items are shared into the
// matrix because the vector that first holds them is released on return.
held colour_matrix(const std::vector<colour>& all, word columns) {
    const temp_entry items{pock_vector_of(all.size(), [&](word i) { return gui_colour_value(spec_of(all[i])); })};
    temp_entry matrix{pock_new_matrix(element_type::nested, all.size() / columns, columns)};
    for (word i = 0; i < all.size(); ++i) matrix->items()[i] = pock_share(items->items()[i]);
    return matrix.give();
}

// Rebuilds the button's whole state from the settings and stored properties, so it can run again
// after any change. Without stored DefaultColors the palette keeps its own cells and columns.
void win_color_button_apply(object_number object) {
    const gui_settings& of = settings_of(object);
    colour_palette palette{.offers_other = win_style_flag(of, prop::other_button)};
    *palette.custom = stored_custom_colours(object);
    if (std::vector<colour> given = stored_colours(object, prop::default_colors); !given.empty()) {
        palette.cells = std::move(given);
        // Only a matrix says how wide the palette is: a shape of 4 10 gives 10 columns. A vector
        // leaves the usual number.
        if (const held all = gui_stored(object, prop::default_colors); all->rank() == 2)
            palette.columns = int(all->shape()[1]);
    }
    button_of(object) = {colour_of(of.current_color), std::move(palette), win_style_flag(of, prop::show_drop_down)};
    os_invalidate(gui_object_hwnd(object));
}

// The colour is held both in the settings and in the window, and both must change together. They
// do so before value_chosen is sent, so whoever receives it finds the new colour.
void change_colour(object_number object, colour to) {
    settings_of(object).current_color = spec_of(to);
    ctl_colour_button_set_colour(gui_object_hwnd(object), to);
    os_send(gui_object_hwnd(object), msg::value_chosen{});
}

// Takes a choice made by the user. Custom colours are compared with the stored ones and saved
// first, so a callback on ColorChange already finds them. The new colour itself is set only if the
// signal answers false; otherwise it stays as it was unless the callback sets it through the
// method.
void pick(object_number object, colour chosen) {
    if (const std::vector<colour> custom = *button_of(object).palette.custom; custom != stored_custom_colours(object)) {
        temp_entry changed{colour_matrix(custom, custom.size())};
        gui_store(object, prop::custom_colors, changed);
    }
    swin_tell_page_of_change(object);
    if (!evt_signal_event({gui_event::color_change, object, {chosen.red, chosen.green, chosen.blue}}))
        change_colour(object, chosen);
}

// The three messages handled here link the button to the object's events: a colour was picked, the
// palette is about to drop, or the button was invoked without the mouse having to open it. The
// rest goes to the common colour button.
reply color_button_procedure(object_number object, message& m) {
    if (const auto* const picked = m.as<msg::colour_picked>()) {
        pick(object, picked->chosen);
        return true;
    }
    if (m.is<msg::dropping_down>()) {
        evt_tell_now({gui_event::drop_down, object});
        return true;
    }
    if (m.is<msg::invoked>()) {
        ctl_colour_button_pick(m.to);
        return true;
    }
    return ctl_colour_button_proc(m);
}

void create_color_button(const creation& made) {
    gui_create_window(made.object, {.style = {.edge = border::none, .see_through = true}}, color_button_procedure);
    os_set_background(gui_object_hwnd(made.object), brush::none());
    win_color_button_apply(made.object);
}

// The current colour is read from the button itself. For the two lists this answers only while
// nothing is stored, with the colours that the button is then using.
held get_of_color_button(const property_request& request) {
    const colour_button& own = button_of(request.object);
    if (request.code == prop::current_color) return gui_colour_value(spec_of(own.current));
    if (request.code == prop::default_colors && !gui_stored(request.object, request.code))
        return colour_matrix(own.palette.cells, own.palette.columns);
    if (request.code == prop::custom_colors && !gui_stored(request.object, request.code))
        return colour_matrix(*own.palette.custom, own.palette.custom->size());
    return {};
}

// Makes the same change as an unhandled pick, with the colour taken from the call, and sends no
// further ColorChange.
bool color_button_method(method_call& call) {
    constexpr word colour_item = 3;
    if (call.number == gui_event::color_change)
        change_colour(call.object, colour_of(evt_message_colour(call, colour_item)));
    return call.number == gui_event::color_change;
}

} // namespace

// The state is applied at creation and again in finish, which brings changed properties to the
// button.
const class_routines color_button_routines{
    .base = &window_routines,
    .create = create_color_button,
    .finish = [](object_number object, const gui_desc&) { win_color_button_apply(object); },
    .get = get_of_color_button,
    .method = color_button_method};

} // namespace zalvor
