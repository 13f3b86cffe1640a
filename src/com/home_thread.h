// Objects of ours are at home on the interpreter's thread, and those of other programs, too. Whoever calls one from
// another thread sleeps until it has been called there. In a program without the interpreter any thread has its turn.
#pragma once

#include "com/component.h"

#include <atomic>
#include <functional>

namespace zalvor {

bool com_is_at_home();                                  // the calling thread
bool com_do_at_home(const std::function<void()>& work); // false: nobody is there any more
void com_tell_home(std::function<void()> work);         // and go on

void com_serve_others(double seconds); // waits so long, and other programs can call our objects; negative: for ever

constexpr auto com_nobody_at_home = std::int32_t(0x80010108); // RPC_E_DISCONNECTED

template <auto Function> struct com_at_home;
template <class Answer, class... Argument, Answer (*Function)(zalvor_object*, Argument...)>
struct com_at_home<Function> {
    static Answer call(zalvor_object* object, Argument... arguments) {
        if (com_is_at_home()) return Function(object, arguments...);
        Answer answer{};
        if constexpr (!std::is_pointer_v<Answer>) answer = com_nobody_at_home;
        com_do_at_home([&] { answer = Function(object, arguments...); });
        return answer;
    }
};

template <auto query, auto hold, auto release, auto types, auto find, auto invoke, auto connect, auto disconnect>
constexpr zalvor_methods com_methods_at_home{com_at_home<query>::call,
                                             hold,
                                             release,
                                             com_at_home<types>::call,
                                             com_at_home<find>::call,
                                             com_at_home<invoke>::call,
                                             com_at_home<connect>::call,
                                             com_at_home<disconnect>::call};

// How many hold an object, on whatever thread. The last one gives it back at home, where others may just find it.
class com_references {
  public:
    explicit com_references(std::uint32_t first) : count_(first) {}
    std::uint32_t hold() { return ++count_; }
    template <class End> std::uint32_t release(End end) {
        for (std::uint32_t now = count_; now > 1;)
            if (count_.compare_exchange_weak(now, now - 1)) return now - 1;
        const auto release_last = [this, end] {
            if (--count_ == 0) end();
        };
        com_is_at_home() ? release_last() : com_tell_home(release_last);
        return 0;
    }

  private:
    std::atomic<std::uint32_t> count_;
};

} // namespace zalvor
