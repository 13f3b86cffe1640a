#include "com/values/to_value.h"

#include "codes/err.h"
#include "com/ole_objects.h"
#include "com/types/tlib_lookup.h"
#include "com/types/type_names.h"
#include "com/values/array_values.h"
#include "com/values/dates_and_money.h"
#include "com/values/fonts_and_pictures.h"
#include "gui/properties/values/colour_values.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "runtime/text/utf.h"
#include "spaces/space.h"

#include <cmath>

namespace zalvor {

namespace {

bool is_null(const slot& value) { return value->whole_type() == null_type_word; }

void require_single(const slot& value) {
    if (!value || (value->is_array() && value->item_count() != 1)) err_signal(err::length);
}

double first_number(slot& value) { // the usual ones without an accessor, which costs more than the rest
    const bool is_usual = value->element() <= element_type::int32 || value->element() == element_type::float64;
    return is_usual ? pock_item_float(value.get(), 0, 0) : pock_first_to_float(value);
}

// Fractions are cut off. What is no number, or lies beyond the bounds, has no such type.
std::int64_t whole_item(slot& value, double low, double high, std::uint16_t code) {
    require_single(value);
    if (value->is_character()) {
        const std::int64_t character = pock_to_u32(value.get()).front();
        if (double(character) > high) com_error_cannot_convert_to(code);
        return character;
    }
    if (!value->is_numeric()) com_error_cannot_convert_to(code);
    const double number = std::trunc(first_number(value));
    if (!(number >= low && number <= high)) com_error_cannot_convert_to(code);
    return std::int64_t(number);
}
template <class Integer> Integer whole_item(slot& value, std::uint16_t code) {
    using limits = std::numeric_limits<Integer>;
    return Integer(whole_item(value, double(limits::min()), double(limits::max()), code));
}

decimal_value decimal_item(slot& value, std::uint16_t code) {
    require_single(value);
    if (!value->is_numeric()) com_error_cannot_convert_to(code);
    return pock_first_to_decimal(value);
}

double date_item(slot& value) {
    if (!value || !value->is_array() || value->rank() != 1) err_signal(err::rank);
    com_date_items items;
    if (value->item_count() != items.size()) err_signal(err::length);
    if (!value->is_numeric()) com_error_cannot_convert_to(ZALVOR_VT_DATE);
    for (word i = 0; i < items.size(); ++i) items[i] = pock_item_int(value.get(), i, -1);
    const std::optional<double> date = com_date_from_items(items);
    if (!date) com_error_cannot_convert_to(ZALVOR_VT_DATE);
    return *date;
}

std::int64_t currency_item(slot& value) {
    if (!value || !value->is_numeric()) com_error_cannot_convert_to(ZALVOR_VT_CY);
    if (value->item_count() == 1) {
        if (const auto amount = com_decimal_to_currency(pock_first_to_decimal(value))) return *amount;
    } else if (value->item_count() == 2) { // the two halves of the amount
        const double high = pock_item_float(value.get(), 0, NAN), low = pock_item_float(value.get(), 1, NAN);
        constexpr double half = 4294967296;
        const bool fits = high == std::floor(high) && std::fabs(high + 0.5) < half / 2 && low == std::floor(low) &&
                          low >= 0 && low < half;
        if (fits) return std::int64_t(high) * std::int64_t(half) + std::int64_t(low);
    }
    com_error_cannot_convert_to(ZALVOR_VT_CY);
}

std::int32_t colour_item(slot& value) { // 0x00BBGGRR; a colour of the system by its number
    constexpr std::int32_t of_system = INT32_MIN;
    const colour_spec given = gui_parse_colour(value);
    if (given.is_system()) return of_system | given.system_index();
    return given.red | given.green << 8 | given.blue << 16;
}

std::uint16_t type_that_suits(slot& value) {
    if (!value) err_signal(err::length);
    if (is_null(value)) return ZALVOR_VT_NULL;
    if (ns_is_space(value.value)) return ZALVOR_VT_DISPATCH;
    if (!value->is_array()) com_error_cannot_convert_to(ZALVOR_VT_VARIANT);
    if (value->is_character() && value->rank() <= 1) return ZALVOR_VT_BSTR;
    if (value->rank() != 0 || value->is_nested()) return ZALVOR_VT_ARRAY;
    pock_squeeze_slot(value);
    switch (value->element()) {
    case element_type::float64: return ZALVOR_VT_R8;
    case element_type::decf_bid:
    case element_type::int64:
    case element_type::rats: return ZALVOR_VT_DECIMAL;
    default: return ZALVOR_VT_I4; // DOMAIN ERROR for a complex number
    }
}

// The usual value by the shortest way. False: it is another.
bool take_plain_number(const slot& value, com_variant& into) {
    if (!value || !value->is_array() || value->rank() != 0) return false;
    if (value->element() < element_type::boolean || value->element() > element_type::int32) return false;
    into.type = ZALVOR_VT_I4;
    into.i4 = pock_item_int(value.get(), 0, 0);
    return true;
}

com_variant enumeration_item(slot& value, const tlib_type& wanted) {
    const bool is_text = value && value->is_array() && value->is_character() && value->rank() <= 1;
    if (!is_text || !wanted.constants) return com_array_to_variant(value, ZALVOR_VT_R8);
    const tlib_constant* const named = tlib_lookup_enum_constant(*wanted.constants, pock_to_u16(value.get()));
    if (!named) com_error_cannot_convert_to(vt::user_defined);
    com_variant found;
    found.type = ZALVOR_VT_I4;
    found.i4 = std::int32_t(named->value);
    return found;
}

} // namespace

char* com_new_text_of(slot& value) {
    if (!value || !value->is_array() || value->is_nested()) err_signal(err::domain);
    if (value->rank() > 1) err_signal(err::rank);
    if (value->is_character()) return com_new_text(pock_to_utf8(value.get()));
    std::u16string units; // of UTF-16
    if (value->item_count() != 0)
        for (const std::int64_t unit : pock_ints(value)) {
            if (unit < 0 || unit > 0xFFFF) err_signal(err::domain);
            units += char16_t(unit);
        }
    return com_new_text(utf8_from_utf16(units));
}

com_variant com_array_to_variant(slot& value, const tlib_type& wanted) {
    const auto code = std::uint16_t(wanted.code & vt::base);
    if (wanted.code & ZALVOR_VT_ARRAY)
        return com_array_to_safearray(value, code == vt::user_defined ? std::uint16_t(ZALVOR_VT_I4) : code);
    com_variant made;
    made.type = code;
    switch (code) {
    case ZALVOR_VT_EMPTY: break;
    case ZALVOR_VT_NULL:
        if (!(value && (is_null(value) || (value->is_array() && value->rank() != 0 && value->item_count() == 0))))
            com_error_cannot_convert_to(code);
        break;
    case ZALVOR_VT_I1: made.i1 = whole_item<std::int8_t>(value, code); break;
    case vt::byte: made.type = ZALVOR_VT_UI1; [[fallthrough]];
    case ZALVOR_VT_UI1: made.ui1 = whole_item<std::uint8_t>(value, code); break;
    case ZALVOR_VT_I2: made.i2 = whole_item<std::int16_t>(value, code); break;
    case ZALVOR_VT_UI2: made.ui2 = whole_item<std::uint16_t>(value, code); break;
    case vt::handle:
    case vt::coord: made.type = ZALVOR_VT_I4; [[fallthrough]];
    case ZALVOR_VT_INT:
    case ZALVOR_VT_I4: made.i4 = whole_item<std::int32_t>(value, code); break;
    case ZALVOR_VT_UINT:
    case ZALVOR_VT_UI4: // negative numbers as their bits
        made.ui4 = std::uint32_t(whole_item(value, INT32_MIN, UINT32_MAX, code));
        break;
    case ZALVOR_VT_I8:
    case ZALVOR_VT_UI8: { // negative numbers as their bits, here too
        const decimal_value whole = dec_trunc(decimal_item(value, code));
        const decimal_value greatest = code == ZALVOR_VT_I8 ? dec_from_int64(INT64_MAX) : dec_from_u64(UINT64_MAX);
        if (!(dec_from_int64(INT64_MIN) <= whole && whole <= greatest)) com_error_cannot_convert_to(code);
        if (whole <= dec_from_int64(INT64_MAX))
            made.i8 = dec_to_int64(whole);
        else
            made.ui8 = dec_to_u64(whole);
        break;
    }
    case ZALVOR_VT_R4:
    case ZALVOR_VT_R8: {
        require_single(value);
        if (!value->is_numeric()) com_error_cannot_convert_to(code);
        const double number = first_number(value);
        code == ZALVOR_VT_R8 ? void(made.r8 = number) : void(made.r4 = float(number));
        break;
    }
    case ZALVOR_VT_BOOL:
        require_single(value);
        made.i2 = value->is_character() ? 0 : std::int16_t(-whole_item(value, 0, 1, code));
        break;
    case ZALVOR_VT_CY: made.i8 = currency_item(value); break;
    case ZALVOR_VT_DATE: made.r8 = date_item(value); break;
    case ZALVOR_VT_DECIMAL:
        if (!com_decimal_to_variant_decimal(decimal_item(value, code), made)) com_error_cannot_convert_to(code);
        break;
    case vt::lpstr:
    case vt::lpwstr:
    case vt::istr:
    case ZALVOR_VT_BSTR:
        made.text = com_new_text_of(value);
        made.type = ZALVOR_VT_BSTR;
        break;
    case ZALVOR_VT_DISPATCH:
    case ZALVOR_VT_UNKNOWN:
    case vt::coclass:
        made.object = com_value_to_object(value).give();
        made.type = ZALVOR_VT_DISPATCH;
        break;
    case vt::color:
        made.i4 = colour_item(value);
        made.type = ZALVOR_VT_I4;
        break;
    case vt::user_defined: return enumeration_item(value, wanted);
    case ZALVOR_VT_VARIANT: {
        if (take_plain_number(value, made)) break;
        const std::uint16_t suits = type_that_suits(value);
        return suits == ZALVOR_VT_ARRAY ? com_array_to_safearray(value, com_any_items)
                                        : com_array_to_variant(value, suits);
    }
    case vt::font:
        made.object = com_new_font(value);
        made.type = ZALVOR_VT_DISPATCH;
        break;
    case vt::picture:
        made.object = com_new_picture(value.value);
        if (!made.object) com_error_cannot_convert_to(code);
        made.type = ZALVOR_VT_DISPATCH;
        break;
    default: err_signal(err::domain);
    }
    return made;
}

} // namespace zalvor
