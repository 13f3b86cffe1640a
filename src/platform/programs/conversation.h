// Byte streams between programs of one user on one machine. Those who can be called have an entry in a folder that only
// that user can enter, and each end of a stream makes sure that the other is that user too. Nothing here blocks.
#pragma once

#include "platform/files.h"

#include <span>
#include <string_view>

namespace zalvor {

int os_local_listen(); // the descriptor at which callers arrive; -1 and os_error() when there can be none
void os_local_stop_listening();
open_file os_local_accept();                // none: nobody waits
std::vector<open_file> os_local_call_all(); // all others who listen; the entries of dead ones are removed

// A folder that only this user can enter, for other entries: its path, or empty and os_error().
std::string os_private_folder(const std::string& name);
open_file os_local_call_at(const std::string& path); // none: nobody listens there; the entry of a dead one is removed

// Listens at a path of its own. None: errno tells why; EADDRINUSE when somebody listens there already.
open_file os_local_listen_at(const std::string& path);
open_file os_local_accept_at(int listener); // only from this user's programs

// The bytes moved; 0: not now. Also for the stream to a linked child.
constexpr std::ptrdiff_t stream_ended = -1;
std::ptrdiff_t os_local_send(int stream, std::string_view bytes);
std::ptrdiff_t os_local_receive(int stream, void* to, std::size_t most);

// Bytes with a file, which goes to the other program together with the first byte: one end of another stream, or
// memory that is too large to go through a stream in small portions.
struct stream_pair {
    open_file own, others; // none: there are no more descriptors
};
stream_pair os_stream_pair();
open_file os_memory_file(); // empty; none: there can't be one
std::ptrdiff_t os_local_send_with(int stream, std::string_view bytes, int file);
std::ptrdiff_t os_local_receive_with(int stream, void* to, std::size_t most, open_file& file);

// This alone blocks: until the stream is ready (true), the time is over or somebody interrupts. Negative seconds: no
// limit.
enum class stream_side { receiving, sending };
bool os_local_await(int stream, stream_side side, double seconds = -1);

struct awaited_stream {
    int descriptor;
    bool wants_to_send = false;
    bool can_receive = false, can_send = false; // the answer; the end of a stream counts as something to receive
};
void os_local_await_any(std::span<awaited_stream> streams); // for a thread of one's own: interrupts don't end it

// A thread that tells, whatever else the process does, that the other end of a stream has been closed: once for each.
// Of some streams it also tells whenever bytes have come, and leaves them there.
class hang_up_watch {
  public:
    explicit hang_up_watch(void (*told)(std::uint64_t name));
    void add(int stream, std::uint64_t name); // it is forgotten when we close it
    void add_with_bytes(int stream, std::uint64_t name);

  private:
    open_file streams_;
};

} // namespace zalvor
