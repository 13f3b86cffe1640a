"""Times whole sessions: how fast and how small the program starts, and how long typed lines take next to Python and NumPy."""
import os
import statistics
import subprocess
import sys
import time

import measure

program = measure.PROGRAM


def run(text):
    """Seconds and resident MB of a session that is given the text."""
    start = time.perf_counter()
    child = subprocess.Popen([program, "-q"], stdin=subprocess.PIPE, stdout=subprocess.DEVNULL)
    child.stdin.write(text.encode())
    child.stdin.close()
    _, status, usage = os.wait4(child.pid, 0)
    child.returncode = os.waitstatus_to_exitcode(status)
    if child.returncode:
        sys.exit(f"{program} ended with {child.returncode}")
    return time.perf_counter() - start, usage.ru_maxrss / 1024


def fib(n):
    return n if n < 2 else fib(n - 1) + fib(n - 2)


def inc(x):
    return x + 1


def loop(n):
    r = 0
    while r < n:
        r = r + 1


def calls(n):
    r = 0
    while r < n:
        r = inc(r)


# Name, what is typed, the same in this Python.
languages = [
    ("10 million passes of a loop", "⎕FX 'r←f n' 'r←0' ':While r<n' 'r←r+1' ':EndWhile'\nf 1E7", lambda: loop(10**7)),
    ("5 million calls of a function",
     "⎕FX 'r←inc x' 'r←x+1'\n⎕FX 'r←f n' 'r←0' ':While r<n' 'r←inc r' ':EndWhile'\nf 5E6", lambda: calls(5 * 10**6)),
    ("recursive Fibonacci of 30", "{⍵<2:⍵ ⋄ (∇ ⍵-1)+∇ ⍵-2}30", lambda: fib(30)),
]


def best(job):
    times = []
    for _ in range(5):
        start = time.perf_counter()
        job()
        times.append(time.perf_counter() - start)
    return min(times)


runs = [run("") for _ in range(21)]
print(f"start-up   {statistics.median(r[0] for r in runs) * 1000:6.1f} ms (goal: below 50)")
print(f"           {max(r[1] for r in runs):6.1f} MB resident (goal: below 30)")

start_up = min(r[0] for r in runs)
for name, typed, here in measure.chosen(languages):
    ours, python = best(lambda: run(typed + "\n")) - start_up, best(here)
    print(f"{name:30} {ours * 1000:6.0f} ms, CPython {python * 1000:6.0f} ms")

try:
    import numpy as np
except ImportError:
    sys.exit()

reals, whole = np.resize([1.5, 2.5, -3.5], 10**6), np.resize([5, 7, -9], 10**6)
bits = np.resize([0, 1, 1, 0, 1], 10**6).astype(bool)
square, sorted_keys = np.resize(np.arange(1000) + 0.5, (500, 500)), np.arange(1000) + 0.5
keys = np.resize(np.arange(1, 33332) * 1009 % 7919, 10**5)

# Name, what is set up, what is typed, how often, the same with NumPy.
arrays = [
    ("running sum of a million", "v←1E6⍴1.5 2.5 ¯3.5", r"+\v", 200, lambda: np.cumsum(reals)),
    ("running or of a million bits", "v←1E6⍴0 1 1 0 1", r"∨\v", 2000, lambda: np.logical_or.accumulate(bits)),
    ("product of matrices 500 × 500", "m←500 500⍴¯0.5+⍳1000", "m+.×m", 20, lambda: square @ square),
    ("sums of windows of 100", "v←1E6⍴5 7 ¯9", "100+/v", 100,
     lambda: (lambda sums: sums[100:] - sums[:-100])(np.cumsum(whole))),
    ("how often 8,000 keys occur", "k←1E5⍴7919|1009×⍳33331", "{≢⍵}⌸k", 50,
     lambda: np.unique(keys, return_counts=True)),
    ("intervals of 100,000 numbers", "v←1E5⍴1.5 2.5 ¯3.5 ⋄ s←¯0.5+⍳1000", "s⍸v", 500,
     lambda: np.searchsorted(sorted_keys, reals[:10**5])),
]
for name, setup, typed, times, here in measure.chosen(arrays):
    once, often = (best(lambda: run(f"{setup}\n{{_←{typed} ⋄ 0}}⍣{n}⊢0\n")) for n in (1, times + 1))
    print(f"{name:30} {(often - once) / times * 1000:8.3f} ms, NumPy {best(here) * 1000:8.3f} ms")
