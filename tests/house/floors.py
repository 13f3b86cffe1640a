#!/usr/bin/env python3
"""Holds the floors of src/: an include, or a call, leads to the same floor or a lower one.

Fails at each that leads upward through none of the doors below, at a door that nobody uses, at two files of one name,
and at a folder that uses what uses it: each is to be understood without its neighbours. Calls are read from the library
in build/release, if there is one: a routine may be declared low and stand high. A folder with more modules than one
takes in at a glance fails, too.
"""
import collections
import graphlib
import pathlib
import re
import subprocess
import sys

TOP = pathlib.Path(__file__).resolve().parents[2]
SOURCE = TOP / "src"
BUILD = TOP / "build/release"
LIBRARY = BUILD / "libzalvor_core.a"

FLOORS = [  # from the ground up; folders that share a floor may include each other
    {"platform", "kernels", "codes"}, {"runtime", "numeric"}, {"memory"}, {"spaces"}, {"syntax"}, {"scalar"},
    {"arrays"}, {"core", "operators", "classes"}, {"session"}, {"system"}, {"data"}, {"files"}, {"native"}, {"parts"},
    {"gui"}, {"remote"}, {"dotnet", "com"}, {"ide"}, {"program"},
]
STOREYS = {  # the folders of one floor, likewise; but here those that share a line don't know each other
    "gui": [
        "classes", "objects", "places properties", "events", "making printing", "fonts graphics",
        "clipboard methods windows", "shapes splitters", "dragging", "input", "common menus",
        "bars boxes docking fields screens", "controls rich tabs toolbars views", "forms pickers", "grid web",
    ],
    "ide": [
        "source workspace_view", "documents", "dialogs", "binding colours tree", "panes refactoring", "session",
        "find help options properties status", "language_bar printing tracer", "debugger objects remote",
        "editor event_viewer find_objects typelibs", "explorer", "frame preview",
    ],
}

MOST_MODULES = 15

# The doors that lead upward: (who may use it, the header).
DOORS = [
    ("core/", "session/io.h"),  # the executor's one door to the session
    ("arrays/numbers/baserep.cpp", "core/exec.h"),  # these two call the executor
    ("arrays/select/selassi.cpp", "core/exec.h"), ("arrays/select/selassi.cpp", "core/parse.h"),
    ("arrays/select/selassi.cpp", "core/assign.h"),
    ("operators/fast/each_fast.cpp", "session/display/fmt.h"),  # ⍕¨
]

# Where routines are declared that a higher floor defines; the tables of the program may define any.
HOOK_HEADERS = ["codes/handlers.h", "runtime/syserror.h", "gui/properties/values/array_forms.h",
                *(f"spaces/doors/{path.name}" for path in (SOURCE / "spaces/doors").iterdir())]
HOOKS = {  # and those that are declared elsewhere
    "exec_immediate_loop", "exec_leave_suspension",  # the session's loop
    "evt_modes_kept_in",  # of a thread that ends in a callback
    "sym_describe_shared_variable",
    "net_export_bound_file",  # one of the kinds of bound files
    "ole_register_out_of_process",  # another one
    "ns_clone_class", "ns_clone_definitions",  # as from a saved workspace
    "ns_scripts_agree", "tfn_lines_after_edit",  # they read texts
}


def floor_of(path):
    return next(level for level, folders in enumerate(FLOORS) if path.split("/")[0] in folders)


def storey_of(path):
    floor, folder = path.split("/")[:2]
    storeys = [level for level, folders in enumerate(STOREYS[floor]) if folder in folders.split()]
    return storeys[0] if storeys else sys.exit(f"src/{floor}/{folder}/ is new: give it a place in STOREYS")


def leads_up(user, header):
    if floor_of(header) != floor_of(user):
        return floor_of(header) > floor_of(user)
    (floor, folder), (other_floor, other_folder) = user.split("/")[:2], header.split("/")[:2]
    if floor != other_floor or folder == other_folder or floor not in STOREYS:
        return False
    return storey_of(header) >= storey_of(user)


def doubled_names(files):
    for name, count in collections.Counter(path.name for path in files).items():
        if count > 1 and name != "README.md":
            yield f"{name}: more than one file has this name"


def includes(path):
    return re.findall(r'^#include "(\w+/[^"]+)"', path.read_text(), re.MULTILINE)


def wrong_includes(files):
    unused = {(user, door) for user, door in DOORS if (SOURCE / user).exists()}
    for path in files:
        name = path.relative_to(SOURCE).as_posix()
        for header in includes(path):
            if leads_up(name, header):
                doors = {(user, door) for user, door in DOORS if name.startswith(user) and header.startswith(door)}
                unused -= doors
                if not doors:
                    yield f"{name} includes {header}, which stands on a higher floor"
    for user, door in unused:
        yield f"{user} no longer includes {door}: take the door out of the list"


def way_back(folder, uses):
    """The modules from one in the folder through others beside it and back; none, if no way leads back."""
    inside, beside = f"{folder}/", f"{folder.rpartition('/')[0]}/"
    ways = collections.deque([module] for module in uses if module.startswith(inside))
    met = set()
    while ways:
        way = ways.popleft()
        for module in uses[way[-1]]:
            if module.startswith(inside):
                if len(way) > 1:
                    return [*way, module]
            elif module.startswith(beside) and module not in met:
                met.add(module)
                ways.append([*way, module])
    return []


def tangled_folders(files):
    uses = {}  # by module: its header and its source are one
    for path in files:
        name = path.relative_to(SOURCE).with_suffix("").as_posix()
        uses.setdefault(name, set()).update(header.rpartition(".")[0] for header in includes(path))
    for folder in sorted({path.parent.relative_to(SOURCE).as_posix() for path in files}):
        if "/" in folder and (way := way_back(folder, uses)):
            yield f"{folder}/ uses what uses it: {' -> '.join(way)}"


def circles(files):
    """Folders beside each other whose includes lead round, on whatever floor."""
    beside = collections.defaultdict(lambda: collections.defaultdict(set))  # folder, subfolder: what it includes there
    for path in files:
        ours = path.relative_to(SOURCE).parent.parts
        for header in includes(path):
            theirs = pathlib.PurePath(header).parent.parts
            apart = next((i for i, (one, other) in enumerate(zip(ours, theirs)) if one != other), 0)
            if apart:  # floors are another matter
                beside["/".join(ours[:apart])][ours[apart]].add(theirs[apart])
    for folder, included in beside.items():
        try:
            graphlib.TopologicalSorter(included).prepare()
        except graphlib.CycleError as circle:
            yield f"{folder}/: {' includes '.join(reversed(circle.args[1]))}"


def crowds(files):
    """Folders of headers alone are lists by subject, and may grow."""
    with_sources = {path.relative_to(SOURCE).parent.as_posix() for path in files if path.suffix == ".cpp"}
    modules = {path.relative_to(SOURCE).with_suffix("") for path in files if path.suffix in (".cpp", ".h", ".inc")}
    counts = collections.Counter(module.parent.as_posix() for module in modules)
    yield from (f"{folder}/ has {count} modules: divide them by subject" for folder, count in counts.items()
                if count > MOST_MODULES and folder in with_sources)


def module_of_objects():
    """The path of the module that each object was made from; of several that were compiled together, the first."""
    modules = {f"{path.name}.o": path.relative_to(SOURCE).with_suffix("").as_posix() for path in SOURCE.rglob("*.cpp")}
    for path in (BUILD / "joined").glob("*.cpp"):
        modules[f"{path.name}.o"] = re.search(r'"(.*)\.cpp"', path.read_text())[1]
    return modules


def symbols():
    """Who defines what, and who uses it: names as the linker knows them."""
    definer, users = {}, collections.defaultdict(set)
    if LIBRARY.exists():
        modules = module_of_objects()
        for line in subprocess.check_output(["nm", "-A", LIBRARY], text=True, stderr=subprocess.DEVNULL).splitlines():
            _, object_name, entry = line.split(":", 2)
            path, (*_, kind, name) = modules[object_name], entry.split()
            if kind == "U":
                users[name].add(path)
            elif kind in "TDBR":
                definer[name] = path
    return definer, users


def wrong_calls():
    headers = HOOK_HEADERS + [door for _, door in DOORS if door.endswith(".h")]
    declared = {word for header in headers for word in re.findall(r"\w+", (SOURCE / header).read_text())} | HOOKS
    definer, users = symbols()
    for name, path in definer.items():
        for user in users[name]:
            by_door = any(user.startswith(who) and path.startswith(door) for who, door in DOORS if door.endswith("/"))
            if leads_up(user, path) and not by_door and not path.startswith("program/tables/"):
                routine = re.sub(r"[(\[].*", "", subprocess.check_output(["c++filt", name], text=True).strip())
                if routine.split("::")[-1] not in declared:
                    yield f"{user}.cpp uses {routine} of {path}.cpp, which stands on a higher floor"


files = sorted(path for path in SOURCE.rglob("*") if path.is_file())
found = [*doubled_names(files), *wrong_includes(files), *tangled_folders(files), *circles(files),
         *crowds(files), *wrong_calls()]
print(*found, f"{int(not found)} passed, {len(found)} failed", sep="\n")
sys.exit(bool(found))
