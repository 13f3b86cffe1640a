// A short fingerprint of a file, to tell one build or one version of it from another.
#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace zalvor {

// A program that was made from a workspace notes there the fingerprint of the interpreter that it was made by.
constexpr char build_id_section[] = ".zalvor.build";

// The exclusive or of its 32-bit words; without a name, of the interpreter's own library. 0: it cannot be read.
std::uint32_t rt_build_id(const std::optional<std::string>& file = {});

} // namespace zalvor
