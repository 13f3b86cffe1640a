"""pictures.py [PAGE...]: takes the pictures of the tutorial and of the pages on GUI classes anew."""
import os
import pathlib
import re
import subprocess
import sys
import tempfile

from reference_tables import FOLDER
from desktop import Desktop, until
from harness import PROGRAM
from reference_test import BLOCK, typed_lines

TUTORIAL = FOLDER.parent / "tutorial.md"
COLOURS = 64
TYPING_PACE = 80  # milliseconds
EDGE, TITLE, FOOT = 1, 18, 5  # of a frame
DIALOGS = {"MsgBox", "PropertySheet"}  # their frames have no foot
DROPPED = ["Tab", "alt+Down"]
KEYS = {"MenuBar": ["alt+f"], "TabControl": ["alt+a"], "Form": ["Tab", "Return"],
        "Combo": DROPPED, "DateTimePicker": DROPPED, "ColorButton": DROPPED}


def frame_of(window, desktop, foot):
    """In pixels, with the title bar. xdotool adds the frame's width to the window's place once more."""
    facts = dict(line.split("=") for line in desktop.do("getwindowgeometry", "--shell", window).splitlines())
    left, top, width, height = (int(facts[name]) for name in ("X", "Y", "WIDTH", "HEIGHT"))
    return f"{width + 2 * EDGE}x{height + TITLE + foot}+{left - 2 * EDGE}+{top - 2 * TITLE}"


def shoot(desktop, arguments, folder, typed, title, keys, picture, foot=FOOT):
    """What the window with this title shows after these keys. What begins with a blank is text."""
    env = {**os.environ, **desktop.env, "XDG_DATA_HOME": folder, "XDG_CONFIG_HOME": folder}
    with subprocess.Popen([PROGRAM, *arguments], cwd=folder, env=env, text=True, stdin=subprocess.PIPE,
                          stdout=subprocess.DEVNULL) as session:
        session.stdin.write(typed)
        session.stdin.flush()
        window = until(lambda: desktop.do("search", "--onlyvisible", "--name", title), title)
        desktop.do("windowactivate", "--sync", window)
        for key in keys:
            desktop.do("sleep", 0.3)
            desktop.do("type", "--delay", TYPING_PACE, key[1:]) if key[0] == " " else desktop.keys(key)
        desktop.do("sleep", 1)
        desktop.run("import", "-window", "root", "-crop", frame_of(window, desktop, foot), "+repage", "+dither",
                    "-colors", COLOURS, f"PNG8:{picture}")
        session.kill()


def take(page, desktop):
    """A picture shows the window that the example behind it makes, before anybody works it."""
    text = page.read_text(encoding="utf-8")
    for picture in re.finditer(r"!\[.*\]\((\w+)\.png\)", text):
        typed = [line for _, _, line in typed_lines(BLOCK.search(text, picture.end())["text"])]
        first_use = next((i for i, line in enumerate(typed) if "⎕NQ" in line), len(typed))
        title = next(found[1] for line in typed if (found := re.search(r"⎕WC'\w+' ?'(.+?)'", line)))
        with tempfile.TemporaryDirectory() as folder:
            shoot(desktop, ["-q"], folder, "\n".join(typed[:first_use]) + "\n", f"^{title}$",
                  KEYS.get(picture[1], []), page.with_name(f"{picture[1]}.png"),
                  EDGE if picture[1] in DIALOGS else FOOT)


def take_tutorial(page, desktop):
    files = [block for block in BLOCK.finditer(page.read_text(encoding="utf-8")) if block["file"]]
    with tempfile.TemporaryDirectory() as folder:
        for block in files:
            pathlib.Path(folder, block["file"]).write_text(block["text"], encoding="utf-8")
        shoot(desktop, ["-q"], folder, "⎕FIX'file://rain.apln'\nRain.Run'rain.csv'\n", "^Rain$", [],
              page.with_suffix(".png"))
        shoot(desktop, ["-q"], folder, "⎕FIX'file://money.apln'\nMoney.Open'money.csv'\n"
              "{Money.f.(what.Text much.Value)←⍵ ⋄ 1 ⎕NQ Money.f.add'Select'}¨('tea' 3.5)('milk' 2)\n",
              "^Money$", [], page.with_name("tutorial_money.png"))
    with tempfile.TemporaryDirectory() as folder:  # as it is in the second step: a new file is being written
        table, program = files[:2]
        pathlib.Path(folder, table["file"]).write_text(table["text"], encoding="utf-8")
        lines = ["data←⊃⎕CSV'rain.csv' ''(1 1 2)1", "data", "data[;1]{⍺,+/⍵}⌸data[;3]", f')ED "{program["file"]}']
        keys = [key for line in lines for key in (f" {line}", "Return")] + ["alt+y"]
        keys += [key for line in program["text"].splitlines() for key in (f" {line.strip()}", "Return")]
        shoot(desktop, ["+s"], folder, "", "^CLEAR WS", keys, page.with_name("tutorial_session.png"))


if __name__ == "__main__":
    desktop = Desktop()
    desktop.run("setxkbmap", "us,apl", "-option", "grp:switch")  # without keys of their own, APL characters get lost
    try:
        for page in map(pathlib.Path, sys.argv[1:] or [*sorted(FOLDER.glob("*.md")), TUTORIAL]):
            (take_tutorial if page.name == TUTORIAL.name else take)(page, desktop)
    finally:
        desktop.close()
