// The fields wait outside the workspace until all are read. Then the result is made at once, at its final size.
#include "data/csv/csv_read.h"

#include "codes/messages/file_messages.h"
#include "data/text/converting.h"
#include "memory/heap/long_work.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"

#include <algorithm>

namespace zalvor {

namespace {

using enum csv_column_type;

// Numbers and texts, to be taken in the order in which they were put.
class field_queue {
  public:
    // The text is a view into the queue's own bytes, so it holds only until the next put. The
    // reader puts every field before it takes the first.
    struct field {
        bool is_number;
        double number;
        std::string_view text;

        held as_pocket() const { return is_number ? narrowest_number(number) : rx_chars_from_text(text); }
    };

    std::size_t bytes() const { return bytes_.size(); }
    void put(double number) { put_raw(number_tag), put_raw(number); }
    // A text is stored as four bytes of length and then its bytes, a number as the tag and eight
    // bytes: "abc" makes 7 bytes, 1.5 makes 12. A length equal to the tag would be taken back as a
    // number, hence the limit.
    void put(std::string_view text) {
        if (text.size() >= number_tag) err_signal(err::limit);
        put_raw(std::uint32_t(text.size()));
        bytes_.put(text);
    }
    // Nothing marks the end of the queue. The caller must take exactly as many fields as were put,
    // which is rows_ times the size of output_.
    field take() {
        const auto length = take_raw<std::uint32_t>();
        if (length == number_tag) return {true, take_raw<double>(), {}};
        return {false, 0, {bytes_.data() + std::exchange(taken_, taken_ + length), length}};
    }

  private:
    static constexpr std::uint32_t number_tag = UINT32_MAX; // in the place of a text's length

    template <class T> void put_raw(T value) { bytes_.put({reinterpret_cast<const char*>(&value), sizeof value}); }
    template <class T> T take_raw() {
        T value;
        // Copied bytewise, since a value that follows a text of odd length need not be aligned.
        std::memcpy(&value, bytes_.data() + std::exchange(taken_, taken_ + sizeof value), sizeof value);
        return value;
    }

    text_buffer bytes_;
    std::size_t taken_ = 0;
};

// A column declared as text has has_text from the start and so stays one even without records. Any
// other gets it with the first field that is stored as text.
struct output_column {
    bool has_text;
    word longest = 0; // these two only where texts are mixed into a matrix
    element_type chars = element_type::wchar8;
};

class csv_reader {
  public:
    csv_reader(csv_scanner& scanner, const csv_options& options, csv_columns columns)
        : scanner_(scanner), options_(options), columns_(std::move(columns)) {
        if (columns_.count)
            for (word i = 0; i < *columns_.count; ++i) add_column(columns_.type_of(i));
    }

    held read_all() {
        // The header has counted as a record by the time the limit is compared: with records = 3
        // and a header, two rows of data are read.
        bool more = !columns_.has_header || csv_read_record(true);
        while (more && scanner_.place.record < options_.records) more = csv_read_record(false);
        expect_pockets(4 * fields_.bytes());
        if (!columns_.has_header) return data();
        held_list pair;
        pair.push(data());
        pair.push(header_.finish());
        return pair.finish();
    }

  private:
    // Dropped columns get no entry, so output_ counts only the kept ones. With the types text,
    // dropped, number, the third field belongs to output_[1].
    void add_column(csv_column_type type) {
        if (type != dropped) output_.push_back({type == text});
    }

    // Column is a reference to the scanner's place, so a message raised anywhere below names the
    // current field. Fixed widths and Ragged both need columns_.count: widths[column] and
    // *columns_.count are read unchecked.
    bool csv_read_record(bool is_header) { // false: the input has ended
        const bool fixed = !options_.widths.empty();
        word& column = scanner_.place.field;
        word kept = 0;
        field_end end = field_end::separator;
        ws_work_on();
        // After the line has ended, Ragged keeps the loop going with empty fields: with three
        // columns, "1,2" gives "1", "2" and an empty third.
        for (column = 0; end == field_end::separator || (options_.ragged && column < *columns_.count); ++column) {
            const bool surplus = columns_.count && column >= *columns_.count;
            // A fixed field of full width always reports a separator, so the loop comes here once
            // more behind the last column to consume the line break.
            if (fixed && surplus) {
                end = scanner_.finish_fixed_record();
                break;
            }
            if (end != field_end::separator)
                scanner_.empty_field();
            else
                end = fixed ? scanner_.scan_fixed_field(options_.widths[column]) : scanner_.csv_scan_field();
            // At column 0 this means that there is no further record, as after a final line break.
            // At a later column it is an empty last field: "a," at the end of the input has two
            // fields.
            if (end == field_end::no_field && column == 0) return false;
            if (surplus && !options_.ragged) scanner_.place.refuse_record(why::csv_invalid_number_of_fields);

            const csv_column_type type = surplus ? dropped : columns_.type_of(column);
            if (!columns_.count) add_column(type);
            if (type == dropped) continue;
            if (is_header)
                header_.push(rx_chars_from_text(scanner_.field()));
            else
                csv_store_field(scanner_.field(), type, output_[kept++]);
        }
        // Column is now the number of fields that were read. An unknown count counts as 0 here and
        // refuses nothing; the first record then sets it for all that follow.
        if (column < columns_.count.value_or(0)) scanner_.place.refuse_record(why::csv_invalid_number_of_fields);
        if (!columns_.count) columns_.count = column;
        ++scanner_.place.record;
        rows_ += !is_header;
        return end == field_end::line;
    }

    void csv_store_field(std::string_view field, csv_column_type type, output_column& column) {
        const bool mixed = options_.layout == csv_layout::mixed_columns;
        // In this layout each column becomes one simple array, of numbers or of characters, and
        // can't hold both.
        if (type == number_or_text && mixed) err_signal(err::domain, why::invalid_csv_column_description);
        if (type != text) {
            // Blanks around a number are ignored even if the option trim is off. The test for
            // number_or_empty below looks at the untrimmed field, so there a blank is not empty.
            if (const auto x = csv_parse_number(options_.trimmed(field), options_.marks)) return fields_.put(*x);
            if (type == number_or_fill || (type == number_or_empty && field.empty())) return fields_.put(options_.fill);
            if (type != number_or_text) scanner_.place.refuse_field(why::csv_non_numeric_data);
        }
        fields_.put(field);
        column.has_text = true;
        if (!mixed) return;
        column.longest = std::max(column.longest, utf8_length(field));
        column.chars = std::max(column.chars, utf8_char_type(field));
    }

    held data() {
        // What an empty result is made of depends on the first column alone: texts give it a
        // nested prototype, numbers a numeric one.
        const bool text_first = output_.empty() ? columns_.type_of(0) == text : output_[0].has_text;
        if (output_.empty()) rows_ = 0;
        if (options_.layout == csv_layout::matrix) return matrix(text_first);
        if (output_.empty()) return empty_nested(new_column({text_first}));
        held_list columns;
        for (const output_column& column : output_) columns.push(new_column(column));
        // The queue holds the fields record by record, so the rows must be the outer loop although
        // the result is made of columns.
        for (word row = 0; row < rows_; ++row)
            for (word i = 0; i < output_.size(); ++i) store_next([&] { return columns[i].get(); }, row);
        for (word i = 0; i < output_.size(); ++i) settle(columns[i].get());
        return columns.finish();
    }

    held matrix(bool text_first) {
        // One text anywhere makes the whole matrix nested; the numbers in it then become items of
        // their own.
        const bool nested = rows_ == 0 ? text_first : std::ranges::any_of(output_, &output_column::has_text);
        temp_entry made{
            filling(pock_new_matrix(nested ? element_type::nested : element_type::float64, rows_, output_.size()))};
        // The order of the queue is the order of the matrix: in three columns, field 4 is row 1,
        // column 1.
        for (word i = 0, count = rows_ * output_.size(); i < count; ++i) store_next([&] { return made.get(); }, i);
        settle(made.get());
        return made.give();
    }

    held new_column(const output_column& column) const {
        if (!column.has_text) return filling(pock_new(element_type::float64, 1, rows_));
        if (options_.layout == csv_layout::columns) return filling(pock_new(element_type::nested, 1, rows_));
        return filling(pock_new_matrix(column.chars, rows_, column.longest));
    }

    static pocket* filling(pocket* array) { // no compaction is to narrow it meanwhile
        if (array->is_plain()) array->type |= type_flag::keep_type;
        // An array without items still has a place for its prototype, which must be filled.
        if (array->is_nested() && array->item_count() == 0) *array->items() = pock_empty_text();
        return array;
    }
    static void settle(pocket* array) {
        array->type &= ~type_flag::keep_type;
        pock_squeeze(array);
    }

    // The array comes as a function and is asked for again after as_pocket, so that no pointer to
    // it is held while an item is made in the workspace.
    template <class Array> void store_next(Array array, word index) {
        ws_work_on();
        const field_queue::field field = fields_.take();
        if (array()->is_nested()) {
            const held item = field.as_pocket();
            array()->items()[index] = item;
        } else if (field.is_number) {
            array()->template data<double>()[index] = field.number;
        } else {
            store_row(field.text, array(), index);
        }
    }

    // Width is the longest text of the column, counted in characters as here, so the subtraction
    // can't go below 0. At width 4, row 2 begins at character 8.
    void store_row(std::string_view text, pocket* matrix, word row) {
        const word width = matrix->shape()[1];
        padded_.clear();
        padded_.put(text);
        padded_.put_blanks(width - utf8_length(text));
        utf8_store_chars(padded_.view(), matrix, row * width);
    }

    csv_scanner& scanner_;
    const csv_options& options_;
    csv_columns columns_;
    std::vector<output_column> output_;
    field_queue fields_;
    held_list header_;
    text_buffer padded_;
    word rows_ = 0;
};

} // namespace

held csv_read_all(csv_scanner& scanner, const csv_options& options, csv_columns columns) {
    return csv_reader(scanner, options, std::move(columns)).read_all();
}

} // namespace zalvor
