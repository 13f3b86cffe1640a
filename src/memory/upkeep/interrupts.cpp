#include "memory/interrupts.h"

#include "codes/err.h"
#include "memory/heap/mapped.h"
#include "memory/heap/memory1.h"

#include <exception>
#include <utility>

namespace zalvor {

bool ws_interrupts_armed = false;

namespace {

bool interrupt_is_raised = false; // it is on its way as an error, and no other can be raised meanwhile
in_passing runs_now = in_passing::called;

} // namespace

void ws_raise_interrupt(std::uint32_t error) {
    map_raise_lost_page();
    interrupt_is_raised = std::exchange(ws_interrupts_armed, false);
    err_signal(error);
}

void ws_interrupt_arrived() { interrupt_is_raised = false; }

void ws_hand_interrupt_on() {
    if (!std::exchange(interrupt_is_raised, false)) return;
    ws_interrupts_armed = true;
    ws_interrupt_pending = true;
}

void err_is_caught(const apl_error& error) {
    if (error.is_request()) throw;
    if (err_is_interrupt(error.number) && runs_now == in_passing::called) ws_hand_interrupt_on();
}

ws_in_passing::ws_in_passing(in_passing what)
    : armed_(ws_interrupts_armed), was_on_its_way_(std::exchange(interrupt_is_raised, false)),
      before_(std::exchange(runs_now, what)), exceptions_(std::uncaught_exceptions()) {}
ws_in_passing::~ws_in_passing() {
    runs_now = before_;
    if (std::uncaught_exceptions() > exceptions_) return; // the error that leaves may be the interrupt
    if (armed_) ws_hand_interrupt_on();
    interrupt_is_raised = was_on_its_way_;
}

} // namespace zalvor
