#include "arrays/search/cmp.h"

#include "codes/err.h"
#include "memory/heap/memory1.h"
#include "memory/values/acc.h"
#include "memory/values/constants.h"
#include "spaces/space.h"

#include <algorithm>
#include <cstring>

namespace zalvor {

namespace {

using enum element_type;

constexpr int deeper = 2;
constexpr word no_length[1] = {0};

template <class T> int order(const T& a, const T& b) { return a < b ? -1 : b < a ? 1 : 0; }

// What an array is made of decides before the values do.
enum class content { nested, null, space, numbers, characters };
content content_of(held h) {
    if (!h->is_array()) {
        if (h->whole_type() == null_type_word) return content::null;
        if (!ns_is_space(h)) err_signal(err::domain);
        return content::space;
    }
    return h->is_nested() ? content::nested : h->is_character() ? content::characters : content::numbers;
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

int compare_numbers(const pocket* a, word at_a, const pocket* b, word at_b, word count) {
    const element_type types[2] = {a->element(), b->element()};
    const auto any = [&](auto is) { return is(types[0]) || is(types[1]); };
    const bool complex = any([](element_type t) { return t == cmpx; }), decimal = any(is_decimal);
    value_type wanted[2];
    for (unsigned i = 0; i < 2; ++i)
        wanted[i] = complex   ? is_decimal(types[i]) ? value_type::decf_bid : value_type::cmpx
                    : decimal ? value_type::decf_bid
                    : any([](element_type t) { return t == float64; }) ? value_type::float64
                                                                       : value_type::int64;
    cursor_acc x(types[0], a->data(), at_a), y(types[1], b->data(), at_b);
    const acc_step read_x = acc_reader_table[unsigned(types[0])][unsigned(wanted[0])];
    const acc_step read_y = acc_reader_table[unsigned(types[1])][unsigned(wanted[1])];
    for (word i = 0; i < count; ++i) {
        read_x(&x);
        read_y(&y);
        const int r = wanted[0] == value_type::int64     ? order(x.int64, y.int64)
                      : wanted[0] == value_type::float64 ? order(x.float64, y.float64)
                      : wanted[0] != wanted[1]           ? wanted[0] == value_type::decf_bid
                                                               ? compare_decimal_with_complex(x.decf_bid, y.cmpx)
                                                               : -compare_decimal_with_complex(y.decf_bid, x.cmpx)
                                : complex ? compare_complex(x.cmpx, y.cmpx)
                                                         : order(x.decf_bid, y.decf_bid);
        if (r != 0) return r;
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

} // namespace

int array_order::step(held a, held b, int tie) {
    for (;;) {
        ws_meet_interrupt();
        const content in_a = content_of(a), in_b = content_of(b);
        const bool empty = is_empty(a);
        if (empty != is_empty(b)) return empty ? -1 : 1;

        const unsigned rank_a = a->is_array() ? a->rank() : 0, rank_b = b->is_array() ? b->rank() : 0;
        const word* const end_a = rank_a ? a->shape() + rank_a : no_length;
        const word* const end_b = rank_b ? b->shape() + rank_b : no_length;
        const int common = int(std::min(rank_a, rank_b));
        word count = 1;
        bool alike = true;
        for (int i = 1; i <= common && alike; ++i) {
            count *= std::min(end_a[-i], end_b[-i]);
            alike = end_a[-i] == end_b[-i];
            if (!alike) tie = order(end_a[-i], end_b[-i]);
        }
        const bool simple_a = in_a != content::nested, simple_b = in_b != content::nested;
        if (!empty) {
            if (alike && rank_a != rank_b) tie = order(rank_a, rank_b);
            if (simple_a && simple_b) {
                if (in_a != in_b) return order(in_a, in_b);
                if (!a->is_array()) return tie;
                const int r = compare_items(a.get(), 0, b.get(), 0, count);
                return r != 0 ? r : tie;
            }
            if (simple_a) return compare_with_nested(a, b->items(), count, tie);
            if (simple_b) return -compare_with_nested(b, a->items(), count, -tie);
            levels.push_back({a->items(), b->items(), count, tie});
            return deeper;
        }
        if (in_a != in_b)
            tie = order(in_a, in_b);
        else if (alike && rank_a != rank_b)
            tie = rank_a < rank_b ? compare_empty_ranks(a, b) : -compare_empty_ranks(b, a);
        if (simple_a && simple_b) return tie;
        a = prototype_of(a);
        b = prototype_of(b);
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
