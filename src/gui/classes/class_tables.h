// Questions about GUI classes and their properties. No object and no workspace is needed to answer them.
#pragma once

#include "gui/classes/class_rows.h"

#include <optional>

namespace zalvor {

inline const gui_class_row& gui_row_of(gui_class of) { return gui_class_rows[unsigned(of)]; }
inline std::u16string_view gui_class_name(gui_class of) { return gui_row_of(of).name; }
inline record_kind gui_kind_of(gui_class of) { return gui_row_of(of).kind; } // but the record of Root has `root`
inline bool gui_is_graphic(gui_class of) { return gui_kind_of(of) == record_kind::graphic; }

inline unsigned gui_class_props(prop::code code, gui_class of) { return gui_row_of(of).properties.access[code]; }
inline bool gui_class_has(gui_class of, prop::code code) { return gui_class_props(code, of) != 0; }
inline bool gui_class_children(gui_class parent, gui_class child) { return gui_row_of(parent).children.has(child); }
inline const event_row& gui_class_methods(gui_class of) { return gui_row_of(of).methods; }
inline const event_row& gui_class_events(gui_class of) { return gui_row_of(of).events; }
bool gui_is_method_number(std::int32_t number); // of any class

std::optional<gui_class> gui_find_class(std::u16string_view name); // case is ignored

std::u16string_view gui_property_name(prop::code code); // empty: none has that code
extern const unsigned gui_property_count;               // the highest code of a property, plus 1
prop::code gui_modern_property(prop::code code);        // of an older synonym, FontObj for Font; else the code itself

// The code of that name, whatever its case, for which the class has one of the access bits. When asked, a name that no
// class knows is a DOMAIN ERROR.
enum class if_unknown : bool { answer_none, signal };
std::optional<prop::code> gui_find_property(std::u16string_view name, gui_class of, unsigned access,
                                            if_unknown unknown = if_unknown::answer_none);
std::optional<prop::code> gui_find_exact_property(std::u16string_view name, gui_class of); // case counts

} // namespace zalvor
