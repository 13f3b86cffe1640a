// Functions have no word to spare for the file or script that they were fixed from. So the workspace has a chain of
// links, each with the code of a function and its source. A link doesn't hold the function itself: once that has
// gone, nobody else holds the code, and source_links.cpp drops the link.
#pragma once

#include "spaces/levels.h"

namespace zalvor {

struct function_link : record_head {
    held code, source;

    static constexpr word type_word = 0x5595, held_words = 2;
};

// Null: it was fixed from neither. In an older workspace there may be a link without code, which is none.
inline function_link* tfn_link_of(held code) {
    if (!code) return nullptr;
    auto link = reg.function_links.as<function_link>();
    while (link && link->code != code) link = link->link.as<function_link>();
    return link;
}

inline void tfn_add_link(const slot& code, const slot& source) {
    const auto link = oo_new_record<function_link>();
    link->code = pock_share(code.value);
    link->source = pock_share(source.value);
    link->link = std::exchange(reg.function_links, link);
}

} // namespace zalvor
