// The queue of messages, and the one call in which the process sleeps: a plain ppoll until Qt is loaded.
// Messages come in this order: posted ones, input, descriptors, paint, timers. None of them can starve another.
#pragma once

#include "platform/windows/message.h"

#include <memory>
#include <span>

namespace zalvor {

struct queued_message {
    window_id to = window_id::none;
    const std::type_info* kind = &typeid(void);
    std::shared_ptr<void> body = {};

    template <class M> static queued_message of(window_id to, M body) {
        return {to, &typeid(M), std::make_shared<M>(std::move(body))};
    }
    template <class M> M* as() { return *kind == typeid(M) ? static_cast<M*>(body.get()) : nullptr; }
};

// From any thread. A message whose window has died by its turn is dropped.
void os_post_message(queued_message posted);
template <class M> void os_post(window_id to, M body) { os_post_message(queued_message::of(to, std::move(body))); }

// msg::timer comes again and again; ticks that nobody took do not pile up. Setting a timer again restarts it.
void os_set_timer(window_id window, int id, double seconds);
void os_kill_timer(window_id window, int id);

// msg::descriptor_ready comes for as long as the descriptor is ready for what is awaited, and at times in vain: make it
// non-blocking. Await nothing to end the watch, before closing it. Timers and watches end with their window.
struct awaited {
    bool readable = false, writable = false;
};
void os_watch_descriptor(window_id window, int descriptor, awaited what);

// Whether there are such timers or watches, or posted messages. At each timer and watch that begins os_awaits_more is
// called, if it is set: a program that computes, and sleeps nowhere, must look for messages from then on.
bool os_awaits_messages();
extern void (*os_awaits_more)();

struct wait_answer {
    enum { time_over, readable, message } is = time_over;
    int position = -1;         // of the descriptor that is readable
    queued_message taken = {}; // the message; one to nobody when the layer has served windows by itself
};

// One message, or a readable descriptor, or the time is over. Negative seconds: no limit; 0: only what is there.
// Throws what a procedure threw while Qt was on the stack.
wait_answer os_next_message(std::span<const int> descriptors, double seconds);
reply os_dispatch(queued_message& taken); // the caller's filters come between the two

// The next call of os_next_message looks at its descriptors before it takes any message. For whoever has just made one
// readable: what is typed behind an Enter may be for the editor that the line opens.
void os_look_at_descriptors_next();

// Waiting and dispatching in one, as the prompt, delays and the scheduler do it: the position of a readable descriptor,
// or -1 after a message or the time. These two dispatch through os_dispatcher, where the interpreter puts its filters.
extern reply (*os_dispatcher)(queued_message& taken);
int os_wait_and_dispatch(std::span<const int> descriptors, double seconds);
void os_dispatch_until_idle();

} // namespace zalvor
