/*
 * Turns type codes into names and words into codes through one table, and offers parts of that
 * table as lists. A code is a base type with flags for pointer, array and vector. Its name spells
 * the flags first and the base last, so whoever reads the name gets the code back by combining the
 * codes of its words.
 */
#include "com/types/type_names.h"

#include "codes/err.h"
#include "core/errors/status_output.h"
#include "memory/values/pockutil.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"

namespace zalvor {

namespace {

using namespace vartype_class;

// Of two names with one number the first is the type's own. "to" and "of" join the words of a type.
constexpr struct {
    // Both searches start at the top and take the first match, so the order of rows counts:
    // VT_EMPTY must stay above `to` and `of`, or a code of 0 would be named `to`.
    std::uint16_t code;
    std::u16string_view name;
    // Bits of vartype_class. A name with 0 is understood but not offered in a list.
    unsigned offered;
} names[] = {
    {ZALVOR_VT_EMPTY, u"VT_EMPTY", 0},
    {ZALVOR_VT_NULL, u"VT_NULL", 0},
    {ZALVOR_VT_BOOL, u"VT_BOOL", usual},
    {vt::byte, u"VT_BYTE", usual},
    {ZALVOR_VT_I1, u"VT_I1", usual},
    {ZALVOR_VT_UI1, u"VT_UI1", usual},
    {ZALVOR_VT_UI2, u"VT_UI2", usual},
    {ZALVOR_VT_UI4, u"VT_UI4", usual},
    {ZALVOR_VT_I8, u"VT_I8", 0},
    {ZALVOR_VT_UI8, u"VT_UI8", 0},
    {ZALVOR_VT_INT, u"VT_INT", 0},
    {ZALVOR_VT_UINT, u"VT_UINT", 0},
    {ZALVOR_VT_I2, u"VT_I2", usual},
    {ZALVOR_VT_I4, u"VT_I4", usual},
    {ZALVOR_VT_R4, u"VT_R4", usual},
    {ZALVOR_VT_R8, u"VT_R8", usual},
    {ZALVOR_VT_BSTR, u"VT_BSTR", usual},
    {vt::lpstr, u"VT_LPSTR", 0},
    {vt::lpwstr, u"VT_LPWSTR", 0},
    {ZALVOR_VT_CY, u"VT_CY", usual},
    {ZALVOR_VT_DATE, u"VT_DATE", usual},
    {ZALVOR_VT_ERROR, u"VT_ERROR", 0},
    {ZALVOR_VT_VARIANT, u"VT_VARIANT", usual},
    {ZALVOR_VT_UNKNOWN, u"VT_UNKNOWN", 0},
    {ZALVOR_VT_DECIMAL, u"VT_DECIMAL", usual},
    {ZALVOR_VT_VOID, u"VT_VOID", usual},
    {25, u"VT_HRESULT", 0},
    {26, u"VT_PNTR", 0},
    {27, u"VT_SAFEARRAY", 0},
    {28, u"VT_CARRAY", 0},
    {vt::user_defined, u"VT_USERDEFINED", 0},
    {64, u"VT_FILETIME", 0},
    {65, u"VT_BLOB", 0},
    {66, u"VT_STREAM", 0},
    {67, u"VT_STORAGE", 0},
    {68, u"VT_STREAMED_OBJECT", 0},
    {vt::unsupported, u"VT_UNSUPPORTED", 0},
    {69, u"VT_STORED_OBJECT", 0},
    {70, u"VT_BLOB_OBJECT", 0},
    {71, u"VT_CF", 0},
    {72, u"VT_CLSID", 0},
    {ZALVOR_VT_DISPATCH, u"VT_DISPATCH", usual},
    {vt::color, u"VT_COLOR", usual},
    {vt::handle, u"VT_HANDLE", 0},
    {vt::coord, u"VT_COORD", 0},
    {vt::picture, u"VT_PICTURE", 0},
    {vt::font, u"VT_FONT", 0},
    {vt::structure, u"VT_STRUCTURE", 0},
    {vt::coclass, u"VT_COCLASS", 0},
    {vt::istr, u"VT_ISTR", usual},
    {ZALVOR_VT_BYREF, u"VT_PTR", place},
    {vt::vector, u"VT_VECTOR", 0},
    {ZALVOR_VT_ARRAY, u"VT_ARRAY", array},
    {0, u"to", 0},
    {0, u"of", 0},
};

[[noreturn]] void cannot_convert(std::u16string_view direction, std::uint16_t code) {
    // Must come first, as err_signal does not return.
    ide_status_printf(u"Cannot convert argument %ls type: %ls", std::u16string(direction), com_vartype_name(code));
    err_signal(err::domain);
}

} // namespace

std::u16string com_vartype_name(std::uint16_t code) {
    std::u16string text;
    if (code & ZALVOR_VT_BYREF) text += u"VT_PTR to ";
    if (code & ZALVOR_VT_ARRAY) text += u"VT_ARRAY of ";
    if (code & vt::vector) text += u"VT_VECTOR of ";
    // The flags are masked off here: ZALVOR_VT_BYREF | ZALVOR_VT_ARRAY | ZALVOR_VT_I4 has its two
    // prefixes by now and finds VT_I4.
    for (const auto& row : names)
        if (row.code == (code & vt::base)) return text.append(row.name);
    return text + u"VT_UNSUPPORTED";
}

std::optional<std::uint16_t> com_vartype_from_name(std::u16string_view word) {
    // `to` and `of` give an optional that holds 0, so a caller must test whether there is a value,
    // not whether it is zero.
    for (const auto& row : names)
        if (rt_wcsicmp(row.name, word) == 0) return row.code;
    return {};
}

std::vector<std::u32string> com_type_name_list(unsigned classes) {
    // For `usual | array` the list is the empty name, VT_BOOL and the other usual ones in the
    // order of the table, and VT_ARRAY at the end.
    std::vector<std::u32string> offered(classes & array ? 1 : 0);
    for (const auto& row : names)
        if (row.offered & classes) offered.push_back(utf32_from_utf16(row.name));
    return offered;
}

void com_error_cannot_convert_to(std::uint16_t code) { cannot_convert(u"to", code); }
void com_error_cannot_convert_of(std::uint16_t code) { cannot_convert(u"of", code); }

} // namespace zalvor
