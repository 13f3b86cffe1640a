/*
 * Reads the options given to ⎕R or ⎕S into one rx_options, starting from its defaults.
 * op_variant_options_each works from the names in option_names and calls back with an option and
 * its value; the two become a given_option, whose methods check the value and either return it
 * converted or raise an error. A rule that joins two options waits until the loop is over.
 */
#include "data/regex/rx_options.h"

#include "codes/messages/text_messages.h"
#include "data/text/converting.h"
#include "memory/values/pockutil.h"
#include "operators/variant.h"

#include <algorithm>

namespace zalvor {

namespace {

enum class option {
    principal,
    mode,
    dot_all,
    eol,
    neol,
    ml,
    greedy,
    ic,
    om,
    in_enc,
    out_enc,
    enc,
    result_text,
    optimise,
    ucp,
    regex,
};
constexpr option_keyword_row<option> option_names[] = {
    {option::mode, U"Mode"},
    {option::dot_all, U"DotAll"},
    {option::eol, U"EOL"},
    {option::neol, U"NEOL"},
    {option::ml, U"ML"},
    {option::greedy, U"Greedy"},
    {option::ic, U"IC"},
    {option::om, U"OM"},
    {option::in_enc, U"InEnc"},
    {option::out_enc, U"OutEnc"},
    {option::enc, U"Enc"},
    {option::result_text, U"ResultText"},
    {option::optimise, U"Optimise"},
    {option::ucp, U"UCP"},
    {option::regex, U"Regex"},
};

enum class mode { line, document, mixed };
constexpr option_keyword_row<mode> modes[] = {{mode::line, U"L"}, {mode::document, U"D"}, {mode::mixed, U"M"}};
constexpr option_keyword_row<line_ending> endings[] = {
    {line_ending::cr, U"CR"},   {line_ending::lf, U"LF"}, {line_ending::crlf, U"CRLF"}, {line_ending::vt, U"VT"},
    {line_ending::nel, U"NEL"}, {line_ending::ff, U"FF"}, {line_ending::ls, U"LS"},     {line_ending::ps, U"PS"},
};
constexpr option_keyword_row<rx_result_text> result_texts[] = {
    {rx_result_text::simple, U"Simple"}, {rx_result_text::nested, U"Nested"}, {rx_result_text::implied, U"Implied"}};

struct given_option {
    option which;
    held value;

    [[noreturn]] void refuse(std::uint32_t message = why::regex_option_has_invalid_value) const {
        // principal has no row, so find gives the end of the table and row must not be read; the
        // message names IC instead. Any other option needs its row here.
        const auto row = std::ranges::find(option_names, which, &option_keyword_row<option>::number);
        err_signal(err::domain, message, which == option::principal ? u"IC (implied)" : utf16_from_utf32(row->name));
    }

    // A value that is no numeric scalar or lies out of range is refused by the option's name; a
    // number that is not whole gets a message of its own. As a flag, 2 is out of range.
    std::int32_t number(std::int32_t low, std::int32_t high) const {
        if (!is_number_scalar(value)) refuse();
        const auto n = whole_scalar(value);
        if (!n) err_signal(err::domain, why::regex_invalid_option_value);
        if (*n < low || *n > high) refuse();
        return *n;
    }
    bool flag() const { return number(0, 1); }

    // The name must equal a row's exactly, so l does not pass for L. Nothing is returned at the
    // end because refuse does not come back.
    template <class Table> auto rx_keyword_lookup(const Table& table) const {
        if (is_text_vector(value))
            for (const auto& row : table)
                if (row.name == pock_to_u32(value.get())) return row.number;
        refuse();
    }

    text_encoding input_encoding() const {
        // The parser lets an implied encoding through, and it is refused here under the option's
        // name. Only OutEnc keeps one.
        const text_encoding encoding = tf_parse_encoding(value, implied_encoding::allowed);
        if (encoding.code == encoding_code::implied) refuse();
        return encoding;
    }

    bool regex_flag(bool last) const {
        if (!value->is_numeric()) refuse();
        if (value->rank() > 1) err_signal(err::rank, why::regex_invalid_option_value);
        const word count = value->item_count();
        if (count != 1 && count != 2) err_signal(err::length, why::regex_invalid_option_value);
        // With a single item both calls read item 0, so it counts for patterns and transformations
        // alike.
        const auto n = whole_item(value.get(), last ? count - 1 : 0);
        // An empty n differs from 0 and from 1, so it ends here too and *n below has a value.
        if (n != 0 && n != 1) err_signal(err::domain, why::regex_invalid_option_value);
        return *n;
    }
};

// The cases assign directly, so where two options set the same field, as InEnc and Enc do, the one
// handled last wins.
void rx_option_value(const given_option& given, bool replacing, rx_options& to) {
    switch (given.which) {
    case option::principal:
    case option::ic: to.syntax.ignore_case = given.flag(); break;
    case option::mode:
        // L goes line by line. D and M both take the input whole, and M alone sets multi_line.
        to.line_mode = given.rx_keyword_lookup(modes) == mode::line;
        to.syntax.multi_line = given.rx_keyword_lookup(modes) == mode::mixed;
        break;
    case option::dot_all: to.syntax.dot_all = given.flag(); break;
    case option::greedy: to.syntax.greedy = given.flag(); break;
    case option::ucp: to.syntax.unicode_properties = given.flag(); break;
    case option::eol: to.eol = given.rx_keyword_lookup(endings); break;
    case option::neol: to.normalise_endings = given.flag(); break;
    // Negative numbers are accepted too; 0 is the value that rx_why_not_literal takes as no limit.
    case option::ml: to.match_limit = given.number(INT32_MIN, INT32_MAX); break;
    case option::om:
        if (replacing) given.refuse(why::regex_option_only_for_search);
        to.overlapping = given.flag();
        break;
    case option::in_enc: to.input = given.input_encoding(); break;
    case option::out_enc: to.output = tf_parse_encoding(given.value, implied_encoding::allowed); break;
    case option::enc: to.input = to.output = given.input_encoding(); break;
    case option::result_text:
        if (!replacing) given.refuse(why::regex_option_only_for_replace);
        to.result_text = given.rx_keyword_lookup(result_texts);
        break;
    case option::optimise: to.optimise = rx_optimise(given.number(0, int(rx_optimise::always))); break;
    case option::regex:
        // The fields hold the opposite of the flags: 1 0 gives regular expressions as patterns and
        // literal transformations.
        to.syntax.literal = !given.regex_flag(false);
        to.literal_transformations = !given.regex_flag(true);
        break;
    }
}

} // namespace

rx_options rx_read_options(bool replacing) {
    rx_options options;
    op_variant_options_each(option_names, principal_option::allowed, [&](option which, slot& value) {
        rx_option_value({which, value.value}, replacing, options);
    });
    // Mode and DotAll may come in either order, so the clash shows only when both have been read.
    if (options.syntax.dot_all && options.line_mode)
        err_signal(err::domain, why::regex_option_not_in_line_mode, u"DotAll");
    return options;
}

} // namespace zalvor
