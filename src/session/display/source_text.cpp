/*
 * Turns tokenised lines back into the text they stand for, and builds function listings and lists
 * of the language's names on top of that. Tokens are found from the right end of a line, because
 * operands lie below the code byte, and are then written from left to right by a renderer. The
 * renderer remembers what it wrote last to decide where a blank must go, and serves for one line.
 * The indentation level passes from line to line in the caller's render_options, so the lines of a
 * function have to be rendered in order with the same options.
 */
#include "session/display/source_text.h"

#include "codes/idiom_rows.h"
#include "codes/sysname.h"
#include "core/functions/dfn.h"
#include "core/functions/fnattr.h"
#include "core/functions/function.h"
#include "memory/values/pockutil.h"
#include "numeric/digits.h"
#include "runtime/settings/session_options.h"
#include "runtime/text/utf.h"
#include "syntax/ctrl_match.h"
#include "syntax/keywords.h"
#include "syntax/scan.h"

#include <algorithm>
#include <iterator>
#include <vector>

namespace zalvor {

namespace {

// Characters of the token codes below 112; blanks mark codes that write something else, À one that no token has.
constexpr char32_t glyphs[] = U"01+-×÷⌈⌊*⍟|!○ ~∨"
                              U"∧⍱⍲<≤=≥>≠   .@≡≢"
                              U"⍴,⍪⍳↑↓?⍒⍋⍉⌽⊖∊⊥⊤⍎"
                              U"⍕⌹⊂⊃∪∩⍷⌷∘→←⎕⍞⎕⎕⎕"
                              U"/⌿\\⍀.⎕À¨⍣&⍨⌶ ##⊆"
                              U"⍥ ⊣⊢⍠⍤   ⌸ ⌺⍸@  "
                              U"()[];⍝⋄:  :⍬{}∇:";
static_assert(std::size(glyphs) == 113);

// By the codes of `special`.
constexpr std::u32string_view special_names[] = {U"⍺", U"⍵", U"∇", U"⍺⍺", U"⍵⍵", U"∇∇", U"⍺⍺", U"⍵⍵"};

// What was written last. Each state is the sum of the kinds of text that get a blank in front when they follow it.
namespace after {
constexpr unsigned before_characters = 1, before_number = 2, before_glyph = 4, before_keyword = 8, before_name = 16;
// A name holds before_name, so A B keeps its blank, while characters do not, so 'a'B is written
// closed up. line_start holds all five bits.
enum state : unsigned {
    nothing = 0,
    point = before_number,
    glyph = before_keyword,
    characters = before_characters | before_number | before_keyword,
    name = before_number | before_keyword | before_name,
    number = name | before_characters,
    line_start = number | before_glyph,
};
} // namespace after

struct token_place {
    std::uint8_t code;
    word offset;    // of the code byte
    unsigned size;  // bytes, operands included
    unsigned value; // index, operand or keyword
};

// Reads backwards from the code byte. In a two-byte operand the nearer byte is the low one: 1 at
// p[-2] and 2 at p[-1] give 258.
token_place token_at(const std::uint8_t* code, word offset) {
    const std::uint8_t* p = code + offset;
    const unsigned size = tok_token_bytes(p), pair = size < 3 ? 0 : p[-2] << 8 | p[-1];
    if (*p >= token::first_name) return {*p, offset, size, unsigned(*p - token::first_name)};
    switch (*p) {
    case token::opaque:
    case token::block:
    case token::control: return {*p, offset, size, p[-1]};
    // The extended token is reported under its own code, taken from p[-3], so that write treats it
    // like one with a short operand.
    case token::extension: return {p[-3], offset, size, pair}; // a 16-bit operand for the token to its left
    default: return {*p, offset, size, size == 2 ? p[-1] : pair};
    }
}

constexpr int full_precision = 34;

std::u32string shown_digits(const digit_string& digits) {
    const number_text text = disp_digit_layout(digits, {.precision = full_precision});
    return std::u32string(text.chars, text.chars + text.length);
}

std::u32string int_text(std::int64_t value) {
    std::u32string text = value < 0 ? U"¯" : U"";
    // Subtracting as unsigned also works for the lowest value, whose negation does not fit
    // std::int64_t: it gives 9223372036854775808.
    for (const char c : std::to_string(value < 0 ? 0 - std::uint64_t(value) : std::uint64_t(value)))
        text += char32_t(c);
    return text;
}

// -1 passes through as the mark of the built-in limit; the rest is brought into 2 to 34, so 0
// becomes 2 and 50 becomes 34.
int longest_number(int given) { return given == -1 ? -1 : std::clamp(given, 2, full_precision); }
std::u32string compact(std::u32string text) {
    disp_compact_number(text, cfg_options.longest_plain_number);
    return text;
}

std::u32string item_text(const pocket* p, word i) {
    switch (p->element()) {
    case element_type::boolean: return bit_at(p->data(), i) ? U"1" : U"0";
    // Not compacted, as three digits gain nothing: 1E2 is as long as 100.
    case element_type::int8: return int_text(p->data<std::int8_t>()[i]);
    case element_type::int16: return compact(int_text(p->data<std::int16_t>()[i]));
    case element_type::int32: return compact(int_text(p->data<std::int32_t>()[i]));
    case element_type::int64: return compact(int_text(p->data<std::int64_t>()[i]));
    case element_type::float64: return compact(disp_float_text(p->data<double>()[i]));
    case element_type::decf_bid: return compact(shown_digits(dec_digits(p->data<decimal_value>()[i], full_precision)));
    case element_type::cmpx: {
        const complex_value z = p->data<complex_value>()[i];
        return compact(disp_float_text(z.re)) + (z.im == 0 ? U"" : U"J" + compact(disp_float_text(z.im)));
    }
    default: return U"";
    }
}

// A code without a row is shown as :Nonce and changes no level, so a line with an unknown keyword
// can still be displayed.
const keyword_row& row_of(unsigned code) {
    static constexpr keyword_row nonce = {u"", u":Nonce", 0, false, false, 0, 0};
    const keyword_row* row = tok_keyword_row(code);
    return row ? *row : nonce;
}

// Holds plain pointers into the code and the name table, which can move when something is
// allocated in the workspace, so nothing may be allocated there while one is at work.
class renderer {
    const std::uint8_t* code_;
    pocket_list* names_;
    render_options& options_;
    rendered_line line_;
    int indent_; // blanks still to be written before the first text
    bool indented_ = false;
    unsigned state_;

  public:
    std::vector<std::u32string>* pieces = nullptr; // gets the text of each token

    // A line begun in its middle gets no indentation, a given column outranks the level, and
    // otherwise the level counts: level 2 with 4 tab stops gives 9 blanks. The line_start state
    // matters to a label, which is written ahead of the indentation and so gets one blank.
    renderer(held code, held names, render_options& options)
        : code_(reinterpret_cast<const std::uint8_t*>(code.get())), names_(names.as<pocket_list>()), options_(options),
          indent_(options.first_token ? 0 : options.column.value_or(options.level * cfg_options.tab_stops + 1)),
          state_(options.first_token || options.column ? after::nothing : after::line_start) {}

    // Going down by token sizes ends at the line_start token or below first_token; the tokens then
    // stand in reverse and are turned round. The result is moved out, so a renderer is good for
    // one run.
    rendered_line run(word last_token) {
        std::vector<token_place> tokens;
        for (word at = last_token; code_[at] != token::line_start && at >= options_.first_token;
             at -= tokens.back().size)
            tokens.push_back(token_at(code_, at));
        std::reverse(tokens.begin(), tokens.end());
        for (std::size_t i = 0; i < tokens.size(); ++i) {
            const bool last = i + 1 == tokens.size();
            write(tokens[i], last, !last && tokens[i + 1].code == token::label_end);
        }
        return std::move(line_);
    }

  private:
    void put(std::u32string_view text, bool blank, unsigned state, const token_place& t) {
        if (blank) line_.text += U' ';
        // An offset on any byte of the token counts, operands included. The caret is set after the
        // blank and so stands under the first character.
        if (options_.caret_token > t.offset - t.size && options_.caret_token <= t.offset)
            line_.caret = line_.text.size();
        line_.text += text;
        state_ = state;
        if (pieces) keep_piece(text, t);
    }
    void put(std::u16string_view text, bool blank, unsigned state, const token_place& t) {
        put(std::u32string_view(utf32_from_utf16(text)), blank, state, t);
    }
    // A numeric vector is one token but gives one piece for each number; blanks before a comment
    // give none.
    void keep_piece(std::u32string_view text, const token_place& t) {
        if (t.code == token::numeric_vector) {
            const pocket* const numbers = entry(t.value)->value.get();
            for (word i = 0; i < numbers->item_count(); ++i) pieces->push_back(item_text(numbers, i));
        } else if (t.code != token::comment_blanks) {
            pieces->emplace_back(text);
        }
    }
    void indent() {
        if (std::exchange(indented_, true)) return;
        line_.text.append(std::size_t(std::max(indent_, 0)), U' ');
        line_.caret = line_.text.size(); // unless a token says better
        state_ = after::nothing;
    }

    symtab_entry* entry(unsigned index) const { return (*names_)[index].as<symtab_entry>(); }
    bool needs(unsigned bit) const { return state_ & bit; }

    void write_name(std::u16string_view name, const token_place& t) {
        put(name, needs(after::before_name), after::name, t);
    }

    void write_system_name(sysname_kind kind, const token_place& t) {
        const std::u16string name = sysfn_name_by_code(std::uint8_t(t.value), kind);
        write_name(name.empty() ? u"NONCE" : std::u16string_view(name), t);
    }

    void write_constant(const token_place& t) {
        const pocket* constant = entry(t.value)->value.get();
        const bool characters = constant->is_character();
        put(disp_constant_text(constant), needs(characters ? after::before_characters : after::before_number),
            characters ? after::characters : after::number, t);
    }

    void write_unrecognised(const token_place& t) {
        const std::u32string text = pock_to_u32(entry(t.value)->value.get());
        const bool stray = text.size() == 1 && text != U":" && text != U"¯"; // ¯ 5 must not become ¯5
        put(text, needs(after::before_name), stray ? after::nothing : after::name, t);
    }

    // The level stops at 0. While nothing has been indented, the blanks still due follow the
    // change that really took place: from level 2 to 1 with 4 tab stops, 9 become 5.
    void change_level(int by) {
        const int level = std::max(options_.level + by, 0);
        if (!indented_ && !options_.column) indent_ += (level - options_.level) * cfg_options.tab_stops;
        options_.level = level;
    }

    void write_keyword(const token_place& t) {
        const keyword_row& row = row_of(t.value);
        // This has to come before indent, which uses up the blanks; later it would no longer move
        // the keyword itself.
        if (row.indent_before != 0) change_level(row.indent_before);
        if (row.display.empty()) return;
        indent();
        switch (t.value) {
        case control::open_brace:
        case control::close_brace:
        case control::close_monadic_operator:
        case control::close_dyadic_operator:
        case control::guard:
        case control::error_guard: put(row.display, needs(after::before_glyph), after::glyph, t); break;
        case control::default_left: put(row.display, needs(after::before_name), after::glyph, t); break;
        default: put(row.display, needs(after::before_keyword), after::line_start, t); break;
        }
        // The blanks of this line are written by now, so this counts from the next line on.
        options_.level += row.indent_after;
    }

    // The blanks before a comment on a line of its own are its indentation: it must not grow with every listing.
    void write_comment_blanks(const token_place& t) {
        if (indented_) return put(std::u32string(t.value, U' '), false, after::nothing, t);
        // The larger of the two wins instead of their sum: 5 due and 3 stored give 5, and 8 stored
        // give 8.
        indent_ = std::max(indent_, int(t.value));
        indent();
    }

    void write(const token_place& t, bool last, bool before_label_end) {
        switch (t.code) {
        case token::idiom:
        case token::reference_end: return;
        case token::control: return write_keyword(t);
        case token::comment_blanks: return write_comment_blanks(t);
        default: break;
        }
        // A label and its colon are written in front of the indentation, which label_end then
        // shortens.
        if (!before_label_end && t.code != token::label_end) indent();
        switch (t.code) {
        case token::comment: return put(U"⍝" + pock_to_u32(entry(t.value)->value.get()), false, after::characters, t);
        case token::keyword_text: return put(pock_to_u32(entry(t.value)->value.get()), false, after::name, t);
        case token::unrecognised: return write_unrecognised(t);
        case token::numeric_vector:
        case token::constant: return write_constant(t);
        case token::system_function: return write_system_name(sysname_kind::function, t);
        case token::system_variable: return write_system_name(sysname_kind::variable, t);
        case token::niladic_name: return write_system_name(sysname_kind::niladic, t);
        case token::system_operator: return write_system_name(sysname_kind::op, t);
        case token::quad: return write_name(u"⎕", t);
        case token::special_name: return put(special_names[t.value & 7], needs(after::before_name), after::name, t);
        case token::parent_space: return write_name(u"##", t);
        case token::root_space: return write_name(u"#", t);
        case token::zilde: return write_name(u"⍬", t);
        case token::reference_dot:
        // Directly behind a number the point would read as part of it, so it gets a blank there.
        case token::product_dot: return put(U".", state_ == after::number, after::point, t);
        case token::separator:
            if (!last) put(U"⋄", true, after::line_start, t);
            return;
        case token::label_end:
            put(U":", needs(after::before_glyph), after::glyph, t);
            // The text behind the label begins where it would without one: with 5 blanks due, the
            // 3 characters of a blank, L and : leave 2. A label longer than the indentation leaves
            // none.
            indent_ = std::max(indent_ - int(line_.text.size()), 0);
            return;
        default: break;
        }
        if (t.code >= token::first_name) return write_name(entry(t.value)->text(), t);
        put(std::u32string_view(&glyphs[t.code], 1), needs(after::before_glyph), after::glyph, t);
    }
};

} // namespace

std::u32string disp_float_text(double value) { return shown_digits(float_digits(value, full_precision)); }

// Quotes inside are doubled, so don't becomes 'don''t'. Empty characters give two quotes, an empty
// numeric vector no text at all.
std::u32string disp_constant_text(const pocket* constant) {
    if (constant->is_character()) {
        std::u32string quoted = U"'";
        for (const char32_t c : pock_to_u32(constant)) quoted.append(c == U'\'' ? 2 : 1, c);
        return quoted + U"'";
    }
    std::u32string text;
    for (word i = 0, n = constant->item_count(); i < n; ++i) text += (i ? U" " : U"") + item_text(constant, i);
    return text;
}

// A defined function has a table with the end of each line. A tokenised line by itself ends with
// the last item of its pocket, and the line number is not looked at.
word disp_last_token(held code, unsigned line) {
    if (code->kind() == pocket_class::code) return code.as<code_pocket>()->lines()[line].offset();
    return first_token_offset - sizeof(line_header) + code->item_count() - 1;
}

rendered_line disp_tokens_to_text(held code, held names, word last_token, render_options& options) {
    return renderer(code, names, options).run(last_token);
}

std::vector<std::u32string> disp_token_texts(held code, held names) {
    std::vector<std::u32string> texts;
    render_options options;
    renderer line(code, names, options);
    line.pieces = &texts;
    line.run(disp_last_token(code));
    return texts;
}

namespace {

// The start and end of a line count too, so that a walk can pass from one comment line to the one
// before.
bool is_comment(const token_place& t) {
    return t.code == token::comment || t.code == token::comment_blanks || t.code == token::line_start ||
           (t.code == token::control && t.value == control::line_end);
}

// From a direct function's last brace to the end of the line.
bool only_comments_follow(const dfn_frame* f, word brace, unsigned line) {
    const auto bytes = reinterpret_cast<const std::uint8_t*>(f->code.get());
    word at = disp_last_token(f->code, line);
    // Walks left by token sizes, which lands exactly on the brace if nothing but comments lie
    // between; another token stops it earlier, and at then differs from brace.
    for (token_place t; at > brace && is_comment(t = token_at(bytes, at)); at -= t.size) continue;
    return at == brace;
}

} // namespace

bool disp_has_lines(held value) { return is_tfn(value) || is_dfn(value); }

// One options object serves all lines and carries the level from each to the next. Without
// auto_format the function's layout gives the columns instead, and these outrank the level.
std::vector<std::u32string> disp_function_lines(held function, bool with_name) {
    std::vector<std::u32string> lines;
    render_options options;
    std::vector<std::int32_t> layout;
    if (!cfg_options.auto_format) layout = io_function_layout(function);
    const auto place_next_line = [&] {
        if (lines.size() < layout.size()) options.column = layout[lines.size()];
    };
    if (!is_dfn(function)) {
        const function_object* f = function.as<function_object>();
        if (f->lock() & function_object::hidden) return lines;
        for (unsigned line = 0; line < f->lines()->line_count(); ++line) {
            place_next_line();
            lines.push_back(disp_tokens_to_text(f->code, f->names, disp_last_token(f->code, line), options).text);
        }
        return lines;
    }
    const dfn_frame* f = function.as<dfn_frame>();
    const auto bytes = reinterpret_cast<const std::uint8_t*>(f->code.get());
    const word closing = ctrl_closing_brace(bytes, unsigned(f->body));
    constexpr word operand_bytes = 3; // left of a control token's keyword
    // The link of the closing brace leads to the keyword of the opening one; three bytes lower is
    // where that token begins. What stands left of it on the line is not rendered.
    options.first_token = ctrl_link(bytes + closing) - operand_bytes;
    const auto name = with_name ? f->name.as<symtab_entry>() : nullptr;
    const own_lines own = tfn_own_lines(function);
    const word brace = closing + 1;
    unsigned last_line = own.last;
    // If only comments follow the closing brace, to the end of the definition, they belong to the function.
    if (name && own.first == 0 && f->code.is(pocket_class::code)) {
        const unsigned last_of_code = f->code.as<code_pocket>()->line_count() - 1;
        if (only_comments_follow(f, brace, last_of_code)) last_line = last_of_code;
    }
    // Where last_line was not moved, this still finds a comment on the brace's own line.
    const bool has_comment = name && only_comments_follow(f, brace, last_line);
    for (unsigned line = own.first; line <= last_line; ++line) {
        place_next_line();
        // Without such a comment the last line stops at the brace, so that what surrounds the
        // function in its definition stays out.
        const word last = line == own.last && !has_comment ? brace : disp_last_token(f->code, line);
        lines.push_back(disp_tokens_to_text(f->code, f->names, last, options).text);
        // The first line alone begins inside; the others are rendered from their start, with
        // indentation.
        options.first_token = 0;
    }
    if (name) lines[0].insert(0, utf32_from_utf16(name->text()) + U"←");
    return lines;
}

// Numbers are padded to the width of the ∇ prefix: [1] gets three blanks, [1000] fills it, and
// [10000] pushes its line one to the right. The empty list of a hidden function stays empty,
// without the two ∇.
std::vector<std::u32string> disp_listing(held function) {
    constexpr std::size_t prefix_width = 6;
    std::vector<std::u32string> lines = disp_function_lines(function);
    if (lines.empty()) return lines;
    lines[0].insert(0, U"     ∇");
    for (std::size_t i = 1; i < lines.size(); ++i) {
        std::u32string number = U"[" + int_text(std::int64_t(i)) + U"]";
        if (number.size() < prefix_width) number.resize(prefix_width, U' ');
        lines[i].insert(0, number);
    }
    lines.push_back(U"     ∇");
    return lines;
}

// System operators are tested for first because they also lie below first_idiom and would
// otherwise be looked up as functions. A blank in the table means no glyph and gives empty text.
std::u32string disp_glyph(unsigned code) {
    if (code < std::size(glyphs) - 1) return glyphs[code] == U' ' ? U"" : std::u32string(1, glyphs[code]);
    if (code >= first_system_operator && code < first_idiom)
        return utf32_from_utf16(sysfn_name_by_code(code - first_system_operator, sysname_kind::op));
    if (code < first_idiom)
        return utf32_from_utf16(sysfn_name_by_code(std::uint8_t(system_function_code(code)), sysname_kind::function));
    return utf32_from_utf16(sysfn_idiom_row(code - first_idiom).text);
}

held tok_keyword_list() {
    std::vector<const keyword_row*> rows;
    for (unsigned code = 0; code < control::count; ++code)
        if (const keyword_row* const row = tok_keyword_row(code); row && row->display.starts_with(u':'))
            rows.push_back(row);
    std::ranges::sort(rows); // as they stand in their table: what belongs together follows each other
    std::vector<std::u16string> keywords;
    for (const keyword_row* const row : rows) keywords.emplace_back(row->display);
    return pock_from_texts(keywords);
}

held disp_glyph_list() {
    std::vector<std::int16_t> list;
    for (const char32_t c : std::u32string_view(glyphs)) {
        const unsigned kind = tok_char_token(c);
        if (c == U' ' || kind == char_class::unknown || kind == char_class::digit || kind == char_class::letter)
            continue;
        // ⎕ stands in the table five times but is listed once.
        if (std::find(list.begin(), list.end(), std::int16_t(c)) == list.end()) list.push_back(std::int16_t(c));
    }
    return pock_from_vector(element_type::int16, list.data(), list.size());
}

held disp_system_names(sysname_kind kind) {
    // The codes of second spellings, such as ⎕VARIANT for ⍠, lack this bit.
    const auto is_listed = [=](const sysname_row& row) { return row.kind == kind && (row.code >> 8 & 1) != 0; };
    const auto rows = sysfn_all_names();
    temp_entry names{pock_new(element_type::nested, 1, std::count_if(rows.begin(), rows.end(), is_listed))};
    word at = 0;
    for (const sysname_row& row : rows) {
        if (!is_listed(row)) continue;
        // The name is made before items() is asked for, since an address taken earlier could point
        // to the old place.
        const held name = pock_from_wstr(u"⎕" + std::u16string(row.name)); // may move the vector
        names->items()[at++] = name;
    }
    return names.give();
}

int disp_set_longest_number(int limit) {
    return std::exchange(cfg_options.longest_plain_number, longest_number(limit));
}

void disp_compact_number(std::u32string& text, int limit) {
    // A minus sign and a point do not count towards the limit.
    const std::size_t sign = text.starts_with(U'¯'), most = (limit < 0 ? 17 : limit) + sign;
    const std::size_t point = text.find(U'.');
    if (text.size() <= most + (point != text.npos) || text.find(U'E') != text.npos) return;
    const std::size_t last = text.find_last_not_of(U'0');
    const std::size_t zeros = text.size() - 1 - last, kept = last + 1 - sign;
    const int digits_before = int((point == text.npos ? text.size() : point) - sign);
    // Length of the exponent form: sign, digits, a point from two digits on, E, and one or two
    // digits of exponent. For 12000000000000 that is 2+1+1+2, so 6 against 14.
    const std::size_t e_form = sign + kept + (kept >= 2) + 1 + (digits_before > 10 ? 2 : 1);
    // A number without closing zeros stays as it is. A positive limit also asks that the new text
    // be shorter; the built-in one does not: 123456789012345670, one digit over 17, becomes
    // 1.2345678901234567E17.
    if (zeros == 0 || (limit > 0 && e_form >= text.size())) return;
    std::u32string digits = text.substr(sign, kept);
    std::erase(digits, U'.');
    text.resize(sign);
    text += digits[0];
    if (digits.size() > 1) text += U'.' + digits.substr(1);
    // One digit stands before the point, so 14 digits in the plain form give exponent 13.
    text += U'E' + int_text(digits_before - 1);
}

} // namespace zalvor
