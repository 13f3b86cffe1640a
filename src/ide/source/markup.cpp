/*
 * Gives each character of a JSON or XML text a colour, and indents JSON by its brackets. Both
 * colourings join the lines into one text, colour that, and cut the codes back into lines, so
 * tokens may cross line ends. For JSON, the reader splits the text into tokens without gaps, the
 * shape folds finished objects and arrays into single values, and the tokens left over turn into
 * errors. Indentation relies on these final colours, so that only brackets still coloured as marks
 * count.
 */
#include "ide/source/markup.h"

#include "runtime/text/unicode.h"

#include <algorithm>
#include <string>

namespace zalvor {

namespace {

std::u32string joined(const text_lines& lines, std::u32string_view separator) {
    std::u32string text;
    for (int line = 0; line < lines.count(); ++line) text.append(lines.text(line)).append(separator);
    return text;
}

// The codes must come from text joined with a separator of the same length, which stands behind
// the last line, too. Lines ab and an empty one, joined by one character, make 4 codes: 0 and 1 go
// to the first line, 2 is skipped, the second line gets none, and 3 is skipped.
markup_codes cut_into_lines(const std::vector<colour_code>& codes, const text_lines& lines, std::size_t separator) {
    markup_codes cut;
    auto at = codes.begin();
    for (int line = 0; line < lines.count(); ++line) {
        cut.emplace_back(at, at + lines.length(line));
        at += lines.length(line) + separator;
    }
    return cut;
}

bool is_hex_digit(char32_t c) { return is_digit(c) || (c >= U'a' && c <= U'f') || (c >= U'A' && c <= U'F'); }
bool is_letter(char32_t c) { return (c >= U'a' && c <= U'z') || (c >= U'A' && c <= U'Z'); }
bool is_space(char32_t c) { return c == U' ' || c == U'\t' || c == U'\n' || c == U'\r' || c == 0x2028 || c == 0x2029; }

// A text, and how far its pieces go from a given place.
struct reader {
    std::u32string_view text;

    // Zero behind the end lets callers look ahead without a bounds test, since no character they
    // compare with is zero.
    char32_t at(std::size_t i) const { return i < text.size() ? text[i] : 0; }
    template <class OF> std::size_t run(std::size_t from, OF of) const { // its end
        while (from < text.size() && of(text[from])) ++from;
        return from;
    }
    bool holds(std::size_t from, std::u32string_view word) const { return text.substr(from).starts_with(word); }
};

struct json_token {
    std::size_t start, end;
    colour_code code;
};

class json_reader : reader {
    std::size_t last_comment_end_; // nobody looks for one behind it

  public:
    explicit json_reader(std::u32string_view all) : reader{all}, last_comment_end_(all.rfind(U"*/")) {}

    std::vector<json_token> tokens() const {
        std::vector<json_token> all;
        for (std::size_t start = 0; start < text.size();) {
            // Every token has at least one character and begins where the last one ended, which
            // the colouring needs to fill its codes without holes. A character that starts nothing
            // becomes an error token of its own.
            const std::size_t end = std::max(token_end(start), start + 1);
            all.push_back({start, end, code_of(start, end)});
            start = end;
        }
        return all;
    }

  private:
    colour_code code_of(std::size_t start, std::size_t end) const {
        // Has to come first: a colon without a key before it would otherwise pass for a key by its
        // last character, and a lone quote for a string.
        if (token_end(start) == start) return colour_code::json_error;
        const char32_t last = text[end - 1]; // tells the kind, like the y of Infinity and the l of null
        if (last == U':') return colour_code::json_key;
        if (last == U'"' || last == U'\'') return colour_code::json_text;
        if (is_digit(last) || last == U'y' || last == U'N' || last == U'.') return colour_code::json_number;
        if (last == U'e') return colour_code::json_boolean;
        if (last == U'l') return colour_code::json_null;
        if (is_space(last)) return colour_code::json_blank;
        return is_mark(last) ? colour_code::json_mark : colour_code::json_error;
    }

    static bool is_mark(char32_t c) { return std::u32string_view(U",{}[]").find(c) != std::u32string_view::npos; }

    std::size_t token_end(std::size_t start) const { // the start: nothing that belongs into JSON begins there
        const char32_t c = text[start];
        if (is_mark(c)) return start + 1;
        if (c == U'"' || c == U'\'') {
            const std::size_t end = string_end(start);
            // A broken string makes only its quote an error, and reading goes on behind that. A
            // whole one takes in the blanks, comments and colon that follow, so "a" : is one key
            // token.
            return end == start ? start : with_colon(end, end);
        }
        const auto goes_on = [](char32_t l) {
            return is_letter(l) || is_digit(l) || l == U'_' || l == U'$' || l > 0x7F;
        };
        const std::size_t name_end = is_digit(c) ? start : run(start, goes_on);
        // Tried before numbers and words, so that null: and Infinity: become keys. Without a colon
        // the name counts for nothing here, and true goes on to the words below.
        if (const std::size_t key = with_colon(name_end, start); name_end > start && key > start) return key;
        if (const std::size_t number = number_end(start); number > start) return number;
        for (const std::u32string_view word : {U"true", U"false", U"null"})
            if (holds(start, word)) return start + word.size();
        return blanks_end(start);
    }

    std::size_t with_colon(std::size_t from, std::size_t otherwise) const {
        const std::size_t colon = blanks_end(from);
        return at(colon) == U':' ? colon + 1 : otherwise;
    }

    std::size_t blanks_end(std::size_t from) const { // with comments
        for (;;) {
            const std::size_t start = from;
            from = run(from, is_space);
            if (holds(from, U"//")) from = run(from, [](char32_t c) { return c != U'\n' && c != U'\r'; });
            const bool has_end = last_comment_end_ != text.npos && from + 2 <= last_comment_end_;
            if (has_end && holds(from, U"/*")) from = text.find(U"*/", from + 2) + 2;
            if (from == start) return from;
        }
    }

    std::size_t string_end(std::size_t start) const {
        const char32_t quote = text[start];
        std::size_t i = start + 1;
        for (; i < text.size() && text[i] != quote; ++i) {
            if (text[i] < U' ') return start;
            if (text[i] != U'\\') continue;
            int digits = at(i + 1) == U'u' ? 4 : 0;
            if (at(i + 1) == U'x') digits = 2;
            for (int d = 0; d < digits; ++d)
                if (!is_hex_digit(at(i + 2 + d))) return start;
            i += 1 + digits;
        }
        return i < text.size() ? i + 1 : start;
    }

    std::size_t number_end(std::size_t start) const {
        std::size_t at_digits = start + (at(start) == U'-' || at(start) == U'+');
        for (const std::u32string_view word : {U"Infinity", U"NaN"})
            if (holds(at_digits, word)) return at_digits + word.size();
        if (at(start) == U'0' && (at(start + 1) | 32) == U'x' && is_hex_digit(at(start + 2)))
            return run(start + 2, is_hex_digit);
        std::size_t end = run(at_digits, is_digit);
        std::size_t digits = end - at_digits;
        if (at(end) == U'.') {
            const std::size_t behind = run(end + 1, is_digit);
            // Digits on both sides of the point count together, so .5 and 5. are numbers and a
            // point alone is not. In -.5e3 this adds 3 - 1 - 1 = 1, and the exponent then takes
            // the end to 5.
            digits += behind - end - 1;
            end = behind;
        }
        if (digits == 0) return start;
        if ((at(end) | 32) == U'e') {
            const std::size_t power = end + 1 + (at(end + 1) == U'-' || at(end + 1) == U'+');
            if (is_digit(at(power))) end = run(power, is_digit);
        }
        return end;
    }
};

// What is left when each complete object or array has become a value: of [1,{"a":2}] one value, of [1,2 all four parts.
class json_shape {
    struct part {
        char32_t what; // k and v for keys and values, else the character itself
        std::size_t token;
    };
    std::vector<part> parts_;

    char32_t what(std::size_t back) const { return back < parts_.size() ? parts_[parts_.size() - 1 - back].what : 0; }

    // How many parts at the end make up an object or array, its closing bracket not among them; 0: they make none.
    std::size_t complete(char32_t opener) const {
        std::size_t back = 0;
        if (what(back) == U',') ++back;
        if (what(back) == opener) return back + 1;
        // Walks from the end to the opener by values, or by pairs of key and value, with commas
        // between. For [1,2 it meets 2, the comma, 1 and the opener, and returns 4; a key in an
        // array or an error gives 0.
        for (;; ++back) {
            if (what(back++) != U'v') return 0;
            if (opener == U'{' && what(back++) != U'k') return 0;
            if (what(back) == opener) return back + 1;
            if (what(back) != U',') return 0;
        }
    }

  public:
    void add(char32_t kind, std::size_t token) {
        char32_t opener = kind == U'}' ? U'{' : 0;
        if (kind == U']') opener = U'[';
        const std::size_t count = opener ? complete(opener) : 0;
        if (count == 0) return parts_.push_back({kind, token});
        // The opener's part stays and becomes the value, keeping the opener's token: if 3 of 6
        // parts are an opening brace, a key and a value, 6 - 3 + 1 = 4 remain. When such a value
        // is left over later, its opener alone is marked.
        parts_.resize(parts_.size() - count + 1);
        parts_.back().what = U'v';
    }

    template <class VISIT> void each_fault(VISIT visit) const { // all but one value at the start
        const bool has_value = !parts_.empty() && parts_[0].what == U'v';
        for (std::size_t i = has_value; i < parts_.size(); ++i) visit(parts_[i].token);
    }
};

char32_t kind_in_shape(const json_token& token, std::u32string_view text) {
    switch (token.code) {
    case colour_code::json_key: return U'k';
    case colour_code::json_mark: return text[token.start];
    // Matches nothing that complete looks for, so a bracket pair around an error never folds and
    // its parts are marked, too.
    case colour_code::json_error: return U'!';
    default: return U'v';
    }
}

} // namespace

markup_codes json_colour_markup(const text_lines& lines) {
    constexpr std::u32string_view line_end = U"\n";
    const std::u32string text = joined(lines, line_end);
    std::vector<json_token> tokens = json_reader(text).tokens();
    json_shape shape;
    for (std::size_t i = 0; i < tokens.size(); ++i)
        if (tokens[i].code != colour_code::json_blank) shape.add(kind_in_shape(tokens[i], text), i);
    shape.each_fault([&](std::size_t token) { tokens[token].code = colour_code::json_error; });
    std::vector<colour_code> codes;
    codes.reserve(text.size());
    // Appends up to the token's end only, so earlier codes stay and each token fills its own
    // stretch.
    for (const json_token& token : tokens) codes.resize(token.end, token.code);
    return cut_into_lines(codes, lines, line_end.size());
}

namespace {

class xml_colourer : reader {
    std::vector<colour_code> codes_;

    void paint(std::size_t from, std::size_t to, colour_code code) {
        std::fill(codes_.begin() + from, codes_.begin() + to, code);
    }

    std::size_t tagless_until_ = 0; // no tag ends before this place

    // The place behind the tag that starts with the < there, and behind the blanks that follow a tag like <br/>. The
    // start itself: it is no tag. A tag has no ! in it and doesn't end with ->, since these belong to comments.
    std::size_t tag_end(std::size_t start) {
        // Later starts before that place would scan the same characters in vain; without this, a
        // text full of < costs quadratic time.
        if (start < tagless_until_) return start;
        std::size_t i = start + 1;
        for (; i < text.size() && text[i] != U'!'; ++i)
            if (text[i] == U'>' && i > start + 1 && text[i - 1] != U'-')
                return text[i - 1] == U'/' ? run(i + 1, is_space) : i + 1;
        tagless_until_ = i;
        return start;
    }

    std::size_t string_end(std::size_t start, std::size_t limit) const {
        for (std::size_t i = start + 1; i < limit; ++i) {
            if (text[i] == U'"') return i + 1;
            if (text[i] == U'\\') ++i;
        }
        return start;
    }

    void paint_tag(std::size_t from, std::size_t to) {
        paint(from, to, colour_code::markup_tag);
        const auto in_name = [](char32_t c) { return is_letter(c) || is_digit(c) || c == U':' || c == U'.'; };
        while (from < to) {
            std::size_t end = from + 1;
            if (in_name(text[from])) {
                end = std::min(run(from, in_name), to);
                // Of <a href="x"> the a becomes a name, while href, with = behind it, keeps the
                // colour of the tag.
                if (at(end) != U'=') paint(from, end, colour_code::markup_name);
            } else if (is_space(text[from])) {
                end = std::min(run(from, is_space), to);
                paint(from, end, colour_code::markup_blank);
            } else if (const std::size_t string = text[from] == U'"' ? string_end(from, to) : from; string > from) {
                end = string;
                paint(from, end, colour_code::markup_text);
            }
            from = end;
        }
    }

  public:
    explicit xml_colourer(std::u32string_view all) : reader{all}, codes_(all.size(), colour_code::markup_content) {}

    std::vector<colour_code> colour() {
        constexpr std::u32string_view opens = U"<!--", closes = U"-->";
        const std::size_t last_close = text.rfind(closes);
        for (std::size_t at = text.find(U'<'); at != text.npos; at = text.find(U'<', at)) {
            // The closing must begin behind the opening's four characters, so <!-->, where it
            // begins at 2, is no comment. The test also guarantees that the find below succeeds.
            const bool is_comment = last_close != text.npos && at + opens.size() <= last_close && holds(at, opens);
            const std::size_t end = is_comment ? text.find(closes, at + opens.size()) + closes.size() : tag_end(at);
            if (is_comment)
                paint(at, end, colour_code::markup_comment);
            else if (end > at)
                paint_tag(at, end);
            // When nothing was painted, end equals at, and the search must still move on.
            at = std::max(end, at + 1);
        }
        // Moves the codes out, so an object can colour only once.
        return std::move(codes_);
    }
};

} // namespace

markup_codes json_xml_colour_markup(const text_lines& lines) {
    const std::u32string text = joined(lines, U"");
    return cut_into_lines(xml_colourer(text).colour(), lines, 0);
}

std::vector<std::u32string> json_indented(const std::vector<std::u32string>& lines) {
    constexpr int unit = 4;
    constexpr std::u32string_view opening = U"{[", closing = U"}]", blanks = U" \t";
    text_lines text;
    line_list all;
    for (const std::u32string& line : lines) all.push_back(std::make_unique<text_line>(text_line{line}));
    text.replace({0, text.count(), std::move(all)});
    const markup_codes codes = json_colour_markup(text);
    std::vector<std::u32string> indented;
    int depth = 0;
    for (std::size_t i = 0; i < lines.size(); ++i) {
        const std::u32string& line = lines[i];
        const std::size_t first = std::min(line.find_first_not_of(blanks), line.size());
        int here = depth; // without what the line closes at its start
        bool at_start = true;
        for (std::size_t at = first; at < line.size(); ++at) {
            // Brackets in strings have another colour and don't count, nor do those marked as
            // errors, such as one not yet closed.
            const bool is_mark = codes[i][at] == colour_code::json_mark;
            const bool closes = is_mark && closing.find(line[at]) != closing.npos;
            depth += is_mark && opening.find(line[at]) != opening.npos;
            depth -= closes;
            // A line such as }, { at depth 1 gets 0, since only the brace at its start lowers it;
            // the later one makes the depth 1 again for the next line.
            at_start = at_start && (closes || line[at] == U' ');
            if (at_start) here = depth;
        }
        // The depth can fall below 0: of [] [] the second opener is an error and doesn't count,
        // but its closing bracket does. A line of blanks alone becomes empty.
        const std::size_t indent = first == line.size() ? 0 : std::size_t(std::max(0, here)) * unit;
        indented.push_back(std::u32string(indent, U' ') + line.substr(first));
    }
    return indented;
}

} // namespace zalvor
