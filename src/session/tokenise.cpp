// Lines that run at once: what the session reads, and the text given to ⍎.
#include "memory/heap/long_work.h"
#include "memory/values/chars.h"
#include "memory/values/fsup.h"
#include "session/io.h"
#include "syntax/ctrl_match.h"
#include "syntax/scan.h"

#include <algorithm>

namespace zalvor {

namespace {

std::u32string text_of(const pocket* line) { // a program may have made millions of characters
    return with_chars(line, [](const auto* characters, word count) {
        constexpr word piece = 1 << 22;
        std::u32string text;
        text.reserve(count);
        for (word first = 0; first < count; first += piece) {
            ws_work_on();
            text.append(characters + first, characters + std::min(first + piece, count));
        }
        return text;
    });
}

} // namespace

int io_tokenise_input_line() {
    exec_resolve_cell(reg.right);
    const std::u32string text = text_of(reg.right.get());
    sym_new_line_table();
    if (const scan_result failure = tok_scan_line(text); failure != scan_result::done) return int(failure);
    reg.right.release();
    auto* const base = reinterpret_cast<std::uint8_t*>(reg.code.get());
    if (const unsigned last = reg.code->data<line_header>()->control_chain) ctrl_match(base, ctrl_keywords(base, last));
    return 0;
}

} // namespace zalvor
