/*
 * Turns the fixed tables of GUI classes into values that a program can read. For one class, the
 * name functions walk the table rows or event rows, drop what may not be shown and collect a
 * name_list, which gui_name_vector makes into a held value. For all classes at once, the vectors
 * of names and the access matrix belong together by position: property i and class j label row i
 * and column j. Nothing is kept between calls.
 */
#include "gui/classes/class_lists.h"

#include "gui/classes/event_names.h"
#include "memory/values/nested_vector.h"
#include "memory/values/pockutil.h"
#include "runtime/text/text.h"
#include "runtime/version.h"

namespace zalvor {
namespace {

name_list listed_names(const event_row& row, std::u16string_view prefix) {
    name_list names;
    for (const gui_event::number number : row)
        if (evt_is_listed(number)) names.push_back(std::u16string(prefix).append(gui_event_name(number)));
    return names;
}

template <class Code> held all_names(unsigned count, std::u16string_view (*name_of)(Code)) {
    return pock_vector_of(count, [&](word code) { return pock_from_wstr(name_of(Code(code))); });
}

held access_matrix() {
    pocket* const matrix = pock_new_matrix(element_type::int8, gui_property_count, gui_class_count);
    // The cells are written one after another, row by row, so properties must stay the outer loop
    // and classes the inner one.
    std::uint8_t* cell = matrix->data();
    for (unsigned code = 0; code < gui_property_count; ++code)
        for (const gui_class_row& row : gui_class_rows) *cell++ = row.properties.access[code];
    return matrix;
}

} // namespace

name_list gui_prop_names(gui_class of) {
    name_list names;
    for (unsigned code = 0; code < gui_property_count; ++code) {
        // No access bits means that the class lacks the property; unused codes between properties
        // drop out here too.
        const unsigned access = gui_class_props(prop::code(code), of);
        if (access && !(access & access_bit::hidden)) names.emplace_back(gui_property_name(prop::code(code)));
    }
    return names;
}

name_list gui_child_names(gui_class of) {
    name_list names;
    // Names come in the order of the table, whatever order a row lists its children in. NameSpace
    // is left out even where a row allows it.
    for (const gui_class_row& child : gui_class_rows)
        if (child.code != gui_class::name_space && gui_class_children(of, child.code)) names.emplace_back(child.name);
    return names;
}

name_list evt_method_names(gui_class of) { return listed_names(gui_class_methods(of), {}); }
name_list evt_event_names(gui_class of, std::u16string_view prefix) {
    return listed_names(gui_class_events(of), prefix);
}

held gui_name_vector(const name_list& names) { return pock_from_texts(names); }

std::optional<prop::code> gui_find_property_arg(held name, gui_class of, unsigned access, if_unknown unknown) {
    if (!name.is_pocket() || !name->is_character() || name->rank() > 1) return {};
    return gui_find_property(pock_to_u16(name.get()), of, access, unknown);
}

held gui_apl_version() {
    const std::u16string version = rt_qprintf(u"%i.%i.%i.0", version_major, version_minor, version_revision);
    return gui_name_vector({u"Linux-64", version, u"W", u"DLL"}); // at the end the kinds of licence and program
}

held evt_all_events() {
    const auto events = gui_events_table();
    return pock_vector_of(events.size(), [&](word i) {
        return pock_strand([&] { return pock_from_int(events[i].number); },
                           [&] { return pock_from_wstr(events[i].name); });
    });
}

held gui_metadata_tables() {
    return pock_strand([] { return all_names(gui_property_count, gui_property_name); },
                       [] { return all_names(gui_class_count, gui_class_name); }, access_matrix);
}

} // namespace zalvor
