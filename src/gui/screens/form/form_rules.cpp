/*
 * Turns the matrix that describes a form into a screen_form, or signals the first fault it meets.
 * read_form checks the shape and gives one field_reader to a row; the reader takes the numbers
 * first, then the contents, and last the place, which needs a size that the contents may have to
 * supply. Contents that are forms themselves go back into read_form, one level deeper. The slot
 * passed in is output too: a vector becomes a matrix, a simple matrix a nested one, and letters
 * may change case.
 */
#include "gui/screens/form/form_rules.h"

#include "codes/err.h"
#include "gui/screens/form/field_dates.h"
#include "gui/screens/form/field_numbers.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "runtime/text/casemap.h"
#include "session/display/fmt.h"
#include "spaces/sysvars/quadvar.h"

#include <cmath>

namespace zalvor {

namespace {

// A matrix may stop after contents, top and left; the columns it lacks take defaults. 13 is the
// number of entries in the enumeration below.
constexpr word least_columns = 3, most_columns = 13, most_rows = 65534;
constexpr int deepest_nesting = 64; // of forms within forms
constexpr std::int64_t widest_date = 1023;
constexpr int first_numeric = 5;

enum column : word { // of the form's matrix
    contents,
    top,
    left,
    depth,
    width,
    type,
    behaves,
    colours,
    highlight,
    top_row,
    left_column,
    vertical_group,
    horizontal_group,
};

double number_of(const pocket* array, word index) {
    const fmt_value value = fmt_value_at(array, index);
    switch (value.kind) {
    case fmt_value::integer: return value.i;
    case fmt_value::real: return value.x;
    case fmt_value::decimal: return dec_to_double(value.d);
    default: err_signal(err::field_mismatch);
    }
}

std::int32_t whole_number(const pocket* array, word index) {
    if (!array->is_numeric()) err_signal(err::domain);
    return acc_float_to_int32(number_of(array, index));
}

std::int32_t scr_sm_scalar_int(held value) {
    if (!value->is_array() || value->rank() != 0) err_signal(err::rank);
    return whole_number(value.get(), 0);
}

// One row of the matrix.
class field_reader {
    slot& matrix_;
    const word row_, columns_;
    const int nesting_;
    form_field field_;
    // 0 stands for a size still to be taken from the contents. 64 bits let place add a position
    // without overflow before it compares the sum with INT32_MAX.
    std::int64_t depth_ = 0, width_ = 0;

    held at(word column) const { return matrix_->items()[row_ * columns_ + column]; }
    std::int32_t number(word column, std::int32_t otherwise) const {
        return column < columns_ ? scr_sm_scalar_int(at(column)) : otherwise;
    }

    // A scalar gives one attribute; otherwise the colours need the shape of the contents, 2 by 3
    // for text of 2 by 3. The ranks are compared first, as std::equal takes the length of the
    // first shape for both.
    void read_colours() {
        if (columns_ <= colours) return;
        const held given = at(colours), shown = at(contents);
        if (!given->is_plain()) err_signal(err::domain);
        if (given->rank() != 0) {
            if (given->rank() != shown->rank()) err_signal(err::field_attributes_rank);
            if (!std::equal(given->shape(), given->shape() + given->rank(), shown->shape()))
                err_signal(err::field_attributes_length);
        }
        field_.attributes.resize(given->item_count());
        for (word i = 0; i < field_.attributes.size(); ++i) field_.attributes[i] = video(whole_number(given.get(), i));
    }

    // Nested contents are a form if the type is below 5, and a column of items from 5 on. A simple
    // numeric matrix counts as a form from three columns on, so 2 by 3 numbers are never read as
    // items.
    bool is_sub_form() const {
        const held shown = at(contents);
        if (shown->is_nested()) return field_.type < first_numeric;
        return shown->is_numeric() && shown->rank() == 2 && shown->shape()[1] >= least_columns;
    }

    void read_sub_form(bool& changed) {
        // Stops the recursion: the outermost form is level 0, so 64 levels can lie within it.
        if (nesting_ == deepest_nesting) err_signal(err::limit);
        // The check may convert the inner matrix, from simple to nested for example. It does so in
        // this slot, and the outcome goes into the outer matrix only if it is another value.
        temp_entry inner{pock_share(at(contents))};
        field_.kind = field_kind::sub_form;
        field_.inner = std::make_unique<screen_form>(read_form(inner, {}, nesting_ + 1));
        // A form without fields has no extent to take a missing size from, so both sizes must be
        // given.
        if (field_.inner->fields.empty() && (depth_ == 0 || width_ == 0)) err_signal(err::limit);
        const extent reach = field_.inner->reach();
        if (depth_ == 0) depth_ = reach.height;
        if (width_ == 0) width_ = reach.width;
        if (inner.value != at(contents)) keep(inner, changed);
    }

    void keep(slot& converted, bool& changed) { // in place of the contents
        // Before the swap, since others may share the matrix. The index adds no column because the
        // contents are column 0.
        pock_unshare(matrix_);
        std::swap(matrix_->items()[row_ * columns_], converted.value);
        changed = true;
    }

    // 1, 3 and 4 are text, 5 to 8 numbers, and those from 90 on dates. 52 is a 5 with two decimals.
    void scr_sm_check_type() {
        // The tens tell the kind: 52 is in group 5 and 13 in group 1, while a type of one digit is
        // its own group. 2 and the twenties have no case and end as a wrong type.
        const int group = field_.type < fixed_types ? field_.type : field_.type / fixed_types;
        const held shown = at(contents);
        const bool is_text = shown->is_character();
        switch (group) {
        case 0: return;
        case 1:
        case 3:
        case 4:
            if (!is_text) err_signal(err::field_mismatch);
            return;
        case 5:
        case 6:
        case 7:
        case 8:
            // Right entry needs simple numbers; without it, text may stand among them. A matrix
            // passes if it has a single column.
            if (field_.is(behaviour::right_entry) && !shown->is_numeric()) err_signal(err::field_mismatch);
            if (shown->rank() == 2 && shown->shape()[1] > 1)
                err_signal(field_.is(behaviour::right_entry) ? err::field_columns : err::field_mismatch);
            return;
        case 9:
            if (field_.type >= first_date_type && !scr_date_pattern(field_.type).empty()) return;
            [[fallthrough]];
        default: err_signal(err::field_type);
        }
    }

    void read_characters(bool& changed) {
        const held shown = at(contents);
        const std::size_t rows = shown->rank() == 2 ? shown->shape()[0] : 1;
        std::u32string text = pock_to_u32(shown.get());
        if (field_.type == upper_case_type || field_.type == lower_case_type) {
            std::u32string wanted = text;
            for (char32_t& c : wanted) c = field_.type == upper_case_type ? case_upper(c) : case_lower(c);
            if (wanted != text) {
                temp_entry converted{pock_share(shown)};
                pocket* const p = pock_new_like(converted, element_type::wchar32, converted);
                std::ranges::copy(wanted, p->data<char32_t>());
                keep(converted, changed);
                text = std::move(wanted);
            }
        }
        // No division by zero, as empty contents have been refused before. ABCDEF in 2 rows gives
        // 3 columns and the lines ABC and DEF.
        const std::size_t columns = text.size() / rows;
        for (std::size_t row = 0; row < rows; ++row) field_.lines.push_back(text.substr(row * columns, columns));
        if (depth_ == 0) depth_ = std::int64_t(rows);
        if (width_ == 0) width_ = std::int64_t(columns);
    }

    // An item is one number or one text. Within nested contents, a vector of numbers or anything
    // nested deeper is a mismatch.
    field_item item(pocket* shown, word index) const {
        if (shown->is_nested()) {
            const held inside = shown->items()[index];
            if (!inside->is_plain() || inside->rank() > 1 || (inside->rank() == 1 && !inside->is_character()))
                err_signal(err::field_mismatch);
            if (inside->is_character()) return {.text = pock_to_u32(inside.get()), .is_text = true};
            return {.number = number_of(inside.get(), 0)};
        }
        if (shown->is_character()) return {.text = {fmt_value_at(shown, index).c}, .is_text = true};
        return {.number = number_of(shown, index)};
    }

    void read_items() {
        const held shown = at(contents);
        if (shown->rank() == 2 && shown->shape()[1] > 1) err_signal(err::field_columns);
        const bool is_date = field_.type >= first_date_type;
        if (field_.type == 0) field_.type = first_numeric;
        for (word i = 0; i < shown->item_count(); ++i) field_.items.push_back(item(shown.get(), i));
        if (depth_ == 0) depth_ = std::int64_t(field_.items.size());
        if (is_date) {
            field_.kind = field_kind::date;
            std::size_t widest = std::size_t(scr_date_width(scr_date_pattern(field_.type)));
            for (const field_item& each : field_.items) {
                if (!each.is_text &&
                    (each.number < 0 || each.number > last_day_number || each.number != std::floor(each.number)))
                    err_signal(err::field_mismatch);
                widest = std::max(widest, each.text.size());
            }
            if (width_ == 0) width_ = std::int64_t(widest);
            if (width_ > widest_date) err_signal(err::limit); // it becomes text of that width
            return;
        }
        field_.kind = field_.is(behaviour::right_entry) ? field_kind::right_entry : field_kind::number;
        field_.numbers = scr_number_format(field_.items, field_.type, quad_pp());
        if (width_ == 0) width_ = field_.numbers.width();
    }

    void scr_sm_validate_contents(bool& changed) {
        const held shown = at(contents);
        if (!shown->is_array()) err_signal(err::domain);
        if (shown->rank() > 2) err_signal(err::field_contents_rank);
        if (is_sub_form()) return read_sub_form(changed);
        // Asked after the sub-form, as a nested form without rows may pass. What follows counts on
        // at least one item.
        if (shown->item_count() == 0) err_signal(err::nonce);
        scr_sm_check_type();
        // Text of type 3 or 30 becomes lines; text of type 6 or 62, or of a date type, becomes
        // items.
        if (shown->is_character() && field_.type < fixed_types * first_numeric &&
            (field_.type < first_numeric || field_.type >= fixed_types))
            read_characters(changed);
        else
            read_items();
    }

    void place(extent screen) {
        // The matrix counts from 1 and the area from 0, with right and bottom just outside it: top
        // 3 and depth 2 give top 2 and bottom 4, which are rows 2 and 3.
        const std::int64_t top_row = number(top, 0) - 1, first_column = number(left, 0) - 1;
        const std::int64_t bottom = top_row + depth_, right = first_column + width_;
        if (top_row < 0 || first_column < 0 || bottom <= 0 || right <= 0 || bottom > INT32_MAX || right > INT32_MAX)
            err_signal(err::limit);
        if (screen != extent{}) {
            // Other fields may run off the screen if they begin on it, but a numeric one may not
            // be cut at the right. In 79 columns, a field with left 75 and width 10 ends at 84 and
            // passes only if it isn't numeric.
            const bool too_wide = field_.is_numeric() && right > screen.width;
            if (top_row >= screen.height || first_column >= screen.width || too_wide) err_signal(err::field_position);
        }
        field_.area = {int(first_column), int(top_row), int(right), int(bottom)};
        // Where the first cell of the contents would lie. With top 3 and a first row of 4,
        // origin.y is 2 + 1 - 4 = -1, three rows above the area. The local top_row hides the
        // enumerator, hence the qualified name.
        field_.origin = {int(first_column) + 1 - number(left_column, 1), int(top_row) + 1 - number(column::top_row, 1)};
        if (field_.is_numeric()) scr_fit_numbers(field_, quad_pp());
    }

  public:
    field_reader(slot& matrix, word row, int nesting)
        : matrix_(matrix), row_(row), columns_(matrix->shape()[1]), nesting_(nesting) {}

    // Later columns are looked at first, so that of several faults always the same one is told.
    form_field read(extent screen, bool& changed) {
        field_.horizontal_group = number(horizontal_group, 0);
        field_.vertical_group = number(vertical_group, 0);
        if (columns_ > highlight) field_.highlight = number(highlight, 0);
        read_colours();
        const std::int32_t given = number(behaves, 0);
        field_.type = number(type, 0);
        width_ = number(width, 0);
        depth_ = number(depth, 0);
        if (depth_ < 0 || width_ < 0) err_signal(err::domain);
        if (given < 0 || given > std::int32_t(behaviour::all) || field_.type < 0) err_signal(err::field_type);
        field_.behaves = unsigned(given);
        scr_sm_validate_contents(changed);
        place(screen);
        return std::move(field_);
    }

    static screen_form read_form(slot& matrix, extent screen, int nesting);
};

void make_matrix(slot& vector) { // of one row
    const word shape[] = {1, vector->item_count()};
    temp_entry whole{pock_share(vector.value)};
    pock_to_nested(whole);
    pocket* const matrix = pock_new_shaped(vector, element_type::nested, 2, shape);
    for (word i = 0; i < shape[1]; ++i) matrix->items()[i] = pock_share(whole->items()[i]);
}

screen_form field_reader::read_form(slot& matrix, extent screen, int nesting) {
    if (!matrix->is_array()) err_signal(err::domain);
    // Noted before make_matrix, whose nested result no longer tells, but used only after the
    // checks of rank and length, whose errors go first.
    const bool is_text = matrix->is_character();
    if (nesting == 0 && matrix->rank() == 1 && matrix->item_count() != 0) make_matrix(matrix);
    if (matrix->rank() != 2) err_signal(err::rank);
    if (matrix->shape()[1] < least_columns || matrix->shape()[1] > most_columns) err_signal(err::length);
    if (matrix->shape()[0] > most_rows) err_signal(err::limit);
    if (is_text) err_signal(err::domain);
    if (!matrix->is_nested()) pock_to_nested(matrix);

    screen_form form;
    form.columns = int(matrix->shape()[1]);
    form.fields.resize(matrix->shape()[0]);
    bool changed = false;
    // From the last row up, so a fault in row 5 is told before one in row 2; the fields still
    // stand in the order of the rows.
    for (word row = form.fields.size(); row-- > 0;)
        form.fields[row] = field_reader(matrix, row, nesting).read(screen, changed);
    return form;
}

} // namespace

screen_form scr_sm_validate(slot& matrix, extent screen) { return field_reader::read_form(matrix, screen, 0); }

// The path must not be empty, and all its steps but the last must lead to a sub-form. {1, 0} is
// the first field of the form within the second field.
form_field& field_at(screen_form& form, const field_path& path) {
    screen_form* level = &form;
    for (std::size_t i = 0; i + 1 < path.size(); ++i) level = level->fields[std::size_t(path[i])].inner.get();
    return level->fields[std::size_t(path.back())];
}

} // namespace zalvor
