/*
 * Turns what an object keeps under prop::file into a name with an extension, sorts names by their
 * extension, and reads or replaces whole files. gui_object_file_name is the base:
 * gui_find_object_file calls it twice and asks the disk which of the two spellings to take. No
 * state is kept between calls, so each answer about the disk holds only for the moment it is
 * given.
 */
#include "gui/objects/object_files.h"

#include "codes/err.h"
#include "codes/messages/file_messages.h"
#include "gui/classes/codes/media_codes.h"
#include "memory/values/pockutil.h"
#include "runtime/files/file_io.h"
#include "runtime/files/replacement.h"
#include "runtime/text/name_text.h"

#include <algorithm>

namespace zalvor {

namespace {

// Folds A to Z only; other letters, such as É, stay as they are.
std::u32string in_lower_case(std::u32string_view name) {
    std::u32string lower(name);
    std::ranges::transform(lower, lower.begin(),
                           [](char32_t c) { return c >= U'A' && c <= U'Z' ? c - U'A' + U'a' : c; });
    return lower;
}

std::string path_of(std::u32string_view name) { return pock_to_utf8(temp_entry{pock_from_u32str(name)}.get()); }

} // namespace

gui_file_type gui_file_type_of_name(std::u32string_view name) {
    using enum gui_file_type;
    constexpr std::pair<std::u32string_view, gui_file_type> types[] = {
        {U".exe", library}, {U".dll", library}, {U".ocx", library},  {U".png", png},  {U".jpg", jpeg},
        {U".jpeg", jpeg},   {U".gif", gif},     {U".avi", avi},      {U".ico", icon}, {U".cur", cursor},
        {U".ani", cursor},  {U".bmp", bitmap},  {U".wmf", metafile},
    };
    // Only the ending counts: "A.JPG" gives jpeg, and so does a bare ".jpg".
    const std::u32string lower = in_lower_case(name);
    for (const auto& [extension, type] : types)
        if (lower.ends_with(extension)) return type;
    return name.empty() ? no_name : other;
}

std::u32string gui_object_file_name(object_number object, std::u32string_view usual_extension) {
    held file = gui_stored(object, prop::file);
    // Of a pair only the first item matters here, and ".dll" then replaces whatever extension the
    // caller proposed.
    if (file && file->is_nested()) {
        file = file->items()[0];
        usual_extension = U".dll";
    }
    if (!file || !file->is_character() || file->item_count() == 0) return {};
    std::u32string name = pock_to_u32(file.get());
    return name.append(text_extension_to_add(name, usual_extension));
}

std::u32string gui_find_object_file(object_number object, std::u32string_view usual_extension) {
    const std::u32string usual = gui_object_file_name(object, usual_extension);
    const std::u32string other = gui_object_file_name(object, in_lower_case(usual_extension));
    // With ".BMP" and a File of 'pic', "pic.bmp" is taken only if "pic.BMP" is missing. When
    // neither exists the usual name is returned, so the result does not prove that there is a
    // file.
    return !os_status(path_of(usual)) && os_status(path_of(other)) ? other : usual;
}

std::optional<std::string> gui_file_contents(std::u32string_view name) {
    const std::string path = path_of(name);
    const std::optional<file_status> status = os_status(path);
    // A missing file has no status and passes this test, to give nothing further on; a directory
    // signals an error instead.
    if (status && (status->kind != file_kind::regular || status->size > INT32_MAX))
        err_signal(err::domain, why::native_file_not_opened);
    const open_file file(os_open(path, open_for::reading));
    if (!status || !file) return {};
    std::string bytes(status->size, 0);
    // Cuts the string to what was really read. The maximum keeps a negative count from becoming a
    // huge size.
    bytes.resize(std::max<std::int64_t>(0, nf_read_all(file, bytes.data(), bytes.size())));
    return bytes;
}

bool gui_replace_file(std::u32string_view name, std::string_view bytes) {
    file_replacement file;
    // The order matters: commit is reached only after every byte has been written, so a short
    // write returns false without it.
    return file.begin(path_of(name)) && nf_write_all(file.file(), bytes.data(), bytes.size()) == std::ssize(bytes) &&
           file.commit();
}

} // namespace zalvor
