"""Slips of the finger: lines of the session transcripts with tokens dropped, doubled or swapped, and with other values in
place of theirs. Each ends in a value or an error, never the session.

SECONDS and FIRST (random_lives.py) run more of them, or others."""
import ctypes
import fcntl
import os
import re
import signal
import subprocess
import time

from harness import PATIENCE, TOP, ProgramTest, stack_of
from random_lives import SHORTENING, lives, shortest

# Only lines that can do nothing but reckon are taken: what is not in these lists isn't run.
FOLDERS = [".", "classes", "data", "threads"]
HARMLESS_NAMES = set("""
A AI AT AV AVU BASE C CLASS CR CS CT D DCT DF DIV DM DMX DR DT EM EN EX EXPORT FIX FMT FR FX INSTANCES IO JSON LC LOCK ML
MONITOR NC NEW NL NR NS NSI NULL OPT OR PATH PP PROFILE PW R REFS RL RSI S SHADOW SI SIGNAL SIZE SRC STACK STATE STOP TC
THIS TID TKILL TNAME TNUMS TPOOL TPUT TRACE TRAP TS TSYNC UCS VARIANT VFI VR WA XML XSI""".split())
HARMFUL = re.compile(r"""
    ⌶ | // | :(Using|Require) | ¦  # services, files, foreign libraries, and answers to ⍞
    (^|['⋄])\s*[])∇]                # commands, and the editor behind ∇
    | '(Form|Timer)'""", re.VERBOSE | re.IGNORECASE)

ENCLOSE = """mount --bind . . && for at in $(findmnt -rno TARGET)
do [ "$at" = "$PWD" ] || mount -o remount,bind,ro "$at" || exit; done; echo closed; exec cat"""

TOKEN = re.compile(r"\s*(?:'(?:[^']|'')*'|[⎕:]?[A-Za-z∆_][\w∆]*|¯?\d[\d.EJ¯]*|::|.)")
VALUE = re.compile(r"'|¯?\d|⍵|⍺|⍬")
ODD_VALUES = re.split(r" \| |\n +", """0 | 1 | ¯1 | 3 | 0.5 | 1E18 | 1E300 | ¯2147483648 | 65 | 1J2 | 'a' | ' ' | '' | ⍬ | (,5)
    (⊂1 2) | (1 'a') | (⎕UCS 128512 97) | (0 3⍴0) | (3 0⍴'') | (0⍴⊂1 'a') | (1 1 1⍴2) | (2 3 2⍴1 0 2) | (2 2⍴'ab')
    (2 2⍴'ab' 1 2) | ('ab' 'c' '') | ((1 2)(2 1)) | (70⍴1 0 0) | (300⍴'ab c') | (⍳129) | (33⍴0.5 ¯1) | (9⍴1E5 ¯3)
    (¯3↑⊂'ab') | # | ⎕NULL | (⎕NS'') | (⎕OR'slip') | ⎕AV""")
STEPS = 60
ROOM_TO_TYPE = 1 << 20  # bytes
ROADS = [{}, {}, {}, {"ZALVOR_HOT": "0"}, {"ZALVOR_COMPILE": "7"}, {"ZALVOR_RESUME": "1"}, {"ZALVOR_STRESS": "20"}]


def is_harmless(line):
    names = re.findall(r"⎕([A-Za-z]+)", line)
    return not HARMFUL.search(line) and all(name.upper() in HARMLESS_NAMES for name in names)


def typed_lines():
    """Those of each transcript; what one needs has usually been defined in a line above it."""
    for folder in FOLDERS:
        for path in sorted((TOP / "tests/session" / folder).glob("*.apl")):
            lines = [line[6:] for line in path.read_text(encoding="utf-8").splitlines() if line.startswith(" " * 6)]
            if lines := [line for line in lines if len(line) < 500 and is_harmless(line)]:
                yield lines


def quoted(text):
    return "'" + text.replace("'", "''") + "'"


def slipped(text, r, weighty_ones=0.5):
    def place():  # brackets and arrows say most about how the others are read
        weighty = [i for i, token in enumerate(tokens) if token.strip() in "()[]{}←"]
        return r.choice(weighty) if weighty and r.random() < weighty_ones else r.randrange(len(tokens))

    tokens = TOKEN.findall(text)
    texts = [i for i, token in enumerate(tokens) if len(token.strip()) > 4 and token.strip()[0] == "'"]
    if texts and r.random() < 0.6:  # a function's line, say
        i = r.choice(texts)
        tokens[i] = quoted(slipped(tokens[i].strip()[1:-1].replace("''", "'"), r))
        return "".join(tokens)
    for _ in range(r.choice((1, 1, 2, 3))):
        if len(tokens) < 2:
            break
        i, j = place(), place()
        what = r.randrange(6)
        if what == 0:
            del tokens[i]
        elif what == 1:
            tokens.insert(i, tokens[i])
        elif what == 2:
            tokens[i], tokens[j] = tokens[j], tokens[i]
        elif what == 3:
            tokens.insert(i, tokens[j])
        elif values := [i for i, token in enumerate(tokens) if VALUE.match(token.strip())]:
            tokens[r.choice(values)] = f" {r.choice(ODD_VALUES)} "
    return "".join(tokens)


WAYS = [  # in which a line comes to run
    lambda line: line,
    lambda line: "⍎" + quoted(line),
    lambda line: "{0::⎕DMX.EM ⋄ ⍎⍵}" + quoted(line),
    lambda line: "{" + line + "}1 2 3",
    lambda line: f"⎕FX'r←y slip z' {quoted(line)} 'r←y' ⋄ 1 slip 2",
    lambda line: f"⎕FX'slip←{{' {quoted(line)} '}}' ⋄ 1 slip 2",
    lambda line: f"⎕FX'r←slip z' 'r←{{' {quoted(line)} '}}z' ⋄ slip 2",
    lambda line: f"2 ⎕FIX'∇r←slip z' {quoted(line)} '∇' ⋄ slip 2",
    lambda line: f"2 ⎕FIX':Namespace slips' 'slip←{{' {quoted(line)} '}}' ':EndNamespace' ⋄ slips.slip 2",
]


def connected_lines(r, transcripts):
    """Each as it is, and then with slips."""
    lines = r.choice(transcripts)
    start = r.randrange(max(1, len(lines) - STEPS))
    for line in lines[start:start + STEPS]:
        yield [line, *(r.choice(WAYS)(slipped(line, r)) for _ in range(3)), slipped(r.choice(WAYS)(line), r)]


def short_assignments(r, transcripts):
    """From anywhere, and only their brackets and arrows slip: most of what looks for a bracket's partner looks here."""
    lines = [line for lines in transcripts for line in lines if len(line) < 60 and re.search(r"[\])}].*←|←.*[\[({]", line)]
    for _ in range(3 * STEPS):  # they take no time
        yield [r.choice(WAYS)(slipped(r.choice(lines), r, weighty_ones=1)) for _ in range(5)]


def life(r, transcripts):
    """How a session is started, and what is typed there."""
    steps = []
    for tried in r.choice((connected_lines, short_assignments))(r, transcripts):
        steps += filter(is_harmless, tried)
        steps += r.choice(([], [], ["→"], [")RESET"]))  # what is suspended fills the workspace
    return r.choice(ROADS), r.choice("0001"), steps


class Slips(ProgramTest):
    def enclosure(self):
        """What a new process does to see this machine without its network, and all but the test's folder read-only."""
        keeper = subprocess.Popen(["unshare", "--map-root-user", "--mount", "--net", "sh", "-c", ENCLOSE],
                                  cwd=self.folder, encoding="utf-8", stdin=subprocess.PIPE, stdout=subprocess.PIPE,
                                  stderr=subprocess.DEVNULL)
        self.addCleanup(keeper.__exit__, None, None, None)
        if keeper.stdout.readline() != "closed\n":
            self.skipTest("random lines run only where a process can be kept from all files")
        spaces = [os.open(f"/proc/{keeper.pid}/ns/{kind}", os.O_RDONLY) for kind in ("user", "mnt", "net")]
        for space in spaces:
            self.addCleanup(os.close, space)
        enter = ctypes.CDLL(None, use_errno=True).setns

        def go():
            if any(enter(space, 0) for space in spaces):
                raise OSError(ctypes.get_errno(), "The enclosure is closed")
            os.chdir(self.folder)
        return go

    def fault(self, env, mode, steps, enclosure, longest=PATIENCE):
        """What is wrong with a session in which these lines are typed; empty when all is well."""
        dump = self.folder / "dump"
        dump.unlink(missing_ok=True)
        room = "8M" if "ZALVOR_STRESS" in env else "32M"  # which is moved again and again
        session = self.start(f"MAXWS={room}", f"ZALVOR_LINEEDITOR_MODE={mode}", f"zalvor_core_file={dump}", env=env,
                             preexec_fn=enclosure, errors="replace")
        fcntl.fcntl(session.stdin, fcntl.F_SETPIPE_SZ, ROOM_TO_TYPE)  # after a timeout Python sends no more
        typed, end = "\n".join(steps) + "\n", time.monotonic() + longest
        patience = 1  # a line may go on for ever, but not when it is interrupted
        while time.monotonic() < end:
            try:
                session.communicate(typed, timeout=patience)
                asked_in_vain = session.returncode == 2 and "⍞" in "".join(steps)  # the input ended before an answer
                return "" if session.returncode == 0 or asked_in_vain else f"It ended with {session.returncode}:\n{stack_of(dump)}"
            except subprocess.TimeoutExpired:
                session.send_signal(signal.SIGINT)
                typed, patience = None, 0.2  # the rest is on its way
        place = stack_of(session.pid)
        session.kill()
        session.communicate()
        return f"It hangs:\n{place}"

    def test_slips(self):
        transcripts, enclosure = list(typed_lines()), self.enclosure()
        for number, r in lives():
            env, mode, steps = life(r, transcripts)
            if fault := self.fault(env, mode, steps, enclosure):
                with self.subTest(life=number):  # others follow
                    what, place = fault.split("\n", 1)
                    steps = shortest(steps, lambda fewer: self.fault(env, mode, fewer, enclosure, SHORTENING / 4).startswith(what))
                    self.fail(f"{env}, mode {mode}: {what}\n{place}\n" + "\n".join(steps))
