// Whether a line is the header of a function or names a direct function, told without a workspace.
#pragma once

#include <cstdint>
#include <string_view>

namespace zalvor {

struct scanned_header {
    std::uint32_t flags = 0; // of the header (memory/layouts.h); 0: the line is none
    std::size_t name_at = 0, name_length = 0;

    explicit operator bool() const { return flags != 0; }
    bool is_direct() const;
    std::u32string_view name(std::u32string_view line) const { return line.substr(name_at, name_length); }
};

// A ∇ before the header is passed over, and so is whatever stands behind its first semicolon.
scanned_header scan_header(std::u32string_view line);

} // namespace zalvor
