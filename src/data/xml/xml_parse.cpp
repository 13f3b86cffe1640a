// One pass over XML text that checks its form and hands its items to the rows.
#include "codes/messages/text_messages.h"
#include "data/text/utf8_text.h"
#include "data/xml/xml_chars.h"
#include "data/xml/xml_rows.h"
#include "memory/heap/long_work.h"
#include "runtime/text/text.h"

namespace zalvor {

namespace {

// Only sets how many rows are reserved at the start; the number of rows is not bound by it.
constexpr std::size_t usual_row_bytes = 16;

// Any other name counts as unknown, even one that the text declares, because declarations are
// passed over or kept as text but not interpreted.
constexpr struct {
    std::string_view name;
    char meaning;
} known_entities[] = {{"amp", '&'}, {"lt", '<'}, {"gt", '>'}, {"quot", '"'}, {"apos", '\''}};

class xml_parser {
  public:
    xml_parser(std::string_view text, const xml_options& options)
        : text_(text), at_(text.begin()), end_(at_ + xml_char_prefix(text, options)), options_(options),
          rows_(options, text.size() / usual_row_bytes) {}

    // Each round takes what stands before the next < and then one piece of markup. Within an
    // element that is data, outside only white space may stand there. The loop ends at end_, which
    // may be a forbidden character instead of the end of the text, hence the two tests behind it.
    held xml_tokenise() {
        for (;;) {
            ws_work_on();
            rows_.open().empty() ? skip_white() : xml_text();
            if (at_ == end_) break;
            // Reached only outside elements, since xml_text stops at nothing but a < or the end.
            if (!take('<')) xml_parse_error(why::xml_orphaned_data);
            xml_markup();
        }
        if (!rows_.open().empty() || end_ != text_.end()) xml_parse_error(why::xml_tag_imbalance);
        return rows_.finish();
    }

  private:
    std::string_view rest() const { return {at_, end_}; }
    // Zero can only mean the end, because xml_char_prefix lets no zero byte into the range.
    char peek() const { return at_ != end_ ? *at_ : '\0'; }
    bool take(char wanted) { return peek() == wanted && (++at_, true); }
    bool take(std::string_view wanted) { return rest().starts_with(wanted) && (at_ += wanted.size(), true); }
    void require(char wanted, std::uint32_t message) {
        if (!take(wanted)) xml_parse_error(message);
    }

    void skip_white() { at_ = without_leading(rest(), options_.white()).begin(); }

    std::string_view xml_read_name(std::uint32_t if_empty) {
        const std::string_view name(at_, xml_name_prefix(rest()));
        if (name.empty()) xml_parse_error(if_empty);
        at_ = name.end();
        return name;
    }

    void xml_text() {
        for (;;) {
            const char* const start = at_;
            at_ = find_byte(at_, end_, [](auto b) { return (b == '<') | (b == '&') | (b == '>'); });
            const std::string_view run(start, at_);
            rows_.data.put(run);
            // Looks at this run and not at the gathered data, where ]] may come from references or
            // a CDATA section and is then allowed.
            if (peek() == '>' && run.ends_with("]]")) xml_parse_error(why::xml_stray_end_of_cdata);
            if (take('>'))
                rows_.data.put('>');
            else if (take('&'))
                xml_reference(rows_.data);
            else
                return;
        }
    }

    // Begins behind the &. What a reference yields goes straight to the buffer and is not read
    // again, so a < written this way opens no tag.
    void xml_reference(text_buffer& to) {
        if (take('#')) return to.put_char(character_reference());
        const std::string_view name = xml_read_name(why::xml_invalid_entity_reference);
        require(';', why::xml_invalid_entity_reference);
        for (const auto& entity : known_entities)
            if (entity.name == name) return to.put(entity.meaning);
        if (!options_.keep_unknown_entities) return to.put('?');
        to.put(xml_kept_entity);
        // at_ is already behind the semicolon, so for an unknown foo the escape character is
        // followed by foo and its semicolon.
        to.put({name.begin(), at_});
    }

    char32_t character_reference() {
        const unsigned base = take('x') ? 16 : 10;
        if (peek() == ';') xml_parse_error(why::xml_invalid_character_reference);
        std::uint64_t value = 0;
        for (; peek() != ';'; ++at_) {
            // This also stops at the end of the text, where peek gives zero, which is no digit. In
            // base 10 the letters a to f are refused as well.
            if (hex_digit_value(peek()) >= base) xml_parse_error(why::xml_unterminated_character_reference);
            // Once the value is beyond 32 bits it grows no more, so that any number of digits
            // cannot overflow the 64 bits, while the digits are still checked. For x41 the value
            // goes from 4 to 4 * 16 + 1 = 65, the letter A.
            if (value <= UINT32_MAX) value = value * base + hex_digit_value(peek());
        }
        if (value > UINT32_MAX) xml_parse_error(why::xml_invalid_character_reference);
        if (!xml_is_char(char32_t(value), options_)) xml_parse_error(why::xml_character_reference_to_invalid_character);
        ++at_;
        return char32_t(value);
    }

    void xml_markup() {
        if (take('/')) return xml_end_tag();
        if (peek() != '!' && peek() != '?') return xml_start_tag();
        // Must come before the other markup, which also begins with an exclamation mark: a CDATA
        // section is data and gets no row.
        if (take("![CDATA[")) return xml_cdata();
        const char* const start = at_;
        const std::uint8_t type = comment_or_other_markup();
        // The text kept has neither the opening < nor the closing >. Markup that is not kept is
        // still checked for its form, but does not divide the data: a and c around a dropped
        // comment become the one text ac.
        if (options_.keep_markup) rows_.add_markup({start, at_}, type);
        ++at_;
    }

    std::uint8_t comment_or_other_markup() {
        if (take("!--")) return xml_comment();
        return take('?') ? xml_proc_instruction() : declaration();
    }

    void xml_start_tag() {
        const std::string_view name = xml_read_name(why::xml_invalid_tag_name);
        // Begins as the mode of the enclosing element and may be changed by xml:space. It is kept
        // apart until the row is opened, because the text before this tag still waits and is to be
        // trimmed in the old mode.
        xml_whitespace mode = rows_.mode();
        while (skip_white(), peek() != '/' && peek() != '>') xml_attribute(mode);
        const bool is_empty = take('/');
        require('>', why::xml_closing_bracket_expected);
        // The attributes were handed over before this, and the new row collects them.
        rows_.open_element_row(name, mode);
        if (is_empty) rows_.close_element();
    }

    void xml_attribute(xml_whitespace& mode) {
        const std::string_view name = xml_read_name(why::xml_attribute_or_end_of_tag_expected);
        skip_white();
        require('=', why::xml_equals_sign_expected);
        skip_white();
        xml_attribute_value();
        if (name == xml_space_attribute) {
            const auto asked = xml_space_mode(value_.view(), options_);
            if (!asked) xml_parse_error(why::xml_invalid_character_in_attribute_value);
            mode = *asked;
        }
        // The closing quote is passed only now, so that an error about the value is placed at it.
        ++at_;
        rows_.add_attribute(name, value_.view());
    }

    void xml_attribute_value() { // up to its closing quote
        // Signed, as the bytes are that find_byte compares with it.
        const signed char quote = peek();
        if (!take('"') && !take('\'')) xml_parse_error(why::xml_attribute_value_must_start_with_quote);
        // Each round adds plain text and then the reference that stopped it. Only bytes of the
        // text are compared with the quote, so a quote that comes from a reference does not end
        // the value.
        for (value_.clear();; xml_reference(value_)) {
            const char* const start = at_;
            at_ = find_byte(at_, end_, [=](auto b) { return (b == quote) | (b == '&') | (b == '<'); });
            value_.put({start, at_});
            if (peek() == quote) return;
            require('&', at_ == end_ ? why::xml_unterminated_attribute_value : why::xml_less_sign_in_attribute_value);
        }
    }

    void xml_end_tag() {
        const std::string_view name = xml_read_name(why::xml_invalid_tag_name);
        // Only the innermost open element may be closed, and its name must agree byte for byte.
        if (rows_.open().empty() || rows_.open().back().name != name) xml_parse_error(why::xml_tag_mismatch);
        skip_white();
        require('>', why::xml_closing_bracket_expected);
        rows_.close_element();
    }

    std::string_view take_through(std::string_view closing, std::uint32_t if_missing) { // answers what lies before it
        // If closing is not found, before is all that is left and at_ comes to end_. When that is
        // short of the text's end, a forbidden character is to blame and is reported with its
        // position.
        const std::string_view before = rest().substr(0, rest().find(closing));
        at_ = before.end();
        if (take(closing)) return before;
        if (end_ != text_.end()) xml_parse_error(why::xml_invalid_character);
        err_signal(err::domain, if_missing); // unterminated comments and CDATA sections are reported without a position
    }

    void xml_cdata() {
        if (rows_.open().empty()) xml_parse_error(why::xml_orphaned_data);
        // Goes in as it stands, with no look at & or <, and joins the text on either side.
        rows_.data.put(take_through("]]>", why::xml_unterminated_cdata));
    }

    // These three stop at their last >.

    std::uint8_t xml_comment() {
        // The first double hyphen must be the closing one, so the next character has to be >.
        take_through("--", why::xml_unterminated_comment);
        if (at_ == text_.end()) err_signal(err::domain, why::xml_unterminated_comment);
        if (peek() != '>') xml_parse_error(why::xml_double_hyphen_in_comment);
        return xml_type::comment;
    }

    std::uint8_t xml_proc_instruction() {
        const char* const start = at_;
        // A > ends the instruction only right behind a question mark. The test against start keeps
        // the opening question mark from serving as the closing one too.
        while (find_closing_bracket(why::xml_unterminated_processing_instruction), at_ == start || at_[-1] != '?')
            ++at_;
        return xml_type::instruction;
    }

    std::uint8_t declaration() {
        find_closing_bracket(why::xml_unterminated_markup);
        return xml_type::declaration;
    }

    void find_closing_bracket(std::uint32_t if_missing) { // outside quotes and inner brackets
        char quote = 0;
        // Each inner < raises the depth and its > lowers it again; a > at depth 0 is the closing
        // one. In !DOCTYPE a [<!ENTITY b '>'>]> the quoted > is passed over, the next takes the
        // depth from 1 to 0, and the last one ends the search.
        for (std::size_t depth = 0; at_ != end_; ++at_)
            if (quote != 0)
                quote = *at_ == quote ? 0 : quote;
            else if (*at_ == '"' || *at_ == '\'')
                quote = *at_;
            else if (*at_ == '<')
                ++depth;
            else if (*at_ == '>' && depth-- == 0)
                return;
        xml_parse_error(if_missing);
    }

    // Errors are at the character that comes next.

    std::u16string position() const {
        // Counts include the character at which the error lies, so the first character has number
        // 1. If it is the text's last one, the message says end of text.
        const char* after = at_;
        if (after != text_.end()) utf8_next(after);
        const std::size_t read = utf8_length({text_.begin(), after});
        if (read == 1) return u" at start of text";
        if (after == text_.end()) return u" at end of text";
        std::size_t line = 1, column = 0;
        for (const char* at = text_.begin(); at != after; ++at)
            if (*at == '\r' || *at == '\n')
                line += *at == '\r' || at == text_.begin() || at[-1] != '\r', column = 0;
            else
                column += !is_continuation(*at);
        return rt_qprintf(u" at character %lu (line %lu, column %lu)", read, line, column);
    }

    // Names the innermost open element and, if all is set, counts the others: with a, b and c open
    // it expects the end of c and 2 further closing tags. A name of more than 255 characters
    // leaves the hint out.
    std::u16string expected_tags(bool all) const {
        constexpr std::size_t longest_shown = 255;
        const std::size_t open = rows_.open().size();
        if (open == 0) return u"; none expected";
        const std::string_view name = rows_.open().back().name;
        if (utf8_length(name) > longest_shown) return {};
        std::u16string text = u"; expected </" + utf16_from_utf8(name) + u">";
        if (all && open > 1) text += rt_qprintf(u" and %lu further closing tag%ls", open - 1, open > 2 ? u"s" : u"");
        return text;
    }

    [[noreturn]] void xml_parse_error(std::uint32_t message) const {
        // Parsing that stops at a forbidden character fails with whatever message was due there,
        // so the message is replaced. This comes before the test for tags, so no expected tag is
        // named then.
        if (at_ == end_ && end_ != text_.end()) message = why::xml_invalid_character;
        const bool about_tags = message == why::xml_tag_mismatch || message == why::xml_tag_imbalance;
        err_signal(err::domain, message,
                   position() + (about_tags ? expected_tags(message == why::xml_tag_imbalance) : u""));
    }

    const std::string_view text_;
    const char* at_;
    // Computed from at_, which must stay declared before it, as members are initialised in the
    // order of their declaration.
    const char* const end_; // of the text, or the first character that XML forbids
    const xml_options& options_;
    xml_rows rows_;
    // Used again for each attribute, so a view of it holds only until the next value is read.
    text_buffer value_;
};

} // namespace

held xml_parse(std::string_view utf8, const xml_options& options) {
    constexpr std::size_t usual_growth = 6;
    expect_pockets(usual_growth * utf8.size());
    return xml_parser(utf8, options).xml_tokenise();
}

} // namespace zalvor
