// What the targets share that give bytes to a reader: an interpreter with a small workspace and nobody to talk to.
#pragma once

#include "program/rtstart.h"
#include "session/io.h"
#include "zalvor.h"

#include <cstdlib>

inline bool start_interpreter() {
    static char name[] = "fuzz", size[] = "MAXWS=16M";
    static char* arguments[] = {name, size, nullptr};
    if (!zalvor::rt_init_once(2, arguments, ZALVOR_CONSOLE)) std::abort();
    zalvor::io_output_hook = [](std::u32string_view) {};
    return true;
}
