// Services of ⌶ that need no owner: tables of the system's vocabulary, looks at how values are stored.
#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "core/errors/dmx.h"
#include "core/errors/qem.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "numeric/digits.h"
#include "platform/process.h"
#include "runtime/settings/session_options.h"
#include "session/display/source_text.h"
#include "system/ibeam/ibeam.h"
#include "system/sysfns.h"

#include <algorithm>

namespace zalvor {

namespace {

// Only the first item counts and later ones are ignored. An empty array stands for 0.
std::int32_t first_item() {
    pock_require_array(reg.right);
    local_acc first(reg.right, value_type::int32);
    first.next();
    return reg.right->item_count() == 0 ? 0 : first.int32;
}

} // namespace

action ibeam_code_e_magnitude() {
    const std::int32_t wanted = first_item();
    return give(pock_from_int(disp_set_longest_number(wanted)));
}

action ibeam_dmx_mode() {
    dmx_reset(first_item());
    // The answer is 1 whatever the mode was before, so the former mode cannot be learnt here.
    return give(pock_bool_one());
}

action ibeam_trap_flags() { return give(pock_from_int(std::exchange(cfg_options.trap_flags, first_item()))); }

// The last axis grows by two digits for each byte, so a 2 by 3 matrix of 8-byte items gives 2 by
// 48 characters, and a scalar gives a vector of 16. Bytes appear in the order of memory, each with
// its high half first. What is no array counts as nested, and so fails the test for floating
// types.
action ibeam_hex_items() {
    const element_type type = reg.right->is_array() ? reg.right->element() : element_type::nested;
    if (!info_of(type).floating) err_signal(err::domain);
    const unsigned digits = 2 * info_of(type).bytes;
    std::vector<word> shape(reg.right->shape(), reg.right->shape() + reg.right->rank());
    if (shape.empty()) shape.push_back(1);
    shape.back() = pock_mul_count(shape.back(), digits);
    temp_entry text;
    pock_new_shaped(text, element_type::wchar8, unsigned(shape.size()), shape.data());
    const std::uint8_t* const from = reg.right->data();
    for (word i = 0, n = text->item_count(); i < n; ++i)
        text->data()[i] = std::uint8_t("0123456789abcdef"[i % 2 == 0 ? from[i / 2] >> 4 : from[i / 2] & 15]);
    return give(text.give());
}

action ibeam_process_id() {
    const bool empty_vector = reg.right->is_numeric() && reg.right->rank() == 1 && reg.right->item_count() == 0;
    if (!empty_vector) err_signal(err::domain, why::invalid_right_argument);
    return give(pock_from_int(os_process_id()));
}

// A row of text for each whole number up to 127: 25600⌶1 begins at 0, any other at ¯128.
action ibeam_int8_display_table() {
    constexpr unsigned width = 5;
    const int first = reg.right.value == reg.scalar_one ? 0 : INT8_MIN;
    pocket* const table = pock_new_matrix(element_type::wchar8, word(INT8_MAX - first + 1), width);
    std::uint8_t* row = table->data();
    std::fill_n(row, table->item_count(), std::uint8_t(' '));
    // Each number is written backwards from the end of its row, over the blanks put there before,
    // so the column is aligned on the right. The longest, ¯128, takes four of the five places. The
    // counter is an int because an 8-bit one could not pass 127 to end the loop.
    for (int i = first; i <= INT8_MAX; ++i, row += width) write_integer_before(row + width, i);
    return give(table);
}

} // namespace zalvor
