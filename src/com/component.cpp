/*
 * Makes and reads the texts and simple values that pass between the interpreter and other
 * programs' objects; a failed allocation becomes a LIMIT ERROR.
 */
#include "com/component.h"

#include "codes/err.h"
#include "runtime/text/utf.h"

namespace zalvor {

char* com_new_text(std::string_view utf8) {
    char* const text = zalvor_new_text(utf8.data(), utf8.size());
    if (!text) err_signal(err::limit);
    return text;
}
std::string_view com_text(const char* text) { return {text, zalvor_text_length(text)}; }
std::u16string com_wide_text(const char* text) { return utf16_from_utf8(com_text(text)); }

com_variant com_number_value(std::int32_t number) {
    com_variant value;
    value.type = ZALVOR_VT_I4;
    value.i4 = number;
    return value;
}
com_variant com_text_value(std::string_view utf8) {
    com_variant value;
    // The type is set after the text exists, so that after an error the destructor finds an empty
    // value.
    value.text = com_new_text(utf8);
    value.type = ZALVOR_VT_BSTR;
    return value;
}

} // namespace zalvor
