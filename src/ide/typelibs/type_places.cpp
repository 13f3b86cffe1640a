/*
 * Turns a path from the explorer's tree into the library, class, enum or interface it names,
 * eating the path from the left and matching each piece against the loaded libraries. A path that
 * doesn't begin with "TypeLibs" is resolved as a workspace object and its member instead. A piece
 * that isn't found ends the search and leaves the remaining fields empty, so callers must test the
 * fields they use. Registered libraries are found differently, by comparing the end of the path
 * with a text built for each of them.
 */
#include "ide/typelibs/type_places.h"

#include "com/client/ole_client_class.h"
#include "com/types/component_files.h"
#include "com/types/loaded_libraries.h"
#include "gui/objects/object_names.h"
#include "ide/workspace_view/workspace_view.h"
#include "runtime/text/utf.h"

#include <algorithm>

namespace zalvor {

namespace {

class path_reader { // names may contain the separator
  public:
    explicit path_reader(std::u16string_view path) : rest(path) {}

    // Eats the name and the separator behind it. At the end of the path there is no separator,
    // hence the min: "Enums/Colour" leaves "Colour", and taking "Colour" then removes 6
    // characters, not 7.
    bool take(std::u16string_view name) {
        if (!leads_to(name)) return false;
        rest.remove_prefix(std::min(name.size() + 1, rest.size()));
        return true;
    }
    // The longest match wins because a shorter name may be the start of another: for "A/B/Enums",
    // both "A" and "A/B" fit, and "A/B" is taken. The result points into the list, or is null with
    // the path left as it was.
    template <class List> auto take_one(const List& all) -> decltype(&*all.begin()) {
        decltype(&*all.begin()) longest = nullptr;
        for (const auto& one : all)
            if (leads_to(name_of(one)) && (!longest || name_of(one).size() > name_of(*longest).size())) longest = &one;
        if (longest) take(name_of(*longest));
        return longest;
    }

    std::u16string_view rest;

  private:
    static const std::u16string& name_of(const auto& one) { return one.name; }
    static const std::u16string& name_of(const tlib_library_ref& one) { return one->name; }
    static const std::u16string& name_of(const tlib_interface* one) { return one->name; }

    bool leads_to(std::u16string_view name) const {
        return rest.starts_with(name) && (rest.size() == name.size() || rest[name.size()] == u'/');
    }
};

// "#.a.c/Add": the object that the longest part of it names, and a member.
type_place place_in_object(std::u16string path) {
    type_place place;
    std::ranges::replace(path, u'/', u'.');
    expl_in_workspace(name_scope::global, [&] {
        // Tries the whole path, then cuts at one dot after another from the right. "#.a.c.Add" is
        // no object, so "#.a.c" is tried next and "Add" becomes the member; if the whole path is
        // the object, the member is empty.
        for (std::size_t end = path.size(); end != path.npos && end > 0; end = path.rfind(u'.', end - 1)) {
            const ole_client* const client = ole_client_of(pock_lookup_object_name(path.substr(0, end)));
            if (!client) continue;
            place.members = client->interface;
            place.member = path.substr(std::min(end + 1, path.size()));
            return;
        }
    });
    return place;
}

} // namespace

type_place tlib_place_of(std::u16string_view path) {
    path_reader way(path);
    if (!way.take(u"TypeLibs")) return place_in_object(std::u16string(path));
    type_place place;
    const tlib_library_ref* const library = way.take(u"Loaded Libraries") ? way.take_one(tlib_loaded_list()) : nullptr;
    if (!library) return place;
    place.library = *library;
    const tlib_library& in = *place.library;
    const tlib_interface* members = nullptr;
    const auto one_of = [&](const std::vector<const tlib_interface*>& linked) {
        const tlib_interface* const* const found = way.take_one(linked);
        return found ? *found : nullptr;
    };
    if (way.take(u"Enums")) {
        place.constants = way.take_one(in.enums);
    } else if (way.take(u"Objects")) {
        members = way.take_one(in.interfaces);
    } else if (way.take(u"Event Sets")) {
        members = way.take_one(in.events);
    } else if (way.take(u"Object CoClasses")) {
        place.coclass = way.take_one(in.classes);
        if (place.coclass && way.take(u"Interfaces"))
            members = one_of(place.coclass->interfaces);
        else if (place.coclass && way.take(u"Event Sets"))
            members = one_of(place.coclass->events);
    }
    if (!members) return place;
    // Shares ownership of the library while pointing at the interface inside it, so the members
    // stay valid even if only this pointer is kept. The class and enum pointers rely on
    // place.library instead.
    place.members = {place.library, members};
    for (const std::u16string_view group : {u"Methods", u"Properties", u"Events"})
        if (way.take(group)) break;
    place.member = way.rest;
    return place;
}

std::u32string tlib_registered_text(const tlib_library& library) {
    const auto digits = [](int number) { return utf32_digits(number); };
    return utf32_from_utf16(library.name) + U". (Version:" + digits(library.major) + U"." + digits(library.minor) +
           U",Locale:" + digits(library.locale) + U")";
}

tlib_library_ref tlib_registered_by_text(std::u16string_view path) {
    const std::u32string text = utf32_from_utf16(path);
    // The slash in front keeps a library called "counters" from matching a path that ends in "Acme
    // counters" with the same version and locale.
    for (const tlib_library_ref& one : reg_libraries())
        if (text.ends_with(U"/" + tlib_registered_text(*one))) return one;
    return {};
}

} // namespace zalvor
