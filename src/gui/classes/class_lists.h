// What programs see of the GUI classes: the lists of a class's members, and the tables as a whole.
#pragma once

#include "gui/classes/class_tables.h"
#include "memory/regs.h"

#include <string>
#include <vector>

namespace zalvor {

using name_list = std::vector<std::u16string>;

// Without what is hidden or internal.
name_list gui_prop_names(gui_class of);
name_list gui_child_names(gui_class of);
name_list evt_method_names(gui_class of);
name_list evt_event_names(gui_class of, std::u16string_view prefix = {});

held gui_name_vector(const name_list& names);
inline held gui_prop_list(gui_class of) { return gui_name_vector(gui_prop_names(of)); }
inline held gui_child_list(gui_class of) { return gui_name_vector(gui_child_names(of)); }
inline held gui_method_list(gui_class of) { return gui_name_vector(evt_method_names(of)); }
inline held gui_event_list(gui_class of) { return gui_name_vector(evt_event_names(of)); }

// As gui_find_property. What is no character scalar or vector names nothing.
std::optional<prop::code> gui_find_property_arg(held name, gui_class of, unsigned access,
                                                if_unknown unknown = if_unknown::answer_none);

held gui_apl_version();
held evt_all_events();      // the number and the name of each
held gui_metadata_tables(); // the names of properties, those of classes, and the matrix of their access bits

} // namespace zalvor
