// Where cells, and other values that stand for something outside, keep what they hold, by words: the heap's walkers go
// by these. The structs live on higher floors, each beside its owner, and assert that both agree.
#pragma once

#include "memory/pocket.h"

namespace zalvor {

namespace cell_word {
enum : word {
    value = header_words,
    second, // most cells hold up to three more values right behind the first
    third,
    fourth,
    number,          // and then a key or flags
    owner = third,   // of a value_cell, whose second word is a number
    member = fourth, // the owner's number for what the cell stands for
};
}
namespace field_word {
enum : word { last = 8 };
}
namespace property_word {
enum : word { name = 8, first_of_dependency, dependency_words = 4 };
}
namespace future_word {
enum : word { first_free = 6, last_free, error_text = 9, error_location }; // futures don't use the free ones
}
namespace bound_word { // of cells that come from files only
enum : word { first = 8, count = 5, number = first + count };
}

namespace native_word { // of functions of shared libraries
enum : word { callbacks = 8, first_callback };
}
namespace proxy_word { // of a place that is being selected from
enum : word { first = header_words, count = 4 };
}

} // namespace zalvor
