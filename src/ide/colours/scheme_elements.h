// What a colour scheme has colours for, with the names that users see, and the form in which schemes are stored.
#pragma once

#include "ide/colours/schemes.h"

#include <span>

namespace zalvor {

enum class scheme_page { syntax, variables, session, status };

struct scheme_element {
    scheme_page page;
    std::u32string_view label; // none: it only keeps a place in the stored form
    colour_class of;
    bool has_ink = true, has_ground = true;
};
std::span<const scheme_element> ide_scheme_elements();

// The one ground that all texts on the page share, if they do. Searched text always has its own.
std::optional<colour> ide_single_ground(const colour_set& colours, scheme_page page);
void ide_set_single_ground(colour_set& colours, scheme_page page, colour ground);

std::string ide_scheme_bytes(const colour_set& colours);
bool ide_read_scheme(std::string_view bytes, colour_set& into); // false: they are damaged; whole records still count

} // namespace zalvor
