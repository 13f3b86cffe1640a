// ⎕NA: a name comes to stand for a function of a shared library.
//
// The workspace holds only the declaration and a key. Address, program and library are the process's and are found by
// that key; an association whose key finds nothing, as after a load, binds itself again when it is called.
#pragma once

#include "core/doors/external.h"
#include "native/na_program.h"
#include "platform/programs/library.h"

namespace zalvor {

struct na_library_record { // lives as long as some function of the library is bound, or runs
    os_library module;
    std::u16string name;
    void (*free_result)(void* block) = nullptr;
    bool has_interface = false; // it was given the table of the interpreter's functions
};

struct na_binding {
    na_program program;
    std::shared_ptr<na_library_record> library;
    foreign_function address = nullptr;
    bool faults_are_errors = false;
    bool keeps_to_itself = false; // it has no way to call APL code, and no thread waits for it
};

action na_associate();
std::shared_ptr<const na_binding> na_binding_of(const na_assoc* association);
action na_list_libraries();

} // namespace zalvor
