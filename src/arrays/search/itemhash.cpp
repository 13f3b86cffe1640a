#include "arrays/search/itemhash.h"

#include "arrays/enlist.h"
#include "arrays/search/cmp.h"
#include "arrays/search/match.h"
#include "memory/values/chars.h"
#include "memory/values/pockutil.h"
#include "memory/values/squeeze.h"
#include "numeric/z.h"
#include "scalar/scalsource.h"
#include "spaces/space.h"

#include <algorithm>
#include <cmath>

namespace zalvor {

using enum element_type;

bool items_may_agree(const slot& a, const slot& b) {
    return a->is_nested() || b->is_nested() || a->is_character() == b->is_character();
}

element_type items_common_type(const slot& a, const slot& b, const scal_mode& mode) {
    for (const slot* s : {&a, &b})
        if ((*s)->is_plain() && info_of((*s)->element()).floating) pock_squeeze(s->get());
    const element_type wider = info_of(a->element()).order > info_of(b->element()).order ? a->element() : b->element();
    if (wider == boolean) return int8;
    if (info_of(wider).order != info_of(float64).order) return wider;
    const auto decimal = [](const slot& s) { return s->element() == decf_bid || s->element() == decf_dpd; };
    return mode.decimal && (decimal(a) || decimal(b)) ? decf_bid : float64;
}

void items_bring_to(slot& s, element_type type) {
    if (type == nested)
        pock_to_nested(s);
    else
        scal_convert_argument(s, type);
}

namespace {

// Leaves out what stands in the list already.
unsigned add_choice(word* list, unsigned count, word value) {
    if (std::find(list, list + count, value) != list + count) return count;
    list[count] = value;
    return count + 1;
}

// Floats have 52 bits behind the point, and then the exponent, raised by a bias.
constexpr int fraction_bits = 52, exponent_bias = 1023, highest_exponent = 2046;
constexpr int exponent_of(word bits) { return int(bits >> fraction_bits & 0x7FF); }
double power_of_two(int exponent) { // the nearest that is a normal number
    return std::bit_cast<double>(word(std::clamp(exponent + exponent_bias, 1, highest_exponent)) << fraction_bits);
}

// Numbers that may be equal must share a class, or lie beside the border between two. So a class is wider than the
// tolerance: the wider, the fewer numbers lie so near a border that both classes have to be looked at.
constexpr unsigned log2_width_for_nested = 10, decimal_class_width = 64;
// How far a part of an equal number may lie away, in tolerances of the larger part: |z| can be √2 times that part.
constexpr double reach_of_parts = 1.5;

constexpr word multiplier_of_second_part = 0x8EC04D4388CA6C2D; // of the imaginary part, or of a decimal's exponent

} // namespace

number_classes::number_classes(double tolerance, unsigned width) : tolerance_(tolerance) {
    if (tolerance == 0) return;
    margin_ = word(tolerance * 0x1p53) + 2;
    const word size = std::bit_ceil(margin_) << width;
    half_ = size / 2;
    mask_ = 0 - size;
}

// Both parts of a complex number are rounded to steps that depend on the larger one.
struct number_classes::part_steps {
    double size, per_unit;
    part_steps(word larger_part_class, word class_size) {
        const int exponent =
            exponent_of(larger_part_class) - exponent_bias - fraction_bits + std::countr_zero(class_size);
        size = power_of_two(exponent);
        per_unit = power_of_two(-exponent);
    }
    double round(double part) const { return std::nearbyint(part * per_unit) * size; }
};

word number_classes::joined(complex_value z, const part_steps& steps) const {
    if (tolerance_ != 0) z = {steps.round(z.re), steps.round(z.im)};
    return std::bit_cast<word>(z.re + 0.0) + std::bit_cast<word>(z.im + 0.0) * multiplier_of_second_part;
}

word number_classes::value(complex_value z) const {
    return joined(z, part_steps(value(std::max(std::abs(z.re), std::abs(z.im))), 0 - mask_));
}

unsigned number_classes::values(complex_value z, word* out) const {
    out[0] = value(z);
    unsigned count = 1;
    if (tolerance_ == 0) return count;
    const double larger = std::max(std::abs(z.re), std::abs(z.im)), reach = larger * tolerance_ * reach_of_parts;
    for (const double end : {larger - reach, larger + reach}) {
        const part_steps steps(value(end), 0 - mask_);
        for (const double re : {z.re - reach, z.re + reach})
            for (const double im : {z.im - reach, z.im + reach})
                count = add_choice(out, count, joined({re, im}, steps));
    }
    return count;
}

bool complex_rule::same(complex_value a, complex_value b) const {
    return tolerance == 0 ? identical(a, b) : scal_complex_tolerant_equal(a, b, tolerance);
}

// Decimal numbers: their digits, brought to a fixed count.
namespace {

using digits = unsigned __int128;

constexpr unsigned most_digits = 34;
constexpr auto powers_of_ten = [] {
    std::array<digits, most_digits + 1> table{1};
    for (unsigned i = 1; i <= most_digits; ++i) table[i] = table[i - 1] * 10;
    return table;
}();
constexpr digits lowest = powers_of_ten[most_digits - 1], beyond = powers_of_ten[most_digits]; // with all digits

} // namespace

decimal_rule::decimal_rule(const scal_mode& mode) : tolerance_(mode.decimal_tolerance) {
    const double tolerance = dec_to_double(tolerance_);
    if (tolerance == 0) return;
    constexpr double just_above_all_digits = 1.01e34;
    margin_ = digits(tolerance * just_above_all_digits) + 2;
    for (digits size = margin_ * decimal_class_width; size != 0; size >>= 1) ++shift_;
}

word decimal_rule::class_of(digits coefficient, int exponent, bool negative) const {
    const digits c = coefficient >> shift_;
    return hash_mix(word(c) + word(c >> 64) * hash_choices::multiplier) + word(exponent) * multiplier_of_second_part +
           negative;
}

unsigned decimal_rule::values(decimal_value x, word* out) const {
    out[0] = 0;
    if (!dec_is_finite(x) || dec_is_zero(x)) return 1;
    constexpr unsigned high_digit_bits = 49; // the exponent stands above them
    digits c = digits(x.high & ((word(1) << high_digit_bits) - 1)) << 64 | x.low;
    int exponent = int(x.high >> high_digit_bits & 0x3FFF);
    const unsigned count =
        unsigned(std::upper_bound(powers_of_ten.begin(), powers_of_ten.end(), c) - powers_of_ten.begin());
    c *= powers_of_ten[most_digits - count];
    exponent -= int(most_digits - count);

    const bool negative = dec_is_negative(x);
    out[0] = class_of(c, exponent, negative);
    unsigned n = 1;
    if (margin_ == 0) return n;
    const auto add = [&](digits coefficient, int e) { n = add_choice(out, n, class_of(coefficient, e, negative)); };
    if (c - margin_ >= lowest)
        add(c - margin_, exponent);
    else { // among the numbers with one digit less
        add(lowest, exponent);
        add((c - margin_) * 10, exponent - 1);
        add(beyond - 1, exponent - 1);
    }
    if (c + margin_ < beyond)
        add(c + margin_, exponent);
    else {
        add(beyond - 1, exponent);
        add(lowest, exponent + 1);
        add((c + margin_) / 10, exponent + 1);
    }
    return n;
}

word decimal_rule::value(decimal_value x) const {
    word all[8];
    values(x, all);
    return all[0];
}

// Nested items: every simple array in them adds its characters or the classes of its numbers. Decimals become floats
// for that, and equal ones perhaps neighbouring floats: so the classes allow for some rounding, however small ⎕DCT is.
nested_rule::nested_rule(const scal_mode& mode, bool lasting)
    : classes(mode.decimal ? std::max(mode.tolerance, 0x1p-50) : mode.tolerance, log2_width_for_nested),
      lasting(lasting) {}

namespace {

// Either hash takes what stands for a number: the choices every class, the single one its own.
void append_number(single_hash& hash, const number_classes& classes, auto x) { hash.append(classes.value(x)); }
void append_number(hash_choices& hash, const number_classes& classes, auto x) {
    word values[number_classes::most];
    hash.append_any(values, classes.values(x, values));
}

void append_text(single_hash& hash, const auto* text, word count) { hash.value = hash_text(hash.value, text, count); }
void append_text(hash_choices& hash, const auto* text, word count) {
    for (unsigned k = 0; k < hash.count; ++k) hash.list[k] = hash_text(hash.list[k], text, count);
}

template <class Hash> void append_leaf(Hash& hash, const nested_rule& rule, held leaf) {
    if (!leaf.is_pocket()) return hash.append(leaf.bits);
    if (!leaf->is_array()) return hash.append(ns_is_space(leaf) && !rule.lasting ? word(ns_deref_space(leaf)) : 1);
    const word count = leaf->item_count();
    hash.append(hash_as_text(leaf.get(), count));
    if (leaf->is_character())
        return with_chars(leaf.get(), [&](const auto* text, word n) { append_text(hash, text, n); });
    const auto numbers = [&](auto sample) {
        const auto* const items = leaf->data<decltype(sample)>();
        for (word i = 0; i < count; ++i)
            if constexpr (std::is_same_v<decltype(sample), complex_value>)
                append_number(hash, rule.classes, items[i]);
            else if constexpr (std::is_same_v<decltype(sample), decimal_value>)
                append_number(hash, rule.classes, dec_to_double(items[i]));
            else
                append_number(hash, rule.classes, double(items[i]));
    };
    switch (leaf->element()) {
    case boolean:
        for (word i = 0; i < count; ++i) hash.append(rule.classes.value(double(bit_at(leaf->data(), i))));
        break;
    case int8: numbers(std::int8_t()); break;
    case int16: numbers(std::int16_t()); break;
    case int32: numbers(std::int32_t()); break;
    case int64: numbers(std::int64_t()); break;
    case float64: numbers(double()); break;
    case cmpx: numbers(complex_value()); break;
    case decf_dpd:
    case decf_bid: numbers(decimal_value()); break;
    default: break;
    }
}

template <class Hash> Hash item_hash(const nested_rule& rule, held item) {
    Hash hash;
    if (item.is_pocket() && item->is_nested())
        prim_dfs_leaves(item, [&](held leaf) {
            append_leaf(hash, rule, leaf);
            return true;
        });
    else
        append_leaf(hash, rule, item);
    return hash;
}

} // namespace

word nested_rule::value_of_any(held item) const { return item_hash<single_hash>(*this, item).value; }

unsigned nested_rule::values(held item, word* out) const {
    const auto hash = item_hash<hash_choices>(*this, item);
    std::copy_n(hash.list, hash.count, out);
    return hash.too_many ? 0 : hash.count;
}

bool nested_rule::any_has_one_hash(held item) const {
    if (!item.is_pocket() || !item->is_plain()) return false;
    const bool short_numbers = item->is_numeric() && info_of(item->element()).order <= info_of(int32).order;
    return item->is_character() || (short_numbers && classes.short_numbers_have_one());
}

bool nested_rule::same_values(held a, held b) { return prim_match_values(a, b); }
bool nested_rule::identical_values(held a, held b) {
    if (a == b) return true;
    if (!prim_match_values(a, b)) return false;
    return a->is_character() || !a->is_array() || array_order().compare(a, b) == 0;
}

} // namespace zalvor
