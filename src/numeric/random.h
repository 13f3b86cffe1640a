// Random numbers. ⎕RL names one of three generators and holds its state; each space has its own.
#pragma once

#include "memory/regs.h"
#include "numeric/decimal.h"

#include <array>

namespace zalvor {

enum class random_generator : std::int32_t { lehmer, twister, system };

class mersenne_twister { // MT19937-64
  public:
    static constexpr unsigned size = 312, unseeded = size + 1;
    std::array<word, size> words;
    std::int32_t index = unseeded; // of the next word to be used

    void seed(word value);
    word next();

  private:
    void renew();
};

// The draws of one function call. They begin where ⎕RL stands, which moves on only with keep(): an error leaves it as it
// was.
class random_draws {
  public:
    random_draws();
    void keep();

    word below(word n); // 0 to n−1
    double fraction();  // between 0 and 1, both excluded
    decimal_value decimal_fraction();
    word roll(std::int64_t n); // from ⎕IO on; DOMAIN ERROR where the generator has no such range

    word highest() const { return generator_ == random_generator::lehmer ? 2147483647 : 9223372036854775807; }
    word origin() const { return origin_; }
    bool seedless() const { return seedless_; } // nobody can expect a certain sequence

  private:
    random_generator generator_;
    bool seedless_;
    word origin_;
    std::int32_t lehmer_ = 0;
    mersenne_twister twister_;
    word spare_bits_ = 0; // a seedless twister's words serve several small numbers
    unsigned spare_count_ = 0;
    std::array<std::uint32_t, 64> system_numbers_;
    unsigned system_left_ = 0;

    std::uint32_t system_number();
    word system_below(word mask, word n);
    word bits();
};

void rnd_assign_link(); // ⎕RL← the value in reg.right
held rnd_link_value();  // what ⎕RL reads as; one reference for the caller

} // namespace zalvor
