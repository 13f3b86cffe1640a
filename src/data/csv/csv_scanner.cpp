/*
 * Splits text that arrives in pieces into fields, one for each call. Characters pass through
 * layers: more_text fetches a piece, take_char decodes and unifies line breaks, csv_next_char
 * applies the escape, and the scan functions look for the end of the field. The field stays in
 * field_ until the next scan, and the returned field_end tells what ended it. The caller moves
 * place forward and, with fixed widths, calls finish_fixed_record behind the last field.
 */
#include "data/csv/csv_scanner.h"

#include "codes/messages/file_messages.h"
#include "memory/heap/long_work.h"

namespace zalvor {

namespace {

// An escaped character carries a mark, so that it equals none that has a meaning.
constexpr char32_t end_of_input = 0xFFFFFFFF, escape_mark = 0x80000000;

// Only used to stop a run early: the character found there is then decoded and compared as a
// whole.
signed char first_byte(char32_t c) {
    char bytes[longest_utf8];
    rt_utf8_encode(c, bytes);
    return bytes[0];
}

} // namespace

// With fixed widths no character escapes, so escape_ is none. It is declared before escape_lead_
// and thus is set when that is computed from it.
csv_scanner::csv_scanner(const csv_options& options, csv_source source)
    : options_(options), escape_(options.widths.empty() ? options.escape : options.none), source_(std::move(source)),
      separator_lead_(first_byte(options.separator)), quote_lead_(first_byte(options.quote)),
      escape_lead_(first_byte(escape_)) {}

// Replaces the text, so it may be called only when at_ has reached end_. What a field needs of the
// old piece must already be in field_.
bool csv_scanner::more_text() {
    ws_work_on();
    text_.clear();
    if (!source_(text_)) place.refuse_field(why::csv_invalid_field_value, err::translation);
    at_ = text_.view().begin();
    end_ = text_.view().end();
    return at_ != end_;
}

inline char32_t csv_scanner::take_char() { // every line break is LF
    if (at_ == end_ && !more_text()) [[unlikely]]
        return end_of_input;
    const char32_t c = utf8_next(at_);
    // A CR at the end of a piece needs the next piece to tell whether an LF belongs to it. If the
    // input ends there, the CR alone is the line break.
    if (c == '\r' && (at_ != end_ || more_text()) && *at_ == '\n') ++at_;
    return options_.csv_is_line_break(c) ? U'\n' : c;
}

inline char32_t csv_scanner::csv_next_char() {
    const char32_t c = take_char();
    // The end of the input has all bits set, so the mark leaves it unchanged and it is still
    // recognised behind an escape.
    return c == escape_ ? take_char() | escape_mark : c;
}

// The characters that can have no meaning go to the field together. find_byte gives signed bytes, so all beyond ASCII
// are below '\r' and end the run, too: they may be line breaks.
inline char32_t csv_scanner::take_run_and_char() {
    const char* const start = at_;
    at_ = find_byte(at_, end_, [separator = separator_lead_, quote = quote_lead_, escape = escape_lead_](auto b) {
        return (b <= '\r') | (b == separator) | (b == quote) | (b == escape);
    });
    field_.put({start, at_});
    return csv_next_char();
}

inline bool csv_scanner::is_trimmed(char32_t c) const {
    return options_.trim && options_.csv_is_blank(c & ~escape_mark);
}

field_end csv_scanner::csv_scan_field() {
    field_.clear();
    char32_t c = csv_next_char();
    if (c == end_of_input) return field_end::no_field;
    while (is_trimmed(c)) c = csv_next_char();
    if (c == options_.quote) return scan_quoted();
    for (; c != options_.separator && c != '\n' && c != end_of_input; c = take_run_and_char()) {
        if (c == options_.quote) place.refuse_field(why::csv_invalid_field_format);
        field_.put_char(c & ~escape_mark);
    }
    // Leading blanks were skipped before anything was stored, so the trimmed size alone tells
    // where to cut.
    if (options_.trim) field_.cut_to(options_.trimmed(field_.view()).size());
    if (c == options_.separator) return field_end::separator;
    return c == '\n' ? field_end::line : field_end::input;
}

// Begins behind the opening quote, with field_ empty. Blanks inside the quotes are kept, whatever
// trim says.
field_end csv_scanner::scan_quoted() {
    char32_t c;
    for (;; field_.put_char(c & ~escape_mark)) {
        c = take_run_and_char();
        if (c == end_of_input) place.refuse_field(why::csv_unexpected_end_of_input);
        // The character behind a quote decides: with double_quote, a second quote is stored once
        // and the field goes on, so "a""b" gives a"b. Otherwise the field is closed and c is
        // already the character behind it.
        if (c == options_.quote && ((c = csv_next_char()) != options_.quote || !options_.double_quote)) break;
    }
    while (is_trimmed(c)) c = csv_next_char();
    if (c == options_.separator) return field_end::separator;
    if (c != '\n' && c != end_of_input) place.refuse_field(why::csv_invalid_field_format);
    return c == '\n' ? field_end::line : field_end::input;
}

field_end csv_scanner::scan_fixed_field(word width) {
    field_.clear();
    field_end end = field_end::separator;
    word taken = 0;
    for (; taken < width; ++taken) {
        const char32_t c = csv_next_char();
        if (c == '\n') {
            if (!options_.ragged) place.refuse_record(why::csv_incorrect_record_length);
            end = field_end::line;
            break;
        }
        if (c == end_of_input) {
            // The input may end only between records, unless Ragged allows a short last one.
            if (!options_.ragged && (taken != 0 || place.field != 0))
                place.refuse_field(why::csv_unexpected_end_of_input);
            end = taken != 0 ? field_end::input : field_end::no_field;
            break;
        }
        // A leading blank that is trimmed isn't stored but still counts in taken, as it uses up
        // width.
        if (!field_.empty() || !is_trimmed(c)) field_.put_char(c);
    }
    if (options_.trim)
        field_.cut_to(options_.trimmed(field_.view()).size());
    else
        field_.put_blanks(width - taken);
    return end;
}

field_end csv_scanner::finish_fixed_record() {
    for (;;) {
        const char32_t c = csv_next_char();
        if (c == '\n') return field_end::line;
        if (c == end_of_input) return field_end::input;
        // With Ragged, whatever stands behind the last field is skipped up to the line break.
        if (!options_.ragged) place.refuse_record(why::csv_incorrect_record_length);
    }
}

} // namespace zalvor
