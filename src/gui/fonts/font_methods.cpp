/*
 * Answers how large a text is in a font, and runs the dialog in which the user picks one. Both the
 * TextSize property and the method end in win_text_size, which chooses the font, measures in
 * pixels and converts to the object's units. win_choose_font reports the choice as a description
 * and a colour, and on request puts it into the object through take_font. Afterwards it runs the
 * event for the choice or the cancelling.
 */
#include "gui/fonts/font_methods.h"

#include "gui/classes/codes/print_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/events/activation.h"
#include "gui/events/box_waiting.h"
#include "gui/events/methods.h"
#include "gui/events/signalling.h"
#include "gui/fonts/font_class.h"
#include "gui/fonts/object_fonts.h"
#include "gui/objects/object_names.h"
#include "gui/places/coords.h"
#include "gui/properties/values/colour_values.h"
#include "gui/properties/values/text_values.h"
#include "gui/properties/values/value_makers.h"
#include "gui/properties/values/value_readers.h"

#include <cmath>

namespace zalvor {

namespace {

// Height and width in the object's units. What names no Font stands for the usual one.
held win_text_size(object_number object, const slot& text, const slot& font_name) {
    const bool names_font = font_name && !gui_is_empty(font_name.value);
    // A text that is neither empty nor a reference must at least be a proper object name, even
    // when nothing of that name exists.
    if (names_font && !ns_is_space(font_name.value)) gui_check_object_name(font_name.value);
    if (text.empty() || gui_is_empty(text.value)) return gui_int_pair(0, 0);
    const std::u32string lines = text_array_to_wide(text.value);
    const font named = font_name ? win_font_of(pock_object_of_value(font_name.value)) : nullptr;
    // A given name that leads to no Font yields 0 here, so the usual font is used and not the
    // object's own. The object's font counts only when no name was given.
    const font face = named ? named : win_font_or_usual(font_name ? 0 : object);
    const bool has_rows = text->is_nested() || text->rank() > 1;
    // A matrix or nested text is measured as rows. A simple scalar or vector is one line: its
    // width, and the font's full line height whatever the characters are.
    const extent size = has_rows ? face->measure(lines) : extent{face->width(lines), face->metrics().height};
    const gui_units system = gfx_keeps_what_is_drawn(object) ? gui_inner_units(object) : gui_units_of(object);
    const gui_place units = gui_pixels_to_user(system, rect::of(size));
    // The object's own coordinates may make the conversion overflow or divide by nothing. They may
    // also run backwards, and a size must not become negative by that, hence the absolute values.
    gui_require(std::isfinite(units.height) && std::isfinite(units.width));
    return gui_double_pair(std::abs(units.height), std::abs(units.width));
}

// The parameters of ChooseFont, as its message counts them.
enum choice_item : word { update_item = 4, scalable_only_item = 6, fixed_only_item = 7, colour_item = 8 };

// A missing colour item leaves an empty specification, and what yields no colour becomes black.
colour first_colour(const method_call& call) {
    temp_entry item;
    const colour_spec given = evt_message_item(call, colour_item, item) ? gui_parse_colour(item) : colour_spec{};
    return gui_colour_of_spec(given).value_or(colours::black);
}

// A Font is remade in place, so its users follow. For other objects the description replaces their
// FontObj, and win_set_fontobj passes it on to those that inherit it; it must be stored before
// that call.
void take_font(object_number object, const font_spec& chosen) {
    if (gui_is(object, gui_class::font)) return win_rebuild_font_object(object, chosen);
    temp_entry description{win_font_spec_value(chosen)};
    gui_store(object, prop::font_obj, description);
    win_set_fontobj(object);
}

// Its arguments are a text, and perhaps a Font.
held win_text_size_property(object_number object, const slot& arguments) {
    temp_entry text, font_name;
    const word count = arguments ? arguments->item_count() : 0;
    gui_require(count <= 2, err::length);
    if (count > 0) text.set(pock_item_at(arguments, 0));
    if (count > 1) font_name.set(pock_item_at(arguments, 1));
    if (text) gui_require(text->is_character());
    if (text) gui_require_rank(text.value, 0, 2);
    return win_text_size(object, text, font_name);
}

} // namespace

held win_font_value(const property_request& wanted) {
    switch (wanted.code) {
    case prop::font_list: return win_font_list();
    case prop::text_size: return win_text_size_property(wanted.object, wanted.arguments);
    default: return win_get_fontobj(wanted.object);
    }
}

void win_get_text_size(method_call& call) {
    constexpr word text_item = 3, font_item = 4;
    temp_entry text, font_name;
    if (evt_message_item(call, text_item, text)) text_check_text_value(text.value, text_shape::rows);
    evt_message_item(call, font_item, font_name);
    call.answer(win_text_size(call.object, text, font_name));
}

void win_choose_font(method_call& call) {
    const object_number object = call.object;
    const bool update = evt_message_int(call, update_item, 0);
    const font_filter offered{.fixed_only = evt_message_int(call, fixed_only_item, 0) != 0,
                              .scalable_only = evt_message_int(call, scalable_only_item, 0) != 0};
    const colour first_ink = first_colour(call);
    // The plan of an existing face has its height in scaled pixels, so the dialog starts with the
    // size seen on the screen. The choice comes back in the same measure and is unscaled below.
    const font first = gui_is(object, gui_class::font) ? win_font_of(object) : win_object_font(object);
    const std::optional<font_choice> choice = gui_ask_user(object, [&](window_id owner) {
        return os_font_box(owner, {first ? first->plan() : font_plan{}, first_ink}, offered);
    });

    call.outcome = choice.has_value();
    // This 0 stands as the answer if the user cancels or the object has gone.
    call.answer(pock_bool_zero());
    // The dialog lets other things happen while it is open, so the object number may no longer
    // belong to this object. Nothing below may use it before this test.
    if (evt_item_object(call.item) != object) return; // it has gone while the user chose
    if (choice) {
        const colour_spec ink{colour_spec::rgb, choice->ink.red, choice->ink.green, choice->ink.blue};
        font_spec chosen{*choice, font_spec::western};
        // At 150 percent a chosen height of 24 is reported as 16. Otherwise a font made from the
        // answer would be scaled a second time.
        chosen.plan.height = win_unscaled_height(choice->height, win_font_percent(object));
        call.answer(pock_strand([&] { return win_font_spec_value(chosen); }, [&] { return gui_colour_value(ink); }));
        if (update) take_font(object, chosen);
    }
    // The event runs after the answer and any update are in place, and it is handed the result
    // itself.
    evt_run_bound_event({choice ? gui_event::font_ok : gui_event::font_cancel, object, {}, 0, &call.result});
}

} // namespace zalvor
