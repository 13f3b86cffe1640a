/*
 * Formats values in fields of given or computed widths, for ⎕FMT and dyadic ⍕, and makes a
 * separate text of each number in a vector. Both formatters describe a field by a fmt_phrase,
 * which fmt_write_field fills. For ⎕FMT with a left argument, a phrase_reader parses the
 * specification and a grid applies it twice, first to find the width and then to write. Dyadic ⍕
 * makes its phrases from pairs of width and precision, and measures the numbers where the width is
 * 0. These handlers leave their result in reg.result.
 */
#include "session/display/fmt.h"

#include "arrays/runs.h"
#include "codes/err.h"
#include "memory/heap/long_work.h"
#include "memory/heap/stretches.h"
#include "memory/values/chars.h"
#include "memory/values/pockutil.h"
#include "session/display/disp.h"
#include "session/display/layout.h"
#include "spaces/sysvars/quadvar.h"
#include "syntax/numeric.h"

#include <algorithm>
#include <limits>
#include <optional>
#include <span>
#include <utility>
#include <vector>

namespace zalvor {

namespace {

[[noreturn]] void refuse() { err_signal(err::format); }

// Reads the left argument of ⎕FMT phrase by phrase, round and round, honouring repetition and groups.
class phrase_reader {
  public:
    explicit phrase_reader(std::u32string text) : text_(std::move(text)) {}

    // With 2I5,X1 the calls give I5, I5, X1, null, and then I5 again. The pointer is to phrase_,
    // which the next phrase read overwrites, so it must be used before that.
    const fmt_phrase* next() { // null behind the last phrase; the next call starts over
        if (repeats_ > 0) {
            --repeats_;
            return &phrase_;
        }
        if (!at_phrase_ && !find_next_phrase()) return nullptr;
        at_phrase_ = false;
        read_phrase();
        --repeats_;
        return &phrase_;
    }

  private:
    struct group {
        std::size_t start;
        // Passes through the group, counting the one under way.
        int left;
    };
    static constexpr std::size_t deepest = 15;
    // Checked after each digit, so n * 10 can't overflow an int.
    static constexpr int largest_number = 16379;

    // Skips blanks for good and answers 0 at the end of the text, which matches no code, digit or
    // delimiter.
    char32_t peek() {
        while (at_ < text_.size() && text_[at_] == U' ') ++at_;
        return at_ < text_.size() ? text_[at_] : 0;
    }
    bool accept(char32_t c) {
        if (peek() != c) return false;
        ++at_;
        return true;
    }
    // The subtraction is unsigned, so characters below 0 wrap to large numbers and fail the test
    // too.
    static bool is_digit(char32_t c) { return c - U'0' < 10; }

    int number() {
        if (!is_digit(peek())) refuse();
        int n = 0;
        // Blanks may stand before a number but not inside it: the loop reads the text directly and
        // stops at the first character that is no digit.
        for (; at_ < text_.size() && is_digit(text_[at_]); ++at_)
            if ((n = n * 10 + int(text_[at_] - U'0')) > largest_number) refuse();
        return n;
    }
    int signed_number() { return accept(U'¯') || accept(U'-') ? -number() : number(); }

    // Also serves as the test for an opening delimiter, with 0 for anything else.
    static char32_t closing(char32_t opening) {
        switch (opening) {
        case U'<': return U'>';
        case U'⊂': return U'⊃';
        case U'⎕':
        case U'⍞':
        case U'¨': return opening;
        default: return 0;
        }
    }
    std::u32string delimited() {
        const char32_t close = closing(peek());
        if (close == 0) refuse();
        // The first closing character ends the text, so it can't occur inside. Blanks between the
        // delimiters are kept.
        const std::size_t start = at_ + 1, end = text_.find(close, start);
        if (end == text_.npos) refuse();
        at_ = end + 1;
        return text_.substr(start, end - start);
    }

    // After a phrase: the comma before the next one, the end of groups, or the end.
    bool find_next_phrase() {
        if (text_.empty()) return false;
        for (;;) {
            if (accept(U',')) return true;
            if (accept(U')')) {
                if (groups_.empty()) refuse();
                // In 2(I3,X1),A2 the first closing parenthesis leaves one pass, so reading goes
                // back to behind the opening one. The second leaves none: the group is removed,
                // and the loop goes on to the comma. Inner groups are read and counted anew in
                // each pass.
                if (--groups_.back().left > 0) {
                    at_ = groups_.back().start;
                    return true;
                }
                groups_.pop_back();
                continue;
            }
            if (peek() != 0 || !groups_.empty()) refuse();
            at_ = 0;
            at_phrase_ = true;
            return false;
        }
    }

    void read_phrase() {
        for (;;) {
            phrase_ = {};
            // The count belongs to whatever follows, a group or a single phrase. Behind an opening
            // parenthesis the loop starts over, since another count or group may stand there.
            repeats_ = is_digit(peek()) ? number() : 1;
            if (repeats_ == 0) refuse();
            if (!accept(U'(')) break;
            if (groups_.size() == deepest) refuse();
            groups_.push_back({at_, repeats_});
        }
        // A delimited text without a code is a complete phrase. It takes a count, as in 3<ab>, but
        // no modifiers.
        if (closing(peek()) != 0) {
            phrase_.chars = delimited();
            phrase_.width = int(phrase_.chars.size());
            return;
        }
        // Modifiers stand before the code letter. The loop ends because read_modifier refuses what
        // it doesn't know, which includes the 0 at the end of the text.
        seen_.clear();
        while (!read_code()) read_modifier();
        fmt_adopt_representation(phrase_);
        check();
    }

    bool read_code() {
        const char32_t c = peek();
        switch (c) {
        case U'A':
        case U'I':
        case U'F':
        case U'E':
            ++at_;
            phrase_.width = number();
            // E must have decimals, while F may go without. BF8.2 gives a width of 8 and 2
            // decimals, with blank_zero set.
            if (c == U'E' && peek() != U'.') refuse();
            if ((c == U'E' || c == U'F') && accept(U'.')) phrase_.decimals = number();
            break;
        case U'G':
            ++at_;
            phrase_.chars = delimited();
            phrase_.width = int(phrase_.chars.size());
            break;
        case U'T':
            ++at_;
            phrase_.width = number();
            break;
        case U'X':
            ++at_;
            phrase_.width = signed_number();
            break;
        default: return false;
        }
        phrase_.code = char(c);
        return true;
    }

    void read_modifier() {
        const char32_t c = peek();
        // Each modifier may stand once in a phrase, except O, whose substitutes are collected in a
        // list.
        if (c != U'O' && seen_.find(c) != seen_.npos) refuse();
        ++at_;
        seen_ += c;
        switch (c) {
        case U'B': phrase_.blank_zero = true; return;
        case U'C': phrase_.separated = true; return;
        case U'L': phrase_.left_justified = true; return;
        case U'Z': phrase_.zero_filled = true; return;
        case U'K': phrase_.scale = signed_number(); return;
        case U'O': return read_substitute();
        case U'M': phrase_.negative_left = delimited(); return;
        case U'N': phrase_.negative_right = delimited(); return;
        case U'P': phrase_.positive_left = delimited(); return;
        case U'Q': phrase_.positive_right = delimited(); return;
        case U'R': phrase_.background = delimited(); return;
        case U'S': symbol_pairs_ = delimited(); return;
        default: refuse();
        }
    }

    void read_substitute() {
        fmt_phrase::substitute s{dec_zero, {}};
        // Without a number in front, the text replaces zero. Since peek has skipped the blanks,
        // at_ is at the number, and the scanner tells how many characters belong to it.
        if (closing(peek()) == 0) {
            const std::u32string_view rest = std::u32string_view(text_).substr(at_);
            const num_record number = io_scan_number(num_syntax_real, rest, num_mode::decimal);
            if (number.error != 0) refuse();
            at_ += number.consumed;
            s.value = number.decimal;
        }
        s.text = delimited();
        phrase_.substitutes.push_back(std::move(s));
    }

    void replace_symbols() {
        const bool pattern = phrase_.code == fmt_phrase::pattern;
        fmt_symbols& s = phrase_.symbols;
        // Each row refers to a member of the phrase's symbols, so the assignment below changes the
        // phrase itself. The last column says whether this kind of phrase may replace the symbol.
        const struct {
            char32_t standard;
            char32_t& symbol;
            bool allowed;
        } rows[] = {
            {U'9', s.digit, pattern},      {U'Z', s.digit_or_blank, pattern},
            {U'*', s.overflow, true},      {U'.', s.point, phrase_.code == fmt_phrase::fixed},
            {U',', s.separator, !pattern}, {U'_', s.insignificant, true},
            {U'0', s.zero, !pattern},      {U' ', s.blank, pattern},
        };
        if (symbol_pairs_.size() % 2 != 0) refuse();
        std::u32string replaced;
        // The text is read in pairs of a standard symbol and its replacement: S<.,> in an F phrase
        // writes a comma as the decimal point. A standard symbol may be replaced once.
        for (std::size_t i = 0; i < symbol_pairs_.size(); i += 2) {
            const char32_t standard = symbol_pairs_[i];
            const auto row =
                std::find_if(std::begin(rows), std::end(rows), [=](const auto& r) { return r.standard == standard; });
            if (row == std::end(rows) || !row->allowed || replaced.find(standard) != replaced.npos) refuse();
            row->symbol = symbol_pairs_[i + 1];
            replaced += standard;
        }
        // A pattern with the same symbol for both kinds of digit couldn't tell them apart.
        if (s.digit == s.digit_or_blank) refuse();
    }

    void check() {
        const fmt_phrase& p = phrase_;
        const bool number = p.code != fmt_phrase::characters && p.is_data();
        // Modifiers are for numbers: on A, T, X or a text phrase even one is refused.
        if (!number && !seen_.empty()) refuse();
        if (p.left_justified && p.zero_filled) refuse();
        if (p.code == fmt_phrase::pattern && (p.left_justified || p.zero_filled || p.chars.empty())) refuse();
        // The width must exceed the digits by at least two: E6.4 passes, E5.4 doesn't.
        if (p.code == fmt_phrase::exponent && (p.decimals == 0 || p.decimals >= p.width - 1)) refuse();
        // symbol_pairs_ may still hold the pairs of an earlier phrase, so seen_ decides whether
        // they count. In the same way a given M counts even if its text is empty.
        if (seen_.find(U'S') != seen_.npos) replace_symbols();
        if (number && seen_.find(U'M') == seen_.npos) phrase_.negative_left = U"¯";
    }

    std::u32string text_;
    std::size_t at_ = 0;
    bool at_phrase_ = true; // a phrase starts here
    std::vector<group> groups_;
    fmt_phrase phrase_;
    int repeats_ = 0;     // further uses of the phrase
    std::u32string seen_; // its qualifiers and decorators
    std::u32string symbol_pairs_;
};

// One array of the data, as columns.
struct data_array {
    const pocket* array;
    word rows, columns;

    // A scalar is one row and one column, and a vector is one column. Later axes are ignored, so
    // the rank must have been checked before.
    explicit data_array(const pocket* p) : array(p), rows(1), columns(1) {
        if (p->rank() > 0) rows = p->shape()[0];
        if (p->rank() > 1) columns = p->shape()[1];
    }
};

bool holds_only_simple_scalars(pocket* p) {
    return std::all_of(p->items(), p->items() + p->item_count(),
                       [](held h) { return h.is_pocket() && h->is_simple_scalar(); });
}

std::vector<data_array> data_arrays(pocket* value) {
    const auto require_table = [](const pocket* p) {
        if (p->rank() > 2) err_signal(err::rank);
    };
    // A nested array of simple scalars, such as numbers mixed with characters, is one table like a
    // simple array. In other nested values each item is a table of its own.
    if (!value->is_nested() || holds_only_simple_scalars(value)) {
        require_table(value);
        return {data_array(value)};
    }
    if (value->rank() > 1) err_signal(err::rank);
    std::vector<data_array> arrays;
    for (word i = 0; i < value->item_count(); ++i) {
        const held item = value->items()[i];
        if (!item.is_pocket() || !item->is_array()) err_signal(err::domain);
        if (item->is_nested() && !holds_only_simple_scalars(item.get())) err_signal(err::domain);
        require_table(item.get());
        arrays.emplace_back(item.get());
    }
    return arrays;
}

// The result while it is laid out: first only its width, then the text.
class grid {
  public:
    explicit grid(word rows) : rows_(rows) {}

    void lay_out(const std::u32string& specification, const std::vector<data_array>& arrays, bool writing) {
        writing_ = writing;
        // Both passes start from the same state with a new reader, so the second meets the same
        // positions as the first.
        position_ = reached_ = 0;
        phrase_reader reader(specification);
        for (const data_array& data : arrays)
            for (word column = 0; column < data.columns; ++column, ws_work_on())
                write_column(next_field(reader), data, column);
        // Text and moves behind the last field still apply, up to the next phrase that takes data
        // or the end. With I3,<|> the columns 1 and 2 give two fields, each followed by a bar.
        while (const fmt_phrase* phrase = reader.next()) {
            if (phrase->is_data()) break;
            apply(*phrase);
        }
    }
    void allocate() {
        // Needs the pass without writing, which has found the right end. Until this is done,
        // place() points nowhere useful.
        width_ = reached_;
        text_.clear();
        ws_append(text_, pock_mul_count(rows_, width_), U' ');
    }
    held result() const {
        const word shape[] = {rows_, width_};
        return rt_shaped_text(text_, 2, shape);
    }

  private:
    const fmt_phrase& next_field(phrase_reader& reader) {
        bool restarted = false;
        for (;;) {
            const fmt_phrase* phrase = reader.next();
            if (phrase == nullptr) {
                // One restart is normal, when there are more columns than phrases. A second end
                // without a field in between would go on forever.
                if (std::exchange(restarted, true)) refuse(); // nothing in it takes data
                continue;
            }
            if (phrase->is_data()) return *phrase;
            apply(*phrase);
        }
    }

    void advance(word by) {
        position_ += by;
        reached_ = std::max(reached_, position_);
    }
    char32_t* place(word row) { return text_.data() + row * width_ + position_; }

    void apply(const fmt_phrase& p) {
        switch (p.code) {
        // T counts columns from 1, and T0 goes to the right end reached so far. Neither T nor X
        // widens the result, because reached_ grows in advance() alone.
        case fmt_phrase::to: position_ = p.width == 0 ? reached_ : word(p.width) - 1; break;
        case fmt_phrase::move:
            // The position is unsigned, so a move beyond the left edge would wrap to a huge
            // column.
            if (p.width < 0 && position_ < word(-p.width)) refuse();
            position_ += p.width;
            break;
        default:
            if (writing_)
                for (word row = 0; row < rows_; ++row) std::copy(p.chars.begin(), p.chars.end(), place(row));
            advance(p.width);
            break;
        }
    }

    void write_column(const fmt_phrase& p, const data_array& data, word column) {
        if (writing_)
            for (word row = 0; row < data.rows; ++row, ws_work_on())
                fmt_write_field(p, fmt_value_at(data.array, row * data.columns + column), place(row));
        advance(p.width);
    }

    word rows_, width_ = 0;
    word position_ = 0, reached_ = 0; // reached: the right end so far
    bool writing_ = false;
    std::u32string text_;
};

void format_by_specification() {
    pock_require_array(reg.left);
    if (!reg.left->is_character() && !(reg.left->is_plain() && reg.left->item_count() == 0)) err_signal(err::domain);
    if (reg.left->rank() != 1) err_signal(err::rank);
    pock_require_array(reg.right);
    const std::u32string specification = pock_to_u32(reg.left.get());
    const std::vector<data_array> arrays = data_arrays(reg.right.get());
    word rows = 0;
    for (const data_array& data : arrays) rows = std::max(rows, data.rows);
    grid g(rows);
    g.lay_out(specification, arrays, false);
    g.allocate();
    g.lay_out(specification, arrays, true);
    reg.result.set(g.result());
}

// Dyadic ⍕.

struct column_range {                                     // of the numbers that one pair formats, zeros apart
    decimal_value largest = dec_zero, smallest = dec_one; // positive
    decimal_value most_negative = dec_zero, least_negative = dec_one; // magnitudes
    bool any_positive = false, any_negative = false;

    void add(decimal_value x) {
        if (dec_is_zero(x)) return;
        const bool negative = dec_is_negative(x);
        x = dec_abs(x);
        decimal_value& high = negative ? most_negative : largest;
        decimal_value& low = negative ? least_negative : smallest;
        bool& any = negative ? any_negative : any_positive;
        // The first number of a sign is taken whatever the initial value is: a lone 5 makes both
        // largest and smallest 5.
        high = any && x < high ? high : x;
        low = any && low < x ? low : x;
        any = true;
    }
};

int magnitude_of(decimal_value x) { // whole digits beyond the first
    int e = 0;
    // For 1234 the limits 10, 100 and 1000 are passed, which gives 3. The bound ends the loop for
    // an infinity, which no limit exceeds.
    for (decimal_value limit = dec_make(10); !(x < limit) && e < 6145; limit = dec_scale(limit, 1)) ++e;
    return e;
}

// What the widest number of a column needs, with a blank in front: 6 for 2⍕12.34, and 7 for ¯3⍕1234, which is 1.23E3.
// A number within 1E¯14 of the next power of ten counts as that.
int automatic_width(const column_range& r, int precision) {
    const decimal_value up = dec_make(100000000000001, -14), down = dec_make(99999999999999, -14);
    const auto max = [](decimal_value a, decimal_value b) { return a < b ? b : a; };
    if (precision >= 0) {
        // Half a unit of the last decimal is added because rounding may bring another digit: 9.999
        // with precision 2 becomes 10.004, has magnitude 1 and gets 2 + 1 + 2 + 1 = 6 columns,
        // enough for 10.00 and a blank.
        const decimal_value half = dec_make(5, -precision - 1);
        const decimal_value room_for_sign = dec_make(10); // as much as one more digit
        const decimal_value widest = max(r.largest, (r.most_negative + half) * room_for_sign) * up + half;
        // If the margins push the number out of range, the largest decimal is measured and one
        // more digit allowed.
        const bool finite = dec_is_finite(widest);
        return 2 + (precision > 0) + precision + magnitude_of(finite ? widest : dec_largest) + !finite;
    }
    const decimal_value high = max(r.largest, r.most_negative) * up;
    const decimal_value low = (r.smallest < r.least_negative ? r.smallest : r.least_negative) * down;
    // How long the exponents of the largest and the smallest number are, the latter with its sign.
    int above = 1, below = 1 + (r.smallest < dec_one || r.least_negative < dec_one);
    // An exponent gets another digit from 1E10, 1E100 and 1E1000 on, and downwards below 1E¯9,
    // 1E¯99 and 1E¯999. For 0.00012 with precision ¯2, below is 2 and the width 2 + 3 + 2 = 7, as
    // for 1.2E¯4 behind a blank.
    for (const int exponent : {10, 100, 1000}) {
        above += !(high < dec_make(1, exponent));
        below += low < dec_make(1, 1 - exponent);
    }
    return std::max(above, below) + 3 - precision + r.any_negative;
}

// A quarter of the range leaves room to add a few such numbers without overflow.
constexpr int largest_width = std::numeric_limits<int>::max() / 4;
int checked_int(std::int64_t n) {
    if (n < -largest_width || n > largest_width) err_signal(err::limit);
    return int(n);
}

fmt_phrase numeric_phrase(int width, int precision) {
    fmt_phrase p;
    // The sign of the precision chooses the kind: 2 gives two decimals, 0 an integer, and ¯3 an
    // exponent form with three digits in front of the E.
    p.code = precision > 0 ? fmt_phrase::fixed : fmt_phrase::exponent;
    if (precision == 0) p.code = fmt_phrase::integer;
    p.width = width;
    p.decimals = std::abs(precision);
    p.negative_left = U"¯";
    fmt_adopt_representation(p);
    return p;
}

// The field for a width and a precision. A width of 0 makes room for the values that add_values puts into a range.
template <class AddValues>
fmt_phrase column_phrase(std::int64_t width, std::int64_t given_precision, AddValues add_values) {
    const int precision = checked_int(given_precision);
    if (checked_int(width) < 0) err_signal(err::domain);
    fmt_phrase p = numeric_phrase(int(width), precision);
    if (width == 0) {
        column_range range;
        add_values(range);
        p.width = automatic_width(range, precision);
        // The computed width includes a blank in front, which becomes part of the text on the left
        // of the number.
        p.positive_left = U" ";
        if (range.any_negative) p.negative_left = U" ¯";
    }
    if (precision < 0 && p.decimals >= p.width - 1) err_signal(err::format);
    return p;
}

// Many booleans or bytes in fields of one kind: each value is formatted once. Automatic widths are for all booleans, or
// for each number by itself.
void format_by_table(std::int64_t width, std::int64_t precision, word rows) {
    const bool bits = reg.right->element() == element_type::boolean;
    const word count = reg.right->item_count();
    const auto code_at = [bits](const std::uint8_t* data, word i) { return bits ? bit_at(data, i) : data[i]; };
    // Indexed by the byte without its sign, so ¯1 is at 255, or by the bit. An empty string means
    // not made yet, as no field has a width of 0.
    std::array<std::string, 256> texts;
    word total = 0;
    for (word i = 0; i < count; ++i, ws_work_on()) {
        std::string& text = texts[code_at(reg.right->data(), i)];
        if (text.empty()) {
            const fmt_value value = fmt_value_at(reg.right.get(), i);
            // Both booleans are measured as 1, so their fields are equally wide. A byte is
            // measured alone, which suits_table allows with automatic widths for a single row.
            const fmt_phrase p = column_phrase(
                width, precision, [&](column_range& range) { range.add(bits ? dec_one : fmt_as_decimal(value)); });
            std::u32string field(p.width, U' ');
            fmt_write_field(p, value, field.data());
            text.assign(field.begin(), field.end()); // every character of a number fits a byte
        }
        total += text.size();
    }
    word shape[max_rank];
    const unsigned rank = reg.right->rank();
    std::copy_n(reg.right->shape(), rank, shape);
    // The division is exact: either all fields are equally wide, or there is one row.
    shape[rank - 1] = total / rows;
    std::uint8_t* to = pock_new_shaped(reg.result, element_type::wchar8, rank, shape)->data();
    const std::uint8_t* const data = reg.right->data();
    for (word i = 0; i < count; ++i, ws_work_on()) {
        const std::string& text = texts[code_at(data, i)];
        copy_bytes(to, reinterpret_cast<const std::uint8_t*>(text.data()), text.size());
        to += text.size();
    }
}

bool suits_table(const pocket* value, bool automatic, word rows) {
    constexpr word many_bits = 3, many_bytes = 300;
    // At least three items also rule out a scalar, so format_by_table can rely on a last axis and
    // on at least one row.
    if (value->element() == element_type::boolean) return value->item_count() >= many_bits;
    return value->element() == element_type::int8 && value->item_count() > many_bytes && (!automatic || rows == 1);
}

} // namespace

action fmt_quad_fmt() {
    if (reg.left.empty())
        disp_format_array(disp_mode::matrix);
    else
        format_by_specification();
    return action::act_none;
}

namespace {

// Width and decimals in turn: one pair for all columns, or several that repeat along them.
std::vector<std::int64_t> widths_and_decimals(std::vector<std::int64_t> given, word columns) {
    if (given.empty() && columns == 0) return {0, 0};
    // A single number is a precision with automatic width, so 2 becomes 0 2. With more, the number
    // of pairs must divide the columns: 6 2 8 3 fits 4 columns but not 5. Odd and empty lists fail
    // before the division.
    if (given.size() == 1) return {0, given[0]};
    if (given.empty() || given.size() % 2 != 0 || columns % (given.size() / 2) != 0) err_signal(err::length);
    return given;
}

// The phrases repeat along the columns.
void format_by_phrases(const pocket* value, std::span<const fmt_phrase> phrases, word rows, word columns) {
    word width = 0;
    for (const fmt_phrase& p : phrases) width += p.width;
    // There are no phrases if there are no columns; the test avoids a division by zero.
    width = phrases.empty() ? 0 : pock_mul_count(width, columns / phrases.size());
    std::u32string text;
    ws_append(text, pock_mul_count(rows, width), U' ');
    char32_t* to = text.data();
    // The inner loop counts i as well, so each turn of the outer one writes a row. Fields follow
    // each other without a gap, and `to` moves by their widths.
    for (word i = 0; i < rows * columns;)
        for (word column = 0; column < columns; ++column, ++i) {
            ws_work_on();
            const fmt_phrase& p = phrases[column % phrases.size()];
            fmt_write_field(p, fmt_value_at(value, i), to);
            to += p.width;
        }
    const unsigned rank = std::max(value->rank(), 1u);
    word shape[max_rank];
    std::copy_n(value->shape(), value->rank(), shape);
    shape[rank - 1] = width;
    reg.result.set(rt_shaped_text(text, rank, shape));
}

} // namespace

action fmt_dyadic_format() {
    pock_require_array(reg.left);
    pock_require_array(reg.right);
    if (reg.left->rank() > 1) err_signal(err::rank);
    std::vector<std::int64_t> given = pock_ints(reg.left);
    const pocket* const value = reg.right.get();
    const word count = value->item_count();
    const word columns = value->rank() == 0 ? 1 : value->shape()[value->rank() - 1];
    // All axes but the last are taken together: shape 2 3 4 has 24 items, so 6 rows of 4 columns.
    const word rows = columns == 0 ? 0 : count / columns;
    given = widths_and_decimals(std::move(given), columns);
    if (value->is_character() && count != 0) err_signal(err::domain);

    const bool each_by_itself = given.size() == 2 && given[0] == 0; // every column as wide as it needs
    if (given.size() == 2 && suits_table(value, each_by_itself, rows)) {
        format_by_table(given[0], given[1], rows);
        return action::act_none;
    }
    word pairs = given.size() / 2;
    // Without rows there is nothing to measure, and all columns would get the same phrase, so one
    // is enough.
    if (each_by_itself) pairs = rows == 0 ? std::min<word>(columns, 1) : columns;
    std::vector<fmt_phrase> phrases;
    phrases.reserve(pairs);
    for (word i = 0; i < pairs; ++i) {
        const word from = each_by_itself ? 0 : 2 * i;
        phrases.push_back(column_phrase(given[from], given[from + 1], [&](column_range& range) {
            for (word row = 0; row < rows; ++row, ws_work_on())
                for (word column = i; column < columns; column += pairs)
                    range.add(fmt_as_decimal(fmt_value_at(value, row * columns + column)));
        }));
    }
    format_by_phrases(value, phrases, rows, columns);
    return action::act_none;
}

held disp_format_each_vector(const slot& numbers) {
    const disp_line text = disp_vector_text(numbers.get(), quad_pp(), true);
    const word count = numbers->item_count();
    temp_entry result{held(pock_new(element_type::nested, 1, count))};
    std::string_view rest = text.view();
    for (word i = 0; i < count; ++i) {
        // Relies on a single blank between the numbers and none inside them: 1 22 3 gives three
        // texts. For the last, find gives npos and the rest is taken; the minimum below keeps the
        // removal within the text.
        const std::string_view item = rest.substr(0, rest.find(' '));
        const held made = pock_from_bytes(item);
        result->items()[i] = made;
        rest.remove_prefix(std::min(item.size() + 1, rest.size()));
    }
    return result.give();
}

} // namespace zalvor
