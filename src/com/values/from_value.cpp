/*
 * Turns a single value from another program into an array. com_variant_to_array follows
 * references, hands arrays to com_safearray_to_array and settles the rest by type, where a
 * declared type may refine the value's own. Arrays of variants, texts, dates and objects come back
 * here for each of their items. For a missing value and for one of a type that can't be converted,
 * a substitute kept in reg.com_substitutes takes its place if ibeam_com_substitutes has set one.
 */
#include "com/values/from_value.h"

#include "codes/err.h"
#include "com/ole_objects.h"
#include "com/types/type_names.h"
#include "com/values/array_values.h"
#include "com/values/dates_and_money.h"
#include "com/values/fonts_and_pictures.h"
#include "memory/constants.h"
#include "memory/values/acc.h"
#include "memory/values/items.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"

#include <cmath>

namespace zalvor {

namespace {

// The kinds count from 1 and the places from 0. A reference to the place is returned, so that a
// new substitute can be stored through it.
held& substitute_root(substitute which) { return reg.com_substitutes[unsigned(which) - 1]; }

held value_of_nothing() {
    const held set = com_substitute(substitute::of_nothing);
    // The register keeps its own reference, so the caller gets another one.
    return set ? pock_share(set) : ws_constant(constant::empty_reference);
}

held value_of_unconvertible() {
    const held set = com_substitute(substitute::of_unconvertible);
    // The comma only gives the expression its type: held{} is not a result that callers get.
    return set ? pock_share(set) : (err_signal(err::domain), held{});
}

held finite(double number) {
    return std::isfinite(number) ? pock_from_float(number) : (err_signal(err::domain), held{});
}

held date_value(double date) {
    const std::optional<com_date_items> items = com_date_to_items(date);
    if (!items) err_signal(err::domain);
    return pock_from_vector(element_type::int32, items->data(), items->size());
}

// The lowest byte comes first: 0xFF8040 gives 64 128 255. The highest of the four bytes is
// dropped.
held colour_value(std::uint32_t colour) {
    constexpr unsigned byte_bits = 8, byte_mask = 0xFF;
    std::int32_t parts[3];
    for (std::int32_t& part : parts) {
        part = std::int32_t(colour & byte_mask);
        colour >>= byte_bits;
    }
    return pock_from_vector(element_type::int32, parts, std::size(parts));
}

held text_value(const char* text, bool as_numbers) {
    if (!as_numbers) return pock_from_utf8(com_text(text));
    // The numbers are UTF-16 units, so a character beyond U+FFFF gives two of them.
    const std::u16string units = com_wide_text(text);
    if (units.empty()) return pock_empty_numeric();
    const std::vector<std::int32_t> numbers(units.begin(), units.end());
    return pock_from_vector(element_type::int32, numbers.data(), numbers.size());
}

// The declared type says more than the value's own, where both are kept in the same way.
std::uint16_t type_to_read_as(const zalvor_value& value, const tlib_type* declared) {
    const auto code = std::uint16_t(declared ? declared->code & vt::base : 0);
    // Depends on the order of the vt codes, where those from color on are refinements. So an I4
    // declared as a colour is read as three numbers, while one declared as R8 is still read as an
    // I4.
    const bool refines = code >= vt::color || code == vt::user_defined;
    return refines && code != vt::structure && code != vt::unsupported ? code : value.type;
}

} // namespace

held com_substitute(substitute which) { return substitute_root(which); }

action ibeam_com_substitutes() {
    const auto which = substitute(pock_require_numeric_singleton(reg.right.value, 1, 2, 0));
    // The old substitute gets its reference for the result before the exchange, or its release
    // below could free what is returned.
    reg.result.set(pock_share(com_substitute(which)));
    if (reg.left.empty()) return action::act_none;
    // The new one is in place before the old one is released, so the register doesn't point to a
    // freed array in between.
    held before = std::exchange(substitute_root(which), reg.left.give());
    pock_release(before);
    return action::act_none;
}

held com_variant_to_array(const zalvor_value& value, const tlib_type* declared) {
    // The declared type goes along to the value that is referred to. A reference to nothing is a
    // DOMAIN ERROR.
    if (value.type & ZALVOR_VT_BYREF)
        return value.place ? com_variant_to_array(*value.place, declared) : (err_signal(err::domain), held{});
    if (value.type & ZALVOR_VT_ARRAY) {
        // A null array has no type to ask. I4 stands in for it, and com_safearray_to_array returns
        // the empty vector.
        const std::uint16_t items = value.items ? value.items->type : std::uint16_t(ZALVOR_VT_I4);
        const auto wanted = std::uint16_t(declared ? declared->code & vt::base : 0);
        // The declared type is taken only if the items are stored the same way, since their bytes
        // are read by it.
        const bool refines =
            (wanted == vt::byte && items == ZALVOR_VT_UI1) || (wanted == vt::istr && items == ZALVOR_VT_BSTR);
        return com_safearray_to_array(value.items, refines ? wanted : items);
    }
    switch (const std::uint16_t type = type_to_read_as(value, declared)) {
    case ZALVOR_VT_EMPTY: return value_of_nothing();
    case ZALVOR_VT_NULL: return ws_constant(constant::empty_reference);
    case ZALVOR_VT_BOOL: return pock_bool(value.i2 != 0);
    case ZALVOR_VT_I1: return pock_from_int(value.i1);
    case ZALVOR_VT_UI1:
    case vt::byte: return pock_from_int(value.ui1);
    case ZALVOR_VT_I2: return pock_from_int(value.i2);
    case ZALVOR_VT_UI2: return pock_from_int(value.ui2);
    // 4294967295 is beyond int32, but float64 holds it exactly.
    case ZALVOR_VT_UI4:
    case ZALVOR_VT_UINT: return pock_from_i64_as_float(value.ui4);
    case ZALVOR_VT_I4:
    case ZALVOR_VT_INT:
    case vt::handle:
    case vt::coord:
    case vt::user_defined: return pock_from_int(value.i4);
    // 64-bit integers can have more digits than float64 keeps, so they become decimals.
    case ZALVOR_VT_I8: return pock_from_decimal(dec_from_int64(value.i8));
    case ZALVOR_VT_UI8: return pock_from_decimal(dec_from_u64(value.ui8));
    case ZALVOR_VT_CY: return pock_from_decimal(com_currency_to_decimal(value.i8));
    case ZALVOR_VT_DECIMAL: return pock_from_decimal(com_decimal_from_variant_decimal(value.words));
    case ZALVOR_VT_R4: return finite(value.r4);
    case ZALVOR_VT_R8: return finite(value.r8);
    case ZALVOR_VT_DATE: return date_value(value.r8);
    case ZALVOR_VT_BSTR:
    case vt::istr: return text_value(value.text, type == vt::istr);
    case vt::color: return colour_value(value.ui4);
    case ZALVOR_VT_DISPATCH:
    case ZALVOR_VT_UNKNOWN:
    case vt::coclass: return com_dispatch_to_array(value.object, declared);
    case vt::font: return com_font_to_array(value.object);
    case vt::picture: err_signal(err::domain);
    default:
        // Unknown codes are called VT_UNSUPPORTED, too. What 2041⌶ has set doesn't stand for values of such a type.
        if (com_vartype_name(type) == u"VT_UNSUPPORTED" && type != vt::unsupported) com_error_cannot_convert_of(type);
        return value_of_unconvertible();
    }
}

} // namespace zalvor
