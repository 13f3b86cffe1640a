// A line of text with a colour for each character: what log, editor, painter, clipboard and drag hand to each other.
// What a character is (`colour_code`) is stored with the text; a colour scheme has an entry for each `colour_class`,
// and `sess_colour_class` (session/colouring) leads from the one to the other.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace zalvor {

// What a colour scheme has a foreground, a background and a style for. Schemes are stored with these numbers.
enum class colour_class : std::uint8_t {
    information = 100, // in the status window
    error_message,
    warning,

    plain = 128,
    error,
    line_number,
    system_function,
    primitive,
    label,
    local_name,
    global_name,
    number,
    comment,
    keyword,
    text,
    local_system_variable,
    global_system_variable,
    direct_function,
    dyadic_operator,
    monadic_operator,
    gui_property,
    local_gui_property,
    idiom,
    link, // drawn underlined
    lamp, // the ⍝ itself: stored schemes give it the colours of `comment`
    searched,

    text_vector = 232,
    text_matrix = 236,
    read_only_text,
    numeric_array = 239,
    mixed_array = 241,
    vector_of_texts,
    object_representation = 245,
    read_only_function = 248,
    session_input, // a line that has been changed
    session,
    suspended_function = 252,
    pendent_function,
    background,
    traced_line,
};

// What a character of a text is. `200⌶` answers these numbers and `201⌶` names them.
enum class colour_code : std::uint8_t {
    none,
    comment,
    unclosed_text,
    blank,
    text,
    number,
    label,
    name,
    space, // # and ##
    bad_space,
    special_name, // ⍺ ⍵ ∇
    bad_special_name,
    niladic_system_name,
    system_function,
    system_variable,
    bad_system_name,
    keyword,
    bad_keyword,
    dot,
    primitive,
    bad_character,
    function_name,
    direct_function_name,
    idiom,
    system_operator,
    separator,
    colon,

    first_local, // the same once more, for what is local to the function
    local_name = first_local + name,
    local_system_variable = first_local + system_variable,

    called_direct_function = 54,
    object_property,
    object_event,
    object_method,
    system_command,
    user_command,
    script_attribute, // what stands behind :Access, :Implements ...
    script_member,
    dyadic_direct_operator,
    monadic_direct_operator,
    link,
    lamp,
    operand,

    json_mark = 68, // comma, braces and brackets
    json_key,
    json_text,
    json_boolean,
    json_number,
    json_null = 74,
    json_error,
    json_blank,
    markup_comment, // of XML and HTML
    markup_tag,
    markup_name,
    markup_text,
    markup_number,
    markup_blank,
    markup_content = 84,
    prompt,

    first_keyword = 119,   // + the number of the keyword; 146 and 149 are the braces of direct functions
    first_unmatched = 187, // likewise, for one without a partner
    error = 255,
};

// What a character has beside its colour and the style that the scheme gives it.
namespace text_attribute {
constexpr std::uint32_t bold = 1u << 3, italic = 1u << 4;
constexpr std::uint32_t matching_bracket = 7u << 24;
constexpr std::uint32_t searched = 1u << 31; // on the background of colour_class::searched
} // namespace text_attribute

enum class line_dimming : std::uint8_t { none, pendent, suspended };

enum class line_box : std::uint8_t { none, solid, dotted }; // round the whole line

struct coloured_line {
    std::u32string text;
    std::vector<colour_class> colours;         // one for each character, or empty: all have `rest`
    std::vector<std::uint32_t> attributes;     // one for each character, or empty
    colour_class rest = colour_class::session; // of the cells behind the text
    line_dimming dimming = line_dimming::none;
    line_box box = line_box::none;
};

} // namespace zalvor
