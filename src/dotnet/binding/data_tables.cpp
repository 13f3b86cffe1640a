/*
 * Copies a whole APL matrix into a .NET table, or a table into an array, with one net_call each
 * way. Both actions read their arguments from `reg`, check them with the shared helpers, and build
 * a message whose parts have a fixed order. The option `Invert` turns the data round: when
 * filling, take_columns makes rows of them here, while for reading the option is passed on to
 * .NET.
 */
#include "dotnet/binding/data_tables.h"

#include "arrays/search/match.h"
#include "codes/err.h"
#include "codes/messages/general_messages.h"
#include "dotnet/bridge/net_call.h"
#include "memory/heap/memory1.h"
#include "memory/values/items.h"
#include "memory/values/pockutil.h"
#include "memory/values/unshare.h"
#include "operators/variant.h"
#include "spaces/doors/net_doors.h"

namespace zalvor {

namespace {

enum class table_option { invert };
constexpr option_keyword_row<table_option> options[] = {{table_option::invert, U"Invert"}};

bool invert_option() {
    bool invert = false;
    // The option can be given by name or, as the principal one, by its value alone. It has to be 0
    // or 1, and without it the answer is false.
    op_variant_options_each(options, principal_option::allowed, [&](table_option, slot& value) {
        invert = pock_require_numeric_singleton(value.value, 0, 1, why::invalid_use_of_variant_bad_option_value) == 1;
    });
    return invert;
}

word table_in(held value) {
    // Handle 0 stands for "not a .NET object". Whether the object is a table isn't looked at here.
    const word handle = net_is_object(value) ? net_handle_of_value(value) : 0;
    if (handle == 0) err_signal(err::domain);
    return handle;
}

void require_vector(const slot& value, word shortest, word longest) {
    if (!value->is_nested()) err_signal(err::domain);
    if (value->rank() != 1) err_signal(err::rank);
    if (value->item_count() < shortest || value->item_count() > longest) err_signal(err::domain);
}

// It has a number for each column. Nobody can tell what these mean, so a sound one is a NONCE ERROR.
void refuse_left_argument(const slot* data) {
    if (reg.left.empty()) return;
    if (!reg.left->is_numeric()) err_signal(err::domain);
    if (reg.left->rank() != 1) err_signal(err::rank);
    // Shape errors come before the NONCE ERROR, so a wrong argument is reported as such. When
    // reading, the number of columns isn't known yet and `data` is null.
    if (data && reg.left->item_count() != (*data)->shape()[1]) err_signal(err::length);
    err_signal(err::nonce);
}

// Where the data have the null value of their column.
held dt_null_mask(slot& nulls, slot& data) {
    const word rows = data->shape()[0], columns = data->shape()[1];
    if (nulls->rank() != 1) err_signal(err::rank);
    if (nulls->item_count() != columns) err_signal(err::length);
    temp_entry mask{pock_new_matrix(element_type::boolean, rows, columns)};
    for (word i = 0; i < rows * columns; ++i) {
        ws_meet_interrupt();
        // Cells run by rows, so the remainder gives the column: cell 7 of three columns is
        // compared with null value 1. The whole values have to match.
        const temp_entry cell{pock_item_at(data, i)}, null{pock_item_at(nulls, i % columns)};
        set_bit_at(mask->data(), i, prim_match_values(cell.value, null.value));
    }
    return mask.give();
}

// `Invert` has a vector of columns, as reading with it gives one, or a row for each column.
void take_columns(slot& given) {
    const bool is_list = given->rank() == 1;
    if (is_list && !given->is_nested()) err_signal(err::domain);
    // The first axis counts columns in both forms, as a list has an item and a matrix a row for
    // each.
    const word columns = given->shape()[0];
    temp_entry column;
    const auto take = [&](word number) {
        if (!is_list) return;
        column.share(given->items()[number]);
        if (!column->is_array()) err_signal(err::domain);
        if (column->rank() != 1) err_signal(err::rank);
    };
    // The first column settles the number of rows, and the loop below refuses others of a
    // different length. Without columns there are no rows either.
    if (columns != 0) take(0);
    word rows = columns != 0 && is_list ? column->item_count() : 0;
    if (!is_list) rows = given->shape()[1];
    temp_entry cells{pock_new_matrix(element_type::nested, rows, columns)};
    std::fill_n(cells->items(), std::max<word>(rows * columns, 1), held{});
    // An empty nested array still has one item, its prototype, which is why the fill above covers
    // at least one. Here it becomes empty text.
    if (rows * columns == 0) *cells->items() = pock_empty_text();
    for (word j = 0; j < columns; ++j) {
        take(j);
        if (is_list && column->item_count() != rows) err_signal(err::length);
        for (word i = 0; i < rows; ++i) {
            // For a 2 by 3 matrix, rows is 3 and columns 2. Item 1×3+0=3, the first of the second
            // column, goes to cell 0×2+1=1, the second of the first row.
            const held cell = is_list ? pock_item_at(column, i) : pock_item_at(given, j * rows + i);
            cells->items()[i * columns + j] = cell;
        }
    }
    given.take(cells);
}

} // namespace

action dt_array_to_table() {
    // Positions in the right argument. The first two are required and a fourth is let through
    // here, just to end in a NONCE ERROR below.
    enum : word { table, data, null_values, extra };
    require_vector(reg.right, data + 1, extra + 1);
    const word handle = table_in(reg.right->items()[table]);
    temp_entry cells{pock_share(reg.right->items()[data])};
    if (!cells->is_array()) err_signal(err::domain);
    const bool by_columns = invert_option();
    if (cells->rank() != 2 && !(by_columns && cells->rank() == 1)) err_signal(err::rank);
    // Has to come before the left argument is checked, which compares its length with the columns
    // of the turned matrix.
    if (by_columns) take_columns(cells);
    refuse_left_argument(&cells);
    if (reg.right->item_count() > extra) err_signal(err::nonce);

    net_message request, answer;
    request.object(handle).value(cells);
    temp_entry nulls;
    if (reg.right->item_count() > null_values) nulls.share(reg.right->items()[null_values]);
    // A scalar or an empty array here means that there are no null values, so no mask is made.
    if (nulls && nulls->is_array() && nulls->item_count() != 0) {
        temp_entry mask{dt_null_mask(nulls, cells)};
        request.value(mask);
    } else {
        request.nothing();
    }
    net_call(clr_operation::fill_table, request, answer);
    return action::act_none;
}

action dt_table_to_array() {
    temp_entry nulls;
    held table = reg.right.value;
    if (table->is_array()) {
        require_vector(reg.right, 1, 2);
        table = reg.right->items()[0];
        // The null values go to .NET as they are; for filling, a mask is worked out on this side.
        if (reg.right->item_count() == 2) nulls.share(reg.right->items()[1]);
    }
    const word handle = table_in(table);
    refuse_left_argument(nullptr);
    net_message request, answer;
    request.object(handle);
    nulls ? request.value(nulls) : request.nothing();
    net_call(clr_operation::read_table, request.number(invert_option()), answer);
    reg.result.set(answer.next_value());
    return action::act_none;
}

} // namespace zalvor
