// The keys of a terminal: what the bytes that it sends mean to whoever edits a line.
#pragma once

#include "platform/stream.h"

#include <cstdint>
#include <optional>
#include <string>

namespace zalvor {

enum class terminal_key : std::uint8_t {
    // clang-format off
    unknown, character, enter, tab,
    left, right, word_left, word_right, home, end, up, down,
    erase, remove, remove_or_end, erase_word, cut_before, cut_after, put_back, strike_over, clear_screen,
    disturbed, late, closed, // no key: something happened to the session or its window, time is over, nobody types
    // clang-format on
};
struct key_press {
    terminal_key what;
    char32_t character = 0;
};

class key_reader {
    std::string bytes_;
    std::size_t at_ = 0;

    stream_status fetch(double seconds);
    std::optional<key_press> take();
    std::optional<key_press> take_sequence();
    key_press fetch_pasted();

  public:
    key_press next(double seconds = -1); // negative: for as long as it takes
    bool more_waits() const { return at_ < bytes_.size(); }
    void fetch_typed_ahead(); // before the terminal echoes what is typed from now on
    void fetch_echoed();      // what came meanwhile
    void forget();
    stream_answer next_byte(std::uint8_t& byte, double seconds); // for those who want no keys
};

} // namespace zalvor
