/*
 * Leads from what a character is to the class that a colour scheme paints it with, and builds the
 * table that tells users about both. One array of 256 classes is computed at compile time from
 * `class_rows`; single lookups, the mapping of a line and the table all read it. A new code needs
 * a place in `class_rows`, or it is painted as an error, and a row in the table, or users won't
 * find its name.
 */
#include "session/colouring/colour_codes.h"

#include "codes/token_codes.h"
#include "memory/heap/memory1.h"
#include "memory/values/pockutil.h"
#include "syntax/keywords.h"

#include <algorithm>
#include <array>
#include <string>

namespace zalvor {

namespace {

using enum colour_code;

// The position is the code: `text` is 4 and so gets MINI_CC. The order must follow the
// enumeration.
constexpr const char16_t* token_names[] = {
    u"MINI_NULL",    u"MINI_COMMENT",   u"MINI_UCC",     u"MINI_WHITE",    u"MINI_CC",      u"MINI_NC",
    u"MINI_LABEL",   u"MINI_NAME",      u"MINI_SPACE",   u"MINI_SPACEERR", u"MINI_META",    u"MINI_METAERR",
    u"MINI_QUADCON", u"MINI_QUADFN",    u"MINI_QUADVAR", u"MINI_QUADERR",  u"MINI_KEYWORD", u"MINI_KEYWORDERR",
    u"MINI_DOT",     u"MINI_PRIMITIVE", u"MINI_PRIMERR", u"MINI_FNAME",    u"MINI_DFNNAME", u"MINI_IDIOM",
    u"MINI_QUADOP",  u"MINI_DIAMOND",   u"MINI_COLON"};
// Checks only the number of names, 27; two names in the wrong order would go unnoticed.
static_assert(std::size(token_names) == unsigned(first_local));

// These codes have gaps between them, so each name stands beside its code instead of being found
// by position.
constexpr struct {
    colour_code code;
    const char16_t* name;
} custom_names[] = {
    {called_direct_function, u"SCOL_DFN_NAME"},
    {object_property, u"SCOL_OBJ_PROP"},
    {object_event, u"SCOL_OBJ_EVENT"},
    {object_method, u"SCOL_OBJ_METHOD"},
    {system_command, u"SCOL_SYS_COMMAND"},
    {user_command, u"SCOL_USR_COMMAND"},
    {script_attribute, u"SCOL_OO_ATTRIBUTE"},
    {script_member, u"SCOL_OO_MEMBER"},
    {dyadic_direct_operator, u"SCOL_DFN_DOP"},
    {monadic_direct_operator, u"SCOL_DFN_MOP"},
    {link, u"SCOL_URL"},
    {lamp, u"SCOL_LAMP"},
    {json_mark, u"SCOL_JSON_PRIM"},
    {json_key, u"SCOL_JSON_KEY"},
    {json_text, u"SCOL_JSON_STRING"},
    {json_boolean, u"SCOL_JSON_BOOL"},
    {json_number, u"SCOL_JSON_NUMBER"},
};

// What is not listed is painted as an error. No character gets 67, 73 or 83, so these have no name.
constexpr struct {
    colour_class painted;
    std::initializer_list<colour_code> codes;
} class_rows[] = {
    {colour_class::comment, {comment, colour_code(73), markup_comment}},
    {colour_class::background, {blank, colour_code(67), json_blank}},
    {colour_class::text, {text, operand, json_text, markup_text}},
    {colour_class::number, {number, json_boolean, json_number, markup_number}},
    {colour_class::label, {label}},
    {colour_class::global_name, {name, function_name, direct_function_name, markup_content}},
    {colour_class::primitive,
     {space, dot, primitive, separator, colon, script_attribute, json_mark, json_null, markup_tag}},
    {colour_class::direct_function, {special_name, called_direct_function}},
    {colour_class::global_system_variable, {niladic_system_name, system_variable}},
    {colour_class::system_function, {system_function, system_operator, system_command}},
    {colour_class::keyword, {keyword, markup_blank, colour_code(83)}},
    {colour_class::idiom, {idiom}},
    {colour_class::local_name, {local_name, user_command, script_member, json_key, markup_name}},
    {colour_class::local_system_variable, {local_system_variable}},
    {colour_class::gui_property, {object_property, object_event, object_method}},
    {colour_class::dyadic_operator, {dyadic_direct_operator}},
    {colour_class::monadic_operator, {monadic_direct_operator}},
    {colour_class::link, {link}},
    {colour_class::lamp, {lamp}},
    {colour_class::line_number, {prompt}},
};

constexpr auto classes = [] {
    std::array<colour_class, 256> of{};
    // The default comes first, and each later step overwrites it. What keeps it are unmatched
    // keywords, from 187 on, and the local forms of codes other than names and system variables.
    of.fill(colour_class::error);
    std::fill_n(&of[unsigned(first_keyword)], control::count, colour_class::keyword);
    // The braces, 146 and 149, lie within the range of keywords just filled, so this must come
    // after it.
    for (const unsigned brace : {control::open_brace, control::close_brace})
        of[unsigned(first_keyword) + brace] = colour_class::primitive;
    // Last, so that a code listed in `class_rows` wins over the ranges; for a code listed twice,
    // the later row would count.
    for (const auto& row : class_rows)
        for (const colour_code code : row.codes) of[unsigned(code)] = row.painted;
    return of;
}();

// The rows of the table, one after the other.
class table_rows {
    // The views own nothing: the literals and the keyword table behind them must outlive the rows.
    struct row {
        std::u16string_view group, name;
        colour_code code;
    };
    std::vector<row> rows_;

    void add_keywords(colour_code first, std::u16string_view group) {
        for (unsigned k = 0; k < control::count; ++k) {
            // A number without a keyword, or one without text, still gets a row, named UNKNOWN, so
            // that the codes run on without a gap.
            const keyword_row* const keyword = tok_keyword_row(k);
            const bool has_text = keyword && !keyword->display.empty();
            rows_.push_back({group, has_text ? keyword->display : u"UNKNOWN", colour_code(unsigned(first) + k)});
        }
    }

  public:
    table_rows() {
        // The same names go through twice: codes 0 to 26 as global, 27 to 53 as local. MINI_NAME
        // thus stands for 7 and for 34.
        for (const auto& [first, group] : {std::pair(none, u"Global token"), {first_local, u"Local token"}})
            for (unsigned k = 0; k < unsigned(first_local); ++k)
                rows_.push_back({group, token_names[k], colour_code(unsigned(first) + k)});
        for (const auto& custom : custom_names) rows_.push_back({u"Custom", custom.name, custom.code});
        add_keywords(first_keyword, u"Control structure");
        add_keywords(first_unmatched, u"Mismatched control structure");
        rows_.push_back({u"Generic Error", u"SCOL_ERR", error});
    }

    held as_matrix() const {
        constexpr word columns = 4;
        // Held by a temporary entry while the loop allocates a value for each cell.
        temp_entry table{pock_new_matrix(element_type::nested, rows_.size(), columns)};
        word item = 0;
        // Cells are filled row by row. The value is made before the call, so the address of the
        // items is fetched after that allocation.
        const auto put = [&](held value) { table->items()[item++] = value; };
        for (const row& r : rows_) {
            put(pock_from_wstr(r.group));
            put(pock_from_int(int(r.code)));
            put(pock_from_wstr(r.name));
            put(pock_from_int(int(sess_colour_class(r.code))));
        }
        return table.give();
    }
};

// A comment or a command that reaches the end of its line goes on behind it.
bool fills_its_line(colour_code code) { return code == comment || code == unclosed_text || code == system_command; }

} // namespace

// The code is one byte and the array has 256 entries, so no value can fall outside.
colour_class sess_colour_class(colour_code code) { return classes[unsigned(code)]; }

std::vector<colour_class> sess_colour_map_line(const std::vector<colour_code>& codes, std::size_t first,
                                               std::size_t count, colour_class fill) {
    std::vector<colour_class> mapped;
    mapped.reserve(count);
    // With 10 codes, `first` 8 and `count` 5, two characters are mapped and three cells are
    // filled. If `first` lies behind the end, all of them are filled.
    for (std::size_t i = first; i < std::min(codes.size(), first + count); ++i)
        mapped.push_back(sess_colour_class(codes[i]));
    // Looks at the last code of the whole line, not of the part asked for, so the cells behind a
    // comment take its colour even when the part starts beyond the text.
    if (!codes.empty() && fills_its_line(codes.back())) fill = sess_colour_class(codes.back());
    mapped.resize(count, fill);
    return mapped;
}

action sess_colour_code_table() { return give(table_rows().as_matrix()); }

} // namespace zalvor
