// Calls into .NET, and the numbers of its objects.
#pragma once

#include "dotnet/net_messages.h"

namespace zalvor {

// An exception there is EXCEPTION here, and its object is ⎕EXCEPTION.
void net_call(clr_operation operation, const net_message& request, net_message& answer);

// What net_call does before and after the call itself, for a call that another thread makes.
clr_domain net_prepare_call(const net_message& request);         // answers the domain that gets the call
void net_check_status(std::int32_t status, net_message& answer); // signals the call's error or exception

void net_watch_interpreter_thread(); // .NET ends a thread whose stack is full: the interpreter then breaks as usual

// .NET holds an object until its number has been given back as often as it has come. net_release_handle has that done
// with the next call, and not at once, since it may run while a pocket is freed.
void net_count_handle(word number); // it has come once more
void net_release_handle(word number);

// The objects in a request that another thread hands over: .NET keeps them until that call has ended, also when it was
// given up, and nobody here holds them any more.
class net_passage {
  public:
    explicit net_passage(const net_message& request);
    ~net_passage(); // on any thread
    net_passage(const net_passage&) = delete;

  private:
    const std::vector<word> objects_;
};

// 2015⌶'x' makes an object of .NET that is a data source with the values of x. It stays for as long as x is bound.
void net_keep_component(word number);
bool net_let_component_go(word number); // false: it was none
bool net_is_component(word number);

void net_forget_functions();                // that .NET was given to call: their workspace has gone
void net_forget_handles(clr_domain domain); // which has gone

} // namespace zalvor
