/*
 * Joins the name of an error, its diagnostic text unless that is empty, and in brackets the
 * system's reason, if there is one, into one sentence.
 */
#include "core/errors/error_words.h"

#include "core/errors/qem.h"
#include "platform/files.h"
#include "runtime/text/utf.h"

namespace zalvor {

std::u16string dmx_words_of(const apl_error& error) {
    std::u16string words = sysfn_error_message(error.number);
    if (const std::u16string more = dmx_message_text(error.message, error.text); !more.empty()) words += u": " + more;
    // It is the upper half of extra; 0 there adds no brackets.
    const int refusal = int(error.extra >> 32); // of the system
    return refusal ? words + u" (" + utf16_from_utf8(os_error_text(refusal)) + u')' : words;
}

} // namespace zalvor
