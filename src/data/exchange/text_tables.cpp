/*
 * Writes values as tab-separated text and reads such text back. sv_text_from_value chooses among
 * three forms: a character line as it is, a table cell by cell, and the display form for
 * everything else. Reading goes over the text twice with for_each_field, once in sv_table_shape to
 * learn the shape and once to fill a cell_grid of that shape, so both passes must split the text
 * alike. By default a field becomes a number only if number_in finds that its text would lose
 * nothing, and otherwise stays text.
 */
#include "data/exchange/text_tables.h"

#include "core/doors/callin.h"
#include "data/exchange/cell_grid.h"
#include "memory/heap/long_work.h"
#include "memory/values/chars.h"
#include "memory/values/items.h"
#include "numeric/digits.h"
#include "runtime/text/unicode.h"
#include "runtime/text/utf.h"
#include "session/display/disp.h"
#include "spaces/sysvars/quadvar.h"
#include "syntax/numeric.h"

#include <algorithm>
#include <charconv>
#include <optional>

namespace zalvor {

namespace {

constexpr std::u32string_view line_end = U"\r\n", between_fields = U"\t\r\n";
constexpr char32_t quote = U'"';
constexpr int most_digits = 34;
constexpr word longest_number = 255; // characters

// Writing.

void append_digits(std::u32string& text, const digit_string& digits, int precision) {
    const number_text laid = disp_digit_layout(digits, {.precision = precision, .minus = '-'});
    for (const unsigned char c : std::span(laid.chars, laid.length))
        text += c == '.' ? num_syntax_of_user().point[0] : c;
}

void append_float(std::u32string& text, double x) {
    // 17 digits are enough for every finite double to be read back as itself.
    constexpr int all_digits = 17;
    append_digits(text, float_digits(x, all_digits), all_digits);
}

void append_number(std::u32string& text, const pocket* numbers, word i) {
    if (numbers->element() == element_type::decf_bid)
        return append_digits(text, dec_digits(numbers->data<decimal_value>()[i], most_digits), most_digits);
    if (numbers->element() == element_type::int64) return void(text += utf32_digits(numbers->data<std::int64_t>()[i]));
    if (numbers->element() != element_type::cmpx) return append_float(text, pock_item_float(numbers, i, 0));
    const complex_value z = numbers->data<complex_value>()[i];
    append_float(text, z.re);
    if (z.im != 0) append_float(text += U'J', z.im);
}

bool is_line(held value) { return value->is_character() && value->rank() <= 1; }
bool is_field(held item) { return is_line(item) || item->is_simple_scalar(); }

// A character matrix is no table, and neither is a nested array with an item such as a numeric
// vector: these take the display form.
bool is_table(pocket* value) {
    if (!value->is_array() || value->rank() > 2) return false;
    if (!value->is_nested()) return value->is_numeric();
    return value->rank() > 0 && std::ranges::all_of(pock_span<held>(value), is_field);
}

// Quotes keep together what would be several cells, or would itself be taken for quotes.
void append_cell(std::u32string& text, const std::u32string& cell, bool is_only_one) {
    const bool is_split = cell.find_first_of(between_fields) != cell.npos;
    // Among other cells, "a" with its quotes is written as """a""". Alone it goes out bare, since
    // for_each_field doesn't take quotes off a single line.
    if (!is_split && (is_only_one || !cell.starts_with(quote))) return void(text += cell);
    text += quote;
    for (const char32_t c : cell) text.append(c == quote ? 2 : 1, c);
    text += quote;
}

std::u32string table_text(pocket* table) {
    // A vector gives one cell to a line. A matrix without columns has no items either, so the
    // remainder below never divides by 0.
    const word columns = table->rank() == 2 ? table->shape()[1] : 1;
    std::u32string text;
    for (word i = 0, count = table->item_count(); i < count; ++i) {
        ws_work_on();
        const pocket* const cell = table->is_nested() ? table->items()[i].get() : table;
        if (cell->is_character())
            append_cell(text, pock_to_u32(cell), count == 1);
        else
            append_number(text, cell, cell == table ? i : 0);
        text += (i + 1) % columns == 0 ? line_end : U"\t";
    }
    return text;
}

std::u32string formatted_text(const slot& value) {
    temp_entry shown{pock_share(value.value)};
    const exec_context aside;
    // disp_format_array finds its argument in reg.right and leaves the text in reg.result.
    reg.right.take(shown);
    disp_format_array(disp_mode::format);
    // Leading axes run together as rows: a result of shape 2 3 10 gives 6 lines of 10 characters.
    const unsigned rank = reg.result->rank();
    const word width = rank == 0 ? 1 : reg.result->shape()[rank - 1];
    const std::u32string all = pock_to_u32(reg.result.get());
    std::u32string text;
    for (word row = 0, rows = pock_shape_count(rank == 0 ? 0 : rank - 1, reg.result->shape()); row < rows; ++row) {
        if (text.size() > ws_usable_bytes()) err_signal(err::ws_full); // rows without characters take no room
        ws_work_on();
        text.append(all, row * width, width) += line_end;
    }
    return text;
}

// Reading.

std::string digits_kept(double x, word count) {
    // Twice the longest number leaves room for sign, point and exponent, as number_in lets no
    // longer field through.
    char text[2 * longest_number];
    // The precision counts the digits after the first, hence the - 1: this writes count digits,
    // and what stands before the e is kept.
    const char* const end =
        std::to_chars(text, std::end(text), x, std::chars_format::scientific, std::max(1, int(count)) - 1).ptr;
    return significant_digits(std::string_view(text, std::find<const char*>(text, end, 'e')));
}
std::string digits_kept(decimal_value x) {
    const digit_string digits = dec_digits(x, most_digits);
    return significant_digits(std::string_view(digits.digits, digits.count));
}

// 007, 1E5 and an account number of 20 digits are names: they would lose something as numbers. But where ¯ is a minus,
// APL has written the text, and 1E20 is a number.
bool is_name(std::u32string_view part, const num_syntax& syntax, const num_record& number, bool is_imaginary) {
    part.remove_prefix(syntax.is_minus(part[0]));
    const std::size_t exponent = std::min(part.find_first_of(syntax.exponent), part.size());
    const std::u32string_view mantissa = part.substr(0, exponent);
    // 007 stops here, but 0 and 0.5 go on.
    if (mantissa.size() > 1 && mantissa[0] == U'0' && is_digit(mantissa[1])) return true;
    // Only a digit right behind the exponent mark counts, so 1E+5 may still be a number, and so
    // may 1.5E5 because of its point.
    const bool is_bare = exponent < part.size() && is_digit(part[exponent + 1]) && !syntax.is_minus(U'¯');
    if (is_bare && mantissa.find_first_of(syntax.point) == mantissa.npos) return true;
    // The digits as written are compared with those that the stored number gives back. A double
    // holds 12345678901234567890 as 12345678901234567168, so that field stays text.
    const std::string digits = significant_digits(mantissa);
    if (number.type == element_type::decf_bid) return digits != digits_kept(number.decimal);
    return digits != digits_kept(is_imaginary ? number.im : number.re, digits.size());
}

std::optional<num_record> number_in(std::u32string_view field, const num_syntax& syntax) {
    if (field.empty() || field.size() > longest_number || field[0] == U' ') return {};
    // Decimal mode gets its turn only if the user's mode fails or leaves part of the field. The
    // first mode that reads it all decides: a field that then proves to be a name isn't tried
    // again.
    for (const num_mode mode : {num_mode(quad_fr()), num_mode::decimal}) {
        const num_record number = io_scan_number(syntax, field, mode);
        if (number.error || number.consumed != field.size()) continue;
        const std::size_t imaginary = std::min(field.find_first_of(syntax.complex), field.size());
        const bool is_text = is_name(field.substr(0, imaginary), syntax, number, false) ||
                             (number.im != 0 && is_name(field.substr(imaginary + 1), syntax, number, true));
        return is_text ? std::nullopt : std::optional(number);
    }
    return {};
}

held scalar_of(const num_record& n) {
    return n.type == element_type::decf_bid ? pock_from_decimal(n.decimal) : pock_from_complex({n.re, n.im});
}

struct quoted_cell {
    std::u32string text;
    word length; // with its quotes
};

// Nothing: they don't enclose the whole cell, and belong to its text.
std::optional<quoted_cell> quoted_cell_at(std::u32string_view text) {
    if (!text.starts_with(quote)) return {};
    quoted_cell cell;
    for (word at = 1; at < text.size(); ++at) {
        // Two quotes in a row stand for one, and at is then on the second. "a""b" gives the text
        // a"b and the length 6.
        if (text[at] == quote && !text.substr(++at).starts_with(quote)) {
            // Characters right behind the closing quote, as in "a"b, make the quotes part of an
            // ordinary field.
            if (at < text.size() && between_fields.find(text[at]) == between_fields.npos) return {};
            cell.length = at;
            return cell;
        }
        cell.text += text[at];
    }
    return {};
}

// Calls take(row, column, field). One line without tabs is a text, whatever it begins with.
void for_each_field(std::u32string_view text, auto take) {
    text = text.substr(0, text.find(U'\0'));
    const std::u32string_view rest = text.substr(std::min(text.find_first_of(between_fields), text.size()));
    const bool is_table = !(rest.empty() || rest == U"\n" || rest == U"\r" || rest == line_end);
    word row = 0, column = 0;
    // A tab at the end of the text still opens a field: after "a" and a tab, column is 1 when the
    // text runs out, so an empty field follows.
    while (!text.empty() || column > 0) {
        ws_work_on();
        const std::optional<quoted_cell> quoted = is_table ? quoted_cell_at(text) : std::nullopt;
        const word length = quoted ? quoted->length : std::min(text.find_first_of(between_fields), text.size());
        take(row, column++, quoted ? quoted->text : text.substr(0, length));
        text.remove_prefix(length);
        // A line end or the end of the text closes the row.
        if (!text.starts_with(U'\t')) ++row, column = 0;
        text.remove_prefix(text.starts_with(line_end) ? line_end.size() : !text.empty());
    }
}

held text_of(std::u32string_view field) {
    const word length = field.size();
    return rt_shaped_text(field, 1, &length);
}

} // namespace

std::array<word, 2> sv_table_shape(std::u32string_view text) {
    // The longest row sets the number of columns, and empty text leaves 0 0.
    std::array<word, 2> shape{};
    for_each_field(
        text, [&](word row, word column, std::u32string_view) { shape = {row + 1, std::max(shape[1], column + 1)}; });
    return shape;
}

held sv_value_from_cell(std::u32string_view text, const num_syntax& numbers) {
    const std::optional<num_record> number = number_in(text, numbers);
    return number ? scalar_of(*number) : text_of(text);
}

held sv_table_from_text(std::u32string_view text, const std::function<held(word, word, std::u32string_view)>& value) {
    const std::array shape = sv_table_shape(text);
    cell_grid cells{shape};
    // The function runs once for each field in the text, so cells missing from a short row are
    // never asked for.
    for_each_field(text, [&](word row, word column, std::u32string_view field) {
        cells.put(row * shape[1] + column, value(row, column, field));
    });
    return cells.finish(pock_empty_text());
}

held sv_value_from_text(std::u32string_view text, const num_syntax& numbers) {
    const std::array shape = sv_table_shape(text);
    const auto [rows, columns] = shape;
    if (rows == 0) return pock_empty_text();
    // A single column becomes a vector with one element for each line.
    cell_grid cells{std::span(shape).first(columns > 1 ? 2 : 1)};
    bool has_text = false;
    for_each_field(text, [&](word row, word column, std::u32string_view field) {
        const held value = sv_value_from_cell(field, numbers);
        has_text |= value->is_character();
        cells.put(row * columns + column, value);
    });
    // A lone cell comes back as itself and not in an array of one: 12 gives a scalar.
    if (cells.size() == 1) return pock_share(cells.at(0));
    return cells.finish(has_text ? pock_empty_text() : pock_bool_zero());
}

std::u32string sv_text_from_value(slot& value) {
    if (is_line(value.value)) return pock_to_u32(value.get()).append(line_end);
    return is_table(value.get()) ? table_text(value.get()) : formatted_text(value);
}

held sv_read_text(std::string_view latin1) {
    // Through uint8_t, bytes from 128 up become the characters 128 to 255; a signed char would be
    // sign-extended to a huge value.
    const auto first = reinterpret_cast<const std::uint8_t*>(latin1.data());
    return sv_value_from_text(std::u32string(first, first + latin1.size()));
}

void sv_write_text(slot& value, text_buffer& out) {
    for (const char32_t c : sv_text_from_value(value) + U'\0') {
        // The characters before this one are already in out when the error comes.
        if (c > UINT8_MAX) err_signal(err::domain);
        out.put(char(c));
    }
}

held sv_read_unicode_text(std::string_view utf16) {
    // The division drops an odd last byte. The units are copied because the view need not be
    // aligned for char16_t.
    std::u16string units(utf16.size() / sizeof(char16_t), 0);
    utf16.copy(reinterpret_cast<char*>(units.data()), units.size() * sizeof(char16_t));
    return sv_value_from_text(utf32_from_utf16(units));
}

void sv_write_unicode_text(slot& value, text_buffer& out) {
    const std::u16string units = utf16_from_utf32(sv_text_from_value(value)) + u'\0';
    out.put({reinterpret_cast<const char*>(units.data()), units.size() * sizeof(char16_t)});
}

} // namespace zalvor
