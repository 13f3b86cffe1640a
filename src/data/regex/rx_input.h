// The input of ⎕R and ⎕S as blocks of UTF-8: its lines, or the whole of it.
#pragma once

#include "data/regex/rx_options.h"
#include "data/text/tie_text.h"

namespace zalvor {

// Holds numbers only, so that it may wait in a frame. The text lies in the caller's slot, as a vector of bytes: all of
// an array, and of a file as much as has been read and not searched.
class rx_input {
  public:
    // A pattern is sought by a library that takes only valid Unicode; a literal search takes any text.
    void open(held source, const rx_options& options, bool literal, slot& text);
    bool next_block(const rx_options& options, slot& text); // false: there is none

    std::string_view block(const slot& text) const { return {text->data<char>() + start_, size_}; } // until it moves
    line_ending ending() const { return ending_; }                                                  // of the block
    bool is_simple() const { return simple_; } // one character vector: ⎕R answers one, too
    bool reads(std::uint64_t tie_identity) const { return file_.reads(tie_identity); }
    text_encoding encoding() const { return from_file_ ? file_.encoding() : text_encoding{encoding_code::utf8}; }
    std::string_view rest(const slot& text) const { return {text->data<char>() + next_, text->item_count() - next_}; }

  private:
    void install(text_buffer& utf8, const rx_options& options, slot& text);
    void read_more(const rx_options& options, slot& text);

    tie_reader file_;
    std::size_t start_ = 0, size_ = 0, next_ = 0;
    line_ending ending_ = line_ending::none;
    bool from_file_ = false, simple_ = false, literal_ = false, began_ = false;
};

} // namespace zalvor
