// The channel to an auxiliary processor: frames of bytes, or of an error code, in both directions (docs/formats.md).
// Its waits serve nothing else, since the heap must stand still while a value is on its way. They end on an interrupt,
// and with DOMAIN ERROR when the processor has gone.
#pragma once

#include "data/serial/partner.h"
#include "platform/files.h"

#include <string>

namespace zalvor {

namespace task_code { // withdrawal: the processor takes its functions back. All others are numbers of APL errors
enum : std::int32_t { close = -1, call_abandoned = 0, withdrawal = 77 };
}

class task_link final : public partner_source {
  public:
    explicit task_link(const std::vector<std::string>& words); // starts it; DOMAIN ERROR when it can't
    ~task_link();                                              // asks it to end, and lets it go
    int process() const { return process_; }

    void await_first_word(); // TIMEOUT, and the end of the process, when it stays silent
    void write(const void* bytes, word count);
    void flush();
    word read(void* into, word count) override; // all of them; an error code in their place is signalled
    bool has_unread() const { return frame_left_ != 0 || taken_ != incoming_.size(); }
    void task_send_error(std::int32_t code); // without waiting

    // The latest error was one that the processor sent: it is ready for the next call.
    bool take_own_error() { return std::exchange(sent_error_, false); }

  private:
    void send_all(std::string_view bytes);
    void receive_all(char* into, word count);
    void begin_frame();

    open_file stream_;
    int process_;
    std::string outgoing_, incoming_;
    word taken_ = 0, frame_left_ = 0;
    bool sent_error_ = false, is_within_frame_ = false;
};

} // namespace zalvor
