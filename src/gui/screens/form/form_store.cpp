/*
 * Writes what has changed in one field back into the value of ⎕SM: a row of its contents, or how
 * far it has scrolled. Both go through change_sm, which lets change_form follow the path down to
 * the matrix with the field and puts the finished value into the variable at the end, so an error
 * on the way leaves ⎕SM as it was.
 */
#include "gui/screens/form/form_store.h"

#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "spaces/sysvars/quadvar.h"

#include <functional>
#include <span>

namespace zalvor {

namespace {

// These must agree with the order of the columns in form_rules.cpp.
constexpr word contents_column = 0, row_origin_column = 9, column_origin_column = 10;

// Changes the matrix of the form that the field stands in, below others if need be. The old value stays whole until
// the new one is ready.
void change_form(slot& matrix, std::span<const int> path, const std::function<void(slot& matrix, word row)>& change) {
    pock_unshare(matrix);
    const auto row = word(path.front());
    if (path.size() == 1) return change(matrix, row);
    const word at = row * matrix->shape()[1] + contents_column;
    // A second share, so that the next level copies its matrix instead of changing the one still
    // in place. For the path {2, 0}, row 0 changes in the form that row 2 contains.
    temp_entry inner{pock_share(matrix->items()[at])};
    change_form(inner, path.subspan(1), change);
    std::swap(matrix->items()[at], inner.value);
}

void change_sm(const field_path& field, const std::function<void(slot& matrix, word row)>& change) {
    temp_entry whole{pock_share(*sysfn_sysvar_slot(sysvar::sm))};
    change_form(whole, field, change);
    std::swap(*sysfn_sysvar_slot(sysvar::sm), whole.value);
}

void put(slot& matrix, word row, word column, slot& item) {
    std::swap(matrix->items()[row * matrix->shape()[1] + column], item.value);
}

void write_characters(slot& contents, std::u32string_view line, int row) {
    temp_entry wide;
    pocket* const to = pock_new_like(wide, element_type::wchar32, contents);
    const std::u32string all = pock_to_u32(contents.get());
    std::ranges::copy(all, to->data<char32_t>());
    // The line must be as long as a row: in 2 by 3 characters, row 1 starts at 1 * 3 = 3.
    std::ranges::copy(line, to->data<char32_t>() + std::size_t(row) * line.size());
    contents.take(wide);
}

void write_item(slot& contents, const field_item& item, int row) {
    temp_entry value{item.is_text ? pock_from_u32str(item.text) : pock_from_float(item.number)};
    // Nested while the item is exchanged, so that a text can stand beside numbers.
    pock_to_nested(contents);
    pock_unshare(contents);
    std::swap(contents->items()[row], value.value);
    pock_simplify(contents);
}

} // namespace

void scr_store_contents(const field_path& field, const form_field& now, int row) {
    change_sm(field, [&](slot& matrix, word at) {
        temp_entry contents{pock_share(matrix->items()[at * matrix->shape()[1] + contents_column])};
        if (now.has_items())
            write_item(contents, now.items[std::size_t(row)], row);
        else
            write_characters(contents, now.lines[std::size_t(row)], row);
        put(matrix, at, contents_column, contents);
    });
}

void scr_store_origin(const field_path& field, const form_field& now) {
    change_sm(field, [&](slot& matrix, word at) {
        const auto store = [&](word column, int first_shown) {
            // A matrix without this column doesn't keep the scrolling.
            if (column >= matrix->shape()[1]) return;
            temp_entry number{pock_from_int(first_shown)};
            put(matrix, at, column, number);
        };
        // Undoes the sum in field_reader::place: area.top 2 and origin.y -1 store 2 + 1 + 1 = 4.
        store(row_origin_column, now.area.top - now.origin.y + 1);
        store(column_origin_column, now.area.left - now.origin.x + 1);
    });
}

} // namespace zalvor
