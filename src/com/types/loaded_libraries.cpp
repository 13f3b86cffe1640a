#include "com/types/loaded_libraries.h"

#include "runtime/text/text.h"
#include "runtime/text/utf.h"

#include <algorithm>

namespace zalvor {

namespace {

std::vector<tlib_library_ref>& loaded = *new std::vector<tlib_library_ref>;

void ensure_unknown_types() {
    const auto is_it = [](const tlib_library_ref& one) { return tlib_is_unknown_types(*one); };
    if (std::ranges::any_of(loaded, is_it)) return;
    const auto made = std::make_shared<tlib_library>();
    made->name = u"Unknown Types";
    made->id = "{2FC63BCB-E45E-4C5F-88FB-151EC1EAB457}";
    loaded.insert(loaded.begin(), made);
}

auto place_of(const tlib_library& like) {
    return std::ranges::find_if(loaded, [&](const tlib_library_ref& one) {
        return one->id == like.id && one->major == like.major && one->minor == like.minor;
    });
}

bool is_named(std::u16string_view name, const std::string& id, std::u16string_view wanted) {
    return wanted.starts_with(u'{') ? rt_wcsicmp(utf16_from_utf8(id), wanted) == 0 : name == wanted;
}

} // namespace

const std::vector<tlib_library_ref>& tlib_loaded_list() { return loaded; }

tlib_library_ref tlib_find_or_load(tlib_library_ref read) {
    ensure_unknown_types();
    if (const auto known = place_of(*read); known != loaded.end()) return *known;
    loaded.insert(loaded.begin(), read);
    return read;
}

void tlib_load_latest(const tlib_library_ref& told) {
    if (const auto known = place_of(*told); known != loaded.end())
        *known = told;
    else
        tlib_find_or_load(told);
}

tlib_library_ref tlib_find_loaded(std::u16string_view name_or_id) {
    for (const tlib_library_ref& one : loaded)
        if (is_named(one->name, one->id, name_or_id)) return one;
    return {};
}

bool tlib_is_in_use(const tlib_library_ref& library) {
    constexpr long by_list_and_caller = 2;
    return library.use_count() > by_list_and_caller;
}

void tlib_unload(const tlib_library_ref& library) { std::erase(loaded, library); }

bool tlib_is_unknown_types(const tlib_library& library) {
    return library.id == "{2FC63BCB-E45E-4C5F-88FB-151EC1EAB457}";
}

const tlib_interface* tlib_find_interface(const tlib_library& library, std::u16string_view name_or_id) {
    for (const tlib_coclass& one : library.classes)
        if (is_named(one.name, one.id, name_or_id)) return one.interfaces.empty() ? nullptr : one.interfaces.front();
    for (const tlib_interface& one : library.interfaces)
        if (is_named(one.name, one.id, name_or_id)) return &one;
    return nullptr;
}

tlib_library_ref tlib_owner_library(const tlib_interface* interface) {
    for (const tlib_library_ref& library : loaded)
        for (const tlib_interface& one : library->interfaces)
            if (&one == interface) return library;
    return {};
}

void tlib_ws_event(ws_event event) {
    if (event == ws_event::teardown) loaded.clear();
}

} // namespace zalvor
