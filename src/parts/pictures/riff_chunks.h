// The chunks of a RIFF file: an animated cursor, or a clip. Each has a name, a length and a body.
#pragma once

#include <cstdint>
#include <cstring>
#include <optional>
#include <string_view>

namespace zalvor::riff {

constexpr std::size_t name_length = 4, head_length = name_length + sizeof(std::uint32_t);

inline std::uint32_t number_at(std::string_view bytes, std::size_t offset) { // 0 beyond them
    std::uint32_t number = 0;
    if (offset + sizeof number <= bytes.size()) std::memcpy(&number, bytes.data() + offset, sizeof number);
    return number;
}

struct chunk {
    std::string_view name, body;

    bool is_list_of(std::string_view kind) const { return name == "LIST" && body.starts_with(kind); }
    std::size_t length() const { return head_length + body.size() + body.size() % 2; }
};

inline std::optional<chunk> first_chunk(std::string_view bytes) { // nothing: it is cut
    const std::size_t length = number_at(bytes, name_length);
    if (head_length + length > bytes.size()) return {};
    return chunk{bytes.substr(0, name_length), bytes.substr(head_length, length)};
}

} // namespace zalvor::riff
