/*
 * Turns a transformation string into a list of pieces, and writes those pieces out for a match.
 * The parser reads the string once and refuses bad syntax with a DOMAIN ERROR. It knows no
 * pattern, so whether a subpattern exists is settled only when the pieces are applied. Applying
 * takes the text of a piece from the piece itself or from the block, changes its case if asked,
 * and appends it to the buffer.
 */
#include "data/regex/rx_transform.h"

#include "codes/err.h"
#include "codes/messages/text_messages.h"
#include "data/text/utf8_text.h"
#include "runtime/text/casemap.h"

namespace zalvor {

namespace {

using kind = rx_piece::kind;
using case_mapping = char32_t (*)(char32_t);

[[noreturn]] void refuse(std::uint32_t message) { err_signal(err::domain, message); }

class transformation_parser {
  public:
    explicit transformation_parser(std::string_view text) : at_(text.begin()), end_(text.end()) {}

    rx_transformation parse() {
        while (at_ != end_) switch (const char32_t c = next()) {
            case '%': pieces_.push_back({kind::block, {}}); break;
            case '&': add_subpattern(0, nullptr); break;
            case '\\': escape(); break;
            default: add_char(c);
            }
        return std::move(pieces_);
    }

  private:
    char32_t next() {
        if (at_ == end_) refuse(why::unterminated_sequence_in_transformation);
        return utf8_next(at_);
    }

    // Characters in a row share one piece: a%bc becomes the text a, the block, and the text bc.
    void add_char(char32_t c) {
        if (pieces_.empty() || pieces_.back().what != kind::text) pieces_.emplace_back();
        utf8_append(pieces_.back().text, c);
    }
    void add_subpattern(int number, case_mapping change) { pieces_.push_back({kind::numbered, {}, number, change}); }

    static case_mapping mapping_of(char32_t letter) { // none: it is no such letter
        switch (letter) {
        case 'u': return case_upper;
        case 'l': return case_lower;
        case 'f': return case_fold;
        default: return nullptr;
        }
    }

    void escape() {
        char32_t c = next();
        const case_mapping change = mapping_of(c);
        if (change) c = next();
        if (is_decimal_digit(c)) return add_subpattern(int(c - '0'), change);
        switch (c) {
        case '%': return change ? pieces_.push_back({kind::block, {}, 0, change}) : add_char(c);
        case '&': return change ? add_subpattern(0, change) : add_char(c);
        case '(': return add_subpattern(number(), change);
        case '<': return pieces_.push_back({kind::named, name(), 0, change});
        case 'x': return add_char(change ? change(code_point()) : code_point());
        case '\\': return add_char(c);
        case 'n': return add_char('\n');
        case 'r': return add_char('\r');
        default: refuse(why::invalid_escape_sequence_in_transformation);
        }
    }

    int number() {
        int n = 0;
        for (char32_t c; (c = next()) != ')';) {
            if (!is_decimal_digit(c)) refuse(why::invalid_number_in_transformation);
            // The cap keeps a long run of digits from overflowing: for \(123) n goes 1, 12, 64,
            // and further digits leave it at 64, which is refused below.
            n = std::min(10 * n + int(c - '0'), rx_match::most_pairs);
        }
        if (n == rx_match::most_pairs) refuse(why::subpattern_out_of_range_in_transformation);
        return n;
    }

    std::string name() {
        constexpr std::size_t longest = 32;
        std::string text;
        // The test for 0x80 comes first because std::isalnum is defined only for values that fit
        // an unsigned char.
        for (char32_t c; (c = next()) != '>'; text += char(c))
            if (c >= 0x80 || (c != '_' && !std::isalnum(int(c))) || text.size() == longest)
                refuse(why::invalid_subpattern_name_in_transformation);
        if (text.empty()) refuse(why::name_expected_in_brackets_in_transformation);
        return text;
    }

    char32_t code_point() {
        if (next() != '{') refuse(why::invalid_escape_sequence_in_transformation);
        char32_t value = 0, c = next();
        // The first character must be a digit too, so {} is refused. Testing the value after each
        // digit keeps the next multiplication from overflowing.
        do {
            value = 16 * value + hex_digit_value(c);
            if (hex_digit_value(c) == no_digit || value > last_unicode) refuse(why::invalid_hexadecimal_codepoint);
        } while ((c = next()) != '}');
        return value;
    }

    const char *at_, *end_;
    rx_transformation pieces_;
};

std::string_view text_of(const rx_piece& piece, std::string_view block, const rx_match& match,
                         const rx_pattern* pattern) {
    switch (piece.what) {
    case kind::text: return piece.text;
    case kind::block: return block;
    case kind::numbered:
        // When (a)|(b) matches b, \1 is unset and gives nothing. When it matches a, pairs is 2 and
        // \2 is refused.
        if (piece.number >= match.pairs) refuse(why::subpattern_out_of_range_in_transformation);
        return match.in(block, piece.number);
    case kind::named: break;
    }
    const int number = pattern->subpattern_number(piece.text);
    if (number < 0 || number >= match.pairs)
        err_signal(err::domain, why::invalid_subpattern_name, utf16_from_utf8(piece.text));
    return match.in(block, number);
}

} // namespace

rx_transformation rx_transform_parse(std::string_view text, bool literal) {
    if (literal) return {{kind::text, std::string(text)}};
    return transformation_parser(text).parse();
}

void rx_apply_transform(const rx_transformation& pieces, std::string_view block, const rx_match& match,
                        const rx_pattern* pattern, text_buffer& out) {
    for (const rx_piece& piece : pieces) {
        const std::string_view text = text_of(piece, block, match, pattern);
        // Case mappings work on code points, so only pieces that need one are decoded; the others
        // are copied as bytes.
        if (!piece.change_case)
            out.put(text);
        else
            for (const char* at = text.begin(); at != text.end();) out.put_char(piece.change_case(utf8_next(at)));
    }
}

} // namespace zalvor
