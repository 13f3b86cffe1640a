#!/usr/bin/env python3
"""Fails at an include that reaches a higher floor, at a door that nobody uses, and at two files of one name."""
import collections
import pathlib
import re
import sys

FLOORS = [  # from the ground up; folders that share a floor may include each other
    {"platform", "kernels", "codes"}, {"runtime", "numeric"}, {"memory"}, {"spaces"}, {"syntax"}, {"scalar"},
    {"arrays"}, {"core", "operators", "classes"}, {"session"}, {"system"}, {"data"}, {"files"}, {"native"}, {"parts"}, {"gui"},
    {"remote"}, {"dotnet", "com"}, {"ide"}, {"program"},
]

# The doors that lead upward: (who may use it, the header).
DOORS = [
    ("core/", "session/io.h"),  # the executor's one door to the session
    ("spaces/sysvars/quadvar.cpp", "core/errors/dmx.h"),  # values and frames that their owners look after
    ("spaces/stack.cpp", "core/functions/ctrl.h"),
    ("spaces/sysvars/quadvar.cpp", "core/functions/ctrl.h"),
    ("arrays/baserep.cpp", "core/"),  # these two call the executor
    ("arrays/select/selassi.cpp", "core/"),
    ("operators/fast/each_fast.cpp", "session/display/fmt.h"),  # ⍕¨
]


def floor_of(path):
    folder = path.split("/")[0]
    return next(level for level, folders in enumerate(FLOORS) if folder in folders)


def faults(source):
    files = sorted(path for path in source.rglob("*") if path.is_file())
    for name, count in collections.Counter(path.name for path in files).items():
        if count > 1:
            yield f"{name}: more than one file has this name"
    unused = {(user, door) for user, door in DOORS if (source / user).exists()}
    for path in files:
        name = path.relative_to(source).as_posix()
        for header in re.findall(r'^#include "(\w+/[^"]+)"', path.read_text(), re.MULTILINE):
            doors = {(user, door) for user, door in DOORS if name.startswith(user) and header.startswith(door)}
            unused -= doors
            if floor_of(header) > floor_of(name) and not doors:
                yield f"{name} includes {header}, which stands on a higher floor"
    for user, door in unused:
        yield f"{user} no longer includes {door}: take the door out of the list"


found = list(faults(pathlib.Path(__file__).resolve().parents[2] / "src"))
print(*found, f"{int(not found)} passed, {len(found)} failed", sep="\n")
sys.exit(bool(found))
