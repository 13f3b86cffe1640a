/*
 * Answers questions about classes and properties by name or number, from the constant rows of the
 * class table. Two indexes, one of classes and one of properties, are each built at the first
 * look-up and kept from then on. One property name can match several codes, so the property
 * finders walk the matches and let the class's access bits choose.
 */
#include "gui/classes/class_tables.h"

#include "codes/err.h"
#include "codes/messages/object_messages.h"
#include "gui/classes/codes/media_codes.h"
#include "gui/classes/codes/window_codes.h"
#include "gui/classes/name_index.h"

namespace zalvor {
namespace {

template <class Code> name_index<Code> index_of(unsigned count, std::u16string_view (*name_of)(Code)) {
    std::vector<typename name_index<Code>::row> rows;
    // A code without a name is a gap in the numbering; if indexed, an empty name would find it.
    for (unsigned code = 0; code < count; ++code)
        if (!name_of(Code(code)).empty()) rows.push_back({name_of(Code(code)), Code(code)});
    return name_index<Code>(std::move(rows));
}

auto properties_named(std::u16string_view name) {
    static const auto index = index_of(gui_property_count, gui_property_name);
    return index.named(name);
}

} // namespace

bool gui_is_method_number(std::int32_t number) {
    return std::ranges::any_of(gui_class_rows, [&](const gui_class_row& row) { return row.methods.has(number); });
}

std::optional<gui_class> gui_find_class(std::u16string_view name) {
    static const auto index = index_of(gui_class_count, gui_class_name);
    const auto found = index.named(name);
    return found.empty() ? std::nullopt : std::optional(found.front().code);
}

// No result is itself an older synonym, so a second call changes nothing.
prop::code gui_modern_property(prop::code code) {
    switch (code) {
    case prop::font: return prop::font_obj;
    case prop::icon: return prop::icon_obj;
    case prop::cursor: return prop::cursor_obj;
    case prop::bitmap: return prop::picture;
    case prop::clipboard_bitmap: return prop::clipboard_picture;
    case prop::metafile: return prop::metafile_obj;
    case prop::image_list: return prop::image_list_obj;
    case prop::three_d: return prop::edge_style;
    default: return code;
    }
}

// One shared bit is enough. With givable (1 | 8 = 9), access 12 passes on 8, but access 2 gives
// nothing.
std::optional<prop::code> gui_find_property(std::u16string_view name, gui_class of, unsigned access,
                                            if_unknown unknown) {
    const auto found = properties_named(name);
    if (found.empty() && unknown == if_unknown::signal)
        err_signal(err::domain, why::invalid_gui_property_name, std::u16string(name));
    for (const auto& row : found)
        if (gui_class_props(row.code, of) & access) return row.code;
    return {};
}

std::optional<prop::code> gui_find_exact_property(std::u16string_view name, gui_class of) {
    // The index ignores case, so the spelling is compared again here.
    for (const auto& row : properties_named(name))
        if (row.name == name && gui_class_has(of, row.code)) return row.code;
    return {};
}

} // namespace zalvor
