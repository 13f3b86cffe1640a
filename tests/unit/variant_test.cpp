// How a function sees the options of ⍠.
#include "memory/values/pockutil.h"
#include "operators/op.h"
#include "operators/variant.h"
#include "spaces/wsinit.h"

#include <gtest/gtest.h>

using namespace zalvor;

namespace {

enum class option { principal, size, mode };
constexpr option_keyword_row<option> options[] = {{option::size, U"Size"}, {option::mode, U"Mode"}};

// Both slots give up what they hold, and the second is left without it.
void make_pair(slot& first, slot& second) { // in the first slot
    pocket* const pair = pock_new(element_type::nested, 1, 2);
    pair->items()[0] = first.give();
    pair->items()[1] = second.give();
    first.set(pair);
}

// An option is a pair of its name and its value.
void make_option(slot& into, std::u32string_view name, int number) {
    into.set(pock_from_u32str(name));
    temp_entry value{pock_from_int(number)};
    make_pair(into, value);
}

// Does what applying ⍠ does: a code cell with the options as its right operand is put into a new
// frame on the stack. The slot is emptied, and the caller must drop the frame when it is done.
void apply_variant(slot& with) {
    temp_entry cell{op_new_code_cell(held::immediate(cell_code::quad_variant))};
    cell.value.as<code_cell>()->right = with.give();
    slots_frame& frame = *pock_push_frame(cell_code::quad_variant, 1, 1);
    frame[0] = cell.give();
}

// Collects the options in the order in which they are met. A value outside 0 to 9 throws, as does
// an option that is not in the table.
std::vector<std::pair<option, int>> seen(principal_option principal) {
    std::vector<std::pair<option, int>> all;
    op_variant_options_each(options, principal,
                            [&](option o, slot& value) { all.emplace_back(o, op_variant_integer(value, 0, 9)); });
    return all;
}

TEST(variant, options_come_innermost_first_and_are_checked) {
    ws_init_workspace();
    temp_entry first{pock_from_int(7)}, second;
    // The plain 7 is applied first and so lies in the outer frame. The next frame holds the two
    // pairs, Mode 1 and Size 2, which are therefore seen before it.
    apply_variant(first);
    make_option(first, U"Mode", 1);
    make_option(second, U"Size", 2);
    make_pair(first, second);
    apply_variant(first);
    const std::vector<std::pair<option, int>> wanted{{option::mode, 1}, {option::size, 2}, {option::principal, 7}};
    EXPECT_EQ(seen(principal_option::allowed), wanted);
    // The same frames fail when the function takes no principal option, because the 7 has no name.
    EXPECT_THROW(seen(principal_option::none), apl_error);

    // Names are matched with their case, so size is unknown; 10 is just above the range.
    for (const auto& [name, number] : {std::pair{U"size", 1}, {U"Size", 10}}) {
        make_option(first, name, number);
        apply_variant(first);
        EXPECT_THROW(seen(principal_option::allowed), apl_error);
        // Takes away the faulty frame, so that the next round meets only its own fault.
        si_drop_top();
    }
    si_drop_top();
    si_drop_top();
}

} // namespace
