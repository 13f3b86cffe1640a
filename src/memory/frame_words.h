// Where frames keep what they hold, by words: the heap's walkers go by these. The structs of the frames live on a
// higher floor, in spaces/stack.h, which asserts that both agree.
#pragma once

#include "memory/pocket.h"

namespace zalvor {

namespace argument_word {
enum : word { left = 4, right, function };
}
namespace context_word {
enum : word {
    parked = 4,
    function = 6,
    code,
    names = 9,
    pending_function = 11,
    space,
    source = 18,
    structures,
    previous_space = 23,
};
}
namespace local_word { // entries of three words follow: the name, its old value, and flags
enum : word { entries = 4, space, previous_space, first_entry, entry_size = 3 };
}
namespace slots_word {
enum : word { count = 4, first };
}
namespace index_word {
enum : word { item = 4 };
}

} // namespace zalvor
