/*
 * Checks the two operands and takes them out as UTF-8 strings or codes, then tells whether a
 * search can do without regular expressions. The constructor reads the patterns first, because the
 * number of transformation strings is checked against theirs. rx_why_not_literal looks at the
 * finished operands together with the options and the input, and returns the first obstacle it
 * meets.
 */
#include "data/regex/rx_operands.h"

#include "codes/messages/text_messages.h"
#include "core/parse.h"
#include "data/text/converting.h"

#include <algorithm>

namespace zalvor {

namespace {

// An operand that is not nested is one text whatever its length, so 'abc' is one pattern and not
// three.
std::vector<std::string> texts_of(held operand, std::uint32_t message) {
    return utf8_texts(
        operand->is_nested() ? std::span(operand->items(), operand->item_count()) : std::span(&operand, 1), message);
}

std::vector<rx_code> codes_of(const pocket* numbers) {
    std::vector<rx_code> codes;
    for (word i = 0; i < numbers->item_count(); ++i) {
        // whole_item may give nothing, which is tested before the value is read. The highest code
        // accepted is 3, pattern_number.
        const auto code = whole_item(numbers, i);
        if (!code || *code < 0 || *code > int(rx_code::pattern_number))
            err_signal(err::domain, why::invalid_transformation_format);
        codes.push_back(rx_code(*code));
    }
    return codes;
}

bool any_holds(const std::vector<std::string>& texts, std::string_view characters) {
    return std::ranges::any_of(texts,
                               [=](const std::string& text) { return text.find_first_of(characters) != text.npos; });
}

} // namespace

rx_operands::rx_operands(held left, held right, bool replacing) {
    constexpr auto wrong = why::invalid_transformation_format;
    if (!exec_unwrapped(left).is_pocket()) err_signal(err::syntax, why::invalid_regular_expression_format);
    if (left->is_nested() && left->rank() != 1) err_signal(err::rank, why::invalid_regular_expression_format);
    patterns = texts_of(left, why::invalid_regular_expression_format);

    // transformation began as kind::function and stays so; strings and codes remain empty.
    if (exec_is_function(right)) return;
    if (!right->is_array()) err_signal(err::domain, wrong);
    if (right->rank() > 1) err_signal(err::rank, wrong);
    scalar = right->rank() == 0 && !right->is_character();
    if (right->is_numeric()) {
        if (replacing) err_signal(err::domain, wrong);
        transformation = kind::codes;
        codes = codes_of(right.get());
        return;
    }
    // Three patterns take one nested string or three, while two are a length error. Text that is
    // not nested needs no check, being one string.
    if (right->is_nested() && right->item_count() != 1 && right->item_count() != patterns.size())
        err_signal(err::length, wrong);
    transformation = kind::strings;
    strings = texts_of(right, wrong);
}

std::u16string_view rx_why_not_literal(const rx_operands& operands, const rx_options& options, held input,
                                       bool to_file) {
    constexpr std::size_t most_patterns = 16, most_codes = 4;
    if (!is_text_vector(input)) return u"single character array input required";
    if (operands.transformation == rx_operands::kind::function) return u"transformation is a function";
    if (options.syntax.ignore_case) return u"IC option is set";
    if (options.normalise_endings) return u"NEOL option is set";
    if (options.match_limit != 0) return u"ML option is set";
    if (to_file) return u"output is to file";
    if (operands.patterns.empty()) return u"zero search patterns";
    // Sixteen patterns still pass, seventeen do not.
    if (operands.patterns.size() > most_patterns) return u"too many search patterns";
    if (std::ranges::any_of(operands.patterns, &std::string::empty)) return u"zero length search pattern";
    // A ] or } is not listed, since without its opening partner it stands for itself. The pattern
    // a.c stops here, unless the syntax is literal and the dot is only a dot.
    if (!options.syntax.literal && any_holds(operands.patterns, "$()*+.?[\\^{|")) return u"regex in search pattern";
    if (!options.literal_transformations && any_holds(operands.strings, "%&\\"))
        return u"transformation string is not a simple literal";
    // Strings leave codes empty as well, so the kind has to be asked first.
    if (operands.transformation == rx_operands::kind::codes && operands.codes.empty())
        return u"zero transformation codes";
    if (operands.codes.size() > most_codes) return u"too many transformation codes";
    if (options.result_text == rx_result_text::nested) return u"Option ResultText is set";
    return {};
}

} // namespace zalvor
