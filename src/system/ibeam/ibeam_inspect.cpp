/*
 * Shows how values and functions are stored, and runs single inner steps of the interpreter on
 * their own. Arguments arrive in reg.right and reg.left, and an answer leaves through give or
 * directly in reg.result. The dump walks blocks with a stack of its own instead of recursion, and
 * parts_of tells it what hangs on each block. Lines at which a function can stop come from one of
 * two listers, chosen by the kind of function, and both rely on holds_statement. The kernel and
 * grade services test types, lengths and ranges before they index raw data.
 */
#include "system/ibeam/ibeam_inspect.h"

#include "codes/apl_source.h"
#include "codes/messages/general_messages.h"
#include "core/exec.h"
#include "core/functions/function.h"
#include "core/parse.h"
#include "core/quadsym.h"
#include "kernels/kern_table.h"
#include "memory/constants.h"
#include "memory/heap/long_work.h"
#include "memory/tables/pool.h"
#include "memory/values/fsup.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "operators/variant.h"
#include "session/display/source_text.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"
#include "syntax/scan.h"
#include "system/datarep.h"

#include <cstdio>

namespace zalvor {

namespace {

enum dump_option : std::int32_t { descend = 1, keep_cells = 2, refuse_spaces = 4 };

// The options add up, so 3 descends and keeps cells. No left argument means 0, and a bit outside
// the three, such as 8, is a DOMAIN ERROR.
std::int32_t dump_options() {
    if (reg.left.empty()) return 0;
    pock_acc_open_array(acc_left, reg.left, value_type::int32);
    if (acc_left.count != 1) err_signal(err::length);
    if (acc_left.int32 & ~(descend | keep_cells | refuse_spaces)) err_signal(err::domain);
    return acc_left.int32;
}

constexpr word characters_for_word = 17;

// Each word takes 16 digits and a blank, and the digits are filled in from the right as bits moves
// down by 4. The last blank is dropped, so two words give 33 characters.
std::string hex_words(const pocket* block) {
    std::string text(block->block_words() * characters_for_word, ' ');
    for (std::int64_t i = 0; i < block->block_words(); ++i)
        for (word bits = block->words()[i], at = characters_for_word - 1; at-- > 0; bits >>= 4)
            text[i * characters_for_word + at] = "0123456789abcdef"[bits & 15];
    text.pop_back();
    return text;
}

std::vector<held> parts_of(pocket* p) {
    // An empty nested array still holds one item, its prototype, hence the minimum of 1. Without
    // it the dump would pass over that item.
    if (p->is_nested()) return {p->items(), p->items() + std::max<word>(p->item_count(), 1)};
    if (p->kind() != pocket_class::function) return {};
    const auto f = static_cast<function_object*>(p);
    return {f->names, f->code, f->monitor, f->space, f->attached, f->locals, f->compiled, f->stamp};
}

using line_numbers = std::vector<std::int16_t>;

bool holds_statement(std::u32string_view line) {
    const std::size_t first = line.find_first_not_of(U' ');
    return first != line.npos && line[first] != U'⍝' && line[first] != U';';
}

line_numbers si_executable_lines(const slot& function) {
    using line = code_pocket::line;
    const std::vector<std::u32string> texts = disp_function_lines(function.value);
    line_numbers numbers;
    for (std::size_t n = 0; n < texts.size(); ++n) {
        const std::uint32_t marks = function.value.as<function_object>()->lines()->lines()[n].bits;
        if (n <= 1 || n + 1 == texts.size() || holds_statement(texts[n]) ||
            marks & (line::stop | line::trace | line::monitor))
            numbers.push_back(std::int16_t(n));
    }
    return numbers;
}

// Lines that begin inside another function are that function's.
line_numbers dfn_line_starts(held function) {
    const std::vector<std::u32string> lines = disp_function_lines(function);
    const line_table_aside own_names;
    line_numbers numbers{0};
    scan_carry carry;
    for (std::size_t n = 0; n + 1 < lines.size(); ++n) {
        if (carry.brace_depth == 1 && holds_statement(lines[n])) numbers.push_back(std::int16_t(n));
        scanned_line scanned;
        if (tok_scan(lines[n], carry, scanned) != scan_result::done) err_signal(err::limit);
    }
    numbers.push_back(std::int16_t(lines.size() - 1));
    return numbers;
}

void require_vector_of(const slot& argument, element_type type, std::uint32_t message) {
    if (!argument.is_pocket() || !argument->is_array()) err_signal(err::domain, message);
    if (argument->rank() != 1) err_signal(err::rank, message);
    if (argument->element() != type) err_signal(err::domain, message);
}

} // namespace

// All is read before anything is allocated, so the addresses in the answer agree with each other.
action io_hex_pocket_dump() {
    const std::int32_t options = dump_options();
    // This has to come before the walk, which starts from a copy of what the register holds at
    // that moment.
    if (!(options & keep_cells)) exec_resolve_cell(reg.right);
    std::vector<std::string> texts;
    word bytes = 0;
    for (std::vector<held> waiting{reg.right.value}; !waiting.empty();) {
        ws_work_on();
        const held next = waiting.back();
        waiting.pop_back();
        bytes += sizeof(pocket) + (next.is_pocket() ? next->block_words() * characters_for_word : 0);
        // The size is added up before the text is made, so a value whose dump cannot fit ends in
        // WS FULL without its largest texts being built first.
        if (bytes > ws_usable_bytes()) err_signal(err::ws_full);
        texts.push_back(next.is_pocket() ? hex_words(next.get()) : "");
        if (!next.is_pocket()) continue;
        if (options & refuse_spaces && next->kind() == pocket_class::record) err_signal(err::nonce);
        if (!(options & descend)) continue;
        const std::vector<held> parts = parts_of(next.get());
        // Parts go on the stack in reverse, so the first one comes off first and the answer lists
        // a block, then its parts in order. A block that is reached in two ways is dumped twice.
        waiting.insert(waiting.end(), parts.rbegin(), parts.rend());
    }
    return give(pock_vector_of(
        texts.size(), [&](word i) { return texts[i].empty() ? pock_empty_numeric() : pock_from_bytes(texts[i]); }));
}

action ws_pocket_tree_list() {
    pool_values();
    return action::act_none;
}

action ibeam_retype_to_dr() {
    pock_require_array(reg.left);
    if (reg.left->rank() > 1 || reg.left->item_count() != 1) err_signal(err::rank);
    const element_type type = nf_dr_required_eltype(pock_int(reg.left));
    pock_coerce_slot(reg.right, type);
    return give(reg.right.give());
}

action ibeam_make_cell() {
    constexpr unsigned plain_cell = 31;
    if (exec_is_cell(reg.right.value)) return give(reg.right.give());
    short_cell* const cell = exec_new_cell<short_cell>(plain_cell);
    cell->value = reg.right.give();
    return give(cell);
}

action ibeam_swap_frame_value() {
    const auto frame = si_top<dfn_frame>();
    if (!is_dfn(frame) || !(frame->flags & dfn_frame::builtin))
        err_signal(err::domain, why::invalid_i_beam_function_selection);
    return give(std::exchange(frame->omega, reg.right.give()));
}

action ibeam_previous_space() {
    const bool has_one = ns_is_space(reg.previous_space);
    return give(has_one ? pock_share(ns_deref_space(reg.previous_space)) : ws_constant(constant::empty_reference));
}

action ibeam_function_info() {
    tfn_disclose_representation(reg.right);
    const temp_entry function{pock_share(sysfn_function_of_name(reg.right.value))};
    if (!disp_has_lines(function.value)) err_signal(err::domain);
    const line_numbers numbers =
        is_tfn(function.value) ? si_executable_lines(function) : dfn_line_starts(function.value);
    return give(pock_from_vector(element_type::int16, numbers.data(), numbers.size()));
}

// Of f←{⍵+1} this gives MAGIC("{⍵+1} "); with a string for each line. The C program defines the macro MAGIC.
action ibeam_function_as_c() {
    // Each row is cut at its first ⍝ outside quotes into code and note, and the first row loses
    // what stands before its {. A ⋄ joins a line to the next unless the line is blank or ends in
    // {, or the next begins with }. Double quotes and backslashes get a backslash. Notes become //
    // comments, except that of the last row, which is dropped. With ⍺ the text goes to a new file
    // as UTF-8 in signed bytes, so 226 is written as ¯30, and an existing file gives error 22.
    return exec_run_apl_source(
        apl_source::function_as_c,
        R"({⎕IO ⎕ML←0 1 ⋄ rows←↓⎕CR ⍵ ⋄ 0=≢rows:⎕SIGNAL 11 ⋄ )"
        R"(trim←{⍵↓⍨-+/∧\' '=⌽⍵} ⋄ lamp←{(('⍝'=⍵)>≠\''''=⍵)⍳1}¨rows ⋄ )"
        R"(code←{⍵↓⍨⍵⍳'{'}¨@0⊢trim¨lamp↑¨rows ⋄ notes←trim¨lamp↓¨rows ⋄ )"
        R"(diamond←code{(∧/' '=⍺)∨('{'=⊃⌽⍺)∨'}'=⊃⍵~' ':'' ⋄ '⋄'}¨1⌽code ⋄ )"
        R"(quoted←{'    "',(∊{⍵∊'"\':'\',⍵ ⋄ ⍵}¨⍵),'"'}¨code,¨(¯1↓diamond),' ' ⋄ )"
        R"(lines←(⊂'MAGIC('),(quoted,¨(¯1↓{(×≢⍵)/' //',1↓⍵}¨notes),⊂''),⊂');' ⋄ )"
        R"(0=⎕NC'⍺':∊lines,¨⎕AV[3] ⋄ )"
        R"(bytes←{⍵-256×⍵>127}'UTF-8'⎕UCS∊lines,¨⎕AV[2] ⋄ ⎕NEXISTS ⍺:'File Exists'⎕SIGNAL 22 ⋄ )"
        R"(tie←⍺ ⎕NCREATE 0 ⋄ size←bytes ⎕NAPPEND tie 83 ⋄ tie←⎕NUNTIE tie ⋄ (⍕size),' bytes written'})");
}

action scal_kernel_ibeam() {
    std::vector<std::vector<std::int64_t>> given;
    op_variant_walk(si_top(), principal_option::allowed, [&](const slot& name, slot& value) {
        if (name.empty() && value->is_array()) value.set(pock_item_at(value, 0)); // it comes enclosed
        given.push_back(pock_ints(value));
    });
    if (given.size() != 1 || given[0].size() != 3) err_signal(err::domain);
    const auto& table = kernels::kern_table.direct;
    const word operation = given[0][0], first = given[0][1], second = given[0][2];
    if (operation >= std::size(table) || first >= std::size(table[0]) || second >= std::size(table[0][0]) ||
        !table[operation][first][second])
        err_signal(err::domain);
    // The third index picks the type of the right argument and of the result, counted from int8,
    // and the second that of the left, counted from boolean. Indexes that end in 0 0 thus take
    // booleans and int8 and give int8. This ties the order of element_type to the layout of the
    // table.
    const auto result_type = element_type(word(element_type::int8) + second);
    require_vector_of(reg.left, element_type(word(element_type::boolean) + first), why::invalid_left_argument);
    require_vector_of(reg.right, result_type, why::invalid_right_argument);
    const word count = reg.right->item_count();
    if (reg.left->item_count() != count) err_signal(err::length);
    temp_entry result{pock_new(result_type, 1, count)};
    if (!table[operation][first][second](result->data(), reg.left->data(), reg.right->data(), count))
        err_signal(err::domain);
    nf_dr_require_finite(result_type, result->data(), count);
    return give(result.give());
}

// ⍵ is the grade of the cells of ⍺ followed by other cells. For each of those: how many of ⍺ come before it.
action prim_interval_index_from_grade() {
    pock_require_array(reg.left);
    const std::int64_t origin = quad_io(), bounds = reg.left->rank() == 0 ? 1 : std::int64_t(reg.left->shape()[0]);
    const std::vector<std::int64_t> grade = pock_ints(reg.right);
    if (std::ssize(grade) < bounds) err_signal(err::length);
    std::vector<std::int32_t> intervals(grade.size() - bounds);
    // With ⎕IO 1, ⍺ 10 20 30 and x 15 35 the grade is 1 4 2 3 5. Place 1 raises passed to 1, place
    // 4 is the first of x and gets 1, places 2 and 3 raise it to 3, and place 5 gets 3, so the
    // answer is 1 3. With ⎕IO 0 the count starts at ¯1.
    std::int32_t passed = std::int32_t(origin) - 1;
    for (const std::int64_t place : grade)
        if (place < origin || place - origin >= std::ssize(grade))
            err_signal(err::index);
        else if (place - origin < bounds)
            ++passed;
        else
            intervals[place - origin - bounds] = passed;
    reg.result.set(pock_from_vector(element_type::int32, intervals.data(), intervals.size()));
    pock_squeeze_slot(reg.result);
    return action::act_none;
}

} // namespace zalvor
