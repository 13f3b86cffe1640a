/*
 * Computes the fingerprint of a named file, or finds that of the interpreter's own library,
 * preferring a number noted in the library to reading it whole.
 */
#include "runtime/build_id.h"

#include "platform/process.h"
#include "platform/programs/elf_sections.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>

namespace zalvor {

namespace {

std::uint32_t fingerprint(const std::string& path) {
    if (std::error_code ignored; !std::filesystem::is_regular_file(path, ignored)) return 0; // a device may have no end
    constexpr std::size_t block_words = 1024;
    std::uint32_t sum = 0;
    for (std::ifstream file(path, std::ios::binary); file;) {
        // Zeroed for each block: a short last read leaves zeros behind it, which don't change the
        // exclusive or.
        std::uint32_t block[block_words] = {};
        file.read(reinterpret_cast<char*>(block), sizeof block);
        for (const std::uint32_t word : block) sum ^= word;
    }
    return sum;
}

std::uint32_t own_build() {
    constexpr int decimal = 10;
    const std::string interpreter = os_library_path();
    const open_file file(os_open(interpreter, open_for::reading));
    const std::string noted = file ? os_read_program_section(file, build_id_section) : "";
    // The section holds the number as decimal text; without it the library itself is read.
    return noted.empty() ? fingerprint(interpreter) : std::uint32_t(std::strtoul(noted.c_str(), nullptr, decimal));
}

} // namespace

std::uint32_t rt_build_id(const std::optional<std::string>& file) {
    if (file) return fingerprint(*file);
    // Worked out at the first call and kept.
    static const std::uint32_t own = own_build();
    return own;
}

} // namespace zalvor
