/*
 * Finds or strips the & signs in captions, reading from the left so that pairs are told from
 * single marks.
 */
#include "parts/marked_letters.h"

#include "runtime/text/casemap.h"

namespace zalvor {

char32_t swin_mnemonic_of(const std::u32string& caption) {
    std::size_t mark = caption.find(U'&');
    while (mark != caption.npos && caption[mark + 1] == U'&') mark = caption.find(U'&', mark + 2);
    return mark == caption.npos ? 0 : case_upper(caption[mark + 1]);
}

std::u32string swin_without_mnemonic(std::u32string caption) {
    // After an erasure ++at skips the next character, so a&&b becomes a&b.
    for (std::size_t at = 0; (at = caption.find(U'&', at)) != caption.npos; ++at) caption.erase(at, 1);
    return caption;
}

} // namespace zalvor
