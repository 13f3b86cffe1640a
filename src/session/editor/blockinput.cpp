// Session input of several lines that run as one.
#include "codes/err.h"
#include "core/functions/function.h"
#include "core/quadsym.h"
#include "memory/values/pockutil.h"
#include "runtime/settings/settings.h"
#include "session/editor/lineedit.h"
#include "spaces/symtab.h"
#include "syntax/ctrl_match.h"
#include "syntax/keywords.h"
#include "syntax/scan.h"

namespace zalvor {

namespace {

constexpr std::u16string_view block_name = u"__session_input__";
bool block_is_named = false;

// How many more structures and braces the line opens than it closes.
int opened_by(std::u32string_view text, scan_carry& carry) {
    scanned_line line;
    sym_new_line_table();
    if (tok_scan(text, carry, line) != scan_result::done) return 0;
    const std::uint8_t* const base = line.tokens.data() - first_token_offset;
    int open = 0;
    for (const unsigned keyword : ctrl_keywords(base, line.header.control_chain))
        if (const keyword_row* row = tok_keyword_row(base[keyword])) open += row->indent_before + row->indent_after;
    return open;
}

} // namespace

bool le_mode_setting() {
    static const bool on = cfg_get_int("ZALVOR_LINEEDITOR_MODE", 0) != 0;
    return on;
}

void le_collect_block() {
    const std::u32string header(block_name.begin(), block_name.end());
    std::vector<std::u32string> lines{header, pock_to_u32(reg.right.get())};
    scan_carry carry;
    int open = opened_by(lines[1], carry);
    if (open <= 0) return;
    while (open > 0) {
        line_read read = le_read_line(io.no_prompt ? U"" : U"       ");
        if (read.status != line_status::line) break;
        open += opened_by(read.text, carry);
        lines.push_back(std::move(read.text));
    }
    reg.right.set(pock_empty_text());
    if (open > 0) {
        if (!io_input_redirected()) return;
        io_write(U"don't know how to fix this\n");
        return io_line_failed();
    }
    if (const symtab_entry* entry = sym_lookup(block_name, insert::no); entry && entry->value)
        err_signal(err::nonce, 0, std::u16string(block_name) + u" is in use");
    reg.right.set(pock_from_texts(lines));
    const action fixed = exec_fix_function();
    block_is_named = fixed == action::act_none && reg.result->is_character();
    reg.result.release();
    reg.right.set(block_is_named ? pock_from_wstr(block_name) : pock_empty_text());
    if (!block_is_named) io_write(U"don't know how to fix this\n");
}

void le_forget_block() {
    if (!std::exchange(block_is_named, false)) return;
    if (symtab_entry* entry = sym_lookup(block_name, insert::no)) sysfn_expunge_symbol(entry);
}

} // namespace zalvor
