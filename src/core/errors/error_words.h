// An error as the user is told of it in a sentence or a box.
#pragma once

#include "codes/err.h"

#include <optional>
#include <string>

namespace zalvor {

std::u16string dmx_words_of(const apl_error& error); // "FILE NAME ERROR: /a/b: Unable to create file (…)"

// As err_guard, for those who tell the user why.
template <class Body> std::optional<apl_error> dmx_guard(Body&& body) {
    try {
        body();
        return {};
    } catch (const apl_error& error) {
        err_is_caught(error);
        return error;
    }
}

} // namespace zalvor
