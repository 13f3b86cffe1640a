// What a name of ⎕NA is bound to while the process runs: a function, and the library that it is in.
#pragma once

#include "native/na_program.h"
#include "platform/programs/library.h"

namespace zalvor {

struct na_library_record { // lives as long as some function of the library is bound, or runs
    os_library module;
    std::u16string name;
    // The library's own, for arrays that it has allocated and given to us. Null: it has none.
    void (*free_result)(void* block) = nullptr;
    bool has_interface = false; // it was given the table of the interpreter's functions
};

struct na_binding {
    na_program program;
    std::shared_ptr<na_library_record> library;
    foreign_function address = nullptr;
    bool faults_are_errors = false; // when it crashes, APL code gets an error
    bool keeps_to_itself = false;   // it has no way to call APL code, and no thread waits for it
};

} // namespace zalvor
