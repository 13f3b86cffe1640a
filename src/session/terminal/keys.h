// The keys of a terminal: the bytes that it sends, read as the keystrokes that they stand for.
#pragma once

#include "platform/keystroke.h"
#include "platform/stream.h"

#include <optional>
#include <string>

namespace zalvor {

class key_reader {
  public:
    struct answer {
        stream_status status; // `data`: a key was pressed; otherwise why none came
        keystroke pressed = {};
    };
    answer next(double seconds = -1); // negative: for as long as it takes
    bool more_waits() const { return at_ < bytes_.size(); }
    void fetch_typed_ahead(); // behind a line. From then to the next prompt the terminal itself echoes what is typed
    void fetch_echoed();      // at that prompt: what has been typed since
    void forget();
    void forget_pasted();                                        // the rest of the latest paste
    stream_answer next_byte(std::uint8_t& byte, double seconds); // for those who want no keys

  private:
    std::string bytes_;
    std::size_t at_ = 0;
    std::size_t pasted_end_ = 0; // what stands before it is text: its control characters are no keys

    stream_status fetch(double seconds);
    std::optional<answer> take(); // nothing when the rest is still to come
    std::optional<answer> take_sequence();
    stream_status fetch_pasted();
};

key_reader& io_terminal_keys(); // whoever reads next gets what has been typed: a form, ⍞ or the prompt

} // namespace zalvor
