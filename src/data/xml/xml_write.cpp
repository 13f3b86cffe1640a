// XML text from rows. Nothing here allocates in the workspace.
#include "codes/messages/text_messages.h"
#include "data/text/number_text.h"
#include "data/text/utf8_text.h"
#include "data/xml/xml_chars.h"
#include "memory/heap/long_work.h"
#include "runtime/text/text.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

// A cell of a row, or a part of one: an item of a nested or a simple array, which need not be a pocket of its own.
struct cell {
    // Null when the row has no such column. For a nested array this is the item's own pocket, for
    // a simple one the whole array.
    held array;
    word first = 0, count = 0; // of the items meant
    unsigned rank = 0;

    cell() = default;
    // Item 3 of a simple vector 10 20 30 40 gives first 3, count 1 and rank 0. From a nested array
    // the pocket at the index takes over and first restarts at 0, so a cell of rank 1 or more
    // begins at item 0 of its array.
    cell(held of, word index) : array(of), first(index), count(1) {
        if (!of->is_nested()) return;
        array = of->items()[index];
        first = 0;
        if (array->is_array()) count = array->item_count(), rank = array->rank();
    }

    // A lone character passes as a text of length one.
    bool is_text() const { return array->is_character() && rank <= 1; }
    bool is_number() const { return array->is_numeric() && rank == 0; }
};

struct row {
    cell level, tag, data, attributes, type;
};

// Writes one row after another and holds back the closing tags: the level of the next row decides
// which open elements end before it. Rows must therefore come in document order, and
// xml_close_to_level(0) must follow the last one.
class xml_writer {
  public:
    xml_writer(const xml_options& options, text_buffer& out) : options_(options), out_(out) {}

    // A vector is one row, as its length is both columns and count. A matrix of 3 rows and 4
    // columns has 12 items, and its rows begin at 0, 4 and 8. Without items nothing is written.
    void write_matrix(held array) {
        if (!array->is_array() || array->rank() == 0 || array->rank() > 2)
            err_signal(err::domain, why::xml_invalid_right_argument);
        const word columns = array->shape()[array->rank() - 1], count = array->item_count();
        if (columns <= xml_column::data || columns > xml_column::count)
            err_signal(err::domain, why::xml_array_has_invalid_number_of_columns);
        if (count != 0 && !array->is_nested()) err_signal(err::domain, why::xml_invalid_right_argument);
        for (word first = 0; first < count; first += columns) {
            // A column that the array lacks becomes a cell with a null array. write_row tests for
            // that in attributes and type alone, so the check above must ensure that the data
            // column is there.
            const auto at = [&](unsigned column) { return column < columns ? cell(array, first + column) : cell(); };
            using namespace xml_column;
            write_row({at(level), at(tag), at(data), at(attributes), at(type)});
        }
        xml_close_to_level(0);
    }

    void write_inverted(held array) {
        using namespace xml_inverted;
        const std::span<const held> columns = checked_columns(array);
        for (word i = 0; i < columns[levels]->item_count(); ++i) {
            const auto at = [&](unsigned column) {
                return column < columns.size() ? cell(columns[column], i) : cell();
            };
            // The index counts from quad_io(): if that is 1, the value 1 means the first tag.
            const word tag = word(xml_cell_int(at(tag_indices), why::xml_invalid_column)) - quad_io();
            if (tag >= columns[tags]->item_count()) err_signal(err::domain, why::xml_invalid_column);
            write_row({at(levels), cell(columns[tags], tag), at(data), at(attributes), at(types)});
        }
        xml_close_to_level(0);
    }

  private:
    struct open_element {
        std::size_t name; // where it begins in names_
        xml_whitespace mode;
    };

    // The span looks into the array's own items, so it is good only while the array stays where it
    // is.
    static std::span<const held> checked_columns(held array) {
        using namespace xml_inverted;
        if (!is_nested_vector(array)) err_signal(err::domain, why::xml_invalid_right_argument);
        const std::span<const held> columns(array->items(), array->item_count());
        if (columns.size() <= data || columns.size() > count)
            err_signal(err::domain, why::xml_array_has_invalid_number_of_columns);
        for (unsigned i = 0; i < columns.size(); ++i) {
            const bool of_numbers = i == levels || i == tag_indices || i == types;
            if (!(of_numbers ? columns[i]->is_numeric() : columns[i]->is_nested()) || columns[i]->rank() > 1)
                err_signal(err::domain, why::xml_invalid_column);
            const word rows = columns[levels]->item_count(), own = columns[i]->item_count();
            // Tags are reached by index, so 2 tags for 5 rows pass, but 6 don't. The other columns
            // are read at the row's number; a shorter one would be read past its end.
            if (i == tags ? own > rows : own != rows)
                err_signal(err::domain, why::xml_columns_have_inconsistent_number_of_rows);
        }
        return columns;
    }

    // row_ starts at 0 and steps at the end of write_row, so the message names the row being
    // written, in the user's index origin.
    [[noreturn]] void refuse(std::uint32_t message) const {
        err_signal(err::domain, message, rt_qprintf(u" in row %lu", row_ + quad_io()));
    }

    std::int32_t xml_cell_int(const cell& c, std::uint32_t message) const {
        const auto n = c.is_number() ? whole_item(c.array.get(), c.first) : std::nullopt;
        if (!n) refuse(message);
        return *n;
    }

    std::string_view text_of(const cell& c, std::uint32_t message) { // good until the next call
        if (!c.is_text()) refuse(message);
        return text_.utf8_of(c.array.get(), c.first, c.count);
    }

    // A number is formatted into text_, which text_of uses as well. The view must be used up
    // before another cell is read.
    std::string_view text_or_number(const cell& c, std::uint32_t message) {
        if (!c.is_number()) return text_of(c, message);
        const auto x = real_item(c.array.get(), c.first);
        if (!x) refuse(message);
        text_.clear();
        csv_format_number(*x, text_);
        return text_.view();
    }

    // The order matters. Elements are closed first, so that the new tag gets the right parent. The
    // tag is left without its '>' so that attributes can follow. Data come last, because an
    // attribute may have changed the white space mode.
    void write_row(const row& r) {
        ws_work_on();
        const std::int32_t level = xml_cell_int(r.level, why::xml_level_must_be_numeric);
        if (level < 0) refuse(why::xml_level_must_be_non_negative_value);
        // After an element at level 2, level 3 passes and level 4 is refused. The starting value
        // -1 makes 0 the one level that the first row can have. Rows that open no element don't
        // change the limit.
        if (level - 1 > element_level_)
            refuse(element_level_ < 0 ? why::xml_outer_level_must_be_0 : why::xml_level_rises_by_more_than_1);
        xml_close_to_level(level);
        const bool opened = xml_write_tag(r.tag);
        if (r.attributes.array) xml_write_attributes(r.attributes, opened);
        if (opened) {
            out_.put('>');
            element_level_ = level;
        }
        xml_write_data(r.data, opened);
        // The type is checked but not written: markup is known by the first character of its tag.
        if (r.type.array) xml_cell_int(r.type, why::xml_type_must_be_numeric);
        ++row_;
    }

    xml_whitespace mode() const { return open_.empty() ? options_.whitespace : open_.back().mode; }

    // True when an element was opened and still waits for its '>'. An empty tag marks a row of
    // data alone, and markup is complete at once; neither goes onto open_.
    bool xml_write_tag(const cell& c) {
        const std::string_view tag = text_of(c, why::xml_tag_must_be_character_vector);
        if (tag.empty()) return false;
        xml_write_indent(open_.size());
        out_.put('<');
        out_.put(tag);
        if (tag[0] == '!' || tag[0] == '?') {
            out_.put('>');
            return false;
        }
        if (xml_name_prefix(tag) != tag.size()) refuse(why::xml_invalid_tag_name);
        // mode() is asked before the push, so the element inherits from its parent, or from the
        // options at the top.
        open_.push_back({names_.size(), mode()});
        names_.put(tag);
        return true;
    }

    // A vector of two is a single pair, and a matrix has a pair in each row. A simple vector 'ab'
    // works too and gives a="b", since each half is then a one-character text.
    void xml_write_attributes(const cell& c, bool opened) {
        if (c.rank > 0 && c.array->shape()[0] == 0) return;
        if (c.rank == 0 || c.rank > 2 || c.array->is_numeric()) refuse(why::xml_invalid_attribute_array);
        if (c.array->shape()[c.rank - 1] != 2) refuse(why::xml_attribute_list_should_have_two_columns);
        if (!opened) refuse(why::xml_attribute_list_but_no_tag);
        for (word i = 0; i < c.count; i += 2) {
            out_.put(' ');
            const bool sets_mode = xml_write_attr_name({c.array, i});
            out_.put("=\"");
            xml_write_attr_value({c.array, i + 1}, sets_mode);
            out_.put('"');
        }
    }

    bool xml_write_attr_name(const cell& c) {
        const std::string_view name = text_of(c, why::xml_attribute_name_must_be_character_vector);
        if (name.empty()) refuse(why::xml_zero_length_attribute_name);
        if (xml_name_prefix(name) != name.size()) refuse(why::xml_invalid_attribute_name);
        out_.put(name);
        return name == xml_space_attribute;
    }

    void xml_write_attr_value(const cell& c, bool sets_mode) {
        const std::string_view value = text_or_number(c, why::xml_attribute_value_must_be_number_or_text);
        if (sets_mode) {
            const auto asked = xml_space_mode(value, options_);
            if (!asked) refuse(why::xml_invalid_xml_space_attribute_value);
            // Attributes without an opened tag were refused earlier, so back() is this row's
            // element. Its data and the elements inside it follow the new mode.
            open_.back().mode = *asked;
        }
        if (xml_char_prefix(value, options_) != value.size()) refuse(why::xml_invalid_character_in_attribute_value);
        char32_t before = 0;
        for (const char* at = value.begin(); at != value.end();)
            if (const char32_t next = utf8_next(at); next == '"')
                out_.put("&quot;"), before = next;
            else
                xml_put_char(next, std::exchange(before, next));
    }

    void xml_write_data(const cell& c, bool opened) {
        constexpr std::size_t full_line = 70;
        std::string_view data = text_or_number(c, why::xml_data_must_be_number_or_text);
        // This comes before the test for an open element, so a row without data, such as a comment
        // at level 0, isn't taken for orphaned data.
        if (data.empty()) return;
        if (open_.empty()) refuse(why::xml_orphaned_data);
        if (mode() != xml_whitespace::preserve)
            data = without_trailing(without_leading(data, options_.white()), options_.white());
        if (data.empty()) return;
        if (xml_char_prefix(data, options_) != data.size()) refuse(why::xml_invalid_character_in_data);
        // Data of a row that opened an element continue the line of its tag; other data get a line
        // of their own.
        if (!opened) xml_write_indent(open_.size());
        const bool strip = mode() == xml_whitespace::strip;
        char32_t before = 0;
        for (const char* at = data.begin(); at != data.end();) {
            const char32_t next = utf8_next(at), previous = std::exchange(before, next);
            // A run of white space becomes a single blank, or a line break once the line has 70
            // characters. The first of the run decides, and the rest are dropped because the
            // character before them is white.
            if (!strip || !options_.is_white(next))
                xml_put_char(next, previous);
            else if (!options_.is_white(previous))
                column() < full_line ? out_.put(' ') : xml_write_indent(open_.size() - opened);
        }
    }

    // An ampersand in the text is escaped even if it seems to begin an entity: &lt; comes out as
    // &amp;lt;.
    void xml_put_char(char32_t c, char32_t before) {
        switch (c) {
        case '&': return out_.put("&amp;");
        case '<': return out_.put("&lt;");
        case '>': return out_.put("&gt;");
        case '\n': return before == '\r' ? void() : out_.put('\r'); // LF and CR LF become CR
        case xml_kept_entity: return out_.put('&');                 // of an &name; that ⎕XML didn't know
        default: return out_.put_char(c);
        }
    }

    // Reads just what was added since the last call, so asking at each gap in a long text doesn't
    // scan the line again. Characters are counted, not bytes.
    std::size_t column() { // counted on from where the last count ended
        const std::string_view written = out_.view().substr(std::exchange(counted_to_, out_.size()));
        for (const char* at = written.begin(); at != written.end();)
            column_ = utf8_next(at) == options_.line_end ? 0 : column_ + 1;
        return column_;
    }

    // Depth 3 gives 6 blanks, and from depth 30 on it stays at 60, which leaves room before the
    // full line. Under preserve nothing is added and indented_ keeps its value, since a break
    // would become part of the data.
    void xml_write_indent(std::size_t depth) {
        constexpr std::size_t step = 2, deepest = 30;
        if (mode() == xml_whitespace::preserve) return;
        indented_ = depth;
        if (!out_.empty()) out_.put_char(options_.line_end);
        // Set before the blanks are put, so that column() counts the indentation.
        counted_to_ = out_.size();
        column_ = 0;
        out_.put_blanks(step * std::min(depth, deepest));
    }

    void xml_close_to_level(std::size_t level) {
        while (open_.size() > level) {
            const open_element closing = open_.back();
            open_.pop_back();
            // If b stands in a, b's line has depth 1. Closing b leaves 1 element open, so </b>
            // stays on that line; closing a leaves 0, so </a> gets its own. The element is popped
            // first, so its parent's mode decides about the break.
            if (open_.size() < indented_) xml_write_indent(open_.size());
            out_.put("</");
            // names_ holds the open names end to end: doc and item make "docitem", with item from
            // 3. The innermost name reaches to the end, and is cut off after use.
            out_.put(names_.view().substr(closing.name));
            out_.put('>');
            names_.cut_to(closing.name);
        }
    }

    const xml_options& options_;
    text_buffer& out_;
    text_buffer text_, names_;
    std::vector<open_element> open_;
    word row_ = 0;
    std::int32_t element_level_ = -1; // of the last row that opened one
    std::size_t indented_ = 0;        // the depth of the last line break
    std::size_t column_ = 0, counted_to_ = 0;
};

} // namespace

void xml_write_array(held array, const xml_options& options, text_buffer& utf8) {
    xml_writer writer(options, utf8);
    options.inverted ? writer.write_inverted(array) : writer.write_matrix(array);
}

} // namespace zalvor
