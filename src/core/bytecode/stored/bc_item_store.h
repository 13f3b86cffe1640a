// Finds x[i]←v, x[i]f←v and (i⊃x)←v among the words of stored bytecode, where they are selections from a wrapped name.
// The words of x[i]←v, for example: wrap x, store that in a slot, load i, bracketindex, load v, eval ←, load the slot,
// unwrap, store in x. In front of them bc_load puts an instruction that stores the item at once; they only run if it
// can't.
#pragma once

#include "core/bytecode/stored/bc_format.h"

#include <optional>
#include <span>

namespace zalvor {

struct bc_item_store {
    std::uint32_t variable = 0, name = 0; // slots: that of x, and the one where the wrapped x waits
    // Places among the words: of bracketindex or ⊃, of the load of v, and of the last word, which stores x.
    std::uint32_t selection = 0, value = 0, last = 0;
    std::uint32_t function = 0; // likewise: of the load of f; 0: there is none
    bool picks = false;         // it is (i⊃x)←v
};

// `wrap` is the place of the word that wraps x. Nothing: x is selected from in another way, as in (2↑x)←v.
std::optional<bc_item_store> bc_find_item_store(std::span<const std::uint32_t> words, std::uint32_t wrap);

} // namespace zalvor
