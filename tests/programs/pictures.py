"""pictures.py [PAGE...]: takes the pictures of the pages on GUI classes anew.

A page's picture shows the window that its first example makes, before anybody works it.
"""
import os
import pathlib
import re
import subprocess
import sys

from class_pages import FOLDER
from desktop import Desktop, until
from harness import PROGRAM
from reference_test import BLOCK, typed_lines

COLOURS = 64
EDGE, TITLE, FOOT = 1, 18, 5  # of a frame
DIALOGS = {"MsgBox", "PropertySheet"}  # their frames have no foot
KEYS = {"MenuBar": ["alt+f"], "Combo": ["Tab", "alt+Down"], "Form": ["Tab", "Return"], "TabControl": ["alt+a"]}


def frame_of(window, desktop, foot):
    """In pixels, with the title bar. xdotool adds the frame's width to the window's place once more."""
    facts = dict(line.split("=") for line in desktop.do("getwindowgeometry", "--shell", window).splitlines())
    left, top, width, height = (int(facts[name]) for name in ("X", "Y", "WIDTH", "HEIGHT"))
    return f"{width + 2 * EDGE}x{height + TITLE + foot}+{left - 2 * EDGE}+{top - 2 * TITLE}"


def take(page, desktop):
    text = page.read_text(encoding="utf-8")
    if f"({page.stem}.png)" not in text:
        return
    typed = [line for _, _, line in typed_lines(BLOCK.search(text)["text"])]
    first_use = next((i for i, line in enumerate(typed) if "⎕NQ" in line), len(typed))
    title = next(found[1] for line in typed if (found := re.search(r"⎕WC'\w+' ?'(.+?)'", line)))
    with subprocess.Popen([PROGRAM, "-q"], stdin=subprocess.PIPE, text=True, env={**os.environ, **desktop.env},
                          stdout=subprocess.DEVNULL) as session:
        session.stdin.write("\n".join(typed[:first_use]) + "\n")
        session.stdin.flush()
        window = until(lambda: desktop.do("search", "--onlyvisible", "--name", f"^{title}$"), title)
        desktop.do("windowactivate", "--sync", window)
        desktop.keys(*KEYS.get(page.stem, []))
        desktop.do("sleep", 1)
        desktop.run("import", "-window", "root", "-crop", frame_of(window, desktop, EDGE if page.stem in DIALOGS else FOOT), "+repage",
                    "+dither", "-colors", COLOURS, page.with_suffix(".png"))
        session.kill()


if __name__ == "__main__":
    desktop = Desktop()
    try:
        for page in map(pathlib.Path, sys.argv[1:] or sorted(FOLDER.glob("*.md"))):
            take(page, desktop)
    finally:
        desktop.close()
