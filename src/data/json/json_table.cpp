/*
 * Checks a table given for JSON export and takes its layout out of the workspace array: the counts
 * of rows and columns, the names as UTF-8, and both selections. The constructor settles the counts
 * first, because the header's length and the range of the selected indices are tested against
 * them. A misfit ends in an error from refuse(). The values stay in the given items, where
 * data_in() finds them again, and next_from() steps through what is selected.
 */
#include "data/json/json_table.h"

#include "codes/messages/text_messages.h"
#include "data/text/converting.h"
#include "data/text/text_buffer.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>

namespace zalvor {

namespace {

using enum json_special_form;

[[noreturn]] void refuse(std::uint32_t message = why::json_export_invalid_table) {
    err_signal(err::domain, message, u"the right argument");
}

// A scalar column counts as one row, and a matrix, where it may be split, as its first axis.
// Lengths 3 3 2 are refused at the third column; no columns at all give 0 rows.
word common_length(pocket* columns, bool may_split) {
    word length = 0;
    for (word i = 0; i < columns->item_count(); ++i) {
        const held column = columns->items()[i];
        const unsigned rank = column->is_array() ? column->rank() : 0;
        const word own = rank == 0 ? 1 : column->shape()[0];
        if ((rank > 1 && !may_split) || (i > 0 && own != length)) refuse();
        length = own;
    }
    return length;
}

std::vector<std::string> names_in(pocket* header, word count) { // its first items
    constexpr auto wrong = why::json_export_invalid_table_header;
    if (header->is_nested()) {
        const std::span<const held> texts(header->items(), count);
        if (!std::ranges::all_of(texts, is_text_vector)) refuse(wrong);
        return utf8_texts(texts, wrong);
    }
    // In a simple header each character is a name, so 'abc' names three columns. Without columns
    // the type does not matter.
    if (count != 0 && !header->is_character()) refuse(wrong);
    std::vector<std::string> names;
    text_buffer name;
    for (word i = 0; i < count; ++i) names.emplace_back(name.utf8_of(header, i, 1));
    return names;
}

// Ascending indices choose these; enclosed, they choose the others.
void json_selection_mask(held indices, json_selection& selection) {
    constexpr auto wrong = why::json_export_invalid_table_selection;
    selection.all_others = indices->is_nested() && indices->rank() == 0;
    if (selection.all_others) indices = *indices->items();
    if (!indices->is_array() || indices->rank() > 1) refuse(wrong);
    std::int64_t before = -1;
    for (word i = 0; i < indices->item_count(); ++i) {
        // What is not a whole number becomes -1 and fails the test below. With an index origin of
        // 1, 1 3 4 is listed as 0 2 3, while 3 1 and 2 2 are refused for not ascending.
        const auto given = indices->is_numeric() ? whole_item(indices.get(), i) : std::nullopt;
        const std::int64_t index = std::int64_t(given.value_or(-1)) - quad_io();
        if (index <= std::exchange(before, index) || word(index) >= selection.count) refuse(wrong);
        selection.listed.push_back(index);
    }
}

} // namespace

word json_selection::next_from(word index) const {
    auto next = std::ranges::lower_bound(listed, index);
    if (!all_others) return next == listed.end() ? count : *next;
    // With 1 2 4 listed out of 5, next_from(1) passes 1 and 2 and gives 3; next_from(4) gives 5,
    // the count, for none.
    for (; next != listed.end() && *next == index; ++next) ++index;
    return index;
}

json_table::json_table(json_special_form given_form, pocket* items, bool may_split) : form(given_form) {
    const held second = items->items()[1];
    if (form != matrix_with_header && (!is_nested_vector(second) || second->item_count() != 2)) refuse();
    const held data = data_in(items);
    if (form == columns_and_names) {
        if (!is_nested_vector(data)) refuse();
        rows.count = common_length(data.get(), may_split);
        columns.count = data->item_count();
    } else {
        if (!data->is_array() || data->rank() != 2) refuse();
        rows.count = data->shape()[0];
        columns.count = data->shape()[1];
    }

    const held header = form == matrix_with_header ? data : second->items()[1];
    // The decrement takes the header row off, so that selections count from the first row of data;
    // a matrix without rows has no header and is refused.
    if (form == matrix_with_header ? rows.count-- == 0
                                   : !header->is_array() || header->rank() > 1 || header->item_count() != columns.count)
        refuse(why::json_export_invalid_table_header);
    names = names_in(header.get(), columns.count);

    if (items->item_count() > 2) json_selection_mask(items->items()[2], rows);
    if (items->item_count() > 3) json_selection_mask(items->items()[3], columns);
}

held json_table::data_in(pocket* items) const {
    const held second = items->items()[1];
    return form == matrix_with_header ? second : second->items()[0];
}

} // namespace zalvor
