#include "data/exchange/text_tables.h"

#include "core/doors/callin.h"
#include "data/exchange/cell_grid.h"
#include "memory/values/chars.h"
#include "memory/values/items.h"
#include "numeric/digits.h"
#include "platform/process.h"
#include "runtime/text/utf.h"
#include "session/display/disp.h"
#include "spaces/sysvars/quadvar.h"
#include "syntax/numeric.h"

#include <optional>

namespace zalvor {

namespace {

constexpr std::u32string_view line_end = U"\r\n";

const num_syntax& local_syntax() {
    static const std::u32string point = utf32_from_utf8(os_number_marks().point),
                                group = utf32_from_utf8(os_number_marks().thousands);
    static const num_syntax syntax{U"-", point, U"Ee", group, U"Jj"};
    return syntax;
}

// Writing.

void append_digits(std::u32string& text, const digit_string& digits, int precision) {
    const number_text laid = disp_digit_layout(digits, {.precision = precision, .minus = '-'});
    for (const unsigned char c : std::span(laid.chars, laid.length)) text += c == '.' ? local_syntax().point[0] : c;
}

void append_float(std::u32string& text, double x) {
    constexpr int all_digits = 17;
    append_digits(text, float_digits(x, all_digits), all_digits);
}

void append_number(std::u32string& text, const pocket* numbers, word i) {
    constexpr int all_digits = 34;
    if (numbers->element() == element_type::decf_bid)
        return append_digits(text, dec_digits(numbers->data<decimal_value>()[i], all_digits), all_digits);
    if (numbers->element() == element_type::int64)
        return void(text += utf32_from_utf8(std::to_string(numbers->data<std::int64_t>()[i])));
    if (numbers->element() != element_type::cmpx) return append_float(text, pock_item_float(numbers, i, 0));
    const complex_value z = numbers->data<complex_value>()[i];
    append_float(text, z.re);
    if (z.im != 0) append_float(text += U'J', z.im);
}

bool is_line(held value) { return value->is_character() && value->rank() <= 1; }
bool is_field(held item) { return is_line(item) || item->is_simple_scalar(); }

bool is_table(pocket* value) {
    if (!value->is_array() || value->rank() > 2) return false;
    if (!value->is_nested()) return value->is_numeric();
    return value->rank() > 0 && std::ranges::all_of(pock_span<held>(value), is_field);
}

std::u32string table_text(pocket* table) {
    const word columns = table->rank() == 2 ? table->shape()[1] : 1;
    std::u32string text;
    for (word i = 0, count = table->item_count(); i < count; ++i) {
        ws_meet_interrupt();
        const pocket* const cell = table->is_nested() ? table->items()[i].get() : table;
        if (cell->is_character())
            text += pock_to_u32(cell);
        else
            append_number(text, cell, cell == table ? i : 0);
        text += (i + 1) % columns == 0 ? line_end : U"\t";
    }
    return text;
}

std::u32string formatted_text(const slot& value) {
    temp_entry shown{pock_share(value.value)};
    const exec_context aside;
    reg.right.take(shown);
    disp_format_array(disp_mode::format);
    const unsigned rank = reg.result->rank();
    const word width = rank == 0 ? 1 : reg.result->shape()[rank - 1];
    const std::u32string all = pock_to_u32(reg.result.get());
    std::u32string text;
    for (word row = 0, rows = pock_shape_count(rank == 0 ? 0 : rank - 1, reg.result->shape()); row < rows; ++row) {
        if (text.size() > ws_usable_bytes()) err_signal(err::ws_full); // rows without characters take no room
        ws_meet_interrupt();
        text.append(all, row * width, width) += line_end;
    }
    return text;
}

// Reading.

std::optional<num_record> number_in(std::u32string_view field) {
    constexpr word too_long = 256;
    if (field.empty() || field.size() >= too_long || field[0] == U' ') return {};
    for (const num_mode mode : {num_mode(quad_fr()), num_mode::decimal})
        if (const num_record n = io_scan_number(local_syntax(), field, mode); !n.error && n.consumed == field.size())
            return n;
    return {};
}

held scalar_of(const num_record& n) {
    return n.type == element_type::decf_bid ? pock_from_decimal(n.decimal) : pock_from_complex({n.re, n.im});
}

// Calls take(row, column, field).
void for_each_field(std::u32string_view text, auto take) {
    word row = 0, column = 0;
    while (!text.empty() || column > 0) {
        ws_meet_interrupt();
        const std::u32string_view field = text.substr(0, text.find_first_of(U"\t\r\n"));
        take(row, column++, field);
        text.remove_prefix(field.size());
        if (!text.starts_with(U'\t')) ++row, column = 0;
        text.remove_prefix(text.starts_with(line_end) ? line_end.size() : !text.empty());
    }
}

} // namespace

held sv_value_from_text(std::u32string_view text) {
    text = text.substr(0, text.find(U'\0'));
    word rows = 0, columns = 0;
    for_each_field(text, [&](word row, word column, std::u32string_view) {
        rows = row + 1;
        columns = std::max(columns, column + 1);
    });
    if (rows == 0) return pock_empty_text();
    const std::array shape{rows, columns};
    cell_grid cells{std::span(shape).first(columns > 1 ? 2 : 1)};
    bool has_text = false;
    for_each_field(text, [&](word row, word column, std::u32string_view field) {
        const std::optional<num_record> number = number_in(field);
        const word length = field.size();
        has_text |= !number;
        cells.put(row * columns + column, number ? scalar_of(*number) : rt_shaped_text(field, 1, &length));
    });
    if (cells.size() == 1) return pock_share(cells.at(0));
    return cells.finish(has_text ? pock_empty_text() : pock_bool_zero());
}

std::u32string sv_text_from_value(slot& value) {
    if (is_line(value.value)) return pock_to_u32(value.get()).append(line_end);
    return is_table(value.get()) ? table_text(value.get()) : formatted_text(value);
}

held sv_read_text(std::string_view latin1) {
    const auto first = reinterpret_cast<const std::uint8_t*>(latin1.data());
    return sv_value_from_text(std::u32string(first, first + latin1.size()));
}

void sv_write_text(slot& value, text_buffer& out) {
    for (const char32_t c : sv_text_from_value(value) + U'\0') {
        if (c > UINT8_MAX) err_signal(err::domain);
        out.put(char(c));
    }
}

held sv_read_unicode_text(std::string_view utf16) {
    std::u16string units(utf16.size() / sizeof(char16_t), 0);
    utf16.copy(reinterpret_cast<char*>(units.data()), units.size() * sizeof(char16_t));
    return sv_value_from_text(utf32_from_utf16(units));
}

void sv_write_unicode_text(slot& value, text_buffer& out) {
    const std::u16string units = utf16_from_utf32(sv_text_from_value(value)) + u'\0';
    out.put({reinterpret_cast<const char*>(units.data()), units.size() * sizeof(char16_t)});
}

} // namespace zalvor
