#include "arrays/search/cmp.h"

#include "codes/err.h"
#include "memory/constants.h"
#include "memory/heap/long_work.h"
#include "memory/values/acc.h"
#include "spaces/space.h"

#include <algorithm>
#include <cstring>

namespace zalvor {

namespace {

using enum element_type;

constexpr int deeper = 2;

template <class T> int order(const T& a, const T& b) { return (b < a) - (a < b); }

// What an array is made of decides before the values do.
enum class content { nested, null, space, numbers, characters };
content content_of(held h) {
    if (!h->is_array()) {
        if (h->whole_type() == null_type_word) return content::null;
        if (!ns_is_space(h)) err_signal(err::domain);
        return content::space;
    }
    if (h->is_nested()) return content::nested;
    return h->is_character() ? content::characters : content::numbers;
}

bool is_empty(held h) {
    return h->is_array() && std::find(h->shape(), h->shape() + h->rank(), word(0)) != h->shape() + h->rank();
}

template <class Body> int with_code_points(const pocket* p, word at, Body body) {
    switch (p->element()) {
    case wchar16: return body(p->data<char16_t>() + at);
    case wchar32: return body(p->data<char32_t>() + at);
    default: return body(p->data<std::uint8_t>() + at);
    }
}

int compare_characters(const pocket* a, word at_a, const pocket* b, word at_b, word count) {
    return with_code_points(a, at_a, [=](const auto* x) {
        return with_code_points(b, at_b, [=](const auto* y) {
            if constexpr (sizeof *x == 1 && sizeof *y == 1) return order(std::memcmp(x, y, count), 0);
            for (word i = 0; i < count; ++i)
                if (char32_t(x[i]) != char32_t(y[i])) return order<char32_t>(x[i], y[i]);
            return 0;
        });
    });
}

int compare_complex(complex_value x, complex_value y) { return x.re != y.re ? order(x.re, y.re) : order(x.im, y.im); }

int compare_decimal_with_complex(decimal_value x, complex_value y) {
    const decimal_value re = dec_from_double(y.re);
    return x == re ? order(0.0, y.im) : order(x, re);
}

bool is_decimal(element_type t) { return t == decf_bid || t == decf_dpd; }

// Two kinds of numbers meet in the narrowest type that holds both, but beside a complex number a decimal stays one.
value_type type_to_compare(element_type own, element_type other) {
    const auto either_is = [=](element_type t) { return own == t || other == t; };
    if (either_is(cmpx)) return is_decimal(own) ? value_type::decf_bid : value_type::cmpx;
    if (is_decimal(own) || is_decimal(other)) return value_type::decf_bid;
    return either_is(float64) ? value_type::float64 : value_type::int64;
}

int compare_values(const pock_acc& x, value_type type_of_x, const pock_acc& y, value_type type_of_y) {
    if (type_of_x == value_type::int64) return order(x.int64, y.int64);
    if (type_of_x == value_type::float64) return order(x.float64, y.float64);
    if (type_of_x == type_of_y)
        return type_of_x == value_type::cmpx ? compare_complex(x.cmpx, y.cmpx) : order(x.decf_bid, y.decf_bid);
    if (type_of_x == value_type::decf_bid) return compare_decimal_with_complex(x.decf_bid, y.cmpx);
    return -compare_decimal_with_complex(y.decf_bid, x.cmpx);
}

int compare_numbers(const pocket* a, word at_a, const pocket* b, word at_b, word count) {
    const element_type stored_a = a->element(), stored_b = b->element();
    const value_type type_a = type_to_compare(stored_a, stored_b), type_b = type_to_compare(stored_b, stored_a);
    cursor_acc x(stored_a, a->data(), at_a), y(stored_b, b->data(), at_b);
    const acc_step read_x = acc_reader_table[unsigned(stored_a)][unsigned(type_a)];
    const acc_step read_y = acc_reader_table[unsigned(stored_b)][unsigned(type_b)];
    for (word i = 0; i < count; ++i) {
        read_x(&x);
        read_y(&y);
        if (const int r = compare_values(x, type_a, y, type_b)) return r;
    }
    return 0;
}

int compare_items(const pocket* a, word at_a, const pocket* b, word at_b, word count) {
    if (a->element() == rats || b->element() == rats) err_signal(err::domain);
    return a->is_character() ? compare_characters(a, at_a, b, at_b, count) : compare_numbers(a, at_a, b, at_b, count);
}

// A simple array or a namespace against the items of a nested one: each item is represented by its first simple item.
int compare_with_nested(held a, const held* items, word count, int tie) {
    for (word i = 0; i < count; ++i) {
        held first = items[i];
        // Where the values agree, a single item comes before an array that begins with it.
        const int equal = first->is_array() && !first->is_simple_scalar() ? -1 : 0;
        while (first->is_array() && first->is_nested()) {
            if (is_empty(first)) return 1;
            first = first->items()[0];
        }
        if (is_empty(first)) return 1;
        if (content_of(a) != content_of(first)) return order(content_of(a), content_of(first));
        const int r = a->is_array() ? compare_items(a.get(), i, first.get(), 0, 1) : 0;
        if (r != 0) return r;
        if (equal != 0) return equal;
    }
    return tie;
}

held prototype_of(held empty) { // not counted
    if (empty->is_nested()) return empty->items()[0];
    const temp_entry fill{ws_constant(empty->is_character() ? constant::blank : constant::zero)};
    return fill.value; // the workspace keeps it
}

// Of the axes that only the higher rank has, the nearest one that isn't 1 long decides between empty arrays.
int compare_empty_ranks(held lower, held higher) {
    for (unsigned i = higher->rank() - lower->rank(); i-- != 0;)
        if (higher->shape()[i] != 1) return higher->shape()[i] == 0 ? 1 : -1;
    return -1;
}

unsigned rank_of(held h) { return h->is_array() ? h->rank() : 0; }

// The axes that both have, from the last one to the first that differs in length.
struct common_axes {
    word count = 1; // of the items that both have there
    int longer = 0; // the order by the lengths that differ
};
common_axes axes_of_both(held a, held b) {
    const unsigned rank_a = rank_of(a), rank_b = rank_of(b);
    common_axes found;
    for (unsigned i = 1; i <= std::min(rank_a, rank_b) && found.longer == 0; ++i) {
        const word length_a = a->shape()[rank_a - i], length_b = b->shape()[rank_b - i];
        found.count *= std::min(length_a, length_b);
        found.longer = order(length_a, length_b);
    }
    return found;
}

} // namespace

// The order of two arrays as far as it shows here; `tie` is what they are when their items are equal.
int array_order::step(held a, held b, int tie) {
    for (;;) {
        ws_work_on();
        const content in_a = content_of(a), in_b = content_of(b);
        const bool simple_a = in_a != content::nested, simple_b = in_b != content::nested, empty = is_empty(a);
        if (empty != is_empty(b)) return empty ? -1 : 1;

        const common_axes common = axes_of_both(a, b);
        const int by_rank = common.longer == 0 ? order(rank_of(a), rank_of(b)) : 0;
        if (common.longer != 0) tie = common.longer;
        if (empty) {
            if (in_a != in_b)
                tie = order(in_a, in_b);
            else if (by_rank != 0)
                tie = by_rank < 0 ? compare_empty_ranks(a, b) : -compare_empty_ranks(b, a);
            if (simple_a && simple_b) return tie;
            a = prototype_of(a);
            b = prototype_of(b);
            continue;
        }
        if (by_rank != 0) tie = by_rank;
        if (simple_a && simple_b) {
            if (in_a != in_b) return order(in_a, in_b);
            const int r = a->is_array() ? compare_items(a.get(), 0, b.get(), 0, common.count) : 0;
            return r != 0 ? r : tie;
        }
        if (simple_a) return compare_with_nested(a, b->items(), common.count, tie);
        if (simple_b) return -compare_with_nested(b, a->items(), common.count, -tie);
        levels.push_back({a->items(), b->items(), common.count, tie});
        return deeper;
    }
}

int array_order::compare(held a, held b) {
    levels.clear();
    int r = step(a, b, 0);
    while ((r == 0 || r == deeper) && !levels.empty()) {
        level& top = levels.back();
        const held x = *top.a++, y = *top.b++;
        const int tie = --top.count == 0 ? top.tie : 0;
        if (top.count == 0) levels.pop_back();
        r = step(x, y, tie);
    }
    return r;
}

} // namespace zalvor
