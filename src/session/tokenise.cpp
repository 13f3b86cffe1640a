// Lines that run at once: what the session reads, and the text given to ⍎.
#include "memory/values/fsup.h"
#include "memory/values/pockutil.h"
#include "session/io.h"
#include "syntax/ctrl_match.h"
#include "syntax/scan.h"

namespace zalvor {

int io_tokenise_input_line() {
    exec_resolve_cell(reg.right);
    const std::u32string text = pock_to_u32(reg.right.get());
    sym_new_line_table();
    if (const scan_result failure = tok_scan_line(text); failure != scan_result::done) return int(failure);
    reg.right.release();
    auto* const base = reinterpret_cast<std::uint8_t*>(reg.code.get());
    if (const unsigned last = reg.code->data<line_header>()->control_chain) ctrl_match(base, ctrl_keywords(base, last));
    return 0;
}

} // namespace zalvor
