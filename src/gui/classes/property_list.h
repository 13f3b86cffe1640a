// The properties of a class, as class_rows.cpp lists them: single ones with what they usually allow, or with something
// else, and other lists. The order matters: a single one replaces what lists before it allow, but a list only adds.
#pragma once

#include "gui/classes/class_rows.h"

#include <array>

namespace zalvor {

namespace allows { // the combinations that occur
using namespace access_bit;
constexpr std::uint8_t none = 0, read_only = readable, write_only = givable, ordinary = givable | readable;
constexpr std::uint8_t unlisted = ordinary | hidden, unlisted_read_only = read_only | hidden,
                       unlisted_write_only = write_only | hidden;
constexpr std::uint8_t style_choice = ordinary | style, style_at_creation = style_choice & ~settable;

constexpr auto usual = [] {
    std::array<std::uint8_t, prop::code_limit> of{};
#define PROPERTY(number, identifier, name, usual_access) of[number] = usual_access;
#include "gui/classes/properties.inc"
#undef PROPERTY
    return of;
}();
} // namespace allows

struct property_list : property_set {
    struct part {
        constexpr part(prop::code one) : part(one, allows::usual[one]) {}
        constexpr part(prop::code one, std::uint8_t allowed) : code(one), access(allowed) {}
        constexpr part(const property_set& several) : set(&several) {}
        prop::code code{};
        std::uint8_t access = 0;
        const property_set* set = nullptr;
    };

    constexpr property_list(std::initializer_list<part> parts = {}) {
        for (const part& p : parts) {
            if (p.set)
                for (unsigned code = 0; code < prop::code_limit; ++code) access[code] |= p.set->access[code];
            else
                access[p.code] = p.access;
        }
    }
};

} // namespace zalvor
