/*
 * Keeps the options of ⍠ within reach of the function they are meant for. op_variant_sysop_start
 * checks the operands, leaves the operator's cell in a stack frame and runs the function. That
 * function walks down the stack through the option frames next to it and has the options in their
 * cells visited one by one. Options or values that do not fit end in a DOMAIN ERROR.
 */
#include "operators/variant.h"

#include "codes/messages/general_messages.h"
#include "codes/sysname.h"
#include "core/parse.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "runtime/text/utf.h"

#include <algorithm>

namespace zalvor {

namespace {

struct variant_frame : slots_frame {
    // Holds the options, its right part, for as long as the function, its left part, runs.
    held cell;
};

constexpr std::u16string_view functions_with_options[] = {
    u"CSV",     u"ED",      u"FCHK", u"FCOPY",   u"FCREATE", u"FIX",   u"FSTIE", u"FTIE", u"JSON", u"NCOPY",
    u"NCREATE", u"NDELETE", u"NEW",  u"NEXISTS", u"NGET",    u"NINFO", u"NMOVE", u"NPUT", u"XML",
};
constexpr word external_takes_options = 0x400000; // in the type word
constexpr unsigned class_bound = 183;             // code of a cell, and entry type of its frame

[[noreturn]] void invalid_use(std::u16string why = {}) {
    err_signal(err::domain, why::invalid_use_of_variant, std::move(why));
}
[[noreturn]] void bad_value() { err_signal(err::domain, why::invalid_use_of_variant_bad_option_value); }

bool is_text(held h) { return h.is_pocket() && h->is_character() && h->rank() <= 1; }
// 'Invert' 1 is a pair. A list of two pairs is not, as its first item is nested and no text. The
// argument must be a pocket, which is not checked here.
bool is_pair(held h) { return h->is_nested() && h->rank() == 1 && h->shape()[0] == 2 && is_text(h->items()[0]); }

// Cells, and their frames, that only say where a function runs.
bool only_binds(word code) {
    return code == cell_code::in_space || code == class_bound || code == cell_code::function_array;
}

bool reads_options(held function) {
    // Follows the left operands through cells that only bind or carry an operand, until something
    // decides. A train says no; an I-beam or a system operator, 249 to 252, says yes. ⍠ is itself
    // among these, so f⍠a⍠b is accepted.
    function = exec_unwrapped(function);
    while (function.is(pocket_class::code_cell)) {
        const word code = function.as<code_cell>()->code.bits;
        if (function->type & code_cell::train) return false;
        if (code != cell_code::operand && !only_binds(code))
            return code == token::ibeam || (code >= cell_code::quad_replace && code <= cell_code::quad_variant);
        function = exec_unwrapped(function.as<code_cell>()->left);
    }
    if (function.is_pocket())
        return function->kind() == pocket_class::external && function->type & external_takes_options;
    return std::ranges::any_of(functions_with_options, [=](std::u16string_view name) {
        return function.bits == system_function_code(std::uint8_t(sysfn_find_name(name)->code));
    });
}

// The frame of the ⍠ that applies the function running above `frame`, or null.
const variant_frame* nearest_variant(const si_frame* frame) {
    // Frames that only say where a function runs are passed over, and any other kind ends the
    // search. So once f has a frame of its own, functions called from it do not find the options
    // given to f.
    for (; frame && frame->frame_class() == frame_kind::other; frame = frame->below()) {
        const unsigned kind = frame->entry_type();
        if (kind == cell_code::quad_opt || kind == cell_code::quad_variant)
            return static_cast<const variant_frame*>(frame);
        if (kind != entry::space && !only_binds(kind)) break;
    }
    return nullptr;
}

void op_variant_option_pair(held pair, const option_visitor& visit) {
    if (!is_pair(pair)) invalid_use();
    // Both get references of their own, so the visitor may allocate, or take the value out of its
    // slot, while the pair keeps its items.
    temp_entry name{pock_share(pair->items()[0])}, value{pock_share(pair->items()[1])};
    visit(name, value);
}

void visit_options(slot& options, principal_option principal, const option_visitor& visit) {
    if (!options->is_array() || options->rank() == 0) {
        if (principal == principal_option::none) invalid_use(u": no principal option defined for this function");
        return visit(slot{}, options);
    }
    // Tried before the list, since a single pair is a nested vector too.
    if (is_pair(options.value)) return op_variant_option_pair(options.value, visit);
    const word count = options->item_count();
    // An empty vector passes and sets nothing. A simple one such as 1 2 is refused, as its items
    // cannot be pairs, and so is a matrix.
    if (options->rank() != 1 || (count != 0 && !options->is_nested())) invalid_use();
    for (word i = 0; i < count; ++i) op_variant_option_pair(options->items()[i], visit);
}

} // namespace

std::u32string op_variant_text(const slot& value) {
    if (!is_text(value.value)) bad_value();
    return pock_to_u32(value.get());
}

std::int32_t op_variant_integer(const slot& value, std::int32_t low, std::int32_t high) {
    if (!value->is_simple_scalar()) bad_value();
    return pock_require_numeric_singleton(value.value, low, high, why::invalid_use_of_variant_bad_option_value);
}

// The range admits 0 and 1 alone, which become false and true.
bool op_variant_boolean(const slot& value) { return op_variant_integer(value, 0, 1); }

void op_variant_unknown_keyword(std::u32string_view text, keyword_role role) {
    invalid_use(u": '" + utf16_from_utf32(text) + u"': invalid " +
                (role == keyword_role::option ? u"option" : u"value"));
}

void op_variant_walk(const si_frame* from, principal_option principal, const option_visitor& visit) {
    temp_entry frame; // it moves when the visitor allocates
    // In f⍠a⍠b the frame with a lies nearest to f, so a is visited before b. A visitor that just
    // stores what it gets ends with the value from b where both set the same option.
    while (const variant_frame* next = nearest_variant(from)) {
        frame.share(next);
        temp_entry options{pock_share(next->cell.as<code_cell>()->right)};
        visit_options(options, principal, visit);
        // Found through the slot again, as next may point to where the frame was before the
        // visits.
        from = frame.value.as<si_frame>()->below();
    }
}

void op_variant_reject_options(const si_frame* from) {
    if (nearest_variant(from)) invalid_use();
}

action op_variant_sysop_start() {
    const code_cell* cell = reg.function.as<code_cell>();
    if (!reads_options(cell->left) || exec_is_function(cell->right)) invalid_use();
    // The cell's code becomes the entry type, by which nearest_variant recognises the frame.
    auto frame = static_cast<variant_frame*>(pock_push_frame(unsigned(cell->code.bits), 1, 1));
    // The register's reference passes to the frame, so the register can be overwritten without a
    // release. The function is then read through the frame, because the push may have moved the
    // cell.
    frame->cell = reg.function;
    reg.function = pock_share(frame->cell.as<code_cell>()->left);
    PASS_ON(exec_apply_function(false));
    // The function's answer stays in the result register; just the options go.
    si_drop_top();
    return action::act_none;
}

} // namespace zalvor
