// To know the direction of 1E40, one must know 2π to 40 digits more than the answer has.
#include "numeric/decangle.h"

#include <algorithm>
#include <bit>
#include <compare>
#include <string>
#include <vector>

namespace zalvor {

namespace {

constexpr std::uint32_t limb_end = 1000000000;
constexpr int limb_digits = 9;

// A positive number: a limb before the point, the others behind it.
class long_number {
    std::vector<std::uint32_t> limbs_;

  public:
    explicit long_number(std::size_t limbs, std::uint32_t whole = 0) : limbs_(limbs) { limbs_[0] = whole; }

    std::size_t size() const { return limbs_.size(); }
    long_number shortened(std::size_t limbs) const {
        long_number shorter(limbs);
        std::copy_n(limbs_.begin(), limbs, shorter.limbs_.begin());
        return shorter;
    }
    auto operator<=>(const long_number&) const = default;
    bool is_zero() const {
        return std::ranges::all_of(limbs_, [](std::uint32_t limb) { return limb == 0; });
    }

    void add(const long_number& other) {
        std::uint32_t carry = 0;
        for (std::size_t i = size(); i-- != 0;) {
            limbs_[i] += other.limbs_[i] + carry;
            carry = limbs_[i] >= limb_end;
            if (carry) limbs_[i] -= limb_end;
        }
    }
    void subtract(const long_number& smaller) {
        std::uint32_t borrowed = 0;
        for (std::size_t i = size(); i-- != 0;) {
            const std::uint32_t less = smaller.limbs_[i] + borrowed;
            borrowed = limbs_[i] < less;
            limbs_[i] += borrowed * limb_end - less;
        }
    }
    void multiply(std::uint32_t factor) {
        std::uint64_t carry = 0;
        for (std::size_t i = size(); i-- != 0; carry /= limb_end) {
            carry += std::uint64_t(limbs_[i]) * factor;
            limbs_[i] = std::uint32_t(carry % limb_end);
        }
    }
    void divide(std::uint32_t divisor) {
        std::uint64_t rest = 0;
        for (std::uint32_t& limb : limbs_) {
            rest = rest * limb_end + limb;
            limb = std::uint32_t(rest / divisor);
            rest %= divisor;
        }
    }
    void add(std::uint32_t value, std::size_t limb) { // which has room for it
        long_number addend(size());
        addend.limbs_[limb] = value;
        add(addend);
    }

    void keep_remainder(const long_number& divisor) {
        long_number product = divisor;
        const auto quotient = std::uint32_t(leading() / divisor.leading());
        product.multiply(quotient);
        if (*this < product) product.subtract(divisor); // it was rounded up
        subtract(product);
        if (*this >= divisor) subtract(divisor);
    }
    double leading() const { return limbs_[0] + double(limbs_[1]) / limb_end; }

    decimal_value rounded() const {
        const auto first = std::ranges::find_if(limbs_, [](std::uint32_t limb) { return limb != 0; });
        constexpr std::ptrdiff_t enough = 6;
        const auto end = limbs_.end() - first > enough ? first + enough : limbs_.end();
        std::string digits;
        for (auto limb = first; limb != end; ++limb) {
            const std::string text = std::to_string(*limb);
            digits.append(limb_digits - text.size(), '0').append(text);
        }
        if (digits.empty()) return dec_zero;
        return dec_from_text(digits + "E-" + std::to_string((end - limbs_.begin() - 1) * limb_digits));
    }
};

long_number arc_tangent_of_reciprocal(std::uint32_t x, std::size_t limbs) {
    long_number power(limbs, 1), sum(limbs);
    power.divide(x);
    for (std::uint32_t n = 1; !power.is_zero(); n += 2, power.divide(x * x)) {
        long_number term = power;
        term.divide(n);
        n % 4 == 1 ? sum.add(term) : sum.subtract(term);
    }
    return sum;
}

long_number one_turn(std::size_t limbs) { // each thread keeps its longest one
    thread_local long_number turn(1);
    if (turn.size() < limbs) {
        const std::size_t enough = std::bit_ceil(limbs); // angles that grow and grow need few new ones
        turn = arc_tangent_of_reciprocal(5, enough);
        turn.multiply(32);
        long_number less = arc_tangent_of_reciprocal(239, enough);
        less.multiply(8);
        turn.subtract(less);
    }
    return turn.shortened(limbs);
}

} // namespace

dec_direction dec_direction_of(decimal_value x) {
    constexpr decimal_value eighth_of_turn = dec_make(7853981633974483, -16);
    if (x <= eighth_of_turn) return {0, x};
    const std::string text = dec_to_text(x);
    const std::size_t e = text.find('E');
    std::string whole = text.substr(0, e), fraction;
    if (const int zeros = std::stoi(text.substr(e + 1)); zeros >= 0) {
        whole.append(std::size_t(zeros), '0');
    } else {
        fraction = whole.substr(whole.size() - std::size_t(-zeros));
        whole.resize(whole.size() - fraction.size());
    }

    constexpr std::size_t precision = 34, guard_digits = 16, step = limb_digits - 1; // so that a limb has room
    const std::size_t digits = whole.size() + 2 * precision + guard_digits; // beside a multiple of π many cancel out
    const long_number turn = one_turn(digits / limb_digits + 2);
    long_number rest(turn.size());
    for (std::size_t at = 0; at < whole.size(); at += step) {
        const std::string next = whole.substr(at, step);
        rest.multiply(std::uint32_t(std::stoul('1' + std::string(next.size(), '0'))));
        rest.add(std::uint32_t(std::stoul(next)), 0);
        rest.keep_remainder(turn);
    }
    fraction.resize((fraction.size() + limb_digits - 1) / limb_digits * limb_digits, '0');
    for (std::size_t at = 0; at < fraction.size(); at += limb_digits)
        rest.add(std::uint32_t(std::stoul(fraction.substr(at, limb_digits))), at / limb_digits + 1);
    rest.keep_remainder(turn);

    constexpr double quarters_in_turn = 4;
    const auto quarters = unsigned(rest.leading() / turn.leading() * quarters_in_turn + 0.5);
    long_number nearest = turn;
    nearest.multiply(quarters);
    nearest.divide(unsigned(quarters_in_turn));
    const bool is_before = rest < nearest;
    if (is_before) std::swap(rest, nearest);
    rest.subtract(nearest);
    decimal_value angle = rest.rounded();
    // A multiple of π÷2 that 34 digits cannot say any better is meant as one.
    if (whole.size() <= precision / 2 && angle <= dec_make(1, int(whole.size()) - int(precision))) angle = dec_zero;
    return {quarters, is_before ? dec_zero - angle : angle}; // not -0
}

} // namespace zalvor
