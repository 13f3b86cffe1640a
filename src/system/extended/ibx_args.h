// What the services from 9000⌶ on share: see ibx.h. They take arrays as they are stored and convert nothing, so most of
// each is a list of demands: left().vector().of({int32}). The work itself is the primitives', wherever one does it.
#pragma once

#include "codes/err.h"
#include "memory/values/number_types.h"
#include "memory/values/pockutil.h"

#include <algorithm>

namespace zalvor::ibx {

using enum element_type;

struct type_set {
    unsigned bits = 0;
    constexpr type_set(std::initializer_list<element_type> types) {
        for (const element_type type : types) bits |= 1 << unsigned(type);
    }
    constexpr bool has(element_type type) const { return bits >> unsigned(type) & 1; }
};
constexpr type_set integers{int8, int16, int32}, integers_or_bits{boolean, int8, int16, int32},
    machine_numbers{int8, int16, int32, float64}, one_byte{char8, int8, wchar8},
    one_or_two_bytes{char8, int8, wchar8, int16, wchar16},
    up_to_a_word{char8, int8, wchar8, int16, wchar16, int32, wchar32, float64, int64};

inline void require(bool holds, std::uint32_t error = err::domain, source_place where = source_place::here()) {
    if (!holds) err_signal(error, 0, where);
}

class operand { // it follows its slot
  public:
    explicit operand(const slot& s) : slot_(s) {}

    pocket* operator->() const { return slot_.get(); }
    word count() const { return slot_->item_count(); }
    element_type type() const { return slot_->element(); }
    template <class T> std::span<T> items() const { return pock_span<T>(slot_.get()); }
    std::int32_t item(word i) const; // a whole number: an error if it is none

    operand that(bool holds, std::uint32_t error) const {
        require(holds, error);
        return *this;
    }
    operand of(type_set types, std::uint32_t error = err::domain) const;
    operand numeric() const { return that(slot_->is_numeric(), err::domain); }
    operand simple(std::uint32_t error = err::domain) const { return that(slot_->is_plain(), error); }
    operand of_rank(unsigned rank, std::uint32_t error = err::rank) const { return that(slot_->rank() == rank, error); }
    operand scalar() const { return of_rank(0); }
    operand vector(std::uint32_t error = err::rank) const { return of_rank(1, error); }
    operand with_axes(std::uint32_t error = err::rank) const { return that(slot_->rank() != 0, error); }
    operand of_length(word n) const { return that(count() == n, err::length); }
    operand not_empty(std::uint32_t error = err::length) const { return that(count() != 0, error); }
    operand in_groups_of(word n, std::uint32_t error = err::nonce) const { return that(count() % n == 0, error); }

    bool is_selector(int highest = 1) const; // a scalar from 0 on
    int selector(int highest = 1, std::uint32_t error = err::domain) const {
        return that(is_selector(highest), error).item(0);
    }

  private:
    const slot& slot_;
};

inline operand left(std::uint32_t if_missing = err::syntax) {
    require(bool(reg.left), if_missing);
    return operand(reg.left);
}
inline operand right() { return operand(reg.right); }
inline operand sole() { // the right argument of a monadic service
    require(!reg.left, err::syntax);
    return right();
}
inline int optional_selector() { return reg.left ? left().selector() : 0; }

// Calls body with the items of an array whose type is one of `integers`.
template <class Body> auto with_integers(operand x, Body body) {
    if (x.type() == int8) return body(x.items<std::int8_t>());
    return x.type() == int16 ? body(x.items<std::int16_t>()) : body(x.items<std::int32_t>());
}

held prim_vector_min_max(operand numbers); // both, in the type of the array, which is not empty
bool within(operand integers, std::int64_t low, std::int64_t beyond);

template <class T> std::span<T> zeroed_result(element_type type, word count) {
    reg.result.set(pock_new(type, 1, count));
    std::ranges::fill(pock_span<T>(reg.result.get()), T{});
    return pock_span<T>(reg.result.get());
}

// For what a primitive answers to plain data: `return stored_as(boolean, scal_monadic_not());` gives the result
// register that type. from_zero is for indices: they become int32, and count from 0.
action stored_as(element_type type, action done = action::act_none);
action from_zero(action done);

action by_model(unsigned number, const char* source); // the service of that number is this direct function

} // namespace zalvor::ibx
