#!/usr/bin/env python3
"""Fails at each routine of a header that the system's code names nowhere else, unless tests need it."""
import collections
import pathlib
import re
import sys

TOP = pathlib.Path(__file__).resolve().parents[2]

# Tests drive and read windows by them, or take away what other tests have left.
FOR_TESTS = set("""
    os_dispatch_until_idle os_simulate_click os_simulate_touch
    ctl_dock_remove_record expl_window sheet_page_window strip_status strip_status_rect win_dock_clear""".split())

DECLARATION = re.compile(r"^(?:\[\[\w+\]\] |inline |constexpr |extern )*[\w:][\w:<>,*& ]*[ *&](\w+)\([^;{]*([;{])", re.M)


def read_sources():
    """How often each word stands in the code, and each declared routine's header and number of words that it must have."""
    words, routines = collections.Counter(), {}
    for path in (TOP / "src").rglob("*"):
        if path.suffix not in (".cpp", ".h", ".inc"):
            continue
        code = re.sub(r"//.*", "", path.read_text())
        weight = 2 if path.suffix == ".inc" else 1  # a row of a table calls what it names
        for word in re.findall(r"\w+", code):
            words[word] += weight
        if path.suffix == ".h":
            for routine, ending in DECLARATION.findall(code):
                routines[routine] = path.relative_to(TOP).as_posix(), 1 if ending == "{" else 2
    return words, routines


words, routines = read_sources()
uncalled = {routine: path for routine, (path, own_words) in routines.items() if words[routine] <= own_words}
found = [f"{path}: nobody calls {routine}" for routine, path in sorted(uncalled.items()) if routine not in FOR_TESTS]
found += [f"{routine} has a caller or is gone: take it out of the list" for routine in sorted(FOR_TESTS - uncalled.keys())]
print(*found, f"{int(not found)} passed, {len(found)} failed", sep="\n")
sys.exit(bool(found))
