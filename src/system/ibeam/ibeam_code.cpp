/*
 * Splits lines of code into the text of their tokens, looks up or runs a function by name, and
 * raises stack overflow errors on request. Tokenising scans a line with a name table of its own,
 * turns it into internal code and gets the text of each token back from that; a carry takes the
 * scanner's state from line to line. ibeam_run_now puts its operands into entries of its own
 * before it calls the function.
 */
#include "system/ibeam/ibeam_code.h"

#include "codes/messages/general_messages.h"
#include "core/doors/callin.h"
#include "core/parse.h"
#include "memory/values/heldlist.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "platform/process.h"
#include "runtime/text/text.h"
#include "session/display/source_text.h"
#include "spaces/space.h"
#include "syntax/scan.h"

namespace zalvor {

namespace {

class own_line_table { // the line that calls goes on with its own names afterwards
    temp_entry callers_{std::exchange(reg.name_table, held{})};

  public:
    ~own_line_table() {
        pock_release(reg.name_table);
        reg.name_table = callers_.give();
    }
};

held tok_tokenise_one(const std::u32string& text, scan_carry& carry) {
    // Has to outlive both the scan and disp_token_texts, which is given the names through
    // reg.name_table.
    const own_line_table names;
    scanned_line line;
    if (tok_scan(text, carry, line) != scan_result::done) err_signal(err::limit);
    const temp_entry code{tok_line_pocket(line)};
    held_list tokens;
    for (const std::u32string& token : disp_token_texts(code.value, reg.name_table))
        tokens.push(pock_from_u32str(token));
    return tokens.finish();
}

std::u32string line_in(held item) {
    if (!item->is_character()) err_signal(err::domain);
    if (item->rank() != 1) err_signal(err::rank);
    return pock_to_u32(item.get());
}

std::vector<std::u32string> lines_argument() {
    std::vector<std::u32string> lines;
    // Several lines come as a nested vector or as a character matrix; a simple scalar fails here
    // too, with rank 0 instead of 2.
    if (reg.right->rank() != (reg.right->is_nested() ? 1 : 2)) err_signal(err::rank);
    const word count = reg.right->shape()[0];
    if (reg.right->is_nested()) {
        for (word i = 0; i < count; ++i) lines.push_back(line_in(reg.right->items()[i]));
        return lines;
    }
    if (!reg.right->is_character()) err_signal(err::domain);
    const std::u32string all = pock_to_u32(reg.right.get());
    // Rows lie one after another: with width 5, row 2 starts at character 10. Blanks at the end of
    // a row stay.
    for (word i = 0, width = reg.right->shape()[1]; i < count; ++i) lines.push_back(all.substr(i * width, width));
    return lines;
}

held tok_tokenise_lines(const std::vector<std::u32string>& lines) {
    // One carry serves all the lines, so they must be scanned in order.
    scan_carry carry;
    held_list all;
    for (const std::u32string& line : lines) all.push(tok_tokenise_one(line, carry));
    return all.finish();
}

held function_named(held name) { // one reference for the caller
    if (!name->is_character()) err_signal(err::domain);
    const symtab_entry* const entry = ns_lookup_dotted(pock_to_u16(name.get()));
    // Only a function passes; an operator of that name is a domain error, just like a name that
    // isn't found.
    if (!entry || entry->classified() != name_class::function) err_signal(err::domain);
    return pock_share(entry->value);
}

[[noreturn]] void si_stack_overflow_fatal(const std::u16string& situation) {
    err_signal(err::internal, why::text_alone, u"STACK OVERFLOW: " + situation);
}

} // namespace

action tok_tokenise_ibeam() {
    pock_require_array(reg.right);
    if (reg.right->is_nested() || reg.right->rank() != 1) return give(tok_tokenise_lines(lines_argument()));
    scan_carry carry;
    return give(tok_tokenise_one(line_in(reg.right.value), carry));
}

action ibeam_run_now() {
    // The first three number the items of the right argument; most_items, which is 3, is the limit
    // on their count.
    enum item : word { name, argument, label, most_items };
    constexpr std::size_t longest_label = 256;
    if (reg.right->is_character()) {
        if (reg.left) err_signal(err::syntax);
        return give(function_named(reg.right.value));
    }
    if (!reg.right->is_nested()) err_signal(err::domain);
    if (reg.right->rank() != 1) err_signal(err::rank);
    const word count = reg.right->item_count();
    if (count > most_items) err_signal(err::length);
    temp_entry function{function_named(reg.right->items()[name])};
    if (count <= argument) {
        if (reg.left) err_signal(err::syntax);
        return give(function.give());
    }
    std::u16string shown;
    if (count > label) {
        if (!reg.right->items()[label]->is_character()) err_signal(err::domain);
        shown = pock_to_u16(reg.right->items()[label].get()).substr(0, longest_label);
    }
    // These entries own the operands, so the operands stay valid even if the call changes the
    // registers. Without a left operand the call gets a null pointer.
    const temp_entry left{reg.left.give()}, right{pock_share(reg.right->items()[argument])};
    function.share(exec_unwrapped(function.value));
    temp_entry result;
    exec_call_with_args(shown, left ? &left : nullptr, &right, function, &result);
    return give(result.give());
}

action si_stack_probe() { // tells where a recursion would end, without going there
    constexpr std::uint64_t step_bytes = 16384;
    const bool at_once = pock_item_int(reg.right.get(), 0, 0) != 0;
    // Each step is taken to need 16384 bytes, and the division rounds down: one byte less than 48
    // MiB of room gives depth 3071.
    si_stack_overflow_fatal(rt_qprintf(u"at depth %i", at_once ? 0 : os_stack_room() / step_bytes));
}

action ibeam_nested_parser() { si_stack_overflow_fatal(u"trying to add a new parser"); }

} // namespace zalvor
