// Links the control tokens of a line or function into the cycles that the executor follows.
#pragma once

#include <cstdint>
#include <vector>

namespace zalvor {

// The keywords of a tokenised line, first one first, as offsets of their code bytes from `base`; `last` is the one
// that the scanner wrote last, and every one names the one before it.
std::vector<unsigned> ctrl_keywords(const std::uint8_t* base, unsigned last);

// Links keywords and notes how deep each one is nested. From the outermost structure that doesn't match onwards the
// links are 0, and such keywords fail when they are reached.
void ctrl_match(std::uint8_t* base, const std::vector<unsigned>& keywords);

inline unsigned ctrl_link(const std::uint8_t* keyword) { return unsigned(keyword[-2]) << 8 | keyword[-1]; }

} // namespace zalvor
