// Single items that go into an array or come out of it, without the preparations of indexing.
#pragma once

#include "core/bytecode/bc_variables.h"

namespace zalvor {

// Whether the array's items may be changed in their place: it is simple, and nobody else holds it.
inline bool bc_may_change(const pocket* array) {
    return array->count == 1 && array->is_plain() && !(array->type & (type_flag::mapped | type_flag::keep_type));
}

// Writes the number at a position counted from 0. False when the array's type has no room for it. A caller that
// replaces an item clears type_flag::squeezed, since a narrower type may do now.
inline bool bc_put_number(pocket* array, word position, bc_value number) {
    const auto put = [&]<class Item>(Item) {
        if (!number.is_whole() || Item(number.integer()) != number.integer()) return false;
        array->data<Item>()[position] = Item(number.integer());
        return true;
    };
    switch (array->element()) {
    case element_type::int8: return put(std::int8_t());
    case element_type::int16: return put(std::int16_t());
    case element_type::int32: return put(std::int32_t());
    case element_type::float64: array->data<double>()[position] = number.real(); return true;
    case element_type::boolean:
        if (number.is_truth()) set_bit_at(array->data(), position, number.integer());
        return number.is_truth();
    default: return false;
    }
}

// The same for a number or a character.
inline bool bc_put_item(pocket* array, word position, bc_value item) {
    if (item.is_number()) return bc_put_number(array, position, item);
    const auto character = std::uint32_t(bc_character_in(item));
    if (array->element() != element_type::wchar8 || character > UINT8_MAX) return false;
    array->data()[position] = std::uint8_t(character);
    return true;
}

// Whether ⊃⌽y simply gives the last item: y is a vector that has one, and it is an array or a namespace.
inline bool bc_has_last_item(bc_value y) {
    if (!y.is_pocket() || !y->is_array() || y->rank() != 1 || y->shape()[0] == 0) return false;
    return y->is_plain() || bc_is_storable(bc_value::of(y->items()[y->shape()[0] - 1]));
}

// vector[index] and vector[index]←number. None, or false: it isn't so simple, and nothing has been done.
inline bc_value bc_number_in_vector(bc_value vector, bc_value index) {
    if (!vector.is_pocket() || !vector->is_plain() || vector->rank() != 1 || !index.is_whole()) return bc_none;
    const word position = word(index.integer() - bc.origin);
    return position < vector->shape()[0] ? bc_number_at(vector.get(), vector->data(), position) : bc_none;
}
inline bool bc_put_into_vector(bc_value vector, bc_value index, bc_value number) {
    if (!vector.is_pocket() || !bc_may_change(vector.get()) || vector->rank() != 1 || !index.is_whole()) return false;
    const word position = word(index.integer() - bc.origin);
    if (position >= vector->shape()[0] || !number.is_number() || !bc_put_number(vector.get(), position, number))
        return false;
    vector->type &= ~type_flag::squeezed;
    return true;
}

// What the enclosed array in the operand's cell encloses, with a reference for the caller. If nobody else needs the
// pocket around it, that stays in the cell as a plain 0, to be used again. bc_done_with is still to be called.
held bc_take_enclosed(bc_value* window, bc_operand o);

bool bc_has_items(bc_value y, word count);           // it is a vector of as many, or one number for all
bc_value bc_item(const bc_value& array, word index); // one item stands for all

} // namespace zalvor
