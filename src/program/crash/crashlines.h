// The readable report at the end of a core file.
#pragma once

#include <cstdint>
#include <string>

namespace zalvor {

struct fatal_fault {
    std::uint32_t number;
    std::string message;
    int signal = 0; // of a machine exception, and the address that it met
    const void* address = nullptr;
};
void crash_write_report(int file, const fatal_fault& fault);

struct files_left {
    std::string core, texts; // see ide/documents/files/kept_texts.h; empty: there is none
};
// What its user reads: what has happened where, and behind a form feed the stack.
void crash_write_summary(int file, const fatal_fault& fault, const files_left& left);

} // namespace zalvor
