/*
 * Reads the text in one pass by recursive descent and reports each setting to the listener as soon
 * as its value is complete, without building a tree. A single position moves through the text; the
 * readers look one or two characters ahead and leave it just behind what they took. Lesser
 * problems are reported and reading goes on, while a fatal one is reported first and then thrown
 * as config_fault. What was defined before a fault has therefore already reached the listener.
 */
#include "runtime/settings/config_parser.h"

#include "runtime/settings/settings.h"
#include "runtime/text/code_points.h"
#include "runtime/text/unicode.h"
#include "runtime/text/utf.h"

#include <map>
#include <utility>

namespace zalvor {

namespace {

// Bounds the recursion of define_member, and so the stack: 16 objects may nest inside `settings`,
// a 17th fails.
constexpr unsigned deepest_object = 16;
// Stands above every real character, so `c >= end_of_file` keeps it away from the category lookup.
// It cannot come from the text, as peek_at refuses what is no Unicode scalar.
constexpr char32_t end_of_file = invalid_char - 1;

bool is_line_end(char32_t c) { return c == '\n' || c == '\r' || c == 0x2028 || c == 0x2029; }
// 0xFEFF counts as blank, so a byte order mark at the start of a file does no harm.
bool is_blank(char32_t c) {
    return c == '\t' || c == '\v' || c == '\f' || c == ' ' || c == 0xA0 || c == 0xFEFF ||
           (c < end_of_file && uc_general_category(c) == uc_category::Zs);
}
bool is_hex_digit(char32_t c) { return is_digit(c) || (c >= 'a' && c <= 'f') || (c >= 'A' && c <= 'F'); }

// The range test relies on the letter categories standing together in uc_category, from Lu to Lo.
bool starts_name(char32_t c) {
    if (c == '$' || c == '_') return true;
    if (c >= end_of_file) return false;
    const uc_category k = uc_general_category(c);
    return (k >= uc_category::Lu && k <= uc_category::Lo) || k == uc_category::Nl;
}
bool continues_name(char32_t c) {
    if (starts_name(c) || c == 0x200C || c == 0x200D) return true;
    if (c >= end_of_file) return false;
    const uc_category k = uc_general_category(c);
    return k == uc_category::Mn || k == uc_category::Mc || k == uc_category::Nd || k == uc_category::Pc;
}

// Keeps a reference to the listener and pointers into the text, so both must outlive it. One
// object serves one call of parse.
class config_parser {
    const config_listener& listener;
    const char* at;
    const char* const end;
    unsigned line = 1;

    void complain(config_trouble how_bad, const std::string& message) { listener.complain(how_bad, message, line); }
    [[noreturn]] void fail(const std::string& message) {
        complain(config_trouble::fatal, message);
        throw config_fault();
    }
    [[noreturn]] void fail_expected(const std::string& what) { fail("expected " + what); }

    // Moves `position` past the character it returns, or leaves it at the end of the text. Given
    // `at` itself it consumes; given a copy it merely looks ahead.
    char32_t peek_at(const char*& position) {
        if (position == end) return end_of_file;
        const char32_t c = rt_utf8_decode(position, end);
        if (c == 0 || !is_unicode_scalar(c)) fail("invalid character");
        return c;
    }
    char32_t peek() {
        const char* position = at;
        return peek_at(position);
    }
    char32_t peek_second() {
        const char* position = at;
        return peek_at(position) == end_of_file ? end_of_file : peek_at(position);
    }
    char32_t next() {
        const char32_t c = peek_at(at);
        if (c == end_of_file) fail("unexpected end of file");
        // Counting '\n' alone makes "\r\n" one line.
        line += c == '\n';
        return c;
    }
    bool take(char32_t c) {
        if (peek() != c) return false;
        next();
        return true;
    }

    void skip_blanks() {
        for (;;) {
            const char32_t c = peek();
            if (is_blank(c) || is_line_end(c))
                next();
            else if (c == '/' && peek_second() == '/')
                while (peek() != end_of_file && !is_line_end(peek())) next();
            else if (c == '/' && peek_second() == '*')
                skip_comment();
            else
                return;
        }
    }
    void skip_comment() {
        next(), next();
        for (char32_t before = 0, c;; before = c) {
            if (peek() == end_of_file) fail("unterminated comment");
            c = next();
            if (before == '*' && c == '/') return;
        }
    }

    char32_t read_hex(int digits) {
        char32_t value = 0;
        for (; digits > 0; --digits) {
            const char32_t c = next();
            if (!is_hex_digit(c)) fail("invalid hex character");
            // Setting bit 0x20 turns a capital into its small letter, so 'B' and 'b' both give 11;
            // "4F" becomes 4 * 16 + 15 = 79.
            value = value * 16 + (is_digit(c) ? c - '0' : (c | 0x20) - 'a' + 10);
        }
        return value;
    }
    char32_t read_unicode_escape() {
        const char32_t high = read_hex(4);
        if (is_low_surrogate(high)) fail("invalid surrogate in hex value");
        if (!is_high_surrogate(high)) return high;
        if (!take('\\') || !take('u')) fail_expected("\\u");
        const char32_t low = read_hex(4);
        if (!is_low_surrogate(low)) fail("invalid surrogate in hex value");
        return join_surrogates(high, low);
    }

    // A \[ in a value keeps its backslash: the [ that it guards starts no reference.
    std::string read_string(bool is_value = false) {
        const char32_t quote = next();
        std::string result;
        // A quote after a backslash is taken inside the loop, so this test does not see it and the
        // string goes on.
        for (char32_t c; (c = next()) != quote;) {
            if (is_line_end(c)) fail("missing string delimiter");
            if (c != '\\') {
                utf8_append(result, c);
                continue;
            }
            c = next();
            // A backslash at the end of a line continues the string and adds nothing; "\r\n" is
            // passed as one line end.
            if (is_line_end(c)) {
                if (c == '\r') take('\n');
                continue;
            }
            // The two lists run in parallel: 'n' is at 2 in the first, and '\n' at 2 in the
            // second. Other characters without a rule below stand for themselves.
            constexpr std::u32string_view letters = U"bfnrtv", controls = U"\b\f\n\r\t\v";
            if (const auto k = letters.find(c); k != letters.npos)
                c = controls[k];
            else if (c == 'x' || c == 'u') {
                c = c == 'x' ? read_hex(2) : read_unicode_escape();
                // Keeps \x00 from bringing in the zero character that peek_at refuses in plain
                // text.
                if (c == 0) fail("invalid character");
            } else if (is_digit(c))
                fail("invalid escape sequence");
            else if (c == '[' && is_value)
                result += '\\';
            utf8_append(result, c);
        }
        return result;
    }
    bool at_string() { return peek() == '"' || peek() == '\''; }

    // Also takes the colon and the blanks around it, so the caller stands at the value.
    std::string read_name() {
        std::string name;
        if (at_string()) {
            name = read_string();
            if (name.empty()) complain(config_trouble::error, "empty name");
        } else {
            if (!starts_name(peek())) fail("invalid name");
            while (continues_name(peek())) utf8_append(name, next());
        }
        skip_blanks();
        if (!take(':')) fail_expected("':'");
        skip_blanks();
        return name;
    }

    // Checks the form but returns the text as written, sign and all; 0x1F stays "0x1F".
    std::string read_number() {
        const char* const start = at;
        const bool is_signed = take('+') || take('-');
        const char* const digits = at;
        if (take('0') && (peek() | 0x20) == 'x') {
            next();
            while (is_hex_digit(peek())) next();
        } else {
            // `at` has moved past `digits` only if a 0 was taken, so 012 is refused while 0 and
            // 0.5 pass.
            if (at != digits && is_digit(peek())) fail("invalid number");
            while (is_digit(peek())) next();
            if (take('.'))
                while (is_digit(peek())) next();
            // With nothing taken, a sign makes it a bad number; without one it was no number at
            // all, as with a bare word such as true.
            if (at == digits) fail(is_signed ? "invalid number" : "invalid value");
            if ((peek() | 0x20) == 'e') {
                next();
                if (!take('+')) take('-');
                if (!is_digit(peek())) fail("invalid number");
                while (is_digit(peek())) next();
            }
        }
        // A number must end here, so a size such as 64M has to be written as a string.
        const char32_t after = peek();
        if (!is_blank(after) && !is_line_end(after) && after != ',' && after != '}' && after != ']' &&
            after != end_of_file)
            fail("invalid number");
        return std::string(start, at);
    }

    // Calls read_item for each item up to the closing character; a comma may stand before it.
    template <class F> void read_list(char32_t closing, F read_item) {
        // The caller has seen the opening bracket, and it is passed here. Testing for the closing
        // one before each item allows both an empty list and a comma after the last item.
        next();
        for (skip_blanks(); !take(closing); skip_blanks()) {
            read_item();
            skip_blanks();
            if (!take(',') && peek() != closing)
                fail(std::string("expected ',' or '") + static_cast<char>(closing) + '\'');
        }
    }

    std::string read_array(const config_name& name) {
        static const std::map<std::string, char> separators = {{"wspath", ';'}, {"wsext", ':'}, {"cfext", ':'}};
        const auto separator = separators.find(name.folded);
        // Reading continues after this error, so that later problems in the file are reported too.
        if (separator == separators.end())
            complain(config_trouble::error, "array value for \"" + name.raw + "\" not permitted");
        std::string joined;
        bool first = true;
        read_list(']', [&] {
            if (!at_string()) fail("string expected");
            // A flag, not the emptiness of `joined`, tells the first item: ['', '.x'] for WSEXT
            // must give ":.x", where the empty extension counts.
            if (!std::exchange(first, false) && separator != separators.end()) joined += separator->second;
            joined += read_string(true);
        });
        return joined;
    }

    std::string read_value(const config_name& name) {
        if (at_string()) return read_string(true);
        return peek() == '[' ? read_array(name) : read_number();
    }

    void define_member(const config_name* parent, unsigned depth) {
        config_name name;
        name.raw = read_name();
        name.folded = cfg_fold_name(name.raw);
        // The folded and raw paths grow side by side. An object itself defines nothing; its
        // members carry its name as a prefix.
        if (parent) name = {parent->folded + '\\' + name.folded, parent->raw + '\\' + name.raw};

        if (peek() == '{') {
            if (depth > deepest_object) fail("namespaces nested too deeply");
            read_list('}', [&] { define_member(&name, depth + 1); });
            return;
        }
        std::string value = read_value(name);
        listener.define(name, std::move(value), line);
    }

    std::string read_extend() {
        if (!at_string()) fail("string expected");
        const std::string name = read_string();
        for (const char c : name) {
            // The cast matters where char is signed: bytes of UTF-8 above 0x7F would be negative
            // there and pass for control characters.
            if (static_cast<unsigned char>(c) < ' ') fail("invalid character in filename");
            if (std::string_view("\"*<>?|").find(c) != std::string_view::npos)
                fail(std::string("invalid character in filename: '") + c + '\'');
            if (c == '\\') fail("'\\' in filename - use '/'");
        }
        return name;
    }

  public:
    // `end` is computed from `at`, so `at` must stay declared before it.
    config_parser(std::string_view text, const config_listener& whom)
        : listener(whom), at(text.data()), end(at + text.size()) {}

    // Returns the name after `extend` without opening it; the caller does that once this text is
    // done, so its place among the members makes no difference. A text of blanks and comments is
    // valid and extends nothing.
    std::optional<std::string> parse() {
        std::optional<std::string> extended;
        bool has_settings = false;
        skip_blanks();
        if (peek() == end_of_file) return extended;
        if (peek() != '{') fail_expected("'{'");
        read_list('}', [&] {
            const std::string name = read_name(), folded = cfg_fold_name(name);
            if (folded == "settings") {
                // Members of a repeated `settings` are still read and reported, whereas a second
                // `extend` is fatal.
                if (std::exchange(has_settings, true)) complain(config_trouble::warning, "repeated \"" + name + '"');
                if (peek() != '{') fail_expected("'{'");
                read_list('}', [&] { define_member(nullptr, 1); });
            } else if (folded == "extend") {
                if (extended) fail("repeated \"" + name + '"');
                extended = read_extend();
            } else
                fail("unexpected name: \"" + name + '"');
        });
        skip_blanks();
        if (peek() != end_of_file) fail("trailing characters beyond end of object");
        return extended;
    }
};

} // namespace

std::optional<std::string> cfg_parse_config(std::string_view text, const config_listener& listener) {
    return config_parser(text, listener).parse();
}

} // namespace zalvor
