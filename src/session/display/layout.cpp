/*
 * Measures how an array is to look, then writes it row by row over blanks. disp_layout::build
 * walks the array with a stack, gives a node to the array itself and to each item that is no
 * simple scalar, and closes a nested array only after its items, so that sizes are known from the
 * inside out. Drawing uses up the row counters in the nodes, so a layout serves for one pass after
 * each build. Measuring and drawing must choose the same form for a number, integer, plain or
 * exponent, or it would not fit the cells counted for it. Apart from this, write_vector strings
 * numbers together with single blanks, and there each number chooses its own form.
 */
#include "session/display/layout.h"

#include "codes/err.h"
#include "codes/messages/file_messages.h"
#include "codes/messages/general_messages.h"
#include "memory/heap/long_work.h"
#include "memory/values/chars.h"
#include "memory/values/convert.h"
#include "memory/values/squeeze.h"
#include "numeric/digits.h"
#include "platform/memory/memory.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <limits>

namespace zalvor {

namespace {

using column = disp_column;

[[noreturn]] void too_large() { err_signal(err::limit, why::length_is_invalid); }
// Widths, rows and indices are kept in 32 bits. Sums are made in 64 and pass through here, so that
// 4294967296 ends in a limit error and does not wrap to 0.
std::uint32_t checked(std::uint64_t n) {
    if (n > std::numeric_limits<std::uint32_t>::max()) too_large();
    return std::uint32_t(n);
}

// Exponent form: decided for a whole column, by each of its numbers.
constexpr double smallest_plain = 1e-6;
// By ⎕PP: from here on a number rounds to more digits than that. With ⎕PP←3 999.4 shows as 999, and 999.5 as 1E3.
constexpr double first_exponent[] = {1,
                                     9.5,
                                     99.5,
                                     999.5,
                                     9999.5,
                                     99999.5,
                                     999999.5,
                                     9999999.5,
                                     99999999.5,
                                     999999999.5,
                                     9999999999.5,
                                     99999999999.5,
                                     999999999999.5,
                                     9999999999999.5,
                                     99999999999999.5,
                                     999999999999999.5,
                                     1e16,
                                     1e17};

// Zero is taken out first, since it lies below smallest_plain and yet stays plain. The index stops
// at 17, the last entry of the table.
bool needs_exponent(double x, int precision) {
    x = std::fabs(x);
    return x != 0 && (x < smallest_plain || x >= first_exponent[std::min(precision, 17)]);
}
// The last digit before the point must be one of the significant ones; 34 digits are always exact enough.
bool needs_exponent(decimal_value x, int precision) {
    // The exponent counts the digits before the point, so 1e-6 has exponent ¯5 and is still plain,
    // while 1e-7 has ¯6 and is not.
    const digit_string d = dec_digits(x, 34);
    if (d.is_zero()) return false;
    if (d.exponent < -5 || d.exponent > precision) return true;
    // Catches a number that rounds up to one digit more. With precision 3, 999.5 has the digits
    // 9995 and exponent 3: three nines and then a 5, so it would become 1000.
    return d.exponent == precision && d.count > precision && d.digits[precision] >= '5' &&
           std::all_of(d.digits, d.digits + precision, [](char c) { return c == '9'; });
}

// Integers never ask for exponent form. The empty overload lets the same generic lambdas take all
// number types.
void note_exponent(column&, std::int32_t, int) {}
// The 1 is a mark, not yet a width. measure looks at whether it is zero to choose the form and
// then raises it to the true width, so all numbers of a column must be noted before the first is
// measured.
void note_exponent(column& c, double x, int precision) {
    if (needs_exponent(x, precision)) c.exponent = std::max<std::uint8_t>(c.exponent, 1);
}
void note_exponent(column& c, decimal_value x, int precision) {
    if (needs_exponent(x, precision)) c.exponent = std::max<std::uint8_t>(c.exponent, 1);
}
// The two parts are decided apart: a column may show its real parts plain and its imaginary parts
// with exponents.
void note_exponent(column& c, complex_value x, int precision) {
    note_exponent(c, x.re, precision);
    if (needs_exponent(x.im, precision)) c.im_exponent = std::max<std::uint8_t>(c.im_exponent, 1);
}

void raise(std::uint8_t& field, unsigned to) { field = std::uint8_t(std::max<unsigned>(field, to)); }
// The width only grows. It may already be larger than the numbers need, and point_of then leaves
// the difference blank on the left.
void settle(column& c) { c.width = std::max(c.width, c.number_width()); }

void measure_text(column& c, const number_text& t) {
    raise(c.integer, t.integer);
    raise(c.fraction, t.fraction);
    raise(c.exponent, t.exponent);
}

void measure(column& c, std::int32_t x, int) {
    raise(c.integer, integer_width(x));
    settle(c);
}
void measure(column& c, double x, int precision) {
    // draw makes the same test, so an integral float is measured and drawn as an integer, unless
    // the column is in exponent form.
    if (c.exponent == 0 && is_small_integer(x)) return measure(c, std::int32_t(x), precision);
    measure_text(c, disp_digit_layout(float_digits(x, precision), {precision, c.exponent != 0}));
    settle(c);
}
void measure(column& c, decimal_value x, int precision) {
    std::int32_t integer;
    if (c.exponent == 0 && is_small_integer(x, integer)) return measure(c, integer, precision);
    measure_text(c, disp_digit_layout(dec_digits(x, precision), {precision, c.exponent != 0}));
    settle(c);
}
void measure(column& c, complex_value x, int precision) {
    // The imaginary part comes first because measuring the real part ends in settle, which must
    // already see the flag and the imaginary widths. With one digit in each part, as in 3J4, the
    // width becomes 1 + 1 for the J + 1 = 3.
    if (x.im != 0) {
        c.flags |= column::complex;
        const number_text t = disp_digit_layout(float_digits(x.im, precision), {precision, c.im_exponent != 0});
        raise(c.im_integer, t.integer);
        raise(c.im_fraction, t.fraction);
        raise(c.im_exponent, t.exponent);
    }
    measure(c, x.re, precision);
}

// Cells are written into blanks; `to` is where the column starts.
template <class Char> Char* point_of(const column& c, Char* to) {
    // Gives the place just behind the integer digits, where a point would stand. With width 6,
    // integer 2 and fraction 3, one cell is left over on the left and the result is to + 3.
    return to + (c.width - c.number_width()) + c.integer;
}

template <class Char> void draw(const column& c, std::int32_t x, int, Char* to) {
    write_integer_before(point_of(c, to), x);
}
template <class Char> void draw_digits(const column& c, const digit_string& digits, int precision, Char* to) {
    const bool exponent = c.exponent != 0;
    // The fraction width counts the point itself, hence one less for the digits behind it. They
    // matter in exponent form because the text is copied in one piece and nothing here moves its E
    // into line.
    const number_text t = disp_digit_layout(digits, {precision, exponent, exponent ? c.fraction - 1 : 0});
    std::copy_n(t.chars, t.length, point_of(c, to) - t.integer);
}
template <class Char> void draw(const column& c, double x, int precision, Char* to) {
    if (c.exponent == 0 && is_small_integer(x)) return draw(c, std::int32_t(x), precision, to);
    draw_digits(c, float_digits(x, precision), precision, to);
}
template <class Char> void draw(const column& c, decimal_value x, int precision, Char* to) {
    std::int32_t integer;
    if (c.exponent == 0 && is_small_integer(x, integer)) return draw(c, integer, precision, to);
    draw_digits(c, dec_digits(x, precision), precision, to);
}
template <class Char> void draw(const column& c, complex_value x, int precision, Char* to) {
    // A number without an imaginary part is aligned on its point like the others; the cells kept
    // for J and what follows stay blank.
    if (x.im == 0) return draw(c, x.re, precision, to);
    // No blanks inside the number: zeros fill the real part on its right and the imaginary one on its left.
    const number_text re = disp_digit_layout(float_digits(x.re, precision), {precision, c.exponent != 0});
    Char* at = std::copy_n(re.chars, re.integer + re.fraction, point_of(c, to) - re.integer);
    // A number without a fraction gets the point here, and the next step then counts that point as
    // written. In a column of fraction width 3, 2 becomes 2.00 and 2.5 becomes 2.50.
    if (re.fraction == 0 && c.fraction != 0) *at++ = '.';
    at = std::fill_n(at, c.fraction - std::max(re.fraction, c.fraction != 0 ? 1u : 0u), '0');
    const auto copy_filled = [&at](const unsigned char* from, unsigned length, unsigned field) {
        // The sign must stay in front of the zeros: ¯5 in a field of 3 is written as ¯05.
        if (length != 0 && *from == high_minus) {
            *at++ = *from++;
            --length;
            --field;
        }
        at = std::fill_n(at, field > length ? field - length : 0, '0');
        at = std::copy_n(from, length, at);
    };
    if (c.exponent != 0) {
        *at++ = 'E';
        // Both lengths leave out the E, which has just been written, and the source pointer steps
        // over it. A 5 in a column whose exponent width is 3 gives E05.
        copy_filled(re.chars + re.integer + re.fraction + 1, re.exponent - 1, c.exponent - 1);
    }
    *at++ = 'J';
    const number_text im = disp_digit_layout(float_digits(x.im, precision), {precision, c.im_exponent != 0});
    copy_filled(im.chars, im.integer, c.im_integer);
    // Nothing follows inside the column, so a shorter imaginary fraction or exponent may simply
    // leave blanks at the end.
    std::copy_n(im.chars + im.integer, im.length - im.integer, at);
}

// Equal arrays look alike, however their items are stored: floats that could all be small integers are shown as such.
bool shows_integers(const pocket* p) {
    // False also for the integer types, which with_numbers reads as integers whatever it is told.
    return p->is_numeric() && info_of(p->element()).floating &&
           !info_of(pock_narrowest_type(p->element(), p->data(), p->item_count())).floating;
}

// Calls f with a reader of the array's numbers in the type that they are shown in.
template <class T, class Shown> struct reader {
    const T* data;
    Shown operator()(word i) const { return convert::cast_item<Shown>(data[i]); }
};
struct bit_reader {
    const std::uint8_t* data;
    std::int32_t operator()(word i) const { return bit_at(data, i); }
};
// f is called with one of two reader types and so must be generic. With as_integers the float data
// stays as it is and each item is converted when it is read.
template <class T, class F> void with_floats(const pocket* p, bool as_integers, F&& f) {
    as_integers ? f(reader<T, std::int32_t>{p->data<T>()}) : f(reader<T, T>{p->data<T>()});
}
template <class F> void with_numbers(const pocket* p, bool as_integers, F&& f) {
    switch (p->element()) {
    case element_type::boolean: return f(bit_reader{p->data()});
    case element_type::int8: return f(reader<std::int8_t, std::int32_t>{p->data<std::int8_t>()});
    case element_type::int16: return f(reader<std::int16_t, std::int32_t>{p->data<std::int16_t>()});
    case element_type::int32: return f(reader<std::int32_t, std::int32_t>{p->data<std::int32_t>()});
    case element_type::float64: return with_floats<double>(p, as_integers, f);
    case element_type::cmpx: return with_floats<complex_value>(p, as_integers, f);
    case element_type::decf_bid: return with_floats<decimal_value>(p, as_integers, f);
    default: err_signal(err::nonce);
    }
}
// The scalar decides by itself whether it shows as an integer, independently of its neighbours in
// a nested array.
template <class F> void with_number(const pocket* scalar, F&& f) {
    with_numbers(scalar, shows_integers(scalar), [&](auto read) { f(read(0)); });
}
unsigned column_count(const pocket* p) { return p->rank() == 0 ? 1 : checked(p->shape()[p->rank() - 1]); }
// All axes but the last; the empty product makes a scalar or a vector one row.
std::uint64_t row_count(const pocket* p) {
    std::uint64_t n = 1;
    for (unsigned i = 0; i + 1 < p->rank(); ++i) n *= p->shape()[i];
    return n;
}

// Rows with the blank lines between planes: one between matrices, two between arrays of rank 3, and so on. For nested
// arrays (from = 0) the blank lines alone.
std::uint32_t lines_of(const pocket* p, std::uint64_t from) {
    std::uint64_t lines = from;
    // For shape 2 3 4 and from = 1, axis 1 gives (1 + 0) × 3 - 0 = 3 lines and axis 0 gives (3 +
    // 1) × 2 - 1 = 7: two planes of three rows with a blank line between. With from = 0 the result
    // is 1. A scalar makes the unsigned axis wrap, and the test of the rank then ends the loop.
    for (unsigned axis = p->rank() - 1, k = 0; axis-- > 0 && p->rank() > 1; ++k) {
        const word length = p->shape()[axis];
        // An axis of length 0 is set apart because subtracting k from a product of 0 would go
        // below zero.
        lines = length == 0 ? 0 : checked(checked(pock_mul_count(lines + k, length)) - k);
    }
    return std::uint32_t(lines);
}

// Numbers one after another, each written straight to its place.
class number_writer {
  public:
    static constexpr std::size_t longest = 2 * sizeof(number_text::chars) + 2; // a complex number and a blank

    // Nothing here checks for room: the caller must have reserved `longest` bytes for each number
    // and its blank.
    number_writer(char* to, int precision) : to_(to), precision_(precision) {}
    char* end() const { return to_; }

    void put(char c) { *to_++ = c; }
    void write(std::int32_t x) {
        // The end is moved first, because the digits are written backwards from it.
        to_ += integer_width(x);
        write_integer_before(reinterpret_cast<unsigned char*>(to_), x);
    }
    void write(double x) {
        const bool exponent = needs_exponent(x, precision_);
        if (!exponent && is_small_integer(x))
            write(std::int32_t(x));
        else
            write(float_digits(x, precision_), exponent);
    }
    void write(decimal_value x) {
        const bool exponent = needs_exponent(x, precision_);
        std::int32_t integer;
        if (!exponent && is_small_integer(x, integer))
            write(integer);
        else
            write(dec_digits(x, precision_), exponent);
    }
    void write(complex_value x) {
        // Each part picks its own form, so one may have an exponent and the other not. Only the J
        // separates them.
        write(x.re);
        if (x.im == 0) return;
        put('J');
        write(x.im);
    }

  private:
    void write(const digit_string& digits, bool exponent) {
        const number_text t = disp_digit_layout(digits, {precision_, exponent});
        std::memcpy(to_, t.chars, t.length);
        to_ += t.length;
    }

    char* to_;
    const int precision_;
};

} // namespace

disp_layout::disp_layout(int print_precision) : precision_(print_precision) {}

void disp_layout::lay_out_simple(node& n) {
    const pocket* p = n.array;
    const unsigned columns = column_count(p);
    n.rows = lines_of(p, 1);
    // Texts, like the empty arrays below, get no entries in columns_, and their first_column must
    // not be used.
    if (p->is_character()) {
        n.width = columns;
        return;
    }
    const word count = p->item_count();
    if (count == 0) { // it may have more columns than there is memory for
        // As if each column were one wide with blanks between: 3 columns give 2 × 3 - 1 = 5.
        n.width = columns == 0 ? 0 : checked(2 * std::uint64_t(columns) - 1);
        return;
    }
    n.first_column = checked(columns_.size());
    columns_.resize(columns_.size() + columns, column{.width = 1, .flags = column::numeric});
    // Taken only after the resize, which may move the vector.
    column* const first = columns_.data() + n.first_column;
    n.integers = shows_integers(p);
    with_numbers(p, n.integers, [&](auto read) {
        const auto each = [&](auto&& f) {
            for (word i = 0; i < count; ws_work_on())
                for (unsigned j = 0; j < columns; ++j, ++i) f(first[j], read(i));
        };
        // A full pass before measuring: with ⎕PP←3 and a column of 0.5 and 2000, it is the 2000
        // that puts 0.5 into exponent form too. Where the array shows as integers this pass
        // changes nothing.
        if (info_of(p->element()).floating) each([&](column& c, auto x) { note_exponent(c, x, precision_); });
        each([&](column& c, auto x) { measure(c, x, precision_); });
    });
    // There is at least one column here, as arrays without items have left above, so the
    // subtraction cannot wrap.
    std::uint64_t width = columns - 1;
    for (unsigned j = 0; j < columns; ++j) width += first[j].width;
    n.width = checked(width);
}

// Makes room for the columns, rows and items of a nested array and looks at its simple scalars.
void disp_layout::open_nested(std::uint32_t index) {
    node& n = nodes_[index];
    const pocket* p = n.array;
    const word count = p->item_count();
    // An array without items may still have a huge last axis, so no columns are made for it.
    const unsigned columns = count == 0 ? 0 : column_count(p);
    n.first_column = checked(columns_.size());
    columns_.resize(columns_.size() + columns);
    n.first_slot = checked(slots_.size());
    // New slots are 0, which stands for a simple scalar; build fills in those of the other items.
    slots_.resize(checked(slots_.size() + count));
    n.first_height = checked(heights_.size());
    heights_.resize(checked(heights_.size() + (count == 0 ? 0 : row_count(p))));
    // Blank lines only for now; close_nested adds the heights of the rows.
    n.rows = lines_of(p, 0);

    const held* items = p->items();
    column* const first = columns_.data() + n.first_column;
    for (word i = 0; i < count; ++i) {
        column& c = first[i % columns];
        if (!items[i]->is_simple_scalar()) {
            c.flags |= column::enclosed;
        } else if (items[i]->is_numeric()) {
            c.flags |= column::numeric;
            // Only the column's own scalars decide on exponent form. This happens before build
            // measures the first of them.
            with_number(items[i].get(), [&](auto x) { note_exponent(c, x, precision_); });
        }
    }
}

// All items are measured: heights of the rows, widths and places of the columns.
void disp_layout::close_nested(std::uint32_t index) {
    node& n = nodes_[index];
    const pocket* p = n.array;
    const word count = p->item_count();
    const unsigned columns = count == 0 ? 0 : column_count(p);
    column* const first = columns_.data() + n.first_column;
    for (word i = 0; i < count; ++i) {
        column& c = first[i % columns];
        std::uint32_t& height = heights_[n.first_height + i / columns];
        const std::uint32_t slot = slots_[n.first_slot + i];
        // Node 0 is the outermost array and never an item, which leaves 0 free to mean a simple
        // scalar of one line.
        if (slot == 0) {
            height = std::max(height, 1u);
            continue;
        }
        const node& item = nodes_[slot];
        height = std::max(height, item.rows);
        // A tie counts for the enclosed item, so place_columns then gives it its blank on the
        // left.
        if (item.width >= c.width) {
            c.width = item.width;
            c.flags |= column::enclosed_sets_width;
        }
        // Texts and empty items have no columns to line up with.
        if (!c.has(column::numeric) || item.array->is_character() || item.array->item_count() == 0) continue;
        // Its numbers line up with those of the column.
        for (unsigned j = 0, m = column_count(item.array); j < m; ++j) {
            const column& inner = columns_[item.first_column + j];
            // If 1.5 stands above an item with 2.25, the fraction width goes from 2 to 3, so the
            // 1.5 moves left by one cell and the points can meet.
            raise(c.fraction, inner.fraction);
            if (c.exponent != 0) raise(c.exponent, inner.exponent);
        }
        settle(c);
    }
    std::uint64_t rows = n.rows;
    if (count != 0)
        for (std::uint64_t i = 0, m = row_count(p); i < m; ++i) rows += heights_[n.first_height + i];
    n.rows = checked(rows);
    place_columns(n, columns);
    // Needs the final heights, and must come before the first row is drawn.
    skip_empty_rows(n);
}

// A blank stands before each number but the first column's, one on both sides of an enclosed item, and one behind a
// number that something else follows: 1 (2 3) 'a' shows as 1  2 3 a. An enclosed item does without the left one where a
// longer number sets the width of the column.
void disp_layout::place_columns(node& n, unsigned columns) {
    column* const first = columns_.data() + n.first_column;
    std::uint64_t at = 0;
    for (unsigned j = 0; j < columns; ++j) {
        column& c = first[j];
        const bool numeric = c.has(column::numeric), sets_width = c.has(column::enclosed_sets_width);
        // In 1 (2 3) 'a' the second column gets one blank for following a number and one of its
        // own, so it starts at 3. It ends at 6, one more blank follows, and the text stands at 7:
        // width 8.
        const bool after_number = j > 0 && first[j - 1].has(column::numeric) && !first[j - 1].has(column::enclosed);
        if (after_number && (!numeric || sets_width)) ++at;
        if (sets_width || (j > 0 && numeric)) ++at;
        c.position = checked(at);
        at += c.width;
        if (c.has(column::enclosed)) {
            ++at;
            n.holds_enclosed = true;
        }
    }
    n.width = checked(at);
}

// After false the layout is only partly built and must not be drawn.
bool disp_layout::build(pocket* array) {
    nodes_.clear();
    columns_.clear();
    slots_.clear();
    heights_.clear();
    nodes_.push_back({.array = array});
    if (!array->is_nested()) {
        lay_out_simple(nodes_[0]);
        return true;
    }
    std::vector<visit> open;
    const auto enter = [&](std::uint32_t index) {
        const pocket* p = nodes_[index].array;
        const held* items = p->items();
        // All items are tested before any of them is used, since the steps below call array
        // methods on them.
        if (!std::all_of(items, items + p->item_count(), [](held h) { return h.is_pocket() && h->is_array(); }))
            return false;
        open_nested(index);
        open.push_back({index, 0});
        return true;
    };
    if (!enter(0)) return false;
    while (!open.empty()) {
        ws_work_on();
        visit& v = open.back();
        pocket* const p = nodes_[v.node].array;
        if (v.item == p->item_count()) {
            // Copied out first, because v refers to the entry that pop_back removes.
            const std::uint32_t done = v.node;
            open.pop_back();
            close_nested(done);
            continue;
        }
        // Moved on before the item is dealt with: entering a nested item pushes onto open and may
        // leave v dangling.
        const word i = v.item++;
        pocket* const item = p->items()[i].get();
        if (item->is_simple_scalar()) {
            column& c = columns_[nodes_[v.node].first_column + i % column_count(p)];
            if (item->is_character())
                c.width = std::max(c.width, 1u);
            else
                with_number(item, [&](auto x) { measure(c, x, precision_); });
            continue;
        }
        // Nodes refer to each other by index because nodes_ may move as it grows. An item always
        // gets a higher index than the array that holds it.
        const std::uint32_t child = checked(nodes_.size());
        slots_[nodes_[v.node].first_slot + i] = child;
        nodes_.push_back({.array = item});
        if (!item->is_nested())
            lay_out_simple(nodes_[child]);
        else if (!enter(child))
            return false;
    }
    return true;
}

// After a row: a blank line for each axis that it completes.
void disp_layout::end_row(node& n) {
    // With shape 2 2 3 4, row 3 completes one axis and leaves one blank line, and row 6 completes
    // two and leaves two. The first axis is not looked at. No length is 0, since callers come here
    // only with arrays that have items.
    std::uint64_t row = ++n.row;
    for (unsigned axis = n.array->rank() - 1; n.array->rank() > 2 && axis-- > 1;) {
        const word length = n.array->shape()[axis];
        if (row % length != 0) break;
        row /= length;
        ++n.blank_lines;
    }
}

void disp_layout::skip_empty_rows(node& n) {
    if (n.array->item_count() == 0) return;
    // A row whose items all have no lines has height 0. next_row compares heights only after
    // drawing a line, so it would never get past such a row; its separators still count.
    const std::uint64_t rows = row_count(n.array);
    while (n.row < rows && heights_[n.first_height + n.row] == 0) end_row(n);
}

template <class Char> void disp_layout::draw_number_row(const node& n, Char* to) const {
    const unsigned columns = column_count(n.array);
    // The values must be those that were measured, as the widths and the choice of integers are
    // taken over unchanged.
    const word start = word(n.row) * columns;
    const column* c = columns_.data() + n.first_column;
    with_numbers(n.array, n.integers, [&](auto read) {
        for (unsigned j = 0; j < columns; ++j, ++c) {
            draw(*c, read(start + j), precision_, to);
            to += c->width + 1;
        }
    });
}

void disp_layout::draw_simple_row(const node& n, char32_t* to) const {
    if (!n.array->is_character()) return draw_number_row(n, to);
    const unsigned columns = column_count(n.array);
    const word start = word(n.row) * columns;
    with_chars(n.array, [&](const auto* chars, word) { std::copy_n(chars + start, columns, to); });
}

void disp_layout::write_numbers(pocket* array, std::uint8_t* to, bool with_separators) {
    node& n = nodes_[0];
    // Only the address is renewed; shape and values must be those given to build.
    n.array = array;
    for (; n.rows > 0; --n.rows) {
        if (n.blank_lines != 0) {
            --n.blank_lines;
            // `to` stays where it is, so the next row follows directly on the last one. Otherwise
            // a row's width is skipped and its blanks remain.
            if (!with_separators) continue;
        } else if (array->item_count() != 0) {
            ws_work_on();
            draw_number_row(n, to);
            end_row(n);
        }
        to += n.width;
    }
}

void disp_layout::draw_scalar(const disp_column& c, const pocket* scalar, char32_t* to) const {
    to += c.position;
    // Among numbers a character stands at the right edge of the column, otherwise at the left.
    if (scalar->is_character())
        with_chars(scalar, [&](const auto* chars, word) { to[c.has(column::numeric) ? c.width - 1 : 0] = *chars; });
    else
        with_number(scalar, [&](auto x) { draw(c, x, precision_, to); });
}

bool disp_layout::next_row(char32_t* to) {
    // Read before drawing, which counts the pending blank lines down.
    const bool separator = nodes_[0].blank_lines != 0;
    drawings_.assign(1, {0, to});
    while (!drawings_.empty()) {
        const drawing d = drawings_.back();
        drawings_.pop_back();
        node& n = nodes_[d.node];
        // An item with fewer lines than its neighbours is used up early, and the cells below it
        // stay blank.
        if (n.rows == 0) continue;
        --n.rows;
        if (n.blank_lines != 0) {
            --n.blank_lines;
            continue;
        }
        if (n.array->item_count() == 0) continue;
        if (!n.array->is_nested()) {
            draw_simple_row(n, d.to);
            end_row(n);
            continue;
        }
        const unsigned columns = column_count(n.array);
        const word start = word(n.row) * columns;
        const column* c = columns_.data() + n.first_column;
        for (unsigned j = 0; j < columns; ++j, ++c) {
            // Each call takes one line from every item of the current row that has a node. Simple
            // scalars are drawn on the first line alone.
            const std::uint32_t slot = slots_[n.first_slot + start + j];
            if (slot != 0)
                drawings_.push_back(
                    {slot, d.to + c->position + (c->has(column::numeric) ? c->width - nodes_[slot].width : 0)});
            else if (n.line == 0)
                draw_scalar(*c, n.array->items()[start + j].get(), d.to);
        }
        // Once the tallest item is through, the next call goes on with the next row of items.
        if (++n.line == heights_[n.first_height + n.row]) {
            n.line = 0;
            end_row(n);
            skip_empty_rows(n);
        }
    }
    return !separator;
}

void disp_line::grow(std::size_t bytes) {
    // Doubling keeps the number of moves small. An empty line asked for 50 bytes wants 1024.
    const std::size_t wanted = std::max(2 * capacity_, size_ + std::max<std::size_t>(bytes, 1024));
    const std::size_t granted = size_ + os_growth_of_text(wanted - size_);
    // Less than wanted may be granted; it is an error only if the present request does not fit.
    if (granted < size_ + bytes) err_signal(err::ws_full);
    char* const grown = static_cast<char*>(std::realloc(chars_.get(), granted));
    if (grown == nullptr) err_signal(err::limit, why::unable_to_format_result);
    // realloc has already dealt with the old block, so it is let go without being freed. Had
    // realloc failed, chars_ would still own it.
    static_cast<void>(chars_.release());
    chars_.reset(grown);
    capacity_ = granted;
}

namespace {

bool is_integer(std::int32_t) { return true; }
bool is_integer(double x) { return is_small_integer(x); }
bool is_integer(complex_value x) { return x.im == 0 && is_small_integer(x.re); }
bool is_integer(decimal_value x) {
    std::int32_t value;
    return is_small_integer(x, value);
}

template <class After>
void write_vector(disp_line& line, const pocket* numbers, int precision, bool one_by_one, After after_number) {
    const word count = numbers->item_count();
    with_numbers(numbers, shows_integers(numbers), [&](auto read) {
        for (word i = 0; i < count; ++i) {
            ws_work_on();
            // Asked for anew each time, since growing may move the text and after_number may
            // shorten it.
            char* const start = line.room(number_writer::longest);
            number_writer out(start, precision);
            if (i > 0) out.put(' ');
            const auto x = read(i);
            // With ⎕PP←3, the 2000 in 0.5 2000 is written as 2E3 within the vector, but as 2000
            // when each number is to look as it does alone.
            if (one_by_one && is_integer(x))
                out.write(convert::cast_item<std::int32_t>(x));
            else
                out.write(x);
            line.used(out.end() - start);
            after_number();
        }
    });
}

} // namespace

disp_line disp_vector_text(const pocket* numbers, int precision, bool one_by_one) {
    disp_line line;
    write_vector(line, numbers, precision, one_by_one, [] {});
    return line;
}

void disp_vector_text_in_pieces(const pocket* numbers, int precision, const disp_taker& take) {
    constexpr std::size_t piece = 1 << 16;
    disp_line line;
    std::size_t enough = piece; // a very wide line takes more
    write_vector(line, numbers, precision, false, [&] {
        if (line.view().size() < enough) return;
        line.drop_first(take(line.view(), true));
        // If the taker leaves 50000 characters, it is next asked at 100000. Without this, a large
        // rest would be offered again after each number.
        enough = std::max(piece, 2 * line.view().size());
    });
    // The last call comes even if nothing is left, so an empty array gives one call with empty
    // text. The answer is not used.
    take(line.view(), false);
}

} // namespace zalvor
