// Pockets that native tables refer to by a number: they stand in a list of the thread table, where the heap knows them.
#pragma once

#include "spaces/thread.h"

#include <algorithm>
#include <vector>

namespace zalvor {

class slot_pool {
  public:
    // The first `taken` places of the list are in use already, as that of the main thread's record is.
    slot_pool(held thread_table::* list, word taken) : list_(list), used_(taken) {}

    held& operator[](word place) const { return (*list())[place]; }

    void make_room(word more) { // for so many calls of `keep`
        const word wanted = used_ + more - std::min<word>(more, free_.size());
        if (list() && wanted <= list()->slots) return;
        free_.reserve(2 * wanted); // so that giving back cannot fail
        held larger = thr_new_list(2 * wanted);
        if (list()) std::swap_ranges(list()->begin(), list()->end(), larger.as<thread_list>()->begin());
        std::swap(thr_table()->*list_, larger);
        pock_release(larger);
    }

    word keep(held owned) {
        const word place = free_.empty() ? used_++ : free_.back();
        if (!free_.empty()) free_.pop_back();
        (*this)[place] = owned;
        return place;
    }

    held give_back(word place) {
        free_.push_back(place);
        return std::exchange((*this)[place], held{});
    }

  private:
    thread_list* list() const { return (thr_table()->*list_).as<thread_list>(); }

    held thread_table::* list_;
    word used_;
    std::vector<word> free_;
};

} // namespace zalvor
