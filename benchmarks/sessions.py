"""Times whole sessions: how fast and how small the program starts, and how long typed lines take next to NumPy."""
import os
import statistics
import subprocess
import sys
import time

program = sys.argv[1]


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
for name, typed, here in languages:
    ours, python = best(lambda: run(typed + "\n")) - start_up, best(here)
    print(f"{name:30} {ours * 1000:6.0f} ms, CPython {python * 1000:6.0f} ms")
