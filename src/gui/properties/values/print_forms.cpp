/*
 * Checks the values given to a Printer's properties, and turns a page range from an array into a
 * print_range and back. The array_form constants at the end tie each property to its check, which
 * raises an error or lets the value through. The keyword and resolution checks leave the value as
 * it was given. The page range check replaces it by a canonical form, made by parsing the value
 * and building it again from the result.
 */
#include "gui/properties/values/print_forms.h"

#include "gui/objects/object_names.h"
#include "gui/properties/values/setting_forms.h"

namespace zalvor {

// The extern declaration in the header gives this constant external linkage. Without it a
// constexpr at namespace scope would be private to its source file.
constexpr keyword_list orientation_words{u"Invalid orientation type: ", {{u"Portrait", false}, {u"Landscape", true}}};

constexpr keyword_list duplex_words{u"Invalid duplex mode: ",
                                    {{u"Simplex", sides::one},
                                     {u"Vertical", sides::turned_on_long_edge},
                                     {u"Horizontal", sides::turned_on_short_edge}}};

constexpr keyword_list resolution_words{u"Invalid printer resolution: ",
                                        {{u"Draft", print_quality::draft},
                                         {u"Low", print_quality::low},
                                         {u"Medium", print_quality::medium},
                                         {u"High", print_quality::high}}};

namespace {

constexpr keyword_list span_words{
    u"Invalid print range: ",
    {{u"All", print_span::all}, {u"Selection", print_span::selection}, {u"Pages", print_span::pages}}};

// Positions in a nested range, with their number last. highest_item also serves as the item count
// of a range that has no highest page.
enum range_item : word { span_item, first_item, last_item, highest_item, range_items };

print_span evt_print_range_kind(held name) { return print_span(span_words.parse(name)); }

int evt_print_range_number(const slot& value) {
    gui_require(value->is_numeric());
    gui_require_items(value.value, 1, 1);
    return gui_read_int32(value, 0, UINT16_MAX);
}

template <const keyword_list& Words> void check_keyword(gui_desc&, slot& value) { Words.parse(value.value); }

void check_resolution(gui_desc& desc, slot& value) {
    // Comes before the test for characters, so that a character scalar is refused too. What isn't
    // a keyword must be exactly two numbers from 1 to 32767.
    gui_require(gui_rank_of(value.value) == 1);
    if (value->is_character()) return check_keyword<resolution_words>(desc, value);
    gui_require(value->is_numeric());
    extent dpi;
    form::pair<form::positive16>::read(value, dpi.width, dpi.height);
}

void check_range(gui_desc&, slot& value) {
    if (gui_is_empty(value.value)) return value.release();
    // The value is replaced after it has parsed without error. ('pages' 3) becomes ('Pages' 3 3),
    // and ('All' 1 2) becomes 'All'.
    value.set(evt_print_range_value(evt_parse_print_range(value)));
}

} // namespace

print_range evt_parse_print_range(const slot& value) {
    if (!value->is_nested()) return {evt_print_range_kind(value.value)};
    gui_require(value->rank() <= 1 && value->item_count() > 0 && value->item_count() <= range_items);
    const auto number = [&](word i) { return evt_print_range_number(temp_entry{pock_item_at(value, i)}); };
    const word count = value->item_count();
    print_range range{evt_print_range_kind(value->items()[span_item])};
    // One page number means a range of that single page: ('Pages' 3) gives first 3 and last 3. A
    // fourth item is read below, as a number or else as an object.
    if (count > first_item) range.first = range.last = number(first_item);
    if (count > last_item) range.last = number(last_item);
    if (count <= highest_item) return range;
    if (value->items()[highest_item]->is_numeric()) {
        range.highest = number(highest_item);
        return range;
    }
    range.counted_by = pock_object_of_value(value->items()[highest_item]);
    gui_require(gui_is(range.counted_by, gui_class::printer) || gui_is(range.counted_by, gui_class::rich_edit));
    return range;
}

held evt_print_range_value(const print_range& range) {
    const auto name = [&] { return pock_from_wstr(span_words.name_of(int(range.span))); };
    if (range.span != print_span::pages) return name();
    // The fourth item appears for a highest page or for an object that still has a space. If both
    // are there, the number wins.
    const bool has_highest = range.highest || gui_object_space(range.counted_by);
    return pock_vector_of(has_highest ? range_items : highest_item, [&](word i) {
        switch (i) {
        case span_item: return name();
        // Pages that weren't given show as 0, so 'Pages' alone comes back as ('Pages' 0 0).
        case first_item: return pock_from_int(range.first.value_or(0));
        case last_item: return pock_from_int(range.last.value_or(0));
        default: return range.highest ? pock_from_int(*range.highest) : pock_share(gui_object_space(range.counted_by));
        }
    });
}

namespace form {

constexpr array_form orientation{check_keyword<orientation_words>};
constexpr array_form duplex{check_keyword<duplex_words>};
constexpr array_form resolution{check_resolution};
constexpr array_form page_range{check_range};

} // namespace form

} // namespace zalvor
