/*
 * Turns an array into CSV text, appended to the caller's buffer. csv_write_all splits off a
 * header, and csv_writer checks the shape, describes each column by a column_view and then writes
 * record by record. Texts and numbers all end in csv_write_text, which writes them bare, quoted,
 * escaped or padded to a fixed width. The record and field in place_ serve the messages and also
 * choose the current width. The header goes out before the content is checked, so after an error
 * the buffer may hold part of the text.
 */
#include "data/csv/csv_write.h"

#include "codes/messages/file_messages.h"
#include "data/text/converting.h"
#include "memory/heap/long_work.h"

namespace zalvor {

namespace {

// The fields of a column: items of the array, from `first` on every `step`th; or with `of_rows` the rows of a matrix of
// characters, each `step` wide.
struct column_view {
    // In a matrix of 2 rows and 3 columns, column 1 has first = 1 and step = 3, which gives items
    // 1 and 4.
    held array;
    word first = 0, step = 1, rows = 1;
    bool of_rows = false;
};

[[noreturn]] void refuse_content(std::uint32_t error = err::domain) {
    err_signal(error, why::csv_invalid_field_value, u" (invalid content array)");
}

// Only the first item is looked at. The others are checked when they are written.
bool is_list_of_texts(held value) { return is_nested_vector(value) && is_text_vector(value->items()[0]); }

// A scalar is a column of one row. A matrix of characters gives a field for each row, a vector one
// for each item, so in a simple character vector every character is a field.
column_view view_of(held column) {
    if (!column->is_array() || column->rank() == 0) return {column};
    const bool of_rows = column->is_character() && column->rank() == 2;
    if (column->rank() > 1 && !of_rows) refuse_content(err::rank);
    return {column, 0, of_rows ? column->shape()[1] : 1, column->shape()[0], of_rows};
}

class csv_writer {
  public:
    csv_writer(const csv_options& options, std::string_view line_end, text_buffer& out)
        : options_(options), line_end_(line_end), out_(out) {}

    void write(held content, held header) {
        if (header) write_header(header);
        // A simple vector is refused here: only a matrix, or a nested array whose items are the
        // columns, can be divided into columns.
        if (!content->is_array() || (content->rank() != 2 && !content->is_nested())) refuse_content();
        if (content->rank() > 2) refuse_content(err::rank);
        const word count = content->rank() == 2 ? content->shape()[1] : content->item_count();
        if (header && count != header->item_count()) err_signal(err::domain, why::csv_inconsistent_column_count);
        if (count == 0) refuse_content();
        // A matrix without rows still has columns to compare with the header, so this comes after
        // those checks; only the header is written.
        if (content->rank() == 2 && content->shape()[0] == 0) return;

        std::vector<column_view> columns;
        for (word i = 0; i < count; ++i) {
            columns.push_back(content->rank() == 2 ? column_view{content, i, count, content->shape()[0]}
                                                   : view_of(content->items()[i]));
            if (columns[i].rows != columns[0].rows) err_signal(err::domain, why::csv_inconsistent_row_count);
        }
        for (word row = 0; row < columns[0].rows; ++row)
            csv_write_record(count, [&](word i) { write_cell(columns[i], row); });
    }

  private:
    void write_header(held header) {
        if (header->item_count() == 0)
            err_signal(err::domain, why::csv_invalid_field_value, u" (invalid header array)");
        csv_write_record(header->item_count(), [&](word i) { write_text_value(header->items()[i]); });
    }

    // Serves the header and the rows alike, so the header is record 0 in messages. Every record
    // gets a line end, the last one too.
    template <class WriteField> void csv_write_record(word count, WriteField write_field) {
        if (fixed() && options_.widths.size() != count) place_.refuse_record(why::csv_invalid_number_of_fields);
        for (place_.field = 0; place_.field < count; ++place_.field) {
            ws_work_on();
            if (place_.field != 0 && !fixed()) put(options_.separator);
            write_field(place_.field);
        }
        put(U'\n');
        ++place_.record;
    }

    bool fixed() const { return !options_.widths.empty(); }
    // Depends on place_.field, so it means something only while csv_write_record is writing a
    // field. Without fixed widths it is 0.
    word width() const { return fixed() ? options_.widths[place_.field] : 0; }
    [[noreturn]] void refuse(std::uint32_t error = err::domain) const {
        place_.refuse_field(why::csv_invalid_field_value, error);
    }

    void write_cell(const column_view& column, word row) {
        const word index = column.first + row * column.step;
        if (column.array->is_character())
            return write_chars(column.array.get(), index, column.of_rows ? column.step : 1);
        if (column.array->is_numeric()) return csv_write_number(column.array.get(), index);
        if (!column.array->is_nested()) refuse();
        const held item = column.array->items()[index];
        // Items of a nested column are judged one by one, so numbers and texts may alternate in
        // it.
        is_number_scalar(item) ? csv_write_number(item.get(), 0) : write_text_value(item);
    }

    void write_text_value(held value) {
        if (!value->is_character()) refuse();
        if (value->rank() > 1) refuse(err::rank);
        write_chars(value.get(), 0, value->item_count());
    }

    void write_chars(const pocket* text, word first, word count) { csv_write_text(field_.utf8_of(text, first, count)); }

    void csv_write_number(const pocket* numbers, word index) {
        const auto x = real_item(numbers, index);
        if (!x) refuse();
        field_.clear();
        if (!csv_format_number(*x, field_, options_.marks, width())) place_.refuse_field(why::csv_field_too_long);
        // A formatted number is treated like any text, so one that contains the separator gets
        // quotes: 1,5 between commas becomes "1,5".
        csv_write_text(field_.view());
    }

    template <class Test> static bool holds(std::string_view text, Test test) {
        for (const char* at = text.begin(); at != text.end();)
            if (test(utf8_next(at))) return true;
        return false;
    }
    bool ends_field(char32_t c) const { return c == options_.separator || options_.csv_is_line_break(c); }

    // Blanks at either end count as a reason for quotes, because a reader that trims would lose
    // them. If trim is on they are already gone here.
    void csv_write_text(std::string_view text) {
        const std::string_view core = options_.trimmed(text);
        if (options_.trim) text = core;
        if (fixed()) return write_fixed(text);
        const bool needs_quotes =
            text.size() != core.size() || holds(text, [&](char32_t c) { return c == options_.quote || ends_field(c); });
        // With an escape character, a text that needs no quotes must still be searched, since the
        // escape itself may occur in it.
        if (!needs_quotes && options_.escape == options_.none) return out_.put(text);
        options_.quote == options_.none ? write_escaped(text, core) : write_quoted(text, needs_quotes);
    }

    void write_fixed(std::string_view text) {
        const word length = utf8_length(text);
        if (length > width()) place_.refuse_field(why::csv_field_too_long);
        // A reader of fixed widths would end the record at a line break, and there are no quotes
        // to protect it.
        if (holds(text, [&](char32_t c) { return options_.csv_is_line_break(c); })) refuse();
        out_.put(text);
        out_.put_blanks(width() - length);
    }

    void write_escaped(std::string_view text, std::string_view core) {
        for (const char* at = text.begin(); at != text.end();) {
            const bool outer_blank = at < core.begin() || at >= core.end();
            const char32_t c = utf8_next(at);
            if (outer_blank || ends_field(c) || c == options_.escape) put_escape();
            put(c);
        }
    }

    // Copies whole stretches: unwritten is the start of what hasn't been copied yet, and only a
    // quote, an escape or an LF interrupts it. With double_quote, a"b becomes "a""b"; without it,
    // the quote needs an escape character and is refused if there is none.
    void write_quoted(std::string_view text, bool needs_quotes) {
        if (needs_quotes) put(options_.quote);
        const char* unwritten = text.begin();
        for (const char* at = text.begin(); at != text.end();) {
            const char* const start = at;
            const char32_t c = utf8_next(at);
            if (c != options_.quote && c != options_.escape && c != U'\n') continue;
            // CR LF is one line break, and put(c) below writes line_end_ for it: so the CR is left out. If line_end_ is
            // LF alone, CR LF stays as it is.
            const bool ends_pair = c == U'\n' && start != unwritten && start[-1] == '\r' && line_end_ != "\n";
            out_.put({std::exchange(unwritten, at), start - ends_pair});
            if (c == options_.quote && options_.double_quote)
                put(c);
            else if (c == options_.quote || c == options_.escape)
                put_escape();
            put(c);
        }
        out_.put({unwritten, text.end()});
        if (needs_quotes) put(options_.quote);
    }

    void put_escape() {
        // Reached without an escape character when a text needs protection but the options offer
        // no means for it, such as a separator inside a text when there is no quote either.
        if (options_.escape == options_.none) refuse();
        put(options_.escape);
    }

    // An LF inside a field is written as line_end_, just like the end of a record.
    void put(char32_t c) { c == U'\n' ? out_.put(line_end_) : out_.put_char(c); }

    const csv_options& options_;
    // Only a view: the caller's line end must outlive the writer.
    const std::string_view line_end_;
    text_buffer& out_;
    csv_place place_;
    text_buffer field_;
};

} // namespace

void csv_write_all(held argument, const csv_options& options, std::string_view line_end, text_buffer& text) {
    // Two items are content and header only if the second alone is a list of texts. If both are,
    // they are two columns of text.
    const bool has_header = is_nested_vector(argument) && argument->item_count() == 2 &&
                            is_list_of_texts(argument->items()[1]) && !is_list_of_texts(argument->items()[0]);
    csv_writer writer(options, line_end, text);
    has_header ? writer.write(argument->items()[0], argument->items()[1]) : writer.write(argument, {});
}

} // namespace zalvor
