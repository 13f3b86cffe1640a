// Bytes that grow outside the workspace, where they do not move. The converters keep all their text in these, as UTF-8.
// A buffer may become as large as the workspace, if there is memory for it; beyond that it is WS FULL.
#pragma once

#include "memory/pocket.h"

#include <cstring>
#include <string_view>

namespace zalvor {

class text_buffer {
  public:
    text_buffer() = default;
    text_buffer(const text_buffer&) = delete;
    ~text_buffer();
    void swap(text_buffer& other);

    std::size_t size() const { return end_ - start_; }
    bool empty() const { return end_ == start_; }
    char* data() { return start_; }
    std::string_view view() const { return {start_, size()}; }
    void clear() { end_ = start_; }
    void cut_to(std::size_t bytes) { end_ = start_ + bytes; }
    void drop_front(std::size_t bytes);

    // For whoever writes in place: room behind the text, and then where the text ends.
    char* room(std::size_t bytes) {
        if (std::size_t(limit_ - end_) <= bytes) [[unlikely]]
            grow(bytes);
        return end_;
    }
    // The same for who may need far less than that: it is given also where memory is too short for the whole.
    char* room_at_most(std::size_t bytes) {
        if (std::size_t(limit_ - end_) <= bytes) grow(bytes, false);
        return end_;
    }
    void end_at(char* end) { end_ = end; }

    void put(char byte) { *room(1) = byte, ++end_; }
    void put(std::string_view bytes) {
        if (bytes.empty()) return;
        std::memcpy(room(bytes.size()), bytes.data(), bytes.size());
        end_ += bytes.size();
    }
    void put_blanks(std::size_t count) { std::memset(room(count), ' ', count), end_ += count; }
    void put_char(char32_t c) { c < 0x80 ? put(char(c)) : put_sequence(c); }
    void put_chars(const pocket* text, word first, word count); // of a character array
    void put_chars(const pocket* text) { put_chars(text, 0, text->item_count()); }

    // Characters of an array as UTF-8: where they lie, if they are that already; else they replace the buffer's text.
    std::string_view utf8_of(const pocket* text, word first, word count);

  private:
    void grow(std::size_t bytes, bool will_be_filled = true);
    void put_sequence(char32_t c);
    void put_run(const std::uint8_t* latin1, word count);
    template <class Wide> void put_run(const Wide* chars, word count);

    char *start_ = nullptr, *end_ = nullptr, *limit_ = nullptr;
};

} // namespace zalvor
