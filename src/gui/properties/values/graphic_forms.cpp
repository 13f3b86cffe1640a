#include "gui/properties/values/graphic_forms.h"

#include "gui/objects/object_names.h"
#include "gui/properties/values/value_makers.h"
#include "gui/properties/values/value_readers.h"
#include "memory/values/items.h"

namespace zalvor {
namespace {

void require_reals(held value) { gui_require(value->is_numeric() && value->element() != element_type::cmpx); }

void check_real_list(held value) {
    require_reals(value);
    gui_require_rank(value, 0, 1);
}

void check_pairs(held value) {
    if (!value->is_nested()) {
        require_reals(value);
        gui_require_rank(value, 1, 2);
        return gui_require(value->shape()[value->rank() - 1] == 2, err::length);
    }
    gui_require_items(value, 2, 2);
    const held ys = value->items()[0], xs = value->items()[1];
    check_real_list(ys);
    check_real_list(xs);
    gui_require(ys->item_count() == xs->item_count() || ys->item_count() == 1 || xs->item_count() == 1, err::length);
}

void check_set_of_points(held value) {
    gui_require(value->is_array());
    if (value->is_nested())
        for (const held side : pock_span<held>(value.get())) gui_require(gui_rank_of(side) <= 1);
    check_pairs(value);
}

void gfx_validate_points(gui_desc&, slot& value) {
    if (!gfx_is_list_of_sets(value.value)) return check_set_of_points(value.value);
    gui_require(value->rank() == 1);
    std::ranges::for_each(pock_span<held>(value.get()), check_set_of_points);
}

void check_sizes(gui_desc&, slot& value) { // ⍬, which an Image without a Size answers, clears the property
    value->is_numeric() && value->rank() == 1 && gui_is_empty(value.value) ? value.release() : check_pairs(value.value);
}

void check_reals(gui_desc&, slot& value) { check_real_list(value.value); }

void check_fill(held item) { // a number, or an object
    gui_require(!item->is_nested());
    if (item->is_numeric()) check_real_list(item);
}

void check_fills(gui_desc&, slot& value) {
    gui_require_rank(value.value, 0, 1);
    if (value->is_nested())
        std::ranges::for_each(pock_span<held>(value.get()), check_fill);
    else
        check_fill(value.value);
    pock_make_object_refs(value, other_arrays::allowed);
}

template <word Highest> void gfx_check_bits_matrix(gui_desc&, slot& value) {
    gui_require_rank(value.value, 2, 2);
    if (gui_is_empty(value.value)) return value.release();
    require_reals(value.value);
    for (word i = 0; i < value->item_count(); ++i) {
        const double number = pock_item_float(value.get(), i, 0);
        gui_require(number >= 0 && number <= Highest && (Highest > 1 || number == 0 || number == 1));
    }
}

void check_colour_table(gui_desc& desc, slot& value) {
    constexpr word primaries = 3;
    gfx_check_bits_matrix<UINT8_MAX>(desc, value);
    gui_require(!value || value->shape()[1] == primaries, err::length);
}

template <int Number> held scalar() { return pock_from_int(Number); }

} // namespace

bool gfx_is_list_of_sets(held points) {
    const auto is_set = [](held item) { return item->is_nested() || gui_rank_of(item) == 2; };
    return points->is_nested() && std::ranges::any_of(pock_span<held>(points.get()), is_set);
}

namespace form {

constexpr int at_the_top = 4, hollow = -1;

constexpr array_form points{gfx_validate_points, gui_empty_matrix};
constexpr array_form pairs{check_sizes, pock_empty_numeric};
constexpr array_form corner_pairs{check_sizes, [] { return gui_int_pair(0, 0); }};
constexpr array_form lengths{check_reals, pock_empty_numeric};
constexpr array_form reals_or_zero{check_reals, scalar<0>};
constexpr array_form line_widths{check_reals, scalar<1>};
constexpr array_form vertical_alignments{check_reals, scalar<at_the_top>};
constexpr array_form fill_styles{check_fills, scalar<hollow>, pock_unwrap_object_names};
constexpr array_form marker_styles{check_fills, scalar<0>, pock_unwrap_object_names};

constexpr array_form colour_indexes{gfx_check_bits_matrix<UINT8_MAX>, gui_empty_matrix};
constexpr array_form colour_numbers{gfx_check_bits_matrix<UINT32_MAX>, gui_empty_matrix};
constexpr array_form colour_table{check_colour_table, gui_empty_matrix};
constexpr array_form mask{gfx_check_bits_matrix<1>, gui_empty_matrix};

} // namespace form

} // namespace zalvor
