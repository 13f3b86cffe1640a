/*
 * Turns arrays into XlTable and Wk3 records and such records back into arrays. Both readers cut
 * the input into records with byte_reader, which checks a length before it takes the bytes, and
 * put the decoded cells into a cell_grid whose shape comes from the first record. Both writers
 * bring the value to a fixed rank with sheet_shape, describe that shape in the first record, and
 * pass the elements through cell_at, which yields a number or an 8-bit text or signals an APL
 * error. Input that fails a check ends in refuse, with a line in the status output.
 */
#include "data/exchange/sheets.h"

#include "core/errors/status_output.h"
#include "data/exchange/cell_grid.h"
#include "memory/heap/long_work.h"
#include "memory/values/chars.h"
#include "memory/values/items.h"

#include <cmath>
#include <limits>
#include <variant>

namespace zalvor {

namespace {

using u16 = std::uint16_t;
constexpr word longest_record = UINT16_MAX;

[[noreturn]] void refuse(std::u16string_view why) {
    ide_status_write_line(why, status_category::error);
    err_signal(err::nonce);
}

struct byte_reader {
    std::string_view rest;
    std::u16string_view complaint; // about data that end too early

    void require(bool holds) const {
        if (!holds) refuse(complaint);
    }
    std::string_view take(word count) {
        require(count <= rest.size());
        return std::exchange(rest, rest.substr(count)).substr(0, count);
    }
    // With a count below sizeof(T) the remaining bytes of value stay zero; a count above it would
    // write past value.
    template <class T> T take(word count = sizeof(T)) {
        T value{};
        std::memcpy(&value, take(count).data(), count);
        return value;
    }
    // The reader in the result sees just the body of the record, so a cell decoder that wants too
    // much fails there and can't run into the next record. It copies the complaint, so a later
    // change in the outer reader affects only records taken after it.
    template <class Type> std::pair<Type, byte_reader> take_record() {
        ws_work_on();
        const Type type = take<Type>();
        return {type, {take(take<u16>()), complaint}};
    }
};

template <class T> void put_raw(text_buffer& out, const T& value, word count = sizeof(T)) {
    out.put({reinterpret_cast<const char*>(&value), count});
}

// Both fields have 16 bits and a greater length would be cut silently, so callers must keep the
// body within longest_record.
void begin_record(text_buffer& out, auto type, word length) {
    ws_work_on();
    put_raw(out, u16(type));
    put_raw(out, u16(length));
}

// What the writers know of arrays.

using sheet_cell = std::variant<double, std::string>;

double number_at(const pocket* numbers, word i) {
    if (numbers->element() == element_type::cmpx || numbers->element() == element_type::decf_bid)
        err_signal(err::domain);
    return pock_item_float(numbers, i, 0);
}

char byte_at(const pocket* text, word i) {
    const char32_t c = rt_char_at(text, i);
    if (c > UINT8_MAX) err_signal(err::domain);
    return char(c);
}

// A simple array gives one number or one character per cell. An item of a nested array may be a
// numeric scalar, or a character scalar or vector. The limit of 0 for other numeric items lets an
// empty numeric vector through as empty text, while 1 2 3 is a LENGTH ERROR.
sheet_cell cell_at(const pocket* array, word i, word longest_text) {
    if (array->is_numeric()) return number_at(array, i);
    if (array->is_character()) return std::string(1, byte_at(array, i));
    const pocket* const item = array->data<held>()[i].get();
    if (!item->is_plain()) err_signal(err::domain);
    if (item->rank() > 1) err_signal(err::rank);
    if (item->is_numeric() && item->rank() == 0) return number_at(item, 0);
    if (item->item_count() > (item->is_numeric() ? 0 : longest_text)) err_signal(err::length);
    std::string text;
    for (word k = 0; k < item->item_count(); ++k) text += byte_at(item, k);
    return text;
}

// Missing leading axes have length 1.
template <std::size_t Rank> std::array<word, Rank> sheet_shape(slot& value, const std::array<word, Rank>& most) {
    pock_require_array(value);
    pock_squeeze_slot(value);
    if (value->rank() > Rank) err_signal(err::rank);
    std::array<word, Rank> shape;
    shape.fill(1);
    // The lengths are aligned at the end: a vector of 5 becomes 1 5 for XlTable and 1 1 5 for Wk3.
    std::copy_backward(value->shape(), value->shape() + value->rank(), shape.end());
    if (!std::ranges::equal(shape, most, std::less_equal{})) err_signal(err::limit);
    return shape;
}

// XlTable.

enum class xl_record : u16 { numbers = 1, strings, booleans, errors, blanks, integers, skip, table = 16 };
constexpr word xl_longest_string = UINT8_MAX;

// The text becomes a matrix of one row, with shape 1 4 for #N/A, and not a vector.
held xl_error_cell(u16 code) {
    // #VALUE and #DIV/0 have no ! at their end: programs know them so.
    constexpr std::pair<u16, std::u32string_view> texts[] = {{42, U"#N/A"},  {36, U"#NUM!"},  {29, U"#NAME?"},
                                                             {23, U"#REF!"}, {15, U"#VALUE"}, {7, U"#DIV/0"},
                                                             {0, U"#NULL!"}};
    for (const auto& [known, text] : texts)
        if (known == code) return rt_shaped_text(text, 2, std::array<word, 2>{1, text.size()}.data());
    refuse(u"Unknown error code in data in xltable format");
}

held xl_take_cell(xl_record type, byte_reader& data) {
    switch (type) {
    case xl_record::numbers: {
        const double x = data.take<double>();
        data.require(std::isfinite(x));
        return pock_from_float(x);
    }
    case xl_record::strings: return pock_from_bytes(data.take(data.take<std::uint8_t>()));
    case xl_record::booleans: return pock_bool(data.take<u16>() != 0);
    case xl_record::errors: return xl_error_cell(data.take<u16>());
    case xl_record::integers: return pock_from_int(data.take<u16>());
    // Reached by a blanks record with bytes after its count, a second table record or an unknown
    // type, if its body isn't empty.
    default: refuse(data.complaint);
    }
}

word xl_cell_bytes(const sheet_cell& cell) {
    const auto text = std::get_if<std::string>(&cell);
    return text ? 1 + text->size() : sizeof(double);
}

void xl_put_cell(const sheet_cell& cell, text_buffer& out) {
    const auto text = std::get_if<std::string>(&cell);
    if (!text) return put_raw(out, std::get<double>(cell));
    out.put(char(text->size()));
    out.put(*text);
}

// Wk3.

enum class wk3_record : u16 { begin, end, error = 20, not_available, label, number, small_number };
constexpr word wk3_longest_label = 512, extended_bytes = 10;
static_assert(std::numeric_limits<long double>::digits == 64, "numbers are in the machine's extended format");

struct wk3_address {
    u16 row;
    std::uint8_t sheet, column;
};

// Read and written as raw memory, so the layout is the format: 2 + 2 + 4 + 4 + 14 = 26 bytes
// without padding. The reader insists on exactly this size.
struct wk3_beginning {
    u16 format = 0x1000, revision = 4;
    wk3_address first{}, last{};
    std::uint8_t others[14] = {0, 0, 0, 0, 1, 2};
};

// Ends at a zero byte; if that is missing, take refuses the data. The literal byte makes the next
// one plain text, even a zero. Other control bytes become one unknown character, and the bytes
// that belong to them are skipped: two after 16 to 23, one after the rest.
std::string wk3_label(byte_reader& data) {
    constexpr std::uint8_t literal = 1, first_of_three = 16, last_of_three = 23, unknown = 127;
    data.take(1); // its alignment
    std::string text;
    while (const auto byte = data.take<std::uint8_t>()) {
        if (byte != literal && byte < ' ') data.take(byte >= first_of_three && byte <= last_of_three ? 2 : 1);
        if (byte == literal)
            text += data.take<char>();
        else
            text += char(byte < ' ' ? unknown : byte);
    }
    return text;
}

double wk3_small_number(std::int16_t code) {
    constexpr struct {
        double times, over;
    } scales[] = {{5000, 1}, {500, 1}, {1, 20}, {1, 200}, {1, 2000}, {1, 20000}, {1, 16}, {1, 64}};
    // An even code is twice an integer: 14 gives 7.
    if (code % 2 == 0) return code / 2;
    // In an odd code, bits 1 to 3 choose the scale and the bits above them hold a signed count.
    // 405 has scale 2 and count 25, so 25 * 1 / 20 gives 1.25.
    const auto scale = scales[(code >> 1) & (std::size(scales) - 1)];
    return (code >> 4) * scale.times / scale.over;
}

held wk3_take_cell(wk3_record type, byte_reader& data) {
    if (type == wk3_record::label) return pock_from_bytes(wk3_label(data));
    if (type == wk3_record::small_number) return pock_from_float(wk3_small_number(data.take<std::int16_t>()));
    // A number that is infinite or NaN as a double falls through to the last line and becomes
    // "#NA!".
    if (type == wk3_record::number)
        if (const double x = double(data.take<long double>(extended_bytes)); std::isfinite(x))
            return pock_from_float(x);
    return pock_from_bytes(type == wk3_record::error ? "#ERR!" : "#NA!");
}

void wk3_put_cell(wk3_address at, const sheet_cell& cell, text_buffer& out) {
    constexpr char left_aligned = '\'', literal = 1;
    const auto text = std::get_if<std::string>(&cell);
    if (!text) {
        begin_record(out, wk3_record::number, sizeof at + extended_bytes);
        put_raw(out, at);
        return put_raw(out, static_cast<long double>(std::get<double>(cell)), extended_bytes);
    }
    // wk3_label drops this first byte and stops at the zero, so a zero within the text needs the
    // literal byte too.
    std::string label(1, left_aligned);
    for (const char c : *text) label.append(std::uint8_t(c) < ' ', literal) += c; // or it would swallow what follows
    label += '\0';
    begin_record(out, wk3_record::label, sizeof at + label.size());
    put_raw(out, at);
    out.put(label);
}

} // namespace

held sv_read_xltable(std::string_view bytes) {
    byte_reader all{bytes, u"data in xltable format has no tdtTable entry"};
    auto [first, table] = all.take_record<xl_record>();
    all.require(first == xl_record::table);
    cell_grid cells(std::array<word, 2>{table.take<u16>(), table.take<u16>()});
    all.complaint = u"Data in xltable format is not acceptable to APL";
    // Ends with the last cell and ignores what follows. A record without cells leaves next as it
    // was but still uses up input, so the loop can't run forever.
    for (word next = 0; next < cells.size();) {
        auto [type, data] = all.take_record<xl_record>();
        if (type == xl_record::skip) refuse(u"tdtSkip record in data in xltable format");
        if (type == xl_record::blanks) next += data.take<u16>();
        while (next < cells.size() && !data.rest.empty()) cells.put(next++, xl_take_cell(type, data));
        all.require(next <= cells.size() && data.rest.empty());
    }
    return cells.finish(cells.size() == 0 ? pock_bool_zero() : pock_empty_text());
}

void sv_write_xltable(slot& value, text_buffer& out) {
    const std::array shape = sheet_shape<2>(value, {UINT16_MAX, UINT16_MAX});
    begin_record(out, xl_record::table, shape.size() * sizeof(u16));
    for (const word length : shape) put_raw(out, u16(length));
    const auto cell = [&](word i) { return cell_at(value.get(), i, xl_longest_string); };
    for (word i = 0, count = value->item_count(); i < count;) {
        const sheet_cell first = cell(i);
        // In a simple array all cells have the size of the first, so a record takes up to 65535 /
        // 8 = 8191 numbers or 65535 / 2 = 32767 characters. Items of a nested array differ in kind
        // and length, so each gets its own record.
        const word run = value->is_nested() ? 1 : std::min(count - i, longest_record / xl_cell_bytes(first));
        begin_record(out, std::holds_alternative<double>(first) ? xl_record::numbers : xl_record::strings,
                     run * xl_cell_bytes(first));
        for (const word end = i + run; i < end; ++i) xl_put_cell(cell(i), out);
    }
}

held sv_read_wk3(std::string_view bytes) {
    byte_reader all{bytes, u"Data in wk3 format is not acceptable to APL"};
    auto [first, head] = all.take_record<wk3_record>();
    all.require(first == wk3_record::begin && head.rest.size() == sizeof(wk3_beginning));
    const auto range = head.take<wk3_beginning>();
    // The differences wrap around: with a first column of 3, column 2 becomes 255, which the check
    // below refuses unless there are 256 columns.
    const auto from_start = [&](wk3_address at) {
        return wk3_address{u16(at.row - range.first.row), std::uint8_t(at.sheet - range.first.sheet),
                           std::uint8_t(at.column - range.first.column)};
    };
    const wk3_address last = from_start(range.last);
    // An empty range ends just before it starts: its last column, counted from the first, is 255. In a file with
    // cells that means 256 columns.
    const bool has_cells = all.rest.size() > 2 * sizeof(u16);
    // With cells, a last column of 255 gives 256. Without them the sum is cut to the type of the
    // address part, so 255 gives 0. An empty end record alone takes 4 bytes, which is why
    // has_cells asks for more.
    const auto length = [&](auto end) { return has_cells ? word(end) + 1 : word(decltype(end)(end + 1)); };
    const word sheets = length(last.sheet), rows = length(last.row), columns = length(last.column);
    const std::array shape{sheets, rows, columns};
    // One sheet gives a matrix. The index below still holds, since the sheet number is then 0.
    cell_grid cells{std::span(shape).subspan(sheets == 1)};
    for (;;) {
        auto [type, data] = all.take_record<wk3_record>();
        if (type == wk3_record::end) return cells.finish(cells.size() == 0 ? pock_bool_zero() : pock_empty_numeric());
        if (type < wk3_record::error || type > wk3_record::small_number) continue;
        const wk3_address at = from_start(data.take<wk3_address>());
        all.require(at.sheet < sheets && at.row < rows && at.column < columns);
        cells.put((at.sheet * rows + at.row) * columns + at.column, wk3_take_cell(type, data));
    }
}

void sv_write_wk3(slot& value, text_buffer& out) {
    // At most 255 sheets and columns, not 256, because a last index of 255 is how an empty range
    // is told.
    const auto [sheets, rows, columns] = sheet_shape<3>(value, {UINT8_MAX, UINT16_MAX, UINT8_MAX});
    const auto address = [](word sheet, word row, word column) {
        return wk3_address{u16(row), std::uint8_t(sheet), std::uint8_t(column)};
    };
    begin_record(out, wk3_record::begin, sizeof(wk3_beginning));
    // For a length of 0 the last index wraps to 255, or to 65535 for rows, and sv_read_wk3 turns
    // it back into 0.
    put_raw(out, wk3_beginning{.last = address(sheets - 1, rows - 1, columns - 1)});
    // In a shape of 2 3 4, element 17 has sheet 17 / 4 / 3 = 1, row 17 / 4 % 3 = 1 and column 17 %
    // 4 = 1. An empty array skips the loop, so nothing is divided by 0.
    for (word i = 0, count = value->item_count(); i < count; ++i)
        wk3_put_cell(address(i / columns / rows, i / columns % rows, i % columns),
                     cell_at(value.get(), i, wk3_longest_label), out);
    begin_record(out, wk3_record::end, 0);
}

} // namespace zalvor
