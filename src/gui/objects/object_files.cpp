#include "gui/objects/object_files.h"

#include "memory/values/pockutil.h"
#include "runtime/text/name_text.h"

#include <algorithm>

namespace zalvor {

gui_file_type gui_file_type_of_name(std::u32string_view name) {
    using enum gui_file_type;
    constexpr std::pair<std::u32string_view, gui_file_type> types[] = {
        {U".exe", library}, {U".dll", library}, {U".ocx", library},  {U".png", png},  {U".jpg", jpeg},
        {U".jpeg", jpeg},   {U".gif", gif},     {U".avi", avi},      {U".ico", icon}, {U".cur", cursor},
        {U".ani", cursor},  {U".bmp", bitmap},  {U".wmf", metafile},
    };
    std::u32string lower(name);
    std::ranges::transform(lower, lower.begin(),
                           [](char32_t c) { return c >= U'A' && c <= U'Z' ? c - U'A' + U'a' : c; });
    for (const auto& [extension, type] : types)
        if (lower.ends_with(extension)) return type;
    return name.empty() ? no_name : other;
}

std::u32string gui_object_file_name(object_number object, std::u32string_view usual_extension) {
    held file = gui_stored(object, prop::file);
    if (file && file->is_nested()) {
        file = file->items()[0];
        usual_extension = U".dll";
    }
    if (!file || !file->is_character() || file->item_count() == 0) return {};
    std::u32string name = pock_to_u32(file.get());
    return name.append(text_extension_to_add(name, usual_extension));
}

} // namespace zalvor
