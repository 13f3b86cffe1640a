// ⎕JSON: its options, and the choice of a direction.
#include "codes/messages/general_messages.h"
#include "codes/messages/text_messages.h"
#include "data/json/json.h"
#include "data/json/json_names.h"
#include "data/json/json_writer.h"
#include "data/text/converting.h"
#include "data/text/utf8_text.h"
#include "memory/values/chars.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "operators/variant.h"

namespace zalvor {

namespace {

enum class option {
    principal,
    format,
    compact,
    null,
    high_rank,
    dialect,
    duplicate_names,
    fold_names,
    hierarchy,
    idle // may be given, and changes nothing
};
// The principal option has no row here, since it is given without a keyword; read_options() treats
// it as Format.
constexpr option_keyword_row<option> option_names[] = {
    {option::format, U"Format"},        {option::compact, U"Compact"},     {option::null, U"Null"},
    {option::high_rank, U"HighRank"},   {option::dialect, U"Dialect"},     {option::duplicate_names, U"DuplicateNames"},
    {option::fold_names, U"FoldNames"}, {option::hierarchy, U"Hierarchy"}, {option::idle, U"_R"},
};
constexpr option_keyword_row<json_mode> high_ranks[] = {{json_mode::plain, U"Error"}, {json_mode::split, U"Split"}};
constexpr option_keyword_row<bool> dialects[] = {{false, U"JSON"}, {true, U"JSON5"}};

constexpr auto bad_value = why::invalid_use_of_variant_bad_option_value;

// Answers true for a null itself and false for the enclosed text ⊂'null'; other values are an
// error.
bool is_null_reference(held value) {
    if (value->whole_type() == null_type_word) return true;
    const pocket* const text = json_enclosed_text(value);
    if (!text || rt_pocket_strcmp(text, u"null") != 0) err_signal(err::domain, bad_value);
    return false;
}

json_options read_options() {
    json_options options;
    op_variant_options_each(option_names, principal_option::allowed, [&](option which, slot& value) {
        // Takes a single number, 0 or 1, and signals an error for the rest.
        const auto flag = [&] { return pock_require_numeric_singleton(value.value, 0, 1, bad_value) != 0; };
        switch (which) {
        case option::principal:
        case option::format:
            options.mode = option_letter(value.value, U"DM") == U'M' ? json_mode::matrix : json_mode::plain;
            break;
        case option::compact: options.compact = flag(); break;
        case option::null: options.null_is_reference = is_null_reference(value.value); break;
        // This sets the same member as Format does, so of the two the one handled last holds.
        case option::high_rank: options.mode = op_variant_match_keyword(high_ranks, value); break;
        case option::dialect: options.json5 = op_variant_match_keyword(dialects, value); break;
        case option::duplicate_names: options.duplicate_names = flag(); break;
        case option::fold_names: options.fold_names = flag(); break;
        case option::hierarchy: options.hierarchy = flag(); break;
        // The value is dropped, but it must still be 0 or 1.
        case option::idle: flag(); break;
        }
    });
    return options;
}

// Without a left argument the type decides: characters are imported, all else is exported. A left
// argument must be a scalar, 1 for export and 0 for import; even a vector of one item is a rank
// error.
bool is_export() {
    if (reg.left.empty()) return !reg.right->is_character();
    if (reg.left->is_array() && reg.left->rank() != 0) err_signal(err::rank, why::invalid_left_argument);
    return pock_require_numeric_singleton(reg.left.value, 0, 1, why::json_invalid_left_argument);
}

held json_import_from_array(const pocket* array, const json_options& options) {
    if (!array->is_plain()) err_signal(err::domain, why::invalid_right_argument);
    // The order of the tests decides which error is told: a simple numeric array of rank 3 gives
    // the rank error, a numeric matrix the domain error.
    if (array->rank() > 2) err_signal(err::rank, why::invalid_right_argument);
    if (!array->is_character()) err_signal(err::domain, why::invalid_right_argument);
    text_buffer text;
    if (array->rank() < 2) {
        text.put_chars(array);
    } else {
        for (word row = 0, width = array->shape()[1]; row < array->shape()[0]; ++row) {
            text.put_chars(array, row * width, width);
            // The break keeps the end of one row apart from the start of the next, so that 12
            // above 34 is not read as 1234. In JSON5 it also ends a comment begun with two
            // slashes.
            text.put('\r');
        }
    }
    return json_import(text.view(), options);
}

// The text is built up whole in a buffer outside the result, and the character array is made from
// it once its length is known.
held json_export_to_array(held value, const json_options& options) {
    text_buffer text;
    json_export(value, text, options);
    return rx_chars_from_text(text.view());
}

} // namespace

action sysfn_json() {
    // The direction is settled before the options are read, so a bad left argument is reported
    // first.
    const bool exporting = is_export();
    const json_options options = read_options();
    return give(exporting ? json_export_to_array(reg.right.value, options)
                          : json_import_from_array(reg.right.get(), options));
}

// A left argument of 1 turns an APL name back into the JSON name, and 0 goes the other way. Unlike
// in is_export(), an array of any rank will do here if it has one item.
action json_name_convert() {
    require_text_vector(reg.right.value, why::invalid_right_argument);
    if (reg.left->is_array() && reg.left->item_count() != 1) err_signal(err::length, why::invalid_left_argument);
    const bool back = pock_require_numeric_singleton(reg.left.value, 0, 1, why::invalid_left_argument);
    const std::u32string name = pock_to_u32(reg.right.get());
    return give(rx_chars_from_text(utf8_from_utf32(back ? json_name_from_apl(name) : json_name_to_apl(name))));
}

} // namespace zalvor
