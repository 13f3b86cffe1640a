// Arrays against the same function of every pair of their items, for every function, pair of element types and length.
#include "codes/err.h"
#include "codes/handlers.h"
#include "memory/values/pockutil.h"
#include "numeric/decimal.h"
#include "scalar/scal.h"
#include "spaces/sysvars/quadvar.h"
#include "spaces/wsinit.h"

#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>
#include <string>
#include <vector>

using namespace zalvor;

namespace {

using enum element_type;

constexpr element_type types[] = {boolean, int8, int16, int32, float64, cmpx, decf_bid};
constexpr word lengths[] = {0, 1, 7, 8, 9, 130, 3000};

enum class values { positive, mixed };

double value_at(element_type type, values kind, word i) {
    const word r = (i + 1) * 2654435761u >> 7;
    if (type == boolean) return kind == values::positive ? 1 : r % 2;
    if (kind == values::positive) return double(r % 9 + 1) + (type == float64 || type == decf_bid ? (r % 4) * 0.25 : 0);
    constexpr double highest[] = {0, 0, 127, 32767, 2147483647};
    if (type <= int32 && r % 64 == 0) return highest[unsigned(type)];
    return double(int(r % 9) - 4) + (type == float64 ? (r % 4) * 0.5 : 0);
}

// A vector of this type, or a scalar when the length is 0 and `scalar` is set.
held make(element_type type, word n, values kind, bool scalar = false) {
    pocket* const p = pock_new(type, !scalar, scalar ? 1 : n);
    if (scalar) n = 1;
    for (word i = 0; i < n; ++i) {
        const double v = value_at(type, kind, i + (scalar ? 5 : 0));
        switch (type) {
        case boolean: set_bit_at(p->data(), i, v != 0); break;
        case int8: p->data<std::int8_t>()[i] = std::int8_t(v); break;
        case int16: p->data<std::int16_t>()[i] = std::int16_t(v); break;
        case int32: p->data<std::int32_t>()[i] = std::int32_t(v); break;
        case float64: p->data<double>()[i] = v; break;
        case cmpx: p->data<complex_value>()[i] = {v, i % 3 ? 0 : 1.0}; break;
        default: p->data<decimal_value>()[i] = dec_from_double(v); break;
        }
    }
    return p;
}

complex_value item(const slot& s, word i) {
    temp_entry one(pock_item_at(s, i));
    complex_value v{1e308, 1e308}; // of a decimal beyond the range of floats
    (void)err_guard([&] {
        local_acc reader(one, value_type::cmpx);
        reader.next();
        v = reader.cmpx;
    });
    return v;
}

bool close(complex_value a, complex_value b) {
    const double size = std::max({1.0, std::fabs(a.re), std::fabs(a.im)});
    return std::fabs(a.re - b.re) <= 1e-13 * size && std::fabs(a.im - b.im) <= 1e-13 * size;
}

std::vector<double> snapshot(const slot& s) { // the element type may become narrower
    std::vector<double> all;
    for (word i = 0, n = s->item_count(); i < n; i += n > 200 ? 7 : 1) {
        const complex_value v = item(s, i);
        all.insert(all.end(), {v.re, v.im});
    }
    return all;
}

class scalar_functions : public testing::Test {
  protected:
    void SetUp() override { ws_init_workspace(); }

    // The arguments stand in variables: their pockets are shared, and must come out as they went in.
    std::uint32_t apply(unsigned token, const slot& left, const slot& right) {
        reg.left.share(left.value);
        reg.right.share(right.value);
        reg.result.release();
        return err_guard([&] { ASSERT_EQ(handler_table[token].dyadic(), action::act_none); });
    }

    void compare(unsigned token, const slot& left, const slot& right, word n, const std::string& what) {
        const auto left_before = snapshot(left), right_before = snapshot(right);
        const std::uint32_t error = apply(token, left, right);
        temp_entry result;
        result.take(reg.result);
        ASSERT_TRUE(snapshot(left) == left_before && snapshot(right) == right_before) << what;
        if (error == 0) {
            ASSERT_EQ(result->item_count(), n) << what;
        }
        bool item_fails = false;
        for (word i = 0; i < n && !item_fails; i += n > 200 ? 17 : 1) {
            temp_entry a(pock_item_at(left, i)), b(pock_item_at(right, i));
            item_fails = apply(token, a, b) != 0;
            if (error != 0 || item_fails) continue;
            const complex_value whole = item(result, i), single = item(reg.result, 0);
            if (!close(whole, single))
                FAIL() << what << " item " << i << ": " << whole.re << "J" << whole.im << " for " << single.re << "J"
                       << single.im;
        }
        if (n <= 200) {
            ASSERT_EQ(error != 0, item_fails) << what;
        }
    }
};

void set_representation(std::int32_t fr) {
    reg.right.set(pock_from_int(fr));
    sysfn_sysvar_assign(sysvar::fr);
}

TEST_F(scalar_functions, of_arrays_agree_with_those_of_their_items) {
    for (const std::int32_t representation : {645, 1287}) {
        set_representation(representation);
        for (unsigned token = token::plus; token <= token::not_equal; ++token)
            for (const element_type l : types)
                for (const element_type r : types)
                    for (const values kind : {values::positive, values::mixed})
                        for (const word n : lengths) {
                            if (!scal_is_dyadic(token) || (representation == 1287 && n > 9)) continue;
                            const std::string what = std::to_string(representation) + " token " +
                                                     std::to_string(token) + " types " + info_of(l).name + " " +
                                                     info_of(r).name + " length " + std::to_string(n);
                            temp_entry a(make(l, n, kind)), b(make(r, n, kind));
                            temp_entry single_left(make(l, 0, kind, true)), single_right(make(r, 0, kind, true));
                            compare(token, a, b, n, what);
                            compare(token, single_left, b, n, what + ", single left");
                            compare(token, a, single_right, n, what + ", single right");
                            if (HasFatalFailure()) return;
                        }
    }
}

} // namespace
