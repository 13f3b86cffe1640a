// The options of ⎕XML, and the choice of a direction.
#include "data/xml/xml.h"

#include "codes/messages/text_messages.h"
#include "data/text/utf8_text.h"
#include "memory/values/pockutil.h"
#include "operators/variant.h"

namespace zalvor {

namespace {

enum class option { principal, whitespace, markup, unknown_entity, format };
// One set serves all the options, and set_option refuses what an option does not have: replace is
// for unknown entities only, trim for white space only.
enum class choice { preserve, strip, trim, replace };

// Format stands in this table alone, so the inverted form can be asked for by variant but not in
// the left argument.
constexpr option_keyword_row<option> variant_names[] = {
    {option::whitespace, U"Whitespace"},
    {option::markup, U"Markup"},
    {option::unknown_entity, U"UnknownEntity"},
    {option::format, U"Format"},
};
constexpr option_keyword_row<choice> variant_choices[] = {
    {choice::preserve, U"Preserve"}, {choice::strip, U"Strip"}, {choice::trim, U"Trim"}, {choice::replace, U"Replace"}};

// The left argument says the same in other words.
constexpr option_keyword_row<option> argument_names[] = {
    {option::whitespace, U"whitespace"}, {option::markup, U"markup"}, {option::unknown_entity, U"unknown-entity"}};
constexpr option_keyword_row<choice> argument_choices[] = {
    {choice::preserve, U"preserve"}, {choice::strip, U"strip"}, {choice::trim, U"trim"}, {choice::replace, U"replace"}};

// The field is written before the answer is known, so after false the options are not fit for use.
bool set_option(option which, choice chosen, xml_options& to) { // false: it has no such choice
    const bool preserve = chosen == choice::preserve;
    if (which == option::markup) {
        to.keep_markup = preserve;
        return preserve || chosen == choice::strip;
    }
    if (which == option::unknown_entity) {
        to.keep_unknown_entities = preserve;
        return preserve || chosen == choice::replace;
    }
    // Whatever is neither strip nor preserve becomes trim here, replace too, which the last line
    // then refuses.
    to.whitespace = chosen == choice::strip ? xml_whitespace::strip : xml_whitespace::trim;
    if (preserve) to.whitespace = xml_whitespace::preserve;
    return chosen != choice::replace;
}

// Compares the whole word exactly, upper and lower case included, and answers the enum value of
// its row. What is no text vector gets another message than a word that is not in the table.
template <class Table> auto xml_keyword_index(const Table& table, held keyword, std::uint32_t unknown) {
    if (!is_text_vector(keyword)) err_signal(err::domain, why::xml_invalid_left_argument);
    for (const auto& row : table)
        if (row.name == pock_to_u32(keyword.get())) return row.number;
    err_signal(err::domain, unknown);
}

// Both words are looked up before anything is set. The pair whitespace and replace passes both
// lookups, and is then refused by set_option because the two do not go together.
void read_pair(held pair, xml_options& to) {
    if (!is_nested_vector(pair) || pair->item_count() != 2) err_signal(err::domain, why::xml_invalid_left_argument);
    const option which = xml_keyword_index(argument_names, pair->items()[0], why::xml_invalid_option_name);
    if (!set_option(which, xml_keyword_index(argument_choices, pair->items()[1], why::xml_invalid_option_value), to))
        err_signal(err::domain, why::xml_invalid_option_value);
}

// The variant is read first and the left argument after it, so the left argument wins where both
// set the same option. What neither names keeps the default of xml_options.
xml_options xml_read_options() {
    xml_options options;
    op_variant_options_each(variant_names, principal_option::none, [&](option which, slot& value) {
        if (which == option::format)
            options.inverted = option_letter(value.value, U"MI") == U'I';
        else if (!set_option(which, op_variant_match_keyword(variant_choices, value), options))
            op_variant_unknown_keyword(op_variant_text(value), keyword_role::value);
    });
    if (reg.left.empty()) return options;
    // The first item tells the two shapes apart: in a single pair it is the option's name, a
    // simple text, while in a vector of pairs it is itself nested.
    if (is_nested_vector(reg.left.value) && reg.left->items()[0]->is_nested())
        for (word i = 0; i < reg.left->item_count(); ++i) read_pair(reg.left->items()[i], options);
    else
        read_pair(reg.left.value, options);
    return options;
}

} // namespace

// A character vector is parsed, and any other right argument, a character matrix too, goes to
// xml_write_array. Options are read first, so a bad option is reported before the right argument
// is looked at. Both ways go through the buffer, because neither xml_parse nor rx_chars_from_text
// may be given text that lies in the workspace.
action sysfn_xml() {
    const xml_options options = xml_read_options();
    text_buffer text;
    if (reg.right->is_character() && reg.right->rank() == 1) {
        text.put_chars(reg.right.get());
        return give(xml_parse(text.view(), options));
    }
    xml_write_array(reg.right.value, options, text);
    return give(rx_chars_from_text(text.view()));
}

} // namespace zalvor
