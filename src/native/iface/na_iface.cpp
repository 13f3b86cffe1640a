#include "native/iface/na_iface.h"

#include "codes/err.h"
#include "native/iface/iface_entry.h"
#include "native/na_state.h"

namespace zalvor {

namespace {

[[gnu::tls_model("initial-exec")]] thread_local native_stretch* innermost = nullptr;

} // namespace

zalvor_hook native_stretch::abort_hook = nullptr;

void iface_raise(int error) {
    if (error <= 0 || error >= int(err::first_request)) err_signal(err::domain, msg::invalid_error_number_signal);
    err_signal(error);
}

slot& foreign_slots::push(held owned) { return *new (&slots_.emplace_front()) temp_entry(owned); }

void foreign_slots::take_back() {
    for (zalvor_slot& s : slots_) ours(&s).accessor = nullptr;
}

foreign_slots::~foreign_slots() {
    for (zalvor_slot& s : slots_) static_cast<temp_entry&>(ours(&s)).~temp_entry();
}

native_stretch::native_stretch()
    : older_slots_(ws_temps), outer_hook_(std::exchange(abort_hook, nullptr)), outer_(std::exchange(innermost, this)) {}

native_stretch::~native_stretch() {
    ws_temps = older_slots_;
    abort_hook = outer_hook_;
    innermost = outer_;
}

void native_stretch::abort() {
    if (!innermost) return;
    if (const zalvor_hook hook = std::exchange(abort_hook, nullptr)) hook();
    iface_pop_slots_to(reinterpret_cast<zalvor_slot*>(innermost->older_slots_));
}

void iface_fail(std::exception_ptr& error) {
    if (!na_is_guarded()) return;
    native_stretch::abort();
    na_raise_in_native(error);
}

} // namespace zalvor
