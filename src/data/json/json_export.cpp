// JSON text from any value: a walk with a stack of its own. Only that stack, and the value of a cell, allocate.
#include "codes/messages/text_messages.h"
#include "core/structures/move_call.h"
#include "data/json/json_table.h"
#include "data/json/json_writer.h"
#include "data/text/converting.h"
#include "data/text/number_text.h"
#include "memory/heap/long_work.h"
#include "memory/values/fsup.h"
#include "runtime/text/text.h"
#include "spaces/records/class_records.h"
#include "spaces/space.h"
#include "spaces/sysvars/quadvar.h"

#include <algorithm>

namespace zalvor {

namespace {

// Spaces with the object-oriented flag or with interface info cannot become a JSON object;
// open_object refuses them.
bool is_plain_space(const space_record* space) {
    return !(space->flags & space_flag::object_oriented) && !space->interface_info;
}

// Starts at the entry itself and passes over those without a value, of undefined class, or whose
// name is not the space's own. Null means that no member is left, which step_object takes as the
// end of the object.
symtab_entry* visible_from(symtab_entry* entry) {
    while (entry && (entry->value.empty() || entry->classified() == name_class::undefined || !ns_is_own_name(entry)))
        entry = sym_next_entry(entry);
    return entry;
}

// The product of the axes after this one: for the shape 2 3 4 it is 12 along axis 0, 4 along axis
// 1, and 1 along the last.
word cell_size(const pocket* array, unsigned axis) { // items in one step along it
    return pock_shape_count(array->rank() - axis - 1, array->shape() + axis + 1);
}

// write_value either writes a value whole or pushes a container; write() then lets the top
// container take one step after another until none is open. So the depth of the data goes into
// open_ and not into the C++ stack. open_ and pockets_ grow and shrink together; spaces_ and
// tables_ have entries just for the objects and tables among them.
class value_export {
  public:
    explicit value_export(json_writer& writer) : writer_(writer), options_(writer.options) {}

    void write(held value) {
        write_value(value);
        while (!open_.empty()) {
            ws_work_on();
            switch (open_.back().what) {
            case kind::array: step_array(); break;
            case kind::object: step_object(); break;
            case kind::table: step_table(); break;
            case kind::row: step_row(); break;
            }
        }
    }

  private:
    enum class kind { array, object, table, row };
    struct container {
        kind what;
        unsigned axis = 0; // of an array: this is its part that begins at `first` and has the axes from here on
        word first = 0;    // of a row: its number
        // The step along the axis, the next row of a table, or the next column of a row. It moves
        // on before the item is written, so path() takes 1 off. An object does not use it, since
        // its place is the entry in pockets_.
        word next = 0;
    };

    // The container gets its own share of the pocket, so that the pocket outlives a temporary such
    // as the resolved cell in write_value. close() gives that share back.
    void open(container made, held pocket) {
        writer_.open(made.what == kind::array || made.what == kind::table ? '[' : '{');
        open_.push_back(made);
        pockets_.push_shared(pocket);
    }

    void close(char bracket) {
        writer_.close(bracket);
        open_.pop_back();
        held done = pockets_.pop();
        pock_release(done);
    }

    void write_value(held value) {
        // A cell is resolved in a temporary and its value is written instead. One that yields
        // nothing, or again a cell, is refused, so this call nests once at most.
        if (exec_is_cell(value)) [[unlikely]] {
            temp_entry resolved{pock_share(value)};
            exec_resolve_cell(resolved);
            if (resolved.empty() || exec_is_cell(resolved.value)) refuse();
            return write_value(resolved.value);
        }
        if (!value.is_pocket()) refuse();
        if (ns_is_space(value)) return open_object(ns_deref_space(value));
        if (value->whole_type() == null_type_word && options_.null_is_reference) return writer_.out.put("null");
        // Plain mode takes scalars and vectors. A higher rank needs split mode, where write_cells
        // makes a vector of vectors from it.
        if (!value->is_array() || (value->rank() > 1 && options_.mode != json_mode::split)) refuse();
        if (value->rank() > 0) return write_cells(value.get(), 0, 0);
        value->is_nested() ? write_enclosed(value) : write_item(value.get(), 0);
    }

    // A nested item can be anything and goes back to write_value. A character becomes a string of
    // length one, and what has no real number, such as a complex one, is refused.
    void write_item(pocket* array, word index) {
        if (array->is_nested()) return write_value(array->items()[index]);
        if (array->is_character()) return writer_.json_write_string(array, index, 1);
        const auto x = real_item(array, index);
        if (!x) refuse();
        csv_format_number(*x, writer_.out);
    }

    // Writes the part of the array that begins at `first` and has the axes from `axis` on. Parts
    // with nested items or with more than one axis left become a container, to be stepped later. A
    // last axis of simple items is written here at once, characters as one string. So a 2 by 3
    // matrix of 'abcdef' gives ["abc","def"].
    void write_cells(pocket* array, word first, unsigned axis) {
        if (axis == array->rank()) return write_item(array, first);
        if (array->is_nested() || axis + 1 < array->rank()) return open({kind::array, axis, first}, array);
        const word count = array->shape()[axis];
        if (array->is_character()) return writer_.json_write_string(array, first, count);
        writer_.open('[');
        for (word i = 0; i < count; ++i) {
            ws_work_on();
            writer_.begin_item();
            write_item(array, first + i);
        }
        writer_.close(']');
    }

    void step_array() {
        container& top = open_.back();
        pocket* const array = pockets_.back().get();
        if (top.next == array->shape()[top.axis]) return close(']');
        writer_.begin_item();
        // The arguments are worked out before the call, which matters because write_cells may push
        // to open_ and leave `top` dangling. In a 2 by 3 matrix the second step begins at item 0 +
        // 1 × 3 = 3.
        write_cells(array, top.first + top.next++ * cell_size(array, top.axis), top.axis + 1);
    }

    // ⊂'a"b' gives a\"b without quotes, and ⊂⊂'a"b' the text as it is. Any other enclosed vector begins with the number
    // of a json_special_form.
    void write_enclosed(held scalar) {
        using enum json_special_form;
        if (const pocket* text = json_enclosed_text(scalar)) return writer_.write_escaped(text);
        const held inner = *scalar->items();
        if (const pocket* text = json_enclosed_text(inner)) return writer_.out.put_chars(text);
        const word count = is_nested_vector(inner) ? inner->item_count() : 0;
        constexpr word most_items = 4;
        if (count < 2 || count > most_items) refuse();
        const auto form = json_special_form(whole_scalar(inner->items()[0]).value_or(-1));
        if (form >= matrix_with_header && form <= columns_and_names) {
            // The table is on tables_ before its container opens, and stays there until step_table
            // closes it. While it is there, refuse() speaks of tabular data and gives no path.
            tables_.emplace_back(form, inner.get(), options_.mode == json_mode::split);
            return open({kind::table}, tables_.back().data_in(inner.get()));
        }
        const held text = inner->items()[1];
        // The two text forms take exactly the form number and one text vector; more items, or
        // other data, are refused.
        if ((form != raw_text && form != escaped_text) || count != 2 || !is_text_vector(text)) refuse();
        form == raw_text ? writer_.out.put_chars(text.get()) : writer_.write_escaped(text.get());
    }

    // Rows come from the selection: next_from passes over those not chosen and gives the count at
    // the end. The row's container shares the data of the table and keeps the row number in
    // `first`.
    void step_table() {
        const json_selection& rows = tables_.back().rows;
        const word row = rows.next_from(open_.back().next);
        if (row == rows.count) {
            tables_.pop_back();
            return close(']');
        }
        // This must be set before open() pushes the row, after which the table is no longer at the
        // back of open_.
        open_.back().next = row + 1;
        writer_.begin_item();
        open({kind::row, 0, row}, pockets_.back());
    }

    void step_row() {
        const json_table& table = tables_.back();
        const word row = open_.back().first, column = table.columns.next_from(open_.back().next);
        if (column == table.columns.count) return close('}');
        open_.back().next = column + 1;
        writer_.begin_item();
        writer_.json_write_name(table.names[column]);
        pocket* const data = pockets_.back().get();
        // A matrix lies row after row, and a header takes its first row. With 3 columns and a
        // header, column 2 of row 0 is item (0 + 1) × 3 + 2 = 5.
        if (table.form != json_special_form::columns_and_names)
            return write_item(
                data, (row + (table.form == json_special_form::matrix_with_header)) * table.columns.count + column);
        // In this form each column is an item of its own. A value that is no array, or a scalar,
        // is written again in every row; otherwise the row takes its cell along the first axis. A
        // column of shape 4 2 gives row 1 the pair that begins at item 2.
        const held cells = data->items()[column];
        if (!cells->is_array()) return write_value(cells);
        cells->rank() == 0 ? write_item(cells.get(), 0) : write_cells(cells.get(), row * cell_size(cells.get(), 0), 1);
    }

    // An open object stands in pockets_ as the entry of its present member, once that has come.
    void open_object(space_record* space) {
        if (!is_plain_space(space)) refuse();
        // A walk that goes round comes to a point where it is in the space that it was in at half the depth.
        if (!spaces_.empty() && spaces_[spaces_.size() / 2] == held(space))
            err_signal(err::domain, why::json_export_circular_namespace_reference);
        // The test above looks at a single ancestor for each object. When A and B hold each other,
        // the walk A B A finds at the next B that item 3 / 2 = 1 is B, and stops there.
        spaces_.push_shared(space);
        open({kind::object}, {});
    }

    // The entry in pockets_ is the member written last, or empty before the first one. The space
    // itself stays in spaces_, which close() does not touch, so it is popped here.
    void step_object() {
        held& member = pockets_.back();
        symtab_entry* const entry = visible_from(member ? sym_next_entry(member.as<symtab_entry>())
                                                        : sym_first_entry(spaces_.back().as<space_record>()));
        if (!entry) {
            close('}');
            held done = spaces_.pop();
            return pock_release(done);
        }
        // The entry takes its place before the value is written, so that path() can name the
        // member if the value is refused. `member` must not be used after write_value, which may
        // push to pockets_.
        held before = std::exchange(member, pock_share(entry));
        pock_release(before);
        writer_.begin_item();
        writer_.write_member_name(entry->text());
        // An alias is followed for its value, while the name written is that of the entry in this
        // object.
        write_value(ns_resolve_alias(entry)->value);
    }

    // Where the value stands that cannot be converted: b[2], or b[⊂2 3] for the third item of b[2].

    std::u16string path(std::size_t depth) const {
        // Arrays directly within arrays share one pair of brackets: the first begins it, the last
        // ends it, and a space stands between the numbers. Indices count from ⎕IO.
        constexpr std::size_t longest = 511;
        constexpr std::u16string_view cut = u"....";
        std::u16string text;
        for (std::size_t i = 0; i < depth; ++i) {
            if (open_[i].what == kind::object) {
                text.append(text.empty() ? u"" : u".").append(pockets_[i].as<symtab_entry>()->text());
                continue;
            }
            const bool begins = i == 0 || open_[i - 1].what != kind::array;
            const bool ends = i + 1 == depth || open_[i + 1].what != kind::array;
            if (begins)
                text += ends ? u"[" : u"[⊂";
            else
                text += u' ';
            text += rt_qprintf(ends ? u"%lu]" : u"%lu", open_[i].next - 1 + quad_io());
        }
        // The beginning is cut, since the end tells more about the place. Of 600 characters the
        // first 600 - 511 + 4 = 93 become four dots, which leaves 511.
        return text.size() > longest ? text.replace(0, text.size() - longest + cut.size(), cut) : text;
    }

    // The path stops before the first array whose rank is not 1, because steps along single axes
    // are not an index into it. The message then says that the item lies within that array. If no
    // container comes before it, the message names the right argument itself.
    [[noreturn]] void refuse() const {
        std::u16string within;
        std::size_t depth = 0;
        while (depth < open_.size() && (open_[depth].what != kind::array || pockets_[depth]->rank() == 1)) ++depth;
        if (depth < open_.size()) within = u"an item within the high rank sub-array in ";
        if (!tables_.empty()) within = u"an item within the tabular data in ", depth = 0;
        err_signal(err::domain, why::json_export_cannot_convert,
                   within + (depth == 0 ? u"the right argument"
                                        : rt_qprintf(u"item \"%ls\" of the right argument (%QIO=%d)", path(depth),
                                                     quad_io())));
    }

    json_writer& writer_;
    const json_options& options_;
    std::vector<container> open_;
    held_list pockets_; // one for each container
    held_list spaces_;  // one for each object
    std::vector<json_table> tables_;
};

} // namespace

// The matrix form has its own writer, which takes rows and not nested values.
void json_export(held value, text_buffer& utf8, const json_options& options) {
    json_writer writer(utf8, options);
    if (options.mode == json_mode::matrix) return json_export_matrix(value, writer);
    value_export(writer).write(value);
}

} // namespace zalvor
