// The libraries that are registered with the system: a file for each, or a link to one, in the folder of components.
// The format of their types is told in type_reader.h; beside them a file says who serves them:
//
//     library: 'libcounter.so'                            // a component, beside the file or by its full path
//     command: ['/usr/bin/zalvor', '/home/ann/calc.zws']  // or a program, started with -Embedding
#pragma once

#include "com/types/tlib_model.h"

namespace zalvor {

std::string reg_components_folder(); // of the user; made if it isn't there

// Null: it isn't there, or is passed over, since others may change it or it is no such description. The fault, if it
// is still empty, says why.
tlib_library_ref reg_read_file(const std::string& path, std::string* fault = nullptr);
std::vector<tlib_library_ref> reg_libraries(std::string* fault = nullptr); // all that are registered now

struct registered_class {
    tlib_library_ref library;
    std::u16string name;
    std::string id;
};
// Names in any letter case. The fault is that of a file which was passed over: perhaps it is the one with the class.
std::optional<registered_class> reg_find_class(const std::string& name_or_id, std::string* fault = nullptr);

std::string com_id_of_name(std::u16string_view name); // for a class that has none: "{...}", always the same

} // namespace zalvor
