// A stream to another program, over which both sides call each other's objects. Whoever waits for an answer serves the
// calls of all links meanwhile. When a link ends, what it held here is released, and its objects answer that they have
// gone.
#pragma once

#include "com/component_search.h"
#include "com/link/abandoned_calls.h"
#include "com/link/link_frames.h"
#include "platform/files.h"
#include "platform/windows/window.h"

#include <cstdlib>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <thread>

namespace zalvor {

constexpr auto link_is_late = std::int32_t(0x8001011F); // RPC_E_TIMEOUT

class received_bytes {
  public:
    std::string_view view() const { return {block_.get() + start_, size_}; }
    char* room_for(std::size_t more); // behind them; what is written there counts by `add`
    void add(std::size_t count) { size_ += count; }
    void drop(std::size_t count);

  private:
    struct freed {
        void operator()(char* block) const { std::free(block); }
    };
    std::unique_ptr<char, freed> block_;
    std::size_t start_ = 0, size_ = 0, room_ = 0;
};

class object_link : public object_exchange, public std::enable_shared_from_this<object_link> {
  public:
    static std::shared_ptr<object_link> over(open_file stream);
    caller_id watch_caller() { return caller_ = link_watch_caller(stream_); }
    virtual ~object_link();

    bool lives() const { return bool(stream_); }
    bool has_given(bool (*wanted)(const zalvor_object*)) const; // the other side has such an object of ours
    // Its status; ZALVOR_SERVER_DIED or link_is_late without one. Negative seconds: no limit.
    std::int32_t request(link_frame& question, link_frame& answer, double seconds = -1);
    void tell(link_frame& news); // which nobody answers
    void serve();                // what has come
    void end();

  private:
    struct exported {
        com_object object; // null: free
        std::uint32_t given = 0;
        std::thread::id giver = {};
    };
    struct waiting_piece { // of a frame, for a side that doesn't read just now
        std::string bytes;
        open_file with;
        std::size_t sent = 0;
    };
    struct remote_object;
    friend struct remote_object;

    open_file stream_;
    window_id watcher_ = window_id::none;
    caller_id caller_ = 0;
    open_file stop_line_, others_end_; // see abandoned_calls.h; the second goes out with the first request
    std::deque<waiting_piece> waiting_;
    received_bytes incoming_;
    std::deque<open_file> files_; // that came with frames, for these to take
    std::uint32_t latest_request_ = 0;
    std::map<std::uint32_t, link_frame*> awaited_; // answers
    std::vector<exported> exported_;
    std::map<std::uint32_t, remote_object*> remote_; // the other side's, by their numbers there

    explicit object_link(open_file stream) : stream_(std::move(stream)) {}
    object_on_wire leaving(zalvor_object* object) override;
    bool arrived(object_on_wire object, com_object& into) override;

    void send(const link_frame& frame);
    void send_piece(std::string_view bytes, open_file& with);
    bool send_what_fits(std::string_view& left, open_file& with);
    void send_waiting();
    void offer_stop_line();
    std::size_t awaited_bytes() const; // of a frame that has begun to come
    bool receive();                    // false: nothing is there
    void take_file(open_file file);
    bool take_frame(received_bytes& frame);
    void handle(std::string_view bytes);
    void pass_to_giver(link_frame question);
    void answer_request(link_frame& question);
    void take_back(std::uint32_t number, std::uint32_t count); // of what was given so often
    std::int32_t carry_out(link_frame& question, link_frame& answer);
};

// Waits until `done` or the time is over, also in a program that doesn't run the interpreter. False: the user has
// interrupted the wait. The interrupt is still pending then, for whoever has called.
bool link_await(const std::function<bool()>& done, double seconds = -1);

inline void (*link_has_ended)() = nullptr; // called for each link that ends

} // namespace zalvor
