/*
 * Makes a matrix from the table in an XML spreadsheet. xml_parse turns the text into a matrix
 * whose rows hold a tag, attributes and data, and xml_row gives access to one of them.
 * declared_shape first takes the size that the Table element declares; then xml_spreadsheet_table
 * goes down the rows in order, keeps the current row and cell numbers, and lets fill_cell store
 * what belongs there. The parsed document must outlive the xml_row objects, which refer to it.
 */
#include "data/exchange/xml_spreadsheet.h"

#include "data/exchange/cell_grid.h"
#include "data/text/utf8_text.h"
#include "data/xml/xml.h"
#include "memory/constants.h"
#include "memory/heap/long_work.h"
#include "memory/values/chars.h"
#include "syntax/numeric.h"

#include <optional>

namespace zalvor {

namespace {

struct xml_row { // of the matrix that the parser makes
    const slot& document;
    word index;

    held item(unsigned column) const { return document->items()[index * xml_column::count + column]; }
    bool is(std::u16string_view tag) const { return rt_pocket_strcmp(item(xml_column::tag).get(), tag) == 0; }
    std::u32string data() const { return pock_to_u32(item(xml_column::data).get()); }
};

std::optional<std::string> xml_find_attribute(xml_row row, std::u16string_view name) {
    const held pairs = row.item(xml_column::attributes);
    for (word i = 0; i < pairs->item_count(); i += 2)
        if (rt_pocket_strcmp(pairs->items()[i].get(), name) == 0) return pock_to_utf8(pairs->items()[i + 1].get());
    return {};
}

std::string required_attribute(xml_row row, std::u16string_view name) {
    const auto value = xml_find_attribute(row, name);
    if (!value) err_signal(err::domain);
    return *value;
}

// Empty text gives the largest word, which xml_spreadsheet_table refuses as a size and passes over
// as an index. Text that doesn't start with a number gives 0.
word count_in(const std::string& text) { return text.empty() ? ~word(0) : std::strtoull(text.c_str(), nullptr, 10); }

word index_of(xml_row row, word before) {
    const auto given = xml_find_attribute(row, u"ss:Index");
    return given ? count_in(*given) : before + 1;
}

double number_in(std::u32string text) {
    std::erase(text, U'+');
    return io_scan_number(num_syntax_delimited, text, num_mode::float64).re;
}

held date_time_in(std::u32string_view text) {
    constexpr std::u32string_view between = U"-.:T";
    std::array<double, 7> fields{};
    // Runs of marks separate the fields, so a T or a point ends a number just as a hyphen does.
    // What follows the seventh field is ignored.
    for (double& field : fields) {
        text.remove_prefix(std::min(text.size(), text.find_first_not_of(between)));
        const std::u32string_view digits = text.substr(0, text.find_first_of(between));
        field = number_in(std::u32string(digits));
        text.remove_prefix(digits.size());
    }
    return pock_from_vector(element_type::float64, fields.data(), fields.size());
}

held cell_of(xml_row data) {
    const std::string type = required_attribute(data, u"ss:Type");
    if (type == "Number") return pock_from_float(number_in(data.data()));
    if (type == "DateTime") return date_time_in(data.data());
    if (type == "Boolean") return pock_bool(data.data() == U"1");
    if (type == "String" || type == "Error") return pock_share(data.item(xml_column::data));
    return ws_constant(constant::empty_reference);
}

std::optional<xml_row> only_row(const slot& document, std::u16string_view tag) {
    std::optional<xml_row> found;
    for (xml_row row{document, 0}; row.index < document->shape()[0]; ++row.index) {
        if (!row.is(tag)) continue;
        if (found) err_signal(err::domain);
        // xml_row holds a reference and can't be assigned, so the optional has to construct it in
        // place.
        found.emplace(row);
    }
    return found;
}

std::array<word, 2> declared_shape(const slot& document) {
    // These two calls serve only to refuse a second Workbook or Worksheet. Without a Table the
    // shape is 0 0.
    only_row(document, u"Workbook");
    only_row(document, u"Worksheet");
    const auto table = only_row(document, u"Table");
    if (!table) return {};
    return {count_in(required_attribute(*table, u"ss:ExpandedRowCount")),
            count_in(required_attribute(*table, u"ss:ExpandedColumnCount"))};
}

void fill_cell(cell_grid& cells, word at, xml_row row) {
    if (row.is(u"Data")) cells.put(at, cell_of(row));
    // Rich text starts as empty text, and the Font rows after it each add their piece, so the rows
    // must be visited in order.
    if (row.is(u"ss:Data") && xml_find_attribute(row, u"ss:Type") == "String") cells.put(at, pock_empty_text());
    if (row.is(u"Font") && cells.at(at) && cells.at(at)->is_character()) // a piece of rich text
        cells.put(at, pock_from_u32str(pock_to_u32(cells.at(at).get()) + row.data()));
}

held xml_spreadsheet_table(const slot& document) {
    const std::array shape = declared_shape(document);
    const auto [rows, columns] = shape;
    if (rows > INT64_MAX || columns > INT64_MAX) err_signal(err::limit);
    cell_grid cells(shape);
    // A Row sets c back to 0. While r or c is 0, subtracting 1 wraps to the largest word, so data
    // before the first Cell of a row fails the comparison below and is left out, as is an index of
    // 0. Row 2, cell 3 of a table with 3 columns goes to (2 - 1) * 3 + 3 - 1 = 5.
    word r = 0, c = 0; // from 1
    for (xml_row row{document, 0}; row.index < document->shape()[0]; ++row.index) {
        ws_work_on();
        if (row.is(u"Row"))
            r = index_of(row, r), c = 0;
        else if (row.is(u"Cell"))
            c = index_of(row, c);
        else if (r - 1 < rows && c - 1 < columns)
            fill_cell(cells, (r - 1) * columns + c - 1, row);
    }
    return cells.finish(ws_constant(constant::empty_reference));
}

} // namespace

held xml_spreadsheet_clipboard_read(std::string_view utf8) {
    utf8 = utf8.substr(0, utf8.find('\0'));
    if (utf8_wide_prefix(utf8) != utf8.size()) err_signal(err::domain);
    // Whitespace is preserved, since spaces in a cell belong to its text.
    const temp_entry document{xml_parse(utf8, {.whitespace = xml_whitespace::preserve})};
    return xml_spreadsheet_table(document);
}

} // namespace zalvor
