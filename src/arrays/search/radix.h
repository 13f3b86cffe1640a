// Sorting by bits, for keys of up to 32 bits that travel with a number of 32 bits in one word: the key in the upper
// half. Words that agree in their keys keep their order.
#pragma once

#include "memory/pocket.h"

namespace zalvor {

// Sorts the words by the lowest `bits` bits of their keys; the others must agree. The spare room is as long.
void radix_sort(word* words, word* spare, word count, unsigned bits = 32);

} // namespace zalvor
