#include "gui/properties/values/colour_values.h"

#include "gui/properties/values/value_readers.h"
#include "memory/values/pockutil.h"
#include "platform/windows/look.h"

namespace zalvor {
namespace {

constexpr word components = 3;

} // namespace

colour_spec gui_parse_colour(const slot& value) {
    gui_require_rank(value.value, 0, 2);
    const word count = gui_count_of(value.value);
    if (count == 0) return {colour_spec::no_colour};
    if (count == 1) {
        const bool is_byte = gui_rank_of(value.value) == 0; // 200 is ¯56, but 128 is refused
        const std::int32_t given = gui_read_int32(value), mode = is_byte ? std::int8_t(given) : given;
        gui_require(mode >= INT8_MIN + is_byte && mode <= colour_spec::not_set);
        return {std::int8_t(mode)};
    }
    gui_require(count == components, err::length);
    const auto part = [&](word i) {
        return std::uint8_t(gui_read_int32(temp_entry{pock_item_at(value, i)}, 0, UINT8_MAX));
    };
    return {colour_spec::rgb, part(0), part(1), part(2)};
}

colour_spec gui_parse_colour_item(const slot& list, word index) {
    const word count = list ? gui_count_of(list.value) : 0;
    if (count != 1 && index >= count) return {};
    return gui_parse_colour(temp_entry{pock_item_at(list, index)});
}

void gui_check_colours(const slot& value, simple_colours simple, unsigned highest_rank) {
    gui_require(value->is_numeric() || value->is_nested());
    if (value->is_numeric() && simple == simple_colours::one) return void(gui_parse_colour(value));
    gui_require_rank(value.value, 0, value->is_nested() ? highest_rank : std::max(highest_rank, 1u));
    gui_each_item(value, gui_parse_colour);
}

held gui_colour_value(colour_spec colour) {
    if (colour.mode == colour_spec::no_colour) return pock_empty_numeric();
    if (colour.mode != colour_spec::rgb) return pock_from_int(colour.mode);
    const std::int16_t parts[components] = {colour.red, colour.green, colour.blue};
    return pock_from_vector(element_type::int16, parts, components);
}

std::optional<colour> gui_colour_of_spec(colour_spec given) {
    if (given.is_system()) return os_system_colour(system_colour(given.system_index()));
    if (given.mode == colour_spec::rgb) return colour::rgb(given.red, given.green, given.blue);
    return {};
}

} // namespace zalvor
