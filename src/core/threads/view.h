// What a thread sees of its ancestors. Its stack goes on in those of its parent's frames that were there when it was
// made and are there still, and so on down to the session: their names, traps and levels are its own too.
#pragma once

#include "core/threads/scheduler.h"
#include "memory/heap/memory1.h"

namespace zalvor {

// Notes what a new child of the running thread will see. `child` holds its thread_record.
void thr_hand_down_view(slot& child);

// Lives while another thread takes over, or threads are removed. Meanwhile every name has its global value and every
// thread's stack ends in its own base frame. Afterwards the thread that runs then has its view.
class thread_view_closed {
  public:
    thread_view_closed();
    ~thread_view_closed() noexcept(false);
    thread_view_closed(const thread_view_closed&) = delete;

  private:
    const ws_reserve room_;
    const ws_uninterrupted whole_;
};

inline bool si_is_thread_base(const si_frame* frame) { return frame->is(entry::thread_base); }
inline bool si_ends_thread(const si_frame* frame) {
    return si_is_thread_base(frame) || frame->frame_class() == frame_kind::bottom;
}

inline si_frame* thr_top(const apl_thread& thread) {
    return &thread == &thr_self() ? si_top() : thread.record()->saved_top.as<si_frame>();
}

inline si_frame* si_base_frame(si_frame* frame = si_top()) { // where the frames of its thread end
    while (!si_ends_thread(frame)) frame = frame->below();
    return frame;
}

// That each thread's stack ends where it should; anything else is a fatal internal error.
void thr_check_stacks();

} // namespace zalvor
