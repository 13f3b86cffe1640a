// JSON text from the matrix form: {"a":1} from the rows 0 '' '' 1 and 1 'a' 1 3. The columns are level, name, value and
// json_type; what stands in an object or array has the next level.
#include "codes/messages/text_messages.h"
#include "data/json/json_names.h"
#include "data/json/json_writer.h"
#include "data/text/converting.h"
#include "data/text/number_text.h"
#include "memory/heap/long_work.h"
#include "memory/layouts.h"
#include "memory/values/chars.h"
#include "memory/values/pockutil.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"
#include "spaces/sysvars/quadvar.h"

namespace zalvor {

namespace {

// json_export_matrix reads the items of the matrix directly as such rows. The fields must
// therefore stay in the order of the columns, one for each, with nothing between them.
struct json_row {
    held level, name, value, type;
};

bool is_marker(held value, std::u16string_view spelling) {
    const pocket* const text = json_enclosed_text(value);
    return text && rt_pocket_strcmp(text, spelling) == 0;
}

// closers_ has the end bracket of every open container, and the level of a row says how many of
// them stay open for it.
class matrix_export {
  public:
    explicit matrix_export(json_writer& writer) : writer_(writer) {}

    // The level comes first, since it closes containers and so decides whether a name is due. With
    // the rows 0 '' '' 1 and 1 'a' 1 3, the first opens the object, the second adds "a":1, and the
    // end closes it. The type is checked for its range before it becomes a json_type. row_ moves
    // on last, so that messages count the present row.
    void write(std::span<const json_row> rows) {
        for (const json_row& row : rows) {
            ws_work_on();
            go_to_level(row.level);
            write_name(row.name);
            const auto type = whole_scalar(row.type);
            if (!type) refuse(why::json_export_type_must_be_integer);
            if (*type < int(json_type::object) || *type > int(json_type::literal))
                refuse(why::json_export_invalid_type);
            if (!write_value(row.value, json_type(*type))) refuse(why::json_export_value_does_not_match_type);
            ++row_;
        }
        close_down_to(0);
    }

  private:
    [[noreturn]] void refuse(std::uint32_t message) const {
        err_signal(err::domain, message, rt_qprintf(u" in row %lu", row_ + quad_io()));
    }

    void close_down_to(std::size_t level) {
        for (; closers_.size() > level; closers_.pop_back()) writer_.close(closers_.back(), false);
    }

    void go_to_level(held cell) {
        // A cell that is no whole number counts as -1 and is refused like a negative level.
        const std::int32_t level = whole_scalar(cell).value_or(-1);
        if (level < 0) refuse(why::json_export_level_must_be_natural);
        if (row_ == 0 && level != 0) refuse(why::json_export_first_level_must_be_0);
        if (row_ != 0 && level == 0) refuse(why::json_export_later_level_must_not_be_0);
        // After level 1, level 3 is refused, because 3 - 1 is more than 1. The exchange also
        // records the level for the next row.
        if (level - 1 > std::exchange(level_, level)) refuse(why::json_export_level_rises_by_more_than_1);
        // The level may rise by 1 only after a row that opened a container. If a number stands at
        // level 1, a row of level 2 passes the test above, but one container is open and 2 are
        // needed.
        if (std::size_t(level) > closers_.size()) refuse(why::json_export_invalid_level_increment);
        close_down_to(level);
        if (level > 0) writer_.begin_item();
    }

    // go_to_level has closed what ended, so the last closer belongs to the container of this row.
    // In an object the name must be a text vector; in an array or at the top it must be empty
    // characters.
    void write_name(held name) {
        if (!closers_.ends_with('}')) {
            if (!name->is_character() || name->item_count() != 0) refuse(why::json_export_name_not_expected);
            return;
        }
        if (!is_text_vector(name)) refuse(why::json_export_name_must_be_text);
        writer_.json_write_name(utf8_from_utf32(json_name_from_apl(pock_to_u32(name.get()))), false);
    }

    // Returns whether the value fits the type. Text may have been written before a false result,
    // on which the caller signals an error.
    bool write_value(held value, json_type type) {
        switch (type) {
        case json_type::object:
        case json_type::array:
            writer_.open(type == json_type::object ? '{' : '[');
            closers_ += type == json_type::object ? '}' : ']';
            // The contents of a container come in later rows, so its own value must be an empty
            // array.
            return value->is_array() && value->item_count() == 0;
        case json_type::number: {
            const auto x = is_number_scalar(value) ? real_item(value.get(), 0) : std::nullopt;
            return x && csv_format_number(*x, writer_.out);
        }
        case json_type::string:
            if (is_text_vector(value)) writer_.json_write_string(value.get(), 0, value->item_count());
            return is_text_vector(value);
        case json_type::null:
            writer_.out.put("null");
            return writer_.options.null_is_reference ? value->whole_type() == null_type_word
                                                     : is_marker(value, u"null");
        case json_type::truth:
            if (!is_marker(value, u"true") && !is_marker(value, u"false")) return false;
            break;
        case json_type::literal: break;
        }
        // Both truth and literal end here. A value that is not an enclosed text gives null, and so
        // false.
        const pocket* const text = json_enclosed_text(value);
        if (text) writer_.write_escaped(text);
        return text;
    }

    json_writer& writer_;
    std::string closers_; // of the open containers
    word row_ = 0;
    std::int32_t level_ = 0; // of the row before
};

} // namespace

void json_export_matrix(held matrix, json_writer& writer) {
    constexpr auto wrong = why::json_export_invalid_matrix_or_sub_matrix;
    if (!matrix->is_array() || matrix->rank() != 2) err_signal(err::rank, wrong);
    // Without nested items there are no pockets to read as rows. A simple matrix passes only if it
    // has no rows, and then nothing is written.
    if (!matrix->is_nested() && matrix->shape()[0] != 0) err_signal(err::domain, wrong);
    if (matrix->shape()[1] != json_matrix_columns) err_signal(err::length, wrong);
    matrix_export(writer).write({matrix->data<json_row>(), matrix->shape()[0]});
}

} // namespace zalvor
