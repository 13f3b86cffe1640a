#include "runtime/build_id.h"

#include "platform/process.h"

#include <filesystem>
#include <fstream>

namespace zalvor {

namespace {

std::uint32_t fingerprint(const std::string& path) {
    if (std::error_code ignored; !std::filesystem::is_regular_file(path, ignored)) return 0; // a device may have no end
    constexpr std::size_t block_words = 1024;
    std::uint32_t sum = 0;
    for (std::ifstream file(path, std::ios::binary); file;) {
        std::uint32_t block[block_words] = {};
        file.read(reinterpret_cast<char*>(block), sizeof block);
        for (const std::uint32_t word : block) sum ^= word;
    }
    return sum;
}

} // namespace

std::uint32_t rt_build_id(const std::optional<std::string>& file) {
    if (file) return fingerprint(*file);
    static const std::uint32_t own = fingerprint(os_library_path());
    return own;
}

} // namespace zalvor
