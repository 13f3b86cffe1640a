// Fixing a script. Its lines are scanned for what would upset everything else; all its spaces are made, so that they
// know each other; their bodies are read, and statements and initialisers run; each definition without errors takes
// its name; and what they replace is exchanged for them throughout the workspace.
#pragma once

#include "classes/statements/fix_cursor.h"
#include "spaces/levels.h"

#include <functional>

namespace zalvor {

struct fix_flags {
    bool quiet = false;
    bool collect = false;       // any number of definitions and functions; the answer is their names
    bool required_file = false; // names that have values keep them
    bool unbound = false;       // the outermost definition takes no name
    bool with_errors = false;   // a definition with errors is kept, though it makes no instances
    // If there is one, it decides about a script with errors in place of `with_errors`. It is asked once all has been
    // read and run, if the script can be kept at all. If it isn't kept, names get back the values that they had.
    std::function<bool()> asks_to_keep_errors = {};
    bool late_binding = true;    // a base or an :Include may be missing until the class is used
    bool link = true;            // what comes from a file keeps a link to it
    bool only_functions = false; // what is there keeps its values: no statement runs
};

struct script_source {
    script_lines lines;
    bool is_function = false;
    temp_entry record; // script_record

    // What only the floors above can do.
    std::function<void(std::u32string_view file)> require;
    std::function<void(const slot& function, word first_line, word line_count)> function_fixed;
};

// The outermost definition, or the names when they are collected, the latest first; one reference for the caller.
held oo_fix_script(script_source& source, const fix_flags& flags);

inline void (*oo_fix_reported)(const fix_report&) = nullptr; // hears of all errors and warnings of a script at its end

bool oo_fixing_class();
int oo_definitions_opened(const fix_cursor& at); // by the line at the cursor: 1, 0, or -1 when it ends one

void oo_fix_blank_line_number(std::u32string& line); // that a listing has put before it

} // namespace zalvor
