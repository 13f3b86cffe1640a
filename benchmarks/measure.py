"""What the benchmarks share: they time lines of APL, and the same work in Python, in one run.

Every other *.py of this folder is a topic that ./bench finds by itself. To run one by hand:
    ZALVOR=build/release/zalvor /usr/bin/python3 benchmarks/TOPIC.py [word in the rows]
All times are milliseconds of the processor, in the best of a few rounds, so that a busy machine matters little.
"""
import os
import pathlib
import subprocess
import sys
import tempfile
import time

TOP = pathlib.Path(__file__).resolve().parents[1]
PROGRAM = os.path.abspath(os.environ.get("ZALVOR", TOP / "build/release/zalvor"))
WORD = "".join(sys.argv[1:2])
ROUNDS = 3
ROUND_MS = 30           # a line is repeated until a round takes this long
MARK = "time:"
PROCESSOR, CLOCK = 1, 2  # places in ⎕AI


def chosen(rows):
    """The rows whose first item holds the word of the command line."""
    return [row for row in rows if WORD in row[0]]


def fix(*lines):
    """A typed line that defines the function with these lines."""
    return "{}⎕FX " + " ".join("(,'" + line.replace("'", "''") + "')" for line in lines)


def session(typed, *settings, timeout=600):
    """What a session in an empty folder answers to the typed lines."""
    with tempfile.TemporaryDirectory(prefix="zalvor-") as folder:
        done = subprocess.run([PROGRAM, "-q", "MAXWS=4G", *settings], input=typed + "\n", cwd=folder, timeout=timeout,
                              encoding="utf-8", stdout=subprocess.PIPE, stderr=subprocess.STDOUT)
    return done.stdout


def timer(line, clock):
    """Typed lines that print the time of one pass of the line, or nothing if it fails."""
    now = f"⎕AI[⎕IO+{clock}]"
    return "\n".join([
        fix("∆t←∆round ∆k;∆z", f"∆t←{now}", ":While ∆k>0", line if line.startswith(":") else f"∆z←{line}", "∆k←∆k-1",
            ":EndWhile", f"∆t←{now}-∆t"),
        fix("∆time;∆n;∆best", "∆n←1", f":While {ROUND_MS}>∆best←∆round ∆n",
            f"∆n×←2⌈⌊{ROUND_MS}÷1+∆best", ":EndWhile", f"⎕←'{MARK}',⍕(⌊/∆best,∆round¨{ROUNDS - 1}⍴∆n)÷∆n"),
        "∆time", ")RESET"])


def apl(setup, lines, *settings, clock=PROCESSOR):
    """The time of each line, in one session after the setup; NaN for a line that fails.

    A line gives a value, or begins with a colon: ":For i :In ⍳n ⋄ r,←i ⋄ :EndFor".
    """
    if not lines:
        return []
    typed = setup + "".join(f"\n'{MARK}next'\n{timer(line, clock)}" for line in lines)
    answers = session(typed, *settings).split(f"{MARK}next")[1:]
    times = [answer.partition(MARK)[2].split() for answer in answers]
    times += [[]] * (len(lines) - len(times))
    return [float(words[0].replace("¯", "-")) if words and words[0][0].isdigit() else float("nan") for words in times]


def python(call):
    """The time of one call."""
    def one_round(times):
        start = time.process_time()
        for _ in range(times):
            kept = call()  # as APL does, hold one result while the next is made
        return (time.process_time() - start) * 1000

    times = 1
    while (best := one_round(times)) < ROUND_MS:
        times *= max(2, int(ROUND_MS / (1 + best)))
    return min(best, *(one_round(times) for _ in range(ROUNDS - 1))) / times


def show(name, ours, theirs, beside, aim=None):
    """A row: our time, and its ratio to that of the work `beside`, which should not be above the aim."""
    ratio = ours / theirs
    verdict = "" if aim is None else f"  aim {aim:g}" + ("" if ratio <= aim else "  MISSED")
    print(f"{name:44} {ours:10.4f} ms {ratio:8.3f} × {beside}{verdict}", flush=True)


def beside_python(setup, rows, beside="NumPy", aim=None):
    """Shows rows of (line of APL, the same as a Python function)."""
    rows = chosen(rows)
    for (line, call), ours in zip(rows, apl(setup, [line for line, _ in rows])):
        show(line, ours, python(call), beside, aim)


def beside_apl(setup, rows):
    """Shows rows of (line, line of related work, aim for their ratio)."""
    rows = chosen(rows)
    lines = list(dict.fromkeys(line for row in rows for line in row[:2]))
    times = dict(zip(lines, apl(setup, lines)))
    for line, other, aim in rows:
        show(line, times[line], times[other], other, aim)
