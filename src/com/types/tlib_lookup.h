// Members by name or number.
#pragma once

#include "com/types/tlib_model.h"

#include <array>
#include <string_view>

namespace zalvor {

struct tlib_found { // all rows that one member has; null: none
    const tlib_member *method = nullptr, *property = nullptr, *get = nullptr, *put = nullptr, *object_put = nullptr;
    explicit operator bool() const { return method || property || get || put || object_put; }
    const tlib_member* any() const; // the first of them
};

enum class letter_case : bool { exact, ignored };
tlib_found tlib_lookup_member(const tlib_interface& of, std::u16string_view name, letter_case as = letter_case::exact);
tlib_found tlib_lookup_member(const tlib_interface& of, std::int32_t id); // 0: the default member

inline std::array<std::vector<tlib_member>*, 5> tlib_tables(tlib_interface& of) {
    return {&of.methods, &of.properties, &of.gets, &of.puts, &of.object_puts};
}

// The rows of that `how` (zalvor_how, or plain_property); null: there is no such way.
constexpr std::uint32_t plain_property = 0x8000000E; // read and set alike: GET, PUT, PUT_OBJECT, and a bit of its own
std::vector<tlib_member>* tlib_table_for(tlib_interface& of, std::uint32_t how);

const tlib_constant* tlib_lookup_enum_constant(const tlib_enum& of, std::u16string_view text); // its name or help

bool tlib_is_callable(const tlib_found& member); // with arguments: a method, or a property that takes some

} // namespace zalvor
