/*
 * Translates between APL's description of a font, the platform's plan and a real font.
 * Descriptions hold unscaled heights; win_create_font_handle scales them for an object's screen,
 * and win_font_spec_from_handle undoes that with the percentage kept in made_font.
 */
#include "gui/fonts/font_specs.h"

#include "gui/places/coords.h"
#include "gui/properties/values/value_makers.h"
#include "gui/properties/values/value_readers.h"

#include <cmath>

namespace zalvor {

namespace {

constexpr int unscaled = 100;

// Works in doubles, so the product cannot overflow an int, and limits the result to 16 bits. A
// height of 13 at 150 percent is 19.5 and becomes 20; back again, 13.33 becomes 13.
int scaled(int height, int times, int over) {
    return int(std::clamp<double>(std::round(double(height) * times / over), INT16_MIN, INT16_MAX));
}

} // namespace

font_spec win_parse_font_spec(const slot& items) {
    font_spec spec;
    font_plan& plan = spec.plan;
    plan.face = pock_to_u32(temp_entry{pock_item_at(items, 0)}.get());
    word next = 1;
    // Items missing at the end leave their fields at the defaults: a name and 20 set only the face
    // and the height.
    const auto read = [&](auto& field) {
        if (next < items->item_count()) field = gui_read_int32(temp_entry{pock_item_at(items, next++)});
    };
    // The comma fold reads from left to right, so this list fixes which item goes where. It must
    // keep the order that win_font_spec_value writes.
    [&](auto&... field) { (read(field), ...); }(plan.height, plan.fixed, plan.italic, plan.underline, plan.weight,
                                                plan.rotation, spec.charset);
    return spec;
}

held win_font_spec_value(const font_spec& spec) {
    const font_plan& plan = spec.plan;
    const std::int32_t numbers[] = {plan.height, plan.fixed,    plan.italic, plan.underline,
                                    plan.weight, plan.rotation, spec.charset};
    return pock_vector_of(1 + std::size(numbers),
                          [&](word i) { return i == 0 ? pock_from_u32str(plan.face) : pock_from_int(numbers[i - 1]); });
}

held win_font_list() {
    const std::vector<font_plan> faces = os_font_faces();
    return pock_vector_of(faces.size(), [&](word i) { return win_font_spec_value({faces[i], font_spec::western}); });
}

made_font win_create_font_handle(const font_spec& asked, object_number for_object) {
    const int percent = win_font_percent(for_object);
    font_plan plan = asked.plan;
    plan.height = scaled(plan.height, percent, unscaled);
    return {os_make_font(plan), asked, percent};
}

// The percentage used at the making counts, not today's. Without a face the request itself is the
// best answer.
font_spec win_font_spec_from_handle(const made_font& made) {
    if (!made.face) return made.asked;
    font_spec spec{made.face->plan(), made.asked.charset};
    spec.plan.height = win_unscaled_height(spec.plan.height, made.percent);
    if (spec.charset == font_spec::any_charset) spec.charset = font_spec::western;
    return spec;
}

int win_font_percent(object_number object) { return gui_dpi_scale_for(object, unscaled); }

int win_unscaled_height(int pixels, int percent) { return scaled(pixels, unscaled, percent); }

} // namespace zalvor
