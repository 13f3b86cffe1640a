/*
 * Adds characters to a growing block as UTF-8. Writers ask room() for space, write behind end_ and
 * then move end_; where the block is full, grow may move it, so pointers and views into the text
 * do not outlast a call that adds. Character arrays come in through put_chars, which picks a
 * put_run by element type, and what is not ASCII goes on to put_sequence.
 */
#include "data/text/text_buffer.h"

#include "codes/messages/general_messages.h"
#include "codes/messages/text_messages.h"
#include "data/text/utf8_text.h"
#include "memory/heap/long_work.h"
#include "memory/heap/region.h"
#include "memory/values/chars.h"
#include "platform/memory/memory.h"

#include <algorithm>
#include <cstdlib>

namespace zalvor {

namespace {

constexpr std::size_t growth = 4; // room that is never touched costs nothing, and moving a large block does
constexpr std::size_t least_capacity = 256;

} // namespace

text_buffer::~text_buffer() { std::free(start_); }

void text_buffer::swap(text_buffer& other) {
    std::swap(start_, other.start_);
    std::swap(end_, other.end_);
    std::swap(limit_, other.limit_);
}

// The rest may overlap the dropped bytes, hence memmove. start_ stays, as the block is freed by
// it.
void text_buffer::drop_front(std::size_t bytes) {
    if (bytes == 0) return;
    std::memmove(start_, start_ + bytes, size() - bytes);
    end_ -= bytes;
}

void text_buffer::grow(std::size_t bytes, bool will_be_filled) {
    ws_work_on();
    const std::size_t used = size(), most = ws_size;
    if (bytes >= most || used + bytes >= most) err_signal(err::ws_full);
    const std::size_t doubled = 2 * std::size_t(limit_ - start_); // who is a byte short may soon be so again
    // One byte more than was asked for, as room() grows at equality too. If 300 bytes in a block
    // of 400 need 200 more, this is the largest of 256, 800, 1200 and 501.
    const std::size_t wanted = std::min(most, std::max({least_capacity, doubled, growth * used, used + bytes + 1}));
    const std::size_t capacity = will_be_filled ? used + os_growth_of_text(wanted - used) : wanted;
    if (capacity <= used + bytes) err_signal(err::ws_full);
    char* const block = static_cast<char*>(os_resize_block(start_, capacity));
    if (!block) err_signal(err::limit, why::out_of_memory);
    start_ = block;
    end_ = block + used;
    limit_ = block + capacity;
}

void text_buffer::put_sequence(char32_t c) {
    const unsigned bytes = rt_utf8_encode(c, room(longest_utf8));
    if (bytes == 0) err_signal(err::internal, why::unicode_to_utf_8_translation_error);
    end_ += bytes;
}

void text_buffer::put_run(const std::uint8_t* latin1, word count) {
    room(count);
    for (std::string_view rest(reinterpret_cast<const char*>(latin1), count);;) {
        const std::size_t plain = ascii_prefix(rest);
        put(rest.substr(0, plain));
        if (plain == rest.size()) return;
        // A Latin-1 byte is its own code point: E9 becomes C3 A9, two bytes where room(count)
        // reckoned with one.
        put_sequence(std::uint8_t(rest[plain]));
        rest.remove_prefix(plain + 1);
    }
}

template <class Wide> void text_buffer::put_run(const Wide* chars, word count) {
    for (const Wide* const end = chars + count; chars != end;) {
        // Fetched anew in each round, since put_sequence may have moved the block.
        char* to = room(end - chars);
        while (chars != end && *chars < 0x80) *to++ = char(*chars++);
        end_ = to;
        if (chars != end) put_sequence(*chars++);
    }
}

void text_buffer::put_chars(const pocket* text, word first, word count) {
    with_chars(text, [&](const auto* chars, word) { put_run(chars + first, count); });
}

std::string_view text_buffer::utf8_of(const pocket* text, word first, word count) {
    // ASCII bytes are UTF-8 already, so the view then lies in the array, and the buffer keeps its
    // text.
    if (text->element() == element_type::wchar8)
        if (const std::string_view bytes(text->data<char>() + first, count); is_ascii(bytes)) return bytes;
    clear();
    put_chars(text, first, count);
    return view();
}

} // namespace zalvor
