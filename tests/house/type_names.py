#!/usr/bin/env python3
"""Fails where two files define types of the same name. The linker takes either's destructor for both.

Types that only one module knows belong into its anonymous namespace, where their names are their own.
"""
import collections
import pathlib
import re
import sys

SOURCE = pathlib.Path(__file__).resolve().parents[2] / "src"
INNER_NAMESPACE = re.compile(r"^namespace( \w+|) \{$.*?^\} // namespace\1$", re.M | re.S)
DEFINITION = re.compile(r"^(?:template <.*>\n?)?(?:struct|class|union|enum(?: class)?) (\w+)(?: final)?(?: :[^:;{]+)? \{", re.M)

places = collections.defaultdict(list)
for path in sorted(SOURCE.rglob("*")):
    if path.suffix in (".cpp", ".h"):
        _, _, code = path.read_text().partition("namespace zalvor {\n")
        for name in DEFINITION.findall(INNER_NAMESPACE.sub("", code)):
            places[name].append(path.relative_to(SOURCE).as_posix())
found = [f"{name} is defined in {' and in '.join(all)}" for name, all in places.items() if len(all) > 1]
print(*found, f"{len(places) - len(found)} passed, {len(found)} failed", sep="\n")
sys.exit(bool(found))
