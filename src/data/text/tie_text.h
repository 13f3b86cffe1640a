// Text in tied native files, read piece by piece and written at the end.
#pragma once

#include "data/text/encodings.h"

namespace zalvor {

struct nf_tie_record;

// The number of a tied native file: DOMAIN ERROR for what is no whole number, FILE TIE ERROR for any other number.
std::int32_t tf_tie_number(held scalar, std::uint32_t message);

// Reads what is there when it is opened: what comes behind may be its caller's own output. Holds numbers only, so that
// it may wait in a frame. The message is that of the file's errors.
class tie_reader {
  public:
    void open(std::int32_t tie, const text_encoding& usual, std::uint32_t message); // a mark counts at position 0
    const text_encoding& encoding() const { return encoding_; }
    bool ended() const { return ended_ && unused_ == 0; }
    bool reads(std::uint64_t tie_identity) const { return tie_ == tie_identity; }

    bool read(text_buffer& text);            // appends what comes next, if anything; false when that cannot be decoded
    void give_back(std::string_view unread); // whoever reads the tie next begins with this rest of the text

  private:
    void read_bytes(text_buffer& bytes, std::size_t count);
    void keep(std::string_view unused);

    text_encoding encoding_;
    std::uint64_t tie_ = 0;
    std::uint32_t message_ = 0, portion_ = 0;
    std::uint64_t left_ = 0;
    std::size_t unused_ = 0; // bytes that were read and not decoded; the first of them wait here
    char waiting_[longest_utf8] = {};
    bool ended_ = false;
};

// Both answer the number of bytes written. An empty file gets the encoding's mark.
std::size_t tf_tie_begin_output(nf_tie_record& tie, const text_encoding& encoding);
std::size_t tf_tie_write(nf_tie_record& tie, std::string_view text, const text_encoding& encoding,
                         std::uint32_t untranslatable);

} // namespace zalvor
