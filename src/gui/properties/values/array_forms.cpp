/*
 * Defines the forms of properties whose values are kept as arrays. A form joins a check, which
 * runs when a value is given, with the answer for a property that has none and, where the kept
 * value differs from the given one, a way to turn it back. Most checks are chains of small steps
 * run from left to right on one slot. A step may signal an error, replace the value with the form
 * to be kept, or empty the slot, which ends the chain and leaves nothing kept. Some also record in
 * the description what they learn about the value, such as whether a text is a matrix.
 */
#include "gui/properties/values/array_forms.h"

#include "codes/messages/general_messages.h"
#include "codes/messages/object_messages.h"
#include "gui/objects/object_names.h"
#include "gui/properties/values/gui_desc.h"
#include "gui/properties/values/rich_formats.h"
#include "gui/properties/values/selection_values.h"
#include "gui/properties/values/setting_forms.h"
#include "gui/properties/values/text_values.h"
#include "memory/layouts.h"
#include "memory/values/squeeze.h"

namespace zalvor {
namespace {

// Checks are put together from steps. A step takes the value, and the description first if it needs it.
template <auto Step> void run_step(gui_desc& desc, slot& value) {
    // An earlier step may have released the value, and the later ones look into it without asking.
    // This is what lets empty_clears stand before steps that would refuse an empty value.
    if (value.empty()) return;
    if constexpr (std::invocable<decltype(Step), gui_desc&, slot&>)
        Step(desc, value);
    else
        Step(value);
}
// The fold over the comma runs the steps in the order written. Many rely on it, such as a step
// that reads two lengths of the shape after rank<2>.
template <auto... Step> void steps(gui_desc& desc, slot& value) { (run_step<Step>(desc, value), ...); }

void accept(gui_desc&, slot&) {}
template <unsigned Lowest, unsigned Highest = Lowest> void rank(slot& value) {
    gui_require_rank(value.value, Lowest, Highest);
}
template <word Most, err::number Error = err::domain> void at_most(slot& value) {
    gui_require(gui_count_of(value.value) <= Most, Error);
}
template <auto Step> void each(slot& value) { gui_each_item(value, Step); }
// An empty value takes the property back to having none, so the form's unset answer applies again.
void empty_clears(slot& value) {
    if (gui_is_empty(value.value)) value.release();
}

// Texts.

void is_text(slot& value) { gui_require(value->is_character()); }
template <text_shape Shape> void text(slot& value) { text_check_text_value(value.value, Shape); }
void is_row(slot& value) { text<text_shape::one_row>(value); }
void is_text_vector(slot& value) {
    is_text(value);
    rank<1>(value);
}

bool is_text_matrix(const slot& value) { return value->is_character() && value->rank() == 2; }

// Tells whether the characters would each fit in a byte: code 255 passes and 256 doesn't. The
// shape is left to the caller.
bool has_narrow_characters(const slot& value) {
    return value->is_character() &&
           std::ranges::all_of(pock_to_u32(value.get()), [](char32_t c) { return c <= UINT8_MAX; });
}

// A Label may have a matrix as its caption, which is taken as it is; for other classes the value
// has to pass as one row.
void check_caption(gui_desc& desc, slot& value) {
    desc.text_is_matrix = is_text_matrix(value);
    if (desc.class_code != gui_class::label || !desc.text_is_matrix) is_row(value);
}

void check_shown_text(gui_desc& desc, slot& value) {
    text<text_shape::rows>(value);
    desc.text_is_matrix = is_text_matrix(value);
}

void check_list_items(gui_desc& desc, slot& value) {
    text<text_shape::rows>(value);
    desc.items_are_matrix = is_text_matrix(value);
    // These two classes take their items as a vector, so a matrix that passed as rows is still a
    // RANK ERROR for them.
    const bool is_view = desc.class_code == gui_class::tree_view || desc.class_code == gui_class::list_view;
    gui_require(!(is_view && desc.items_are_matrix), err::rank);
}

// Characters may be a matrix, with an item in each row; other arrays go up to a vector. The items
// of a nested one must each be one row, while simple numbers pass without a further check.
void text_check_items_arg(slot& value) {
    gui_require(value->is_array());
    gui_require_rank(value.value, 0, value->is_character() ? 2 : 1);
    if (value->is_nested()) each<is_row>(value);
}

void check_titles(slot& value) {
    if (value->is_plain() && gui_is_empty(value.value)) return value.release();
    gui_require(value->is_nested());
    rank<1>(value);
    text<text_shape::nested_rows>(value);
}

// A Grid may have a list of texts here; elsewhere the value is a single character vector.
void gui_check_text_items(gui_desc& desc, slot& value) {
    rank<1>(value);
    desc.class_code == gui_class::grid && value->is_nested() ? each<is_text_vector>(value) : is_text(value);
}

void check_names(slot& value) {
    rank<1>(value);
    value->is_nested() ? each<is_text>(value) : is_text(value);
}

void gui_check_clsid(slot& value) {
    // A 0 in the pattern stands for any hexadecimal digit, in either case, and the braces and
    // hyphens stand for themselves. The lengths must agree too, so only 38 characters can fit.
    constexpr std::u16string_view pattern = u"{00000000-0000-0000-0000-000000000000}";
    const auto fits = [](char16_t c, char16_t wanted) {
        // The range is tested first because isxdigit is undefined for characters beyond those of a
        // byte.
        return wanted == u'0' ? c <= INT8_MAX && std::isxdigit(c) : c == wanted;
    };
    if (!value->is_character() || !std::ranges::equal(pock_to_u16(value.get()), pattern, fits))
        err_signal(err::domain, why::clsid_is_not_in_valid_format);
}

void check_url(slot& value) { gui_require(has_narrow_characters(value)); }

void check_rtf_text(slot& value) {
    if (!has_narrow_characters(value)) err_signal(err::domain, why::rtftext_must_be_vector_of_8_bit_characters);
    if (value->rank() != 1) err_signal(err::rank, why::rtftext_must_be_vector_of_8_bit_characters);
}

// The words themselves are kept, and the button code worked out from them goes into the
// description beside them.
void check_button_words(gui_desc& desc, slot& value) {
    constexpr word most_buttons = 3;
    text_check_text_arg(value.value, text_shape::rows, most_buttons);
    desc.buttons = gui_msgbox_buttons(value.value);
}

void check_paper_size(slot& value) {
    constexpr word longest_name = 64;
    if (value->is_character()) return at_most<longest_name>(value);
    // The numbers are read only to check them, as two positive values; the array is kept as given
    // and the locals are dropped.
    std::int32_t height, width;
    form::pair<form::positive16>::read(value, height, width);
}

// Files.

void check_file_name(slot& value) {
    constexpr word longest = 4095; // that the system takes
    is_row(value);
    if (value->item_count() > longest) err_signal(err::domain, why::file_name_is_too_long);
}

// A resource is a single whole number or, as text, has to pass as a file name.
void check_resource(slot& value) {
    if (!value->is_numeric()) return check_file_name(value);
    gui_require_items(value.value, 1, 1);
    gui_read_int32(value);
}

// What is allowed depends on the class. An Icon or Animation may be a resource number; these, a
// Bitmap and a Cursor may be a pair of a library and a resource in it; anything else has to be a
// file name.
void check_file(gui_desc& desc, slot& value) {
    constexpr class_set numbered{gui_class::icon, gui_class::animation};
    constexpr class_set from_libraries{numbered, gui_class::bitmap, gui_class::cursor};
    if (value->is_numeric() && numbered.has(desc.class_code)) return check_resource(value);
    if (!value->is_nested() || !from_libraries.has(desc.class_code)) return check_file_name(value);
    gui_require_items(value.value, 2, 2);
    // The parts are checked in temporaries, so the pair stays in the slot as given.
    temp_entry library{pock_item_at(value, 0)}, resource{pock_item_at(value, 1)};
    check_file_name(library);
    check_resource(resource);
}

// A simple text is one pattern. In a nested list each filter is a text or an array of one or two
// texts, so 'a' ('b' 'c') passes and a filter of three texts doesn't.
void fbox_check_filters(slot& value) { // patterns, each with or without a description
    rank<0, 1>(value);
    if (value->is_character()) return;
    gui_require(value->is_nested());
    gui_each_item(value, [](slot& filter) {
        if (filter->is_character()) return is_row(filter);
        gui_require_items(filter.value, 1, 2);
        each<is_row>(filter);
    });
}

// Objects.

void refer(slot& value) {
    // A reference to an object is not an array, so it goes straight on to the next line.
    if (value->is_array() && gui_is_empty(value.value)) return value.release();
    pock_make_object_ref(value);
}
void refer_or_keep(slot& value) { pock_make_object_ref(value, other_arrays::allowed); }
void refer_each_or_keep(slot& value) { pock_make_object_refs(value, other_arrays::allowed); }

// Spaces and empty items pass as they are; whatever else there is must be a text of one row.
void is_name_or_reference(slot& value) {
    if (!ns_is_space(value.value) && !gui_is_empty(value.value)) is_row(value);
}

void refer_each(slot& value) {
    if (!value->is_nested()) return refer(value);
    rank<0, 1>(value);
    each<is_name_or_reference>(value);
    pock_make_object_refs(value, other_arrays::allowed);
}

void gfx_check_picture_value(gui_desc& desc, slot& value) { // a picture, or a picture and how it is shown
    constexpr std::int32_t last_mode = 3;
    // Set for each new value, so giving a picture without a mode also drops the mode of the one
    // before.
    desc.picture_mode = last_mode;
    if (value->is_nested()) {
        gui_require_items(value.value, 2, 2);
        // The mode must be read before the next line, which replaces the pair with its first item.
        // A picture with mode 1 thus leaves 1 in the description and the picture alone in the
        // slot.
        desc.picture_mode = gui_read_int32(temp_entry{pock_item_at(value, 1)}, 0, last_mode);
        value.set(pock_item_at(value, 0));
    }
    refer(value);
}

constexpr word button_states = 3; // normal, pressed and inactive

void check_button_pictures(slot& value) { // the first stands in for those that are left out
    // A single picture becomes a list of one, so the lines below have one case to deal with.
    if (!value->is_nested()) value.set(pock_strand([&] { return pock_share(value.value); }));
    gui_require_items(value.value, 0, button_states);
    refer_each(value);
    const word given = value->item_count();
    // This also holds for a list of no items, so such a list is released here, before the next
    // line would need its first item.
    if (std::ranges::all_of(pock_span<held>(value.get()), gui_is_empty)) return value.release();
    // Two pictures p q are kept as p q p, and p alone as p p p, so a kept value has one for each
    // state.
    value.set(pock_vector_of(button_states, [&](word i) { return pock_item_at(value, i < given ? i : 0); }));
}

// Has the same length as a kept value, so a reader finds three items whether or not pictures were
// given.
held no_button_pictures() {
    return pock_vector_of(button_states, [](word) { return pock_empty_text(); });
}

// The number 0 releases the value, and other whole numbers are kept as numbers, without asking
// whether the system has such a cursor.
void check_cursor(slot& value) { // or the number of one of the system's
    if (!value->is_numeric()) return refer(value);
    if (gui_read_int32(value) == 0) value.release();
}

// A Font, or the description of one; that is kept nested even when it is only a face.
void font_parse_value(slot& value) {
    // Objects are looked for first, so a text that names a Font is taken as that object and not as
    // a face.
    if (ns_is_space(value.value) || gui_is(pock_object_of_value(value.value), gui_class::font)) return refer(value);
    if (!value->is_nested()) {
        if (!value->is_character() || value->rank() > 1)
            err_signal(err::domain, why::font_specifier_must_be_text_or_ref);
        value.set(pock_strand([&] { return pock_share(value.value); }));
    }
    // Takes the place of a reader for the first item. The items reader hands over a target for
    // each part, and the text has no use for its own.
    struct face {
        static void read(const slot& name, int) { text_check_text_value(name.value, text_shape::one_row); }
    };
    using namespace form;
    // Reading is only a check of types and order: the face is required, up to seven more items may
    // follow, and the results overwrite each other in these two variables.
    std::int32_t number = 0;
    bool flag;
    items<1, face, int32, boolean, boolean, boolean, int32, int32, int32>::read(value, number, number, flag, flag, flag,
                                                                                number, number, number);
    // An empty face alone means no font. With further items beside it, the description is kept.
    if (value->item_count() == 1 && gui_is_empty(value->items()[0])) value.release();
}

void refer_by_cell_type(slot& value) { // a number, like an empty item, names nothing
    if (value->is_nested())
        gui_each_item(value, [](slot& item) {
            if (!item->is_simple_scalar()) is_name_or_reference(item);
        });
    refer_each_or_keep(value);
}

// A single object is taken as it is. Otherwise the value must be a vector that is not numeric, and
// both failures are reported as RANK ERROR.
void gui_check_cell_fonts(slot& value) {
    if (!ns_is_space(value.value)) gui_require(!value->is_numeric() && gui_rank_of(value.value) == 1, err::rank);
}

// Numbers.

void all_numbers(slot& value) { gui_require(value->is_numeric()); }

// Both bounds are included. The test for numbers comes first, as the values are then read as whole
// numbers.
template <std::int64_t Low, std::int64_t High> void wholes(slot& value) {
    all_numbers(value);
    gui_require(std::ranges::all_of(pock_ints(value), [](std::int64_t n) { return n >= Low && n <= High; }));
}

// An item may lie at most one level below the one before it, and may come back up by any number of
// levels. As before starts at -1, the first depth can be at most 0. So 0 1 2 0 passes, while 0 2
// fails because 2 > 0 + 1. Negative depths have to be refused by an earlier step.
void gui_check_depths(slot& value) {
    std::int64_t before = -1;
    for (const std::int64_t depth : pock_ints(value)) gui_require(depth <= std::exchange(before, depth) + 1);
}

// Unlike gui_check_depths, this lets a depth skip levels: 0 2 passes. It asks for a 0 in front and
// for depths from 0 to 255; an empty list is accepted.
void gui_read_title_depths(slot& value) {
    const std::vector<std::int64_t> depths = pock_ints(value);
    const bool fit = std::ranges::all_of(depths, [](std::int64_t depth) { return depth >= 0 && depth <= UINT8_MAX; });
    if (!fit || (!depths.empty() && depths[0] != 0))
        gui_complain(u"Title Depths must begin with a 0, and has a depth limit of", u" 255");
}

void shift_indexes(slot& value, std::int32_t by) {
    // The numbers are copied out first, because the slot is then given a new array of 32-bit
    // integers to hold the results.
    const std::vector<std::int64_t> given = pock_ints(value);
    std::ranges::transform(given, pock_new_like(value, element_type::int32, value)->data<std::int32_t>(),
                           [by](std::int64_t index) { return std::int32_t(index + by); });
}
// Indexes are kept counting from 0, so they stay right when ⎕IO changes: 5 given under ⎕IO 1 is
// kept as 4, and reads back as 4 under ⎕IO 0.
void from_origin(slot& value) {
    // One number is left free at each end. INT32_MIN + 1 less 1 still fits, and so does INT32_MAX
    // - 1 kept under ⎕IO 0 when 1 is added to show it.
    wholes<INT32_MIN + 1, INT32_MAX - 1>(value);
    shift_indexes(value, -quad_io());
}
void to_origin(slot& kept) { shift_indexes(kept, quad_io()); }

// As far as they can be judged without the object's items and style.
void check_item_selection(gui_desc& desc, slot& value) {
    text_check_selitems(value.value, desc.class_code, std::nullopt);
    // A Grid's selection has its own shape and rests on the call above. For other classes it is a
    // number or a vector of them, and an empty one of any type passes.
    if (desc.class_code != gui_class::grid && !gui_is_empty(value.value)) steps<all_numbers, rank<0, 1>>(desc, value);
}
void check_text_selection(slot& value) {
    text_check_pair(value.value, gui_style::multi);
    each<all_numbers>(value);
}

void is_colour(slot& value) { gui_parse_colour(value); }
template <simple_colours Simple, unsigned HighestRank> void checked_colours(slot& value) {
    gui_check_colours(value, Simple, HighestRank);
}

void check_shape_colours(gui_desc& desc, slot& value) {
    gui_check_colours(value, desc.class_code == gui_class::grid ? simple_colours::numbers : simple_colours::one, 1);
}

void check_fill_colours(gui_desc&, slot& value) { // a simple vector is one colour, or a number for each item
    gui_require_rank(value.value, 0, 1);
    // In a nested value each item is parsed as a colour. A simple one is only checked for its
    // range, from -128 to 255, and kept as it is.
    value->is_nested() ? each<is_colour>(value) : wholes<INT8_MIN, UINT8_MAX>(value);
}

void is_one_row_of_colours(slot& value) {
    constexpr word most = 16;
    // Reads two lengths, so the value must already be known to be a matrix. It then has one row of
    // up to 16 colours.
    gui_require(value->shape()[0] == 1 && value->shape()[1] <= most, err::length);
}

constexpr word calendar_colour_count = 6;
held usual_calendar_colours() {
    constexpr std::int8_t not_set[calendar_colour_count] = {};
    return pock_from_vector(element_type::int8, not_set, calendar_colour_count);
}
// There must be exactly six colours, as many as the unset answer has zeros.
void ctl_calendar_check_colours(slot& value) {
    gui_require_rank(value.value, 1, 1);
    gui_require_items(value.value, calendar_colour_count, calendar_colour_count);
    gui_each_item(value, is_colour);
}

// Reads a day number, hour, minute and second, of which the later ones may be left out. The parts
// start as zeros, so a day with 13 after it is kept as that day and 13 0 0.
void ctl_datetime_parse(slot& value) {
    constexpr std::int32_t lowest[] = {earliest_day, 0, 0, 0}, highest[] = {latest_day, 23, 59, 59};
    std::int32_t parts[std::size(lowest)] = {};
    // Must come before the loop, which uses the count as an index into arrays of four.
    gui_require_items(value.value, 0, std::size(parts));
    word given = 0;
    gui_each_item(value,
                  [&](slot& part) { parts[given] = gui_read_int32(part, lowest[given], highest[given]), ++given; });
    // No parts at all are kept as an empty numeric vector, which differs from releasing the value.
    value.set(given ? pock_from_vector(element_type::int32, parts, std::size(parts)) : pock_empty_numeric());
}

constexpr word longest_class_name = 128, longest_paper_source = 24;
// For values that may hold references to objects: all of these forms use the same function to turn
// what is kept into an answer.
constexpr array_form referring(void (*check)(gui_desc&, slot&), held (*unset)() = pock_empty_text) {
    return {check, unset, pock_unwrap_object_names};
}

} // namespace

namespace form {

constexpr array_form anything{accept, pock_empty_numeric};
constexpr array_form any_text{accept};
constexpr array_form any_matrix{steps<rank<2>>, gui_empty_matrix};
// Only an empty vector clears the value; an empty matrix is kept with its shape.
constexpr array_form field_value{steps<[](slot& value) {
                                     if (gui_rank_of(value.value) == 1) empty_clears(value);
                                 }>,
                                 pock_empty_numeric};

constexpr array_form one_row{steps<is_row>};
constexpr array_form text_vector{steps<is_text_vector>};
constexpr array_form rows{steps<text<text_shape::rows>>};
constexpr array_form row_vector{steps<text<text_shape::rows>, rank<0, 1>>};
constexpr array_form caption{check_caption};
constexpr array_form shown_text{check_shown_text};
constexpr array_form list_items{check_list_items};
constexpr array_form spinner_items{steps<text_check_items_arg>};
constexpr array_form titles{steps<check_titles>};
constexpr array_form format_texts{gui_check_text_items};
constexpr array_form class_name{steps<is_text_vector, at_most<longest_class_name, err::limit>>};
constexpr array_form class_id{steps<gui_check_clsid>};
constexpr array_form interface_names{steps<check_names>};
constexpr array_form url{steps<is_row, check_url>};
constexpr array_form rtf_text{steps<check_rtf_text>};
constexpr array_form button_words{check_button_words};
// The rank is checked for both kinds of value, so a paper name must be a vector as well.
constexpr array_form paper_size{steps<rank<1>, check_paper_size>};
constexpr array_form paper_source{steps<is_text_vector, at_most<longest_paper_source>>};

constexpr array_form directory{steps<check_file_name>};
constexpr array_form file{check_file};
constexpr array_form file_filters{steps<fbox_check_filters>};

constexpr array_form object = referring(steps<refer>);
constexpr array_form object_or_any = referring(steps<refer_or_keep>);
constexpr array_form objects = referring(steps<refer_each>);
constexpr array_form picture = referring(gfx_check_picture_value);
constexpr array_form button_pictures = referring(steps<check_button_pictures>, no_button_pictures);
constexpr array_form cursor = referring(steps<check_cursor>);
constexpr array_form font = referring(steps<font_parse_value>);
// The rank and type are judged on the value as given, before the second step turns names into
// references.
constexpr array_form cell_fonts = referring(steps<gui_check_cell_fonts, refer_by_cell_type>);
constexpr array_form cell_inputs = referring(steps<rank<0, 1>, refer_by_cell_type>);

constexpr array_form numbers{steps<all_numbers, rank<0, 1>>, pock_empty_numeric};
// Checks just as numbers does, and differs only in answering 0 instead of an empty vector when
// unset.
constexpr array_form numbers_or_zero{numbers.check, pock_bool_zero};
constexpr array_form flags{steps<wholes<0, 1>, rank<0, 1>>, pock_bool_zero};
constexpr array_form flag_matrix{steps<wholes<0, 1>, rank<2>>, gui_empty_matrix};
// The clearing comes first, so that an empty text is also accepted as no counts instead of failing
// as not numeric.
constexpr array_form counts{steps<empty_clears, wholes<0, INT32_MAX>, rank<0, 1>>, pock_empty_numeric};
// The first step refuses negative numbers, which gui_check_depths would let through; together they
// make the first depth 0.
constexpr array_form depths{steps<wholes<0, INT16_MAX>, rank<0, 1>, gui_check_depths>, pock_bool_zero};
constexpr array_form title_depths{steps<all_numbers, rank<0, 1>, gui_read_title_depths>, pock_bool_zero};
// The kept numbers count from 0, so these three index forms need to_origin to answer with the
// caller's ⎕IO.
constexpr array_form indexes{steps<rank<0, 1>, from_origin>, pock_empty_numeric, to_origin};
constexpr array_form index_vector{steps<rank<1>, from_origin>, pock_empty_numeric, to_origin};
constexpr array_form index_matrix{steps<rank<2>, from_origin>, gui_empty_matrix, to_origin};
constexpr array_form cell_types{steps<wholes<INT32_MIN, INT32_MAX>, rank<2>>, gui_empty_matrix};
constexpr array_form byte_pair{steps<wholes<0, UINT8_MAX>, rank<0, 1>, at_most<2, err::length>>, pock_empty_numeric};
// The words are parsed into another form for keeping, and gui_align_names turns that back into
// words.
constexpr array_form alignments{steps<gui_parse_align_list>, pock_empty_text, gui_align_names};

constexpr array_form one_colour{steps<is_colour>, pock_bool_zero};
constexpr array_form enclosed_colour{steps<checked_colours<simple_colours::numbers, 0>>, pock_bool_zero};
constexpr array_form shape_colours{check_shape_colours, pock_bool_zero};
constexpr array_form fill_colours{check_fill_colours, pock_bool_zero};
constexpr array_form colour_list{steps<checked_colours<simple_colours::numbers, 1>>, pock_bool_zero};
// Differs from colour_list for an empty value, which is released here before the colours are
// checked, and in answering with an empty vector when unset.
constexpr array_form line_colours{steps<empty_clears, checked_colours<simple_colours::numbers, 1>>, pock_empty_numeric};
constexpr array_form colour_matrix{steps<checked_colours<simple_colours::numbers, 2>>, pock_bool_zero};
// The order matters: the second step reads both lengths of the shape, which the first has made
// sure exist.
constexpr array_form custom_colours{steps<rank<2>, is_one_row_of_colours, checked_colours<simple_colours::numbers, 2>>,
                                    gui_empty_matrix};
constexpr array_form calendar_colours{steps<ctl_calendar_check_colours>, usual_calendar_colours};
constexpr array_form date_time{steps<ctl_datetime_parse>, pock_empty_numeric};

constexpr array_form item_selection{check_item_selection, pock_empty_numeric};
constexpr array_form text_selection{steps<empty_clears, check_text_selection>, pock_empty_numeric};
constexpr array_form characters_format{steps<gui_parse_char_format>};
constexpr array_form paragraph_format{steps<gui_parse_para_format>};

} // namespace form

} // namespace zalvor
