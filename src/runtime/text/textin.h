// Redirected text in whatever encoding it comes, as UTF-8 with LF at the line ends.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace zalvor {

class rt_text_input {
  public:
    enum class encoding : std::uint8_t { utf8, utf16_little, utf16_big, utf32_little, utf32_big };

    // Only files begin with a mark of their encoding; pipes are read as UTF-8.
    explicit rt_text_input(bool may_have_mark) : looks_for_mark_(may_have_mark) {}

    void select(encoding of_what_follows) { encoding_ = of_what_follows; }
    void feed(std::string_view bytes, std::string& text); // appends what has come whole
    void finish(std::string& text);                       // and the rest, at the end of the input

  private:
    void find_mark(bool at_end);
    bool next(char32_t& c, bool at_end);
    bool next_unit(char32_t& unit, unsigned bytes, bool big);
    void convert(std::string& text, bool at_end);

    std::string bytes_;
    std::size_t at_ = 0;
    encoding encoding_ = encoding::utf8;
    bool looks_for_mark_;
    bool after_return_ = false; // the LF after a CR belongs to it
};

} // namespace zalvor
