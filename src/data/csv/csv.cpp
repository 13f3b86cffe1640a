// The options and arguments of ⎕CSV, and where its text comes from and goes to.
#include "data/csv/csv.h"

#include "codes/messages/file_messages.h"
#include "codes/messages/general_messages.h"
#include "core/threads/streams.h"
#include "data/csv/csv_read.h"
#include "data/csv/csv_write.h"
#include "data/text/converting.h"
#include "data/text/textfile.h"
#include "data/text/tie_text.h"
#include "memory/values/chars.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "operators/variant.h"
#include "runtime/files/native_ties.h"
#include "runtime/text/text.h"
#include "runtime/text/unicode.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>
#include <cstdint>
#include <utility>

namespace zalvor {

namespace {

// The first one, principal, has no keyword in the table below. csv_option reads it as invert and
// reports its errors under that name.
enum class option {
    principal,
    invert,
    separator,
    quote_char,
    escape_char,
    widths,
    decimal,
    thousands,
    trim,
    ragged,
    double_quote,
    fill,
    records,
    overwrite,
    if_exists,
    line_ending,
};
constexpr option_keyword_row<option> option_names[] = {
    {option::invert, U"Invert"},
    {option::separator, U"Separator"},
    {option::quote_char, U"QuoteChar"},
    {option::escape_char, U"EscapeChar"},
    {option::widths, U"Widths"},
    {option::decimal, U"Decimal"},
    {option::thousands, U"Thousands"},
    {option::trim, U"Trim"},
    {option::ragged, U"Ragged"},
    {option::double_quote, U"DoubleQuote"},
    {option::fill, U"Fill"},
    {option::records, U"Records"},
    {option::overwrite, U"Overwrite"},
    {option::if_exists, U"IfExists"},
    {option::line_ending, U"LineEnding"},
};
constexpr option_keyword_row<bool> if_exists_values[] = {{false, U"Error"}, {true, U"Replace"}};

// The option must have a row in option_names, for what the search finds is used as it is. That is
// why csv_option replaces principal by invert before anything can be refused.
[[noreturn]] void refuse_option(option which) {
    const auto row = std::ranges::find(option_names, which, &option_keyword_row<option>::number);
    err_signal(err::domain, why::file_option_has_invalid_value, utf16_from_utf32(row->name));
}

// One option with its value, and the checks that turn the value into what csv_options holds.
// Values of the wrong kind get a message about numbers or characters, while those of the right
// kind but out of range go to refuse_option, which names the option.
struct given_option {
    static constexpr auto not_a_number = why::option_has_invalid_numeric_value;
    option which;
    held value;

    void require(bool condition) const {
        if (!condition) refuse_option(which);
    }
    void require_rank(unsigned highest) const { require(value->is_array() && value->rank() <= highest); }

    // Accepts 0 to highest, so number(1) reads a flag. The conversion admits all 32-bit integers,
    // and a negative one is then refused under the name of the option.
    std::int32_t number(std::int32_t highest) const {
        const std::int32_t n = pock_require_numeric_singleton(value, INT32_MIN, INT32_MAX, not_a_number);
        require(n >= 0 && n <= highest);
        return n;
    }

    char32_t character(unsigned highest_rank = 0) const {
        require_rank(highest_rank);
        require(value->item_count() == 1);
        if (!value->is_character()) err_signal(err::domain, why::option_has_invalid_character_value);
        const char32_t c = rt_char_at(value.get(), 0);
        // Neither 0 nor none can be given as a character, because both serve as marks for "no
        // character": none for the quote and the escape, 0 for the thousands.
        require(c != 0 && c < csv_options::none);
        return c;
    }
    // An empty vector switches the character off. A scalar or a vector of one item goes through
    // character(), which refuses longer ones.
    char32_t character_or(char32_t none) const {
        require_rank(1);
        return value->item_count() == 0 ? none : character(1);
    }

    // An empty value gives an empty list, which described_columns takes as no widths at all. The
    // kind is tested item by item, so an empty text passes too.
    std::vector<word> widths() const {
        require_rank(1);
        std::vector<word> all;
        for (word i = 0; i < value->item_count(); ++i) {
            const auto width = value->is_numeric() ? whole_item(value.get(), i) : std::nullopt;
            if (!width) err_signal(err::domain, not_a_number);
            require(*width > 0);
            all.push_back(*width);
        }
        return all;
    }

    double real() const {
        require_rank(0);
        const auto x = value->is_numeric() ? real_item(value.get(), 0) : std::nullopt;
        if (!x) err_signal(err::domain, not_a_number);
        return *x;
    }
};

// Puts one option into its place. Rules that involve several options are left to read_options,
// which tests them when all have come, so that they hold in whatever order the options were given.
void csv_option(option which, const slot& value, csv_options& to) {
    const given_option given{which == option::principal ? option::invert : which, value.value};
    switch (which) {
    case option::principal:
    // The highest number accepted is that of columns, so a layout placed behind it in csv_layout
    // would be refused here.
    case option::invert: to.layout = csv_layout(given.number(int(csv_layout::columns))); break;
    case option::separator: to.separator = given.character(); break;
    case option::quote_char: to.quote = given.character_or(to.none); break;
    case option::escape_char: to.escape = given.character_or(to.none); break;
    case option::widths: to.widths = given.widths(); break;
    case option::decimal:
        // Only these two get through, so the narrowing to char below loses nothing.
        given.require(given.character() == U'.' || given.character() == U',');
        to.marks.decimal = char(given.character());
        break;
    case option::thousands: to.marks.thousands = given.character_or(0); break;
    case option::trim: to.trim = given.number(1); break;
    case option::ragged: to.ragged = given.number(1); break;
    case option::double_quote: to.double_quote = given.number(1); break;
    case option::fill: to.fill = given.real(); break;
    case option::records:
        // 0 asks for the default of csv_options. read_csv compares with that same default to find
        // out whether everything is to be read.
        to.records = given.number(INT32_MAX) == 0 ? csv_options{}.records : given.number(INT32_MAX);
        break;
    case option::overwrite: to.overwrite = given.number(1); break;
    // This sets the same flag as Overwrite, so when both are given the one handled last decides.
    case option::if_exists: to.overwrite = op_variant_match_keyword(if_exists_values, value); break;
    case option::line_ending: to.ending = tf_parse_line_ending(value.value); break;
    }
}

csv_options read_options() {
    csv_options options;
    op_variant_options_each(option_names, principal_option::allowed,
                            [&](option which, slot& value) { csv_option(which, value, options); });
    // A thousands mark that can itself occur in a number would make the number ambiguous. The 0
    // for "no mark" passes, for a view of a literal leaves out the terminating zero.
    constexpr std::u32string_view part_of_numbers = U"+-Ee0123456789";
    const char32_t thousands = options.marks.thousands;
    if (part_of_numbers.find(thousands) != part_of_numbers.npos || thousands == char32_t(options.marks.decimal))
        refuse_option(option::thousands);
    // Quote and escape may be equal only if both are none, since then there is nothing to confuse.
    // The separator must differ from both in any case.
    if (options.separator == options.quote || options.separator == options.escape ||
        (options.escape == options.quote && options.escape != options.none))
        err_signal(err::domain, why::csv_special_characters_must_differ);
    return options;
}

// Afterwards the right argument is a nested vector; a text or a number alone is its one item.
word take_right_argument(word most_items) {
    // Without this wrapping the text 'abc' would look like three arguments of one character each.
    if (is_text_vector(reg.right.value) || is_number_scalar(reg.right.value)) {
        held_list one;
        one.push(reg.right);
        reg.right.set(one.finish());
    }
    pock_require_array(reg.right, why::invalid_right_argument);
    if (reg.right->rank() > 1) err_signal(err::rank, why::invalid_right_argument);
    const word count = reg.right->item_count();
    if (count == 0 || count > most_items) err_signal(err::length, why::invalid_right_argument);
    // argument() takes the items as values of their own, so a simple vector, such as one of two
    // numbers, must become nested as well.
    pock_to_nested(reg.right);
    return count;
}

// An empty result means that the argument was not given, and callers test for it. Only argument(0)
// needs no test, because take_right_argument has refused an empty vector. That must have run
// before.
held argument(word index) { return index < reg.right->item_count() ? reg.right->items()[index] : held{}; }

std::int32_t tie_number(held scalar) {
    // Valid tie numbers are negative. What is no whole scalar becomes 0 and so fails the same
    // test.
    const std::int32_t number = whole_scalar(scalar).value_or(0);
    if (number >= 0) err_signal(err::domain, why::native_tie_number_invalid);
    return nf_find_slot(number).number;
}

// Brings together what the widths, the types and the header flag say about the columns. The number
// of columns can come from the widths or from a vector of types, and stays open if neither is
// given.
csv_columns described_columns(const csv_options& options) {
    constexpr auto wrong = why::invalid_csv_column_description;
    csv_columns columns;
    if (!options.widths.empty()) columns.count = options.widths.size();
    if (const held types = argument(2)) {
        require_numeric_vector(types, wrong);
        const word count = types->item_count();
        // The exchange stores the new count and answers the old one. With three widths and four
        // types, 3 is compared with 4 and refused; without widths there is no old count, and
        // value_or lets the new one be compared with itself. An empty vector changes nothing.
        if (types->rank() == 1 && count != 0 && std::exchange(columns.count, count).value_or(count) != count)
            err_signal(err::length, why::csv_inconsistent_column_count);
        for (word i = 0; i < count; ++i) {
            const std::int32_t type = whole_item(types.get(), i).value_or(-1);
            if (type < 0 || type > int(csv_column_type::number_or_empty)) err_signal(err::domain, wrong);
            columns.types.push_back(csv_column_type(type));
        }
        // A scalar type holds for columns in general and says nothing about their number.
        if (types->rank() == 0) columns.usual = columns.types[0];
    }
    if (const held flag = argument(3))
        columns.has_header = pock_require_numeric_singleton(flag, 0, 1, why::invalid_csv_header_specification);
    // Tested only here, because either the widths or the types may have supplied the number.
    if (options.ragged && !columns.count) err_signal(err::domain, why::ragged_needs_number_of_columns);
    return columns;
}

// Sources in the workspace give their text in portions that stay in the cache.
constexpr word portion = 32 << 10;

// A text of 70000 characters comes as 32768, 32768 and 4464. After that nothing is put, and the
// answer is still true, which is how the end shows. The slot is kept by reference and must outlive
// the source.
csv_source text_source(const slot& text) {
    return [&text, next = word(0)](text_buffer& to) mutable {
        const word count = std::min(portion, text->item_count() - next);
        to.put_chars(text.get(), std::exchange(next, next + count), count);
        return true;
    };
}

// Each line gets a line feed, the last one too. The size is tested before a line is put and lines
// are never split, so one long line can take the buffer well beyond a portion. The slot must
// outlive the source here as well.
csv_source lines_source(const slot& lines) {
    return [&lines, next = word(0)](text_buffer& to) mutable {
        for (; next < lines->item_count() && to.size() < portion; ++next) {
            const held line = lines->items()[next];
            if (!is_text_vector(line) && !to.empty()) break; // an error only when it is reached
            require_text_vector(line, why::invalid_csv_source);
            to.put_chars(line.get());
            to.put('\n');
        }
        return true;
    };
}

// With form 0 the source is a tie number or the name of a file, and the encoding tells how to
// decode it. For N and S the encoding plays no part.
struct source_description {
    char32_t form = 0; // N: lines, S: one text
    text_encoding encoding;
};

source_description described_source() {
    constexpr auto wrong = why::invalid_csv_source_type;
    const held description = argument(1);
    if (description && !description->is_plain()) err_signal(err::domain, wrong);
    if (description && description->rank() > 1) err_signal(err::rank, wrong);
    // With no description, or an empty one, a nested source is taken as lines and anything else as
    // a file or tie.
    if (!description || description->item_count() == 0) return {argument(0)->is_nested() ? U'N' : 0, {}};
    // Only a single character can be a form. Longer text and numbers are left to
    // tf_parse_encoding.
    if (!description->is_character() || description->item_count() > 1) return {0, tf_parse_encoding(description)};
    const char32_t form = rt_char_at(description.get(), 0);
    if (form != U'N' && form != U'S') err_signal(err::domain, wrong);
    return {form, {}};
}

held read_from(csv_source source, const csv_options& options) {
    csv_scanner scanner(options, std::move(source));
    return csv_read_all(scanner, options, described_columns(options));
}

// Whatever comes until the other end of a pipe has had enough.
action read_tied_stream(nf_tie_record& tie, const text_encoding& usual, const csv_options& options) {
    // The mark of an encoding can stand only at the very start of a stream, so the position is
    // looked at before any reading. All else is captured by copy, so the handler does not depend
    // on the variables of the caller.
    return thr_read_tied_stream(tie, SIZE_MAX, [=, at_start = tie.position == 0](std::string_view bytes) {
        text_encoding encoding = usual;
        if (at_start) tf_take_mark(bytes, encoding);
        // Decodes as much as it can from the front and drops those bytes. It answers true with
        // nothing put once all bytes are used up, and false if some are left of which none can be
        // decoded.
        const auto what_can_be_decoded = [&](text_buffer& to) {
            const std::size_t count = tf_decode_span(bytes, encoding, to);
            const bool had_ended = bytes.empty();
            bytes.remove_prefix(count);
            return count != 0 || had_ended;
        };
        return give(read_from(what_can_be_decoded, options));
    });
}

held read_tie(std::int32_t tie, const text_encoding& encoding, const csv_options& options) {
    // The description is checked before the file is opened, so an error in it leaves the tie as it
    // was.
    csv_columns columns = described_columns(options);
    tie_reader file;
    file.open(tie, encoding, why::none);
    csv_scanner scanner(options, [&](text_buffer& to) { return file.read(to); });
    temp_entry data{csv_read_all(scanner, options, std::move(columns))};
    // The scanner reads ahead of the records it delivers. Handing back the rest lets the next call
    // with Records go on where this one stopped.
    file.give_back(scanner.unread());
    return data.give();
}

// The first call swaps the whole text into the buffer without copying it. The text is empty from
// then on, so the next call delivers nothing and the reading ends. The buffer of the caller is
// used up by this.
held read_whole(text_buffer& text, const csv_options& options) {
    const auto all_at_once = [&](text_buffer& to) {
        to.swap(text);
        text.clear();
        return true;
    };
    return read_from(all_at_once, options);
}

action read_csv(const csv_options& options) {
    constexpr auto wrong = why::invalid_csv_source;
    constexpr word most_items = 4;
    // This has to come before described_source and argument(), which rely on the nested vector it
    // leaves in the register.
    take_right_argument(most_items);
    const auto [form, encoding] = described_source();
    // Kept in an entry of its own, because the sources made from it hold a reference and read from
    // it while the result grows.
    const temp_entry source{pock_share(argument(0))};
    if (source->is_array() && source->rank() > 1) err_signal(err::rank, wrong);
    if (form == U'N') {
        if (!source->is_nested()) err_signal(err::domain, wrong);
        if (source->rank() != 1) err_signal(err::rank, wrong);
        return give(read_from(lines_source(source), options));
    }
    if (form == U'S') {
        require_text_vector(source.value, wrong);
        return give(read_from(text_source(source), options));
    }
    if (is_number_scalar(source.value)) {
        const std::int32_t tie = tie_number(source.value);
        // A tie without a stated encoding is read as UTF-8. For a named file the implied encoding
        // is passed on to tf_read_utf8 as it is.
        const text_encoding usual =
            encoding.code == encoding_code::implied ? text_encoding{encoding_code::utf8} : encoding;
        const bool reads_all = options.records == csv_options().records;
        // This way reads on to the end of the stream, so it is taken only if all records are
        // wanted. With a limit on the records even a tie that cannot seek goes through read_tie.
        if (reads_all && !nf_find_slot(tie).seekable) return read_tied_stream(nf_find_slot(tie), usual, options);
        return give(read_tie(tie, usual, options));
    }
    const std::u32string name = tf_file_name(source.value);
    text_buffer text;
    if (thr_leads_to_stream(name))
        return thr_read_stream(name, [=, encoding = encoding](std::string_view bytes) {
            text_buffer came;
            tf_read_utf8(bytes, encoding, came);
            return give(read_whole(came, options));
        });
    tf_read_utf8(name, encoding, text);
    return give(read_whole(text, options));
}

held write_to_array(const csv_options& options) {
    constexpr auto wrong = why::invalid_csv_destination;
    char32_t form = U'S';
    if (const held description = argument(1)) {
        if (!description->is_character()) err_signal(err::domain, wrong);
        if (description->rank() != 0) err_signal(err::rank, wrong);
        form = rt_char_at(description.get(), 0);
        if (form != U'N' && form != U'S') err_signal(err::domain, wrong);
    }
    constexpr std::string_view cut_here = "\xFF"; // no UTF-8 holds this byte
    text_buffer text;
    // For N all records are written into one text that is cut apart afterwards. An ordinary line
    // ending would not do as the place to cut, for a quoted field may contain one.
    csv_write_all(reg.left.value, options, form == U'N' ? cut_here : line_ending_text(options.ending), text);
    if (form == U'S') return rx_chars_from_text(text.view());
    held_list lines;
    // Each round takes what stands before the mark, then removes it together with the mark: "a,b",
    // mark, "c,d", mark gives two lines. This relies on every record ending with the mark, the
    // last one included.
    for (std::string_view rest = text.view(); !rest.empty();) {
        const std::string_view line = rest.substr(0, rest.find(cut_here));
        lines.push(rx_chars_from_text(line));
        rest.remove_prefix(line.size() + cut_here.size());
    }
    return lines.finish();
}

action write_into_tie(nf_tie_record& tie, std::string_view text, const text_encoding& encoding) {
    if (tie.seekable) {
        const std::size_t mark = tf_tie_begin_output(tie, encoding);
        // The number answered includes the bytes of the encoding mark, here as well as for a
        // stream.
        return tf_give_bytes_written(mark + tf_tie_write(tie, text, encoding, why::unable_to_encode_file));
    }
    text_buffer bytes;
    // A stream that has already carried data must not get a second mark in its middle.
    if (tie.position == 0) bytes.put(encoding.mark());
    tf_encode_span(text, encoding, bytes, why::unable_to_encode_file);
    // The bytes are copied into a string that is handed over, because the buffer ends with this
    // function. For the same reason the handler captures the count and not the buffer.
    return thr_write_tied_stream(tie, std::string(bytes.view()),
                                 [count = bytes.size()](const nf_tie_record&) { return tf_give_bytes_written(count); });
}

action write_csv(const csv_options& options) {
    take_right_argument(2);
    const held destination = argument(0);
    // A tie number has to be a scalar, while a name may be a scalar or a vector.
    if (!destination->is_plain() || destination->rank() > (destination->is_numeric() ? 0 : 1))
        err_signal(err::rank, why::invalid_csv_destination);
    // An empty destination asks for the text as the result instead of a file.
    if (destination->item_count() == 0) return give(write_to_array(options));

    nf_tie_record* const tie = destination->is_numeric() ? nf_look_up(tie_number(destination)) : nullptr;
    const std::u32string name = tie ? U"" : tf_file_name(destination);
    const text_encoding encoding = argument(1) ? tf_parse_encoding(argument(1)) : text_encoding{encoding_code::utf8};
    text_buffer text;
    // The whole text is made before anything is written, so data that cannot be converted leaves
    // the destination untouched.
    csv_write_all(reg.left.value, options, line_ending_text(options.ending), text);
    if (tie) return write_into_tie(*tie, text.view(), encoding);
    // A stream is written into only if overwriting is allowed. Otherwise the name goes on to the
    // create mode below.
    if (options.overwrite && thr_leads_to_stream(name)) return tf_write_into_stream(name, text.view(), encoding);
    const auto mode = options.overwrite ? write_mode::overwrite : write_mode::create;
    return tf_give_bytes_written(tf_write_utf8(name, text.view(), mode, encoding).bytes);
}

} // namespace

// The limit comes first, so the category is asked only for code points that Unicode has. Zs holds
// the space and the no-break space, but not the tab.
bool csv_options::is_wide_blank(char32_t c) { return c <= last_unicode && uc_general_category(c) == uc_category::Zs; }

// Records and fields are counted from 0 inside. Adding the index origin makes the first one record
// 1 with ⎕IO=1 and record 0 with ⎕IO=0.
void csv_place::refuse_record(std::uint32_t message) const {
    err_signal(err::domain, message, rt_qprintf(u" in record %lu (%QIO=%d)", record + quad_io(), quad_io()));
}

// Here the caller chooses the error number, while refuse_record always signals a domain error.
void csv_place::refuse_field(std::uint32_t message, std::uint32_t error) const {
    err_signal(error, message,
               rt_qprintf(u" in record %lu, field %lu (%QIO=%d)", record + quad_io(), field + quad_io(), quad_io()));
}

action sysfn_csv() {
    // The options are read and checked first in both directions, so a wrong one is reported before
    // any argument is looked at. A left argument is the data to write; without one the call reads.
    const csv_options options = read_options();
    return reg.left ? write_csv(options) : read_csv(options);
}

} // namespace zalvor
