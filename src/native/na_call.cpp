#include "native/na_call.h"

#include "core/doors/away.h"
#include "core/threads/scheduler.h"
#include "memory/heap/long_work.h"
#include "memory/values/fsup.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "native/iface/na_iface.h"
#include "native/na_bind.h"
#include "native/na_callback.h"
#include "native/na_whole.h"
#include "native/na_worker.h"

namespace zalvor {

namespace {

// What only a call on the interpreter's thread can have: the arguments that stay in the workspace.
struct lent_values {
    na_callbacks callbacks;
    foreign_slots slots;
};

void check_argument_count(word declared) {
    pock_require_array(reg.right);
    if (reg.right->rank() > 1) err_signal(err::rank);
    if (reg.right->item_count() != declared) err_signal(err::length);
}

void fill_whole(const na_spec& spec, na_argument& argument, slot& item) {
    argument.allocate(na_whole_size(spec.type, item));
    spec.is_input() ? na_whole_write(spec.type, item, argument.buffer) : na_whole_prepare(argument.buffer);
}

void fill_slot(const na_spec& spec, na_argument& argument, slot& item, foreign_slots& slots) {
    if (spec.is_input() && !(item.is_pocket() && item->is_array())) err_signal(err::domain);
    argument.address = &slots.push(spec.is_input() ? pock_share(item.value) : held{});
}

void fill_items(const na_spec& spec, na_argument& argument, held item) {
    argument.count = na_item_count(spec, item);
    argument.allocate(na_buffer_size(spec, argument.count));
    if (spec.is_input()) na_convert_in(spec, argument.count, item, argument.buffer);
}

void fill_arguments(na_call_state& call, slot& item, lent_values* lent) {
    const std::vector<na_spec>& specs = call.program().arguments;
    if (specs.empty()) return;
    check_argument_count(specs.size());
    for (std::size_t i = 0; i < specs.size(); ++i) {
        const na_spec& spec = specs[i];
        na_argument& argument = call.arguments[i];
        item.set(reg.right->is_simple_scalar() ? pock_share(reg.right.value) : pock_item_at(reg.right, i));
        switch (spec.type) {
        case na_type::callback:
            argument.address = reinterpret_cast<void*>(lent->callbacks.na_bind_callback(spec, item.value));
            break;
        case na_type::array_slot: fill_slot(spec, argument, item, lent->slots); break;
        case na_type::serialised:
        case na_type::transfer: fill_whole(spec, argument, item); break;
        default: fill_items(spec, argument, item.value);
        }
    }
    item.release();
}

held output_of(const na_spec& spec, const na_argument& argument) {
    if (!spec.is_whole_array()) return na_convert_out(spec, argument.count, argument.buffer);
    temp_entry array;
    if (spec.type == na_type::array_slot) {
        array.take(*static_cast<slot*>(argument.address));
        iface_check_made(array);
    } else {
        na_whole_read(spec.type, array, argument.buffer);
    }
    return array.give();
}

held answer_of(na_call_state& call) {
    const na_program& program = call.program();
    thr_self().last_error = call.last_error;
    if (program.outputs == 0) return pock_empty_numeric();
    if (program.outputs == 1 && program.result) return na_convert_out(*program.result, 1, call.result);
    held_list outputs;
    if (program.result) outputs.push(na_convert_out(*program.result, 1, call.result));
    for (std::size_t i = 0; i < program.arguments.size(); ++i)
        if (program.arguments[i].is_output()) outputs.push(output_of(program.arguments[i], call.arguments[i]));
    if (program.outputs == 1) return outputs.pop();
    temp_entry all{outputs.finish()};
    pock_simplify(all);
    return all.give();
}

action finish_async() {
    reg.result.set(answer_of(*na_resume_async()));
    return si_leave_external_function();
}

action start_async(std::shared_ptr<const na_binding> binding) {
    auto call = std::make_unique<na_call_state>(std::move(binding));
    temp_entry item;
    fill_arguments(*call, item, nullptr);
    call->last_error = thr_self().last_error;
    return na_call_async(std::move(call), finish_async);
}

void na_run_program(na_call_state& call) {
    ws_show_before_blocking();
    temp_entry item;
    lent_values lent;
    fill_arguments(call, item, &lent);
    call.last_error = thr_self().last_error;
    {
        const native_stretch stretch;
        const exec_away meanwhile;
        call.na_invoke_guarded();
    }
    lent.slots.take_back();
    lent.callbacks.raise_failures();
    reg.result.set(answer_of(call));
}

} // namespace

bool na_call_at_once() {
    auto binding = rt_res_payload<const na_binding>(reg.function.as<na_assoc>()->owner, resource_kind::library);
    if (!binding || !binding->keeps_to_itself) return false;
    na_call_state call(std::move(binding));
    na_run_program(call);
    return true;
}

action na_call() {
    std::shared_ptr<const na_binding> binding = na_binding_of(reg.function.as<na_assoc>());
    if (binding->program.refusal) err_signal(binding->program.refusal);
    if (binding->program.asynchronous) return start_async(std::move(binding));
    na_call_state call(std::move(binding));
    na_run_program(call);
    return action::act_none;
}

} // namespace zalvor
