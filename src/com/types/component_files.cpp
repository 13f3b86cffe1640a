/*
 * Reads descriptions of libraries from the .tlb files in a folder of the user's, and finds classes
 * in them by name or id. Nothing is kept between calls, so each search reads the files again and
 * sees changes at once. A file that can't be used is passed over, and the first reason is left in
 * `fault`. Ids for interfaces are derived here too, from their names alone.
 */
#include "com/types/component_files.h"

#include "com/types/trusted_files.h"
#include "com/types/type_reader.h"
#include "platform/folders.h"
#include "platform/paths.h"
#include "platform/process.h"
#include "runtime/files/user_files.h"
#include "runtime/text/text.h"
#include "runtime/text/utf.h"

#include <algorithm>
#include <cstdio>

namespace zalvor {

namespace {

constexpr std::string_view file_ending = ".tlb";
// In bytes, 16,777,216. A longer file is refused before memory is taken for its text.
constexpr std::int64_t longest_file = 16 << 20;

} // namespace

std::string reg_components_folder() {
    const std::string own = rt_user_files_folder();
    if (own.empty()) return {};
    const std::string folder = own + "/components";
    os_make_folder(folder);
    return folder;
}

// Null if the file can't be used. `fault` may be null, and a reason that it already holds isn't
// overwritten, so one string can serve for many files.
tlib_library_ref reg_read_file(const std::string& path, std::string* fault) {
    const auto pass_over = [&](const std::string& reason) {
        if (fault && fault->empty()) *fault = reason;
        return nullptr;
    };
    if (const std::string reason = reg_distrust(path); !reason.empty()) return pass_over(reason);
    // The program and the help file are looked for beside the real file, not beside a link to it.
    const std::optional<std::string> real = os_follow_links(path);
    const open_file file(real ? os_open(*real, open_for::reading) : -1);
    const std::optional<file_details> about = file ? os_describe(int(file)) : std::nullopt;
    if (!about) return pass_over(path + ": " + os_error_text(os_error()));
    if (about->size > longest_file) return pass_over(*real + " is too long");
    std::string text(std::size_t(about->size), '\0');
    // Cuts the text to what was really read; a failed read, which is negative, leaves it empty.
    text.resize(std::size_t(std::max<std::int64_t>(os_read_at(file, text.data(), text.size(), 0), 0)));
    std::u16string mistake;
    const std::shared_ptr<tlib_library> library = tlib_read_text(text, mistake);
    if (!library) return pass_over(*real + ": " + utf8_from_utf16(mistake));
    library->path = *real;
    std::string& component = library->program.library;
    const std::string beside = os_folder_of(*real) + component;
    if (!component.empty() && os_describe(beside)) component = beside; // else it is looked for as any library is
    std::u16string& help = library->help_file;
    if (!help.empty() && !help.starts_with(u'/')) help = utf16_from_utf8(os_folder_of(*real)) + help;
    return library;
}

std::vector<tlib_library_ref> reg_libraries(std::string* fault) {
    const std::string folder = reg_components_folder();
    std::vector<std::string> names = os_list_folder(folder);
    // Gives a fixed order, so of two classes with the same name the one in the first file by name
    // is found.
    std::ranges::sort(names);
    std::vector<tlib_library_ref> all;
    for (const std::string& name : names)
        if (name.ends_with(file_ending))
            if (tlib_library_ref library = reg_read_file(folder + "/" + name, fault)) all.push_back(std::move(library));
    return all;
}

// All files are read before the search, so `fault` may hold a reason even when a class is found.
std::optional<registered_class> reg_find_class(const std::string& name_or_id, std::string* fault) {
    const std::u16string wanted = utf16_from_utf8(name_or_id);
    for (const tlib_library_ref& library : reg_libraries(fault))
        for (const tlib_coclass& one : library->classes) {
            if (rt_wcsicmp(one.name, wanted) == 0 || rt_wcsicmp(utf16_from_utf8(one.id), wanted) == 0)
                return registered_class{library, one.name, one.id};
        }
    return {};
}

// The same name gives the same id in any run, which query relies on. Upper and lower case give
// different ids, as the bytes are hashed.
std::string com_id_of_name(std::u16string_view name) {
    constexpr std::uint64_t seeds[] = {0xcbf29ce484222325, 0x84222325cbf29ce4}, prime = 0x100000001b3; // FNV-1a
    std::uint64_t halves[2];
    for (unsigned half = 0; half < 2; ++half) {
        halves[half] = seeds[half];
        for (const char c : utf8_from_utf16(name)) halves[half] = (halves[half] ^ std::uint8_t(c)) * prime;
    }
    constexpr std::uint64_t version_mask = 0xFFFFFFFFFFFF0FFF, version = 0x8000, // made by a rule of our own
        variant_mask = 0x3FFFFFFFFFFFFFFF, variant = 0x8000000000000000;
    // Sets the digits that tell the kind of id: a third group of 3ABC becomes 8ABC, and a fourth
    // of F123 becomes B123.
    halves[0] = (halves[0] & version_mask) | version;
    halves[1] = (halves[1] & variant_mask) | variant;
    const auto part = [&](unsigned half, unsigned shift) { return unsigned(halves[half] >> shift & 0xFFFF); };
    char text[sizeof "{00000000-0000-0000-0000-000000000000}"];
    std::snprintf(text, sizeof text, "{%08X-%04X-%04X-%04X-%012llX}", unsigned(halves[0] >> 32), part(0, 16),
                  part(0, 0), part(1, 48), static_cast<unsigned long long>(halves[1] & 0xFFFFFFFFFFFF));
    return text;
}

} // namespace zalvor
