#!/usr/bin/env python3
"""Every option of the configuration sheet changes something: each has a reader outside the table of options.

An option is read either through its variable, or by the name of its setting.
"""
import pathlib
import re
import sys

SOURCE = pathlib.Path(__file__).resolve().parents[2] / "src"
TABLE = SOURCE / "runtime/settings/option_rows.cpp"
ELSEWHERE = {  # only shown, read under a name that is put together, or as a bit of another setting
    "inifile", "files\\\\file_stack_size", "skip1", "skip2", "skip3",
    "SessionOnTop",  # by cfg_session_on_top
    "Printing\\\\WrapWithSpaces", "Printing\\\\MarginRight", "Printing\\\\MarginTop", "Printing\\\\MarginBottom",
}

others = "\n".join(path.read_text() for path in SOURCE.rglob("*.*") if path.parent != TABLE.parent)
words = set(re.findall(r"\w+", others))
others = others.lower()
shown, _ = TABLE.read_text().split("on_page(page::none)")
found = []
for name, rest in re.findall(r'U"[^"]*", "([^"]+)"([^"]*)', shown):
    variable = re.search(r"&o::(\w+)", rest)
    is_read = variable[1] in words if variable else re.sub(r".*\\", "", name).lower() + '"' in others
    if not is_read and name not in ELSEWHERE:
        found.append(f"nobody reads the option {name}")
print(*found, f"{int(not found)} passed, {len(found)} failed", sep="\n")
sys.exit(bool(found))
