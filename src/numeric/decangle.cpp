// To know the direction of 1E40, one must know 1÷2π to 40 digits more than the answer has. The first 40 of them make
// whole turns and are passed over, so that large angles take no longer than others.
#include "numeric/decangle.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <compare>
#include <string>
#include <vector>

namespace zalvor {

namespace {

constexpr std::uint32_t limb_end = 1000000000;
constexpr int limb_digits = 9;

std::string padded(std::uint32_t value, std::size_t width) {
    const std::string digits = std::to_string(value);
    return std::string(width - digits.size(), '0') + digits;
}

// A positive number: a limb before the point, the others behind it.
class long_number {
    std::vector<std::uint32_t> limbs_;

  public:
    explicit long_number(std::size_t limbs, std::uint32_t whole = 0) : limbs_(limbs) { limbs_[0] = whole; }
    long_number(std::size_t limbs, const std::string& digits) : limbs_(limbs) { // those behind the point
        const char* at = digits.data();
        for (std::size_t i = 1; i < limbs; ++i, at += limb_digits) std::from_chars(at, at + limb_digits, limbs_[i]);
    }

    std::size_t size() const { return limbs_.size(); }
    auto operator<=>(const long_number&) const = default;
    bool is_zero() const {
        return std::ranges::all_of(limbs_, [](std::uint32_t limb) { return limb == 0; });
    }

    // A carry out of limb 0 is lost, so the whole part of the result must stay below limb_end.
    void add(const long_number& other, std::uint32_t times = 1) {
        std::uint64_t carry = 0;
        for (std::size_t i = size(); i-- != 0; carry /= limb_end) {
            carry += limbs_[i] + std::uint64_t(other.limbs_[i]) * times;
            limbs_[i] = std::uint32_t(carry % limb_end);
        }
    }
    // The other number must not be the larger one. The unsigned sum may wrap on the way and still
    // comes out right: 3 less 5 borrows and gives 3 + 1000000000 - 5 = 999999998.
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
    // Works from the last limb to the first: the shift divides the product so far by limb_end,
    // then the factor is added as often as the limb says. With a factor below 1, limb 0 has room
    // for this. The shift does not clear limb 0, so that is done separately.
    void multiply(const long_number& factor) { // both are less than 1
        long_number product(size());
        for (std::size_t i = size(); i-- != 0;) {
            std::shift_right(product.limbs_.begin(), product.limbs_.end(), 1);
            product.drop_whole();
            product.add(factor, limbs_[i]);
        }
        *this = std::move(product);
    }
    void drop_whole() { limbs_[0] = 0; }

    // The leading limbs as doubles give a quotient that may be one too high or too low, and the
    // two comparisons correct it. What stays in this number is the remainder, less than the
    // divisor.
    std::uint32_t keep_remainder(const long_number& divisor) { // the quotient
        long_number product = divisor;
        auto quotient = std::uint32_t(leading() / divisor.leading());
        product.multiply(quotient);
        if (*this < product) { // it was rounded up
            product.subtract(divisor);
            --quotient;
        }
        subtract(product);
        if (*this < divisor) return quotient;
        subtract(divisor);
        return quotient + 1;
    }
    double leading() const { return limbs_[0] + double(limbs_[1]) / limb_end; }

    decimal_value rounded() const {
        const auto first = std::ranges::find_if(limbs_, [](std::uint32_t limb) { return limb != 0; });
        // Six limbs hold at least 46 digits, even if the first has only one, which is more than
        // the 34 of a decimal.
        constexpr std::ptrdiff_t enough = 6;
        const auto end = limbs_.end() - first > enough ? first + enough : limbs_.end();
        std::string digits;
        for (auto limb = first; limb != end; ++limb) digits += padded(*limb, limb_digits);
        if (digits.empty()) return dec_zero;
        return dec_from_text(digits + "E-" + std::to_string((end - limbs_.begin() - 1) * limb_digits));
    }
};

// Sums 1÷x - 1÷3x³ + 1÷5x⁵ and so on until the power has no digit left in the limbs. The terms
// shrink, so the sum stays positive, as subtract needs.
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

// Machin's formula: π÷4 is 4 arctan(1÷5) - arctan(1÷239).
long_number eighth_of_turn(std::size_t limbs) {
    long_number angle = arc_tangent_of_reciprocal(5, limbs);
    angle.multiply(4);
    angle.subtract(arc_tangent_of_reciprocal(239, limbs));
    return angle;
}

constexpr std::size_t step = limb_digits - 1; // digits at a time, so that a limb has room
constexpr std::uint32_t step_end = limb_end / 10;

// The digits of 1÷2π behind the point, at least so many. Each thread keeps them.
const std::string& turns_in_radian(std::size_t wanted) {
    thread_local std::string digits;
    if (digits.size() >= wanted) return digits;
    wanted = std::bit_ceil(wanted); // angles that grow and grow need few new ones
    long_number turn = eighth_of_turn(wanted / limb_digits + 3), rest(turn.size(), 1);
    turn.multiply(8);
    // Long division of 1 by 2π, eight digits a round: 100000000 ÷ 6.283 gives 15915494 first. The
    // remainder is below 6.3, so it still fits in limb 0 after the multiplication by step_end;
    // with nine digits it would not.
    for (digits.clear(); digits.size() < wanted;) {
        rest.multiply(step_end);
        digits += padded(rest.keep_remainder(turn), step);
    }
    return digits;
}

} // namespace

dec_direction dec_direction_of(decimal_value x) {
    constexpr decimal_value nearly_eighth = dec_make(7853981633974483, -16);
    // A negative number would also leave here, unreduced, so x must not be negative.
    if (x <= nearly_eighth) return {0, x};
    const std::string text = dec_to_text(x);
    const std::size_t e = text.find('E');
    const std::string digits = text.substr(0, e);
    const int zeros = std::stoi(text.substr(e + 1)), digits_before_point = int(digits.size()) + zeros;

    constexpr int precision = 34;
    // Three times 34 digits make 14 limbs, 13 of them behind the point, and so a window of 117
    // digits.
    constexpr std::size_t limbs = 3 * precision / limb_digits + 3; // x, what a multiple of π cancels, the answer
    constexpr std::size_t window = (limbs - 1) * limb_digits;
    const std::size_t passed_over = std::size_t(std::max(zeros, 0));
    const std::string radian = std::string(std::size_t(std::max(-zeros, 0)), '0') +
                               turns_in_radian(passed_over + window).substr(passed_over, window);
    // The part of a turn that one unit in the last digit of x makes, without whole turns.
    const long_number unit(limbs, radian);
    long_number turns(limbs);
    for (std::size_t at = 0; at < digits.size(); at += step) {
        const std::string next = digits.substr(at, step);
        // The digits of x enter in pieces of eight, 34 of them as 8, 8, 8, 8 and 2, and the factor
        // follows the length of the piece. As turns was below 1, it is now below 200000000, which
        // limb 0 can hold.
        turns.multiply(std::uint32_t(std::stoul('1' + std::string(next.size(), '0'))));
        turns.add(unit, std::uint32_t(std::stoul(next)));
        turns.drop_whole();
    }

    constexpr unsigned quarters_in_turn = 4, eighths_in_turn = 8;
    // Rounds to the nearest quarter, so just below a whole turn this is 4, not 0. For x = 3, turns
    // is 0.47746, quarters is 2 and nearest 0.5; the difference of 0.02254 turns becomes the angle
    // -0.14159.
    const auto quarters = unsigned(turns.leading() * quarters_in_turn + 0.5);
    long_number nearest(limbs, quarters);
    nearest.divide(quarters_in_turn);
    const bool is_before = turns < nearest;
    if (is_before) std::swap(turns, nearest);
    turns.subtract(nearest);
    static const long_number eighth = eighth_of_turn(limbs);
    // Two steps make the factor 2π, because the product of two long numbers needs both below 1.
    turns.multiply(eighth);
    turns.multiply(eighths_in_turn);
    // For an x of 34 digits near π, digits_before_point is 1 and the limit below is 1E-33, one
    // unit in the last digit of x.
    decimal_value angle = turns.rounded();
    // A multiple of π÷2 that 34 digits cannot say any better is meant as one.
    if (digits_before_point <= precision / 2 && angle <= dec_make(1, digits_before_point - precision)) angle = dec_zero;
    return {quarters, is_before ? dec_zero - angle : angle}; // not -0
}

} // namespace zalvor
