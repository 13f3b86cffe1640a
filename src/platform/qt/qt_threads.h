// Qt draws and listens on threads of its own, and waits for ever for one that the system has refused.
#pragma once

#include <functional>

namespace zalvor::qt {

bool start_thread(std::function<void()> run); // false: the system refuses one. Signals are the interpreter's business

// Called before there is an application. The threads that Qt draws on start here and stay; where the system allows few,
// there is only one. False: there are not even enough for that, or too little memory.
bool prepare_system();
void keep_last_threads(); // once there is an application: what it would start later may be refused by then

} // namespace zalvor::qt
