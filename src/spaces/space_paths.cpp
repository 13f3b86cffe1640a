/*
 * Treats dotted names as text: a path is reduced segment by segment, an entry's name is put behind
 * that of the space owning it, and the current space's name is cut off the front.
 */
#include "spaces/space_paths.h"

#include "spaces/space.h"

namespace zalvor {

std::u16string ns_normalise_path(std::u16string_view path) {
    std::vector<std::u16string> kept;
    for (const std::u16string& segment : ns_split_path(path)) {
        const path_segment kind = ns_segment_kind(segment);
        // With nothing kept, the list counts as ending in ##, so leading parents stay: ##.##.a is
        // unchanged, while a.##.b gives b and #.## gives #.
        const path_segment before = kept.empty() ? path_segment::parent : ns_segment_kind(kept.back());
        if (kind == path_segment::root || kind == path_segment::session)
            kept = {kind == path_segment::root ? u"#" : u"⎕SE"};
        else if (kind != path_segment::parent || before == path_segment::parent)
            kept.push_back(segment);
        else if (before != path_segment::root && before != path_segment::session)
            kept.pop_back();
    }
    std::u16string plain;
    for (const std::u16string& segment : kept) plain += (plain.empty() ? u"" : u".") + segment;
    return plain;
}

std::u16string ns_qualified_name_of(symtab_entry* entry) {
    return ns_full_name(ns_owner_space(entry)).append(u".").append(entry->text());
}

bool ns_make_name_relative(std::u16string& name) {
    // The dot belongs to the prefix: within #.a, the name #.ab.c is left alone.
    const std::u16string here = ns_full_name(reg.current_space.as<space_record>()) + u'.';
    if (!name.starts_with(here)) return false;
    name.erase(0, here.size());
    return true;
}

} // namespace zalvor
