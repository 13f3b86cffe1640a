#include "native/iface/na_iface.h"

#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "memory/heap/long_work.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "native/iface/iface_entry.h"
#include "native/na_state.h"

#include <algorithm>
#include <cmath>
#include <unordered_set>

namespace zalvor {

namespace {

[[gnu::tls_model("initial-exec")]] thread_local native_stretch* innermost_stretch = nullptr;

bool has_only_numbers(const pocket* simple) { // no infinity, and nothing undefined
    const auto finite = [](double x) { return std::isfinite(x); };
    switch (simple->element()) {
    case element_type::float64: return std::ranges::all_of(pock_span<double>(simple), finite);
    case element_type::cmpx:
        return std::ranges::all_of(std::span(simple->data<double>(), 2 * simple->item_count()), finite);
    case element_type::decf_bid: return std::ranges::all_of(pock_span<decimal_value>(simple), dec_is_finite);
    default: return true;
    }
}

} // namespace

zalvor_hook native_stretch::abort_hook = nullptr;

void iface_raise(int error) {
    if (error <= 0 || error >= int(err::first_request)) err_signal(err::domain, why::invalid_error_number_for_signal);
    err_signal(error);
}

void iface_check_made(slot& value) {
    std::unordered_set<const pocket*> shared;
    for (std::vector<held> open{value.value}; !open.empty(); ws_work_on()) {
        const held next = open.back();
        open.pop_back();
        if (next.empty()) err_signal(err::value);
        if (!next.is_pocket() || !next->is_array()) continue;
        pocket* const array = next.get();
        if (!array->is_nested()) {
            if (!has_only_numbers(array)) err_signal(err::domain);
        } else if (array->count == 1 || shared.insert(array).second) {
            if (array->item_count() == 0 && !array->items()[0]) array->items()[0] = pock_empty_numeric();
            open.insert(open.end(), array->items(), array->items() + array->item_count());
        }
    }
    pock_simplify(value);
}

slot& foreign_slots::push(held owned) { return *new (&slots_.emplace_front()) temp_entry(owned); }

void foreign_slots::take_back() {
    for (zalvor_slot& s : slots_) ours(&s).accessor = nullptr;
}

foreign_slots::~foreign_slots() {
    for (zalvor_slot& s : slots_) static_cast<temp_entry&>(ours(&s)).~temp_entry();
}

native_stretch::native_stretch()
    : older_slots_(ws_temps), outer_hook_(std::exchange(abort_hook, nullptr)),
      outer_(std::exchange(innermost_stretch, this)) {}

native_stretch::~native_stretch() {
    ws_temps = older_slots_;
    abort_hook = outer_hook_;
    innermost_stretch = outer_;
}

void native_stretch::abort() {
    if (!innermost_stretch) return;
    if (const zalvor_hook hook = std::exchange(abort_hook, nullptr)) hook();
    iface_pop_slots_to(reinterpret_cast<zalvor_slot*>(innermost_stretch->older_slots_));
}

void iface_fail(std::exception_ptr& error) {
    if (!na_is_guarded()) return;
    native_stretch::abort();
    na_raise_in_native(error);
}

} // namespace zalvor
