// ⎕SIGNAL: an error that appears in the line that called the running function.
#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "core/errors/dmx.h"
#include "core/errors/passed_on.h"
#include "core/exec.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "spaces/doors/net_doors.h"
#include "spaces/doors/signal_doors.h"
#include "spaces/stack.h"
#include "system/sysfns.h"

namespace zalvor {

namespace {

constexpr std::int32_t highest_error = 999;

// Two levels up: the frame of whoever called the function that signals. If several statements stand in the line of that
// call, the list of them lies above its frame, and stays, too.
si_frame* frame_to_blame() {
    int levels = 2;
    for (si_frame* frame = si_top();; frame = frame->below()) {
        if (frame->frame_class() == frame_kind::statements && levels < 2) return frame;
        const bool is_call = frame->frame_class() == frame_kind::context &&
                             frame->entry_type() != entry::builtin_source && frame->entry_type() != entry::session_line;
        if ((is_dfn(frame) || is_call) && --levels == 0) return frame;
        if (si_begins_stack(frame)) return frame;
    }
}

void forget_error() {
    if (!reg.left.empty()) err_signal(err::domain, why::right_argument_allows_no_left_argument);
    err_set_number(0);
    pock_release(reg.error_location);
    dmx_reset(0);
}

// The text that takes the place of the error's name.
void take_message(slot& message) {
    if (reg.left.empty() || (reg.left->is_array() && reg.left->item_count() == 0)) return;
    if (!reg.left->is_character()) err_signal(err::domain, why::signalled_message_must_be_text);
    pock_squeeze_slot(reg.left);
    if (reg.left->rank() > 1 || reg.left->element() == element_type::wchar32)
        err_signal(err::rank, why::signalled_message_must_be_text);
    message.share(reg.left.value);
}

// The right argument as an error number, and the namespace that describes the error when it gives one.
std::optional<std::int32_t> requested_error(slot& description) {
    if (!reg.right->is_nested()) return sysfn_signal_error_number(reg.right);
    constexpr auto wrong = why::incorrect_dmx_format;
    if (!reg.left.empty()) err_signal(err::domain, why::right_argument_allows_no_left_argument);
    if (reg.right->rank() > 1) err_signal(err::rank, wrong);
    if (reg.right->item_count() == 0) return {};
    reg.right.share(*reg.right->items());
    if (!reg.right->is_array()) err_signal(err::domain, wrong);
    if (!reg.right->is_nested()) return sysfn_signal_error_number(reg.right);
    std::int32_t number;
    if (!dmx_space_from_pairs(description, number)) return {};
    if (number == 0) err_signal(err::domain, why::invalid_error_number_for_signal);
    return number;
}

action signal_error(std::uint32_t message) {
    temp_entry value;
    const std::optional<std::int32_t> number = requested_error(value);
    if (!number) {
        if (exec.modes.result_expected) reg.result.take(reg.right);
        return action::act_none;
    }
    if (*number > highest_error || *number < 0) err_signal(err::domain, why::invalid_error_number_for_signal);
    if (*number == 0) {
        forget_error();
        return action::act_none;
    }
    const bool with_object = *number == err::exception && !reg.left.empty();
    const word exception = with_object ? net_signalled_exception(reg.left) : 0;
    if (with_object) reg.left.release();
    if (value.empty()) take_message(value);
    reg.right.release();
    reg.result.release();
    si_cut_back_to(frame_to_blame());
    std::swap(reg.error_value, value.value);
    if (with_object) net_signal_exception(exception);
    return err_pass_on(err_signalled(std::uint32_t(*number), message));
}

} // namespace

apl_error err_signalled(std::uint32_t number, std::uint32_t message) {
    const source_place here = source_place::here();
    return {number, message, 0, here.file, here.line, {}};
}

action sysfn_quad_signal() { return signal_error(why::none); }

action sysfn_signal_message_ibeam() {
    const std::int32_t message =
        pock_require_numeric_singleton(reg.left.value, 0, INT32_MAX, why::invalid_left_argument);
    reg.left.release();
    return signal_error(std::uint32_t(message));
}

} // namespace zalvor
