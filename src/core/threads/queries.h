// What APL code and the debugger can learn about threads, and set for them.
#pragma once

#include "core/threads/scheduler.h"

#include <span>

namespace zalvor {

held thr_numbers_of(std::span<apl_thread* const> threads); // a vector; one reference for the caller

action thr_quad_tnums();
action thr_quad_tcnums();

// Messages of a remote editor are counted while they wait, so that they are served soon, also while APL computes.
void thr_caller_waits();      // it is about to be posted; from any thread
void thr_caller_was_served(); // it has been taken

// Services of ⌶.
action thr_states_ibeam();  // a row for each: number, state, flags
action thr_parking_ibeam(); // whether this thread awaits requests when its function has ended
action thr_end_servers_ibeam();
action thr_interrupt_mask_ibeam();
action thr_label_ibeam();
action thr_priority_ibeam();

std::u16string thr_label(const apl_thread& thread); // "Tid:3 (its name)"
std::u16string_view thr_state_name(const apl_thread& thread);
std::u16string_view thr_pause_status(thread_id number);

} // namespace zalvor
