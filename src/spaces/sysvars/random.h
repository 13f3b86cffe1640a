// Random numbers. ⎕RL names one of three generators and holds its state; each space has its own.
#pragma once

#include "memory/regs.h"
#include "numeric/decimal.h"

#include <array>
#include <bit>

namespace zalvor {

enum class random_generator : std::int32_t { lehmer, twister, system };

class mersenne_twister { // MT19937-64
  public:
    static constexpr unsigned size = 312, unseeded = size + 1;
    std::array<word, size> words;
    std::int32_t index = unseeded; // of the next word to be used

    void seed(word value);
    bool is_stuck() const; // it would give zeros for ever
    word next() {
        if (index >= std::int32_t(size)) renew();
        word y = words[unsigned(index++)];
        y ^= y >> 29 & 0x5555555555555555;
        y ^= y << 17 & 0x71D67FFFEDA60000;
        y ^= y << 37 & 0xFFF7EEE000000000;
        return y ^ y >> 43;
    }

  private:
    void renew();
};

// The draws of one function call. They begin where ⎕RL stands, which moves on only with keep(): an error leaves it as
// it was.
class random_draws {
  public:
    random_draws();
    void keep();

    word below(word n) { // 0 to n−1
        if (generator_ != random_generator::twister || !seedless_ || n > 0xFFFFFFFF) return sequence_below(n);
        for (;;) { // nobody can tell how these come about: half a word each, and no division
            const word x = half_word() * n;
            if (std::uint32_t(x) >= n || std::uint32_t(x) >= (word(1) << 32) % n) return x >> 32;
        }
    }
    double fraction() { // between 0 and 1, both excluded
        if (generator_ != random_generator::lehmer) return (double(bits() >> 12) + 0.5) * 0x1p-52;
        return lehmer_step() / 2147483647.0;
    }
    decimal_value decimal_fraction();
    word rnd_draw_bits64();    // DOMAIN ERROR where the generator has not so many
    word roll(std::int64_t n); // from ⎕IO on; DOMAIN ERROR where the generator has no such range
    template <class T> void roll_alike(T* out, word count, word n) { // the same for many items, from 1 on, in range
        if (generator_ != random_generator::twister || seedless_) {
            for (word i = 0; i < count; ++i) out[i] = T(below(n) + origin_);
            return;
        }
        for (word i = 0, mask = mask_for(n); i < count;) { // no branch on x < n: the processor couldn't predict it
            const word x = twister_word() & mask;
            out[i] = T(x + origin_);
            i += x < n;
        }
    }

    word highest() const { return generator_ == random_generator::lehmer ? 2147483647 : 9223372036854775807; }
    word origin() const { return origin_; }
    bool seedless() const { return seedless_; } // nobody can expect a certain sequence

  private:
    random_generator generator_;
    bool seedless_;
    word origin_;
    std::int32_t lehmer_ = 0;
    mersenne_twister twister_;
    std::int32_t copied_until_ = 0; // most calls draw a few numbers, and need only so many of the twister's words
    word spare_half_ = 0;
    bool has_spare_half_ = false;
    std::array<std::uint32_t, 64> system_numbers_;
    unsigned system_left_ = 0;

    static constexpr std::int32_t all_copied = INT32_MAX;
    void copy_all_words();
    word twister_word() {
        if (twister_.index >= copied_until_) copy_all_words();
        return twister_.next();
    }
    std::uint32_t system_number();
    static word mask_for(word n) { return n == 1 ? 0 : ~word(0) >> std::countl_zero(n - 1); } // of all numbers below n
    word sequence_below(word n);
    std::int32_t lehmer_step() { return lehmer_ = std::int32_t(word(lehmer_) * 16807 % 2147483647); }
    word half_word() {
        has_spare_half_ = !has_spare_half_;
        if (!has_spare_half_) return spare_half_;
        const word x = twister_word();
        spare_half_ = x >> 32;
        return x & 0xFFFFFFFF;
    }
    word bits() {
        if (generator_ == random_generator::twister) return twister_word();
        const word high = system_number();
        return high << 32 | system_number();
    }
};

void rnd_assign_link();  // ⎕RL← the value in reg.right
void rnd_kept_to_link(); // reg.right: from the form in which a space keeps ⎕RL to one for sysfn_sysvar_assign
held rnd_link_value();   // what ⎕RL reads as; one reference for the caller

} // namespace zalvor
