// The pool of worker threads: large scalar work is cut into shares, one for each of the threads that 1111⌶ allows.
//
// Work touches nothing but the items of its share, and allocates no pocket. It ends as it would without the pool: with
// the error or refusal of the earliest share, and with the exception flags of all in the calling thread.
#pragma once

#include "memory/pocket.h"
#include "runtime/settings/choices.h"

#include <functional>

namespace zalvor {

// Does `count` items from `start` on, which is a multiple of 64. False: a result does not fit its type.
using scal_par_work = std::function<bool(word start, word count)>;

bool scal_par_run(word start, word count, const scal_par_work& work);

inline bool scal_par_pays(word count) {
    return exec_environment.most_threads > 1 && count >= exec_environment.least_parallel;
}

// Work on many items goes in rounds, and meets the interrupt between them. Quick work loses time by short rounds, so it
// may ask for `least_round` items in each.
bool scal_par_rounds(word count, const scal_par_work& work, word least_round = 0);

// For work that takes about as long as reading its items.
template <class Work> bool scal_in_shares(word count, Work&& work) {
    constexpr word few = 1 << 24;
    if (count > few) return scal_par_rounds(count, std::ref(work), few);
    return scal_par_pays(count) ? scal_par_run(0, count, std::ref(work)) : work(word(0), count);
}

// For work that takes longer.
template <class Work> bool scal_in_rounds(word count, Work&& work) {
    constexpr word few = 64;
    return count <= few ? work(word(0), count) : scal_par_rounds(count, std::ref(work));
}

} // namespace zalvor
