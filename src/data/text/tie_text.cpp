/*
 * Reads text portion by portion from a tied native file, and writes text to the end of one. After
 * open, each read decodes the bytes that wait from last time and a new portion, and keep holds
 * back what did not make a character. A caller that stops early returns the rest with give_back.
 * For output, tf_tie_begin_output goes to the end and writes a mark if one is due, before
 * tf_tie_write adds text.
 */
#include "data/text/tie_text.h"

#include "codes/messages/file_messages.h"
#include "core/threads/streams.h"
#include "data/text/converting.h"
#include "memory/heap/long_work.h"
#include "runtime/files/native_ties.h"

#include <algorithm>

namespace zalvor {

namespace {

constexpr std::uint32_t first_portion = 4 << 10, largest_portion = 256 << 10, longest_mark = 4;

// The system's own files claim to be empty.
std::uint64_t bytes_left(const nf_tie_record& tie) {
    const std::int64_t size = tie.seekable ? nf_file_size(tie) : 0;
    // 100 bytes at position 30 leave 70; a position behind the end leaves 0 instead of wrapping
    // round.
    return size == 0 ? UINT64_MAX : std::uint64_t(size - std::min(size, tie.position));
}

} // namespace

std::int32_t tf_tie_number(held scalar, std::uint32_t message) {
    const auto number = whole_scalar(scalar);
    if (!number) err_signal(err::domain, message);
    if (!nf_look_up(*number)) err_signal(err::file_tie, message);
    return *number;
}

void tie_reader::open(std::int32_t number, const text_encoding& usual, std::uint32_t message) {
    const nf_tie_record& tie = nf_find_slot(number);
    // The identity is kept, not the reference: nf_same_tie finds the record again for each use.
    tie_ = tie.identity;
    message_ = message;
    encoding_ = usual;
    portion_ = first_portion;
    left_ = bytes_left(tie);
    text_buffer bytes;
    // A mark can stand only at the very start, so from any other position nothing is read yet.
    if (tie.position == 0) read_bytes(bytes, longest_mark);
    std::string_view rest = bytes.view();
    tf_take_mark(rest, encoding_);
    keep(rest);
}

void tie_reader::read_bytes(text_buffer& bytes, std::size_t count) {
    ws_work_on();
    count = std::min(count, left_);
    if (nf_tie_record& tie = nf_same_tie(tie_); !tie.seekable) {
        // What was given back earlier comes before anything new from the pipe.
        const std::string unread = thr_take_unread(tie, count);
        bytes.put(unread);
        count -= unread.size();
    }
    char* const to = bytes.room(count);
    try {
        const std::size_t got = nf_read(nf_same_tie(tie_), to, count, ws_work_on);
        bytes.end_at(to + got);
        left_ -= got;
        ended_ = got < count || left_ == 0;
    } catch (const apl_error& error) {
        if (error.message != why::native_file_read_error) throw;
        err_signal(err::of_system(int(error.extra >> 32)), message_); // the system's own number: see nf_os_error_extra
    }
}

void tie_reader::keep(std::string_view unused) {
    // The full count, even if waiting_ holds fewer: read takes a full waiting_ as a sign of bytes
    // that are no text, and give_back seeks by the count.
    unused_ = unused.size();
    unused.copy(waiting_, sizeof waiting_);
    if (unused_ <= sizeof waiting_) return;
    nf_tie_record& tie = nf_same_tie(tie_); // what is no text may be for somebody else
    if (!tie.seekable) thr_give_back(tie, unused.substr(sizeof waiting_));
}

bool tie_reader::read(text_buffer& text) {
    if (unused_ >= sizeof waiting_) return false; // more than the start of a character
    if (ended()) return true;
    text_buffer bytes;
    bytes.put({waiting_, unused_});
    if (!ended_) read_bytes(bytes, portion_);
    portion_ = std::min(2 * portion_, largest_portion);
    const std::size_t decoded = tf_decode_span(bytes.view(), encoding_, text);
    keep(bytes.view().substr(decoded));
    // False when there were bytes but no character came of them, as in a file that ends inside
    // one.
    return decoded != 0 || bytes.empty();
}

void tie_reader::give_back(std::string_view unread) {
    nf_tie_record& tie = nf_same_tie(tie_);
    text_buffer bytes;
    tf_encode_span(unread, encoding_, bytes, message_);
    const std::size_t undecoded = std::exchange(unused_, 0);
    // At position 100, unread text of 10 bytes and 2 undecoded ones lead back to 88. This holds if
    // unread is the end of what has been read.
    if (tie.seekable) return nf_seek(tie, tie.position - std::int64_t(bytes.size() + undecoded));
    // What did not fit into waiting_ has been given back by keep already.
    bytes.put({waiting_, std::min(undecoded, sizeof waiting_)});
    thr_give_back(tie, bytes.view());
}

std::size_t tf_tie_begin_output(nf_tie_record& tie, const text_encoding& encoding) {
    nf_seek_end(tie);
    // Position 0 at the end means that the file is empty; elsewhere a mark would stand in the
    // middle of the text.
    const std::string_view mark = tie.position == 0 ? encoding.mark() : "";
    if (!mark.empty()) nf_append(tie, mark.data(), mark.size(), ws_work_on);
    return mark.size();
}

std::size_t tf_tie_write(nf_tie_record& tie, std::string_view text, const text_encoding& encoding,
                         std::uint32_t untranslatable) {
    text_buffer bytes;
    // All is encoded first, so a character that has no translation stops it before anything is
    // appended.
    tf_encode_span(text, encoding, bytes, untranslatable);
    if (!bytes.empty()) nf_append(tie, bytes.data(), bytes.size(), ws_work_on);
    return bytes.size();
}

} // namespace zalvor
