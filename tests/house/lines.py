#!/usr/bin/env python3
"""Finds lines that nobody can read aloud: a condition inside another one (a ? b : c ? d : e), and a comma in a return.

tests/house/hard_lines.txt says how many each module still has; there may be fewer, but not more. With --accept the
list is written anew.
"""
import pathlib
import re
import sys

TOP = pathlib.Path(__file__).resolve().parents[2]
LEFT = TOP / "tests/house/hard_lines.txt"

LITERAL = re.compile(r'//[^\n]*|/\*.*?\*/|R"\w*\(.*?\)\w*"|"(?:\\.|[^"\\\n])*"|(?<![0-9a-fA-F])\'(?:\\.|[^\'\\\n])+\'', re.S)


def hard_lines(code):
    """The numbers of these lines."""
    code = LITERAL.sub(lambda found: "0" + "\n" * found[0].count("\n"), code)
    code = re.sub(r"(?<= )(<<|>>)(?==? )", "++", code)  # shifts are no brackets
    line, found = 1, set()
    # For each open bracket: whether a condition has begun in it, and whether a return has.
    levels = [[False, False]]
    for at, c in enumerate(code):
        before = code[at - 1 : at]
        if c == "\n":
            line += 1
        elif c in "([{" or (c == "<" and re.match(r"\w", before)):  # a blank stands before a comparison
            within = c == "(" and not re.match(r"[\w\])>]", before) and levels[-1][0]
            levels.append([within, False])
        elif c in ")]}" or (c == ">" and before not in "- " and len(levels) > 1):
            levels.pop()
            if c == "}" and levels and code[at + 1 : at + 2] == "\n":
                levels[-1] = [False, False]
        elif c == "?":
            if levels[-1][0]:
                found.add(line)
            levels[-1][0] = True
        elif c == ";":
            levels[-1] = [False, False]
        elif c == ",":
            if levels[-1][1]:
                found.add(line)
            levels[-1][0] = False
        elif c == "r" and not re.match(r"\w", before) and re.match(r"return\b", code[at : at + 7]):
            levels[-1][1] = True
        if not levels:
            levels = [[False, False]]
    return sorted(found)


def read_list():
    rows = (row.split() for row in LEFT.read_text().splitlines())
    return {path: int(count) for path, count in rows}


found = {}
for path in sorted((TOP / "src").rglob("*")):
    if path.suffix in (".cpp", ".h") and (lines := hard_lines(path.read_text())):
        found[path.relative_to(TOP).as_posix()] = lines
if "--accept" in sys.argv:
    LEFT.write_text("".join(f"{path} {len(lines)}\n" for path, lines in found.items()))
allowed = read_list()
wrong = [f"{path} has {len(lines)} hard lines, {allowed.get(path, 0)} were there: {', '.join(map(str, lines))}"
         for path, lines in found.items() if len(lines) > allowed.get(path, 0)]
print(*wrong, f"{int(not wrong)} passed, {len(wrong)} failed", sep="\n")
sys.exit(bool(wrong))
