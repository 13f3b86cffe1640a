// The way to a remote editor: a socket in the file system, which only this user can reach. From another machine it is
// reached through ssh. A frame is its length in four bytes, the highest first, and a message.
//
// A thread of its own reads and writes. It touches no workspace: messages wait in a mailbox until windows are served.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace zalvor {

// The connection of an editor is a call, and has a number. For the interpreter's thread a call lasts until that thread
// has learnt of its end, even if another editor has called meanwhile.
using link_call = std::uint64_t;

enum class link_stage : std::uint8_t { nobody, called, identified };

struct link_receiver {                                         // on the interpreter's thread
    std::function<bool(std::string_view message)> takes_reply; // to a question of ours: these never wait
    std::function<void(std::string_view message)> message;
    std::function<void()> hung_up;
};

// Empty: somebody can call now. Otherwise why not.
std::u32string vimo_listen(const std::u32string& path, link_receiver receiver);
void vimo_stop_listening(); // the last words are sent first, for a second at most
bool vimo_is_listening();

link_stage vimo_stage();
inline bool vimo_is_connected() { return vimo_stage() != link_stage::nobody; }
void vimo_set_identified();
link_call vimo_call();                              // 0: there is none
void vimo_hold_messages(bool on);                   // true: they wait; false: they come, in their order
void vimo_answer_state_requests();                  // now, for nobody serves windows while a long result is written
void vimo_transport_send(std::string_view message); // nothing when nobody has called

} // namespace zalvor
