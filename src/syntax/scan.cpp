/*
 * Turns APL source text into byte tokens, from left to right. tok_scan makes a line_scanner, whose
 * run() takes one token at a time: scan_token picks the routine for the first character,
 * end_reference closes a dotted reference once its segment is complete, and mark_idiom adds a
 * marker where a known phrase ends. Operands mostly stand in front of their token code, so the
 * last byte tells what came before, and routines look back at written bytes or take them off
 * again. Names and constants go into reg.name_table, and tokens hold their positions there. Lines
 * of one definition must be scanned in order with the same scan_carry, which holds open braces and
 * clauses.
 */
#include "syntax/scan.h"

#include "codes/err.h"
#include "codes/sysname.h"
#include "codes/token_codes.h"
#include "memory/heap/memory1.h"
#include "memory/tables/pool.h"
#include "memory/values/acc.h"
#include "numeric/decimal.h"
#include "runtime/text/unicode.h"
#include "spaces/symtab.h"
#include "spaces/sysvars/quadvar.h"
#include "syntax/idiom_scan.h"
#include "syntax/keywords.h"
#include "syntax/numeric.h"

#include <algorithm>
#include <cerrno>
#include <cmath>
#include <cstring>
#include <string>
#include <vector>

namespace zalvor {

namespace {

// Positions therefore run from 0 to 4094.
constexpr unsigned most_names = 4095;
constexpr unsigned deepest_parentheses = 256;

// Thrown from deep within a scan; tok_scan catches it and returns too_many_names.
struct table_is_full {};

// Position of a name or constant in the line name table, where it is entered once. Each carries its position in the
// upper half of its type word: a hint that counts only when the table agrees.
unsigned name_position(held entry) {
    pocket_list* table = reg.name_table.as<pocket_list>();
    const unsigned hint = entry->type >> 32, size = table->size();
    // The hint may stem from another table, so the entry must really stand at that place. With 10
    // names in the table, a hint of 12 fails the range test, and a hint of 4 fails when another
    // entry is there.
    if (hint < size && (*table)[hint] == entry) return hint;
    if (size == most_names) throw table_is_full{};
    // No word of the block is left, so room for eight entries is made. The resize may move
    // pockets: keep holds the entry meanwhile, and both entry and table are fetched again
    // afterwards.
    if (table->block_words() == std::int64_t(size + 3)) {
        temp_entry keep(pock_share(entry));
        pock_resize(reg.name_table, size + 8);
        entry = keep.give();
        --entry->count; // not by a release: it may have no other reference yet
        table = reg.name_table.as<pocket_list>();
    }
    // The lower half, the type proper, stays; only the old hint is replaced.
    entry->type = (entry->type & 0xFFFFFFFF) | word(size) << 32;
    table->begin()[size] = pock_share(entry);
    table->set_size(size + 1);
    return size;
}

// name_position compares pockets, not contents. A constant used twice gets one position only
// because the pool hands back the same pocket for equal values.
unsigned constant_position(temp_entry& value) { return name_position(pool_intern(pool_mode::insert, value)); }

enum class text_shape { vector, string }; // a string of one character is a scalar

std::u32string_view without_trailing_blanks(std::u32string_view text) {
    while (!text.empty() && tok_is_blank(text.back())) text.remove_suffix(1);
    return text;
}

// The shape matters for a single character: 'a' in quotes becomes a scalar of rank 0, while a
// comment of one character stays a vector of length 1.
unsigned text_position(std::u32string_view text, text_shape shape) {
    temp_entry value;
    if (text.empty()) {
        value.set(pock_empty_text());
    } else {
        const unsigned rank = shape == text_shape::string && text.size() == 1 ? 0 : 1;
        value.set(pock_new(element_type::wchar32, rank, text.size()));
        std::memcpy(value->data(), text.data(), 4 * text.size());
    }
    return constant_position(value);
}

// Scans one line and is then done with. Tokens go straight into the scanned_line. The fields named
// start are indexes into out_, not into the text, and begin at 1 because out_[0] is the line
// start.
class line_scanner {
  public:
    line_scanner(std::u32string_view text, scan_carry& carry, scanned_line& line)
        : text_(text), carry_(carry), out_(line.tokens), header_(line.header) {}
    void run();

  private:
    // A dotted reference being written. Groups put it aside and take it up again when they close.
    struct chain {
        bool after_dot = false;  // the next token or group is a segment
        std::size_t start = 0;   // of the first segment
        std::size_t segment = 0; // of the latest one
    };
    struct group {
        chain outer;
        std::size_t start; // where the unit begins that ends with the group
        char32_t bracket;  // that opened it
    };

    std::u32string_view text_;
    std::size_t at_ = 0;
    scan_carry& carry_;
    std::vector<std::uint8_t>& out_;
    line_header& header_;
    std::size_t blanks_ = 0; // skipped before the current token
    std::size_t statement_start_ = 1;
    bool has_separators_ = false;
    unsigned parentheses_ = 0;
    chain chain_;
    std::vector<group> groups_;
    // What a following dot or [ refers back to. A whole group or reference counts as one unit, so
    // close_group and end_reference set this back to its beginning: behind (a b) it is the index
    // of the opening parenthesis.
    std::size_t unit_start_ = 1;     // of the current token or group
    std::size_t previous_start_ = 1; // of the one before it
    idiom_cursor idioms_;

    bool in_braces() const { return carry_.brace_depth > 0; }
    unsigned last() const { return out_.back(); }
    char32_t peek(std::size_t ahead = 0) const { return at_ + ahead < text_.size() ? text_[at_ + ahead] : 0; }
    std::u32string_view rest() const { return text_.substr(at_); }

    void skip_blanks() {
        blanks_ = 0;
        for (; at_ < text_.size() && tok_is_blank(text_[at_]); ++at_) ++blanks_;
    }

    void put(unsigned code) { out_.push_back(std::uint8_t(code)); }
    // High byte first: operand 300 gives the bytes 1, 44, code.
    void put_wide(std::size_t operand, unsigned code) {
        if (operand > 0xFFFF) err_signal(err::limit);
        put(operand >> 8);
        put(operand);
        put(code);
    }
    // The low byte stands before the code in any case; above 255 the full operand follows as an
    // extension. Operand 300 gives 44, code, 1, 44, extension.
    void put_narrow(std::size_t operand, unsigned code) {
        put(operand);
        put(code);
        if (operand > 0xFF) put_wide(operand, token::extension);
    }
    void put_control(unsigned code, unsigned leading_zeros = 1);
    void put_unrecognised(std::size_t length);

    void scan_token(unsigned kind);
    void scan_numbers();
    void scan_string();
    void scan_system_name();
    void scan_name();
    void scan_colon();
    void scan_special_name();
    void scan_comment();
    void scan_diamond();
    void scan_dot();
    void scan_arrow();
    void scan_open_brace();
    void scan_close_brace();
    void scan_group();
    bool starts_number() const;
    bool at_label() const;
    bool keyword_fits(const keyword_row& row, std::size_t end) const;
    bool only_a_comment_follows(std::size_t from) const;

    void open_group(char32_t bracket, std::size_t unit_start);
    void close_group(char32_t opened_by);
    void mark_idiom(std::u32string_view spelling, std::size_t start);
    void end_reference();
    void end_clause();
    void put_separator();
    void finish();
};

// Kinds that cannot be a segment behind a dot. run() adds ) [ and ] itself, because they share
// their class with (, which may well begin a segment, as in a.(b c).
bool ends_reference(unsigned kind) {
    switch (kind) {
    case token::branch:
    case char_class::colon:
    case char_class::diamond:
    case char_class::lamp:
    case char_class::open_brace:
    case char_class::close_brace: return true;
    default: return false;
    }
}

void line_scanner::run() {
    header_ = {};
    header_.label = line_header::no_label;
    out_.reserve(64);
    out_.assign({token::line_start});
    skip_blanks();
    // 256 blanks or more are not recorded: the header keeps 0.
    if (blanks_ < 256) header_.leading_blanks = blanks_;
    while (at_ < text_.size()) {
        const char32_t c = text_[at_];
        const unsigned kind = tok_char_token(c);
        // In a.⋄b the dot has no segment. Unless this is cleared before the token is written,
        // end_reference would take the separator for one.
        if (ends_reference(kind) || c == U')' || c == U'[' || c == U']') chain_.after_dot = false;
        previous_start_ = std::exchange(unit_start_, out_.size());
        const std::size_t first_character = at_, first_byte = out_.size();
        scan_token(kind);
        end_reference();
        // A finished reference or direct function is no part of a longer phrase, so matching
        // starts afresh. scan_close_brace has already fed the } to the idiom cursor. The test
        // relies on end_reference having run first.
        if (last() == token::reference_end || kind == char_class::close_brace)
            idioms_.reset();
        else
            mark_idiom(text_.substr(first_character, at_ - first_character), first_byte);
        skip_blanks();
    }
    finish();
}

void line_scanner::scan_token(unsigned kind) {
    switch (kind) {
    case char_class::digit:
    case char_class::high_minus: return scan_numbers();
    case char_class::quote: return scan_string();
    case char_class::quad: return scan_system_name();
    case char_class::letter: return scan_name();
    case char_class::colon: return scan_colon();
    case char_class::special: return scan_special_name();
    case char_class::lamp: return scan_comment();
    case char_class::diamond: return scan_diamond();
    case char_class::dot: return scan_dot();
    case char_class::arrow: return scan_arrow();
    case char_class::open_brace: return scan_open_brace();
    case char_class::close_brace: return scan_close_brace();
    case char_class::group: return scan_group();
    case char_class::unknown: return put_unrecognised(1);
    case char_class::hash:
        ++at_;
        if (peek() == U'#') {
            ++at_;
            return put(token::parent_space);
        }
        return put(token::root_space);
    // For the remaining characters tok_char_token gives the token code itself.
    default: ++at_; put(kind);
    }
}

// The token that was spelt so may end an idiom. Where the token to its left rules the idiom out, no marker is written.
void line_scanner::mark_idiom(std::u32string_view spelling, std::size_t start) {
    idioms_.feed(spelling, start);
    const auto found = idioms_.longest_idiom();
    if (!found || !idiom_suits(idiom_rows[found->number].use, tok_phrase_neighbour(&out_[found->start - 1]))) return;
    // First the distance in bytes back to the start of the phrase, then its number. The tokens of
    // the phrase stay in front of the marker, which is why scan_dot can simply cut it off.
    put(unsigned(out_.size() - found->start));
    put(found->number);
    put(token::idiom);
}

// at_ must still be at the first character of the piece: the text is copied from there before at_
// moves on.
void line_scanner::put_unrecognised(std::size_t length) {
    put_wide(text_position(text_.substr(at_, length), text_shape::vector), token::unrecognised);
    at_ += length;
}

// Control tokens of a line are chained, the last one first. ctrl_match.h then puts its links in place of the chain, and
// the keyword's depth in place of the zero before it. Two more zeros keep room for the second link of line_end.
void line_scanner::put_control(unsigned code, unsigned leading_zeros) {
    out_.insert(out_.end(), leading_zeros, 0);
    const unsigned previous = header_.control_chain;
    // The place of the code byte, behind two link bytes. For a { at the start of a line, the line
    // start and one zero make the size 2; the link goes to indexes 2 and 3 and the code to 4.
    const std::size_t offset = first_token_offset + out_.size() + 2;
    if (offset > 0xFFFF) err_signal(err::limit);
    header_.control_chain = std::uint16_t(offset);
    put(previous >> 8);
    put(previous);
    put(code);
    put(token::control);
}

bool line_scanner::starts_number() const {
    const char32_t c = peek();
    return is_digit(c) || c == U'¯' || (c == U'.' && is_digit(peek(1)));
}

// Numbers side by side are one constant. One that overflows makes all of them decimal.
void line_scanner::scan_numbers() {
    const std::size_t start = at_;
    // The length is taken and at_ set back before put_unrecognised runs, since that copies from
    // at_. One token gets everything from the first number up to the failing one; scanning goes on
    // behind it.
    const auto keep_as_text = [&] { put_unrecognised(std::exchange(at_, start) - start); };
    // ⎕FR counts as it is when the line is scanned, not when it runs.
    num_mode mode = num_mode(quad_fr());
    std::vector<num_record> numbers;
    bool complex = false;
    for (std::size_t after = at_; starts_number();) {
        ws_meet_interrupt();
        const num_record n = io_scan_number(num_syntax_apl, rest(), mode);
        // At least one character is taken. Were nothing consumed, keep_as_text could put a token
        // of length 0 and run() would never get past this place.
        at_ += std::max<std::size_t>(n.consumed, 1);
        // In 1 1E400 the 1 is first read as a double, then 1E400 reports ERANGE. The list is
        // emptied and both are read again from the text, so that no digits are lost on the way
        // through a double. A second ERANGE finds the mode already decimal and ends in
        // keep_as_text, so there is one restart at most.
        if (n.error == ERANGE && mode == num_mode::float64 && n.type != element_type::cmpx) {
            mode = num_mode::decimal;
            numbers.clear();
            complex = false;
            at_ = start;
            continue;
        }
        if (n.error != 0) return keep_as_text();
        complex |= n.type == element_type::cmpx;
        numbers.push_back(n);
        // Blanks behind the last number are given back, because run() counts them anew for a
        // comment that may follow.
        after = at_;
        skip_blanks();
        if (!starts_number()) at_ = after;
    }
    // Complex values are pairs of doubles, so a decimal beside one must be finite as a double.
    // 1E400 is not, and together with 2J1 it turns the whole list into text.
    const auto fits_beside_complex = [](const num_record& n) {
        return n.type != element_type::decf_bid || std::isfinite(dec_to_double(n.decimal));
    };
    if (complex && !std::ranges::all_of(numbers, fits_beside_complex)) return keep_as_text();

    element_type type = mode == num_mode::decimal ? element_type::decf_bid : element_type::float64;
    if (complex) type = element_type::cmpx;
    temp_entry value(pock_new(type, numbers.size() > 1 ? 1 : 0, numbers.size()));
    for (std::size_t i = 0; i < numbers.size(); ++i) {
        const num_record& n = numbers[i];
        ws_meet_interrupt();
        if (complex) {
            const bool decimal = n.type == element_type::decf_bid;
            value->data<complex_value>()[i] = {decimal ? dec_to_double(n.decimal) : n.re, n.im};
        } else if (mode == num_mode::decimal) {
            std::memcpy(value->data<decimal_value>() + i, &n.decimal, sizeof n.decimal);
        } else {
            value->data<double>()[i] = n.re;
        }
    }
    put_narrow(constant_position(value), numbers.size() > 1 ? token::numeric_vector : token::constant);
}

void line_scanner::scan_string() {
    std::u32string string;
    // In 'it''s' the first round appends it, sees a second quote right behind, adds one quote and
    // lets ++i step over the other; the next round appends s and stops. With no closing quote the
    // rest of the line becomes one unrecognised token.
    for (std::size_t i = at_ + 1;; ++i) {
        const std::size_t quote = text_.find(U'\'', i);
        if (quote == text_.npos) return put_unrecognised(text_.size() - at_);
        string.append(text_, i, quote - i);
        i = quote + 1;
        if (i == text_.size() || text_[i] != U'\'') {
            at_ = i;
            break;
        }
        string += U'\'';
    }
    put_narrow(text_position(string, text_shape::string), token::constant);
}

void line_scanner::scan_system_name() {
    const std::size_t length = tok_name_length(text_.substr(at_ + 1));
    if (length == 0) {
        ++at_;
        return put(token::quad);
    }
    const std::u32string_view word = text_.substr(at_ + 1, length);
    const sysname_row* row = nullptr;
    if (length <= longest_word) row = sysfn_find_name(std::u16string(word.begin(), word.end()), true);
    const unsigned code = row ? row->code & 0xFF : 0;
    // ⎕QNULL and ⎕QQUOTE are only the table's names for ⎕ and ⍞.
    if (!row || (row->kind == sysname_kind::variable && (code == sysvar::quad || code == sysvar::quote_quad)))
        return put_unrecognised(length + 1);
    at_ += length + 1;
    put(code);
    switch (row->kind) {
    case sysname_kind::function: return put(token::system_function);
    case sysname_kind::variable: return put(token::system_variable);
    case sysname_kind::niladic: return put(token::niladic_name);
    case sysname_kind::op: return put(token::system_operator);
    }
}

void line_scanner::scan_name() {
    const std::u32string_view name = text_.substr(at_, tok_name_length(rest()));
    const unsigned position = name_position(sym_lookup(std::u16string(name.begin(), name.end()), insert::yes));
    at_ += name.size();
    // A low position fits into the token code itself, one byte. Others take four: first_name, high
    // byte, low byte, extension. at_label and scan_colon depend on both forms.
    if (token::first_name + position <= 0xFF) return put(token::first_name + position);
    put(token::first_name);
    put_wide(position, token::extension);
}

// A name at the very start of the line.
bool line_scanner::at_label() const {
    if (in_braces() || previous_start_ != 1) return false;
    // Two bytes are the line start and a short name, five the line start and a long one.
    // previous_start_ is 1 only while the unit before the colon is the first of the line.
    return out_.size() == 2 ? last() >= token::first_name : out_.size() == 5 && out_[1] == token::first_name;
}

void line_scanner::scan_colon() {
    if (at_label()) {
        header_.label = out_.size() == 2 ? out_[1] - token::first_name : out_[2] << 8 | out_[3];
        ++at_;
        return put(token::label_end);
    }
    const std::size_t word_at = at_ + 1;
    // For :: the word is the second colon alone.
    const std::size_t length = peek(1) == U':' ? 1 : tok_name_length(text_.substr(word_at));
    const keyword_row* row = nullptr;
    if (length <= longest_word) row = tok_keyword_by_text(text_.substr(word_at, length));
    if (row && keyword_fits(*row, word_at + length)) {
        at_ = word_at + length;
        put_control(row->code);
        // An expression follows these keywords, and end_clause marks its end. The flag is in the
        // carry because a brace opened in the expression can take it over several lines.
        if (row->code == control::else_if || row->code == control::case_ || row->code == control::case_list)
            carry_.open_clause = true;
        // These keywords take the rest of the line as plain text. The test needs their codes to
        // stay next to each other, from access to end_section.
        if (row->code >= control::access && row->code <= control::end_section) {
            put_wide(text_position(without_trailing_blanks(rest()), text_shape::vector), token::keyword_text);
            at_ = text_.size();
        }
    } else if (in_braces()) {
        // Only the colon is taken. In braces :If is no keyword, so this is a guard and If is
        // scanned next as a name.
        ++at_;
        put_control(control::guard);
    } else {
        put_unrecognised(length + 1);
    }
}

bool line_scanner::keyword_fits(const keyword_row& row, std::size_t end) const {
    // The error guard belongs to direct functions and all other keywords outside them, so the
    // braces decide before any question of place.
    if (in_braces()) return row.code == control::error_guard;
    if (row.code == control::error_guard) return false;
    const unsigned before = last();
    const bool at_start = before == token::line_start || before == token::separator || before == token::label_end;
    return (!row.starts_statement || at_start) && (!row.ends_statement || only_a_comment_follows(end));
}

// Also true at the end of the line and before a ⋄.
bool line_scanner::only_a_comment_follows(std::size_t from) const {
    while (from < text_.size() && tok_is_blank(text_[from])) ++from;
    return from == text_.size() || text_[from] == U'⋄' || text_[from] == U'⍝';
}

void line_scanner::scan_special_name() {
    const char32_t c = text_[at_++];
    unsigned name = unsigned(special::del);
    if (c == U'⍺') name = unsigned(special::alpha);
    if (c == U'⍵') name = unsigned(special::omega);
    if (peek() == c) {
        ++at_;
        // A doubled symbol has the code of the single one plus alpha_alpha, so the values in
        // special cannot be reordered freely. The bits set below let scan_close_brace tell what
        // kind of operator the braces hold.
        name += unsigned(special::alpha_alpha);
        if (c != U'∇') carry_.operands[carry_.brace_depth] |= c == U'⍺' ? 1 : 2;
    }
    put(name);
    put(token::special_name);
}

void line_scanner::scan_comment() {
    if (blanks_ > 0) put_narrow(std::min<std::size_t>(blanks_, 0xFFFF), token::comment_blanks);
    if (unit_start_ == 1) header_.leading_blanks = 0; // the token comment_blanks has them
    put_wide(text_position(without_trailing_blanks(text_.substr(at_ + 1)), text_shape::vector), token::comment);
    at_ = text_.size();
}

void line_scanner::end_clause() {
    // While braces are open, the end of the line belongs to the direct function and not to the
    // clause, which stays open for a later line.
    if (in_braces() || !carry_.open_clause) return;
    put_control(control::clause_end);
    carry_.open_clause = false;
}

// Closes a statement with its length in bytes, low byte first, unlike put_wide. For a⋄b with short
// names, a ends with 1, 0, separator; the next statement starts at index 5 and finish() closes it
// the same way.
void line_scanner::put_separator() {
    const std::size_t length = out_.size() - statement_start_;
    if (length > 0xFFFF) err_signal(err::limit);
    put(length);
    put(length >> 8);
    put(token::separator);
    statement_start_ = out_.size();
    has_separators_ = true;
}

void line_scanner::scan_diamond() {
    ++at_;
    // Statements within braces get no length of their own; they count towards the statement around
    // the braces.
    if (in_braces()) return put_control(control::diamond);
    end_clause();
    put_separator();
}

void line_scanner::scan_dot() {
    if (starts_number()) return scan_numbers();
    ++at_;
    if (last() == token::idiom)
        out_.resize(out_.size() - token_properties[token::idiom].bytes); // its end is an operand
    const bool after_braces = last() == token::control && out_[out_.size() - 2] == control::close_brace;
    if (after_braces) return put(token::product_dot);
    const bool continues = last() == token::reference_end;
    // Whether the dot is a product or goes on with a reference depends on the token to its left.
    // If that is a reference end, which takes three bytes, the fourth byte from the end is the
    // code of the last segment.
    if (token_properties[continues ? out_[out_.size() - 4] : last()].product_dot) return put(token::product_dot);
    // A further dot takes the end off again and lengthens the same chain. Otherwise a new chain
    // starts at the unit before the dot.
    if (continues)
        out_.resize(out_.size() - 3);
    else
        chain_.start = chain_.segment = previous_start_;
    put_wide(out_.size() - chain_.segment, token::reference_dot);
    chain_.segment = out_.size();
    chain_.after_dot = true;
}

void line_scanner::end_reference() {
    // Runs after each token but writes only when a segment has just been completed. a.b becomes a,
    // 0, 1, reference_dot, b, 0, 1, reference_end, each number being the length of the segment
    // before it. The whole reference then counts as one unit.
    if (!chain_.after_dot || last() == token::reference_dot) return;
    chain_.after_dot = false;
    put_wide(out_.size() - chain_.segment, token::reference_end);
    unit_start_ = chain_.start;
}

// ⍺← at the start of a statement gives the default left argument.
void line_scanner::scan_arrow() {
    ++at_;
    const std::size_t size = out_.size();
    const bool after_alpha = last() == token::special_name && out_[size - 2] == unsigned(special::alpha);
    // Statements in braces are parted by control tokens, not separators, so the byte in front of
    // the two for ⍺ shows whether one begins here. Those two bytes are then replaced by the
    // control token.
    const unsigned before = in_braces() && after_alpha ? out_[size - 3] : 0;
    if (before != token::control && before != token::line_start) return put(token::assign);
    out_.resize(size - 2);
    put_control(control::default_left);
}

void line_scanner::open_group(char32_t bracket, std::size_t unit_start) {
    // With an empty chain, dots inside the group start references of their own. In a.(b c) the
    // outer after_dot returns only with the ), so the reference ends behind the group and not
    // behind b.
    groups_.push_back({chain_, unit_start, bracket});
    chain_ = {};
}

void line_scanner::close_group(char32_t opened_by) {
    const auto waits_for_another = [&] { return !groups_.empty() && groups_.back().bracket != opened_by; };
    while (opened_by == U'{' && waits_for_another()) groups_.pop_back(); // a brace ends all that is open within it
    if (groups_.empty() || waits_for_another()) {                        // opened on an earlier line, or never
        chain_ = {};
        return;
    }
    chain_ = groups_.back().outer;
    unit_start_ = groups_.back().start;
    groups_.pop_back();
}

void line_scanner::scan_open_brace() {
    ++at_;
    // Depth 255 is the deepest, since depth is the index into operands. The entry is cleared
    // because an earlier function at the same depth may have left its bits there.
    if (++carry_.brace_depth == carry_.operands.size()) err_signal(err::limit);
    carry_.operands[carry_.brace_depth] = 0;
    put_control(control::open_brace);
    open_group(U'{', unit_start_);
}

void line_scanner::scan_close_brace() {
    mark_idiom(text_.substr(at_++, 1), out_.size()); // the marker of {⍵[⍋⍵]} stands before the }
    const unsigned operands = carry_.operands[carry_.brace_depth];
    // 2 and 3 both mean that ⍵⍵ occurs, with or without ⍺⍺.
    if (operands >= 2)
        put_control(control::close_dyadic_operator);
    else
        put_control(operands == 1 ? control::close_monadic_operator : control::close_brace);
    // A } too many still gets its token, but the depth stays at 0 and does not wrap round.
    if (carry_.brace_depth > 0) --carry_.brace_depth;
    close_group(U'{');
}

void line_scanner::scan_group() {
    switch (text_[at_++]) {
    case U'(':
        if (++parentheses_ > deepest_parentheses) err_signal(err::limit);
        put(token::open_parenthesis);
        return open_group(U'(', unit_start_);
    case U')':
        if (parentheses_ > 0) --parentheses_;
        // () has no value: its opening parenthesis is replaced by an unrecognised token with the
        // text (, which fails when it is reached.
        if (last() == token::open_parenthesis) {
            out_.pop_back();
            put_wide(text_position(U"(", text_shape::vector), token::unrecognised);
        }
        put(token::close_parenthesis);
        return close_group(U'(');
    case U'[': // what is indexed belongs to the unit
        put(token::open_bracket);
        return open_group(U'[', previous_start_);
    default: put(token::close_bracket); return close_group(U'[');
    }
}

void line_scanner::finish() {
    // The order counts: the clause end and line_end belong to the last statement, so they must be
    // written before put_separator measures it. A line without ⋄ gets no separator at all.
    end_clause();
    if (in_braces()) put_control(control::line_end, 3);
    if (has_separators_) put_separator();

    header_.brace_depth = carry_.brace_depth;
}

} // namespace

scan_result tok_scan(std::u32string_view text, scan_carry& carry, scanned_line& line) {
    if (!reg.name_table) sym_new_line_table();
    try {
        line_scanner(text, carry, line).run();
    } catch (const table_is_full&) {
        // The line then holds the tokens written so far, and names already entered stay in the
        // table.
        return scan_result::too_many_names;
    }
    return scan_result::done;
}

scan_result tok_scan_line(std::u32string_view text) {
    // A fresh carry that is dropped afterwards: braces left open here are not continued by another
    // line.
    scan_carry carry;
    scanned_line line;
    reg.code.release();
    if (const scan_result failure = tok_scan(text, carry, line); failure != scan_result::done) return failure;
    reg.code.set(tok_line_pocket(line));
    return scan_result::done;
}

held tok_line_pocket(const scanned_line& line) {
    // One block of bytes, the header first and the tokens directly behind it.
    pocket* const code = pock_new(element_type::wchar8, 1, sizeof line.header + line.tokens.size());
    std::memcpy(code->data(), &line.header, sizeof line.header);
    std::memcpy(code->data() + sizeof line.header, line.tokens.data(), line.tokens.size());
    return code;
}

} // namespace zalvor
