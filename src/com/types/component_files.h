// The libraries that are registered with the system: a file for each, or a link to one, in the folder of components.
// The format of their types is told in type_reader.h; beside them a file says who serves them:
//
//     library: 'libcounter.so'                            // a component, beside the file or by its full path
//     command: ['/usr/bin/zalvor', '/home/ann/calc.zws']  // or a program that serves when it is started with
//     -Embedding
#pragma once

#include "com/types/tlib_model.h"

namespace zalvor {

std::string reg_components_folder(); // of the user; made if it isn't there

// What others may write could make us run any program. Such a file is passed over, and a component is not opened.
std::string reg_distrust(const std::string& path); // the file and why; empty: it can be trusted, or isn't there
std::string reg_distrusted_file();                 // one that is registered

// Null: it is passed over, or no such description.
tlib_library_ref reg_read_file(const std::string& path);
std::vector<tlib_library_ref> reg_libraries(); // all that are registered now

struct registered_class {
    tlib_library_ref library;
    std::u16string name;
    std::string id;
};
std::optional<registered_class> reg_find_class(const std::string& name_or_id); // names in any letter case

std::string com_id_of_name(std::u16string_view name); // for a class that has none: "{...}", always the same

} // namespace zalvor
